/*
 * Makes random ids and turns ids into text and back. For both directions kGuidPlaces says where
 * the digits of a byte stand.
 */
#include "platform/core/qelcore/Guid.h"

#include <sys/random.h>

#include <cerrno>
#include <system_error>

namespace qelcore::utility {
Guid Guid::CreateUnique() {
    Guid id;
    if (getrandom(id.data.data(), id.data.size(), 0) != static_cast<ssize_t>(id.data.size()))
        throw std::system_error(errno, std::generic_category(), "getrandom");
    // marks a random id for other programs
    id.data[6] = (id.data[6] & 0x0F) | 0x40;
    // Together with byte 6 this gives a version 4 UUID: the third group begins with 4, the fourth
    // with 8, 9, A or B.
    id.data[8] = (id.data[8] & 0x3F) | 0x80;
    return id;
}

Guid Guid::StringToGUID(std::u16string_view text) { return StringToGUID(UTF16to8(text)); }
Guid Guid::StringToGUID(std::string_view text) {
    Guid id;
    id.data = ParseGuid(text).value_or(id.data);
    return id;
}

UTF16String Guid::AsString() const { return UTF8to16(AsUTF8()); }
UTF8String Guid::AsUTF8() const {
    constexpr char kDigits[] = "0123456789ABCDEF";
    // The digits overwrite all but the places 8, 13, 18 and 23, which stay dashes.
    UTF8String text(36, '-');
    for (std::size_t byte = 0; byte < data.size(); ++byte) {
        text[kGuidPlaces[byte]] = kDigits[data[byte] >> 4];
        text[kGuidPlaces[byte] + 1] = kDigits[data[byte] & 0xF];
    }
    return text;
}
}  // namespace qelcore::utility
