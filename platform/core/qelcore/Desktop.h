#pragma once
#include "platform/core/qelcore/Text.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace qelcore::utility {
// By name or path, never through a shell. Does not wait; false when it cannot start.
bool StartProgram(std::vector<UTF8String> const& arguments);
// false when the file is not there
bool OpenFileInDefaultApplication(UTF16String const& file);
// Likewise for a file that is there. When the desktop has no program for it, the main thread is told in a later turn.
void OpenFileInDefaultApplication(UTF16String const& file, std::function<void()> hasNone);
// http, https, ftp, ftps, sftp; "http://" is put before a text without "://"
bool OpenURLInDefaultBrowser(UTF16String const& address);
// Does not wait; silent without a sound device.
bool PlaySoundFile(UTF16String const& path);
// false when unknown
bool IsOnEjectableVolume(UTF16String const& path);
// nanoseconds; never jumps
std::int64_t UpTime();
// For programs that look at many media files: memory that one has used serves the next. Else it may go back to the
// system and be fetched anew for each, which takes longer than all the rest. Call it first.
void KeepFreedMemory();

namespace detail {
// what the kernel says of a disk or partition, for example "/sys/dev/block/8:1"
bool IsEjectableDevice(UTF8String const& systemEntry);
}  // namespace detail
}  // namespace qelcore::utility
