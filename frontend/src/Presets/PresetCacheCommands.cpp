/*
 * Runs a console command that writes the name of each preset the search reports, between a heading
 * and the time taken; names are written while the search runs, so the time includes that output.
 */
#include "frontend/src/Presets/PresetCacheCommands.h"

#include "platform/core/qelcore/Desktop.h"
#include "platform/encoding/EncoderHost/PresetManager.h"

namespace RWT::Frontend {

UTF16String const SearchPresetCache::kName = u"RWT.SearchPreset";
UTF16String const SearchPresetCache::kDescription =
    u"RWT.SearchPreset <string[Use % as wildcard]> - Command to search presets containing some text.";

void SearchPresetCache::Execute(UTF16String const& text, qelcore::UTF16OutputStream& output) {
    UTF16String const line(47, u'-');
    output << line << u"\nResults for SearchPreset on '" << text << u"'\n" << line << u'\n';
    auto const start = qelcore::utility::UpTime();
    EncoderHost::SearchPresets(text, [&](EncoderHost::ProxyPreset const& preset) {
        output << preset.GetPresetName(true) << u'\n';
        return true;
    });
    // UpTime counts in nanoseconds: a difference of 250,000,000 gives 0.25.
    output << UTF16String(38, u'-') << u' ' << double(qelcore::utility::UpTime() - start) / 1e9 << u" secs\n";
}

}  // namespace RWT::Frontend
