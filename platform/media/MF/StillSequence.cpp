/*
 * Turns a folder and a file name into an ordered list of picture names, one for each frame.
 * NumericFileNameParser splits a name into prefix, number and suffix; FindRun gathers the files
 * that share prefix and suffix into a map by number, and FindRunFrom walks that map up to the
 * first gap. The constructor with a range fills gaps by repeating names instead. The folder is
 * read only while a sequence is being made, so GenerateNthFileName just joins texts and does not
 * notice files that come or go later.
 */
#include "platform/media/MF/StillSequence.h"

#include <algorithm>
#include <map>

#include "platform/core/ZKL/PathUtils.h"

using qelcore::utility::CaseInsensitive::NaturalStringLessThan;

namespace {

constexpr int kMostFrames = 1'000'000;

struct StillName {
    explicit StillName(UTF16String const& path) {
        ML::NumericFileNameParser::ParseFileName(path, numbered, prefix, suffix, number, digitCount, zeroPadded);
    }
    // The digit count is not compared, so a9 and a09 belong to one run. Names without a number
    // match nothing, not even themselves.
    bool IsInRunOf(StillName const& other) const {
        return numbered && other.numbered && prefix == other.prefix && suffix == other.suffix;
    }

    bool numbered = false, zeroPadded = false;
    UTF16String prefix, suffix;
    int number = 0, digitCount = 0;
};

// Padding only ever adds zeros: 9 with four digits becomes 0009, while 12345 stays as it is.
UTF16String Spell(int number, int digitCount, bool zeroPadded) {
    UTF16String text = qelcore::utility::NumberToString(number);
    if (zeroPadded && text.size() < std::size_t(digitCount)) text.insert(0, digitCount - text.size(), u'0');
    return text;
}

// The pictures of a run by their numbers. Where a number is there in two spellings, the one of the run counts.
std::map<int, UTF16String> FindRun(Dir const& folder, StillName const& run) {
    std::map<int, UTF16String> names;
    for (File const& file : folder.Files()) {
        StillName const still(file.Name());
        if (!still.IsInRunOf(run)) continue;
        // A new number starts with an empty name, so the first file found fills it. After that
        // only the exact spelling of the run replaces it: for a run like a09.png, a09.png wins
        // over a9.png in whichever order the folder lists them.
        UTF16String& name = names[still.number];
        if (name.empty() ||
            file.Name() == run.prefix + Spell(still.number, run.digitCount, run.zeroPadded) + run.suffix)
            name = file.Name();
    }
    return names;
}

// The picture of this name and those whose numbers follow it without a gap. Empty when it is no numbered picture.
std::vector<UTF16String> FindRunFrom(Dir const& folder, UTF16String const& firstName) {
    StillName const first(firstName);
    if (!first.numbered) return {};
    std::vector<UTF16String> names;
    auto const run = FindRun(folder, first);
    int next = first.number;
    // Starting at 7 with 7, 8 and 10 in the folder, this takes 7 and 8 and stops at 10, because
    // next is 9 by then. If no file has the start number, the list stays empty.
    for (auto still = run.find(next); still != run.end() && still->first == next; ++still, ++next)
        names.push_back(still->second);
    return names;
}

}  // namespace

namespace MF {

StillSequence::StillSequence(Dir const& folder, std::vector<UTF16String> names)
    : mFolder(folder), mNames(std::move(names)) {}

StillSequence::StillSequence(Dir const& folder, UTF16String const& firstName)
    : mFolder(folder), mNames(FindRunFrom(folder, firstName)) {
    // A name without a number, or one that the folder does not hold, still gives a sequence of one
    // frame. Nothing checks here that the file exists.
    if (mNames.empty()) mNames.push_back(firstName);
}

StillSequence::StillSequence(Dir const& folder, UTF16String const& prefix, UTF16String const& suffix, int first,
                             int last, int digitCount, bool zeroPadded)
    : mFolder(folder) {
    // The made-up name goes through the parser only to be split. Its digit count and padding are
    // then set by hand, because they can't always be read back: 1000 with four padded digits has
    // no leading zero and would count as not padded.
    StillName run(prefix + Spell(first, digitCount, zeroPadded) + suffix);
    run.digitCount = digitCount;
    run.zeroPadded = zeroPadded;
    auto const found = FindRun(folder, run);
    // Widened to 64 bits, so the difference can't overflow. From 1 to 1,000,000 it is 999,999 and
    // gaps are filled; one more frame and they are closed.
    bool const closeGaps = std::int64_t{last} - first >= kMostFrames;
    for (auto still = found.lower_bound(first); still != found.end() && still->first <= last; ++still) {
        // Frames that are missing before the first picture that is there show that one.
        UTF16String const& before = mNames.empty() ? still->second : mNames.back();
        // A picture belongs at index number minus first, so the list is filled up to there before
        // the name is added. For 1 to 6 with only 3 and 5 there, the frames become 3, 3, 3, 3, 5,
        // 5, the last one through the resize after the loop. The text is copied because before may
        // refer into the very list that grows.
        if (!closeGaps) mNames.resize(still->first - first, UTF16String(before));
        mNames.push_back(still->second);
    }
    // When last is smaller than first, the loop has found nothing, so the empty check also keeps a
    // negative difference out of the size.
    if (!closeGaps && !mNames.empty()) mNames.resize(std::size_t(last - first) + 1, UTF16String(mNames.back()));
}

UTF16String StillSequence::GenerateNthFileName(int n) const {
    if (n < 0 || n >= GetNumberOfFrames()) return {};
    return ZKL::PathUtils::AddTrailingSlash(mFolder.FullPath()) + mNames[n];
}

}  // namespace MF

namespace ML {

bool CanImportAsStillSequence(UTF16String const& path) {
    static std::vector<UTF16String> const kExtensions{u".png", u".jpg", u".jpeg", u".tif", u".tiff",
                                                      u".dpx", u".exr", u".tga",  u".bmp"};
    return std::any_of(kExtensions.begin(), kExtensions.end(),
                       [&](auto const& extension) { return ZKL::PathUtils::FileHasExtension(path, extension); });
}

void NumericFileNameParser::ParseFileName(UTF16String const& path, bool& numbered, UTF16String& prefix,
                                          UTF16String& suffix, int& number, int& digitCount, bool& zeroPadded) {
    UTF16String const name = ZKL::PathUtils::GetFullFilePart(path);
    // Without a dot rfind gives npos, and the minimum turns that into the length of the name.
    std::size_t const end = std::min(name.rfind(u'.'), name.size());
    // For a name of digits only, the search gives npos and adding 1 wraps it to 0, the start of
    // the name.
    std::size_t const begin = name.find_last_not_of(u"0123456789", end == 0 ? 0 : end - 1) + 1;
    std::size_t const digits = end > begin ? end - begin : 0;
    // Nine digits fit into an int whatever they are; ten might not. With digitCount at 0, the
    // prefix below keeps all of the name before the extension.
    numbered = digits >= 1 && digits <= 9;
    digitCount = numbered ? static_cast<int>(digits) : 0;
    prefix = name.substr(0, end - digitCount);
    suffix = name.substr(end);
    UTF16String const text = name.substr(end - digitCount, digitCount);
    number = numbered ? qelcore::utility::StringToNumber<int>(text) : 0;
    // The count is tested first because front() must not be called on an empty text. A lone 0 is
    // not padded.
    zeroPadded = digitCount > 1 && text.front() == u'0';
}

Result StillSequenceFactory::MakeNumericStillSequence(Dir const& folder, UTF16String const& startPath,
                                                      MF::StillSequence& sequence) {
    auto names = FindRunFrom(folder, ZKL::PathUtils::GetFullFilePart(startPath));
    // On failure the caller's sequence is left untouched.
    if (names.empty()) return ZKL::kResult_Failed;
    sequence = MF::StillSequence(folder, std::move(names));
    return ZKL::kResult_OK;
}

Result StillSequenceFactory::MakeAlphabeticalStillSequence(Dir const& folder, UTF16String const& startPath,
                                                           MF::StillSequence& sequence) {
    UTF16String const start = ZKL::PathUtils::GetFullFilePart(startPath);
    UTF16String const extension = ZKL::PathUtils::GetExtensionPart(start);
    std::vector<UTF16String> names;
    for (File const& file : folder.Files())
        if (ZKL::PathUtils::FileHasExtension(file.Name(), extension) &&
            (!ZKL::PathUtils::IsHidden(file.Name()) || file.Name() == start))
            names.push_back(file.Name());
    // Sorting has to come before the search: everything in front of the start file is cut off, and
    // that must mean what precedes it in natural order. A hidden start file was let in above so
    // that it can be found here.
    std::sort(names.begin(), names.end(), NaturalStringLessThan);
    auto const first = std::find(names.begin(), names.end(), start);
    if (first == names.end()) return ZKL::kResult_Failed;
    names.erase(names.begin(), first);
    sequence = MF::StillSequence(folder, std::move(names));
    return ZKL::kResult_OK;
}

}  // namespace ML
