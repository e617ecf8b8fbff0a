#pragma once

#include <string>
#include <vector>

#include "platform/core/ShortNames.h"

namespace qelui::datatransfer {
// files and folders
extern UTF16String const kFilesType;
// sums for what is allowed
enum DropEffect { kNoDrop = 0, kCopy = 1, kMove = 4, kAlias = 8 };
// several types in one drag; any text may be a type, none is registered
class OS_SendData {
public:
    void PutFiles(std::vector<File> const&, std::vector<Dir> const&);
    void PutAsString(UTF16String const& type, UTF16String const& text);
    void PutBytes(UTF16String const& type, std::string const&);
    // runs until the drag has ended, own drop handlers inside it; the effect
    int DoDragAndDrop(int allowed);
};
class OS_ReceiveData {
public:
    bool HasType(UTF16String const&) const;
    bool GetAsString(UTF16String const& type, UTF16String& out) const;
    std::string GetBytes(UTF16String const& type) const;
    // appends, in the data's order; local ones only
    void GetFiles(std::vector<File>&, std::vector<Dir>&) const;
};
void PutTextOnClipboard(UTF16String const&);
}  // namespace qelui::datatransfer
