#pragma once

#include <cstddef>
#include <functional>
#include <vector>

#include <boost/logic/tribool.hpp>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/Descriptor.h"
#include "platform/encoding/foundation/FileErrorItem.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/BE/Serialize.h"
#include "platform/media/ShortNames.h"

namespace RWT::IngestGlue {
using boost::logic::tribool;

// A folder of its own among the system's temporary ones. It goes with all it holds at the end of the scope; if the
// whole program is killed, when it is next started.
class PrivateFolder {
public:
    PrivateFolder();
    ~PrivateFolder();
    PrivateFolder(PrivateFolder const&) = delete;
    PrivateFolder& operator=(PrivateFolder const&) = delete;

    // Without a path when none could be made.
    Dir const& Get() const { return mFolder; }

private:
    Dir mFolder;
    qelcore::filesupport::Descriptor mHold;
};

// The name of a project file in such a folder.
class StackTempFile {
public:
    // Empty without a folder.
    UTF16String FullPath() const {
        UTF16String const& folder = mFolder.Get().FullPath();
        return folder.empty() ? folder : folder + u"/clip.mlt";
    }

private:
    PrivateFolder const mFolder;
};

// Files that are encoded one after the other as one clip. A value: a changed copy is handed back to its group.
class StitchClip {
public:
    // The whole file when in and out are equal or invalid. What is not known about picture and sound,
    // RefreshIndeterminateFiles finds out.
    void AddFile(UTF16String const& path, TickTime in, TickTime out, tribool hasVideo, tribool hasAudio);
    void InsertFile(std::size_t position, UTF16String const& path, TickTime in, TickTime out, tribool hasVideo,
                    tribool hasAudio);
    void RemoveFile(std::size_t position);
    // Puts the files at `ascending` in front of the one at `position`, all counted before the change. False: nothing
    // would change.
    bool ReorderSources(std::size_t position, std::vector<std::size_t> const& ascending, StitchClip& reordered) const;

    std::size_t GetNumFiles() const { return mFiles.size(); }
    // Empty, and indeterminate, past the end.
    UTF16String GetFilePath(std::size_t index) const;
    UTF16String GetFirstFilePath() const { return GetFilePath(0); }
    std::pair<TickTime, TickTime> GetMarks(std::size_t index) const;  // in and out; both zero for a whole file
    tribool GetHasVideo(std::size_t index) const;
    tribool GetHasAudio(std::size_t index) const;

    // The first file's title, until it is frozen or set.
    UTF16String GetDisplayName() const;
    void SetDisplayName(UTF16String const& name) { mName = name; }
    void FreezeDisplayName() { mName = GetDisplayName(); }

    // Takes out each file that cannot be read, and lists it. After a no of `mayGoOn` the others stay as they are.
    void RefreshIndeterminateFiles(RWT::foundation::FileErrorItemData& errors,
                                   std::function<bool()> const& mayGoOn = {});
    // Passes over files that cannot be read, and lists them. Empty: none can be read.
    BE::ISequenceRef MakeSequence(RWT::foundation::FileErrorItemData* errors) const;
    // The same, also written as a project.
    BE::ISequenceRef MakeTempProjFileForSeq(StackTempFile& file, RWT::foundation::FileErrorItemData* errors) const;

    void SerializeOut(BE::DataWriter& writer) const;
    void SerializeIn(BE::DataReader const& reader);

private:
    struct Part {
        UTF16String path;
        TickTime in, out;
        tribool hasVideo, hasAudio;
    };
    std::vector<Part> mFiles;
    UTF16String mName;
};
}  // namespace RWT::IngestGlue
