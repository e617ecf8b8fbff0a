#pragma once

#include <string>
#include <vector>

#include "frontend/src/Panels/BasePanelController.h"

namespace RWT::Frontend {

// Holds the view in which an extension's page stands, and gives it its size.
class QuomHTMLView : public UI_SubView {
public:
    void SetStageView(Ptr<qelui::ui::OS_View> view, int stageID);
    void UI_SizeChanged(RectF const& area) override;

protected:
    // The page outlives its panel by a moment.
    ~QuomHTMLView() override;

private:
    Ptr<qelui::ui::OS_View> mStageView;
    int mStageID = -1;
};

// The page of an extension as a panel. The name of the panel is the extension's id.
class ExtensionPanelController : public BasePanelController {
public:
    // A panel type for each extension that has none, opened by the command at the same place.
    static void InstallExtensions(std::vector<int> const& commandIDs, std::vector<std::string> const& extensionIDs);
    // At the end of the frontend.
    static void RemoveExtensions();

    explicit ExtensionPanelController(ulk::workspace::GenericPanel* panel);
    void ConnectControls() override;
    void OnPanelSizeChanged() override;

private:
    std::string const mExtensionID;
    Ptr<QuomHTMLView> mHTMLView;
};

}  // namespace RWT::Frontend
