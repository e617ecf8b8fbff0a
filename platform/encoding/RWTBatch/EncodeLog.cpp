#include "platform/encoding/RWTBatch/EncodeLog.h"

#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/RWTBatch/SourceRun.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/LogFile.h"

namespace RWTBatch {
using qelcore::ZString;
using RWT::foundation::Log;
using RWT::foundation::LogFile;

namespace {
UTF16String StatusText(BatchItemStatusType status) {
    switch (status) {
        case kStatus_Done: return ZString("$$$/RWT/Batch/Log/Done=Done");
        case kStatus_DoneWithWarnings: return ZString("$$$/RWT/Batch/Log/DoneWithWarnings=Done with warnings");
        case kStatus_Skipped: return ZString("$$$/RWT/Batch/Log/Skipped=Skipped");
        case kStatus_Failed: return ZString("$$$/RWT/Batch/Log/Failed=Failed");
        default: return ZString("$$$/RWT/Batch/Log/Stopped=Stopped");
    }
}

constexpr char const* kSourceName = "$$$/RWT/Batch/Log/Source=Source:";
constexpr char const* kOutputName = "$$$/RWT/Batch/Log/Output=Output:";
constexpr char const* kMessageName = "$$$/RWT/Batch/Log/Message=Message:";

void AddLine(UTF16String& entry, UTF16String const& name, UTF16String const& value) {
    if (!value.empty()) entry += u"\n    " + name + u' ' + value;
}
}  // namespace

void WriteToLogs(Output const& output, Outcome const& outcome) {
    UTF16String entry;
    auto const add = [&](char const* key, UTF16String const& value) { AddLine(entry, ZString(key), value); };
    EncoderHost::EncoderSummary const summary = output.GetSummary();
    add(kSourceName, output.GetItemGroup()->GetSourcePath());
    add(kOutputName, output.GetOutputPath());
    add("$$$/RWT/Batch/Log/Preset=Preset:", output.GetPreset()->GetName());
    add("$$$/RWT/Batch/Log/Video=Video:", summary.video);
    add("$$$/RWT/Batch/Log/Audio=Audio:", summary.audio);
    add("$$$/RWT/Batch/Log/Bitrate=Bitrate:", summary.bitrate);
    // One that was interrupted has the time of the encode before.
    if (!Waits(outcome.status))
        add("$$$/RWT/Batch/Log/Time=Encoding time:",
            RWT::foundation::AppUtils::SecondsToHHMMSSString(output.GetEncodingTime()));
    add(kMessageName, outcome.text);
    entry.insert(0, StatusText(outcome.status));
    LogFile::GetInstance().WriteToLog(entry);
    if (outcome.status == kStatus_Failed)
        LogFile::GetInstance().WriteToLog(entry + u'\n' + qelcore::utility::UTF8to16(outcome.messages), Log::kErrors);
}

void WriteToErrorLog(Output const& output, IPostProcessItem const& step, UTF16String const& reason) {
    UTF16String entry = StatusText(kStatus_Failed);
    AddLine(entry, ZString(kSourceName), output.GetItemGroup()->GetSourcePath());
    AddLine(entry, ZString(kOutputName), output.GetOutputPath());
    AddLine(entry, step.GetDisplayName() + u':', step.GetDestination());
    AddLine(entry, ZString(kMessageName), reason);
    LogFile::GetInstance().WriteToLog(entry, Log::kErrors);
}
}  // namespace RWTBatch
