#pragma once

#include <string>
#include <vector>

#include "platform/core/ShortNames.h"

namespace VRQSManager {

// What the folder of an extension says about it.
struct InstalledExtension {
    struct Entry {
        std::string title, script;
    };
    std::string id, name, page;
    Dir folder;
    int width = 400, height = 400;
    std::vector<Entry> commands, items;
};

// Those that are in order. The error log tells of each that is not.
std::vector<InstalledExtension> ReadInstalledExtensions(Dir const& folder);

// A page's <script> elements. One that names a file of the folder is that file.
struct PageScript {
    std::string file;  // as the page names it, or the page
    UTF16String text;  // with the file's line numbers
};
std::vector<PageScript> ReadPageScripts(File const& page, Dir const& folder);

}  // namespace VRQSManager
