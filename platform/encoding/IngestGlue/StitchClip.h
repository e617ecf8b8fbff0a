#pragma once

#include <cstddef>
#include <vector>

#include <boost/logic/tribool.hpp>

#include "platform/core/ShortNames.h"
#include "platform/encoding/foundation/FileErrorItem.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/BE/Serialize.h"
#include "platform/media/ShortNames.h"

namespace RWT::IngestGlue {
using boost::logic::tribool;

// a name in a private folder, for a project; gone at the end of the scope
class StackTempFile {
public:
    StackTempFile();
    ~StackTempFile();
    UTF16String FullPath() const;
};

// a value: files that are encoded one after the other as one clip
class StitchClip {
public:
    // in and out equal or kTime_Invalid: the whole file. An indeterminate answer is found out by
    // RefreshIndeterminateFiles.
    void AddFile(UTF16String const& path, TickTime in, TickTime out, tribool hasVideo, tribool hasAudio);
    void InsertFile(std::size_t position, UTF16String const& path, TickTime in, TickTime out, tribool hasVideo,
                    tribool hasAudio);
    void RemoveFile(std::size_t position);
    // Puts the files at `ascending` in front of the one at `position`, counted before the change. False: nothing
    // would change.
    bool ReorderSources(std::size_t position, std::vector<std::size_t> const& ascending, StitchClip& reordered) const;

    std::size_t GetNumFiles() const;
    // empty past the end
    UTF16String GetFilePath(std::size_t index) const;
    UTF16String GetFirstFilePath() const;
    tribool GetHasVideo(std::size_t index) const;
    tribool GetHasAudio(std::size_t index) const;

    // the first file's title, until it is frozen or set
    UTF16String GetDisplayName() const;
    void SetDisplayName(UTF16String const& name);
    void FreezeDisplayName();

    // lists each file that cannot be read and takes it out; errorType kError_AddToStitchedClip
    void RefreshIndeterminateFiles(RWT::foundation::FileErrorItemData& errors);
    // empty: no file can be read; errorType kError_MakeStitchedClip
    BE::ISequenceRef MakeSequence(RWT::foundation::FileErrorItemData* errors) const;
    // the same, also written as a project
    BE::ISequenceRef MakeTempProjFileForSeq(StackTempFile& file, RWT::foundation::FileErrorItemData* errors) const;

    void SerializeOut(BE::DataWriter& writer) const;
    void SerializeIn(BE::DataReader const& reader);
};
}  // namespace RWT::IngestGlue
