#pragma once

#include <cstdint>
#include <string>

#include "platform/core/ShortNames.h"
#include "platform/services/VRQSManager/Pinweld.h"
#include "platform/services/VRQSManager/ScriptEngine.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"
#include "platform/toolkit/qelui/utility/Menu.h"

namespace VRQSManager {
// What an extension learns of the program that runs it.
struct HostSettings {
    Ptr<IScriptEngine> scriptEngine;
    std::string applicationId, version;
    UTF16String applicationName;
    std::string language, fontName;
    float fontSize = 0;
    qelui::sketchling::ColorRGBA textColor;
    std::string executableFolder, stageManagerFolder;
    PinweldHostData hostData;
};
// The frontend implements it.
class IApplication : public virtual qelcore::utility::RefCountedObject {
public:
    virtual std::uint32_t RegisterCommand() = 0;
    virtual void UnregisterCommand(std::uint32_t command) = 0;
    virtual void AppendMenuCommand(Ptr<OS_Menu> menu, UTF16String const& title, std::uint32_t command) = 0;
    virtual bool AllowStageResize(std::int32_t stageId) = 0;
};
// Finds the installed extensions and registers them.
void Initialize(HostSettings settings);
// Keeps it until Terminate.
void AttachApplication(Ptr<IApplication> application);
// Closes what is open and takes all extensions away.
void Terminate();
// True between Initialize and Terminate.
bool IsVRQSEnabled();
// 1 when somebody is signed in to the account; the id stays good until the next call.
int GetCurrentUserID(char const** id);

// The application's menu, with an entry for each <command> of an extension.
class IMenu : public virtual qelcore::utility::RefCountedObject {
public:
    struct Item {
        std::string extensionId;
        std::uint32_t command = 0;
        bool shown = false;
    };
    // Gives each entry a command of the attached application, the first time only.
    virtual void Prepare() = 0;
    virtual int GetItemCount() const = 0;
    // Null past the last one.
    virtual Item* GetItem(int index) = 0;
    // Appends the entries that are shown.
    virtual void FillOSMenu(Ptr<OS_Menu> menu) = 0;
    // Empty when no extension has the command.
    virtual std::string GetExtensionID(std::uint32_t command) const = 0;
    // Brings the panel to the front and runs the entry's script. 1 when it was one of its own.
    virtual int HandleCommand(std::uint32_t command) = 0;
};
// Empty when no extension is installed.
Ptr<IMenu> GetApplicationMenu();
}  // namespace VRQSManager
