#include "frontend/src/Core/FileErrorDialog.h"

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Threads.h"

namespace RWT::Frontend {
using foundation::FileErrorItemData;
using namespace qelui::controls;

namespace {
UTF16String TitleFor(FileErrorItemData const& data) {
    switch (data.errorType) {
        case foundation::kError_MakeStitchedClip:
            return qelcore::ZString(
                "$$$/RWT/FileErrorDialog/StitchClip/CreationFailure=Unable to create Stitched Clip");
        case foundation::kError_AddToStitchedClip:
            return qelcore::ZString(
                data.entries.size() == 1
                    ? "$$$/RWT/FileErrorDialog/StitchClip/UnableToAddFile=Unable to add file to Stitched Clip"
                    : "$$$/RWT/FileErrorDialog/StitchClip/UnableToAddFiles=Unable to add files to Stitched Clip");
        default: return qelcore::ZString("$$$/RWT/FileErrorDialog/FileErrorTitle=File Import Failure");
    }
}
}  // namespace

void FileErrorDialog::ShowFileErrorDialog(FileErrorItemData const& data) {
    if (data.entries.empty()) return;
    qelcore::threads::SyncCallFromMainThread([&] {
        Ptr<FileErrorDialog> const dialog =
            new FileErrorDialog(UIUtils::GetTopLevelModalOrMainWindow(), data, TitleFor(data));
        dialog->SetOkButtonOnFocus();
        dialog->RunModal();
    });
}

FileErrorDialog::FileErrorDialog(UI_Node* owner, FileErrorItemData const& data, UTF16String const& title)
    : UI_ArchivedDialog(GetFrontendResMgr(), "FileErrorDialog", title, owner),
      mErrorMessage(GetTypedControlForID<UI_StaticText>("UI_StaticText_ErrorMessage")),
      mErrorList(GetTypedControlForID<UI_ListBox>("UI_ListBox_Errors")),
      mErrorData(data) {
    for (auto const& [name, error] : data.entries) mErrorList->AppendItem(name);
    mErrorList->SetItemSelectedCallback([this] { ListboxChanged(); });
    mErrorList->SelectItem(0);
    SetOkButton(GetTypedControlForID<UI_TextButton>("UI_TextButtonOK"));
}

void FileErrorDialog::ListboxChanged() {
    std::set<int> const selected = mErrorList->GetSelectedItems();
    foundation::FileErrorItem const shown =
        selected.empty() ? foundation::FileErrorItem() : mErrorData.entries.at(std::size_t(*selected.begin())).second;
    mErrorMessage->SetValue(shown.message);
    mErrorList->UI_SetToolTip(shown.detail);
}

}  // namespace RWT::Frontend
