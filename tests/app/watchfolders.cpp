// Watch folders in whole runs of the program.
#include <gmock/gmock.h>

#include <fstream>
#include <set>
#include <thread>

#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTWatchFolder/WatchFolderManager.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "tests/app/Program.h"

using qelcore::utility::UTF8to16;
using RWT::foundation::CPreferences;

class WatchedProgram : public Program {
protected:
    // As the program left it when a user added the folder.
    void Watch(std::string const& folder) {
        auto const format = EncoderHost::FindExporter(EncoderHost::GetDefaultEncoderFileType(),
                                                      EncoderHost::GetDefaultEncoderClassID());
        auto const preset = EncoderHost::InstantiatePresetManager(format)->GetSystemPresets().front().GetPreset();
        auto const manager = RWT::RWTWatchFolder::CreateWatchFolderManager();
        Guid id;
        ASSERT_EQ(manager->AddFolder(UTF8to16(folder), id, format, {}, preset), 0);
        fs::create_directories(mConfig / "reelwright");
        ASSERT_EQ(manager->Save(UTF8to16(mConfig / "reelwright/WatchFolders.xml")), 0);
        RWT::RWTWatchFolder::Terminate();
        // New files wait for two seconds instead of five.
        CPreferences::SetSystemPrefsDir(Dir(UTF8to16(mConfig / "reelwright")));
        CPreferences::GetInstance()->Set(RWT::foundation::sPrefKeyWatchFolderWait, false);
        ASSERT_EQ(CPreferences::SaveCurrentPrefs(), 0);
    }
    std::set<std::string> Results() const {
        std::set<std::string> names;
        std::error_code error;
        for (fs::directory_iterator entry(mFolder / "in/Output", error), end; entry != end; ++entry)
            if (entry->path().extension() == ".mp4") names.insert(entry->path().filename());
        return names;
    }
};

// Several writers copy slowly. Meanwhile the program is ended, started again and killed.
TEST_F(WatchedProgram, EncodesEachFilmOnceWhateverHappens) {
    fs::create_directory(mFolder / "in");
    Watch(mFolder / "in");
    std::string const clip = support::ReadFile(support::PlainClip());
    std::set<std::string> expected;
    std::vector<std::thread> writers;
    for (int writer = 0; writer < 3; ++writer) {
        for (int film = 0; film < 3; ++film)
            expected.insert("film " + std::to_string(writer) + std::to_string(film) + ".mp4");
        writers.emplace_back([&, writer] {
            for (int film = 0; film < 3; ++film) {
                std::ofstream file(mFolder / "in/film " + std::to_string(writer) + std::to_string(film) + ".mp4",
                                   std::ios::binary);
                constexpr std::size_t kPieces = 6;
                for (std::size_t piece = 0; piece < kPieces; ++piece) {
                    std::size_t const from = clip.size() * piece / kPieces;
                    file.write(clip.data() + from, std::streamsize(clip.size() * (piece + 1) / kPieces - from)).flush();
                    std::this_thread::sleep_for(250ms);
                }
            }
        });
    }

    auto window = OpenWindow();
    WaitFor([this] { return Results().size() >= 2; });
    window->terminate();
    EXPECT_EQ(End(*window).code, 0);
    window = OpenWindow();
    WaitFor([this] { return Results().size() >= 4; });
    window->kill();
    window->waitForFinished();
    window = OpenWindow();
    for (std::thread& writer : writers) writer.join();
    WaitFor([&] { return Results().size() >= expected.size(); });
    // Whatever would be encoded once more comes before a film that arrives now.
    Film("in/last.mp4");
    expected.insert("last.mp4");
    WaitFor([this] { return Results().contains("last.mp4"); });
    EXPECT_EQ(Results(), expected);
    window->terminate();
    EXPECT_EQ(End(*window).code, 0);
}
