#pragma once

#include <cstdint>
#include <string>

#include "platform/core/ShortNames.h"
#include "platform/services/VRQSManager/Pinweld.h"

namespace VRQSManager {
class IExtension : public virtual qelcore::utility::RefCountedObject {
public:
    virtual std::string GetID() const = 0;
    // of its panel
    virtual RectI GetBounds() const = 0;
    virtual bool IsLoaded() const = 0;
    // asks getPanel for a view and shows the page in it
    virtual void Load() = 0;
    virtual void SetVisible(bool visible) = 0;
    // -1: none
    virtual std::int32_t GetStageID() const = 0;
    virtual void SetStageID(std::int32_t id) = 0;
    virtual void SetPanelMenu(PinweldMenuItem const* first) = 0;
    // in both menus; false: no such item
    virtual bool UpdateMenuItem(std::string const& text, bool enabled, bool checked) = 0;
};
// every extension of the host
class Extension : public IExtension {
public:
    virtual int RequestStateChange(PinweldStateChangeData data) = 0;
};
// empty for an unknown one
Ptr<IExtension> GetExtensionByID(std::string const& id);
class ExtensionManager {
public:
    static ExtensionManager& GetInstance();
    // 0; 1: the id is taken. Copies everything
    int RegisterExtension(char const* id, char const* folder, PinweldExtensionData const* data);
    // 0; 1: unknown
    int UnregisterExtension(char const* id);
    void SetApplicationMenu(PinweldMenuItem const* first);
};
}  // namespace VRQSManager
