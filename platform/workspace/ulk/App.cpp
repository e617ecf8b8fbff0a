#include "platform/workspace/ulk/App.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMenu>
#include <QMenuBar>
#include <QScreen>
#include <QShortcut>
#include <algorithm>
#include <utility>

#include "platform/core/ZKL/Station.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/toolkit/native/Native.h"
#include "platform/workspace/native/PanelWindow.h"
#include "platform/workspace/ulk/KeyCommandManager.h"

namespace ulk::app {
namespace {
using qelcore::debug::RunGuarded;
using uisupport::KeyCommandManager;

App* sApp = nullptr;

// the list that keeps what belongs to the window itself
constexpr char kWindow[] = "MainWindow";
constexpr char kGeometry[] = "geometry";
constexpr char kMaximized[] = "maximized";
constexpr char kWorkspace[] = "workspace";

File PrefsFile() { return File(Dir::PrefDir().FullPath() + u"/AppPrefs.xml"); }

// The screen may have become smaller, also by its scale, and some window managers leave what lies beyond its edge
// there.
void FitIntoScreen(QWidget& window) {
    if (window.isMaximized() || window.isFullScreen()) return;
    // What window managers put around a window at most, and Qt keeps free when it restores one.
    constexpr QMargins around{2, 30, 2, 2};
    QRect const frame = window.geometry() + around;
    QScreen const* const nearest = QGuiApplication::screenAt(frame.center());
    QRect const screen = (nearest ? nearest : window.screen())->availableGeometry();
    QRect fitting(frame.topLeft(), frame.size().boundedTo(screen.size()));
    // The window manager finds a place for a new one.
    if (!window.testAttribute(Qt::WA_Moved)) return window.resize((fitting - around).size());
    QRegion screens;
    for (QScreen const* const each : QGuiApplication::screens()) screens += each->availableGeometry();
    // The title bar may be lower than the usual one. A window as wide as all screens gets room for the sides of its
    // frame at once: else it would be moved when it is shown, and its saved place would change from start to start.
    QRect const least = window.geometry() + QMargins(0, around.top() / 2, 0, 0);
    bool const hasRoom = frame.width() <= screens.boundingRect().width();
    if (hasRoom && QRegion(least).subtracted(screens).isEmpty()) return;
    fitting.moveLeft(std::clamp(fitting.x(), screen.x(), screen.x() + screen.width() - fitting.width()));
    fitting.moveTop(std::clamp(fitting.y(), screen.y(), screen.y() + screen.height() - fitting.height()));
    window.setGeometry(fitting - around);
}

void RestoreGeometry(QWidget& window, QByteArray const& geometry, bool maximized) {
    QWidget saved;
    if (!saved.restoreGeometry(geometry)) {
        // So it is when the screen is another one. The user may want to see more than this window there.
        FitIntoScreen(window);
        if (maximized) window.setWindowState(window.windowState() | Qt::WindowMaximized);
        return;
    }
    // Qt would draw a maximized window at its normal size, while the window manager keeps it as large as it is.
    if (window.isVisible() && window.isMaximized() && saved.isMaximized()) return;
    // A window that lies outside every screen comes back.
    window.restoreGeometry(geometry);
}

// Keys with a modifier and function keys, which controls would keep for themselves.
void GrabKeys(QWidget& window, std::string const& keys, bool used) {
    QString const name = QString::fromStdString(keys);
    if (used && !window.findChild<QShortcut*>(name)) {
        auto* const shortcut = new QShortcut(QKeySequence::fromString(name, QKeySequence::PortableText), &window);
        shortcut->setObjectName(name);
        shortcut->setContext(Qt::ApplicationShortcut);
        QObject::connect(shortcut, &QShortcut::activated, [keys] {
            // Qt forgets a modal dialog while a list of its own is open.
            if (QApplication::activeModalWidget()) return;
            RunGuarded("A shortcut", [&] { KeyCommandManager::Get().RunCommandWithKeys(keys); });
        });
    } else if (auto* const shortcut = used ? nullptr : window.findChild<QShortcut*>(name)) {
        // It may be the one that opened the dialog in which the user changes it.
        shortcut->setObjectName({});
        shortcut->setEnabled(false);
        shortcut->deleteLater();
    }
}

bool RouteKey(QKeyEvent const& event) {
    if (event.modifiers() & Qt::MetaModifier) return false;
    bool taken = false;
    RunGuarded("A key",
               [&] { taken = KeyCommandManager::Get().RouteKeyEvent(qelui::native::MakeKeyboardEvent(event)); });
    return taken;
}
}  // namespace

void AppSettings::Load() { qelcore::filesupport::ReadSettings(PrefsFile(), mLists); }

ZKL::Result AppSettings::Save() const { return qelcore::filesupport::WriteSettings(PrefsFile(), mLists); }

App::App(std::vector<qelworkspace::workspace::PanelPlace> defaultLayout)
    : mWorkspaces(mWorkspace, std::move(defaultLayout)) {
    sApp = this;
    auto& window = mWorkspace.GetPanelWindow();
    window.keyPressed = RouteKey;
    KeyCommandManager::Get().SetGrabFunction(
        [&window](std::string const& keys, bool used) { GrabKeys(window, keys, used); });
    QObject::connect(qApp, &QGuiApplication::applicationStateChanged, &window, [](Qt::ApplicationState state) {
        if (state == Qt::ApplicationActive)
            ZKL::StationUtils::BroadcastMessage(ZKL::kStation_AppResume, ZKL::ApplicationResumedMessage{});
    });
}

App::~App() {
    mWorkspace.CloseAllPanels();
    KeyCommandManager::Get().SetGrabFunction(nullptr);
    sApp = nullptr;
}

App* App::GetApp() { return sApp; }

void App::SetMainMenu(Ptr<OS_Menu> menu) {
    mMainMenu = std::move(menu);
    auto* const bar = new QMenuBar;
    QStringList const titles = qelui::native::ToMenuLabels(mMainMenu->GetItems());
    for (size_t i = 0; i < mMainMenu->GetItems().size(); ++i) {
        OS_Menu::Item const& item = mMainMenu->GetItems()[i];
        if (!item.submenu) continue;
        QMenu* const entries = qelui::native::MakeMenu(*item.submenu, bar);
        entries->setTitle(titles[qsizetype(i)]);
        bar->addMenu(entries);
    }
    mWorkspace.GetPanelWindow().setMenuBar(bar);
}

void App::SetMenuKeyEquivalent(OS_Menu& menu, int commandId) {
    UTF16String keys;
    KeyCommandManager::Get().GetShortcutString(commandId, keys);
    for (OS_Menu::Item& item : menu.GetItems())
        if (item.commandId == commandId) item.shortcut = keys;
}

void App::LoadSettings() {
    Dir const former = std::exchange(mSettingsFolder, Dir::PrefDir());
    bool const isOtherUser = !former.FullPath().empty() && former != mSettingsFolder;
    if (isOtherUser) {
        mSettings = {};
        KeyCommandManager::Get().Reset();
    }
    mSettings.Load();
    KeyCommandManager::Get().Load(Dir::PrefDir());
    std::string geometry;
    std::string workspace;
    int maximized = 0;
    if (PropList const* const window = mSettings.GetPropertyList(kWindow)) {
        window->GetStringValue(kGeometry, geometry);
        window->GetIntValue(kMaximized, maximized);
        window->GetStringValue(kWorkspace, workspace);
    }
    RestoreGeometry(mWorkspace.GetPanelWindow(), QByteArray::fromBase64(QByteArray::fromStdString(geometry)),
                    maximized != 0);
    FitIntoScreen(mWorkspace.GetPanelWindow());
    if (mWorkspaces.Load(qelcore::utility::UTF8to16(workspace))) return;
    if (isOtherUser) return mWorkspaces.OpenDefault();
    if (!mWorkspaces.Load(mWorkspaces.GetCurrentName()) && mWorkspace.GetPanelWindow().IsEmpty()) mWorkspaces.Reset();
}

ZKL::Result App::SaveSettings() {
    PropList& window = *mSettings.CreatePropertyList(kWindow);
    window.SetStringValue(kGeometry, mWorkspace.GetPanelWindow().saveGeometry().toBase64().toStdString());
    window.SetIntValue(kMaximized, mWorkspace.GetPanelWindow().isMaximized());
    window.SetStringValue(kWorkspace, qelcore::utility::UTF16to8(mWorkspaces.GetCurrentName()));
    ZKL::Result result = ZKL::kResult_OK;
    for (ZKL::Result const saved :
         {mSettings.Save(), KeyCommandManager::Get().Save(Dir::PrefDir()), mWorkspaces.Save()})
        if (!ZKL::ResultSucceeded(saved)) result = saved;
    return result;
}

}  // namespace ulk::app
