/*
 * Opens a window and stacks the controls of a test in it from top to bottom, each call of Add
 * placing one and giving it back for further use.
 */
#pragma once

#include <QWidget>
#include <string>

#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/ui/Dialog.h"

// An open window in which a test puts nodes below each other.
struct ShownWindow {
    ShownWindow() : node(new qelui::ui::OS_Window) {
        QWidget* const window = qelui::native::GetWidget(*node);
        window->resize(400, 600);
        window->show();
        window->activateWindow();
        qelui::testhelp::RunEvents();
    }
    ~ShownWindow() { node->DeleteAllChildren(); }

    template <class T> Ptr<T> Add(Ptr<T> control, float height = 24) {
        control->UI_SetLocalRectF({10, mNext, 200, height});
        // A gap of 6: the first control lies at 10 with a height of 24, so the next one starts at
        // 40.
        mNext += height + 6;
        node->ChildPushBack(control);
        return control;
    }
    template <class T> Ptr<T> Add() { return Add(Ptr<T>(new T)); }

    Ptr<qelui::ui::OS_Window> node;

private:
    float mNext = 10;
};
