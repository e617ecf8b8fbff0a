#pragma once
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"

#include <memory>
#include <string_view>
#include <utility>
#include <vector>

namespace qelcore::proplist {
// Values and lists under names; saved panel states. A copy has lists of its own.
class PropList {
public:
    PropList() = default;
    PropList(PropList const& other);
    PropList(PropList&&) noexcept = default;
    PropList& operator=(PropList other) noexcept;
    ~PropList() = default;

    // null when absent; stays valid while this list lives and is not loaded or assigned anew
    PropList* FindSubList(std::string_view name);
    PropList const* FindSubList(std::string_view name) const;
    PropList* GetOrCreateSubList(std::string_view name);

    // absent or no number: false, and the variable keeps its value
    bool GetIntValue(std::string_view key, int& value) const;
    bool GetFloatValue(std::string_view key, float& value) const;
    bool GetStringValue(std::string_view key, UTF8String& value) const;
    void SetIntValue(std::string_view key, int value);
    void SetFloatValue(std::string_view key, float value);
    void SetStringValue(std::string_view key, UTF8String const& value);

    // of the values, as they were added
    std::vector<UTF8String> Keys() const;
    std::vector<UTF8String> SubListNames() const;

    // XML, in one step; a zero character ends its text there. Throws file_exception.
    void Save(filesupport::File const& file) const;
    // false and unchanged when it cannot be read
    bool Load(filesupport::File const& file);

private:
    UTF8String const* Find(std::string_view key) const;

    std::vector<std::pair<UTF8String, UTF8String>> mValues;
    std::vector<std::pair<UTF8String, std::unique_ptr<PropList>>> mLists;
};
}  // namespace qelcore::proplist
