/*
 * Keeps two on/off choices of the media browser as integers in the app's settings: the getters
 * read them with a default, and the two handlers store the opposite.
 */
#include "platform/services/qelmediabrowser/MediaBrowserView.h"
#include "platform/workspace/ulk/App.h"

namespace qelmediabrowser {
namespace {
constexpr char kStills[] = "ImportStillsAsSequence", kScrub[] = "EnableHoverScrub";

bool IsOn(char const* key, bool atFirst) {
    auto* const app = ulk::app::App::GetApp();
    PropList const* const settings = app ? app->GetAppSettings()->GetPropertyList(kSettings) : nullptr;
    // The default stands when there is no app or no list of settings.
    int value = atFirst;
    if (settings) settings->GetIntValue(key, value);
    return value != 0;
}

void Set(char const* key, bool on) {
    // Without an app the change is dropped, and the getters go on giving the default.
    if (auto* const app = ulk::app::App::GetApp())
        app->GetAppSettings()->CreatePropertyList(kSettings)->SetIntValue(key, on);
}
}  // namespace

bool GetImportStillsAsSequence() { return IsOn(kStills, false); }
bool GetEnableHoverScrub() { return IsOn(kScrub, true); }

void MediaBrowserView::OnImportStillAsSequence() {
    Set(kStills, !GetImportStillsAsSequence());
    // Later, when whoever asked for it reads clips in the new way.
    mReachable.GetLink().Tell([](MediaBrowserView& view) {
        view.mPlayed = {};
        view.SelectionChanged();
    });
}
void MediaBrowserView::OnEnableHoverScrub() { Set(kScrub, !GetEnableHoverScrub()); }

}  // namespace qelmediabrowser
