/*
 * Reads tags, the language of the sound and chapters out of media files by way of ffmpeg's
 * dictionaries. The functions that take a path open the file anew, and copy what they find into
 * strings before their MediaFile goes out of scope. A file that cannot be opened gives an empty
 * result, not an error.
 */
#include "platform/encoding/EncoderHost/SourceTags.h"

#include "platform/core/qelcore/Text.h"
#include "platform/media/BE/MediaFile.h"

namespace EncoderHost {

TagMap ReadSourceTags(UTF16String const& path) {
    TagMap tags;
    BE::MediaFile file;
    if (path.empty() || !ZKL::ResultSucceeded(file.Open(path))) return tags;
    AVStream const* const tagged = file.TaggedStream();
    // The tags of one stream stand in for those of the container; the two are not merged.
    AVDictionary const* const all = tagged ? tagged->metadata : file.Container().metadata;
    // An empty key with this flag matches each entry, and the previous entry tells ffmpeg where to
    // go on.
    for (AVDictionaryEntry const* tag = nullptr; (tag = av_dict_get(all, "", tag, AV_DICT_IGNORE_SUFFIX)) != nullptr;)
        tags[tag->key] = tag->value;
    return tags;
}

UTF8String ReadStreamTag(AVStream const& stream, char const* name) {
    constexpr std::size_t kLongest = 1000;
    AVDictionaryEntry const* const tag = av_dict_get(stream.metadata, name, nullptr, 0);
    UTF8String text = tag ? tag->value : "";
    if (text.size() <= kLongest) return text;
    // text[end] is the first byte left out. If it continues a character, the cut moves back to
    // where that character begins: one in bytes 999 to 1001 is dropped whole, and 999 bytes
    // remain.
    std::size_t end = kLongest;
    while (end > 0 && (text[end] & 0xC0) == 0x80) --end;  // a character is whole
    return text.substr(0, end);
}

UTF8String ReadSoundLanguage(UTF16String const& path) {
    BE::MediaFile file;
    bool const isThere = ZKL::ResultSucceeded(file.Open(path)) && file.Sound();
    return isThere ? ReadStreamTag(*file.Sound(), "language") : UTF8String();
}

std::vector<CuePoint> ReadSourceChapters(UTF16String const& path) {
    std::vector<CuePoint> chapters;
    BE::MediaFile file;
    if (path.empty() || !ZKL::ResultSucceeded(file.Open(path))) return chapters;
    AVFormatContext const& container = file.Container();
    for (unsigned i = 0; i < container.nb_chapters; ++i) {
        AVChapter const& chapter = *container.chapters[i];
        AVDictionaryEntry const* const title = av_dict_get(chapter.metadata, "title", nullptr, 0);
        chapters.push_back(
            {BE::ToTime(chapter.start, chapter.time_base), qelcore::utility::UTF8to16(title ? title->value : "")});
    }
    return chapters;
}

MetadataTexts ReadSourceTexts(UTF16String const& path) {
    TagMap tags = ReadSourceTags(path);
    // operator[] adds an empty text for a missing tag, so the map cannot be const.
    auto const text = [&](char const* tag) { return qelcore::utility::UTF8to16(tags[tag]); };
    return {text("title"), text("comment"), text("artist"), text("copyright")};
}
}  // namespace EncoderHost
