#pragma once

#include <vector>

#include "platform/encoding/IngestGlue/StitchClip.h"
#include "platform/encoding/RWTBatch/MediaCreator.h"
#include "platform/media/MF/StillSequence.h"

// The media creators of this library. None of them changes after it was made, so groups share them across threads.
namespace RWTBatch {
// What all stored objects of this library call these.
inline ImmutableString const kID("ID"), kPath("Path");

// A file, or the numbered stills that begin with it.
class FileCreator final : public IMediaCreator {
public:
    FileCreator() = default;
    explicit FileCreator(UTF16String const& path) : mPath(path) {}
    explicit FileCreator(MF::StillSequence const& stills) : mPath(stills.GenerateNthFileName(0)), mStills(stills) {}

    MediaCreatorType GetMediaCreatorType() const override { return kCreator_File; }
    UTF16String GetName() const override { return File(mPath).GetTitle(); }
    Result CreateMediaInfo(BE::IMediaInfoRef& info, MF::BinaryData& settings, BE::ISequenceRef& sequence) override;

    UTF16String const& GetPath() const { return mPath; }
    MF::StillSequence const& GetStills() const { return mStills; }
    bool IsStillSequence() const { return mStills.GetNumberOfFrames() > 0; }

    void SerializeOut(BE::DataWriter& writer) const override;
    void SerializeIn(unsigned version, BE::DataReader& reader) override;
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override;
    ImmutableString GetClassName() const override;

private:
    UTF16String mPath;
    MF::StillSequence mStills;
};

class ClipCreator final : public IFNKNativeMediaCreator {
public:
    ClipCreator() = default;
    explicit ClipCreator(RWT::IngestGlue::StitchClip const& clip) : mClip(clip) {}

    MediaCreatorType GetMediaCreatorType() const override { return kCreator_File; }
    UTF16String GetName() const override { return mClip.GetDisplayName(); }
    // A clip with a file that cannot be read fails: the result would lack a piece.
    Result CreateMediaInfo(BE::IMediaInfoRef& info, MF::BinaryData& settings, BE::ISequenceRef& sequence) override;

    Guid GetSequenceID() const override { return mID; }
    bool HasMissingFilter() const override { return false; }
    bool HasLiveLinkMedia() const override { return false; }
    TimeDisplay GetTimeDisplay() const override;

    RWT::IngestGlue::StitchClip const& GetClip() const { return mClip; }

    void SerializeOut(BE::DataWriter& writer) const override;
    void SerializeIn(unsigned version, BE::DataReader& reader) override;
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override;
    ImmutableString GetClassName() const override;

private:
    RWT::IngestGlue::StitchClip mClip;
    Guid mID = Guid::CreateUnique();
};

// A sequence out of a project. It is kept whole: the project file is not needed any more.
class SequenceCreator final : public IFNKNativeMediaCreator {
public:
    SequenceCreator() = default;
    explicit SequenceCreator(BE::ISequenceRef sequence) : mSequence(sequence) {}

    MediaCreatorType GetMediaCreatorType() const override { return kCreator_Project; }
    UTF16String GetName() const override;
    Result CreateMediaInfo(BE::IMediaInfoRef& info, MF::BinaryData& settings, BE::ISequenceRef& sequence) override;

    Guid GetSequenceID() const override;
    // What cuts cannot show is rendered by the encoder, or the output warns.
    bool HasMissingFilter() const override { return false; }
    bool HasLiveLinkMedia() const override { return false; }
    TimeDisplay GetTimeDisplay() const override;

    void SerializeOut(BE::DataWriter& writer) const override;
    void SerializeIn(unsigned version, BE::DataReader& reader) override;
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override;
    ImmutableString GetClassName() const override;

private:
    BE::ISequenceRef mSequence;
};

// The files that a group reads: those of a clip, of stills and of a sequence too, each once.
std::vector<UTF16String> GetFiles(IMediaCreator& creator);
std::vector<UTF16String> GetFiles(BE::ISequence const& sequence);
// The same files in the same order, those together whose names make them one film: the pictures of a sequence.
std::vector<std::vector<UTF16String>> GetFilesThatBelongTogether(IMediaCreator& creator);
}  // namespace RWTBatch
