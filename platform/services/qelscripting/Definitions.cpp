#include "platform/services/qelscripting/Definitions.h"

#include "platform/core/qelcore/Threads.h"
#include "platform/services/ScriptLayer/ScriptObject.h"
#include "platform/services/qelscripting/native/Globals.h"

namespace qelscripting {
using Trivane::ScriptMachine;

namespace {
QString const kListeners = QStringLiteral("eventListeners");

QJSValue MakeInstance(ScriptMachine& machine, ScriptObjectDefinition const& definition) {
    Ptr<Trivane::LiveObject> const object = definition.createInstance();
    std::vector<Trivane::Method> methods;
    for (ScriptItemDefinition const& item : definition.items) {
        if (!item.call) continue;
        methods.push_back({item.name, [&machine, &item, target = object.get()](Trivane::Array const& arguments) {
                               if (arguments.size() != item.parameters.size()) throw ScriptLayer::IllegalNumberArgs();
                               return machine.ToScript(item.call(*target, arguments));
                           }});
    }
    QJSValue made = machine.MakeScriptObject(object, std::move(methods));
    if (definition.flags & kEventTarget) {
        made.setProperty(kListeners, machine.GetEngine().newArray());
        made.setProperty(QStringLiteral("addEventListener"),
                         machine.GetEngine().evaluate(QStringLiteral(
                             "(function (type, listener) { this.eventListeners.push([type, listener]); })")));
    }
    return made;
}

QJSValue MakeConstants(ScriptMachine& machine, ScriptObjectDefinition const& definition) {
    QJSValue constants = machine.GetEngine().newObject();
    for (ScriptItemDefinition const& item : definition.items)
        constants.setProperty(QString::fromStdString(item.name), QString::fromStdString(item.value));
    return machine.Freeze(constants);
}

void TellListeners(Trivane::LiveObject const& target, QString const& eventClass, QString const& eventName) {
    ScriptMachine* const machine = ScriptMachine::Find();
    if (!machine) return;
    QJSValue const object = machine->GetScriptObject(target);
    QJSValue event = machine->GetEngine().newObject();
    event.setProperty(QStringLiteral("type"), eventName);
    event.setProperty(QStringLiteral("className"), eventClass);
    // One that joins meanwhile hears the next event.
    QJSValue const listeners = object.property(kListeners);
    int const count = listeners.property(QStringLiteral("length")).toInt();
    for (int i = 0; i < count; ++i) {
        QJSValue const listener = listeners.property(quint32(i));
        if (listener.property(0).toString() == eventName) machine->CallAndReport(listener.property(1), object, {event});
    }
}
}  // namespace

ScriptDefinitions& ScriptDefinitions::GetInstance() {
    static ScriptDefinitions definitions;
    return definitions;
}

bool ScriptDefinitions::Define(ScriptObjectDefinition definition) {
    std::string const name = definition.name;
    return mDefinitions.try_emplace(name, std::move(definition)).second;
}

ScriptObjectDefinition const* ScriptDefinitions::Find(std::string const& name) const {
    auto const found = mDefinitions.find(name);
    return found == mDefinitions.end() ? nullptr : &found->second;
}

ScriptObjectDefinitionRegistrar::ScriptObjectDefinitionRegistrar(ScriptObjectDefinition definition) {
    ScriptDefinitions::GetInstance().Define(std::move(definition));
}

void DefineGlobals(ScriptMachine& machine) {
    for (auto const& [name, definition] : ScriptDefinitions::GetInstance().GetAll()) {
        for (ScriptItemDefinition const& item : definition.items) {
            if (item.flags == kAutoObject && definition.flags & kComponent)
                machine.DefineGlobal(item.name, [&machine, type = item.type]() -> QVariant {
                    auto const* const found = ScriptDefinitions::GetInstance().Find(type);
                    return found ? QVariant::fromValue(MakeInstance(machine, *found)) : QVariant();
                });
            if (item.flags != kConstant) continue;
            machine.DefineGlobal(name, [&] { return QVariant::fromValue(MakeConstants(machine, definition)); });
            break;
        }
    }
}

void events::QueueEvent(Ptr<Trivane::LiveObject> target, std::string const& eventClass, std::string const& eventName) {
    qelcore::threads::AsyncCallFromMainThread([target = std::move(target), eventClass, eventName] {
        TellListeners(*target, QString::fromStdString(eventClass), QString::fromStdString(eventName));
    });
}

}  // namespace qelscripting
