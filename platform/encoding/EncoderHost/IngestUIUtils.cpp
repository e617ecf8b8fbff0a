/*
 * Builds the short texts that describe an ingest preset, leaving out the lines for steps that the
 * preset doesn't take.
 */
#include "platform/encoding/EncoderHost/IngestUIUtils.h"

#include "platform/core/qelcore/Localizer.h"

namespace RWT::foundation::IngestUIUtils {
using qelcore::ZString;

UTF16String MakeIngestFormatString(EncoderHost::IPresetRef) { return ZString(kZIngest_FormatName); }

UTF16String MakeIngestToolTip(EncoderHost::IPresetRef preset) {
    UTF16String text = preset->GetName();
    auto const settings = preset->GetIngestSettings();
    // A preset can copy and transcode at once; then both lines appear, in this order.
    if (preset->CopiesSource())
        text += u'\n' + ZString("$$$/RWT/Foundation/Ingest/CopyTo=Copy to: @0", {settings.copyDestination});
    // Without a format name there is nothing to show, even if the preset transcodes.
    if (preset->Transcodes() && !settings.formatName.empty())
        text += u'\n' + ZString("$$$/RWT/Foundation/Ingest/EncodeWith=Encode with: @0, @1",
                                {settings.formatName, ZString(settings.presetName)});
    return text;
}
}  // namespace RWT::foundation::IngestUIUtils
