// Our renderer beside Qt's own: each reads and draws all icons of the program in their own sizes.
#include <QGuiApplication>
#include <QPainter>
#include <QSvgRenderer>
#include <cstdlib>
#include <vector>

#include "bench/Bench.h"
#include "platform/core/qelcore/File.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/utility/Images.h"
#include "svgrdx/SVGRDXHandler.h"
#include "tests/support/TestFolders.h"

namespace {
using bench::ProcessorTime;
// The same for all three measurements, so that their totals can be compared directly.
constexpr int kTimes = 300;

// The program's icons, and what draws them.
class Icons {
public:
    // Built at the first call, which reads the files; that happens before the clock of the
    // measurement starts.
    static Icons& Get() {
        static Icons icons;
        return icons;
    }

    double ReadAndDraw() {
        return ProcessorTime([this] {
            // The document is parsed again for each drawing, so 300 turns mean 300 parses of each
            // icon.
            for (int time = 0; time < kTimes; ++time)
                for (std::string const& text : mTexts) {
                    QPainter painter(&mCanvas);
                    qelui::native::PainterSketchling sketchling(painter);
                    auto const document = mHandler->ParseSVG(text);
                    mHandler->Render(&sketchling, document, {}, int(document->GetWidth()), int(document->GetHeight()));
                }
        });
    }

    double ReadAndDrawWithQt() {
        return ProcessorTime([this] {
            for (int time = 0; time < kTimes; ++time)
                for (std::string const& text : mTexts) {
                    // Refers to the text without copying it; mTexts does not change after the
                    // constructor, so the bytes stay valid.
                    QSvgRenderer renderer(QByteArray::fromRawData(text.data(), qsizetype(text.size())));
                    QPainter painter(&mCanvas);
                    renderer.render(&painter, QRectF(QPointF(), renderer.defaultSize()));
                }
        });
    }

    // As buttons and rows do it at each paint.
    double DrawAgain() {
        // One turn before the clock, so that what the cache does at the first request for an image
        // is not counted.
        DrawOnce();
        return ProcessorTime([this] {
            for (int time = 0; time < kTimes; ++time) DrawOnce();
        });
    }

private:
    Icons() : mCanvas(128, 128, QImage::Format_ARGB32_Premultiplied) {
        mCanvas.fill(Qt::transparent);
        // The members are ready here, as they are initialised before this body. The handler is
        // registered before any image is asked for, because DrawOnce gets its images by name and
        // not from mTexts.
        qelui::ui::UI_NodeManager::Get()->SetSVGHandler(mHandler);
        Dir const folder(qelcore::filesupport::commondirs::ResourcesDir(), u"icons");
        // Both lists are filled in the same pass, so an index means the same file in each, and all
        // measurements cover the same icons.
        for (File const& file : folder.Files()) {
            mNames.push_back(qelcore::utility::UTF16to8(file.GetTitle()));
            mTexts.push_back(support::ReadFile(qelcore::utility::UTF16to8(file.FullPath())));
        }
    }

    // Each icon gets a painter of its own, as in the other two measurements, so that this cost is
    // on all sides.
    void DrawOnce() {
        for (std::string const& name : mNames) {
            QPainter painter(&mCanvas);
            qelui::native::PainterSketchling sketchling(painter);
            sketchling.GetSurface()->DrawImage(mImages.GetImage(&mResources, name).get(), {0, 0}, 1);
        }
    }

    QImage mCanvas;
    svgrdx::RDXSVGHandler* const mHandler = svgrdx::RDXSVGHandler::Create(true);
    qelui::utility::ResourceManager mResources{qelcore::filesupport::commondirs::ResourcesDir()};
    // Lives as long as the object, so images asked for in one turn can be reused in the next.
    qelui::utility::SketchlingImageResourceCache mImages;
    std::vector<std::string> mNames, mTexts;
};

QGuiApplication& Application() {
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
    // Static, because Qt keeps references to argc and argv for as long as the application lives.
    static int argc = 1;
    static char name[] = "bench", *argv[] = {name, nullptr};
    static QGuiApplication application(argc, argv);
    return application;
}

// The comma makes sure that the application exists before Icons is first built.
bool const drawn = bench::Add({.work = "all icons read and drawn: by Qt",
                               .goal = 1,
                               .ours = [] { return Application(), Icons::Get().ReadAndDraw(); },
                               .peer = [] { return Icons::Get().ReadAndDrawWithQt(); }});
// Qt's side parses and draws at each turn, while ours only draws images that it already has, hence
// a goal well below 1.
bool const again = bench::Add({.work = "all icons drawn again: read and drawn by Qt",
                               .goal = 1.0 / 3,
                               .ours = [] { return Application(), Icons::Get().DrawAgain(); },
                               .peer = [] { return Icons::Get().ReadAndDrawWithQt(); }});
}  // namespace
