#pragma once

#include <set>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/BatchOperation.h"
#include "platform/media/BE/Project.h"

namespace EncoderHost {
// With BE's and ML's codes, these have texts of their own below.
constexpr Result kExport_PresetRefused = Result(0xA00C00CB);
constexpr Result kExport_PresetMismatch = Result(0xA0140067);
constexpr Result kExport_NothingToEncode = Result(0xA0070001);
constexpr Result kExport_PictureTooSmall = Result(0xA0070002);
constexpr Result kExport_RendererMissing = Result(0xA0070003);
constexpr Result kExport_RendererUnconfined = Result(0xA0070004);
constexpr Result kExport_NothingBetweenMarks = Result(0xA0070005);
constexpr Result kExport_IsBeingEncoded = Result(0xA0140070);

struct FileType {
    UTF16String displayName;           // "Matroska (MKV)"
    std::set<UTF16String> extensions;  // without the point, in either letter case
};
std::vector<FileType> GetSupportedImportFileTypes();
// By its extension, in either letter case.
bool IsImportableFile(UTF16String const& path);

// For users. Never empty, also for 0 and unknown codes.
UTF16String GetImporterErrorStringForResult(Result result);
void ExportResultToErrorString(Result result, UTF16String& text);

// Reads a native project on a worker thread.
class LoadFNKProjectOperation : public ZKL::WorkerOperation {
public:
    explicit LoadFNKProjectOperation(UTF16String const& path) : mPath(path) {}
    UTF16String GetDescription() override;

    // After the end.
    Result GetResult() const { return mResult; }
    Ref<BE::IProject> GetProject() const { return mProject; }
    Ref<BE::IProjectLoadStatus> GetLoadStatus() const { return mLoadStatus; }

protected:
    void Run() override;

private:
    UTF16String const mPath;
    Result mResult = ZKL::kResult_Cancelled;
    Ref<BE::IProject> mProject;
    Ref<BE::IProjectLoadStatus> mLoadStatus;
};
}  // namespace EncoderHost
