#include "platform/encoding/RWTBatch/Drives.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <memory>
#include <system_error>

#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/Mounts.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/RWTBatch/Group.h"
#include "platform/encoding/RWTBatch/Output.h"

namespace RWTBatch {
namespace {
// So long a silent drive is awaited, and one that has answered late counts as there: it would be late again.
constexpr std::int64_t kWhile = 10'000'000'000;

// Also of a folder that is still to be made.
bool IsConnected(UTF16String const& folder) {
    static constexpr int kErrors[] = {ENOTCONN, ESTALE, EHOSTDOWN, EHOSTUNREACH, ETIMEDOUT, EIO, ENODEV};
    std::error_code error;  // how full it is, a drive cannot tell from memory
    std::ignore = std::filesystem::space(qelcore::utility::UTF16to8(folder), error);
    return std::ranges::find(kErrors, error.value()) == std::end(kErrors) &&
           !qelcore::filesupport::LacksItsDrive(Dir(folder));
}

std::vector<UTF16String> GetFolders(Output const& output) {
    std::vector<UTF16String> folders = GetTargetFolders(output);
    folders.push_back(output.GetItemGroup()->GetSourceFolder());
    return folders;
}
}  // namespace

std::vector<UTF16String> GetTargetFolders(Output const& output) {
    std::vector<UTF16String> folders{File(output.GetOutputPath()).Parent().FullPath()};
    QueueLock const lock;
    if (output.CopiesSource()) folders.push_back(output.Locked(lock).preset->GetIngestSettings().copyDestination);
    return folders;
}

bool AreDrivesConnected(Output const& output) { return std::ranges::all_of(GetFolders(output), IsConnected); }

Drives::Answer Drives::Ask(Output const& output) {
    Answer worst = Answer::kThere;
    for (UTF16String const& folder : GetFolders(output)) worst = std::max(worst, Ask(folder));
    return worst;
}

Drives::Answer Drives::Ask(UTF16String const& folder) {
    std::int64_t const now = qelcore::utility::UpTime();
    if (auto const known = mKnown.find(folder); known != mKnown.end()) {
        auto const& [state, since] = known->second;
        if (state == State::kSilent) return now - since < kWhile ? Answer::kAwaited : Answer::kAway;
        if (state == State::kDisconnected) return Answer::kAway;
        if (now - since < kWhile) return Answer::kThere;
        mKnown.erase(known);
    }
    auto const isConnected = std::make_shared<bool>();
    UTF8String const drive = qelcore::filesupport::FindMountPoint(qelcore::utility::UTF16to8(folder));
    bool const isInTime = qelcore::threads::AskDisk(
        folder, [folder, isConnected] { *isConnected = IsConnected(folder); },
        [this, folder, drive, isConnected] { OnLateAnswer(folder, drive, *isConnected); });
    if (isInTime && *isConnected) return Answer::kThere;
    mKnown[folder] = isInTime ? Known{State::kDisconnected}
                              : Known{State::kSilent, mSilentSince.try_emplace(drive, now).first->second};
    return Ask(folder);
}

void Drives::OnLateAnswer(UTF16String const& folder, UTF8String const& drive, bool isConnected) {
    mKnown[folder] = {isConnected ? State::kHasAnswered : State::kDisconnected, qelcore::utility::UpTime()};
    mSilentSince.erase(drive);
    mChanged();
}

bool Drives::AskAnew() {
    auto const isAway = [](auto const& known) { return known.second.state != State::kHasAnswered; };
    bool const areSomeAway = std::ranges::any_of(mKnown, isAway);
    std::erase_if(mKnown, [](auto const& known) { return known.second.state == State::kDisconnected; });
    return areSomeAway;
}
}  // namespace RWTBatch
