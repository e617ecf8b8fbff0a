#pragma once

#include <memory>
#include <vector>

#include "platform/core/qelcore/Reachable.h"
#include "platform/media/ShortNames.h"
#include "platform/services/qelmediabrowser/Folder.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/toolkit/qelui/utility/Images.h"

namespace qelmediabrowser {
// An entry with its picture and length, which come when the row is on the screen.
class FileRow : public qelui::controls::UI_MultiColumnTreeRow {
public:
    explicit FileRow(Entry const& rowEntry) : entry(rowEntry) {}
    UTF16String GetAccessibleName() const override { return entry.name; }

    Entry const entry;
    enum { kUnknown, kAsked, kKnown } details = kUnknown;
    Ptr<qelui::sketchling::ImageInterface> picture;
    Ptr<qelui::sketchling::ImageInterface> scrubbed;  // the one under the pointer, while it is over the row's picture
    TickTime duration;
    UTF16String length;
    bool isSound = false;
};

// The list of a folder.
class FileTree : public qelui::controls::UI_MultiColumnTree {
public:
    FileTree();

    // What was selected stays so when it is still there.
    void Show(std::shared_ptr<Folder const> folder);
    FileRow* FindRow(UTF16String const& path) const;
    std::vector<FileRow*> GetSelectedFiles() const;  // from top to bottom

    // The pointer is over the tree, in its own coordinates.
    void Scrub(PointF place);
    void EndScrub();

    void UI_Draw(qelui::sketchling::Sketchling* context) const override;
    void LayoutRows() override;

private:
    struct Details;

    void FitColumns();
    void DrawCell(qelui::sketchling::Sketchling* context, FileRow const& row, unsigned position, RectF cell);
    Ptr<qelui::sketchling::ImageInterface> GetIcon(FileRow const& row);
    void LookAtNextRow();
    void TakeDetails(qelui::controls::Row const& row, Details const& details);
    void ReadScrubbedPicture();

    std::shared_ptr<Folder const> mFolder;
    qelui::utility::SketchlingImageResourceCache mIcons;
    // A disk that does not answer keeps its own workers only.
    std::vector<std::shared_ptr<qelcore::threads::AsyncExecutor>> mFreeWorkers;

    Ptr<FileRow> mScrubbed;
    TickTime mScrubTime;
    bool mIsReadingScrubbed = false;
    qelcore::threads::Reachable<FileTree> mReachable{*this};
};
}  // namespace qelmediabrowser
