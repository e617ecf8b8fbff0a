#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/services/Trivane/LiveObject.h"

namespace qelscripting {
enum ScriptObjectFlag : std::uint32_t { kEventTarget = 0x200, kComponent = 0x2000 };
enum ScriptItemFlag : std::uint32_t { kMethod = 0x20004, kAutoObject = 0x11, kConstant = 0x141 };

struct ScriptItemDefinition {
    std::string name;
    std::uint32_t flags;
    // "boolean" or "string". Of an auto object it is the name of its class.
    std::string type;
    // Names of the parameters, which are all texts.
    std::vector<std::string> parameters;
    // Only a constant has one.
    std::string value;
    std::string description, secondText;
    // Does nothing for an object of another class.
    std::function<Trivane::Variant(Trivane::LiveObject&, Trivane::Array const&)> call;
};
struct ScriptObjectDefinition {
    std::string name, description;
    // With kComponent the items are global names in every script.
    std::uint32_t flags;
    std::vector<ScriptItemDefinition> items;
    std::function<Ptr<Trivane::LiveObject>()> createInstance;
};
class ScriptDefinitions {
public:
    static ScriptDefinitions& GetInstance();
    // False when the name is taken: the first definition stays.
    bool Define(ScriptObjectDefinition definition);
    ScriptObjectDefinition const* Find(std::string const& name) const;
    std::map<std::string, ScriptObjectDefinition> const& GetAll() const { return mDefinitions; }

private:
    std::map<std::string, ScriptObjectDefinition> mDefinitions;
};
// Defines a class while the program starts. Make it a static object.
struct ScriptObjectDefinitionRegistrar {
    explicit ScriptObjectDefinitionRegistrar(ScriptObjectDefinition definition);
};

// Method("addItemToBatch", &VolantaFrontendObject::AddItemToBatch, {"sourcPath"}, "Add a media source to the batch")
template <class C, class... Texts>
ScriptItemDefinition Method(std::string name, bool (C::*method)(Texts...), std::vector<std::string> parameters,
                            std::string description) {
    auto const call = [method](Trivane::LiveObject& object, Trivane::Array const& arguments) -> Trivane::Variant {
        auto* const target = dynamic_cast<C*>(&object);
        if (!target) return {};
        return [&]<std::size_t... index>(std::index_sequence<index...>) {
            return (target->*method)(Trivane::ToText(arguments.at(index))...);
        }
        (std::index_sequence_for<Texts...>());
    };
    return {std::move(name), kMethod, "boolean", std::move(parameters), {}, std::move(description), {}, call};
}

// From any thread. In a later turn the listeners that scripts gave to the target with addEventListener hear it.
namespace events {
void QueueEvent(Ptr<Trivane::LiveObject> target, std::string const& eventClass, std::string const& eventName);
}
}  // namespace qelscripting
