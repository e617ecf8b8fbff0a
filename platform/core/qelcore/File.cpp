/*
 * Takes paths apart as text, works on files and folders, and replaces files in one step. Paths
 * stay UTF-16 inside the objects and become UTF-8 on the way to the system. A SafeSave creates a
 * temporary file beside the real target, has it filled, and renames it over the target. An error
 * in its constructor or in Fill is only remembered, and Replace throws it; until then the target
 * is untouched.
 */
#include "platform/core/qelcore/File.h"

#include <fcntl.h>
#include <stdio.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <memory>
#include <system_error>
#include <utility>

#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/FolderChange.h"
#include "platform/core/qelcore/Guid.h"
#include "platform/core/qelcore/Localizer.h"

namespace fs = std::filesystem;

namespace qelcore::filesupport {
using utility::UTF16to8;
using utility::UTF8to16;

namespace {
// What the system is asked for. It would read a path with a zero character as another, shorter one: such a path names
// nothing.
std::string DiskPath(UTF16String const& path) {
    // The empty text makes the system calls fail with ENOENT, so such a path counts as not there.
    return path.find(u'\0') == UTF16String::npos ? UTF16to8(path) : std::string();
}

// The size test keeps "/" itself: "/a//" becomes "/a", and "//" becomes "/".
UTF16String WithoutEndSeparators(UTF16String path) {
    while (path.size() > 1 && path.back() == u'/') path.pop_back();
    return path;
}

UTF16String NamePart(UTF16String const& path) {
    auto const trimmed = WithoutEndSeparators(path);
    // Without a separator rfind gives npos, and npos + 1 is 0, so the whole text is the name.
    return trimmed == u"/" ? UTF16String() : trimmed.substr(trimmed.rfind(u'/') + 1);
}

UTF16String FolderPart(UTF16String const& path) {
    auto const trimmed = WithoutEndSeparators(path);
    auto const separator = trimmed.rfind(u'/');
    if (separator == UTF16String::npos || trimmed == u"/") return {};
    // The separator is kept for the cut, so that the parent of "/a" is "/" and not empty. "/a/b"
    // gives "/a/" first, then "/a".
    return WithoutEndSeparators(trimmed.substr(0, separator + 1));
}

// Where the extension of a name begins; its end when it has none.
std::size_t ExtensionStart(UTF16String const& name) {
    auto const point = name.rfind(u'.');
    // "archive.tar.gz" is cut at 11 and gives ".gz"; ".profile" has its point at 0 and gives
    // nothing. ".." needs its own test because its last point is at 1.
    return point == UTF16String::npos || point == 0 || name == u".." ? name.size() : point;
}

// True when nothing has this path, not even a link.
bool IsGone(std::string const& path) {
    struct stat status;
    // Other errors, such as a folder that may not be searched, don't prove that nothing is there.
    // ENOTDIR means that a file stands where the path needs a folder.
    return lstat(path.c_str(), &status) != 0 && (errno == ENOENT || errno == ENOTDIR);
}
}  // namespace

UTF16String File::Name() const { return NamePart(mPath); }

UTF16String File::GetTitle() const {
    auto const name = Name();
    return name.substr(0, ExtensionStart(name));
}

UTF16String File::GetExtension(bool withPoint) const {
    auto const name = Name();
    auto const extension = name.substr(ExtensionStart(name));
    return withPoint || extension.empty() ? extension : extension.substr(1);
}

Dir File::Parent() const { return Dir(FolderPart(mPath)); }

bool File::Exists() const {
    struct stat status;
    return stat(DiskPath(mPath).c_str(), &status) == 0;
}

bool File::Delete() const {
    auto const path = DiskPath(mPath);
    // A file that was gone before counts as success.
    return unlink(path.c_str()) == 0 || IsGone(path);
}

bool File::CopyTo(File const& target) const {
    try {
        SafeSave save(target);
        std::error_code error;
        // The constructor of SafeSave has already created the temporary file, so the copy must be
        // allowed to overwrite it. If that constructor failed, the path is empty and the copy
        // fails here.
        auto const replace = fs::copy_options::overwrite_existing;
        if (!fs::copy_file(DiskPath(mPath), DiskPath(save.TempFile().FullPath()), replace, error)) return false;
        save.Commit();
        return true;
    } catch (std::exception const&) {
        return false;
    }
}

Dir::Dir(UTF16String const& path) : mPath(WithoutEndSeparators(path)) {}

// An empty parent adds no separator, since "/name" would mean the root folder. "/" adds none
// either, to avoid "//name".
Dir::Dir(Dir const& parent, UTF16String const& name)
    : Dir(parent.mPath.empty() || parent.mPath == u"/" ? parent.mPath + name : parent.mPath + u'/' + name) {}

UTF16String Dir::Name() const { return NamePart(mPath); }

Dir Dir::Parent() const { return Dir(FolderPart(mPath)); }

bool Dir::Exists() const {
    struct stat status;
    return stat(DiskPath(mPath).c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

// Making or removing entries in a folder takes the right to search it as well as the right to
// write.
bool Dir::IsWriteable() const { return Exists() && access(DiskPath(mPath).c_str(), W_OK | X_OK) == 0; }

std::vector<File> Dir::Files(bool recursive) const {
    std::vector<File> files;
    // a list of what is still to do, not a recursion: only one folder is open at a time, however deep they go
    std::vector<fs::path> folders{DiskPath(mPath)};
    while (!folders.empty()) {
        // Taken out by value, because the push_back below may move the elements of the list.
        auto const folder = std::move(folders.back());
        folders.pop_back();
        std::error_code ignored;
        // On an error the iterator becomes the end, so an unreadable folder ends its own loop and
        // the others go on.
        for (fs::directory_iterator entry(folder, ignored), end; entry != end; entry.increment(ignored)) {
            std::error_code unreadable;
            // This test follows links, so linked files are listed. The one for folders looks at
            // the link itself, which keeps a link to a parent folder from leading round in
            // circles.
            if (entry->is_regular_file(unreadable))
                files.emplace_back(UTF8to16(entry->path().native()));
            else if (recursive && entry->symlink_status(unreadable).type() == fs::file_type::directory &&
                     !entry->path().filename().native().starts_with('.'))
                folders.push_back(entry->path());
        }
    }
    std::sort(files.begin(), files.end(), [](File const& a, File const& b) { return a.FullPath() < b.FullPath(); });
    return files;
}

bool Dir::Create() const {
    std::error_code ignored;
    fs::create_directories(DiskPath(mPath), ignored);
    // create_directories also returns false for a folder that was there already, so the disk is
    // asked instead.
    return Exists();
}

bool Dir::Delete() const {
    std::error_code ignored;
    auto const path = DiskPath(mPath);
    fs::remove_all(path, ignored);
    return IsGone(path);
}

bool Dir::Rename(UTF16String const& name) {
    if (!utility::FileUtils::IsPlainFileName(name)) return false;
    Dir const renamed(Parent(), name);
    auto const from = DiskPath(mPath), to = DiskPath(renamed.mPath);
    // The flag makes the test for a taken name and the renaming one step. A plain rename would
    // replace an empty folder of that name.
    bool done = renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0;
    // some network drives don't know the flag
    if (!done && errno == EINVAL && IsGone(to)) done = rename(from.c_str(), to.c_str()) == 0;
    if (done) mPath = renamed.mPath;
    return done;
}

bool Dir::operator==(Dir const& other) const {
    if (mPath == other.mPath) return true;
    struct stat mine, others;
    // A node number is unique only on its own disk, so the device must match too.
    return stat(DiskPath(mPath).c_str(), &mine) == 0 && stat(DiskPath(other.mPath).c_str(), &others) == 0 &&
           mine.st_dev == others.st_dev && mine.st_ino == others.st_ino;
}

bool ResolveIfAliasFileOnly(File& file) {
    std::error_code error;
    fs::path const path = DiskPath(file.FullPath());
    // The second test follows the link: one that leads to a folder or nowhere leaves the object
    // unchanged.
    if (!fs::is_symlink(path, error) || !fs::is_regular_file(path, error)) return false;
    auto const resolved = fs::canonical(path, error);
    if (error) return false;
    file = File(UTF8to16(resolved.native()));
    return true;
}

namespace {
// The file that writing to the path would reach, through links, also when it is not there yet.
fs::path BehindLinks(fs::path path) {
    constexpr int kMostLinks = 40;
    std::error_code error;
    // The limit ends a circle of links. A path that is not there is no link and comes back as it
    // is.
    for (int i = 0; i < kMostLinks && fs::is_symlink(path, error); ++i) {
        auto const next = fs::read_symlink(path, error);
        if (error) break;
        // A relative link counts from its own folder: "../b/f" in "/a" gives "/a/../b/f". An
        // absolute one replaces the whole path.
        path = path.parent_path() / next;
    }
    return path;
}

[[noreturn]] void ThrowSaveError(File const& target, int error) {
    auto const reason = UTF8to16(std::generic_category().message(error));
    auto const text =
        ZString("$$$/Qelcore/File/SaveFailed=\"@0\" could not be saved: @1.", {target.FullPath(), reason});
    throw file_exception(UTF16to8(text));
}

// The new names too are on the disk then.
void FlushFolder(File const& file) {
    auto const folder = BehindLinks(DiskPath(file.FullPath())).parent_path();
    Descriptor const descriptor(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    // The result is not looked at: the new file already has its name by then.
    if (descriptor.Get() >= 0) fsync(descriptor.Get());
}

}  // namespace

SafeSave::SafeSave(File const& target) : mTarget(target) {
    auto const path = BehindLinks(DiskPath(target.FullPath()));
    struct stat old;
    bool const exists = stat(path.c_str(), &old) == 0;
    // A target that is not there yet is fine. An old file must itself be writable, although
    // renaming over it would only need rights on the folder. Devices and the like are refused,
    // since the rename would put a plain file in their place.
    if (path.empty())
        mError = ENOENT;
    else if (exists && !S_ISREG(old.st_mode))
        mError = S_ISDIR(old.st_mode) ? EISDIR : EINVAL;
    else if (exists && access(path.c_str(), W_OK) != 0)
        mError = errno;
    if (mError) return;

    auto const name = ".save-" + utility::Guid::CreateUnique().AsUTF8();
    // In the folder of the real target, because rename cannot cross from one disk to another.
    auto const temp = path.parent_path() / name;
    // 0 tells Replace that there are no old permissions to restore.
    mPermissions = exists ? old.st_mode & 07777 : 0;
    // In place of an old file the new one stays private until Replace sets the permissions; a
    // wholly new one gets the usual ones, less the umask.
    Descriptor const file(open(temp.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, exists ? 0600 : 0666));
    if (file.Get() < 0) {
        mError = errno;
        return;
    }
    mTemp = File(UTF8to16(temp.native()));
}

SafeSave::~SafeSave() {
    // After a successful Replace the path is empty and nothing is deleted.
    if (!mTemp.FullPath().empty()) mTemp.Delete();
}

void SafeSave::Commit() {
    if (mError == 0) {
        // the bytes must be on the disk before the name is: a power cut would leave an empty file else
        Descriptor const file(open(DiskPath(mTemp.FullPath()).c_str(), O_RDONLY | O_CLOEXEC));
        if (file.Get() < 0 || fsync(file.Get()) != 0) mError = errno;
    }
    Replace();
    FlushFolder(mTarget);
}

void SafeSave::Replace() {
    auto const temp = DiskPath(mTemp.FullPath());
    // Permissions come before the rename, so the target is never seen with the wrong ones. The
    // first step that fails stops the rest.
    bool const done = mError == 0 && (!mPermissions || chmod(temp.c_str(), mPermissions) == 0) &&
                      rename(temp.c_str(), BehindLinks(DiskPath(mTarget.FullPath())).c_str()) == 0;
    if (!done) ThrowSaveError(mTarget, mError ? mError : errno);
    // The temporary name no longer exists; this tells the destructor so.
    mTemp = File();
}

void SafeSave::Fill(std::string_view bytes) {
    // Keeps the first error, which is the one the user is told.
    if (mError) return;
    Descriptor file(open(DiskPath(mTemp.FullPath()).c_str(), O_WRONLY | O_CLOEXEC));
    // some network drives say only at the end that they are full
    if (file.Get() < 0 || !WriteAll(file.Get(), bytes) || close(file.Take()) != 0) mError = errno;
}

void SafeSave::Write(File const& target, std::string_view bytes) {
    SafeSave save(target);
    save.Fill(bytes);
    save.Commit();
}

// Writes all temporary files first, waits once, and only then renames. Only the folder of the
// first file is flushed, so all targets must be in that one.
std::vector<std::string> SafeSave::WriteTogether(std::vector<std::pair<File, std::string>> const& files) {
    if (files.empty()) return {};
    std::vector<std::unique_ptr<SafeSave>> saves;
    for (auto const& [target, bytes] : files) {
        saves.push_back(std::make_unique<SafeSave>(target));
        saves.back()->Fill(bytes);
    }
    FlushDisk(files.front().first.Parent());
    std::vector<std::string> errors;
    for (auto const& save : saves) {
        // Caught for each file, so one failure does not stop the rest: of three files with one
        // bad, two are replaced and one text is returned.
        try {
            save->Replace();
        } catch (file_exception const& error) {
            errors.emplace_back(error.what());
        }
    }
    FlushFolder(files.front().first);
    return errors;
}
}  // namespace qelcore::filesupport

namespace qelcore::utility::FileUtils {
UTF16String ReplaceIllegalFileNameCharacters(UTF16String name, char16_t with) {
    constexpr std::u16string_view kIllegal = u"/\\:*?\"<>|";
    // Points are fine within a name, but these two mean folders: ".." becomes "--". The
    // replacement itself is not checked, so it must be a legal character.
    bool const onlyPoints = name == u"." || name == u"..";
    auto const illegal = [&](char16_t letter) {
        return onlyPoints || letter < u' ' || letter == u'\x7F' || kIllegal.find(letter) != kIllegal.npos;
    };
    std::replace_if(name.begin(), name.end(), illegal, with);
    return name;
}

// Looser than the replacement above: "a:b" passes, because only "/" and the zero character cannot
// be in a name here.
bool IsPlainFileName(std::u16string_view name) {
    return !name.empty() && name != u"." && name != u".." && name.find(u'/') == name.npos &&
           name.find(u'\0') == name.npos;
}
}  // namespace qelcore::utility::FileUtils
