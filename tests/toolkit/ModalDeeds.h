/*
 * Acts on modal windows while the calls that open them are still running. The constructor installs
 * a hook that takes the next deed from the queue and lets it work on the open window; the
 * destructor puts the former hook back and checks that no deed is left. An object must therefore
 * live across the calls that open the windows.
 */
#pragma once

#include <gtest/gtest.h>

#include <QApplication>
#include <QWidget>
#include <deque>
#include <exception>
#include <functional>

#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/qelui/dialogs/ModalHook.h"

// The user in front of boxes, choosers, dialogs and menus that really open: one deed for each of them, in this order.
class ModalDeeds {
public:
    using Deed = std::function<void(QWidget& window)>;

    explicit ModalDeeds(std::deque<Deed> deeds) : mDeeds(std::move(deeds)) {
        mBefore = qelui::dialogs::SetModalHook([this](qelui::dialogs::ModalRun& run) -> std::optional<int> {
            if (mDeeds.empty()) {
                ADD_FAILURE() << "one more than expected";
                return 0;
            }
            Deed const deed = std::move(mDeeds.front());
            // Taken out before it runs, since a deed may open another box, which comes back to
            // this hook and needs the next deed.
            mDeeds.pop_front();
            qelui::testhelp::RunEvents();  // until the window is active
            try {
                QWidget* const menu = QApplication::activePopupWidget();
                // An open menu goes first, as activeModalWidget would not find it.
                deed(menu ? *menu : *QApplication::activeModalWidget());
            } catch (std::exception const& error) {
                ADD_FAILURE() << error.what();
                return 0;
            }
            return std::nullopt;
        });
    }
    ~ModalDeeds() {
        qelui::dialogs::SetModalHook(std::move(mBefore));
        EXPECT_TRUE(mDeeds.empty());
    }
    ModalDeeds(ModalDeeds const&) = delete;
    ModalDeeds& operator=(ModalDeeds const&) = delete;

private:
    std::deque<Deed> mDeeds;
    qelui::dialogs::ModalHook mBefore;
};
