#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/workspace/qelworkspace/Workspace.h"

namespace qelworkspace::workspace {
// Where a panel stands at first. `other` is an earlier row of the table.
struct PanelPlace {
    enum Where { Left, Right, Below, Behind };
    std::string tabType;
    Where where;
    std::string other;
    // wide, or high when it is below another one; 0: as it comes
    int size = 0;
};

// Another workspace is current, or one has come or gone.
struct WorkspacesChangedMessage {};

// The saved workspaces, a file each in <PrefDir>/SavedWorkspaces: places and states of the panels as the user left
// them.
class ManagerBase {
public:
    ManagerBase(Workspace& workspace, std::vector<PanelPlace> defaultLayout);
    ~ManagerBase();
    ManagerBase(ManagerBase const&) = delete;
    ManagerBase& operator=(ManagerBase const&) = delete;

    // "Default" first
    std::vector<UTF16String> GetNames() const;
    UTF16String GetCurrentName() const { return mCurrent; }

    // Saves the current one and shows the other. Panels of both layouts stay alive and move.
    void Open(UTF16String const& name);
    // Shows one as it was saved, without saving the current one first. False and unchanged when there is none, or it is
    // damaged.
    bool Load(UTF16String const& name);
    // "Default" as it was saved, else in the default layout
    void OpenDefault();
    // The one whose layout was being read when the program died the last time. Its file has been put aside. Empty:
    // none; the second call always.
    UTF16String TakeBrokenName() { return std::exchange(mBroken, {}); }
    // the current one back to the default layout
    void Reset();
    ZKL::Result Save();
    // one plain file name, else a failure
    ZKL::Result SaveAs(UTF16String const& name);
    // not "Default"; without the current one "Default" opens
    ZKL::Result Remove(UTF16String const& name);

    qelcore::utility::ImmutableString GetStationID() const { return mStation; }

private:
    void SetCurrent(UTF16String const& name);
    void BeginOpening(UTF16String const& name);
    void EndOpening();

    Workspace& mWorkspace;
    std::vector<PanelPlace> mDefaultLayout;
    UTF16String mCurrent;
    qelcore::utility::ImmutableString mStation;
    UTF16String mBroken;
    // While a layout is read and until the window has been drawn with it, its name stands in this file.
    File mOpening;
};
}  // namespace qelworkspace::workspace
