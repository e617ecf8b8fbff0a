#include "platform/encoding/EncoderHost/PresetManager.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <tuple>
#include <utility>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/ZKL/Station.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/StoredPreset.h"
#include "platform/encoding/foundation/AppUtils.h"

namespace EncoderHost {
namespace {
using Presets = std::vector<Ref<StoredPreset>>;

Presets ReadFolder(Dir const& folder) {
    Presets presets;
    for (File const& file : folder.Files()) {
        if (!ZKL::PathUtils::FileHasExtension(file.FullPath(), FileBasedPresetHandler::kPresetFileExtension)) continue;
        if (auto preset = FileBasedPresetHandler::ReadPresetFromFile(file.FullPath()).Query<StoredPreset>())
            presets.push_back(preset);
    }
    return presets;
}

std::vector<ProxyPreset> ToSortedProxies(Presets const& presets) {
    struct Entry {
        UTF16String name;
        bool first;
        Ref<StoredPreset> preset;
    };
    std::vector<Entry> entries;
    for (auto const& preset : presets) entries.push_back({preset->GetName(true), preset->IsDefault(), preset});
    std::ranges::stable_sort(entries, [](Entry const& a, Entry const& b) {
        if (a.first != b.first) return a.first;
        return qelcore::utility::CaseInsensitive::NaturalStringLessThan(a.name, b.name);
    });
    std::vector<ProxyPreset> proxies;
    for (Entry const& entry : entries)
        proxies.push_back(CreateProxyPresetFromPreset(entry.preset, File(entry.preset->GetFilePath())));
    return proxies;
}

bool IsUserPresetFile(File const& file) {
    return !file.FullPath().empty() && file.Parent() == RWT::foundation::AppUtils::GetUserPresetDir();
}

// Deletes the file unless somebody put another preset there meanwhile.
bool DeleteWhileItHolds(File const& file, Guid const& id) {
    if (!file.Exists()) return true;
    IPresetRef const there = FileBasedPresetHandler::ReadPresetFromFile(file.FullPath());
    return there && there->GetUniqueID() == id && file.Delete();
}

// While a preset is in two files, nobody gives one of them another id.
std::mutex& GetFilesMutex() {
    static auto* const mutex = new std::mutex;
    return *mutex;
}

void GiveEachAnID(Presets& presets) {
    std::map<Guid, Ref<StoredPreset>> owners;
    for (auto const& preset : ReadFolder(SystemPresetDir())) owners.emplace(preset->GetUniqueID(), nullptr);
    std::size_t const systemCount = owners.size();
    for (auto const& preset : presets) {
        auto const [place, isFirst] = owners.try_emplace(preset->GetUniqueID(), preset);
        if (isFirst) continue;
        auto const age = [](auto const& of) { return qelcore::filesupport::FileStamp::Of(of->GetFilePath()).time; };
        bool const isOlder = place->second && age(preset) < age(place->second);
        Ref<StoredPreset> const other = isOlder ? place->second : preset;
        if (isOlder) place->second = preset;
        // When the disk takes nothing it is tried again the next time.
        (void)FileBasedPresetHandler::WritePresetToFile(other->Copy(false), other->GetFilePath());
    }
    // Anew: what was written, and what could not be.
    if (owners.size() < systemCount + presets.size())
        presets = ReadFolder(RWT::foundation::AppUtils::GetUserPresetDir());
}

class PresetManager : public virtual IPresetManager {
public:
    explicit PresetManager(Format const& format) : mFormat(format) {}

    std::vector<ProxyPreset> GetSystemPresets() override { return ToSortedProxies(OfFormat(SystemPresetDir())); }

    std::vector<ProxyPreset> GetUserPresets(bool withIngest) override {
        Presets presets = OfFormat(RWT::foundation::AppUtils::GetUserPresetDir());
        if (!withIngest) std::erase_if(presets, [](auto const& preset) { return preset->IsIngestPreset(); });
        return ToSortedProxies(presets);
    }

    Result ReplaceUserPreset(IPresetRef oldPreset, IPresetRef newPreset, UTF16String const& path) override {
        File const oldFile(oldPreset->GetFilePath());
        File const newFile(path.empty() ? oldFile.FullPath() : path);
        auto const stored = newPreset.Query<StoredPreset>();
        if (!stored || !IsUserPresetFile(oldFile) || !IsUserPresetFile(newFile)) return ZKL::kResult_Failed;

        // The caller's object changes only when its file is there.
        auto const written = stored->Copy(true).Query<StoredPreset>();
        written->SetUniqueID(oldPreset->GetUniqueID());
        {
            std::scoped_lock const lock(GetFilesMutex());
            Result const result = FileBasedPresetHandler::WritePresetToFile(written, newFile.FullPath());
            if (!ZKL::ResultSucceeded(result)) return result;
            if (newFile != oldFile) DeleteWhileItHolds(oldFile, oldPreset->GetUniqueID());
        }
        stored->SetUniqueID(oldPreset->GetUniqueID());
        stored->SetFilePath(newFile.FullPath());
        ZKL::StationUtils::BroadcastMessage(GetPresetManagerStationID(),
                                            PresetListChangedMessage_ReplaceUserPreset{oldPreset, newPreset});
        // With another format it has left the list in which it stood.
        if (written->GetFormat() != oldPreset.Query<StoredPreset>()->GetFormat()) TellThatPresetListChanged(*oldPreset);
        return ZKL::kResult_OK;
    }

    Result DeletePreset(IPresetRef preset) override {
        File const file(preset->GetFilePath());
        {
            std::scoped_lock const lock(GetFilesMutex());
            if (!IsUserPresetFile(file) || !DeleteWhileItHolds(file, preset->GetUniqueID())) return ZKL::kResult_Failed;
        }
        TellThatPresetListChanged(*preset);
        return ZKL::kResult_OK;
    }

private:
    Presets OfFormat(Dir const& folder) const {
        Presets presets = ReadFolder(folder);
        std::erase_if(presets, [this](auto const& preset) { return preset->GetFormat() != &mFormat; });
        return presets;
    }

    Format const& mFormat;
};

// Finds the parts between "%" one after the other.
bool Holds(UTF16String const& text, UTF16String const& wanted) {
    UTF16String const searched = qelcore::utility::LowerCase(text);
    std::size_t from = 0;
    for (std::size_t start = 0; start <= wanted.size();) {
        std::size_t const end = std::min(wanted.find(u'%', start), wanted.size());
        std::size_t const found = searched.find(wanted.substr(start, end - start), from);
        if (found == searched.npos) return false;
        from = found + (end - start);
        start = end + 1;
    }
    return true;
}
}  // namespace

Ref<IPresetManager> InstantiatePresetManager(Ref<ML::IExporterModule> format) {
    Format const* found = FindFormat(format);
    return found ? Ref<IPresetManager>(new PresetManager(*found)) : Ref<IPresetManager>();
}

std::vector<ProxyPreset> GetAllUserPresets() {
    std::scoped_lock const lock(GetFilesMutex());
    Presets presets = ReadFolder(RWT::foundation::AppUtils::GetUserPresetDir());
    GiveEachAnID(presets);
    return ToSortedProxies(presets);
}

std::vector<ProxyPreset> GetIngestPresets() {
    Presets presets = ReadFolder(RWT::foundation::AppUtils::GetUserPresetDir());
    std::erase_if(presets, [](auto const& preset) { return !preset->IsIngestPreset(); });
    return ToSortedProxies(presets);
}

bool HaveSameSettings(IPreset const& a, IPreset const& b) {
    return *a.GetParams() == *b.GetParams() && a.GetIngestSettings() == b.GetIngestSettings() &&
           a.GetDeliveryFolder() == b.GetDeliveryFolder();
}

bool IsSamePreset(IPreset const& a, IPreset const& b) {
    return a.GetUniqueID() == b.GetUniqueID() && HaveSameSettings(a, b);
}

void SearchPresets(UTF16String const& text, std::function<bool(ProxyPreset const&)> const& found) {
    UTF16String const wanted = qelcore::utility::LowerCase(text);
    for (Dir const& folder : {SystemPresetDir(), RWT::foundation::AppUtils::GetUserPresetDir()}) {
        for (auto const& preset : ReadFolder(folder)) {
            auto const format = FindExporter(*preset);
            bool const fits = std::ranges::any_of(
                std::initializer_list<UTF16String>{preset->GetName(true), preset->GetComment(),
                                                   format->GetDisplayName(), preset->GetFolderDisplayPath()},
                [&](UTF16String const& field) { return Holds(field, wanted); });
            if (fits && !found(CreateProxyPresetFromPreset(preset, File(preset->GetFilePath())))) return;
        }
    }
}

ImmutableString GetPresetManagerStationID() {
    static ImmutableString const station{"EncoderHost.Station.PresetManager"};
    return station;
}

namespace {
int sManyChanges = 0;
std::set<std::tuple<std::int32_t, std::int32_t, bool>> sChangedLists;

void TellOfList(std::tuple<std::int32_t, std::int32_t, bool> const& list) {
    auto const [classID, fileType, ingest] = list;
    ZKL::StationUtils::BroadcastMessage(GetPresetManagerStationID(),
                                        PresetListChangedMessage{classID, fileType, ingest});
}
}  // namespace

void TellThatPresetListChanged(IPreset const& preset) {
    std::tuple const list{preset.GetExporterClassID(), preset.GetExporterFileType(), preset.IsIngestPreset()};
    sManyChanges > 0 ? void(sChangedLists.insert(list)) : TellOfList(list);
}

void TellThatAllPresetListsChanged() {
    for (auto const& format : GetExporters()) TellOfList({format->GetClassID(), format->GetFileType(), false});
}

ManyPresetsChange::ManyPresetsChange() { ++sManyChanges; }
ManyPresetsChange::~ManyPresetsChange() {
    if (--sManyChanges > 0) return;
    for (auto const& list : std::exchange(sChangedLists, {})) TellOfList(list);
}
}  // namespace EncoderHost
