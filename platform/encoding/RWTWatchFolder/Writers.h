#pragma once

#include <cstdint>
#include <map>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/Descriptor.h"

namespace RWT::RWTWatchFolder {
// Which files of watched folders are being written on this computer, whoever does it: a file server or another user
// tells nothing else. What other computers write into a network drive is not heard of.
class Writers {
public:
    Writers();

    // Listens to this folder from now on, also when another one has taken its place. Call it again and again.
    void Follow(UTF8String const& folder);
    // What has happened since the last time. Folders that nobody has followed since are forgotten.
    void Listen();
    // It has been changed, and not been closed since.
    bool IsWriting(UTF8String const& folder, UTF8String const& name) const;

private:
    struct OpenFile {
        int count = 0;  // so many programs have it open
        bool isWritten = false;
    };
    struct Folder {
        std::map<UTF8String, OpenFile> files;
        bool isFollowed = true;
    };
    void Hear(int folder, std::uint32_t event, std::uint32_t move, UTF8String const& name);

    qelcore::filesupport::Descriptor const mEvents;
    std::map<int, Folder> mFolders;  // by their numbers among the events
    std::map<UTF8String, int> mNumbers;
    std::map<std::uint32_t, OpenFile> mMoved;  // on their way to another name
};
}  // namespace RWT::RWTWatchFolder
