/*
 * Recognises project files by extension alone, without opening them.
 */
#include "platform/media/ML/ImportableFileTypes.h"

#include <algorithm>

#include "platform/core/ZKL/PathUtils.h"

namespace ML::ImportableFileTypeUtils {

std::span<char16_t const* const> GetFennickProjectExtensions() {
    // Static because the returned span only points at the array, which must outlive the call.
    static constexpr char16_t const* extensions[] = {u"mlt", u"kdenlive"};
    return extensions;
}

bool IsFennickProject(UTF16String const& path) {
    return std::ranges::any_of(GetFennickProjectExtensions(), [&](char16_t const* extension) {
        // The list has no dots, so one is put in front: mlt is compared as .mlt.
        return ZKL::PathUtils::FileHasExtension(path, UTF16String(u".") + extension);
    });
}

bool IsMarrowgateOneProject(UTF16String const&) { return false; }

}  // namespace ML::ImportableFileTypeUtils
