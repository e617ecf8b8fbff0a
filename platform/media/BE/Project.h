#pragma once

#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/ShortNames.h"

namespace BE {
// what the file says, and what the user said instead; the fields of IFInfo
struct VideoStream {
    // false: a single picture
    bool frameRateApplies = false;
    bool rateOverridden = false, parOverridden = false, fieldTypeOverridden = false;
    FrameRate fileRate, overriddenRate;
    PixelAspectRatio filePAR, overriddenPAR;
    FieldType fileFieldType = kFieldType_Progressive, overriddenFieldType = kFieldType_Progressive;
    // applies: interlaced 29.97
    bool pulldownApplies = false, removePulldown = false;
    bool ignoreAlpha = false, invertAlpha = false;
};
// the file behind a clip; read when first asked
class IMedia : public virtual ZKL::ZKLUnknown {
public:
    virtual UTF16String GetFilePath() const = 0;
    // empty: missing or unreadable
    virtual IMediaInfoRef GetMediaInfo() = 0;
    virtual TickTime GetDuration() = 0;
    // null: no picture. EncoderHost::SetInterpretFootageSettings writes into it
    virtual VideoStream* GetVideoStream() = 0;
};
class IMasterClip : public virtual ZKL::ZKLUnknown {
public:
    // 1 media, 2 sequence
    virtual int GetContentType() const = 0;
    virtual TickTime GetInPoint() const = 0;
    virtual TickTime GetOutPoint() const = 0;
    // empty for media
    virtual ISequenceRef GetSequence() const = 0;
    // empty for a sequence
    virtual Ref<IMedia> GetMedia() const = 0;
};
// a private one; 2.110, by EncoderHost
Ref<IMasterClip> CreateMasterClip(IMediaInfoRef info);

class IProjectItem : public virtual ZKL::ZKLUnknown {
public:
    // 1 clip, 2 bin
    virtual int GetKind() const = 0;
    virtual UTF16String GetName() const = 0;
    // of the item, not of its sequence; the same each time the file is read
    virtual Guid GetUniqueID() const = 0;
};
class IClipProjectItem : public virtual IProjectItem {
public:
    virtual Ref<IMasterClip> GetMasterClip() const = 0;
};
// the root and every bin
class IProjectItemContainer : public virtual IProjectItem {
public:
    virtual std::vector<Ref<IProjectItem>> GetItems() const = 0;
};
// empty when the item, or what it stands for, has none
namespace ProjectItemUtils {
Ref<IMasterClip> GetMasterClip(Ref<IProjectItem> item);
ISequenceRef GetSequence(Ref<IProjectItem> item);
Ref<IMedia> GetMedia(Ref<IProjectItem> item);
}  // namespace ProjectItemUtils

class IProject : public virtual ZKL::ZKLUnknown {
public:
    virtual UTF16String GetName() const = 0;
    // empty: never saved
    virtual UTF16String GetFilePath() const = 0;
    virtual Ref<IProjectItemContainer> GetRootItem() const = 0;
    // in the order of the tree
    virtual std::vector<ISequenceRef> GetSequences() const = 0;
    // the media browser's import
    virtual Ref<IProjectItem> AddMedia(IMediaInfoRef info) = 0;
    virtual Ref<IProjectItem> AddSequence(ISequenceRef sequence) = 0;
};
// handed on; RWTBatch writes it to the log
class IProjectLoadStatus : public virtual ZKL::ZKLUnknown {
public:
    std::vector<UTF16String> missingFiles;
};

Ref<IProject> CreateProject(UTF16String const& name);
// Any thread. `progress` gets 0 to 1 and answers false to stop (kResult_Cancelled). Broken files:
// kImport_NotMedia.
Result ReadProject(UTF16String const& path, Ref<IProject>& project, Ref<IProjectLoadStatus>& status,
                   std::function<bool(float)> const& progress = {});
// in one step
Result WriteProject(Ref<IProject> project, File const& file);
// looks into the file: an exchange ".xml" or some other XML?
bool IsProjectDocument(UTF16String const& path);
}  // namespace BE
