#include "platform/services/qelmediabrowser/MediaBrowserView.h"
#include "platform/workspace/ulk/App.h"

namespace qelmediabrowser {

bool GetImportStillsAsSequence() {
    auto* const app = ulk::app::App::GetApp();
    PropList const* const settings = app ? app->GetAppSettings()->GetPropertyList("MediaBrowser") : nullptr;
    int asSequence = 0;
    if (settings) settings->GetIntValue("ImportStillsAsSequence", asSequence);
    return asSequence != 0;
}

}  // namespace qelmediabrowser
