#pragma once

#include <algorithm>
#include <span>
#include <string_view>

namespace BE {
// What the renderer of editors' projects may be told to use. Whatever is not here stays out of the document that it
// gets. Lists have blanks between their words.
struct RendererService {
    std::string_view kind;    // "clip", "filter", "filter in a track", "filter of a title", "transition" or "link"
    std::string_view family;  // what all its names begin with
    std::string_view names;
    std::string_view settings;  // that it may be given; all other settings are left out
};
std::span<RendererService const> GetRendererServices();

// Calls `see` with each word of a list until it says true.
template <typename See> constexpr bool AnyWord(std::string_view list, See const& see) {
    while (!list.empty()) {
        std::size_t const blank = std::min(list.find(' '), list.size());
        if (see(list.substr(0, blank))) return true;
        list.remove_prefix(std::min(blank + 1, list.size()));
    }
    return false;
}
}  // namespace BE
