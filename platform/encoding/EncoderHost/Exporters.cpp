#include "platform/encoding/EncoderHost/Exporters.h"

#include <algorithm>

#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Formats.h"
#include "platform/encoding/EncoderHost/Preset.h"

namespace EncoderHost {
namespace {
template <class Codec> bool AnyInstalled(std::vector<Codec const*> const& codecs) {
    return std::ranges::any_of(codecs, [](Codec const* codec) { return IsInstalled(codec->encoder); });
}

class Exporter : public virtual ML::IExporterModule {
public:
    explicit Exporter(Format const& format)
        : mFormat(format), mHidden(format.video.empty() ? !AnyInstalled(format.audio) : !AnyInstalled(format.video)) {}

    std::int32_t GetClassID() const override { return mFormat.classID; }
    std::int32_t GetFileType() const override { return mFormat.fileType; }
    UTF16String GetDisplayName() const override { return qelcore::ZString(mFormat.name); }
    UTF16String GetFileExtension() const override { return qelcore::utility::UTF8to16(mFormat.extension); }
    bool IsHidden() const override { return mHidden; }

private:
    Format const& mFormat;
    bool const mHidden;
};
std::vector<Ref<ML::IExporterModule>> const& AllExporters() {
    static auto const* const exporters = [] {
        auto* all = new std::vector<Ref<ML::IExporterModule>>;
        for (Format const& format : AllFormats()) all->emplace_back(new Exporter(format));
        return all;
    }();
    return *exporters;
}
}  // namespace

std::vector<Ref<ML::IExporterModule>> GetExporters() { return AllExporters(); }

std::vector<Ref<ML::IExporterModule>> GetVisibleExporters() {
    auto exporters = GetExporters();
    std::erase_if(exporters, [](auto const& exporter) { return exporter->IsHidden(); });
    return exporters;
}

Ref<ML::IExporterModule> FindExporter(std::int32_t fileType, std::int32_t classID) {
    Format const* format = FindFormat(fileType, classID);
    return format ? AllExporters()[std::size_t(format - AllFormats().data())] : Ref<ML::IExporterModule>();
}

Ref<ML::IExporterModule> FindExporter(IPreset const& preset) {
    return FindExporter(preset.GetExporterFileType(), preset.GetExporterClassID());
}

std::int32_t GetDefaultEncoderClassID() { return AllFormats().front().classID; }
std::int32_t GetDefaultEncoderFileType() { return AllFormats().front().fileType; }
}  // namespace EncoderHost
