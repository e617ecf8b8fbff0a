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

// The tree over restarts: groups, places, open states, and what the columns say.
namespace RWT::Frontend {
using EncoderHost::ProxyPreset;

namespace {
ImmutableString const kTreeXMLKey_Setup{"Setup"}, kTreeXMLKey_Language{"Language"}, kTreeXMLKey_Folder{"Folder"},
    kTreeXMLKey_SystemPresets{"SystemPresets"}, kTreeXMLKey_UserPresets{"UserPresets"};
constexpr unsigned kSetupVersion = 1, kSystemPresetsVersion = 19, kUserPresetsVersion = 4;

constexpr char const* kFolderIcon_Group = "Folder_Sm";
constexpr char const* kFolderIcon_Other = "Desktop_Sm";

// Each user arranges his own presets. The file names places on this computer, so it is hidden from his account.
File GetTreeFile() {
    using foundation::CPreferences;
    UTF16String const user = CPreferences::GetCurrentUser();
    if (user.empty()) return File(PresetsUIManager::GetPresetTreeXMLDir().FullPath() + u"/PresetTree.xml");
    return File(CPreferences::GetPrefsFile(user).Parent().FullPath() + u"/.PresetTree.xml");
}

void WriteTopRow(BE::DataWriter section, unsigned version, PresetRow const& row) {
    section.SetVersion(version);
    if (!row) return;
    BE::DataWriter element = section.AppendElement(PresetsUIItem::GetClassName());
    row->SerializeOut(element);
}
}  // namespace

Dir PresetsUIManager::GetPresetTreeXMLDir() { return Dir(RWTBatch::GetSystemUserPresetsPath()); }

void PresetsUIManager::SaveTreeStructure() {
    if (mTreeFile != TreeFile::kRead || mTreeFileIsStuck) return;  // there is more in the file than here
    BE::XMLFile file;
    BE::DataWriter setup = file.GetWriter().OpenObject(kTreeXMLKey_Setup);
    setup.SetVersion(kSetupVersion);
    setup.WriteValue(kTreeXMLKey_Language, unsigned(GetLanguageIDFromPref()));
    if (std::int64_t const node = FindPresetsFolderNode()) mFolderNode = node;
    setup.WriteValue(kTreeXMLKey_Folder, mFolderNode);
    WriteTopRow(file.GetWriter().OpenObject(kTreeXMLKey_SystemPresets), kSystemPresetsVersion, mSystemPresetsFolder);
    WriteTopRow(file.GetWriter().OpenObject(kTreeXMLKey_UserPresets), kUserPresetsVersion, mUserPresetsFolder);
    if (!ZKL::ResultSucceeded(file.Save(GetTreeFile())))
        qelcore::debug::ReportError("The preset tree could not be saved.");
}

void PresetsUIManager::SaveTreeStructureSoon() {
    constexpr int kMilliseconds = 2000;
    if (std::exchange(mSaveIsQueued, true)) return;
    qelui::ui::UI_NodeManager::Get()->GetExecutor()->Post(
        [manager = mReachable.GetLink()] {
            manager.TellNow([](PresetsUIManager& alive) {
                alive.mSaveIsQueued = false;
                alive.SaveTreeStructure();
            });
        },
        kMilliseconds);
}

// ---- reading. The window is there before thousands of rows are.

void PresetsUIManager::SetupTreeStructure() {
    mUserPresetsFolder = CreateAndAddFolderItem(nullptr, GetFolderName(u"User Presets & Groups"), {}, false, true);
    mSystemPresetsFolder = CreateAndAddFolderItem(nullptr, GetFolderName(u"System Presets"), {}, false, true);
    mMainFolderList = {mUserPresetsFolder, mSystemPresetsFolder};
    for (PresetRow const& row : mMainFolderList) row->Open();
}

void PresetsUIManager::ReadTreeStructure() {
    if (std::exchange(mTreeFile, TreeFile::kBeingRead) == TreeFile::kBeingRead) return;
    mUpdateExecutor.AsyncCall([manager = mReachable.GetLink()] {
        auto const file = std::make_shared<BE::XMLFile>();
        bool const isStuck = !ZKL::ResultSucceeded(file->Load(GetTreeFile())) && GetTreeFile().Exists() &&
                             !qelcore::filesupport::PutAside(GetTreeFile());
        manager.Tell([file, isStuck](PresetsUIManager& alive) {
            alive.mTreeFileIsStuck = isStuck;
            BE::DataReader const root = file->GetReader(), setup = root.OpenObject(kTreeXMLKey_Setup);
            unsigned language = 0;
            setup.ReadValue(kTreeXMLKey_Language, language);
            setup.ReadValue(kTreeXMLKey_Folder, alive.mFolderNode);
            alive.mLanguageChanged = setup && language != GetLanguageIDFromPref();
            if (!alive.mSkipSavedSystemTree)
                alive.ReadTopRow(alive.mSystemPresetsFolder, root.OpenObject(kTreeXMLKey_SystemPresets),
                                 kSystemPresetsVersion);
            alive.ReadTopRow(alive.mUserPresetsFolder, root.OpenObject(kTreeXMLKey_UserPresets), kUserPresetsVersion);
            alive.ReadSavedRows(file);
        });
    });
}

void PresetsUIManager::ReadTopRow(PresetRow row, BE::DataReader const& section, unsigned oldestVersion) {
    if (section.GetVersion() < oldestVersion) return;
    BE::DataReader const record = section.GetElement(0);
    row->ReadOpenState(record);
    mSavedRows.push_back({row, PresetsUIItem::GetSubList(record)});
}

// Some in each call, so that the user's clicks come in between.
void PresetsUIManager::ReadSavedRows(std::shared_ptr<BE::XMLFile> file) {
    constexpr int kPortion = 20;
    {
        std::optional<PresetsUI::ScDeferLayoutForOpenAndCloseRow> change;
        if (mPresetsUITree) change.emplace(*mPresetsUITree);
        for (int count = 0; count < kPortion && !mSavedRows.empty(); ++count) {
            auto& [parent, list, next] = mSavedRows.back();
            BE::DataReader const record = list.GetElement(next++);
            if (!record) {
                mSavedRows.pop_back();
                continue;
            }
            PresetRow const row = new PresetsUIItem(mPresetsUITree, {}, {}, true, PresetsUIItem::kItem_Preset);
            if (!row->SerializeIn(record.GetVersion(), record) || InsertPresetsUIItem(row, parent) < 0) continue;
            row->GenerateFolderDisplayPath();
            row->DoUpdateFillColor();
            if (row->GetIsFolder()) mSavedRows.push_back({row, PresetsUIItem::GetSubList(record)});
        }
    }
    if (!mSavedRows.empty())
        return mReachable.GetLink().Tell([file](PresetsUIManager& alive) { alive.ReadSavedRows(file); });
    mTreeFile = TreeFile::kRead;
    FindOtherFolder();
    if (!mMovedPresets.first.empty()) UpdateUserPresetPaths(mMovedPresets.first, mMovedPresets.second);
    StartPresetsUpdate();
}

void PresetsUIManager::FindOtherFolder() {
    for (auto const& child : mSystemPresetsFolder->GetCompleteChildRowList())
        if (auto& row = static_cast<PresetsUIItem&>(*child); !mOtherFolder && row.GetNameIcon() == kFolderIcon_Group)
            mOtherFolder = &row;
    if (!mOtherFolder) mOtherFolder = GetParentRowForPresetProxy(ProxyPreset(u"System Presets/Other"));
    if (!mOtherFolder)
        mOtherFolder =
            CreateAndAddFolderItem(mSystemPresetsFolder, GetFolderName(u"Other"), kFolderIcon_Other, true, true);
}

void PresetsUIManager::ChangeUser(std::function<void()> const& change) {
    StopPresetsUpdate();
    SaveTreeStructure();
    UTF16String const folder = RWTBatch::GetUserPresetsPath();
    PresetRows rows;
    for (auto const& row : mUserPresetsFolder->GetCompleteChildRowList())
        rows.push_back(&static_cast<PresetsUIItem&>(*row));
    mSystemPresetsFolder->ForEachRow([&](PresetsUIItem& row) {
        if (File(row.GetProxyPreset().GetPresetFilePath()).Parent().FullPath() == folder) rows.push_back(&row);
    });
    DoRemovePresetsUIItems(rows, false);
    mSavedRows.clear();
    mTreeFile = TreeFile::kNotRead;
    mSkipSavedSystemTree = true;  // its rows are all here
    mMovedPresets = {};
    change();
    ReadPresetsAnew();
}

void PresetsUIManager::UpdateUserPresetPaths(UTF16String const& oldFolder, UTF16String const& newFolder) {
    mMovedPresets = {oldFolder, newFolder};  // for rows that are still to be read
    mUserPresetsFolder->ForEachRow([&](PresetsUIItem& row) {
        UTF16String path = row.GetProxyPreset().GetPresetFilePath();
        std::size_t const place = path.find(oldFolder);
        if (oldFolder.empty() || place == path.npos) return;
        path.replace(place, oldFolder.size(), newFolder);
        if (File(path).Exists()) row.ChangeProxyFilePath(path);
    });
}

}  // namespace RWT::Frontend
