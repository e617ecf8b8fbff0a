#include "app/Tables.h"
#include "frontend/src/Core/PanelTypes.h"

namespace app {

std::vector<qelworkspace::workspace::PanelPlace> DefaultLayout() {
    using namespace RWT::Frontend;
    using Place = qelworkspace::workspace::PanelPlace;
    return {{sPanelTabType_Queue, Place::Right, {}, 0},
            {sPanelTabType_Encoding, Place::Below, sPanelTabType_Queue, 300}};
}

}  // namespace app
