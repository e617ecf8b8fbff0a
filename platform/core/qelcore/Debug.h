#pragma once
#include "platform/core/qelcore/Text.h"

#include <cstdint>
#include <functional>
#include <memory>

#include "platform/core/qelcore/Text.h"

namespace qelcore::debug {
// Switches for developers: lines "key=value" in $XDG_CONFIG_HOME/reelwright/debug.txt, read once.
class DebugDatabase {
public:
    // bool ("true" exactly), int, UTF8String
    template <class T> static T GetEntryAs(UTF8String const& key, T const& absent);
    static void SetEntry(UTF8String const& key, UTF8String const& text);
};

// Writes "<thread> <category> <level> text" when the switch "Trace.<category>" is at least the level.
void Trace(char const* category, int level, UTF8String const& text);
}  // namespace qelcore::debug

namespace qelcore::console {
class Command {
public:
    Command(UTF16String name, UTF16String description);
    virtual ~Command() = default;
    // all that follows the name
    virtual void Execute(UTF16String const& arguments, UTF16OutputStream& output) = 0;
};
namespace CommandRegistry {
// takes the place of one with the same name
void RegisterCommand(std::unique_ptr<Command> command);
// what the command wrote, then what it threw; "help" lists names and descriptions
UTF16String Run(UTF16String const& line);
}  // namespace CommandRegistry
}  // namespace qelcore::console

namespace qelcore::config {
// one record, written when it goes
class UsageLoggerGroup {
public:
    ~UsageLoggerGroup();
    UsageLoggerGroup& Add(char const* key, UTF8String const& value);
    UsageLoggerGroup& Add(char const* key, std::int64_t count);
};
class UsageLogger {
public:
    // null when nobody wants records: always ask
    static UsageLogger* Get();
    // empty: ends it
    static void Install(std::function<void(UTF8String const& record)> write);
    UsageLoggerGroup LogEvent(UTF8String const& group, UTF8String const& feature, UTF8String const& event,
                              UTF8String const& value = {});
};
// A record is a line: the four texts and then "key=value", with TABs between them. Events with two texts leave
// the feature empty.
}  // namespace qelcore::config
