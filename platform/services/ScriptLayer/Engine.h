#pragma once

#include <string>

#include "platform/core/ShortNames.h"
#include "platform/services/VRQSManager/ScriptEngine.h"

namespace ScriptLayer {
// From any thread; waits until the script has run. After a failure the result is "file:line: message".
Result RunScript(UTF16String const& script, std::string const& fileName, UTF16String& result);
// Lets go of all objects that scripts hold. The app calls it after the end of the frontend.
void Terminate();
// The same engine, as the host of the extensions wants it.
namespace Utilities {
Ptr<VRQSManager::IScriptEngine> GetVRQSScriptEngine();
}
}  // namespace ScriptLayer
