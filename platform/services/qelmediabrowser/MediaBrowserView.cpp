#include "platform/services/qelmediabrowser/MediaBrowserView.h"

#include <fcntl.h>

#include <QApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QSocketNotifier>
#include <QWidget>
#include <algorithm>
#include <utility>

#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Mounts.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/services/qelmediabrowser/FileTree.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/ui/NodeBuilder.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/utility/Desktop.h"
#include "platform/toolkit/qelui/utility/Menu.h"
#include "platform/workspace/UIF/Commander.h"

namespace qelmediabrowser {
using namespace qelui::controls;
using qelcore::debug::RunGuarded;
using qelcore::filesupport::FindMountPoint;
using qelcore::threads::AsyncExecutor;
using qelcore::utility::UTF16to8;

namespace {
// What the frontend does for every browser.
struct Shared {
    std::function<int(UTF16String const&, Ref<BE::IProject>, std::list<Ref<BE::IProjectItem>>&)> importFile;
    std::function<Ptr<HS::PlayerOwner>(UI_SubView*, Ref<BE::IProjectItem>, bool, RectI const&)> requestPlayer;
    std::function<void(OS_SendData&, std::vector<UTF16String> const&, MBC::ProviderWrapper const*)> fillDrag;
    Ptr<MenuEntryHandler> menuEntries;
};
Shared& GetShared() {
    static auto& shared = *new Shared;
    return shared;
}

// What the entry does may close the panel: it gets all that it needs, and the folder stays until its end.
void RunMenuEntry(unsigned id, std::vector<UTF16String> const& paths, std::shared_ptr<Folder const> folder) {
    Ptr<MenuEntryHandler> const handler = GetShared().menuEntries;
    if (auto const entry = handler ? handler->GetMenuEntryByID(id) : nullptr)
        handler->OnMenuEntry(*entry, paths, folder.get());
}
}  // namespace

void SetImportOneFileSharedFxn(
    std::function<int(UTF16String const&, Ref<BE::IProject>, std::list<Ref<BE::IProjectItem>>&)> function) {
    GetShared().importFile = std::move(function);
}
void SetRequestMBPlayerOwnerSharedFxn(
    std::function<Ptr<HS::PlayerOwner>(UI_SubView*, Ref<BE::IProjectItem>, bool, RectI const&)> function) {
    GetShared().requestPlayer = std::move(function);
}
void SetSelectionDragSharedFxn(
    std::function<void(OS_SendData&, std::vector<UTF16String> const&, MBC::ProviderWrapper const*)> function) {
    GetShared().fillDrag = std::move(function);
}
void SetMenuEntryHandler(Ptr<MenuEntryHandler> handler) { GetShared().menuEntries = std::move(handler); }

// Hears what the list would keep for itself.
class MediaBrowserView::Events : public QObject {
public:
    Events(MediaBrowserView& view, QWidget* list) : mView(view) {
        list->installEventFilter(this);
        for (QWidget* const child : list->findChildren<QWidget*>(QString(), Qt::FindDirectChildrenOnly)) {
            child->setMouseTracking(true);
            child->installEventFilter(this);
        }
        connect(qApp, &QApplication::focusChanged, this, [this] { mView.UpdateCommandTarget(); });
        connect(&mDrives, &QSocketNotifier::activated, this, [this] { mView.HearOfDrives(); });
    }

    bool eventFilter(QObject*, QEvent* event) override {
        bool isUsed = false;
        RunGuarded("An event of the media browser", [&] { isUsed = mView.HandleListEvent(*event); });
        return isUsed;
    }

private:
    MediaBrowserView& mView;
    // The system tells on it when a drive comes or goes.
    qelcore::filesupport::Descriptor const mMounts{open("/proc/self/mounts", O_RDONLY | O_CLOEXEC)};
    QSocketNotifier mDrives{mMounts.Get(), QSocketNotifier::Exception};
};

MediaBrowserView::MediaBrowserView(Ref<BE::IProject> project) : mProject(project) {
    BuildControls();
    ZKL::StationUtils::AddListener(ZKL::kStation_AppResume, this);
    ZKL::StationUtils::AddListener(RWTBatch::GetEncoder()->GetStationID(), this);
    Open(Places::GetStart());
    // The frontend's functions come after the view.
    mReachable.GetLink().Tell([](MediaBrowserView& view) { view.ShowItem({}); });
}

MediaBrowserView::~MediaBrowserView() {
    mReachable.End();
    LeaveAllStations();
    mEvents.reset();
}

void MediaBrowserView::BuildControls() {
    std::string layout;
    qelui::ui::UI_NodeManager::Get()->GetResourceManager()->Load("MediaBrowserView", "xml", layout);
    Ptr<UI_Node> const content = qelui::ui::UI_NodeBuilder::Build(
        layout, [](UTF16String const& kind) -> Ptr<UI_Node> { return kind == u"FileTree" ? new FileTree : nullptr; });
    UI_SetLocalRectF(content->UI_GetLocalRectF());
    content->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
    ChildPushBack(content);

    mTree = content->GetTypedControlForID<FileTree>("FileTree");
    mPlacesPopup = content->GetTypedControlForID<UI_Popup>("UI_Popup_Places");
    mUpButton = content->GetTypedControlForID<UI_PictureButton>("UI_PictureButton_Up");
    mFavouriteButton = content->GetTypedControlForID<UI_PictureButton>("UI_PictureButton_Favorite");
    mFolderText = content->GetTypedControlForID<UI_StaticText>("UI_StaticText_Folder");
    mPlayerArea = content->GetTypedControlForID<UI_SubView>("PlayerView");
    mFolderText->SetTextTruncation(kCutPath);

    mUpButton->NotifyWhenChanged([this](qelui::ui::Message*) { OpenParent(); });
    mFavouriteButton->NotifyWhenChanged([this](qelui::ui::Message*) {
        if (mFolder) Places::ToggleFavourite(mFolder->GetPath());
        FillPlaces();
    });
    mPlacesPopup->NotifyWhenChanged([this](qelui::ui::Message*) {
        int const chosen = mPlacesPopup->GetValue();
        if (chosen >= 0 && std::size_t(chosen) < mPlaces.size()) Open(mPlaces[std::size_t(chosen)].path);
    });
    mTree->SetRowsSelectionChangedCallback([this](Rows const&) { SelectionChanged(); });
    mTree->SetRowDoubleClickedCallback([this](Row row, PointF, unsigned char) {
        if (row) OpenRow(static_cast<FileRow&>(*row));
    });
    mTree->SetRowContextMenuCallback([this](Row row, PointF place) {
        if (row && !mTree->IsRowSelected(row)) mTree->SelectRow(row, true);
        if (row) OpenContextMenu(place);
    });
    mTree->SetSelectedRowsBeingDraggedCallback([this] { DragSelection(); });
    mEvents = std::make_unique<Events>(*this, qelui::native::GetWidget(*mTree));
    FillPlaces();
}

void MediaBrowserView::SetMediaItemSelectedCallback(
    std::function<void(UTF16String const&, MBC::ProviderWrapper const*)> callback) {
    mSelected = std::move(callback);
}
void MediaBrowserView::SetMediaItemDoubleClickedCallback(
    std::function<void(SelectedItem const&, MBC::ProviderWrapper const*)> callback) {
    mDoubleClicked = std::move(callback);
}
void MediaBrowserView::SetKeyboardEventCallback(
    std::function<bool(UI_Node*, qelui::ui::KeyboardEvent const&)> callback) {
    mKeyPressed = std::move(callback);
}

// ---- folders

void MediaBrowserView::Open(UTF16String const& place, UTF16String const& select) {
    // Each has a worker of its own: one that hangs on a dead drive keeps nobody from going elsewhere.
    auto const worker = std::make_shared<AsyncExecutor>();
    mAsked = place;
    // The top of a large folder comes first when it is opened. The one in sight would lose its other rows meanwhile.
    bool const isInSight = mFolder && mFolder->GetPath() == place && !mFolder->IsAwaited();
    worker->AsyncCall([link = mReachable.GetLink(), number = ++mOpened, place, select, isInSight] {
        auto const take = [=](std::shared_ptr<Folder const> const& folder) {
            link.Tell([=](MediaBrowserView& view) {
                if (view.mOpened != number) return;
                view.mTaken = number;
                view.TakeFolder(folder, select);
            });
        };
        RunGuarded("Reading a folder", [&] { take(Folder::Read(place, isInSight ? Folder::Take() : take)); });
    });
    // The former list would pass for this one. When it is the same folder, it stays until it is read anew.
    constexpr int kPatience = 400;
    auto const stillWaits = [number = mOpened, place](MediaBrowserView& view) {
        bool const isShown = view.mFolder && view.mFolder->GetPath() == place;
        if (view.mOpened == number && view.mTaken != number && !isShown) view.TakeFolder(Folder::Awaited(place), {});
    };
    qelui::ui::UI_NodeManager::Get()->GetExecutor()->Post(
        [link = mReachable.GetLink(), stillWaits] { link.TellNow(stillWaits); }, kPatience);
}

void MediaBrowserView::TakeFolder(std::shared_ptr<Folder const> folder, UTF16String const& select) {
    mAsked = folder->GetPath();
    bool const isSame = mFolder && mFolder->GetPath() == folder->GetPath() &&
                        mFolder->GetEntries() == folder->GetEntries() &&
                        mFolder->IsReadable() == folder->IsReadable() && mFolder->IsAwaited() == folder->IsAwaited();
    mDrive = FindMountPoint(UTF16to8(folder->GetPath()));
    if (!isSame) {
        mFolder = folder;
        mTree->Show(folder);
        mFolderText->SetValue(folder->GetPath());
        mFolderText->UI_SetToolTip(folder->GetPath());
        mUpButton->UI_SetDisabled(folder->GetPath() == u"/");
        FillPlaces();
    }
    if (select.empty()) return;
    if (Row const row = mTree->FindRow(select)) {
        mTree->SelectRow(row, true);
        mTree->ScrollRowIntoView(row);
    }
}

void MediaBrowserView::OpenParent() {
    if (mFolder && mFolder->GetPath() != u"/") Open(Dir(mFolder->GetPath()).Parent().FullPath(), mFolder->GetPath());
}

void MediaBrowserView::FillPlaces() {
    mPlaces = Places::List();
    UTF16String const here = mFolder ? mFolder->GetPath() : UTF16String();
    // The list names the folder that is shown, also when it is none of the places.
    if (mFolder && std::ranges::find(mPlaces, here, &Places::Place::path) == mPlaces.end())
        mPlaces.insert(mPlaces.begin(), {{File(here).Name(), here}, {}});
    mPlacesPopup->DeleteAllItems();
    for (Places::Place const& place : mPlaces) mPlacesPopup->AddItem(place.name);
    auto const shown = std::ranges::find(mPlaces, here, &Places::Place::path);
    mPlacesPopup->SetValue(mFolder ? int(shown - mPlaces.begin()) : -1);
    bool const isFavourite = mFolder && Places::IsFavourite(mFolder->GetPath());
    mFavouriteButton->SetImageBaseName(isFavourite ? "FavoriteOn_Sm" : "Favorite_Sm");
}

void MediaBrowserView::OnNewRecentDirectory() {
    if (!mFolder) return;
    Places::AddRecent(mFolder->GetPath());
    FillPlaces();
}

void MediaBrowserView::ListenToMessage(ZKL::Message const& message) {
    if (auto const* const encoded = message.As<RWTBatch::EncodeCompleteMessage>()) {
        if (encoded->item->GetOutputPath().starts_with(mAsked + u"/")) Open(mAsked);
        return;
    }
    // The user may have changed files elsewhere.
    if (!message.As<ZKL::ApplicationResumedMessage>()) return;
    if (mFolder) Open(mFolder->GetPath());
    FillPlaces();
}

// A folder is read again only when its own drive has come: one that the system takes off while nobody uses it would be
// mounted anew each time.
void MediaBrowserView::HearOfDrives() {
    UTF8String const drive = mFolder ? FindMountPoint(UTF16to8(mFolder->GetPath())) : UTF8String();
    if (std::exchange(mDrive, drive).size() < drive.size()) Open(mFolder->GetPath());
    FillPlaces();
}

void MediaBrowserView::SelectItemByPath(UTF16String const& path) {
    if (!path.empty()) Open(Dir(path).Parent().FullPath(), Dir(path).FullPath());
}

// ---- the list

std::vector<SelectedItem> MediaBrowserView::GetSelected() const {
    std::vector<SelectedItem> items;
    for (FileRow const* const row : mTree->GetSelectedFiles()) items.push_back(GetItem(*row));
    return items;
}

SelectedItem MediaBrowserView::GetItem(FileRow const& row) const {
    auto const marks = mMarks.find({row.entry.path, row.entry.changed});
    auto const [in, out] = marks == mMarks.end() ? std::pair<TickTime, TickTime>() : marks->second;
    return {row.entry.path, in, out};
}

std::vector<UTF16String> MediaBrowserView::GetSelectedPaths() const {
    std::vector<UTF16String> paths;
    for (FileRow const* const row : mTree->GetSelectedFiles()) paths.push_back(row->entry.path);
    return paths;
}

bool MediaBrowserView::OnSelectAll() {
    mTree->SelectAllRows();
    return mTree->CountRows(true) > 0;
}

bool MediaBrowserView::OnDeselectAll() {
    bool const hadSelection = !mTree->GetSelectedRows().empty();
    mTree->DeselectAllRows();
    return hadSelection;
}

bool MediaBrowserView::OnSelectAllStatus(bool& enabled, bool&, UTF16String&) const {
    enabled = mTree->CountRows(true) > 0;
    return true;
}

bool MediaBrowserView::OnDeselectAllStatus(bool& enabled, bool&, UTF16String&) const {
    enabled = !mTree->GetSelectedRows().empty();
    return true;
}

void MediaBrowserView::OpenRow(FileRow const& row) {
    if (row.entry.kind == Entry::kFolder || row.entry.kind == Entry::kProject) return Open(row.entry.path);
    auto const folder = mFolder;
    if (mDoubleClicked) mDoubleClicked(GetItem(row), folder.get());
}

bool MediaBrowserView::HandleListEvent(QEvent& event) {
    switch (event.type()) {
        case QEvent::KeyPress: return HandleListKey(qelui::native::MakeKeyboardEvent(static_cast<QKeyEvent&>(event)));
        case QEvent::MouseMove: {
            auto const& move = static_cast<QMouseEvent const&>(event);
            if (move.buttons() || !GetEnableHoverScrub()) return false;
            QPointF const place = qelui::native::GetWidget(*mTree)->mapFromGlobal(move.globalPosition());
            mTree->Scrub({float(place.x()), float(place.y())});
            return false;
        }
        case QEvent::Leave: mTree->EndScrub(); return false;
        default: return false;
    }
}

// The player's keys are also letters. While a name is being typed they belong to it, and an I or O begins one where its
// mark would leave next to nothing of the film.
bool MediaBrowserView::IsForName(qelui::ui::KeyboardEvent const& event) const {
    constexpr TickTime kNextToNothing{kTicksPerSecond / 2};
    bool const isLetter = event.key < Qt::Key_Escape && !(event.modKeys & ~qelui::ui::kShiftKey);
    if (!isLetter || mTree->IsNameTyped()) return isLetter;
    if (!mIsPlayerReady) return event.key == Qt::Key_O;
    TickTime const place = GetPlayer()->GetPosition();
    auto const [in, out] = GetPlayer()->GetMarks();
    // The player drops the other mark when it lies on the wrong side.
    if (event.key == Qt::Key_I) return (out > place ? out : GetPlayer()->GetDuration()) - place < kNextToNothing;
    return event.key == Qt::Key_O && place - (in > place ? kTime_Zero : in) < kNextToNothing;
}

bool MediaBrowserView::HandleListKey(qelui::ui::KeyboardEvent const& event) {
    if (IsForName(event)) {
        mTree->FindTyped(event.text);
        return true;  // also when no row has that name
    }
    if (mKeyPressed && mKeyPressed(mTree.get(), event)) return true;
    auto const selected = mTree->GetSelectedFiles();
    switch (event.key) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (selected.size() == 1)
                OpenRow(*selected[0]);
            else
                RunMenuEntry(kImportToQueue, GetSelectedPaths(), mFolder);
            return true;
        case Qt::Key_Backspace: OpenParent(); return true;
        case Qt::Key_Up:
            if (event.modKeys != qelui::ui::kAltKey) return false;
            OpenParent();
            return true;
        case Qt::Key_F5:
            if (mFolder) Open(mFolder->GetPath());
            return true;
        // They are the player's, also while it still reads the clip, or cannot.
        case Qt::Key_Space:
        case Qt::Key_I:
        case Qt::Key_J:
        case Qt::Key_K:
        case Qt::Key_L: return !mPlayed.path.empty() && !mIsPlayerReady && !event.modKeys;
        default: return false;
    }
}

void MediaBrowserView::OpenContextMenu(PointF place) {
    Ptr<MenuEntryHandler> const handler = GetShared().menuEntries;
    std::vector<UTF16String> const paths = GetSelectedPaths();
    auto const folder = mFolder;
    if (!handler || paths.empty()) return;
    Ptr<OS_Menu> const menu = qelui::utility::CreateOSMenu();
    for (MBC::MenuEntry const& entry : handler->GetDefaultContextMenuEntries())
        menu->AppendItem(entry.text, int(entry.id), handler->OnMenuEntryStatus(entry, paths, folder.get()));
    RunMenuEntry(unsigned(qelui::ui::UI_DoContextMenu(*menu, *mTree, place)), paths, folder);
}

void MediaBrowserView::DragSelection() {
    auto const folder = mFolder;
    OS_SendData data;
    if (GetShared().fillDrag) GetShared().fillDrag(data, GetSelectedPaths(), folder.get());
    if (data.GetContent().empty()) return;
    // The drop may end the view.
    auto const link = mReachable.GetLink();
    if (data.DoDragAndDrop(qelui::datatransfer::kCopy) != qelui::datatransfer::kNoDrop)
        link.TellNow([](MediaBrowserView& view) { view.OnNewRecentDirectory(); });
}

// ---- the player

void MediaBrowserView::SelectionChanged() {
    auto const selected = mTree->GetSelectedFiles();
    FileRow const* const single = selected.size() == 1 ? selected[0] : nullptr;
    if (single && mSelected) mSelected(single->entry.path, mFolder.get());
    bool const isClip = single && (single->entry.kind == Entry::kClip || single->entry.kind == Entry::kSequence);
    ShowInPlayer(isClip ? single : nullptr);
}

void MediaBrowserView::ShowInPlayer(FileRow const* row) {
    Film const film = row ? Film{row->entry.path, row->entry.changed} : Film();
    if (film == mPlayed) return UpdateCommandTarget();
    mPlayed = film;
    mIsPlayerReady = false;
    UpdateCommandTarget();  // the former film is still there, and would be marked
    if (!row) return ShowItem({});
    if (mFolder->HasProjectItems()) return ShowItem(mFolder->FindItem(film.path));
    if (!GetShared().importFile) return;
    auto const worker = std::make_shared<AsyncExecutor>();
    worker->AsyncCall([link = mReachable.GetLink(), film, import = GetShared().importFile] {
        BE::IMediaInfoRef info;
        int result = BE::kImport_NotMedia;
        RunGuarded("Reading a clip", [&] {
            std::list<Ref<BE::IProjectItem>> items;
            result = import(film.path, BE::CreateProject(u""), items);
            if (result < 0 || items.empty()) return;
            if (auto const media = BE::ProjectItemUtils::GetMedia(items.front())) info = media->GetMediaInfo();
        });
        link.Tell([=](MediaBrowserView& view) {
            if (view.mPlayed != film) return;
            if (info) return view.ShowItem(view.mProject->AddMedia(info));
            view.ShowItem({}, EncoderHost::GetImporterErrorStringForResult(Result(result)));
        });
    });
}

void MediaBrowserView::ShowItem(Ref<BE::IProjectItem> item, UTF16String const& problem) {
    if (!mPlayer && GetShared().requestPlayer) {
        RectF const area = mPlayerArea->UI_GetLocalRectF();
        mPlayer = GetShared().requestPlayer(mPlayerArea.get(), item, false, {0, 0, int(area.width), int(area.height)});
        PutPlayerBehindList();
        GetPlayer()->SetMarksChangedFunction([this] {
            if (!mPlayed.path.empty()) mMarks[mPlayed] = GetPlayer()->GetMarks();
        });
    } else if (mPlayer) {
        mPlayer->SetProjectItem(item);
    }
    if (!mPlayer) return;
    if (!problem.empty()) GetPlayer()->ShowMessage(problem);
    mIsPlayerReady = bool(item);
    auto const marks = mMarks.find(mPlayed);
    if (item && marks != mMarks.end()) {
        auto const [in, out] = marks->second;
        // A shorter film may have taken its place since the folder was read.
        if (out > GetPlayer()->GetDuration()) {
            mMarks.erase(marks);
        } else {
            GetPlayer()->SetMarks(in, out);
            mPlayer->SetStartPosition();
        }
    }
    UpdateCommandTarget();
}

// For the Tab key. What comes late would be the last of the whole window.
void MediaBrowserView::PutPlayerBehindList() {
    QWidget* before = qelui::native::GetWidget(*mTree);
    for (QWidget* const control : qelui::native::GetWidget(*mPlayerArea)->findChildren<QWidget*>()) {
        if (!(control->focusPolicy() & Qt::TabFocus)) continue;
        QWidget::setTabOrder(before, control);
        before = control;
    }
}

void MediaBrowserView::UpdateCommandTarget() {
    HS::PlayerView* const player = GetPlayer();
    if (!player || player->UI_HasKeyboardFocus()) return;
    bool const isMeant = mIsPlayerReady && mTree->UI_HasKeyboardFocus();
    if (isMeant)
        UIF::Commander::SetTarget(player);
    else if (UIF::Commander::GetTarget() == player)
        UIF::Commander::SetTarget(nullptr);
}

}  // namespace qelmediabrowser
