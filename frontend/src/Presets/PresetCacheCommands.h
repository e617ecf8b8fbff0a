#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/Debug.h"

namespace RWT::Frontend {

// For developers: names the presets that hold a text, and how long the search took.
class SearchPresetCache : public qelcore::console::Command {
public:
    static UTF16String const kName, kDescription;

    SearchPresetCache() : Command(kName, kDescription) {}
    void Execute(UTF16String const& text, qelcore::UTF16OutputStream& output) override;
};

}  // namespace RWT::Frontend
