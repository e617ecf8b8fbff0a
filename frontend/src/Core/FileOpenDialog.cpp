#include "frontend/src/Core/FileOpenDialog.h"

#include <memory>

#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Import/ImportDialog.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/ML/ImportableFileTypes.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"

namespace RWT::Frontend::Dialogs {
using foundation::CPreferences, foundation::Preference;
using ImportUtils::MediaSources;
using qelcore::ZString;
using qelui::dialogs::FileDialogFilterInfo;
using Filters = std::vector<FileDialogFilterInfo>;

namespace {
constexpr Preference<UTF16String> kRWTApp_FileOpenDir{"Add File Directory"};

UTF16String GetStartFolder(Preference<UTF16String> const& preference) {
    UTF16String const folder = CPreferences::GetOr(preference);
    constexpr int kPatience = 3000;  // milliseconds
    auto const exists = std::make_shared<bool>();
    bool const isTold = qelui::utility::WaitForWork([folder, exists] { *exists = Dir(folder).Exists(); }, kPatience);
    return isTold && *exists ? folder : Dir::UserDocsDir().FullPath();
}

void RememberFolder(Preference<UTF16String> const& preference, UTF16String const& file) {
    UTF16String const folder = File(file).Parent().FullPath();
    if (!folder.empty()) CPreferences::GetInstance()->Set(preference, folder);
}

// Watch folders take none, so it is no type of the encoder's.
EncoderHost::FileType GetProjectFileType() {
    EncoderHost::FileType type;
    UTF16String patterns;
    for (char16_t const* const extension : ML::ImportableFileTypeUtils::GetFennickProjectExtensions()) {
        type.extensions.insert(extension);
        patterns += (patterns.empty() ? u"*." : u";*.") + UTF16String(extension);
    }
    type.displayName = ZString("$$$/RWT/Frontend/FennickProProject=Zorvane Fennick Pro Projects (@0)", {patterns});
    return type;
}

UTF16String JoinExtensions(EncoderHost::FileType const& type) {
    UTF16String joined;
    for (UTF16String const& extension : type.extensions) joined += extension + u';';
    return joined;
}

Filters GetImportFilters() {
    auto types = EncoderHost::GetSupportedImportFileTypes();
    types.push_back(GetProjectFileType());
    Filters filters{GetAllVideoFilesFilter(types)};
    for (EncoderHost::FileType const& type : types) filters.push_back({type.displayName, JoinExtensions(type)});
    return filters;
}

void LogStitchedClip(RWTBatch::IMediaSource const& source) {
    if (auto* const logger = qelcore::config::UsageLogger::Get())
        logger->LogEvent("StitchClip", "CreateStitchClip", "FromOpenDialog")
            .Add("NumFiles", std::int64_t(source.GetStitchClip().GetNumFiles()));
}

MediaSources RunImportDialog(Filters filters) {
    filters.push_back({ZString("$$$/RWT/Frontend/Dialogs/AllFiles=All Files") + u"(*.*)", u"*"});
    ImportDialog dialog(UIUtils::GetTopLevelModalOrMainWindow(), std::move(filters), 0, true);
    dialog.SetWindowTitle(ZString("$$$/RWT/Frontend/Dialogs/OpenDialogTitle=Open"));
    dialog.SetDefaultDirectory(GetStartFolder(kRWTApp_FileOpenDir));
    dialog.RunModal();
    if (dialog.GetResponse() != 1 || dialog.GetMediaSources().empty()) return {};
    auto const& first = *dialog.GetMediaSources().front();
    RememberFolder(kRWTApp_FileOpenDir, first.GetFullPath());
    if (dialog.GetOptions().stitchClips) LogStitchedClip(first);
    return dialog.GetMediaSources();
}
}  // namespace

FileDialogFilterInfo GetProjectsFilter() {
    EncoderHost::FileType const projects = GetProjectFileType();
    return {projects.displayName, JoinExtensions(projects)};
}

FileDialogFilterInfo GetAllVideoFilesFilter(std::vector<EncoderHost::FileType> const& types) {
    FileDialogFilterInfo filter{ZString("$$$/RWT/Frontend/Dialog/FileOpenAllVideoFiles=Video Files") + u" (", {}};
    for (EncoderHost::FileType const& type : types)
        for (UTF16String const& extension : type.extensions) {
            filter.extensions += extension + u';';
            filter.description += u"*." + qelcore::utility::LowerCase(extension) + u';';
        }
    filter.description += u')';
    return filter;
}

MediaSources DisplayFileOpenDialog() { return RunImportDialog(GetImportFilters()); }

MediaSources DisplayFileOpenDialog(UTF16String const& extensions, UTF16String const& description) {
    return RunImportDialog({{description, extensions}});
}

std::vector<File> DisplayFileOpenDialog(Preference<UTF16String> const& folderPreference, Filters const& filters,
                                        bool allowMultiple) {
    qelui::dialogs::OS_FileOpenDialog dialog(UIUtils::GetTopLevelModalOrMainWindow(), filters, 0, allowMultiple);
    dialog.SetTitle(ZString("$$$/RWT/Frontend/Dialogs/PresetSelectDialogTitle=Choose Presets"));
    dialog.SetStartFolder(GetStartFolder(folderPreference));
    if (dialog.RunModal() != 1 || dialog.GetFiles().empty()) return {};
    RememberFolder(folderPreference, dialog.GetFiles().front().FullPath());
    return dialog.GetFiles();
}

}  // namespace RWT::Frontend::Dialogs
