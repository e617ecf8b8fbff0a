/*
 * Checks the services beneath the encoder: settings that outlive a restart and belong to a user,
 * output names that do not collide, the log files and the text for a duration. Settings, reserved
 * names and logs are state of the whole process, so the order of calls within a test matters. The
 * settings tests change a value, save it or wait for the automatic save, reopen and read again.
 * The tests of output names build on the names that earlier calls have already taken.
 */
#include <gmock/gmock.h>

#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/LogFile.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "tests/support/TestFolders.h"

namespace {
using namespace RWT::foundation;
using namespace testing;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;

UTF8String PathOf(UTF16String const& user) { return UTF16to8(CPreferences::GetPrefsFile(user).FullPath()); }

// As after a restart of the application.
CPreferences& Reopen() {
    // Setting the folder to its present value makes the settings come from the file again. What
    // has to survive must therefore be on disk before this call.
    CPreferences::SetSystemPrefsDir(CPreferences::GetSystemPrefsDir());
    return *CPreferences::GetInstance();
}

// What a reader finds that takes the same name for another type.
template <class T> T ReadAs(char const* name, T usual) { return CPreferences::GetOr(Preference<T>{name, usual}); }

TEST(Preferences, KeepValuesOfEveryTypeOverARestart) {
    auto& preferences = *CPreferences::GetInstance();
    preferences.Set(sKeyWarnOnRemove, false);
    preferences.Set(sBrightnessLevel, 0.1);
    preferences.Set(sLastFormatClassID, std::int32_t(-7));
    // Letters outside ASCII, markup characters and a line break at the end are what a careless
    // trip through XML would lose.
    preferences.Set(sOutputFilePath, UTF16String(u"/Öl & <b>\n"));
    preferences.Set(sUICustomHighlights, UTF8String());
    // The file is written by itself, on the main thread.
    ASSERT_TRUE(qelcore::testhelp::RunMainThreadUntil([] { return CPreferences::GetPrefsFile({}).Exists(); }));

    Reopen();
    EXPECT_FALSE(CPreferences::GetOr(sKeyWarnOnRemove));
    EXPECT_EQ(CPreferences::GetOr(sBrightnessLevel), 0.1);
    EXPECT_EQ(CPreferences::GetOr(sLastFormatClassID), -7);
    EXPECT_EQ(CPreferences::GetOr(sOutputFilePath), u"/Öl & <b>\n");
    // A text is no number and no bool: then the usual value holds.
    EXPECT_TRUE(ReadAs(sUICustomHighlights.name, true));
    // 0.1 is not cut to 0 when an integer is asked for; the usual value 5 comes back. In the other
    // direction a bool can be read as text.
    EXPECT_EQ(ReadAs(sBrightnessLevel.name, std::int32_t(5)), 5);
    EXPECT_EQ(ReadAs(sKeyWarnOnRemove.name, UTF8String()), "false");
}

TEST(Preferences, KeepADamagedFileBesideTheNewOne) {
    ASSERT_EQ(CPreferences::SaveCurrentPrefs(), 0);
    UTF8String const path = PathOf({});
    for (char const* damaged : {"<broken", "not even XML"}) {
        // Each round puts a damaged file in place, reopens, and then proves that saving and
        // reading work again.
        support::WriteFile(path, damaged);
        Reopen().Set(sIdleTime, 3.0);
        ASSERT_EQ(CPreferences::SaveCurrentPrefs(), 0);
        Reopen();
        EXPECT_EQ(CPreferences::GetOr(sIdleTime), 3.0);
    }
    int kept = 0;
    // Counted by the ending, because the second damaged file needs a name of its own: the first
    // one must still hold "<broken" afterwards.
    for (File const& file : File(UTF8to16(path)).Parent().Files()) kept += file.Name().ends_with(u".unreadable");
    EXPECT_EQ(kept, 2);
    EXPECT_EQ(support::ReadFile(path + ".unreadable"), "<broken");
}

TEST(Preferences, AutomaticSavesLeaveTheFileOfASyncAlone) {
    auto& preferences = *CPreferences::GetInstance();
    preferences.Set(sIdleTime, 1.0);
    ASSERT_EQ(CPreferences::SaveCurrentPrefs(), 0);
    UTF8String synced = support::ReadFile(PathOf({}));
    // An XML comment changes the bytes but keeps the file readable, so any rewrite by the
    // application shows.
    synced += "<!-- from the account -->";
    preferences.Set(sIdleTime, 2.0);
    support::WriteFile(PathOf({}), synced);
    bool ran = false;
    // Queued after Set, so that an automatic save waiting on the main thread gets its turn first.
    // Without this wait the check below could pass before the save was even tried.
    qelcore::threads::AsyncCallFromMainThread([&] { ran = true; });
    ASSERT_TRUE(qelcore::testhelp::RunMainThreadUntil([&] { return ran; }));
    EXPECT_EQ(support::ReadFile(PathOf({})), synced);
    // An explicit save, unlike the automatic one, does replace the synced file.
    EXPECT_EQ(CPreferences::SaveCurrentPrefs(), 0);
    EXPECT_NE(support::ReadFile(PathOf({})), synced);
}

TEST(Preferences, BelongToTheUserOfTheAccount) {
    auto& preferences = *CPreferences::GetInstance();
    preferences.Set(sIdleTime, 1.0);
    ASSERT_EQ(CPreferences::SaveCurrentPrefs(), 0);
    EXPECT_FALSE(CPreferences::GetPrefsFile(u"anna").Exists());
    CPreferences::SetCurrentUser(u"anna", u"20160815T093012");
    // The 1.0 set without a user is not carried over: a new user starts with the usual value and
    // has no file until the first save.
    EXPECT_EQ(CPreferences::GetOr(sIdleTime), sIdleTime.usual);
    preferences.Set(sIdleTime, 2.0);
    ASSERT_EQ(CPreferences::SaveCurrentPrefs(), 0);
    EXPECT_TRUE(CPreferences::GetPrefsFile(u"anna").Exists());
    EXPECT_EQ(AppUtils::GetUserPresetDir().FullPath(), CPreferences::GetSystemPrefsDir().FullPath() + u"/anna/Presets");

    // The user and the time given with the name are remembered over a restart, and so is the
    // user's own value.
    Reopen();
    UTF16String user, time;
    CPreferences::GetCurrentUser(user, time);
    EXPECT_EQ(user, u"anna");
    EXPECT_EQ(time, u"20160815T093012");
    EXPECT_EQ(CPreferences::GetOr(sIdleTime), 2.0);
    EXPECT_EQ(Dir::PrefDir().Name(), u"anna");
    // An empty name returns to the settings without a user, where 1.0 has stayed untouched by the
    // 2.0 of the account.
    CPreferences::SetCurrentUser({}, {});
    EXPECT_EQ(CPreferences::GetOr(sIdleTime), 1.0);

    // Clearing a user's settings deletes the folder of that name.
    for (UTF16String const& name : {UTF16String(u""), UTF16String(u".."), UTF16String(u"a/b"), UTF16String(u"Presets"),
                                    UTF16String(u"Preferences.xml"), UTF16String(u"Shortcuts")}) {
        // With ".." the deletion would hit the parent folder, with "a/b" a folder further down.
        EXPECT_FALSE(CPreferences::IsUserFolderName(name)) << UTF16to8(name);
        // Such a name must leave no user set at all. The empty one is left out here because it is
        // the regular way to set no user.
        if (!name.empty()) CPreferences::SetCurrentUser(name, {});
        EXPECT_EQ(CPreferences::GetCurrentUser(), u"");
    }
    EXPECT_TRUE(CPreferences::IsUserFolderName(u"anna"));
}

TEST(OutputNames, AreTakenOnce) {
    using namespace AppUtils::PathUtils::UniqueName;
    support::TempFolder folder;
    UTF16String const out = UTF8to16(folder.Path());
    support::WriteFile(folder / "clip_1.mp4", "");
    // Each call takes the name it returns, so repeated calls with the same arguments give
    // different results.
    auto const name = [&] { return GenerateAutomaticFileName(out + u"/clip.mov", u"mp4", u"/films/clip.mov"); };
    UTF16String const first = name();
    EXPECT_EQ(first, out + u"/clip.mp4");
    // clip.mp4 is taken by the call before and clip_1.mp4 exists on disk, which leaves clip_2.mp4.
    EXPECT_EQ(name(), out + u"/clip_2.mp4");
    // Reservations are counted: after two and one release clip.mp4 is still taken, and the next
    // name is clip_3.mp4. Only the second release frees it.
    ReserveName(first);  // a second output has the same path on purpose
    ReleaseName(first);
    EXPECT_EQ(name(), out + u"/clip_3.mp4");
    ReleaseName(first);
    EXPECT_EQ(name(), first);
    CPreferences::GetInstance()->Set(sIncrementOutputFilePath, false);
    EXPECT_EQ(name(), out + u"/clip_1.mp4") << "files on disk may be replaced, outputs not";
    support::WriteFile(folder / "take_1.mp4", "");
    // The source differs from the wanted name only in case and counts as the same file. Beside the
    // source even take_1.mp4 on disk is respected, although the setting is off.
    EXPECT_EQ(GenerateAutomaticFileName(out + u"/take.mp4", u"mp4", out + u"/TAKE.MP4"), out + u"/take_2.mp4")
        << "it may be the next film of the camera";
    EXPECT_EQ(GenerateAutomaticFileName(u"/films/clip.mov", u".mp4", u"/films/clip.mov"), u"/films/clip.mp4");
    // The character takes 3 bytes in UTF-8, and file names commonly end at 255 bytes. 81 of them
    // are 243, with ".mp4" 247 and with "_00001" 253; an 82nd would make 256.
    UTF16String const longest = GenerateAutomaticFileName(u"/films/" + UTF16String(84, u'\u6F22'), u"mp4", {});
    EXPECT_EQ(longest, u"/films/" + UTF16String(81, u'\u6F22') + u".mp4") << "and room for the number of a still";
}

TEST(OutputNames, AreFoundAlsoOnADriveThatDoesNotAnswer) {
    using namespace AppUtils::PathUtils::UniqueName;
    // Shared with the question to the disk, which may still be waiting in the gate when this
    // function goes on.
    auto const drive = std::make_shared<qelcore::threads::Gate>();
    EXPECT_FALSE(qelcore::threads::AskDisk(
        u"/proc/clip.mp4", [drive] { drive->PassThrough(); }, [] {}));
    // With no answer from the disk, the names already taken are enough to tell the two outputs
    // apart.
    for (UTF16String const name : {u"/proc/clip.mp4", u"/proc/clip_1.mp4"})
        EXPECT_EQ(GenerateAutomaticFileName(u"/proc/clip.mov", u"mp4", u"/films/clip.mov"), name);
    // Lets the waiting question come to its end.
    drive->Open();
}

TEST(OutputNames, CarryThePresetOnRequest) {
    using namespace AppUtils::AppendPresetNameUtils;
    struct Case {
        UTF16String base, preset, named;
    };
    // Each case is checked in both directions. A dot in a folder name starts no extension, and a
    // slash in the preset name must not open a new folder.
    for (auto const& [base, preset, named] : std::vector<Case>{{u"/a/clip.mp4", u"Phone", u"/a/clip_Phone.mp4"},
                                                               {u"/a.b/clip", u"Phone", u"/a.b/clip_Phone"},
                                                               {u"/a/clip.mp4", u"16/9", u"/a/clip_16-9.mp4"},
                                                               {u"/a/clip.mp4", u"", u"/a/clip.mp4"}}) {
        EXPECT_EQ(GetOutputFilePath(base, preset), named);
        EXPECT_EQ(GetBaseOutputFilePath(named, preset), base);
    }
    // Taking the preset name away would leave nothing before the extension, so the path stays as
    // it is.
    EXPECT_EQ(GetBaseOutputFilePath(u"/a/_Phone.mp4", u"Phone"), u"/a/_Phone.mp4");
}

TEST(Logs, GrowByWholeEntriesAndStaySmall) {
    auto& log = LogFile::GetInstance();
    UTF8String const path = UTF16to8(log.GetLogFilePath());
    log.WriteToLog(u"Queue Started");
    log.AddNewLineSeperator();
    // The second line imitates an entry of its own. It is indented by four spaces in the file, so
    // that a reader can tell it from a real one.
    log.WriteToLog(u"clip\n2020-01-01 00:00:00  Queue Stopped");
    EXPECT_THAT(support::ReadFile(path), MatchesRegex("[-0-9]+ [:0-9]+  Queue Started\n\n"
                                                      "[-0-9]+ [:0-9]+  clip\n    2020.*Queue Stopped\n"));
    // At 6 MiB the log is past its limit: the next entry moves it aside whole to ".old" and starts
    // a new file.
    support::WriteFile(path, std::string(6 << 20, 'x'));
    log.WriteToLog(u"new");
    EXPECT_LT(support::ReadFile(path).size(), 100u);
    EXPECT_EQ(support::ReadFile(path + ".old").size(), std::size_t(6 << 20));

    // Has to come before the report, which reaches the error log only through this connection.
    LogFile::CollectErrorReports();
    qelcore::debug::ReportError("no disk");
    EXPECT_THAT(support::ReadFile(UTF16to8(log.GetErrorLogFilePath())), HasSubstr("  no disk\n"));
}

TEST(TimeText, ShowsHoursMinutesAndSeconds) {
    // Fractions are cut, not rounded: 3723.9 is 1 hour, 2 minutes and 3 seconds. The hours grow to
    // three digits when needed, while negative and undefined times show as zero.
    for (auto const& [seconds, text] : std::vector<std::pair<double, UTF16String>>{{3723.9, u"01:02:03"},
                                                                                   {0, u"00:00:00"},
                                                                                   {-1, u"00:00:00"},
                                                                                   {360000, u"100:00:00"},
                                                                                   {std::nan(""), u"00:00:00"}})
        EXPECT_EQ(AppUtils::SecondsToHHMMSSString(seconds), text);
}
}  // namespace
