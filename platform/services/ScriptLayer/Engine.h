#pragma once

#include <string>

#include "platform/core/ShortNames.h"
#include "platform/services/VRQSManager/ScriptEngine.h"

namespace ScriptLayer {
// any thread; negative: result is "file:line: message"
Result RunScript(UTF16String const& script, std::string const& fileName, UTF16String& result);
// the app, after TerminateRWTFrontend: lets go of all objects
void Terminate();
// the same engine
namespace Utilities {
Ptr<VRQSManager::IScriptEngine> GetVRQSScriptEngine();
}
}  // namespace ScriptLayer
