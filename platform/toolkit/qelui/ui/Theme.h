#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/toolkit/qelui/sketchling/Sketchling.h"

// Colours and fonts follow the theme: ask for them at each drawing.
namespace qelui::ui {

// The colours that the toolkit brings. Others can add theirs.
enum ColorID : unsigned long {
    kWindowColor = 277,       // windows, panels, colour views
    kContentColor = 234,      // trees, lists, fields, drop zones
    kButtonColor = 233,       // buttons, and rows of groups and sources
    kPreviewColor = 274,      // behind preview pictures
    kPreviewBandColor = 331,  // behind the output previews
    kTextColor = 282,
    kDisabledTextColor = 283,
    kLinkColor = 237,
    kSelectionColor = 236,  // selected rows and texts
    kFocusColor = 235,      // focus frames, progress, the drop zone under the pointer
    kAccentColor = 238,     // behind white text and ticks: the main button of a dialog, check boxes
    kDividerColor = 293,
    kDragColor = 4000007,  // row or line under a drag
    kDisabledFieldTextColor = 5000032,
    kDisabledLinkColor = 5000045,
    kProgressTrackColor = 5000061,
    kQueueProgressTrackColor = 5000012,  // this one and the next come with UIF::ColorManager
    kQueueDisabledTextColor = 5000018,
    kGoIconColor = 1,
    kWarnIconColor = 2,
    kBadIconColor = 3
};

class Theme {
public:
    static Theme* Get();

    void SetBrightness(float);  // from 0.0, the default and darkest, to 0.5. NotifyThemeChanged shows it
    bool IsDark() const { return mBrightness < 0.25f; }
    // In its hue links, selections, focus frames and main buttons are shown from now on. They stay as bright as they
    // are, so all texts stay readable. None: the theme's own.
    void SetHighlight(std::optional<sketchling::ColorRGBA>);
    void NotifyThemeChanged();  // restyles all windows, then calls the installed functions

    sketchling::ColorRGBA Color(unsigned long id) const;  // unknown id: the text colour
    void AddColor(unsigned long id, sketchling::ColorRGBA dark, sketchling::ColorRGBA bright);

private:
    friend void InstallThemeChangedFunction(std::shared_ptr<std::function<void()>>);
    struct Pair {
        sketchling::ColorRGBA dark, bright;
    };
    Theme();

    float mBrightness = 0;
    std::map<unsigned long, Pair> mColors;
    std::vector<std::shared_ptr<std::function<void()>>> mFunctions;
};

// The function runs until its owner empties it.
void InstallThemeChangedFunction(std::shared_ptr<std::function<void()>>);
sketchling::ColorRGBA GetColor(unsigned long id);
int GetIconType();  // 1: one picture serves all themes

// 0: normal; 2: bold hints.
std::string GetFontName(int font);
float GetFontSize(int font);

}  // namespace qelui::ui

namespace qelui::skins::core::utilities {
unsigned long GetContentBackgroundColorID();
unsigned long GetFocusColorID();
unsigned long GetDefaultTextDisabledColorID();
}  // namespace qelui::skins::core::utilities
