#include <gtest/gtest.h>

#include <QApplication>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/ScrollView.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/ui/Dialog.h"

using namespace qelui;

TEST(Dialog, EndsWithTheResponseThatWasPostedBefore) {
    ui::UI_Dialog dialog(u"Title", nullptr);
    dialog.Close(7);
    EXPECT_EQ(dialog.RunModal(), 7);
}
