#pragma once

#include <optional>
#include <vector>

#include "frontend/src/Core/PopupLink.h"
#include "frontend/src/Queue/QueueRowBase.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/qelcore/Reachable.h"
#include "platform/media/ML/Exporter.h"
#include "platform/services/RWTUI/PresetChoice.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"

namespace RWT {
struct ExportSettings;
}

namespace RWT::Frontend {

// The row of a source, or of one of its outputs below it. An output shows preset, format, file and status in the tree's
// columns. A source shows its name in one line across all columns; closed, it sums up its outputs there.
class BatchUIItemFolderGroup : public BatchUIItem {
public:
    // A source row gets the first output of its source.
    BatchUIItemFolderGroup(BatchUI* tree, RWTBatch::IBatchItemRef output, BatchItemType type);

    BatchItemType GetType() const { return mType; }
    bool IsStitchClip() const { return mBatchGroup->IsStitchClip(); }
    // Neither picture nor sound can be found: the file is gone or unreadable.
    bool GetIsUnknownSource() const override;
    // Of an output: its preset, and those that it could have.
    EncoderHost::IPresetRef GetPreset() const { return mPresets.GetPreset(); }
    std::vector<EncoderHost::ProxyPreset> const& GetUserProxyPresets() const { return mPresets.GetLists().user; }
    std::vector<EncoderHost::ProxyPreset> const& GetSystemProxyPresets() const { return mPresets.GetLists().system; }
    // What the row shows; of a closed source the sums of its outputs.
    UTF16String GetInputFileName() const { return mSourceName; }
    UTF16String GetFormatName() const;
    UTF16String GetOutputFileName() const;
    UTF16String GetAccessibleName() const override;

    void InsertViews() override;
    void RemoveViews() override;
    void DoUpdateFillColor() override;
    void OnRowOpenStateChanged(bool open);
    void SerializeDisclosureState() override;
    void ListenToMessage(ZKL::Message const& message) override;

    // QueueRowStatus.cpp. A source row leaves out what is meant for an output, which tells its source and the tree.
    void SetStatus(RWTBatch::BatchItemStatusType status) override;
    // As BatchUIItem::SetStatusProgressInternal.
    void SetStatusProgress(float progress, bool known);
    void SetErrorStringInToolTip() override;
    // Of a source; while it is open, its outputs show theirs instead.
    void SetBatchGroupStatus(RWTBatch::BatchItemStatusType status);
    void SetBatchGroupStatusProgress();
    // The source's files are being copied for this output. The encoder says so, and the tree hands it on.
    void OnIngestStarted();
    void OnIngestProgressChange(float progress);
    void OnIngestCompleted();
    // Whether the user can change the output.
    void EnableControls();
    void DisableControls();
    void EnableEconderSettingsAccess(bool enable) { enable ? EnableControls() : DisableControls(); }

    // QueueRow.cpp: the rows of steps after the encode, below that of their output
    void InsertStepRow(Ref<RWTBatch::IPostProcessItem> step);
    void OnPostProcessorAdded(Ref<RWTBatch::IPostProcessItem> step);
    void OnPostProcessorRemoved(Ref<RWTBatch::IPostProcessItem> step);

    // QueueRowSource.cpp
    // The files of a stitched clip that have rows now: all or none.
    std::size_t CountShownStitchSources() const;
    void UpdateSummaryText() override;
    void UpdateOneRowForBatchGroup() override;
    void OnUpdateIcon();

    // QueueRowExportSettings.cpp: the dialog, on all selected outputs that wait when this one is among them
    void LaunchEncodeSettingsDlgHelper();
    void LaunchEncodeSettingsDlg(qelui::controls::UI_ButtonChangedMessage*) {
        if (!IsSource()) LaunchEncodeSettingsDlgHelper();
    }

    // QueueRowRename.cpp: the name of a stitched clip, edited in its place
    bool GetMouseClickInInputName(PointF const& contentPoint) const;
    void StartEditingInputFileName();
    // The clip gets the new name, or keeps its own.
    void StopEditingInputFileName(bool keep);

private:
    bool IsSource() const { return mType == kBatchItem_Source; }
    void HearOutput(ZKL::Message const& message);
    void HearSource(ZKL::Message const& message);

    // QueueRowColumns.cpp
    static std::vector<ML::IExporterModuleRef> GetFormatList();
    void CreateSettingsColView();
    void CreateFormatColView();
    void CreateOutputColView();
    void PutViewsIntoCells();
    int GetFormatIndex(UTF16String const& name) const;
    void SetFormat(UTF16String const& name);
    void OnFormatChange(UTF16String const& name);
    void SetOutput(UTF16String const& path);
    void UpdateIngestDestinationSelection();
    // The chosen one of the two.
    void UpdateIngestDestinationText() { SetOutput(GetOutputFileName()); }
    void OnIngestDestinationChange(qelui::controls::UI_ControlChangedMessage*) { UpdateIngestDestinationText(); }

    // QueueRowPresets.cpp
    void OnPresetChange(EncoderHost::IPresetRef preset);
    void UpdatePresetList();
    UTF16String MakePresetToolTip() const;
    void OnUpdatePresetList();
    void UpdatePresetListSelection();

    // QueueRowExportSettings.cpp. False: the user knows why.
    bool ReadSource(ExportSettings& settings);
    // QueueRowExportResult.cpp
    void ApplyExportSettings(ExportSettings const& settings, std::vector<ItemIDInfo> const& items);

    // QueueRowChanges.cpp: what the user picks in the popups
    std::vector<ItemIDInfo> GetItemsToChange();
    void FormatButtonClicked(qelui::controls::UI_ControlChangedMessage* message);
    void PresetButtonClicked(qelui::controls::UI_ControlChangedMessage* message);

    // QueueRowOutputFile.cpp: the file's link
    void OnOutputFileLinkStatusChange(qelui::controls::UI_ControlChangedMessage* message);
    void LaunchSaveAsDlg(qelui::controls::UI_ControlChangedMessage* message);
    void UpdateOutputFileName(UTF16String const& path, bool replaceExisting);

    // QueueRowStatus.cpp
    bool ShowIngestControls() const;
    bool ShowIngestAndEncodeDest() const;
    void ShowProgress();
    void UpdateControls();
    void ShowControlsEnabled();
    void GetStatusImage(qelui::controls::UI_PictureSupplyMessage* message) override;
    void OnStatusButtonClicked(qelui::controls::UI_ControlChangedMessage* message) override;

    // QueueRowSource.cpp
    void ReadSourceName();
    template <class Answer>
    std::optional<Answer> AskSource(Answer (RWTBatch::IBatchItemGroup::*question)() const,
                                    void (BatchUIItemFolderGroup::*later)(Answer const&)) const;
    RWTBatch::MediaTypes GetMediaTypes() const;
    void SetMediaTypes(RWTBatch::MediaTypes const& now);
    void CreateInputColView();
    void CreateGroupOneLine();
    void CalcAndSetOneColumnRowRect();
    void SetInputColControlsRect();
    void SetSrcNameRect(float left);
    void SetSourceToolTip();
    void ShowSourceToolTip(RWTBatch::MediaDescriptions const& media);
    void GetIconImage(qelui::controls::UI_PictureSupplyMessage* message);
    Ptr<qelui::sketchling::ImageInterface> GetThumbnail();
    void ReadThumbnail(UTF16String const& path);
    void ShowThumbnail(UTF16String const& path);
    void ShowIcon();
    void OnApplicationResumed();
    void OnBatchItemStitchClipChange();
    void UpdateStitchToggleButtonText();
    void OnStitchToggleButtonChanged(qelui::controls::UI_ButtonChangedMessage*);

    // In the list of formats; between the two stands a divider.
    static constexpr int kIngestFormat = 0, kFirstFormat = 2;
    static constexpr char const* kSummary_Video = "$$$/RWT/Frontend/Summary_Video=Video: ";
    static constexpr char const* kSummary_Audio = "$$$/RWT/Frontend/Summary_Audio=Audio: ";
    static constexpr int kWideToolTip = 1500;

    BatchItemType const mType;

    // Of an output.
    PresetChoice mPresets;
    bool mControlsEnabled = false;
    // Of a source. What has a price is found out when the row first comes on the screen.
    UTF16String mSourceName;
    UTF16String mSourcePath;
    mutable std::optional<RWTBatch::MediaTypes> mMediaTypes;
    std::optional<Ptr<qelui::sketchling::ImageInterface>> mThumbnail;

    // Null until then, too.
    Ptr<PopupLink> mPresetView;
    Ptr<PopupLink> mFormatView;
    Ptr<PopupLink> mOutputView;
    Ptr<UI_SubView> mOneLineView;
    Ptr<qelui::controls::UI_StaticImage> mSourceIcon;
    Ptr<qelui::controls::UI_StaticText> mInputFileName;
    Ptr<qelui::controls::UI_HotTextButton> mStitchToggleButton;
    Ptr<qelui::controls::UI_TextEdit> mNameEdit;  // null while nobody edits

    qelcore::threads::Reachable<BatchUIItemFolderGroup> mReachable{*this};
};

}  // namespace RWT::Frontend
