/*
 * Sorts the command line into options and files and hands them to an encode without a window or to
 * the window itself, whose result becomes the exit code. A lone request for help or the version is
 * answered before any parsing. Wrong arguments print the usage to standard error, a std::exception
 * prints its message there, and both end with 1.
 */
#include <exception>
#include <iostream>
#include <string>

#include "app/Modes.h"
#include "platform/core/qelcore/Desktop.h"

namespace {
constexpr char const* kUsage =
    "Usage: reelwright [files...]            opens the window and adds the files to the queue\n"
    "       reelwright --encode files...     encodes them with the preset used last, without a window\n"
    "Options:\n"
    "  --console   also runs commands from standard input\n"
    "  --help, --version\n"
    "  --          all that follows is a file\n";

struct Arguments {
    bool encode = false, console = false, valid = true;
    std::vector<UTF16String> files;
};

Arguments Parse(int argc, char** argv) {
    Arguments result;
    // Turns false at "--", after which even "--encode" is a file: "--encode -- --a.mp4" encodes
    // the one file "--a.mp4". A single dash in front, as in "-a.mp4", makes no option either.
    bool options = true;
    for (int i = 1; i < argc; ++i) {
        std::string const argument = argv[i];
        // A desktop that opens again what was open at the last logout says this and an id. Both are for Qt.
        if (options && argument == "-session")
            ++i;
        else if (!options || argument.rfind("--", 0) != 0)
            result.files.push_back(qelcore::utility::UTF8to16(argument));
        else if (argument == "--")
            options = false;
        else if (argument == "--encode")
            result.encode = true;
        else if (argument == "--console")
            result.console = true;
        else
            result.valid = false;
    }
    return result;
}
}  // namespace

int main(int argc, char** argv) {
    // This holds for the option on its own. In "--help a.mp4" it reaches Parse, which does not
    // know it, so the usage goes to standard error with code 1.
    if (argc == 2 && std::string(argv[1]) == "--help") return std::cout << kUsage, 0;
    if (argc == 2 && std::string(argv[1]) == "--version") return std::cout << "Reelwright " VERSION "\n", 0;
    Arguments const arguments = Parse(argc, argv);
    if (!arguments.valid || (arguments.encode && arguments.files.empty())) return std::cerr << kUsage, 1;
    qelcore::utility::KeepFreedMemory();
    try {
        return arguments.encode ? app::RunEncode(argc, argv, arguments.files)
                                : app::RunWindow(argc, argv, arguments.files, arguments.console);
    } catch (std::exception const& error) {
        std::cerr << error.what() << std::endl;
        return 1;
    }
}
