#pragma once

#include <cstdint>
#include <string>

#include "platform/core/ShortNames.h"
#include "platform/services/VRQSManager/Pinweld.h"

namespace VRQSManager {
class IExtension : public virtual qelcore::utility::RefCountedObject {
public:
    virtual std::string GetID() const = 0;
    // The size that its panel opens with.
    virtual RectI GetBounds() const = 0;
    virtual bool IsLoaded() const = 0;
    // Asks the program for a view (getPanel) and shows the page in it.
    virtual void Load() = 0;
    virtual void SetVisible(bool visible) = 0;
    // -1 while it has none.
    virtual std::int32_t GetStageID() const = 0;
    virtual void SetStageID(std::int32_t id) = 0;
    virtual void SetPanelMenu(PinweldMenuItem const* first) = 0;
    // Changes the item in both menus. False when neither has it.
    virtual bool UpdateMenuItem(std::string const& text, bool enabled, bool checked) = 0;
};
// What the host makes for each installed extension.
class Extension : public IExtension {
public:
    virtual int RequestStateChange(PinweldStateChangeData data) = 0;
    // Before one of its scripts runs: include() finds its own files, also when other extensions have the same names.
    virtual void PutOwnScriptsFirst() = 0;
};
// Empty when there is none of that id.
Ptr<IExtension> GetExtensionByID(std::string const& id);
class ExtensionManager {
public:
    static ExtensionManager& GetInstance();
    // 0, or 1 when the id is taken. Copies all that it is given.
    int RegisterExtension(char const* id, char const* folder, PinweldExtensionData const* data);
    // 0, or 1 when there is none of that id.
    int UnregisterExtension(char const* id);
    void SetApplicationMenu(PinweldMenuItem const* first);
};
}  // namespace VRQSManager
