#pragma once

#include <cstdint>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/media/MF/ExporterParams.h"

namespace ML {
// The ids of a format as others write them, "RWT ": the first letter is the highest byte.
constexpr std::int32_t FourLetters(char const (&text)[5]) {
    std::uint32_t id = 0;
    for (int i = 0; i < 4; ++i) id = id << 8 | std::uint8_t(text[i]);
    return std::int32_t(id);
}

// A format. EncoderHost makes them and finds them.
class IExporterModule : public virtual ZKL::ZKLUnknown {
public:
    // A format is the pair of both: some share a file type.
    virtual std::int32_t GetClassID() const = 0;
    virtual std::int32_t GetFileType() const = 0;
    // Never empty, no two alike: rows find a format by it.
    virtual UTF16String GetDisplayName() const = 0;
    // without the point
    virtual UTF16String GetFileExtension() const = 0;
    virtual bool IsHidden() const = 0;
};
using IExporterModuleRef = Ref<IExporterModule>;

constexpr Result eExporterIncompatibleVideoCodec = Result(0xA0070218);

namespace MatchSource {
// What follows the source, as bits.
enum { kFrameSize = 1, kFrameRate = 4 };
int GetMatchSourceFlags(Ref<MF::IExporterParamContainer> params);
}  // namespace MatchSource

inline ImmutableString const kExportWarningDialogStation{"ml.exportersupport.showexportwarningdialog"};
// Posted there by whoever encodes.
struct ShowExportWarningDialog {
    UTF16String text;
};
}  // namespace ML
