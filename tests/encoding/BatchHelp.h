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

// What the tests of the queue and its encoder share.
namespace batch {
using namespace RWTBatch;

UTF16String operator""_u(char const* text, std::size_t size);
std::string ToUTF8(UTF16String const& text);

// A preset of 320 x 180 for a format ("h264", "webm" …), or of sound alone.
EncoderHost::IPresetRef SmallPreset(std::string const& format = "h264", std::string const& attributes = "");

// A source in the queue with one output for each path; formats follow from the presets.
struct Wanted {
    std::string path;  // empty: the engine chooses
    EncoderHost::IPresetRef preset = SmallPreset();
};
IBatchItemGroupRef Add(::Ref<IMediaSource> source, std::vector<Wanted> const& outputs);
IBatchItemGroupRef AddFile(std::string const& file, std::vector<Wanted> const& outputs);

// "video 320x180 25/1, audio 2" of a finished file, and how long it plays.
std::string Describe(std::string const& file);
double Duration(std::string const& file);
int CountFrames(std::string const& file);

// All names in a folder, hidden ones too.
std::vector<std::string> Names(std::string const& folder);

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
