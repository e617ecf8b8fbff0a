#pragma once
#include "platform/core/qelcore/Text.h"

#include <stdexcept>
#include <string_view>
#include <vector>

namespace qelcore::filesupport {
// what(): UTF-8, for users
class file_exception : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};
// 6.105 shows it
class dir_exception : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

// a path; may be empty, need not exist. Nothing here throws.
class File {
public:
    File() = default;
    explicit File(UTF16String const& path);
    UTF16String const& FullPath() const;
    // "clip.mov"
    UTF16String Name() const;
    // "clip"
    UTF16String GetTitle() const;
    // ".mov"; the form of kPresetFileExtension
    UTF16String GetExtension(bool withPoint = true) const;
    class Dir Parent() const;
    // something is there; false for an empty path
    bool Exists() const;
    // true when it is gone afterwards
    bool Delete() const;
    // replaces the target in one step
    bool CopyTo(File const& target) const;
    bool operator==(File const&) const = default;
};

// likewise for a folder
class Dir {
public:
    Dir() = default;
    explicit Dir(UTF16String const& path);
    Dir(Dir const& parent, UTF16String const& name);
    // holds "Resources" and "Quom/extensions"
    static Dir AppDir();
    // SetClientPrefsDir's, else $XDG_CONFIG_HOME/reelwright
    static Dir PrefDir();
    static Dir UserDocsDir();

    // without a separator at its end ("/" excepted)
    UTF16String const& FullPath() const;
    UTF16String Name() const;
    Dir Parent() const;
    // a folder is there
    bool Exists() const;
    bool IsWriteable() const;
    // a snapshot, sorted by name; of an unreadable folder: none
    std::vector<File> Files(bool recursive = false) const;
    // with its parents; true when it is there afterwards
    bool Create() const;
    // with all it holds; true when it is gone afterwards
    bool Delete() const;
    // one plain name, not taken yet; the object then means the new one
    bool Rename(UTF16String const& name);
    // the same folder on disk, also through a link; else the same text
    bool operator==(Dir const& other) const;
};

// a symbolic link to a file becomes that file; true when it was one
bool ResolveIfAliasFileOnly(File& file);

// Replaces a file in one step, or leaves it as it was.
class SafeSave {
public:
    explicit SafeSave(File const& target);
    // without Commit the new file goes
    ~SafeSave();
    // write here
    File const& TempFile() const;
    // throws file_exception
    void Commit();
};

namespace commondirs {
// its parent holds "Resources"
Dir ExecutableDir();
// the "bundle" of every library: layouts, images, sounds, texts
Dir ResourcesDir();
// $XDG_STATE_HOME/reelwright
Dir LogDir();
// $XDG_CACHE_HOME/reelwright
Dir CacheDir();
}  // namespace commondirs
}  // namespace qelcore::filesupport

namespace qelcore::config {
void SetClientPrefsDir(UTF16String const& path);
}

namespace qelcore::utility::FileUtils {
UTF16String ReplaceIllegalFileNameCharacters(
    UTF16String name, char16_t with = u'-');  // one for one; the result is one plain file name // 2.107, 5.208, 5.213
// not empty, ".", ".."; no "/", no zero character; ids from outside: 8.101
bool IsPlainFileName(std::u16string_view name);
}  // namespace qelcore::utility::FileUtils
