#include "platform/services/qelmediabrowser/Places.h"

#include <algorithm>
#include <cstdlib>

#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Mounts.h"
#include "platform/workspace/ulk/App.h"

namespace qelmediabrowser {
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

namespace {
constexpr char kFavourite[] = "Favorite", kRecent[] = "Recent";
constexpr std::size_t kMostRecent = 8;

std::vector<UTF16String> ReadFolders(std::string const& key) {
    std::vector<UTF16String> folders;
    auto* const app = ulk::app::App::GetApp();
    PropList const* const settings = app ? app->GetAppSettings()->GetPropertyList(kSettings) : nullptr;
    UTF8String folder;
    for (int i = 0; settings && settings->GetStringValue(key + std::to_string(i), folder) && !folder.empty(); ++i)
        folders.push_back(UTF8to16(folder));
    return folders;
}

void WriteFolders(std::string const& key, std::vector<UTF16String> const& folders) {
    auto* const app = ulk::app::App::GetApp();
    if (!app) return;
    PropList& settings = *app->GetAppSettings()->CreatePropertyList(kSettings);
    for (std::size_t i = 0; i < folders.size(); ++i)
        settings.SetStringValue(key + std::to_string(i), UTF16to8(folders[i]));
    settings.SetStringValue(key + std::to_string(folders.size()), {});
}

// What the user has plugged in or connected to. A drive that is mounted when it is used has two entries while it is.
std::vector<UTF16String> FindDrives() {
    std::vector<UTF16String> drives;
    for (UTF8String const& place : qelcore::filesupport::GetMountPoints(true)) {
        UTF16String const drive = UTF8to16(place);
        for (char16_t const* const parent : {u"/media/", u"/run/media/", u"/mnt/"})
            if (drive.starts_with(parent) && std::ranges::find(drives, drive) == drives.end()) drives.push_back(drive);
    }
    return drives;
}

UTF16String GetHome() {
    char const* const home = std::getenv("HOME");
    return home && *home ? Dir(UTF8to16(home)).FullPath() : UTF16String(u"/");
}
}  // namespace

std::vector<Places::Place> Places::List() {
    std::vector<Place> places{
        {qelcore::ZString("$$$/RWT/MediaBrowser/Home=Home"), GetHome()},
        {qelcore::ZString("$$$/RWT/MediaBrowser/Documents=Documents"), Dir::UserDocsDir().FullPath()}};
    auto drives = FindDrives();
    drives.insert(drives.begin(), u"/");
    for (auto const& folders : {ReadFolders(kFavourite), ReadFolders(kRecent), drives}) {
        if (!folders.empty()) places.emplace_back();
        for (UTF16String const& folder : folders) {
            UTF16String const name = Dir(folder).Name();
            places.push_back(
                {name.empty() ? qelcore::ZString("$$$/RWT/MediaBrowser/Computer=Computer") : name, folder});
        }
    }
    return places;
}

bool Places::IsFavourite(UTF16String const& folder) {
    auto const folders = ReadFolders(kFavourite);
    return std::ranges::find(folders, folder) != folders.end();
}

void Places::ToggleFavourite(UTF16String const& folder) {
    auto folders = ReadFolders(kFavourite);
    if (std::erase(folders, folder) == 0) folders.push_back(folder);
    WriteFolders(kFavourite, folders);
}

void Places::AddRecent(UTF16String const& folder) {
    auto folders = ReadFolders(kRecent);
    std::erase(folders, folder);
    folders.insert(folders.begin(), folder);
    if (folders.size() > kMostRecent) folders.resize(kMostRecent);
    WriteFolders(kRecent, folders);
}

UTF16String Places::GetStart() {
    auto const folders = ReadFolders(kRecent);
    return folders.empty() ? GetHome() : folders.front();
}

}  // namespace qelmediabrowser
