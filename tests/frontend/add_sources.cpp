// Which sources a choice of files becomes.
#include <gmock/gmock.h>

#include <filesystem>

#include "frontend/src/Import/ImportUtils.h"
#include "tests/support/TestFolders.h"

using namespace RWT::ImportUtils;
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

namespace {
// "a1.png", "a1.png x7" for a film of seven stills, "[a.mov b.mov]" for a stitched clip.
std::string Describe(Ref<RWTBatch::IMediaSource> const& source) {
    // The name comes from the full path and serves files and stills. A stitched clip is described
    // by its parts instead, in the order in which they play.
    std::string const name = UTF16to8(File(source->GetFullPath()).Name());
    if (source->GetKind() == RWTBatch::kMedia_Stills)
        return name + " x" + std::to_string(source->GetStillSequence().GetNumberOfFrames());
    if (source->GetKind() == RWTBatch::kMedia_File) return name;
    std::string files;
    auto const clip = source->GetStitchClip();
    for (std::size_t i = 0; i < clip.GetNumFiles(); ++i)
        files += (i ? " " : "") + UTF16to8(File(clip.GetFilePath(i)).Name());
    return "[" + files + "]";
}

// The name is also the name of the test, so it has to be unique and made of letters and digits, as
// GoogleTest demands.
struct Choice {
    char const* name;
    std::vector<char const*> files;
    ImportOptions options;
    std::vector<std::string> sources;
};
// GoogleTest finds this by its name and prints the choice with it; otherwise a failure would show
// the raw bytes of the struct.
void PrintTo(Choice const& choice, std::ostream* stream) { *stream << choice.name; }

ImportOptions const kSequence{.importAsSequence = true};
ImportOptions const kAlphabetical{.importAsSequence = true, .forceAlphabetical = true};

class AddSources : public testing::TestWithParam<Choice> {};
}  // namespace

TEST_P(AddSources, FollowFromTheChoice) {
    support::TempFolder const folder;
    for (char const* name : {"x", "y"}) std::filesystem::create_directory(folder / name);
    // These files exist in every case, chosen or not, because a film may be completed from
    // neighbours in the folder. clip1.mov and Clip1.mov need a file system that tells upper from
    // lower case.
    for (char const* name : {"a1.png", "a2.png", "a3.png", "a7.png", "b1.png", "n9.png", "n10.png", "z0000.tif",
                             "z0001.tif", "z0002.tif", "apple.png", "pear.png", "one5.png", "clip1.mov", "Clip1.mov",
                             "Clip10.mov", "clip2.mov", "x/s1.png", "y/s2.png"})
        support::WriteFile(folder / name, "x");
    RWT::Frontend::FileAssets files;
    for (char const* name : GetParam().files) files.emplace_back(UTF8to16(folder / name), TickTime(), TickTime());

    std::vector<std::string> sources;
    // A single file takes another way than several. Alone, z0002.tif finds its neighbours and
    // becomes z0000.tif x3, while a1 and a2 chosen together stay at two frames though a3 lies
    // beside them. An empty choice goes the way of several.
    for (auto const& source : files.size() == 1 ? BuildMediaSourceForFile(files.front(), GetParam().options)
                                                : BuildMediaSourceForFiles(files, GetParam().options))
        sources.push_back(Describe(source));
    EXPECT_EQ(sources, GetParam().sources);
}

// Some counts explained. The gap at a4 ends the film from a2 after two frames, but a chosen run
// a1, a2, a7 spans seven. In alphabetical order apple.png is followed by b1, n10, n9, one5 and
// pear, which makes six. Numbered stills keep their numbers there, so a1 gives a1 to a3 and a2
// gives a2 and a3. One clip among the stills is enough to leave all of them single files.
INSTANTIATE_TEST_SUITE_P(
    Choices, AddSources,
    testing::Values(
        Choice{"Nothing", {}, kSequence, {}},
        Choice{"FilesInNaturalOrder",
               {"Clip10.mov", "a1.png", "clip2.mov", "clip1.mov"},
               {},
               {"a1.png", "clip1.mov", "clip2.mov", "Clip10.mov"}},
        Choice{"NamesThatDifferOnlyInCase", {"clip1.mov", "Clip1.mov"}, {}, {"Clip1.mov", "clip1.mov"}},
        Choice{"OneStillStandsForItsFilm", {"z0002.tif"}, kSequence, {"z0000.tif x3"}},
        Choice{"AFilmEndsAtAGap", {"a2.png"}, kSequence, {"a2.png x2"}},
        Choice{"ALonelyStillStaysAFile", {"one5.png"}, kSequence, {"one5.png"}},
        Choice{"ARunMayHaveGaps", {"a1.png", "a2.png", "a7.png"}, kSequence, {"a1.png x7"}},
        Choice{"RunsComeLast", {"a1.png", "a2.png", "b1.png"}, kSequence, {"b1.png", "a1.png x2"}},
        Choice{"NumbersOfDifferentLength", {"n9.png", "n10.png"}, kSequence, {"n9.png x2"}},
        Choice{"NoRunAcrossFolders", {"x/s1.png", "y/s2.png"}, kSequence, {"s1.png", "s2.png"}},
        Choice{"AFilmBesideStills", {"a1.png", "a2.png", "clip1.mov"}, kSequence, {"a1.png", "a2.png", "clip1.mov"}},
        Choice{"Alphabetical", {"apple.png"}, kAlphabetical, {"apple.png x6"}},
        Choice{"AlphabeticalLeavesNumbersTheirWay", {"a1.png", "a2.png"}, kAlphabetical, {"a1.png x3", "a2.png x2"}},
        Choice{"Stitched",
               {"clip2.mov", "a1.png", "clip1.mov"},
               {.importAsSequence = true, .stitchClips = true},
               {"[a1.png clip1.mov clip2.mov]"}}),
    [](auto const& info) { return info.param.name; });
