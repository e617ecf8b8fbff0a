#include "platform/core/qelcore/FileCare.h"

#include <sys/stat.h>

#include <cstdio>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"

namespace qelcore::filesupport {
using utility::UTF16to8;

namespace {
FileStamp MakeStamp(struct stat const& facts) {
    return {facts.st_size, facts.st_mtim.tv_sec * 1'000'000'000 + facts.st_mtim.tv_nsec, facts.st_ino};
}
}  // namespace

FileStamp FileStamp::Of(UTF16String const& path) {
    struct stat facts;
    return stat(UTF16to8(path).c_str(), &facts) == 0 ? MakeStamp(facts) : FileStamp();
}

FileStamp FileStamp::OfOpen(int descriptor) {
    struct stat facts;
    return fstat(descriptor, &facts) == 0 ? MakeStamp(facts) : FileStamp();
}

namespace {
File FreeNameFor(File const& file) {
    return File(ZKL::PathUtils::MakeUniqueFilename(file.FullPath() + u".unreadable"));
}

bool Report(File const& file, File const& kept, bool isKept) {
    debug::ReportError("Cannot read " + UTF16to8(file.FullPath()) +
                       (isKept ? "; kept as " + UTF16to8(kept.Name()) : ""));
    return isKept;
}
}  // namespace

bool PutAside(File const& file) {
    File const kept = FreeNameFor(file);
    return Report(file, kept, std::rename(UTF16to8(file.FullPath()).c_str(), UTF16to8(kept.FullPath()).c_str()) == 0);
}

bool KeepCopy(File const& file) {
    File const kept = FreeNameFor(file);
    return Report(file, kept, file.CopyTo(kept));
}

bool ReadSettings(File const& file, proplist::PropList& list) {
    if (list.Load(file)) return true;
    if (file.Exists()) PutAside(file);
    return false;
}

ZKL::Result WriteSettings(File const& file, proplist::PropList const& list) {
    file.Parent().Create();
    bool const written = debug::RunGuarded("Saving settings", [&] { list.Save(file); });
    return written ? ZKL::kResult_OK : ZKL::kResult_Failed;
}
}  // namespace qelcore::filesupport
