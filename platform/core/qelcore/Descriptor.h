#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/core/qelcore/File.h"

namespace qelcore::filesupport {
// A file descriptor that is closed with its owner.
class Descriptor {
public:
    Descriptor() = default;
    explicit Descriptor(int number) : mNumber(number) {}
    Descriptor(Descriptor&& other) noexcept : mNumber(other.Take()) {}
    Descriptor& operator=(Descriptor&& other) noexcept;
    ~Descriptor();

    // negative: none
    int Get() const { return mNumber; }
    // Whoever takes it closes it.
    int Take();

private:
    int mNumber = -1;
};

// Also when a signal comes in between. False: errno tells why not.
bool WriteAll(int descriptor, std::string_view bytes);
// The whole of a file that may be anything. A pipe or a device, which could hold us up for good, is refused (EINVAL),
// and so is what is larger than `most` (EFBIG). `mayGoOn` is asked between pieces (ECANCELED). False: errno tells why
// not.
bool ReadAll(File const& file, std::size_t most, std::string& bytes, std::function<bool()> const& mayGoOn = {});
// To the end of a file, which is made when there is none. All goes in one piece, so that programs which share the file
// don't cut into each other's lines.
bool AppendToFile(File const& file, std::string_view bytes, unsigned permissions = 0600);
}  // namespace qelcore::filesupport
