#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/foundation/Preference.h"

// Every message box of the frontend. They run modally over the topmost window; another thread waits for the answer.
namespace RWT::Frontend::Dialogs {

enum MessageBoxType : unsigned {
    kMessageBoxType_OK = 0,
    kMessageBoxType_OKCancel = 1,
    kMessageBoxType_YesNo = 2,
    kMessageBoxType_YesNoCancel = 3,
    kMessageBoxType_ReplaceSkipRename = 4
};
enum Icon : unsigned { kIcon_None = 0, kIcon_Stop = 1, kIcon_Caution = 2, kIcon_Note = 3 };
// Also for own buttons: the first answers OK, the second Cancel.
enum Answer : unsigned {
    kAnswer_Yes = 0,
    kAnswer_No = 1,
    kAnswer_Cancel = 2,
    kAnswer_OK = 3,
    kAnswer_ThirdButton = 4,
    kAnswer_FourthButton = 5
};

// The product's name.
UTF16String GetRWTTitleString();

// With `dontAskAgain` or `applyToAll` the box has a check box: its state goes in and comes out. The first one wins.
unsigned DisplayMessageBox(UTF16String const& title, UTF16String const& message, MessageBoxType type, Icon icon,
                           bool* applyToAll = nullptr, bool* dontAskAgain = nullptr, char const* checkboxKey = nullptr);
unsigned DisplayRWTTitledMessageBox(UTF16String const& message, MessageBoxType type, Icon icon,
                                    bool* applyToAll = nullptr);
// "Don't ask again" sets the preference, or with `inverted` its opposite, unless the answer is Cancel. The caller reads
// the preference before and shows nothing when the user wished so.
unsigned DisplayRWTTitledDontAskAgainMessageBox(UTF16String const& message, MessageBoxType type, Icon icon,
                                                foundation::Preference<bool> const& preference, bool inverted);

// Yes or no, unless the user wants no questions about removals: then it is `unasked`.
bool AskBeforeRemoval(UTF16String const& message, Icon icon, bool unasked = true);

// Why a preset cannot be used, in the encoder's words.
void DisplayPresetError(Result result);
// Its file is gone, or holds no preset.
void DisplayPresetNotRead(UTF16String const& name);
unsigned DisplayStopMessageBox(UTF16String const& title, UTF16String const& message);
unsigned DisplayNoteMessageBox(UTF16String const& title, UTF16String const& message);
unsigned DisplayCautionMessageBox(UTF16String const& title, UTF16String const& message);
void DisplayRWTTitledStopMessageBox(UTF16String const& message);
void DisplayRWTTitledNoteMessageBox(UTF16String const& message);
// The format of the preset is not there.
void DisplaySettingsDialogError();
void DisplayRWTTitledCautionMessageBox(UTF16String const& message);

}  // namespace RWT::Frontend::Dialogs
