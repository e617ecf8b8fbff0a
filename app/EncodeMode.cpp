/*
 * Encodes films without a window and turns the outcome into an exit code. RunEncode opens a
 * session on a copy of the user's profile, adds the files, starts the queue and runs the Qt event
 * loop until the encoder reports that it has stopped. Meanwhile Progress turns the encoder's
 * messages into terminal output, and Unattended answers dialogs in place of a user. The profile
 * copy and the dialog hook must exist before the session, which reads the one and may run into the
 * other.
 */
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <iostream>
#include <thread>

#include "app/Application.h"
#include "app/Modes.h"
#include "app/Profile.h"
#include "app/Session.h"
#include "app/Signals.h"
#include "app/StayAwake.h"
#include "frontend/src/Commands/BatchProgressDialog.h"
#include "frontend/src/Commands/QueueControlCommands.h"
#include "frontend/src/Core/FileErrorDialog.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/RWTBatch/PostProcessManager.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/toolkit/qelui/dialogs/ModalHook.h"

namespace app {
using qelcore::utility::UTF16to8;
using namespace RWTBatch;

namespace {
// Tells the terminal how far the queue is: one line that is rewritten, or a line for each event when nobody watches.
class Progress : public ZKL::Listener {
public:
    // The outputs are taken once, after the files were added, so an output keeps its number for
    // the whole run.
    Progress() : mOutputs(GetOutputs()) { ZKL::StationUtils::AddListener(GetEncoder()->GetStationID(), this); }

    void ListenToMessage(ZKL::Message const& message) override {
        if (auto const* started = message.As<NewItemEncodeStartedMessage>()) {
            if (!mIsTerminal) std::cout << Describe(started->item) << std::endl;
        } else if (auto const* progress = message.As<EncodingItemProgressMessage>()) {
            // The escape sequence goes back to the start of the line and clears it. The fraction
            // is cut, not rounded: 0.5 shows 50%, 0.999 shows 99%.
            if (mIsTerminal)
                std::cout << "\r\033[K" << Describe(progress->item) << "  " << int(progress->progress * 100) << "%"
                          << std::flush;
        } else if (auto const* complete = message.As<EncodeCompleteMessage>()) {
            Conclude(complete->item);
        } else if (auto const* status = message.As<BatchEncoderStatusMessage>()) {
            // This ends the exec() in RunEncode. Copies may still be under way then, and RunEncode
            // waits for them itself.
            if (status->status == kEncoder_Stopped) QCoreApplication::quit();
        }
    }

    // A full disk ends the queue early.
    void NameWaiting() const {
        for (auto const& output : mOutputs)
            if (Waits(output->GetStatus())) std::cerr << Describe(output) << "  not encoded" << std::endl;
    }

    // False: a copy that was wanted is missing.
    bool ConcludeSteps() const {
        bool succeeded = true;
        for (auto const& output : mOutputs) {
            // The steps have no count; the first null ends the loop.
            for (unsigned index = 0; auto const step = output->GetPostProcessItemAt(index); ++index) {
                // Steps of an output that failed are passed over: Conclude has told of the
                // failure, and the status of the output already spoils the exit code.
                if (!IsDone(output->GetStatus()) || step->GetProcessState() == RWT::PostProcess::kDone) continue;
                succeeded = false;
                std::cerr << Describe(output) << "  "
                          << UTF16to8(step->GetDisplayName() + u": " + step->GetStatusText()) << "  "
                          << UTF16to8(step->GetStatusDetail()) << std::endl;
            }
        }
        return succeeded;
    }

private:
    static std::string NameOf(UTF16String const& path) { return UTF16to8(ZKL::PathUtils::GetFullFilePart(path)); }

    std::string Describe(IBatchItemRef const& output) const {
        // Counting starts at one, so the second of three outputs reads "[2/3] a.mov -> a.mp4".
        auto const place = std::find(mOutputs.begin(), mOutputs.end(), output) - mOutputs.begin() + 1;
        return std::string("[").append(std::to_string(place)) + "/" + std::to_string(mOutputs.size()) + "] " +
               NameOf(output->GetItemGroup()->GetSourcePath()) + " -> " + NameOf(output->GetOutputPath());
    }

    void Conclude(IBatchItemRef const& output) {
        if (mIsTerminal) std::cout << "\r\033[K";
        // An output that waits again has no result yet. If it still waits at the end, NameWaiting
        // reports it.
        if (Waits(output->GetStatus())) return;
        std::string const text = UTF16to8(output->GetErrorText());
        if (!IsDone(output->GetStatus())) {
            // Output and errors are separate streams. The cleared line has to reach the terminal
            // before the error is written.
            std::cout << std::flush;
            std::cerr << Describe(output) << (text.empty() ? "  stopped" : "  failed: " + text) << std::endl;
            return;
        }
        auto const files = output->GetOutputFileList();
        std::cout << Describe(output) << "  done: " << UTF16to8(files.empty() ? output->GetOutputPath() : files.front())
                  << std::endl;
        // An output can be done and still carry a text. That is a warning and leaves the exit code
        // alone.
        if (!text.empty()) std::cerr << "  warning: " << text << std::endl;
    }

    std::vector<IBatchItemRef> mOutputs;
    bool mIsTerminal = isatty(STDOUT_FILENO);
};

// Of a project everything is wanted that is not empty. False: this is no question about a project.
bool ChooseAllSequences(qelui::dialogs::ModalRun const& run) {
    auto const node = run.window ? run.window->GetNodeForID("ChooseItemsTree") : nullptr;
    auto* const tree = dynamic_cast<qelui::controls::UI_MultiColumnTree*>(node.get());
    // A dialog without a window and one without this tree both end up here, as casting null gives
    // null.
    if (!tree) return false;
    // Each bin that opens brings more rows.
    for (unsigned index = 0; index < tree->CountRows(true); ++index) tree->OpenRow(tree->GetOpenedRow(index));
    tree->SelectAllRows();
    return true;
}

// Nobody is there to answer: what would have been asked is said on standard error.
class Unattended {
public:
    Unattended() {
        // The first match decides: the progress dialog gets no answer from here, a project gets 1
        // with its rows selected, and the rest is printed and remembered. Message boxes are then
        // answered with Cancel and other dialogs with 0.
        mFormer = qelui::dialogs::SetModalHook([this](qelui::dialogs::ModalRun& run) -> std::optional<int> {
            if (dynamic_cast<RWT::Frontend::BatchProgressDialog*>(run.window)) return {};
            if (ChooseAllSequences(run)) return 1;
            mAsked = true;
            std::cerr << UTF16to8(run.title) << std::endl;
            for (auto const& text : TextsOf(run)) std::cerr << "  " << UTF16to8(text) << std::endl;
            return run.box ? int(qelui::dialogs::messagebox::kCancel) : 0;
        });
    }
    ~Unattended() { qelui::dialogs::SetModalHook(mFormer); }

    // Damaged preferences, say, are told of at the start and cost no film.
    void BeginWithFilms() { mAsked = false; }
    bool HasAskedAboutFilms() const { return mAsked; }

private:
    static std::vector<UTF16String> TextsOf(qelui::dialogs::ModalRun const& run) {
        if (run.box) return {run.box->text};
        auto const* const failures = dynamic_cast<RWT::Frontend::FileErrorDialog*>(run.window);
        if (!failures) return run.texts;
        // The dialog shows the reason of one file at a time.
        std::vector<UTF16String> reasons;
        for (auto const& [name, error] : failures->GetErrors().entries) reasons.push_back(error.message);
        return reasons;
    }

    qelui::dialogs::ModalHook mFormer;
    bool mAsked = false;
};
}  // namespace

int RunEncode(int argc, char** argv, std::vector<UTF16String> const& files) {
    // Qt reads this when the application object is made, so it has to come first. It also keeps
    // RequireResources from opening a message box.
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
    Application application(argc, argv);

    Profile::Copy const profile;
    Unattended unattended;
    Session session(profile.GetOldPresets(), profile.GetNewPresets());
    unattended.BeginWithFilms();
    session.AddFiles(files);
    bool interrupted = false, isDelivered = true;
    // Without outputs no encoder message would come to end the event loop. The run goes straight
    // to the result, which is 1.
    if (!GetOutputs().empty()) {
        Progress const progress;
        StayAwake const awake;
        // An interrupt stops the queue and leaves the event loop. The flag then skips the wait for
        // copies and the list of waiting outputs, and makes the exit code 1.
        HandleEndSignals([&] {
            interrupted = true;
            RWT::Frontend::RunCommand<RWT::Frontend::StopQueue>();
            QCoreApplication::quit();
        });
        GetEncoder()->SetOffersPreviews(false);
        RWT::Frontend::RunCommand<RWT::Frontend::StartQueue>();
        Application::exec();
        // Encodes that are done have steps that are not: copies on their way to a folder.
        while (!interrupted && RWTBatch::PostProcessManager::Get().IsBusy()) {
            // The pause keeps the loop from using up a processor, and handling events lets an end
            // signal still get through.
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            Application::processEvents();
        }
        if (!interrupted) progress.NameWaiting();
        // After an interrupt too, so that copies cut short are named.
        isDelivered = progress.ConcludeSteps();
    }
    auto const outputs = GetOutputs();
    // all_of is true for an empty list, hence the separate test.
    bool const allDone = !outputs.empty() && std::ranges::all_of(outputs, IsDone, &IBatchItem::GetStatus);
    return allDone && isDelivered && !interrupted && !unattended.HasAskedAboutFilms() ? 0 : 1;
}

}  // namespace app
