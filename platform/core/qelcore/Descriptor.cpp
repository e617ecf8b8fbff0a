#include "platform/core/qelcore/Descriptor.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <utility>

namespace qelcore::filesupport {
namespace {
bool Fail(int error) {
    errno = error;
    return false;
}
}  // namespace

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

bool ReadAll(File const& file, std::size_t most, std::string& bytes, std::function<bool()> const& mayGoOn) {
    constexpr std::size_t kPiece = 1 << 20, kSmallPiece = 1 << 12;
    std::string const path = utility::UTF16to8(file.FullPath());
    // The system would read no further than a zero character, and open another file.
    if (path.find('\0') != path.npos) return Fail(ENOENT);
    Descriptor const source(open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    struct stat facts;
    if (source.Get() < 0 || fstat(source.Get(), &facts) != 0) return false;
    if (!S_ISREG(facts.st_mode)) return Fail(EINVAL);
    if (std::size_t(facts.st_size) > most) return Fail(EFBIG);

    std::string text;
    // Some files say that they are empty, and others grow meanwhile: only the end is the end.
    for (std::size_t done = 0;;) {
        // Most files are small, and there may be thousands of them.
        std::size_t const rest = std::size_t(facts.st_size) - std::min(done, std::size_t(facts.st_size));
        std::size_t const piece = std::clamp(rest, kSmallPiece, kPiece);
        text.resize(done + piece);
        auto const count = read(source.Get(), text.data() + done, piece);
        if (count < 0 && errno != EINTR) return false;
        done += std::size_t(std::max<decltype(count)>(count, 0));
        if (done > most) return Fail(EFBIG);
        if (count == 0) {
            text.resize(done);
            bytes = std::move(text);
            return true;
        }
        if (done >= kPiece && mayGoOn && !mayGoOn()) return Fail(ECANCELED);
    }
}

bool AppendToFile(File const& file, std::string_view bytes, unsigned permissions) {
    Descriptor end(open(utility::UTF16to8(file.FullPath()).c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC,
                        mode_t(permissions)));
    // Some network drives say only at the end that they are full.
    return end.Get() >= 0 && WriteAll(end.Get(), bytes) && close(end.Take()) == 0;
}
}  // namespace qelcore::filesupport
