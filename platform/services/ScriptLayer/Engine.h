#pragma once

#include <functional>
#include <string>

#include "platform/core/ShortNames.h"
#include "platform/services/VRQSManager/ScriptEngine.h"

namespace ScriptLayer {
// The console command "RWT.RunScript <file>".
void RegisterConsoleCommand();
// From any thread; waits until the script has run. After a failure the result is "file:line: message".
Result RunScript(UTF16String const& script, std::string const& fileName, UTF16String& result);
// In a later turn, when no script is at work any more. On the main thread.
void CallAfterScripts(std::function<void()> call);
// The program ends while a script is at work: it does not go on, and no other begins.
void EndAllScripts();
// Lets go of all objects that scripts hold. The app calls it after the end of the frontend.
void Terminate();
// The same engine, as the host of the extensions wants it.
namespace Utilities {
Ptr<VRQSManager::IScriptEngine> GetVRQSScriptEngine();
}
}  // namespace ScriptLayer
