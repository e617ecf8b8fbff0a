#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/services/CloudServices/Account.h"
#include "platform/services/CloudServices/CloudServices.h"

namespace RWT::CloudServices {
// Brings the folders of this computer and of the account into the same state, in the direction that is asked for.
class Transfer : public SyncOperation {
public:
    Transfer(Account const& account, SyncType direction, Dir const& settingsFolder, std::vector<Dir> const& folders,
             DirectionCallback ask);

    UTF16String GetDescription() override;

    // Of the last transfer: what is in it has left this computer.
    static bool HasBeenTransferred(Dir const& folder, UTF16String const& nameInAccount);
    // Throws file_exception.
    static Comparison Compare(Account const& account, Dir const& settingsFolder,
                              std::vector<SettingsPart> const& parts);

private:
    // A listed folder: its name in the account, and the path of its files from the settings folder.
    struct Listed {
        Dir folder;
        UTF8String name;
        UTF16String path;
    };

    void Run() override;
    // The direction of an upload that nobody has asked for.
    SyncType AskAboutNews(Account::Stored const& there) const;
    // False: the user has cancelled.
    bool HashAll(Contents& here) const;
    bool IsSame(Contents const& here, Account::Stored const& there) const;
    void Upload(Account::Stored const& there);
    void Download(Contents const& here, Account::Stored const& there);
    void Conclude(Contents const& contents);
    void NotifyStep(UTF16String const& description = {});

    Account mAccount;
    SyncType mDirection;
    Dir mSettingsFolder;
    std::vector<Listed> mFolders;
    DirectionCallback mAsk;
    std::size_t mSteps = 0, mTotal = 1;
};
}  // namespace RWT::CloudServices
