// Our renderer beside Qt's own: each reads and draws all icons in their own sizes, and ours draws them again.

#include <benchmark/benchmark.h>

#include <QGuiApplication>
#include <QPainter>
#include <QSvgRenderer>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

#include "platform/toolkit/native/Painting.h"
#include "svgrdx/SVGRDXHandler.h"

namespace {
// The texts are read from disk once and kept until the process ends, so all later turns parse from
// memory.
std::vector<std::string> const& Icons() {
    static auto const icons = [] {
        std::vector<std::string> texts;
        for (auto const& file : std::filesystem::directory_iterator(SOURCE_FOLDER "/resources/icons")) {
            std::ifstream stream(file.path());
            texts.emplace_back(std::istreambuf_iterator<char>(stream), std::istreambuf_iterator<char>());
        }
        return texts;
    }();
    return icons;
}

// One canvas serves a whole benchmark and is not cleared between icons, so they are drawn over
// each other and clearing costs neither side time.
QImage Canvas() {
    constexpr int kLargest = 128;
    QImage image(kLargest, kLargest, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    return image;
}

void Draw(Ptr<qelui::svg::ISVGDocument> const& document, QImage& canvas) {
    QPainter painter(&canvas);
    // Draws through the painter, so it is declared after it and goes before it.
    qelui::native::PainterSketchling sketchling(painter);
    svgrdx::RDXSVGHandler::Get()->Render(&sketchling, document, {}, static_cast<int>(document->GetWidth()),
                                         static_cast<int>(document->GetHeight()));
}

void ReadAndDraw(benchmark::State& state) {
    // One handler serves all iterations, but each iteration parses each text anew.
    auto* const handler = svgrdx::RDXSVGHandler::Create(true);
    QImage canvas = Canvas();
    for (auto _ : state)
        for (auto const& icon : Icons()) Draw(handler->ParseSVG(icon), canvas);
}

void ReadAndDrawWithQt(benchmark::State& state) {
    QImage canvas = Canvas();
    for (auto _ : state)
        for (auto const& icon : Icons()) {
            // The bytes are not copied, so the text must outlive the renderer; the static list
            // sees to that.
            QSvgRenderer renderer(QByteArray::fromRawData(icon.data(), static_cast<qsizetype>(icon.size())));
            QPainter painter(&canvas);
            renderer.render(&painter, QRectF(QPointF(), renderer.defaultSize()));
        }
}

void DrawAgain(benchmark::State& state) {
    auto* const handler = svgrdx::RDXSVGHandler::Create(true);
    std::vector<Ptr<qelui::svg::ISVGDocument>> documents;
    // Parsed before the loop, so that only drawing is timed.
    for (auto const& icon : Icons()) documents.push_back(handler->ParseSVG(icon));
    QImage canvas = Canvas();
    for (auto _ : state)
        for (auto const& document : documents) Draw(document, canvas);
}

// One iteration covers all icons, so the times are for the whole set and not for a single icon.
BENCHMARK(ReadAndDrawWithQt)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadAndDraw)->Unit(benchmark::kMillisecond);
BENCHMARK(DrawAgain)->Unit(benchmark::kMillisecond);
}  // namespace

int main(int argc, char** argv) {
    // Must come before the application, which reads the variable when it is built. The zero keeps
    // a platform that the caller has already set; otherwise no display is needed.
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    QGuiApplication const application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
