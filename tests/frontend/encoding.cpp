// The Encoding panel while real clips encode. They encode as slowly as they play, so each state lasts.
#include <gmock/gmock.h>

#include <QImage>
#include <QWidget>
#include <filesystem>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Panels/EncodeUIManager.h"
#include "platform/core/TestHelp.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/TestHelp.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/controls/ScrollView.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

using namespace std::chrono_literals;
using namespace qelui::controls;
using RWTBatch::GetBatchInstance;
using testing::_;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

// Runs the real encoder against an open Encoding panel and compares what the panel shows with the
// encoder's state. The fixture opens the panel, puts clips into the queue and reads texts, views
// and pixels back; the tests start the queue or broadcast messages on the encoder's or the
// frontend's station. Encoder and batch are reached through a global instance, so each test sets
// the pace anew and stops the encoder at its end. Tests that check times start a TestClock and
// advance it, rather than wait.
class EncodingPanel : public QueueRows {
protected:
    // Nested, so that it may call the protected Head(); defined below, once the fixture is
    // complete.
    class HeadLog;

    EncodingPanel() {
        RWTBatch::testhelp::SetRealTime(true);
        Open();
    }
    // This body runs before mPanel and the base class are destroyed, so the encoder stops while
    // the panel still exists.
    ~EncodingPanel() override { Encoder()->Stop(true); }

    void Open() { mPanel = OpenPanel(RWT::Frontend::sPanelTabType_Encoding.c_str()); }
    // mPanel keeps pointing to the closed panel, so Open() has to come before the next Find(),
    // Head() or Views().
    void Close() { mPanel->GetWorkspace()->ClosePanel(mPanel.get()); }

    static Ref<RWTBatch::IBatchEncoder> Encoder() { return GetBatchInstance()->GetBatchEncoder(); }

    // Ten seconds, red above and blue below.
    static std::string RedAndBlue() {
        // The picture is 180 rows high and the blue box starts at row 90, so the colours meet
        // exactly halfway.
        return support::MakeClip("redblue.mp4", {"-f", "lavfi", "-i", "color=red:d=10:s=320x180:r=25", "-vf",
                                                 "drawbox=0:90:320:90:blue:fill"});
    }
    Source AddFilm(std::string const& name, std::vector<std::u16string> const& presets = {u"Phone"},
                   std::string const& clip = RedAndBlue()) {
        // copy_file throws if the target exists, so a test needs a different name for each film.
        // The copy also gives the source the name that the head is expected to show.
        std::filesystem::copy_file(clip, mFolder / name);
        return Add(mFolder / name, presets);
    }
    void StartAndWaitForProgress() {
        ASSERT_TRUE(RunCommand("File.StartQueue"));
        // For one clip of ten seconds at playing speed, 0.01 is reached after about a tenth of a
        // second, which leaves nearly the whole encode for the test.
        WaitFor([] { return Encoder()->GetProgress() > 0.01f; });
    }

    template <class T = UI_Node> T* Find(char const* id) { return mPanel->GetTypedControlForID<T>(id); }
    // The result of Find is used unchecked: the id has to belong to a static text of the panel.
    std::string Text(char const* id) { return UTF16to8(Find<UI_StaticText>(id)->GetValue()); }
    // Tests index into this: 0 is the source or current operation, 1 the count, 2 the elapsed and
    // 3 the remaining time.
    std::vector<std::string> Head() {
        return {Text("UI_StaticText_GroupName"), Text("UI_StaticText_GroupCount"), Text("UI_StaticText_ElapsedTime"),
                Text("UI_StaticText_EstRemaining")};
    }

    // The views of the outputs, in the order of reading.
    std::vector<UI_SubView*> Views() {
        auto* const content = Find<UI_ScrollView>("UI_ScrollView_Container")->GetContentView();
        std::vector<UI_SubView*> views;
        // The children lie in reverse order of reading, so the loop goes from the last to the
        // first: with three it takes 2, 1, 0. Counting from the size down to 1 keeps the unsigned
        // index from wrapping, also when there are none. The pointers are good only until the
        // views are rebuilt, so tests call Views() again after a change.
        for (std::size_t i = content->GetChildCount(); i > 0; --i)
            views.push_back(dynamic_cast<UI_SubView*>(content->GetChild(i - 1)));
        return views;
    }
    static std::string Text(UI_SubView& view, char const* id) {
        return UTF16to8(view.GetTypedControlForID<UI_StaticText>(id)->GetValue());
    }

    // What stands at this height of a node, from 0 to 1, in the middle: "red", "blue" or "other".
    static std::string ColorAt(UI_Node& node, double height) {
        QImage const picture = qelui::native::GetWidget(node)->grab().toImage();
        // With 180 rows, 0.25 reads row 45 and 0.75 row 135. The height has to stay below 1, which
        // would be one row past the end.
        QColor const color = picture.pixelColor(picture.width() / 2, int(picture.height() * height));
        // The bounds leave room for colours shifted by lossy encoding. White or black fails both
        // checks and counts as "other".
        if (color.red() > 200 && color.blue() < 60) return "red";
        return color.blue() > 200 && color.red() < 60 ? "blue" : "other";
    }

    Ptr<qelworkspace::workspace::TabPanel> mPanel;
};

// The texts of the head, each time that they are other ones.
class EncodingPanel::HeadLog : public ZKL::Listener {
public:
    explicit HeadLog(EncodingPanel& test) : mTest(test) {
        ZKL::StationUtils::AddListener(Encoder()->GetStationID(), this);
    }
    void ListenToMessage(ZKL::Message const&) override {
        std::string const now = mTest.Head()[0] + " | " + mTest.Head()[1];
        // Only neighbours are compared, so a text that comes back later is logged again, as the
        // empty head is at the end of a queue.
        if (mTexts.empty() || mTexts.back() != now) mTexts.push_back(now);
    }
    std::vector<std::string> const& Texts() const { return mTexts; }

private:
    EncodingPanel& mTest;
    std::vector<std::string> mTexts;
};

TEST_F(EncodingPanel, FollowsAnOutput) {
    EXPECT_THAT(Head(), ElementsAre("", "", "", ""));
    EXPECT_TRUE(Views().empty());
    AddFilm("a film.mp4");
    StartAndWaitForProgress();
    qelcore::testhelp::TestClock clock;
    // 75 seconds are 00:01:15. The prefix expected below takes 10 to 19, which leaves almost five
    // seconds for the time the encode has really run.
    clock.Advance(75s);
    // Makes the encoder report at the new time, so that the head is refreshed without waiting for
    // its next message.
    Encoder()->AnnounceCurrentEncode();
    EXPECT_THAT(Head(), ElementsAre("Source: a film.mp4", "1 output encoding", StartsWith("Elapsed: 00:01:1"),
                                    StartsWith("Remaining: ")));
    // The bar counts in thousandths: a progress of 0.25 is 250.
    EXPECT_EQ(Find<UI_ProgressBar>("UI_ProgressBar_Batch")->GetValue(), unsigned(Encoder()->GetProgress() * 1000));

    ASSERT_EQ(Views().size(), 1u);
    UI_SubView& view = *Views()[0];
    // The output goes into the folder of its source, where the plain name is already taken.
    EXPECT_EQ(Text(view, "UI_StaticText_FileName_Value"), "a film_1.mp4");
    EXPECT_EQ(Text(view, "UI_StaticText_FilePath_Value"), mFolder.Path());
    EXPECT_EQ(Text(view, "UI_StaticText_Preset_Value"), "Phone");
    // A single output fills the whole width; several become tiles, as a later test shows.
    EXPECT_EQ(view.UI_GetLocalRectF().width, Find<UI_ScrollView>("UI_ScrollView_Container")->UI_GetLocalRectF().width);

    UI_Node& picture = *view.GetNodeForID("UI_SubView_Preview");
    // Every try moves the clock on as well, because under a TestClock waiting alone may not bring
    // the next picture due.
    WaitFor([&] {
        clock.Advance(250ms);
        return ColorAt(picture, 0.25) != "other";
    });
    // Both halves are checked, so a picture that is upside down or of one colour fails.
    EXPECT_EQ(ColorAt(picture, 0.25), "red");
    EXPECT_EQ(ColorAt(picture, 0.75), "blue");
}

TEST_F(EncodingPanel, TheTimeGoesOnWhileTheEncoderSaysNothing) {
    AddFilm("film.mp4");
    StartAndWaitForProgress();
    qelcore::testhelp::TestClock clock;
    clock.Advance(75s);
    // Here the manager updates the times itself; no announcement is requested from the encoder,
    // unlike in the test above.
    RWT::Frontend::GetEncodeUIManager()->DoGroupTimeUpdate();
    EXPECT_THAT(Text("UI_StaticText_ElapsedTime"), StartsWith("Elapsed: 00:01:1"));

    Encoder()->Stop(true);
    RunEvents();
    EXPECT_EQ(Find<UI_ScrollView>("UI_ScrollView_Container")->GetContentRectF().height, 0) << "nothing to scroll to";
}

// Pausing and going on rebuild the views inside the encoder's messages.
TEST_F(EncodingPanel, APauseKeepsTimesAndPicture) {
    auto const group = AddFilm("film.mp4", {u"Phone", u"Phone"});
    StartAndWaitForProgress();
    qelcore::testhelp::TestClock clock;
    clock.Advance(1s);
    // A picture has to be there before the pause, or there would be nothing to keep.
    WaitFor([&] { return Views().size() == 2 && ColorAt(*Views()[0], 0.25) == "red"; });
    // The same command starts, pauses and resumes: this second call pauses, the third one below
    // goes on.
    RunCommand("File.StartQueue");
    ASSERT_EQ(Encoder()->GetEncoderStatus(), RWTBatch::kEncoder_Paused);
    ASSERT_EQ(Views().size(), 2u);
    EXPECT_EQ(ColorAt(*Views()[0], 0.25), "red");

    clock.Advance(1h);
    RunCommand("File.StartQueue");
    EXPECT_EQ(Views().size(), 2u);
    // The hour of the pause does count as elapsed time.
    EXPECT_THAT(Head(), ElementsAre("Source: film.mp4", "2 outputs encoding", StartsWith("Elapsed: 01:00:0"), _));
    // What is still to do takes no longer because of the pause.
    WaitFor([] { return Encoder()->GetProgress() > 0.1f; });
    clock.Advance(1s);
    Encoder()->AnnounceCurrentEncode();
    // The prefix allows less than ten minutes. If the paused hour went into the estimate, 3600
    // seconds for a tenth of the work would leave about nine hours.
    EXPECT_THAT(Head()[3], StartsWith("Remaining: 00:0"));

    // The user takes one of them out of the queue.
    GetBatchInstance()->RemoveItem(group->GetGuid(), group->GetItemAt(0)->GetGuid());
    clock.Advance(1s);
    Encoder()->AnnounceCurrentEncode();
    EXPECT_EQ(Head()[1], "1 output encoding");
    Encoder()->Stop(true);
    EXPECT_TRUE(Views().empty());
}

TEST_F(EncodingPanel, ShowsSeveralOutputsAsTilesAlsoWhenItOpensLate) {
    Close();
    AddFilm("film.mp4", {u"Phone", u"High Quality", u"Small File"});
    StartAndWaitForProgress();
    // The panel was closed when the encode began, so it has to build head and views from the
    // encoder's present state, not from the start messages.
    Open();
    EXPECT_THAT(Head(), ElementsAre("Source: film.mp4", "3 outputs encoding", StartsWith("Elapsed: 00:00:0"), _));

    auto const places = [&] {
        std::string text;
        for (UI_SubView const* view : Views()) {
            RectF const rect = view->UI_GetLocalRectF(true);
            text += std::to_string(int(rect.x)) + "," + std::to_string(int(rect.y)) + " ";
        }
        return text;
    };
    // It fills the window, whatever stands beside it otherwise.
    mPanel->GetWorkspace()->SetFocusedTabPanel(mPanel.get());
    mPanel->GetWorkspace()->ToggleMaximization();
    QWidget* const window = qelui::native::GetWidget(*mPanel)->window();
    window->resize(1000, 800);
    RunEvents();
    // Tiles stand 205 apart. At a width of 1000 all three fit into one row; at 500 the third,
    // which would begin at 410, no longer fits and moves to a second row at 145.
    EXPECT_EQ(places(), "0,0 205,0 410,0 ");
    window->resize(500, 800);
    RunEvents();
    EXPECT_EQ(places(), "0,0 205,0 0,145 ");

    auto const group = GetBatchInstance()->GetItemGroupAt(0);
    for (unsigned i = 0; i < 3; ++i) {
        // Matching tile i with item i of the group also proves that the tiles follow the order of
        // the queue.
        std::string const tip = UTF16to8(Views().at(i)->GetNodeForID("UI_SubView_MiniPreview")->UI_GetToolTip());
        std::string const preset = UTF16to8(group->GetItemAt(i)->GetPreset()->GetName());
        EXPECT_THAT(tip, AllOf(StartsWith("File Name: film_"), HasSubstr("\nPreset: " + preset + "\n\nVideo: H.264")));
    }
}

TEST_F(EncodingPanel, GoesFromSourceToSourceAndIsEmptyAtTheEnd) {
    // This test has to reach the end of the queue, so it gives up the playing speed set by the
    // fixture.
    RWTBatch::testhelp::SetRealTime(false);
    HeadLog const log(*this);
    AddFilm("first.mp4", {u"Phone"}, support::PlainClip());
    AddFilm("second.mp4", {u"Phone", u"Small File"}, support::PlainClip());
    auto const output = AddFilm("third.mp4", {u"Phone"}, support::PlainClip())->GetItemAt(0);
    // The settings change on a copy, which only this output then uses. As it does not transcode,
    // the head counts a file copying instead of an output encoding.
    auto const copies = output->GetPreset()->Copy(false);
    copies->SetIngestPreset(true);
    copies->SetIngestSettings({.copyDestination = qelcore::utility::UTF8to16(mFolder / "copies"), .transcodes = false});
    output->SetPreset(copies);
    ASSERT_TRUE(RunCommand("File.StartQueue"));
    WaitFor([] { return !Encoder()->IsBusy(); });
    // The second source appears twice because its two outputs do not end together: the count falls
    // from 2 to 1 before the third source begins.
    EXPECT_THAT(log.Texts(),
                ElementsAre(" | ", "Source: first.mp4 | 1 output encoding", "Source: second.mp4 | 2 outputs encoding",
                            "Source: second.mp4 | 1 output encoding", "Source: third.mp4 | 1 file copying", " | "));
    EXPECT_THAT(Head(), ElementsAre("", "", "", ""));
    EXPECT_TRUE(Views().empty());
}

// A source is fetched before its encode, and files are delivered after it.
TEST_F(EncodingPanel, ShowsTheWorkAroundAnEncode) {
    // Broadcasts on the encoder's own station, so the panel receives these messages the way it
    // receives real ones.
    auto const say = [](auto const& message) {
        ZKL::StationUtils::BroadcastMessage(Encoder()->GetStationID(), message);
    };
    auto* const bar = Find<UI_ProgressBar>("UI_ProgressBar_Batch");
    auto const group = AddFilm("film.mp4", {u"Phone", u"Phone"}), other = AddFilm("other.mp4");
    say(RWTBatch::PreEncodeOperationProgressMessage{group->GetItemAt(0), u"Loading Film", 0, false});
    EXPECT_EQ(Head()[0], "Loading Film");
    // At this point no amount is known, so the bar shows that instead of a value; the closing
    // message below clears both text and bar.
    EXPECT_TRUE(bar->IsValueUnknown());
    say(RWTBatch::PreEncodeOperationProgressMessage{group->GetItemAt(0), u"Loading Film", 1, true});
    EXPECT_EQ(Head()[0], "");
    EXPECT_FALSE(bar->IsValueUnknown());

    StartAndWaitForProgress();
    // This output belongs to a source that is not being encoded, so the head must stay as it is.
    say(RWTBatch::OperationProgressMessage{other->GetItemAt(0), u"Other", 0.5, true});
    EXPECT_EQ(Head()[0], "Source: film.mp4");
    // An output of the current source does take over head and bar, 0.5 becoming 500, but only its
    // own tile shows the text.
    say(RWTBatch::OperationProgressMessage{group->GetItemAt(1), u"Uploading", 0.5, true});
    EXPECT_EQ(Head()[0], "Uploading");
    EXPECT_EQ(bar->GetValue(), 500u);
    ASSERT_EQ(Views().size(), 2u);
    EXPECT_EQ(Text(*Views()[1], "UI_StaticText_MiniRemainingTime"), "Uploading");
    EXPECT_NE(Text(*Views()[0], "UI_StaticText_MiniRemainingTime"), "Uploading");
}

// Its second output begins when the first one has encoded for a while.
TEST_F(EncodingPanel, CountsTheTimeOfAnOutputFromItsBegin) {
    // Keeps the remaining time of the latest message; earlier ones are overwritten.
    struct Remaining : ZKL::Listener {
        void ListenToMessage(ZKL::Message const& message) override {
            if (auto const* const times = message.As<RWT::Frontend::UpdateEncodingTimesForItem>())
                seconds = times->remaining;
        }
        double seconds = 0;
    } last;
    ZKL::StationUtils::AddListener(Frontend()->GetStationID(), &last);
    auto const say = [](auto const& message) {
        ZKL::StationUtils::BroadcastMessage(Encoder()->GetStationID(), message);
    };
    auto const group = AddFilm("film.mp4", {u"Phone", u"Phone"});
    qelcore::testhelp::TestClock clock;
    // The queue is never started here. Start and progress come only from these messages, so the
    // times depend on the clock alone.
    say(RWTBatch::NewItemEncodeStartedMessage{group->GetItemAt(0)});
    clock.Advance(100s);
    say(RWTBatch::NewItemEncodeStartedMessage{group->GetItemAt(1)});
    for (float const progress : {0.1f, 0.2f, 0.3f}) {
        clock.Advance(1s);
        say(RWTBatch::EncodingItemProgressMessage{group->GetItemAt(1), progress});
    }
    // Three seconds for 0.3 make ten in all, so seven remain. Counted from the first output's
    // start it would be 103 seconds for 0.3, leaving about 240.
    EXPECT_NEAR(last.seconds, 7, 0.01);
}

TEST_F(EncodingPanel, AsksForNoPictureThatNobodySees) {
    auto* const triangle = Find<UI_DisclosureTriangleButton>("UI_PreviewButton");
    User::Click(*triangle);
    // Folded, the area keeps a height of 15. The new panel opened below has to come up folded too.
    EXPECT_EQ(Find("UI_OutputBackground")->UI_GetLocalRectF().height, 15);
    Close();
    Open();
    EXPECT_EQ(Find<UI_DisclosureTriangleButton>("UI_PreviewButton")->GetValue(), 0);

    auto const output = AddFilm("film.mp4")->GetItemAt(0);
    StartAndWaitForProgress();
    // A tenth of the clip gives a picture time to arrive if one had been requested, so its absence
    // means something.
    WaitFor([] { return Encoder()->GetProgress() > 0.1f; });
    EXPECT_FALSE(Encoder()->GetPreviewFrame(output));
    User::Click(*Find("UI_PreviewButton"));
    WaitFor([&] { return bool(Encoder()->GetPreviewFrame(output)); });
}

TEST_F(EncodingPanel, CountsDownToAStartByItself) {
    // Compares whole pictures of the panel, so the test needs no control id and notices any
    // visible change.
    auto const picture = [&] { return qelui::native::GetWidget(*mPanel)->grab().toImage(); };
    auto const say = [&](double seconds, bool show) {
        ZKL::StationUtils::BroadcastMessage(Frontend()->GetStationID(),
                                            RWT::Frontend::UpdateDelayStartQueueText{seconds, show});
    };
    QImage const idle = picture();
    say(75.8, true);
    QImage const counting = picture();
    EXPECT_NE(counting, idle);
    // 75.8 and 75.2 lie in the same whole second and must look alike, while 74.9 is in the next.
    // Rounding to the nearest would show 76 and 75 and fail here.
    say(75.2, true);
    EXPECT_EQ(picture(), counting);
    say(74.9, true);
    EXPECT_NE(picture(), counting);
    say(0, false);
    // Ending the countdown has to bring back exactly the picture from before it.
    EXPECT_EQ(picture(), idle);
}
