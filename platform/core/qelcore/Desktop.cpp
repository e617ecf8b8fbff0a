#include "platform/core/qelcore/Desktop.h"

#include <malloc.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <system_error>
#include <thread>

#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Program.h"
#include "platform/core/qelcore/TestHooks.h"
#include "platform/core/qelcore/Threads.h"

namespace qelcore::utility {
namespace {
void WatchEnd(pid_t program, std::function<void(int status)> ended = {}) {
    try {
        std::thread([program, ended] {
            int status = 0;
            while (waitpid(program, &status, 0) < 0 && errno == EINTR) {}
            if (ended) ended(status);
        }).detach();
    } catch (std::system_error const&) {
        // no thread left: the ended program stays in the process table until this one ends
    }
}
}  // namespace

bool StartProgram(std::vector<UTF8String> const& arguments) {
    if (arguments.empty()) return false;
    if (auto const note = testhooks::noteProgram.load()) {
        note(arguments);
        return true;
    }
    pid_t const program = SpawnProgram(arguments);
    if (program < 0) return false;
    WatchEnd(program);
    return true;
}

namespace {
// Such a path can't be taken for an option.
UTF8String AbsolutePath(UTF16String const& path) {
    std::error_code error;
    return std::filesystem::absolute(UTF16to8(path), error).native();
}
}  // namespace

bool OpenFileInDefaultApplication(UTF16String const& file) {
    return filesupport::File(file).Exists() && StartProgram({"xdg-open", AbsolutePath(file)});
}

void OpenFileInDefaultApplication(UTF16String const& file, std::function<void()> hasNone) {
    UTF8String const path = AbsolutePath(file);
    if (testhooks::noteProgram.load()) {
        StartProgram({"xdg-open", path});
        return;
    }
    pid_t const program = SpawnProgram({"xdg-open", path});
    if (program < 0) return threads::AsyncCallFromMainThread(hasNone);
    WatchEnd(program, [hasNone](int status) {
        // These two are its own; all others come from the program that it has found.
        constexpr int kNothingFound = 3, kNothingWorked = 4;
        int const code = WIFEXITED(status) ? WEXITSTATUS(status) : 0;
        if (code == kNothingFound || code == kNothingWorked) threads::AsyncCallFromMainThread(hasNone);
    });
}

bool OpenURLInDefaultBrowser(UTF16String const& address) {
    constexpr std::array<std::u16string_view, 5> kSchemes{u"http", u"https", u"ftp", u"ftps", u"sftp"};
    if (address.empty()) return false;
    auto const schemeEnd = address.find(u"://");
    if (schemeEnd == address.npos) return StartProgram({"xdg-open", "http://" + UTF16to8(address)});
    auto const scheme = LowerCase(address.substr(0, schemeEnd));
    return std::find(kSchemes.begin(), kSchemes.end(), scheme) != kSchemes.end() &&
           StartProgram({"xdg-open", UTF16to8(address)});
}

bool PlaySoundFile(UTF16String const& path) {
    return filesupport::File(path).Exists() &&
           StartProgram({"ffplay", "-nodisp", "-autoexit", "-loglevel", "quiet", AbsolutePath(path)});
}

bool IsOnEjectableVolume(UTF16String const& path) {
    struct stat status;
    if (stat(UTF16to8(path).c_str(), &status) != 0) return false;
    auto const device = std::to_string(major(status.st_dev)) + ':' + std::to_string(minor(status.st_dev));
    return detail::IsEjectableDevice("/sys/dev/block/" + device);
}

bool detail::IsEjectableDevice(UTF8String const& systemEntry) {
    std::error_code error;
    auto device = std::filesystem::canonical(systemEntry, error);
    if (error) return false;
    if (std::filesystem::exists(device / "partition", error)) device = device.parent_path();
    // disks on USB say that they are not removable: only their medium is not
    if (device.native().find("/usb") != std::string::npos) return true;
    return std::ifstream(device / "removable").get() == '1';
}

std::int64_t UpTime() {
    if (auto const now = testhooks::now.load()) return now();
    return std::chrono::nanoseconds(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void KeepFreedMemory() {
    // Measured: looking at a film in high definition takes less.
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
    mallopt(M_TOP_PAD, 16 << 20);
}
}  // namespace qelcore::utility
