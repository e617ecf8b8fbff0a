#pragma once

#include "platform/services/VRQSManager/Host.h"
#include "platform/services/VRQSManager/Pinweld.h"

namespace RWT::Frontend {

// All that the host of the extensions may ask of the program. Their scripts run in this engine.
PinweldHostData FNK_GetPinweldHostData(Ptr<VRQSManager::IScriptEngine> engine);

// Makes the commands of extensions. In VRQSInitializerMenus.cpp.
Ptr<VRQSManager::IApplication> CreateExtensionApplication();

}  // namespace RWT::Frontend
