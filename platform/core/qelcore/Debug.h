#pragma once
#include "platform/core/qelcore/Text.h"

#include <concepts>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>

namespace qelcore::debug {
// Switches for developers: lines "key=value" in "debug.txt" of commondirs::ConfigDir, read once.
class DebugDatabase {
public:
    // bool ("true" exactly), int, UTF8String
    template <class T> static T GetEntryAs(UTF8String const& key, T const& absent) {
        std::optional<UTF8String> const text = Find(key);
        if (!text) return absent;
        if constexpr (std::same_as<T, bool>)
            return *text == "true";
        else if constexpr (std::same_as<T, int>)
            return utility::StringToNumber<int>(utility::UTF8to16(*text));
        else
            return *text;
    }
    static void SetEntry(UTF8String const& key, UTF8String const& text);

private:
    static std::optional<UTF8String> Find(UTF8String const& key);
};

// Writes "<thread> <category> <level> text" to standard error when the switch "Trace.<category>" is at least the level.
void Trace(char const* category, int level, UTF8String const& text);
}  // namespace qelcore::debug

namespace qelcore::console {
// A line of the debug console. Registered and run on the main thread.
class Command {
public:
    Command(UTF16String name, UTF16String description) : mName(std::move(name)), mDescription(std::move(description)) {}
    virtual ~Command() = default;
    // all that follows the name
    virtual void Execute(UTF16String const& arguments, UTF16OutputStream& output) = 0;

    UTF16String const& Name() const { return mName; }
    UTF16String const& Description() const { return mDescription; }

private:
    UTF16String mName;
    UTF16String mDescription;
};
namespace CommandRegistry {
// takes the place of one with the same name
void RegisterCommand(std::unique_ptr<Command> command);
// what the command wrote, then what it threw; "help" lists names and descriptions
UTF16String Run(UTF16String const& line);
}  // namespace CommandRegistry
}  // namespace qelcore::console

namespace qelcore::config {
// One record, written when it goes: a line of the four texts and then "key=value", with TABs between them. Events with
// two texts leave the feature empty.
class UsageLoggerGroup {
public:
    ~UsageLoggerGroup();
    UsageLoggerGroup(UsageLoggerGroup const&) = delete;
    UsageLoggerGroup& operator=(UsageLoggerGroup const&) = delete;
    UsageLoggerGroup& Add(char const* key, UTF8String const& value);
    UsageLoggerGroup& Add(char const* key, std::int64_t count);

private:
    friend class UsageLogger;
    UsageLoggerGroup(std::initializer_list<UTF8String> texts);
    void Append(UTF8String field);

    UTF8String mRecord;
    int mFields = 0;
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
}  // namespace qelcore::config
