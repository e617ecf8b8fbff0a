// Any bytes as a film: what its row and its marks ask about it.

#include <cstdint>

#include "platform/core/qelcore/Text.h"
#include "platform/media/BE/FileEnd.h"
#include "platform/media/BE/PictureTimes.h"
#include "tests/support/TestFolders.h"

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    static support::TempFolder const folder;
    static std::string const file = folder / "film";
    static UTF16String const path = qelcore::utility::UTF8to16(file);
    support::WriteFile(file, {reinterpret_cast<char const*>(data), size});
    BE::LacksItsEnd(path);
    BE::IMediaInfoRef info;
    if (!ZKL::ResultSucceeded(BE::ReadMediaInfo(path, info)) || !info->hasVideo) return 0;
    TickTime const middle{info->duration.ticks / 2};
    BE::ReadUntilBreak(*info, middle, info->duration, [] { return true; });
    for (TickTime const time : {kTime_Zero, TickTime{middle.ticks / 2}, middle, info->duration})
        if (auto const pictures = BE::ReadPictureTimes(*info, time, kTime_Zero); !pictures.starts.empty())
            pictures.At(time);
    return 0;
}
