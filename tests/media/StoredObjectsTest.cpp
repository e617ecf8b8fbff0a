#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>

#include "platform/media/BE/Serialize.h"
#include "tests/support/TestFolders.h"

namespace {

using qelcore::utility::UTF8to16;

ImmutableString Key(char const* text) { return ImmutableString(text); }

constexpr Guid kNoteClassID{"5B0E4D57-8C07-4C3E-9B55-1C1F2B3A4D01"};

// A record with a value of each type, and a record inside.
class Note : public BE::ISerializeable {
public:
    void SerializeOut(BE::DataWriter& writer) const override {
        writer.WriteValue(Key("Text"), text);
        writer.WriteValue(Key("Ticks"), ticks);
        writer.WriteValue(Key("Level"), level);
        writer.WriteValue(Key("Ratio"), ratio);
        writer.WriteValue(Key("ID"), id);
        writer.WriteObject(Key("Inner"), inner);
    }
    void SerializeIn(unsigned storedVersion, BE::DataReader& reader) override {
        version = storedVersion;
        reader.ReadValue(Key("Text"), text);
        reader.ReadValue(Key("Ticks"), ticks);
        reader.ReadValue(Key("Level"), level);
        reader.ReadValue(Key("Ratio"), ratio);
        reader.ReadValue(Key("ID"), id);
        inner = reader.ReadObject(Key("Inner")).Query<Note>();
    }
    unsigned GetVersion() const override { return version; }
    Guid GetClassID() const override { return kNoteClassID; }
    ImmutableString GetClassName() const override { return Key("Note"); }

    unsigned version = 1;
    UTF16String text;
    std::int64_t ticks = 0;
    double level = 0;
    PixelAspectRatio ratio;
    Guid id;
    Ref<Note> inner;
};
Guid const kRegisteredNote = ZKL::RegisterClass(kNoteClassID, [] { return Ref<ZKL::ZKLUnknown>(new Note); });

TEST(StoredObjects, EveryValueSurvives) {
    std::string everyCharacter;
    for (int c = 1; c < 256; ++c) everyCharacter += static_cast<char>(c);

    Ref<Note> const note(new Note);
    note->version = 7;
    note->text = UTF8to16(everyCharacter + " \r\n\t<a href=\"&amp;\"> \u00e4\U0001F3AC ]]> ");
    note->ticks = std::numeric_limits<std::int64_t>::min();
    note->level = 0.1;
    note->ratio = {10, 11};
    note->id = kNoteClassID;
    note->inner = Ref<Note>(new Note);
    note->inner->text = u"inside";

    auto const copy = BE::ReadFromXML(BE::WriteToXML(note, Key("Note")), Key("Note")).Query<Note>();
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->version, 7u);
    EXPECT_EQ(copy->text, note->text);
    EXPECT_EQ(copy->ticks, note->ticks);
    EXPECT_EQ(copy->level, note->level);
    EXPECT_EQ(copy->ratio.denominator, 11u);
    EXPECT_EQ(copy->id, note->id);
    ASSERT_TRUE(copy->inner);
    EXPECT_EQ(copy->inner->text, u"inside");
}

TEST(StoredObjects, DamagedTextsGiveNothing) {
    UTF8String const good = BE::WriteToXML(Ref<Note>(new Note), Key("Note"));
    EXPECT_TRUE(BE::ReadFromXML(good, Key("Note")));
    EXPECT_FALSE(BE::ReadFromXML(good, Key("Other")));
    EXPECT_FALSE(BE::ReadFromXML(good.substr(0, good.size() / 2), Key("Note")));
    EXPECT_FALSE(BE::ReadFromXML("<Note/>", Key("Note")));
    EXPECT_FALSE(BE::ReadFromXML("<Note ClassID=\"00000000-0000-0000-0000-00000000ABCD\"/>", Key("Note")));
    EXPECT_FALSE(BE::ReadFromXML("", Key("Note")));
    EXPECT_EQ(BE::WriteToXML({}, Key("Note")), "");
}

// What is nested too deep to be read back must not take the place of a file that can be read.
TEST(StoredObjects, DeepDocumentsAreNeitherReadNorWritten) {
    support::TempFolder const folder;
    File const file(UTF8to16(folder / "deep.xml"));
    constexpr int kDepth = 300'000;
    std::string text;
    for (int i = 0; i < kDepth; ++i) text += "<a>";
    for (int i = 0; i < kDepth; ++i) text += "</a>";
    support::WriteFile(folder / "deep.xml", text);
    BE::XMLFile stored;
    EXPECT_LT(stored.Load(file), 0);
    EXPECT_FALSE(stored.GetReader());

    BE::XMLFile deep;
    BE::DataWriter writer = deep.GetWriter();
    for (int i = 0; i < 300; ++i) writer = writer.OpenObject(Key("Group"));
    EXPECT_LT(deep.Save(file), 0);
    EXPECT_EQ(support::ReadFile(folder / "deep.xml"), text);

    Ref<Note> outer(new Note);
    for (int i = 0; i < 300; ++i) {
        Ref<Note> const next(new Note);
        next->inner = outer;
        outer = next;
    }
    EXPECT_EQ(BE::WriteToXML(outer, Key("Note")), "");
}

TEST(StoredObjects, FileKeepsListsAndLeavesAbsentValuesAlone) {
    support::TempFolder const folder;
    File const file(UTF8to16(folder / "list.xml"));
    {
        BE::XMLFile document;
        BE::DataWriter list = document.GetWriter().OpenObject(Key("Outputs"));
        list.SetVersion(19);
        for (std::int32_t i = 0; i < 5; ++i) list.AppendElement(Key("Output")).WriteValue(Key("Number"), i - 2);
        document.GetWriter().WriteValue(Key("Name"), UTF8String("list"));
        ASSERT_EQ(document.Save(file), ZKL::kResult_OK);
    }
    BE::XMLFile document;
    ASSERT_EQ(document.Load(file), ZKL::kResult_OK);
    BE::DataReader const list = document.GetReader().OpenObject(Key("Outputs"));
    EXPECT_EQ(list.GetVersion(), 19u);
    for (unsigned i : {0u, 1u, 4u, 2u}) {
        std::int64_t number = 99;
        EXPECT_TRUE(list.GetElement(i).ReadValue(Key("Number"), number));
        EXPECT_EQ(number, std::int64_t(i) - 2);
    }
    EXPECT_FALSE(list.GetElement(5));
    UTF8String name;
    EXPECT_TRUE(document.GetReader().ReadValue(Key("Name"), name));
    EXPECT_EQ(name, "list");

    // -2 is no unsigned number, and nothing can be read from what is not there.
    std::uint32_t unsignedNumber = 7;
    EXPECT_FALSE(list.GetElement(0).ReadValue(Key("Number"), unsignedNumber));
    EXPECT_FALSE(list.OpenObject(Key("No")).GetElement(3).ReadValue(Key("Number"), unsignedNumber));
    EXPECT_EQ(unsignedNumber, 7u);
}

TEST(StoredObjects, FullDiskKeepsTheOldFile) {
    support::TempFolder const folder;
    File const file(UTF8to16(folder / "queue.xml"));
    support::WriteFile(folder / "queue.xml", "<old/>");
    BE::XMLFile document;
    document.GetWriter().WriteValue(Key("Text"), UTF8String(3000, 'x'));

    std::signal(SIGXFSZ, SIG_IGN);
    rlimit const small{1000, RLIM_INFINITY};
    ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &small), 0);
    EXPECT_LT(document.Save(file), 0);
    EXPECT_LT(document.Save(File(UTF8to16(folder / "no folder/queue.xml"))), 0);
    EXPECT_EQ(support::ReadFile(folder / "queue.xml"), "<old/>");
}

TEST(SerializeableValue, KeepsItsType) {
    BE::SerializeableValue<bool> value(true);
    EXPECT_THROW(value.Assign(BE::SerializeableValue<std::uint32_t>(0)), BE::exSerializeableTypeMismatch);
    EXPECT_TRUE(value.value);
    value.Assign("no truth value");
    EXPECT_TRUE(value.value);
    value.Assign(BE::SerializeableValue<bool>(false));
    EXPECT_FALSE(value.value);

    BE::SerializeableValue<UTF16String> text;
    text.Assign(BE::SerializeableValue<UTF8String>("caf\u00e9"));
    EXPECT_EQ(text.value, u"caf\u00e9");
    EXPECT_EQ(BE::SerializeableValue<std::uint32_t>(0xFFFFFFFF).Clone()->ToUTF8String(), "4294967295");
}

}  // namespace
