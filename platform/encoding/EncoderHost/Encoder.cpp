#include "platform/encoding/EncoderHost/Encoder.h"

#include "platform/encoding/EncoderHost/CommandWriter.h"
#include "platform/encoding/EncoderHost/StoredPreset.h"
#include "platform/encoding/EncoderHost/Summary.h"

namespace EncoderHost {
namespace {
// Tells what a preset does, and writes the commands for it. What runs them is RWTBatch::Encoder.
class PresetEncoder : public virtual IEncoder {
public:
    explicit PresetEncoder(Ref<StoredPreset> preset) : mPreset(preset), mFormat(*preset->GetFormat()) {}

    EncoderSummary GetSummary() override { return Summarize(mPreset->GetSettings()); }

    Result GetCommand(EncodeJob const& job, EncodeCommand& command) override {
        Settings const settings = mPreset->GetSettings();
        if ((settings.video && !IsInstalled(settings.video->encoder)) ||
            (settings.audio && !IsInstalled(settings.audio->encoder)))
            return ML::eExporterIncompatibleVideoCodec;
        if (!job.sequence) return BE::kImport_SourceEmpty;
        return WriteCommand(mFormat, settings, job, command);
    }

private:
    Ref<StoredPreset> const mPreset;
    Format const& mFormat;
};
}  // namespace

int CreateEncoderForPreset(IPresetRef preset, Ref<IEncoder>& encoder) {
    auto const stored = preset.Query<StoredPreset>();
    if (!stored || !stored->GetFormat()) return ML::eExporterIncompatibleVideoCodec;
    encoder = Ref<IEncoder>(new PresetEncoder(stored));
    return ZKL::kResult_OK;
}
}  // namespace EncoderHost
