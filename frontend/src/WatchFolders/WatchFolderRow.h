#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTWatchFolder/WatchFolder.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/MultiColumnTreeRow.h"

namespace RWT::Frontend {

class WatchUI;

// The row of a watch folder: its path in one line across all columns, and closed also the sum of its outputs. The rows
// below it follow the engine.
class WatchUIItem : public qelui::controls::UI_MultiColumnTreeRow, public ZKL::Listener {
public:
    WatchUIItem(WatchUI* tree, Ref<RWTWatchFolder::IWatchFolder> folder);

    Ref<RWTWatchFolder::IWatchFolder> GetWatchFolderRef() const { return mWatchFolder; }
    void BuildRowsForOutputs();

    void InsertViews();
    void RemoveViews();
    void UpdateSummaryText();
    // The line follows the tree's width.
    void UpdateOneRowForWatchGroup();
    void DoUpdateFillColor();
    void ListenToMessage(ZKL::Message const& message) override;

private:
    void AddOutput(unsigned index);
    void OnInsertedNewOutput(unsigned index);
    void OnRemovedOutput(unsigned index);
    void GetIconImage(qelui::controls::UI_PictureSupplyMessage* message);

    Ref<RWTWatchFolder::IWatchFolder> mWatchFolder;
    WatchUI* mWatchUI;
    Ptr<qelui::controls::UI_StaticText> mSourceName;
    Ptr<qelui::controls::UI_StaticImage> mIconImage;
    Ptr<UI_SubView> mGroupOneLine;
};

}  // namespace RWT::Frontend
