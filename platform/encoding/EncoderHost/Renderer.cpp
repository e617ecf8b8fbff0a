#include "platform/encoding/EncoderHost/Renderer.h"

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <sstream>

#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Program.h"
#include "platform/encoding/EncoderHost/Import.h"

namespace EncoderHost {
using qelcore::utility::ReadProgram, qelcore::utility::UTF16to8;

namespace {
// Empty: it is not installed.
std::string FindProgram(std::string const& name) {
    char const* const path = std::getenv("PATH");
    std::istringstream folders(path ? path : "");
    for (std::string folder; std::getline(folders, folder, ':');)
        if (std::string const program = folder + "/" + name;
            access(program.c_str(), X_OK) == 0 && std::filesystem::is_regular_file(program))
            return program;
    return {};
}
}  // namespace

Result CheckRenderer() {
    std::string const renderer = FindProgram("melt");
    if (renderer.empty()) return kExport_RendererMissing;
    // A script needs a shell.
    bool const canBeHeld = qelcore::utility::IsMachineCode(renderer) && qelcore::utility::CanConfine();
    return canBeHeld ? ZKL::kResult_OK : kExport_RendererUnconfined;
}

std::vector<UTF8String> GetRendererCommand(UTF8String const& folder) {
    // Some values that no editor writes would fill more memory than there is.
    std::int64_t const memory = std::int64_t(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGE_SIZE);
    return {"prlimit",
            "--data=" + std::to_string(memory),
            "env",
            "--chdir=" + folder,
            // It shows titles only with a display, whatever that is, and the word INVALID without.
            "QT_QPA_PLATFORM=offscreen",
            "DISPLAY=none",
            // So it cannot reach the graphics card, and effects for that would make the whole film noise. Without their
            // plugin it names them as missing.
            "MLT_REPOSITORY_DENY=libmltmovit",
            // Newer versions need leave for the command that gives them time to begin (see CommandWriter).
            "MLT_CONSUMER_ANTE_POST_ALLOWED=1",
            "melt",
            "-silent"};
}

qelcore::utility::OpenPlaces FindPlacesOfRenderer() {
    using namespace qelcore::filesupport::commondirs;
    std::error_code error;
    std::filesystem::path const prefix =
        std::filesystem::canonical(FindProgram("melt"), error).parent_path().parent_path();
    qelcore::utility::OpenPlaces places{{}, {prefix / "lib", prefix / "share"}, {}};
    // It, and what starts it. No shell: that would carry out the commands that a project names.
    for (char const* const name : {"setpriv", "prlimit", "env", "melt"}) places.programs.push_back(FindProgram(name));
    if (char const* const home = std::getenv("HOME"))
        for (char const* const plugins : {"/.frei0r-1", "/.ladspa", "/.lv2", "/.vst"})
            places.folders.push_back(home + std::string(plugins));

    // Fonts and their settings are often links that lead anywhere.
    places.folders.push_back("/var/cache/fontconfig");
    for (Dir const& own : {ConfigDir(), CacheDir()})
        places.folders.push_back(UTF16to8(own.Parent().FullPath()) + "/fontconfig");
    std::istringstream fonts(ReadProgram({"fc-list", "--format", "%{file}\n"})), settings(ReadProgram({"fc-conflist"}));
    for (std::string font; std::getline(fonts, font);) places.files.push_back(font);
    // "+ /home/me/fonts.conf: What it does"
    for (std::string line; std::getline(settings, line);)
        if (line.starts_with("+ ")) places.files.push_back(line.substr(2, line.find(": ") - 2));
    return places;
}
}  // namespace EncoderHost
