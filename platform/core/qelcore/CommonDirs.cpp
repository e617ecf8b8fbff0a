#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <string>

#include "platform/core/qelcore/File.h"

namespace qelcore::filesupport {
using utility::UTF8to16;

namespace {
std::string Home() {
    if (char const* home = std::getenv("HOME"); home && *home == '/') return home;
    auto const* user = getpwuid(getuid());
    return user ? user->pw_dir : "/";
}

// One of the desktop's base folders. Relative values are invalid there and count as unset.
std::string BaseFolder(char const* variable, char const* belowHome) {
    char const* value = std::getenv(variable);
    return value && *value == '/' ? value : Home() + belowHome;
}

Dir OwnFolder(char const* variable, char const* belowHome) {
    return Dir(UTF8to16(BaseFolder(variable, belowHome) + "/reelwright"));
}

// The value of a line like XDG_DOCUMENTS_DIR="$HOME/Documents"; empty when it is no path.
std::string FolderInLine(std::string const& line) {
    auto const start = line.find('"') + 1, end = line.rfind('"');
    if (start == 0 || end < start) return {};
    std::string value;
    for (std::size_t i = start; i < end; ++i) {
        if (line[i] == '\\' && i + 1 < end) ++i;
        value += line[i];
    }
    if (value.starts_with("$HOME/") || value == "$HOME") return Home() + value.substr(5);
    return value.starts_with('/') ? value : std::string();
}

struct ClientPrefs {
    std::mutex mutex;
    UTF16String path;
};

ClientPrefs& TheClientPrefs() {
    static auto& prefs = *new ClientPrefs;
    return prefs;
}
}  // namespace

Dir Dir::AppDir() { return commondirs::ExecutableDir().Parent(); }

Dir Dir::PrefDir() {
    auto& prefs = TheClientPrefs();
    std::scoped_lock const lock(prefs.mutex);
    return prefs.path.empty() ? commondirs::ConfigDir() : Dir(prefs.path);
}

Dir Dir::UserDocsDir() {
    std::ifstream lines(BaseFolder("XDG_CONFIG_HOME", "/.config") + "/user-dirs.dirs");
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with("XDG_DOCUMENTS_DIR="))
            if (auto const folder = FolderInLine(line); !folder.empty()) return Dir(UTF8to16(folder));
    Dir const home(UTF8to16(Home()));
    Dir const documents(home, u"Documents");
    return documents.Exists() ? documents : home;
}

namespace commondirs {
Dir ExecutableDir() {
    static Dir const folder = [] {
        std::error_code ignored;
        return File(UTF8to16(std::filesystem::read_symlink("/proc/self/exe", ignored).native())).Parent();
    }();
    return folder;
}

Dir ResourcesDir() { return {Dir::AppDir(), u"Resources"}; }
Dir ConfigDir() { return OwnFolder("XDG_CONFIG_HOME", "/.config"); }
Dir LogDir() { return OwnFolder("XDG_STATE_HOME", "/.local/state"); }
Dir CacheDir() { return OwnFolder("XDG_CACHE_HOME", "/.cache"); }
}  // namespace commondirs
}  // namespace qelcore::filesupport

namespace qelcore::config {
void SetClientPrefsDir(UTF16String const& path) {
    auto& prefs = filesupport::TheClientPrefs();
    std::scoped_lock const lock(prefs.mutex);
    prefs.path = path;
}
}  // namespace qelcore::config
