/*
 * Connects to the graphics stack and turns SVG texts into documents. The constructor of RealParser
 * joins a running host or starts one, and its two fields record which, so that the destructor
 * undoes just that. ParseSVG reads the text into an XML tree, lets a RealSVGDocument build the
 * scene from it and wraps the result; an exception on the way becomes a null pointer.
 */
#include "svgrdx/SVGParser.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <string>

#include "platform/graphics/HUQ/Engine.h"
#include "platform/graphics/RDX/Engine.h"
#include "sorvik/public/include/source/Client.h"
#include "svgrdx/RealSVGDocument.h"

RealParser::RealParser(bool startHost) {
    // A running host is joined even when `startHost` is set. With no host and no wish to start
    // one, both fields stay empty and the destructor has nothing to do.
    if (QOBLookup const running = QOBGetGetProcAddress()) {
        mClientJoined = QOB_T_MT::QOBClientInit(running);
        if (!mClientJoined) throw std::runtime_error("couldn't initialize as client");
    } else if (startHost) {
        StartHost();
    }
}

void RealParser::StartHost() {
    mHostProcs = QOBHostInit(nullptr, nullptr, nullptr);
    if (!mHostProcs) throw std::runtime_error("couldn't initialize");
    // A throw from here leaves the constructor, so the destructor does not run: a step that fails
    // must itself undo the steps before it, the last one first.
    if (!HUQInitialize(mHostProcs, 0)) {
        QOBHostTerminate();
        throw std::runtime_error("couldn't initialize HUQ");
    }
    if (!RDXInitialize(mHostProcs, 269884, 0, 0)) {
        HUQTerminate();
        QOBHostTerminate();
        throw std::runtime_error("couldn't initialize RDX");
    }
}

RealParser::~RealParser() {
    if (mHostProcs) {
        // HUQ and RDX were initialized with the host's table, so the host ends last.
        RDXTerminate();
        HUQTerminate();
        QOBHostTerminate();
    } else if (mClientJoined) {
        QOB_T_MT::QOBClientTerminate();
    }
}

namespace {
// The XML parser calls itself for every element inside another, so a text of nothing but opening tags would use up the
// stack. It asks for memory every few hundred elements: there it is stopped.
constexpr std::ptrdiff_t kMostStack = 1 << 20;
// The stack position where the parse began. Kept per thread, since each thread has a stack of its
// own.
thread_local char const* sParseFrame = nullptr;

char const* Frame() { return static_cast<char const*>(__builtin_frame_address(0)); }

void* AllocateForXml(std::size_t size) {
    // The absolute distance works whichever way the stack grows. Beyond 1048576 bytes the
    // exception ends the parse, and ParseSVG returns null.
    if (std::abs(sParseFrame - Frame()) > kMostStack) throw std::length_error("elements inside elements without end");
    return ::operator new(size);
}

using XmlDocument = boost::property_tree::detail::rapidxml::xml_document<char>;

std::unique_ptr<XmlDocument> ParseXml(char* text) {
    auto xml = std::make_unique<XmlDocument>();
    sParseFrame = Frame();
    // Set before the parse, so that what AllocateForXml gets from operator new goes back to
    // operator delete.
    xml->set_allocator(&AllocateForXml, [](void* memory) { ::operator delete(memory); });
    xml->parse<0>(text);
    return xml;
}
}  // namespace

SVGDocument* SVGParser::ParseSVG(char const* text, bool invert) {
    try {
        auto image = std::make_unique<RealSVGDocument>();
        std::string copy = text;  // the XML tree points into it
        // Declared after `copy`, so the tree is destroyed before the text it points into. The
        // parser also writes into that text, which is why it gets a copy.
        auto const xml = ParseXml(copy.data());
        image->ConstructRDXTree(xml->first_node(), invert);
        return new SVGDocument(std::move(image));
    } catch (...) {
        return nullptr;
    }
}

int SkDebugf(char const* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    int const written = std::vfprintf(stderr, format, arguments);
    va_end(arguments);
    return written;
}
