/*
 * Works the preset panel of the running program for tests and reads it back as text. The
 * constructor makes room for the panel and waits until the tree is at rest; the same wait, Settle,
 * follows each StartAgain and ListsChanged. A test puts preset files into the user's folder with
 * Write and then calls ListsChanged to tell the manager. Shown and PlaceOf describe rows as
 * strings, while Find gives a row itself, for example for StartRename.
 */
#pragma once

#include <gmock/gmock.h>

#include <QDockWidget>
#include <QMainWindow>
#include <QTest>
#include <string>
#include <vector>

#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Panels/TextEditSearch.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "tests/support/SessionFixture.h"

// The preset browser as the user sees it, and the folder of his presets.
class PresetBrowser : public SessionFixture {
public:
    // Until workers and main thread have nothing to do for the tree.
    static void Settle() {
        // A progress of 1 means that the update is complete. After a minute the test is marked as
        // failed but goes on.
        EXPECT_TRUE(QTest::qWaitFor(
            [] { return RWT::Frontend::GetPresetsUIManager()->GetCurrentUpdateProgress() == 1; }, 60000));
        // Finished work can leave events for the main thread, and these can start new work, so one
        // turn would not be enough.
        for (int turn = 0; turn < 3; ++turn) {
            EXPECT_TRUE(qelcore::threads::WaitForExecutors(10000));
            qelui::testhelp::RunEvents();
        }
    }

protected:
    using Lines = std::vector<std::string>;

    PresetBrowser() {
        // All columns have room, so that the hand reaches them.
        RWT::UIUtils::GetTopLevelMainWindow()->UI_SetLocalRectF({0, 0, 2800, 900});
        Settle();
        auto& window = static_cast<QMainWindow&>(*qelui::native::MainWindow());
        // The two widths add up to the 2800 given to the window above.
        window.resizeDocks(
            {window.findChild<QDockWidget*>("PresetsPanel"), window.findChild<QDockWidget*>("QueuePanel")}, {1900, 900},
            Qt::Horizontal);
        RunEvents();
        QTest::mouseRelease(&window, Qt::LeftButton);
    }

    RWT::Frontend::PresetsUIManager& Manager() { return *RWT::Frontend::GetPresetsUIManager(); }
    // Asks for the panel on each call and keeps no reference, so a control is looked up anew after
    // a restart. T must be the type the control really has.
    template <class T> T& Control(std::string const& id) {
        return *OpenPanel(RWT::Frontend::sPanelTabType_Presets.c_str())->GetTypedControlForID<T>(id);
    }
    RWT::Frontend::PresetsUI& Tree() { return Control<RWT::Frontend::PresetsUI>("PresetTree"); }

    // Tests use this rather than Restart alone, so that they do not read a tree that is still
    // being filled.
    void StartAgain(std::function<void()> meanwhile = {}) {
        Restart(meanwhile);
        Settle();
    }

    static std::string File(std::string const& name) {
        return qelcore::utility::UTF16to8(RWTBatch::GetUserPresetsPath()) + "/" + name + ".epr";
    }
    // The default id is made anew for each call, so presets of the same name still differ. Nothing
    // is escaped: name and folder must not contain quotes, & or <. The text in more lands inside
    // the opening tag and has to begin with a blank.
    static std::string PresetText(std::string const& name, std::string const& folder = {},
                                  Guid const& id = Guid::CreateUnique(), std::string const& more = {}) {
        return "<preset version=\"1\" id=\"" + qelcore::utility::UTF16to8(id.AsString()) + "\" name=\"" + name +
               "\" format=\"h264\"" + (folder.empty() ? "" : " folder=\"" + folder + "\"") + more +
               "><video width=\"1280\" height=\"720\" bitrate=\"3\"/><audio bitrate=\"128\"/></preset>";
    }
    // The name serves for both the file and the preset. Writing it again gives the preset a new
    // id.
    static void Write(std::string const& name, std::string const& folder = {}) {
        support::WriteFile(File(name), PresetText(name, folder));
    }
    // The engine says so when it has written one.
    void ListsChanged() {
        Manager().OnUserPresetListChanged();
        Settle();
    }

    // All rows that can be seen or scrolled to, "  " in front for each group around them.
    Lines Shown() {
        Lines lines;
        for (auto const& row : Tree().GetOpenedRows()) {
            std::string line =
                qelcore::utility::UTF16to8(static_cast<RWT::Frontend::PresetsUIItem&>(*row).GetPresetName());
            // A top row has no parent and stays as it is; a row two levels below it gets four
            // blanks.
            for (auto above = row->GetParentRow(); above; above = above->GetParentRow()) line.insert(0, "  ");
            lines.push_back(line);
        }
        return lines;
    }
    // Looks through the user's presets before those of the system, and the first row with exactly
    // this name wins. The walk itself goes on after a match, so found is checked each time. The
    // result is null when there is none.
    RWT::Frontend::PresetRow Find(std::string const& name) {
        RWT::Frontend::PresetRow found;
        for (RWT::Frontend::PresetRow const& top :
             {Manager().GetUserPresetsFolder(), Manager().GetSystemPresetsFolder()})
            top->ForEachRow([&](RWT::Frontend::PresetsUIItem& row) {
                if (!found && row.GetPresetName() == qelcore::utility::UTF8to16(name)) found = &row;
            });
        return found;
    }
    // "User Presets & Groups/Web/Films"
    std::string PlaceOf(std::string const& name) {
        std::string place;
        RWT::Frontend::PresetRow row = Find(name);
        // Starts at the parent, so the row's own name is not part of the place. From inside out
        // the text grows from "/Films" to "/Web/Films", and the top row, which has no parent, goes
        // in front without a slash. Unknown names and top rows give "".
        for (row = row ? row->GetPresetsUIItemParentRow() : row; row; row = row->GetPresetsUIItemParentRow())
            place.insert(0, (row->GetParentRow() ? "/" : "") + qelcore::utility::UTF16to8(row->GetPresetName()));
        return place;
    }
    void Search(char16_t const* text) {
        qelui::testhelp::User::Type(Control<qelui::controls::UI_TextEditSearch>("SearchField"), text);
        qelui::testhelp::RunEvents();
    }
    static qelui::controls::UI_TextEdit* FieldWithFocus() {
        // The focus may be on a part inside the field, so the search goes upwards from there. Null
        // means that no text field has it, which makes this usable as the condition in
        // StartRename.
        for (auto* node = qelui::ui::UI_Node::UI_GetKeyboardFocusLeafNode(); node; node = node->UI_GetParentNode())
            if (auto* const field = dynamic_cast<qelui::controls::UI_TextEdit*>(node)) return field;
        return nullptr;
    }
    // The field in its row has the focus then.
    void StartRename(RWT::Frontend::PresetRow const& row) {
        // The row has to be selected first, because the command is not told which one to rename.
        Tree().SelectRow(row, true);
        ASSERT_TRUE(RunCommand("Preset.Rename"));
        WaitFor(FieldWithFocus);
    }
    // A failed assertion only leaves this method; the test that called it continues.
    void ExpandAll() { ASSERT_TRUE(RunCommand("Preset.ExpandAll")); }
};
