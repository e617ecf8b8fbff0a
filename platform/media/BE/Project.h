#pragma once

#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/ShortNames.h"

namespace BE {
// Whether its frames may be those of a film, stretched to the rate of television: of interlaced 29.97 only.
bool MayHavePulldown(IMediaInfo const& info);

// The picture of a file: what the file says, and what the user said instead.
struct VideoStream {
    // false: a single picture
    bool frameRateApplies = false;
    bool rateOverridden = false;
    bool parOverridden = false;
    bool fieldTypeOverridden = false;
    FrameRate fileRate;
    FrameRate overriddenRate;
    PixelAspectRatio filePAR;
    PixelAspectRatio overriddenPAR;
    FieldType fileFieldType = kFieldType_Progressive;
    FieldType overriddenFieldType = kFieldType_Progressive;
    bool pulldownApplies = false;
    bool removePulldown = false;
    bool ignoreAlpha = false;
    bool invertAlpha = false;
};

// The file behind a clip; looked into when first asked. It belongs to one owner at a time.
class IMedia : public virtual ZKL::ZKLUnknown {
public:
    virtual UTF16String GetFilePath() const = 0;
    // empty: missing or unreadable
    virtual IMediaInfoRef GetMediaInfo() = 0;
    virtual TickTime GetDuration() = 0;
    // Null: no picture. EncoderHost::SetInterpretFootageSettings writes into it.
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
// A clip of its own that belongs to no project.
Ref<IMasterClip> CreateMasterClip(IMediaInfoRef info);

class IProjectItem : public virtual ZKL::ZKLUnknown {
public:
    // 1 clip, 2 bin
    virtual int GetKind() const = 0;
    virtual UTF16String GetName() const = 0;
    // Of the item, not of its sequence; the same each time the file is read.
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
// Empty when the item, or what it stands for, has none.
namespace ProjectItemUtils {
Ref<IMasterClip> GetMasterClip(Ref<IProjectItem> item);
ISequenceRef GetSequence(Ref<IProjectItem> item);
Ref<IMedia> GetMedia(Ref<IProjectItem> item);
}  // namespace ProjectItemUtils

// It belongs to one owner at a time.
class IProject : public virtual ZKL::ZKLUnknown {
public:
    virtual UTF16String GetName() const = 0;
    // empty: never saved
    virtual UTF16String GetFilePath() const = 0;
    virtual Ref<IProjectItemContainer> GetRootItem() const = 0;
    // in the order of the tree
    virtual std::vector<ISequenceRef> GetSequences() const = 0;
    // The same file, or the same sequence, again takes the place of the old item.
    virtual Ref<IProjectItem> AddMedia(IMediaInfoRef info) = 0;
    virtual Ref<IProjectItem> AddSequence(ISequenceRef sequence) = 0;
};

class IProjectLoadStatus : public virtual ZKL::ZKLUnknown {
public:
    // Also those that are there but cannot be read, and those of the projects that stand in this one.
    std::vector<UTF16String> missingFiles;
};

Ref<IProject> CreateProject(UTF16String const& name);
// The text of a project from outside, for whoever looks into one. Anything else than an ordinary file of a usual size
// is refused. `mayGoOn` answers false to stop (kResult_Cancelled).
Result ReadProjectText(UTF16String const& path, UTF8String& text, std::function<bool()> const& mayGoOn = {});
// Any thread. `progress` gets 0 to 1 and answers false to stop (kResult_Cancelled). Broken files: kImport_NotMedia or
// kImport_BadFrameRate. A project loads whatever media is missing; its cuts keep their paths.
Result ReadProject(UTF16String const& path, Ref<IProject>& project, Ref<IProjectLoadStatus>& status,
                   std::function<bool(float)> const& progress = {});
// In one step. Times become whole frames of the first sequence.
Result WriteProject(Ref<IProject> project, File const& file);
// For the program that renders an editor's projects: the project of the sequence, made so that exactly its stretch from
// `in` to `out` plays, with all effects. It is as its editor has saved it last: an `out` at the end of the sequence
// becomes its end there. With alpha, nothing lies under it instead of black. `files` gets what the renderer has to open.
// Inner projects that cannot be read go to `leftOut`. Negative: the project is gone, or has lost the sequence.
Result WriteRendererDocument(ISequenceRef sequence, TickTime in, TickTime& out, bool hasAlpha, File const& file,
                             std::vector<UTF16String>& leftOut, std::vector<UTF16String>& files);
// Looks into the file: an exchange ".xml", or some other XML?
bool IsProjectDocument(UTF16String const& path);
}  // namespace BE
