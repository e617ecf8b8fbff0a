// What cells of trees are made of.
#include <gmock/gmock.h>

#include "frontend/src/Core/PopupLink.h"
#include "platform/services/RWTUI/PresetChoice.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/toolkit/TestHelp.h"
#include "tests/toolkit/ShownWindow.h"

using namespace RWT::Frontend;
using namespace qelui::controls;
using qelui::testhelp::User;
using testing::ElementsAre;

// The cell starts as plain text. Setting the two callbacks turns it into a list to pick from and a
// link to click.
TEST(PopupLink, IsTextUntilSomebodyHearsIt) {
    ShownWindow window;
    Ptr<PopupLink> const cell = window.Add(Ptr<PopupLink>(new PopupLink(kCutEnd)), 20);
    cell->GetPopup().AddItem(u"One");
    cell->GetPopup().AddItem(u"Another");
    cell->SetText(u"One", u"One of two");
    auto const leftOf = [&](std::size_t child) { return cell->GetChild(child)->UI_GetLocalRectF(true).x; };
    EXPECT_FALSE(cell->GetPopup().UI_IsShown());
    // Measured before any callback is set: the text starts at the left edge as long as there is
    // nothing to pick.
    EXPECT_EQ(leftOf(1), 5) << "no room is kept for the arrow";

    std::vector<std::string> heard;
    cell->NotifyWhenPicked([&](auto*) { heard.push_back("picked"); });
    cell->NotifyWhenClicked([&](auto*) { heard.push_back("clicked"); });
    qelui::testhelp::RunEvents();
    User::Pick(cell->GetPopup(), 1);
    UI_Node& link = *cell->GetChild(2);
    EXPECT_EQ(link.UI_GetToolTip(), u"One of two");
    User::Click(link);
    // A pick is not also heard as a click, nor a click as a pick: each action adds exactly one
    // word.
    EXPECT_THAT(heard, ElementsAre("picked", "clicked"));

    EXPECT_LT(link.UI_GetLocalRectF().width, 50) << "only the text can be clicked";
    cell->SetText(UTF16String(200, u'x'), {});
    // Two hundred letters do not fit and have to be cut. The right edge of the link, its x plus
    // its width, may reach 196 at most.
    EXPECT_LE(link.UI_GetLocalRectF(true).x + link.UI_GetLocalRectF().width, 200 - 4);
}

// The same popup is filled three times: for a system preset, for a preset that no list has, and
// for that preset once it is saved.
TEST(PresetChoice, ListsTheUsersPresetsBeforeTheSystems) {
    auto const format =
        EncoderHost::FindExporter(EncoderHost::GetDefaultEncoderFileType(), EncoderHost::GetDefaultEncoderClassID());
    auto const system = EncoderHost::InstantiatePresetManager(format)->GetSystemPresets();
    std::vector<UTF16String> names;
    for (auto const& preset : system) names.push_back(preset.GetPresetName(true));

    Ptr<UI_Popup> const popup = new UI_Popup;
    RWT::PresetChoice choice;
    // The second preset is used because the first could be shown by mere default; the value has to
    // follow the choice.
    choice.SetPreset(system[1].GetPreset());
    choice.FillPopup(*popup);
    EXPECT_EQ(popup->GetItems(), names);
    EXPECT_EQ(popup->GetValueString(), choice.GetName());

    auto const mine = system[0].GetPreset()->Copy(false);
    mine->SetName(u"Mine");
    choice.SetPreset(mine);
    choice.FillPopup(*popup);
    // A preset outside the lists goes to the top as "Custom", with an empty entry between it and
    // the system's presets, which keep their order.
    names.insert(names.begin(), {u"Custom", u""});
    EXPECT_EQ(popup->GetItems(), names);
    EXPECT_EQ(popup->GetValueString(), u"Custom");

    UTF16String const folder = RWT::foundation::AppUtils::GetUserPresetDir().FullPath();
    EncoderHost::FileBasedPresetHandler::WritePresetToFile(mine, folder + u"/Mine.epr");
    // Writing the file does not change the choice by itself. The lists are read again here, and
    // true says that something in them is new.
    EXPECT_TRUE(choice.ReadListsAnew());
    choice.FillPopup(*popup);
    // The name replaces "Custom" in the same place, and the empty entry stays below it.
    names[0] = u"Mine";
    EXPECT_EQ(popup->GetItems(), names);
    EXPECT_EQ(popup->GetValueString(), u"Mine");
}
