#pragma once

#include "platform/toolkit/qelui/controls/TextEdit.h"

namespace qelui::controls {

// The search field of the preset browser. Its searches are there again at the next start.
class UI_TextEditSearch : public UI_SearchBox {
public:
    UI_TextEditSearch();

    void ReadSearchFromPref();
    void WriteSearchToPref() const;

protected:
    ~UI_TextEditSearch() override;
};

}  // namespace qelui::controls
