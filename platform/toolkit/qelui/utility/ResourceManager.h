#pragma once

#include <string>

#include "platform/core/ShortNames.h"

namespace qelui::utility {
// a folder of resources: commondirs::ResourcesDir() for all libraries
class ResourceManager {
public:
    explicit ResourceManager(Dir const&);
    // "xml", "vorlan": layouts/<name>.ui; "txt": texts/; "svg": icons/
    bool Load(std::string const& name, std::string const& type, std::string& bytes) const;
    // cursors/<name>.svg; hot spot from the name's end, "_11_11"
    void RegisterCursor(int id, std::string const& name);
    // process-wide, set and not stacked: 0 normal, 2 busy, 101 … 105 drags
    void SetCursor(int id);
    static int GetCursor();
};
}  // namespace qelui::utility
