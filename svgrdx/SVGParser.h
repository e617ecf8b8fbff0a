#pragma once

#include <memory>

#include "platform/graphics/QOB/Host.h"
#include "svgrdx/SVGDocument.h"

// The connection to the graphics stack. Joins the one that this process has started, or starts one when asked to; the
// destructor undoes what was done. Throws std::runtime_error when it cannot connect.
class RealParser {
public:
    explicit RealParser(bool startHost);
    ~RealParser();
    RealParser(RealParser const&) = delete;
    RealParser& operator=(RealParser const&) = delete;

private:
    void StartHost();

    QOBLookup mHostProcs = nullptr;  // set when the stack was started here
    bool mClientJoined = false;
};

// Turns SVG texts into documents as long as it is connected.
class SVGParser {
public:
    explicit SVGParser(bool startHost) : mRealParser(std::make_unique<RealParser>(startHost)) {}
    void Terminate() { mRealParser.reset(); }

    // Null when the text is no readable image. `invert` turns every colour into its opposite.
    SVGDocument* ParseSVG(char const* text, bool invert);

private:
    std::unique_ptr<RealParser> mRealParser;
};

// For developers: writes to the standard error stream. Not visible outside this library, since others have one too.
[[gnu::visibility("hidden"), gnu::format(printf, 1, 2)]] int SkDebugf(char const* format, ...);
