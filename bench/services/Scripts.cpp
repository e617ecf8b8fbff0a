// Calls from scripts, beside bare calls in the same engine.

#include <QCoreApplication>
#include <stdexcept>

#include "bench/Bench.h"
#include "bench/services/Invokable.h"
#include "platform/services/ScriptLayer/Engine.h"
#include "platform/services/ScriptLayer/ScriptObject.h"
#include "platform/services/Trivane/native/ScriptMachine.h"

namespace {
// Its add makes the same test as Invokable::add, so the two runs differ in the way a call gets
// from the script to C++, not in the work done there.
class Queue : public ScriptLayer::ScriptObject {
public:
    Queue() {
        RegisterMethod("add", [](UTF16String path) { return path.size() > 3; });
    }
};

void Prepare() {
    if (qApp) return;
    // Qt keeps a reference to the count and the pointer to the arguments for as long as the
    // application lives, so both have to outlast this function.
    static int count = 1;
    static char name[] = "bench", *arguments[] = {name, nullptr};
    new QCoreApplication(count, arguments);
    auto& machine = Trivane::ScriptMachine::Get();
    QJSValue global = machine.GetEngine().globalObject();
    global.setProperty("ours", machine.MakeScriptObject(new Queue));
    global.setProperty("bare", machine.GetEngine().newQObject(new Invokable));
}

double Call(char16_t const* object) {
    Prepare();
    return bench::ProcessorTime([&] {
        UTF16String result;
        // The loop is in the script, so one RunScript makes all 200,000 calls and the cost of
        // starting it hardly counts.
        UTF16String const script = u"(function () { for (var i = 0; i < 200000; ++i) " + UTF16String(object) +
                                   u".add('/films/a.mov'); return 'done'; })()";
        std::ignore = ScriptLayer::RunScript(script, "bench", result);
        // A script that breaks off never returns 'done', so the time of half a loop cannot pass
        // for a result.
        if (result != u"done") throw std::runtime_error("the script failed");
    });
}

bool const row = bench::Add(
    {"200,000 calls from a script, beside bare ones", 3, [] { return Call(u"ours"); }, [] { return Call(u"bare"); }});
}  // namespace
