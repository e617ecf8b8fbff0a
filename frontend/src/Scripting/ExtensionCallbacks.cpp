/*
 * Gives extensions a table of plain functions through which they reach the host for menus, state
 * changes, scripts, players and panels. FNK_GetPinweldHostData keeps the script engine and fills
 * the table. The callbacks that concern one extension take its ID, and most functions answer with
 * a HostResult or the number the manager returns. The engine and the list of search paths are
 * static and shared by all extensions; without an engine, scripts and changes of the paths end in
 * an error number.
 */
#include "frontend/src/Scripting/ExtensionCallbacks.h"

#include <algorithm>
#include <array>
#include <vector>

#include "platform/services/VRQSManager/Extension.h"
#include "platform/services/VRQSManager/Stage.h"

namespace RWT::Frontend {
namespace {
using namespace VRQSManager;
using qelcore::utility::UTF8to16;

// The numbers reach extensions as plain int, so changing one changes what they are told.
enum HostResult {
    kDone = 0,
    kNoEngine = 1,
    kNotOfTheHost = 2,
    kNobodySignedIn = 39,
    kNoSuchExtension = 40,
    kNoPlayer = 41,
    kPathNotAdded = 44,
    kPathNotRemoved = 45
};

Ptr<IScriptEngine> sScriptEngine;
// In the order of adding. The engine gets the whole list anew after each change.
std::vector<UTF16String> sScriptSearchPaths;

// A null or empty ID gives null without a search.
Ptr<IExtension> FindExtension(char const* id) { return id && *id ? GetExtensionByID(id) : nullptr; }

int FNK_RegisterExtensionFn(char const* id, char const* folder, PinweldExtensionData* data) {
    return ExtensionManager::GetInstance().RegisterExtension(id, folder, data);
}

int FNK_UnregisterExtensionFn(char const* id) { return ExtensionManager::GetInstance().UnregisterExtension(id); }

int FNK_SetPanelMenuFn(char const* id, char const*, PinweldMenuItem* menu) {
    // Without an ID the menu is that of the application. An ID that is not found changes nothing
    // and still answers kDone.
    if (!id || !*id)
        ExtensionManager::GetInstance().SetApplicationMenu(menu);
    else if (Ptr<IExtension> const extension = FindExtension(id))
        extension->SetPanelMenu(menu);
    return kDone;
}

int FNK_UpdateMenuItemFn(char const* id, char const* text, bool enabled, bool checked) {
    Ptr<IExtension> const extension = FindExtension(id);
    // One number for two cases: the extension is not found, or it does not accept the update.
    return extension && extension->UpdateMenuItem(text, enabled, checked) ? kDone : kNoSuchExtension;
}

int FNK_RequestStateChangeFn(char const* id, PinweldStateChangeData change) {
    Ptr<IExtension> const found = FindExtension(id);
    // RequestStateChange is called on the class Extension, not on the interface. An unknown ID and
    // an extension of another class both end in kNotOfTheHost.
    auto* const extension = dynamic_cast<Extension*>(found.get());
    return extension ? extension->RequestStateChange(change) : kNotOfTheHost;
}

// All extensions share one engine, which is there anyway.
int FNK_AllocateEvalScriptEngineFn(char const*) { return kDone; }
int FNK_DisposeEvalScriptEngineFn(char const*) { return kDone; }
int FNK_AllocateScriptingEngineType(char const*, PinweldExtensionPlayerType) { return kDone; }

// The result is good until the next call.
int FNK_EvalScriptFn(char const* name, char const* script, char const** result) {
    // Static, because the caller gets a pointer into it that has to outlive this call.
    static std::string text;
    UTF16String answer;
    // The engine itself tells the error log of a script that fails.
    if (sScriptEngine) sScriptEngine->Evaluate(UTF8to16(script), name ? name : "", answer);
    // Without an engine the answer is empty, so the result still points to an empty string and not
    // to nothing.
    text = qelcore::utility::UTF16to8(answer);
    *result = text.c_str();
    // kDone says that there is an engine, not that the script succeeded.
    return sScriptEngine ? kDone : kNoEngine;
}

bool UpdateScriptSearchPaths() {
    UTF16String joined;
    // Joins the paths with semicolons and puts none in front: the paths a and b give a;b.
    for (UTF16String const& path : sScriptSearchPaths) joined += (joined.empty() ? u"" : u";") + path;
    return sScriptEngine && sScriptEngine->SetIncludePaths(joined) == 0;
}

int FNK_AddScriptEngineIncludeSearchPath(char const*, char const* path) {
    // Stored before the engine is asked, so the path is part of later updates as well.
    sScriptSearchPaths.push_back(UTF8to16(path));
    return UpdateScriptSearchPaths() ? kDone : kPathNotAdded;
}

int FNK_RemoveScriptEngineIncludeSearchPath(char const*, char const* path) {
    // Removes the first match only, so a path added twice has to be removed twice. A path that is
    // not in the list is no error; the list is just sent again.
    auto const found = std::ranges::find(sScriptSearchPaths, UTF8to16(path));
    if (found != sScriptSearchPaths.end()) sScriptSearchPaths.erase(found);
    return UpdateScriptSearchPaths() ? kDone : kPathNotRemoved;
}

int FNK_AllocatePlayerFn(PinweldPlayer** player, PlayerOptions options) {
    *player = StageManager::GetInstance().CreatePlayer(options);
    return *player ? kDone : kNoPlayer;
}

int FNK_DisposePlayerFn(PinweldPlayer* player) {
    StageManager::GetInstance().DestroyPlayer(player);
    return kDone;
}

int FNK_GetHostCapabilitiesFn(PinweldHostCapabilities* capabilities) {
    if (capabilities) capabilities->flags[3] = 1;
    return kDone;
}

int FNK_GetCurrentUserIDFn(char const** id) { return GetCurrentUserID(id) == 1 ? kDone : kNobodySignedIn; }

void FNK_CloseHtmlExtensionFn(char const* id) {
    Ptr<IExtension> const extension = FindExtension(id);
    Ptr<Stage> const stage = extension ? GetStage(extension->GetStageID()) : nullptr;
    // An unknown extension, or one whose stage is not found, is passed over in silence.
    if (!stage) return;
    stage->Close();
    stage->SetContainer(nullptr);
    StageManager::GetInstance().RemoveStage(stage);
}

int FNK_GetPanelFn(char const* id, void** view, PinweldHtmlViewCallbacks* callbacks) {
    Ptr<IExtension> const extension = FindExtension(id);
    if (!extension) return kNoSuchExtension;
    RectI const bounds = extension->GetBounds();
    Ptr<Stage> const stage = new Stage;
    stage->SetExtensionID(id);
    stage->SetStageID(StageManager::GetInstance().MakeStageID());
    stage->SetBounds(bounds);
    // -1 means that the extension has no stage yet. A further call makes another stage, but the
    // extension keeps the first ID, which is the one FNK_CloseHtmlExtensionFn looks up.
    if (extension->GetStageID() == -1) extension->SetStageID(stage->GetStageID());
    stage->SetContainer(Stage::CreateContainer(bounds));
    // Added last, when the stage has its IDs, its bounds and its container.
    StageManager::GetInstance().AddStage(stage);
    *view = stage->GetNativeView();
    callbacks->close = FNK_CloseHtmlExtensionFn;
    return kDone;
}
}  // namespace

PinweldHostData FNK_GetPinweldHostData(Ptr<IScriptEngine> engine) {
    // Static, because the table points to this buffer after the function has returned.
    static std::array<char, 256> playerVersion;
    StageManager::GetPlayerVersionString(playerVersion.data(), playerVersion.size());
    sScriptEngine = std::move(engine);
    // The braces clear the table, so a field that is not set below holds null or 0 and not a
    // random value.
    PinweldHostData data{};
    data.version = 13;
    data.revision = 7;
    data.playerVersion = playerVersion.data();
    data.registerExtension = FNK_RegisterExtensionFn;
    data.setPanelMenu = FNK_SetPanelMenuFn;
    data.requestStateChange = FNK_RequestStateChangeFn;
    data.allocateEvalScriptEngine = FNK_AllocateEvalScriptEngineFn;
    data.disposeEvalScriptEngine = FNK_DisposeEvalScriptEngineFn;
    data.evalScript = FNK_EvalScriptFn;
    data.allocatePlayer = FNK_AllocatePlayerFn;
    data.disposePlayer = FNK_DisposePlayerFn;
    data.unregisterExtension = FNK_UnregisterExtensionFn;
    data.addIncludePath = FNK_AddScriptEngineIncludeSearchPath;
    data.removeIncludePath = FNK_RemoveScriptEngineIncludeSearchPath;
    data.updateMenuItem = FNK_UpdateMenuItemFn;
    data.getHostCapabilities = FNK_GetHostCapabilitiesFn;
    data.getPanel = FNK_GetPanelFn;
    data.engine = 1;
    data.allocateScriptingEngineType = FNK_AllocateScriptingEngineType;
    data.getCurrentUserID = FNK_GetCurrentUserIDFn;
    return data;
}

}  // namespace RWT::Frontend
