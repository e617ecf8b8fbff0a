// Any bytes as a style sheet, by both ways of reading one and as the declarations of a single rule.

#include <cstdint>
#include <memory>
#include <stdexcept>

#include "svgrdx/StyleSheet.h"

using namespace StyleSheet;

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    std::string const text(reinterpret_cast<char const*>(data), size);
    try {
        auto const merging = CssDocument::parse(text);
        for (auto const& [place, rule] : merging.Rules()) {
            rule.mSelector.toString();
            rule.mProperties.toString();
        }
        std::unique_ptr<CssDocument> const replacing(CssDocument::parseP(text));
    } catch (std::invalid_argument const&) {
    }
    try {
        CssPropertySet::parse(text);
    } catch (std::invalid_argument const&) {
    }
    return 0;
}
