#include <atomic>
#include <mutex>

#include "frontend/src/Presets/PresetRow.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Encoder.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/IngestUIUtils.h"
#include "platform/encoding/EncoderHost/PresetTexts.h"

// What the columns and the tool tip say about a preset.
namespace RWT::Frontend {
using namespace EncoderHost;
using qelcore::ZString;

namespace {
constexpr char const* ZPresetsRow_TypeMatch = "$$$/RWT/Frontend/PresetsRow_TypeMatch=Based on source ";
constexpr char const* ZPresetsRow_RateVarFPS = "$$$/RWT/Frontend/PresetsRow_VarFPS=var. fps";
constexpr char const* ZPresetsRow_SummaryNo = "$$$/RWT/Frontend/PresetsRow_SummaryNo=No summary information available.";
constexpr char const* ZPresetsRow_SummaryVideo = "$$$/RWT/Frontend/PresetsRow_SummaryVideo=Video: ";
constexpr char const* ZPresetsRow_SummaryBitrate = "$$$/RWT/Frontend/PresetsRow_SummaryBitrate=Bitrate: ";
constexpr char const* ZPresetsRow_SummaryAudio = "$$$/RWT/Frontend/PresetsRow_SummaryAudio=Audio: ";
constexpr char const* ZPresetsRow_DeliversTo = "$$$/RWT/Frontend/PresetsRow_DeliversTo=Copies to: ";
constexpr char const* ZPresetsRow_SummaryComment = "$$$/RWT/Frontend/PresetsRow_SummaryComment=Comment: ";

std::atomic<bool> sStopUpdate{false};

UTF16String RateText(IPreset const& preset, bool audioOnly) {
    auto const params = preset.GetParams();
    if (ML::MatchSource::GetMatchSourceFlags(params) & ML::MatchSource::kFrameRate)
        return ZString(ZPresetsRow_TypeMatch);
    auto const rate = audioOnly ? GetAudioFrameRateValue(params) : GetFrameRateValue(params);
    if (rate.ticks > 0) return audioOnly ? GetAudioHzLocString(rate) : GetFPSLocString(rate);
    return rate.ticks == 0 ? ZString(ZPresetsRow_RateVarFPS) : kUnknownValueString;
}

UTF16String SizeText(IPreset const& preset) {
    auto const params = preset.GetParams();
    if (ML::MatchSource::GetMatchSourceFlags(params) & ML::MatchSource::kFrameSize)
        return ZString(ZPresetsRow_TypeMatch);
    auto const size = preset.GetExportsVideo() ? GetFrameSize(params) : ZKL::ParamRect<int>{};
    return size.right != size.left && size.bottom != size.top ? GetFrameSizeLocString(size, GetFitsInside(params))
                                                              : kUnknownValueString;
}

UTF16String BitRateText(IPreset const& preset) {
    double const rate = GetAverageBitRateValue(preset.GetParams());
    return rate > 0 ? GetBitrateMbpsLocString(rate) : kUnknownValueString;
}

UTF16String SummaryText(IPresetRef preset, UTF16String const& name, UTF16String const& comment) {
    UTF16String text;
    auto const add = [&text](char const* label, UTF16String const& line) {
        if (!line.empty()) text += u'\n' + ZString(label) + line;
    };
    if (preset->IsIngestPreset()) {
        text = foundation::IngestUIUtils::MakeIngestToolTip(preset);
    } else {
        static std::mutex sOneEncoderAtATime;
        std::scoped_lock const lock(sOneEncoderAtATime);
        Ref<IEncoder> encoder;
        if (CreateEncoderForPreset(preset, encoder) < 0) {
            qelcore::debug::Trace(
                "RWTFrontend", 5,
                "PresetUI was unable to load the preset " + qelcore::utility::UTF16to8(preset->GetName()));
            return ZString(ZPresetsRow_SummaryNo);
        }
        EncoderSummary const summary = encoder->GetSummary();
        text = name;
        add(ZPresetsRow_SummaryVideo, summary.video);
        add(ZPresetsRow_SummaryBitrate, summary.bitrate);
        add(ZPresetsRow_SummaryAudio, summary.audio);
    }
    add(ZPresetsRow_DeliversTo, preset->GetDeliveryFolder());
    if (UTF16String const folder = GetUnusableDeliveryFolder(*preset); !folder.empty())
        text += u'\n' + ZString(ZPresetDeliversNowhere, {folder});
    add(ZPresetsRow_SummaryComment, comment);
    return text;
}
}  // namespace

bool ReadPresetInfo(ProxyPreset const& proxy, UTF16String const& name, PresetInfo& info) {
    if (sStopUpdate) return false;
    info.file = qelcore::filesupport::FileStamp::Of(proxy.GetPresetFilePath());
    IPresetRef const preset = proxy.GetPreset();
    auto const format = preset ? FindExporter(*preset) : ML::IExporterModuleRef();
    if (!format) return false;
    bool const onlyCopies = !preset->Transcodes();
    info.audioOnly = preset->GetExportsAudio() && !preset->GetExportsVideo();
    info.format =
        preset->IsIngestPreset() ? foundation::IngestUIUtils::MakeIngestFormatString(preset) : format->GetDisplayName();
    info.fps = onlyCopies ? kUnknownValueString : RateText(*preset, info.audioOnly);
    info.size = onlyCopies ? kUnknownValueString : SizeText(*preset);
    info.rate = onlyCopies ? kUnknownValueString : BitRateText(*preset);
    info.comment = preset->GetComment();
    if (info.comment.empty() && !onlyCopies) info.comment = preset->GetDescription();
    info.toolTip = SummaryText(preset, name, info.comment);
    return true;
}

void PresetsUIItem::StopUpdate() { sStopUpdate = true; }
void PresetsUIItem::AllowUpdate() { sStopUpdate = false; }

bool PresetsUIItem::GetNeedsInfoUpdate() const {
    if (GetIsFolder()) return false;
    return mToolTipString.empty() ||
           (!mIsAudioOnly && GetText(kPresetColumn_Size) == kUnknownValueString &&
            GetText(kPresetColumn_Format) != ZString(foundation::IngestUIUtils::kZIngest_FormatName));
}

void PresetsUIItem::DoUpdatePresetInfos() {
    if (PresetInfo info; ReadPresetInfo(mProxyPreset, GetAliasName(), info)) SetPresetInfo(info);
}

void PresetsUIItem::SetPresetInfo(PresetInfo const& info) {
    if (sStopUpdate) return;
    SetText(kPresetColumn_Format, info.format);
    SetText(kPresetColumn_Size, info.size);
    SetText(kPresetColumn_FPS, info.fps);
    SetText(kPresetColumn_Rate, info.rate);
    SetText(kPresetColumn_Comment, info.comment);
    mComment = info.comment;
    mIsAudioOnly = info.audioOnly;
    mToolTipString = info.toolTip;
    mFileStamp = info.file;
    DoSetToolTips();
}

}  // namespace RWT::Frontend
