#include "platform/core/qelcore/Descriptor.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <utility>

namespace qelcore::filesupport {
Descriptor& Descriptor::operator=(Descriptor&& other) noexcept {
    std::swap(mNumber, other.mNumber);
    return *this;
}

Descriptor::~Descriptor() {
    if (mNumber >= 0) close(mNumber);
}

int Descriptor::Take() { return std::exchange(mNumber, -1); }

bool WriteAll(int descriptor, std::string_view bytes) {
    while (!bytes.empty()) {
        auto const written = write(descriptor, bytes.data(), bytes.size());
        if (written >= 0)
            bytes.remove_prefix(std::size_t(written));
        else if (errno != EINTR)
            return false;
    }
    return true;
}

bool AppendToFile(File const& file, std::string_view bytes, unsigned permissions) {
    Descriptor end(open(utility::UTF16to8(file.FullPath()).c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC,
                        mode_t(permissions)));
    // Some network drives say only at the end that they are full.
    return end.Get() >= 0 && WriteAll(end.Get(), bytes) && close(end.Take()) == 0;
}
}  // namespace qelcore::filesupport
