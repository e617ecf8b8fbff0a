/*
 * Turns a time in a sequence into a file and a moment in it, has a worker read that frame, and
 * draws it centred and fitted to the view. Requests are numbered by a shared counter and only the
 * newest may set the picture, so the previous one stays visible until then.
 */
#include "platform/services/RWTUI/SourcePicture.h"

#include <algorithm>

#include "platform/media/ML/MediaCache.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace RWTUI {
using namespace qelui::sketchling;

void SourcePicture::SetPosition(TickTime time) {
    if (!mSequence) return;
    for (BE::SequenceCut const& cut : mSequence->GetPicture()) {
        // A time equal to the duration belongs to the next cut: with cuts of 4 and 6 seconds, 5
        // becomes 1 second into the second.
        if (time >= cut.duration) {
            time = time - cut.duration;
            continue;
        }
        constexpr int kWidest = 1280, kHighest = 720;
        mReader.AsyncCall(
            [path = cut.path, at = cut.in + time, wanted = mWanted, number = ++*mWanted, self = mReachable.GetLink()] {
                if (*wanted != number) return;
                Ref<MF::IVideoFrame> const picture = ML::ReadPicture(path, at, kWidest, kHighest);
                self.Tell([=](SourcePicture& view) {
                    // A newer request may have arrived during the read.
                    if (*wanted != number) return;
                    view.mPicture = picture;
                    view.UI_Invalidate();
                });
            });
        return;
    }
}

void SourcePicture::UI_Draw(Sketchling* context) const {
    auto* const surface = context->GetSurface();
    RectF const area = UI_GetLocalRectF();
    surface->FillRect(area, qelui::ui::GetColor(qelui::ui::kPreviewColor));
    if (!mPicture) return;
    auto const bounds = mPicture->GetBounds();
    float const width = float(bounds.right), height = float(bounds.bottom);
    auto const image = context->GetSupplier()->MakeBufferImage(bounds.right, bounds.bottom, mPicture->GetRowBytes(),
                                                               kBGRA, mPicture->GetPixels());
    if (!image) return;
    SaveAndRestoreStateStack const state(surface);
    surface->SetOption(2);
    // Its first row is the lowest one.
    float const scale = std::min(area.width / width, area.height / height);
    // The negative scale flips the rows, so the origin goes to the picture's bottom edge. A 200 by
    // 100 picture in a 400 by 400 area gets scale 2 and origin (0, 300), and reaches up to 100.
    surface->ConcatMatrix(
        {{{scale, 0, 0}, {0, -scale, 0}, {(area.width - width * scale) / 2, (area.height + height * scale) / 2, 1}}});
    surface->DrawImage(image.get(), {0, 0}, 1);
}

}  // namespace RWTUI
