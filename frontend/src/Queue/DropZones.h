#pragma once

#include "platform/core/ShortNames.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace RWT::Frontend {

enum DropZoneMode {
    kDropZones_Hidden = 0,
    kDropZones_Shown = 1,
    kDropZones_Individual = 2,  // shown, with that zone highlighted
    kDropZones_Stitching = 3    // likewise
};

// One of the two areas over the foot of the queue while files are dragged. It adds them all: each for itself, or
// stitched together as one clip.
class RWTDropZone : public UI_SubView {
public:
    // role: the mode in which this zone is highlighted
    RWTDropZone(char const* textKey, DropZoneMode role);

    bool IsHighlighted() const { return mIsHighlighted; }
    void SetDragFeedback(bool highlighted);

    void UI_Draw(qelui::sketchling::Sketchling* context) const override;
    bool UI_WantsDragDropEvents() override { return true; }
    bool UI_HandleDragEnter(PointF point, qelui::datatransfer::OS_ReceiveData& data, int& effect) override;
    bool UI_HandleDragOver(PointF point, qelui::datatransfer::OS_ReceiveData& data, int& effect) override;
    void UI_HandleDragLeave(qelui::datatransfer::OS_ReceiveData& data) override;
    bool UI_HandleDrop(PointF point, qelui::datatransfer::OS_ReceiveData& data, int& effect) override;

private:
    void SetControllerMode(DropZoneMode mode, bool now);
    void AddFilesToBatch(qelui::datatransfer::OS_ReceiveData const& data) const;

    char const* const mTextKey;
    DropZoneMode const mRole;
    bool mIsHighlighted = false;
};

// Holds the queue's tree, and lays the two zones over it.
class RWTDropZoneController : public UI_SubView {
public:
    RWTDropZoneController();
    // When the tree is in its place.
    void InitUI();

    // Hidden, and not now: after a moment, unless the drag comes back.
    void SetMode(DropZoneMode mode, bool now);
    RWTDropZone& GetZone(DropZoneMode role) const { return role == kDropZones_Stitching ? *mStitching : *mIndividual; }

    bool UI_DoTimerNotify(int id) override;
    void UI_SizeChanged(RectF const& area) override;

private:
    void ShowZones(bool show);

    Ptr<RWTDropZone> mIndividual, mStitching;
};

}  // namespace RWT::Frontend
