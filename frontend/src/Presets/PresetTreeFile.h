#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "frontend/src/Presets/PresetRow.h"
#include "platform/core/qelcore/Reachable.h"

namespace RWT::Frontend {

class PresetsUIManager;

// "PresetTree.xml" keeps over restarts what the user made of the tree: groups, places, open states, and what the
// columns say. It belongs to the manager.
class PresetTreeFile {
public:
    explicit PresetTreeFile(PresetsUIManager& manager) : mManager(manager) {}

    // The window is there before thousands of rows are. `whenRead` comes after the last one.
    void Read(std::function<void()> whenRead);
    bool IsRead() const { return mState == kRead; }
    void Save();  // the error log hears of a failure
    void SaveSoon();
    // The next time only the user's rows are read: those of the system are all here, or are to be made anew.
    void SkipSystemRows() { mSkipsSystemRows = true; }
    // There is another user, with a file of his own.
    void Forget();
    // The current user's.
    static File GetFile();

    bool GetLanguageChanged() const { return mLanguageChanged; }  // since the file was written
    // The number on the disk of the folder of the user's presets. 0: there is nothing in it.
    static std::int64_t FindFolderNode();
    std::int64_t GetFolderNode() const { return mFolderNode; }  // when there last was something

private:
    // The rows of one group that are still to be read.
    struct SavedRows {
        PresetRow parent;
        BE::DataReader list;
        unsigned next = 0;
    };
    void TakeFile(std::shared_ptr<BE::XMLFile> file, std::int64_t folderNode);
    void ReadTopRow(PresetRow row, BE::DataReader const& section, unsigned oldestVersion);
    void ReadRows(std::shared_ptr<BE::XMLFile> file);

    PresetsUIManager& mManager;
    enum { kNotRead, kBeingRead, kRead } mState = kNotRead;
    unsigned mReading = 0;  // its number; what comes from a former one is dropped
    bool mIsStuck = false;  // neither to be read nor to be put aside
    bool mSkipsSystemRows = false;
    bool mUserHasChanged = false;  // since the program started
    bool mLanguageChanged = false;
    bool mSaveIsQueued = false;
    std::int64_t mFolderNode = 0;
    std::vector<SavedRows> mSavedRows;
    std::function<void()> mWhenRead;
    qelcore::threads::AsyncExecutor mExecutor;
    qelcore::threads::Reachable<PresetTreeFile> mReachable{*this};
};

}  // namespace RWT::Frontend
