#pragma once
#include "platform/core/qelcore/Text.h"

#include <exception>
#include <functional>
#include <type_traits>

namespace qelcore::config {
enum class ErrorLevel { kContract = 0, kConversion = 1 };

// what(): UTF-8, in the user's language; of a contract also condition, function, file, line
class Error : public std::exception {
public:
    Error(ErrorLevel level, UTF8String message, unsigned group, int code);
    char const* what() const noexcept override { return mMessage.c_str(); }
    ErrorLevel Level() const { return mLevel; }
    // 105
    unsigned Group() const { return mGroup; }
    // 21 conversion, 25 contract
    int Code() const { return mCode; }

private:
    UTF8String mMessage;
    ErrorLevel mLevel;
    unsigned mGroup;
    int mCode;
};
[[noreturn]] void ThrowError(ErrorLevel level, char const* messageKey, unsigned group, int code);

// What stands behind the two forms of a contract failure below.
struct BrokenContract {
    char const* condition;
    char const* function;
    char const* file;
    int line;

    [[noreturn]] void Throw() const;
    void Report() const noexcept;
};

// The two forms of a contract failure. The text names the condition: Require(group, "batchGrp!=NULL").
// This one throws.
template <class T>
void Require(T const& holds, char const* condition, char const* function = __builtin_FUNCTION(),
             char const* file = __builtin_FILE(), int line = __builtin_LINE()) {
    if (!static_cast<bool>(holds)) BrokenContract{condition, function, file, line}.Throw();
}
// This one reports and goes on; the answer is `holds`.
template <class T>
bool Check(T const& holds, char const* condition, char const* function = __builtin_FUNCTION(),
           char const* file = __builtin_FILE(), int line = __builtin_LINE()) {
    if (static_cast<bool>(holds)) return true;
    BrokenContract{condition, function, file, line}.Report();
    return false;
}
}  // namespace qelcore::config

namespace qelcore::utility {
[[noreturn]] void ThrowInvalidTypeConversion();

// The object as a To. Null or another class: error "Invalid type conversion."
template <class To, class From> To* NonOptionalDynamicCast(From* object) {
    if (To* const converted = dynamic_cast<To*>(object)) return converted;
    ThrowInvalidTypeConversion();
}
}  // namespace qelcore::utility

namespace qelcore::debug {
// inside a catch block
void ReportException(char const* where) noexcept;
void ReportError(UTF8String const& line) noexcept;
// any thread calls it; standard error until it is set
void SetErrorReport(std::function<void(UTF8String const& line)> report);

// For every border that no exception may cross (Qt, a thread's top, a destructor). True when the call returned
// normally.
template <class F> bool RunGuarded(char const* where, F&& call) noexcept {
    try {
        call();
        return true;
    } catch (...) {
        ReportException(where);
        return false;
    }
}
}  // namespace qelcore::debug
