#include "platform/core/qelcore/ImmutableString.h"

#include <mutex>
#include <unordered_set>

namespace qelcore::utility {
namespace {
UTF8String const* Intern(std::string_view text) {
    // never deleted: statics and late threads hold texts until the process has gone
    static auto& texts = *new std::unordered_set<UTF8String>;
    static auto& mutex = *new std::mutex;
    std::scoped_lock const lock(mutex);
    return &*texts.emplace(text).first;
}
}  // namespace

ImmutableString::ImmutableString() {
    static auto const* const empty = Intern({});
    mText = empty;
}

ImmutableString::ImmutableString(std::string_view text) : mText(Intern(text)) {}
}  // namespace qelcore::utility
