/*
 * Starts the host of the extensions when the object is built and ends it when the object goes. The
 * constructor gathers all settings in one structure, moves it into Initialize and then attaches
 * the application object through which extensions get their commands.
 */
#include "frontend/src/Scripting/VRQSInitializer.h"

#include "frontend/src/Scripting/ExtensionCallbacks.h"
#include "platform/core/ZKL/Language.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/services/ScriptLayer/Engine.h"
#include "platform/services/VRQSManager/Host.h"
#include "platform/services/VRQSManager/Stage.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace RWT::Frontend {
using qelcore::utility::UTF16to8;
using ZKL::PathUtils::AddTrailingSlash;

VRQSInitializer::VRQSInitializer() {
    constexpr int kExtensionFont = 0;
    constexpr unsigned long kExtensionColor = 293;
    Dir const executables = qelcore::filesupport::commondirs::ExecutableDir();
    // The folder ends in a slash: "/app" becomes "/app/Quom/extensions/". The string needs a name
    // of its own, since c_str() below points into it; it lives until the constructor returns.
    std::string const extensions = UTF16to8(
        AddTrailingSlash(AddTrailingSlash(AddTrailingSlash(Dir::AppDir().FullPath()) + u"Quom") + u"extensions"));
    VRQSManager::HostSettings settings;
    settings.scriptEngine = ScriptLayer::Utilities::GetVRQSScriptEngine();
    settings.applicationId = "RWT";
    settings.version = "11.0.0";
    settings.applicationName = u"ZorvaneReelwrightApp11";
    settings.language = UTF16to8(ZKL::GetLanguageString());
    settings.fontName = qelui::ui::GetFontName(kExtensionFont);
    settings.fontSize = qelui::ui::GetFontSize(kExtensionFont);
    settings.textColor = qelui::ui::GetColor(kExtensionColor);
    settings.executableFolder = UTF16to8(executables.FullPath());
    settings.stageManagerFolder =
        UTF16to8(AddTrailingSlash(AddTrailingSlash(executables.Parent().FullPath()) + u"Resources") + u"StageManager");
    // This replaces the whole hostData, so the extensions folder has to be set after it, and the
    // script engine before it.
    settings.hostData = FNK_GetPinweldHostData(settings.scriptEngine);
    settings.hostData.extensionsFolder = extensions.c_str();
    VRQSManager::Initialize(std::move(settings));
    VRQSManager::AttachApplication(CreateExtensionApplication());
}

// An exception that leaves a destructor ends the program, so Terminate is handed to RunGuarded and
// not called directly.
VRQSInitializer::~VRQSInitializer() { qelcore::debug::RunGuarded("End of the extensions", VRQSManager::Terminate); }

}  // namespace RWT::Frontend
