#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/media/BE/Project.h"
#include "platform/media/ShortNames.h"

namespace RWT::Frontend {

// Whether the user may say how its picture is to be read: that of a file, not that of a sequence.
bool CanInterpretFootage(Ref<BE::IMasterClip> clip);
// The same of a source. What a project has cut is read as the project says.
bool CanInterpretFootage(RWTBatch::IBatchItemGroupRef const& source);

// What several sources have in common.
template <class T> class Common {
public:
    void Add(T const& value) {
        if (mCount++ == 0) mFirst = value;
        mIsSame = mIsSame && value == mFirst;
    }
    // Empty: they differ, or there are none.
    std::optional<T> Get() const { return mCount > 0 && mIsSame ? std::optional<T>(mFirst) : std::nullopt; }
    unsigned Count() const { return mCount; }

private:
    unsigned mCount = 0;
    bool mIsSame = true;
    T mFirst{};
};

// What the files of some sources say about their pictures, and what the user has said instead. Others are passed over.
struct FootageAnalysis {
    explicit FootageAnalysis(std::vector<Ref<BE::IMasterClip>> const& clips);

    unsigned sources = 0;
    // Single pictures have no rate that could be another one.
    bool frameRatesApply = true;
    Common<FrameRate> fileRate;
    Common<FrameRate> assumedRate;  // of those that have one
    Common<bool> removesPulldown;   // of those that can
    // Of the file, and in its place.
    Common<std::pair<PixelAspectRatio, std::optional<PixelAspectRatio>>> pixelAspect;
    Common<std::pair<FieldType, std::optional<FieldType>>> fields;
    Common<bool> ignoresAlpha, invertsAlpha;
};

}  // namespace RWT::Frontend
