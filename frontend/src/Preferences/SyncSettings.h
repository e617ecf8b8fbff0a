#pragma once

#include <functional>
#include <vector>

#include "frontend/src/Commands/BatchProgressDialog.h"
#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/Reachable.h"
#include "platform/services/CloudServices/CloudServices.h"
#include "platform/toolkit/qelui/controls/ControlView.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"

namespace RWT {

// Carries the settings between this computer and the user's account, once for each DoSync. A run that fails or is
// cancelled leaves all as it was, the user too; only the time of the attempt stays. There is one, and it belongs to the
// main thread.
class SyncSettings {
public:
    // A sum.
    enum Kind : int { kPreferences = 2, kWorkspaces = 4, kShortcuts = 8, kPresets = 16, kAll = 30 };
    // What is to be carried for this user, and where to.
    using PrefsCallback = std::function<void(UTF16String const& user, int& kinds, CloudServices::SyncType& direction)>;

    SyncSettings(UTF16String const& lastUser, UTF16String const& lastSyncTime);

    // True when the settings were transferred. The user has seen why not.
    bool DoSync(PrefsCallback const& getSyncPrefs, std::function<bool(UTF16String const& userID)> const& isPrimaryUser,
                bool signInAgain);
    // None runs. One that was cancelled may still do so, until its drive answers.
    bool SyncCompleted() const { return mSyncCompleted && (!mOperation || mOperation->HasEnded()); }
    // The last run had nothing to transfer: the account has all of it.
    bool WasInSync() const { return mWasInSync; }
    // After a run that found a new account, which then could not be filled.
    void GoBackToUser(UTF16String const& user);
    // Puts into the account what is only here, before the settings are cleared. What came into the account since the
    // last transfer is replaced only when the user says so. False: the settings have to stay.
    bool UploadBeforeClearing(PrefsCallback const& uploadAll,
                              std::function<bool(UTF16String const& userID)> const& isPrimaryUser);
    // Deletes the user's settings from this computer. False: the disk keeps some of them.
    bool ClearSyncSettings(bool forget);
    // Shows the account in the file manager.
    void DoManageSKAccount() const;
    // Whether the account holds the user's presets and shortcuts as they are here, and all his workspaces. False also
    // when it does not answer soon.
    bool IsHisWorkInAccount() const;
    // The user's settings are here now. True when they never were before, also not before a clearing.
    bool NoteArrival() const;

    UTF16String GetLastUser() const { return mLast.user; }
    UTF16String GetLastUserGUID() const { return mLast.guid; }
    UTF16String GetLastAuthToken() const { return mLast.token; }
    UTF16String GetLastSyncTime() const { return mLastSyncTime; }

    // SyncSettingsDirection.cpp

    // True when the user wants the direction of the last run from now on.
    bool UserSelectedRememberSyncType(CloudServices::SyncType& direction) const;
    // "20160815T093012" as the user writes date and time.
    static UTF16String MakeDisplayStringLastSyncTime(UTF16String const& time);

    // A question with Cancel and two more buttons, the first of which Enter presses. A box that goes without an answer
    // gives none. With `remember` it has a check box.
    enum class Choice { kNone, kFirst, kSecond };
    Choice Ask(char const* textKey, char const* firstKey, char const* secondKey, bool* remember = nullptr);

    // The picture of the boxes about the account.
    void HandlePictureSupplyMessage(qelui::controls::UI_PictureSupplyMessage* message);
    MessageFunction GetLogo();

private:
    struct Identity {
        UTF16String user, guid, token;
    };

    bool Run(PrefsCallback const& getSyncPrefs, std::function<bool(UTF16String const&)> const& isPrimaryUser,
             Identity const& identity);
    bool RunTransfer(Ref<CloudServices::SyncOperation> operation);
    // The folders that take part. Throws file_exception when something cannot be copied.
    std::vector<UTF16String> StagePrefFilesForSync(UTF16String const& user, int kinds,
                                                   CloudServices::SyncType direction);
    void OnFileSyncDone();
    // The comparison of his work, for a worker.
    std::function<CloudServices::Comparison()> MakeComparison(bool withPreferences) const;

    // SyncSettingsDirection.cpp
    void SetLastSyncTime();
    // For the worker, which waits for the answer of the main thread. Nobody is asked once he has cancelled.
    CloudServices::DirectionCallback MakeDirectionCallback();
    bool GetSyncType(CloudServices::SyncType& direction, bool conflict);
    void AskForDirection();
    void Tell(char const* textKey);
    qelui::dialogs::messagebox::Box MakeBox(char const* textKey);

    bool mSyncCompleted = true;
    Dir mStagingDir;  // the user's settings; empty before the first run
    Identity mLast;
    UTF16String mLastSyncTime;
    Ref<CloudServices::SyncOperation> mOperation;  // of the last run
    Ptr<Frontend::BatchProgressDialog> mProgress;  // while a transfer runs
    bool mProceed = true;
    bool mWasInSync = false;
    bool mRememberSyncType = false;
    CloudServices::SyncType mSyncType = CloudServices::kSync_Ask;
    qelcore::threads::Reachable<SyncSettings> mReachable{*this};
};

}  // namespace RWT
