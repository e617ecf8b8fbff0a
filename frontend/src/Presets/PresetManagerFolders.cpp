#include <algorithm>
#include <utility>

#include "frontend/src/Presets/PresetManager.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/RWTBatch/Presets.h"

// Presets say in which group they belong, as a path such as "System Presets/Broadcast/HD TV".
namespace RWT::Frontend {
using EncoderHost::ProxyPreset;
using qelcore::utility::Tokenizer;

namespace {
constexpr char const* ZTreeHeader_RowNameImageSequence =
    "$$$/RWT/Frontend/TreeHeader_RowNameImageSequence=Image Sequence";
constexpr char const* ZTreeHeader_RowNameAudioOnly = "$$$/RWT/Frontend/TreeHeader_RowNameAudioOnly=Audio Only";
constexpr char const* ZTreeHeader_RowNameWebVideo = "$$$/RWT/Frontend/TreeHeader_RowNameWebVideo=Web Video";
constexpr char const* ZTreeHeader_RowNameBroadcast = "$$$/RWT/Frontend/TreeHeader_RowNameBroadcast=Broadcast";
constexpr char const* ZTreeHeader_RowNameCamera = "$$$/RWT/Frontend/TreeHeader_RowNameCamera=Camera";
constexpr char const* ZTreeHeader_RowNameDevices = "$$$/RWT/Frontend/TreeHeader_RowNameDevices=Devices";
constexpr char const* ZTreeHeader_RowNameDiscFormats = "$$$/RWT/Frontend/TreeHeader_RowNameDiscFormats=DVD & Blu-ray";
constexpr char const* ZTreeHeader_RowNameCinema = "$$$/RWT/Frontend/TreeHeader_RowNameCinema=Cinema";

// The groups that are made directly under the system's.
struct Category {
    char const* name;
    char const* icon;
};
constexpr Category kCategories[] = {
    {ZTreeHeader_RowNameImageSequence, "Video_Sm"},     {ZTreeHeader_RowNameAudioOnly, "Audio_Sm"},
    {ZTreeHeader_RowNameWebVideo, "WebVideoPreset_Sm"}, {ZTreeHeader_RowNameBroadcast, "Broadcast_Sm"},
    {ZTreeHeader_RowNameCamera, "Camcorder_Sm"},        {ZTreeHeader_RowNameDevices, "MobileDevices_Sm"},
    {ZTreeHeader_RowNameDiscFormats, "DVD_Sm"},         {ZTreeHeader_RowNameCinema, "Cinema_Sm"},
};

// Names that are shown in the user's language.
constexpr char const* kRowNames[] = {
    "$$$/RWT/Frontend/TreeHeader_RowNameDesktop=Desktop",
    ZTreeHeader_RowNameImageSequence,
    "$$$/RWT/Frontend/TreeHeader_RowNameDPXSequence=DPX",
    "$$$/RWT/Frontend/TreeHeader_RowNameBMPSequence=Bitmap",
    "$$$/RWT/Frontend/TreeHeader_RowNameGIFSequence=GIF",
    "$$$/RWT/Frontend/TreeHeader_RowNameJPEGSequence=JPEG",
    "$$$/RWT/Frontend/TreeHeader_RowNamePNGSequence=PNG",
    "$$$/RWT/Frontend/TreeHeader_RowNameTargaSequence=Targa",
    "$$$/RWT/Frontend/TreeHeader_RowNameTIFFSequence=TIFF",
    "$$$/RWT/Frontend/TreeHeader_RowNameImageStill=Image Still",
    ZTreeHeader_RowNameAudioOnly,
    ZTreeHeader_RowNameWebVideo,
    "$$$/RWT/Frontend/TreeHeader_RowNameDGFastChannel=DG Fast Channel",
    "$$$/RWT/Frontend/TreeHeader_RowNameVimeo=Vimeo",
    "$$$/RWT/Frontend/TreeHeader_RowNameYouTube=YouTube",
    ZTreeHeader_RowNameBroadcast,
    "$$$/RWT/Frontend/TreeHeader_RowNameHDTV=HD TV",
    "$$$/RWT/Frontend/TreeHeader_RowNameSDTV=SD TV",
    "$$$/RWT/Frontend/TreeHeader_RowNameMXF=MXF OP1a",
    "$$$/RWT/Frontend/TreeHeader_RowNameH264=H.264",
    "$$$/RWT/Frontend/TreeHeader_RowNameMPEG2=MPEG2",
    "$$$/RWT/Frontend/TreeHeader_RowNameJPEG2000MXFOP1a=JPEG 2000 MXF OP1a",
    ZTreeHeader_RowNameCamera,
    "$$$/RWT/Frontend/TreeHeader_RowNameDV=DV",
    "$$$/RWT/Frontend/TreeHeader_RowNameHDV=HDV",
    "$$$/RWT/Frontend/TreeHeader_RowNameDVCPRO=DVCPRO",
    "$$$/RWT/Frontend/TreeHeader_RowNameAVCIntra=AVC-Intra",
    "$$$/RWT/Frontend/TreeHeader_RowNameXDCAM=XDCAM",
    ZTreeHeader_RowNameDevices,
    "$$$/RWT/Frontend/TreeHeader_RowNameMobile=Mobile",
    "$$$/RWT/Frontend/TreeHeader_RowNameTablets=Tablets",
    "$$$/RWT/Frontend/TreeHeader_RowNameApple=Apple",
    "$$$/RWT/Frontend/TreeHeader_RowNameAndroid=Android",
    "$$$/RWT/Frontend/TreeHeader_RowNameTiVo=TiVo",
    "$$$/RWT/Frontend/TreeHeader_RowNameZune=Microsoft Zune",
    ZTreeHeader_RowNameDiscFormats,
    "$$$/RWT/Frontend/TreeHeader_RowNameDVD=DVD",
    "$$$/RWT/Frontend/TreeHeader_RowNameBluRay=Blu-ray",
    "$$$/RWT/Frontend/TreeHeader_RowNameOther=Other",
    "$$$/RWT/Frontend/TreeHeader_RowNameUserPresets=User Presets & Groups",
    "$$$/RWT/Frontend/TreeHeader_RowNameSystemPresets=System Presets",
    "$$$/RWT/Frontend/TreeHeader_RowNameNewGroup=New Group",
    ZTreeHeader_RowNameCinema,
};

UTF16String const kTreeSystemFolderPath = u"System Presets";

// Any preset file can ask for any number of groups.
std::vector<UTF16String> SplitPath(UTF16String const& path) {
    constexpr std::size_t kMostLevels = 30;
    Tokenizer tokens(path, EncoderHost::kFolderDisplayPathSeparator);
    std::vector<UTF16String> names;
    for (UTF16String name; names.size() < kMostLevels && !(name = tokens.NextToken()).empty();) names.push_back(name);
    return names;
}
}  // namespace

void PresetsUIManager::InitializeLocalizedSystemFolderNames() {
    for (char const* const key : kRowNames) AddLocalizedSystemFolderName(key);
}

void PresetsUIManager::AddLocalizedSystemFolderName(char const* key) {
    UTF16String const text = qelcore::utility::UTF8to16(key);
    mLocalizedSystemFolderNames[text.substr(text.rfind(u'=') + 1)] = key;
}

char const* PresetsUIManager::GetSystemFolderNameZString(UTF16String const& englishName) const {
    auto const found = mLocalizedSystemFolderNames.find(englishName);
    return found == mLocalizedSystemFolderNames.end() ? nullptr : found->second;
}

UTF16String PresetsUIManager::GetFolderName(UTF16String const& englishName) const {
    char const* const key = GetSystemFolderNameZString(englishName);
    return key ? qelcore::utility::UTF8to16(key) : englishName;
}

UTF16String PresetsUIManager::GenerateSystemFolderDisplayPath(PresetRow parent, UTF16String const& name, bool isKey) {
    constexpr char16_t kSlashInName = u'\u2215';  // looks like the separator
    UTF16String leaf = isKey ? name.substr(name.rfind(u'=') + 1) : name;
    std::ranges::replace(leaf, *EncoderHost::kFolderDisplayPathSeparator, kSlashInName);
    UTF16String const above = parent ? parent->GetProxyPreset().GetFolderDisplayPath() : UTF16String();
    return leaf.empty() || above.empty() ? leaf : above + EncoderHost::kFolderDisplayPathSeparator + leaf;
}

PresetRow PresetsUIManager::CreateAndAddFolderItem(PresetRow parent, UTF16String const& name, UTF8String const& icon,
                                                   bool insert, bool isSystem) {
    PresetRow const row =
        new PresetsUIItem(nullptr, ProxyPreset(GenerateSystemFolderDisplayPath(parent, name, isSystem)), name, isSystem,
                          PresetsUIItem::kItem_Group);
    row->SetNameIcon(icon);
    if (!insert) return row;
    InsertPresetsUIItem(row, parent);
    row->DoUpdateFillColor();
    return row;
}

// Groups that were removed are still in the list, but no preset goes there.
PresetRow PresetsUIManager::GetParentRowForPresetProxy(ProxyPreset const& preset) const {
    for (PresetRow const& row : mFolderRowList)
        if (mFoldersInTree.contains(row.get()) && row->GetDoesPresetMatchFolderAttributes(preset)) return row;
    return nullptr;
}

PresetRow PresetsUIManager::GenerateMissingSystemFolderFromDisplayPath(UTF16String const& path) {
    auto const names = SplitPath(path);
    if (names.size() < 2) return nullptr;
    PresetRow folder =
        GetParentRowForPresetProxy(ProxyPreset(names[0] + EncoderHost::kFolderDisplayPathSeparator + names[1]));
    if (!folder && names[0] == kTreeSystemFolderPath) {
        char const* const key = GetSystemFolderNameZString(names[1]);
        auto const category = std::ranges::find(kCategories, key, &Category::name);
        if (category != std::end(kCategories))
            folder = CreateAndAddFolderItem(mSystemPresetsFolder, qelcore::utility::UTF8to16(key), category->icon, true,
                                            true);
    }
    for (std::size_t level = 2; folder && level < names.size(); ++level)
        folder = FindOrMakeFolder(folder, GetFolderName(names[level]), true);
    return folder;
}

PresetRow PresetsUIManager::GenerateMissingUserFolderFromDisplayPath(UTF16String const& path) {
    auto const names = SplitPath(path);
    if (names.size() < 2 || names[0] != mUserPresetsFolder->GetProxyPreset().GetFolderDisplayPath()) return nullptr;
    PresetRow folder = mUserPresetsFolder;
    for (std::size_t level = 1; level < names.size(); ++level) folder = FindOrMakeFolder(folder, names[level], false);
    return folder;
}

PresetRow PresetsUIManager::FindOrMakeFolder(PresetRow parent, UTF16String const& name, bool isSystem) {
    PresetRow const found =
        GetParentRowForPresetProxy(ProxyPreset(GenerateSystemFolderDisplayPath(parent, name, isSystem)));
    return found ? found : CreateAndAddFolderItem(parent, name, isSystem ? "" : kFolderIcon_Group, true, isSystem);
}

bool PresetsUIManager::CheckIsExtraZorvaneSystemPresetInUserFolder(ProxyPreset const& preset, bool testFile) {
    auto const names = SplitPath(preset.GetFolderDisplayPath());
    if (names.size() < 2 || names[0] != kTreeSystemFolderPath) return false;
    return !testFile || File(preset.GetPresetFilePath()).Parent() == Dir(RWTBatch::GetUserPresetsPath());
}

}  // namespace RWT::Frontend
