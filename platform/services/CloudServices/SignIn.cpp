/*
 * Gives a user a session with the account folder that carries his settings. OpenSession first
 * tries the folder remembered for him in KnownAccounts; if his account is not there, it explains
 * what an account is and lets him pick a folder until one holds an account, one is created, or he
 * gives up. Both ways end in MakeSession, which records the account and wraps it in a Session, and
 * that starts the transfers. The manager keeps no state of its own: what lasts between calls lies
 * in KnownAccounts and in the folders.
 */
#include <memory>
#include <optional>

#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/services/CloudServices/Account.h"
#include "platform/services/CloudServices/CloudServices.h"
#include "platform/services/CloudServices/Transfer.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"

// Who the user is: the folder that he picked once, or picks now.
namespace RWT::CloudServices {
using namespace qelui;
using qelcore::ZString;

namespace {
// Exists only once an account has been found or created, so it counts as signed in for its whole
// life; it does not look again whether the folder is still there.
class Session : public virtual ICloudSession {
public:
    Session(Account account, UTF16String userID) : mAccount(std::move(account)), mUserID(std::move(userID)) {}

    UTF16String GetUserID() const override { return mUserID; }
    UTF16String GetUserGUID() const override { return mAccount.GetID().AsString(); }
    // Whoever can write to the folder needs none.
    UTF16String GetAuthToken() const override { return {}; }
    bool IsSignedIn() const override { return true; }

    Ref<SyncOperation> CreateSyncOperation(SyncType direction, UTF16String const& settingsFolder,
                                           std::vector<UTF16String> const& folders, DirectionCallback ask) override {
        // The transfer takes its own copy of the account, so it may outlive this session.
        return Ref<SyncOperation>(new Transfer(mAccount, direction, Dir(settingsFolder),
                                               std::vector<Dir>(folders.begin(), folders.end()), std::move(ask)));
    }

private:
    Account mAccount;
    UTF16String mUserID;
};

// Remembers where the account is now, and which.
Ref<ICloudSession> MakeSession(Account const& account) {
    // To replace settings without a question was his wish for the account that he knew, not for one that has come into
    // its place.
    auto const former = KnownAccounts::Find(KnownAccounts::FindUser(account));
    // Must come before Remember, or the former ID would already be replaced and no change would
    // show. A user without a former record keeps his preference.
    if (former && former->accountID != account.GetID())
        foundation::CPreferences::GetInstance()->Set(foundation::sPrefSyncPrompt, foundation::sPrefSyncPrompt.usual);
    return Ref<ICloudSession>(new Session(account, KnownAccounts::Remember(account)));
}

UTF16String TitleText() { return ZString("$$$/RWT/CloudServices/SignIn=Sign In"); }

// What a folder can be to us: it holds an account, it is free for a new one, or neither, which
// means that it has other files.
struct FolderFacts {
    std::optional<Account> account;
    bool isFree = false;
};
// The folder may lie on a drive that has to wake up, or is dead. Empty: the user did not want to wait.
std::optional<FolderFacts> LookInto(Dir const& folder) {
    // Shared with the work, which may still be writing here after the user has stopped waiting and
    // this function has returned. For the same reason the folder is captured by value.
    auto const facts = std::make_shared<FolderFacts>();
    if (!utility::WaitForWork([facts, folder] { *facts = {Account::Find(folder), IsFreeForAccount(folder)}; }))
        return {};
    return *facts;
}

// Empty: the user thought better of it.
UTF16String AskForName(ui::UI_Node* owner) {
    Ptr<ui::UI_Dialog> const dialog = new ui::UI_ArchivedDialog(ui::UI_NodeManager::Get()->GetResourceManager(),
                                                                "AccountNameDialog", TitleText(), owner);
    dialog->SetOkButton(dialog->GetTypedControlForID<controls::UI_TextButton>("UI_TextButtonOK"));
    dialog->SetCancelButton(dialog->GetTypedControlForID<controls::UI_TextButton>("UI_TextButtonCancel"));
    auto* const name = dialog->GetTypedControlForID<controls::UI_TextEdit>("UI_TextEditName");
    // OK with an empty field gives the same result as Cancel, so the caller treats both as giving
    // up.
    return dialog->RunModal() == 1 ? name->GetValue() : UTF16String();
}

// False: the user thought better of it.
bool Tell(ui::UI_Node* owner, MessageFunction const& logo, UTF16String const& text,
          unsigned buttons = dialogs::messagebox::kOK) {
    dialogs::messagebox::Box box;
    box.title = TitleText();
    box.text = text;
    box.buttons = buttons;
    box.icon = dialogs::messagebox::kNote;
    box.pictureSupply = logo;
    // Anything but OK counts as no, also closing the box in another way.
    return dialogs::messagebox::Messagebox(owner, box) == dialogs::messagebox::kOK;
}

// With an empty path, as for a user who has no known account, the text is the explanation alone;
// otherwise the news of the missing folder goes in front of it.
bool ExplainAccounts(ui::UI_Node* owner, MessageFunction const& logo, Dir const& missing) {
    UTF16String text = ZString(
        "$$$/RWT/CloudServices/Explanation=Your settings travel in a folder that a sync service, a network drive or a "
        "stick carries to your other computers. Choose the folder of your account, or an empty one for a new account.");
    if (!missing.FullPath().empty())
        text = ZString("$$$/RWT/CloudServices/AccountGone=The folder of your account is not there: \"@0\"",
                       {missing.FullPath()}) +
               u"\n\n" + text;
    return Tell(owner, logo, text, dialogs::messagebox::kOK | dialogs::messagebox::kCancel);
}

// A folder with other files is refused, so that nobody's files are taken for settings.
std::optional<Account> ChooseAccount(ui::UI_Node* owner, MessageFunction const& logo) {
    dialogs::OS_FolderChooserDialog chooser(owner);
    chooser.SetTitle(ZString("$$$/RWT/CloudServices/ChooseFolder=Choose the Folder That Carries Your Settings"));
    // Another round follows only a refused folder or a failed creation. Cancelling the chooser,
    // the wait or the name ends it without an account.
    while (chooser.RunModal() == 1) {
        Dir const folder = chooser.GetFolder();
        auto facts = LookInto(folder);
        UTF16String name;
        if (facts && facts->isFree) {
            name = AskForName(owner);
            if (name.empty()) return {};
            // His account may have arrived while he typed.
            facts = LookInto(folder);
        }
        if (!facts) return {};
        // If an account has turned up since the first look, it is used and the typed name is
        // dropped.
        if (facts->account) return facts->account;
        // Also catches a folder that was free at the first look and has been filled while the name
        // was typed.
        if (!facts->isFree) {
            Tell(owner, logo,
                 ZString(
                     "$$$/RWT/CloudServices/OtherFolder=The folder \"@0\" holds other files. Choose the folder of your "
                     "account, or an empty one for a new account.",
                     {folder.FullPath()}));
            continue;
        }
        // A file error is shown and the chooser opens again; other exceptions go on to the caller.
        try {
            return Account::Create(folder, name);
        } catch (qelcore::filesupport::file_exception const& error) {
            Tell(owner, logo, qelcore::utility::UTF8to16(error.what()));
        }
    }
    return {};
}

class Manager : public virtual ICloudServicesManager {
public:
    // Only the user ID decides here; the GUID, the token and the question about the primary user
    // are not used.
    Ref<ICloudSession> OpenSession(UI_Node* owner, MessageFunction logo, UTF16String const& userID, UTF16String const&,
                                   UTF16String const&, std::function<bool(UTF16String const&)>) override {
        Dir missing;
        if (auto const known = KnownAccounts::Find(userID)) {
            auto const facts = LookInto(known->folder);
            // Giving up the wait cancels the whole sign-in, since nothing is known yet about
            // whether the account is gone.
            if (!facts) return {};
            // An account in the old place is not enough: it must also belong to this user.
            // Otherwise his own is reported as missing.
            if (facts->account && KnownAccounts::FindUser(*facts->account) == userID)
                return MakeSession(*facts->account);
            missing = known->folder;
        }
        if (!ExplainAccounts(owner, logo, missing)) return {};
        auto const account = ChooseAccount(owner, logo);
        return account ? MakeSession(*account) : Ref<ICloudSession>();
    }

    // The remembered place, without a look at whether the folder still exists.
    Dir GetAccountFolder(UTF16String const& userID) override {
        auto const known = KnownAccounts::Find(userID);
        return known ? known->folder : Dir();
    }

    bool HasBeenTransferred(Dir const& folder, UTF16String const& nameInAccount) override {
        return Transfer::HasBeenTransferred(folder, nameInAccount);
    }

    Comparison CompareWithAccount(UTF16String const& userID, Dir const& settingsFolder,
                                  std::vector<SettingsPart> const& parts) override {
        auto const known = KnownAccounts::Find(userID);
        auto const account = known ? Account::Find(known->folder) : std::nullopt;
        // The default Comparison is the cautious answer: nothing is kept, there is work here and
        // news there. An account with another ID in the same folder gets it too, because the
        // record of past transfers says nothing about that one.
        if (!account || account->GetID() != known->accountID) return {};
        return Transfer::Compare(*account, settingsFolder, parts);
    }

    bool NoteArrival(UTF16String const& userID) override { return KnownAccounts::NoteArrival(userID); }
};
}  // namespace

// Initializing the constant is what registers the class, with a factory that makes a new Manager
// at each call.
Guid const kCloudServicesManagerID =
    ZKL::RegisterClass(Guid{"69015E0F-7E8A-41E4-97FC-C89B8193765D"}, [] { return Ref<ZKL::ZKLUnknown>(new Manager); });
}  // namespace RWT::CloudServices
