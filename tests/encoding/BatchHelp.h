#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/MediaSource.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "tests/support/TestFolders.h"

// What the tests of the queue and its encoder share.
namespace batch {
using namespace RWTBatch;

UTF16String operator""_u(char const* text, std::size_t size);
UTF16String ToUTF16(std::string const& text);
std::string ToUTF8(UTF16String const& text);

// Two seconds of moving picture, 320 x 180 at 25 frames a second, with a tone.
std::string TwoSeconds();
// 320 x 180, or sound alone: "mp3", "wav".
EncoderHost::IPresetRef SmallPreset(std::string const& format = "h264");
// Also copies the source into this folder, or does nothing else.
EncoderHost::IPresetRef CopyPreset(std::string const& folder, bool transcodes);

// Outputs for a group; formats follow from the presets.
struct Wanted {
    std::string path;  // empty: the engine chooses
    EncoderHost::IPresetRef preset = SmallPreset();
};
void AddOutputs(IBatchItemGroupRef group, std::vector<Wanted> const& outputs);
// A source in the queue. Empty, and a failure of the test, when it cannot be read.
IBatchItemGroupRef Add(::Ref<IMediaSource> source, std::vector<Wanted> const& outputs);
IBatchItemGroupRef AddFile(std::string const& file, std::vector<Wanted> const& outputs);

::Ref<IBatchEncoder> Encoder();
// Runs the main thread until the encoder is at work, and this far into its source.
bool RunUntilProgress(float progress = 0.1f);

// ffmpeg, with a few lines of shell before it. "$runs" counts them from 1.
class Program {
public:
    Program(support::TempFolder const& folder, std::string const& lines);
    ~Program();
    Program(Program const&) = delete;
    Program& operator=(Program const&) = delete;
    std::size_t Runs() const;

private:
    std::string const mLog;
};

// "Done", or the status and what went wrong.
std::string Ending(IBatchItemRef item);
// All names in a folder, hidden ones too.
std::vector<std::string> Names(std::string const& folder);
int CountFrames(std::string const& file);

// Hears a station and writes down what `note` makes of its messages; an empty text is left out.
class News : public ZKL::Listener {
public:
    News(ImmutableString station, std::function<std::string(ZKL::Message const&)> note);
    void ListenToMessage(ZKL::Message const& message) override;
    std::vector<std::string> heard;

private:
    std::function<std::string(ZKL::Message const&)> const mNote;
};
}  // namespace batch
