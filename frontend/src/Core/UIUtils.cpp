/*
 * Serves the panels with centred hint texts, button images, menu items tied to commands, tabs
 * brought to the front or given the keyboard, and a few colours and strings. DrawHint, AskCommand,
 * ShowTabPanelFront and SetTabPanelFocus do the work for their groups, and the functions around
 * them mainly supply a fixed style, name or panel type. Nothing is remembered between calls:
 * workspace, image provider and theme are asked each time.
 */
#include "frontend/src/Core/UIUtils.h"

#include <algorithm>
#include <cmath>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/PanelTypes.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "platform/workspace/qelworkspace/Workspace.h"
#include "platform/workspace/ulk/App.h"
#include "platform/workspace/ulk/Commands.h"

namespace RWT::UIUtils {
using qelui::sketchling::ColorRGBA;
using qelui::sketchling::Sketchling;
using qelworkspace::workspace::WorkspaceUtils;
using ulk::uisupport::CommandHandler;

namespace {
// Halves go up: 2.5 gives 3 and -2.5 gives -2.
float Rounded(float value) { return std::floor(value + 0.5f); }

void DrawHint(Sketchling* context, RectF const& area, char const* key, float margin, UTF16String const* extraText,
              bool bold, bool black) {
    // Without a key the extra text stands alone; without either the text is empty.
    UTF16String text = key ? qelcore::ZString(key) : UTF16String();
    if (extraText) text += *extraText;

    int const font = bold ? 2 : 0;
    auto* const supplier = context->GetSupplier();
    auto const letters =
        supplier->MakeFont(qelui::ui::GetFontName(font), qelui::ui::GetFontSize(font), bold ? "Bold" : "");
    // Without a font there is nothing to measure or draw with.
    if (!letters) return;
    auto const brush = supplier->MakeBrush(black ? ColorRGBA{0, 0, 0, 1} : qelui::ui::GetColor(qelui::ui::kTextColor));

    // The margin goes off on all four sides and the text keeps another 20 free in its width. An
    // area too narrow for that stays empty.
    RectF const inner{area.x + margin, area.y + margin, area.width - 2 * margin, area.height - 2 * margin};
    float const wrapWidth = inner.width - 20;
    if (wrapWidth <= 0) return;
    // Adding 0.5 before rounding always leads to the next whole number: 100.2 and 100 both give
    // 101. So the measured size never falls short of the text.
    float const width = Rounded(letters->MeasureWidth(text) + 0.5f);
    float const height = Rounded(letters->MeasureHeight(text, wrapWidth) + 0.5f);
    // Centred by the width the text really takes. In an inner width of 200, a text of 101 starts
    // 49.5 from the left before rounding; one of 300 is held to 180 and starts at 10.
    float const x = Rounded(inner.x + (inner.width - std::min(width, wrapWidth)) / 2);
    float const y = Rounded(inner.y + (inner.height - height) / 2);
    context->GetSurface()->DrawText(text, brush.get(), letters.get(), RectF{x, y, wrapWidth, height},
                                    width > wrapWidth);
}

// The defaults describe a command that nobody answers for: disabled, unchecked and without text.
struct Enablement {
    bool answered = false, enabled = false, checked = false;
    UTF16String text;
};

Enablement AskCommand(int id) {
    Enablement result;
    result.answered = CommandHandler::CallEnablementChain(id, result.enabled, result.checked, result.text);
    return result;
}

// Null while there is no application object, so callers that use the result directly have to check
// it.
qelworkspace::workspace::Workspace* GetWorkspace() {
    auto* const app = ulk::app::App::GetApp();
    return app ? app->GetWorkspace() : nullptr;
}
}  // namespace

void DrawEmptyViewText(Sketchling* context, RectF const& area, char const* key, float margin,
                       UTF16String const* extraText) {
    DrawHint(context, area, key, margin, extraText, false, false);
}

void DrawDropZoneText(Sketchling* context, RectF const& area, char const* key, bool dark) {
    DrawHint(context, area, key, 1, nullptr, true, dark);
}

// The image is named by the button itself, so the message has to come from a UI_PictureButton.
void ButtonImageSupply(qelui::controls::UI_PictureSupplyMessage* message) {
    auto* const button =
        qelcore::utility::NonOptionalDynamicCast<qelui::controls::UI_PictureButton>(message->GetControl());
    ButtonImageSupply(message, button->GetImageBaseName());
}

void ButtonImageSupply(qelui::controls::UI_PictureSupplyMessage* message, UTF8String const& name) {
    Frontend::GetImageProvider()->ProvideImage(name, message);
}

Ptr<qelui::sketchling::ImageInterface> GetThemeImageFromName(UTF8String const& name) {
    return Frontend::GetImageProvider()->GetThemeImage(name);
}

int GetCommandID(char const* name) {
    return ulk::uisupport::CommandRegistry::Get().CommandIDForName(qelcore::utility::UTF8to16(name), true);
}

void ExecuteCommandIfEnabled(char const* commandName) {
    CommandHandler::RunCommandIfEnabled(GetCommandID(commandName));
}

// Tells whether an item was added. A command without an answer is left out together with its
// separator, unless `always` is set; then it is normally shown disabled, as that is the default in
// Enablement. The label comes from textKey, not from the text the command reports.
bool AppendContextMenuWithCommand(OS_Menu& menu, char const* textKey, char const* commandName, bool separatorFirst,
                                  bool always) {
    int const id = GetCommandID(commandName);
    Enablement const command = AskCommand(id);
    if (!command.answered && !always) return false;
    if (separatorFirst) menu.AppendSeparator();
    menu.AppendItem(qelcore::ZString(textKey), id, command.enabled);
    return true;
}

UI_Node* GetTopLevelMainWindow() {
    auto* const workspace = GetWorkspace();
    return workspace ? workspace->GetMainTopLevelWindow() : nullptr;
}

// An open modal window goes before the main one, so that a further dialog gets the topmost owner.
// May be null when there is neither.
UI_Node* GetTopLevelModalOrMainWindow() {
    if (auto* const dialog = qelui::ui::UI_NodeManager::Get()->GetModalWindow()) return dialog;
    return GetTopLevelMainWindow();
}

// Climbs from the node with the focus, beginning at its parent: the focused node itself is not
// tested. Null when nothing has the focus or no edit control lies above it.
qelui::controls::OS_EditText* GetKeyboardFocusEditTextControl() {
    UI_Node* node = UI_Node::UI_GetKeyboardFocusLeafNode();
    while (node && (node = node->UI_GetParentNode()))
        if (auto* const text = dynamic_cast<qelui::controls::OS_EditText*>(node)) return text;
    return nullptr;
}

void ShowTabPanelFront(UTF8String const& tabType) {
    bool inFront = false;
    // TabIsShown fills inFront, so it has to stand before the test of it. A tab already in front
    // must not reach the toggle below.
    if (tabType.empty() || (WorkspaceUtils::TabIsShown(GetWorkspace(), tabType, inFront) && inFront)) return;
    WorkspaceUtils::ToggleTabState(GetWorkspace(), tabType, false);
}
void ShowQueueTabPanelFront() { ShowTabPanelFront(Frontend::sPanelTabType_Queue); }
void ShowEncodingTabPanelFront() { ShowTabPanelFront(Frontend::sPanelTabType_Encoding); }
void ShowWatchFolderTabPanelFront() { ShowTabPanelFront(Frontend::sPanelTabType_WatchFolders); }
void ShowPresetBrowserTabPanelFront() { ShowTabPanelFront(Frontend::sPanelTabType_Presets); }
void ShowMediaBrowserTabPanelFront() { ShowTabPanelFront(Frontend::sPanelTabType_MediaBrowser); }

// Without a tab of this type nothing happens, not even to the node. The panel comes first and the
// node after it, so that the node is the one to end up with the focus.
void SetTabPanelFocus(UTF8String const& tabType, UI_Node* node) {
    auto* const panel = WorkspaceUtils::FindFirstTabOfType(GetWorkspace(), tabType);
    if (!panel) return;
    GetWorkspace()->GiveKeyboardTo(*panel);
    if (node) node->UI_GainKeyboardFocus();
}
void SetQueueTabPanelFocus(UI_Node* node) { SetTabPanelFocus(Frontend::sPanelTabType_Queue, node); }
void SetEncodingTabPanelFocus(UI_Node* node) { SetTabPanelFocus(Frontend::sPanelTabType_Encoding, node); }
void SetWatchFolderTabPanelFocus(UI_Node* node) { SetTabPanelFocus(Frontend::sPanelTabType_WatchFolders, node); }
void SetPresetBrowserTabPanelFocus(UI_Node* node) { SetTabPanelFocus(Frontend::sPanelTabType_Presets, node); }
void SetMediaBrowserTabPanelFocus(UI_Node* node) { SetTabPanelFocus(Frontend::sPanelTabType_MediaBrowser, node); }

// Lasts as long as the object. The end sets cursor 0 and not the former one, so with two objects
// nested the inner one's end already takes the busy cursor away.
BusyCursor::BusyCursor() { qelui::ui::UI_NodeManager::Get()->GetResourceManager()->SetCursor(2); }
BusyCursor::~BusyCursor() { qelui::ui::UI_NodeManager::Get()->GetResourceManager()->SetCursor(0); }

ColorRGBA GetGroupRowColor() {
    constexpr float kShade = 0.92f;
    ColorRGBA color = qelui::ui::GetColor(qelui::ui::kButtonColor);
    // Darkens the three colour parts by 8 percent, 0.5 to 0.46, and caps them at 1; the alpha
    // stays as it is.
    for (float* const part : {&color.r, &color.g, &color.b}) *part = std::min(*part * kShade, 1.f);
    return color;
}
unsigned long GetBatchDisabledColorID() { return qelui::ui::kQueueDisabledTextColor; }
unsigned long GetBatchProgressTrackColorID() { return qelui::ui::kQueueProgressTrackColor; }

UTF16String GetTimeDisplayStringHHMMSS(double seconds) {
    // A negative time stands for one that is not known, and shows as blanks in place of digits. 0
    // is a real time and is formatted.
    if (seconds < 0) return qelcore::ZString("$$$/RWT/Frontend/BlankEstimatedTime=__:__:__");
    return foundation::AppUtils::SecondsToHHMMSSString(seconds);
}

UTF16String GetDefaultRWTDraggedDataType() { return u"RWT/MTC/RowsDragType"; }

}  // namespace RWT::UIUtils
