#pragma once
#include "platform/core/qelcore/Text.h"

#include <cstdint>
#include <vector>

namespace qelcore::utility {
// by name or path, never through a shell; does not wait; false when it cannot start
bool StartProgram(std::vector<UTF8String> const& arguments);
// false when the file is not there
bool OpenFileInDefaultApplication(UTF16String const& file);
// http, https, ftp, ftps, sftp; "http:; " is put before a text without ":; "
bool OpenURLInDefaultBrowser(UTF16String const& address);
// does not wait; silent without a sound device
bool PlaySoundFile(UTF16String const& path);
// false when unknown
bool IsOnEjectableVolume(UTF16String const& path);
// nanoseconds; never jumps
std::int64_t UpTime();
}  // namespace qelcore::utility
