#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/dialogs/PagedDialog.h"

namespace RWT::Frontend {

// What a new output says about itself, and what goes along from its source. Templates are files, so what happens to
// them stays after Cancel.
class MetadataPreferencePage : public qelui::dialogs::UI_ArchivedPageBase {
public:
    explicit MetadataPreferencePage(unsigned pageId);

    void CommitProps() override;

private:
    // The files of one kind behind the choices that are always there. Each item of the popup has a path.
    struct TemplateRow {
        bool isTopLevel;  // export templates, else preservation rules
        foundation::Preference<UTF16String> preference;
        qelui::controls::UI_Popup* popup;
        qelui::controls::UI_Button* editButton;
        qelui::controls::UI_PictureButton* deleteButton;
        std::vector<UTF16String> paths;

        UTF16String GetPath() const;  // empty: one of the fixed choices
    };

    TemplateRow MakeRow(bool isTopLevel);
    void FillRow(TemplateRow& row);
    int GetFixedChoice(TemplateRow const& row) const;
    void AddTemplate(TemplateRow& row, UTF16String const& path);
    bool IsPreferred(TemplateRow const& row, UTF16String const& path) const;
    void RemoveTemplate(TemplateRow& row, UTF16String const& path);
    void FollowRename(TemplateRow& row, UTF16String const& path, UTF16String const& renamed);
    void LaunchExportTemplateDialog(TemplateRow& row, UTF16String const& path);
    void OnDeleteTemplate(TemplateRow& row);
    void UpdateUIControls();
    void LogUsage(int exportOption) const;

    qelui::controls::UI_Popup* mExportOptionPopup;
    qelui::controls::UI_Checkbox* mExportSequenceMarkersCheckbox;
    qelui::controls::UI_Checkbox* mWriteXMPIDCheckbox;
    std::uint32_t const mXMPExportOptions;  // as they were at the beginning
    bool const mInitialWriteXMPID;
    int mInitialExportOption = 0;
    std::array<TemplateRow, 2> mRows;
};

}  // namespace RWT::Frontend
