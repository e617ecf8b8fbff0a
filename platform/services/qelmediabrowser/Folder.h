#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Project.h"
#include "platform/services/qelmediabrowser/Provider.h"

namespace qelmediabrowser {
// What the list shows: a file or folder, or a clip or sequence of a project.
struct Entry {
    enum Kind : unsigned char { kFolder, kProject, kClip, kSequence };

    UTF16String name;
    UTF16String path;  // or the address in its project
    Kind kind;
    std::int64_t changed = 0;  // of a clip: another film in its place is another entry
    friend bool operator==(Entry const&, Entry const&) = default;
};

// A folder, or a project that opens like one. Filled once, by a worker.
class Folder : public MBC::ProviderWrapper {
public:
    using Take = std::function<void(std::shared_ptr<Folder const>)>;
    // Looks at the disk, which may take long. A place that is gone gives way to the nearest folder above it. Of a large
    // folder `takeFirst` gets what stands at its top, before the whole is in order.
    static std::shared_ptr<Folder const> Read(UTF16String path, Take const& takeFirst = {});
    // stands for a folder whose disk has not answered yet
    static std::shared_ptr<Folder const> Awaited(UTF16String const& path);

    UTF16String const& GetPath() const { return mPath; }
    std::vector<Entry> const& GetEntries() const { return mEntries; }
    bool IsReadable() const { return mIsReadable; }
    bool IsAwaited() const { return mIsAwaited; }
    Entry const* Find(UTF16String const& path) const;
    // Empty when there is none under that address.
    Ref<BE::IProjectItem> FindItem(UTF16String const& address) const;

    // The list knows what its entries are. Nobody needs to ask the disk for a menu.
    bool OnMenuItemID(unsigned id, std::vector<UTF16String> const& paths) const override;
    bool OnMenuItemIDStatus(unsigned id, std::vector<UTF16String> const& paths, bool& enabled) const override;
    bool HasProjectItems() const override { return mIsProject; }
    bool AcceptsProjectItem(UTF16String const& path) const override { return mItems.contains(path); }

private:
    void ReadFiles(Take const& takeFirst);
    void AddDetails();
    void ReadProject();
    bool HasFolderAmong(std::vector<UTF16String> const& paths) const;

    UTF16String mPath;
    std::vector<Entry> mEntries;
    std::map<UTF16String, Ref<BE::IProjectItem>> mItems;  // by address
    bool mIsProject = false;
    bool mIsReadable = false;
    bool mIsAwaited = false;
};
}  // namespace qelmediabrowser
