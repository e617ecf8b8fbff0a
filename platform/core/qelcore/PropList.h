#pragma once
#include "platform/core/qelcore/File.h"

#include "platform/core/qelcore/Text.h"

#include <string_view>
#include <vector>

namespace qelcore::proplist {
// values and lists under names; saved panel states
class PropList {
public:
    // null when absent
    PropList* FindSubList(std::string_view name);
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
    // XML, in one step; throws file_exception
    void Save(filesupport::File const& file) const;
    // false and unchanged when it cannot be read
    bool Load(filesupport::File const& file);
};
}  // namespace qelcore::proplist
