#pragma once
#include "platform/core/qelcore/Text.h"

#include <functional>
#include <string_view>

namespace qelcore::utility {
// kept once for the process: copies and == cost one pointer, on any thread
class ImmutableString {
public:
    // the empty text
    ImmutableString();
    explicit ImmutableString(std::string_view text);
    UTF8String const& AsString() const;
    friend bool operator==(ImmutableString a, ImmutableString b);
    // some fixed order, not that of the texts
    friend bool operator<(ImmutableString a, ImmutableString b);
};
}  // namespace qelcore::utility
template <> struct std::hash<qelcore::utility::ImmutableString>;
