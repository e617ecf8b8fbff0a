#pragma once

#include <set>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/BatchOperation.h"
#include "platform/media/BE/Project.h"

namespace EncoderHost {
constexpr Result kExport_PresetRefused = Result(0xA00C00CB), kExport_PresetMismatch = Result(0xA0140067),
                 kExport_NothingToEncode = Result(0xA0070001);

// "Matroska (MKV)"; extensions in capitals, no point
struct FileType {
    UTF16String displayName;
    std::set<UTF16String> extensions;
};
std::vector<FileType> GetSupportedImportFileTypes();
// by its extension; either letter case; RWTWatchFolder
bool IsImportableFile(UTF16String const& path);

// Never empty, also for 0 and unknown codes.
UTF16String GetImporterErrorStringForResult(Result result);
void ExportResultToErrorString(Result result, UTF16String& text);

// around BE::ReadProject; first line: "Loading <file name>"
class LoadFNKProjectOperation : public ZKL::WorkerOperation {
public:
    explicit LoadFNKProjectOperation(UTF16String const& path);
    Result GetResult() const;
    Ref<BE::IProject> GetProject() const;
    Ref<BE::IProjectLoadStatus> GetLoadStatus() const;
};
}  // namespace EncoderHost
