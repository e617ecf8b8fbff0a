/*
 * Gives each watch folder test a temporary folder, a clock that is moved by hand and a manager of
 * its own, while the queue is the shared one. A test names a folder with Watch, puts films there,
 * and calls Wait so that they get into the queue. Restart plays the end and the new start of the
 * program from saved settings and a saved queue, so both must have been saved before.
 */
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "platform/core/TestHelp.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/RWTWatchFolder/WatchFolderManager.h"
#include "platform/encoding/TestHelp.h"
#include "tests/encoding/BatchHelp.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

// What the tests of watch folders share.
namespace batch {
using namespace RWT::RWTWatchFolder;
using RWT::testhelp::LookIntoWatchFolders;

inline ::Ref<ML::IExporterModule> FormatOf(EncoderHost::IPresetRef preset) {
    return EncoderHost::FindExporter(preset->GetExporterFileType(), preset->GetExporterClassID());
}

class WatchFolders : public testing::Test {
protected:
    // Runs while the manager, the clock and the folder still exist, since members go after this
    // body.
    ~WatchFolders() override { Terminate(); }

    Guid Watch(std::string const& path, std::string const& results = "",
               EncoderHost::IPresetRef const& preset = SmallPreset()) {
        Guid id;
        // EXPECT and not ASSERT, because ASSERT returns without a value and this function has to
        // return the id.
        EXPECT_EQ(mManager->AddFolder(ToUTF16(path), id, FormatOf(preset), ToUTF16(results), preset), 0);
        return id;
    }
    // A film in the folder "in" waits in the queue, to become an MP4 film that is delivered, and a WebM film. `folders`
    // gets the settings.
    void TakeFilmForTwoResults(std::string const& folders) {
        std::filesystem::create_directory(mFolder / "in");
        auto const delivered = SmallPreset();
        delivered->SetDeliveryFolder(ToUTF16(mFolder / "delivered"));
        Guid const id = Watch(mFolder / "in", "", delivered);
        auto const webm = SmallPreset("webm");
        Guid second;
        ASSERT_EQ(mManager->GetFolder(id)->AddOutput(FormatOf(webm), webm, {}, second), 0);
        ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
        std::filesystem::copy(support::PlainClip(), mFolder / "in/a.mp4");
        Wait();
    }
    // As if the waiting time had passed, twice looked at.
    void Wait(std::chrono::seconds time = std::chrono::seconds(6)) {
        LookIntoWatchFolders();
        mClock.Advance(time);
        LookIntoWatchFolders();
    }
    static unsigned Queued() { return GetBatchInstance()->GetItemGroupCount(); }
    void Restart(std::string const& folders, std::string const& queue = {}) {
        // The old manager's work ends before the rows are taken away, and the saved rows are back
        // before the new folders start up.
        Terminate();
        while (Queued()) GetBatchInstance()->RemoveItemGroupAt(0);
        EXPECT_EQ(GetBatchInstance()->Load(ToUTF16(queue)), 0);
        mManager = CreateWatchFolderManager();
        EXPECT_EQ(mManager->Load(ToUTF16(folders)), 0);
        for (std::uint32_t index = 0; index < mManager->GetCount(); ++index) mManager->GetFolder(index)->StartUp();
    }

    support::TempFolder const mFolder;
    // Stands before the manager, so the manager is made when the test clock is already there.
    qelcore::testhelp::TestClock mClock;
    ::Ref<IWatchFolderManager> mManager = CreateWatchFolderManager();
};
}  // namespace batch
