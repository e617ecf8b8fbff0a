/*
 * Describes one chosen or dropped item and turns lists of items into a text for drags and back.
 * The constructor sorts its input into addresses, which are taken apart as text, and paths, for
 * which the disk is asked whether they are folders or links. Reading a list runs that constructor
 * again for every entry, so folders and links are determined anew on arrival.
 */
#include "frontend/src/Core/FileAssetContainer.h"

#include "frontend/src/Commands/Command.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Text.h"

namespace RWT::Frontend {
namespace {
// "#" is legal in names, so paths carry it escaped. A control character marks that: names hardly ever hold one, and
// all other texts stay readable.
constexpr char16_t kEscape = u'\x1B', kEscapedDelimiter = u'd', kEscapedEscape = u'e';

// The escape character is escaped as well; otherwise a name that holds it before a "d" would come
// back with a "#". "a#b" becomes "a", escape, "d", "b".
UTF16String EscapeDelimiters(UTF16String const& text) {
    UTF16String escaped;
    for (char16_t const unit : text) {
        if (unit == kFileAssetContainer_Drag_Drop_Delimiter[0])
            escaped += {kEscape, kEscapedDelimiter};
        else if (unit == kEscape)
            escaped += {kEscape, kEscapedEscape};
        else
            escaped += unit;
    }
    return escaped;
}

UTF16String UnescapeDelimiters(UTF16String const& text) {
    UTF16String plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        char16_t const next = text[i] == kEscape && i + 1 < text.size() ? text[i + 1] : u'\0';
        if (next == kEscapedDelimiter)
            plain += kFileAssetContainer_Drag_Drop_Delimiter;
        else if (next == kEscapedEscape)
            plain += kEscape;
        else {
            // An escape character before any other letter, or at the very end, is kept as it
            // stands.
            plain += text[i];
            continue;
        }
        // Skips the letter after the escape character, which has been used up.
        ++i;
    }
    return plain;
}
}  // namespace

FileAssetContainer::FileAssetContainer(UTF16String const& pathOrAddress, TickTime in, TickTime out)
    : mPath(pathOrAddress), mIn(in), mOut(out) {
    if (IsTethrixOneURI(pathOrAddress)) {
        ReadAddress(pathOrAddress);
        return;
    }
    mFile = File(mPath);
    // On a drive that does not answer it counts as a file. Whoever opens that can wait.
    auto const [isDir, target] = qelcore::threads::AskDiskOr(std::pair(false, mFile), mPath, [file = mFile] {
        // Works on its own copy of the file and returns a pair, so no member is touched from
        // inside the question to the disk.
        std::pair found(ZKL::PathUtils::IsDirectory(file.FullPath()), file);
        if (!found.first) qelcore::filesupport::ResolveIfAliasFileOnly(found.second);
        return found;
    });
    mIsDir = isDir;
    if (mIsDir) {
        mPath = Dir(mPath).FullPath();
        mFile = File();
    } else if (target.FullPath() != mFile.FullPath()) {
        mFile = target;
        // The path follows the target, so a link and its file compare equal when their points
        // agree.
        mPath = mFile.FullPath();
    }
}

// "TXSource://host@/folder/Show.proj/<id of the item>"
void FileAssetContainer::ReadAddress(UTF16String const& address) {
    mCustomID = address;
    std::size_t const slash = address.rfind(u'/');
    std::size_t const at = address.find(u'@');
    std::size_t const begin = at == UTF16String::npos ? 0 : at + 1;
    // In the address above "@" is at 15 and the last slash at 33, so 17 characters from 16 on give
    // "/folder/Show.proj". With no slash behind the "@", the subtraction would wrap around, so the
    // whole rest is taken.
    mPath = begin > slash ? address.substr(begin) : address.substr(begin, slash - begin);
    mTXContentGuid = Guid::StringToGUID(std::u16string_view(address).substr(slash + 1));

    auto type = RWTBatch::kClient_None;
    mIsProject = Command::IsProject(mPath, type);
    if (!mIsProject) return;
    mIsFNKProject = type == RWTBatch::kClient_Editing;
    mFile = File(mPath);
}

bool FileAssetContainer::operator==(FileAssetContainer const& other) const {
    return mPath == other.mPath && mIn == other.mIn && mOut == other.mOut;
}

UTF16String FileAssetContainer::ExchangeTXAssetID(UTF16String const& address, UTF16String const& id) {
    // The prefix itself holds slashes, so rfind finds one in every address. All up to the last
    // slash stays, and the new id replaces what follows.
    return IsTethrixOneURI(address) ? address.substr(0, address.rfind(u'/') + 1) + id : address;
}

UTF16String SerializeOutFileAssets(std::vector<FileAssetContainer> const& assets) {
    UTF16String text;
    for (auto const& asset : assets) {
        if (!text.empty()) text += kFileAssetContainer_Drag_Drop_Delimiter;
        // An address is written whole, since the path alone would lose the item. "/a" with points
        // 0 and 500 gives "/a#0#500".
        text += EscapeDelimiters(asset.IsTX() ? asset.GetCustomID() : asset.GetFilePath());
        for (TickTime const point : {asset.GetCustomInPoint(), asset.GetCustomOutPoint()})
            text += kFileAssetContainer_Drag_Drop_Delimiter + qelcore::utility::NumberToString(point.ticks);
    }
    return text;
}

std::vector<FileAssetContainer> SerializeInFileAssets(UTF16String const& text) {
    std::vector<FileAssetContainer> assets;
    qelcore::utility::Tokenizer fields(text, kFileAssetContainer_Drag_Drop_Delimiter);
    while (!fields.AtEnd()) {
        // Splitting comes before unescaping, so a "#" inside a name cannot be taken for a
        // delimiter.
        UTF16String const path = UnescapeDelimiters(fields.NextToken());
        // An entry that breaks off before its out point is dropped; the complete ones before it
        // are kept.
        if (fields.AtEnd()) break;
        auto const in = qelcore::utility::StringToNumber<std::int64_t>(fields.NextToken());
        if (fields.AtEnd()) break;
        auto const out = qelcore::utility::StringToNumber<std::int64_t>(fields.NextToken());
        assets.emplace_back(path, TickTime{in}, TickTime{out});
    }
    return assets;
}

}  // namespace RWT::Frontend
