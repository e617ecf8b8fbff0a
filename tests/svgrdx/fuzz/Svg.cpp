// Any bytes as an image: reads them and draws what comes out, with rules for its classes.

#include <QGuiApplication>
#include <cstdint>
#include <cstdlib>

#include "tests/svgrdx/Draw.h"

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
    new QGuiApplication(*argc, *argv);
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    DrawSvg({reinterpret_cast<char const*>(data), size},
            ".a { fill: #f00; }\n.b { stroke: #0f0; stroke-width: 2; opacity: 0.5; }", 24, 24);
    return 0;
}
