#pragma once

#include "platform/encoding/foundation/FileErrorItem.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"

namespace RWT::Frontend {

// Lists files that could not be added, and tells why each of them could not.
class FileErrorDialog : public qelui::ui::UI_ArchivedDialog {
public:
    // Until the user has closed it; nothing for an empty list. Any thread.
    static void ShowFileErrorDialog(foundation::FileErrorItemData const& data);
    foundation::FileErrorItemData const& GetErrors() const { return mErrorData; }

private:
    FileErrorDialog(UI_Node* owner, foundation::FileErrorItemData const& data, UTF16String const& title);
    void ListboxChanged();

    qelui::controls::UI_StaticText* mErrorMessage;
    qelui::controls::UI_ListBox* mErrorList;
    foundation::FileErrorItemData const& mErrorData;
};

}  // namespace RWT::Frontend
