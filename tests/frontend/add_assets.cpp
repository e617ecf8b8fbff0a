// What the user chose or dropped, before it becomes sources.
#include <gmock/gmock.h>

#include <filesystem>

#include "frontend/src/Core/FileAssetLists.h"
#include "platform/toolkit/TestHelp.h"
#include "tests/support/TestFolders.h"

using namespace RWT::Frontend;
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;
using testing::ElementsAre;

namespace {
// The path stands between the @ and the last slash, the ID of the content behind it.
constexpr char16_t const* kItem = u"TXSource://x@/Volumes/Work/Show.mlt/C44F3CA8-7B5B-4995-A51D-A8D0E0064C08";

std::vector<std::string> Describe(FileAssets const& assets) {
    std::vector<std::string> texts;
    // One text for each asset, with its path, in point and out point in ticks: "a 1 2".
    for (auto const& asset : assets)
        texts.push_back(UTF16to8(asset.GetFilePath()) + " " + std::to_string(asset.GetCustomInPoint().ticks) + " " +
                        std::to_string(asset.GetCustomOutPoint().ticks));
    return texts;
}

// Names in the folder, in the order of the list.
std::vector<std::string> NamesIn(support::TempFolder const& folder, FileAssets const& assets) {
    std::vector<std::string> names;
    // Relative paths keep the random part of the folder out of the expectations. This also
    // resolves links, so link.mov appears as "first.mov".
    for (auto const& asset : assets)
        names.push_back(std::filesystem::relative(UTF16to8(asset.GetFilePath()), folder.Path()).string());
    return names;
}
}  // namespace

TEST(AddAssets, AddressesOfTheLiveLink) {
    // What stands before an @ is dropped, then the last slash and all behind it, even if that is
    // no ID. So "a/b@c" leaves "c", and an address of nothing but the scheme loses its final
    // slash.
    struct {
        char16_t const* address;
        char const* path;
        bool hasID;
    } const cases[] = {
        {kItem, "/Volumes/Work/Show.mlt", true},
        {u"TXSource://host/no-id", "TXSource://host", false},
        {u"TXSource://a/b@c", "c", false},
        {u"TXSource://", "TXSource:/", false},
    };
    for (auto const& [address, path, hasID] : cases) {
        FileAssetContainer const asset(address, {}, {});
        EXPECT_TRUE(asset.IsTX());
        EXPECT_EQ(UTF16to8(asset.GetFilePath()), path);
        // An ID that cannot be read equals a default Guid.
        EXPECT_EQ(asset.GetTXContentGuid() != Guid(), hasID) << path;
    }
    FileAssetContainer const item(kItem, {}, {});
    EXPECT_TRUE(item.IsProject() && item.IsFNKProject());
    EXPECT_EQ(item.GetFile().Name(), u"Show.mlt");
    // Only the last part is exchanged, and only if the text begins with the scheme. In the next
    // line the scheme stands further in, so the path stays as it is.
    EXPECT_EQ(FileAssetContainer::ExchangeTXAssetID(kItem, u"ABC"), u"TXSource://x@/Volumes/Work/Show.mlt/ABC");
    EXPECT_EQ(FileAssetContainer::ExchangeTXAssetID(u"/a/TXSource://b", u"ABC"), u"/a/TXSource://b");
}

TEST(AddAssets, TravelInADragAsOneText) {
    FileAssets const plain{{u"/a/clip.mov", {}, {}}, {kItem, {100}, {200}}};
    // Three fields for each asset, all joined by #. Points that are not set count as 0.
    EXPECT_EQ(SerializeOutFileAssets(plain), u"/a/clip.mov#0#0#" + UTF16String(kItem) + u"#100#200");

    // The separator and the escape character may occur in file names and must survive the way
    // there and back, as must a negative point. The literal is split because the d would otherwise
    // be read as a further digit of \x1B.
    FileAssets const odd{{u"/a/take #3#.mov", {-5}, {7}},
                         {u"/a/\x1B"
                          u"d.mov",
                          {},
                          {}},
                         plain[1]};
    qelui::datatransfer::OS_SendData data;
    FileAssetsWriteTo(&data, odd);
    // The text travels as UTF-8 under its own drag type and is turned back before it is read.
    FileAssets const read = SerializeInFileAssets(UTF8to16(data.GetContent().at(kDragType_InOutPoints)));
    EXPECT_EQ(read, odd);
    EXPECT_EQ(read.back().GetCustomID(), kItem);
}

TEST(AddAssets, ReadBrokenDragTexts) {
    // An asset needs three fields that are not cut short; an incomplete rest is dropped, and those
    // before it stay. Numbers are read as far as their digits go, so "12abc" is 12. No digits give
    // 0, and so does a number too large for 64 bits.
    struct {
        char16_t const* text;
        std::vector<std::string> assets;
    } const cases[] = {
        {u"", {}},
        {u"a#1", {}},
        {u"a#1#", {}},
        {u"a#1#2#", {"a 1 2"}},
        {u"a#1#2#b", {"a 1 2"}},
        {u"a#x#-5", {"a 0 -5"}},
        {u"a#12abc# 7", {"a 12 7"}},
        {u"a#99999999999999999999#1", {"a 0 1"}},
    };
    for (auto const& [text, assets] : cases) EXPECT_EQ(Describe(SerializeInFileAssets(text)), assets) << UTF16to8(text);
}

TEST(AddAssets, FoldersBecomeTheirFiles) {
    support::TempFolder const folder;
    std::filesystem::create_directories(folder / "clips/deeper");
    // Text, .pek, .SRT, .THM, .LRV, .lrf and hidden files in the folder must not become assets, in
    // capitals or not. Only the clips, one of them a level deeper, remain.
    for (char const* name :
         {"first.mov", "clips/a.mov", "clips/notes.TXT", "clips/a.pek", "clips/a.SRT", "clips/a.THM", "clips/a.LRV",
          "clips/a.lrf", "clips/.hidden.mov", "clips/deeper/c.mov", "preset.epr", "PRESET.EPR"})
        support::WriteFile(folder / name, "x");
    std::filesystem::create_symlink(folder / "first.mov", folder / "link.mov");

    // A path with a separator at its end is the same folder.
    FileAssets assets =
        FilesToFileAssetContainers(std::vector{UTF8to16(folder / "clips/"), UTF8to16(folder / "link.mov"),
                                               UTF8to16(folder / "preset.epr"), UTF8to16(folder / "PRESET.EPR")});
    // The folder's entry is replaced by its files, which come after the assets chosen singly. The
    // result says whether there was a folder to replace, so the second call below returns false.
    EXPECT_TRUE(RecursiveResolveDirs(assets));
    EXPECT_THAT(NamesIn(folder, assets),
                ElementsAre("first.mov", "preset.epr", "PRESET.EPR", "clips/a.mov", "clips/deeper/c.mov"));
    EXPECT_FALSE(RecursiveResolveDirs(assets));

    std::vector<File> presets;
    // Only preset.epr moves over to the presets. PRESET.EPR stays with the three clips, which
    // makes four assets.
    EXPECT_TRUE(ExtractPresetsFileFromContainer(assets, presets));
    EXPECT_THAT(presets, ElementsAre(File(UTF8to16(folder / "preset.epr"))));
    EXPECT_EQ(assets.size(), 4u);
}
