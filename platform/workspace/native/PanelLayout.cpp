#include <QLayout>
#include <QStyle>
#include <algorithm>
#include <array>
#include <numeric>

#include "platform/core/qelcore/Error.h"
#include "platform/workspace/native/PanelWindow.h"

// The places of the panels: as the user left them, and as they are at first.
namespace qelworkspace::workspace {
namespace {
// The share of the window that panels beside the main one take at first, and leave it in a small window.
constexpr double kMostBeside = 0.4;

constexpr char kLayout[] = "layout";
constexpr char kCheck[] = "check";
constexpr char kPanels[] = "panels";
constexpr char kMain[] = "main";
constexpr char kAll[] = "all";

// Only unharmed bytes are given to Qt.
int Checksum(QByteArray const& bytes) { return qChecksum(bytes); }

void WriteRect(PropList& list, QRect const& rect) {
    list.SetIntValue("x", rect.x());
    list.SetIntValue("y", rect.y());
    list.SetIntValue("width", rect.width());
    list.SetIntValue("height", rect.height());
}

// Empty when it is missing or nonsense.
QRect ReadRect(PropList const* list) {
    int x = 0, y = 0, width = 0, height = 0;
    constexpr int kMost = 100'000;
    bool const isThere = list && list->GetIntValue("x", x) && list->GetIntValue("y", y) &&
                         list->GetIntValue("width", width) && list->GetIntValue("height", height);
    bool const isSound =
        std::ranges::all_of(std::array{x, y, width, height}, [](int n) { return n >= 0 && n < kMost; });
    return isThere && isSound ? QRect(x, y, width, height) : QRect();
}

// The places of the panels that are there. What stands at one that is missing gets the place of that one.
template <class IsThere> std::vector<PanelPlace> FillGaps(std::vector<PanelPlace> const& places, IsThere isThere) {
    std::vector<PanelPlace> filled;
    for (PanelPlace place : places) {
        if (!isThere(place.tabType)) continue;
        while (!place.other.empty() && !isThere(place.other)) {
            auto const other = std::ranges::find(places, place.other, &PanelPlace::tabType);
            if (other == places.end()) break;
            place = {place.tabType, other->where, other->other, other->size};
        }
        filled.push_back(place);
    }
    return filled;
}
}  // namespace

PropList PanelWindow::SaveLayout() {
    for (Frame* const frame : OpenFrames()) KeepState(*frame->Panel());
    QByteArray const layout = mBehind.isEmpty() ? saveState() : mBehind;
    PropList list;
    list.SetStringValue(kLayout, layout.toBase64().toStdString());
    list.SetIntValue(kCheck, Checksum(layout));
    *list.GetOrCreateSubList(kPanels) = mPanels;
    // On another screen the window may get another size.
    KeepMainPlace();
    if (!mMainPlace.all.isEmpty()) {
        WriteRect(*list.GetOrCreateSubList(kMain), mMainPlace.panel);
        WriteRect(*list.GetOrCreateSubList(kAll), mMainPlace.all);
    }
    return list;
}

bool PanelWindow::LoadLayout(PropList const& saved) {
    std::string text;
    int check = 0;
    PropList const* const panels = saved.FindSubList(kPanels);
    if (!saved.GetStringValue(kLayout, text) || !saved.GetIntValue(kCheck, check) || !panels) return false;
    QByteArray const layout = QByteArray::fromBase64(QByteArray::fromStdString(text));
    if (Checksum(layout) != check) return false;

    std::vector<std::string> open;
    for (std::string const& type : panels->SubListNames()) {
        int isOpen = 0;
        if (panels->FindSubList(type)->GetIntValue(kOpen, isOpen) && isOpen) open.push_back(type);
    }
    ShowOnly(open, panels);
    // Of a window that will be maximized Qt keeps the layout, to go back to it with each new size. Whoever brings a
    // covered panel to the front meanwhile makes it crash. FitAroundMain gives the panels their sizes as well.
    Qt::WindowStates const state = windowState();
    if (!isVisible()) overrideWindowState(Qt::WindowNoState);
    restoreState(layout);
    if (!isVisible()) overrideWindowState(state);
    ShowOpenFrames();
    MainPlace const place{ReadRect(saved.FindSubList(kMain)), ReadRect(saved.FindSubList(kAll))};
    mMainPlace = place.all.contains(place.panel) ? place : MainPlace();
    // The window may have had another size when the layout was saved.
    QMainWindow::layout()->activate();
    FitAroundMain();
    GiveKeyboardToMain();
    return true;
}

// What had the keyboard may be covered now, and Qt has handed it to some button, perhaps one of the main panel itself.
void PanelWindow::GiveKeyboardToMain() {
    if (!isVisible()) return;
    for (std::string const& type : mTargetTypes) {
        TabPanel* const main = Find(type);
        if (!main || !IsInFront(*main)) continue;
        TakeKeyboardFrom(FrameOf(*main));
        return GiveKeyboardTo(*main);
    }
}

void PanelWindow::ShowOnly(std::vector<std::string> const& tabTypes, PropList const* panels) {
    EndMaximization();
    for (Frame* const frame : OpenFrames())
        if (std::ranges::count(tabTypes, frame->Panel()->GetTabType()) == 0) Close(*frame->Panel());
    if (panels) mPanels = *panels;
    for (std::string const& tabType : tabTypes) {
        TabType const* const known = TabTypes::Get().Find(tabType);
        if (!known || Find(tabType)) continue;
        TabType const type = *known;
        qelcore::debug::RunGuarded("Opening a panel", [&] { CreatePanel(type); });
    }
}

void PanelWindow::ApplyLayout(std::vector<PanelPlace> const& wanted) {
    std::vector<std::string> open;
    for (PanelPlace const& place : wanted) open.push_back(place.tabType);
    ShowOnly(open, nullptr);
    auto const places = FillGaps(wanted, [this](std::string const& tabType) { return Find(tabType) != nullptr; });

    for (auto const& [type, frame] : mFrames) {
        frame->setFloating(false);
        removeDockWidget(frame);
    }
    // Qt would make a tab of what is put below a group of tabs, so those come last.
    for (bool const behind : {false, true})
        for (PanelPlace const& place : places) {
            Frame* const frame = FindFrame(place.tabType);
            Frame* const other = FindFrame(place.other);
            if (behind != (place.where == PanelPlace::Behind)) continue;
            if (place.where == PanelPlace::Left)
                addDockWidget(Qt::LeftDockWidgetArea, frame);
            else if (place.where == PanelPlace::Right)
                addDockWidget(Qt::RightDockWidgetArea, frame);
            else if (other && !behind)
                splitDockWidget(other, frame, Qt::Vertical);
            else if (other)
                tabifyDockWidget(other, frame);
        }
    ShowOpenFrames();

    for (PanelPlace const& place : places)
        if (place.where == PanelPlace::Behind && FindFrame(place.other)) FindFrame(place.other)->raise();
    ApplySizes(places);
    GiveKeyboardToMain();
}

// Qt shares the room of neighbours by these numbers, so together they have to fill it.
void PanelWindow::ApplySizes(std::vector<PanelPlace> const& places) {
    // Before the window has been shown, the panels have no rectangles yet.
    layout()->activate();
    QList<QDockWidget*> columns;
    QList<int> widths;
    for (PanelPlace const& place : places) {
        bool const isColumn = place.where == PanelPlace::Left || place.where == PanelPlace::Right;
        if (!isColumn) continue;
        columns.append(FindFrame(place.tabType));
        widths.append(std::min(place.size, int(width() * kMostBeside)));
    }
    if (!columns.isEmpty()) widths.last() += width() - std::accumulate(widths.begin(), widths.end(), 0);
    resizeDocks(columns, widths, Qt::Horizontal);
    for (PanelPlace const& place : places)
        if (place.where == PanelPlace::Below && Find(place.other)) {
            int const size = std::min(place.size, int(height() * kMostBeside));
            resizeDocks({FindFrame(place.other), FindFrame(place.tabType)}, {height() - size, size}, Qt::Vertical);
        }
}

// ---- a window of another size

PanelWindow::Frame* PanelWindow::FindMain() const {
    for (std::string const& type : mTargetTypes)
        if (Frame* const frame = FindFrame(type); frame && frame->Panel() && !frame->isFloating() && frame->IsInFront())
            return frame;
    return nullptr;
}

PanelWindow::Frame* PanelWindow::FindAtMainPlace() const {
    if (Frame* const main = FindMain()) return main;
    auto const open = OpenFrames();
    auto const isDocked = [](Frame const* frame) { return !frame->isFloating() && !frame->isHidden(); };
    for (Frame* const covered : open) {
        if (!isDocked(covered) || std::ranges::count(mTargetTypes, covered->Panel()->GetTabType()) == 0) continue;
        auto const group = GroupOf(*covered);
        auto const front = std::ranges::find_if(group, &Frame::IsInFront);
        if (front != group.end()) return *front;
    }
    auto const any = std::ranges::find_if(open, [&](Frame const* frame) {
        return isDocked(frame) && frame->IsInFront() && frame->Panel()->GetStripHeight() <= 0;
    });
    return any == open.end() ? nullptr : *any;
}

PanelWindow::MainPlace PanelWindow::FindMainPlace() const {
    Frame const* const main = FindAtMainPlace();
    if (!main) return {};
    QRect all;
    for (Frame const* const frame : OpenFrames())
        if (!frame->isFloating() && frame->IsInFront()) all |= frame->geometry();
    return {main->geometry(), all};
}

void PanelWindow::KeepMainPlace() {
    if (isVisible() && mMainPlace.all.isEmpty() && mBehind.isEmpty()) mMainPlace = FindMainPlace();
}

// The layout may be saved when the window has gone, and nothing has a place any more.
void PanelWindow::setVisible(bool visible) {
    if (!visible) KeepMainPlace();
    QMainWindow::setVisible(visible);
}

void PanelWindow::FitAroundMain() {
    if (!isVisible() || mMainPlace.all.isEmpty() || !FindAtMainPlace()) return;
    FitAroundMain(Qt::Horizontal);
    FitAroundMain(Qt::Vertical);
}

namespace {
// A rectangle in one direction.
struct Range {
    Range(QRect const& rect, Qt::Orientation direction)
        : begin(direction == Qt::Horizontal ? rect.x() : rect.y()),
          end(begin + (direction == Qt::Horizontal ? rect.width() : rect.height())) {}
    int Length() const { return end - begin; }
    int begin, end;
};
}  // namespace

// The others keep their size, and the main panel takes what is left. Qt would leave it as it is and give the others all
// the room that comes, or take half of what goes from the smallest.
void PanelWindow::FitAroundMain(Qt::Orientation direction) {
    MainPlace const now = FindMainPlace();
    Range const main(now.panel, direction), all(now.all, direction);
    Range const wantedMain(mMainPlace.panel, direction), wantedAll(mMainPlace.all, direction);
    double const before = wantedMain.begin - wantedAll.begin, after = wantedAll.end - wantedMain.end;
    // Unless the user wanted it so, they never leave it less than they have.
    double const most = std::max(kMostBeside, (before + after) / wantedAll.Length()) * all.Length();
    double const scale = before + after > most + 1 ? most / (before + after) : 1;
    int const moreBefore = int(before * scale) - (main.begin - all.begin);
    int const moreAfter = int(after * scale) - (all.end - main.end);

    QList<QDockWidget*> docks;
    QList<int> sizes;
    int left = main.Length();
    int const border = style()->pixelMetric(QStyle::PM_DockWidgetSeparatorExtent, nullptr, this);
    auto const resizeSide = [&](int more, int side, auto isThere) {
        if (side <= border || side + more <= border || more == 0) return;
        for (Frame* const frame : OpenFrames()) {
            Range const range(frame->geometry(), direction);
            if (frame->isFloating() || !frame->IsInFront() || !isThere(range)) continue;
            docks.append(frame);
            sizes.append(std::max(1, range.Length() + more * range.Length() / (side - border)));
        }
        left -= more;
    };
    resizeSide(moreBefore, main.begin - all.begin, [&](Range const& range) { return range.end <= main.begin; });
    resizeSide(moreAfter, all.end - main.end, [&](Range const& range) { return range.begin >= main.end; });
    if (docks.isEmpty()) return;
    docks.append(FindAtMainPlace());
    sizes.append(std::max(1, left));
    resizeDocks(docks, sizes, direction);
    layout()->activate();
}

}  // namespace qelworkspace::workspace
