// The queue as a list: places, names, news, and its file.
#include <gmock/gmock.h>

#include <filesystem>
#include <thread>

#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/Preferences.h"
#include "tests/encoding/BatchHelp.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace {
using namespace batch;
using RWT::foundation::CPreferences;
using testing::AllOf, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

IBatchRef Queue() { return GetBatchInstance(); }

// "a(a1 a2) b(b1)": the titles of all outputs, by source.
std::string Order() {
    std::string text;
    for (unsigned place = 0; place < Queue()->GetItemGroupCount(); ++place) {
        auto const group = Queue()->GetItemGroupAt(place);
        EXPECT_EQ(group->GetIndex(), place);
        text += text.empty() ? "(" : " (";
        for (unsigned index = 0; index < group->GetItemCount(); ++index) {
            EXPECT_EQ(group->GetItemAt(index)->GetIndex(), index);
            text += (index ? " " : "") + ToUTF8(File(group->GetItemAt(index)->GetOutputPath()).GetTitle());
        }
        text += ")";
    }
    return text;
}

std::string ToXML(IBatchItemGroupRef group) { return BE::WriteToXML(group, ImmutableString("Snapshot")); }
IBatchItemGroupRef FromXML(std::string const& xml) {
    return BE::ReadFromXML(xml, ImmutableString("Snapshot")).Query<IBatchItemGroup>();
}

struct QueueNews : News {
    QueueNews()
        : News(Queue()->GetStationID(), [](ZKL::Message const& message) -> std::string {
              if (auto* news = message.As<InsertBatchItemGrMessage>())
                  return "inserted " + std::to_string(news->index) +
                         (Queue()->GetItemGroup(news->group) ? "" : ", not there");
              if (auto* news = message.As<RemovingBatchItemGrMessage>())
                  return "removing " + std::to_string(news->index) +
                         (Queue()->GetItemGroup(news->group) ? "" : ", not there");
              if (auto* news = message.As<MovedBatchItemGrsMessage>())
                  return "moved up to " + std::to_string(Queue()->GetItemGroup(news->last)->GetIndex());
              if (auto* news = message.As<RemoveBatchItemGrMessage>())
                  return Queue()->GetItemGroup(news->group->GetGuid()) ? "removed, still there" : "removed";
              return "";
          }) {}
};
std::string OutputNews(ZKL::Message const& message) {
    auto const name = [](Guid const& group, unsigned place) {
        auto const item = Queue()->GetItemGroup(group)->GetItemAt(place);
        return ToUTF8(File(item->GetOutputPath()).GetTitle());
    };
    if (auto* news = message.As<InsertBatchItemMessage>()) return "+" + name(news->group, news->itemIndex);
    if (auto* news = message.As<RemoveBatchItemMessage>()) return "-" + name(news->group, news->itemIndex);
    if (auto* news = message.As<MovedBatchItemsMessage>())
        return ">" + ToUTF8(File(Queue()->GetItemGroup(news->group)->GetItem(news->last)->GetOutputPath()).GetTitle());
    return "";
}

TEST(Queue, UndoPutsEverythingBackInItsPlace) {
    support::TempFolder const folder;
    auto const outputs = [&](std::string const& letter) {
        return std::vector<Wanted>{
            {folder / letter + "0.mp4"}, {folder / letter + "1.mp4"}, {folder / letter + "2.mp4"}};
    };
    AddFile(support::PlainClip(), outputs("a"));
    auto const group = AddFile(support::PlainClip(), outputs("b"));
    AddFile(support::PlainClip(), outputs("c"));
    std::string const before = Order();
    Guid const id = group->GetGuid();
    QueueNews queueNews;
    News outputNews(group->GetStationID(), OutputNews);

    // As the remove command does it: the last one first, a snapshot of each.
    std::vector<std::string> snapshots;
    for (unsigned index = 3; index-- > 0;) {
        auto const item = group->GetItemAt(index);
        snapshots.insert(snapshots.begin(), ToXML(BatchFactory::CreateSnapshot(item)));
        EXPECT_EQ(Queue()->RemoveItem(id, item->GetGuid()), 0);
        EXPECT_EQ(item->GetItemGroup(), group);
    }
    EXPECT_EQ(Order(), "(a0 a1 a2) (c0 c1 c2)");
    EXPECT_THAT(queueNews.heard, ElementsAre("removing 1", "removed"));
    EXPECT_THAT(outputNews.heard, ElementsAre("-b2", "-b1"));
    EXPECT_NE(Queue()->RemoveItem(id, id), 0);

    queueNews.heard.clear();
    for (std::string const& snapshot : snapshots) {
        auto const proxy = FromXML(snapshot);
        ASSERT_TRUE(proxy);
        auto const item = proxy->GetItemAt(0);
        if (auto const live = Queue()->GetItemGroup(proxy->GetGuid()))
            live->InsertItem(item->GetIndex(), item);
        else
            Queue()->AddItemGroup(proxy);
        EXPECT_EQ(item->GetItemGroup()->GetGuid(), id);
    }
    EXPECT_EQ(Order(), before);
    EXPECT_THAT(queueNews.heard, ElementsAre("inserted 1"));
    EXPECT_NE(Queue()->AddItemGroup(FromXML(snapshots[0])), 0) << "twice the same source";
}

TEST(Queue, MovesKeepWhatEncodes) {
    support::TempFolder const folder;
    testhelp::SetRealTime(true);
    std::vector<IBatchItemGroupRef> groups;
    for (std::string const letter : {"a", "b", "c", "d"})
        groups.push_back(AddFile(TwoSeconds(), {{folder / letter + "0.mp4"}, {folder / letter + "1.mp4"}}));
    auto const& [a, b, c, d] = std::tie(groups[0], groups[1], groups[2], groups[3]);
    for (auto const& group : {b, c, d})
        for (unsigned index : {0, 1}) group->GetItemAt(index)->SetStatus(kStatus_Skipped);
    auto const first = a->GetItemAt(0), second = a->GetItemAt(1);
    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress());
    QueueNews queueNews;
    News outputNews(a->GetStationID(), OutputNews);

    Guid const gone = Guid::CreateUnique();
    Queue()->MoveItemGroups({{a->GetGuid(), 2}, {gone, 0}, {c->GetGuid(), 9}});
    EXPECT_EQ(Order(), "(b0 b1) (d0 d1) (a0 a1) (c0 c1)");
    EXPECT_THAT(queueNews.heard, ElementsAre("moved up to 3"));
    Queue()->MoveItemGroups({{a->GetGuid(), 0}, {c->GetGuid(), 2}});
    EXPECT_EQ(Order(), "(a0 a1) (b0 b1) (c0 c1) (d0 d1)");

    outputNews.heard.clear();
    a->MoveItems({{first->GetGuid(), 1}});
    EXPECT_THAT(outputNews.heard, ElementsAre(">a0"));
    EXPECT_EQ(Order(), "(a1 a0) (b0 b1) (c0 c1) (d0 d1)");
    EXPECT_EQ(first->GetStatus(), kStatus_Encoding);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(first), "Done");
    EXPECT_EQ(Ending(second), "Done");
}

TEST(Queue, AGroupIsAnnouncedWithItsFirstOutput) {
    QueueNews const news;
    auto const group = AddFile(support::PlainClip(), {});
    EXPECT_THAT(news.heard, IsEmpty());
    AddOutputs(group, {{}, {}});
    EXPECT_THAT(news.heard, ElementsAre("inserted 0"));
}

TEST(Queue, AnOutputOutlivesItsGroupAndStillKnowsIt) {
    auto item = AddFile(support::PlainClip(), {{}})->GetItemAt(0);
    Guid const id = Queue()->GetItemGroupAt(0)->GetGuid();
    Queue()->RemoveItemGroupAt(0);
    EXPECT_EQ(item->GetItemGroup()->GetGuid(), id);
    EXPECT_EQ(ToUTF8(item->GetItemGroup()->GetSourcePath()), support::PlainClip());
}

TEST(Queue, OutputsAreNamedApart) {
    support::TempFolder const folder;
    std::filesystem::copy(support::PlainClip(), folder / "take: 1.mp4");
    auto const name = [](IBatchItemRef item) { return ToUTF8(File(item->GetOutputPath()).Name()); };
    auto const group = AddFile(folder / "take: 1.mp4", {{}, {}, {{}, SmallPreset("webm")}});
    auto const first = group->GetItemAt(0), second = group->GetItemAt(1), third = group->GetItemAt(2);
    EXPECT_EQ(ToUTF8(File(first->GetOutputPath()).Parent().FullPath()), folder.Path());
    EXPECT_EQ(name(first), "take- 1.mp4");
    EXPECT_EQ(name(second), "take- 1_1.mp4");
    EXPECT_EQ(name(third), "take- 1.webm");

    // A new format takes the ending along; a name that is free again is given again.
    EXPECT_EQ(second->SetExporter(third->GetExporter()), 0);
    EXPECT_EQ(name(second), "take- 1_1.webm");
    EXPECT_EQ(third->SetExporter(first->GetExporter()), 0);
    EXPECT_EQ(name(third), "take- 1_1.mp4");
    EXPECT_EQ(third->SetExporter(second->GetExporter()), 0);
    EXPECT_EQ(name(third), "take- 1.webm");
    first->SetOutputPath(ToUTF16(folder / "other.mp4"), true);
    AddOutputs(group, {{}});
    EXPECT_EQ(name(group->GetItemAt(3)), "take- 1.mp4");
    first->SetOutputPath(group->GetItemAt(3)->GetOutputPath(), true);
    EXPECT_EQ(name(first), "take- 1_1.mp4");

    // The preset's name is appended, and changes with the preset.
    CPreferences::GetInstance()->Set(RWT::foundation::sAppendPresetNameToFilename, true);
    auto const one = SmallPreset(), two = SmallPreset();
    one->SetName(u"One");
    two->SetName(u"Two");
    AddOutputs(group, {{{}, one}});
    auto const named = group->GetItemAt(4);
    EXPECT_EQ(name(named), "take- 1_One.mp4");
    EXPECT_EQ(named->SetPreset(two), 0);
    EXPECT_EQ(name(named), "take- 1_Two.mp4");
    EXPECT_EQ(named->SetPreset(SmallPreset("webm")), EncoderHost::kExport_PresetMismatch);
    EXPECT_EQ(named->GetPreset()->GetUniqueID(), two->GetUniqueID());
}

// "GX010001.MP4" and "GX010001.mp4" are one file on a card, in Windows and on a Mac.
TEST(Queue, OutputsLeaveACameraItsNames) {
    support::TempFolder const folder;
    std::filesystem::copy(support::PlainClip(), folder / "GX01\u00D6.MP4");
    RWT::IngestGlue::StitchClip clip;
    clip.AddFile(ToUTF16(folder / "GX01\u00D6.MP4"), {}, {}, true, true);
    for (auto const& source : {CreateMediaSource(clip.GetFirstFilePath(), {}, {}, {}), CreateMediaSource(clip)}) {
        auto const item = Add(source, {{}})->GetItemAt(0);
        EXPECT_EQ(ToUTF8(item->GetOutputPath()), folder / "GX01\u00D6_1.mp4");
        for (auto const& [format, name] :
             {std::pair("hevc", "GX01\u00D6_1.mp4"), {"webm", "GX01\u00D6.webm"}, {"h264", "GX01\u00D6_1.mp4"}}) {
            EXPECT_EQ(item->SetExporter(EncoderHost::FindExporter(*SmallPreset(format))), 0);
            EXPECT_EQ(ToUTF8(item->GetOutputPath()), folder / name);
        }
        Queue()->RemoveItemGroupAt(0);
    }
}

TEST(Queue, TheEncoderKeepsItsStatuses) {
    support::TempFolder const folder;
    testhelp::SetRealTime(true);
    auto const item = AddFile(TwoSeconds(), {{folder / "a.mp4"}})->GetItemAt(0);
    item->SetStatus(kStatus_Encoding);
    EXPECT_EQ(item->GetStatus(), kStatus_Ready);
    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress());
    item->SetStatus(kStatus_Skipped);
    EXPECT_EQ(item->GetStatus(), kStatus_Encoding);
    EXPECT_NE(item->SetPreset(SmallPreset()), 0);
    UTF16String const path = item->GetOutputPath();
    item->SetOutputPath(u"/elsewhere.mp4", false);
    EXPECT_EQ(item->GetOutputPath(), path);
}

TEST(Queue, SourcesJoinFromManyThreads) {
    constexpr unsigned kThreads = 4, kSources = 25;
    std::string const clip = support::PlainClip();
    QueueNews const news;
    std::vector<std::thread> threads;
    std::atomic<unsigned> running = kThreads;
    for (unsigned thread = 0; thread < kThreads; ++thread)
        threads.emplace_back([&] {
            for (unsigned source = 0; source < kSources; ++source) {
                auto const group = AddFile(clip, {{}});
                group->GetItemAt(0)->SetStatus(kStatus_Skipped);
                ToXML(group);
            }
            --running;
        });
    // Meanwhile the main thread reads what rows show, and removes.
    unsigned removed = 0;
    qelcore::testhelp::RunMainThreadUntil(
        [&] {
            auto const group = Queue()->GetItemGroupAt(0);
            if (group && group->GetItemAt(0)->GetStatus() == kStatus_Skipped) {
                group->GetMediaDescriptions();
                group->GetItemAt(0)->GetOutputPath();
                removed += Queue()->RemoveItemGroup(group->GetGuid()) == 0;
            }
            return running == 0;
        },
        60000);
    for (auto& thread : threads) thread.join();
    qelcore::testhelp::RunMainThreadUntil([] { return false; }, 50);
    EXPECT_EQ(Queue()->GetItemGroupCount() + removed, kThreads * kSources);
    Order();
}

// The queue's file

class QueueFile : public testing::Test {
protected:
    ~QueueFile() override { qelcore::debug::SetErrorReport({}); }
    std::string Path() const { return mFolder / "queue.xml"; }
    Result Save() { return Queue()->Save(ToUTF16(Path())); }
    // As the next start of the program does.
    Result Restart() {
        while (Queue()->GetItemGroupCount()) Queue()->RemoveItemGroupAt(0);
        return Queue()->Load(ToUTF16(Path()));
    }
    support::TempFolder const mFolder, mResults;
};

TEST_F(QueueFile, KeepsWhatWasAskedFor) {
    auto const group =
        AddFile(TwoSeconds(), {{mResults / "one.mp4"}, {mResults / "two\n'3'.mp4"}, {mResults / "t.mp4"}});
    auto const done = group->GetItemAt(0), waiting = group->GetItemAt(1), skipped = group->GetItemAt(2);
    BatchItemInfo info;
    info.rangeKind = kRange_Custom;
    info.ranges[kRange_Custom] = {TickTime::FromSeconds(0.4), TickTime::FromSeconds(1)};
    waiting->SetItemInfo(info);
    MF::BinaryData params;
    EncoderHost::SetCuePoints({{TickTime::FromSeconds(0.2), u"Here"}}, params, FrameRate::FromFraction(25, 1));
    waiting->SetExporterParams(params);
    waiting->GetPreset()->SetName(u"Renamed");
    skipped->SetStatus(kStatus_Skipped);
    done->SetStatus(kStatus_Done);
    group->SetOpenState(false);
    ASSERT_EQ(Save(), 0);

    // Without its source it is loaded all the same.
    ASSERT_EQ(Restart(), 0);
    ASSERT_EQ(Queue()->GetItemGroupCount(), 1u);
    auto const loaded = Queue()->GetItemGroup(group->GetGuid());
    ASSERT_TRUE(loaded);
    EXPECT_FALSE(loaded->GetOpenState());
    EXPECT_EQ(loaded->GetMediaDescriptions().video, group->GetMediaDescriptions().video);
    EXPECT_FALSE(loaded->GetItem(done->GetGuid())) << "finished outputs go";
    EXPECT_EQ(Ending(loaded->GetItem(skipped->GetGuid())), "Skipped");
    auto const item = loaded->GetItem(waiting->GetGuid());
    ASSERT_TRUE(item);
    EXPECT_EQ(item->GetPreset()->GetName(), u"Renamed");

    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(item), "Done");
    auto const probe = hosttest::ProbeFile(mResults / "two\n'3'.mp4");
    EXPECT_EQ(probe.video.at("nb_read_packets"), "15");
    ASSERT_FALSE(probe.chapters.empty());
    EXPECT_EQ(probe.chapters.back().at("tag:title"), "Here");
}

// Else the program would not save them before it ends.
TEST_F(QueueFile, EverythingItHoldsCountsAsAChange) {
    auto const group = AddFile(support::PlainClip(), {{mResults / "a.mp4"}, {mResults / "b.mp4"}});
    auto const output = group->GetItemAt(0);
    std::function<void()> const changes[] = {
        [&] { output->SetItemInfo({.rangeKind = kRange_Custom}); },
        [&] { output->SetExporterParams(MF::BinaryData("marks", 5)); },
        [&] { output->SetOutputMetadata(MF::BinaryData("metadata", 8)); },
        [&] { output->SetMetadataSettings({.options = 0}); },
        [&] { output->SetReplaceExisting(true); },
        [&] { output->SetBaseOutputFilePath(u"/base.mp4"); },
        [&] { output->SetStatus(kStatus_Skipped); },
        [&] { group->SetSourceSettings(MF::BinaryData("settings", 8)); },
        [&] { group->SetOpenState(false); },
        [&] { group->SetShowStitchSources(true); },
        [&] { group->RemoveItemAt(1); },
    };
    for (auto const& change : changes) {
        ASSERT_EQ(Save(), 0);
        std::string const before = support::ReadFile(Path());
        auto const count = Queue()->GetChangeCount();
        change();
        EXPECT_NE(Queue()->GetChangeCount(), count) << "change " << &change - changes;
        ASSERT_EQ(Save(), 0);
        EXPECT_NE(support::ReadFile(Path()), before) << "change " << &change - changes;
    }
}

// A film is done when its copy is there too. The program may have ended while that was on its way.
TEST_F(QueueFile, KeepsWhatWasNotDelivered) {
    std::string const folder = mResults / "delivered";
    support::WriteFile(folder, "in the way");
    auto const preset = SmallPreset();
    preset->SetDeliveryFolder(ToUTF16(folder));
    auto const output = AddFile(support::PlainClip(), {{mResults / "film.mp4", preset}})->GetItemAt(0);
    auto const encode = [](IBatchItemRef const& item, RWT::PostProcess::ProcessState end) {
        return testhelp::RunQueue() && qelcore::testhelp::RunMainThreadUntil(
                                           [&] { return item->GetPostProcessItemAt(0)->GetProcessState() == end; });
    };
    ASSERT_TRUE(encode(output, RWT::PostProcess::kFailed));
    ASSERT_EQ(Save(), 0);
    ASSERT_EQ(Restart(), 0);
    ASSERT_EQ(Queue()->GetItemGroupCount(), 1u);
    auto const loaded = Queue()->GetItemGroupAt(0)->GetItemAt(0);
    EXPECT_EQ(Ending(loaded), "Done");
    EXPECT_EQ(loaded->GetPostProcessItemAt(0)->GetProcessState(), RWT::PostProcess::kFailed);

    std::filesystem::remove(folder);
    loaded->ResetStatus();
    ASSERT_TRUE(encode(loaded, RWT::PostProcess::kDone));
    ASSERT_EQ(Save(), 0);
    ASSERT_EQ(Restart(), 0);
    EXPECT_EQ(Queue()->GetItemGroupCount(), 0u);
}

TEST_F(QueueFile, SavesNothingUnderNoName) {
    EXPECT_NE(Queue()->Save({}), 0);
    EXPECT_EQ(Queue()->Load({}), 0);
    EXPECT_EQ(Queue()->Load(ToUTF16(mFolder / "missing.xml")), 0);
    EXPECT_NE(Queue()->Save(ToUTF16("/proc/none/queue.xml")), 0);
}

// What cannot be read is put aside, and the next save does not touch it.
TEST_F(QueueFile, PutsADamagedFileAside) {
    std::string deep = "<Document ObjectVersion=\"1\">";
    for (int level = 0; level < 100000; ++level) deep += "<Group>";
    AddFile(support::PlainClip(), {{mResults / "a.mp4"}});
    ASSERT_EQ(Save(), 0);
    std::string const good = support::ReadFile(Path());
    std::string newer = good;
    newer.replace(newer.find("ObjectVersion=\"1\""), 17, "ObjectVersion=\"99\"");
    for (std::string const& bad :
         {std::string("no queue"), good.substr(0, good.size() / 2), newer, deep, std::string()}) {
        support::WriteFile(Path(), bad);
        std::vector<std::string> reports;
        qelcore::debug::SetErrorReport([&](UTF8String const& line) { reports.push_back(line); });
        EXPECT_NE(Restart(), 0) << bad.substr(0, 60);
        EXPECT_THAT(reports, ElementsAre(HasSubstr("queue.xml")));
        ASSERT_EQ(Save(), 0);
        EXPECT_EQ(support::ReadFile(mFolder / "queue.xml.unreadable"), bad);
        std::filesystem::remove(mFolder / "queue.xml.unreadable");
    }
}

TEST_F(QueueFile, LoadsTheRestOfADamagedFile) {
    AddFile(support::PlainClip(), {{mResults / "a.mp4"}, {mResults / "b.mp4"}});
    AddFile(support::PlainClip(), {{mResults / "c.mp4"}});
    ASSERT_EQ(Save(), 0);
    std::string text = support::ReadFile(Path());
    auto const damage = [&](std::string const& part, std::string const& after) {
        std::size_t const place = text.find(part, text.find(after));
        ASSERT_NE(place, text.npos);
        text[place] = 'x';
    };
    damage("Preset=", "/b.mp4");
    damage("File=", "<Group ID=\"" + ToUTF8(Queue()->GetItemGroupAt(1)->GetGuid().AsString()));
    text.insert(text.find("Preset=", text.find("/a.mp4")), "Status=\"77\" ");
    text.replace(text.find("/>", text.find("/a.mp4")), 2, "><Details Params=\"\"/></Output>");
    support::WriteFile(Path(), text);
    qelcore::debug::SetErrorReport([](UTF8String const&) {});
    EXPECT_EQ(Restart(), 0);
    EXPECT_EQ(Order(), "(a)");
    EXPECT_EQ(Queue()->GetItemGroupAt(0)->GetItemAt(0)->GetStatus(), kStatus_Ready);
    EXPECT_EQ(support::ReadFile(mFolder / "queue.xml.unreadable"), text);
}
}  // namespace
