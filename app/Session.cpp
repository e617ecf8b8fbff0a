/*
 * Builds the parts of the program in the order in which they depend on each other, keeps them
 * going and takes them down again. The constructor makes the workspace, the menus, the graphics,
 * the queue and the frontend, which is enough to encode without a window. OpenWindow adds the
 * visible part and starts Tick, which posts itself again and again to start delayed queues, save
 * changes and keep the computer awake. MayEnd asks and saves before the program quits. The
 * destructor undoes the construction step by step.
 */
#include "app/Session.h"

#include <QApplication>
#include <cstdlib>
#include <memory>
#include <stdexcept>

#include "app/Tables.h"
#include "frontend/src/Core/FileAssetLists.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Panels/EncodeUIManager.h"
#include "frontend/src/Panels/ToolsPanel.h"
#include "frontend/src/Preferences/InterfaceLanguages.h"
#include "platform/core/ZKL/Language.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/PostProcessManager.h"
#include "platform/encoding/foundation/LogFile.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/graphics/HUQ/Engine.h"
#include "platform/graphics/QOB/Host.h"
#include "platform/graphics/RDX/Engine.h"
#include "platform/services/ScriptLayer/Engine.h"
#include "platform/toolkit/native/Widgets.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"
#include "platform/workspace/ulk/KeyCommandManager.h"
#include "sorvik/public/include/source/Client.h"

namespace app {
using qelcore::debug::RunGuarded;
using RWT::foundation::CPreferences;
namespace Frontend = RWT::Frontend;

namespace {
constexpr int kTickMilliseconds = 250;

// Closing the box without an answer counts as no, since nothing but Yes agrees.
bool Agrees(UTF16String const& question, unsigned defaultButton) {
    qelui::dialogs::messagebox::Box box;
    box.title = Frontend::Dialogs::GetRWTTitleString();
    box.text = question;
    box.buttons = qelui::dialogs::messagebox::kYes | qelui::dialogs::messagebox::kNo;
    box.defaultButton = defaultButton;
    box.icon = qelui::dialogs::messagebox::kCaution;
    return qelui::dialogs::messagebox::Messagebox(nullptr, box) == qelui::dialogs::messagebox::kYes;
}
}  // namespace

// Icons are drawn with it. Without it there are none.
class Session::GraphicsStack {
public:
    // RDX and HUQ both get the host, so it comes first, and the destructor ends it last.
    GraphicsStack() {
        QOBLookup const host = QOBHostInit(nullptr, nullptr, nullptr);
        HUQInitialize(host, 0);
        RDXInitialize(host, 269884, 0, 0);
    }
    ~GraphicsStack() {
        RDXTerminate();
        HUQTerminate();
        QOBHostTerminate();
    }
};

// The only panel that needs to know the workspaces, so it joins the others when these are there.
class Session::ToolsPanelType {
public:
    // The ID also decides the shortcut in the window menu: 50207 becomes Ctrl+8. The list of tab
    // types receives the address of mCreator, so the destructor has to take it out before the
    // member goes.
    explicit ToolsPanelType(qelworkspace::workspace::ManagerBase& workspaces) : mCreator(workspaces) {
        constexpr int kWindowMenuID = 50207;
        qelworkspace::workspace::TabTypes::Get().Add(
            {Frontend::ToolsPanel::TabType, "$$$/RWT/App/ToolsPanel=Tools", kWindowMenuID, &mCreator});
    }
    ~ToolsPanelType() { qelworkspace::workspace::TabTypes::Get().Remove(&mCreator); }

private:
    Frontend::ToolsPanel::TabCreator mCreator;
};

static void TellOfDamagedFile(char const* text, UTF16String const& path) {
    qelui::dialogs::messagebox::Box box;
    box.title = Frontend::Dialogs::GetRWTTitleString();
    box.text = qelcore::ZString(text, {path});
    box.icon = qelui::dialogs::messagebox::kCaution;
    qelui::dialogs::messagebox::Messagebox(nullptr, box);
}

Session::Session(UTF16String const& oldPresets, UTF16String const& newPresets) {
    RWT::foundation::LogFile::CollectErrorReports();
    ZKL::SetLanguage(Frontend::GetLanguageIDFromPref());
    mApp = std::make_unique<ulk::app::App>(DefaultLayout());
    // Needs the workspace manager of mApp and must come before BuildWindowMenu, which lists the
    // panels registered by then.
    mToolsPanel = std::make_unique<ToolsPanelType>(*mApp->GetWorkspaceManager());
    // Not as Qt's name of the application, which would also stand behind the title of every dialog.
    mApp->GetWorkspace()->SetTitle(Frontend::Dialogs::GetRWTTitleString());
    mApp->GetWorkspace()->SetTargetTabTypes({Frontend::sPanelTabType_Queue, Frontend::sPanelTabType_WatchFolders});
    auto const windowMenu = BuildWindowMenu();
    mApp->SetMainMenu(BuildMainMenu(windowMenu));
    mGraphics = std::make_unique<GraphicsStack>();
    Frontend::InitializeStaticFunctionHelpers();
    // Preferences that were put aside while the profile was opened are reported now, when message
    // boxes can be shown.
    for (UTF16String const& path : CPreferences::TakeDamagedFiles())
        TellOfDamagedFile(
            "$$$/RWT/App/PreferencesUnreadable=Preferences could not be read. They have been put aside, and the usual "
            "ones are in use:^n@0",
            path);
    // The frontend listens to what it finds in the queue.
    LoadQueue();
    // Paths of presets are given when the session works on a copy of the profile; the first
    // argument tells the frontend so.
    mFrontend = Frontend::InitializeRWTFrontend(!newPresets.empty(), oldPresets, newPresets);
    if (!mFrontend) throw std::runtime_error("The frontend could not start.");
    mWindowCommands = std::make_unique<WindowCommands>(*mApp, mFrontend);
    // Before the panels come back, those of extensions among them.
    std::vector<int> extensionCommands;
    // Fills extensionCommands with the commands that the next line enables.
    mFrontend->SetWindowMenu(windowMenu, extensionCommands);
    mWindowCommands->EnableCommands(extensionCommands);
    // The function holds this session, so the destructor takes it back before the frontend goes.
    ulk::uisupport::KeyCommandManager::Get().SetChangedFunction([this] { mFrontend->OnUpdateKeyboardShortCut(); });
}

void Session::LoadQueue() {
    UTF16String const path = CPreferences::GetOr(RWT::foundation::sKeyBatchSaveLocation);
    if (ZKL::ResultSucceeded(RWTBatch::GetBatchInstance()->Load(path))) return;
    TellOfDamagedFile(
        "$$$/RWT/App/QueueUnreadable=The saved queue could not be read. It has been put aside, and the queue is empty:"
        "^n@0",
        path);
}

void Session::OpenWindow() {
    mWindowIsOpen = true;
    // The queue has just been loaded and equals its file. With this count the ticks write nothing
    // until something changes.
    mSavedChanges = RWTBatch::GetBatchInstance()->GetChangeCount();
    mApp->LoadSettings();
    // Drawn by ourselves: Qt's reader for such pictures lies in a package that is not installed everywhere.
    QApplication::setWindowIcon(QPixmap::fromImage(qelui::native::ToolkitPicture("reelwright")(true)));
    mApp->GetWorkspace()->GetMainTopLevelWindow()->UI_Show(true);
    mApp->GetWorkspace()->GiveKeyboardToMain();
    mFrontend->PostInitializeAfterUISetup([this] { SaveSettings(); }, [this] { mApp->LoadSettings(); });
    // The first call; from then on Tick keeps itself going.
    Tick();
    if (UTF16String const broken = mApp->GetWorkspaceManager()->TakeBrokenName(); !broken.empty())
        TellOfDamagedFile(
            "$$$/RWT/App/WorkspaceBroken=The program ended unexpectedly while it opened the workspace \"@0\". That "
            "workspace has been put aside.",
            broken);
}

// Also while a dialog or menu is open.
void Session::Tick() {
    RunGuarded("The tick", [this] { mFrontend->OnDelayedStartQueue(); });
    RunGuarded("The time of the encode", [] { Frontend::GetEncodeUIManager()->DoGroupTimeUpdate(); });
    RunGuarded("Saving the queue", [this] { SaveChangedQueue(); });
    RunGuarded("Staying awake", [this] { StayAwakeForQueue(); });
    // The waiting call holds a link instead of this, because the session may be gone when its time
    // comes. The destructor cuts the link first of all.
    qelui::ui::UI_NodeManager::Get()->GetExecutor()->Post(
        [link = mReachable.GetLink()] { link.TellNow([](Session& session) { session.Tick(); }); }, kTickMilliseconds);
}

// The last copies of the queue may take longer than its encodes. While it is paused, the computer may sleep.
void Session::StayAwakeForQueue() {
    auto const status = RWTBatch::GetEncoder()->GetEncoderStatus();
    // A stopped encoder still counts as working while copies are under way. A paused one does not,
    // even if copies remain.
    bool const works = status == RWTBatch::kEncoder_Running ||
                       (status == RWTBatch::kEncoder_Stopped && RWTBatch::PostProcessManager::Get().IsBusy());
    if (!works)
        mAwake.reset();
    else if (!mAwake)
        mAwake.emplace();
}

// A crash costs a few seconds of work at most.
void Session::SaveChangedQueue() {
    // Three seconds in nanoseconds. With a tick of 250 milliseconds, about one in twelve gets as
    // far as SaveQueue.
    constexpr std::int64_t kPause = 3'000'000'000;
    if (qelcore::utility::UpTime() - mSavedAt < kPause) return;
    // What could not be saved is tried again after the pause.
    SaveQueue();
}

bool Session::SaveQueue() {
    auto const batch = RWTBatch::GetBatchInstance();
    // Read before saving. A change that comes in while the file is written makes the count differ
    // again and is saved the next time.
    std::uint64_t const changes = batch->GetChangeCount();
    // Set whatever the outcome, so that a failed attempt also waits out the pause.
    mSavedAt = qelcore::utility::UpTime();
    if (changes == mSavedChanges) return true;
    UTF16String const path = CPreferences::GetOr(RWT::foundation::sKeyBatchSaveLocation);
    if (!ZKL::ResultSucceeded(batch->Save(path))) return false;
    mSavedChanges = changes;
    return true;
}

// Saves at once, without regard to the pause between ticks. Yes is the default for stopping the
// queue, but No for losing changes. Declining the first question leaves the queue running and
// unsaved until the next tick that saves.
bool Session::MayEnd() {
    using qelcore::ZString;
    if ((!mFrontend->GetIsBatchStopped() || RWTBatch::PostProcessManager::Get().IsBusy()) &&
        !Agrees(ZString("$$$/RWT/App/QuitQuestion=The queue is still running. Do you want to stop it and quit?"),
                qelui::dialogs::messagebox::kYes))
        return false;
    return SaveQueue() || Agrees(ZString("$$$/RWT/App/QuitUnsaved=The queue could not be saved. Its latest changes "
                                         "will be lost. Do you want to quit all the same?"),
                                 qelui::dialogs::messagebox::kNo);
}

// The error log tells of a failure, here and for the preferences.
void Session::SaveSettings() { std::ignore = mApp->SaveSettings(); }

void Session::AddFiles(std::vector<UTF16String> const& paths) {
    auto const assets = std::make_shared<Frontend::FileAssets>();
    // The work owns what it uses: the paths are copied and the assets shared, so it does not
    // depend on the variables of this call. Searching folders can take long, which is why it does
    // not run directly here.
    bool const isDone = qelui::utility::WaitForWork([paths, assets] {
        std::vector<UTF16String> absolute;
        for (UTF16String const& path : paths) absolute.push_back(ZKL::PathUtils::ToNormalizedPath(path));
        *assets = Frontend::FilesToFileAssetContainers(absolute);
        Frontend::RecursiveResolveDirs(*assets);
    });
    // If the wait did not end with finished work, nothing is added, not even the part that was
    // found.
    if (isDone) mFrontend->AddFilesToBatch(*assets);
}

// Each step has its own guard, and the order runs from what uses others to what is used. The queue
// is not saved here; MayEnd has done that.
Session::~Session() {
    mReachable.End();
    ulk::uisupport::KeyCommandManager::Get().SetChangedFunction(nullptr);
    // While the panels are still open, as the next step closes them. A run without a window leaves
    // the saved settings as they are.
    if (mWindowIsOpen) RunGuarded("Saving the settings", [this] { SaveSettings(); });
    RunGuarded("Closing the panels", [this] { mApp->GetWorkspace()->CloseAllPanels(); });
    RunGuarded("The end of the window's commands", [this] { mWindowCommands.reset(); });
    RunGuarded("The end of the frontend", [this] {
        // Our own reference goes before the frontend is terminated.
        mFrontend = {};
        Frontend::TerminateRWTFrontend();
    });
    RunGuarded("The end of the scripts", ScriptLayer::Terminate);
    RunGuarded("The end of the graphics", [this] { mGraphics.reset(); });
    RunGuarded("The end of the workspace", [this] {
        // Its creator was made with the workspace manager of mApp, so it goes first.
        mToolsPanel.reset();
        mApp.reset();
    });
    // Near the end, so that preferences changed by the steps above are saved too.
    RunGuarded("Saving the preferences", [] { std::ignore = CPreferences::SaveCurrentPrefs(); });
    // A worker may hang on a dead network drive. Its code would meet destroyed statics.
    if (!qelcore::threads::WaitForExecutors(2000)) std::_Exit(0);
}

}  // namespace app
