#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/FileCare.h"

namespace RWTBatch {
// The files that an encode reads, as they were when it began. Most are held open: by the end of the encode a file may
// have lost its name, or another one may have got it.
class HeldFiles {
public:
    HeldFiles() = default;
    explicit HeldFiles(std::vector<UTF16String> const& paths);

    // Somebody has written into one of them, so what was read may be cut off, or a mix.
    bool HaveChanged() const;
    // Their drive has been away since, and what was read may end there.
    bool AreLost() const;
    // Under this name is still the file that the encode reads.
    bool IsThere(UTF16String const& path) const;
    // Reading them anew helps: each has a file under its name.
    bool AreThere() const;

private:
    struct Source {
        UTF16String path;
        qelcore::filesupport::Descriptor file;  // none for the last of very many
        qelcore::filesupport::FileStamp stamp;
    };
    std::vector<Source> mSources;
};
}  // namespace RWTBatch
