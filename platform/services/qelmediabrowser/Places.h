#pragma once

#include <vector>

#include "platform/core/ShortNames.h"

namespace qelmediabrowser {
// The list that the browser has in the settings of the application.
inline constexpr char kSettings[] = "MediaBrowser";

// The folders that the user gets to quickly. Favourites and recent ones are kept in the settings of the application.
class Places {
public:
    struct Place {
        UTF16String name, path;  // both empty: a divider
    };
    // Home and documents, favourites, recent folders, drives. Asks no disk.
    static std::vector<Place> List();

    static bool IsFavourite(UTF16String const& folder);
    static void ToggleFavourite(UTF16String const& folder);
    // It moves to the front.
    static void AddRecent(UTF16String const& folder);
    // The last one, else the home folder.
    static UTF16String GetStart();
};
}  // namespace qelmediabrowser
