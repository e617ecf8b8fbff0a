#pragma once

#include <QLocalServer>
#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"

namespace app {

// One window for a profile: two would overwrite each other's queue. A second start hands its files to the first.
class SingleWindow {
public:
    using AddFiles = std::function<void(std::vector<UTF16String> const& paths)>;

    // True: another window has taken the files, and comes to the front.
    static bool HandOver(std::vector<UTF16String> const& paths);
    // From now on this one takes them, as soon as no dialog is open.
    explicit SingleWindow(AddFiles addFiles);

private:
    QLocalServer mServer;
    AddFiles mAddFiles;
};

}  // namespace app
