#pragma once

#include <mutex>

#include "platform/core/ShortNames.h"

namespace RWT::foundation {
enum class Log { kEncoding, kErrors };

// The application's two logs, plain text files that users open from the queue. Several processes may share them.
class LogFile {
public:
    static LogFile& GetInstance();
    // From now on the error log takes what core's ReportError gets.
    static void CollectErrorReports();

    // One entry, date and time first. Any thread.
    void WriteToLog(UTF16String const& text, Log log = Log::kEncoding);
    // An empty line.
    void AddNewLineSeperator(Log log = Log::kEncoding);

    UTF16String GetLogFilePath() const;
    UTF16String GetErrorLogFilePath() const;

private:
    LogFile() = default;
    void Append(UTF8String const& line, Log log);

    std::mutex mMutex;
};
}  // namespace RWT::foundation
