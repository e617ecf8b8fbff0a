#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/encoding/EncoderHost/Encoder.h"
#include "tests/support/TestFolders.h"

namespace hosttest {
// Streams of a file as ffprobe sees them, each a map from names such as "codec_name" to texts.
using Stream = std::map<std::string, std::string>;
struct Probe {
    Stream video, audio;  // empty: there is none
    Stream format;        // "duration", "tag:title" …
    std::vector<Stream> chapters;
};
Probe ProbeFile(std::string const& path);

// A letter for the mean colour of each frame: r, g, b, k (black), w (white), y (yellow), else ?.
std::string Colours(std::string const& path);
// A letter for each tenth of a second of sound: t (tone) or - (silence).
std::string Tones(std::string const& path);

// A job for all of this file, with folders of its own.
struct TestJob : EncoderHost::EncodeJob {
    explicit TestJob(std::string const& source);
    explicit TestJob(BE::ISequenceRef source);

    support::TempFolder folder;
};

EncoderHost::IPresetRef SystemPreset(std::u16string const& name);
// A preset with these settings: "video.width=320 audio.codec=aac".
EncoderHost::IPresetRef MakePreset(std::string const& format, std::string const& video, std::string const& audio);

// Runs the command as the queue would, feeds included. Gives the path of the result; throws what the programs wrote to
// standard error, since a good encode is silent.
std::string Encode(EncoderHost::IPresetRef const& preset, TestJob& job);
}  // namespace hosttest
