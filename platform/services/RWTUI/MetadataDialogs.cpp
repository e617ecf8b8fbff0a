/*
 * Runs the modal dialogs in which the user edits the metadata of an output, or a template that
 * says which texts are kept. EditOutputMetadata fits the options to the format, hands copies to
 * DisplayMetadataDialog and takes them over only if something changed.
 * DisplayMetadataTemplateExportDialog writes .xmp files into the folders that FileChoice lists.
 * All three walk the texts through kFields, and only a response of 1 lets anything be written.
 */
#include <algorithm>
#include <array>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/ExporterParams.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/services/RWTUI/Dialogs.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"

namespace RWTUI {
using namespace qelui::controls;
using EncoderHost::MetadataTexts;
using qelcore::ZString;
using RWT::foundation::AppUtils::GetXMPTemplateFolderDir;

namespace {
// The metadata dialog uses the edit, the template dialog the checkbox; the member pointer lets
// both go through the same texts in a loop.
struct Field {
    char const* edit;
    char const* checkbox;
    UTF16String MetadataTexts::*text;
};
constexpr std::array<Field, 4> kFields{{{"UI_TextEdit_Title", "UI_Checkbox_Title", &MetadataTexts::title},
                                        {"UI_TextEdit_Artist", "UI_Checkbox_Artist", &MetadataTexts::artist},
                                        {"UI_TextEdit_Copyright", "UI_Checkbox_Copyright", &MetadataTexts::copyright},
                                        {"UI_TextEdit_Comment", "UI_Checkbox_Comment", &MetadataTexts::comment}}};

class Dialog : public qelui::ui::UI_ArchivedDialog {
public:
    Dialog(char const* layout, UTF16String const& title, UI_Node* owner)
        : UI_ArchivedDialog(qelui::ui::UI_NodeManager::Get()->GetResourceManager(), layout, title, owner) {
        SetOkButton(GetTypedControlForID<UI_TextButton>("UI_TextButton_OK"));
        SetCancelButton(GetTypedControlForID<UI_TextButton>("UI_TextButton_Cancel"));
    }
};

// The user's files of one kind, behind the choices that are always there.
class FileChoice {
public:
    // An item's index is also the index of its path, so the popup must come in empty and be filled
    // through Add alone. The fixed choices have an empty path.
    FileChoice(UI_Popup& popup, bool exportTemplates, std::vector<char const*> const& fixed) : mPopup(popup) {
        for (char const* text : fixed) Add(ZString(text), {});
        for (File const& file : GetXMPTemplateFolderDir(exportTemplates).Files())
            if (file.GetExtension() == u".xmp") Add(file.GetTitle(), file.FullPath());
    }

    void Select(UTF16String const& path) {
        // A file that is gone still counts, and keeps everything out.
        if (std::ranges::find(mPaths, path) == mPaths.end()) Add(File(path).GetTitle(), path);
        mPopup.SetValue(int(std::ranges::find(mPaths, path) - mPaths.begin()));
    }
    // No selection counts as the first choice. Fixed choices all give an empty path, so a caller
    // that has several must ask the popup which one it was.
    UTF16String GetPath() const { return mPaths.at(std::size_t(std::max(mPopup.GetValue(), 0))); }

private:
    void Add(UTF16String const& text, UTF16String const& path) {
        mPopup.AddItem(text);
        mPaths.push_back(path);
    }

    UI_Popup& mPopup;
    std::vector<UTF16String> mPaths;
};

// Gives empty data for a file that cannot be read as well as for an empty one, so callers cannot
// tell them apart.
MF::BinaryData ReadFile(UTF16String const& path) {
    constexpr std::size_t kLargest = 16 << 20;
    std::string text;
    bool const isRead = qelcore::filesupport::ReadAll(File(path), kLargest, text);
    return !isRead || text.empty() ? MF::BinaryData() : MF::BinaryData(text.data(), text.size());
}
}  // namespace

int Dialogs::DisplayMetadataDialog(UI_Node* owner, MF::BinaryData& packet, RWTBatch::MetadataSettings& settings,
                                   std::uint32_t lockedOptions) {
    using namespace EncoderHost;
    // Index of "Exclude All" among the fixed choices of the rule, so it must follow their order
    // below. That choice has no path and is kept as an option bit instead.
    constexpr int kExcludeAll = 1;
    Ptr<Dialog> const dialog =
        new Dialog("OutputMetadataDialog", ZString("$$$/RWTSettingsUI/Metadata=Metadata"), owner);
    MetadataTexts const before = GetMetadataTexts(packet);
    for (Field const& field : kFields)
        dialog->GetTypedControlForID<UI_TextEdit>(field.edit)->SetValue(before.*field.text);

    struct Option {
        UI_Checkbox* checkbox;
        std::uint32_t bit;
    };
    std::array const options{
        Option{dialog->GetTypedControlForID<UI_Checkbox>("UI_Checkbox_Embed"), kMetadata_Embed},
        Option{dialog->GetTypedControlForID<UI_Checkbox>("UI_Checkbox_Sidecar"), kMetadata_Sidecar},
        Option{dialog->GetTypedControlForID<UI_Checkbox>("UI_Checkbox_Markers"), kMetadata_SequenceMarkers}};
    // A locked box cannot be changed by the user but is read back after OK like the others, so it
    // returns the bit it was shown with.
    for (Option const& option : options) {
        option.checkbox->SetChecked((settings.options & option.bit) != 0);
        option.checkbox->UI_SetDisabled((lockedOptions & option.bit) != 0);
    }
    auto* const rules = dialog->GetTypedControlForID<UI_Popup>("UI_Popup_Rule");
    FileChoice rule(*rules, false,
                    {"$$$/RWTSettingsUI/PreserveAll=Preserve All", "$$$/RWTSettingsUI/ExcludeAll=Exclude All"});
    auto* const templates = dialog->GetTypedControlForID<UI_Popup>("UI_Popup_Template");
    FileChoice fields(*templates, true, {"$$$/RWTSettingsUI/AllMetadata=All Metadata"});
    rule.Select(settings.preservationRule);
    // Select sets the popup too, so the bit has to be applied after it.
    if (settings.options & kMetadata_ExcludeSource) rules->SetValue(kExcludeAll);
    fields.Select(settings.exportTemplate);
    // A text that the template leaves out is not in the film.
    auto const showWhatCounts = [&] {
        // Without a template every text counts. With one, a text that is empty there is disabled,
        // though what stands in its edit still goes into the packet on OK.
        UTF16String const path = fields.GetPath();
        MetadataTexts const kept = GetMetadataTexts(ReadFile(path));
        for (Field const& field : kFields)
            dialog->GetTypedControlForID<UI_TextEdit>(field.edit)
                ->UI_SetDisabled(!path.empty() && (kept.*field.text).empty());
    };
    templates->NotifyWhenChanged([&](qelui::ui::Message*) { showWhatCounts(); });
    // The selections above were made before the handler was attached, so the first state has to be
    // set by hand.
    showWhatCounts();

    int const response = dialog->RunModal();
    if (response != 1) return response;
    MetadataTexts texts;
    for (Field const& field : kFields)
        texts.*field.text = dialog->GetTypedControlForID<UI_TextEdit>(field.edit)->GetValue();
    SetMetadataTexts(packet, texts);
    // The loop touches only the bits of its three boxes; others in the options pass through as
    // they were.
    for (Option const& option : options)
        settings.options =
            option.checkbox->IsChecked() ? settings.options | option.bit : settings.options & ~option.bit;
    settings.options &= ~std::uint32_t(kMetadata_ExcludeSource);
    if (rules->GetValue() == kExcludeAll) settings.options |= kMetadata_ExcludeSource;
    settings.preservationRule = rule.GetPath();
    settings.exportTemplate = fields.GetPath();
    return response;
}

bool Dialogs::EditOutputMetadata(UI_Node* owner, Ref<ML::IExporterModule> format, MF::BinaryData const& sourceMetadata,
                                 MF::BinaryData& packet, RWTBatch::MetadataSettings& settings) {
    MF::BinaryData const shown = packet.IsEmpty() ? sourceMetadata : packet;
    RWTBatch::MetadataSettings shownSettings = settings;
    // These files take a few texts, but no packet: it stands beside them, whatever the user wants.
    unsigned const flags = EncoderHost::GetXMPFlags(format);
    std::uint32_t const needed = flags & EncoderHost::kXMPSidecarOnly ? EncoderHost::kMetadata_Sidecar : 0u,
                        impossible = flags & EncoderHost::kXMPNoTags ? EncoderHost::kMetadata_Embed : 0u;
    // Bits that the format dictates are set here and locked in the dialog. For a format with
    // kXMPNoTags, embedding shows as off; if the caller's settings had it on, the bit is put back
    // before they are stored.
    shownSettings.options = (shownSettings.options | needed) & ~impossible;
    MF::BinaryData edited = shown;
    RWTBatch::MetadataSettings editedSettings = shownSettings;
    if (DisplayMetadataDialog(owner, edited, editedSettings, needed | impossible) != 1) return false;
    auto const texts = EncoderHost::GetMetadataTexts(edited), before = EncoderHost::GetMetadataTexts(shown);
    bool const isSame =
        std::ranges::all_of(kFields, [&](Field const& field) { return texts.*field.text == before.*field.text; });
    // The comparison is with what was shown, so bits forced by the format are no change of the
    // user's. OK without a change returns false and leaves an empty packet empty, though the
    // source's texts were on display.
    if (isSame && editedSettings == shownSettings) return false;
    // Another format may embed it again.
    editedSettings.options |= settings.options & impossible;
    packet = edited;
    settings = editedSettings;
    return true;
}

// An empty path makes a new template; otherwise the file is edited, and may be renamed. Returns 0
// and leaves savedPath alone after cancel, an empty name or a failed write.
int Dialogs::DisplayMetadataTemplateExportDialog(UI_Node* owner, bool exportTemplate, UTF16String const& path,
                                                 UTF16String& savedPath) {
    using namespace qelcore::filesupport;
    Ptr<Dialog> const dialog =
        new Dialog("MetadataTemplateDialog",
                   exportTemplate ? ZString("$$$/RWTSettingsUI/ExportTemplate=Export Template")
                                  : ZString("$$$/RWTSettingsUI/PreservationRule=Preservation Rule"),
                   owner);
    auto* const name = dialog->GetTypedControlForID<UI_TextEdit>("UI_TextEdit_Name");
    name->SetValue(path.empty() ? ZString("$$$/RWTSettingsUI/NewTemplate=Untitled") : File(path).GetTitle());
    MF::BinaryData packet = ReadFile(path);
    MetadataTexts texts = EncoderHost::GetMetadataTexts(packet);
    for (Field const& field : kFields)
        dialog->GetTypedControlForID<UI_Checkbox>(field.checkbox)
            ->SetChecked(path.empty() || !(texts.*field.text).empty());

    int const response = dialog->RunModal();
    UTF16String const title = qelcore::utility::FileUtils::ReplaceIllegalFileNameCharacters(name->GetValue());
    if (response != 1 || title.empty()) return 0;
    for (Field const& field : kFields) {
        bool const isKept = dialog->GetTypedControlForID<UI_Checkbox>(field.checkbox)->IsChecked();
        // DisplayMetadataDialog only asks whether a template's text is empty, so here an empty one
        // means left out.
        texts.*field.text = isKept ? u"*" : u"";
    }
    EncoderHost::SetMetadataTexts(packet, texts);
    Dir const folder = GetXMPTemplateFolderDir(exportTemplate);
    UTF16String const wanted = folder.FullPath() + u'/' + title + u".xmp";
    // Another template of this name stays as it is.
    File const file(wanted == path ? path : ZKL::PathUtils::MakeUniqueFilename(wanted));
    try {
        // On a rename the new file is written before the old one is deleted below, so a failed
        // write returns with the old template still in place.
        folder.Create();
        SafeSave::Write(file, packet.AsText());
    } catch (file_exception const& error) {
        DisplayExportWarningPopupDialog(owner, qelcore::utility::UTF8to16(error.what()));
        return 0;
    }
    if (!path.empty() && path != file.FullPath()) File(path).Delete();  // it has another name now
    savedPath = file.FullPath();
    return response;
}

}  // namespace RWTUI
