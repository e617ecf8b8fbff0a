/*
 * Fills the real encoding queue with items in many states and saves its panel as a picture.
 * FillQueue first runs some items to success or failure, then stops one midway, adds the rest and
 * returns while one is still being encoded. The order matters, as each stage works on what has
 * been queued up to then. The media are copies of one clip in a temporary folder held by Films,
 * which must outlive the encoding.
 */
#include <QApplication>
#include <QPixmap>
#include <QWidget>
#include <clocale>
#include <cstdio>
#include <filesystem>

#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/TestHelp.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/TestHelp.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "platform/workspace/UIF/ColorManager.h"
#include "svgrdx/SVGRDXHandler.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

using namespace RWTBatch;
using qelcore::testhelp::RunMainThreadUntil;
using qelcore::utility::UTF8to16;

namespace {

// How a queued source is set up: one item per preset name, whether its group is open, and the
// client type it reports.
struct Look {
    std::vector<std::u16string> presets = {u"Phone"};
    bool open = true;
    BatchItemGrClientAppType client = kClient_None;
};

// Takes the first system preset with this name, in the order of the exporters. An unknown name
// throws, so a misspelt one can't go unnoticed.
EncoderHost::IPresetRef SystemPreset(std::u16string const& name) {
    for (auto const& format : EncoderHost::GetExporters())
        for (auto const& preset : EncoderHost::InstantiatePresetManager(format)->GetSystemPresets())
            if (preset.GetPresetName(true) == name) return preset.GetPreset();
    throw std::runtime_error("no such preset");
}

IBatchItemGroupRef Add(Ref<IMediaSource> source, Look const& look) {
    IBatchItemGroupRef group;
    BatchFactory::CreateBatchItemGr(source, group);
    group->SetClientAppType(look.client);
    group->SetOpenState(look.open);
    for (auto const& name : look.presets) {
        auto const preset = SystemPreset(name);
        auto const format = EncoderHost::FindExporter(preset->GetExporterFileType(), preset->GetExporterClassID());
        // The group gets all its items before it is added to the batch, so the queue receives it
        // complete.
        group->AddItem(BatchFactory::CreateBatchItem(group, format, {}, preset));
    }
    GetBatchInstance()->AddItemGroup(group);
    return group;
}

struct Films {
    std::string Make(std::string const& name) {
        // Without overwrite options, copying onto an existing file throws, so each name can be
        // used only once while its file is there.
        std::filesystem::copy(support::PlainClip(), folder / name);
        return folder / name;
    }
    IBatchItemGroupRef Queue(std::string const& name, Look const& look = {}) {
        return Add(CreateMediaSource(UTF8to16(Make(name)), {}, {}, {}), look);
    }
    support::TempFolder folder;
};

void FillQueue(Films& films) {
    auto const encoder = GetBatchInstance()->GetBatchEncoder();
    films.Queue("Done.mp4", {{u"Phone", u"High Quality"}});
    films.Queue("Done and closed.mp4", {.open = false});
    films.Queue("Failed.mp4");
    films.Queue("Failed and closed.mp4", {{u"Phone", u"MP3 320 kbps"}, false});
    // The sources are deleted after they were queued and before the run, so these two groups fail
    // while the "Done" ones keep their files.
    for (char const* const name : {"Failed.mp4", "Failed and closed.mp4"}) std::filesystem::remove(films.folder / name);
    testhelp::RunQueue();

    // Comes after the first run, so the finished items are not affected by it. The encoding that
    // follows can then be caught midway.
    testhelp::SetRealTime(true);
    films.Queue("Stopped.mp4");
    encoder->Start();
    // Stopping only after a fifth of the progress leaves an item that has visibly begun.
    RunMainThreadUntil([&] { return encoder->GetProgress() > 0.2f; });
    encoder->StopCurrentItem();
    RunMainThreadUntil([&] { return encoder->GetEncoderStatus() == kEncoder_Stopped; });

    films.Queue(
        "Now being encoded, with a name that is much longer than its line has room for, second take of the "
        "evening in the mountains.mp4",
        {{u"Phone", u"High Quality"}});
    auto const copied = films.Queue("Copied and encoded.mp4")->GetItemAt(0);
    // The changes go into a copy, which is then set on the item, so the system preset stays as it
    // was.
    auto const copies = copied->GetPreset()->Copy(false);
    copies->SetIngestPreset(true);
    copies->SetIngestSettings({UTF8to16(films.folder / "copies"), true, u"Phone", u"H.264"});
    copied->SetPreset(copies);
    RWT::IngestGlue::StitchClip clip;
    for (char const* const name : {"Stitched.mp4", "Second part.mp4", "Third part.mp4"})
        clip.AddFile(UTF8to16(films.Make(name)), {}, {}, true, true);
    Add(CreateMediaSource(clip), {});
    // The name contains characters that rich text would take as markup, so the picture tells
    // whether names are shown literally.
    films.Queue("From a watch folder <b>&amp;.mp4", {.presets = {u"MP3 320 kbps"}, .client = kClient_WatchFolder});
    films.Queue("Skipped.mp4")->GetItemAt(0)->SetStatus(kStatus_Skipped);
    films.Queue("Waits, closed.mp4", {{u"Phone", u"ProRes 422 HQ"}, false});
    encoder->Start();
    // Returns with the encoder still running, so that the picture shows an item in progress. The
    // caller has to stop it.
    RunMainThreadUntil([&] { return encoder->GetProgress() > 0.3f; });
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) return std::puts("queue_gallery PICTURE [light]"), 1;
    // Set before QApplication, which chooses its platform when it is constructed.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    support::PrivateHome const home;
    QApplication const application(argc, argv);
    std::setlocale(LC_NUMERIC, "C");
    qelui::ui::UI_NodeManager::Get()->SetSVGHandler(svgrdx::RDXSVGHandler::Create(true));
    UIF::ColorManager::Initialize();
    qelui::ui::Theme::Get()->SetBrightness(argc > 2 && std::string(argv[2]) == "light" ? 0.5f : 0);
    qelui::ui::Theme::Get()->NotifyThemeChanged();

    Ptr<RWT::Frontend::BatchUI> const queue = new RWT::Frontend::BatchUI(21);
    QWidget* const widget = qelui::native::GetWidget(*queue);
    widget->resize(900, 480);
    widget->show();
    qelui::testhelp::RunEvents();
    Films films;
    FillQueue(films);
    qelui::testhelp::RunEvents();
    bool const saved = widget->grab().save(argv[1]);
    // Comes after the grab, which needs the running item, and before Films and its folder are
    // destroyed.
    GetBatchInstance()->GetBatchEncoder()->Stop(false);
    return saved ? 0 : 1;
}
