/*
 * Keeps named window layouts as XML files and switches the panel window between them. Opening one
 * saves the current layout first, then loads the other; if a listed one does not load, the default
 * layout is applied under its name. A marker file names the layout being read, from before the
 * read until the window has been drawn. A marker that the first load of a run finds therefore
 * tells which layout the last run did not get through. Listeners on the station hear of changes
 * through SetCurrent.
 */
#include "platform/workspace/qelworkspace/ManagerBase.h"

#include <algorithm>

#include "platform/core/ZKL/Station.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/workspace/native/PanelWindow.h"

namespace qelworkspace::workspace {
using qelcore::utility::FileUtils::IsPlainFileName;

namespace {
constexpr char16_t kDefault[] = u"Default";
constexpr char16_t kExtension[] = u".xml";
constexpr char kPath[] = "path";

Dir Folder() { return Dir(Dir::PrefDir(), u"SavedWorkspaces"); }
File FileFor(UTF16String const& name) { return File(Folder().FullPath() + u'/' + name + kExtension); }
}  // namespace

ManagerBase::ManagerBase(Workspace& workspace, std::vector<PanelPlace> defaultLayout)
    : mWorkspace(workspace),
      mDefaultLayout(std::move(defaultLayout)),
      mCurrent(kDefault),
      mStation(ZKL::StationRegistry::RegisterUniqueStation()) {}

ManagerBase::~ManagerBase() {
    // Needs the workspace still alive: this clears the window's callback, which holds a pointer to
    // this manager, and removes a marker that would otherwise look like a crash at the next start.
    EndOpening();
    ZKL::StationRegistry::DisposeStation(mStation);
}

void ManagerBase::SetCurrent(UTF16String const& name) {
    mCurrent = name;
    ZKL::StationUtils::BroadcastMessage(mStation, WorkspacesChangedMessage{});
}

std::vector<UTF16String> ManagerBase::GetNames() const {
    std::vector<UTF16String> names{kDefault};
    // "Default" is listed even without a file, so a file of that title is skipped below to keep it
    // from appearing twice.
    for (File const& file : Folder().Files())
        if (file.GetExtension() == kExtension && file.GetTitle() != kDefault) names.push_back(file.GetTitle());
    return names;
}

// Qt can crash over a layout that was made on purpose, and a saved one is opened at every start.
void ManagerBase::BeginOpening(UTF16String const& name) {
    // Not among the settings, which travel to other computers.
    File const mark(qelcore::filesupport::commondirs::LogDir().FullPath() + u"/OpeningWorkspace.xml");
    PropList list;
    std::string path;
    // True when an earlier load of this run has not been drawn yet. The marker is then this run's
    // own and says nothing about a crash.
    bool const isOwn = mOpening == mark;
    if (!isOwn && list.Load(mark) && list.GetStringValue(kPath, path)) {
        File const broken(qelcore::utility::UTF8to16(path));
        if (broken == FileFor(broken.GetTitle()) && broken.Exists() && PutAside(broken)) mBroken = broken.GetTitle();
    }
    list.SetStringValue(kPath, qelcore::utility::UTF16to8(FileFor(name).FullPath()));
    // Where nothing can be written, the layout is opened without this care.
    std::ignore = WriteSettings(mark, list);
    mOpening = mark;
}

void ManagerBase::EndOpening() {
    mWorkspace.GetPanelWindow().drawn = nullptr;
    if (mOpening.Exists()) mOpening.Delete();
    mOpening = {};
}

bool ManagerBase::Load(UTF16String const& name) {
    if (!IsPlainFileName(name)) return false;
    BeginOpening(name);
    PropList saved;
    // A file that loads as a PropList but holds no layout also ends here as false; unlike a
    // damaged one it stays in its place.
    bool const isLoaded = ReadSettings(FileFor(name), saved) && mWorkspace.GetPanelWindow().LoadLayout(saved);
    if (!isLoaded) {
        EndOpening();
        return false;
    }
    mWorkspace.GetPanelWindow().drawn = [this] { EndOpening(); };
    SetCurrent(name);
    return true;
}

void ManagerBase::Open(UTF16String const& name) {
    // A failure stands in the error log. The user still gets the workspace that he asked for.
    std::ignore = Save();
    // A damaged one is put aside, and opens as the default.
    bool const isThere = std::ranges::count(GetNames(), name) > 0;
    // The names were read before Load, which may put the file aside. A name that was not listed
    // leaves the current workspace as it is.
    if (Load(name) || !isThere) return;
    SetCurrent(name);
    Reset();
}

void ManagerBase::OpenDefault() {
    if (Load(kDefault)) return;
    SetCurrent(kDefault);
    Reset();
}

void ManagerBase::Reset() { mWorkspace.GetPanelWindow().ApplyLayout(mDefaultLayout); }

ZKL::Result ManagerBase::Save() { return WriteSettings(FileFor(mCurrent), mWorkspace.GetPanelWindow().SaveLayout()); }

ZKL::Result ManagerBase::SaveAs(UTF16String const& name) {
    if (!IsPlainFileName(name)) return ZKL::kResult_Failed;
    // Save writes to the file of mCurrent, so the new name has to be in place before it.
    // SetCurrent below then confirms it or brings the old one back.
    UTF16String const before = std::exchange(mCurrent, name);
    ZKL::Result const result = Save();
    SetCurrent(ZKL::ResultSucceeded(result) ? name : before);
    return result;
}

ZKL::Result ManagerBase::Remove(UTF16String const& name) {
    bool const isSaved = name != kDefault && std::ranges::count(GetNames(), name) > 0;
    if (!isSaved || !FileFor(name).Delete()) return ZKL::kResult_Failed;
    // The same name is set again just for its broadcast, so that listeners drop the removed one.
    // When the current one was removed, OpenDefault is used and not Open, whose Save would write
    // the deleted file anew.
    if (name != mCurrent)
        SetCurrent(mCurrent);
    else
        OpenDefault();
    return ZKL::kResult_OK;
}

}  // namespace qelworkspace::workspace
