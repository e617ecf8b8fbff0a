#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "platform/core/qelcore/FileCare.h"
#include "platform/encoding/EncoderHost/Footage.h"
#include "platform/encoding/RWTBatch/BatchItem.h"

namespace RWT::Frontend {

// What decides how a film of this source looks. The dialogs about most of it are no commands, so undo leaves it as it
// is.
struct FilmDetails {
    EncoderHost::IPresetRef preset;
    Ref<EncoderHost::FootageOverrideSettings> footage;  // as its source is read
    RWTBatch::TimeRange stretch;
    MF::BinaryData exporterParams, metadata;
    RWTBatch::MetadataSettings metadataSettings;

    static FilmDetails Of(RWTBatch::IBatchItem const& output);
    bool IsAlike(FilmDetails const& other) const;
};

// Where an output writes, and what has become of it there. Commands keep one from before a change, so that undo gives
// back the very path and not a free name beside it, and a film that was made is still done.
struct OutputFile {
    UTF16String path;
    UTF16String base;              // without the appended name of the preset
    bool replaceExisting = false;  // the user agreed to lose the file that lies there
    RWTBatch::EncodeState encode;
    FilmDetails details = {};
    // As they were on the disk; empty: not known.
    std::optional<qelcore::filesupport::FileStamp> film = {};      // that this encode has written
    std::optional<qelcore::filesupport::FileStamp> replaced = {};  // that may be lost

    static OutputFile Of(RWTBatch::IBatchItem const& output);
    // A failure: the output is being encoded, and keeps its own.
    Result GiveTo(RWTBatch::IBatchItem& output) const;
    // The output has come back to this encode, and waits when that gave another film than the one it shall have now.
    // What has been written there since is no file that the user agreed to lose.
    void CheckFiles(RWTBatch::IBatchItem& output) const;
};

// Gives an output these settings and keeps those that it had, as they are now: undo and redo are the same exchange.
template <class Settings> Result Exchange(RWTBatch::IBatchItem& output, Settings& settings) {
    Settings now = Settings::Of(output);
    Result const result = settings.GiveTo(output);
    if (ZKL::ResultSucceeded(result)) settings = std::move(now);
    return result;
}

// It has settings now that were never encoded: what has ended waits.
void StartAnew(RWTBatch::IBatchItem& output);

// This path with the name of the preset in it, if the file of the other output carries that of its own preset.
UTF16String GetPathLike(RWTBatch::IBatchItem const& other, UTF16String const& base, EncoderHost::IPreset const& preset);

// Outputs that began to encode while the user thought about their files. He reads which ones; none: nothing is shown.
void TellUnchangedPaths(std::vector<RWTBatch::IBatchItemRef> const& outputs);

}  // namespace RWT::Frontend
