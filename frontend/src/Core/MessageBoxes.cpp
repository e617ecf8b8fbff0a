/*
 * Puts messages and questions to the user in modal boxes and returns the answer in the frontend's
 * own terms. The display functions end in DisplayMessageBox, which translates type and icon for
 * the toolkit, runs the box on the main thread and translates the pressed button back. The shorter
 * ones only settle title, buttons or icon beforehand. The variant with "Don't ask again" also
 * reads and writes a preference, and AskBeforeRemoval builds on it to skip questions that the user
 * has switched off.
 */
#include "frontend/src/Core/MessageBoxes.h"

#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"

namespace RWT::Frontend::Dialogs {
namespace messagebox = qelui::dialogs::messagebox;
using qelcore::ZString;

namespace {
constexpr char const* kPresetErrorTitle = "$$$/RWTSettingsUI/PresetGeneralCaption=Preset Error";

struct Buttons {
    unsigned set, defaultButton;
};

// The default button is the agreeing one, so Yes for a removal question. ReplaceSkipRename lands
// in the default case too; DisplayMessageBox gives it buttons of its own.
Buttons ButtonsOf(MessageBoxType type) {
    using namespace messagebox;
    switch (type) {
        case kMessageBoxType_OKCancel: return {kOK | kCancel, kOK};
        case kMessageBoxType_YesNo: return {kYes | kNo, kYes};
        case kMessageBoxType_YesNoCancel: return {kYes | kNo | kCancel, kYes};
        default: return {kOK, kOK};
    }
}

int IconOf(Icon icon) {
    switch (icon) {
        case kIcon_Stop: return messagebox::kStop;
        case kIcon_Caution: return messagebox::kCaution;
        case kIcon_Note: return messagebox::kNote;
        default: return messagebox::kNoIcon;
    }
}

Answer AnswerOf(unsigned button) {
    switch (button) {
        case messagebox::kYes: return kAnswer_Yes;
        case messagebox::kNo: return kAnswer_No;
        case messagebox::kOK: return kAnswer_OK;
        case messagebox::kThird: return kAnswer_ThirdButton;
        case messagebox::kFourth: return kAnswer_FourthButton;
        // A value not listed above counts as Cancel, the answer that leaves a preference
        // unchanged.
        default: return kAnswer_Cancel;
    }
}
}  // namespace

UTF16String GetRWTTitleString() { return ZString("$$$/RWT/Frontend/ZorvaneReelwrightApp=Zorvane Reelwright"); }

unsigned DisplayMessageBox(UTF16String const& title, UTF16String const& message, MessageBoxType type, Icon icon,
                           bool* applyToAll, bool* dontAskAgain, char const* checkboxKey) {
    Buttons const buttons = ButtonsOf(type);
    messagebox::Box box;
    box.title = title;
    box.text = message;
    box.buttons = buttons.set;
    box.defaultButton = buttons.defaultButton;
    box.icon = IconOf(icon);
    // This branch also leaves out the Replace, Skip and Rename buttons, so that type cannot be
    // combined with `dontAskAgain`. `checkboxKey` is read only here.
    if (dontAskAgain) {
        box.checkboxText = ZString(checkboxKey ? checkboxKey : "$$$/RWT/Frontend/Dialogs/DontAskAgain=Don't ask again");
        box.checkbox = dontAskAgain;
    } else {
        // Replace comes back as kAnswer_OK, Skip as kAnswer_Cancel and Rename as
        // kAnswer_ThirdButton.
        if (type == kMessageBoxType_ReplaceSkipRename)
            box.ownButtons = {ZString("$$$/RWT/Frontend/Dialogs/Replace=Replace"),
                              ZString("$$$/RWT/Frontend/Dialogs/Skip=Skip"),
                              ZString("$$$/RWT/Frontend/Dialogs/Rename=Rename"), UTF16String()};
        if (applyToAll) box.checkboxText = ZString("$$$/RWT/Frontend/Dialogs/ApplyToAll=Apply To All");
        box.checkbox = applyToAll;
    }
    // The call returns only when the box is answered, so the lambda may hold `box` by reference,
    // and the caller's bool stays valid for the check box.
    return qelcore::threads::SyncCallFromMainThread(
        [&] { return AnswerOf(messagebox::Messagebox(UIUtils::GetTopLevelModalOrMainWindow(), box)); });
}

unsigned DisplayRWTTitledMessageBox(UTF16String const& message, MessageBoxType type, Icon icon, bool* applyToAll) {
    return DisplayMessageBox(GetRWTTitleString(), message, type, icon, applyToAll);
}

unsigned DisplayRWTTitledDontAskAgainMessageBox(UTF16String const& message, MessageBoxType type, Icon icon,
                                                foundation::Preference<bool> const& preference, bool inverted) {
    // The check box shows the preference, or its opposite when inverted: with sKeyWarnOnRemove at
    // true and `inverted` set, the box starts unticked, and a tick stores true != true, that is
    // false. The same comparison serves in both directions.
    bool checked = foundation::CPreferences::GetOr(preference) != inverted;
    unsigned const answer = DisplayMessageBox(GetRWTTitleString(), message, type, icon, nullptr, &checked);
    if (answer != kAnswer_Cancel) foundation::CPreferences::GetInstance()->Set(preference, checked != inverted);
    return answer;
}

bool AskBeforeRemoval(UTF16String const& message, Icon icon, bool unasked) {
    // With the preference off no box appears and the caller's `unasked` stands. A tick given along
    // with a No is stored as well, as only Cancel leaves the preference alone.
    if (!foundation::CPreferences::GetOr(foundation::sKeyWarnOnRemove)) return unasked;
    return DisplayRWTTitledDontAskAgainMessageBox(message, kMessageBoxType_YesNo, icon, foundation::sKeyWarnOnRemove,
                                                  true) == kAnswer_Yes;
}

void DisplayPresetError(Result result) {
    UTF16String text;
    EncoderHost::ExportResultToErrorString(result, text);
    DisplayStopMessageBox(ZString(kPresetErrorTitle), text);
}

void DisplayPresetNotRead(UTF16String const& name) {
    DisplayStopMessageBox(
        ZString(kPresetErrorTitle),
        ZString("$$$/RWT/Frontend/PresetNotRead=The preset \"@0\" cannot be read. Its file is gone or damaged.",
                {name}));
}

// This and the two below offer a lone OK button, so their answer carries no choice.
unsigned DisplayStopMessageBox(UTF16String const& title, UTF16String const& message) {
    return DisplayMessageBox(title, message, kMessageBoxType_OK, kIcon_Stop);
}
unsigned DisplayNoteMessageBox(UTF16String const& title, UTF16String const& message) {
    return DisplayMessageBox(title, message, kMessageBoxType_OK, kIcon_Note);
}
unsigned DisplayCautionMessageBox(UTF16String const& title, UTF16String const& message) {
    return DisplayMessageBox(title, message, kMessageBoxType_OK, kIcon_Caution);
}
void DisplayRWTTitledStopMessageBox(UTF16String const& message) { DisplayStopMessageBox(GetRWTTitleString(), message); }
void DisplayRWTTitledNoteMessageBox(UTF16String const& message) { DisplayNoteMessageBox(GetRWTTitleString(), message); }
void DisplayRWTTitledCautionMessageBox(UTF16String const& message) {
    DisplayCautionMessageBox(GetRWTTitleString(), message);
}

void DisplaySettingsDialogError() {
    DisplayStopMessageBox(
        ZString("$$$/SettingsUI/ErrorMessageBoxTitle=Error occurred"),
        ZString("$$$/SettingsUI/SettingsUICouldNotBeLaunched=Could not launch Settings Dialog. Please ensure the "
                "selected Preset is correct. Reinstall the application if problem persists."));
}

}  // namespace RWT::Frontend::Dialogs
