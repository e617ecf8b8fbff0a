/*
 * Keeps the registered extensions by id and opens and closes their pages. ExtensionManager puts a
 * HostExtension into the shared host state; Load() gets a view from the host program, fills it
 * with the page, and sets up menu, script engine and include path before the page's scripts run.
 * ViewWatch reports when the view loses its parent or is asked for a context menu. Close() gives
 * back what Load() took but leaves the extension registered, so it can be loaded again.
 */
#include "platform/services/VRQSManager/Extension.h"

#include <QContextMenuEvent>
#include <QPointer>
#include <QVBoxLayout>
#include <algorithm>

#include "platform/core/qelcore/Threads.h"
#include "platform/services/VRQSManager/Stage.h"
#include "platform/services/VRQSManager/native/HostState.h"
#include "platform/services/VRQSManager/native/Page.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

namespace VRQSManager {
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

namespace {
class HostExtension;

// What happens to the view in which the page stands.
class ViewWatch : public QObject {
public:
    // The view is its parent and deletes it. Until then its Ptr keeps the extension alive, even if
    // that has been unregistered meanwhile.
    ViewWatch(HostExtension& extension, QWidget* view) : QObject(view), mExtension(&extension) {
        view->installEventFilter(this);
    }
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    Ptr<HostExtension> const mExtension;
};

class HostExtension : public Extension {
public:
    // Copies what it needs from the texts, so the caller may let go of them after registration.
    HostExtension(char const* id, char const* folder, PinweldExtensionData const& data)
        : mID(id), mFolder(UTF8to16(folder)), mPage(UTF8to16(data.page)), mBounds{0, 0, data.width, data.height} {}

    std::string GetID() const override { return mID; }
    RectI GetBounds() const override { return mBounds; }
    bool IsLoaded() const override { return mView != nullptr; }
    std::int32_t GetStageID() const override { return mStageID; }
    void SetStageID(std::int32_t id) override { mStageID = id; }
    void SetPanelMenu(PinweldMenuItem const* first) override { mMenu = ReadMenu(first); }

    void Load() override;
    void Close();
    void SetVisible(bool visible) override;
    bool UpdateMenuItem(std::string const& text, bool enabled, bool checked) override;
    int RequestStateChange(PinweldStateChangeData data) override;
    void PutOwnScriptsFirst() override;
    void ShowMenu(QPoint place);
    // Another view may have taken the place of this one.
    void CloseWhenLeft(QPointer<QWidget> const& view);

private:
    void SetUpMenu();

    std::string const mID;
    Dir const mFolder;
    UTF16String const mPage;
    RectI const mBounds;
    std::int32_t mStageID = -1;
    // Becomes null by itself when Qt deletes the view, and IsLoaded() is then false.
    QPointer<QWidget> mView;
    PinweldHtmlViewCallbacks mCallbacks{};
    std::string mIncludePath;  // empty: it has none
    std::vector<MenuEntry> mMenu;
};

bool ViewWatch::eventFilter(QObject* object, QEvent* event) {
    // The check comes in a later turn, when the view may be deleted; the QPointer is null in that
    // case.
    QPointer<QWidget> const view = static_cast<QWidget*>(object);
    // A panel that only moves gives its view another parent at once.
    if (event->type() == QEvent::ParentChange && !view->parentWidget())
        qelcore::threads::AsyncCallFromMainThread([extension = mExtension, view] { extension->CloseWhenLeft(view); });
    // False lets the view handle the event as usual. A context menu request is answered here and
    // goes no further.
    if (event->type() != QEvent::ContextMenu) return false;
    mExtension->ShowMenu(static_cast<QContextMenuEvent*>(event)->pos());
    return true;
}

void HostExtension::Load() {
    if (IsLoaded()) return;
    PinweldHostData const& program = GetHost().settings.hostData;
    void* view = nullptr;
    // After an error code or without a view the extension stays unloaded, and a later Load() tries
    // again.
    if (program.getPanel(mID.c_str(), &view, &mCallbacks) != 0 || !view) return;
    mView = static_cast<QWidget*>(view);
    new ViewWatch(*this, mView);
    File const page(mFolder.FullPath() + u"/" + mPage);
    // The page's function keeps the id rather than this object, so it does not extend the
    // extension's life.
    QWidget* const shown =
        MakePageView({qelui::native::ToQt(page.FullPath()), qelui::native::ToQt(mFolder.FullPath()),
                      QString::fromStdString(GetHost().settings.fontName), GetHost().settings.fontSize,
                      [id = mID](QString const& script) { RunExtensionScript(id, script.toStdString()); }});
    // Above the free room that is left where the page is lower.
    static_cast<QVBoxLayout*>(mView->layout())->insertWidget(0, shown, 1);
    SetUpMenu();
    program.allocateEvalScriptEngine(mID.c_str());
    Dir const scripts(mFolder, u"scripts");
    // Stays empty without a "scripts" folder, and then neither Close() nor PutOwnScriptsFirst()
    // has a path to take out.
    mIncludePath = scripts.Exists() ? UTF16to8(scripts.FullPath()) : std::string();
    if (!mIncludePath.empty()) program.addIncludePath(mID.c_str(), mIncludePath.c_str());
    // Comes last, since these scripts may need the engine and the include path from the steps
    // above. Each runs under its file's name.
    for (auto const& [file, text] : ReadPageScripts(page, mFolder)) RunExtensionScript(mID, UTF16to8(text), file);
}

void HostExtension::SetUpMenu() {
    Host const& host = GetHost();
    auto const installed = std::ranges::find(host.installed, mID, &InstalledExtension::id);
    if (installed == host.installed.end()) return;
    // The items borrow their texts from `installed` and mID, which both outlast the call to the
    // host.
    std::vector<PinweldMenuItem> items;
    for (auto const& item : installed->items)
        items.push_back({item.title.c_str(), mID.c_str(), item.script.c_str(), nullptr});
    if (!items.empty()) host.settings.hostData.setPanelMenu(mID.c_str(), nullptr, MakeMenu(std::move(items)).data());
}

void HostExtension::CloseWhenLeft(QPointer<QWidget> const& view) {
    // The state is checked again because a turn has passed. A panel that was moved has a parent by
    // now, and after a new Load() mView is another view; in both cases nothing is closed.
    if (mView && view == mView && !view->parentWidget()) Close();
}

void HostExtension::Close() {
    if (!IsLoaded()) return;
    // Cleared before the host is called, so a Close() that comes in during those calls returns at
    // once.
    mView = nullptr;
    PinweldHostData const& program = GetHost().settings.hostData;
    // Needs the very path that Load() added, so mIncludePath is cleared only after it.
    if (!mIncludePath.empty()) program.removeIncludePath(mID.c_str(), mIncludePath.c_str());
    mIncludePath.clear();
    program.disposeEvalScriptEngine(mID.c_str());
    if (mCallbacks.close) mCallbacks.close(mID.c_str());
}

// Does nothing while the extension has no stage or the stage has no view.
void HostExtension::SetVisible(bool visible) {
    if (Ptr<Stage> const stage = GetStage(mStageID); stage && stage->GetToolkitView())
        stage->GetToolkitView()->UI_Show(visible);
}

// Of the data only `visible` counts, where any value but 0 shows the extension. The answer is 0
// even if there was no stage to show.
int HostExtension::RequestStateChange(PinweldStateChangeData data) {
    SetVisible(data.visible != 0);
    return 0;
}

void HostExtension::PutOwnScriptsFirst() {
    if (mIncludePath.empty()) return;
    PinweldHostData const& program = GetHost().settings.hostData;
    // Taking the path out and adding it again makes it the newest one, and include() looks into
    // the last folder first.
    program.removeIncludePath(mID.c_str(), mIncludePath.c_str());
    program.addIncludePath(mID.c_str(), mIncludePath.c_str());
}

bool HostExtension::UpdateMenuItem(std::string const& text, bool enabled, bool checked) {
    ApplicationMenu* const menu = GetHost().menu.get();
    bool const inApplication = menu && UpdateEntries(menu->GetEntries(), mID, text, enabled, checked);
    // An entry may stand in both menus, so both are updated. The application's result is computed
    // beforehand and stands on the right, since || would otherwise skip one of the updates.
    return UpdateEntries(mMenu, mID, text, enabled, checked) || inApplication;
}

void HostExtension::ShowMenu(QPoint place) {
    Ptr<Stage> const stage = GetStage(mStageID);
    if (mMenu.empty() || !stage || !stage->GetToolkitView()) return;
    Ptr<OS_Menu> const menu = qelui::utility::CreateOSMenu();
    // Item numbers start at 1, so the chosen function subtracts 1: the first entry has number 1
    // and is entries[0].
    for (std::size_t i = 0; i < mMenu.size(); ++i)
        menu->AppendItem(UTF8to16(mMenu[i].title), int(i + 1), mMenu[i].enabled, mMenu[i].checked);
    // Works on copies of the id and the entries, so a change of mMenu while the menu is open
    // cannot shift what a number means.
    menu->SetChosenFunction(
        [id = mID, entries = mMenu](int chosen) { RunExtensionScript(id, entries[std::size_t(chosen - 1)].script); });
    qelui::ui::UI_DoContextMenu(*menu, *stage->GetToolkitView(), PointF(float(place.x()), float(place.y())));
}
}  // namespace

Ptr<IExtension> GetExtensionByID(std::string const& id) {
    auto const found = GetHost().extensions.find(id);
    return found == GetHost().extensions.end() ? nullptr : found->second;
}

ExtensionManager& ExtensionManager::GetInstance() {
    static ExtensionManager manager;
    return manager;
}

int ExtensionManager::RegisterExtension(char const* id, char const* folder, PinweldExtensionData const* data) {
    // An id that is taken gives 1, and the extension registered first stays untouched.
    if (GetExtensionByID(id)) return 1;
    GetHost().extensions[id] = new HostExtension(id, folder, *data);
    return 0;
}

int ExtensionManager::UnregisterExtension(char const* id) {
    auto const found = GetHost().extensions.find(id);
    if (found == GetHost().extensions.end()) return 1;
    // The map holds the general interface, hence the cast. Closing comes before erasing, so the
    // extension is still found by its id while the host takes back engine and include path.
    if (auto* const open = dynamic_cast<HostExtension*>(found->second.get())) open->Close();
    GetHost().extensions.erase(found);
    return 0;
}

void ExtensionManager::SetApplicationMenu(PinweldMenuItem const* first) {
    // Replaces the whole menu, so states set earlier through UpdateMenuItem() are gone with the
    // old one.
    GetHost().menu = new ApplicationMenu(ReadMenu(first));
}

}  // namespace VRQSManager
