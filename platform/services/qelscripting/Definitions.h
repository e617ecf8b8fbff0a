#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/services/Trivane/LiveObject.h"

namespace qelscripting {
enum ScriptObjectFlag : std::uint32_t { kEventTarget = 0x200, kComponent = 0x2000 };
enum ScriptItemFlag : std::uint32_t { kMethod = 0x20004, kAutoObject = 0x11, kConstant = 0x141 };

struct ScriptItemDefinition {
    std::string name;
    std::uint32_t flags;
    // "boolean", "string"; of an auto object its class
    std::string type;
    // all of type "string"
    std::vector<std::string> parameters;
    // of a constant
    std::string value;
    std::string description, secondText;
    // an object of another class: does nothing
    std::function<Trivane::Variant(Trivane::LiveObject&, Trivane::Array const&)> call;
};
struct ScriptObjectDefinition {
    std::string name, description;
    // kComponent: its items are global names
    std::uint32_t flags;
    std::vector<ScriptItemDefinition> items;
    std::function<Ptr<Trivane::LiveObject>()> createInstance;
};
class ScriptDefinitions {
public:
    // made on first use
    static ScriptDefinitions& GetInstance();
    // false: the name is there already, and stays as it is
    bool Define(ScriptObjectDefinition definition);
    ScriptObjectDefinition const* Find(std::string const& name) const;
};
// static objects; DefineComponent() and both DefineObject() give theirs
struct ScriptObjectDefinitionRegistrar {
    explicit ScriptObjectDefinitionRegistrar(ScriptObjectDefinition definition);
};

// Method("addItemToBatch", &VolantaFrontendObject::AddItemToBatch, {"sourcPath"}, "Add a media source to the
// batch")
template <class C, class... Texts>
ScriptItemDefinition Method(std::string name, bool (C::*method)(Texts...), std::vector<std::string> parameters,
                            std::string description);

// any thread; heard later
namespace events {
void QueueEvent(Ptr<Trivane::LiveObject> target, std::string const& eventClass, std::string const& eventName);
}
}  // namespace qelscripting
