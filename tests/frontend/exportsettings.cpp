// The export settings of outputs in the queue: what the user changes there is what he gets.
#include <gmock/gmock.h>

#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

using namespace RWT::Frontend;
using namespace qelui::controls;
using namespace RWTBatch;
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;
using qelui::testhelp::Answers;
using qelui::testhelp::User;

class ExportSettings : public QueueRows {
protected:
    // Six seconds, 150 frames, with a time code.
    static std::string Film() {
        return support::MakeClip("marked.mp4", {"-f", "lavfi", "-i", "testsrc2=d=6:s=320x180:r=25", "-f", "lavfi", "-i",
                                                "sine=d=6", "-timecode", "01:00:00:00", "-metadata", "title=Holidays"});
    }

    // Opens the dialog by a click on the row's preset, does this in it, and presses the button.
    void Edit(Output const& output, std::function<void(UI_Dialog&)> act, char const* button = "UI_TextButton_OK") {
        Answers answers;
        bool wasOpen = false;
        answers.Dialog([&](UI_Dialog& dialog) {
            wasOpen = true;
            EXPECT_EQ(output->GetStatus(), kStatus_Skipped);  // the encoder does not take it meanwhile
            act(dialog);
            User::Click(*dialog.GetTypedControlForID<UI_TextButton>(button));
        });
        Row const row = RowOf(output);
        Click(row, UTF16to8(row->GetFormatName()));
        EXPECT_TRUE(wasOpen);
        EXPECT_EQ(output->GetStatus(), kStatus_Ready);
    }
    static void Pick(UI_Dialog& dialog, char const* id, std::u16string const& text) {
        auto* const popup = dialog.GetTypedControlForID<UI_Popup>(id);
        int const item = popup->FindStringExact(text);
        ASSERT_GE(item, 0) << id << " does not offer " << UTF16to8(text);
        User::Pick(*popup, item);
    }
    static void Type(UI_Dialog& dialog, char const* id, std::u16string const& text) {
        auto* const field = dialog.GetNodeForID(id).get();
        User::Type(*field, text);
        User::Press(0x01000001);  // Tab
    }
    static std::string Summary(UI_Dialog& dialog) {
        return UTF16to8(dialog.GetTypedControlForID<UI_StaticText>("UI_StaticText_Summary")->GetValue());
    }
    static std::string Probe(Output const& output, std::string const& entries) {
        return support::RunProgram({"ffprobe", "-v", "error", "-count_packets", "-show_entries", entries, "-of",
                                    "csv=p=0:nk=1", UTF16to8(output->GetOutputPath())});
    }
};

TEST_F(ExportSettings, AreWhatTheFilmShows) {
    Output const output = Add(Film(), {u"High Quality"})->GetItemAt(0);
    auto const last = RWT::foundation::CPreferences::GetOr(RWT::foundation::sRWTApp_PresetPref, UTF16String());
    auto const before = output->GetPreset();
    Edit(output, [](UI_Dialog& dialog) {
        EXPECT_EQ(Summary(dialog), "H.264 High, 320x180, 25 fps, Quality 18  \u00b7  AAC, 256 kbps, 48 kHz, Mono");
        Pick(dialog, "video.size", u"Other");
        Type(dialog, "video.width", u"160");
        Type(dialog, "video.height", u"120");
        Pick(dialog, "video.rate", u"50 fps");
        Type(dialog, "video.bitrate", u"0,4");
        EXPECT_THAT(Summary(dialog), testing::HasSubstr("160x120, 50 fps, 400 kbps"));
        EXPECT_THAT(Summary(dialog), testing::HasSubstr("about 0.5 MB"));
        Type(dialog, "UI_TextEdit_In", u"00:00:02:00");
        Type(dialog, "UI_TextEdit_Out", u"00:00:04:00");
        User::Click(*dialog.GetTypedControlForID<UI_Checkbox>("UI_Checkbox_Audio"));
    });
    EXPECT_THAT(Text(RowOf(output)), testing::HasSubstr("Custom"));
    // It was meant for this film only.
    EXPECT_EQ(RWT::foundation::CPreferences::GetOr(RWT::foundation::sRWTApp_PresetPref, UTF16String()), last);

    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    EXPECT_THAT(Probe(output, "stream=codec_type,width,height,r_frame_rate,nb_read_packets"),
                testing::StartsWith("video,160,120,50/1,100\n"));
    EXPECT_THAT(Probe(output, "format_tags=timecode:stream_tags=timecode"), testing::HasSubstr("01:00:02:00"));
    output->ResetStatus();
    PressPanel("QueuePanel");
    ASSERT_TRUE(RunCommand("Edit.Undo"));
    EXPECT_EQ(output->GetPreset()->GetUniqueID(), before->GetUniqueID());
    ASSERT_TRUE(RunCommand("Edit.Redo"));
    EXPECT_THAT(Text(RowOf(output)), testing::HasSubstr("Custom"));
}

TEST_F(ExportSettings, KeepWhatTheUserChoseWithAnotherFormat) {
    Output const output = Add(Film(), {u"High Quality"})->GetItemAt(0);
    Edit(output, [](UI_Dialog& dialog) {
        Pick(dialog, "video.size", u"640x360");
        Pick(dialog, "audio.channels", u"Stereo");
        Pick(dialog, "UI_Popup_Format", u"WebM");
        EXPECT_THAT(Summary(dialog), testing::StartsWith("VP9, 640x360"));
        EXPECT_THAT(Summary(dialog), testing::EndsWith("Stereo"));
        Pick(dialog, "UI_Popup_Format", u"H.264");
        EXPECT_THAT(Summary(dialog), testing::StartsWith("H.264 High, 640x360"));
    });
    EXPECT_EQ(UTF16to8(output->GetOutputPath()).substr(output->GetOutputPath().size() - 4), ".mp4");
}

TEST_F(ExportSettings, LeaveNothingBehindWhenTheUserChangesNothing) {
    Output const output = Add(Film(), {u"High Quality"})->GetItemAt(0);
    auto const preset = output->GetPreset();
    UTF16String const path = output->GetOutputPath();
    auto const changeAndBack = [](UI_Dialog& dialog) {
        Pick(dialog, "video.size", u"640x360");
        Pick(dialog, "video.size", u"As Source (320x180)");
    };
    Edit(output, changeAndBack);
    EXPECT_EQ(output->GetPreset(), preset);
    Edit(
        output,
        [](UI_Dialog& dialog) {
            Pick(dialog, "UI_Popup_Format", u"WebM");
            Type(dialog, "UI_TextEdit_Out", u"00:00:01:00");
        },
        "UI_TextButton_Cancel");
    EXPECT_EQ(output->GetPreset(), preset);
    EXPECT_EQ(output->GetItemInfo().rangeKind, kRange_Entire);
    EXPECT_EQ(output->GetOutputPath(), path);
    EXPECT_FALSE(AskCommand("Edit.Undo").enabled);
}
