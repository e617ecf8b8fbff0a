#include <QLayout>
#include <algorithm>
#include <numeric>

#include "platform/core/qelcore/Error.h"
#include "platform/workspace/native/PanelWindow.h"

// The places of the panels: as the user left them, and as they are at first.
namespace qelworkspace::workspace {
namespace {
constexpr char kLayout[] = "layout";
constexpr char kCheck[] = "check";
constexpr char kPanels[] = "panels";

// Only unharmed bytes are given to Qt.
int Checksum(QByteArray const& bytes) { return qChecksum(bytes); }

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
    restoreState(layout);
    ShowOpenFrames();
    return true;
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
        widths.append(place.size);
    }
    if (!columns.isEmpty()) widths.last() += width() - std::accumulate(widths.begin(), widths.end(), 0);
    resizeDocks(columns, widths, Qt::Horizontal);
    for (PanelPlace const& place : places)
        if (place.where == PanelPlace::Below && Find(place.other))
            resizeDocks({FindFrame(place.other), FindFrame(place.tabType)}, {height() - place.size, place.size},
                        Qt::Vertical);
}

}  // namespace qelworkspace::workspace
