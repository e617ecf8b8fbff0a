#pragma once

#include <atomic>

#include "platform/core/qelcore/Text.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/MediaCreator.h"
#include "platform/media/BE/Sequence.h"
#include "tests/support/Clips.h"

namespace support {
// A sequence of a project, which comes when the test opens the gate.
struct HeldSource : RWTBatch::IMediaCreator {
    RWTBatch::MediaCreatorType GetMediaCreatorType() const override { return RWTBatch::kCreator_LiveLink; }
    UTF16String GetName() const override { return u"Comp 1"; }
    Result CreateMediaInfo(BE::IMediaInfoRef& info, MF::BinaryData&, BE::ISequenceRef& sequence) override {
        ++asked;
        go.PassThrough();
        if (BE::ReadMediaInfo(qelcore::utility::UTF8to16(PlainClip()), info) < 0) return ZKL::kResult_Failed;
        sequence = BE::SequenceFactory::CreateSequence(info);
        return ZKL::kResult_OK;
    }
    void SerializeOut(BE::DataWriter&) const override {}
    void SerializeIn(unsigned, BE::DataReader&) override {}
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override { return {}; }
    ImmutableString GetClassName() const override { return {}; }

    qelcore::threads::Gate go;
    std::atomic<int> asked = 0;
};
}  // namespace support
