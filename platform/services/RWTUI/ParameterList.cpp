/*
 * Shows the parameters of a preset as rows of name and control in a scroll view, and reports what
 * the user changes. Show is the way in: MakeEntries describes the rows, ShowEntry makes or reuses
 * their controls, and Layout places them in the order of mOrder. A control's notice goes through
 * Changed, with ChooseSize or TypeNumber where needed, and ends in mChanged as pairs of parameter
 * id and value. The preset itself is not written here; the list takes up a new state with the next
 * Show.
 */
#include "platform/services/RWTUI/ParameterList.h"

#include <QLineEdit>
#include <QWidget>
#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <utility>

#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Forecast.h"
#include "platform/encoding/EncoderHost/PresetTexts.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/controls/Choices.h"

namespace RWTUI {
using namespace qelui::controls;
using EncoderHost::Parameter;
using qelcore::ZString;
using qelcore::utility::StringToNumber, qelcore::utility::UTF8to16;

namespace {
constexpr char const* kWidth = "video.width";
constexpr char const* kHeight = "video.height";
// Known to this list alone: ChooseSize turns it into width and height before anything is reported.
constexpr char const* kSize = "video.size";  // both in one popup
constexpr char const* kOtherSize = "other";
constexpr std::array<std::pair<int, int>, 9> kUsualSizes{{{3840, 2160},
                                                          {2560, 1440},
                                                          {1920, 1080},
                                                          {1280, 720},
                                                          {960, 540},
                                                          {640, 360},
                                                          {720, 576},
                                                          {720, 480},
                                                          {1080, 1920}}};

// Gives the shortest digits that read back as the same number, whatever the locale: 25.0 becomes
// "25". 32 characters are enough for any double.
UTF8String ToText(double number) {
    char text[32];
    return {text, std::to_chars(text, text + sizeof text, number).ptr};
}

UTF16String SizeText(int width, int height) { return EncoderHost::GetFrameSizeLocString({0, 0, width, height}); }
UTF8String SizeValue(int width, int height) { return std::to_string(width) + "x" + std::to_string(height); }

// Numbers stand in their order, also the one that counts when nobody has chosen.
bool ComesAfter(UTF16String const& text, UTF16String const& other) {
    // Whatever begins with a character up to '9' is taken as a number. Numbers compare by value,
    // so 10 comes after 8; a text in letters comes after nothing, which puts "As Source" first in
    // its popup.
    bool const areNumbers = !text.empty() && !other.empty() && text[0] <= u'9' && other[0] <= u'9';
    return areNumbers && StringToNumber<double>(text) > StringToNumber<double>(other);
}
}  // namespace

ParameterList::ParameterList(UI_ScrollView& view, std::function<void(Changes const&)> changed)
    : mView(view), mChanged(std::move(changed)) {}

void ParameterList::Show(EncoderHost::IPresetRef preset, BE::IMediaInfoRef source,
                         Ref<EncoderHost::FootageOverrideSettings> footage) {
    mPreset = preset;
    mSource = source;
    mFootage = footage;
    // Between calls mOrder and mRows hold the same ids. The old order serves to find the focused
    // row, which has to happen before ShowEntry can replace controls.
    std::vector<std::string> const before = std::exchange(mOrder, {});
    auto const chosen = std::ranges::find_if(before, [this](std::string const& id) {
        Ptr<UI_ControlView> const& control = mRows.at(id).control;
        return control && control->UI_HasKeyboardFocus();
    });
    for (Entry const& entry : MakeEntries()) {
        ShowEntry(entry);
        mOrder.push_back(entry.id);
    }
    std::erase_if(mRows, [this](auto const& row) {
        bool const isGone = std::ranges::find(mOrder, row.first) == mOrder.end();
        if (isGone) Remove(row.second);
        return isGone;
    });
    Layout();
    // From a row that is gone the keyboard comes to the one in its place.
    std::size_t const place = std::size_t(chosen - before.begin());
    // If the fourth row had the focus and is gone, the new fourth row gets it. Nothing happens if
    // no row had it, if the row is still there or if the list is now too short; a heading has no
    // control to take it.
    if (chosen == before.end() || mRows.contains(*chosen) || place >= mOrder.size()) return;
    if (auto const& control = mRows.at(mOrder[place]).control) control->UI_GainKeyboardFocus();
}

std::vector<ParameterList::Entry> ParameterList::MakeEntries() const {
    auto const format = EncoderHost::FindExporter(*mPreset);
    std::vector<Parameter> const parameters =
        EncoderHost::GetParameters(format, mPreset->GetParams(), mSource ? mSource->channels : 0);
    std::vector<Entry> entries;
    std::string part;
    bool typesSize = false;
    for (Parameter const& parameter : parameters) {
        // What is not exported has no settings; check boxes say what is.
        bool const isVideo = parameter.id.starts_with("video.");
        if (isVideo ? !mPreset->GetExportsVideo() : !mPreset->GetExportsAudio()) continue;
        // A heading is an entry without values and without a maximum, and ShowEntry knows it by
        // that. The parameters of a part must stand together, or its heading would be added again.
        if (std::string const own = isVideo ? "video" : "audio"; own != part) {
            part = own;
            entries.push_back(
                {own, isVideo ? ZString("$$$/RWTSettingsUI/Video=Video") : ZString("$$$/RWTSettingsUI/Audio=Audio")});
        }
        // The popup stands where the width does. A format that lists a width must also list a
        // height, because the search result is dereferenced, and the height has to come later,
        // because only here is it decided whether both get rows of their own.
        if (parameter.id == kWidth) {
            entries.push_back(MakeSizeEntry(parameter, *std::ranges::find(parameters, kHeight, &Parameter::id)));
            typesSize = entries.back().values[entries.back().chosen].first == kOtherSize;
        }
        if (typesSize || (parameter.id != kWidth && parameter.id != kHeight)) entries.push_back(MakeEntry(parameter));
    }
    return entries;
}

ParameterList::Entry ParameterList::MakeEntry(Parameter const& parameter) const {
    Entry entry{parameter.id, parameter.name, parameter.values};
    if (parameter.values.empty() && parameter.most > 0) {
        entry.number = StringToNumber<double>(UTF8to16(parameter.value));
        entry.least = parameter.least;
        entry.most = parameter.most;
        entry.absent = parameter.absent;
        return entry;
    }
    bool const isCodec = parameter.id.ends_with(".codec");
    if (!parameter.absent.empty() && !isCodec) {
        // The same text twice would be a riddle.
        std::erase_if(entry.values, [&](auto const& choice) { return choice.second == parameter.absent; });
        // With absent "10" and the choices 8, 10 and 12, the 10 is removed above and an entry with
        // an empty value goes in before the 12, so the user still sees 8, 10, 12.
        auto const place = std::ranges::find_if(
            entry.values, [&](auto const& choice) { return !ComesAfter(parameter.absent, choice.second); });
        entry.values.insert(place, {UTF8String(), DescribeAbsent(parameter)});
    }
    auto const choose = [&](UTF8String const& key) {
        auto const found = std::ranges::find(entry.values, key, [](auto const& choice) { return choice.first; });
        entry.chosen = found == entry.values.end() ? 0 : std::size_t(found - entry.values.begin());
        return found != entry.values.end();
    };
    // A value whose choice was removed as a duplicate falls back to the entry with the empty
    // value; where there is none, the first entry is chosen.
    if (!choose(parameter.value)) choose({});
    return entry;
}

ParameterList::Entry ParameterList::MakeSizeEntry(Parameter const& width, Parameter const& height) const {
    Entry entry{kSize, ZString("$$$/RWTSettingsUI/FrameSize=Frame Size")};
    entry.values.emplace_back(UTF8String(), DescribeAbsent(width));
    for (auto const& [wide, high] : kUsualSizes)
        if (wide >= width.least && wide <= width.most && high >= height.least && high <= height.most)
            entry.values.emplace_back(SizeValue(wide, high), SizeText(wide, high));
    entry.values.emplace_back(kOtherSize, ZString("$$$/RWTSettingsUI/OtherSize=Other"));

    if (width.value.empty()) return entry;
    UTF8String const value = width.value + "x" + height.value;
    auto const usual = std::ranges::find(entry.values, value, [](auto const& choice) { return choice.first; });
    // While the user types a size, the popup stays on "Other", the last entry, even if the numbers
    // meet a usual size; otherwise the two fields would vanish as soon as they said 1920 and 1080.
    bool const isUsual = usual != entry.values.end() && !mTypesSize;
    entry.chosen = isUsual ? std::size_t(usual - entry.values.begin()) : entry.values.size() - 1;
    return entry;
}

// "As Source (25 fps)"
UTF16String ParameterList::DescribeAbsent(Parameter const& parameter) const {
    bool const follows = parameter.id == kWidth || parameter.id == "video.rate" || parameter.id == "video.par" ||
                         parameter.id == "audio.channels";
    bool const isValue = !parameter.absent.empty() && parameter.absent.front() <= u'9';  // it says all by itself
    if (!mSource || !follows || isValue) return parameter.absent;
    // The forecast is made from a copy with this parameter cleared, because the label has to say
    // what comes out without a choice even while one is set.
    auto const preset = mPreset->Copy(true);
    preset->GetParams()->Set(parameter.id, {});
    EncoderHost::Forecast const forecast = EncoderHost::GetForecast(preset, *mSource, mFootage.get());
    UTF16String text;
    if (parameter.id == "audio.channels") {
        auto const known = std::ranges::find(parameter.values, std::to_string(forecast.channels),
                                             [](auto const& choice) { return choice.first; });
        if (known != parameter.values.end()) text = known->second;
    } else if (forecast.width == 0) {
        return parameter.absent;
    } else if (parameter.id == "video.rate") {
        text = EncoderHost::GetFPSLocString(forecast.frameRate);
    } else if (parameter.id == "video.par") {
        text = UTF8to16(std::to_string(forecast.pixelAspect.numerator) + ":" +
                        std::to_string(forecast.pixelAspect.denominator));
    } else {
        text = SizeText(forecast.width, forecast.height);
    }
    return text.empty() ? parameter.absent : parameter.absent + u" (" + text + u")";
}

void ParameterList::ShowEntry(Entry const& entry) {
    Row& row = mRows[entry.id];
    row.entry = entry;
    bool const isNumber = entry.most > 0, isHeading = !isNumber && entry.values.empty();
    if (!row.name) {
        row.name = new UI_StaticText;
        row.name->SetTextTruncation(kCutEnd);
        if (isHeading) row.name->SetFontStyleName("Bold");
        mView.GetContentView()->ChildPushBack(row.name);
    }
    row.name->SetValue(isHeading ? entry.name : entry.name + u":");
    if (isHeading) return;

    if (isNumber) {
        auto& edit = GetControl<UI_NumberEdit>(row);
        bool const isSize = entry.id == kWidth || entry.id == kHeight;
        auto* const line = qelui::native::GetWidget(edit)->findChild<QLineEdit*>();
        line->setPlaceholderText(qelui::native::ToQt(entry.absent));
        // The limit starts at 0 and not at the parameter's least, since TypeNumber takes 0 as "not
        // set" and raises other numbers to the least.
        edit.SetLimits(0, entry.most);
        edit.SetDecimals(isSize ? 0 : 2);
        edit.SetValue(entry.number);
    } else if (entry.values.size() == 1) {
        GetControl<UI_StaticText>(row).SetValue(entry.values.front().second);
    } else {
        auto& popup = GetControl<UI_Popup>(row);
        std::vector<UTF16String> texts;
        for (auto const& [value, text] : entry.values) texts.push_back(text);
        // Items are rebuilt only when their texts differ. The values behind them may change all
        // the same, as Changed reads those from the row's entry.
        if (popup.GetItems() != texts) {
            popup.DeleteAllItems();
            for (UTF16String const& text : texts) popup.AddItem(text);
        }
        popup.SetValue(int(entry.chosen));
    }
    row.control->UI_SetAccessibleName(entry.name);
}

template <class Control> Control& ParameterList::GetControl(Row& row) {
    // The control is reused while its type fits; a new row, or one that turns from popup to plain
    // text, gets a new control.
    if (auto* const control = dynamic_cast<Control*>(row.control.get())) return *control;
    UI_SubView* const content = mView.GetContentView();
    if (row.control) content->ChildRemove(row.control.get());
    Ptr<Control> const control = new Control;
    control->UI_SetNodeID(row.entry.id);
    // The handler keeps the id and looks up the row when it fires, so it works with the latest
    // entry.
    control->NotifyWhenChanged([this, id = row.entry.id](qelui::ui::Message*) { Changed(id); });
    row.control = control;
    content->ChildPushBack(control);
    return *control;
}

void ParameterList::Remove(Row const& row) {
    UI_SubView* const content = mView.GetContentView();
    content->ChildRemove(row.name.get());
    if (row.control) content->ChildRemove(row.control.get());
}

void ParameterList::Changed(std::string const& id) {
    Row const& row = mRows.at(id);
    Entry const entry = row.entry;
    if (auto const* const edit = dynamic_cast<UI_NumberEdit const*>(row.control.get()))
        return mChanged(TypeNumber(entry, edit->GetValue()));
    auto const& popup = dynamic_cast<UI_Popup const&>(*row.control);
    UTF8String const value = entry.values.at(std::size_t(popup.GetValue())).first;
    mChanged(id == kSize ? ChooseSize(value) : Changes{{id, value}});
}

ParameterList::Changes ParameterList::ChooseSize(UTF8String const& value) {
    // Set before anything is reported, since MakeSizeEntry reads it in the next Show. Below,
    // "1920x1080" is split at the x, and the empty value clears both parameters.
    mTypesSize = value == kOtherSize;
    if (value.empty()) return {{kWidth, {}}, {kHeight, {}}};
    if (!mTypesSize) {
        auto const middle = value.find('x');
        return {{kWidth, value.substr(0, middle)}, {kHeight, value.substr(middle + 1)}};
    }
    // Whoever types a size begins with the one that he has.
    if (mRows.at(kSize).entry.chosen != 0) return {};
    EncoderHost::Forecast forecast;
    if (mSource) forecast = EncoderHost::GetForecast(mPreset, *mSource, mFootage.get());
    // Without a picture in the forecast the typing starts at 1920 x 1080. Clearing the lowest bit
    // makes both sides even: 853 becomes 852.
    if (forecast.width == 0) std::tie(forecast.width, forecast.height) = std::pair{1920, 1080};
    return {{kWidth, std::to_string(forecast.width & ~1)}, {kHeight, std::to_string(forecast.height & ~1)}};
}

ParameterList::Changes ParameterList::TypeNumber(Entry const& entry, double number) const {
    bool const isSize = entry.id == kWidth || entry.id == kHeight;
    // Zero means "not set". Width and height count as a pair, so clearing one clears both.
    if (number <= 0) return isSize ? Changes{{kWidth, {}}, {kHeight, {}}} : Changes{{entry.id, {}}};
    // With a most of 100, 500 becomes 100. Sides of a frame are then rounded down to even numbers,
    // 1081 to 1080.
    number = std::clamp(number, entry.least, entry.most);
    if (isSize) number = std::floor(number / 2) * 2;
    return {{entry.id, ToText(number)}};
}

void ParameterList::Layout() {
    constexpr float kRow = 30, kControl = 24, kHeadingGap = 6, kNames = 158, kGap = 8, kScrollBar = 14;
    float height = 0;
    // This must add up just as the loop below places the rows: 30 for each, and 6 more for a
    // heading that is not the first. Two headings with three controls between and after them make
    // 156.
    for (std::string const& id : mOrder) height += kRow + (mRows.at(id).control || height == 0 ? 0 : kHeadingGap);
    RectF const view = mView.UI_GetLocalRectF();
    float const width = std::max(kNames * 2, view.width - (height > view.height ? kScrollBar : 0));
    mView.SetContentRectF({0, 0, width, height});

    float top = 0;
    // If the scroll view takes no focus, the loop below walks back to the nearest widget that
    // does, and the first control follows that one.
    QWidget* before = qelui::native::GetWidget(mView);
    for (std::string const& id : mOrder) {
        Row const& row = mRows.at(id);
        if (!row.control && top > 0) top += kHeadingGap;
        row.name->UI_SetLocalRectF({0, top, row.control ? kNames : width, kControl});
        if (row.control) {
            row.control->UI_SetLocalRectF({kNames + kGap, top, width - kNames - kGap, kControl});
            // Tab goes from the controls above down the list, whichever was made first. It passes by what is only read.
            QWidget* const widget = qelui::native::GetWidget(*row.control);
            if (widget->focusPolicy() != Qt::NoFocus) {
                while (before->focusPolicy() == Qt::NoFocus) before = before->previousInFocusChain();
                QWidget::setTabOrder(before, widget);
                before = widget;
            }
        }
        top += kRow;
    }
}

}  // namespace RWTUI
