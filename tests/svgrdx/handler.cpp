/*
 * Checks how the SVG handler starts, shares and ends the graphics stack, and what becomes of
 * broken, huge or self-referring images. Text goes in through ParseSVG, or in one step through
 * DrawingCalls, and a Recorder stands in for the surface, so that a drawing is compared as a list
 * of calls. The handler, the engines, the count of live objects and the locale belong to the whole
 * process, so the order of the steps within a case matters.
 */
#include <gtest/gtest.h>

#include <clocale>
#include <cstdlib>
#include <stdexcept>

#include "platform/graphics/HUQ/Engine.h"
#include "platform/graphics/QOB/Object.h"
#include "platform/graphics/RDX/Engine.h"
#include "platform/graphics/RDX/Procs.h"
#include "sorvik/public/include/source/Client.h"
#include "svgrdx/SVGRDXHandler.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"
#include "tests/svgrdx/Recorder.h"

using svgrdx::RDXSVGHandler;

namespace {
std::string Repeated(int times, std::string const& text) {
    std::string all;
    for (int i = 0; i < times; ++i) all += text;
    return all;
}

// The search goes on one character behind the last hit, so overlapping hits count too: "aa" is
// found twice in "aaa".
int Count(std::string const& text, std::string const& part) {
    int count = 0;
    for (auto at = text.find(part); at != std::string::npos; at = text.find(part, at + 1)) ++count;
    return count;
}
}  // namespace

TEST(Handler, UnreadableImagesHaveNoSizeAndDrawNothing) {
    auto* const handler = RDXSVGHandler::Create(true);
    // Several ways to fail: a tag cut short, plain words, a path without a point to begin from,
    // and a reference with an empty name.
    for (std::string const text :
         {"<svg><g></svg", "no XML", "<svg><path d='L1,1'/></svg>", "<svg><line fill='url(#)'/></svg>"}) {
        auto const document = handler->ParseSVG(text);
        Recorder recorder;
        handler->Render(&recorder, document, {}, 10, 10);
        EXPECT_EQ(document->GetWidth(), 0) << text;
        EXPECT_EQ(document->GetHeight(), 0) << text;
        EXPECT_EQ(recorder.Calls(), "") << text;
    }
    // Readable, but no image.
    for (std::string const text : {"", "<!-- -->", "<SVG><line/></SVG>"}) {
        // A text that parses but holds no svg element gets the size 320 x 200, which keeps it
        // apart from an unreadable one at 0 x 0. Case matters, so SVG is not svg.
        auto const document = handler->ParseSVG(text);
        EXPECT_EQ(document->GetWidth(), 320) << text;
        EXPECT_EQ(document->GetHeight(), 200) << text;
    }
    EXPECT_THROW(handler->ParseCSS("{}"), std::invalid_argument);
}

TEST(Handler, OwnsDocumentsUntilTheirHandlesOrItselfEnd) {
    auto* const handler = RDXSVGHandler::Create(true);
    auto first = handler->ParseSVG("<svg><line/></svg>");
    auto const second = handler->ParseSVG("<svg viewBox='0 0 24 16'><line/></svg>");
    ASSERT_TRUE(handler->GetDocument(0));
    ASSERT_TRUE(handler->GetDocument(1));
    first.reset();
    EXPECT_FALSE(handler->GetDocument(0));
    EXPECT_EQ(second->GetWidth(), 24);

    // Ends the documents although a handle to the second is still held. That handle may be used
    // afterwards: it reports width 0 and draws nothing.
    RDXSVGHandler::Terminate();
    EXPECT_EQ(QOB_T_MT::ObjectCount(), 0);
    // The handler keeps its address after Terminate. It then still reads style sheets, but hands
    // out an empty handle for an image.
    EXPECT_EQ(RDXSVGHandler::Create(false), handler);
    EXPECT_FALSE(handler->ParseSVG("<svg/>"));
    EXPECT_TRUE(handler->ParseCSS(".a { fill: #000; }"));
    Recorder recorder;
    handler->Render(&recorder, second, {}, 10, 10);
    EXPECT_EQ(second->GetWidth(), 0);
    EXPECT_EQ(recorder.Calls(), "");
}

TEST(Handler, StartsAndEndsTheStackWithoutLosingAnObject) {
    for (int i = 0; i < 2; ++i) {
        SVGParser parser(true);
        std::unique_ptr<SVGDocument> image(
            parser.ParseSVG("<svg><symbol id='a'><g opacity='.5' style='opacity:.3;'><circle r='2' stroke='#000' "
                            "stroke-dasharray='1'/></g></symbol><use class='x' xlink:href='#a'/>"
                            "<radialGradient id='g'><stop/><stop style='stop-opacity:.5'/></radialGradient></svg>",
                            false));
        std::unique_ptr<SVGDocument> sheet(image->ConstructTestDocument());
        Recorder recorder;
        sheet->AddCustomCSSClass("x", "fill: #fff;");
        sheet->Render(&recorder, 10, 10);
        EXPECT_GT(QOB_T_MT::ObjectCount(), 0);
        // The image goes first although the sheet was made from it, so the sheet must not lean on
        // it.
        image.reset();
        sheet.reset();
        // Parser and recorder are still alive here, so neither may keep an object. The second
        // round shows that the first left nothing in the way.
        EXPECT_EQ(QOB_T_MT::ObjectCount(), 0);
    }
}

// An engine that runs does not start again: so each of them can be made to fail.
TEST(Handler, EndsWhatItStartedWhenTheRestFails) {
    auto const message = [] {
        try {
            RDXSVGHandler::Create(true);
        } catch (std::runtime_error const& error) {
            return std::string(error.what());
        }
        return std::string();
    };
    auto const lookup = +[](char const*, char const*, char const*) -> void* { return nullptr; };
    // A lookup that finds nothing is enough to start the engine by hand, which then blocks the
    // handler's own start of it.
    ASSERT_TRUE(HUQInitialize(lookup, 0));
    EXPECT_EQ(message(), "couldn't initialize HUQ");
    EXPECT_FALSE(QOBGetGetProcAddress());
    HUQTerminate();
    ASSERT_TRUE(RDXInitialize(lookup, 0, 0, 0));
    // This time HUQ starts and has to be ended again once RDX refuses. Were it left running, the
    // last call would answer "couldn't initialize HUQ".
    EXPECT_EQ(message(), "couldn't initialize RDX");
    EXPECT_FALSE(QOBGetGetProcAddress());
    RDXTerminate();
    EXPECT_EQ(message(), "");
}

// As in the program, which starts the stack itself.
TEST(Handler, JoinsAStackThatRuns) {
    QOBLookup const host = QOBHostInit(nullptr, nullptr, nullptr);
    HUQInitialize(host, 0);
    RDXInitialize(host, 0, 0, 0);
    EXPECT_EQ(DrawingCalls("<svg><line/></svg>"), "save\nfill #000000 M0,0L0,0\nrestore\n");
    RDXSVGHandler::Terminate();
    // The host ran before the handler came, so Terminate must leave it running.
    EXPECT_TRUE(QOBGetGetProcAddress());
}

TEST(Handler, WithoutAStackNothingIsRead) {
    auto* const handler = RDXSVGHandler::Create(false);
    EXPECT_EQ(handler->ParseSVG("<svg><line/></svg>")->GetWidth(), 0);
}

TEST(Handler, FailuresInTheMiddleOfADrawingRestoreTheSurface) {
    auto* const handler = RDXSVGHandler::Create(true);
    auto const document = handler->ParseSVG("<svg><g><g><line/></g></g></svg>");
    Provide(QOB_T_MT::Graphic::GetColorServer, [](auto...) { throw std::runtime_error("broken"); });
    QOB_T_MT::QOBUnregisterInterface("none");  // so that the function is looked up again
    Recorder recorder;
    // The runtime_error from inside the graphics function reaches the caller as a CQOBError, and
    // the saves made up to then are undone on the way out.
    EXPECT_THROW(handler->Render(&recorder, document, {}, 10, 10), QOB_T_MT::CQOBError);
    EXPECT_EQ(Count(recorder.Calls(), "save"), 5);
    EXPECT_EQ(Count(recorder.Calls(), "restore"), 5);
}

TEST(Handler, ReadsNumbersTheSameWithADecimalComma) {
    char const* const svg = "<svg><rect width='1.5' height='2' stroke='#000' stroke-width='0.5'/></svg>";
    auto const calls = DrawingCalls(svg);
    support::TempFolder const folder;
    support::WriteFile(folder / "source",
                       "LC_NUMERIC\ndecimal_point \",\"\nthousands_sep \"\"\ngrouping -1\nEND LC_NUMERIC\n");
    // It warns about all that is not defined, and then gives an error.
    support::RunProgram(
        {"sh", "-c", "localedef -c -f ANSI_X3.4-1968 -i \"$0/source\" \"$0/comma\" 2>&1 || true", folder.Path()});
    setenv("LOCPATH", folder.Path().c_str(), 1);
    ASSERT_TRUE(std::setlocale(LC_NUMERIC, "comma"));
    // Proves that the comma is in force. With a decimal point atof would stop at 1, and the
    // comparison below would show nothing.
    ASSERT_EQ(std::atof("1,5"), 1.5);
    EXPECT_EQ(DrawingCalls(svg), calls);
}

// Short texts that would run for ever or fill the memory.
TEST(Handler, HostileImagesEnd) {
    std::string const line = "save\nfill #000000 M0,0L0,0\nrestore\n";
    EXPECT_EQ(DrawingCalls("<svg><line stroke='#000' stroke-dasharray='4px none'/></svg>"),
              "save\nfill #000000 M0,0L0,0\nstroke #000000 width 1 cap 0 join 0 limit 1 M0,0L0,0\nrestore\n");
    EXPECT_EQ(DrawingCalls("<svg><symbol id='s'><line/><use xlink:href='#s'/></symbol><use xlink:href='#s'/></svg>"),
              "save\nsave\n" + line + "restore\nrestore\n");

    std::string doubling = "<svg><symbol id='s0'><line/></symbol>";
    // Each symbol uses the one before it twice, so s60 stands for 2^60 lines in less than 5 KB of
    // text.
    for (int i = 0; i < 60; ++i) {
        std::string const use = "<use xlink:href='#s" + std::to_string(i) + "'/>";
        doubling += "<symbol id='s" + std::to_string(i + 1) + "'>" + use + use + "</symbol>";
    }
    EXPECT_EQ(DrawingCalls(doubling + "</svg>"), "no image");

    constexpr int kMany = 200'000;
    // If each selector kept its own declarations, this would make 200,000 times 200,000 entries.
    EXPECT_EQ(DrawingCalls("<svg><defs><style>" + Repeated(kMany, "a,") + "{" + Repeated(kMany, "b:c;") +
                           "}</style></defs></svg>"),
              "no image");
    EXPECT_EQ(DrawingCalls("<svg>" + Repeated(kMany, "<g>")), "no image");
    // The same depth is refused when properly closed, so the missing end tags above are not the
    // only reason.
    EXPECT_EQ(DrawingCalls("<svg>" + Repeated(kMany, "<g>") + Repeated(kMany, "</g>") + "</svg>"), "no image");
    EXPECT_EQ(
        DrawingCalls("<svg><g class='" + Repeated(kMany, "a ") + "'>" + Repeated(kMany, "<line/>") + "</g></svg>"),
        "no image");
}
