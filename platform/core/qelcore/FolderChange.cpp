/*
 * Prepares new files and deletions for a folder, then applies them together. Write stores each new
 * file under a number in the hidden folder that Collected names, while Delete only notes a path.
 * Commit flushes the disk, saves both lists of paths as a plan and lets CarryOut move and delete.
 * Finish does the same with a plan that an earlier run has left, and the constructor calls it
 * before anything new is collected.
 */
#include "platform/core/qelcore/FolderChange.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <system_error>

#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/PropList.h"

namespace qelcore::filesupport {
using proplist::PropList;
using utility::UTF16to8, utility::UTF8to16;

namespace {
// Its name begins with a point, so that nobody takes it for one of the folder's own.
Dir Collected(Dir const& folder) { return Dir(folder, u".change"); }
File InDir(Dir const& folder, UTF16String const& name) { return File(folder.FullPath() + u'/' + name); }
File PlanOf(Dir const& folder) { return InDir(Collected(folder), u"Plan.xml"); }

constexpr char const* kWrite = "Write";
constexpr char const* kDelete = "Delete";

[[noreturn]] void Refuse(File const& file, int error) {
    throw file_exception(UTF16to8(ZString("$$$/Qelcore/File/SaveFailed=\"@0\" could not be saved: @1.",
                                          {file.FullPath(), UTF8to16(std::generic_category().message(error))})));
}

// The number is the path's place in mWritten: the third Write makes "2". CarryOut counts from 0
// through the same list, so both must keep its order, or files land under each other's paths.
File NewFile(Dir const& folder, std::size_t number) {
    return InDir(Collected(folder), utility::NumberToString(number));
}

// In the plan the paths stand behind each other, since no path holds this: thousands of them are read at once.
constexpr std::string_view kBetweenPaths = "//";

UTF8String Join(std::vector<UTF8String> const& paths) {
    UTF8String text;
    for (UTF8String const& path : paths) text.append(path).append(kBetweenPaths);
    return text;
}

// "a.epr//b/c.epr//" gives two paths, since Join puts the separator after the last one too. An
// empty text gives none.
std::vector<UTF8String> Split(UTF8String const& text) {
    std::vector<UTF8String> paths;
    for (std::size_t start = 0, end; (end = text.find(kBetweenPaths, start)) != text.npos;
         start = end + kBetweenPaths.size())
        paths.push_back(text.substr(start, end - start));
    return paths;
}

// Also when it was moved before the program was killed.
bool Move(File const& from, File const& to) {
    to.Parent().Create();
    return std::rename(UTF16to8(from.FullPath()).c_str(), UTF16to8(to.FullPath()).c_str()) == 0 || !from.Exists();
}

// With all links followed.
bool LiesInFolder(UTF8String const& path, Dir const& folder) {
    namespace fs = std::filesystem;
    std::error_code ignored;
    fs::path const top = fs::canonical(UTF16to8(folder.FullPath()), ignored);
    // An absolute path replaces top here, and ".." is resolved: for top /v/Set, "../x" gives the
    // place /v, which ends before top does, so the answer is false. Whole parts are compared, so
    // /v/Settings does not lie in /v/Set. An error leaves an empty path, which gives false too.
    fs::path const place = fs::weakly_canonical((top / path).parent_path(), ignored);
    return !top.empty() && std::ranges::mismatch(top, place).in1 == top.end();
}

bool CarryOut(PropList const& plan, Dir const& folder) {
    UTF8String written, deleted;
    plan.GetStringValue(kWrite, written);
    plan.GetStringValue(kDelete, deleted);
    // It stands on the right of each &&, so after one failure the other files are still tried.
    bool done = true;
    std::size_t number = 0;
    for (UTF8String const& path : Split(written))
        done = Move(NewFile(folder, number++), InDir(folder, UTF8to16(path))) && done;
    for (UTF8String const& path : Split(deleted)) done = InDir(folder, UTF8to16(path)).Delete() && done;
    // The plan stays in this case, and Finish can carry it out again: Move counts a file as done
    // when its source is gone.
    if (!done) debug::ReportError("Some files cannot be changed in " + UTF16to8(folder.FullPath()));
    // The plan goes first: carried out again later, it would delete what the user has made since.
    return done && PlanOf(folder).Delete() && (Collected(folder).Delete(), true);
}
}  // namespace

// The numbers begin at 0 again for each change, so the files of an older one must be gone before
// Write adds its own.
FolderChange::FolderChange(Dir const& folder) : mFolder(folder) {
    if (!Finish(mFolder) || !Collected(mFolder).Delete()) Refuse(PlanOf(mFolder), EIO);
}

FolderChange::~FolderChange() {
    if (!PlanOf(mFolder).Exists()) Collected(mFolder).Delete();
}

// Finds out before Commit what would stop CarryOut halfway. It makes missing folders on the way,
// for Delete too.
File FolderChange::CheckTarget(UTF16String const& path) const {
    File const target = InDir(mFolder, path);
    if (Dir(target.FullPath()).Exists()) Refuse(target, EISDIR);
    Dir const folder = target.Parent();
    if (!folder.Create()) Refuse(target, ENOTDIR);
    if (!folder.IsWriteable()) Refuse(target, EACCES);
    return target;
}

void FolderChange::Write(UTF16String const& path, std::string_view bytes) {
    CheckTarget(path);
    Collected(mFolder).Create();
    WriteNewFile(NewFile(mFolder, mWritten.size()), bytes);
    // Only after the file is written: when WriteNewFile throws, the number stays free and the next
    // Write takes it.
    mWritten.push_back(UTF16to8(path));
}

void FolderChange::Delete(UTF16String const& path) {
    CheckTarget(path);
    mDeleted.push_back(UTF16to8(path));
}

void FolderChange::Commit() {
    if (mWritten.empty() && mDeleted.empty()) return;
    Collected(mFolder).Create();
    // Must come before the plan: after a power failure, a plan on the disk could otherwise name
    // files whose bytes never got there.
    FlushDisk(mFolder);
    PropList plan;
    plan.SetStringValue(kWrite, Join(mWritten));
    plan.SetStringValue(kDelete, Join(mDeleted));
    plan.Save(PlanOf(mFolder));
    if (!CarryOut(plan, mFolder)) Refuse(PlanOf(mFolder), EIO);
}

bool FolderChange::Finish(Dir const& folder) {
    PropList plan;
    if (!plan.Load(PlanOf(folder))) return true;
    // The folder may be a copy that somebody else has made, with a plan for other files of the user.
    bool const isOurs = std::ranges::all_of(std::array{kWrite, kDelete}, [&](char const* key) {
        UTF8String paths;
        plan.GetStringValue(key, paths);
        return std::ranges::all_of(Split(paths), [&](UTF8String const& path) { return LiesInFolder(path, folder); });
    });
    if (isOurs) return CarryOut(plan, folder);
    debug::ReportError("A change that leads out of its folder is dropped: " + UTF16to8(folder.FullPath()));
    return Collected(folder).Delete();
}

void WriteNewFile(File const& file, std::string_view bytes) {
    std::string const path = UTF16to8(file.FullPath());
    std::string const unfinished = UTF16to8(InDir(file.Parent(), u'.' + file.Name()).FullPath());
    // The bytes go into a hidden neighbour first, since a rename within one folder replaces the
    // target in a single step. What a killed run left under that name is emptied.
    Descriptor descriptor(open(unfinished.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC | O_NOFOLLOW, 0666));
    // Some network drives say only at the end that they are full.
    if (descriptor.Get() < 0 || !WriteAll(descriptor.Get(), bytes) || close(descriptor.Take()) != 0 ||
        std::rename(unfinished.c_str(), path.c_str()) != 0) {
        // unlink may change errno, so the cause is kept first.
        int const error = errno;
        unlink(unfinished.c_str());
        Refuse(file, error);
    }
}

// syncfs writes out the whole file system that holds the folder, so one call serves many new
// files.
void FlushDisk(Dir const& folder) {
    Descriptor const descriptor(open(UTF16to8(folder.FullPath()).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (descriptor.Get() < 0 || syncfs(descriptor.Get()) != 0) Refuse(File(folder.FullPath()), errno);
}
}  // namespace qelcore::filesupport
