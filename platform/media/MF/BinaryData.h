#pragma once

#include <cstddef>
#include <string_view>

namespace MF {
// shared bytes that never change; a new value takes the place of an old one
class BinaryData {
public:
    BinaryData() = default;
    // copies them; null: empty; contract "(inData == NULL) || (inSize > 0)"
    BinaryData(void const* data, std::size_t size);
    bool IsEmpty() const;
    // null when empty
    void const* GetData() const;
    std::size_t GetSize() const;
    std::string_view AsText() const;
};
}  // namespace MF
