// The queue panel's controls.
#include <gmock/gmock.h>

#include <Qt>
#include <filesystem>

#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/BE/Backend.h"
#include "platform/media/TestHelp.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "tests/frontend/Questions.h"
#include "tests/support/Clips.h"
#include "tests/support/SessionFixture.h"

using namespace RWT::Frontend;
using namespace qelui::controls;
using RWT::foundation::CPreferences;
using testing::StartsWith;

namespace {
// A renderer with just an id and a name, enough to be listed, chosen and recognised again.
struct Device : ML::IAcceleratedRendererModule {
    Device(Guid id, UTF16String name) : id(id), name(std::move(name)) {}
    Guid GetID() const override { return id; }
    UTF16String GetDisplayName() const override { return name; }
    UTF8String GetDecoderOption() const override { return "none"; }
    Guid id;
    UTF16String name;
};
}  // namespace

class QueuePanel : public SessionFixture {
protected:
    // Looks the control up in the open panel on each call. A reference from before Restart belongs
    // to the former panel, so it has to be fetched again afterwards.
    template <class T> T& Control(std::string const& id) {
        return *OpenPanel(sPanelTabType_Queue.c_str())->GetTypedControlForID<T>(id);
    }
    UI_PictureButton& Button(std::string const& name) { return Control<UI_PictureButton>("UI_PictureButton_" + name); }
    // The panel takes over changed settings when this message arrives, so tests that change
    // something behind its back have to send it.
    void PreferencesChanged() {
        ZKL::StationUtils::BroadcastMessage(Frontend()->GetStationID(), UpdateFromPreferences{});
    }
};

TEST_F(QueuePanel, ButtonsRunTheirCommands) {
    for (char const* name : {"AddOutput", "Duplicate", "Remove", "Stop", "Play"})
        EXPECT_TRUE(Button(name).UI_IsDisabled()) << name << " in an empty queue";
    support::TempFolder const folder;
    std::filesystem::copy(support::PlainClip(), folder / "a.mp4");
    Questions answers;
    // Queued before the click, which opens the file picker.
    answers.Files({File(UTF8to16(folder / "a.mp4"))});
    User::Click(Button("Add"));
    WaitFor([] { return RWTBatch::GetBatchInstance()->GetItemGroupCount() == 1; });
    // The group is in the queue, but the buttons may still have to hear of it.
    RunEvents();

    EXPECT_THAT(UTF16to8(Button("Play").UI_GetToolTip()), StartsWith("Start Queue ("));
    // Keeps the short clip from being finished before the second click, which would then start the
    // queue and not pause it.
    RWTBatch::testhelp::SetRealTime(true);
    User::Click(Button("Play"));
    WaitFor([] { return RWTBatch::GetBatchInstance()->GetBatchEncoder()->IsEncodingItem(); });
    EXPECT_THAT(UTF16to8(Button("Play").UI_GetToolTip()), StartsWith("Pause Queue ("));
    User::Click(Button("Play"));
    EXPECT_THAT(UTF16to8(Button("Play").UI_GetToolTip()), StartsWith("Continue Queue ("));
}

TEST_F(QueuePanel, ADoubleClickBesideTheRowsAddsFiles) {
    Answers answers;
    answers.Files({});
    User::DoubleClick(Control<BatchUI>("BatchTree"));
    // The one thing seen is the file picker. It gives back no files, so nothing is added.
    EXPECT_EQ(answers.Seen().size(), 1u);
}

TEST_F(QueuePanel, WatchFoldersAreAutomaticOrNot) {
    auto& box = Control<UI_Checkbox>("UI_Checkbox_Auto");
    EXPECT_TRUE(box.IsChecked());
    std::string const second = "\nWatch Folder items will continue to process";
    EXPECT_THAT(UTF16to8(Button("Stop").UI_GetToolTip()), testing::EndsWith(second));
    User::Click(box);
    // Starts as true, the opposite of what is expected, so a call to Get that leaves it alone
    // would be noticed.
    bool on = true;
    EXPECT_TRUE(CPreferences::GetInstance()->Get(RWT::foundation::sPrefAutomateWatchFolderJobs, on));
    EXPECT_FALSE(on);
    EXPECT_THAT(UTF16to8(Button("Stop").UI_GetToolTip()), testing::Not(testing::EndsWith(second)));
    Restart();
    EXPECT_FALSE(Control<UI_Checkbox>("UI_Checkbox_Auto").IsChecked());
}

TEST_F(QueuePanel, TheRendererIsTheOneChosen) {
    auto& popup = Control<UI_Popup>("UI_Popup_Renderer");
    // Fresh ids cannot match a renderer that was stored before.
    Guid const ids[] = {Guid::CreateUnique(), Guid::CreateUnique()};
    ML::testhelp::SetAcceleratedRendererModules({Ref<ML::IAcceleratedRendererModule>(new Device(ids[0], u"One")),
                                                 Ref<ML::IAcceleratedRendererModule>(new Device(ids[1], u"Two"))});
    PreferencesChanged();
    // Two devices and the software renderer, which comes last and so has index 2.
    ASSERT_EQ(popup.GetItems().size(), 3u);
    EXPECT_EQ(popup.GetValue(), 2) << "software only";
    // A choice must take effect at once and also be stored, so both places are checked.
    User::Pick(popup, 1);
    EXPECT_EQ(ML::GetCurrentAcceleratedSequenceRendererID(), ids[1]);
    Guid stored;
    EXPECT_TRUE(BE::GetBackend()->GetValue(BE::kPrefsAcceleratedRendererOverridenIdentifier, stored));
    EXPECT_EQ(stored, ids[1]);

    qelui::testhelp::Answers answers;
    answers.Dialog([](UI_Dialog& preferences) {
        User::Pick(*preferences.GetTypedControlForID<UI_Popup>("UI_PopupRenderer"), 0);
        // Return confirms the dialog. The popup in the panel then has to follow without a message
        // from the test.
        User::Press(Qt::Key_Return);
    });
    RunCommand("Edit.Preferences");
    EXPECT_EQ(ML::GetCurrentAcceleratedSequenceRendererID(), ids[0]);
    EXPECT_EQ(popup.GetValue(), 0);

    ML::testhelp::SetAcceleratedRendererModules({});
    PreferencesChanged();
    EXPECT_EQ(popup.GetItems().size(), 1u);
    // With the software renderer alone there is nothing to choose.
    EXPECT_TRUE(popup.UI_IsDisabled());
}

TEST_F(QueuePanel, TheQueueTimeIsShownOnRequest) {
    auto& time = Control<UI_StaticText>("UI_StaticText_ElapsedQTimeValue");
    // The parent is checked because the value is shown and hidden together with what surrounds it.
    EXPECT_FALSE(time.UI_GetParentNode()->UI_IsShown());
    CPreferences::GetInstance()->Set(RWT::foundation::sPrefKeyDisplayElapsedQueueTime, true);
    PreferencesChanged();
    EXPECT_TRUE(time.UI_GetParentNode()->UI_IsShown());
    // 3723 seconds are 1 hour (3600), 2 minutes (120) and 3 seconds.
    ZKL::StationUtils::BroadcastMessage(Frontend()->GetStationID(), UpdateElapsedEncodingTimeQueueText{3723});
    EXPECT_EQ(time.GetValue(), u"01:02:03");
}
