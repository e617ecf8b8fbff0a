/*
 * Stands for one source of a live link in a batch and gets its sequence on demand. CreateMediaInfo
 * reads the sequence over the link the first time, tells the progress station how far it is, and
 * keeps the result for later calls. GetName and SerializeOut go through GetSequence as well, so
 * both see a sequence once it has been read. The mutex guards that one reference, which is copied
 * out under the lock.
 */
#include "platform/services/RWTTXClient/LiveLinkCreator.h"

#include "platform/core/ZKL/Station.h"

namespace RWTTXClient {
namespace {
ImmutableString const kFile("File"), kName("Name"), kID("ID"), kHasVideo("HasVideo"), kHasAudio("HasAudio"),
    kSequence("Sequence");

// Runs while statics are set up. The factory gives an empty creator, which is what SerializeIn
// expects to fill.
Guid const kClassID = ZKL::RegisterClass(Guid{"FC022D12-F47B-4322-B1CE-B5271533EFF5"},
                                         [] { return Ref<ZKL::ZKLUnknown>(new LiveLinkCreator); });
}  // namespace

Guid LiveLinkCreator::GetClassID() const { return kClassID; }

UTF16String LiveLinkCreator::GetName() const {
    // The name can change: once the sequence is read its own name wins, before that the display
    // name, or the file's title when that is empty.
    if (BE::ISequenceRef const sequence = GetSequence()) return sequence->GetName();
    return mSource.displayName.empty() ? mSource.file.GetTitle() : mSource.displayName;
}

BE::ISequenceRef LiveLinkCreator::GetSequence() const {
    std::scoped_lock const lock(mMutex);
    return mSequence;
}

Result LiveLinkCreator::CreateMediaInfo(BE::IMediaInfoRef& info, MF::BinaryData&, BE::ISequenceRef& sequence) {
    BE::ISequenceRef read = GetSequence();
    if (!read) {
        auto const tell = [this](float fraction) {
            ZKL::StationUtils::PostMessageToUIThread(
                TethrixOneMedia::GetProgressStation(),
                TethrixOneMedia::TethrixOneProgress{"$$$/RWT/TXClient/ReadingProject=Reading the media of @0",
                                                    {mSource.file.Name()},
                                                    mSource.file.FullPath(),
                                                    mSource.contentGuid,
                                                    fraction});
        };
        // Read without holding the lock, so GetName does not wait for a slow project. A failed
        // read keeps nothing, and the next call tries again.
        Result const result = tethrix::ReadSequence(mSource.file, mSource.contentGuid, tell, read);
        if (!ZKL::ResultSucceeded(result)) return result;
        std::scoped_lock const lock(mMutex);
        mSequence = read;
    }
    info = read->GetMediaInfo();
    sequence = read;
    return ZKL::kResult_OK;
}

void LiveLinkCreator::SerializeOut(BE::DataWriter& writer) const {
    writer.WriteValue(kFile, mSource.file.FullPath());
    writer.WriteValue(kName, mSource.displayName);
    writer.WriteValue(kID, mSource.contentGuid);
    writer.WriteValue(kHasVideo, mSource.hasVideo);
    writer.WriteValue(kHasAudio, mSource.hasAudio);
    // A source that was never read is written without a sequence; the other values are enough to
    // read it later.
    if (BE::ISequenceRef const sequence = GetSequence()) writer.WriteObject(kSequence, sequence);
}

void LiveLinkCreator::SerializeIn(unsigned, BE::DataReader& reader) {
    UTF16String path;
    reader.ReadValue(kFile, path);
    mSource.file = File(path);
    reader.ReadValue(kName, mSource.displayName);
    reader.ReadValue(kID, mSource.contentGuid);
    reader.ReadValue(kHasVideo, mSource.hasVideo);
    reader.ReadValue(kHasAudio, mSource.hasAudio);
    mSequence = reader.ReadObject(kSequence).Query<BE::ISequence>();
}
}  // namespace RWTTXClient
