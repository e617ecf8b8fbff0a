#include "platform/encoding/foundation/LogFile.h"

#include <sys/stat.h>

#include <boost/algorithm/string/replace.hpp>
#include <cstdio>
#include <ctime>

#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"

namespace RWT::foundation {
namespace {
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;

constexpr off_t kLargestLog = 5 << 20;  // above that it becomes the ".old" one

UTF8String Now() {
    std::time_t const now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    char text[32];
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &local)};
}
}  // namespace

LogFile& LogFile::GetInstance() {
    static auto* const instance = new LogFile;  // late threads still write
    return *instance;
}

void LogFile::CollectErrorReports() {
    qelcore::debug::SetErrorReport(
        [](UTF8String const& line) { GetInstance().WriteToLog(UTF8to16(line), Log::kErrors); });
}

void LogFile::WriteToLog(UTF16String const& text, Log log) {
    // Further lines stand apart, so that no text from outside can look like an entry of its own.
    Append(Now() + "  " + boost::replace_all_copy(UTF16to8(text), "\n", "\n    ") + "\n", log);
}

void LogFile::AddNewLineSeperator(Log log) { Append("\n", log); }

UTF16String LogFile::GetLogFilePath() const {
    return qelcore::filesupport::commondirs::LogDir().FullPath() + u"/EncodingLog.txt";
}

UTF16String LogFile::GetErrorLogFilePath() const {
    return qelcore::filesupport::commondirs::LogDir().FullPath() + u"/ErrorLog.txt";
}

void LogFile::Append(UTF8String const& line, Log log) {
    UTF8String const path = UTF16to8(log == Log::kErrors ? GetErrorLogFilePath() : GetLogFilePath());
    std::scoped_lock lock(mMutex);
    struct stat status {};
    if (stat(path.c_str(), &status) != 0)
        qelcore::filesupport::commondirs::LogDir().Create();
    else if (status.st_size > kLargestLog)
        std::rename(path.c_str(), (path + ".old").c_str());
    if (!qelcore::filesupport::AppendToFile(File(UTF8to16(path)), line, 0644)) std::fputs(line.c_str(), stderr);
}
}  // namespace RWT::foundation
