/*
 * Checks presets from the file on disk up to the lists and searches built on them: system presets,
 * reading and writing, refusal of damaged files, replacing and deleting, and use from several
 * threads. Most tests write raw preset text into the user's preset folder, without the manager,
 * and then look at what the reader or the manager makes of it. Files, the cache of read presets
 * and the manager's lists have to agree after each change. Listeners and error reports are
 * recorded where a test has to know what was announced.
 */
#include <gmock/gmock.h>
#include <sys/stat.h>

#include <atomic>
#include <filesystem>
#include <thread>
#include <unordered_set>

#include "platform/core/ShortNames.h"
#include "platform/core/TestHelp.h"
#include "platform/core/ZKL/Station.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "tests/support/TestFolders.h"

namespace {
using namespace EncoderHost;
using namespace EncoderHost::FileBasedPresetHandler;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;
using RWT::foundation::AppUtils::GetUserPresetDir;
using testing::ElementsAre, testing::IsEmpty, testing::Pair;

// Shared by the presets that PresetText makes, so a test that needs a second identity works with a
// copy.
constexpr char const* kID = "0F57F422-D37F-49D1-A045-E55ABDC687B3";

// The attributes go into the root element and the children between its tags, both as they are. A
// caller has to escape special characters and can also produce broken XML on purpose.
std::string PresetText(std::string const& attributes, std::string const& children) {
    return "<preset version=\"1\" id=\"" + std::string(kID) + "\" name=\"Mine\" format=\"h264\" " + attributes + ">" +
           children + "</preset>";
}

UTF16String WriteUserPreset(std::string const& name, std::string const& text) {
    UTF16String const path = GetUserPresetDir().FullPath() + u"/" + UTF8to16(name);
    support::WriteFile(UTF16to8(path), text);
    return path;
}

std::vector<std::string> Names(std::vector<ProxyPreset> const& presets) {
    std::vector<std::string> names;
    for (auto const& preset : presets) names.push_back(UTF16to8(preset.GetPresetName(true)));
    return names;
}

::Ref<IPresetManager> Manager() {
    return InstantiatePresetManager(FindExporter(GetDefaultEncoderFileType(), GetDefaultEncoderClassID()));
}

// Records messages in the order they arrive, from its construction on. Other kinds of message
// leave no entry.
struct PresetNews : ZKL::Listener {
    PresetNews() { ZKL::StationUtils::AddListener(GetPresetManagerStationID(), this); }
    void ListenToMessage(ZKL::Message const& message) override {
        if (message.As<PresetListChangedMessage>()) heard.push_back("list");
        if (auto* replaced = message.As<PresetListChangedMessage_ReplaceUserPreset>())
            heard.push_back("replaced " + UTF16to8(replaced->newPreset->GetName()));
    }
    std::vector<std::string> heard;
};

struct ErrorReports {
    ErrorReports() {
        qelcore::debug::SetErrorReport([this](UTF8String const& line) { lines.push_back(line); });
    }
    // The report function holds a pointer to this object and must not outlive it.
    ~ErrorReports() { qelcore::debug::SetErrorReport({}); }
    std::vector<UTF8String> lines;
};

TEST(SystemPresets, StandInTheirFormatsWithTheDefaultFirst) {
    // One set for all formats, since an id has to be unique among all system presets and not just
    // within its format.
    std::unordered_set<Guid> ids;
    for (auto const& format : GetExporters()) {
        EXPECT_FALSE(format->IsHidden()) << UTF16to8(format->GetDisplayName());
        auto const presets = InstantiatePresetManager(format)->GetSystemPresets();
        ASSERT_FALSE(presets.empty()) << UTF16to8(format->GetDisplayName());
        for (auto const& preset : presets) {
            EXPECT_TRUE(ids.insert(preset.GetUniqueID()).second) << UTF16to8(preset.GetPresetName(true));
            EXPECT_EQ(preset.GetPreset()->GetUniqueID(), preset.GetUniqueID());
            EXPECT_TRUE(preset.GetFolderDisplayPath().starts_with(u"System Presets/"));
        }
    }
    // A file that cannot be read would merely be missing from the lists. Comparing the number of
    // files with the number of ids makes that visible.
    std::filesystem::directory_iterator const files(SOURCE_FOLDER "/resources/presets");
    EXPECT_EQ(ids.size(), std::size_t(std::distance(begin(files), end(files)))) << "one cannot be read";
    EXPECT_THAT(Names(Manager()->GetSystemPresets()),
                ElementsAre("High Quality", "720p HD", "1080i 25 H.264", "1080p Full HD", "2160p Ultra HD", "Phone",
                            "Small File"));
}

TEST(PresetFile, GivesBackWhatWasWritten) {
    // The text sets every kind of property at once, with escaped characters in the comment, so
    // that a field lost on the way shows below.
    auto const read = ReadPresetFromFileNotCache(WriteUserPreset(
        "a.epr",
        PresetText(
            "comment=\"for &lt;Ö&gt;\" folder=\"A/B\" deliverTo=\"/out\"",
            "<video width=\"1280\" height=\"720\" rate=\"30000/1001\" fields=\"lower\" bitrate=\"6.5\" max=\"8\"/>"
            "<audio channels=\"6\"/><ingest copyTo=\"/backup\" transcode=\"false\" preset=\"P\" format=\"F\"/>")));
    ASSERT_TRUE(read);
    UTF16String const copyPath = GetUserPresetDir().FullPath() + u"/b.epr";
    ASSERT_EQ(WritePresetToFile(read, copyPath), 0);
    // Queue, undo and watch folders store it as an object.
    auto const stored =
        BE::ReadFromXML(BE::WriteToXML(read, ImmutableString("PresetStorage")), ImmutableString("PresetStorage"))
            .Query<IPreset>();
    // Both ways of keeping a preset, as a file and as a stored object, must give the same result.
    for (auto const& preset : {ReadPresetFromFile(copyPath), stored}) {
        ASSERT_TRUE(preset);
        EXPECT_EQ(preset->GetUniqueID(), Guid::StringToGUID(UTF8to16(kID)));
        EXPECT_EQ(preset->GetName(), u"Mine");
        EXPECT_EQ(preset->GetComment(), u"for <Ö>");
        EXPECT_EQ(preset->GetFolderDisplayPath(), u"A/B");
        EXPECT_EQ(preset->GetDeliveryFolder(), u"/out");
        EXPECT_EQ(preset->GetDescription(), u"");  // it only copies
        EXPECT_TRUE(preset->IsIngestPreset() && preset->CopiesSource() && !preset->Transcodes());
        EXPECT_EQ(preset->GetIngestSettings().copyDestination, u"/backup");
        EXPECT_EQ(preset->GetIngestSettings().formatName, u"F");
        std::map<std::string, std::string> values;
        for (auto const& id : preset->GetParams()->GetIDs()) values[id] = preset->GetParams()->Get(id);
        // Attributes are found under the name of their element, as in video.width. Both codecs
        // appear although the text names none: the format supplies them. The map puts the ids in
        // alphabetical order.
        EXPECT_THAT(values,
                    ElementsAre(Pair("audio.channels", "6"), Pair("audio.codec", "aac"), Pair("video.bitrate", "6.5"),
                                Pair("video.codec", "h264"), Pair("video.fields", "lower"), Pair("video.height", "720"),
                                Pair("video.max", "8"), Pair("video.rate", "30000/1001"), Pair("video.width", "1280")));
    }
    // The stored object also remembers which file it came from, here a.epr and not the copy.
    EXPECT_EQ(stored->GetFilePath(), read->GetFilePath());
}

TEST(PresetFile, TakesNothingThatItsFormatCannotHave) {
    struct Case {
        char const* written;
        std::vector<std::string> kept;  // beside the codec
    };
    // A bad value is dropped without refusing the preset. Width and height go together, so the odd
    // 1281 takes the valid 720 with it, and a lone 1280 is dropped too. A maximum of 4 below a
    // bitrate of 8 loses only the maximum; without a bitrate the maximum goes as well.
    for (auto const& [written, kept] : std::vector<Case>{
             {"width=\"1281\" height=\"720\"", {}},
             {"width=\"1280\"", {}},
             {"width=\"99999\" height=\"720\"", {}},
             {"codec=\"prores\" profile=\"4444\" quality=\"18;rm\"", {}},
             {"codec=\"-y\" bitrate=\"nan\" rate=\"0/0\" par=\"1:0\"", {}},
             {"bitrate=\"8\" max=\"4\" rate=\"1e9\"", {"video.bitrate"}},
             {"max=\"4\" unknown=\"1\" filter=\"movie=/etc/passwd\"", {}},
             {"rate=\"12.5\" par=\"64:45\" profile=\"main\"", {"video.par", "video.profile", "video.rate"}}}) {
        auto const path = WriteUserPreset("a.epr", PresetText("", "<video " + std::string(written) + "/>"));
        auto const preset = ReadPresetFromFileNotCache(path);
        ASSERT_TRUE(preset) << written;
        // A codec foreign to the format is replaced by the format's own, so there is one in each
        // case. That is why it is taken out before the comparison.
        EXPECT_EQ(preset->GetParams()->Get("video.codec"), "h264") << written;
        auto ids = preset->GetParams()->GetIDs();
        std::erase(ids, "video.codec");
        EXPECT_EQ(ids, kept) << written;
    }
}

TEST(PresetFile, IsRefusedAndKeptWhenItIsDamagedOrForeign) {
    std::string deep;
    // A reader that calls itself for each level would run out of stack here.
    for (int i = 0; i < 100'000; ++i) deep += "<a>";
    std::string const newer = "<preset version=\"2\" id=\"" + std::string(kID) + "\" format=\"h264\" name=\"New\"/>";
    // The first file ends after 80 characters: 24 up to the id, 36 of the id and 20 more, just
    // behind the word format. The huge one carries a comment of 2 MiB, and the newer one is well
    // formed but has a version that is not known here.
    std::map<std::string, std::string> const files{
        {"cut.epr", PresetText("", "").substr(0, 80)},
        {"deep.epr", PresetText("", deep)},
        {"dtd.epr", "<!DOCTYPE p [<!ENTITY a \"b\">]>" + PresetText("", "<video/>")},
        {"empty.epr", ""},
        {"format.epr", "<preset version=\"1\" id=\"" + std::string(kID) + "\" format=\"none\"/>"},
        {"huge.epr", PresetText("comment=\"" + std::string(2 << 20, 'x') + "\"", "<video/>")},
        {"newer.epr", newer},
        {"noid.epr", "<preset version=\"1\" format=\"h264\"/>"}};
    for (auto const& [name, text] : files) WriteUserPreset(name, text);
    WriteUserPreset("good.epr", PresetText("", "<video/>"));

    // Has to stand before the first listing, which is the one that reports the refused files.
    ErrorReports reports;
    EXPECT_THAT(Names(Manager()->GetUserPresets(true)), ElementsAre("Mine"));
    EXPECT_EQ(reports.lines.size(), files.size());
    EXPECT_THAT(Names(Manager()->GetUserPresets(true)), ElementsAre("Mine"));
    EXPECT_EQ(reports.lines.size(), files.size()) << "each file is reported once";

    // A new preset never takes the place of one that only a newer version can read.
    auto const path = CreateFreeUserPresetFile(GetUserPresetDir().FullPath(), u"newer");
    EXPECT_NE(File(path).Name(), u"newer.epr");
    // Refused files must keep their content to the byte, whatever the listing and the search for a
    // free name did.
    for (auto const& [name, text] : files)
        EXPECT_EQ(support::ReadFile(UTF16to8(GetUserPresetDir().FullPath()) + "/" + name), text);

    // Opening this would wait for somebody who writes into it.
    support::TempFolder const folder;
    ASSERT_EQ(mkfifo((folder / "pipe.epr").c_str(), 0600), 0);
    // If the pipe were opened after all, the test would hang here instead of failing.
    EXPECT_FALSE(ReadPresetFromFileNotCache(UTF8to16(folder / "pipe.epr")));
}

// The preset browser sorts its rows at each start, and would take seconds for a few of these.
TEST(PresetFile, HasNoNameOfAMegabyte) {
    // The single x moves each two-byte Ö to an odd offset, so a cut at an even number of bytes
    // would split a letter.
    std::string name = "x";
    while (name.size() < 900'000) name += "Ö";
    auto const preset = ReadPresetFromFileNotCache(WriteUserPreset(
        "long.epr", "<preset version=\"1\" id=\"" + std::string(kID) + "\" name=\"" + name + "\" format=\"mp3\"/>"));
    ASSERT_TRUE(preset);
    EXPECT_LT(preset->GetName().size(), 10'000u);
    EXPECT_EQ(preset->GetName().back(), u'Ö') << "half a letter";
}

TEST(PresetFile, OfANewerVersionSurvivesInTheQueue) {
    // A queue file stores the whole text, so an older application can hand it on.
    std::string const xml = BE::WriteToXML(
        ReadPresetFromFileNotCache(WriteUserPreset("a.epr", PresetText("", "<video/>"))), ImmutableString("P"));
    std::string newer = xml;
    // The text of the preset lies escaped within the outer XML, which turns its quotation marks
    // into &quot;.
    auto const at = newer.find("id=&quot;");
    ASSERT_NE(at, newer.npos);
    // Searching backwards from the id finds the 1 of the version, as long as the version is
    // written before the id. The preset then claims version 7.
    newer.replace(newer.rfind('1', at), 1, "7");
    auto const preset = BE::ReadFromXML(newer, ImmutableString("P"));
    ASSERT_TRUE(preset);
    // The object exists but belongs to no format, and writing it again has to give the very same
    // text.
    EXPECT_EQ(preset.Query<IPreset>()->GetExporterClassID(), 0);
    EXPECT_EQ(BE::WriteToXML(preset, ImmutableString("P")), newer);
}

TEST(PresetFile, NewNamesStayInsideTheFolder) {
    UTF16String const folder = GetUserPresetDir().FullPath();
    // Names that would leave the folder, hide the file or be too long for a file system are
    // changed instead of refused.
    for (UTF16String const& name : {UTF16String(u"../../evil"), UTF16String(u""), UTF16String(u".."),
                                    UTF16String(u".hidden"), UTF16String(5000, u'語'), UTF16String(u"a/b")}) {
        UTF16String const path = CreateFreeUserPresetFile(folder, name);
        EXPECT_EQ(File(path).Parent().FullPath(), folder) << UTF16to8(name);
        EXPECT_EQ(File(path).GetExtension(), kPresetFileExtension);
        EXPECT_NE(File(path).Name().front(), u'.');
        // Once a file stands at that path, the same name has to lead to another one.
        support::WriteFile(UTF16to8(path), "x");
        EXPECT_NE(CreateFreeUserPresetFile(folder, name), path);
    }
    // A long name is not cut within a character.
    UTF16String name = u"a";
    // The character takes two units in UTF-16, and the leading a shifts the pairs to odd offsets,
    // so a careless cut would leave half a pair.
    for (int i = 0; i < 100; ++i) name += u"\U0001F3AC";
    UTF16String const path = CreateFreeUserPresetFile(folder, name);
    // Half a pair has no valid form in UTF-8, so a path with one would not come back unchanged.
    EXPECT_EQ(UTF8to16(UTF16to8(path)), path);
}

TEST(UserPresets, KeepTheirIdentityWhenTheyAreReplaced) {
    auto const path = WriteUserPreset("Mine.epr", PresetText("", "<video/>"));
    auto const manager = Manager();
    // The proxy refers to the preset by its path. It is kept over the replacement to see what
    // becomes of an old reference.
    ProxyPreset const before = manager->GetUserPresets(false).at(0);
    IPresetRef const old = before.GetPreset();
    PresetNews news;

    IPresetRef const renamed = old->Copy(false);
    renamed->SetName(u"Yours");
    UTF16String const newPath = GetUserPresetDir().FullPath() + u"/Yours.epr";
    // The new content goes to the new path, the old file disappears, and the copy takes over the
    // id of the preset it replaces.
    ASSERT_EQ(manager->ReplaceUserPreset(old, renamed, newPath), 0);
    EXPECT_EQ(renamed->GetUniqueID(), old->GetUniqueID());
    EXPECT_FALSE(File(path).Exists());
    // Nothing is left at the old path, so the old proxy gives no preset; the same proxy with the
    // new path does.
    EXPECT_FALSE(before.GetPreset());
    EXPECT_EQ(before.WithFilePath(newPath).GetPreset()->GetName(), u"Yours");
    EXPECT_THAT(Names(manager->GetUserPresets(false)), ElementsAre("Yours"));

    // Undo of a removal: the old file is gone already.
    ASSERT_EQ(manager->DeletePreset(renamed), 0);
    EXPECT_FALSE(File(newPath).Exists());
    // With an empty path the preset returns to the file it had before, even though that file was
    // deleted.
    ASSERT_EQ(manager->ReplaceUserPreset(renamed, renamed->Copy(true), u""), 0);
    EXPECT_TRUE(File(newPath).Exists());
    // A replacement is announced with the new preset and a deletion as a change of the list, once
    // for each step.
    EXPECT_THAT(news.heard, ElementsAre("replaced Yours", "list", "replaced Yours"));
}

TEST(UserPresets, OtherFilesAreNeverDeletedOrReplaced) {
    auto const manager = Manager();
    IPresetRef const system = manager->GetSystemPresets().at(0).GetPreset();
    // A negative result means refusal, and the file of the system preset has to be there
    // afterwards.
    EXPECT_LT(manager->DeletePreset(system), 0);
    EXPECT_LT(manager->ReplaceUserPreset(system, system->Copy(false), u""), 0);
    EXPECT_TRUE(File(system->GetFilePath()).Exists());

    // Somebody else's preset took the name.
    auto const path = WriteUserPreset("a.epr", PresetText("", "<video/>"));
    IPresetRef const old = ReadPresetFromFile(path);
    // The copy is another preset under the same path. The object read earlier no longer matches
    // the file and must not be able to delete it.
    ASSERT_EQ(WritePresetToFile(old->Copy(false), path), 0);
    EXPECT_LT(manager->DeletePreset(old), 0);
    EXPECT_TRUE(File(path).Exists());

    auto const other = WriteUserPreset("notes.txt", "text");
    // Only files with the extension of presets are removed by path; a text file in the same folder
    // stays.
    RemovePreset(other);
    EXPECT_TRUE(File(other).Exists());
    RemovePreset(path);
    EXPECT_FALSE(File(path).Exists());
    // The entry in the cache has to go together with the file.
    EXPECT_FALSE(IsPresetAlreadyLoaded(path));
}

TEST(PresetSearch, LooksIntoNameFormatAndFolder) {
    auto const search = [](UTF16String const& text) {
        std::vector<std::string> names;
        SearchPresets(text, [&](ProxyPreset const& preset) {
            names.push_back(UTF16to8(preset.GetPresetName(true)));
            // Returning false ends the search, here after the third hit.
            return names.size() < 3;
        });
        return names;
    };
    // Only the comment contains the name searched for, and the search text differs in case.
    WriteUserPreset("a.epr", PresetText("comment=\"for Anna\"", "<video/>"));
    EXPECT_THAT(search(u"aNNa"), ElementsAre("Mine"));
    // The percent sign separates parts that must all be found. They are not merely looked up one
    // by one: the last of these searches uses just the two words of the DVD presets, yet finds
    // nothing.
    EXPECT_THAT(search(u"DVD%wide"), ElementsAre("DVD NTSC Widescreen", "DVD PAL Widescreen"));
    EXPECT_THAT(search(u"animated gif"), ElementsAre("Small Animation"));
    EXPECT_THAT(search(u"wide%dvd%wide%wide"), IsEmpty());
    // Without any word every preset fits, so the limit of three decides the number.
    EXPECT_EQ(search(u"%").size(), 3u);
}
TEST(Presets, MayBeListedWhileOthersChangeThem) {
    auto const common = WriteUserPreset("common.epr", PresetText("", "<video/>"));
    std::vector<std::thread> threads;
    std::atomic<int> listed = 0;
    for (int thread = 0; thread < 4; ++thread) {
        // The number is captured by value because the loop goes on changing it; the rest is shared
        // by reference and outlives the threads through the join below.
        threads.emplace_back([&, thread] {
            std::string const name = std::to_string(thread) + ".epr";
            for (int round = 0; round < 20; ++round) {
                WritePresetToFile(ReadPresetFromFile(common)->Copy(false),
                                  GetUserPresetDir().FullPath() + u"/" + UTF8to16(name));
                // Another thread may remove a file between the listing and this call, so a proxy
                // without a preset is expected and simply not counted.
                for (ProxyPreset const& preset : Manager()->GetUserPresets(true)) listed += bool(preset.GetPreset());
                // Each thread removes only its own file, at different rounds: thread 2 after
                // rounds 2, 7, 12 and 17. The common file is never removed and is there to be
                // listed throughout.
                if (round % 5 == thread) RemovePreset(GetUserPresetDir().FullPath() + u"/" + UTF8to16(name));
            }
        });
    }
    for (auto& thread : threads) thread.join();
    // The exact number depends on timing. What matters is that the threads get through and that
    // presets were found.
    EXPECT_GT(listed, 0);
}
}  // namespace
