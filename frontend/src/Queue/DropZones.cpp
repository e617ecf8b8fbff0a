/*
 * Shows two drop areas over the foot of the queue during a drag and hands the dropped files to the
 * batch, either singly or stitched. A zone does not show or highlight itself on drag events: it
 * sends a mode to its parent, the controller, which sets both zones together. Leaving a zone hides
 * them only after a delay, and the next immediate mode cancels that, so the zones stay while the
 * drag crosses from one to the other. InitUI must come first, because it makes the zones children
 * of the controller.
 */
#include "frontend/src/Queue/DropZones.h"

#include <algorithm>
#include <cmath>

#include "frontend/src/Core/DragCursor.h"
#include "frontend/src/Core/DroppedFiles.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace RWT::Frontend {
using namespace qelui::datatransfer;

namespace {
constexpr float kZoneHeight = 50;
constexpr int kHideTimer = 1;
constexpr double kHideDelay = 2;
}  // namespace

// ---- one zone

RWTDropZone::RWTDropZone(char const* textKey, DropZoneMode role) : mTextKey(textKey), mRole(role) { UI_Show(false); }

void RWTDropZone::SetDragFeedback(bool highlighted) {
    // Drag-over events can repeat with the same state, so only a real change causes a redraw.
    if (std::exchange(mIsHighlighted, highlighted) != highlighted) UI_Invalidate();
}

void RWTDropZone::UI_Draw(qelui::sketchling::Sketchling* context) const {
    RectF const area = UI_GetLocalRectF();
    auto const color = qelui::ui::GetColor(mIsHighlighted ? qelui::ui::kFocusColor : qelui::ui::kContentColor);
    context->GetSurface()->FillRect(area, color);
    UIUtils::DrawDropZoneText(context, area, mTextKey, mIsHighlighted);
}

bool RWTDropZone::UI_HandleDragEnter(PointF point, OS_ReceiveData& data, int& effect) {
    return UI_HandleDragOver(point, data, effect);
}

bool RWTDropZone::UI_HandleDragOver(PointF, OS_ReceiveData& data, int& effect) {
    // Data without files is refused before the mode, the effect or the cursor is touched.
    if (!data.HasType(kFilesType)) return false;
    SetControllerMode(mRole, true);
    effect = kCopy;
    UIUtils::ShowDragCursor(UIUtils::kCursor_Add);
    return true;
}

void RWTDropZone::UI_HandleDragLeave(OS_ReceiveData&) {
    // Not at once, since the drag may be on its way to the other zone, whose own event then stops
    // the timer.
    SetControllerMode(kDropZones_Hidden, false);
    UIUtils::EndDragCursor();
}

bool RWTDropZone::UI_HandleDrop(PointF, OS_ReceiveData& data, int& effect) {
    // Also when the other program has ended meanwhile and its files went with it.
    SetControllerMode(kDropZones_Hidden, true);
    UIUtils::EndDragCursor();
    if (!data.HasType(kFilesType)) return false;
    effect = kCopy;
    AddFilesToBatch(data);
    return true;
}

// Does nothing while the zone has no controller as its parent.
void RWTDropZone::SetControllerMode(DropZoneMode mode, bool now) {
    if (auto* const controller = dynamic_cast<RWTDropZoneController*>(UI_GetParentNode()))
        controller->SetMode(mode, now);
}

void RWTDropZone::AddFilesToBatch(OS_ReceiveData const& data) const {
    // The callback holds a copy of the flag and not the zone, so it does not depend on the zone
    // still being there. It looks up the frontend when it runs, and without one the files are
    // ignored.
    ReceiveDroppedFiles(data, [stitched = mRole == kDropZones_Stitching](FileAssets const& files) {
        auto const frontend = GetFrontendMain();
        if (!frontend) return;
        if (!stitched) return frontend->AddFilesToBatch(files);
        // Only stitching is logged here, and files are added whether or not there is a logger.
        if (auto* const usage = qelcore::config::UsageLogger::Get())
            usage->LogEvent("StitchClip", "CreateStitchClip", "FromDropZone")
                .Add("NumFiles", std::int64_t(files.size()));
        frontend->AddStitchedFilesToBatch(files);
    });
}

// ---- both

RWTDropZoneController::RWTDropZoneController()
    : mIndividual(new RWTDropZone("$$$/RWT/FrontEnd/DropZones/IndividualDropZone=Drop here to add as separate sources",
                                  kDropZones_Individual)),
      mStitching(new RWTDropZone("$$$/RWT/FrontEnd/DropZones/StitchingDropZone=Drop here to stitch clips together",
                                 kDropZones_Stitching)) {}

void RWTDropZoneController::InitUI() {
    ChildPushBack(mIndividual);
    ChildPushBack(mStitching);
    // Called by hand, so that the zones have their places before the first change of size.
    UI_SizeChanged(UI_GetLocalRectF());
}

void RWTDropZoneController::SetMode(DropZoneMode mode, bool now) {
    // Only starts the timer: visibility and highlight stay as they are until it fires.
    if (mode == kDropZones_Hidden && !now) return UI_InstallTimer(kHideDelay, kHideTimer);
    // A mode set at once outdates a hide that is still waiting; left running, it would take the
    // zones away in the middle of a drag.
    UI_RemoveTimer(kHideTimer);
    ShowZones(mode != kDropZones_Hidden);
    mIndividual->SetDragFeedback(mode == kDropZones_Individual);
    mStitching->SetDragFeedback(mode == kDropZones_Stitching);
}

// The hide passes through SetMode with now set, which also removes the timer, so it does not fire
// again. Other timers belong to the base class.
bool RWTDropZoneController::UI_DoTimerNotify(int id) {
    if (id != kHideTimer) return UI_SubView::UI_DoTimerNotify(id);
    SetMode(kDropZones_Hidden, true);
    return true;
}

void RWTDropZoneController::ShowZones(bool show) {
    mIndividual->UI_Show(show);
    mStitching->UI_Show(show);
    // Files may be meant for a stitched clip at the end of the queue.
    float const covered = show ? UI_GetLocalRectF().height - mIndividual->UI_GetLocalRectF(true).y : 0;
    // Trees among the direct children learn how much of their foot is covered. With an area 400
    // high and the zones' top at 348, that is 52; hiding sets it back to 0.
    for (std::size_t i = 0; i < GetChildCount(); ++i)
        if (auto* const tree = dynamic_cast<qelui::controls::UI_MultiColumnTree*>(GetChild(i)))
            tree->SetCoveredFoot(covered);
}

void RWTDropZoneController::UI_SizeChanged(RectF const&) {
    constexpr float kMargin = 2;
    RectF const area = UI_GetLocalRectF();
    // The left width is rounded down and the right zone takes the rest, so no gap opens. An area
    // 301 wide leaves 297: 148 for the left zone and 149 for the right one.
    float const width = std::max(area.width - 2 * kMargin, 0.f), left = std::floor(width / 2);
    // An area lower than a zone shrinks it: at a height of 30 the zone is 30 high, and its top is
    // held at 0 instead of -2.
    float const height = std::min(kZoneHeight, area.height);
    float const top = std::max(area.height - kMargin - height, 0.f);
    mIndividual->UI_SetLocalRectF({kMargin, top, left, height});
    mStitching->UI_SetLocalRectF({kMargin + left, top, width - left, height});
}

}  // namespace RWT::Frontend
