#include "tests/svgrdx/Recorder.h"

#include <clocale>
#include <cmath>
#include <cstdio>
#include <stdexcept>

#include "svgrdx/SVGRDXHandler.h"

using namespace qelui::sketchling;

namespace {
// With a decimal point in every locale.
template <class... Numbers> std::string Print(char const* format, Numbers... numbers) {
    static locale_t const plain = newlocale(LC_ALL_MASK, "C", nullptr);
    locale_t const before = uselocale(plain);
    char text[200];
    std::snprintf(text, sizeof text, format, numbers...);
    uselocale(before);
    return text;
}

std::string Print(ColorRGBA c) {
    auto const byte = [](float part) { return static_cast<int>(std::lround(part * 255)); };
    auto const rgb = Print("#%02x%02x%02x", byte(c.r), byte(c.g), byte(c.b));
    return c.a == 1 ? rgb : rgb + Print("/%g", c.a);
}

struct Path : PathInterface {
    void MoveTo(PointF p) override { Add('M', p); }
    void LineTo(PointF p) override { Add('L', p); }
    void CurveTo(PointF a, PointF b, PointF end) override {
        Add('C', a);
        Add(' ', b);
        Add(' ', end);
    }
    void Close() override { text += 'Z'; }
    void Add(char sign, PointF p) { text += Print("%c%g,%g", sign, p.x, p.y); }
    std::string text;
};

struct Pen : PenInterface {
    void SetMiterLimit(float limit) override { text += Print(" limit %g", limit); }
    void SetLineJoin(int join) override { text += Print(" join %d", join); }
    void SetLineCap(int cap) override { text += Print(" cap %d", cap); }
    std::string text;
};

struct Brush : BrushInterface {
    std::string text;
};
}  // namespace

class Recorder::Surface : public SupplierInterface, public SurfaceInterface {
public:
    Ptr<PenInterface> MakePen(ColorRGBA color, float width) override {
        Ptr<Pen> pen(new Pen);
        pen->text = Print(color) + Print(" width %g", width);
        return pen;
    }
    Ptr<BrushInterface> MakeBrush(ColorRGBA color) override {
        Ptr<Brush> brush(new Brush);
        brush->text = Print(color);
        return brush;
    }
    Ptr<PathInterface> MakePath() override { return new Path; }
    Ptr<FontInterface> MakeFont(std::string const&, float, char const*) override { throw std::logic_error("font"); }
    Ptr<ImageInterface> MakeImageFromFile(UTF16String const&) override { throw std::logic_error("image"); }
    Ptr<ImageInterface> MakeBufferImage(int, int, int, PixelLayout, void const*) override {
        throw std::logic_error("image");
    }

    void SaveState() override { calls += "save\n"; }
    void RestoreState() override { calls += "restore\n"; }
    void ConcatMatrix(Matrix const& m) override {
        calls += Print("matrix %g,%g %g,%g %g,%g\n", m[0][0], m[0][1], m[1][0], m[1][1], m[2][0], m[2][1]);
    }
    void SetOption(int option) override { calls += Print("option %d\n", option); }
    void FillPath(BrushInterface* brush, PathInterface* path, int mode) override {
        calls += "fill " + dynamic_cast<Brush&>(*brush).text + (mode == 1 ? " " : " even-odd ") +
                 dynamic_cast<Path&>(*path).text + "\n";
    }
    void StrokePath(PenInterface* pen, PathInterface* path) override {
        calls += "stroke " + dynamic_cast<Pen&>(*pen).text + " " + dynamic_cast<Path&>(*path).text + "\n";
    }
    void ClipRect(RectF const&) override { calls += "clip\n"; }
    void FillRect(RectF const&, ColorRGBA) override { calls += "rectangle\n"; }
    void DrawImage(ImageInterface*, PointF, float) override { calls += "image\n"; }
    void DrawText(UTF16String const&, BrushInterface*, FontInterface*, RectF const&, bool) override {
        calls += "text\n";
    }
    void DrawText(UTF16String const&, BrushInterface*, FontInterface*, PointF, float) override { calls += "text\n"; }

    std::string calls;
};

Recorder::Recorder() : Recorder(new Surface) {}
Recorder::Recorder(Surface* surface) : Sketchling(surface, surface), mRecording(surface) {}
Recorder::~Recorder() { delete mRecording; }
std::string const& Recorder::Calls() const { return mRecording->calls; }

std::string DrawingCalls(std::string const& svg, std::string const& css) {
    auto* const handler = svgrdx::RDXSVGHandler::Create(true);
    auto const document = handler->ParseSVG(svg);
    if (document->GetWidth() == 0) return "no image";
    Recorder recorder;
    handler->Render(&recorder, document, handler->ParseCSS(css), static_cast<int>(document->GetWidth()),
                    static_cast<int>(document->GetHeight()));
    std::string const before = "save\noption 2\nmatrix 1,0 0,1 0,0\nsave\n";
    std::string const after = "restore\nrestore\n";
    std::string const& calls = recorder.Calls();
    if (!calls.starts_with(before) || !calls.ends_with(after)) return "another frame: " + calls;
    return calls.substr(before.size(), calls.size() - before.size() - after.size());
}
