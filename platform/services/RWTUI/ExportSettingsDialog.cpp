/*
 * Builds the export settings dialog and keeps its controls in step with the chosen preset. The
 * constructor loads the layout, connects the controls to the methods that react to them, fills the
 * fixed lists and hides what this use does not need. From then on Show writes the whole state from
 * mPreset and mSettings into the controls, and it runs again after each change of the preset.
 * Layout is separate: PlaceViews arranges source and settings whenever the body changes its size.
 * The window size is read from the application's settings at the start and written back when the
 * dialog goes.
 */
#include "platform/services/RWTUI/ExportSettingsDialog.h"

#include <QBoxLayout>
#include <QWidget>
#include <algorithm>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/Forecast.h"
#include "platform/encoding/EncoderHost/IngestUIUtils.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/ScreenFit.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/workspace/ulk/App.h"

namespace RWTUI {
using namespace qelui::controls;
using qelcore::ZString;
using RWT::ExportSettings;
namespace native = qelui::native;

namespace {
constexpr int kSettingsWidth = 420;
// At exactly 800 the settings take 420, which leaves 380 for the source.
constexpr int kLeastWidthForTwoColumns = 800;

// Gives the archive the one kind of control that it cannot name by itself here; for other names
// the answer is null.
Ptr<UI_Node> MakeOwnKind(UTF16String const& kind) {
    if (kind == u"UI_HotTextButton") return new UI_HotTextButton;
    return nullptr;
}

UTF16String Join(std::vector<UTF16String> const& parts, char16_t const* between) {
    UTF16String text;
    // Empty parts bring no separator with them: "a", "" and "b" joined by ", " give "a, b".
    for (UTF16String const& part : parts)
        if (!part.empty()) text += (text.empty() ? u"" : between) + part;
    return text;
}

// "12 MB"
UTF16String FileSizeText(double bytes) {
    // Units are decimal. 4,500,000 bytes read 4.5 MB, 12,000,000 read 12 MB without a decimal, and
    // 1,500,000,000 read 1.5 GB. Very small files are raised to 0.1 MB, so that the text never
    // says zero.
    constexpr double kMega = 1'000'000, kGiga = 1'000'000'000;
    if (bytes >= kGiga)
        return ZString("$$$/RWTSettingsUI/Gigabytes=about @0 GB", {qelcore::utility::NumberToString(bytes / kGiga, 1)});
    return ZString("$$$/RWTSettingsUI/Megabytes=about @0 MB",
                   {qelcore::utility::NumberToString(std::max(bytes / kMega, 0.1), bytes < 10 * kMega ? 1 : 0)});
}
}  // namespace

// mBase and mPreset start as the very object that the caller gave, which stands for "nothing
// changed yet". The order of the steps matters: what the use needs is settled before the views are
// placed, and the controls are filled before the first Show selects entries in them.
ExportSettingsDialog::ExportSettingsDialog(UI_Node* owner, UTF16String const& title, ExportSettings const& settings)
    : UI_ArchivedDialog(qelui::ui::UI_NodeManager::Get()->GetResourceManager(), "ExportSettingsDialog",
                        title.empty() ? ZString("$$$/RWTSettingsUI/ExportSettings=Export Settings") : title, owner,
                        MakeOwnKind),
      mSettings(settings),
      mBase(settings.preset),
      mPreset(settings.preset),
      mFormats(EncoderHost::GetVisibleExporters()),
      mPlayer(new HS::PlayerView) {
    // Edits in the list come back through ChangeParameters, which ends in Show and so refreshes
    // this list too.
    mParameters =
        std::make_unique<ParameterList>(Control<UI_ScrollView>("UI_ScrollView_Parameters"),
                                        [this](ParameterList::Changes const& changes) { ChangeParameters(changes); });
    ConnectControls();
    FillControls();
    if (mSettings.source) {
        mPlayer->SetSource(mSettings.source, mSettings.footage);
        FillRanges();
        mPlayer->SetPosition(GetStretch().in);
        mPlayer->SetMarksChangedFunction([this] { TakeMarks(); });
    }
    ShowWhatTheUseNeeds();
    Control<UI_SubView>("UI_SubView_Body").UI_InstallSizeChangedNotifyFunction([this] { PlaceViews(); });
    Control<UI_ScrollView>("UI_ScrollView_Parameters").UI_InstallSizeChangedNotifyFunction([this] {
        mParameters->Layout();
    });
    // Placed once by hand for the size that the window has now. It asks whether the source is
    // shown, so ShowWhatTheUseNeeds has to come first.
    PlaceViews();
    Show();
    bool const isPreset = mSettings.use == ExportSettings::kPreset;
    Control<UI_Node>(isPreset ? "UI_TextEdit_Name" : "UI_Popup_Preset").UI_GainKeyboardFocus();
    // Must come after Show, which enables the format popup and the boxes according to the preset
    // and would undo the locking. It also moves the focus from the name to the Close button.
    if (isPreset && mSettings.presetType == RWT::kPresetType_System) OnlyLook();
}

void ExportSettingsDialog::ConnectControls() {
    Hear("UI_Popup_Format", &ExportSettingsDialog::PickFormat);
    Hear("UI_Popup_Preset", &ExportSettingsDialog::PickPreset);
    Hear("UI_Checkbox_Video", &ExportSettingsDialog::SwitchVideo);
    Hear("UI_Checkbox_Audio", &ExportSettingsDialog::SwitchAudio);
    Hear("UI_Checkbox_Copy", &ExportSettingsDialog::SwitchCopy);
    Hear("UI_Checkbox_Transcode", &ExportSettingsDialog::SwitchTranscode);
    Hear("UI_Checkbox_Deliver", &ExportSettingsDialog::SwitchDelivery);
    Hear("UI_TextButton_CopyTo", &ExportSettingsDialog::ChooseCopyFolder);
    Hear("UI_TextButton_DeliverTo", &ExportSettingsDialog::ChooseDeliveryFolder);
    Hear("UI_TextButton_Output", &ExportSettingsDialog::ChooseOutput);
    Hear("UI_TextButton_Metadata", &ExportSettingsDialog::EditMetadata);
    Hear("UI_Popup_Range", &ExportSettingsDialog::PickRange);
    for (char const* id : {"UI_TextEdit_In", "UI_TextEdit_Out"}) {
        // Both fields share one handler, so each passes itself along to say which mark was typed.
        auto* const edit = &Control<UI_TextEdit>(id);
        edit->NotifyWhenChanged([this, edit](qelui::ui::Message*) { TypeMark(edit); });
    }
    SetOkButton(&Control<UI_TextButton>("UI_TextButton_OK"));
    SetCancelButton(&Control<UI_TextButton>("UI_TextButton_Cancel"));
}

void ExportSettingsDialog::FillControls() {
    // The order is that of mFormats. PickFormat and ShowFormats rely on it when they turn an index
    // into a format and back.
    for (ML::IExporterModuleRef const& format : mFormats)
        Control<UI_Popup>("UI_Popup_Format").AddItem(format->GetDisplayName());
    Control<UI_TextEdit>("UI_TextEdit_Name").SetValue(mSettings.presetName);
    // The names for screen readers are taken from the visible labels, so they are in the same
    // language.
    for (auto const& [control, label] : {std::pair{"UI_Popup_Format", "UI_StaticText_Format"},
                                         {"UI_Popup_Preset", "UI_StaticText_Preset"},
                                         {"UI_TextEdit_Name", "UI_StaticText_Name"},
                                         {"UI_Popup_Range", "UI_StaticText_Range"}})
        Control<UI_Node>(control).UI_SetAccessibleName(Control<UI_StaticText>(label).GetValue());
    // Long paths are cut to fit; the tool tips set in ShowFolders hold them in full.
    for (char const* id : {"UI_StaticText_CopyTo", "UI_StaticText_DeliverTo"})
        Control<UI_StaticText>(id).SetTextTruncation(kCutPath);
    Control<UI_HotTextButton>("UI_TextButton_Output").SetTextTruncation(kCutMiddle);
    auto& place = Control<UI_SubView>("UI_SubView_Player");
    mPlayer->UI_SetNodeID("PlayerView");
    place.ChildPushBack(mPlayer);
    // The player fills its place now, and the binding makes it follow when the place changes its
    // size.
    mPlayer->UI_SetLocalRectF(place.UI_GetLocalRectF());
    mPlayer->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
}

ExportSettingsDialog::~ExportSettingsDialog() {
    // Comes first, while the controls are still there to be asked: whether the source is shown
    // decides where the size is kept.
    KeepSize();
    // Views that are taken apart change their sizes once more.
    for (char const* id : {"UI_SubView_Body", "UI_ScrollView_Parameters"})
        Control<UI_Node>(id).UI_InstallSizeChangedNotifyFunction({});
}

// Looked up again at each call, so it follows a change of preset at once.
ML::IExporterModuleRef ExportSettingsDialog::GetFormat() const { return EncoderHost::FindExporter(*mPreset); }

void ExportSettingsDialog::ShowControl(char const* id, bool show) const { Control<UI_Node>(id).UI_Show(show); }

void ExportSettingsDialog::Hear(char const* id, Button pressed) {
    // Ties a control to a method of this dialog. The message is dropped, so the method has to ask
    // the control for its value.
    Control<UI_ControlView>(id).NotifyWhenChanged([this, pressed](qelui::ui::Message*) { (this->*pressed)(); });
}

void ExportSettingsDialog::ShowWhatTheUseNeeds() {
    bool const isPreset = mSettings.use == ExportSettings::kPreset;
    // The source needs both: a single use for output and something to play. The use alone is not
    // enough, because an output may come without a source.
    bool const hasSource = mSettings.use == ExportSettings::kOutput && mSettings.source;
    for (char const* id : {"UI_StaticText_Name", "UI_TextEdit_Name"}) ShowControl(id, isPreset);
    for (char const* id : {"UI_StaticText_Preset", "UI_Popup_Preset"}) ShowControl(id, !isPreset);
    ShowControl("UI_SubView_Source", hasSource);

    // A preset alone needs one column.
    PropList const* kept = nullptr;
    // Dialogs with and without a source keep their sizes apart, as one needs about twice the width
    // of the other.
    if (auto* const app = ulk::app::App::GetApp())
        kept = app->GetAppSettings()->GetPropertyList(hasSource ? "ExportSettings" : "PresetSettings");
    int width = hasSource ? 1100 : 480, height = 720;
    // The height is read only when a width was found; otherwise the defaults of 1100 or 480 by 720
    // stand.
    if (kept && kept->GetIntValue("Width", width)) kept->GetIntValue("Height", height);
    SetMinimumSize(460, hasSource ? 560 : 420);
    QWidget* const window = native::GetWidget(*this);
    // A kept size may come from a larger screen. Each side is limited by itself: 1100 by 720 with
    // room for 1024 by 700 opens at 1024 by 700.
    window->resize(QSize(width, height).boundedTo(native::RoomOnScreen(*window)));
}

// Nobody shall set what is then not kept. The list can still be scrolled.
void ExportSettingsDialog::OnlyLook() {
    for (char const* id :
         {"UI_TextEdit_Name", "UI_Popup_Format", "UI_Checkbox_Copy", "UI_TextButton_CopyTo", "UI_Checkbox_Deliver",
          "UI_TextButton_DeliverTo", "UI_Checkbox_Video", "UI_Checkbox_Audio", "UI_Checkbox_Transcode"})
        Control<UI_Node>(id).UI_SetDisabled(true);
    // Disables what lies in the list and not the list itself, so the scroll bar still works.
    Control<UI_ScrollView>("UI_ScrollView_Parameters").GetContentView()->UI_SetDisabled(true);
    // With no OK button left, the former Cancel button is the way out and is labelled Close.
    SetOkButton(nullptr);
    ShowControl("UI_TextButton_OK", false);
    auto& close = Control<UI_TextButton>("UI_TextButton_Cancel");
    close.SetText(ZString("$$$/RWTSettingsUI/Close=Close"));
    close.UI_GainKeyboardFocus();
}

void ExportSettingsDialog::KeepSize() const {
    auto* const app = ulk::app::App::GetApp();
    if (!app) return;
    bool const hasSource = Control<UI_Node>("UI_SubView_Source").UI_IsShown();
    // Has to use the same two names as ShowWhatTheUseNeeds, or the size would not be found again.
    PropList* const kept = app->GetAppSettings()->CreatePropertyList(hasSource ? "ExportSettings" : "PresetSettings");
    RectF const area = UI_GetLocalRectF();
    kept->SetIntValue("Width", int(area.width));
    kept->SetIntValue("Height", int(area.height));
}

// The player stands beside the settings, or above them where there is no room.
void ExportSettingsDialog::PlaceViews() {
    auto& body = Control<UI_SubView>("UI_SubView_Body");
    // The cast is not checked, so the body's layout in the archive must stay a box layout.
    auto* const layout = static_cast<QBoxLayout*>(native::GetWidget(body)->layout());
    bool const hasSource = Control<UI_Node>("UI_SubView_Source").UI_IsShown();
    bool const isWide = hasSource && body.UI_GetLocalRectF().width >= kLeastWidthForTwoColumns;
    layout->setDirection(isWide ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
    // So do the marks beside the kind of range.
    constexpr float kLeastWidthForOneLine = 600;
    // Beside the settings the source gets the rest of the width. A body of 1000 leaves 580, so the
    // marks go below the range; from 1020 on they fit in one line. Stacked, the source has the
    // full width.
    float const sourceWidth = body.UI_GetLocalRectF().width - (isWide ? kSettingsWidth : 0);
    native::GetWidget(Control<UI_Node>("UI_SubView_Source"))
        ->findChild<QBoxLayout*>("rangeLayout")
        ->setDirection(sourceWidth < kLeastWidthForOneLine ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    // Index 0 is the source and 1 the settings. Side by side the source takes all the spare width;
    // stacked, both share the height equally; without a source the settings get everything.
    layout->setStretch(0, hasSource ? 1 : 0);
    layout->setStretch(1, isWide ? 0 : 1);
    QWidget* const settings = native::GetWidget(Control<UI_Node>("UI_SubView_Settings"));
    // An equal least and greatest width fixes the column. Stacked, both limits have to be lifted
    // again, or the settings would stay 420 wide.
    settings->setMinimumWidth(isWide ? kSettingsWidth : 0);
    settings->setMaximumWidth(isWide ? kSettingsWidth : QWIDGETSIZE_MAX);
}

// Writes the whole state into the controls instead of following single changes. Handlers also call
// it when they refuse something, because the control then already shows what the user tried.
void ExportSettingsDialog::Show() {
    // Comes first, as ShowFormats fills the preset popup from mChoice.
    mChoice.SetPreset(mPreset);
    ShowFormats();
    ShowSwitches();
    ShowFolders();
    bool const encodes = mPreset->Transcodes();
    // A preset that only copies has no encoder settings to show.
    ShowControl("UI_ScrollView_Parameters", encodes);
    if (encodes)
        mParameters->Show(mPreset, mSettings.source ? mSettings.source->GetMediaInfo() : BE::IMediaInfoRef(),
                          mSettings.footage);
    if (mSettings.source) ShowRange();
    ShowSummary();
}

void ExportSettingsDialog::ShowFormats() {
    ML::IExporterModuleRef const format = GetFormat();
    auto const at = std::ranges::find(mFormats, format);
    auto& popup = Control<UI_Popup>("UI_Popup_Format");
    // The format of a preset need not be among the visible ones; the popup then gets -1 and
    // selects nothing.
    popup.SetValue(at == mFormats.end() ? -1 : int(at - mFormats.begin()));
    popup.UI_SetDisabled(!mPreset->Transcodes());
    mChoice.FillPopup(Control<UI_Popup>("UI_Popup_Preset"));

    auto& output = Control<UI_HotTextButton>("UI_TextButton_Output");
    File const file(GetOutputPath());
    output.SetText(file.Name());
    output.UI_SetToolTip(file.FullPath());
    // Name and metadata belong to one particular output, so they are hidden for a preset and for
    // several outputs at once.
    bool const isOneOutput = mSettings.use == ExportSettings::kOutput && !mSettings.severalOutputs;
    bool const takesMetadata = (EncoderHost::GetXMPFlags(format) & EncoderHost::kXMPNone) == 0;
    // What an ingest preset makes is named after its source.
    bool const hasName = isOneOutput && !mPreset->IsIngestPreset();
    bool const hasMetadata = isOneOutput && mPreset->Transcodes() && takesMetadata;
    ShowControl("UI_TextButton_Output", hasName);
    ShowControl("UI_TextButton_Metadata", hasMetadata);
    // The label stands for both buttons and stays while one of them is there.
    ShowControl("UI_StaticText_Output", hasName || hasMetadata);
}

// Most formats hold picture and sound. Who does without one of them needs the other.
void ExportSettingsDialog::ShowSwitches() {
    auto const parameters = EncoderHost::GetParameters(GetFormat(), mPreset->GetParams());
    bool const video = mPreset->GetExportsVideo(), audio = mPreset->GetExportsAudio();
    auto const show = [&](char const* id, char const* codec, bool isOn, bool isOtherOn) {
        auto const found = std::ranges::find(parameters, codec, &EncoderHost::Parameter::id);
        // A box appears only where the format can do without this codec, which a filled absent
        // entry tells. A format that must have a picture shows no box for it.
        bool const canGo = found != parameters.end() && !found->absent.empty() && mPreset->Transcodes();
        ShowControl(id, canGo);
        Control<UI_Checkbox>(id).SetChecked(isOn);
        // Locks the last one that is on. With picture on and sound off, the picture box is ticked
        // and locked while the sound box stays free; once sound is on too, both are free.
        Control<UI_Checkbox>(id).UI_SetDisabled(isOn && !isOtherOn);
        return canGo;
    };
    bool const hasVideo = show("UI_Checkbox_Video", "video.codec", video, audio);
    bool const hasAudio = show("UI_Checkbox_Audio", "audio.codec", audio, video);
    ShowControl("UI_StaticText_Export", hasVideo || hasAudio || OffersCopy());
}

void ExportSettingsDialog::ShowFolders() {
    bool const copies = mPreset->CopiesSource(), encodes = mPreset->Transcodes();
    for (char const* id : {"UI_Checkbox_Copy", "UI_StaticText_CopyTo", "UI_Checkbox_Transcode"})
        ShowControl(id, OffersCopy());
    Control<UI_Checkbox>("UI_Checkbox_Copy").SetChecked(copies);
    // The same rule as for picture and sound: copying and encoding cannot both be turned off, so
    // the one that is left alone is locked.
    Control<UI_Checkbox>("UI_Checkbox_Copy").UI_SetDisabled(copies && !encodes);
    Control<UI_Checkbox>("UI_Checkbox_Transcode").SetChecked(encodes);
    Control<UI_Checkbox>("UI_Checkbox_Transcode").UI_SetDisabled(encodes && !copies);
    Control<UI_Checkbox>("UI_Checkbox_Deliver").SetChecked(!mPreset->GetDeliveryFolder().empty());
    auto const show = [this](char const* id, char const* button, UTF16String const& folder) {
        Control<UI_StaticText>(id).SetValue(folder);
        Control<UI_StaticText>(id).UI_SetToolTip(folder);
        // The button only changes a folder that is already set. The first one is chosen by ticking
        // the box.
        ShowControl(button, !folder.empty());
    };
    // Where copying is not offered, an empty folder also hides the button, whatever the preset
    // holds.
    show("UI_StaticText_CopyTo", "UI_TextButton_CopyTo",
         OffersCopy() ? mPreset->GetIngestSettings().copyDestination : UTF16String());
    show("UI_StaticText_DeliverTo", "UI_TextButton_DeliverTo", mPreset->GetDeliveryFolder());
}

void ExportSettingsDialog::ShowSummary() {
    std::vector<UTF16String> parts;
    if (OffersCopy() && mPreset->CopiesSource())
        parts.push_back(ZString("$$$/RWTSettingsUI/CopiesTo=Copies the files to @0",
                                {mPreset->GetIngestSettings().copyDestination}));
    if (mPreset->Transcodes()) {
        EncoderHost::Forecast forecast;
        if (mSettings.source) {
            // With a source the forecast can take its media and footage into account. Without one
            // the encoder is made just to ask for its summary, and it may turn out null.
            forecast = EncoderHost::GetForecast(mPreset, *mSettings.source->GetMediaInfo(), mSettings.footage.get());
        } else {
            Ref<EncoderHost::IEncoder> encoder;
            EncoderHost::CreateEncoderForPreset(mPreset, encoder);
            if (encoder) forecast.summary = encoder->GetSummary();
        }
        parts.push_back(Join({forecast.summary.video, forecast.summary.bitrate}, u", "));
        parts.push_back(forecast.summary.audio);
        if (forecast.bitrate > 0) {
            // The size is reckoned for the chosen stretch and not for the whole source.
            RWTBatch::TimeRange const stretch = GetStretch();
            // A million bits are 125,000 bytes. At 8 Mbit/s, 60 seconds make 60,000,000 bytes, or
            // 60 MB. The pace divides this: at 2 the film lasts half as long and 30 MB remain.
            constexpr double kBytesOfMbit = 125'000;
            parts.push_back(
                FileSizeText(forecast.bitrate * kBytesOfMbit * (stretch.out - stretch.in).Seconds() / GetPace()));
        }
    }
    // Join leaves out empty parts, so an output without sound has no stray dot in its summary.
    Control<UI_StaticText>("UI_StaticText_Summary").SetValue(Join(parts, u"  \u00b7  "));
}

}  // namespace RWTUI
