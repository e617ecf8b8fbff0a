// The calls that images become, above all where the renderer goes its own way.

#include <gtest/gtest.h>

#include "svgrdx/SVGRDXHandler.h"
#include "tests/svgrdx/Recorder.h"

namespace {
std::string Image(std::string const& content) { return "<svg viewBox='0 0 100 100'>" + content + "</svg>"; }

// A shape is a group of its own.
std::string Shape(std::string const& calls) { return "save\n" + calls + "restore\n"; }

struct Drawing {
    char const* content;
    std::string calls;
};
}  // namespace

TEST(Drawing, ElementsBecomeTheseCalls) {
    Drawing const drawings[] = {
        // outlines
        {"<rect x='1' y='2' width='10' height='4'/>", Shape("fill #000000 M1,2L11,2L11,6L1,6Z\n")},
        {"<rect width='10' height='8' rx='9' ry='1'/>",
         Shape("fill #000000 M5,0L5,0C5,0 0,0 0,5L0,3C0,3 0,8 5,8L5,8C5,8 10,8 10,3L10,5C10,5 10,0 5,0Z\n")},
        {"<polyline points='0,0 10,0 10,10 5'/>", Shape("fill #000000 M0,0L10,0L10,10Z\n")},
        {"<polygon/><path/>", Shape("fill #000000 \n") + Shape("fill #000000 \n")},
        {"<line x2='5px'/>", Shape("fill #000000 M0,0L5,0\n")},
        // paints
        {"<line fill='red' stroke='#80ff00'/>", Shape("stroke #80ff00 width 1 cap 0 join 0 limit 1 M0,0L0,0\n")},
        {"<line fill='#abcd' stroke='none'/>", Shape("fill #00abcd M0,0L0,0\n")},
        {"<line fill='#f00' fill-opacity='.25' opacity='.5' fill-rule='evenodd'/>",
         Shape("fill #ff0000/0.25 M0,0L0,0\n")},
        {"<linearGradient id='g'><stop style='stop-color:#ff0000'/><stop/></linearGradient>"
         "<line fill='url(#g)' stroke='#123'/>",
         Shape("stroke #112233 width 1 cap 0 join 0 limit 1 M0,0L0,0\n")},
        // strokes: without an own "stroke" the other attributes are not read, and dashes are solid
        {"<line fill='none' stroke='#000' stroke-width='2' stroke-linecap='square' stroke-linejoin='bevel' "
         "stroke-dasharray='4,2'/>",
         Shape("stroke #000000 width 2 cap 2 join 1 M0,0L0,0\n")},
        {"<g fill='none' stroke='#000' stroke-width='3' stroke-linejoin='round'><line stroke-width='1'/></g>",
         Shape(Shape("fill #000000 M0,0L0,0\nstroke #000000 width 3 cap 0 join 2 M0,0L0,0\n"))},
        // transforms
        {"<line transform='translate(10,20) rotate(90) scale(2)'/>",
         Shape("matrix 6.12323e-17,1 -1,6.12323e-17 10,20\nfill #000000 M0,0L0,0\n")},
        {"<line transform='matrix(1, 0, 0, 1, 5, 5)'/>", Shape("matrix 1,0 0,0 0,1\nfill #000000 M0,0L0,0\n")},
        {"<line transform='translate(0.000001,0)'/>", Shape("fill #000000 M0,0L0,0\n")},
        {"<line transform='translate(0.0000019073486328125,0)'/>",
         Shape("matrix 1,0 0,1 1.90735e-06,0\nfill #000000 M0,0L0,0\n")},
        // what is shown elsewhere, and what is not shown
        {"<use xlink:href='#s'/><symbol id='s' viewBox='5 0 24 24'><line/></symbol><use xlink:href='#s' x='3' y='2'/>",
         Shape("matrix 1,0 0,1 3,2\n" + Shape("matrix 1,0 0,1 -5,-0\n" + Shape("fill #000000 M0,0L0,0\n")))},
        {"<clipPath id='c'><rect width='1' height='1'/></clipPath><line clip-path='url(#c)'/>",
         Shape(Shape("fill #000000 M0,0L0,0\n"))},
        {"<a><line/></a><Line/>text<text>text</text>", Shape("")},
    };
    for (auto const& drawing : drawings)
        EXPECT_EQ(DrawingCalls(Image(drawing.content)), drawing.calls) << drawing.content;
}

// A style sheet colours the shapes of a class, and what it changed stays.
TEST(Drawing, RulesActOnClasses) {
    std::string const line = " M0,0L0,0\n";
    struct {
        char const* content;
        char const* css;
        std::string calls;
    } const drawings[] = {
        {"<line class='a b'/>", ".a { fill: #f00; }\n.b { fill: #00f; }", Shape("fill #0000ff" + line)},
        {"<g class='a'><line/></g>", "#a { fill: #f00; }", Shape(Shape("fill #ff0000" + line))},
        {"<line class='a' fill='#0f0'/>", ".a { fill: none; }", Shape("fill #00ff00" + line)},
        {"<line class='a'/>", ".a { stroke-width: 4; }", Shape("fill #000000" + line)},
        {"<line class='a'/>", ".a { stroke: #00f; stroke-width: 4; stroke-linejoin: round; opacity: 0.5; }",
         Shape("fill #000000/0.5" + line + "stroke #0000ff/0.5 width 4 cap 0 join 2" + line)},
        {"<line class='a' fill='none' stroke='#0f0' stroke-width='3' stroke-opacity='.5'/>",
         ".a { fill: #f00; stroke: #00f; }",
         Shape("fill #ff0000" + line + "stroke #0000ff/0.5 width 3 cap 0 join 0 limit 1" + line)},
        // the image's own rules come first
        {"<style>.a { fill: #f00; }\n.b { fill: #f00; }</style><line class='a'/><line class='b'/>",
         ".a { fill: #0f0; }", Shape("fill #00ff00" + line) + Shape("fill #ff0000" + line)},
        {"<defs><style>.c, .a {\n fill: #f00;\n}\n.a { stroke: #00f; }\n</style></defs><line class='a'/>", "",
         Shape("fill #ff0000" + line + "stroke #0000ff width 1 cap 0 join 0 limit 1" + line)},
        {"<defs><style>.a { fill: #f00; }</style><style>.b { fill: #f00; }</style></defs><line class='a'/>", "",
         Shape("fill #000000" + line)},
        // a closing tag that is indented makes a line of blanks
        {"<style>.a { fill: #f00; }\n  </style><line class='a'/>", "", "no image"},
    };
    for (auto const& drawing : drawings)
        EXPECT_EQ(DrawingCalls(Image(drawing.content), drawing.css), drawing.calls) << drawing.content << drawing.css;
}

TEST(Drawing, ChangesOfOneRenderStayInTheNext) {
    auto* const handler = svgrdx::RDXSVGHandler::Create(true);
    auto const document = handler->ParseSVG(Image("<line class='a'/>"));
    auto const css = handler->ParseCSS(".a { fill: #f00; stroke: #00f; stroke-width: 2; }");
    Recorder styled;
    handler->Render(&styled, document, css, 100, 100);
    Recorder plain;
    handler->Render(&plain, document, {}, 100, 100);
    EXPECT_NE(styled.Calls().find("fill #ff0000"), std::string::npos);
    EXPECT_EQ(styled.Calls(), plain.Calls());
}

TEST(Drawing, FitsTheViewBoxIntoTheTopLeftCorner) {
    auto* const handler = svgrdx::RDXSVGHandler::Create(true);
    struct {
        char const* attributes;
        float width, height;
        std::string calls;  // at 32 x 48
    } const images[] = {
        {"viewBox='0 0 16 16'", 16, 16, "save\noption 2\nmatrix 2,0 0,2 0,0\nsave\nrestore\nrestore\n"},
        {"viewBox='10 10 64 24' width='7'", 64, 24, "save\noption 2\nmatrix 0.5,0 0,0.5 0,0\nsave\nrestore\nrestore\n"},
        {"width='16px' height='10.5' viewBox=''", 16, 10,
         "save\noption 2\nmatrix 2,0 0,2 0,0\nsave\nrestore\nrestore\n"},
        {"viewBox='0,0,16,24'", 16, 24, "save\noption 2\nmatrix 2,0 0,2 0,0\nsave\nrestore\nrestore\n"},
        {"viewBox='0 0 0 16'", 0, 16, ""},
    };
    for (auto const& image : images) {
        auto const document = handler->ParseSVG("<svg " + std::string(image.attributes) + "/>");
        Recorder recorder;
        handler->Render(&recorder, document, {}, 32, 48);
        EXPECT_EQ(document->GetWidth(), image.width) << image.attributes;
        EXPECT_EQ(document->GetHeight(), image.height) << image.attributes;
        EXPECT_EQ(recorder.Calls(), image.calls) << image.attributes;
    }
}
