// What people do to the films of a watched folder while these are encoded, in any order.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <map>
#include <random>

#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/BE/MediaInfo.h"
#include "tests/encoding/WatchHelp.h"
#include "tests/support/Clips.h"

namespace {
using namespace batch;
namespace fs = std::filesystem;
using qelcore::testhelp::RunMainThreadUntil;
using RWT::foundation::CPreferences;

// Each has a length of its own, by which its results are known. Sounds are made quickly also on a busy machine.
std::string GetFilm(int tenths) {
    // 14 becomes "1.4" and 4 becomes "0.4".
    std::string const seconds = std::to_string(tenths / 10) + "." + std::to_string(tenths % 10);
    return support::ReadFile(support::MakeClip("tenths" + std::to_string(tenths) + ".wav",
                                               {"-f", "lavfi", "-i", "sine=r=8000", "-t", seconds}));
}

int GetTenths(std::string const& film) {
    BE::IMediaInfoRef info;
    bool const isRead = ZKL::ResultSucceeded(BE::ReadMediaInfo(ToUTF16(film), info));
    // Rounding absorbs small differences in length: 1.38 seconds still give 14. A film that cannot
    // be read gives 0, which is below kFirstFilm and so counts as a broken result in
    // ExpectAllFilms.
    return isRead ? int(std::lround(info->duration.Seconds() * 10)) : 0;
}

// Plays random steps on a watched folder with two outputs, wav and mp3. mFilms keeps the number of
// the film that lies under each name, and ExpectAllFilms compares the results with it.
class AnyFilms : public WatchFolders, public testing::WithParamInterface<int> {
protected:
    AnyFilms() {
        CPreferences::GetInstance()->Set(RWT::foundation::sPrefAutomateWatchFolderJobs, true);
        // The random numbers can be used here because members are ready before the body runs. This
        // is the first draw, so one seed also settles whether encodes run in parallel.
        CPreferences::GetInstance()->Set(RWT::foundation::sKeyEnableParallelEncoding, Below(2) == 0);
        Encoder()->SetAutomation(true);
        fs::create_directory(mIn);
        auto const other = SmallPreset("mp3");
        Guid second;
        EXPECT_EQ(
            mManager->GetFolder(Watch(mIn, "", SmallPreset("wav")))->AddOutput(FormatOf(other), other, {}, second), 0);
        EXPECT_EQ(mManager->Save(ToUTF16(mFolders)), 0);
    }
    ~AnyFilms() override {
        testhelp::SetRealTime(false);
        while (Queued()) GetBatchInstance()->RemoveItemGroupAt(0);
    }

    // From 0 up to end - 1; `end` must not be 0.
    unsigned Below(unsigned end) { return unsigned(mRandom() % end); }

    // What has begun has opened its film, and reads that one until its end.
    static void LetEncodesBegin() {
        // The condition stays false, so this simply runs the main thread for 20 milliseconds, in
        // which waiting encodes can start.
        RunMainThreadUntil([] { return false; }, 20);
        RunMainThreadUntil(
            [] {
                // An output that encodes but has no progress may not have opened its source yet.
                // If the film were exchanged now, nobody could tell which of the two it reads.
                return std::ranges::none_of(GetOutputs(), [](auto const& output) {
                    return Encodes(output->GetStatus()) && output->GetProgress() == 0;
                });
            },
            20000);
    }

    std::string PutFilm(std::string const& name) {
        // Either the film is written in place, where it can be seen half finished, or it is
        // written under a hidden name and moved over the old one in a single step.
        bool const isExchanged = Below(2);
        std::string const place = mIn + "/" + name, next = mIn + "/.next";
        support::WriteFile(isExchanged ? next : place, GetFilm(mNextFilm));
        if (isExchanged) fs::rename(next, place);
        // Replaces the number of the film that had this name, so the results of that one are no
        // longer required. Each film gets the next number, and with it a length that no other film
        // has.
        mFilms[name] = mNextFilm++;
        return (isExchanged ? "exchange " : "write ") + name + " " + std::to_string(mFilms[name]);
    }

    std::string TakeAway(std::string const& name) {
        // With nothing there to take away, the step puts a film there instead.
        if (!mFilms.contains(name)) return PutFilm(name);
        auto const film = mFilms.extract(name);
        if (Below(2)) {
            fs::remove(mIn + "/" + name);
            return "delete " + name;
        }
        // The number makes the new name unique, so the renamed film is not overwritten by a later
        // step.
        std::string const renamed = "renamed" + std::to_string(film.mapped()) + ".wav";
        fs::rename(mIn + "/" + name, mIn + "/" + renamed);
        mFilms[renamed] = film.mapped();
        return "rename " + name;
    }

    std::string RestartProgram() {
        bool const isKilled = Below(2);
        // A killed program has saved its queue some time before the end: up to 299 milliseconds of
        // work follow that the saved queue knows nothing of. One that quits stops the encoder
        // first and saves what is left.
        if (isKilled) {
            EXPECT_EQ(GetBatchInstance()->Save(ToUTF16(mQueue)), 0);
            RunMainThreadUntil([] { return false; }, int(Below(300)));
        }
        Encoder()->Stop(false);
        if (!isKilled) EXPECT_EQ(GetBatchInstance()->Save(ToUTF16(mQueue)), 0);
        Restart(mFolders, mQueue);
        Encoder()->SetAutomation(true);
        return isKilled ? "kill" : "quit";
    }

    std::string DoSomething() {
        std::string const name = Below(2) ? "a.wav" : "b.wav";
        // Of eight equal chances three put a film, two wait, and one each goes to taking away,
        // restarting and encoding.
        switch (Below(8)) {
            case 0:
            case 1:
            case 2: return PutFilm(name);
            case 3: return TakeAway(name);
            case 4: return RestartProgram();
            case 5: {
                float const progress = float(Below(10)) / 10;
                // The result is left unused: if the progress is not reached in two seconds, the
                // next step simply comes at another moment.
                RunMainThreadUntil([&] { return !Encoder()->IsBusy() || Encoder()->GetProgress() > progress; }, 2000);
                return "encode";
            }
            default: Wait(); return "wait";
        }
    }

    static bool IsSomethingToDo() {
        return std::ranges::any_of(GetOutputs(), [](auto const& output) {
            return Waits(output->GetStatus()) || Encodes(output->GetStatus());
        });
    }
    void EncodeAll() {
        testhelp::SetRealTime(false);
        // An encode whose source has changed meanwhile leaves its film to be done again after
        // another look, so a single round is not enough.
        for (int look = 0; look < 6; ++look) {
            Wait();
            RunMainThreadUntil([] { return false; }, 20);
            ASSERT_TRUE(RunMainThreadUntil([] { return !Encoder()->IsBusy(); }, 120000));
        }
    }

    void ExpectAllFilms() {
        EXPECT_FALSE(IsSomethingToDo()) << "a row waits for ever";
        for (std::string const type : {".wav", ".mp3"}) {
            std::map<int, int> results;
            // Counts results by length: two wav files of 0.7 seconds make results[7] equal to 2.
            for (std::string const& name : Names(mIn + "/Output"))
                if (fs::path(name).extension() == type) ++results[GetTenths(mIn + "/Output/" + name)];
            for (auto const& [name, tenths] : mFilms) {
                // A missing length is entered with 0 by the brackets, and so fails here.
                EXPECT_GE(results[tenths], 1) << name << " as " << type;
                // What was half made when it was renamed is made whole under the new name.
                if (name.starts_with("renamed")) results.erase(tenths);
            }
            for (auto const& [tenths, count] : results) EXPECT_LE(count, 1) << tenths << " tenths as " << type;
            // The map is sorted, so its first key is the shortest result. Anything below 4 tenths
            // belongs to none of the films, and 0 means that it could not be read.
            if (!results.empty()) EXPECT_GE(results.begin()->first, kFirstFilm) << "a part of a film";
        }
    }

    static constexpr int kFirstFilm = 4;
    // The parameter runs from 0 to 3, so each test of a run has its own seed: with random seed 25
    // and parameter 2 it is 102, and a quarter of that, rounded down, gives 25 again. It must
    // stand before mRandom, which is made from it.
    unsigned const mSeed = unsigned(4 * testing::UnitTest::GetInstance()->random_seed() + GetParam());
    std::mt19937 mRandom{mSeed};
    std::string const mIn = mFolder / "in", mFolders = mFolder / "folders.xml", mQueue = mFolder / "queue.xml";
    std::map<std::string, int> mFilms;  // what lies there now
    int mNextFilm = kFirstFilm;
};

// With --gtest_shuffle and --gtest_repeat other things are done each time. To see a failure again, add
// --gtest_random_seed with a quarter of the seed that it names.
TEST_P(AnyFilms, AreEachMadeOnceAndWhole) {
    std::string done = "seed " + std::to_string(mSeed);
    testhelp::SetRealTime(true);
    for (int step = 0; step < 14; ++step) {
        // Each step meets encodes that have already opened their films.
        LetEncodesBegin();
        done += ", " + DoSomething();
    }
    LetEncodesBegin();
    EncodeAll();
    for (auto const& output : GetOutputs())
        done += "\n  " + ToUTF8(File(output->GetItemGroup()->GetSourcePath()).Name()) + " to " +
                ToUTF8(File(output->GetOutputPath()).Name()) + ": " + Ending(output);
    SCOPED_TRACE(done);
    ExpectAllFilms();
}
// The four values match the factor 4 in mSeed; with more of them, seeds of neighbouring runs would
// overlap.
INSTANTIATE_TEST_SUITE_P(Steps, AnyFilms, testing::Range(0, 4));
}  // namespace
