#pragma once

#include <QLocalServer>
#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"

namespace app {

// One window for a profile: two would overwrite each other's queue. The first start holds the profile's lock until this
// object goes, so it is made before anything is read and outlives the last save. Later starts hand their files to it.
class SingleWindow {
public:
    using AddFiles = std::function<void(std::vector<UTF16String> const& paths)>;

    SingleWindow();
    ~SingleWindow();
    SingleWindow(SingleWindow const&) = delete;
    SingleWindow& operator=(SingleWindow const&) = delete;

    // False: another window has taken the files, and comes to the front. Throws when the other one does not answer.
    bool Claim(std::vector<UTF16String> const& paths);
    // Gets the files of later starts as soon as no dialog is open, also of those that came before this call.
    void SetAddFunction(AddFiles addFiles);

private:
    bool Lock();
    bool HandOver(std::vector<UTF16String> const& paths, int milliseconds) const;
    void Listen();
    void Take(std::vector<UTF16String> const& paths);

    Dir const mProfile;
    int mLock = -1;
    QLocalServer mServer;
    AddFiles mAddFiles;
    std::vector<std::vector<UTF16String>> mWaiting;
};

}  // namespace app
