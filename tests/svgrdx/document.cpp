#include <gtest/gtest.h>

#include <memory>
#include <stdexcept>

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
