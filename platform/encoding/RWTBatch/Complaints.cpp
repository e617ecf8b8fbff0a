#include "platform/encoding/RWTBatch/Complaints.h"

#include <algorithm>
#include <span>
#include <utility>

#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/media/BE/Decoders.h"
#include "platform/media/BE/MediaInfo.h"

namespace RWTBatch {
using EncoderHost::Pictures;

namespace {
// "[h263 @ 0x55d0c8] [error] Error at MB 12": who says it, how grave it is, and what.
struct Line {
    std::string sender, level;
    std::string_view text;
};

Line Split(std::string_view text) {
    Line line{{}, {}, text};
    while (line.text.starts_with('[')) {
        std::size_t const end = line.text.find("] ");
        if (end == std::string_view::npos) break;
        std::string_view const word = line.text.substr(1, end - 1);
        std::size_t const address = word.find(" @ 0x");
        bool const isLevel = word == "warning" || word == "error" || word == "fatal" || word == "panic";
        if (address == std::string_view::npos && !isLevel) break;
        (isLevel ? line.level : line.sender) = word.substr(0, address);
        line.text.remove_prefix(end + 2);
        if (isLevel) break;
    }
    return line;
}

// "Error during demuxing: Input/output error", or with the files in front that are read. Broken data inside them is
// told in the same form.
std::string_view FindReadError(Line const& line) {
    static constexpr std::string_view kErrors[] = {"Input/output error",   "Remote I/O error",
                                                   "Stale file handle",    "No such device or address",
                                                   "No such device",       "Transport endpoint is not connected",
                                                   "Connection timed out", "Host is down",
                                                   "No route to host",     "Connection reset by peer"};
    bool const namesFiles = line.text.starts_with("file:") || line.text.starts_with("concat:");
    if (!line.text.starts_with("Error during demuxing: ") && !(line.sender.empty() && namesFiles)) return {};
    auto const error = std::ranges::find_if(
        kErrors, [&](std::string_view error) { return line.text.ends_with(": " + std::string(error)); });
    return error == std::end(kErrors) ? std::string_view() : *error;
}

bool BeginsWithOneOf(std::span<std::string_view const> beginnings, std::string_view text) {
    return std::ranges::any_of(beginnings, [&](std::string_view beginning) { return text.starts_with(beginning); });
}

bool IsAboutLostPacket(std::string_view text) {
    static constexpr std::string_view kWords[] = {"Error while decoding stream ",
                                                  "Error submitting packet to decoder: ", "Decoding error: "};
    return BeginsWithOneOf(kWords, text);
}

bool LacksEarlierPictures(std::string_view text) {
    static constexpr std::string_view kWords[] = {"co located POCs unavailable",
                                                  "mmco: unref short failure",
                                                  "reference picture missing during reorder",
                                                  "Missing reference picture",
                                                  "Could not find ref with POC",
                                                  "decode_slice_header error",
                                                  "non-existing PPS",
                                                  "non-existing SPS",
                                                  "Invalid frame dimensions 0x0",
                                                  "no frame!"};
    return BeginsWithOneOf(kWords, text);
}

// The reader of MXF files only warns of a part that is lost, and the last picture stands still for so long.
bool HasLostItsPlace(std::string_view text) { return text.starts_with("edit unit sync lost"); }

// Of subtitles that begin late ffmpeg says the same, and of pictures that do.
bool KnowsNoPictures(std::string_view text) {
    return text.starts_with("Could not find codec parameters for stream ") && text.find("(Video: ") != text.npos;
}

// Of times that a format does not hold anyway. Where it does, ffmpeg ends, and says why. The sender tells nothing: what
// writes a film may have the name of a decoder, "rawvideo".
bool IsAboutTimes(std::string_view text) { return text.find("increasing dts to muxer") != text.npos; }

// What is written beside pictures and sound: titles, chapters, covers, and what a camera has noted down.
bool IsAboutNotes(std::string_view text) {
    static constexpr std::string_view kWords[] = {"Incorrect BOM value",
                                                  "Cannot read BOM value",
                                                  "Error reading frame ",
                                                  "Error reading comment frame",
                                                  "Error reading lyrics",
                                                  "Error decoding attached picture",
                                                  "Error parsing attached picture",
                                                  "Error parsing cover art",
                                                  "Error reading cover art",
                                                  "Could not read mimetype from an attached picture",
                                                  "Attached picture ",
                                                  "Invalid attached picture",
                                                  "Referenced QT chapter track not found",
                                                  "mjpeg: invalid TIFF header in EXIF data",
                                                  "mjpeg: error decoding EXIF data",
                                                  "unable to decode APP fields"};
    return BeginsWithOneOf(kWords, text);
}

// What the encoder and the writer of MPEG-2 films say, again and again, when players would have to take more in a
// second than the maximum allows. The film is whole all the same.
bool IsAboutMaximum(std::string_view text) {
    static constexpr std::string_view kWords[] = {"rc buffer underflow", "max bitrate possibly too small",
                                                  "buffer underflow st="};
    return BeginsWithOneOf(kWords, text);
}
}  // namespace

// Decoders, what cuts their data into packets, and readers of files: only these have several names.
bool Complaints::IsAboutSource(std::string const& sender) {
    BE::Decodes const what = BE::WhatDecodes(sender);
    mInPictures |= what == BE::Decodes::kPictures;
    mInSound |= what == BE::Decodes::kSound;
    return what != BE::Decodes::kNothing || sender == "NULL" || sender.find(',') != sender.npos;
}

bool Complaints::Add(std::string_view text) {
    constexpr std::size_t kMost = 500;
    Line const line = Split(text);
    bool const isLost = HasLostItsPlace(line.text), areUnknown = KnowsNoPictures(line.text);
    mIsWithoutPicturesAtFirst |= areUnknown;
    if (line.level == "warning" && !isLost && !(areUnknown && mPictures == Pictures::kUnreadable)) {
        mDamagedPictures += line.text.find("corrupt decoded frame") != line.text.npos;
        return false;
    }
    if (line.text.find("Broken pipe") != line.text.npos || IsAboutTimes(line.text)) return false;
    if (mPictures == Pictures::kNone && BE::WhatDecodes(line.sender) == BE::Decodes::kPictures) return false;
    // The second line of such a warning does not say how grave it is.
    if (line.text.starts_with("Consider increasing the value for ")) return false;
    if (IsAboutNotes(line.text) || (mBeginsInTheMiddle && LacksEarlierPictures(line.text))) return false;
    if (IsAboutMaximum(line.text)) {
        if (!std::exchange(mExceedsMaximum, true))
            mAll.push_back(qelcore::utility::UTF16to8(
                qelcore::ZString("$$$/RWT/Batch/MaximumExceeded=Some pictures need more than the maximum bitrate. "
                                 "Allow a higher one, or choose a smaller frame size.")));
        return false;  // nobody has to end the encode for it
    }
    // Behind it come the names of some hundred formats that would be.
    if (line.text.starts_with("Format not on whitelist")) {
        mAll.push_back(qelcore::utility::UTF16to8(EncoderHost::GetImporterErrorStringForResult(BE::kImport_NotMedia)));
        return true;
    }
    if (IsAboutLostPacket(line.text))
        ++mLostPackets;
    else if (std::string_view const error = FindReadError(line); !error.empty())
        mReadError = error;
    else if (IsAboutSource(line.sender) || isLost)
        ++mWords;
    if (mAll.size() >= kMost) return false;
    mAll.emplace_back(line.text);
    return true;
}

UTF16String Complaints::DescribeDamage() const {
    // The first pictures behind a cut may seem damaged in a film that is whole. Nobody complains of them.
    if (mLostPackets + mWords == 0) return {};
    // One damaged picture is often worth many words.
    int const damaged = mLostPackets + mDamagedPictures, count = damaged > 0 ? damaged : mWords;
    char const* text = "$$$/RWT/Batch/DamagedPlaces=Damaged places in the source: @0";
    if (mInPictures && !mInSound) text = "$$$/RWT/Batch/DamagedPictures=Damaged pictures in the source: @0";
    if (mInSound && !mInPictures) text = "$$$/RWT/Batch/DamagedSound=Damaged places in the sound of the source: @0";
    return qelcore::ZString(text, {qelcore::utility::NumberToString(count)});
}
}  // namespace RWTBatch
