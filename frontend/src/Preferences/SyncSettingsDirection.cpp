/*
 * Settles whether a sync uploads or downloads the settings, and keeps the time of the last one as
 * text. A worker calls the function from MakeDirectionCallback, which runs GetSyncType on the main
 * thread, because that may open message boxes. The outcome stays in mProceed, mSyncType and
 * mRememberSyncType, so UserSelectedRememberSyncType has meaning only after GetSyncType has run.
 * The time is written by SetLastSyncTime in a fixed form that MakeDisplayStringLastSyncTime parses
 * again for display.
 */
#include <chrono>
#include <cstdio>
#include <ctime>

#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Preferences/SyncSettings.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/foundation/Preferences.h"

// Which way the settings go, and when they last went.
namespace RWT {
using qelcore::ZString;
using qelcore::utility::UTF8to16;
using namespace CloudServices;
namespace messagebox = qelui::dialogs::messagebox;

DirectionCallback SyncSettings::MakeDirectionCallback() {
    // A worker whose drive did not answer may come here when all of it is long over.
    return [settings = mReachable.GetLink()](SyncType& direction, bool conflict) {
        // If the settings are gone and the inner function does not run, this false tells the
        // worker to stop.
        bool proceed = false;
        // Both lambdas hold references to the worker's stack, so the call has to be finished
        // before this function returns.
        qelcore::threads::SyncCallFromMainThread(
            [&] { settings.TellNow([&](SyncSettings& self) { proceed = self.GetSyncType(direction, conflict); }); });
        return proceed;
    };
}

bool SyncSettings::GetSyncType(SyncType& direction, bool conflict) {
    // A missing progress counts as cancelled. The caller's direction is then left as it was.
    mProceed = mProgress && !mProgress->IsCancelled();
    if (!mProceed) return false;
    mSyncType = direction;
    if (conflict && mSyncType == kSync_Ask) AskForDirection();
    // The first time the user's settings are not here yet, and his account may be empty.
    bool const isFirst = mSyncType == kSync_Download && !foundation::CPreferences::GetPrefsFile(mLast.user).Exists();
    // Without a conflict there is nothing to transfer, except on a first download. The result is
    // false here too, and mWasInSync tells this case from a cancelled one.
    if (!conflict && !isFirst) {
        mProceed = false;
        mWasInSync = true;
        Tell(ZSyncSettings_MessageNoConflict);
    }
    // Written back even when the answer is false.
    direction = mSyncType;
    return mProceed;
}

void SyncSettings::AskForDirection() {
    // The box gets a pointer to this flag, so a tick from an earlier question must not linger in
    // it.
    mRememberSyncType = false;
    switch (Ask(ZSyncSettings_MessageConflict, ZSyncSettings_UploadSettings, ZSyncSettings_DownloadSettings,
                &mRememberSyncType)) {
        case Choice::kFirst: mSyncType = kSync_Upload; break;
        case Choice::kSecond: mSyncType = kSync_Download; break;
        // mSyncType stays kSync_Ask here, so only mProceed says that nothing was chosen.
        case Choice::kNone: mProceed = false;
    }
}

SyncSettings::Choice SyncSettings::Ask(char const* textKey, char const* firstKey, char const* secondKey,
                                       bool* remember) {
    messagebox::Box box = MakeBox(textKey);
    // The slots run in reverse: the first key is the fourth button and the default, the second key
    // is the third. Any other answer, Cancel included, becomes kNone.
    box.ownButtons = {UTF16String(), ZString(ZSyncSettings_Cancel), ZString(secondKey), ZString(firstKey)};
    box.defaultButton = messagebox::kFourth;
    if (remember) box.checkboxText = ZString(ZSyncSettings_RememberPreference);
    box.checkbox = remember;
    unsigned const answer = messagebox::Messagebox(UIUtils::GetTopLevelModalOrMainWindow(), box);
    return answer == messagebox::kFourth  ? Choice::kFirst
           : answer == messagebox::kThird ? Choice::kSecond
                                          : Choice::kNone;
}

void SyncSettings::Tell(char const* textKey) {
    messagebox::Messagebox(UIUtils::GetTopLevelModalOrMainWindow(), MakeBox(textKey));
}

messagebox::Box SyncSettings::MakeBox(char const* textKey) {
    messagebox::Box box;
    box.title = ZString(ZSyncSettings_MessageTitle);
    box.text = ZString(textKey);
    box.icon = messagebox::kNote;
    box.pictureSupply = GetLogo();
    return box;
}

bool SyncSettings::UserSelectedRememberSyncType(SyncType& direction) const {
    direction = mSyncType;
    return mRememberSyncType;
}

// Stores local time, such as 20240305T140709.000123.
void SyncSettings::SetLastSyncTime() {
    using namespace std::chrono;
    auto const now = system_clock::now();
    std::time_t const seconds = system_clock::to_time_t(now);
    std::tm local{};
    // On failure the former time is kept.
    if (!localtime_r(&seconds, &local)) return;
    char text[40];
    std::size_t length = std::strftime(text, sizeof text, "%Y%m%dT%H%M%S", &local);
    // The fraction is left out when it is zero, and padded to six digits otherwise: 5 microseconds
    // give ".000005". At most 15 + 7 characters are used of the 40.
    if (auto const rest = duration_cast<microseconds>(now.time_since_epoch()).count() % 1'000'000; rest > 0)
        length += std::size_t(std::snprintf(text + length, sizeof text - length, ".%06d", int(rest)));
    mLastSyncTime = UTF8to16({text, length});
}

UTF16String SyncSettings::MakeDisplayStringLastSyncTime(UTF16String const& time) {
    using namespace std::chrono;
    UTF16String const unknown = ZString("$$$/RWT/Frontend/SyncSettings/UnknownDateTime=unknown");
    std::tm parts{};
    char separator = 0;
    // Reading ends after the seconds, so a fraction behind them is ignored. The example above
    // gives a count of 7.
    int const count =
        std::sscanf(qelcore::utility::UTF16to8(time).c_str(), "%4d%2d%2d%c%2d%2d%2d", &parts.tm_year, &parts.tm_mon,
                    &parts.tm_mday, &separator, &parts.tm_hour, &parts.tm_min, &parts.tm_sec);
    // Checked before the conversion below, since chrono wants the full year and months from 1.
    // 20230229 is refused, and so is a short text whose month is still 0.
    bool const isDay =
        year_month_day(year(parts.tm_year), month(unsigned(parts.tm_mon)), day(unsigned(parts.tm_mday))).ok();
    if (count != 7 || separator != 'T' || !isDay || parts.tm_hour > 23 || parts.tm_min > 59 || parts.tm_sec > 59)
        return unknown;
    // A tm counts years from 1900 and months from 0: 2024 becomes 124, and March becomes 2.
    parts.tm_year -= 1900;
    parts.tm_mon -= 1;
    // It takes the parts as UTC, so no change to summer time can shift the hour.
    timegm(&parts);  // finds the day of the week, which some languages write too
    auto const format = [&](char const* as) {
        char text[100];
        return UTF8to16({text, std::strftime(text, sizeof text, as, &parts)});
    };
    return ZString("$$$/RWT/Frontend/SyncSettings/DateTimeFormat=@0, @1", {format("%x"), format("%H:%M:%S")});
}

}  // namespace RWT
