#pragma once
#include "platform/core/qelcore/Text.h"

#include <cstddef>
#include <functional>
#include <string_view>

namespace qelcore::utility {
// A text that is kept once for the process, on any thread: copies and == cost one pointer.
class ImmutableString {
public:
    // the empty text
    ImmutableString();
    explicit ImmutableString(std::string_view text);
    UTF8String const& AsString() const { return *mText; }
    friend bool operator==(ImmutableString a, ImmutableString b) { return a.mText == b.mText; }
    // some fixed order, not that of the texts
    friend bool operator<(ImmutableString a, ImmutableString b) { return std::less<>{}(a.mText, b.mText); }

private:
    friend std::hash<ImmutableString>;

    UTF8String const* mText;
};
}  // namespace qelcore::utility

template <> struct std::hash<qelcore::utility::ImmutableString> {
    std::size_t operator()(qelcore::utility::ImmutableString text) const noexcept {
        return std::hash<void const*>{}(text.mText);
    }
};
