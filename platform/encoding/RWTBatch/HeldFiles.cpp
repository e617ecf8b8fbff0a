/*
 * Notes what each source file looked like at the start and later compares that with what the disk
 * shows. The constructor fills the list once, and the four queries compare anew at each call. A
 * file that is held open is asked through its descriptor in HaveChanged and AreLost, while IsThere
 * and AreThere go by the name.
 */
#include "platform/encoding/RWTBatch/HeldFiles.h"

#include <fcntl.h>

#include <algorithm>

#include "platform/core/qelcore/Text.h"

namespace RWTBatch {
using qelcore::filesupport::Descriptor;
using qelcore::filesupport::FileStamp;

HeldFiles::HeldFiles(std::vector<UTF16String> const& paths) {
    // A program may have about a thousand files open, and thousands of stills can be a source.
    constexpr std::size_t kMostOpen = 200;
    for (UTF16String const& path : paths) {
        Source source{path, {}, FileStamp::Of(path)};
        if (mSources.size() < kMostOpen)
            source.file = Descriptor(open(qelcore::utility::UTF16to8(path).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
        // Between the first stamp and the open another file may have taken the name, so the stamp
        // comes from the file that is really held.
        if (source.file.Get() >= 0) source.stamp = FileStamp::OfOpen(source.file.Get());
        mSources.push_back(std::move(source));
    }
}

bool HeldFiles::HaveChanged() const {
    return std::ranges::any_of(mSources, [](Source const& source) {
        bool const isOpen = source.file.Get() >= 0;
        FileStamp const now = isOpen ? FileStamp::OfOpen(source.file.Get()) : FileStamp::Of(source.path);
        // Another file under this name says nothing about the one that was read.
        return now.Exists() && now.node == source.stamp.node && now != source.stamp;
    });
}

bool HeldFiles::AreLost() const {
    return std::ranges::any_of(mSources, [](Source const& source) {
        return source.file.Get() >= 0 && !FileStamp::OfOpen(source.file.Get()).Exists();
    });
}

bool HeldFiles::IsThere(UTF16String const& path) const {
    auto const source = std::ranges::find(mSources, path, &Source::path);
    // A path that was not in the constructor's list gives false.
    return source != mSources.end() && FileStamp::Of(path) == source->stamp;
}

bool HeldFiles::AreThere() const {
    return std::ranges::all_of(mSources, [](Source const& source) { return File(source.path).Exists(); });
}
}  // namespace RWTBatch
