#include "platform/media/BE/Project.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <fstream>
#include <set>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Error.h"
#include "platform/media/BE/ProjectReader.h"
#include "platform/media/BE/ProjectWriter.h"

using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

namespace BE {

namespace {

class Media : public virtual IMedia {
public:
    explicit Media(IMediaInfoRef info) : mPath(info->path), mInfo(info) {}
    // one that could not be read, or not yet
    explicit Media(UTF16String const& path) : mPath(path) {}

    UTF16String GetFilePath() const override { return mPath; }
    IMediaInfoRef GetMediaInfo() override {
        // A file that cannot be read has no information.
        if (!mInfo && !mWasRead) std::ignore = ReadMediaInfo(mPath, mInfo);
        mWasRead = true;
        return mInfo;
    }
    TickTime GetDuration() override {
        IMediaInfoRef const info = GetMediaInfo();
        return info ? info->duration : kTime_Zero;
    }
    VideoStream* GetVideoStream() override {
        IMediaInfoRef const info = GetMediaInfo();
        if (!info || !info->hasVideo) return nullptr;
        if (!mPicture) mPicture = std::make_unique<VideoStream>(DescribePicture(*info));
        return mPicture.get();
    }

private:
    static VideoStream DescribePicture(IMediaInfo const& info) {
        VideoStream picture;
        picture.frameRateApplies = info.frameRate != kFrameRate_None;
        picture.fileRate = picture.overriddenRate = info.frameRate;
        picture.filePAR = picture.overriddenPAR = info.pixelAspectRatio;
        picture.fileFieldType = picture.overriddenFieldType = info.fieldType;
        picture.pulldownApplies = MayHavePulldown(info);
        return picture;
    }

    UTF16String mPath;
    IMediaInfoRef mInfo;
    bool mWasRead = false;
    std::unique_ptr<VideoStream> mPicture;
};

class MasterClip : public virtual IMasterClip {
public:
    // `out` invalid: its end
    explicit MasterClip(Ref<IMedia> media, TickTime in = kTime_Zero, TickTime out = kTime_Invalid)
        : mMedia(media), mIn(in), mOut(out) {}
    explicit MasterClip(ISequenceRef sequence) : mSequence(sequence), mOut(sequence->GetDuration()) {}

    int GetContentType() const override { return mSequence ? 2 : 1; }
    TickTime GetInPoint() const override { return mIn; }
    TickTime GetOutPoint() const override { return mOut == kTime_Invalid ? mMedia->GetDuration() : mOut; }
    ISequenceRef GetSequence() const override { return mSequence; }
    Ref<IMedia> GetMedia() const override { return mMedia; }

private:
    Ref<IMedia> mMedia;
    ISequenceRef mSequence;
    TickTime mIn;
    TickTime mOut;
};

class ClipItem : public virtual IClipProjectItem {
public:
    ClipItem(Guid const& id, UTF16String const& name, Ref<IMasterClip> clip) : mID(id), mName(name), mClip(clip) {}

    int GetKind() const override { return 1; }
    UTF16String GetName() const override { return mName; }
    Guid GetUniqueID() const override { return mID; }
    Ref<IMasterClip> GetMasterClip() const override { return mClip; }

private:
    Guid mID;
    UTF16String mName;
    Ref<IMasterClip> mClip;
};

class Bin : public virtual IProjectItemContainer {
public:
    Bin(Guid const& id, UTF16String const& name) : mID(id), mName(name) {}

    int GetKind() const override { return 2; }
    UTF16String GetName() const override { return mName; }
    Guid GetUniqueID() const override { return mID; }
    std::vector<Ref<IProjectItem>> GetItems() const override { return mItems; }

    Ref<IProjectItem> Add(Ref<IProjectItem> item) {
        auto const old = std::find_if(mItems.begin(), mItems.end(),
                                      [&](auto const& each) { return each->GetUniqueID() == item->GetUniqueID(); });
        if (old == mItems.end())
            mItems.push_back(item);
        else
            *old = item;
        return item;
    }

private:
    Guid mID;
    UTF16String mName;
    std::vector<Ref<IProjectItem>> mItems;
};

void CollectSequences(IProjectItemContainer const& bin, std::vector<ISequenceRef>& sequences) {
    for (auto const& item : bin.GetItems()) {
        if (auto const inner = item.Query<IProjectItemContainer>())
            CollectSequences(*inner, sequences);
        else if (ISequenceRef const sequence = ProjectItemUtils::GetSequence(item))
            sequences.push_back(sequence);
    }
}

class Project : public virtual IProject {
public:
    Project(UTF16String const& name, UTF16String const& path, Ref<Bin> root) : mName(name), mPath(path), mRoot(root) {}

    UTF16String GetName() const override { return mName; }
    UTF16String GetFilePath() const override { return mPath; }
    Ref<IProjectItemContainer> GetRootItem() const override { return mRoot; }
    std::vector<ISequenceRef> GetSequences() const override {
        std::vector<ISequenceRef> sequences;
        CollectSequences(*mRoot, sequences);
        return sequences;
    }
    Ref<IProjectItem> AddMedia(IMediaInfoRef info) override {
        Ref<IProjectItem> const item(
            new ClipItem(MakeStableID("item", UTF16to8(info->path)), File(info->path).Name(), CreateMasterClip(info)));
        return mRoot->Add(item);
    }
    Ref<IProjectItem> AddSequence(ISequenceRef sequence) override {
        UTF8String const id = "{" + ValueToText(sequence->GetID()) + "}";
        Ref<IMasterClip> const clip(new MasterClip(sequence));
        return mRoot->Add(Ref<IProjectItem>(new ClipItem(MakeStableID("item", id), sequence->GetName(), clip)));
    }

private:
    UTF16String mName;
    UTF16String mPath;
    Ref<Bin> mRoot;
};

// Makes the tree of a document's main bin.
class TreeBuilder {
public:
    explicit TreeBuilder(ProjectReader& document) : mDocument(document), mMainBin(document.FindElement("main_bin")) {}

    // Empty when `mayGoOn` wanted it to stop.
    Ref<Bin> Build(std::function<bool()> const& mayGoOn) {
        mBins["-1"] = Ref<Bin>(new Bin(MakeStableID("item", "-1"), {}));
        AddBins();
        auto const sequences = mDocument.FindSequences();
        for (pugi::xml_node const entry : mMainBin.children("entry")) {
            if (!mayGoOn()) return {};
            pugi::xml_node const element = mDocument.FindElement(entry.attribute("producer").value());
            if (std::find(sequences.begin(), sequences.end(), element) != sequences.end())
                AddSequence(element);
            else if (UTF16String const path = mDocument.GetFilePath(element); !path.empty())
                AddFile(entry, element, path);
        }
        for (pugi::xml_node const sequence : sequences) {
            if (!mayGoOn()) return {};
            if (!mSequences.contains(sequence.internal_object())) AddSequence(sequence);
        }
        return mBins["-1"];
    }

private:
    // Properties "kdenlive:folder.<parent>.<id>" in any order. A bin whose parents lead nowhere stands at the top.
    void AddBins() {
        std::map<UTF8String, UTF8String> parents;
        std::vector<UTF8String> order;
        for (pugi::xml_node const property : mMainBin.children("property")) {
            constexpr std::string_view kPrefix = "kdenlive:folder.";
            std::string_view name = property.attribute("name").value();
            if (!name.starts_with(kPrefix)) continue;
            name.remove_prefix(kPrefix.size());
            std::size_t const point = name.find('.');
            if (point == name.npos) continue;
            UTF8String const id(name.substr(point + 1));
            if (mBins.contains(id)) continue;
            parents[id] = name.substr(0, point);
            order.push_back(id);
            mBins[id] = Ref<Bin>(new Bin(MakeStableID("bin", id), ReadName(property.text().get())));
        }
        for (UTF8String const& id : order) {
            UTF8String above = parents[id];
            int steps = 0;
            while (above != "-1" && parents.contains(above) && ++steps < 64) above = parents[above];
            if (above != "-1") parents[id] = "-1";
            mBins[parents[id]]->Add(mBins[id]);
        }
    }

    Bin& BinOf(pugi::xml_node element) {
        auto const bin = mBins.find(ReadProperty(element, "kdenlive:folderid"));
        return bin == mBins.end() ? *mBins["-1"] : *bin->second;
    }

    void AddSequence(pugi::xml_node element) {
        mSequences.insert(element.internal_object());
        ISequenceRef const sequence = MakeSequence(mDocument.ReadSequence(element));
        Ref<IMasterClip> const clip(new MasterClip(sequence));
        Guid const id = MakeStableID("item", element.attribute("id").value());
        BinOf(element).Add(Ref<IProjectItem>(new ClipItem(id, sequence->GetName(), clip)));
    }

    void AddFile(pugi::xml_node entry, pugi::xml_node element, UTF16String const& path) {
        IMediaInfoRef const info = mDocument.GetMediaInfo(path);
        Ref<IMedia> const media(info ? new Media(info) : new Media(path));
        TickTime const in = mDocument.ReadTime(entry.attribute("in").value());
        TickTime out = mDocument.ReadTime(entry.attribute("out").value());
        if (out != kTime_Invalid) out.ticks += mDocument.GetFrameRate().ticks;
        // Editors write whole frames: nearly the whole file is the whole file.
        if (info && (info->duration - out).ticks < mDocument.GetFrameRate().ticks) out = kTime_Invalid;
        Ref<IMasterClip> const clip(new MasterClip(media, in == kTime_Invalid ? kTime_Zero : in, out));
        UTF16String name = ReadName(ReadProperty(element, "kdenlive:clipname"));
        if (name.empty()) name = File(path).Name();
        Guid const id = MakeStableID("item", element.attribute("id").value());
        BinOf(element).Add(Ref<IProjectItem>(new ClipItem(id, name, clip)));
    }

    ProjectReader& mDocument;
    pugi::xml_node mMainBin;
    std::map<UTF8String, Ref<Bin>, std::less<>> mBins;
    std::set<void const*> mSequences;
};

}  // namespace

bool MayHavePulldown(IMediaInfo const& info) {
    return info.fieldType != kFieldType_Progressive && info.frameRate == kFrameRate_VideoNTSC;
}

Ref<IMasterClip> CreateMasterClip(IMediaInfoRef info) {
    return Ref<IMasterClip>(new MasterClip(Ref<IMedia>(new Media(info))));
}

namespace ProjectItemUtils {

Ref<IMasterClip> GetMasterClip(Ref<IProjectItem> item) {
    auto const clip = item.Query<IClipProjectItem>();
    return clip ? clip->GetMasterClip() : Ref<IMasterClip>();
}

ISequenceRef GetSequence(Ref<IProjectItem> item) {
    Ref<IMasterClip> const clip = GetMasterClip(item);
    return clip ? clip->GetSequence() : ISequenceRef();
}

Ref<IMedia> GetMedia(Ref<IProjectItem> item) {
    Ref<IMasterClip> const clip = GetMasterClip(item);
    return clip ? clip->GetMedia() : Ref<IMedia>();
}

}  // namespace ProjectItemUtils

Ref<IProject> CreateProject(UTF16String const& name) {
    return Ref<IProject>(new Project(name, {}, Ref<Bin>(new Bin(MakeStableID("item", "-1"), {}))));
}

Result ReadProjectText(UTF16String const& path, UTF8String& text, std::function<bool()> const& mayGoOn) {
    // A thousand times the size of most.
    constexpr std::size_t kLargest = 100 << 20;
    if (qelcore::filesupport::ReadAll(File(path), kLargest, text, mayGoOn)) return ZKL::kResult_OK;
    switch (errno) {
        case ENOENT: return kImport_FileMissing;
        case EINVAL: return kImport_NotMedia;
        case EFBIG: return kImport_ProjectTooLarge;
        case ECANCELED: return ZKL::kResult_Cancelled;
        default: return kImport_NoAccess;
    }
}

Result ReadProject(UTF16String const& path, Ref<IProject>& project, Ref<IProjectLoadStatus>& status,
                   std::function<bool(float)> const& progress) {
    UTF8String text;
    Result const result = ReadProjectText(path, text, [&] { return !progress || progress(0); });
    if (!ZKL::ResultSucceeded(result)) return result;
    ProjectReader document;
    if (!document.Load(text, path)) return kImport_NotMedia;
    if (!document.HasFrameRate()) return kImport_BadFrameRate;
    Ref<IProjectLoadStatus> const read(new IProjectLoadStatus);
    if (!document.LookIntoFiles(read->missingFiles, progress)) return ZKL::kResult_Cancelled;
    Ref<Bin> const root = TreeBuilder(document).Build([&] { return !progress || progress(1); });
    if (!root) return ZKL::kResult_Cancelled;
    project = Ref<IProject>(new Project(File(path).GetTitle(), path, root));
    status = read;
    return ZKL::kResult_OK;
}

Result WriteProject(Ref<IProject> project, File const& file) {
    try {
        qelcore::filesupport::SafeSave::Write(file, WriteProjectDocument(*project));
        return ZKL::kResult_OK;
    } catch (qelcore::filesupport::file_exception const&) {
        qelcore::debug::ReportException("BE::WriteProject");
        return ZKL::kResult_Failed;
    }
}

bool IsProjectDocument(UTF16String const& path) {
    // A pipe would wait for somebody who writes into it.
    std::error_code error;
    if (!std::filesystem::is_regular_file(UTF16to8(path), error)) return false;
    // The beginning is enough; what is cut off there does not matter.
    std::ifstream stream(UTF16to8(path), std::ios::binary);
    UTF8String beginning(16384, '\0');
    stream.read(beginning.data(), beginning.size());
    pugi::xml_document document;
    document.load_buffer(beginning.data(), stream.gcount());
    return document.child("mlt");
}

}  // namespace BE
