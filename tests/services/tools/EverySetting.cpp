// Goes through all that the export settings offer, also in odd orders, encodes a short film with each, and compares
// the result with what the dialog showed at the end: `every_setting` for all formats, `every_setting WebM 50` for one,
// with 50 of the odd orders.
#include <QApplication>
#include <QMainWindow>
#include <algorithm>
#include <clocale>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <iostream>
#include <random>
#include <sstream>

#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/services/RWTUI/SettingsDialog.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"

using namespace qelui::controls;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;
using qelui::testhelp::Answers, qelui::testhelp::User;

namespace {
using Texts = std::map<std::string, std::string>;

// The size of the picture that Source makes. Compare takes it as the upper limit for pictures
// fitted into a box, so it has to change together with the size in the filter text below.
constexpr int kWidth = 320, kHeight = 240;
// The picture part is five frames, 0.2 s at 25 a second, with noise that changes from frame to
// frame. The two noises have different seeds, which is what makes the channels differ.
std::string Source() {
    // A second of sound, since bitrates need some time to show, in two channels: alike, they would need no more than
    // one.
    return support::MakeClip("every-setting.mov", {"-f",
                                                   "lavfi",
                                                   "-i",
                                                   "testsrc2=d=0.2:s=320x240:r=25,noise=alls=8:allf=t",
                                                   "-f",
                                                   "lavfi",
                                                   "-i",
                                                   "anoisesrc=d=1:r=48000:a=0.3:seed=1",
                                                   "-f",
                                                   "lavfi",
                                                   "-i",
                                                   "anoisesrc=d=1:r=48000:a=0.3:seed=2",
                                                   "-filter_complex",
                                                   "[1][2]join=inputs=2:channel_layout=stereo[sound]",
                                                   "-map",
                                                   "0",
                                                   "-map",
                                                   "[sound]",
                                                   "-c:v",
                                                   "mpeg4",
                                                   "-q:v",
                                                   "1",
                                                   "-c:a",
                                                   "pcm_s16le"});
}

// These are the IDs of the controls and also the keys of what ReadSettings returns. TryEachChoice
// works through them in this order, so the codec comes before the settings that depend on it, and
// the size before the width and height that go with "Other".
constexpr std::array kSettings{"video.codec",   "video.profile", "video.size",  "video.width",  "video.height",
                               "video.fit",     "video.par",     "video.rate",  "video.fields", "video.bitrate",
                               "video.max",     "video.quality", "audio.codec", "audio.rate",   "audio.channels",
                               "audio.bitrate", "audio.bits"};

// What the user does to one setting: the text that he picks or types.
struct Step {
    // A text and not an index, because the same item can stand at another place once a different
    // setting has changed the list. For a number field, an empty text clears it.
    std::string id, text;
};

// What can be picked or typed now. The result is empty if the control is missing or only displays
// a text, and callers then skip the setting.
std::vector<std::string> Choices(UI_Dialog& dialog, std::string const& id) {
    // A number field has no list of its own, so its values stand here. One without an entry makes
    // at() throw, so a new number field needs a line. The empty texts between the bitrates leave
    // that field blank in every second round.
    static std::map<std::string, std::vector<std::string>> const typed{
        {"video.width", {"480", "130", "270"}},
        {"video.height", {"270", "20", "486"}},
        {"video.bitrate", {"", "2", "", "0,7", "", "900"}},
        {"video.max", {"3", "", "1", "900"}}};
    auto const node = dialog.GetNodeForID(id.c_str());
    if (dynamic_cast<UI_NumberEdit*>(node.get())) return typed.at(id);
    std::vector<std::string> texts;
    if (auto* const popup = dynamic_cast<UI_Popup*>(node.get()))
        for (UTF16String const& item : popup->GetItems()) texts.push_back(UTF16to8(item));
    return texts;
}

// False: this setting, or this choice, is not there now.
bool Do(UI_Dialog& dialog, Step const& step) {
    // A missing control needs no check of its own: dynamic_cast of a null pointer gives null, so
    // both casts fail and the result is false.
    auto const node = dialog.GetNodeForID(step.id.c_str());
    if (auto* const popup = dynamic_cast<UI_Popup*>(node.get())) {
        int const item = popup->FindStringExact(UTF8to16(step.text));
        if (item >= 0) User::Pick(*popup, item);
        return item >= 0;
    }
    if (!dynamic_cast<UI_NumberEdit*>(node.get())) return false;
    User::Type(*node, UTF8to16(step.text));
    // Leaves the field, as a user does on the way to the next setting.
    User::Press(Qt::Key_Tab);
    return true;
}

// Only controls that are there now get a key. Compare relies on this: it takes a missing key as
// "not shown" and checks nothing, while an empty text means a field that is shown but blank. A
// number of zero or less counts as blank. A popup with nothing selected makes at() throw.
Texts ReadSettings(UI_Dialog& dialog) {
    Texts shown;
    for (char const* id : kSettings) {
        auto const node = dialog.GetNodeForID(id);
        if (auto const* popup = dynamic_cast<UI_Popup const*>(node.get()))
            shown[id] = UTF16to8(popup->GetItems().at(std::size_t(popup->GetValue())));
        else if (auto const* edit = dynamic_cast<UI_NumberEdit const*>(node.get()))
            shown[id] = edit->GetValue() > 0 ? (std::ostringstream() << edit->GetValue()).str() : "";
        else if (auto const* text = dynamic_cast<UI_StaticText const*>(node.get()))
            shown[id] = UTF16to8(text->GetValue());
    }
    return shown;
}

// Opens the dialog, does this in it, and accepts.
EncoderHost::IPresetRef Edit(EncoderHost::IPresetRef const& preset, std::function<void(UI_Dialog&)> act) {
    // Made once and shared by all dialogs, since only the settings differ from film to film.
    static BE::ISequenceRef const source = hosttest::TestJob(Source()).sequence;
    RWT::ExportSettings settings;
    settings.preset = preset;
    settings.source = source;
    settings.outputPath = u"/tmp/film.mp4";
    Answers answers;
    // This runs while RunModal below is waiting, so the references it captures are still alive. It
    // must be set up before that call, or nobody would press OK.
    answers.Dialog([&](UI_Dialog& dialog) {
        dialog.UI_SetGlobalStructureRect({0, 0, 1100, 1000});  // else the hand would have to scroll
        // Lets the new size take effect before anything is clicked.
        qelui::testhelp::RunEvents();
        act(dialog);
        User::Click(*dialog.GetTypedControlForID<UI_TextButton>("UI_TextButton_OK"));
    });
    auto const dialog = ZKL::CreateClassInstanceRef(kRWTSettingsUIClassID).Query<RWT::IRWTSettingsDlg>();
    // The result is not needed. What the user did is in settings.preset, which the dialog has
    // updated by now.
    std::ignore = dialog->RunModal(nullptr, {}, settings);
    return settings.preset;
}

// "As Source (320x240)" says "320x240".
std::string Meant(std::string const& text) {
    // Expects the bracket to close at the very end. In "As Source (320x240)" it opens at 10 of 19
    // characters, so 19 - 10 - 2 = 7 characters are taken from 11 on. A text without a bracket
    // comes back whole.
    auto const open = text.find('(');
    return open == text.npos ? text : text.substr(open + 1, text.size() - open - 2);
}

// Reads the number at the start and ignores what follows, so "320x240" gives 320 and an empty text
// 0. atof follows the locale, which is why main sets the numeric one to "C".
double Number(std::string const& text) { return std::atof(text.c_str()); }
// "64:45", "30000/1001"
double Quotient(std::string const& text) {
    // These values stay if the text ends early: "25" gives 25 / 1, and an empty text 0 / 1. Any
    // single character may divide, so "64:45" gives 1.422 and "30000/1001" 29.97.
    double over = 0, under = 1;
    char divider = 0;
    std::istringstream(text) >> over >> divider >> under;
    return over / under;
}
// A missing key reads as empty and is not added to the map.
std::string Get(Texts const& texts, std::string const& key) {
    auto const found = texts.find(key);
    return found == texts.end() ? std::string() : found->second;
}

// The names that ffprobe has for codecs and profiles.
Texts const kNames{
    {"H.264", "h264"},        {"HEVC", "hevc"},   {"ProRes", "prores"}, {"DNxHR", "dnxhd"}, {"MPEG-2", "mpeg2video"},
    {"VP9", "vp9"},           {"AV1", "av1"},     {"GIF", "gif"},       {"PNG", "png"},     {"TIFF", "tiff"},
    {"JPEG", "mjpeg"},        {"DPX", "dpx"},     {"AAC", "aac"},       {"MP3", "mp3"},     {"Opus", "opus"},
    {"MPEG Layer II", "mp2"}, {"AC-3", "ac3"},    {"422", "Standard"},  {"422 HQ", "HQ"},   {"422 LT", "LT"},
    {"422 Proxy", "Proxy"},   {"HQ", "DNXHR HQ"}, {"SQ", "DNXHR SQ"},   {"LB", "DNXHR LB"}, {"HQX", "DNXHR HQX"}};
// A name without an entry is taken to be the same in ffprobe and comes back unchanged. The table
// is asked just once, so "422 HQ" becomes "HQ" and does not go on to "DNXHR HQ".
std::string NameOf(std::string const& text) {
    std::string const name = Get(kNames, text);
    return name.empty() ? text : name;
}

// For numbered pictures, the probe and the bytes are those of the first one only. isLarge marks a
// film that was cut short, about which Compare asks less.
struct Film {
    hosttest::Probe probe;
    bool isStill = false, isLarge = false;
    double bytes = 0;
};

Film Encode(EncoderHost::IPresetRef const& preset) {
    Film film;
    hosttest::TestJob job(Source());
    // Of large ones, whose encode takes long, two pictures say enough.
    film.isLarge = std::atoi(preset->GetParams()->Get("video.width").c_str()) > 1920;
    // 0.08 s, which is two pictures at the 25 a second of the source.
    if (film.isLarge) job.out = {kTicksPerSecond / 25 * 2};
    std::string path = hosttest::Encode(preset, job);
    // Formats that write single pictures leave no file under the plain name but numbered ones
    // beside it: "film.png" becomes "film_00001.png". If that is missing too, file_size throws at
    // the latest, and Try reports it.
    film.isStill = !std::filesystem::exists(path);
    if (film.isStill) path.insert(path.rfind('.'), "_00001");
    film.probe = hosttest::ProbeFile(path);
    film.bytes = double(std::filesystem::file_size(path));
    return film;
}

// Where the film is not what the dialog showed.
std::vector<std::string> Compare(Texts const& shown, Film const& film) {
    std::vector<std::string> faults;
    // These names go by the order of the members in Probe, so a change of order there would mix
    // them up here.
    auto const& [video, audio, format, chapters] = film.probe;
    // Collects the fault and goes on, so that one film can show several.
    auto const expect = [&](char const* id, bool isSo, std::string const& found) {
        if (!isSo) faults.push_back(std::string(id) + " showed \"" + Get(shown, id) + "\", the film has " + found);
    };
    // For texts that must agree exactly. A setting that the dialog did not show is passed over.
    auto const same = [&](char const* id, std::string const& wanted, std::string const& found) {
        if (shown.contains(id)) expect(id, wanted == found, found);
    };
    same("video.codec", NameOf(Get(shown, "video.codec")), Get(video, "codec_name"));
    same("video.profile", NameOf(Get(shown, "video.profile")), Get(video, "profile"));
    if (shown.contains("video.size")) {
        std::string size = Meant(Get(shown, "video.size"));
        if (size == "Other") size = Get(shown, "video.width") + "x" + Get(shown, "video.height");
        // Number stops at the x, so "320x240" gives 320 from the start and 240 from behind the x.
        int const width = int(Number(size)), height = int(Number(size.substr(size.find('x') + 1)));
        int const filmWidth = int(Number(Get(video, "width"))), filmHeight = int(Number(Get(video, "height")));
        // A fitted picture may be smaller than its box, so there only the limits are checked. A
        // box of 130x270 is turned to 270x130, and the picture may then be at most 270 wide and
        // 130 high. One of 480x486 is larger than the source, so 320x240 is the limit: the picture
        // is not enlarged.
        std::string const found = Get(video, "width") + "x" + Get(video, "height");
        // A box is turned to the shape of the picture.
        if (Get(shown, "video.fit").starts_with("Fit Inside"))
            expect("video.size",
                   filmWidth <= std::min(std::max(width, height), kWidth) &&
                       filmHeight <= std::min(std::min(width, height), kHeight),
                   found);
        else
            expect("video.size", filmWidth == width && filmHeight == height, found);
    }
    // Single pictures have no rate to compare. For films, 0.01 is wide enough for a rounded 23.98
    // against 24000/1001, which differ by 0.004, and narrow enough to tell 29.97 from 30.
    if (!film.isStill) {
        // The last picture of this one has no duration, so that a few say nothing about the rate.
        if (shown.contains("video.rate") && !film.isLarge && Get(video, "codec_name") != "gif")
            expect("video.rate",
                   std::abs(Number(Meant(Get(shown, "video.rate"))) - Quotient(Get(video, "r_frame_rate"))) < 0.01,
                   Get(video, "r_frame_rate"));
        std::string const ratio = Get(video, "sample_aspect_ratio");
        // Some files hold the size of the whole picture instead, in whole pixels.
        if (shown.contains("video.par") && ratio != "N/A")
            expect("video.par", std::abs(Quotient(Meant(Get(shown, "video.par"))) / Quotient(ratio) - 1) < 0.004,
                   ratio);
    }
    // Empty if the dialog has no such setting, and then none of the three checks below applies.
    std::string const fields = Get(shown, "video.fields");
    std::string order = Get(video, "field_order");
    // Only in this format ffmpeg calls the lower one like this when it comes first.
    if (order == "tb" && Get(format, "format_name") == "mxf") order = "bb";
    if (fields == "Upper Field First") expect("video.fields", order == "tt" || order == "tb", order);
    if (fields == "Lower Field First") expect("video.fields", order == "bb" || order == "bt", order);
    // A file that says nothing about fields counts as progressive.
    if (fields == "Progressive") expect("video.fields", order == "progressive" || order == "unknown", order);

    // PCM has no single name in ffprobe: the bits are part of it, so "16" gives "pcm_s16le". This
    // is also the only place where audio.bits is checked.
    same("audio.codec",
         Get(shown, "audio.codec") == "PCM" ? "pcm_s" + Get(shown, "audio.bits") + "le"
                                            : NameOf(Get(shown, "audio.codec")),
         Get(audio, "codec_name"));
    // The dialog shows kHz and ffprobe gives Hz: 44.1 becomes 44100. The tolerance of 1 Hz is for
    // the rounding.
    if (shown.contains("audio.rate"))
        expect("audio.rate", std::abs(Number(Get(shown, "audio.rate")) * 1000 - Number(Get(audio, "sample_rate"))) < 1,
               Get(audio, "sample_rate"));
    // "As Source (Stereo)" is first cut to "Stereo". A text that is missing here gives an empty
    // number and so shows up as a fault.
    static Texts const channels{{"Mono", "1"}, {"Stereo", "2"}, {"5.1", "6"}};
    same("audio.channels", Get(channels, Meant(Get(shown, "audio.channels"))), Get(audio, "channels"));
    // What follows is about amounts of data, for which 0.08 s is too short.
    if (film.isLarge) return faults;
    // Zero if the file does not state the rate, and then the check of the bitrate is left out.
    // Otherwise 192 passes with anything between 144 and 240.
    double const kbps = Number(Get(audio, "bit_rate")) / 1000;
    // At the end of the scale, a single channel does not always need all that it may have.
    if (shown.contains("audio.bitrate") && kbps > 0)
        expect("audio.bitrate", std::abs(kbps / Number(Get(shown, "audio.bitrate")) - 1) < 0.25, std::to_string(kbps));
    // A player holds a second of film, which so short a one may use up at once, beside what arrives meanwhile.
    double const limit = Number(Get(shown, "video.max")), sound = kbps > 0 ? kbps : Number(Get(shown, "audio.bitrate"));
    // The sound lasts one second, so its kbps divided by 1000 are also its megabits. The limit is
    // for the picture alone, hence the subtraction.
    double const megabits = film.bytes * 8 / 1'000'000 - sound / 1000;
    // With a limit of 3 and a film of 1 s, this is 2, so the picture may take up to 6.1 Mbit. A
    // blank limit reads as 0 and is not checked.
    double const seconds = 1 + Number(Get(format, "duration"));
    if (limit > 0) expect("video.max", megabits < limit * seconds + 0.1, std::to_string(megabits) + " Mbit");
    return faults;
}

// All films of one format. Each starts from the same first preset and not from the result of the
// one before, so the steps that Report prints are all it takes to get there again.
class Tour {
public:
    explicit Tour(ML::IExporterModuleRef const& format)
        : mName(UTF16to8(format->GetDisplayName())), mPreset(RWTBatch::GetFirstPreset(format)) {}

    // Each film has another choice of every setting, until each codec has had all of them; of the long scales of
    // quality it is every fourth step or so.
    void TryEachChoice() {
        // Enough for any list of up to 16 choices to be gone through once per codec. The number of
        // codecs is known only when the first dialog is open, so the end of the loop moves during
        // the first round: with three codecs it goes from 16 to 48.
        constexpr std::size_t kRounds = 16;
        for (std::size_t round = 0, codecs = 1; round < kRounds * codecs; ++round) {
            Try([&](UI_Dialog& dialog, std::vector<Step>& done) {
                for (std::size_t i = 0; i < kSettings.size(); ++i) {
                    std::string const id = kSettings[i];
                    // Asked again for each setting, since the ones before may have changed what
                    // this one offers.
                    auto const choices = Choices(dialog, id);
                    if (choices.empty()) continue;
                    // Adding i keeps lists of the same length from moving in step, so that more
                    // combinations turn up.
                    std::size_t choice = (round + i) % choices.size();
                    // Spreads the 16 rounds over the whole list, both ends included: of 52 choices
                    // it takes 0, 3, 6, 10 and so on up to 51.
                    if (choices.size() > kRounds) choice = round % kRounds * (choices.size() - 1) / (kRounds - 1);
                    // Must come last, since it overrides the two lines above: the codec stays the
                    // same for 16 rounds, then the next one follows. The comma also stores how
                    // many there are, for the loop outside.
                    if (id == "video.codec") choice = round / kRounds, codecs = choices.size();
                    Do(dialog, {id, choices[choice]});
                    done.push_back({id, choices[choice]});
                }
            });
        }
    }

    // One setting, some others, and the first one again as it was.
    void TryOddOrders(int count) {
        // A fixed seed gives the same orders in each run, so a fault can be found again. The plain
        // remainder below keeps them independent of the standard library, unlike its
        // distributions.
        std::mt19937 random(20);
        auto const one = [&](auto const& list) { return list.at(random() % list.size()); };
        for (int i = 0; i < count; ++i) {
            Try([&](UI_Dialog& dialog, std::vector<Step>& done) {
                // Counts only the steps that could be done. A setting that is not there now just
                // leads to another draw.
                while (done.size() < 5) {
                    std::string const id = one(kSettings);
                    auto const choices = Choices(dialog, id);
                    // The check for an empty list must come first, as one() would divide by zero.
                    // What gets noted is how the dialog shows the value afterwards, which can
                    // differ from what was typed.
                    if (!choices.empty() && Do(dialog, {id, one(choices)}))
                        done.push_back({id, Get(ReadSettings(dialog), id)});
                }
                // By now the other steps may have taken this choice away. Then it is left out, and
                // the film is made from the five steps alone.
                if (Do(dialog, done.front())) done.push_back(done.front());
            });
        }
    }

    int GetFaults() const { return mFaults; }
    int GetFilms() const { return mFilms; }

private:
    // One film from start to end: the dialog, the encode and the comparison. act does the steps
    // and notes them in done, which is needed only for the report.
    void Try(std::function<void(UI_Dialog&, std::vector<Step>& done)> act) {
        std::vector<Step> done;
        Texts shown;
        auto const preset = Edit(mPreset, [&](UI_Dialog& dialog) {
            act(dialog, done);
            // Read after the last step and just before Edit presses OK, so this is what the user
            // would have agreed to.
            shown = ReadSettings(dialog);
        });
        // Counted before the encode, so films that fail are in the number too.
        ++mFilms;
        // An encode that fails is a fault like the others and does not end the tour.
        try {
            for (std::string const& fault : Compare(shown, Encode(preset))) Report(done, fault);
        } catch (std::exception const& error) {
            // A picture that keeps its shape in a narrow box can be too small for the codec, which users are told.
            static std::string const tooSmall =
                "no command: " + std::to_string(unsigned(EncoderHost::kExport_PictureTooSmall));
            if (error.what() != tooSmall) Report(done, std::string(error.what()).substr(0, 400));
        }
    }

    // Prints the steps in their order, so that the film can be made again by hand. endl writes it
    // out at once, so it is not lost if a later film crashes the program.
    void Report(std::vector<Step> const& steps, std::string const& fault) {
        ++mFaults;
        std::cout << mName;
        for (Step const& step : steps) std::cout << " | " << step.id << " = " << step.text;
        std::cout << "\n    " << fault << std::endl;
    }

    std::string const mName;
    EncoderHost::IPresetRef const mPreset;
    int mFaults = 0, mFilms = 0;
};
}  // namespace

int main(int argc, char** argv) {
    // Qt reads this when the application is constructed, so it has to be set before.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qInstallMessageHandler([](QtMsgType, QMessageLogContext const&, QString const&) {});  // on what it cannot raise
    support::PrivateHome const home;
    QApplication application(argc, argv);
    // After the application, because on Unix its constructor takes over the locale of the system.
    // With a decimal comma, atof would read "0.7" as 0.
    std::setlocale(LC_NUMERIC, "C");
    QMainWindow main;
    Ptr<qelui::ui::OS_Window> const window = new qelui::ui::OS_Window;
    qelui::native::SetWidget(*window, &main);
    main.show();

    int faults = 0;
    for (ML::IExporterModuleRef const& format : EncoderHost::GetVisibleExporters()) {
        std::string const name = UTF16to8(format->GetDisplayName());
        // The name must be just as the dialogs display it, capitals included.
        if (argc > 1 && name != argv[1]) continue;
        Tour tour(format);
        tour.TryEachChoice();
        tour.TryOddOrders(argc > 2 ? std::atoi(argv[2]) : 30);
        std::cout << name << ": " << tour.GetFilms() << " films, " << tour.GetFaults() << " faults" << std::endl;
        faults += tour.GetFaults();
    }
    // Not the number itself: Unix keeps only the lowest eight bits of it, so 256 faults would look
    // like success.
    return faults > 0;
}
