/*
 * Sets up the two main folders, saves the tree through mTreeFile and repairs the file paths that
 * rows remember. ChangeUser swaps one user's presets for another's: it saves and empties the tree,
 * lets the caller switch, copies the former presets if asked and reads everything again.
 * FindFilesOfRows and UpdateUserPresetPaths deal with rows whose paths lead to another folder than
 * the present one.
 */
#include <filesystem>

#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetPopulation.h"
#include "frontend/src/Presets/PresetTreeFile.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/foundation/Preferences.h"

// What the tree is over restarts, and whose presets it shows.
namespace RWT::Frontend {
using EncoderHost::ProxyPreset;
using qelcore::utility::UTF16to8;

namespace {
constexpr char const* kFolderIcon_Other = "Desktop_Sm";
}  // namespace

Dir PresetsUIManager::GetPresetTreeXMLDir() { return Dir(RWTBatch::GetSystemUserPresetsPath()); }
void PresetsUIManager::SaveTreeStructure() { mTreeFile->Save(); }
void PresetsUIManager::SaveTreeStructureSoon() { mTreeFile->SaveSoon(); }
bool PresetsUIManager::GetLanguageChanged() const { return mTreeFile->GetLanguageChanged(); }

void PresetsUIManager::SetupTreeStructure() {
    mUserPresetsFolder = CreateAndAddFolderItem(nullptr, GetFolderName(u"User Presets & Groups"), {}, false, true);
    mSystemPresetsFolder = CreateAndAddFolderItem(nullptr, GetFolderName(u"System Presets"), {}, false, true);
    // Sets the list to exactly these two, with the user's folder first.
    mMainFolderList = {mUserPresetsFolder, mSystemPresetsFolder};
    for (PresetRow const& row : mMainFolderList) row->Open();
}

// Once mOtherFolder is set, further calls change nothing.
void PresetsUIManager::FindOtherFolder() {
    for (auto const& child : mSystemPresetsFolder->GetCompleteChildRowList())
        if (auto& row = static_cast<PresetsUIItem&>(*child); !mOtherFolder && row.GetNameIcon() == kFolderIcon_Group)
            mOtherFolder = &row;
    if (!mOtherFolder) mOtherFolder = GetParentRowForPresetProxy(ProxyPreset(u"System Presets/Other"));
    if (!mOtherFolder)
        mOtherFolder =
            CreateAndAddFolderItem(mSystemPresetsFolder, GetFolderName(u"Other"), kFolderIcon_Other, true, true);
}

void PresetsUIManager::ChangeUser(std::function<void()> const& change, bool takeAlong) {
    StopPresetsUpdate();
    SaveTreeStructure();
    // Folder and tree file are noted before change() runs, since the same calls may name those of
    // the new user afterwards.
    UTF16String const folder = RWTBatch::GetUserPresetsPath();
    File const tree = PresetTreeFile::GetFile();
    // Rows are gathered first and removed together, as removal alters the child lists being walked
    // here.
    PresetRows rows;
    for (auto const& row : mUserPresetsFolder->GetCompleteChildRowList())
        rows.push_back(&static_cast<PresetsUIItem&>(*row));
    // Presets shown among those of the system can also have their files in the user's folder, and
    // they have to leave with him.
    mSystemPresetsFolder->ForEachRow([&](PresetsUIItem& row) {
        if (File(row.GetProxyPreset().GetPresetFilePath()).Parent().FullPath() == folder) rows.push_back(&row);
    });
    DoRemovePresetsUIItems(rows, false);
    mTreeFile->Forget();
    mMovedPresets = {};
    change();
    if (takeAlong) qelcore::debug::RunGuarded("Taking presets along", [&] { TakeAlong(Dir(folder), tree); });
    ReadPresetsAnew();
}

namespace {
// Under its own name, if no other preset has it.
bool CopyPreset(File const& file, EncoderHost::IPresetRef const& preset) {
    using namespace EncoderHost::FileBasedPresetHandler;
    File const copy(PresetsUIManager::CreateFreeUserPresetFilePath(file.GetTitle()));
    // An unchanged name means a plain copy of the file will do. Otherwise the preset is written
    // anew, so that its name matches the new title, such as \"Web 2\" where \"Web\" was taken.
    if (copy.Name() == file.Name()) {
        std::error_code error;
        // With an error code, a failed copy gives false instead of an exception, and the caller
        // reports it and goes on to the next file.
        return std::filesystem::copy_file(UTF16to8(file.FullPath()), UTF16to8(copy.FullPath()), error);
    }
    EncoderHost::IPresetRef const renamed = preset->Copy(true);
    renamed->SetName(PresetsUIManager::GetNameInFile(preset->GetName(), copy));
    return ZKL::ResultSucceeded(WritePresetWithoutWait(renamed, copy.FullPath()));
}
}  // namespace

// What is in the account already counts, also when it differs.
void PresetsUIManager::TakeAlong(Dir const& formerPresets, File const& formerTree) {
    std::unordered_set<Guid> known;
    for (ProxyPreset const& preset : EncoderHost::GetAllUserPresets()) known.insert(preset.GetUniqueID());
    for (File const& file : formerPresets.Files()) {
        EncoderHost::IPresetRef const preset = EncoderHost::FileBasedPresetHandler::ReadPresetFromFile(file.FullPath());
        // The insert fails for an ID that is in the account or came from an earlier file, so each
        // preset is copied once at most. Files that yield no preset are passed over without a
        // report.
        if (preset && known.insert(preset->GetUniqueID()).second && !CopyPreset(file, preset))
            qelcore::debug::ReportError("This preset could not be taken along: " + UTF16to8(file.FullPath()));
    }
    // A tree that the account already has is kept.
    if (!PresetTreeFile::GetFile().Exists()) formerTree.CopyTo(PresetTreeFile::GetFile());
}

// Rows know their files by paths. Some are not those of the present user: rows that were taken along name files that
// stay with the computer, and a profile that was copied from another computer names folders of that one.
void PresetsUIManager::FindFilesOfRows() {
    using foundation::CPreferences;
    UTF16String const present = RWTBatch::GetUserPresetsPath();
    UTF16String const own = Dir(CPreferences::GetSystemPrefsDir(), CPreferences::GetPresetsSubFolderName()).FullPath();
    PresetRows rows;
    mUserPresetsFolder->ForEachRow([&](PresetsUIItem& row) {
        File const file(row.GetProxyPreset().GetPresetFilePath());
        UTF16String const folder = file.Parent().FullPath();
        // Rows without a path and rows in the present folder are left alone. A file in some third
        // folder is left alone too as long as it exists; one in the computer's own folder is
        // looked up even if it exists.
        if (!file.FullPath().empty() && folder != present && (folder == own || !file.Exists())) rows.push_back(&row);
    });
    if (rows.empty()) return;
    std::unordered_map<Guid, UTF16String> files;
    for (ProxyPreset const& preset : EncoderHost::GetAllUserPresets())
        files.emplace(preset.GetUniqueID(), preset.GetPresetFilePath());
    // The condition also does the repair: a row whose ID is found gets the new path and drops out
    // of the list. What remains has no file for this user and is removed without undo.
    std::erase_if(rows, [&](PresetRow const& row) {
        auto const found = files.find(row->GetProxyPreset().GetUniqueID());
        if (found != files.end()) row->ChangeProxyFilePath(found->second);
        return found != files.end();
    });
    DoRemovePresetsUIItems(rows, false);
}

void PresetsUIManager::UpdateUserPresetPaths(UTF16String const& oldFolder, UTF16String const& newFolder) {
    // StartPresetsUpdate calls this again with the stored pair once the tree has been read.
    mMovedPresets = {oldFolder, newFolder};  // for rows that are still to be read
    mUserPresetsFolder->ForEachRow([&](PresetsUIItem& row) {
        UTF16String path = row.GetProxyPreset().GetPresetFilePath();
        std::size_t const place = path.find(oldFolder);
        // An empty old folder would be found at place 0 of any path and put the new folder in
        // front of it.
        if (oldFolder.empty() || place == path.npos) return;
        path.replace(place, oldFolder.size(), newFolder);
        // With \"D:/A\" moved to \"E:/B\", \"D:/A/Web\" becomes \"E:/B/Web\", but only if that
        // file is there. Otherwise the row keeps its old path.
        if (File(path).Exists()) row.ChangeProxyFilePath(path);
    });
}

}  // namespace RWT::Frontend
