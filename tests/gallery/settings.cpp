/*
 * Opens the settings dialog five times with different settings and saves a picture of each into a
 * folder. Show starts a timer and runs the dialog modally, and the hook installed in main takes
 * over from there: it prints the opening time, resizes, grabs and ends the dialog. The hook has to
 * be installed before the first Show. It refers to the local size and number, so changes between
 * two calls reach it.
 */
#include <QApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QMainWindow>
#include <QWidget>
#include <clocale>
#include <cstdio>
#include <string>

#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/services/RWTUI/SettingsDialog.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/dialogs/ModalHook.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "tests/support/Clips.h"

using qelcore::utility::UTF8to16;
using RWT::ExportSettings;

namespace {
EncoderHost::IPresetRef Preset(std::u16string const& name) {
    return EncoderHost::FileBasedPresetHandler::ReadPresetFromFile(
        qelcore::filesupport::commondirs::ResourcesDir().FullPath() + u"/presets/" + name + u".epr");
}

BE::ISequenceRef Source(std::string const& path) {
    BE::IMediaInfoRef info;
    std::ignore = BE::ReadMediaInfo(UTF8to16(path), info);
    return BE::SequenceFactory::CreateSequence(info);
}

// Started by Show and read in the modal hook, so it covers creating the dialog as well as opening
// it.
QElapsedTimer sOpening;

// The settings are taken by value, so the output path set here does not reach the caller's object.
void Show(ExportSettings settings, UTF16String const& title = {}) {
    sOpening.start();
    settings.outputPath = u"/home/someone/Videos/Our holidays by the sea, the long version.mp4";
    auto const dialog = ZKL::CreateClassInstanceRef(kRWTSettingsUIClassID).Query<RWT::IRWTSettingsDlg>();
    dialog->RunModal(nullptr, title, settings);
}
}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) return std::puts("settings_gallery FOLDER [light] [scale]"), 1;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    bool const light = argc > 2 && std::string(argv[2]) == "light";
    if (argc > 3) qputenv("QT_SCALE_FACTOR", argv[3]);
    QApplication application(argc, argv);
    if (!QDir().mkpath(argv[1])) return std::perror(argv[1]), 1;
    std::setlocale(LC_NUMERIC, "C");
    qelui::ui::Theme::Get()->SetBrightness(light ? 0.5f : 0);
    QMainWindow main;
    Ptr<qelui::ui::OS_Window> const window = new qelui::ui::OS_Window;
    qelui::native::SetWidget(*window, &main);
    main.show();

    int number = 0;
    QSize size;
    qelui::dialogs::SetModalHook([&](qelui::dialogs::ModalRun&) -> std::optional<int> {
        std::printf("opened in %lld ms\n", static_cast<long long>(sOpening.elapsed()));
        QWidget* const shown = QApplication::activeModalWidget();
        // An empty size leaves the dialog at the size it chose itself.
        if (!size.isEmpty()) shown->resize(size);
        // Each round handles events for at most about 20 ms and returns sooner if none are
        // waiting.
        for (int i = 0; i < 40; ++i)
            QApplication::processEvents(QEventLoop::AllEvents, 20);  // the player takes a while
        // The number goes up with every dialog, so the dark theme gives dark-1.png to dark-5.png.
        shown->grab().save(QStringLiteral("%1/%2-%3.png").arg(argv[1], light ? "light" : "dark").arg(++number));
        return 0;
    });

    ExportSettings film;
    film.preset = Preset(u"1080i 25 H.264");
    film.source = Source(support::PlainClip());
    Show(film);
    size = {780, 700};  // a small screen
    Show(film);
    // Back to an empty size, so the dialogs that follow are not resized.
    size = {};
    ExportSettings sound = film;
    sound.preset = Preset(u"WAV 48 kHz 24-bit");
    Show(sound);

    ExportSettings ingest = film;
    // The ingest settings are put on a copy of the preset, and "film" keeps its own.
    ingest.preset = Preset(u"High Quality")->Copy(false);
    ingest.preset->SetIngestPreset(true);
    ingest.preset->SetIngestSettings({u"/home/someone/Archive/Cards/Camera One", true, u"High Quality", u"H.264"});
    ingest.preset->SetDeliveryFolder(u"/home/someone/Delivery");
    Show(ingest, u"Ingest Settings");

    ExportSettings preset;
    // Here the settings describe a preset and not an export, so no source is set.
    preset.use = ExportSettings::kPreset;
    preset.preset = Preset(u"ProRes 422 HQ");
    preset.presetName = u"ProRes for Anna";
    Show(preset, u"Preset Settings \"ProRes for Anna\"");
}
