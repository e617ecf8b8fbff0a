#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/ShortNames.h"

namespace RWT::Frontend {

inline UTF16String const kUriPrefix = u"TXSource://";  // how every address of the live link begins
inline UTF16String const kFileAssetContainer_Drag_Drop_Delimiter = u"#";

// One thing that the user chose or dropped: a file, a folder or an item of a project, perhaps with in and out points.
class FileAssetContainer {
public:
    // A path or an address of the live link. A link to a file becomes that file.
    FileAssetContainer(UTF16String const& pathOrAddress, TickTime in, TickTime out);

    UTF16String const& GetFilePath() const { return mPath; }  // of an address: the project's
    File GetFile() const { return mFile; }                    // empty for folders and for addresses without a project
    bool HasInOutPoint() const { return mIn < mOut; }
    TickTime GetCustomInPoint() const { return mIn; }
    TickTime GetCustomOutPoint() const { return mOut; }
    UTF16String const& GetCustomID() const { return mCustomID; }  // the whole address, else empty

    bool IsDir() const { return mIsDir; }
    bool IsTX() const { return !mCustomID.empty(); }  // an address of the live link
    // Only addresses are asked; a project added by its plain path counts as a file.
    bool IsProject() const { return mIsProject; }
    bool IsFNKProject() const { return mIsFNKProject; }
    Guid GetTXContentGuid() const { return mTXContentGuid; }

    // The same path with the same points, whatever else they are.
    bool operator==(FileAssetContainer const& other) const;

    static bool IsTethrixOneURI(UTF16String const& text) { return text.starts_with(kUriPrefix); }
    // The address of another item of the same project. Other texts come back unchanged.
    static UTF16String ExchangeTXAssetID(UTF16String const& address, UTF16String const& id);

private:
    void ReadAddress(UTF16String const& address);

    UTF16String mPath;
    TickTime mIn, mOut;
    bool mIsDir = false;
    bool mIsProject = false;
    bool mIsFNKProject = false;
    UTF16String mCustomID;
    File mFile;
    Guid mTXContentGuid;
};

// The list as one text, for drags: path#in#out#path#in#out, with the points in ticks.
UTF16String SerializeOutFileAssets(std::vector<FileAssetContainer> const& assets);
std::vector<FileAssetContainer> SerializeInFileAssets(UTF16String const& text);

}  // namespace RWT::Frontend
