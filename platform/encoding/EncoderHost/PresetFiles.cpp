/*
 * Loads presets from their files, keeps them in one cache for all threads, and writes and deletes
 * those files. The cache goes by path, and a read reuses a preset as long as the stamp of its file
 * stays the same. Writing leaves the cache alone: the next read sees the new stamp and parses
 * again, unless CachePreset was called after the write.
 */
#include "platform/encoding/EncoderHost/PresetFiles.h"

#include <algorithm>
#include <cerrno>
#include <mutex>
#include <unordered_map>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/ZKL/Station.h"
#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/core/qelcore/FolderChange.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/EncoderHost/StoredPreset.h"

namespace EncoderHost::FileBasedPresetHandler {
namespace {
using qelcore::filesupport::FileStamp;
using qelcore::utility::UTF16to8;

constexpr std::size_t kLargestFile = 1 << 20;

// A file that failed to parse is kept too, so later reads neither parse nor report it again until
// its stamp changes.
struct Loaded {
    FileStamp stamp;
    IPresetRef preset;  // empty: the file is none, and the log says so already
};
struct Cache {
    std::mutex mutex;
    std::unordered_map<UTF16String, Loaded> files;
};
Cache& GetCache() {
    // Never deleted, so code that runs while the program ends can still use it.
    static auto* const cache = new Cache;
    return *cache;
}

UTF8String ReadText(UTF16String const& path) {
    UTF8String text;
    // A failed read leaves its reason in errno, which a call put before the check could overwrite.
    if (qelcore::filesupport::ReadAll(File(path), kLargestFile, text)) return text;
    throw PresetError(errno == EFBIG ? "too large" : "it cannot be opened");
}
}  // namespace

IPresetRef ReadPresetFromFileNotCache(UTF16String const& path) {
    if (!File(path).Exists()) return {};
    try {
        Ref<StoredPreset> const preset = StoredPreset::FromXML(ReadText(path));
        preset->SetFilePath(path);
        if (preset->GetName(false).empty()) preset->SetName(File(path).GetTitle());
        return preset;
    } catch (PresetError const& error) {
        qelcore::debug::ReportError("Not a preset: " + UTF16to8(path) + ": " + error.what());
        return {};
    }
}

IPresetRef ReadPresetFromFile(UTF16String const& path) {
    auto& cache = GetCache();
    // Taken before the file is read: if the file changes meanwhile, the entry holds the older
    // stamp and the next call reads again. A stamp taken afterwards would hide the change.
    FileStamp const stamp = FileStamp::Of(path);
    {
        std::scoped_lock lock(cache.mutex);
        if (!stamp.Exists()) {
            cache.files.erase(path);
            return {};
        }
        auto const found = cache.files.find(path);
        if (found != cache.files.end() && found->second.stamp == stamp) return found->second.preset;
    }
    Loaded const loaded{stamp, ReadPresetFromFileNotCache(path)};
    std::scoped_lock lock(cache.mutex);
    // The lock is free during parsing, so two threads may read the same file at once. The second
    // finds an equal stamp here, drops its own object and returns the first one's, so both share
    // one preset.
    Loaded& kept = cache.files[path];
    if (kept.stamp != stamp) kept = loaded;  // else another thread was faster
    return kept.preset;
}

// Call it once the file is written: the stamp is taken here, and after a later write the next read
// would replace this object.
void CachePreset(UTF16String const& path, IPresetRef preset) {
    auto& cache = GetCache();
    FileStamp const stamp = FileStamp::Of(path);
    std::scoped_lock lock(cache.mutex);
    cache.files[path] = {stamp, preset};
}

// Asks the cache alone: a file deleted since its last read still counts, one that failed to parse
// does not.
bool IsPresetAlreadyLoaded(UTF16String const& path) {
    auto& cache = GetCache();
    std::scoped_lock lock(cache.mutex);
    auto const found = cache.files.find(path);
    return found != cache.files.end() && found->second.preset;
}

bool IsPresetAlreadyLoaded(IPresetRef preset) { return preset && FindLoadedPreset(preset->GetUniqueID()); }

// Where two files hold the same id, either may be returned, since the map has no order.
IPresetRef FindLoadedPreset(Guid const& id) {
    auto& cache = GetCache();
    std::scoped_lock lock(cache.mutex);
    for (auto const& [path, loaded] : cache.files)
        if (loaded.preset && loaded.preset->GetUniqueID() == id && FileStamp::Of(path).Exists()) return loaded.preset;
    return {};
}

namespace {
// Only a StoredPreset can be written; other kinds give an empty text and fail before `save` is
// called.
Result Write(IPresetRef const& preset, UTF16String const& path, void (*save)(File const&, std::string_view)) {
    auto const stored = preset.Query<StoredPreset>();
    UTF8String const text = stored ? stored->ToXML() : UTF8String();
    if (text.empty() || path.empty()) return ZKL::kResult_Failed;
    try {
        save(File(path), text);
        return ZKL::kResult_OK;
    } catch (qelcore::filesupport::file_exception const& error) {
        qelcore::debug::ReportError(UTF8String("Preset not written: ") + error.what());
        return ZKL::kResult_Failed;
    }
}
}  // namespace

Result WritePresetToFile(IPresetRef preset, UTF16String const& path) {
    return Write(preset, path, qelcore::filesupport::SafeSave::Write);
}

// Presets of other kinds are left out. Failures to write reach only the log, not the caller.
void WritePresetsToTheirFiles(std::vector<IPresetRef> const& presets) {
    std::vector<std::pair<File, std::string>> files;
    for (IPresetRef const& preset : presets)
        if (auto const stored = preset.Query<StoredPreset>())
            files.emplace_back(File(preset->GetFilePath()), stored->ToXML());
    qelcore::debug::RunGuarded("Writing presets", [&] {
        for (std::string const& error : qelcore::filesupport::SafeSave::WriteTogether(files))
            qelcore::debug::ReportError("Preset not written: " + error);
    });
}

Result WritePresetWithoutWait(IPresetRef preset, UTF16String const& path) {
    return Write(preset, path, qelcore::filesupport::WriteNewFile);
}

UTF16String MakeFileTitle(UTF16String const& name) {
    constexpr std::size_t kLongestTitle = 80;  // units of three bytes each, a number and the extension fit into a name
    UTF16String title = qelcore::utility::FileUtils::ReplaceIllegalFileNameCharacters(name).substr(0, kLongestTitle);
    // The cut after 80 units can split a pair: of 0xD83D 0xDE00 only 0xD83D stays, and 0xD83D &
    // 0xFC00 is 0xD800. This comes before the test for an empty title, which then gives "-".
    if (!title.empty() && (title.back() & 0xFC00) == 0xD800) title.pop_back();  // half a character
    if (title.empty() || title.front() == u'.') title.insert(0, 1, u'-');       // no hidden file
    return title;
}

UTF16String CreateFreeUserPresetFile(UTF16String const& folder, UTF16String const& name) {
    return ZKL::PathUtils::MakeUniqueFilename(ZKL::PathUtils::AddTrailingSlash(folder) + MakeFileTitle(name) +
                                              kPresetFileExtension);
}

void RemovePreset(UTF16String const& path) {
    if (!ZKL::PathUtils::FileHasExtension(path, kPresetFileExtension) || ZKL::PathUtils::IsDirectory(path)) return;
    // Read before the file goes, since the message needs its class, type and kind. A file that
    // holds no preset is deleted without a message.
    IPresetRef const preset = ReadPresetFromFile(path);
    if (!File(path).Delete()) qelcore::debug::ReportError("Preset not deleted: " + UTF16to8(path));
    ReadPresetFromFile(path);  // forgets it
    if (preset)
        ZKL::StationUtils::PostMessageToUIThread(
            GetPresetManagerStationID(),
            PresetListChangedMessage{preset->GetExporterClassID(), preset->GetExporterFileType(),
                                     preset->IsIngestPreset()});
}
}  // namespace EncoderHost::FileBasedPresetHandler
