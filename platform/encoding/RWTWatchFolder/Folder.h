#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "platform/encoding/RWTWatchFolder/WatchFolder.h"

namespace RWT::RWTWatchFolder {
// Also through a link. A drive that does not answer tells only by the names.
bool IsSameFolder(Dir const& one, Dir const& other);

class Folder final : public IWatchFolder {
public:
    explicit Folder(UTF16String const& path = {});
    ~Folder() override;

    // For the manager.
    void SetIndex(std::uint32_t index) { mIndex = index; }
    bool IsWatching() const { return mStarted && mActive && !mOutputs.empty(); }
    // The one inside, for outputs that have no other.
    UTF16String GetOwnOutputFolder() const;
    bool UsesOwnOutputFolder() const;
    // After each change of what is stored or watched.
    void SetChangedFunction(std::function<void()> changed) { mChanged = std::move(changed); }
    // Presets of this format have been added, changed or removed.
    void OnPresetListChange(std::int32_t classID, std::int32_t fileType);
    // Its outputs have copies of their presets: they take over what has been changed in these since. One that is in no
    // list any more stays as it was.
    void RefreshPresets();

    void StartUp() override;
    void SetActive(bool active) override;

    Guid GetGuid() const override { return mID; }
    UTF16String GetPath() const override { return mPath; }
    std::uint32_t GetIndex() const override { return mIndex; }
    UTF16String GetFormatSummary() const override;
    UTF16String GetOutputSummary() const override;

    std::uint32_t GetOutputCount() const override { return std::uint32_t(mOutputs.size()); }
    bool IsEmpty() const override { return mOutputs.empty() && mUnlisted.empty(); }
    bool GetOutput(std::uint32_t index, WatchFolderOutput& output) const override;
    std::uint32_t GetOutputIndex(Guid const& output) const override;
    Ref<ML::IExporterModule> GetFormat(Guid const& output) const override;
    EncoderHost::IPresetRef GetPreset(Guid const& output) const override;
    UTF16String GetOutputFolder(Guid const& output) const override;
    std::vector<EncoderHost::ProxyPreset> GetUserPresets(Guid const& output) const override;
    std::vector<EncoderHost::ProxyPreset> GetSystemPresets(Guid const& output) const override;

    Result SetFormat(Guid const& output, Ref<ML::IExporterModule> format) override;
    Result SetPreset(Guid const& output, EncoderHost::IPresetRef preset) override;
    Result SetOutputFolder(Guid const& output, UTF16String const& folder) override;
    Result AddOutput(Ref<ML::IExporterModule> format, EncoderHost::IPresetRef preset, UTF16String const& folder,
                     Guid& output) override;
    Result RemoveOutput(Guid const& output) override;
    UTF8String OutputToText(Guid const& output) const override;
    Guid OutputFromText(UTF8String const& text) override;

    void AddListener(ZKL::Listener* listener) override;
    void RemoveListener(ZKL::Listener* listener) override;

    void SerializeOut(BE::DataWriter& writer) const override;
    void SerializeIn(unsigned version, BE::DataReader& reader) override;
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override;
    ImmutableString GetClassName() const override;

private:
    // As it is stored. Without a format of this installation it is kept, but not listed.
    struct Output : WatchFolderOutput {
        std::int32_t classID = 0, fileType = 0;
    };
    class StoredOutput;

    Output* Find(Guid const& output);
    Output const* Find(Guid const& output) const { return const_cast<Folder*>(this)->Find(output); }
    void RefreshPreset(Output const& output);
    Result Check(Ref<ML::IExporterModule> const& format, EncoderHost::IPresetRef const& preset,
                 UTF16String const& folder) const;
    void Insert(Output const& output);
    void TellManager() const;
    template <class M> void Tell(M const& message) const { ZKL::StationUtils::BroadcastMessage(mStation, message); }

    ImmutableString const mStation;
    Guid mID = Guid::CreateUnique();
    UTF16String mPath;
    std::uint32_t mIndex = 0;
    bool mStarted = false, mActive = true;
    std::function<void()> mChanged;
    std::vector<Output> mOutputs, mUnlisted;
};
}  // namespace RWT::RWTWatchFolder
