#include "platform/core/qelcore/Debug.h"

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <map>
#include <mutex>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/File.h"

namespace qelcore::debug {
namespace {
struct Switches {
    std::mutex mutex;
    std::map<UTF8String, UTF8String> entries;

    Switches() {
        // The folder of somebody who is signed in holds whatever his account brings.
        std::ifstream file(utility::UTF16to8(filesupport::commondirs::ConfigDir().FullPath()) + "/debug.txt");
        for (UTF8String line; std::getline(file, line);)
            if (auto const equals = line.find('='); equals != UTF8String::npos)
                entries[line.substr(0, equals)] = line.substr(equals + 1);
    }
};
Switches& GetSwitches() {
    static Switches& switches = *new Switches;
    return switches;
}
}  // namespace

std::optional<UTF8String> DebugDatabase::Find(UTF8String const& key) {
    Switches& switches = GetSwitches();
    std::scoped_lock const lock(switches.mutex);
    auto const found = switches.entries.find(key);
    if (found == switches.entries.end()) return std::nullopt;
    return found->second;
}

void DebugDatabase::SetEntry(UTF8String const& key, UTF8String const& text) {
    Switches& switches = GetSwitches();
    std::scoped_lock const lock(switches.mutex);
    switches.entries[key] = text;
}

void Trace(char const* category, int level, UTF8String const& text) {
    if (DebugDatabase::GetEntryAs<int>(UTF8String("Trace.") + category, 0) < level) return;
    std::fprintf(stderr, "<%d> <%s> <%d> %s\n", static_cast<int>(gettid()), category, level, text.c_str());
}
}  // namespace qelcore::debug

namespace qelcore::console::CommandRegistry {
namespace {
std::map<UTF16String, std::shared_ptr<Command>>& Commands() {
    static auto& commands = *new std::map<UTF16String, std::shared_ptr<Command>>;
    return commands;
}

UTF16String Help() {
    UTF16OutputStream output;
    for (auto const& [name, command] : Commands()) output << name << u": " << command->Description() << u'\n';
    return output.Text();
}
}  // namespace

void RegisterCommand(std::unique_ptr<Command> command) {
    UTF16String const name = command->Name();
    Commands()[name] = std::move(command);
}

UTF16String Run(UTF16String const& line) {
    std::size_t const end = std::min(line.find(u' '), line.size());
    UTF16String const name = line.substr(0, end);
    if (name == u"help") return Help();
    auto const found = Commands().find(name);
    if (found == Commands().end()) return u"Unknown command: " + name;

    // its own reference, since the command may put another one in its place
    std::shared_ptr<Command> const command = found->second;
    UTF16OutputStream output;
    try {
        command->Execute(line.substr(std::min(end + 1, line.size())), output);
    } catch (std::exception const& error) {
        output << utility::UTF8to16(error.what());
    } catch (...) {
        output << u"unknown exception";
    }
    return output.Text();
}
}  // namespace qelcore::console::CommandRegistry

namespace qelcore::config {
namespace {
using Write = std::function<void(UTF8String const& record)>;
struct Records {
    std::mutex mutex;
    std::shared_ptr<Write const> write;

    std::shared_ptr<Write const> Writer() {
        std::scoped_lock const lock(mutex);
        return write;
    }
};
Records& GetRecords() {
    static Records& records = *new Records;
    return records;
}
}  // namespace

UsageLogger* UsageLogger::Get() {
    static UsageLogger logger;
    return GetRecords().Writer() ? &logger : nullptr;
}

void UsageLogger::Install(Write write) {
    std::scoped_lock const lock(GetRecords().mutex);
    GetRecords().write = write ? std::make_shared<Write const>(std::move(write)) : nullptr;
}

UsageLoggerGroup UsageLogger::LogEvent(UTF8String const& group, UTF8String const& feature, UTF8String const& event,
                                       UTF8String const& value) {
    return UsageLoggerGroup({group, feature, event, value});
}

UsageLoggerGroup::UsageLoggerGroup(std::initializer_list<UTF8String> texts) {
    for (UTF8String const& text : texts) Append(text);
}

UsageLoggerGroup::~UsageLoggerGroup() {
    debug::RunGuarded("A usage record", [this] {
        if (auto const write = GetRecords().Writer()) (*write)(mRecord);
    });
}

UsageLoggerGroup& UsageLoggerGroup::Add(char const* key, UTF8String const& value) {
    Append(UTF8String(key) + "=" + value);
    return *this;
}
UsageLoggerGroup& UsageLoggerGroup::Add(char const* key, std::int64_t count) { return Add(key, std::to_string(count)); }

void UsageLoggerGroup::Append(UTF8String field) {
    // a record is one line, whatever a file is called
    std::ranges::replace_if(
        field, [](char c) { return c == '\t' || c == '\n' || c == '\r'; }, ' ');
    if (mFields++ > 0) mRecord += '\t';
    mRecord += field;
}
}  // namespace qelcore::config
