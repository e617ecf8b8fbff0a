#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>

namespace MF {
// Bytes that never change. Copies share them; a new value takes the place of an old one.
class BinaryData {
public:
    BinaryData() = default;
    // Copies the bytes. A null pointer gives empty data, whatever the size.
    BinaryData(void const* data, std::size_t size);

    bool IsEmpty() const { return !mBytes; }
    // null when empty
    void const* GetData() const { return mBytes ? mBytes->data() : nullptr; }
    std::size_t GetSize() const { return mBytes ? mBytes->size() : 0; }
    // valid as long as this value or a copy
    std::string_view AsText() const { return mBytes ? std::string_view(*mBytes) : std::string_view(); }

private:
    std::shared_ptr<std::string const> mBytes;
};
}  // namespace MF
