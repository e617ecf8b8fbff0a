#include "platform/encoding/EncoderHost/Renderer.h"

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <sstream>

#include "platform/core/qelcore/Program.h"
#include "platform/encoding/EncoderHost/Import.h"

namespace EncoderHost {
namespace {
// Empty: it is not installed.
std::string FindRenderer() {
    char const* const path = std::getenv("PATH");
    std::istringstream folders(path ? path : "");
    for (std::string folder; std::getline(folders, folder, ':');)
        if (std::string const program = folder + "/melt"; access(program.c_str(), X_OK) == 0) return program;
    return {};
}
}  // namespace

Result CheckRenderer() {
    if (FindRenderer().empty()) return kExport_RendererMissing;
    return qelcore::utility::CanConfine() ? ZKL::kResult_OK : kExport_RendererUnconfined;
}

std::vector<UTF8String> GetRendererCommand(UTF8String const& folder) {
    // Some values that no editor writes would fill all of the memory.
    std::int64_t const memory = std::int64_t(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGE_SIZE);
    // It shows titles only with a display, whatever that is, and the word INVALID without.
    return {"prlimit",
            "--data=" + std::to_string(memory / 2),
            "env",
            "--chdir=" + folder,
            "QT_QPA_PLATFORM=offscreen",
            "DISPLAY=none",
            "melt",
            "-silent"};
}

qelcore::utility::OpenPlaces FindPlacesOfRenderer() {
    qelcore::utility::OpenPlaces places;
    std::error_code error;
    std::filesystem::path const folder = std::filesystem::canonical(FindRenderer(), error).parent_path();
    places.programs = {folder, folder.parent_path() / "lib", folder.parent_path() / "share"};
    if (char const* const home = std::getenv("HOME"))
        for (char const* const own :
             {"/.frei0r-1", "/.ladspa", "/.lv2", "/.vst", "/.fonts.conf", "/.config/fontconfig", "/.cache/fontconfig"})
            places.programs.push_back(home + std::string(own));
    places.programs.push_back("/var/cache/fontconfig");
    std::istringstream fonts(qelcore::utility::ReadProgram({"fc-list", "--format", "%{file}\n"}));
    for (std::string font; std::getline(fonts, font);) places.files.push_back(font);
    return places;
}
}  // namespace EncoderHost
