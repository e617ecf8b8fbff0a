#pragma once

#include "frontend/src/Panels/BasePanelController.h"
#include "platform/core/ZKL/Station.h"
#include "platform/media/BE/Project.h"
#include "platform/services/qelmediabrowser/MediaBrowserView.h"

namespace RWT::Frontend {

// The media browser as a panel. What is chosen there goes to the queue.
class MediaBrowserPanelController : public BasePanelController, public ZKL::Listener {
public:
    explicit MediaBrowserPanelController(ulk::workspace::GenericPanel* panel);
    ~MediaBrowserPanelController() override;

    void ConnectControls() override;
    void PopulateFlyoutMenu(OS_Menu& menu) override;
    bool DoFlyoutMenuCommand(unsigned id) override;
    void OnPanelFocusChanged() override;
    // The view goes before its panel does.
    void OnFrameIsClosingChanged() override;
    void ListenToMessage(ZKL::Message const&) override {}

private:
    void ChooseImport();
    void OnMediaItemDoubleClicked(qelmediabrowser::SelectedItem const& item, MBC::ProviderWrapper const* provider);

    Ref<BE::IProject> mProject;
    Ptr<qelmediabrowser::MediaBrowserView> mView;
    Ptr<UI_SubView> mParent;
};

}  // namespace RWT::Frontend
