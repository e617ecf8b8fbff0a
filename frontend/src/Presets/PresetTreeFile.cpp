/*
 * Keeps the preset tree in an XML file for each user and builds the rows from it again. Read loads
 * the file on an executor and passes it to TakeFile, which puts the top rows on the stack
 * mSavedRows; ReadRows then works that off in portions and finally calls mWhenRead. Two members
 * guard this path: mState keeps Save from writing a tree that is not fully read, and the count
 * mReading lets results of a reading that Forget has given up be dropped.
 */
#include "frontend/src/Presets/PresetTreeFile.h"

#include <filesystem>
#include <optional>
#include <utility>

#include "frontend/src/Preferences/InterfaceLanguages.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"

namespace RWT::Frontend {

namespace {
ImmutableString const kTreeXMLKey_Setup{"Setup"}, kTreeXMLKey_Language{"Language"}, kTreeXMLKey_Folder{"Folder"},
    kTreeXMLKey_SystemPresets{"SystemPresets"}, kTreeXMLKey_UserPresets{"UserPresets"};
// A section with a lower version is passed over in ReadTopRow, so raising one of the last two
// numbers gives up the rows saved before. The setup version is written but not compared.
constexpr unsigned kSetupVersion = 1, kSystemPresetsVersion = 19, kUserPresetsVersion = 4;

void WriteTopRow(BE::DataWriter section, unsigned version, PresetRow const& row) {
    section.SetVersion(version);
    if (!row) return;
    BE::DataWriter element = section.AppendElement(PresetsUIItem::GetClassName());
    row->SerializeOut(element);
}

// Earlier versions kept it in the user's folder.
void TakeFormerFile() {
    using foundation::CPreferences;
    Dir const folder = CPreferences::GetPrefsFile(CPreferences::GetCurrentUser()).Parent();
    File const file = PresetTreeFile::GetFile(), former(folder.FullPath() + u"/.PresetTree.xml");
    // Copies just when there is no file in the new place, so newer rows are not overwritten.
    if (!file.Exists() && former.Exists()) former.CopyTo(file);
}
}  // namespace

// Each user arranges his own presets. The file names places on this computer, so no account holds it. It is outside his
// folder and outlives that: his groups and aliases are there when he signs in again.
File PresetTreeFile::GetFile() {
    UTF16String const user = foundation::CPreferences::GetCurrentUser();
    // For a user named user1 this gives "PresetTree user1.xml", and "PresetTree.xml" when nobody
    // is signed in.
    UTF16String const name = user.empty() ? u"PresetTree.xml" : u"PresetTree " + user + u".xml";
    return File(PresetsUIManager::GetPresetTreeXMLDir().FullPath() + u'/' + name);
}

std::int64_t PresetTreeFile::FindFolderNode() {
    UTF16String const folder = RWTBatch::GetUserPresetsPath();
    std::error_code error;
    bool const isEmpty = std::filesystem::is_empty(qelcore::utility::UTF16to8(folder), error);
    // An empty folder, or one that can't be looked at, gives 0. Save and TakeFile both take 0 as
    // no news and leave mFolderNode alone.
    return isEmpty || error ? 0 : std::int64_t(qelcore::filesupport::FileStamp::Of(folder).node);
}

void PresetTreeFile::Save() {
    if (!IsRead() || mIsStuck) return;  // there is more in the file than here
    BE::XMLFile file;
    BE::DataWriter setup = file.GetWriter().OpenObject(kTreeXMLKey_Setup);
    setup.SetVersion(kSetupVersion);
    setup.WriteValue(kTreeXMLKey_Language, unsigned(GetLanguageIDFromPref()));
    if (std::int64_t const node = FindFolderNode()) mFolderNode = node;
    setup.WriteValue(kTreeXMLKey_Folder, mFolderNode);
    WriteTopRow(file.GetWriter().OpenObject(kTreeXMLKey_SystemPresets), kSystemPresetsVersion,
                mManager.GetSystemPresetsFolder());
    WriteTopRow(file.GetWriter().OpenObject(kTreeXMLKey_UserPresets), kUserPresetsVersion,
                mManager.GetUserPresetsFolder());
    if (!ZKL::ResultSucceeded(file.Save(GetFile()))) qelcore::debug::ReportError("The preset tree could not be saved.");
}

void PresetTreeFile::SaveSoon() {
    constexpr int kMilliseconds = 2000;
    // Calls that come while one is queued add nothing: at 0, 500 and 1900 ms they lead to one save
    // at about 2000 ms, with the tree as it is then. The flag is cleared before that save, so
    // later changes queue a new one.
    if (std::exchange(mSaveIsQueued, true)) return;
    qelui::ui::UI_NodeManager::Get()->GetExecutor()->Post(
        [link = mReachable.GetLink()] {
            link.TellNow([](PresetTreeFile& alive) {
                alive.mSaveIsQueued = false;
                alive.Save();
            });
        },
        kMilliseconds);
}

void PresetTreeFile::Forget() {
    mSavedRows.clear();
    mState = kNotRead;
    // A reading that is still under way carries the old number, and its results are dropped when
    // they arrive.
    ++mReading;
    mUserHasChanged = true;
    SkipSystemRows();
}

void PresetTreeFile::Read(std::function<void()> whenRead) {
    // While a reading runs, a further call does nothing, and its whenRead is not kept.
    if (std::exchange(mState, kBeingRead) == kBeingRead) return;
    mWhenRead = std::move(whenRead);
    mExecutor.AsyncCall([link = mReachable.GetLink(), reading = ++mReading] {
        TakeFormerFile();
        auto const file = std::make_shared<BE::XMLFile>();
        // Stuck means that the file is there, can't be loaded and can't be put aside either; Save
        // then leaves it alone. If there is no file at all, loading fails too, but the tree just
        // starts without saved rows and can be saved.
        bool const isStuck = !ZKL::ResultSucceeded(file->Load(GetFile())) && GetFile().Exists() &&
                             !qelcore::filesupport::PutAside(GetFile());
        link.Tell([file, isStuck, reading, folderNode = FindFolderNode()](PresetTreeFile& alive) {
            if (reading != alive.mReading) return;
            alive.mIsStuck = isStuck;
            alive.TakeFile(file, folderNode);
        });
    });
}

void PresetTreeFile::TakeFile(std::shared_ptr<BE::XMLFile> file, std::int64_t folderNode) {
    BE::DataReader const root = file->GetReader(), setup = root.OpenObject(kTreeXMLKey_Setup);
    unsigned language = 0;
    setup.ReadValue(kTreeXMLKey_Language, language);
    setup.ReadValue(kTreeXMLKey_Folder, mFolderNode);
    // His account has just filled the folder, which may have been made anew: what is missing there was deleted.
    if (mUserHasChanged && !foundation::CPreferences::GetCurrentUser().empty()) mFolderNode = 0;
    // The file may be from before the folder was made anew: the program was killed, or the disk was full.
    if (folderNode) mFolderNode = folderNode;
    // Without a setup object in the file there is no earlier language, and so no change of it.
    mLanguageChanged = setup && language != GetLanguageIDFromPref();
    if (!mSkipsSystemRows)
        ReadTopRow(mManager.GetSystemPresetsFolder(), root.OpenObject(kTreeXMLKey_SystemPresets),
                   kSystemPresetsVersion);
    ReadTopRow(mManager.GetUserPresetsFolder(), root.OpenObject(kTreeXMLKey_UserPresets), kUserPresetsVersion);
    ReadRows(file);
}

void PresetTreeFile::ReadTopRow(PresetRow row, BE::DataReader const& section, unsigned oldestVersion) {
    if (section.GetVersion() < oldestVersion) return;
    BE::DataReader const record = section.GetElement(0);
    row->ReadOpenState(record);
    // The last entry is worked off first, so the user's rows are built before those of the system.
    mSavedRows.push_back({row, PresetsUIItem::GetSubList(record)});
}

// Some in each call, so that the user's clicks come in between.
void PresetTreeFile::ReadRows(std::shared_ptr<BE::XMLFile> file) {
    constexpr int kPortion = 20;
    PresetsUI* const tree = mManager.GetPresetsUITree();
    {
        // Ends with this block, so that the layout is held back for a whole portion and not beyond
        // it. It stays empty when there is no tree.
        std::optional<PresetsUI::ScDeferLayoutForOpenAndCloseRow> change;
        if (tree) change.emplace(*tree);
        for (int count = 0; count < kPortion && !mSavedRows.empty(); ++count) {
            // These references are good until the stack changes, so parent must not be used after
            // the push_back below. A group that is pushed comes next, before its siblings, and
            // next remembers where its parent's list goes on: a group A with A1 and A2, followed
            // by B, is read as A, A1, A2, B.
            auto& [parent, list, next] = mSavedRows.back();
            BE::DataReader const record = list.GetElement(next++);
            if (!record) {
                mSavedRows.pop_back();
                continue;
            }
            PresetRow const row = new PresetsUIItem(tree, {}, {}, true, PresetsUIItem::kItem_Preset);
            // A row that can't be read or finds no place is skipped together with all that lies in
            // it, because its list is never pushed.
            if (!row->SerializeIn(record.GetVersion(), record) || mManager.InsertPresetsUIItem(row, parent) < 0)
                continue;
            row->GenerateFolderDisplayPath();
            row->DoUpdateFillColor();
            if (row->GetIsFolder()) mSavedRows.push_back({row, PresetsUIItem::GetSubList(record)});
        }
    }
    // The file is handed on from call to call to keep it in memory while mSavedRows still holds
    // lists read from it.
    if (!mSavedRows.empty())
        return mReachable.GetLink().Tell([file, reading = mReading](PresetTreeFile& alive) {
            if (reading == alive.mReading) alive.ReadRows(file);
        });
    // Set before the callback, so that a save made from there is not refused.
    mState = kRead;
    std::exchange(mWhenRead, nullptr)();
}

}  // namespace RWT::Frontend
