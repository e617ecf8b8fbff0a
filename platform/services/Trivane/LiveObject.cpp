/*
 * Calls functions that scripts have put on an object of the program, and turns script values into
 * text. Neither canInvoke() nor a call without a match makes an engine or a bridge: an object that
 * no script holds has no functions.
 */
#include "platform/services/Trivane/LiveObject.h"

#include <QJSValue>

#include "platform/services/Trivane/native/ScriptMachine.h"
#include "platform/toolkit/native/Native.h"

namespace Trivane {

bool LiveObject::canInvoke(std::string const& name) const {
    ScriptMachine* const machine = ScriptMachine::Find();
    return machine && machine->GetScriptObject(*this).property(QString::fromStdString(name)).isCallable();
}

void LiveObject::invoke(std::string const& name) {
    if (!canInvoke(name)) return;
    ScriptMachine& machine = ScriptMachine::Get();
    QJSValue const object = machine.GetScriptObject(*this);
    machine.CallAndReport(object.property(QString::fromStdString(name)), object, {});
}

UTF16String ToText(Variant const& value) {
    if (auto const* const text = std::get_if<UTF16String>(&value)) return *text;
    if (auto const* const truth = std::get_if<bool>(&value)) return *truth ? u"true" : u"false";
    // QJSValue writes numbers as JavaScript does, so 3.0 becomes "3".
    if (auto const* const number = std::get_if<double>(&value))
        return qelui::native::FromQt(QJSValue(*number).toString());
    return {};
}

}  // namespace Trivane
