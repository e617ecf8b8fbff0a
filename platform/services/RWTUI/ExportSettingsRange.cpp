/*
 * Lets the user set which stretch of the source is exported: by kind, by marks in the player or by
 * typed timecodes. FillRanges must run before ShowRange and PickRange, because both use
 * mRangeKinds to translate between kinds and popup indexes. PickRange, TakeMarks and TypeMark
 * write to mSettings.info and then call Show. Stretches are kept as times of the file; they are
 * divided by GetPace for display, and what is typed is multiplied by it.
 */
#include <algorithm>
#include <cmath>
#include <ranges>
#include <tuple>
#include <utility>

#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Picture.h"
#include "platform/services/RWTUI/ExportSettingsDialog.h"

// The stretch of the source that is exported.
namespace RWTUI {
using namespace qelui::controls;
using namespace RWTBatch;
using qelcore::ZString;

namespace {
char const* NameOf(std::int32_t kind) {
    switch (kind) {
        case kRange_SourceInOut: return "$$$/RWTSettingsUI/RangeSource=Source In/Out";
        case kRange_WorkArea: return "$$$/RWTSettingsUI/RangeWorkArea=Work Area";
        case kRange_Custom: return "$$$/RWTSettingsUI/RangeCustom=Custom";
        default: return "$$$/RWTSettingsUI/RangeEntire=Entire Source";
    }
}

// As editors read what is typed, from the right: "3000" and "30:00" are 30 seconds. Where times are counted in frames,
// a number is one of them.
TickTime ReadTime(UTF16String const& typed, FrameRate rate, TimeDisplay display) {
    constexpr std::size_t kFrames = 0, kSeconds = 1, kMinutes = 2, kHours = 3, kMostLetters = 12;
    auto const isDigit = [](char16_t letter) { return letter >= u'0' && letter <= u'9'; };
    auto const separators = std::size_t(typed.size() - std::ranges::count_if(typed, isDigit));
    // Three separators make a whole timecode, which goes to the parser as typed. The limit of
    // twelve letters also keeps the sums below far inside 64 bits.
    if (display == qelmediatypes::kTimeDisplay_Frames || separators >= kHours || typed.size() > kMostLetters)
        return ZKL::Timecode::FromString(typed, rate);

    std::int64_t numbers[kHours + 1]{}, place = 1;
    std::size_t part = kFrames;
    for (char16_t const letter : std::views::reverse(typed)) {
        bool const isFull = separators == 0 && place == 100 && part < kHours;
        if (!isDigit(letter) && letter != u':' && letter != u';' && letter != u'.') return kTime_Invalid;
        // The move to the next part comes before the digit is counted, so that this digit opens
        // the new part at place 1. Without separators two digits fill a part, except the hours,
        // which take all that is left: "1234567" is 1 hour, 23 minutes, 45 seconds and 67 frames.
        if (!isDigit(letter) || isFull) std::tie(part, place) = std::pair{part + 1, 1};
        if (isDigit(letter)) numbers[part] += (letter - u'0') * std::exchange(place, place * 10);
    }
    // 90 seconds are more than a minute.
    std::int64_t const framesPerSecond = std::max(1LL, std::llround(rate.FramesPerSecond()));
    // Carries go upwards from the frames, so a part must be complete before it is divided: at 25
    // frames a second "9030" is 90 seconds and 30 frames, which become 0:01:31:05.
    numbers[kSeconds] += numbers[kFrames] / framesPerSecond;
    numbers[kMinutes] += numbers[kSeconds] / 60;
    numbers[kHours] += numbers[kMinutes] / 60;
    bool const drops =
        display == qelmediatypes::kTimeDisplay_2997Drop || display == qelmediatypes::kTimeDisplay_5994Drop;
    qelcore::UTF16OutputStream time;
    time << numbers[kHours] << u':' << numbers[kMinutes] % 60 << u':' << numbers[kSeconds] % 60 << (drops ? u';' : u':')
         << numbers[kFrames] % framesPerSecond;
    // Empty text would come out as time zero and move the mark, so it counts as invalid.
    return typed.empty() ? kTime_Invalid : ZKL::Timecode::FromString(time.Text(), rate);
}
}  // namespace

void ExportSettingsDialog::FillRanges() {
    for (std::int32_t const kind : {kRange_Entire, kRange_SourceInOut, kRange_WorkArea, kRange_Custom}) {
        TimeRange const& range = mSettings.info.ranges[std::size_t(kind)];
        bool const isGiven = kind == kRange_SourceInOut || kind == kRange_WorkArea;
        if (isGiven && range.in == range.out) continue;
        mRangeKinds.push_back(kind);
        Control<UI_Popup>("UI_Popup_Range").AddItem(ZString(NameOf(kind)));
    }
}

// Frames are what people mark. Sound has none, so a usual rate serves.
FrameRate ExportSettingsDialog::GetMarkRate() const {
    FrameRate const rate =
        EncoderHost::InterpretMediaInfo(mSettings.source->GetMediaInfo(), mSettings.footage.get())->frameRate;
    bool const hasRate = rate.ticks > 0 && rate != kFrameRate_None;
    return hasRate ? rate : qelmediatypes::GetFrameRateForTimeDisplay(mSettings.timeDisplay);
}

// How many times faster than its file says the user wants the source to be read. All stretches are times of the file.
double ExportSettingsDialog::GetPace() const {
    return EncoderHost::AssumedSpeed(*mSettings.source->GetMediaInfo(), mSettings.footage.get());
}

UTF16String ExportSettingsDialog::ToTimecode(TickTime time) const {
    // At a pace of 2, ten seconds of the file are shown as five.
    TickTime const shown{std::llround(double(time.ticks) / GetPace())};
    return ZKL::Timecode(shown, GetMarkRate(), mSettings.timeDisplay).GetString();
}

TimeRange ExportSettingsDialog::GetStretch() const {
    TimeRange const range = mSettings.info.GetRange();
    // Equal in and out stand for no limits, so callers get the source from zero to its end.
    return range.in == range.out ? TimeRange{kTime_Zero, mSettings.source->GetDuration()} : range;
}

void ExportSettingsDialog::ShowRange() {
    auto const kind = std::ranges::find(mRangeKinds, mSettings.info.rangeKind);
    Control<UI_Popup>("UI_Popup_Range").SetValue(kind == mRangeKinds.end() ? 0 : int(kind - mRangeKinds.begin()));
    // A stretch means something in its own source only, and files are copied whole.
    bool const hasStretch = !mSettings.severalSources && mPreset->Transcodes();
    ShowControl("UI_SubView_Range", hasStretch);
    mPlayer->SetTakesMarks(hasStretch);
    // The player gets the range itself and not the stretch: equal marks are how TakeMarks
    // recognises the whole source.
    TimeRange const stretch = GetStretch(), marked = hasStretch ? mSettings.info.GetRange() : TimeRange();
    mPlayer->SetMarks(marked.in, marked.out);
    Control<UI_TextEdit>("UI_TextEdit_In").SetValue(ToTimecode(stretch.in));
    Control<UI_TextEdit>("UI_TextEdit_Out").SetValue(ToTimecode(stretch.out));
    Control<UI_StaticText>("UI_StaticText_Duration")
        .SetValue(ZString("$$$/RWTSettingsUI/Duration=Duration: @0", {ToTimecode(stretch.out - stretch.in)}));
}

void ExportSettingsDialog::PickRange() {
    // Read before the kind changes, because an empty custom range begins with what was in force:
    // after a work area from 10 to 20 seconds it is also 10 to 20.
    TimeRange const before = GetStretch();
    mSettings.info.rangeKind = mRangeKinds.at(std::size_t(Control<UI_Popup>("UI_Popup_Range").GetValue()));
    TimeRange& custom = mSettings.info.ranges[kRange_Custom];
    if (mSettings.info.rangeKind == kRange_Custom && custom.in == custom.out) custom = before;
    mPlayer->SetPosition(GetStretch().in);
    Show();
}

// Without marks it is the whole source again.
void ExportSettingsDialog::TakeMarks() {
    auto const [in, out] = mPlayer->GetMarks();
    mSettings.info.rangeKind = in == out ? kRange_Entire : kRange_Custom;
    mSettings.info.ranges[kRange_Custom] = {in, out};
    Show();
}

void ExportSettingsDialog::TypeMark(UI_TextEdit* edit) {
    FrameRate const rate = GetMarkRate();
    TickTime typed = ReadTime(edit->GetValue(), rate, mSettings.timeDisplay);
    if (typed != kTime_Invalid) typed.ticks = std::llround(double(typed.ticks) * GetPace());
    TimeRange stretch = GetStretch();
    TickTime const end = mSettings.source->GetDuration(), frame{std::llround(double(rate.ticks) * GetPace())};
    bool const isIn = edit == &Control<UI_TextEdit>("UI_TextEdit_In");
    // The inner max and min keep the limits of each clamp in order when the source is shorter than
    // a frame. With in at 4 s, 25 fps and a pace of 1, an out typed as 2 s becomes 4.04 s. Invalid
    // text leaves the range and its kind alone.
    if (typed != kTime_Invalid) {
        // At least one frame is left.
        if (isIn)
            stretch.in = std::clamp(typed, kTime_Zero, std::max(kTime_Zero, stretch.out - frame));
        else
            stretch.out = std::clamp(typed, std::min(end, stretch.in + frame), end);
        mSettings.info.rangeKind = kRange_Custom;
        mSettings.info.ranges[kRange_Custom] = stretch;
    }
    // The last picture may be shorter than a frame, or longer.
    constexpr TickTime kHair{kTicksPerSecond / 500};
    // The stretch ends at its out mark, so the picture there would be the one after it; 2 ms
    // earlier is still the last one.
    mPlayer->SetPosition(isIn ? stretch.in : std::max(stretch.in, stretch.out - kHair));
    Show();
}

}  // namespace RWTUI
