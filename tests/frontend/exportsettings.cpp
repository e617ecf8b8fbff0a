// The export settings of outputs in the queue: what the user changes there is what he gets.
#include <gmock/gmock.h>

#include "frontend/src/Core/FrontendMain.h"
#include "platform/encoding/EncoderHost/IngestUIUtils.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Creators.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/services/HS/PlayerView.h"
#include "platform/services/RWTUI/SettingsDialog.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

using namespace RWT::Frontend;
using namespace qelui::controls;
using namespace RWTBatch;

// Drives the queue through its windows: a test adds a generated film, opens the settings dialog by
// a click on the output's row, works the controls as a user would, and compares the row, the
// preset, the undo steps or the encoded file with what was chosen. Edit opens and closes the
// dialog, Pick and Type work its fields, and Summary reads its own account of the settings. Probe
// reads the finished file with ffprobe, so the queue must have run before it. The last two tests
// put Accepts in the dialog's place.
class ExportSettings : public QueueRows {
protected:
    // Six seconds, 150 frames, with a time code.
    static std::string Film() {
        // The sine source gives a single audio channel, on which the Mono in the summary and the
        // missing 320 kbps rest. The title and the time code are read back by several tests.
        return support::MakeClip("marked.mp4", {"-f", "lavfi", "-i", "testsrc2=d=6:s=320x180:r=25", "-f", "lavfi", "-i",
                                                "sine=d=6", "-timecode", "01:00:00:00", "-metadata", "title=Holidays"});
    }

    // Opens the dialog by a click on the row's preset, does this in it, and presses the button.
    void Edit(Output const& output, std::function<void(UI_Dialog&)> act, char const* button = "UI_TextButton_OK") {
        // The dialog is modal, so what is to be done in it has to be registered before the click
        // that opens it.
        Answers answers;
        // Without this flag a click that opens nothing would skip the callback, and all
        // expectations in it, unnoticed.
        bool wasOpen = false;
        answers.Dialog([&](UI_Dialog& dialog) {
            wasOpen = true;
            EXPECT_EQ(output->GetStatus(), kStatus_Skipped);      // the encoder does not take it meanwhile
            dialog.UI_SetGlobalStructureRect({0, 0, 1100, 900});  // else the hand would have to scroll
            qelui::testhelp::RunEvents();
            act(dialog);
            User::Click(*dialog.GetTypedControlForID<UI_TextButton>(button));
        });
        Row const row = RowOf(output);
        // The text is asked of the row and not written here, as it differs with the preset.
        Click(row, UTF16to8(row->GetFormatName()));
        EXPECT_TRUE(wasOpen);
        // Cancel has to give the output back to the encoder just as OK does, so this is expected
        // after both buttons.
        EXPECT_EQ(output->GetStatus(), kStatus_Ready);
    }
    static void Pick(UI_Dialog& dialog, char const* id, std::u16string const& text) {
        auto* const popup = dialog.GetTypedControlForID<UI_Popup>(id);
        // FindStringExact gives -1 for a text that is not in the list. The assertion then leaves
        // only this function, and the caller goes on with the old choice.
        int const item = popup->FindStringExact(text);
        ASSERT_GE(item, 0) << id << " does not offer " << UTF16to8(text);
        User::Pick(*popup, item);
    }
    static void Type(UI_Dialog& dialog, char const* id, std::u16string const& text) {
        auto* const field = dialog.GetNodeForID(id).get();
        User::Type(*field, text);
        // Leaving the field makes the dialog take the text over. Tests that read the summary or
        // another field right after Type depend on it.
        User::Press(0x01000001);  // Tab
    }
    static std::string Summary(UI_Dialog& dialog) {
        return UTF16to8(dialog.GetTypedControlForID<UI_StaticText>("UI_StaticText_Summary")->GetValue());
    }
    // Nobody can copy its files then.
    static void MakeItAProject(Source const& source) {
        // Takes the sequence that the present creator makes of the film, and gives the source a
        // new creator that holds this sequence.
        BE::IMediaInfoRef info;
        MF::BinaryData data;
        BE::ISequenceRef sequence;
        std::ignore = source->GetMediaCreator()->CreateMediaInfo(info, data, sequence);
        source->SetMediaCreator(Ref<IMediaCreator>(new SequenceCreator(sequence)));
    }
    static std::string Probe(Output const& output, std::string const& entries) {
        // The csv options leave out section names and keys, so a stream is one line of bare
        // values, such as video,160,120,50/1,100. Without -count_packets there would be no value
        // for nb_read_packets.
        return support::RunProgram({"ffprobe", "-v", "error", "-count_packets", "-show_entries", entries, "-of",
                                    "csv=p=0:nk=1", UTF16to8(output->GetOutputPath())});
    }
};

TEST_F(ExportSettings, AreWhatTheFilmShows) {
    Output const output = Add(Film(), {u"High Quality"})->GetItemAt(0);
    auto const last = RWT::foundation::CPreferences::GetOr(RWT::foundation::sRWTApp_PresetPref);
    auto const before = output->GetPreset();
    Edit(output, [&](UI_Dialog& dialog) {
        EXPECT_EQ(Summary(dialog), "H.264 High, 320x180, 25 fps, Quality 18  \u00b7  AAC, 256 kbps, 48 kHz, Mono");
        Pick(dialog, "video.size", u"Other");
        Type(dialog, "video.width", u"160");
        Type(dialog, "video.height", u"120");
        Pick(dialog, "video.rate", u"50 fps");
        // A decimal comma is read like a point: 0,4 Mbps shows as 400 kbps and is stored as 0.4,
        // which the end of the test checks.
        Type(dialog, "video.bitrate", u"0,4");
        EXPECT_THAT(Summary(dialog), testing::HasSubstr("160x120, 50 fps, 400 kbps"));
        // The range is still the whole film here: 6 s at 400 kbps for the picture and 256 kbps for
        // the sound are 3936 kbit, or 492 kB, shown as 0.5 MB.
        EXPECT_THAT(Summary(dialog), testing::HasSubstr("about 0.5 MB"));
        auto* const player = dialog.GetTypedControlForID<HS::PlayerView>("PlayerView");
        player->SetPosition({2 * kTicksPerSecond});
        User::Click(*player->GetNodeForID("UI_PictureButton_In"));
        // The mark need not be there as soon as the click returns. Out is typed only when In has
        // left zero.
        WaitFor([&] { return player->GetMarks().first > kTime_Zero; });
        Type(dialog, "UI_TextEdit_Out", u"00:00:04:00");
        User::Click(*dialog.GetTypedControlForID<UI_Checkbox>("UI_Checkbox_Audio"));
    });
    EXPECT_THAT(Text(RowOf(output)), testing::HasSubstr("Custom"));
    // It was meant for this film only.
    EXPECT_EQ(RWT::foundation::CPreferences::GetOr(RWT::foundation::sRWTApp_PresetPref), last);

    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    // In at 2 s and Out at 4 s leave two seconds, which are 100 packets at 50 fps.
    EXPECT_THAT(Probe(output, "stream=codec_type,width,height,r_frame_rate,nb_read_packets"),
                testing::StartsWith("video,160,120,50/1,100\n"));
    // The film's time code begins at 01:00:00:00 and the stretch two seconds later, so the new
    // file has to start at 01:00:02:00.
    EXPECT_THAT(Probe(output, "format_tags=timecode:stream_tags=timecode"), testing::HasSubstr("01:00:02:00"));
    output->ResetStatus();
    PressPanel("QueuePanel");
    ASSERT_TRUE(RunCommand("Edit.Undo"));
    // Undo has to bring back the very preset of before, not merely one with the same values.
    EXPECT_EQ(output->GetPreset()->GetUniqueID(), before->GetUniqueID());
    ASSERT_TRUE(RunCommand("Edit.Redo"));
    EXPECT_THAT(Text(RowOf(output)), testing::HasSubstr("Custom"));
    Restart();
    // Fetched from the batch again, as output still refers to an object from before the restart.
    auto const restored = GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0)->GetPreset();
    EXPECT_EQ(restored->GetName(), u"Custom");
    EXPECT_EQ(restored->GetParams()->Get("video.bitrate"), "0.4");
}

// Its film is still the one that the settings give.
TEST_F(ExportSettings, LeaveAFilmThatUndoBringsBackDone) {
    Output const output = Add(Film())->GetItemAt(0);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    auto const accept = [](UI_Dialog&) {};
    auto const enlarge = [](UI_Dialog& dialog) { Pick(dialog, "video.size", u"640x360"); };
    // Accepting without a change adds no undo step, so one undo takes back the reset and the film
    // is done again. Enlarging adds a step of its own, so that round needs two. The first round
    // has to end in Done, since the second one starts from there.
    for (auto const& [change, steps] : {std::pair<std::function<void(UI_Dialog&)>, int>{accept, 1}, {enlarge, 2}}) {
        SCOPED_TRACE(steps);
        PressPanel("QueuePanel");
        Tree().SelectRow(RowOf(output), false);
        // The reset goes through the command and not through the output's own method, because it
        // has to leave a step that can be undone.
        ASSERT_TRUE(RunCommand("Edit.ResetStatus"));
        Edit(output, change);
        PressPanel("QueuePanel");
        for (int step = 0; step < steps; ++step) ASSERT_TRUE(RunCommand("Edit.Undo"));
        EXPECT_EQ(output->GetStatus(), kStatus_Done);
    }
}

// He wants a better film in the place of the first one.
TEST_F(ExportSettings, ReplaceTheFileThatTheUserAgreesToLose) {
    Output const output = Add(Film(), {u"High Quality"})->GetItemAt(0);
    // The first run puts a file at the output's path, so that the name chosen below is one that is
    // already taken.
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    UTF16String const path = output->GetOutputPath();
    output->ResetStatus();
    Edit(output, [&](UI_Dialog& dialog) {
        Pick(dialog, "video.size", u"640x360");
        // The file chooser opens from inside the settings dialog and needs answers of its own,
        // which last until the click below has returned.
        Answers answers;
        answers.Files({File(path)});
        User::Click(*dialog.GetTypedControlForID<UI_HotTextButton>("UI_TextButton_Output"));
    });
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    // The path must stay as it was: a new name beside the old file would keep the film that the
    // user agreed to lose. The width of 640 then shows that the file was written again, as the
    // first one had 320.
    EXPECT_EQ(output->GetOutputPath(), path);
    EXPECT_THAT(Probe(output, "stream=width"), testing::HasSubstr("640"));
}

TEST_F(ExportSettings, ShowWhatWillBeUsedAfterEachChange) {
    Edit(Add(Film(), {u"High Quality"})->GetItemAt(0), [](UI_Dialog& dialog) {
        Type(dialog, "video.bitrate", u"2");
        Type(dialog, "video.max", u"3");
        // The largest bitrate keeps its ratio to the bitrate: 3 was one and a half times 2, so 4
        // brings 6.
        Type(dialog, "video.bitrate", u"4");
        EXPECT_EQ(dialog.GetTypedControlForID<UI_NumberEdit>("video.max")->GetValue(), 6);
        EXPECT_THAT(Summary(dialog), testing::HasSubstr("4 Mbps, at most 6 Mbps"));
        // Below the bitrate it is no limit. Raised to it, it would force a steady one on the film.
        Type(dialog, "video.max", u"3");
        // The two spaces end the picture's part of the summary, so no limit follows the bitrate.
        EXPECT_THAT(Summary(dialog), testing::HasSubstr(", 4 Mbps  "));
        // The number that was typed does not stay in the field either. Zero stands for no limit.
        EXPECT_EQ(dialog.GetTypedControlForID<UI_NumberEdit>("video.max")->GetValue(), 0);
        // This film has one channel, and the codec no more than so much for it.
        EXPECT_EQ(dialog.GetTypedControlForID<UI_Popup>("audio.bitrate")->FindStringExact(u"320 kbps"), -1);
    });
}

TEST_F(ExportSettings, ReadTimesFromTheRight) {
    Edit(Add(Film())->GetItemAt(0), [](UI_Dialog& dialog) {
        // The digits fill the time from its right end: 300 is three seconds and no frames. 60
        // frames are more than a second holds at 25 fps and become 2 s and 10 frames. A text that
        // cannot be read leaves the time of before, so "soon" has to follow the five seconds. One
        // minute lies behind the end of the film and becomes 6 s.
        for (auto const& [typed, shown] :
             std::vector<std::pair<std::u16string, std::string>>{{u"300", "00:00:03:00"},
                                                                 {u"4:10", "00:00:04:10"},
                                                                 {u"60", "00:00:02:10"},
                                                                 {u"0:0:5:0", "00:00:05:00"},
                                                                 {u"soon", "00:00:05:00"},
                                                                 {u"1:00:00", "00:00:06:00"}}) {
            Type(dialog, "UI_TextEdit_Out", typed);
            EXPECT_EQ(UTF16to8(dialog.GetTypedControlForID<UI_TextEdit>("UI_TextEdit_Out")->GetValue()), shown)
                << UTF16to8(typed);
        }
    });
}

// 25 pictures a second that were taken for slow motion: at 50 they last half as long.
TEST_F(ExportSettings, ShowTheSourceAsTheUserWantsItToBeRead) {
    Source const source = Add(Film(), {u"High Quality"});
    Ref<EncoderHost::FootageOverrideSettings> const footage(new EncoderHost::FootageOverrideSettings);
    footage->overrideFrameRate = true;
    // The film's 150 pictures last 3 s at this rate in place of 6, which the dialog has to show
    // from the start.
    footage->overriddenFrameRate = FrameRate::FromFraction(50, 1);
    source->SetFootageOverrideSettings(footage);
    Output const output = source->GetItemAt(0);
    Edit(output, [&](UI_Dialog& dialog) {
        auto const text = [&](char const* id) {
            return UTF16to8(dialog.GetTypedControlForID<UI_StaticText>(id)->GetValue());
        };
        EXPECT_EQ(text("UI_StaticText_Duration"), "Duration: 00:00:03:00");
        EXPECT_EQ(text("UI_StaticText_Stretch"), "00:00:03:00");
        Type(dialog, "UI_TextEdit_In", u"1:00");
        // Frames are now counted at 50 a second: 1:00 is picture 50 and 2:49 is picture 149. Out
        // is the first picture left out, so the last one shown is 2:48, and the stretch has 149 -
        // 50 = 99 pictures, or 1:49.
        Type(dialog, "UI_TextEdit_Out", u"2:49");
        WaitFor([&] { return text("UI_StaticText_Position") == "00:00:02:48"; });  // the last picture
        EXPECT_EQ(text("UI_StaticText_Duration"), "Duration: 00:00:01:49");
    });
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    // The encoder has to read the source in the same way as the dialog: 99 pictures at 50 a
    // second.
    EXPECT_THAT(Probe(output, "stream=codec_type,r_frame_rate,nb_read_packets"),
                testing::StartsWith("video,50/1,99\n"));
}

TEST_F(ExportSettings, HaveTheKeysForThemselvesAlsoWhileAListIsOpen) {
    // The second film is only there to be selected by mistake, should Ctrl+A reach the queue.
    Output const output = Add(Film())->GetItemAt(0), other = Add(Film())->GetItemAt(0);
    Edit(output, [&](UI_Dialog& dialog) {
        User::Click(*dialog.GetTypedControlForID<UI_Popup>("UI_Popup_Format"));
        User::Press('A', qelui::ui::kCtrlKey);
        EXPECT_FALSE(Tree().IsRowSelected(RowOf(other).get()));
        // Closes the list, so that Edit's click on OK goes to the dialog.
        User::Press(0x01000000);  // Escape
    });
}

TEST_F(ExportSettings, AreReachedWithTabInTheOrderInWhichTheyStand) {
    Edit(Add(Film())->GetItemAt(0), [&](UI_Dialog& dialog) {
        // The focus is set by hand, so that the test does not depend on where the dialog puts it
        // when it opens.
        dialog.GetNodeForID("UI_Checkbox_Audio")->UI_GainKeyboardFocus();
        std::vector<std::string> reached;
        for (int i = 0; i < 2; ++i) {
            User::Press(0x01000001);  // Tab
            reached.push_back(dialog.UI_GetKeyboardFocusLeafNode()->UI_GetNodeID());
        }
        EXPECT_EQ(reached, (std::vector<std::string>{"video.profile", "video.size"}));

        // Without a bitrate the quality stands where the largest bitrate was.
        UI_Node& bitrate = *dialog.GetNodeForID("video.bitrate");
        // With a bitrate the largest bitrate is the next field. Emptying the bitrate puts the
        // quality there just as Tab moves the focus on, and Tab must land on the new field.
        User::Type(bitrate, u"5");
        User::Press(0x01000001);
        User::Type(bitrate, u"");
        User::Press(0x01000001);
        EXPECT_EQ(dialog.UI_GetKeyboardFocusLeafNode()->UI_GetNodeID(), "video.quality");
    });
}

TEST_F(ExportSettings, KeepWhatTheUserChoseWithAnotherFormat) {
    Output const output = Add(Film(), {u"High Quality"})->GetItemAt(0);
    Edit(output, [](UI_Dialog& dialog) {
        // The film itself has 320x180 and one channel, so a format that went back to the source's
        // values would be noticed.
        Pick(dialog, "video.size", u"640x360");
        Pick(dialog, "audio.channels", u"Stereo");
        Pick(dialog, "UI_Popup_Format", u"WebM");
        EXPECT_THAT(Summary(dialog), testing::StartsWith("VP9, 640x360"));
        EXPECT_THAT(Summary(dialog), testing::EndsWith("Stereo"));
        Type(dialog, "video.bitrate", u"3,25");
        // Also over a format that has no such thing.
        Pick(dialog, "UI_Popup_Format", u"Animated GIF");
        // Nothing is typed again after the GIF: the size and the 3.25 Mbps have to come from what
        // was chosen before it.
        Pick(dialog, "UI_Popup_Format", u"H.264");
        EXPECT_THAT(Summary(dialog), testing::StartsWith("H.264 High, 640x360"));
        EXPECT_THAT(Summary(dialog), testing::HasSubstr(", 3.25 Mbps"));
    });
    // Also the next time, and the file gets the ending of the format. Its number is only needed beside the source.
    EXPECT_THAT(UTF16to8(output->GetOutputPath()), testing::HasSubstr("/marked_"));
    Edit(output, [](UI_Dialog& dialog) {
        Pick(dialog, "UI_Popup_Format", u"WebM");
        EXPECT_THAT(Summary(dialog), testing::StartsWith("VP9, 640x360"));
        // The button has the new ending while the dialog is still open. The output's own path is
        // checked after OK.
        EXPECT_EQ(dialog.GetTypedControlForID<UI_HotTextButton>("UI_TextButton_Output")->GetText(), u"marked.webm");
    });
    EXPECT_THAT(UTF16to8(output->GetOutputPath()), testing::EndsWith("/marked.webm"));
    // The name chosen by hand ends in webm. A change of format afterwards keeps the folder and the
    // name, and replaces only the ending.
    std::string const renamed = mFolder / "other.mp4";
    Edit(output, [&](UI_Dialog& dialog) {
        Answers answers;
        answers.Files({File(UTF8to16(mFolder / "other.webm"))});
        User::Click(*dialog.GetNodeForID("UI_TextButton_Output"));
        Pick(dialog, "UI_Popup_Format", u"H.264");
    });
    EXPECT_EQ(UTF16to8(output->GetOutputPath()), renamed);
}

TEST_F(ExportSettings, OfferWhatTheOutputsCanHave) {
    Output const film = Add(Film(), {u"High Quality"})->GetItemAt(0), other = Add(Film())->GetItemAt(0);
    // The copy becomes a preset that copies the source to one folder, encodes it, and delivers the
    // result to another.
    auto const copies = film->GetPreset()->Copy(false);
    copies->SetIngestPreset(true);
    copies->SetIngestSettings({UTF8to16(mFolder / "cards"), true, u"High Quality", u"H.264"});
    copies->SetDeliveryFolder(UTF8to16(mFolder / "delivery"));
    // Gives a letter for each listed control that is shown, in the order of the list, and an f at
    // the end if the format can be chosen. So riomf is the range, In, the output, the metadata and
    // the format, without the checkbox for copies.
    auto const offered = [](UI_Dialog& dialog) {
        std::string found;
        for (auto const& [id, letter] : {std::pair{"UI_SubView_Range", 'r'},
                                         {"UI_PictureButton_In", 'i'},
                                         {"UI_TextButton_Output", 'o'},
                                         {"UI_TextButton_Metadata", 'm'},
                                         {"UI_Checkbox_Copy", 'c'}})
            if (dialog.GetNodeForID(id)->UI_IsShown()) found += letter;
        return found + (dialog.GetNodeForID("UI_Popup_Format")->UI_IsDisabled() ? "" : "f");
    };
    Edit(film, [&](UI_Dialog& dialog) { EXPECT_EQ(offered(dialog), "riomf"); });
    film->SetPreset(copies);
    Edit(film, [&](UI_Dialog& dialog) {
        EXPECT_EQ(offered(dialog), "rimcf");
        EXPECT_THAT(Summary(dialog), testing::StartsWith("Copies the files to "));
        User::Click(*dialog.GetNodeForID("UI_Checkbox_Transcode"));
        // With encoding switched off only the checkbox for copies is left. The second click brings
        // the rest back, so that a format can be picked.
        EXPECT_EQ(offered(dialog), "c");
        User::Click(*dialog.GetNodeForID("UI_Checkbox_Transcode"));
        Pick(dialog, "UI_Popup_Format", u"WebM");
    });
    // It still copies the source, and delivers what it makes.
    auto const preset = film->GetPreset();
    EXPECT_TRUE(preset->CopiesSource());
    EXPECT_EQ(preset->GetDeliveryFolder(), copies->GetDeliveryFolder());
    EXPECT_THAT(UTF16to8(RWT::foundation::IngestUIUtils::MakeIngestToolTip(preset)),
                testing::HasSubstr("Encode with: WebM, Custom"));
    MakeItAProject(film->GetItemGroup());
    Edit(film, [&](UI_Dialog& dialog) {
        // The preset still asks for copies, but a project cannot give them: the c is missing and
        // the summary tells of the encoding alone.
        EXPECT_EQ(offered(dialog), "rimf");
        EXPECT_THAT(Summary(dialog), testing::StartsWith("VP9"));
    });

    Tree().SelectRows({RowOf(film), RowOf(other)});
    Answers answers;
    // Several selected outputs bring a message box too, here agreed to. In the dialog only the
    // format is left to choose, since the range, the path and the texts belong to a single film.
    answers.Box(qelui::dialogs::messagebox::kOK);
    answers.Dialog([&](UI_Dialog& dialog) {
        EXPECT_EQ(offered(dialog), "f");
        User::Click(*dialog.GetNodeForID("UI_TextButton_Cancel"));
    });
    Tree().EditEncodeSettings();
}

TEST_F(ExportSettings, ShowTheTextsThatTheFilmWillCarry) {
    Output const output = Add(Film(), {u"Phone"})->GetItemAt(0);
    std::vector<std::string> titles;
    // Opens the metadata dialog from within the settings dialog. The given button closes the inner
    // one, and Edit then closes the outer one with OK. So a cancelled text has to be gone although
    // the settings around it were accepted.
    auto const edit = [&](char const* button, std::function<void(UI_Dialog&)> act) {
        Edit(output, [&](UI_Dialog& dialog) {
            Answers answers;
            answers.Dialog([&](UI_Dialog& metadata) {
                titles.push_back(UTF16to8(metadata.GetTypedControlForID<UI_TextEdit>("UI_TextEdit_Title")->GetValue()));
                act(metadata);
                User::Click(*metadata.GetTypedControlForID<UI_TextButton>(button));
            });
            User::Click(*dialog.GetNodeForID("UI_TextButton_Metadata"));
        });
    };
    edit("UI_TextButton_Cancel", [](UI_Dialog& metadata) { Type(metadata, "UI_TextEdit_Title", u"Not this one"); });
    EXPECT_TRUE(output->GetOutputMetadata().IsEmpty());
    edit("UI_TextButton_OK", [](UI_Dialog& metadata) {
        Type(metadata, "UI_TextEdit_Title", u"");
        Type(metadata, "UI_TextEdit_Artist", u"Us");
    });
    edit("UI_TextButton_OK", [](UI_Dialog&) {});
    // The first two openings show the film's title, the second because Cancel dropped the typed
    // one. An emptied title is a choice of the user, so the third does not fill it from the film
    // again.
    EXPECT_THAT(titles, testing::ElementsAre("Holidays", "Holidays", ""));
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    // The file has no title at all. Had the source's come back, this would be Holidays,Us.
    EXPECT_EQ(Probe(output, "format_tags=title,artist"), "Us\n");
}

TEST_F(ExportSettings, IncludeMetadataThatIsEditedAlone) {
    Output const output = Add(Film(), {u"ProRes 422 Proxy"})->GetItemAt(0);
    // The command below works on the selected rows, so the output has to be selected first.
    Tree().SelectRows({RowOf(output)});
    auto const edit = [output](char const* button) {
        Answers answers;
        answers.Dialog([=](UI_Dialog& metadata) {
            EXPECT_EQ(output->GetStatus(), kStatus_Skipped);  // the encoder does not take it meanwhile
            Type(metadata, "UI_TextEdit_Title", u"Sea");
            User::Click(*metadata.GetTypedControlForID<UI_TextButton>(button));
        });
        GetFrontendMain().Query<RWTFrontendMain>()->DoMetadata();
    };
    edit("UI_TextButton_Cancel");
    EXPECT_TRUE(output->GetOutputMetadata().IsEmpty());
    edit("UI_TextButton_OK");
    EXPECT_EQ(EncoderHost::GetMetadataTexts(output->GetOutputMetadata()).title, u"Sea");
    TickTime start;
    bool dropFrame = false;
    // OK has also taken over the film's time code of 01:00:00:00, which is 3600 s, although only
    // the title was typed.
    EXPECT_TRUE(EncoderHost::GetStartTimeCode(output->GetOutputMetadata(), start, dropFrame));
    EXPECT_EQ(start, TickTime{3600 * kTicksPerSecond});
}

TEST_F(ExportSettings, LeaveNothingBehindWhenTheUserChangesNothing) {
    Output const output = Add(Film(), {u"High Quality"})->GetItemAt(0);
    auto const preset = output->GetPreset();
    UTF16String const path = output->GetOutputPath();
    // Ends with the size it began with, so the dialog closes with OK but has nothing new to tell.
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
    // Undo would be enabled if either the edit without effect or the cancelled one had left a
    // step.
    EXPECT_FALSE(AskCommand("Edit.Undo").enabled);
}

// In the place of the dialog: the user accepts this at once.
struct Accepts : RWT::IRWTSettingsDlg {
    // Static, because the program makes the object itself through the registered class and the
    // test never holds it. It has to be set before the dialog opens, since calling an empty
    // std::function throws.
    static inline std::function<void(RWT::ExportSettings&)> change;
    int RunModal(UI_Node*, UTF16String const&, RWT::ExportSettings& settings) override {
        change(settings);
        return 0;
    }
};

TEST_F(ExportSettings, OfARefusedPresetChangeNothing) {
    ZKL::RegisterClass(kRWTSettingsUIClassID, [] { return Ref<ZKL::ZKLUnknown>(new Accepts); });
    Source const project = Add(Film(), {u"High Quality"});
    Output const output = project->GetItemAt(0);
    MakeItAProject(project);
    auto const before = output->GetExporterParams();
    UTF16String const path = output->GetOutputPath();
    // Changes the preset, the range and the path at once. The preset only copies files, which a
    // project cannot do, and the refusal has to drop the range and the path along with it.
    Accepts::change = [](RWT::ExportSettings& settings) {
        settings.preset = settings.preset->Copy(false);
        settings.preset->SetIngestPreset(true);
        settings.preset->SetIngestSettings({u"/cards", false, {}, {}});
        settings.info.rangeKind = kRange_Custom;
        settings.info.ranges[kRange_Custom] = {{}, {kTicksPerSecond}};
        settings.outputPath = u"/elsewhere.mp4";
    };
    Answers answers;
    answers.Box(qelui::dialogs::messagebox::kOK);
    Click(RowOf(output), "H.264");
    EXPECT_EQ(output->GetItemInfo().rangeKind, kRange_Entire);
    EXPECT_EQ(output->GetExporterParams().AsText(), before.AsText());
    EXPECT_EQ(output->GetOutputPath(), path);
    EXPECT_EQ(output->GetStatus(), kStatus_Ready);
}

TEST_F(ExportSettings, OfSeveralSourcesShareThePresetAndKeepTheirStretches) {
    ZKL::RegisterClass(kRWTSettingsUIClassID, [] { return Ref<ZKL::ZKLUnknown>(new Accepts); });
    Output const first = Add(Film(), {u"High Quality"})->GetItemAt(0);
    Output const second = Add(Film(), {u"High Quality"})->GetItemAt(0);
    // Kept to show that a shared preset does not give the outputs a shared path.
    UTF16String const names[]{first->GetOutputPath(), second->GetOutputPath()};
    Accepts::change = [](RWT::ExportSettings& settings) {
        EXPECT_TRUE(settings.severalOutputs);
        // Without the copy the new quality would be written into the preset that was handed in,
        // and Cancel could not take it back.
        settings.preset = settings.preset->Copy(false);
        settings.preset->GetParams()->Set("video.quality", "30");
        settings.info.rangeKind = kRange_Custom;
        settings.info.ranges[kRange_Custom] = {{}, {kTicksPerSecond}};
    };
    Tree().SelectRows({RowOf(first), RowOf(second)});
    Answers answers;
    // The message box is cancelled the first time, and the quality stays at the 18 of High
    // Quality.
    answers.Box(qelui::dialogs::messagebox::kCancel);
    Tree().EditEncodeSettings();
    EXPECT_EQ(second->GetPreset()->GetParams()->Get("video.quality"), "18");
    answers.Box(qelui::dialogs::messagebox::kOK);
    // Opened from the second row while both are selected. The preset goes to both outputs, but the
    // stretch of one second only to the one whose row was used.
    RowOf(second)->LaunchEncodeSettingsDlgHelper();
    for (Output const& output : {first, second}) {
        EXPECT_EQ(output->GetPreset()->GetParams()->Get("video.quality"), "30");
        EXPECT_EQ(output->GetStatus(), kStatus_Ready);
    }
    EXPECT_EQ(first->GetItemInfo().rangeKind, kRange_Entire);
    EXPECT_EQ(second->GetItemInfo().rangeKind, kRange_Custom);
    EXPECT_EQ(first->GetOutputPath(), names[0]);
    EXPECT_EQ(second->GetOutputPath(), names[1]);
}
