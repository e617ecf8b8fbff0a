/*
 * Gives the default arrangement of panels, which Session passes to the workspace application when
 * it creates it.
 */
#include "app/Tables.h"
#include "frontend/src/Core/PanelTypes.h"

namespace app {

std::vector<qelworkspace::workspace::PanelPlace> DefaultLayout() {
    using namespace RWT::Frontend;
    using Place = qelworkspace::workspace::PanelPlace;
    // A panel that names a neighbour comes after it in the list.
    return {{sPanelTabType_MediaBrowser, Place::Left, {}, 430},
            {sPanelTabType_Presets, Place::Below, sPanelTabType_MediaBrowser, 330},
            {sPanelTabType_Queue, Place::Right, {}, 850},
            {sPanelTabType_Encoding, Place::Below, sPanelTabType_Queue, 300},
            {sPanelTabType_WatchFolders, Place::Behind, sPanelTabType_Queue, 0}};
}

}  // namespace app
