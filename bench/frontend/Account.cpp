// Presets on their way into an account, and a look whether anything differs.
#include <filesystem>

#include "bench/Bench.h"
#include "platform/services/CloudServices/Transfer.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace {
using namespace RWT::CloudServices;
using qelcore::utility::UTF8to16;

// A settings folder with 1,000 presets and two empty targets, an account for our transfer and a
// plain folder for rsync. Each measure makes its own, so no turn finds what an earlier one has
// left.
class Folders {
public:
    Folders() {
        std::filesystem::create_directories(mFolder / "settings/Presets");
        std::filesystem::create_directories(mFolder / "account");
        std::filesystem::create_directories(mFolder / "copy");
        Account::Create(Dir(UTF8to16(mFolder / "account")), u"Anna");
        // The number leads the text, so no two files have the same content.
        for (int number = 0; number < 1000; ++number)
            support::WriteFile(mFolder / "settings/Presets/" + std::to_string(number) + ".epr",
                               std::to_string(number) + std::string(600, 'x'));
    }

    void Ours() const {
        Dir const settings(UTF8to16(mFolder / "settings"));
        Ptr<Transfer> const transfer =
            new Transfer(Account::Find(Dir(UTF8to16(mFolder / "account"))).value(), kSync_Upload, settings,
                         {Dir(settings, u"Presets")}, [](SyncType&, bool conflict) { return conflict; });
        transfer->StartSynchronous();
        // Brings an error of the transfer out here, so that a failed one is not taken for a quick
        // one.
        transfer->RethrowError();
    }
    // With --checksum, rsync compares contents instead of size and time. As the source has no
    // slash at its end, the presets land in copy/Presets.
    void Peer() const {
        support::RunProgram(
            {"rsync", "--recursive", "--checksum", "--delete", mFolder / "settings/Presets", mFolder / "copy"});
    }

private:
    support::TempFolder mFolder;
};

// The target is still empty, so every preset has to be carried over. Making the folders is not
// measured.
double First(void (Folders::*work)() const) {
    Folders const folders;
    return bench::ProcessorTime([&] { (folders.*work)(); });
}
// The first run goes unmeasured and fills the target. The second finds both sides equal, and what
// it takes is the price of finding that out.
double Second(void (Folders::*work)() const) {
    Folders const folders;
    (folders.*work)();
    return bench::ProcessorTime([&] { (folders.*work)(); });
}

bool const uploading = bench::Add({.work = "upload 1,000 presets: rsync --checksum",
                                   .goal = 2,
                                   .ours = [] { return First(&Folders::Ours); },
                                   .peer = [] { return First(&Folders::Peer); }});
bool const comparing = bench::Add({.work = "find 1,000 presets unchanged: rsync --checksum",
                                   .goal = 2,
                                   .ours = [] { return Second(&Folders::Ours); },
                                   .peer = [] { return Second(&Folders::Peer); }});
}  // namespace
