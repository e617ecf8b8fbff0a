#pragma once

#include <cstdint>
#include <map>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/dialogs/PagedDialog.h"

namespace RWT::Frontend {

// Where cache files lie, what comes along with media, and how times are shown where media has no frame rate.
class MediaPreferencePage : public qelui::dialogs::UI_ArchivedPageBase {
public:
    explicit MediaPreferencePage(unsigned pageId);

    void CommitProps() override;
    void CancelProps() override;

private:
    void OnButtonBrowseScratchDisk(qelui::controls::UI_ButtonChangedMessage*);
    void OnButtonBrowseScratchDB(qelui::controls::UI_ButtonChangedMessage*);
    void OnClean(qelui::controls::UI_ButtonChangedMessage*);
    void FillDisplayFormatPopup();
    std::int32_t GetDisplayFormat() const;

    qelui::controls::UI_Checkbox* mSideBySideCheckbox;
    qelui::controls::UI_Checkbox* mCaptionsCheckbox;
    qelui::controls::UI_StaticText* mFilesFolder;
    qelui::controls::UI_StaticText* mDatabaseFolder;
    qelui::controls::UI_Popup* mDisplayFormatPopup;
    std::map<UTF16String, std::int32_t> mDisplayFormats;  // by their texts, as the popup shows them
    std::int32_t const mOriginalDisplayFormat;
    bool const mOriginalSideBySide;
};

}  // namespace RWT::Frontend
