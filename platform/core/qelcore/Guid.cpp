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
    id.data[8] = (id.data[8] & 0x3F) | 0x80;
    return id;
}

Guid Guid::StringToGUID(std::u16string_view text) {
    Guid id;
    id.data = ParseGuid(text).value_or(id.data);
    return id;
}
Guid Guid::StringToGUID(std::string_view text) {
    Guid id;
    id.data = ParseGuid(text).value_or(id.data);
    return id;
}

UTF16String Guid::AsString() const {
    constexpr std::u16string_view kDigits = u"0123456789ABCDEF";
    UTF16String text(36, u'-');
    std::size_t place = 0;
    for (std::size_t i = 0; i < data.size(); ++i) {
        if (i == 4 || i == 6 || i == 8 || i == 10) ++place;
        text[place++] = kDigits[data[i] >> 4];
        text[place++] = kDigits[data[i] & 0xF];
    }
    return text;
}
}  // namespace qelcore::utility
