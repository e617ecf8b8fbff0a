#pragma once

#include <QJSEngine>
#include <QObject>
#include <functional>
#include <string>
#include <vector>

#include "platform/services/Trivane/LiveObject.h"
#include "platform/services/Trivane/native/Patience.h"

// For the sources of the script folders.
namespace Trivane {

struct Method {
    std::string name;
    std::function<QVariant(Array const&)> call;
};

// What a script holds of one of our objects. The script engine deletes it when no script holds it any more, and with
// it goes its hold on the object.
class Bridge : public QObject {
    Q_OBJECT
public:
    Bridge(Ptr<LiveObject> object, std::vector<Method> methods);
    ~Bridge() override;
    Ptr<LiveObject> const& GetObject() const { return mObject; }

    Q_INVOKABLE QVariant call(int method, QVariantList const& arguments);

    // The one that scripts have of an object; null when none has it.
    static Bridge* Find(LiveObject const& object);

private:
    Ptr<LiveObject> const mObject;
    std::vector<Method> const mMethods;
};

// The one engine in which all scripts run, on the main thread.
class ScriptMachine {
public:
    // Made by the first script.
    static ScriptMachine& Get();
    // Null while there is none.
    static ScriptMachine* Find();
    // Lets go of all that scripts hold.
    static void End();

    struct Outcome {
        bool succeeded = false;
        // What the script gave, or "file:line: message".
        UTF16String text;
    };
    Outcome Evaluate(UTF16String const& script, std::string const& fileName);
    // Errors go to the error log.
    void CallAndReport(QJSValue const& function, QJSValue const& object, QJSValueList const& arguments);
    void CallAfterScripts(std::function<void()> call);
    // At the end of the program: no script goes on.
    void EndAllScripts() { mPatience.EndAll(); }

    // What scripts have of an object, with all that they gave it; undefined when none has it.
    QJSValue GetScriptObject(LiveObject const& object);
    // For a script that is to have it, with the methods that the object names, or with these.
    QJSValue MakeScriptObject(Ptr<LiveObject> object);
    QJSValue MakeScriptObject(Ptr<LiveObject> object, std::vector<Method> methods);
    QVariant ToScript(Variant const& value);

    // A name in every script that nobody can give another value. It is asked for when a script first uses it.
    void DefineGlobal(std::string const& name, std::function<QVariant()> get);
    // Scripts can read it and change nothing in it.
    QJSValue Freeze(QJSValue const& object) { return mFreeze.call({object}); }
    QJSEngine& GetEngine() { return mEngine; }

private:
    friend class Bridge;
    ScriptMachine();
    template <class Call> Outcome Run(Call&& call);
    UTF16String Describe(QJSValue const& error, QStringList const& places = {}) const;

    QJSEngine mEngine;
    QJSValue mMakeMethod, mDefineGlobal, mCallGuarded, mFreeze;
    int mDepth = 0;
    std::vector<std::function<void()>> mAfterScripts;
    Patience mPatience{mEngine};
};

}  // namespace Trivane
