#pragma once

#include <cstdint>
#include <functional>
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
    // a page got or lost the keyboard focus
    std::function<void(bool active)> textActivation;
};
// The frontend implements it.
class IApplication : public virtual qelcore::utility::RefCountedObject {
public:
    virtual std::uint32_t RegisterCommand() = 0;
    virtual void UnregisterCommand(std::uint32_t command) = 0;
    virtual void AppendMenuCommand(Ptr<OS_Menu> menu, UTF16String const& title, std::uint32_t command) = 0;
    virtual bool AllowStageResize(std::int32_t stageId) = 0;
};
// reads the installed extensions and registers them
void Initialize(HostSettings settings);
// kept until Terminate
void AttachApplication(Ptr<IApplication> application);
// closes what is open, unregisters everything
void Terminate();
// between the two
bool IsVRQSEnabled();
// 1: the cloud account's current user; else there is none
int GetCurrentUserID(char const** id);

// the application's menu: an entry for each <command>
class IMenu : public virtual qelcore::utility::RefCountedObject {
public:
    struct Item {
        std::string extensionId;
        std::uint32_t command = 0;
        bool shown = false;
    };
    // gives each entry a command of the attached application, once
    virtual void Prepare() = 0;
    virtual int GetItemCount() const = 0;
    // null when there is none
    virtual Item* GetItem(int index) = 0;
    // the entries that are shown
    virtual void FillOSMenu(Ptr<OS_Menu> menu) = 0;
    // empty: none
    virtual std::string GetExtensionID(std::uint32_t command) const = 0;
    // brings the panel to the front, runs the entry's script; 1: handled
    virtual int HandleCommand(std::uint32_t command) = 0;
};
// empty without extensions
Ptr<IMenu> GetApplicationMenu();
}  // namespace VRQSManager
