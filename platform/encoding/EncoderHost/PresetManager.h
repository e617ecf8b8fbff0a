#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/EncoderHost/ProxyPreset.h"
#include "platform/media/ML/Exporter.h"

namespace EncoderHost {
// The presets of one format. Lists may be asked for on any thread.
class IPresetManager : public virtual ZKL::ZKLUnknown {
public:
    // The format's default first, then in natural order of the names.
    virtual std::vector<ProxyPreset> GetSystemPresets() = 0;
    // Looks at the folder each time; in natural order.
    virtual std::vector<ProxyPreset> GetUserPresets(bool withIngest) = 0;

    // Puts the new preset into the file at `path`, or, when that is empty, into the old one's file. It gets the old
    // one's id; the old file goes when it is another one. Sends PresetListChangedMessage_ReplaceUserPreset, nothing
    // else. A failure leaves the old preset as it was; a system preset is refused.
    virtual Result ReplaceUserPreset(IPresetRef oldPreset, IPresetRef newPreset, UTF16String const& path) = 0;
    // Only a user preset's file, and only while it holds this preset. Sends PresetListChangedMessage.
    virtual Result DeletePreset(IPresetRef preset) = 0;
};
// Empty for an empty format.
Ref<IPresetManager> InstantiatePresetManager(Ref<ML::IExporterModule> format);
// Of all formats, with one look at the folder. Of several files with one id (a copy made by hand, a rename that a crash
// cut short) the oldest keeps it, and the others get ids of their own. So does one with the id of a system preset.
std::vector<ProxyPreset> GetAllUserPresets();
std::vector<ProxyPreset> GetIngestPresets();

bool HaveSameSettings(IPreset const& a, IPreset const& b);
// The same id too. Outputs have copies of their presets, and a preset may have got other settings since.
bool IsSamePreset(IPreset const& a, IPreset const& b);

// Presets whose name, comment, format or folder holds the text; "%" stands for anything. `found` answers true to go on.
void SearchPresets(UTF16String const& text, std::function<bool(ProxyPreset const&)> const& found);

ImmutableString GetPresetManagerStationID();
// The user presets of a format are others now.
struct PresetListChangedMessage {
    std::int32_t exporterClassID, exporterFileType;
    bool ingest;
};
struct PresetListChangedMessage_ReplaceUserPreset {
    IPresetRef oldPreset, newPreset;
};

// Sends PresetListChangedMessage for the list that offers this preset. Main thread.
void TellThatPresetListChanged(IPreset const& preset);
// For all lists: another user's presets have come, or those from his account.
void TellThatAllPresetListsChanged();
// Around the change of many presets: all who show a list read it once afterwards, not once for each preset.
class ManyPresetsChange {
public:
    ManyPresetsChange();
    ~ManyPresetsChange();
    ManyPresetsChange(ManyPresetsChange const&) = delete;
    ManyPresetsChange& operator=(ManyPresetsChange const&) = delete;
};
}  // namespace EncoderHost
