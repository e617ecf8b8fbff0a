/*
 * Finds presets by id, checks whether sources can take them, and remembers and supplies the
 * default ones. GetPreset is the base of the checks and yields a preset only along with its
 * format. RememberLastUsed writes the queue's preferences that GetDefaultPreset reads later;
 * GetPresetInPlaceOf falls back on GetDefaultPreset when a preset is gone. Where an exporter is
 * passed by reference it is set to match the preset returned.
 */
#include <algorithm>
#include <unordered_set>

#include "frontend/src/Commands/Command.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/services/RWTUI/PresetChoice.h"

namespace RWT::Frontend {
using EncoderHost::IPresetRef;
using EncoderHost::ProxyPreset;
using ML::IExporterModuleRef;
using RWTBatch::IBatchItemGroupRef;

namespace {
constexpr char const* kPresetErrorTitle = "$$$/RWTSettingsUI/PresetGeneralCaption=Preset Error";

// A format as preferences remember it.
struct Format {
    // Both numbers have to match: one class with two file types makes two formats.
    std::int32_t classID, fileType;
    bool operator==(Format const&) const = default;
    bool Is(IExporterModuleRef const& exporter) const {
        return exporter->GetClassID() == classID && exporter->GetFileType() == fileType;
    }
};

Format DefaultFormat() { return {EncoderHost::GetDefaultEncoderClassID(), EncoderHost::GetDefaultEncoderFileType()}; }

// Tries the wanted format, then the default one, then takes whichever exporter comes first. Empty
// only when there are no exporters.
IExporterModuleRef ChooseExporter(std::vector<IExporterModuleRef> const& exporters, Format wanted) {
    // Formats form the outer loop so that the wanted one wins wherever it stands. With the default
    // exporter first in the list and the wanted one third, the third is returned.
    for (Format const format : {wanted, DefaultFormat()})
        for (auto const& exporter : exporters)
            if (format.Is(exporter)) return exporter;
    return exporters.empty() ? IExporterModuleRef() : exporters.front();
}

// Each once, however many of its outputs are meant: the user reads about it once.
std::vector<IBatchItemGroupRef> GetSourcesOf(std::vector<ItemIDInfo> const& entries) {
    std::vector<IBatchItemGroupRef> groups;
    // An id is noted even if its source is gone, so it is looked up just once. Two outputs of
    // source A and one of B give A and B, in that order.
    std::unordered_set<Guid> known;
    for (ItemIDInfo const& entry : entries)
        if (known.insert(entry.groupGUID).second)
            if (auto const group = RWTBatch::GetBatchInstance()->GetItemGroup(entry.groupGUID)) groups.push_back(group);
    return groups;
}

// System presets come first: of two presets with one id the system's counts.
std::vector<ProxyPreset> GetPresetsOf(IExporterModuleRef const& exporter) {
    auto presets = RWTBatch::GetSystemProxyPresets(exporter);
    auto const own = RWTBatch::GetUserProxyPresets(exporter, true);
    presets.insert(presets.end(), own.begin(), own.end());
    return presets;
}
}  // namespace

// Searches the presets of the visible formats first, then the loaded preset files. The first match
// of the id ends the search, even if its preset turns out to be empty.
IPresetRef Command::GetPreset(Guid const& id, IExporterModuleRef& exporter) {
    // Cleared first, so that a caller's earlier format does not survive a search that finds
    // nothing.
    exporter = {};
    for (auto const& candidate : EncoderHost::GetVisibleExporters())
        for (ProxyPreset const& preset : GetPresetsOf(candidate))
            if (preset.GetUniqueID() == id) {
                exporter = candidate;
                return preset.GetPreset();
            }
    // Scripts bring presets of their own.
    IPresetRef const loaded = EncoderHost::FileBasedPresetHandler::FindLoadedPreset(id);
    if (loaded) exporter = EncoderHost::FindExporter(*loaded);
    // A loaded preset without an exporter is of no use and is reported as not found.
    return exporter ? loaded : IPresetRef();
}

IPresetRef Command::GetPreset(Guid const& id) {
    IExporterModuleRef exporter;
    return GetPreset(id, exporter);
}

void Command::GetPresets(std::vector<Guid> const& ids, std::vector<IPresetRef>& presets,
                         std::vector<IExporterModuleRef>& exporters) {
    for (Guid const& id : ids) {
        IExporterModuleRef exporter;
        IPresetRef const preset = GetPreset(id, exporter);
        // Both are tested because a match can set the exporter and still give no preset. Skipping
        // the pair keeps the lists parallel, but they may end up shorter than ids, so an index
        // into ids does not fit them.
        if (!preset || !exporter) continue;
        presets.push_back(preset);
        exporters.push_back(exporter);
    }
}

bool Command::CheckForExporters(std::vector<Guid> const& ids, bool showError) {
    // GetPreset gives nothing for a preset without a format, so this one test covers both. An
    // empty list passes.
    bool const all = std::ranges::all_of(ids, [](Guid const& id) { return bool(GetPreset(id)); });
    if (!all && showError) Dialogs::DisplayPresetError(ML::eExporterIncompatibleVideoCodec);
    return all;
}

bool Command::CheckForIngestPreset(std::vector<Guid> const& ids, bool showError) {
    // Ids that are not found do not count as ingest presets; CheckForExporters is what notices
    // them.
    bool const any = std::ranges::any_of(ids, [](Guid const& id) {
        IPresetRef const preset = GetPreset(id);
        return preset && preset->IsIngestPreset();
    });
    if (any && showError)
        Dialogs::DisplayStopMessageBox(qelcore::ZString(kPresetErrorTitle),
                                       qelcore::ZString("$$$/RWT/Frontend/WatchFolder_IngestNotAllowedMesage=Ingest "
                                                        "presets cannot be used with Watch Folders"));
    return any;
}

bool Command::CanTakePreset(RWTBatch::IBatchItemGroup const& group, EncoderHost::IPreset const& preset,
                            bool showMessages) {
    // Only an ingest preset on a source that cannot be ingested is a problem. If the preset also
    // transcodes, the user gets a warning and the answer is still true; if not, it is refused.
    if (!preset.IsIngestPreset() || group.CanIngest()) return true;
    UTF16String const reason = group.GetIngestLimitationText();
    if (!preset.Transcodes()) {
        if (showMessages) Dialogs::DisplayStopMessageBox(qelcore::ZString(kPresetErrorTitle), reason);
        return false;
    }
    if (showMessages)
        Dialogs::DisplayCautionMessageBox(
            qelcore::ZString("$$$/RWTSettingsUI/PresetGeneralWarning=Preset Warning"),
            reason + u' ' +
                qelcore::ZString("$$$/RWT/Foundation/Ingest/OnlyTranscodingSupported=Only transcoding destination will "
                                 "be processed."));
    return true;
}

bool Command::CheckForIncompatiblePresets(std::vector<IBatchItemGroupRef> const& groups,
                                          std::vector<Guid> const& presets, bool showMessages) {
    // In the loop CanTakePreset stands before "&& all" on purpose. The other way round, the first
    // refusal would keep the remaining pairs from being checked, and their messages from being
    // shown. Two presets and three sources make six checks.
    bool all = true;
    for (Guid const& id : presets)
        if (IPresetRef const preset = GetPreset(id))
            for (IBatchItemGroupRef const& group : groups) all = CanTakePreset(*group, *preset, showMessages) && all;
    return all;
}

bool Command::CheckForIncompatiblePresets(std::vector<ItemIDInfo> const& entries, std::vector<Guid> const& presets,
                                          bool showMessages) {
    return CheckForIncompatiblePresets(GetSourcesOf(entries), presets, showMessages);
}

bool Command::CheckForIncompatiblePreset(std::vector<ItemIDInfo> const& entries, IPresetRef preset, bool showMessages) {
    // No preset means nothing to refuse, so the answer stays true. As above, each source is
    // checked even after a refusal.
    bool all = true;
    if (preset)
        for (IBatchItemGroupRef const& group : GetSourcesOf(entries))
            all = CanTakePreset(*group, *preset, showMessages) && all;
    return all;
}

// Stores the preset's id and, unless it is an ingest preset, its format, for GetDefaultPreset to
// find. Nothing is written when the output is gone or its format is hidden.
void Command::RememberLastUsed(ItemIDInfo const& entry) {
    RWTBatch::IBatchItemRef const output = FindOutput(entry);
    IExporterModuleRef const format = output ? output->GetExporter() : IExporterModuleRef();
    // GetDefaultPreset chooses among visible formats only, so a hidden one could not be found
    // again.
    if (!format || format->IsHidden()) return;
    IPresetRef const preset = output->GetPreset();
    // Ingest presets have a list of their own and are not looked for among those of the format.
    auto const presets = preset->IsIngestPreset() ? RWTBatch::GetIngestProxyPresets() : GetPresetsOf(format);
    // An id that is missing from the list belongs to no stored preset, and remembering it would
    // leave a default that cannot be found.
    if (std::ranges::find(presets, preset->GetUniqueID(), &ProxyPreset::GetUniqueID) == presets.end()) return;
    auto* const preferences = foundation::CPreferences::GetInstance();
    // An ingest preset leaves the last encoding format as it was.
    if (!preset->IsIngestPreset()) {
        preferences->Set(foundation::sLastFormatClassID, preset->GetExporterClassID());
        preferences->Set(foundation::sLastFormatFileType, preset->GetExporterFileType());
    }
    preferences->Set(foundation::sRWTApp_PresetPref, preset->GetUniqueID().AsString());
}

// Picks a format first and then a preset within it: the remembered one if an id is stored,
// otherwise the first system preset. Queue and watch folders have separate keys for class, file
// type and preset. With ignorePreferences none of these is read, so forWatchFolder then makes no
// difference.
IPresetRef Command::GetDefaultPreset(IExporterModuleRef& exporter, bool forWatchFolder, bool ignorePreferences) {
    namespace keys = foundation;
    auto* const preferences = foundation::CPreferences::GetInstance();
    Format format = DefaultFormat();
    UTF16String presetID;
    if (!ignorePreferences) {
        preferences->Get(forWatchFolder ? keys::sWatchFolderLastFormatClassID : keys::sLastFormatClassID,
                         format.classID);
        preferences->Get(forWatchFolder ? keys::sWatchFolderLastFormatFileType : keys::sLastFormatFileType,
                         format.fileType);
        preferences->Get(forWatchFolder ? keys::sWatchFolderLastPresetPref : keys::sRWTApp_PresetPref, presetID);
    }

    // If the remembered format is no longer visible, this may be another one, and the remembered
    // id is then sought among that format's presets.
    exporter = ChooseExporter(EncoderHost::GetVisibleExporters(), format);
    if (!exporter) return {};
    if (!presetID.empty()) {
        for (ProxyPreset const& preset : GetPresetsOf(exporter))
            if (preset.GetUniqueID().AsString() == presetID)
                if (IPresetRef const found = preset.GetPreset()) return found;
        // Does not slip in another preset, so that the caller learns that the remembered one is
        // gone. exporter is already set here, so callers have to test the preset, not the format.
        return {};
    }

    // Only system presets serve as a first default: a format with nothing but the user's own gives
    // an empty result.
    auto const presets = RWTBatch::GetSystemProxyPresets(exporter);
    if (presets.empty()) return {};
    // Only the first time: a look at the watch folders' default does not change what the user chose for the queue.
    UTF16String queuePresetID;
    // Reads the queue's key even when asked for watch folders. If the queue has a preset stored
    // and the watch folders have none, the first system preset is returned and nothing is written.
    preferences->Get(keys::sRWTApp_PresetPref, queuePresetID);
    if (!ignorePreferences && format == DefaultFormat() && queuePresetID.empty())
        preferences->Set(keys::sRWTApp_PresetPref, presets.front().GetUniqueID().AsString());
    return presets.front().GetPreset();
}

// Goes from the closest substitute to the most general: a preset from the lists of the one that is
// gone, then the remembered default, then the default without preferences.
IPresetRef Command::GetPresetInPlaceOf(PresetChoice const& gone, IExporterModuleRef& exporter, bool forWatchFolder) {
    PresetChoice::Lists const& lists = gone.GetLists();
    // The user's own presets are considered only if there is no system preset at all.
    auto const& presets = lists.system.empty() ? lists.user : lists.system;
    IPresetRef preset = presets.empty() ? IPresetRef() : presets.front().GetPreset();
    exporter = preset ? EncoderHost::FindExporter(*preset) : IExporterModuleRef();
    // Asks for the exporter, not the preset: a preset whose format is missing is thrown away too,
    // and both are replaced together.
    if (!exporter) preset = GetDefaultPreset(exporter, forWatchFolder, false);
    // The remembered default may be gone as well. This last call can still return nothing, so
    // callers have to check.
    return preset ? preset : GetDefaultPreset(exporter, false, true);
}

// False only if there are no ingest presets, and then preset is left untouched.
bool Command::GetDefaultIngestPreset(ProxyPreset& preset) {
    UTF16String const id = foundation::CPreferences::GetOr(foundation::sLastIngestPresetPref);
    auto const presets = RWTBatch::GetIngestProxyPresets();
    if (presets.empty()) return false;
    auto const found =
        std::ranges::find_if(presets, [&](ProxyPreset const& each) { return each.GetUniqueID().AsString() == id; });
    // An id that is not stored or no longer exists matches nothing, and the first ingest preset
    // takes its place.
    preset = found == presets.end() ? presets.front() : *found;
    return true;
}

}  // namespace RWT::Frontend
