// How sources are to be read: the user says it in a dialog, and the films show it.
#include <gmock/gmock.h>

#include <Qt>
#include <cmath>

#include "frontend/src/Commands/PresetChangeCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Import/ExecuteAction.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/EncoderHost/Footage.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/TestHelp.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

using namespace RWT::Frontend;
using namespace qelui::controls;
using namespace RWTBatch;
using testing::HasSubstr;

class Footage : public QueueRows {
protected:
    // A quarter of it is red, but cannot be seen.
    static std::string Film() {
        return support::MakeClip("seethrough.mov",
                                 {"-f", "lavfi", "-i", "color=lime:s=320x180:r=25:d=1,format=rgba", "-f", "lavfi", "-i",
                                  "color=red@0:s=160x90:r=25:d=1,format=rgba", "-filter_complex",
                                  "overlay=format=rgb,"
                                  "geq=r='r(X,Y)+255*lt(X,160)*lt(Y,90)':g='g(X,Y)*(1-lt(X,160)*lt(Y,90))':b=0:"
                                  "a='255*(1-lt(X,160)*lt(Y,90))'",
                                  "-c:v", "png"});
    }

    void Select(std::vector<Source> const& sources) {
        PressPanel("QueuePanel");
        Tree().DeselectAllRows();
        for (Source const& source : sources) Tree().SelectRow(RowOf(source), false);
    }
    // Opens the dialog about these sources, does this in it, and presses the button.
    void Interpret(std::vector<Source> const& sources, std::function<void(UI_Dialog&)> act,
                   char const* button = "okButton") {
        Select(sources);
        Answers answers;
        bool wasOpen = false;
        answers.Dialog([&](UI_Dialog& dialog) {
            wasOpen = true;
            act(dialog);
            User::Click(*dialog.GetNodeForID(button));
        });
        ASSERT_TRUE(RunCommand("File.InterpretFootage"));
        EXPECT_TRUE(wasOpen);
    }
    static void Click(UI_Dialog& dialog, char const* id) { User::Click(*dialog.GetNodeForID(id)); }
    static std::string Text(UI_Dialog& dialog, char const* id) {
        return UTF16to8(dialog.GetTypedControlForID<UI_StaticText>(id)->GetValue());
    }
    static bool IsOn(UI_Dialog& dialog, char const* id) {
        return dialog.GetTypedControlForID<UI_ToggleButton>(id)->GetValue() != 0;
    }
    static double AssumedRate(Source const& source) {
        auto const footage = source->GetFootageOverrideSettings();
        return footage && footage->overrideFrameRate ? footage->overriddenFrameRate.FramesPerSecond() : 0;
    }
};

TEST_F(Footage, EachGroupOfTheDialogChangesTheFilm) {
    // Lines of two moments in each picture, though the file does not say so.
    std::string const combed =
        support::MakeClip("combed.mkv", {"-f", "lavfi", "-i", "testsrc2=d=1:s=320x180:r=50", "-vf",
                                         "interlace=lowpass=off,setfield=prog", "-c:v", "ffv1"});
    auto const describe = [](std::string const& path) {
        return support::RunProgram({"ffprobe", "-v", "error", "-count_packets", "-select_streams", "v", "-show_entries",
                                    "stream=width,height,sample_aspect_ratio,r_frame_rate,nb_read_packets", "-of",
                                    "csv=p=0", path});
    };
    auto const firstPixel = [](std::string const& path) {
        std::string const pixel =
            support::RunProgram({"ffmpeg", "-v", "error", "-i", path, "-frames:v", "1", "-vf",
                                 "crop=16:16:8:8,scale=1:1", "-f", "rawvideo", "-pix_fmt", "rgb24", "-"});
        return std::string((unsigned char)pixel.at(0) > 127 ? "red" : "black");
    };
    auto const isCombed = [](std::string const& path) {
        std::string const said =
            support::RunProgram({"bash", "-c", "ffmpeg -i \"$0\" -vf idet -f null - 2>&1 | grep 'Multi frame'", path});
        return std::string(said.find("TFF:    25") == said.npos ? "whole" : "combed");
    };
    struct Case {
        std::string film;
        std::function<void(UI_Dialog&)> act;
        std::function<std::string(std::string const&)> look;
        std::string before, after;
    };
    for (auto const& [film, act, look, before, after] :
         std::vector<Case>{{Film(),
                            [](UI_Dialog& dialog) {
                                User::Type(*dialog.GetNodeForID("assumeFrameRateNumericTextEdit"), u"12,5");
                                EXPECT_TRUE(IsOn(dialog, "assumeFrameRateRadioButton"));
                            },
                            describe, "320,180,1:1,25/1,25\n", "320,180,1:1,25/2,25\n"},
                           {Film(),
                            [](UI_Dialog& dialog) {
                                Click(dialog, "conformToRadioButton");
                                User::Pick(*dialog.GetTypedControlForID<UI_Popup>("conformToPopup"), 5);
                            },
                            describe, "320,180,1:1,25/1,25\n", "320,180,2:1,25/1,25\n"},
                           {combed,
                            [](UI_Dialog& dialog) {
                                Click(dialog, "conformFieldTypeToRadioButton");
                                User::Pick(*dialog.GetTypedControlForID<UI_Popup>("conformFieldTypeToPopup"), 1);
                            },
                            isCombed, "combed", "whole"},
                           {Film(), [](UI_Dialog& dialog) { Click(dialog, "ignoreAlphaChannelCheckbox"); }, firstPixel,
                            "black", "red"}}) {
        Source const source = Add(film, {u"High Quality"});
        Output const output = source->GetItemAt(0);
        ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
        EXPECT_EQ(look(UTF16to8(output->GetOutputPath())), before);
        output->ResetStatus();
        Interpret({source}, act);
        ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
        EXPECT_EQ(look(UTF16to8(output->GetOutputPath())), after);
    }
}

TEST_F(Footage, SourcesKeepTheirOwnRatesWhenOnlyTheirAlphaIsChanged) {
    std::vector<Source> const sources{Add(Film()), Add(Film()), Add(Film())};
    for (int i : {0, 1})
        Interpret({sources[i]}, [&](UI_Dialog& dialog) {
            EXPECT_EQ(Text(dialog, "durationTimecodeStaticText"), "00:00:01:00");
            User::Type(*dialog.GetNodeForID("assumeFrameRateNumericTextEdit"), i == 0 ? u"10" : u"29.97");
            EXPECT_EQ(Text(dialog, "durationTimecodeStaticText"), i == 0 ? "00:00:02:05" : "00:00:00:25");
        });
    Interpret(sources, [](UI_Dialog& dialog) {
        EXPECT_FALSE(IsOn(dialog, "useFrameRateRadioButton"));
        EXPECT_FALSE(IsOn(dialog, "assumeFrameRateRadioButton"));
        EXPECT_EQ(Text(dialog, "useFrameRateStaticText"), "25.0000");
        Click(dialog, "ignoreAlphaChannelCheckbox");
    });
    std::vector<double> rates;
    for (Source const& source : sources) {
        rates.push_back(std::round(AssumedRate(source) * 1000) / 1000);
        EXPECT_TRUE(source->GetFootageOverrideSettings()->ignoreAlpha);
    }
    EXPECT_THAT(rates, testing::ElementsAre(10, 29.97, 0));
    EXPECT_EQ(sources[1]->GetFootageOverrideSettings()->overriddenFrameRate, kFrameRate_VideoNTSC);
    EXPECT_THAT(ToolTip(RowOf(sources[0]), "seethrough.mov"), HasSubstr("\nInterpreted as: 10 fps"));
    EXPECT_THAT(ToolTip(RowOf(sources[2]), "seethrough.mov"), testing::Not(HasSubstr("Interpreted")));

    Interpret(sources, [](UI_Dialog& dialog) {
        EXPECT_TRUE(IsOn(dialog, "ignoreAlphaChannelCheckbox"));
        Click(dialog, "useFrameRateRadioButton");
    });
    for (Source const& source : sources) EXPECT_EQ(AssumedRate(source), 0);
}

// The queue's file and what undo holds know little of a source.
TEST_F(Footage, AnInterlacedFilmIsShownTheSameAfterARestartAndWhenItsRowComesBack) {
    std::string const film =
        support::MakeClip("fields.dv", {"-f", "lavfi", "-i", "testsrc2=d=1:s=720x480:r=30000/1001", "-pix_fmt",
                                        "yuv411p", "-aspect", "4:3", "-c:v", "dvvideo"});
    Interpret({Add(film)}, [](UI_Dialog& dialog) { Click(dialog, "remove24PDVPulldownCheckbox"); });
    auto const describe = [this] {
        Source const source = GetBatchInstance()->GetItemGroupAt(0);
        std::string text = ToolTip(RowOf(source), "fields.dv");
        auto const read = [&](UI_Dialog& dialog) {
            for (char const* const id : {"useFrameRateStaticText", "durationTimecodeStaticText",
                                         "usePixelAspectRatioStaticText", "useFieldTypeStaticText"})
                text += "\n" + Text(dialog, id);
            bool const mayChange = !dialog.GetNodeForID("remove24PDVPulldownCheckbox")->UI_IsDisabled();
            if (mayChange && IsOn(dialog, "remove24PDVPulldownCheckbox")) text += "\nwithout pulldown";
        };
        Interpret({source}, read, "cancelButton");
        return text.substr(text.find('\n') + 1);
    };
    std::string const shown =
        "Video: 720x480, 23.98 fps, 00:00:01\n"
        "23.9760\n00:00:01:00\nD1/DV NTSC (0.9091)\nLower Field First\nwithout pulldown";
    EXPECT_EQ(describe(), shown);
    Restart();
    FindTree();
    EXPECT_EQ(describe(), shown);
    {
        Answers answers;
        answers.Box(qelui::dialogs::messagebox::kYes);
        RunCommand("Edit.Remove");
    }
    EXPECT_EQ(GetBatchInstance()->GetItemGroupCount(), 0u);
    RunCommand("Edit.Undo");
    EXPECT_EQ(describe(), shown);
}

// Also not when undo brings back the preset that it was made with.
TEST_F(Footage, AFilmIsNotDoneWhenItsSourceIsReadInAnotherWaySince) {
    Source const source = Add(Film());
    Output const output = source->GetItemAt(0);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    Interpret({source}, [](UI_Dialog&) {});
    EXPECT_EQ(output->GetStatus(), kStatus_Done) << "nothing was changed";
    RWT::UIUtils::ExecuteAndPostCmd(new PresetChangeCmd({{source->GetGuid(), output->GetGuid()}},
                                                        SystemPreset(u"High Quality"), output->GetExporter()),
                                    nullptr);
    Interpret({source}, [](UI_Dialog& dialog) { Click(dialog, "ignoreAlphaChannelCheckbox"); });
    RunCommand("Edit.Undo");
    EXPECT_EQ(output->GetStatus(), kStatus_Ready);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    Interpret({source}, [](UI_Dialog& dialog) { Click(dialog, "ignoreAlphaChannelCheckbox"); });
    EXPECT_EQ(output->GetStatus(), kStatus_Ready);
}

TEST_F(Footage, AnEncodeBeginsAnewWhenItsSourceIsToBeReadInAnotherWay) {
    Source const source = Add(support::LongClip());
    Output const output = source->GetItemAt(0);
    RWTBatch::testhelp::SetRealTime(true);
    GetEncoder()->Start();
    WaitFor([] { return GetEncoder()->GetProgress() > 0; });
    RWTBatch::testhelp::SetRealTime(false);
    Interpret({source},
              [](UI_Dialog& dialog) { User::Type(*dialog.GetNodeForID("assumeFrameRateNumericTextEdit"), u"12,5"); });
    WaitFor([] { return !GetEncoder()->IsBusy(); });
    EXPECT_EQ(output->GetStatus(), kStatus_Done);
    EXPECT_EQ(support::RunProgram({"ffprobe", "-v", "error", "-select_streams", "v", "-show_entries",
                                   "stream=r_frame_rate", "-of", "csv=p=0", UTF16to8(output->GetOutputPath())}),
              "25/2\n");
}

TEST_F(Footage, OutputsWaitUntilTheDialogIsClosed) {
    Source const source = Add(Film(), {u"Phone", u"High Quality"}), other = Add(Film());
    Output const removed = source->GetItemAt(0), kept = source->GetItemAt(1);
    Interpret(
        {source},
        [&](UI_Dialog& dialog) {
            EXPECT_EQ(kept->GetStatus(), kStatus_Skipped);
            EXPECT_EQ(other->GetItemAt(0)->GetStatus(), kStatus_Ready);
            std::ignore = source->RemoveItem(removed->GetGuid());
            Click(dialog, "ignoreAlphaChannelCheckbox");
        },
        "cancelButton");
    EXPECT_EQ(kept->GetStatus(), kStatus_Ready);
    EXPECT_FALSE(source->GetFootageOverrideSettings());
}

TEST_F(Footage, ARateIsTypedRightAfterItsButtonWasPressed) {
    Source const source = Add(Film());
    Interpret({source}, [](UI_Dialog& dialog) {
        Click(dialog, "assumeFrameRateRadioButton");
        for (int const key : {Qt::Key_2, Qt::Key_4}) User::Press(key);
    });
    EXPECT_EQ(AssumedRate(source), 24);
}

TEST_F(Footage, RatesThatNoFilmHasAreRefused) {
    Source const source = Add(Film());
    Select({source});
    Answers answers;
    answers.Dialog([&](UI_Dialog& dialog) {
        for (char16_t const* const rate : {u"1000", u"0"}) {
            answers.Box(qelui::dialogs::messagebox::kOK);
            User::Type(*dialog.GetNodeForID("assumeFrameRateNumericTextEdit"), rate);
            Click(dialog, "okButton");
            EXPECT_EQ(dialog.GetResponse(), 0);
        }
        EXPECT_FALSE(source->GetFootageOverrideSettings());
        Click(dialog, "useFrameRateRadioButton");
        Click(dialog, "okButton");
    });
    ASSERT_TRUE(RunCommand("File.InterpretFootage"));
    EXPECT_EQ(answers.Seen().size(), 3u);
    EXPECT_EQ(AssumedRate(source), 0);
}

namespace {
// A source whose media have settings that the user can change.
struct CreatorWithSettings : IMediaCreator {
    explicit CreatorWithSettings(MediaCreatorType type) : type(type) {}
    MediaCreatorType GetMediaCreatorType() const override { return type; }
    UTF16String GetName() const override { return u"Camera"; }
    Result CreateMediaInfo(BE::IMediaInfoRef& info, MF::BinaryData&, BE::ISequenceRef& sequence) override {
        BE::IMediaInfoRef const made(new BE::IMediaInfo);
        made->hasVideo = made->hasSourceSettings = true;
        made->duration = {kTicksPerSecond};
        info = made;
        sequence = BE::SequenceFactory::CreateSequence(made);
        return ZKL::kResult_OK;
    }
    int ShowSourceSettingsDialog(MF::BinaryData& settings, BE::ISequenceRef) override { return show(settings); }
    void SerializeOut(BE::DataWriter&) const override {}
    void SerializeIn(unsigned, BE::DataReader&) override {}
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override { return {}; }
    ImmutableString GetClassName() const override { return ImmutableString("CreatorWithSettings"); }

    MediaCreatorType type;
    std::function<int(MF::BinaryData&)> show;
};
}  // namespace

TEST_F(Footage, SettingsOfASourceAreKeptWhenTheyAreAccepted) {
    Source const film = Add(Film());
    Select({film});
    EXPECT_FALSE(AskCommand("File.SourceSettings").enabled) << "a file has none";

    Ref<CreatorWithSettings> const creator(new CreatorWithSettings(kCreator_File));
    film->SetMediaCreator(creator);
    EXPECT_TRUE(film->GetMediaTypes().video);
    ASSERT_TRUE(AskCommand("File.SourceSettings").enabled);
    auto const answer = [&](std::string const& before, std::string const& after, int result) {
        bool wasShown = false;
        creator->show = [&](MF::BinaryData& settings) {
            wasShown = true;
            EXPECT_EQ(settings.AsText(), before);
            EXPECT_EQ(film->GetItemAt(0)->GetStatus(), kStatus_Skipped);
            settings = MF::BinaryData(after.data(), after.size());
            return result;
        };
        ASSERT_TRUE(RunCommand("File.SourceSettings"));
        EXPECT_TRUE(wasShown);
        EXPECT_EQ(film->GetItemAt(0)->GetStatus(), kStatus_Ready);
    };
    answer("", "exposure 1", 0);
    answer("exposure 1", "exposure 2", -1);
    answer("exposure 1", "exposure 3", 1);
}

TEST_F(Footage, OfAProjectIsReadAsTheProjectSays) {
    Source const film = Add(Film());
    Select({film});
    EXPECT_TRUE(AskCommand("File.InterpretFootage").enabled);
    film->SetMediaCreator(Ref<IMediaCreator>(new CreatorWithSettings(kCreator_Project)));
    EXPECT_TRUE(film->GetMediaTypes().video);
    EXPECT_FALSE(AskCommand("File.InterpretFootage").enabled);
}

TEST(Actions, AreExecutedUnderTheirNames) {
    struct Executor : BE::IExecutor {
        Result Execute(Ref<BE::IAction>, Ref<BE::IProperties> properties) override {
            EXPECT_TRUE(properties->GetValue(kPropertyKey_ActionID, id));
            EXPECT_TRUE(properties->GetValue(kPropertyKey_TextDescription, description));
            return ZKL::kResult_Failed;
        }
        UTF16String id, description;
    };
    Ref<Executor> const executor(new Executor);
    Ref<BE::IAction> const action(new BE::IAction);
    EXPECT_EQ(ExecuteAction(executor, action, u"cut", u"Cuts the film"), ZKL::kResult_Failed);
    EXPECT_EQ(executor->id, u"cut");
    EXPECT_EQ(executor->description, u"Cuts the film");
    EXPECT_THROW(ExecuteAction(executor, action, u"", u"Cuts the film"), qelcore::config::Error);
    EXPECT_THROW(ExecuteAction({}, action, u"cut", u""), qelcore::config::Error);
}
