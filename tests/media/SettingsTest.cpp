#include <gtest/gtest.h>
#include <sys/wait.h>

#include "platform/core/TestHelp.h"
#include "platform/media/BE/Backend.h"
#include "platform/media/ML/AcceleratedRenderer.h"
#include "platform/media/ML/Exporter.h"
#include "platform/media/ML/MediaManager.h"
#include "platform/media/TestHelp.h"
#include "tests/support/TestFolders.h"

namespace {

using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

ImmutableString Key(char const* text) { return ImmutableString(text); }

File StoreFile() { return File(qelcore::filesupport::commondirs::LogDir().FullPath() + u"/Backend.xml"); }

// Another run of the program.
template <class Run> void RunAgain(Run const& run) {
    pid_t const child = fork();
    if (child == 0) {
        run();
        std::exit(testing::Test::HasFailure());
    }
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
}

TEST(Backend, KeepsItsPropertiesOverRuns) {
    RunAgain([] {
        BE::GetBackend()->SetValue(Key("Name"), UTF16String(u"caf\u00e9\n"), 1);
        BE::GetBackend()->SetValue(Key("Now"), std::int32_t{5}, 1, true);
        BE::GetBackend()->SetValue(Key("Passing"), true, 0);
        EXPECT_TRUE(StoreFile().Exists());
        // The end of the program writes what is still due.
        MF::GetMemoryBalancer()->SetReservedForOthers(1000);
    });
    RunAgain([] {
        UTF16String name;
        EXPECT_TRUE(BE::GetBackend()->GetValue(Key("Name"), name));
        EXPECT_EQ(name, u"caf\u00e9\n");
        std::int32_t number = 0;
        EXPECT_TRUE(BE::GetBackend()->GetValue(Key("Now"), number));
        EXPECT_EQ(number, 5);
        bool isTrue = false;
        EXPECT_FALSE(BE::GetBackend()->GetValue(Key("Now"), isTrue));
        EXPECT_FALSE(BE::GetBackend()->GetValue(Key("Passing"), isTrue));
        EXPECT_EQ(MF::GetMemoryBalancer()->GetReservedForOthers(), 1000u);
    });
}

TEST(Backend, DamagedFileIsSetAside) {
    StoreFile().Parent().Create();
    std::string const path = UTF16to8(StoreFile().FullPath());
    support::WriteFile(path, "<Document><Prop");
    BE::GetBackend()->SetValue(Key("Name"), true, 1, true);
    EXPECT_EQ(support::ReadFile(path + ".unreadable"), "<Document><Prop");
}

TEST(Properties, ReadOnlyOnesAreNotWritten) {
    class Store : public BE::IProperties {
    public:
        int writes = 0;
        bool IsReadOnly(ImmutableString key) const override { return key == Key("Fixed"); }
        ImmutableString GetStationID() const override { return Key("store"); }
        void SetSerializeable(ImmutableString, BE::SerializeableValueBase const&, unsigned char) override { ++writes; }
        std::shared_ptr<BE::SerializeableValueBase const> GetSerializeable(ImmutableString) const override {
            return {};
        }
        void Commit(bool) override { ++writes; }
    };
    struct Listener : ZKL::Listener {
        int warnings = 0;
        void ListenToMessage(ZKL::Message const& message) override {
            warnings += message.As<BE::OverrideReadOnlyPropertyWarningMessage>() != nullptr;
        }
    } listener;
    ZKL::StationUtils::AddListener(Key("store"), &listener);
    Ref<Store> const store(new Store);
    store->SetValue(Key("Fixed"), Guid(), 1, false);
    EXPECT_EQ(store->writes, 0);
    EXPECT_EQ(listener.warnings, 1);
    store->SetValue(Key("Free"), Guid(), 1, false);
    EXPECT_EQ(store->writes, 2);
}

class FakeRenderer : public ML::IAcceleratedRendererModule {
public:
    FakeRenderer(Guid const& id, char16_t const* name) : mID(id), mName(name) {}
    Guid GetID() const override { return mID; }
    UTF16String GetDisplayName() const override { return mName; }
    UTF8String GetDecoderOption() const override { return {}; }

private:
    Guid mID;
    UTF16String mName;
};

TEST(AcceleratedRenderer, NamesAndChoice) {
    constexpr Guid kFast{"00000000-0000-0000-0000-0000000000FA"};
    auto const make = [&](char16_t const* name) {
        return Ref<ML::IAcceleratedRendererModule>(new FakeRenderer(kFast, name));
    };
    ML::testhelp::SetAcceleratedRendererModules({{}, make(u"First"), make(u"Second")});
    EXPECT_EQ(ML::IAcceleratedRendererModule::GetModules().size(), 3u);
    EXPECT_EQ(ML::AcceleratedRendererDisplayName(kFast), u"First");
    EXPECT_EQ(ML::AcceleratedRendererDisplayName(Guid::CreateUnique()), u"");
    EXPECT_EQ(ML::AcceleratedRendererDisplayName({}), u"Velomere Playback Engine Software Only");

    EXPECT_EQ(ML::GetCurrentAcceleratedSequenceRendererID(), Guid());
    BE::GetBackend()->SetValue(BE::kPrefsAcceleratedRendererOverridenIdentifier, kFast, 1);
    EXPECT_EQ(ML::GetCurrentAcceleratedSequenceRendererID(), kFast);
    ML::SetCurrentAcceleratedSequenceRendererID({});
    EXPECT_EQ(ML::GetCurrentAcceleratedSequenceRendererID(), Guid());
}

TEST(MatchSource, FollowsWhatTheFormatLeavesOpen) {
    Ref<MF::IExporterParamContainer> const params(new MF::IExporterParamContainer);
    EXPECT_EQ(ML::MatchSource::GetMatchSourceFlags(params), 0);
    params->Set("video.codec", "libx264");
    EXPECT_EQ(ML::MatchSource::GetMatchSourceFlags(params), 5);
    auto const copy = params->Copy();
    copy->Set("video.width", "1280");
    EXPECT_EQ(ML::MatchSource::GetMatchSourceFlags(copy), 4);
    copy->Set("video.rate", "25");
    EXPECT_EQ(ML::MatchSource::GetMatchSourceFlags(copy), 0);
    EXPECT_EQ(ML::MatchSource::GetMatchSourceFlags(params), 5);
    copy->Set("video.rate", "");
    EXPECT_EQ(copy->GetIDs(), (std::vector<UTF8String>{"video.codec", "video.width"}));
}

TEST(MemoryBalancer, LeavesSomethingForOthers) {
    auto const balancer = MF::GetMemoryBalancer();
    EXPECT_GT(balancer->GetInstalled(), 0u);
    EXPECT_EQ(balancer->GetReservedForOthers(), balancer->GetInstalled() / 4);
    balancer->SetReservedForOthers(0);
    EXPECT_GT(balancer->GetFree(), 0u);
    balancer->SetReservedForOthers(balancer->GetInstalled());
    EXPECT_EQ(balancer->GetFree(), 0u);
}

}  // namespace
