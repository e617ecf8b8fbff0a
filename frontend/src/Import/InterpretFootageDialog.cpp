/*
 * Shows a modal dialog that sets frame rate, pixel shape, field order and alpha handling for a
 * list of batch groups. Clips are made from the groups first, during a busy wait, and
 * FootageAnalysis sums them up to preset the controls. The groups stay untouched while the dialog
 * is open: GetSettings reads the controls anew for the duration shown as well as for OK.
 * OKButtonChanged then gives each group a record of its own and starts its outputs anew where the
 * pictures are now read differently.
 */
#include "frontend/src/Import/InterpretFootageDialog.h"

#include <algorithm>
#include <array>
#include <boost/algorithm/string/join.hpp>
#include <cmath>
#include <memory>
#include <optional>

#include "frontend/src/Commands/OutputFile.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Import/FootageAnalysis.h"
#include "frontend/src/Queue/SkipHold.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Picture.h"
#include "platform/encoding/EncoderHost/PresetTexts.h"
#include "platform/media/qelmediatypes/Timecode.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"
#include "platform/toolkit/qelvorlan/Vorlan.h"

namespace RWT::Frontend {
namespace {
using namespace qelui::controls;
using EncoderHost::FootageOverrideSettings;
using qelcore::ZString;
using qelcore::utility::NumberToString;
using RWTBatch::IBatchItemGroupRef;
using Clips = std::vector<Ref<BE::IMasterClip>>;

// The place in this table is also the place in the popup: InitializePARGroup fills it in this
// order and GetSettings uses the popup's value as an index here.
constexpr struct {
    PixelAspectRatio ratio;
    char const* name;
} kStandardPARs[] = {
    {kPixelAspectRatio_Square, "$$$/RWT/Frontend/PixAspectSquare=Square Pixels (1.0)"},
    {kPixelAspectRatio_DVNTSC, "$$$/RWT/Frontend/PrjVidPixAspectD1NTSC=D1/DV NTSC (0.9091)"},
    {kPixelAspectRatio_DVNTSCWide, "$$$/RWT/Frontend/PixAspectD1NTSCWideScreen=D1/DV NTSC Widescreen 16:9 (1.2121)"},
    {kPixelAspectRatio_DVPAL, "$$$/RWT/Frontend/PixAspectD1PAL=D1/DV PAL (1.0940)"},
    {kPixelAspectRatio_DVPALWide, "$$$/RWT/Frontend/PixAspectD1PALWide=D1/DV PAL Widescreen 16:9 (1.4587)"},
    {kPixelAspectRatio_Anamorphic, "$$$/RWT/Frontend/PixAspectAnamorphic=Anamorphic 2:1 (2.0)"},
    {kPixelAspectRatio_HDAnamorphic1080, "$$$/RWT/Frontend/PixAspectHDAnamorphic1080=HD Anamorphic 1080 (1.333)"},
    {kPixelAspectRatio_DVCProHD, "$$$/RWT/Frontend/PixAspectDVCProHD=DVCPRO HD (1.5)"},
};
// Popup order as well, as with the pixel ratios.
constexpr std::array kFieldTypes{kFieldType_Progressive, kFieldType_UpperFirst, kFieldType_LowerFirst};

UTF16String CreatePixelAspectRatioString(PixelAspectRatio const& ratio) {
    for (auto const& standard : kStandardPARs)
        if (ratio == standard.ratio) return ZString(standard.name);
    return ZString("$$$/RWT/Frontend/PixAspectRatioOtherTemplate=Other Aspect Ratio (@0)",
                   {NumberToString(double(ratio.numerator) / ratio.denominator, 3)});
}

// The rates of television are no decimal numbers.
FrameRate ToFrameRate(double framesPerSecond) {
    // These rates are fractions, so a typed 29.97 or 23.98 has to be led to the exact constant.
    // 23.98 is 0.004 away from 23.976 and counts as it; 24 is 0.024 away and does not.
    if (EpsilonCompare(framesPerSecond, 29.97, 0.01)) return kFrameRate_VideoNTSC;
    if (EpsilonCompare(framesPerSecond, 59.94, 0.01)) return kFrameRate_VideoNTSC_HD;
    if (EpsilonCompare(framesPerSecond, 23.976, 0.01)) return kFrameRate_23976;
    // A rate is held as ticks per frame, so 25 gives a twenty-fifth of kTicksPerSecond, cut to a
    // whole number. The lower bound of 1 keeps a zero from being the divisor.
    return {std::int64_t(double(kTicksPerSecond) / std::max(framesPerSecond, 1.0))};
}

// One that cannot be read any more takes no part in what the dialog shows.
Clips MakeClips(std::vector<IBatchItemGroupRef> const& groups) {
    // There may be fewer clips than groups, so the two lists must not be matched by index.
    Clips clips;
    for (IBatchItemGroupRef const& group : groups) {
        BE::IMediaInfoRef info;
        BE::ISequenceRef sequence;
        MF::BinaryData settings = group->GetSourceSettings();
        if (!ZKL::ResultSucceeded(group->GetMediaCreator()->CreateMediaInfo(info, settings, sequence))) continue;
        clips.push_back(BE::CreateMasterClip(info));
        // Earlier answers go onto the clip, so that the analysis finds them and the dialog opens
        // with them.
        if (auto const footage = group->GetFootageOverrideSettings())
            EncoderHost::SetInterpretFootageSettings(clips.back(), *footage);
    }
    return clips;
}

class InterpretFootageDialog : public qelvorlan::UI_Vorlan {
public:
    InterpretFootageDialog(UI_Node* parent, std::vector<IBatchItemGroupRef> const& groups, Clips const& clips)
        : UI_Vorlan("InterpretFootageDialog", GetFrontendResMgr(), parent),
          mGroups(groups),
          mClips(clips),
          mFootage(mClips) {}

protected:
    void Initialize() override {
        // The ids are put together from these names: "frameRate" gives "frameRateBox" and
        // "frameRateTitle", and the dialog must have both.
        for (char const* group : {"frameRate", "pixelAspect", "fieldOrder", "alphaChannel"})
            GetUINodePtr<UI_OutlineBox>(std::string(group) + "Box")
                ->SetClipRectForHeaderView(Text((std::string(group) + "Title").c_str()));
        GetView()->SetOkButton(GetUINodePtr<UI_Button>("okButton"), false);
        GetView()->SetCancelButton(GetUINodePtr<UI_Button>("cancelButton"));
        // OKButtonChanged closes the dialog itself, so that a bad rate can leave it open.
        GetUINodePtr<UI_Button>("okButton")->NotifyWhenChanged([this](auto*) { OKButtonChanged(); });
        InitializeFrameRateGroup();
        InitializePARGroup();
        InitializeFieldTypeGroup();
        InitializeAlphaChannelGroup();
    }

private:
    UI_RadioButton* Radio(char const* id) const { return GetUINodePtr<UI_RadioButton>(id); }
    UI_StaticText* Text(char const* id) const { return GetUINodePtr<UI_StaticText>(id); }
    UI_Popup* Popup(char const* id) const { return GetUINodePtr<UI_Popup>(id); }
    UI_Checkbox* Checkbox(char const* id) const { return GetUINodePtr<UI_Checkbox>(id); }
    UI_NumberEdit* RateEdit() const { return GetUINodePtr<UI_NumberEdit>("assumeFrameRateNumericTextEdit"); }

    // ---- frame rate

    void InitializeFrameRateGroup() {
        UI_NumberEdit* const edit = RateEdit();
        edit->SetLimits(1, 999);
        edit->SetDecimals(3);
        edit->SetValue(1);
        // With no rate to choose, the group is greyed and the method ends before it hooks up a
        // handler, so UpdateDuration is not called either.
        if (!mFootage.frameRatesApply || mFootage.sources == 0) {
            Radio("useFrameRateRadioButton")->UI_SetDisabled(true);
            Radio("assumeFrameRateRadioButton")->UI_SetDisabled(true);
            edit->UI_SetDisabled(true);
            Text("assumeFPSStaticText")->UI_SetDisabled(true);
            Checkbox("remove24PDVPulldownCheckbox")->UI_SetDisabled(true);
            Text("durationTitle")->UI_Show(false);
            Text("durationTimecodeStaticText")->UI_Show(false);
            Text("useFrameRateStaticText")->UI_Show(false);
            return;
        }
        // Without a common rate the button gets a text for several files, and UpdateFrameRate
        // leaves the number beside it empty.
        if (!mFootage.fileRate.Get())
            Radio("useFrameRateRadioButton")
                ->SetText(ZString("$$$/RWT/Frontend/Dialogs/UseFrameRateFromFileMulti=Use Frame Rate from File"));
        auto const assumed = mFootage.assumedRate.Get();
        if (assumed) edit->SetValue(assumed->FramesPerSecond());
        // With some of both kinds neither is on, and each source keeps its own.
        Radio("useFrameRateRadioButton")->SetChecked(mFootage.assumedRate.Count() == 0);
        // With three sources of which two have an assumed rate, Count() is 2, neither 0 nor 3, so
        // both buttons stay off and OKButtonChanged keeps the rates as they were. The same holds
        // when all three have one but they differ.
        Radio("assumeFrameRateRadioButton")->SetChecked(assumed && mFootage.assumedRate.Count() == mFootage.sources);

        auto const removesPulldown = mFootage.removesPulldown.Get();
        bool const allCan = mFootage.removesPulldown.Count() == mFootage.sources;
        Checkbox("remove24PDVPulldownCheckbox")->UI_SetDisabled(mFootage.removesPulldown.Count() == 0);
        // Ticked only if the pulldown can be removed from all sources and they agree on it; a
        // mixed answer counts as no. To be usable, the box needs just one such source.
        Checkbox("remove24PDVPulldownCheckbox")->SetChecked(allCan && removesPulldown.value_or(false));

        Radio("useFrameRateRadioButton")->NotifyWhenChanged([this](auto*) { UpdateDuration(); });
        Radio("assumeFrameRateRadioButton")->NotifyWhenChanged([this](auto*) {
            RateEdit()->UI_GainKeyboardFocus();
            UpdateDuration();
        });
        edit->NotifyWhenChanged([this](auto*) { UpdateDuration(); });
        // A rate that is being typed is meant to be used, so the buttons switch first;
        // UpdateDuration reads them through GetSettings.
        edit->NotifyWhenChangedInteractively([this](auto*) {
            Radio("assumeFrameRateRadioButton")->SetChecked(true);
            Radio("useFrameRateRadioButton")->SetChecked(false);
            UpdateDuration();
        });
        Checkbox("remove24PDVPulldownCheckbox")->NotifyWhenChanged([this](auto*) {
            UpdateFrameRate();
            UpdateDuration();
        });
        UpdateFrameRate();
        UpdateDuration();
    }

    // Without the pulldown, four of every five frames are left.
    void UpdateFrameRate() {
        auto const rate = mFootage.fileRate.Get();
        UTF16String text;
        if (rate) {
            // 29.97 becomes 29.97 * 0.8 = 23.976. A rate of zero is shown as n/a, and no common
            // rate as nothing.
            double const left = Checkbox("remove24PDVPulldownCheckbox")->IsChecked() ? 0.8 : 1;
            double const shown = rate->FramesPerSecond() * left;
            text = shown > 0 ? NumberToString(shown, 4) : ZString("$$$/RWT/Frontend/Dialogs/NotApplicable=n/a");
        }
        Text("useFrameRateStaticText")->SetValue(text);
    }

    // The same frames at the rate that is chosen now.
    void UpdateDuration() {
        Text("durationTitle")->UI_Show(mFootage.sources == 1);
        Text("durationTimecodeStaticText")->UI_Show(mFootage.sources == 1);
        if (mFootage.sources != 1) return;
        // mClips may also hold clips that cannot be interpreted, so the source need not be the
        // first. A count of one source must mean that such a clip is there, since the iterator is
        // used directly.
        auto const clip = std::ranges::find_if(mClips, [](auto const& clip) { return CanInterpretFootage(clip); });
        BE::IMediaInfoRef const info = (*clip)->GetMedia()->GetMediaInfo();
        FootageOverrideSettings const said = GetSettings();
        // The current answers are passed beside the media info and not stored on the clip, so
        // Cancel has nothing to take back.
        FrameRate const rate = EncoderHost::SourcePicture(*info, &said).rate;
        // At twice the speed the same frames take half the time: 10 seconds become 5. The result
        // is rounded to the nearest tick.
        TickTime const duration{std::llround(double(info->duration.ticks) / EncoderHost::AssumedSpeed(*info, &said))};
        TimeDisplay const display = GetTimeDisplayForFrameRate(rate, info->dropFrame, kTimeDisplay_2997Drop);
        Text("durationTimecodeStaticText")->SetValue(ZKL::Timecode(duration, rate, display).GetString());
    }

    // ---- shape of pixels, order of fields

    // The file's own value, or one of a list.
    struct Choice {
        char const *useButton, *useText, *conformButton, *popup, *severalKey;
    };
    static constexpr Choice kPixelAspect{"usePixelAspectRatioRadioButton", "usePixelAspectRatioStaticText",
                                         "conformToRadioButton", "conformToPopup",
                                         "$$$/RWT/Frontend/Dialogs/UsePARFromFile=Use Pixel Aspect Ratio from File"};
    static constexpr Choice kFieldOrder{"useFieldTypeRadioButton", "useFieldTypeStaticText",
                                        "conformFieldTypeToRadioButton", "conformFieldTypeToPopup",
                                        "$$$/RWT/Frontend/Dialogs/UseFieldOrderFromFile=Use Field Order from File"};

    // `ofFile` is empty when the files differ. `inPlace`: the one of the list that is used; negative: the file's own.
    void InitializeChoice(Choice const& choice, std::vector<UTF16String> const& names,
                          std::optional<UTF16String> const& ofFile, int inPlace) {
        // The items keep the order of `names`, because GetSettings takes the popup's value as an
        // index. With DV PAL in use `inPlace` is 3: the popup stands at its fourth entry and the
        // conform button is on. With -1 it rests at 0, greyed, and the file's button is on.
        UI_Popup* const popup = Popup(choice.popup);
        popup->DeleteAllItems();
        for (UTF16String const& name : names) popup->AddItem(name);
        popup->SetValue(std::max(inPlace, 0));
        popup->UI_SetDisabled(inPlace < 0);
        if (!ofFile) Radio(choice.useButton)->SetText(ZString(choice.severalKey));
        Text(choice.useText)->SetValue(ofFile.value_or(UTF16String()));
        Radio(choice.useButton)->SetChecked(inPlace < 0);
        Radio(choice.conformButton)->SetChecked(inPlace >= 0);
        Radio(choice.useButton)->NotifyWhenChanged([popup](auto*) { popup->UI_SetDisabled(true); });
        Radio(choice.conformButton)->NotifyWhenChanged([popup](auto*) { popup->UI_SetDisabled(false); });
    }

    void InitializePARGroup() {
        std::vector<UTF16String> names;
        int inPlace = -1;
        // The first of the pair is the file's own ratio, shown beside its button; the second is
        // looked for in the table. Without a common pair, or with a ratio that the table lacks,
        // `inPlace` stays -1 and the file's own is preset.
        auto const common = mFootage.pixelAspect.Get();
        for (auto const& standard : kStandardPARs) {
            // Before push_back the size of `names` is the index that this entry gets.
            if (common && common->second == standard.ratio) inPlace = int(names.size());
            names.push_back(ZString(standard.name));
        }
        InitializeChoice(kPixelAspect, names,
                         common ? std::optional(CreatePixelAspectRatioString(common->first)) : std::nullopt, inPlace);
    }

    void InitializeFieldTypeGroup() {
        std::vector<UTF16String> names;
        int inPlace = -1;
        auto const common = mFootage.fields.Get();
        for (FieldType const fields : kFieldTypes) {
            if (common && common->second == fields) inPlace = int(names.size());
            names.push_back(CreateVideoFieldTypeString(fields));
        }
        InitializeChoice(kFieldOrder, names,
                         common ? std::optional(CreateVideoFieldTypeString(common->first)) : std::nullopt, inPlace);
    }

    // ---- alpha

    void InitializeAlphaChannelGroup() {
        // Ignoring wins over inverting: the second box is ticked only without the first, and
        // greyed with it. Sources that differ count as no.
        bool const ignores = mFootage.ignoresAlpha.Get().value_or(false);
        Checkbox("ignoreAlphaChannelCheckbox")->SetChecked(ignores);
        Checkbox("invertAlphaChannelCheckbox")->SetChecked(!ignores && mFootage.invertsAlpha.Get().value_or(false));
        Checkbox("invertAlphaChannelCheckbox")->UI_SetDisabled(ignores);
        Checkbox("ignoreAlphaChannelCheckbox")->NotifyWhenChanged([this](auto*) {
            Checkbox("invertAlphaChannelCheckbox")->UI_SetDisabled(Checkbox("ignoreAlphaChannelCheckbox")->IsChecked());
        });
    }

    // ---- OK

    // What the dialog says now.
    FootageOverrideSettings GetSettings() const {
        // Serves the preview and OK alike, so the duration shown belongs to what would be stored.
        // The rate is filled in even when it is not to be used; overrideFrameRate says whether it
        // counts.
        FootageOverrideSettings said;
        said.overrideFrameRate = Radio("assumeFrameRateRadioButton")->IsChecked();
        said.overriddenFrameRate = ToFrameRate(RateEdit()->GetValue());
        said.overridePAR = Radio("conformToRadioButton")->IsChecked();
        if (said.overridePAR) said.overriddenPAR = kStandardPARs[Popup("conformToPopup")->GetValue()].ratio;
        said.overrideFieldType = Radio("conformFieldTypeToRadioButton")->IsChecked();
        said.overriddenFieldType =
            said.overrideFieldType ? kFieldTypes[Popup("conformFieldTypeToPopup")->GetValue()] : kFieldType_Unknown;
        said.ignoreAlpha = Checkbox("ignoreAlphaChannelCheckbox")->IsChecked();
        said.invertAlpha = Checkbox("invertAlphaChannelCheckbox")->IsChecked();
        said.removePulldown = Checkbox("remove24PDVPulldownCheckbox")->IsChecked();
        return said;
    }

    void OKButtonChanged() {
        FootageOverrideSettings const said = GetSettings();
        // The number comes straight from the field, because ToFrameRate has already raised the one
        // in `said` to at least 1, which would hide a zero.
        double const framesPerSecond = RateEdit()->GetValue();
        if (said.overrideFrameRate && (framesPerSecond <= 0 || framesPerSecond >= 1000)) {
            Dialogs::DisplayStopMessageBox(
                ZString("$$$/RWT/Frontend/Dialogs/Error=Error"),
                ZString("$$$/RWT/Frontend/Dialogs/InvalidRateMsg=The new frame rate must be greater than zero and less "
                        "than 1000."));
            return;
        }
        // False when neither button is on, as with sources of both kinds; each group then keeps
        // its own earlier rate below.
        bool const hasRate = said.overrideFrameRate || Radio("useFrameRateRadioButton")->IsChecked();

        for (IBatchItemGroupRef const& group : mGroups) {
            // A new record for each group, since the lines below change it to suit that group.
            Ref<FootageOverrideSettings> const record(new FootageOverrideSettings(said));
            auto const before = group->GetFootageOverrideSettings();
            if (!hasRate && before) {
                record->overrideFrameRate = before->overrideFrameRate;
                record->overriddenFrameRate = before->overriddenFrameRate;
            }
            // The pulldown box was greyed in this case, so its tick is no answer of the user.
            if (!mFootage.frameRatesApply && before) record->removePulldown = before->removePulldown;
            // Compared before the new record is set. If the pictures are read as before, the
            // record is stored but the outputs are left alone.
            bool const isReadAlike = EncoderHost::IsReadAlike(before, record);
            // Lives to the end of this round, so it spans both the new settings and the restart of
            // the outputs. It is filled just for a group that is encoding and will be read
            // differently.
            std::optional<InterruptedQueue> interrupted;
            if (!isReadAlike && group->IsEncoding()) interrupted.emplace();
            group->SetFootageOverrideSettings(record);
            if (isReadAlike) continue;
            for (unsigned index = 0; auto const output = group->GetItemAt(index); ++index) StartAnew(*output);
        }
        GetView()->Close(1);
    }

    std::vector<IBatchItemGroupRef> const mGroups;
    // Must stay declared before mFootage, which is built from this member and not from the
    // constructor's argument.
    Clips const mClips;
    FootageAnalysis const mFootage;
};
}  // namespace

void DoInterpretFootageDialog(UI_Node* parent, std::vector<IBatchItemGroupRef>& groups) {
    // The work owns a copy of the groups and shares the clips, so it does not lean on variables of
    // this function. If the wait gives false, no dialog comes up.
    auto const clips = std::make_shared<Clips>();
    if (qelui::utility::WaitForWork([clips, groups] { *clips = MakeClips(groups); }))
        InterpretFootageDialog(parent, groups, *clips).RunModal();
}

UTF16String SummarizeInterpretation(FootageOverrideSettings const& footage) {
    // Alpha and pulldown are left out, so an empty text does not mean that nothing was set.
    std::vector<UTF16String> texts;
    if (footage.overrideFrameRate) texts.push_back(EncoderHost::GetFPSLocString(footage.overriddenFrameRate));
    if (footage.overridePAR) texts.push_back(CreatePixelAspectRatioString(footage.overriddenPAR));
    if (footage.overrideFieldType) texts.push_back(CreateVideoFieldTypeString(footage.overriddenFieldType));
    return boost::algorithm::join(texts, u", ");
}

UTF16String CreateVideoFieldTypeString(FieldType const& fields) {
    switch (fields) {
        case kFieldType_Unknown: return ZString("$$$/RWT/Frontend/VideoFieldTypeInvald=Field Presence Unknown");
        case kFieldType_Progressive:
            return ZString("$$$/RWT/Frontend/VideoFieldTypeNoFields=No Fields (Progressive Scan)");
        case kFieldType_UpperFirst: return ZString("$$$/RWT/Frontend/VideoFieldTypeUpperFirst=Upper Field First");
        case kFieldType_LowerFirst: return ZString("$$$/RWT/Frontend/VideoFieldTypeLowerFirst=Lower Field First");
        case kFieldType_UnknownDominance:
            return ZString("$$$/RWT/Frontend/VideoFieldTypeUnknownDominance=Fields (Unknown Dominance)");
        case kFieldType_Any: return ZString("$$$/RWT/Frontend/VideoFieldTypeAny=Any Field Order");
    }
    return {};
}

// A distance of exactly `epsilon` is too far, so an `epsilon` of 0 gives false even for equal
// numbers.
bool EpsilonCompare(double a, double b, double epsilon) { return epsilon > std::abs(a - b); }

}  // namespace RWT::Frontend
