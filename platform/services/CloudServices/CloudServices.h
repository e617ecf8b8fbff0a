#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/BatchOperation.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Message.h"
#include "platform/toolkit/qelui/ui/Node.h"

// An account carries the user's settings from one computer to another. It is a folder, and any sync service, network
// drive or stick may carry that.
namespace RWT::CloudServices {
// The class of the manager: 69015E0F-7E8A-41E4-97FC-C89B8193765D.
extern Guid const kCloudServicesManagerID;
enum SyncType : std::int32_t {
    kSync_Upload = 0,
    kSync_Download = 1,
    kSync_Ask = 2,
    // For an upload that nobody has asked for as such. It becomes a question when another computer has uploaded since
    // this one's last transfer.
    kSync_UploadOverKnown = 3
};
// Asked on the worker before anything is copied, and again when another computer has uploaded meanwhile. It may change
// the direction; false stops the work.
using DirectionCallback = std::function<bool(SyncType& direction, bool conflict)>;

// A transfer changes all files of its target or none, whatever ends it. RethrowError tells the user why it failed.
class SyncOperation : public ZKL::WorkerOperation {
public:
    // False: stopped or failed. True also when the user cancelled too late. After Abort the settings folder does not
    // change any more, even if the work is held up by a drive.
    bool HasTransferred() const { return mHasTransferred; }

protected:
    std::atomic<bool> mHasTransferred{false};
};

// The settings folder itself, or a folder in it.
struct SettingsPart {
    Dir folder;
    UTF16String nameInAccount = {};  // empty: its own
    // Of such a file any version is as good, as long as there is one.
    bool (*isLayout)(UTF8String const& fileName) = [](UTF8String const&) { return false; };
    Dir copies = {};  // a file that is there too is not lost
};
struct Comparison {
    bool isKept = false;       // the account holds all these files now
    bool hasWorkHere = true;   // some were never transferred, or have been taken out of the account since
    bool hasNewsThere = true;  // another computer has uploaded since the last transfer, or the account cannot be read
};

class ICloudSession : public virtual ZKL::ZKLUnknown {
public:
    // One plain folder name, and another one for each account on this computer.
    virtual UTF16String GetUserID() const = 0;
    virtual UTF16String GetUserGUID() const = 0;
    // Good for this process only, so it is not worth storing.
    virtual UTF16String GetAuthToken() const = 0;
    virtual bool IsSignedIn() const = 0;
    // The listed folders are the settings folder, which stands for the files directly in it, or lie in it.
    virtual Ref<SyncOperation> CreateSyncOperation(SyncType direction, UTF16String const& settingsFolder,
                                                   std::vector<UTF16String> const& folders, DirectionCallback ask) = 0;
};
class ICloudServicesManager : public virtual ZKL::ZKLUnknown {
public:
    // Without an identity, or when the account is not there any more, the user signs in. Empty: cancelled.
    virtual Ref<ICloudSession> OpenSession(UI_Node* owner, MessageFunction logo, UTF16String const& userID,
                                           UTF16String const& userGUID, UTF16String const& authToken,
                                           std::function<bool(UTF16String const& userID)> isPrimaryUser) = 0;
    // Where the user's account was when he last signed in; empty when he never did.
    virtual Dir GetAccountFolder(UTF16String const& userID) = 0;
    // Whether each file of this folder, which is directly in the user's, has been in the account. Asks no account.
    virtual bool HasBeenTransferred(Dir const& folder, UTF16String const& nameInAccount) = 0;
    // What would be lost if the settings in these folders were cleared, or uploaded. Reads them and the account, which
    // may take long. Any thread. Throws file_exception.
    virtual Comparison CompareWithAccount(UTF16String const& userID, Dir const& settingsFolder,
                                          std::vector<SettingsPart> const& parts) = 0;
    // The user's settings are on this computer now. True when they never were before, also not before a clearing.
    virtual bool NoteArrival(UTF16String const& userID) = 0;
};
}  // namespace RWT::CloudServices
