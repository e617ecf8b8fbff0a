#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/core/ShortNames.h"

// What a drag carries, out of the program and into it.
namespace qelui::datatransfer {

extern UTF16String const kFilesType;  // files and folders

// Sums of them say what is allowed.
enum DropEffect { kNoDrop = 0, kCopy = 1, kMove = 4, kAlias = 8 };

// Several types in one drag. Any text may name a type; none needs to be registered.
class OS_SendData {
public:
    void PutFiles(std::vector<File> const&, std::vector<Dir> const&);
    void PutAsString(UTF16String const& type, UTF16String const& text);
    void PutBytes(UTF16String const& type, std::string const& bytes);

    // Runs until the drag has ended, drops on our own views inside it. The effect of the drop, kNoDrop without one.
    int DoDragAndDrop(int allowed);

    std::map<UTF16String, std::string> const& GetContent() const { return mContent; }

private:
    std::map<UTF16String, std::string> mContent;  // texts and lists of files are kept as the bytes that travel
};

// Lives as long as the drag callback that brought it.
class OS_ReceiveData {
public:
    virtual ~OS_ReceiveData() = default;
    virtual bool HasType(UTF16String const& type) const = 0;
    virtual std::string GetBytes(UTF16String const& type) const = 0;  // empty when the type is absent
    bool GetAsString(UTF16String const& type, UTF16String& text) const;
    // Appends, in the data's order, what lies on this computer.
    void GetFiles(std::vector<File>&, std::vector<Dir>&) const;
};

void PutTextOnClipboard(UTF16String const&);

}  // namespace qelui::datatransfer
