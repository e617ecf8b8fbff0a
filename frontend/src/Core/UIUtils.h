#pragma once

#include "platform/core/ShortNames.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"

// What views, panels and dialogs share, so that they look and behave alike.
namespace RWT::UIUtils {

// The hint of an empty view, in its middle. `key` and `extraText` may be null.
void DrawEmptyViewText(qelui::sketchling::Sketchling* context, RectF const& area, char const* key, float margin,
                       UTF16String const* extraText);
void DrawDropZoneText(qelui::sketchling::Sketchling* context, RectF const& area, char const* key, bool dark);

// For picture buttons: the picture that their layout names, or this one.
void ButtonImageSupply(qelui::controls::UI_PictureSupplyMessage* message);
void ButtonImageSupply(qelui::controls::UI_PictureSupplyMessage* message, UTF8String const& name);
Ptr<qelui::sketchling::ImageInterface> GetThemeImageFromName(UTF8String const& name);
inline constexpr char const *kEncodeErrorIcon = "Alert_Sm", *kEncodeStoppedIcon = "CancelCol_Sm";

// The command's id in menus, made when it has none.
int GetCommandID(char const* name);
void ExecuteCommandIfEnabled(char const* commandName);
// Appends the command when somebody answers for it, or always. True: appended.
bool AppendContextMenuWithCommand(OS_Menu& menu, char const* textKey, char const* commandName,
                                  bool separatorFirst = false, bool always = false);

// A line in the table of such a menu.
struct ContextMenuEntry {
    char const* text;
    char const* command;
    bool startsGroup = false;
};

UI_Node* GetTopLevelMainWindow();
// The owner of a new dialog.
UI_Node* GetTopLevelModalOrMainWindow();
// The text field in which the user types; null when none.
qelui::controls::OS_EditText* GetKeyboardFocusEditTextControl();

// Opens the panel, or brings it to the front.
void ShowTabPanelFront(UTF8String const& tabType);
void ShowQueueTabPanelFront();
void ShowEncodingTabPanelFront();
void ShowWatchFolderTabPanelFront();
void ShowPresetBrowserTabPanelFront();
void ShowMediaBrowserTabPanelFront();
// Commands then mean this panel; the keyboard goes to the node unless it is null.
void SetTabPanelFocus(UTF8String const& tabType, UI_Node* node);
void SetQueueTabPanelFocus(UI_Node* node);
void SetEncodingTabPanelFocus(UI_Node* node);
void SetWatchFolderTabPanelFocus(UI_Node* node);
void SetPresetBrowserTabPanelFocus(UI_Node* node);
void SetMediaBrowserTabPanelFocus(UI_Node* node);

// The busy cursor while it lives. Any thread.
class BusyCursor {
public:
    BusyCursor();
    ~BusyCursor();
    BusyCursor(BusyCursor const&) = delete;
    BusyCursor& operator=(BusyCursor const&) = delete;
};

// Behind rows that stand for what is below them.
qelui::sketchling::ColorRGBA GetGroupRowColor();
unsigned long GetBatchDisabledColorID();
unsigned long GetBatchProgressTrackColorID();
// "01:02:03"; below 0: "__:__:__".
UTF16String GetTimeDisplayStringHHMMSS(double seconds);
UTF16String GetDefaultRWTDraggedDataType();

}  // namespace RWT::UIUtils
