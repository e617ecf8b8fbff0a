#include "platform/encoding/EncoderHost/SourceTags.h"

#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Cuts.h"

extern "C" {
#include <libavformat/avformat.h>
}

namespace EncoderHost {

TagMap ReadSourceTags(UTF16String const& path) {
    TagMap tags;
    AVFormatContext* file = nullptr;
    if (path.empty() || avformat_open_input(&file, FileURL(path).c_str(), nullptr, nullptr) < 0) return tags;
    for (AVDictionaryEntry const* tag = nullptr;
         (tag = av_dict_get(file->metadata, "", tag, AV_DICT_IGNORE_SUFFIX)) != nullptr;)
        tags[tag->key] = tag->value;
    avformat_close_input(&file);
    return tags;
}

MetadataTexts ReadSourceTexts(UTF16String const& path) {
    TagMap tags = ReadSourceTags(path);
    auto const text = [&](char const* tag) { return qelcore::utility::UTF8to16(tags[tag]); };
    return {text("title"), text("comment"), text("artist"), text("copyright")};
}
}  // namespace EncoderHost
