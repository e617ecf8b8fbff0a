#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"

namespace RWTBatch {
class Output;

// Where it writes: its film, and the copy of its source if it makes one.
std::vector<UTF16String> GetTargetFolders(Output const& output);
// Whether the drives of its source and of its results are there. A network drive whose other end has gone keeps its
// place and says so, but others say nothing for minutes: for workers only.
bool AreDrivesConnected(Output const& output);

// The drives that films need, as far as they are away. Main thread only, which never waits for one.
class Drives {
public:
    enum class Answer {
        kThere,
        kAwaited,  // silent, but it may only be slow, or wake up
        kAway,
    };
    // `changed` is called when a drive has answered late.
    explicit Drives(std::function<void()> changed) : mChanged(std::move(changed)) {}

    Answer Ask(Output const& output);
    // From time to time: disconnected drives may be back. False: none is away.
    bool AskAnew();

private:
    enum class State { kSilent, kDisconnected, kHasAnswered };
    struct Known {
        State state;
        std::int64_t since = 0;  // it is silent, or has answered late
    };
    Answer Ask(UTF16String const& folder);
    void OnLateAnswer(UTF16String const& folder, UTF8String const& drive, bool isConnected);

    std::function<void()> const mChanged;
    std::map<UTF16String, Known> mKnown;              // folders whose drives have not simply answered
    std::map<UTF8String, std::int64_t> mSilentSince;  // by drive, which may be asked about many folders
};
}  // namespace RWTBatch
