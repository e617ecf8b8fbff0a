#pragma once

#include <functional>
#include <optional>

#include "frontend/src/Commands/BatchProgressDialog.h"
#include "platform/toolkit/TestHelp.h"

// Answers questions alone. Progress dialogs come and go by themselves, and fast work shows none at all.
class Questions : public qelui::testhelp::Answers {
public:
    Questions() {
        mAnswers = qelui::dialogs::SetModalHook([this](qelui::dialogs::ModalRun& run) -> std::optional<int> {
            auto* const progress = dynamic_cast<RWT::Frontend::BatchProgressDialog*>(run.window);
            if (!progress) return mAnswers(run);
            if (duringWork) duringWork(*progress);
            return {};
        });
    }
    ~Questions() {
        qelui::dialogs::SetModalHook(mAnswers);
        sDelay = mUsualDelay;
    }

    // While each progress dialog is open.
    std::function<void(RWT::Frontend::BatchProgressDialog&)> duringWork;

    // The progress of fast work, too.
    void ShowAllProgress() { sDelay = 0; }

private:
    static inline int& sDelay = RWT::Frontend::BatchProgressDialog::sMillisecondsWithoutWindow;
    int const mUsualDelay = sDelay;
    qelui::dialogs::ModalHook mAnswers;
};
