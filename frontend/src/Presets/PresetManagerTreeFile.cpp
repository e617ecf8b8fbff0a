#include <utility>

#include "frontend/src/Preferences/InterfaceLanguages.h"
#include "frontend/src/Presets/PresetManager.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"

// The tree over restarts: groups, places, open states, and what the columns say.
namespace RWT::Frontend {
using EncoderHost::ProxyPreset;

namespace {
ImmutableString const kTreeXMLKey_Setup{"Setup"}, kTreeXMLKey_Language{"Language"},
    kTreeXMLKey_SystemPresets{"SystemPresets"}, kTreeXMLKey_UserPresets{"UserPresets"};
constexpr unsigned kSetupVersion = 1, kSystemPresetsVersion = 19, kUserPresetsVersion = 4;

constexpr char const* kFolderIcon_Group = "Folder_Sm";
constexpr char const* kFolderIcon_Other = "Desktop_Sm";

File GetTreeFile() { return File(PresetsUIManager::GetPresetTreeXMLDir().FullPath() + u"/PresetTree.xml"); }

void WriteTopRow(BE::DataWriter section, unsigned version, PresetRow const& row) {
    section.SetVersion(version);
    if (!row) return;
    BE::DataWriter element = section.AppendElement(PresetsUIItem::GetClassName());
    row->SerializeOut(element);
}
}  // namespace

Dir PresetsUIManager::GetPresetTreeXMLDir() { return Dir(RWTBatch::GetSystemUserPresetsPath()); }

void PresetsUIManager::SaveTreeStructure() {
    BE::XMLFile file;
    BE::DataWriter setup = file.GetWriter().OpenObject(kTreeXMLKey_Setup);
    setup.SetVersion(kSetupVersion);
    setup.WriteValue(kTreeXMLKey_Language, unsigned(GetLanguageIDFromPref()));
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

// ---- reading

PresetRow PresetsUIManager::ReadTopRow(BE::DataReader const& section, unsigned oldestVersion) {
    if (!section || section.GetVersion() < oldestVersion) return nullptr;
    BE::DataReader const record = section.GetElement(0);
    if (!record) return nullptr;
    PresetRow const row = new PresetsUIItem(nullptr, {}, {}, true, PresetsUIItem::kItem_Group);
    if (!row->SerializeIn(record.GetVersion(), record) || !row->GetIsFolder()) return nullptr;
    row->GenerateFolderDisplayPath();
    return row;
}

void PresetsUIManager::SetupTreeStructure(bool skipSavedSystemTree) {
    BE::XMLFile file;
    if (ZKL::ResultSucceeded(file.Load(GetTreeFile()))) {
        BE::DataReader const root = file.GetReader();
        unsigned language = 0;
        BE::DataReader const setup = root.OpenObject(kTreeXMLKey_Setup);
        setup.ReadValue(kTreeXMLKey_Language, language);
        mLanguageChanged = setup && language != GetLanguageIDFromPref();
        if (!skipSavedSystemTree)
            mSystemPresetsFolder = ReadTopRow(root.OpenObject(kTreeXMLKey_SystemPresets), kSystemPresetsVersion);
        mUserPresetsFolder = ReadTopRow(root.OpenObject(kTreeXMLKey_UserPresets), kUserPresetsVersion);
    } else if (GetTreeFile().Exists()) {
        qelcore::filesupport::PutAside(GetTreeFile());
    }

    if (!mUserPresetsFolder) {
        mUserPresetsFolder = CreateAndAddFolderItem(nullptr, GetFolderName(u"User Presets & Groups"), {}, false, true);
        mUserPresetsFolder->Open();
    }
    if (!mSystemPresetsFolder) {
        mSystemPresetsFolder = CreateAndAddFolderItem(nullptr, GetFolderName(u"System Presets"), {}, false, true);
        mSystemPresetsFolder->Open();
        mOtherFolder =
            CreateAndAddFolderItem(mSystemPresetsFolder, GetFolderName(u"Other"), kFolderIcon_Other, true, true);
    }
    mMainFolderList = {mUserPresetsFolder, mSystemPresetsFolder};
    if (mOtherFolder) return;
    for (auto const& child : mSystemPresetsFolder->GetCompleteChildRowList())
        if (auto& row = static_cast<PresetsUIItem&>(*child); !mOtherFolder && row.GetNameIcon() == kFolderIcon_Group)
            mOtherFolder = &row;
    if (!mOtherFolder) mOtherFolder = GetParentRowForPresetProxy(ProxyPreset(u"System Presets/Other"));
}

void PresetsUIManager::UpdateUserPresetPaths(UTF16String const& oldFolder, UTF16String const& newFolder) {
    mUserPresetsFolder->ForEachRow([&](PresetsUIItem& row) {
        UTF16String path = row.GetProxyPreset().GetPresetFilePath();
        std::size_t const place = path.find(oldFolder);
        if (oldFolder.empty() || place == path.npos) return;
        path.replace(place, oldFolder.size(), newFolder);
        if (File(path).Exists()) row.ChangeProxyFilePath(path);
    });
}

}  // namespace RWT::Frontend
