/*
 * Runs a dialog in which a list of titles picks the one page to be seen. AddPage appends a hidden
 * page and its title together, so a row of the list, a position in mPages and mActive are the same
 * index. A selection in the list reaches Activate through the callback, and that swaps the pages.
 * RunModalAndProcessResponse sees to it that something is selected, runs the window and then lets
 * the pages commit or cancel.
 */
#include "platform/toolkit/qelui/dialogs/PagedDialog.h"

#include <QGridLayout>
#include <QWidget>
#include <algorithm>

#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/ScreenFit.h"
#include "platform/toolkit/qelui/controls/Display.h"

namespace qelui::dialogs {

using namespace controls;

// A layout normally leaves hidden widgets out when it works out its size. With keep set, a hidden
// page still counts.
static void KeepSizeWhenHidden(QWidget& page, bool keep) {
    QSizePolicy policy = page.sizePolicy();
    policy.setRetainSizeWhenHidden(keep);
    page.setSizePolicy(policy);
}

UI_ArchivedPageBase::UI_ArchivedPageBase(utility::ResourceManager const* resources, std::string const& layout,
                                         unsigned pageId, UTF16String const& title, ui::NodeFactory const& factory)
    : UI_PageBase(pageId, title) {
    std::string text;
    if (resources && resources->Load(layout, "xml", text)) mRoot = ui::UI_NodeBuilder::Build(text, factory);
    if (mRoot) return;
    qelcore::debug::ReportError("The layout " + layout + " is missing or damaged");
    // FindControl calls mRoot without a check, so an empty view takes the place of the layout
    // whether loading or building has failed.
    mRoot = new ui::UI_SubView;
}

void UI_ArchivedPageBase::PutTitle(std::string const& box, std::string const& text) {
    FindControl<UI_OutlineBox>(box)->SetClipRectForHeaderView(FindControl<UI_StaticText>(text));
}

UI_PagedDialog::UI_PagedDialog(UTF16String const& title, ui::UI_Node* owner)
    : UI_Dialog(title, owner), mTitles(new UI_ListBox) {
    Ptr<UI_TextButton> const ok = new UI_TextButton, cancel = new UI_TextButton;
    ok->SetText(qelcore::ZString("$$$/RWT/Dialogs/OK=OK"));
    cancel->SetText(qelcore::ZString("$$$/RWT/Dialogs/Cancel=Cancel"));
    // The order counts twice. It is the order from left to right, and AddPage moves the buttons in
    // this order to the end of the focus chain, so Tab reaches Cancel before OK.
    mButtons = {cancel, ok};
    SetOkButton(ok.get());
    SetCancelButton(cancel.get());
    mTitles->SetItemSelectedCallback([this] {
        auto const selected = mTitles->GetSelectedItems();
        // The list lets the user deselect all.
        if (selected.empty())
            mTitles->SelectItem(int(mActive));
        else
            Activate(size_t(*selected.begin()));
    });

    auto* const all = new QGridLayout(native::GetWidget(*this));
    auto* const buttons = new QHBoxLayout;
    all->addWidget(native::GetWidget(*mTitles), 0, 0);
    mPlace = new QWidget;
    all->addWidget(mPlace, 0, 1);
    (new QGridLayout(mPlace))->setContentsMargins(0, 0, 0, 0);
    all->addLayout(buttons, 1, 0, 1, 2);
    all->setColumnStretch(1, 1);
    all->setHorizontalSpacing(16);
    buttons->setSpacing(8);
    buttons->addStretch();
    for (auto const& button : mButtons) buttons->addWidget(native::GetWidget(*button));
    for (Ptr<ui::UI_Node> const& node : std::initializer_list<Ptr<ui::UI_Node>>{mTitles, cancel, ok}) {
        ChildPushBack(node);
    }
    constexpr int kTitlesWidth = 150;
    native::GetWidget(*mTitles)->setFixedWidth(kTitlesWidth);
}

void UI_PagedDialog::AddPage(Ptr<UI_PageBase> page) {
    QWidget* const shown = native::GetWidget(*page);
    Ptr<ui::UI_Node> const root = page->GetRoot();
    // By default a page is its own root and needs no wrapping. Any other root is put inside the
    // page's widget and fills it.
    if (root && root != page) {
        QWidget* const content = native::GetWidget(*root);
        // Read before the layout below takes over the content and resizes it. A content of 400 x
        // 300 with a minimum hint of 420 x 250 gives 420 x 300.
        shown->setMinimumSize(content->size().expandedTo(content->minimumSizeHint()));
        auto* const fill = new QVBoxLayout(shown);
        fill->setContentsMargins(0, 0, 0, 0);
        fill->addWidget(content);
        page->ChildPushBack(root);
    }
    // All pages lie in one place, which is as large as the largest of them.
    KeepSizeWhenHidden(*shown, true);
    static_cast<QGridLayout*>(mPlace->layout())->addWidget(shown, 0, 0);
    ChildPushBack(page);
    page->UI_Show(false);
    // With the Tab key the buttons come behind the controls of the pages.
    for (auto const& button : mButtons)
        QWidget::setTabOrder(native::GetWidget(*this)->previousInFocusChain(), native::GetWidget(*button));
    mPages.push_back(page);
    mTitles->AppendItem(page->GetTitle());
}

void UI_PagedDialog::SetActivePage(unsigned pageId) {
    auto const found =
        std::find_if(mPages.begin(), mPages.end(), [&](auto const& p) { return p->GetPageID() == pageId; });
    // The page is changed by way of the list, so that the selected row and the shown page agree.
    // Without pages there is no row to select.
    if (!mPages.empty()) mTitles->SelectItem(found == mPages.end() ? 0 : int(found - mPages.begin()));
}

void UI_PagedDialog::Activate(size_t index) {
    // A page that is already shown ends here, so selecting its row again does not call its hooks a
    // second time.
    if (index >= mPages.size() || mPages[index]->UI_IsShown()) return;
    // At the first activation mActive is 0 but that page is still hidden, so no page is told that
    // it will be deactivated. The old page hears of it while it is still shown.
    if (mPages[mActive]->UI_IsShown()) {
        mPages[mActive]->OnPageWillBeDeactivated();
        mPages[mActive]->UI_Show(false);
    }
    mActive = index;
    mPages[index]->UI_Show(true);
    native::ShowFromTop(*mPlace);
    mPages[index]->OnPageActivated();
}

int UI_PagedDialog::RunModalAndProcessResponse() {
    // Takes the page with the id 0, or else the first one. A page chosen beforehand with
    // SetActivePage stays.
    if (mTitles->GetSelectedItems().empty()) SetActivePage(0);
    native::Hold const hold(*this);
    native::FitScreen(*native::GetWidget(*this), mPlace);
    // Where they scroll, each does so only as far as it reaches itself.
    for (Ptr<UI_PageBase> const& page : mPages)
        KeepSizeWhenHidden(*native::GetWidget(*page), !native::Scrolls(*mPlace));
    // The pages act only after the run, when the window is closed but their controls still hold
    // what was entered. Any response other than 1 cancels.
    int const response = RunModal();
    // One page that fails must not lose the settings of the others.
    for (Ptr<UI_PageBase> const& page : mPages) {
        qelcore::debug::RunGuarded("preference page",
                                   [&] { response == 1 ? page->CommitProps() : page->CancelProps(); });
    }
    return response;
}

}  // namespace qelui::dialogs
