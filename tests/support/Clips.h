#pragma once

#include <string>
#include <vector>

namespace support {
// A clip that ffmpeg makes at first use and keeps in the build folder, so later tests only read it. `arguments` are
// all but the output, for example {"-f", "lavfi", "-i", "testsrc2=d=1:s=320x180:r=25"}.
std::string MakeClip(std::string const& name, std::vector<std::string> const& arguments);

// One second of moving picture, 320 x 180 at 25 frames a second, with a tone.
std::string PlainClip();

// Six seconds of it, for what happens during an encode: at the speed of the film, ffmpeg may read the first half second
// at once, and H.264 comes out two seconds late.
std::string LongClip();

// The same film as a phone stores it that was held upright: the pictures lie, and the file says how to turn them.
std::string UprightClip(std::string const& name, std::string const& film = PlainClip());

// Runs a program without a shell and waits. Gives its standard output; throws when it fails.
std::string RunProgram(std::vector<std::string> const& arguments);
}  // namespace support
