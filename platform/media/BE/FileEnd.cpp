#include "platform/media/BE/FileEnd.h"

#include <endian.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <string>
#include <string_view>

#include "platform/core/qelcore/Text.h"
#include "platform/media/BE/MediaFile.h"

namespace BE {
namespace {
using Bytes = std::array<char, 16>;
constexpr std::uint64_t kEndless = UINT64_MAX;

std::uint64_t ReadNumber(Bytes const& bytes, std::size_t at, std::size_t size) {
    std::uint64_t number = 0;
    for (std::size_t index = 0; index < size; ++index) number = number << 8 | std::uint8_t(bytes[at + index]);
    return number;
}
std::string_view ReadTag(Bytes const& bytes, std::size_t at) { return {bytes.data() + at, 4}; }

// A number of Matroska: the first byte tells how many there are.
std::uint64_t ReadPackedNumber(Bytes const& bytes, std::size_t& at) {
    std::size_t const size = std::size_t(std::countl_zero(std::uint8_t(bytes[at]))) + 1;
    if (size > 8) return kEndless;
    std::uint64_t const ones = (std::uint64_t(1) << 7 * size) - 1, number = ReadNumber(bytes, at, size) & ones;
    at += size;
    return number == ones ? kEndless : number;
}

constexpr std::string_view kMatroskaHeader = "\x1A\x45\xDF\xA3", kMatroskaSegment = "\x18\x53\x80\x67";

// Where the part that begins here ends, by its own word. Nobody knows that of parts with other names.
std::uint64_t FindEnd(std::uint64_t begin, Bytes const& bytes) {
    constexpr std::size_t kHead = 8;
    std::string_view const name = ReadTag(bytes, 0), boxName = ReadTag(bytes, 4);
    if (name == "RIFF") {
        std::uint32_t size = 0;
        std::memcpy(&size, &bytes[4], sizeof size);
        // Who writes into a pipe cannot know it, and claims about as much as possible.
        constexpr std::uint32_t kMost = 0x7FFF'F000;
        return le32toh(size) >= kMost ? kEndless : begin + kHead + le32toh(size);
    }
    if (name == kMatroskaHeader || name == kMatroskaSegment) {
        std::size_t at = name.size();
        std::uint64_t const size = ReadPackedNumber(bytes, at);
        return size == kEndless ? kEndless : begin + at + size;
    }
    for (std::string_view const known : {"ftyp", "mdat", "moov", "moof", "wide", "free", "skip", "styp", "sidx"})
        if (boxName == known) {
            std::uint64_t const size = ReadNumber(bytes, 0, 4);
            if (size == 1) return begin + ReadNumber(bytes, kHead, 8);
            return size < kHead ? kEndless : begin + size;
        }
    return kEndless;
}

bool IsDiscOrBroadcast(Bytes const& bytes) {
    constexpr char kPacket = 'G';  // cameras put the time in front of it
    return ReadNumber(bytes, 0, 4) == 0x1BA || bytes[0] == kPacket || bytes[4] == kPacket;
}

// Who copies over a network may take all the room first. Where that broke off, zeros are left.
bool EndsInZeros(std::ifstream& file, std::uint64_t length) {
    std::string end(1 << 20, '\xFF');
    if (length <= end.size()) return false;
    file.seekg(-std::streamoff(end.size()), std::ios::end).read(end.data(), std::streamsize(end.size()));
    return end.find_first_not_of('\0') == end.npos;
}
}  // namespace

bool LacksItsEnd(UTF16String const& path) {
    std::ifstream file(qelcore::utility::UTF16to8(path), std::ios::binary | std::ios::ate);
    if (!file) return false;
    std::uint64_t const length = std::uint64_t(file.tellg());
    constexpr int kMostParts = 10000;
    std::uint64_t begin = 0;
    for (int part = 0; part < kMostParts && begin < length; ++part) {
        Bytes bytes{};
        file.clear();
        file.seekg(std::streamoff(begin)).read(bytes.data(), bytes.size());
        std::uint64_t const end = FindEnd(begin, bytes);
        if (end == kEndless && part == 0 && IsDiscOrBroadcast(bytes)) return EndsInZeros(file, length);
        if (end == kEndless || end <= begin) return false;
        if (end > length) return true;
        begin = end;
    }
    return false;
}

bool TellsItsEnd(UTF16String const& path) {
    Bytes bytes{};
    std::ifstream(qelcore::utility::UTF16to8(path), std::ios::binary).read(bytes.data(), bytes.size());
    return FindEnd(0, bytes) != kEndless;
}

TickTime ReadUntilBreak(IMediaInfo const& film, TickTime from, TickTime to, std::function<bool()> const& mayGoOn) {
    MediaFile file;
    // What has lost its name can still be read by those who have it open.
    if (!ZKL::ResultSucceeded(file.Open(film.path))) return to;
    // Bare streams have no times: their pictures are counted from the first one.
    bool const hasTimes = !file.Picture() || file.Picture()->start_time != AV_NOPTS_VALUE;
    if (from > kTime_Zero && hasTimes) std::ignore = file.Seek(from);  // else it is read from its beginning
    TickTime const zero = file.GetStart() + film.pictureDelay;
    AVPtr<AVPacket> const packet(av_packet_alloc());
    TickTime reached = hasTimes ? from : kTime_Zero;
    while (reached < to && mayGoOn() && file.ReadPacket(*packet)) {
        AVStream const& stream = *file.Container().streams[packet->stream_index];
        // A time code is one packet that lasts as long as the whole film.
        bool const isSeenOrHeard = stream.codecpar->codec_type != AVMEDIA_TYPE_DATA;
        if (isSeenOrHeard && packet->pts != AV_NOPTS_VALUE)
            reached = std::max(reached, ToTime(packet->pts + packet->duration, stream.time_base) - zero);
        if (!hasTimes && &stream == file.Picture()) reached = reached + TickTime{film.frameRate.ticks};
        av_packet_unref(packet.get());
    }
    return mayGoOn() ? std::min(reached, to) : to;
}
}  // namespace BE
