/*
 * Runs scripts in the one ScriptMachine and lends them the application's methods as global
 * functions. The console command, include(), RunScript() and the engine for extensions all go
 * through GetMachine(), which brings those functions up to date before every evaluation.
 * RunScript() moves to the main thread by itself; the console command and include() evaluate on
 * the thread they are called on. The include folders are one list shared by all scripts:
 * SetIncludePaths() replaces it and Terminate() empties it.
 */
#include "platform/services/ScriptLayer/Engine.h"

#include <cerrno>
#include <ranges>
#include <stdexcept>
#include <system_error>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/services/ScriptLayer/ScriptObject.h"
#include "platform/services/TestHelp.h"
#include "platform/services/Trivane/native/ScriptMachine.h"
#include "platform/services/VRQSManager/native/Page.h"
#include "platform/services/qelscripting/native/Globals.h"
#include "platform/toolkit/native/Native.h"

namespace ScriptLayer {
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;
using Trivane::ScriptMachine;

namespace {
std::vector<Dir> sIncludePaths;
bool Include(UTF16String const& name);

// Throws when the file cannot be read. Under include() the Bridge turns that into an error the
// calling script can catch.
std::string ReadScript(File const& file) {
    constexpr std::size_t kLargest = 16 << 20;
    std::string script;
    if (qelcore::filesupport::ReadAll(file, kLargest, script)) return script;
    throw std::runtime_error("Cannot read " + UTF16to8(file.FullPath()) + ": " +
                             std::generic_category().message(errno));
}

// The application's methods as functions of every script. One that is registered later comes with the next script.
void DefineFunctions(ScriptMachine& machine) {
    QJSValue global = machine.GetEngine().globalObject();
    for (std::string const& method : GetAppScriptObject().GetMethodNames()) {
        QString const name = QString::fromStdString(method);
        // A name that is already there stays as it is, so a script's own global or a built-in one
        // wins over a method registered later.
        if (global.hasProperty(name)) continue;
        // Looks the method up by name at each call, so a function registered again under the same
        // name takes effect without a new global.
        auto const call = [&machine, method](Trivane::Array const& arguments) {
            return machine.ToScript(GetAppScriptObject().Call(method, arguments));
        };
        // The object with one method is made just to take the function out of it; the function
        // itself keeps the bridge behind it alive.
        global.setProperty(name, machine.MakeScriptObject({}, {{method, call}}).property(name));
    }
}

ScriptMachine& GetMachine() {
    // Has to be asked before Get(), which makes the machine. After Terminate() the next script
    // gets a new machine, and this setup runs again for it.
    bool const isNew = !ScriptMachine::Find();
    ScriptMachine& machine = ScriptMachine::Get();
    if (isNew) {
        qelscripting::DefineGlobals(machine);
        // Comes before DefineFunctions(), so that even the first script finds include().
        GetAppScriptObject().RegisterMethod("include", Include);
    }
    DefineFunctions(machine);
    return machine;
}

ScriptMachine::Outcome RunFile(File const& file) {
    return GetMachine().Evaluate(UTF8to16(ReadScript(file)), UTF16to8(file.FullPath()));
}

// include("name.js"): the folder that came last is looked into first. What lies outside of it is not there, whatever
// way leads out.
bool Include(UTF16String const& name) {
    for (Dir const& folder : sIncludePaths | std::views::reverse) {
        File const file(folder.FullPath() + u"/" + name);
        if (!VRQSManager::LiesInFolder(qelui::native::ToQt(file.FullPath()), qelui::native::ToQt(folder.FullPath())))
            continue;
        // Evaluates in the middle of the script that called include(), one level deeper in
        // ScriptMachine::Run(). A file that includes itself therefore ends at the depth limit.
        auto const outcome = RunFile(file);
        // The first file found decides: if it fails, its error goes up to the including script,
        // and the other folders are not tried. The text already names file and line of the inner
        // script.
        if (!outcome.succeeded) throw std::runtime_error(UTF16to8(outcome.text));
        return true;
    }
    throw std::runtime_error("There is no script " + UTF16to8(name) + ".");
}

class RunScriptCommand : public qelcore::console::Command {
public:
    RunScriptCommand() : Command(u"RWT.RunScript", u"RWT.RunScript <file> - Command to run a script.") {}
    void Execute(UTF16String const& file, qelcore::UTF16OutputStream& output) override {
        // Errors name the script as a whole path, wherever the program was started.
        output << RunFile(File(ZKL::PathUtils::ToNormalizedPath(file))).text;
    }
};

// What scripts of extensions have in common with all others.
class ExtensionScripts : public VRQSManager::IScriptEngine {
public:
    int Evaluate(UTF16String const& script, std::string const& name, UTF16String& result) override {
        if (ZKL::ResultSucceeded(RunScript(script, name, result))) return 0;
        qelcore::debug::ReportError("Script: " + UTF16to8(result));
        return 1;
    }
    int SetIncludePaths(UTF16String const& paths) override {
        // The new list replaces the old one as a whole. After "/a;/b", include() looks into /b
        // before /a.
        sIncludePaths.clear();
        qelcore::utility::Tokenizer folders(paths, u";", true);
        while (!folders.AtEnd()) sIncludePaths.emplace_back(folders.NextToken());
        return 0;
    }
};
}  // namespace

void RegisterConsoleCommand() {
    qelcore::console::CommandRegistry::RegisterCommand(std::make_unique<RunScriptCommand>());
}

Result RunScript(UTF16String const& script, std::string const& fileName, UTF16String& result) {
    // The references are good for the whole call, since this thread waits until it is done.
    return qelcore::threads::SyncCallFromMainThread([&] {
        auto const outcome = GetMachine().Evaluate(script, fileName);
        result = outcome.text;
        return outcome.succeeded ? ZKL::kResult_OK : ZKL::kResult_Error;
    });
}

void CallAfterScripts(std::function<void()> call) { ScriptMachine::Get().CallAfterScripts(std::move(call)); }

void EndAllScripts() {
    // Uses Find(), so that ending the program does not make an engine first.
    if (ScriptMachine* const machine = ScriptMachine::Find()) machine->EndAllScripts();
}

void Terminate() {
    ScriptMachine::End();
    sIncludePaths.clear();
}

Ptr<VRQSManager::IScriptEngine> Utilities::GetVRQSScriptEngine() { return new ExtensionScripts; }

void testhelp::SetPatience(int milliseconds) { Trivane::Patience::sMilliseconds = milliseconds; }

}  // namespace ScriptLayer
