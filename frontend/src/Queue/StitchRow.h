#pragma once

#include "frontend/src/Queue/QueueRowBase.h"

namespace RWT::Frontend {

// One file of a stitched clip, below the clip's source.
class BatchUIStitchItem : public BatchUIItem {
public:
    BatchUIStitchItem(BatchUI* tree, RWTBatch::IBatchItemGroupRef group, std::size_t index);

    // Its place in the clip. Rows stay when files move: each then shows another one.
    std::size_t GetStitchClipIndex() const { return mIndex; }
    void SetStitchClipIndex(std::size_t index);
    UTF16String GetFilePath() const;
    UTF16String GetFileTitle() const { return File(GetFilePath()).GetTitle(); }
    UTF16String GetAccessibleName() const override { return GetFileTitle(); }

    void InsertViews() override;
    void UpdateOneRowForBatchGroup() override;
    void ListenToMessage(ZKL::Message const& message) override;

private:
    void CreateViews();
    void ShowFile();
    void EnableDisableControls();
    void GetStitchIconImage(qelui::controls::UI_PictureSupplyMessage* message);

    std::size_t mIndex;

    // Null until the row first comes on the screen.
    Ptr<UI_SubView> mFileView;
    Ptr<qelui::controls::UI_StaticImage> mFileIcon;
    Ptr<qelui::controls::UI_StaticText> mFileTitle;
};

}  // namespace RWT::Frontend
