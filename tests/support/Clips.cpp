#include "tests/support/Clips.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <stdexcept>

extern char** environ;

namespace support {

std::string RunProgram(std::vector<std::string> const& arguments) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, 0, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_adddup2(&actions, ends[1], 1);
    std::vector<char*> argv;
    for (auto const& argument : arguments) argv.push_back(const_cast<char*>(argument.c_str()));
    argv.push_back(nullptr);
    pid_t child = 0;
    int const failed = posix_spawnp(&child, argv[0], &actions, nullptr, argv.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);
    std::string output;
    char buffer[4096];
    if (!failed)
        for (ssize_t size; (size = read(ends[0], buffer, sizeof buffer)) > 0;) output.append(buffer, size);
    close(ends[0]);
    int status = -1;
    if (!failed) waitpid(child, &status, 0);
    if (status != 0) throw std::runtime_error(arguments.front() + " failed: " + output);
    return output;
}

std::string MakeClip(std::string const& name, std::vector<std::string> const& arguments) {
    namespace fs = std::filesystem;
    // Another clip of the same name has other arguments, and so a folder of its own.
    std::string recipe;
    for (std::string const& argument : arguments) recipe += argument + '\n';
    fs::path const folder = fs::path(CLIPS_FOLDER) / std::to_string(std::hash<std::string>()(recipe));
    fs::path const clip = folder / name;
    if (fs::exists(clip)) return clip.string();
    // Tests run side by side: each makes its own file, and the last rename wins.
    fs::create_directories(folder);
    fs::path const unfinished = folder / ("making-" + std::to_string(getpid()) + "-" + name);
    std::vector<std::string> command{"ffmpeg", "-v", "error", "-y"};
    command.insert(command.end(), arguments.begin(), arguments.end());
    command.push_back(unfinished.string());
    RunProgram(command);
    fs::rename(unfinished, clip);
    return clip.string();
}

std::string PlainClip() {
    return MakeClip("plain.mp4", {"-f", "lavfi", "-i", "testsrc2=d=1:s=320x180:r=25", "-f", "lavfi", "-i", "sine=d=1",
                                  "-c:v", "libx264", "-preset", "ultrafast", "-pix_fmt", "yuv420p", "-c:a", "aac"});
}

std::string LongClip() { return MakeClip("long.mp4", {"-stream_loop", "5", "-i", PlainClip(), "-c", "copy"}); }

// ffmpeg can write this, too, but no option for it is in all versions.
std::string UprightClip(std::string const& name, std::string const& film) {
    constexpr std::size_t kMatrix = 44;
    constexpr unsigned char kQuarterTurn[] = {0, 0, 0, 0, 0xff, 0xff, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0};
    std::string const clip = MakeClip(name, {"-i", film, "-map", "0", "-c", "copy"});
    std::fstream file(clip, std::ios::binary | std::ios::in | std::ios::out);
    std::string const bytes{std::istreambuf_iterator<char>(file), {}};
    file.seekp(std::streamoff(bytes.find("tkhd") + kMatrix));
    file.write(reinterpret_cast<char const*>(kQuarterTurn), sizeof kQuarterTurn);
    return clip;
}

}  // namespace support
