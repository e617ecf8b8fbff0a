#include "frontend/src/mac/PlaySoundFileAsync.h"

#include "platform/core/qelcore/Desktop.h"

namespace RWT::Frontend {

bool PlaySoundFileAsync(UTF16String const& path) {
    qelcore::utility::PlaySoundFile(path);
    return true;
}

}  // namespace RWT::Frontend
