#pragma once
#include "platform/core/qelcore/Text.h"

#include <stdexcept>
#include <string_view>
#include <utility>
#include <vector>

namespace qelcore::filesupport {
// what(): UTF-8, for users
class file_exception : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};
class dir_exception : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

class Dir;

// The path of a file; may be empty, need not exist. Nothing here throws.
class File {
public:
    File() = default;
    explicit File(UTF16String const& path) : mPath(path) {}
    UTF16String const& FullPath() const { return mPath; }
    // "clip.mov"
    UTF16String Name() const;
    // "clip"
    UTF16String GetTitle() const;
    // ".mov"; a name that only begins with a point has none
    UTF16String GetExtension(bool withPoint = true) const;
    Dir Parent() const;
    // something is there; false for an empty path and for a link that leads nowhere
    bool Exists() const;
    // true when it is gone afterwards; takes no folders
    bool Delete() const;
    // replaces the target in one step
    bool CopyTo(File const& target) const;
    bool operator==(File const&) const = default;

private:
    UTF16String mPath;
};

// Likewise for a folder.
class Dir {
public:
    Dir() = default;
    explicit Dir(UTF16String const& path);
    Dir(Dir const& parent, UTF16String const& name);
    // holds "Resources" and "Quom/extensions"
    static Dir AppDir();
    // SetClientPrefsDir's, else commondirs::ConfigDir
    static Dir PrefDir();
    static Dir UserDocsDir();

    // without a separator at its end ("/" excepted)
    UTF16String const& FullPath() const { return mPath; }
    UTF16String Name() const;
    // empty for "/" and for a plain name
    Dir Parent() const;
    // a folder is there
    bool Exists() const;
    bool IsWriteable() const;
    // The files in it, sorted by path; no folders. `recursive` also looks into its folders, except linked ones and
    // those whose names begin with a point. What cannot be read is passed over.
    std::vector<File> Files(bool recursive = false) const;
    // with its parents; true when it is there afterwards
    bool Create() const;
    // with all it holds; true when it is gone afterwards
    bool Delete() const;
    // one plain name, not taken yet; the object then means the new one
    bool Rename(UTF16String const& name);
    // the same folder on disk, also through a link; else the same text
    bool operator==(Dir const& other) const;

private:
    UTF16String mPath;
};

// A symbolic link to a file becomes that file; true when it was one.
bool ResolveIfAliasFileOnly(File& file);

// Replaces a file in one step, or leaves it as it was. The new file keeps the permissions of the old one; a link stays
// and the file behind it is replaced.
class SafeSave {
public:
    // the common case in one call; throws file_exception
    static void Write(File const& target, std::string_view bytes);
    // Each of them likewise, in one folder and with one wait for the disk, which takes some milliseconds each time.
    // What was wrong with those that stayed as they were.
    static std::vector<std::string> WriteTogether(std::vector<std::pair<File, std::string>> const& files);

    explicit SafeSave(File const& target);
    // without Commit the new file goes
    ~SafeSave();
    SafeSave(SafeSave const&) = delete;
    SafeSave& operator=(SafeSave const&) = delete;
    // Write here, and look whether every write succeeded: Commit cannot know. Empty when the folder takes no file.
    File const& TempFile() const { return mTemp; }
    // throws file_exception
    void Commit();

private:
    void Fill(std::string_view bytes);
    void Replace();

    File mTarget;
    File mTemp;
    unsigned mPermissions = 0;
    int mError = 0;
};

namespace commondirs {
// its parent holds "Resources"
Dir ExecutableDir();
// the "bundle" of every library: layouts, images, sounds, texts
Dir ResourcesDir();
// $XDG_CONFIG_HOME/reelwright, whoever is signed in
Dir ConfigDir();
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
// Replaces what this or another system does not allow in a name, one for one: the result is one plain file name. An
// empty text stays empty.
UTF16String ReplaceIllegalFileNameCharacters(UTF16String name, char16_t with = u'-');
// not empty, ".", ".."; no "/", no zero character: for ids from outside that become names
bool IsPlainFileName(std::u16string_view name);
}  // namespace qelcore::utility::FileUtils
