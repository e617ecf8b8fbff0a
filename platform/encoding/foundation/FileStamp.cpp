#include "platform/encoding/foundation/FileStamp.h"

#include <sys/stat.h>

#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"

namespace RWT::foundation {
FileStamp FileStamp::Of(File const& file) {
    struct stat status {};
    if (stat(qelcore::utility::UTF16to8(file.FullPath()).c_str(), &status) != 0) return {};
    return {status.st_mtim.tv_sec * 1'000'000'000LL + status.st_mtim.tv_nsec, status.st_size, status.st_ino};
}
}  // namespace RWT::foundation
