#include "platform/media/ML/ImportableFileTypes.h"

#include "platform/core/ZKL/PathUtils.h"

namespace ML::ImportableFileTypeUtils {

bool IsFennickProject(UTF16String const& path) {
    return ZKL::PathUtils::FileHasExtension(path, u".mlt") || ZKL::PathUtils::FileHasExtension(path, u".kdenlive");
}

bool IsMarrowgateOneProject(UTF16String const&) { return false; }

}  // namespace ML::ImportableFileTypeUtils
