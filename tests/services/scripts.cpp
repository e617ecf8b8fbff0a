// Scripts and the objects that they hold, without the rest of the program.
#include <gmock/gmock.h>

#include <sys/stat.h>

#include <QTest>
#include <filesystem>
#include <fstream>
#include <thread>

#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/services/ScriptLayer/Engine.h"
#include "platform/services/ScriptLayer/ScriptObject.h"
#include "platform/services/TestHelp.h"
#include "platform/services/Trivane/native/ScriptMachine.h"
#include "platform/services/qelscripting/Definitions.h"
#include "platform/toolkit/TestHelp.h"
#include "tests/support/TestFolders.h"

using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {
// How many Counter objects are alive. The constructor and destructor keep it, so a test can see
// when scripts have let go of them.
int sCounters = 0;

// What scripts of these tests hold.
class Counter : public ScriptLayer::ScriptObject {
public:
    Counter() {
        ++sCounters;
        // Takes text, so it also shows how other values arrive: the number 1.5 as "1.5" and the
        // boolean as "true".
        RegisterMethod("say", [](UTF16String text) { return text == u"hello" || text == u"1.5" || text == u"true"; });
        // Calls back into the script, to a function that the script has put on the object as
        // onTold. The comma drops what that call gives, so tell returns true whatever happens
        // inside.
        RegisterMethod("tell", [this] { return invoke("onTold"), true; });
        // Sleeps without handling events, unlike wait below, which keeps them running. The test of
        // endless scripts needs both kinds.
        RegisterMethod("work", [] { return std::this_thread::sleep_for(std::chrono::milliseconds(5)), true; });
        RegisterMethod("wait", [] { return QTest::qWait(1000), true; });
        RegisterMethod("fail", []() -> bool { throw std::runtime_error("no more"); });
    }
    ~Counter() override { --sCounters; }
    // Tells whether the sum so far is above 4. Adding 2 gives false and then adding 3 gives true,
    // but only if both calls reach the same object.
    bool Add(UTF16String number) { return mSum += qelcore::utility::StringToNumber<int>(number), mSum > 4; }

private:
    int mSum = 0;
};

// Each test starts with getCounter registered and ends with the script engine shut down, so
// variables of one test do not reach the next. Errors that no call of Run can return, such as
// those of handlers, are collected in mErrors.
class Scripts : public testing::Test {
protected:
    Scripts() {
        // Makes a new object for each call; nothing but the returned reference holds it.
        ScriptLayer::GetAppScriptObject().RegisterMethod(
            "getCounter", [] { return Trivane::InterfacePtr<Trivane::LiveObject>(new Counter); });
        qelcore::debug::SetErrorReport([this](std::string const& line) { mErrors.push_back(line); });
    }
    ~Scripts() override {
        // Comes before the report is taken away, so errors during the shutdown still find mErrors.
        // The report refers to this fixture and must not outlive it.
        ScriptLayer::Terminate();
        qelcore::debug::SetErrorReport(nullptr);
    }

    // What it gives, or "! " and its error.
    std::string Run(std::string const& script) {
        UTF16String result;
        // The blank in the name is there to show that errors give the path unchanged.
        bool const succeeded = ZKL::ResultSucceeded(ScriptLayer::RunScript(UTF8to16(script), "/x/a b.js", result));
        return (succeeded ? "" : "! ") + UTF16to8(result);
    }

    std::vector<std::string> mErrors;
};
}  // namespace

TEST_F(Scripts, SayWhatTheyGiveOrWhereTheyFail) {
    // The cases share one global scope and depend on their order: c comes from the first, and the
    // last one overwrites getCounter. Line breaks at the start of a script move the line that its
    // error must name.
    struct Case {
        char const *script, *result;
    } const cases[] = {
        {"var c = getCounter(); c.say('hello')", "true"},
        {"[c.say('bye'), c.say(1.5), c.say(true)]", "false,true,true"},
        {"c === c && getCounter() !== getCounter()", "true"},
        {"undefined", ""},
        {"try { c.fail() } catch (error) { 'caught ' + error.message }", "caught no more"},
        {"\nc.fail()", "! /x/a b.js:2: Error: no more"},
        {"c.say()", "! /x/a b.js:1: Error: Illegal number of arguments."},
        {"\n\nnobody.x", "! /x/a b.js:3: ReferenceError: nobody is not defined"},
        {"\nthrow 'a text'", "! /x/a b.js:2: a text"},
        {"var (", "! /x/a b.js:1: SyntaxError: Expected token `identifier'"},
        {"function f() { return f(); } f()", "! /x/a b.js:1: RangeError: Maximum call stack size exceeded."},
        {"getCounter = 5; getCounter", "5"},
    };
    for (Case const& test : cases) EXPECT_EQ(Run(test.script), test.result) << test.script;
}

TEST_F(Scripts, EndWhenTheyWouldRunForever) {
    // Lowered so that the endless scripts end soon, yet below the 1000 ms that wait() takes.
    ScriptLayer::testhelp::SetPatience(500);
    EXPECT_THAT(Run("while (true) {}"), HasSubstr("! The script was ended"));
    // The ending must not be something that a script can catch and then carry on from.
    EXPECT_THAT(Run("while (true) { try { while (true) {} } catch (error) {} }"), HasSubstr("! The script was ended"));
    EXPECT_THAT(Run("function f() { try { f() } finally { f() } } f()"), HasSubstr("! The script was ended"))
        << "each call makes two more";
    EXPECT_THAT(Run("var c = getCounter(); while (c.work()) {}"), HasSubstr("! The script was ended"))
        << "it asks the program over and over, and the window is frozen";
    EXPECT_EQ(Run("getCounter().wait()"), "true") << "it waits in the program, as for a dialog";
    // The endings above came back as results of Run, so none of them is reported a second time.
    EXPECT_THAT(mErrors, IsEmpty());

    // Only the inner one is endless.
    EXPECT_EQ(Run("var c = getCounter(); c.onTold = function () { while (true) {} }; c.tell(); 'goes on'"), "goes on");
    EXPECT_THAT(mErrors, ElementsAre(HasSubstr("The script was ended")));
    // Each handler calls the next.
    EXPECT_EQ(Run("var calls = 0; c.onTold = function () { ++calls; c.tell(); }; c.tell(); calls > 5"), "true");
    EXPECT_THAT(mErrors.back(), HasSubstr("/x/a b.js:1: Error: Scripts call each other without end"));
    ScriptLayer::testhelp::SetPatience(10000);
}

TEST_F(Scripts, GetFunctionsThatComeLater) {
    // Asks for the name before it exists, so that an engine that remembered it as missing would
    // fail below.
    EXPECT_EQ(Run("typeof later"), "undefined");
    ScriptLayer::GetAppScriptObject().RegisterMethod("later", [](UTF16String text) { return text.empty(); });
    EXPECT_EQ(Run("later('')"), "true");
}

TEST_F(Scripts, LetGoOfWhatTheyNoLongerHold) {
    // Makes 52 objects: one in kept, one that is reachable only through its method, and 50 that
    // nothing holds.
    Run("var kept = getCounter(); var method = getCounter().say; for (var i = 0; i < 50; ++i) getCounter();");
    Trivane::ScriptMachine::Get().GetEngine().collectGarbage();
    // An object that the collector gives up may be destroyed in a later turn of the event loop, so
    // events run before the count.
    qelui::testhelp::RunEvents();
    EXPECT_EQ(sCounters, 2) << "one object, and one that a method belongs to";
    // The method still knows its object although it is called without one.
    EXPECT_EQ(Run("method('hello')"), "true");
    ScriptLayer::Terminate();
    EXPECT_EQ(sCounters, 0);
    EXPECT_EQ(Run("typeof kept"), "undefined");
}

TEST_F(Scripts, RunOnTheMainThreadForOthers) {
    std::atomic<bool> done = false;
    std::string result;
    std::thread other([&] {
        // The string needs no lock: it is written before done is set and read after join.
        result = Run("getCounter().say('hello')");
        done = true;
    });
    // The script runs on the main thread, so that thread has to keep working here. Going straight
    // to join would leave both threads waiting for each other.
    EXPECT_TRUE(qelcore::testhelp::RunMainThreadUntil([&] { return done.load(); }));
    other.join();
    EXPECT_EQ(result, "true");
}

TEST_F(Scripts, IncludeFilesOfTheirFolders) {
    support::TempFolder const folder;
    support::WriteFile(folder / "good.js", "var included = 'grün';");
    support::WriteFile(folder / "empty.js", "");
    support::WriteFile(folder / "bad.js", "\n\nnobody.x");
    Ptr<VRQSManager::IScriptEngine> const engine = ScriptLayer::Utilities::GetVRQSScriptEngine();
    // Folders are separated by semicolons, and one that does not exist is passed over.
    EXPECT_EQ(engine->SetIncludePaths(u"/nowhere;" + UTF8to16(folder.Path())), 0);
    // The included file shares the global scope, so its variable can be used afterwards. The
    // umlaut checks that files are read as UTF-8.
    EXPECT_EQ(Run("include('good.js'); include('empty.js'); included"), "grün");
    // The error names both places: the line of the include, and the file and line where the
    // included script failed.
    EXPECT_EQ(Run("include('bad.js')"),
              "! /x/a b.js:1: Error: " + folder / "bad.js:3: ReferenceError: nobody is not defined");
    EXPECT_THAT(Run("include('none.js')"), HasSubstr("There is no script none.js"));
}

// A script of an extension names the file, and that may be anything.
TEST_F(Scripts, IncludeNothingElse) {
    support::TempFolder const folder;
    std::filesystem::create_directories(folder / "scripts/more");
    support::WriteFile(folder / "outside.js", "'outside'");
    support::WriteFile(folder / "scripts/more/inside.js", "");
    std::filesystem::create_symlink("more/inside.js", folder / "scripts/link.js");
    // The link lies within the folder of scripts, but what it points to does not.
    std::filesystem::create_symlink(folder / "outside.js", folder / "scripts/way out.js");
    std::filesystem::create_symlink("/dev/zero", folder / "scripts/endless.js");
    // Opening a pipe to read would block until somebody writes, and here nobody does.
    mkfifo((folder / "scripts/pipe.js").c_str(), 0600);
    std::ofstream(folder / "scripts/huge.js").close();
    // Gives the file a length of 1 GiB without writing its content.
    std::filesystem::resize_file(folder / "scripts/huge.js", 1 << 30);
    std::ignore = ScriptLayer::Utilities::GetVRQSScriptEngine()->SetIncludePaths(UTF8to16(folder / "scripts"));
    // Links and ".." are fine as long as the file they lead to lies within the folder.
    for (char const* const name : {"more/inside.js", "link.js", "more/../link.js"})
        EXPECT_EQ(Run(std::string("include('") + name + "')"), "true") << name;
    // What leads out of the folder gets the same answer as a file that does not exist.
    for (char const* const name : {"../outside.js", "way out.js", "endless.js", "more/../../outside.js", ""})
        EXPECT_THAT(Run(std::string("include('") + name + "')"), HasSubstr("There is no script")) << name;
    // These lie within the folder, but are not ordinary files of a reasonable size.
    for (char const* const name : {"pipe.js", "huge.js", "more"})
        EXPECT_THAT(Run(std::string("include('") + name + "')"), HasSubstr("Cannot read")) << name;
}

TEST_F(Scripts, KnowClassesThatAreDescribedAsData) {
    using namespace qelscripting;
    // Static, so that the function that makes the object can set it without a capture. It keeps
    // the object alive and is cleared at the end of the test.
    static Ptr<Trivane::LiveObject> made;
    auto& definitions = ScriptDefinitions::GetInstance();
    // Names SumClass before that class is defined; it has to be there only when a script uses Sum.
    definitions.Define({"TestParts", {}, kComponent, {{"Sum", kAutoObject, "SumClass"}}, {}});
    definitions.Define({"SumEvent", {}, kEventTarget, {{"full", kConstant, "string", {}, "full"}}, {}});
    ScriptObjectDefinition const sum{"SumClass", {}, kEventTarget, {Method("add", &Counter::Add, {"number"}, "")}, [] {
                                         return made = new Counter;
                                     }};
    EXPECT_TRUE(definitions.Define(sum));
    // A name can be defined once; the second attempt is refused.
    EXPECT_FALSE(definitions.Define(sum));

    EXPECT_EQ(Run("[Sum.add(2), Sum.add(3)]"), "false,true") << "the same object each time";
    // The assignment has no effect and raises no error. The sum is still 5, so adding 0 gives
    // true.
    EXPECT_EQ(Run("Sum = 5; Sum.add(0)"), "true") << "nobody can take its place";
    EXPECT_EQ(Run("SumEvent.full = 'other'; SumEvent.full"), "full");
    EXPECT_THAT(Run("Sum.add()"), HasSubstr("Illegal number of arguments."));
    // The first listener fails, which must not keep the second from hearing the event. The third
    // listens for another type and must stay silent.
    Run("var heard = []; function hear(event) { heard.push(event.type); }"
        "Sum.addEventListener(SumEvent.full, function () { broken(); });"
        "Sum.addEventListener(SumEvent.full, hear); Sum.addEventListener('other', hear);");
    events::QueueEvent(made, "SumEvent", "full");
    EXPECT_EQ(Run("heard.length"), "0") << "in a later turn";
    // An array becomes text with its entries joined by commas, so "full" alone means that hear was
    // called exactly once.
    EXPECT_TRUE(qelcore::testhelp::RunMainThreadUntil([&] { return Run("heard") == "full"; }));
    EXPECT_THAT(mErrors, ElementsAre(HasSubstr("broken is not defined")));
    made = nullptr;
}
