/*
 * Asks the encoder for preview pictures at a limited rate and draws the latest one, or a text in
 * its place. UpdatePreview runs with each time update of this output: it may send a request, then
 * fetches frame and text and invalidates the target only if one of them changed. OnDrawPreview
 * later paints from these stored members and requests nothing itself. All requests are measured
 * against mPreviewTime, in nanoseconds.
 */
#include <cmath>

#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Panels/EncodeUIItem.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/foundation/Preferences.h"

// The live picture. The encoder makes it when it is asked to; the view takes the newest one with each news of its
// output.
namespace RWT::Frontend {
using namespace qelui::sketchling;
using namespace RWTBatch;
using qelcore::utility::UpTime;

namespace {
// Rounds outwards, so that pixels covered in part are included. The last two values are the right
// and bottom edges, not a size: x 1 and width 3 at a ratio of 1.5 give 1 and 6.
ZKL::ParamRect<int> InWholePixels(UI_Node const& node) {
    RectF const rect = node.UI_GetLocalRectF();
    float const ratio = node.UI_GetPixelRatio();
    return {int(std::floor(rect.x * ratio)), int(std::floor(rect.y * ratio)),
            int(std::ceil((rect.x + rect.width) * ratio)), int(std::ceil((rect.y + rect.height) * ratio))};
}
}  // namespace

void EncodeUIItem::OnBatchEncoderStatusChange(EncoderStatus status) {
    // Counts as a request, so the first real one comes a full interval after the encoder starts or
    // resumes.
    if (status == kEncoder_Running) mPreviewTime = UpTime();
}

void EncodeUIItem::UpdatePreview() {
    bool const wanted = foundation::CPreferences::GetOr(foundation::sDisplayPreview);
    // Only the request depends on the preference; frame and text are fetched in any case.
    if (wanted && mItem->GetPreset()->GetExportsVideo()) RequestPreview();

    auto const encoder = GetEncoder();
    Ref<MF::IVideoFrame> const frame = encoder->GetPreviewFrame(mItem);
    UTF16String const text = encoder->GetPreviewText(mItem);
    // The first pass always goes on, even with no frame and no text, since OnDrawPreview paints
    // nothing until mHasPreview is set.
    if (mHasPreview && frame == mPreviewFrame && text == mPreviewText) return;
    mHasPreview = true;
    mPreviewFrame = frame;
    mPreviewText = text;
    mPreviewTarget->UI_Invalidate();
}

void EncodeUIItem::RequestPreview() {
    // Small pictures move more smoothly than a large one, for the same work.
    constexpr double kMiniRate = 15, kFullRate = 5;
    double const seconds = double(UpTime() - mPreviewTime) / 1e9;
    // At least 1/15 s, about 0.067 s, between requests for a tile and 0.2 s for the full view. An
    // off-screen target leaves mPreviewTime alone, so a request can go out as soon as it is
    // visible again.
    if (seconds <= 1 / (mMini ? kMiniRate : kFullRate) || !mPreviewTarget->UI_IsOnScreen()) return;
    GetEncoder()->RequestPreview(InWholePixels(*mPreviewTarget), mItem);
    mPreviewTime = UpTime();
}

bool EncodeUIItem::OnDrawPreview(UI_Node const* node, Sketchling* context) {
    if (!mItem) return false;
    if (!UI_IsShown() || !mHasPreview) return true;
    BatchItemStatusType const status = mItem->GetStatus();
    if (Encodes(status)) {
        mPreviewFrame ? DrawPreviewFrame(*node, context) : DrawPreviewText(*node, context);
        return true;
    }
    EncoderStatus const encoder = GetEncoder()->GetEncoderStatus();
    bool const isBusy = encoder == kEncoder_Running || encoder == kEncoder_Paused;
    // An output that has ended while the encoder still works on others says so; once the encoder
    // is idle the area stays empty.
    if (isBusy && (IsDone(status)))
        UIUtils::DrawEmptyViewText(context, node->UI_GetLocalRectF(), ZFrontEnd_Status_Done, 1, nullptr);
    return true;
}

void EncodeUIItem::DrawPreviewText(UI_Node const& node, Sketchling* context) const {
    char const* key = nullptr;
    // A copy job shows its own line whatever the encoder's text is.
    if (mItem->IsIngestJob())
        key = "$$$/RWT/Frontend/PreviewIngestCopyingFile=Copying file";
    else if (mPreviewText.empty())
        key = "$$$/RWT/Frontend/PreviewNotAvailable=Preview not available.";
    UIUtils::DrawEmptyViewText(context, node.UI_GetLocalRectF(), key, 1, &mPreviewText);
}

// In the middle, pixel by pixel. Its first row is the lowest one, so it is drawn upside down.
void EncodeUIItem::DrawPreviewFrame(UI_Node const& node, Sketchling* context) const {
    auto const bounds = mPreviewFrame->GetBounds();
    int const width = bounds.right - bounds.left, height = bounds.bottom - bounds.top;
    auto const image = context->GetSupplier()->MakeBufferImage(width, height, mPreviewFrame->GetRowBytes(), kBGRA,
                                                               mPreviewFrame->GetPixels());
    if (!image) return;
    RectF const area = node.UI_GetLocalRectF();
    auto* const surface = context->GetSurface();
    SaveAndRestoreStateStack const state(surface);
    surface->SetOption(2);
    float const ratio = node.UI_GetPixelRatio();
    // Maps image pixels to view units and turns the y axis. At a ratio of 2, a frame 120 high in
    // an area 100 high gets corner y (120 - 200) / 2 = -40; its edges -40 and 80 land at 80 and
    // 20, which is centred.
    surface->ConcatMatrix({{{1 / ratio, 0, 0}, {0, -1 / ratio, 0}, {0, float(height) / ratio, 1}}});
    // Between two pixels of the screen it would be blurred.
    PointF const corner{std::floor((area.width * ratio - float(width)) / 2),
                        std::floor((float(height) - area.height * ratio) / 2)};
    surface->DrawImage(image.get(), corner, 1);
}

}  // namespace RWT::Frontend
