#include "platform/encoding/RWTWatchFolder/Writers.h"

#include <sys/inotify.h>
#include <unistd.h>

#include <cstring>

namespace RWT::RWTWatchFolder {
Writers::Writers() : mEvents(inotify_init1(IN_NONBLOCK | IN_CLOEXEC)) {}

void Writers::Follow(UTF8String const& folder) {
    constexpr std::uint32_t kEvents = IN_OPEN | IN_MODIFY | IN_CLOSE | IN_MOVE | IN_DELETE | IN_ONLYDIR;
    // The same number as before, when it still is the same folder.
    int const number = inotify_add_watch(mEvents.Get(), folder.c_str(), kEvents);
    mNumbers[folder] = number;
    if (number >= 0) mFolders[number].isFollowed = true;
}

void Writers::Listen() {
    alignas(inotify_event) char events[1 << 16];
    for (ssize_t size; (size = read(mEvents.Get(), events, sizeof events)) > 0;)
        for (char const* place = events; place < events + size;) {
            inotify_event event;
            std::memcpy(&event, place, sizeof event);
            char const* const name = place + sizeof event;
            Hear(event.wd, event.mask, event.cookie, event.len ? name : "");
            place = name + event.len;
        }
    mMoved.clear();
    for (auto folder = mFolders.begin(); folder != mFolders.end();) {
        if (std::exchange(folder->second.isFollowed, false)) {
            ++folder;
            continue;
        }
        inotify_rm_watch(mEvents.Get(), folder->first);
        folder = mFolders.erase(folder);
    }
}

void Writers::Hear(int number, std::uint32_t event, std::uint32_t move, UTF8String const& name) {
    // Too much has happened to tell it all.
    if (event & IN_Q_OVERFLOW)
        for (auto& folder : mFolders) folder.second.files.clear();
    auto const found = mFolders.find(number);
    if (found == mFolders.end() || (event & IN_ISDIR)) return;
    std::map<UTF8String, OpenFile>& files = found->second.files;
    if (event & IN_OPEN) ++files[name].count;
    // A new date counts as a change too, but nothing is closed after it.
    if (auto const file = files.find(name); file != files.end() && (event & IN_MODIFY)) file->second.isWritten = true;
    // Several programs that close it one after the other may be told of as one, so a writer counts for all.
    if (auto const file = files.find(name); file != files.end() && (event & IN_CLOSE))
        if (--file->second.count <= 0 || (event & IN_CLOSE_WRITE)) files.erase(file);
    if (event & IN_MOVED_TO) {
        files.erase(name);
        if (auto const moved = mMoved.extract(move)) files[name] = moved.mapped();
    }
    if (event & (IN_MOVED_FROM | IN_DELETE))
        if (auto const gone = files.extract(name)) mMoved[move] = gone.mapped();
}

bool Writers::IsWriting(UTF8String const& folder, UTF8String const& name) const {
    auto const number = mNumbers.find(folder);
    if (number == mNumbers.end()) return false;
    auto const found = mFolders.find(number->second);
    if (found == mFolders.end()) return false;
    auto const file = found->second.files.find(name);
    return file != found->second.files.end() && file->second.isWritten;
}
}  // namespace RWT::RWTWatchFolder
