/*
 * Shows the entries of a folder as rows with picture, name and length, and reads pictures and
 * lengths in the background. Show brings in a folder and keeps the rows that are still right.
 * LookAtNextRow gives rows on the screen to free workers, and each answer passes through
 * TakeDetails and then looks for the next row. Scrub follows the pointer over a picture and has
 * single frames read, one at a time. Jobs work on copies and answer through a link to the tree,
 * where mFolder and mScrubbed tell whether the answer is still wanted.
 */
#include "platform/services/qelmediabrowser/FileTree.h"

#include <QImage>
#include <QPainter>
#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/media/ML/MediaCache.h"
#include "platform/services/HS/TimeText.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/Style.h"
#include "platform/toolkit/native/TextStyle.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace qelmediabrowser {
using namespace qelui::controls;
using qelui::sketchling::Sketchling;

namespace {
constexpr float kRowHeight = 31, kLengthWidth = 84;
constexpr QSize kPicture(48, 27);
constexpr int kGap = 6;
constexpr std::size_t kWorkers = 3;

constexpr char const* kEmpty = "$$$/RWT/MediaBrowser/Empty=There are no clips in this folder.";
constexpr char const* kAwaited = "$$$/RWT/MediaBrowser/Reading=Reading this folder...";
constexpr char const* kUnreadable = "$$$/RWT/MediaBrowser/Unreadable=This folder cannot be read.";

// For a screen of that pixel ratio.
QImage Shrink(QImage const& image, qreal ratio) {
    if (image.isNull()) return image;
    // The picture fits into the frame and keeps its shape. At a ratio of 2 the frame has 96 x 54
    // pixels: 1920 x 1080 fills it, while 640 x 480 becomes 72 x 54, which Qt then takes for 36 x
    // 27.
    QImage small = image.scaled(kPicture * ratio, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    small.setDevicePixelRatio(ratio);
    return small;
}

// Drawing and Scrub both use this, so that the pointer meets the picture where it is seen. In a
// row 31 high the picture starts 2 below the top.
QRect PictureRect(RectF const& cell) {
    return QRect(QPoint(int(cell.x) + 4, int(cell.y + (cell.height - float(kPicture.height())) / 2)), kPicture);
}
}  // namespace

// What a worker found out about one file. A part that could not be read stays empty.
struct FileTree::Details {
    QImage picture;
    TickTime duration;
    UTF16String length;
    bool isSound = false;
};

FileTree::FileTree() : UI_MultiColumnTree(2, kRowHeight) {
    SetSupportMultipleSelections(true);
    SetDefaultHierarchyIndent(0);
    SetDrawCellOfRowCallback([this](Sketchling* context, Row row, unsigned position, RectF cell) {
        DrawCell(context, static_cast<FileRow&>(*row), position, cell);
    });
    SetRowVisibilityChangedCallback([this](Row const&) { LookAtNextRow(); });
}

void FileTree::Show(std::shared_ptr<Folder const> folder) {
    // What is still there keeps its row, with the picture.
    std::unordered_map<UTF16String, Row> former;
    for (Row const& row : GetTopLevelRows()) former.emplace(static_cast<FileRow&>(*row).entry.path, row);
    Rows selected;
    mFolder = std::move(folder);
    // The row under the pointer may not be in the new folder.
    EndScrub();
    // One that is busy with another folder may hang on a dead drive, and does not come back.
    while (mFreeWorkers.size() < kWorkers) mFreeWorkers.push_back(std::make_shared<qelcore::threads::AsyncExecutor>());

    Rows rows;
    rows.reserve(mFolder->GetEntries().size());
    for (Entry const& entry : mFolder->GetEntries()) {
        auto const found = former.find(entry.path);
        auto* const row = found == former.end() ? nullptr : static_cast<FileRow*>(found->second.get());
        // Its answer will be dropped, since it belongs to the former folder. Left as asked, the
        // row would never get its details.
        if (row && row->details == FileRow::kAsked) row->details = FileRow::kUnknown;
        // An entry that differs in anything gets a new row, so that its picture and length are
        // read again.
        rows.push_back(row && row->entry == entry ? row : new FileRow(entry));
        // Asked while the former rows are still in the tree. The selection passes to the new row
        // where one takes the place of the old.
        if (row && IsRowSelected(row)) selected.push_back(rows.back());
    }
    SetTopLevelRows(std::move(rows));
    SelectRows(selected);
    UI_Invalidate();
    // Rows that stay where they are do not come into sight, and nobody else would ask for theirs.
    LookAtNextRow();
}

// Null when no row has that path. The tree owns the row, which a later Show may drop.
FileRow* FileTree::FindRow(UTF16String const& path) const {
    for (Row const& row : GetTopLevelRows()) {
        auto* const file = static_cast<FileRow*>(row.get());
        if (file->entry.path == path) return file;
    }
    return nullptr;
}

std::vector<FileRow*> FileTree::GetSelectedFiles() const {
    std::vector<FileRow*> files;
    for (Row const& row : GetSelectedRowsSortByRowIndex()) files.push_back(static_cast<FileRow*>(row.get()));
    return files;
}

// ---- drawing

// The scroll bar may have come or gone.
void FileTree::LayoutRows() {
    // Comes first, since the columns are fitted to the area that this leaves for the rows.
    UI_MultiColumnTree::LayoutRows();
    FitColumns();
}

// The name gets what the length leaves. In a narrow panel the length goes. No column gets narrower than the tree
// allows: it would be laid out for ever.
void FileTree::FitColumns() {
    float const width = GetRowsArea().width;
    constexpr float kNarrow = 300, kLeast = 15;
    // A width of 500 gives 84 to the length and 416 to the name, 250 gives 15 and 235, and 10
    // gives 15 to both. The widths are set only when they differ, so that the layout comes to
    // rest.
    float const length = width < kNarrow ? kLeast : kLengthWidth;
    float const name = std::max(width - length, kLeast);
    if (GetColumnWidth(0) != name) SetColumnWidth(0, name);
    if (GetColumnWidth(1) != length) SetColumnWidth(1, length);
}

void FileTree::UI_Draw(Sketchling* context) const {
    UI_MultiColumnTree::UI_Draw(context);
    QPainter* const painter = qelui::native::GetPainter(context);
    if (!painter || !mFolder || CountRows(true) > 0) return;
    painter->setPen(qelui::native::ThemeColor(qelui::ui::kDisabledTextColor));
    QRectF const area = qelui::native::ToQt(GetRowsArea()).adjusted(8, 8, -8, -8);
    // Being awaited is asked first, so that a folder is not called empty or unreadable before it
    // has been read.
    UTF16String const text = qelcore::ZString(mFolder->IsAwaited()    ? kAwaited
                                              : mFolder->IsReadable() ? kEmpty
                                                                      : kUnreadable);
    painter->drawText(area, Qt::AlignCenter | Qt::TextWordWrap, qelui::native::ToQt(text));
}

// A clip has the video icon until its details tell that it is only sound.
Ptr<qelui::sketchling::ImageInterface> FileTree::GetIcon(FileRow const& row) {
    char const* const name = row.entry.kind == Entry::kFolder                                          ? "Folder_Sm"
                             : row.entry.kind == Entry::kProject || row.entry.kind == Entry::kSequence ? "Sequence_Sm"
                             : row.isSound                                                             ? "Audio_Sm"
                                                                                                       : "Video_Sm";
    return mIcons.GetImage(qelui::ui::UI_NodeManager::Get()->GetResourceManager(), name);
}

void FileTree::DrawCell(Sketchling* context, FileRow const& row, unsigned position, RectF cell) {
    QPainter* const painter = qelui::native::GetPainter(context);
    if (!painter) return;
    painter->setFont(qelui::native::TextFont(0));
    painter->setPen(qelui::native::ThemeColor(qelui::ui::kTextColor));
    if (position == 1) {
        // FitColumns has made the column too narrow for the text.
        if (cell.width < kLengthWidth) return;
        QRectF const place = qelui::native::ToQt(cell).adjusted(0, 0, -kGap, 0);
        painter->drawText(place, Qt::AlignRight | Qt::AlignVCenter, qelui::native::ToQt(row.length));
        return;
    }
    QRect const frame = PictureRect(cell);
    auto const& picture = row.scrubbed ? row.scrubbed : row.picture ? row.picture : GetIcon(row);
    // A picture of another shape leaves bars at its sides, which are black. An icon stands on the
    // row's own background.
    if (row.picture || row.scrubbed) painter->fillRect(frame, Qt::black);
    if (picture) {
        SizeF const size = picture->GetSize();
        QPointF const corner = QRectF(frame).center() - QPointF(size.width / 2, size.height / 2);
        // Whole numbers, since a corner between two pixels could blur the picture.
        context->GetSurface()->DrawImage(picture.get(), {std::round(float(corner.x())), std::round(float(corner.y()))},
                                         1);
    }
    // The right edge of a QRect is its last pixel, hence the 1. In a cell at 0 the frame goes from
    // 4 to 51, and the name starts at 58.
    int const left = frame.right() + 1 + kGap;
    QRectF const place(left, cell.y, cell.x + cell.width - float(left + kGap), cell.height);
    // Shortened in the middle, so that the beginning and the extension both stay. In a very narrow
    // cell the width would be negative, hence the lower bound.
    QString const name = painter->fontMetrics().elidedText(qelui::native::ToQt(row.entry.name), Qt::ElideMiddle,
                                                           std::max(int(place.width()), 0));
    painter->drawText(place, Qt::AlignLeft | Qt::AlignVCenter, name);
}

// ---- pictures and lengths

// Always one of those that are on the screen now: whoever scrolls through thousands of files waits for none of them.
void FileTree::LookAtNextRow() {
    for (Row const& shown : GetDisplayedRows()) {
        if (mFreeWorkers.empty()) return;
        auto& row = static_cast<FileRow&>(*shown);
        if (row.details != FileRow::kUnknown || row.entry.kind != Entry::kClip || mFolder->HasProjectItems()) continue;
        // Marked before the job starts, so that no later round gives the same row to a second
        // worker.
        row.details = FileRow::kAsked;
        auto const worker = mFreeWorkers.back();
        mFreeWorkers.pop_back();
        // The job holds the row, the worker and the folder, so they live until it ends even when
        // Show has let go of them.
        worker->AsyncCall([link = mReachable.GetLink(), shown, worker, folder = mFolder, path = row.entry.path,
                           ratio = qreal(UI_GetPixelRatio())] {
            Details details;
            qelcore::debug::RunGuarded("A row of the media browser", [&] {
                BE::IMediaInfoRef info;
                // Leaves only the guarded part. The empty details are still sent, so that the
                // worker comes back and the row is not tried again and again.
                if (!ZKL::ResultSucceeded(BE::ReadMediaInfo(path, info))) return;
                details.duration = info->duration;
                if (info->duration > kTime_Zero) details.length = HS::MakeTimeText(info->duration, *info);
                details.isSound = !info->hasVideo;
                UTF16String const picture = ML::MakeThumbnail(path);
                if (!picture.empty()) details.picture = Shrink(QImage(qelui::native::ToQt(picture)), ratio);
            });
            link.Tell([=](FileTree& tree) {
                // Comparing the pointers is enough: the job still holds its folder, so a new one
                // cannot have the same address. The worker is not put back either, since Show has
                // already filled its place.
                if (tree.mFolder != folder) return;
                // Before the next look, which does nothing without a free worker.
                tree.mFreeWorkers.push_back(worker);
                tree.TakeDetails(shown, details);
                tree.LookAtNextRow();
            });
        });
    }
}

void FileTree::TakeDetails(Row const& shown, Details const& details) {
    auto& row = static_cast<FileRow&>(*shown);
    row.details = FileRow::kKnown;
    row.duration = details.duration;
    row.length = details.length;
    row.isSound = details.isSound;
    // Without a picture the row keeps its icon, and Scrub passes it over.
    if (!details.picture.isNull()) row.picture = qelui::native::MakeImage(details.picture);
    UI_Invalidate();
}

void FileTree::Scrub(PointF place) {
    Row found;
    bool lowerHalf = false;
    if (GetRowNumberAtPoint(place, found, lowerHalf) < 0) return EndScrub();
    auto* const row = static_cast<FileRow*>(found.get());
    RectF cell = row->GetCellRect(0);
    // The cell is measured in the content, which scrolls, and the pointer in the tree.
    PointF const corner = ContentToTree({cell.x, cell.y});
    cell.x = corner.x;
    cell.y = corner.y;
    QRect const picture = PictureRect(cell);
    if (!row->picture || row->duration <= kTime_Zero || !picture.contains(int(place.x), int(place.y)))
        return EndScrub();
    // The row that was left gets its own picture back before another takes over.
    if (mScrubbed != row) EndScrub();
    mScrubbed = row;
    // From 0 up to just below 1. With the picture's left edge at 4 and its width 48, a pointer at
    // 28 gives 0.5, which is second 5 of a clip of 10 seconds.
    double const part = (double(place.x) - picture.left()) / picture.width();
    mScrubTime = TickTime::FromSeconds(part * row->duration.Seconds());
    ReadScrubbedPicture();
}

// Does nothing when no row is scrubbed, so callers need not ask. A read that is under way goes on,
// and its answer finds that the row has changed.
void FileTree::EndScrub() {
    if (!mScrubbed) return;
    mScrubbed->scrubbed = nullptr;
    mScrubbed = nullptr;
    UI_Invalidate();
}

// One at a time, and then the one where the pointer is by then.
void FileTree::ReadScrubbedPicture() {
    if (mIsReadingScrubbed || !mScrubbed) return;
    mIsReadingScrubbed = true;
    qreal const ratio = UI_GetPixelRatio();
    // A worker of its own, so that the pointer does not wait behind the pictures of the rows.
    auto const worker = std::make_shared<qelcore::threads::AsyncExecutor>();
    worker->AsyncCall(
        [link = mReachable.GetLink(), row = mScrubbed, time = mScrubTime, path = mScrubbed->entry.path, ratio] {
            QSize const size = kPicture * ratio;
            Ref<MF::IVideoFrame> frame;
            qelcore::debug::RunGuarded("A picture under the pointer",
                                       [&] { frame = ML::ReadPicture(path, time, size.width(), size.height()); });
            link.Tell([=](FileTree& tree) {
                tree.mIsReadingScrubbed = false;
                // The pointer is on another row or on none. The frame is dropped, and the new call
                // reads for the row of now, or returns at once.
                if (tree.mScrubbed != row) return tree.ReadScrubbedPicture();
                if (frame) {
                    auto const bounds = frame->GetBounds();
                    // This only points into the frame's memory, which the captured frame keeps
                    // alive. Mirroring turns the rows upside down and makes a copy that no longer
                    // needs the frame.
                    QImage const stored(static_cast<uchar const*>(frame->GetPixels()), bounds.right, bounds.bottom,
                                        frame->GetRowBytes(), QImage::Format_RGB32);
                    row->scrubbed = qelui::native::MakeImage(Shrink(stored.mirrored(), ratio));
                    tree.UI_Invalidate();
                }
                // The pointer moved on within the row. If it passed seconds 1, 2 and 3 while the
                // first was read, 1 is shown, 2 is skipped and 3 is read next.
                if (tree.mScrubTime != time) tree.ReadScrubbedPicture();
            });
        });
}

}  // namespace qelmediabrowser
