#include "platform/encoding/foundation/AppUtils.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <unordered_map>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWT::foundation::AppUtils {
using qelcore::utility::NumberToString, qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;
using ZKL::PathUtils::AddTrailingSlash;

UTF16String SecondsToHHMMSSString(double seconds) {
    constexpr double kLongest = 1e9;
    long const whole = seconds > 0 ? long(std::fmin(seconds, kLongest)) : 0;
    char text[32];
    std::snprintf(text, sizeof text, "%02ld:%02ld:%02ld", whole / 3600, whole / 60 % 60, whole % 60);
    return UTF8to16(text);
}

Dir GetUserPresetDir() {
    Dir const user = CPreferences::GetPrefsFile(CPreferences::GetCurrentUser()).Parent();
    Dir const presets(user, CPreferences::GetPresetsSubFolderName());
    if (!presets.Exists()) presets.Create();
    return presets;
}

Dir GetXMPTemplateFolderDir(bool exportTemplates) {
    // No account carries them, so all users of this computer share them, as they share the choice among them.
    return Dir(Dir(CPreferences::GetSystemPrefsDir(), u"Metadata"),
               exportTemplates ? u"Export Templates" : u"Preservation Rules");
}

namespace AppendPresetNameUtils {
namespace {
UTF16String Appendix(UTF16String const& presetName) {
    if (presetName.empty()) return {};
    return u"_" + qelcore::utility::FileUtils::ReplaceIllegalFileNameCharacters(presetName);
}
}  // namespace

UTF16String GetOutputFilePath(UTF16String const& basePath, UTF16String const& presetName) {
    std::size_t const point = basePath.size() - ZKL::PathUtils::GetExtensionPart(basePath).size();
    return UTF16String(basePath).insert(point, Appendix(presetName));
}

UTF16String GetBaseOutputFilePath(UTF16String const& path, UTF16String const& presetName) {
    UTF16String const extension = ZKL::PathUtils::GetExtensionPart(path);
    UTF16String const appendix = Appendix(presetName);
    UTF16String base = path.substr(0, path.size() - extension.size());
    // A file that is called like the preset alone keeps its name.
    if (!base.ends_with(appendix) || File(base).Name() == appendix) return path;
    return base.erase(base.size() - appendix.size()) + extension;
}
}  // namespace AppendPresetNameUtils

namespace PathUtils::UniqueName {
namespace {
struct Names {
    std::mutex mutex;
    std::unordered_map<UTF16String, int> counts;  // outputs that have this path
};
Names& Reserved() {
    static auto* const names = new Names;
    return *names;
}

bool ReserveIfFree(UTF16String const& path) {
    auto& names = Reserved();
    std::scoped_lock lock(names.mutex);
    return names.counts.try_emplace(path, 1).second;
}

// Disks take 255 bytes, and the files of a still sequence get a number, too.
UTF16String FitFileName(UTF16String title, UTF16String const& rest) {
    constexpr std::size_t kMost = 255 - std::string_view("_00001").size();
    std::size_t const room = kMost - std::min(kMost, UTF16to8(rest).size());
    // At once: projects from elsewhere may give their sequences names of many megabytes.
    title.resize(std::min(title.size(), room));
    while (!title.empty() && UTF16to8(title).size() > room) title.pop_back();
    bool const isHalf = !title.empty() && title.back() >= 0xD800 && title.back() < 0xDC00;
    if (isHalf) title.pop_back();
    return title + rest;
}
}  // namespace

UTF16String GenerateAutomaticFileName(UTF16String const& path, UTF16String const& extension,
                                      UTF16String const& source) {
    File const file(path);
    UTF16String const place = AddTrailingSlash(file.Parent().FullPath());
    UTF16String const title = file.GetTitle();
    UTF16String const ending = extension.empty() || extension.front() == u'.' ? extension : u'.' + extension;
    bool passFiles = CPreferences::GetOr(sIncrementOutputFilePath);
    // Of a drive that does not answer in time any name will do: before the encode writes there, it looks once more.
    auto const isOnDisk = [](UTF16String const& name) {
        return qelcore::threads::AskDiskOr(false, name, [name] { return ZKL::PathUtils::ExistsOnDisk(name); });
    };

    for (int number = 0;; ++number) {
        UTF16String const appendix = number ? u'_' + NumberToString(number) : UTF16String();
        UTF16String const name = place + FitFileName(title, appendix + ending);
        if (ZKL::PathUtils::MayBeOneFile(name, source)) {
            // Nobody chose the number that follows, and the next film of the camera may have it.
            passFiles = true;
            continue;
        }
        // Before the disk is asked: that may take long, and nobody else should wait for it.
        if (!ReserveIfFree(name)) continue;
        if (!passFiles || !isOnDisk(name)) return name;
        ReleaseName(name);
    }
}

void ReserveName(UTF16String const& path) {
    auto& names = Reserved();
    std::scoped_lock lock(names.mutex);
    ++names.counts[path];
}

bool IsReserved(UTF16String const& path) {
    auto& names = Reserved();
    std::scoped_lock lock(names.mutex);
    return names.counts.contains(path);
}

void TakeOverName(UTF16String const& path) { ReserveIfFree(path); }

void ReleaseName(UTF16String const& path) {
    auto& names = Reserved();
    std::scoped_lock lock(names.mutex);
    auto const found = names.counts.find(path);
    if (found != names.counts.end() && --found->second == 0) names.counts.erase(found);
}

void ClearNamesSet() {
    auto& names = Reserved();
    std::scoped_lock lock(names.mutex);
    names.counts.clear();
}
}  // namespace PathUtils::UniqueName
}  // namespace RWT::foundation::AppUtils
