/*
 * Carries out what the user does in the export settings dialog. Nearly all of it passes through
 * Change, which edits a private copy of the chosen preset and then shows the dialog anew. mBase is
 * the preset as it was picked and mPreset the present state; while both are the same object,
 * nothing has been changed. Edits made by hand are remembered across a change of format and put
 * back where the new format takes them. GetResult finally tidies the copy and hands it over with
 * the output path and the other settings.
 */
#include <algorithm>
#include <utility>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/services/RWTUI/Dialogs.h"
#include "platform/services/RWTUI/ExportSettingsDialog.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"

// What the user does in the dialog.
namespace RWTUI {
using namespace qelui::controls;
using EncoderHost::IPreset, EncoderHost::IPresetRef, EncoderHost::Parameter;
using qelcore::utility::StringToNumber, qelcore::utility::UTF8to16;
using RWT::ExportSettings;

namespace {
// Stored as it stands, key included; nothing here translates it.
constexpr char16_t const* kCustomName = u"$$$/RWTSettingsUI/CustomPresetName=Custom";

std::vector<Parameter> GetParameters(IPreset const& preset) {
    // What a format offers depends on the values set so far, so the list has to be fetched again
    // after a change.
    auto const format = EncoderHost::FindExporter(preset);
    return EncoderHost::GetParameters(format, preset.GetParams());
}

bool Takes(Parameter const& parameter, UTF8String const& value) {
    // An empty value means "without". It fits only where the parameter has an entry for being
    // absent.
    if (value.empty()) return !parameter.absent.empty();
    if (parameter.values.empty()) {
        // A parameter without a list of choices is a number, limits included: with least 1 and
        // most 50, "50" is taken and "60" is not.
        double const number = StringToNumber<double>(UTF8to16(value));
        return number >= parameter.least && number <= parameter.most;
    }
    return std::ranges::any_of(parameter.values, [&](auto const& choice) { return choice.first == value; });
}

// Values that cannot be used stay while the dialog is open, so that going back to a codec or a size brings them back.
void FinishCustomPreset(IPreset& preset, IPreset const& base) {
    auto const params = preset.GetParams();
    std::vector<Parameter> const parameters = GetParameters(preset);
    for (UTF8String const& id : params->GetIDs()) {
        // The list of what is offered was made before the loop, so clearing one value does not
        // change how the next is judged. Values that are not offered become empty; offered ones
        // get the value that the format reports for them.
        auto const offered = std::ranges::find(parameters, id, &Parameter::id);
        params->Set(id, offered == parameters.end() ? UTF8String() : offered->value);
    }
    EncoderHost::IngestPresetSettings ingest = preset.GetIngestSettings();
    // The ingest settings carry a preset name of their own. It is replaced only when there is one
    // and the parameters really differ from the base.
    if (ingest.presetName.empty() || *params == *base.GetParams()) return;
    ingest.presetName = kCustomName;
    preset.SetIngestSettings(ingest);
}
}  // namespace

// The first change makes a copy; taking the last one back gives the preset itself again.
template <class Act> void ExportSettingsDialog::Change(Act act) {
    // Compares the objects, not their contents. Without the copy the act would write into the
    // preset that the caller or the preset list still holds.
    if (mPreset == mBase) {
        mPreset = mBase->Copy(false);
        if (mSettings.use != ExportSettings::kPreset) mPreset->SetName(kCustomName);
    }
    act(*mPreset);
    // Back to the shared object, so that the tests for mPreset == mBase say "unchanged" again. The
    // copy is dropped.
    if (EncoderHost::HaveSameSettings(*mPreset, *mBase)) mPreset = mBase;
    Show();
}

// Tidies the copy in place, although the method is const, because mPreset only refers to it. An
// unchanged preset is left alone, since it is not the dialog's own. The type is taken from the
// present choice only when the preset is no longer the one that the caller gave.
RWT::ExportSettings ExportSettingsDialog::GetResult() const {
    ExportSettings result = mSettings;
    result.preset = mPreset;
    if (mPreset != mBase) FinishCustomPreset(*mPreset, *mBase);
    if (mSettings.use == ExportSettings::kPreset)
        result.presetName = Control<UI_TextEdit>("UI_TextEdit_Name").GetValue();
    else if (mPreset != mSettings.preset)
        result.presetType = mChoice.GetPresetType();
    // Without a name from the user the caller's path goes back untouched, even where the button
    // showed another one for the chosen preset.
    result.outputPath = mRenamed ? GetOutputPath() : mSettings.outputPath;
    return result;
}

void ExportSettingsDialog::ChangeParameters(ParameterList::Changes const& changes) {
    // The whole list is one change, so the dialog is shown anew once and not after each value.
    Change([&](IPreset& preset) {
        for (auto const& [id, value] : changes) EncoderHost::ChangeParameter(preset.GetParams(), id, value);
    });
}

// Of a preset that is called "Custom" already, everything.
std::vector<UTF8String> ExportSettingsDialog::GetChangedByHand() const {
    bool const isAll = mBase == mSettings.preset && mSettings.presetType == RWT::kPresetType_Custom;
    auto const now = mPreset->GetParams();
    // Against an empty container whatever is set counts as changed.
    auto const before = isAll ? Ref<MF::IExporterParamContainer>(new MF::IExporterParamContainer) : mBase->GetParams();
    std::vector<UTF8String> changed;
    // Another format has other codecs, but may do without picture or sound as well.
    for (char const* codec : {"video.codec", "audio.codec"})
        if (now->Get(codec).empty() && (isAll || !before->Get(codec).empty())) changed.push_back(codec);
    // Both lists are needed: a value that was taken away may be only in the first, a new one only
    // in the second. An id in both can come out twice, which does no harm because the result ends
    // up in a map.
    for (auto const& ids : {before->GetIDs(), now->GetIDs()})
        for (UTF8String const& id : ids)
            if (before->Get(id) != now->Get(id) && !id.ends_with(".codec")) changed.push_back(id);
    return changed;
}

// What this format offers stands as it is now. Of the rest the last word counts: a bit rate outlives a format without.
void ExportSettingsDialog::RememberChangesByHand() {
    // Erased first because of changes that were taken back: such a value no longer differs from
    // the base, and its old entry would otherwise return with the next format.
    for (Parameter const& parameter : GetParameters(*mPreset)) mByHand.erase(parameter.id);
    for (UTF8String const& id : GetChangedByHand()) mByHand[id] = mPreset->GetParams()->Get(id);
}

// What the user has changed by hand stays, as far as the new format can have it. So do the folders.
void ExportSettingsDialog::PickFormat() {
    int const picked = Control<UI_Popup>("UI_Popup_Format").GetValue();
    // The popup was filled in the order of mFormats, so its value is the index. An index outside
    // the list throws.
    ML::IExporterModuleRef const format = mFormats.at(std::size_t(picked));
    IPresetRef const first = RWTBatch::GetFirstPreset(format);
    bool const isSame =
        mBase->GetExporterFileType() == format->GetFileType() && mBase->GetExporterClassID() == format->GetClassID();
    // Show sets the popup back to the format that is still in use.
    if (isSame || !first) return Show();

    // Has to run before the presets are exchanged, as it compares the old mPreset with the old
    // mBase.
    RememberChangesByHand();
    IPresetRef const before = std::exchange(mPreset, first);
    // With both set to the same object, Change makes a copy of the first preset instead of writing
    // into it.
    mBase = first;
    Change([&](IPreset& preset) {
        preset.SetDeliveryFolder(before->GetDeliveryFolder());
        // The ingest settings move over as a whole; only the names of preset and format are those
        // of the new choice.
        if (before->IsIngestPreset()) {
            EncoderHost::IngestPresetSettings ingest = before->GetIngestSettings();
            ingest.presetName = first->GetName();
            ingest.formatName = format->GetDisplayName();
            preset.SetIngestPreset(true);
            preset.SetIngestSettings(ingest);
        }
        // Twice: some settings are offered only beside others.
        for (int round = 0; round < 2; ++round)
            for (Parameter const& parameter : GetParameters(preset))
                if (auto const own = mByHand.find(parameter.id); own != mByHand.end() && Takes(parameter, own->second))
                    preset.GetParams()->Set(parameter.id, own->second);
    });
}

void ExportSettingsDialog::PickPreset() {
    IPresetRef const picked = mChoice.GetPresetAt(Control<UI_Popup>("UI_Popup_Preset").GetValue());
    // Without a preset at that entry, or with the present one, only the popup is set right again.
    if (!picked || picked == mPreset) return Show();
    // Picking a preset means taking it as it is. Old edits would otherwise come back at the next
    // change of format.
    mByHand.clear();
    // The object that the caller gave comes back to him.
    mBase = mPreset = EncoderHost::IsSamePreset(*picked, *mSettings.preset) ? mSettings.preset : picked;
    Show();
}

// Turns a codec on or off. An unticked box leaves the value empty, which means "without". A ticked
// one brings back the codec of the base, or the first that the format offers when the base has
// none.
void ExportSettingsDialog::Switch(char const* codec, char const* checkbox) {
    UTF8String value;
    if (Control<UI_Checkbox>(checkbox).IsChecked()) {
        value = mBase->GetParams()->Get(codec);
        for (Parameter const& parameter : GetParameters(*mPreset))
            if (value.empty() && parameter.id == codec && !parameter.values.empty())
                value = parameter.values.front().first;
    }
    ChangeParameters({{codec, value}});
}

void ExportSettingsDialog::SwitchTranscode() {
    Change([this](IPreset& preset) {
        // The settings are fetched as a copy, so they must be put back for the change to count.
        EncoderHost::IngestPresetSettings ingest = preset.GetIngestSettings();
        ingest.transcodes = Control<UI_Checkbox>("UI_Checkbox_Transcode").IsChecked();
        preset.SetIngestSettings(ingest);
    });
}

void ExportSettingsDialog::SetCopyFolder(UTF16String const& folder) {
    Change([&](IPreset& preset) {
        EncoderHost::IngestPresetSettings ingest = preset.GetIngestSettings();
        ingest.copyDestination = folder;
        preset.SetIngestSettings(ingest);
    });
}

void ExportSettingsDialog::SetDeliveryFolder(UTF16String const& folder) {
    Change([&](IPreset& preset) { preset.SetDeliveryFolder(folder); });
}

// A folder that is switched on has to be chosen first.
void ExportSettingsDialog::SwitchCopy() {
    // Unticking clears the folder, and ticking opens the chooser.
    Control<UI_Checkbox>("UI_Checkbox_Copy").IsChecked() ? ChooseCopyFolder() : SetCopyFolder({});
}

void ExportSettingsDialog::SwitchDelivery() {
    Control<UI_Checkbox>("UI_Checkbox_Deliver").IsChecked() ? ChooseDeliveryFolder() : SetDeliveryFolder({});
}

void ExportSettingsDialog::ChooseCopyFolder() {
    UTF16String const folder = AskForFolder(mPreset->GetIngestSettings().copyDestination);
    folder.empty() ? Show() : SetCopyFolder(folder);
}

void ExportSettingsDialog::ChooseDeliveryFolder() {
    UTF16String const folder = AskForFolder(mPreset->GetDeliveryFolder());
    // After a cancel nothing has changed, but the tick is already there; Show takes it away again
    // when the preset has no folder.
    folder.empty() ? Show() : SetDeliveryFolder(folder);
}

UTF16String ExportSettingsDialog::AskForFolder(UTF16String const& present) {
    qelui::dialogs::OS_FolderChooserDialog dialog(this);
    dialog.SetTitle(qelcore::ZString("$$$/RWT/Preferences/ChooseFolder=Choose a Folder"));
    if (!present.empty()) dialog.SetStartFolder(present);
    dialog.RunModal();
    // Callers take an empty path as "nothing chosen".
    return dialog.GetFolder().FullPath();
}

// With the preset that is chosen now. A name that the user gave only gets the ending of its format.
UTF16String ExportSettingsDialog::GetOutputPath() const {
    UTF16String const& path = mSettings.outputPath;
    ML::IExporterModuleRef const format = GetFormat();
    if (path.empty() || !format) return path;
    // Until the user gives a name, the caller's function decides the whole path for this preset,
    // not just the ending.
    if (!mRenamed && mSettings.getOutputPathWith) return mSettings.getOutputPathWith(mPreset);
    // The old ending goes with its dot, as a new dot is added: "film.mov" becomes "film.mp4" for a
    // format that ends in "mp4".
    return path.substr(0, path.size() - ZKL::PathUtils::GetExtensionPart(path).size()) + u'.' +
           format->GetFileExtension();
}

void ExportSettingsDialog::ChooseOutput() {
    File const file(GetOutputPath());
    UTF16String chosen;
    bool replaceExisting = false;
    Dialogs::DisplaySaveAsDialog(this, chosen, file.Parent().FullPath(), file.Name(), file.GetExtension(),
                                 replaceExisting);
    if (chosen.empty()) return;
    // Only a warning: the chosen path is taken all the same.
    Dialogs::WarnIfNotWritableFilePath(this, chosen);
    // From now on GetOutputPath keeps this name and no longer asks the caller's function.
    mRenamed = true;
    mSettings.outputPath = chosen;
    mSettings.replaceExisting = replaceExisting;
    Show();
}

void ExportSettingsDialog::EditMetadata() {
    // Metadata belongs to the output and not to the preset, so this goes past Change and makes no
    // copy.
    Dialogs::EditOutputMetadata(this, GetFormat(), mSettings.sourceMetadata, mSettings.metadata,
                                mSettings.metadataSettings);
}

}  // namespace RWTUI
