#pragma once

#include "platform/core/ShortNames.h"

namespace RWT::foundation {
enum class Log { kEncoding, kErrors };
// both are plain text files in commondirs::LogDir()
class LogFile {
public:
    static LogFile& GetInstance();
    // a line, date and time first; any thread
    void WriteToLog(UTF16String const& text, Log log = Log::kEncoding);
    // an empty line
    void AddNewLineSeperator(Log log = Log::kEncoding);
    // opened by a click on a status
    UTF16String GetLogFilePath() const;
    UTF16String GetErrorLogFilePath() const;
};
}  // namespace RWT::foundation
