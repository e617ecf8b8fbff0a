#pragma once
#include "platform/core/qelcore/Text.h"

#include <exception>
#include <functional>

namespace qelcore::config {
enum class ErrorLevel { kContract = 0, kConversion = 1 };
// what(): UTF-8, in the user's language; of a contract also condition, function, file, line
class Error : public std::exception {
public:
    Error(ErrorLevel level, UTF8String message, unsigned group, int code);
    char const* what() const noexcept override;
    ErrorLevel Level() const;
    // 105
    unsigned Group() const;
    // 21 conversion, 25 contract
    int Code() const;
};
[[noreturn]] void ThrowError(ErrorLevel level, char const* messageKey, unsigned group, int code);

// The two forms of a contract failure, with the condition's text as the Part spells it: Require(group,
// "batchGrp!=NULL").
// throws
template <class T>
void Require(T const& holds, char const* condition, char const* function = __builtin_FUNCTION(),
             char const* file = __builtin_FILE(), int line = __builtin_LINE());
// reports and goes on; the answer is `holds`
template <class T>
bool Check(T const& holds, char const* condition, char const* function = __builtin_FUNCTION(),
           char const* file = __builtin_FILE(), int line = __builtin_LINE());
}  // namespace qelcore::config

namespace qelcore::utility {
// The object as a To. Null or another class: error "Invalid type conversion."
template <class To, class From> To* NonOptionalDynamicCast(From* object);
}  // namespace qelcore::utility

namespace qelcore::debug {
// For every border that no exception may cross (Qt, a thread's top, a destructor). True when the call returned
// normally.
template <class F> bool RunGuarded(char const* where, F&& call) noexcept;
// inside a catch block
void ReportException(char const* where) noexcept;
void ReportError(UTF8String const& line) noexcept;
// any thread calls it; standard error until it is set
void SetErrorReport(std::function<void(UTF8String const& line)> report);
}  // namespace qelcore::debug
