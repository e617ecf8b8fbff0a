#pragma once

#include <mutex>

#include "platform/services/RWTTXClient/RWTTXClient.h"

namespace RWTTXClient {
// Asks the live link for its sequence when it is first needed, and keeps it: the project is not needed any more then.
class LiveLinkCreator final : public TethrixOneMediaCreator {
public:
    LiveLinkCreator() = default;
    explicit LiveLinkCreator(tethrix::SourceInfo const& source) : mSource(source) {}

    RWTBatch::MediaCreatorType GetMediaCreatorType() const override { return RWTBatch::kCreator_LiveLink; }
    UTF16String GetName() const override;
    Result CreateMediaInfo(BE::IMediaInfoRef& info, MF::BinaryData& settings, BE::ISequenceRef& sequence) override;
    tethrix::SourceInfo GetSourceInfo() const override { return mSource; }

    void SerializeOut(BE::DataWriter& writer) const override;
    void SerializeIn(unsigned version, BE::DataReader& reader) override;
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override;
    ImmutableString GetClassName() const override { return ImmutableString("LiveLinkSource"); }

private:
    BE::ISequenceRef GetSequence() const;

    tethrix::SourceInfo mSource;
    mutable std::mutex mMutex;
    BE::ISequenceRef mSequence;
};
}  // namespace RWTTXClient
