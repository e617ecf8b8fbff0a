#include <gtest/gtest.h>

#include <memory>
#include <stdexcept>

#include "platform/graphics/QOB/Object.h"
#include "svgrdx/RealSVGDocument.h"
#include "svgrdx/SVGParser.h"
#include "tests/svgrdx/Recorder.h"

using Texts = std::vector<std::string>;

TEST(Document, ListsAndPrintsItsOwnRulesOnly) {
    SVGParser parser(true);
    std::unique_ptr<SVGDocument> const image(parser.ParseSVG(
        "<svg><style>.a { stroke: #000; fill: #fff; }\n#b { fill: #fff; }\nc { x: y; }</style></svg>", false));
    image->AddCustomCSSClass("d", "fill: #000;");
    EXPECT_EQ(image->GetDocumentClasses(), (Texts{".a", "#b", "c"}));
    EXPECT_EQ(image->GetDocumentStyleForClass(".a"), "fill: #fff; stroke: #000; ");
    EXPECT_EQ(image->GetDocumentStyleForClass("a"), "");
}

TEST(Document, RulesForAClassAreReplacedWhole) {
    SVGParser parser(true);
    RealSVGDocument image;
    image.AddCSSClass("icon", "fill: #fff;");
    image.AddCSSClass("other", "fill: #fff;");
    image.AddCSSClass("icon", "stroke: none;");
    auto const print = [&] {
        std::string text;
        for (auto const& [place, rule] : image.DocumentCss().Rules())
            text += rule.mSelector.toString() + " " + rule.mProperties.toString();
        return text;
    };
    EXPECT_EQ(print(), ".other fill: #fff; .icon stroke: none; ");
    EXPECT_THROW(image.AddCSSClass("", "fill #fff;"), std::invalid_argument);
    EXPECT_THROW(image.AddCSSClass("icon", "fill #fff;"), std::invalid_argument);
    EXPECT_EQ(print(), ".other fill: #fff; .icon stroke: none; ");
    image.AddCSSClass("icon", "fill: #fff");  // no ";", so no declaration
    image.RemoveCSSClass("other");
    EXPECT_EQ(print(), "");
}

TEST(Document, CanBeReadInOppositeColours) {
    SVGParser parser(true);
    std::unique_ptr<SVGDocument> const image(parser.ParseSVG("<svg><line fill='#f00'/><line/></svg>", true));
    Recorder recorder;
    image->Render(&recorder, 320, 200);
    EXPECT_NE(recorder.Calls().find("fill #00ffff"), std::string::npos);
    EXPECT_NE(recorder.Calls().find("fill #000000"), std::string::npos);
}

// Nothing draws gradients or reads what a "use" says about its symbol. Still the graphics stack is told all of it.
TEST(Document, HandsOverWhatIsNotDrawn) {
    using namespace QOB_T_MT;
    static std::string sTold;
    auto const image =
        "<svg><linearGradient id='g' x1='1' y2='2'>"
        "<stop style='stop-color:#ff0000'/><stop offset='0.5' style='stop-color:#00ff00;stop-opacity:.5'/>"
        "<stop style='stop-color:#0000ff'/></linearGradient>"
        "<symbol id='s'/><use xlink:href='#s'/></svg>";
    SVGParser parser(true);
    Provide(Function::NewInterpFunction,
            [](RDXFunction*&, auto, auto, unsigned outputs, auto, RDXInterpFunction_t const* ramp) {
                for (auto const* values : {ramp->start, ramp->end})
                    for (unsigned i = 0; i < outputs; ++i) sTold += std::to_string(values[i]).substr(0, 3) + " ";
            });
    Provide(Function::NewStitchFunction, [](RDXFunction*&, auto, auto, auto, auto, RDXStitchFunction_t const* all) {
        sTold += "at " + std::to_string(all->bounds[0]).substr(0, 3) + " " +
                 std::to_string(all->bounds[1]).substr(0, 3) + " ";
    });
    Provide(Function::AddFunction, [](auto, auto) {});
    Provide(Paint::NewAxialShadingServer, [](RDXPaint*&, auto, RDXAxialShading_t const* axis, auto...) {
        sTold +=
            "axis " + std::to_string(static_cast<int>(axis->x0)) + std::to_string(static_cast<int>(axis->y1)) + " ";
    });
    Provide(Group::SetGroupNamedDict, [](auto, QOBStringAtom* name, ZUVDictionary* dictionary) {
        QOBStringAtom* id = nullptr;
        Call(Dictionary::Get, dictionary, CQOBStringAtom("id"), &id);
        sTold += CQOBStringAtom(name).Text() + std::string(" ") + CQOBStringAtom(id).Text();
    });
    delete parser.ParseSVG(image, false);
    EXPECT_EQ(sTold,
              "1.0 0.0 0.0 0.0 1.0 0.0 0.0 1.0 0.0 0.0 0.0 1.0 "  // the colours from stop to stop
              "1.0 0.5 0.5 1.0 at 0.5 1.0 at 0.5 1.0 axis 12 axis 12 symbolInfo s");
}

TEST(Document, JoinsTheOutlinesOfAClipPath) {
    using namespace QOB_T_MT;
    static std::string sOutline;
    SVGParser parser(true);
    Provide(Graphic::NewRDXGraphicLeaf, [](RDXGraphic*&, auto, auto, RDXPath* path, auto) {
        auto const outline = CRDXPath(path).GetPathPoints();
        for (std::size_t i = 0; i < 2 * outline.count; ++i)
            sOutline += std::to_string(static_cast<int>(outline.points[i])) + " ";
    });
    delete parser.ParseSVG(
        "<svg><clipPath id='c'><line x2='1'/><g transform='translate(10,0)'><line x2='2'/><line "
        "x2='3'/></g></clipPath><line clip-path='url(#c)'/></svg>",
        false);
    EXPECT_EQ(sOutline, "0 0 1 0 10 0 12 0 10 0 13 0 ");
}

TEST(Document, TestSheetShowsTheImageEightTimes) {
    SVGParser parser(true);
    std::unique_ptr<SVGDocument> const image(parser.ParseSVG("<svg viewBox='0 0 100 50'><line/></svg>", false));
    Recorder before;
    image->Render(&before, 100, 50);
    std::unique_ptr<SVGDocument> const sheet(image->ConstructTestDocument());
    EXPECT_EQ(sheet->getViewBox(), (std::vector{0, 0, 700, 250}));

    Recorder recorder;
    sheet->Render(&recorder, 700, 250);
    std::string expected = "save\noption 2\nmatrix 1,0 0,1 0,0\nsave\n";
    auto const addCopy = [&](std::string const& matrix) {
        expected += "save\nmatrix " + matrix + "\nsave\nsave\nfill #000000 M0,0L0,0\nrestore\nrestore\nrestore\n";
    };
    for (std::string const y : {"5", "130"}) {
        if (y == "130") expected += "fill #000000 M0,125L700,125L700,250L0,250Z\n";
        addCopy("0.5,0 0,0.5 10," + y);
        addCopy("0.75,0 0,0.75 70," + y);
        addCopy("1,0 0,1 165," + y);
        addCopy("2,0 0,2 285," + y);
    }
    EXPECT_EQ(recorder.Calls(), expected + "restore\nrestore\n");

    Recorder after;
    image->Render(&after, 100, 50);
    EXPECT_EQ(after.Calls(), before.Calls());
}
