/*
 * Evaluates scripts in a single QJSEngine and carries calls between them and the program's
 * objects. Each LiveObject is shown to scripts through a Bridge, whose script functions call
 * Bridge::call() with a method index; values pass through FromScript() on the way in and
 * ToScript() on the way out. Every entry into a script goes through Run(), which counts the depth,
 * tells Patience about begin and end, and releases the postponed calls after the outermost script.
 * Failures come back as an Outcome with the text that Describe() makes.
 */
#include "platform/services/Trivane/native/ScriptMachine.h"

#include <QRegularExpression>
#include <memory>
#include <unordered_map>
#include <utility>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Finally.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/native/Native.h"

namespace Trivane {
using qelui::native::FromQt;
using qelui::native::ToQt;

namespace {
// Every level keeps a dialog or a message of ours on the stack.
constexpr int kDeepest = 40;
// The helper functions below are evaluated under this name, by which Describe() recognises their
// places and passes over them.
QString const kOwnFile = QStringLiteral("/reelwright/methods.js");

// A method passes its arguments on as one list. It names the bridge so that this one lives as long as the method.
constexpr char const* kMakeMethod =
    "(function (bridge, index) {"
    "  var call = bridge.call;"
    "  return function (...values) { return bridge && call(index, values); };"
    "})";
// There is a getter and no setter, and defineProperty() makes the property fixed by default, so
// scripts can neither assign nor redefine it. The first value that is not undefined is kept; until
// then the source is asked again.
constexpr char const* kDefineGlobal =
    "(function (global, name, source) {"
    "  var value;"
    "  Object.defineProperty(global, name, {get: function () {"
    "    return value === undefined ? value = source.get() : value; }});"
    "})";

// An error comes back as its only entry.
constexpr char const* kCallGuarded =
    "(function (called, object, values) {"
    "  try { called.apply(object, values); return []; } catch (error) { return [error]; }"
    "})";

std::unique_ptr<ScriptMachine>& Machine() {
    static std::unique_ptr<ScriptMachine> machine;
    return machine;
}

// The engine deletes some bridges only in a later turn, also after its own end.
std::unordered_map<LiveObject const*, Bridge*>& Bridges() {
    // Left undeleted on purpose, so a Bridge that goes after the static objects still finds the
    // map.
    static auto& bridges = *new std::unordered_map<LiveObject const*, Bridge*>;
    return bridges;
}

// Undefined and null both become the empty Variant, and whole numbers become double. A Bridge
// gives back the object behind it; other values go on as text.
Variant FromScript(QVariant const& value) {
    switch (value.userType()) {
        case QMetaType::UnknownType:
        case QMetaType::Nullptr: return {};
        case QMetaType::Bool: return value.toBool();
        case QMetaType::Int:
        case QMetaType::Double: return value.toDouble();
        case QMetaType::QString: return FromQt(*static_cast<QString const*>(value.constData()));
        default:
            if (auto* const bridge = qobject_cast<Bridge*>(value.value<QObject*>())) return bridge->GetObject();
            return FromQt(value.toString());
    }
}
}  // namespace

Bridge::Bridge(Ptr<LiveObject> object, std::vector<Method> methods)
    : mObject(std::move(object)), mMethods(std::move(methods)) {
    if (mObject) Bridges()[mObject.get()] = this;
}

Bridge::~Bridge() {
    // Erases just its own entry: if a newer bridge for the same object has taken the place, that
    // one must stay findable.
    if (mObject && Find(*mObject) == this) Bridges().erase(mObject.get());
}

Bridge* Bridge::Find(LiveObject const& object) {
    auto const found = Bridges().find(&object);
    return found == Bridges().end() ? nullptr : found->second;
}

QVariant Bridge::call(int method, QVariantList const& arguments) {
    // The call may run other scripts, and they may let go of the object.
    Ptr<LiveObject> const held = mObject;
    ScriptMachine& machine = ScriptMachine::Get();
    machine.mPatience.CallBegins();
    // Runs on every way out, exceptions included. Patience tells by odd or even whether a script
    // is at work, so each CallBegins() needs its CallEnds().
    qelcore::Finally const end([&] { machine.mPatience.CallEnds(); });
    // No C++ exception may pass through the script engine. It becomes a pending script error
    // instead, and the empty value returned at the end then does not matter. An index out of range
    // ends here too, since at() throws.
    try {
        Array values;
        values.reserve(std::size_t(arguments.size()));
        for (QVariant const& argument : arguments) values.push_back(FromScript(argument));
        return mMethods.at(std::size_t(method)).call(values);
    } catch (std::exception const& error) {
        machine.mEngine.throwError(QString::fromUtf8(error.what()));
    } catch (...) {
        machine.mEngine.throwError(QStringLiteral("unknown exception"));
    }
    return {};
}

// The helpers need mEngine, which is declared before them. mPatience is declared last and so goes
// first: its thread has ended before the engine is destroyed.
ScriptMachine::ScriptMachine()
    : mMakeMethod(mEngine.evaluate(kMakeMethod, kOwnFile)),
      mDefineGlobal(mEngine.evaluate(kDefineGlobal, kOwnFile)),
      mCallGuarded(mEngine.evaluate(kCallGuarded, kOwnFile)),
      mFreeze(mEngine.evaluate(QStringLiteral("Object.freeze"))) {}

ScriptMachine& ScriptMachine::Get() {
    if (!Machine()) Machine().reset(new ScriptMachine);
    return *Machine();
}

ScriptMachine* ScriptMachine::Find() { return Machine().get(); }
// reset() clears the pointer before it deletes, so Find() already gives null while the machine is
// being taken apart, and canInvoke() then says no.
void ScriptMachine::End() { Machine().reset(); }

template <class Call> ScriptMachine::Outcome ScriptMachine::Run(Call&& call) {
    // Forty levels may be open at once; the next is refused before Turn begins, so neither the
    // depth nor Patience counts it. The text goes through an error object so that Describe() can
    // add a place if there is one.
    if (mDepth == kDeepest) {
        auto const text = qelcore::ZString("$$$/RWT/Scripts/TooDeep=Scripts call each other without end.");
        return {false, Describe(mEngine.newErrorObject(QJSValue::GenericError, ToQt(text)))};
    }
    struct Turn {
        explicit Turn(ScriptMachine& machine) : machine(machine) {
            ++machine.mDepth;
            machine.mPatience.ScriptBegins();
        }
        ~Turn() {
            machine.mPatience.ScriptEnds();
            // Only the step from 1 to 0 releases the calls, not the end of an inner script. The
            // list is emptied first, so what is added later starts a new one.
            if (--machine.mDepth == 0)
                for (auto& call : std::exchange(machine.mAfterScripts, {}))
                    qelcore::threads::AsyncCallFromMainThread(std::move(call));
        }
        ScriptMachine& machine;
    } const turn(*this);
    Outcome const outcome = call();
    // Has to be read while `turn` still lives, because ScriptEnds() lifts the interruption for the
    // script around this one. An interrupted script counts as failed whatever it gave.
    if (!mEngine.isInterrupted()) return outcome;
    return {false, qelcore::ZString("$$$/RWT/Scripts/Endless=The script was ended, since it did not come to an end.")};
}

ScriptMachine::Outcome ScriptMachine::Evaluate(UTF16String const& script, std::string const& fileName) {
    return Run([&]() -> Outcome {
        QStringList places;
        QJSValue const result = mEngine.evaluate(ToQt(script), QString::fromStdString(fileName), 1, &places);
        // The places tell a failure, not the result: `throw 5` gives a plain number that looks
        // like an ordinary answer.
        if (!places.isEmpty()) return {false, Describe(result, places)};
        return {true, result.isUndefined() ? UTF16String() : FromQt(result.toString())};
    });
}

void ScriptMachine::CallAfterScripts(std::function<void()> call) {
    // While a script runs, the call waits for the outermost one to end; otherwise it is handed to
    // the main thread's queue at once.
    if (mDepth > 0) return mAfterScripts.push_back(std::move(call));
    qelcore::threads::AsyncCallFromMainThread(std::move(call));
}

void ScriptMachine::CallAndReport(QJSValue const& function, QJSValue const& object, QJSValueList const& arguments) {
    QJSValue values = mEngine.newArray(uint(arguments.size()));
    for (qsizetype i = 0; i < arguments.size(); ++i) values.setProperty(quint32(i), arguments[i]);
    Outcome const outcome = Run([&]() -> Outcome {
        // Entry 0 of the answer is undefined after success and otherwise what was thrown. This way
        // a thrown value that is no Error is not taken for the function's own result.
        QJSValue const error = mCallGuarded.call({function, object, values}).property(0);
        if (error.isUndefined()) return {true, {}};
        return {false, Describe(error)};
    });
    if (!outcome.succeeded) qelcore::debug::ReportError("Script: " + qelcore::utility::UTF16to8(outcome.text));
}

// Names the place in the script, not the one in our own functions. An error knows it best; `places` are for other values,
// which can be thrown as well.
UTF16String ScriptMachine::Describe(QJSValue const& error, QStringList const& places) const {
    // "function:line:column:file" of what was thrown, "function@file:line" of an error.
    static QRegularExpression const thrown(QStringLiteral("^[^:]*:(?<line>\\d+):-?\\d+:(?<file>.+)$"));
    static QRegularExpression const stack(QStringLiteral("^[^@]*@(?<file>.+):(?<line>\\d+)$"));
    for (QString const& place : error.property(QStringLiteral("stack")).toString().split(u'\n') + places) {
        auto match = thrown.match(place);
        if (!match.hasMatch()) match = stack.match(place);
        QString file = match.captured(QStringLiteral("file"));
        if (file.startsWith(QStringLiteral("file://"))) file.remove(0, 7);
        if (file.isEmpty() || file == kOwnFile) continue;
        return FromQt(file + u':' + match.captured(QStringLiteral("line")) + QStringLiteral(": ") + error.toString());
    }
    // No place could be used, so the message stands alone.
    return FromQt(error.toString());
}

QJSValue ScriptMachine::GetScriptObject(LiveObject const& object) {
    Bridge* const bridge = Bridge::Find(object);
    return bridge ? mEngine.newQObject(bridge) : QJSValue();
}

QJSValue ScriptMachine::MakeScriptObject(Ptr<LiveObject> object) {
    // Hands out the object that scripts already have, so that functions they put on it, such as
    // "onItemAddedToBatch", stay where invoke() looks for them.
    if (QJSValue const known = GetScriptObject(*object); !known.isUndefined()) return known;
    std::vector<Method> methods;
    // The plain pointer is enough, as the Bridge that owns these functions also holds the object,
    // and Bridge::call() holds it during a call.
    for (std::string const& name : object->GetMethodNames())
        methods.push_back({name, [this, name, called = object.get()](Array const& arguments) {
                               return ToScript(called->Call(name, arguments));
                           }});
    return MakeScriptObject(std::move(object), std::move(methods));
}

QJSValue ScriptMachine::MakeScriptObject(Ptr<LiveObject> object, std::vector<Method> methods) {
    // The names are copied first because the methods move into the Bridge. Their order must stay
    // the same: the index given to mMakeMethod is the position in the Bridge's own list.
    std::vector<std::string> names;
    for (Method const& method : methods) names.push_back(method.name);
    QJSValue made = mEngine.newQObject(new Bridge(std::move(object), std::move(methods)));
    for (int index = 0; index < int(names.size()); ++index)
        made.setProperty(QString::fromStdString(names[std::size_t(index)]), mMakeMethod.call({made, index}));
    return made;
}

// An empty Variant becomes undefined in the script, while an object pointer that is null becomes
// null.
QVariant ScriptMachine::ToScript(Variant const& value) {
    if (auto const* const truth = std::get_if<bool>(&value)) return *truth;
    if (auto const* const number = std::get_if<double>(&value)) return *number;
    if (auto const* const text = std::get_if<UTF16String>(&value)) return ToQt(*text);
    auto const* const object = std::get_if<InterfacePtr<LiveObject>>(&value);
    if (!object) return {};
    return QVariant::fromValue(*object ? MakeScriptObject(*object) : QJSValue(QJSValue::NullValue));
}

void ScriptMachine::DefineGlobal(std::string const& name, std::function<QVariant()> get) {
    // This bridge has no LiveObject, so it is not entered in Bridges() and lives as long as the
    // getter that refers to it.
    QJSValue const source = MakeScriptObject({}, {{"get", [get = std::move(get)](Array const&) { return get(); }}});
    mDefineGlobal.call({mEngine.globalObject(), QString::fromStdString(name), source});
}

}  // namespace Trivane
