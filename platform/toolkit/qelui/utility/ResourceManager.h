#pragma once

#include <string>

#include "platform/core/ShortNames.h"

namespace qelui::utility {

// A folder of resources. All libraries share commondirs::ResourcesDir().
class ResourceManager {
public:
    explicit ResourceManager(Dir const& folder) : mFolder(folder) {}

    // "xml" and "vorlan": layouts/<name>.ui; "txt": texts/<name>.txt; "svg": icons/<name>.svg. False when there is
    // none.
    bool Load(std::string const& name, std::string const& type, std::string& bytes) const;

    // A cursor of cursors/<name>.svg. Its name ends with the hot spot: "…_11_11".
    void RegisterCursor(int id, std::string const& name);
    // The cursor of the whole program, until another one is set: one of these two or a registered one. Any thread.
    enum { kNormal = 0, kBusy = 2 };
    void SetCursor(int id);
    static int GetCursor();

private:
    bool LoadFile(std::string const& folder, std::string const& name, std::string const& extension,
                  std::string& bytes) const;

    Dir mFolder;
};

}  // namespace qelui::utility
