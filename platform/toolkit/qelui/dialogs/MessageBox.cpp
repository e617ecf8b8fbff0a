#include "platform/toolkit/qelui/dialogs/MessageBox.h"

#include <QCheckBox>
#include <QDialog>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QScrollBar>
#include <QTextEdit>
#include <algorithm>
#include <cmath>

#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/native/Modal.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/ScreenFit.h"
#include "platform/toolkit/native/Style.h"
#include "platform/toolkit/qelui/controls/ControlView.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"

namespace qelui::dialogs::messagebox {
namespace {

// Texts come from outside and may be long: one unbroken path, or a list of a hundred files. So they wrap anywhere and
// scroll, and the user can copy them.
class BoxText : public QTextEdit {
public:
    BoxText(QString const& text, int room) {
        setReadOnly(true);
        setFrameShape(NoFrame);
        setFocusPolicy(Qt::ClickFocus);
        viewport()->setAutoFillBackground(false);
        document()->setDocumentMargin(0);
        setPlainText(text);

        constexpr int kLeastWidth = 220, kMostWidth = 440, kAllElse = 120;
        int const mostHeight = std::min(320, room - kAllElse);
        document()->setTextWidth(kMostWidth);
        int const width = std::clamp(int(std::ceil(document()->idealWidth())), kLeastWidth, kMostWidth);
        document()->setTextWidth(width);
        int const height = int(std::ceil(document()->size().height()));
        bool const scrolls = height > mostHeight;
        setVerticalScrollBarPolicy(scrolls ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff);
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        setFixedSize(width + (scrolls ? verticalScrollBar()->sizeHint().width() : 0), std::min(height, mostHeight));
    }
};

QPixmap MakePicture(Box const& box, QWidget const& window) {
    if (box.pictureSupply) {
        controls::UI_PictureSupplyMessage message;
        qelcore::debug::RunGuarded("picture of a message box", [&] { box.pictureSupply(&message); });
        QImage const picture = native::GetImage(message.GetImage().get());
        if (!picture.isNull()) return QPixmap::fromImage(picture);
    }
    if (box.icon == kNoIcon) return {};
    auto const icon = box.icon == kStop      ? QStyle::SP_MessageBoxCritical
                      : box.icon == kCaution ? QStyle::SP_MessageBoxWarning
                                             : QStyle::SP_MessageBoxInformation;
    constexpr int kSize = 32;
    return window.style()->standardIcon(icon, nullptr, &window).pixmap(QSize(kSize, kSize), window.devicePixelRatio());
}

class BoxWindow : public QDialog {
public:
    BoxWindow(QWidget* parent, Box const& box) : QDialog(parent) {
        // A question without a title belongs to what it is asked over.
        setWindowTitle(box.title.empty() && parent ? parent->windowTitle() : native::ToQt(box.title));
        setAccessibleDescription(native::ToQt(box.text));
        auto* const all = new QGridLayout(this);
        all->setSizeConstraint(QLayout::SetFixedSize);
        all->setHorizontalSpacing(14);
        all->setVerticalSpacing(14);
        all->setContentsMargins(12, 12, 12, 12);

        QPixmap const picture = MakePicture(box, *this);
        int const column = picture.isNull() ? 0 : 1;
        if (column > 0) {
            auto* const label = new QLabel;
            label->setPixmap(picture);
            all->addWidget(label, 0, 0, Qt::AlignTop);
        }
        all->addWidget(new BoxText(native::ToQt(box.text), native::RoomOnScreen(*this).height()), 0, column,
                       Qt::AlignVCenter);
        if (box.checkbox) all->addWidget(MakeCheckbox(box), 1, column);
        auto* const buttons = new QHBoxLayout;
        all->addLayout(buttons, 2, 0, 1, column + 1);
        buttons->setSpacing(8);
        buttons->addStretch();
        AddButtons(*buttons, box);
    }

private:
    static QWidget* MakeCheckbox(Box const& box) {
        auto* const checkbox = new QCheckBox(native::ToLabel(box.checkboxText));
        checkbox->setChecked(*box.checkbox);
        connect(checkbox, &QCheckBox::toggled, [state = box.checkbox](bool on) { *state = on; });
        return checkbox;
    }

    void AddButtons(QLayout& row, Box const& box) {
        for (auto const& [answer, text] : GetButtons(box)) {
            auto* const button = new QPushButton(native::ToLabel(text));
            connect(button, &QPushButton::clicked, this, [this, answer = answer] { done(int(answer)); });
            row.addWidget(button);
            if (answer != box.defaultButton) continue;
            button->setDefault(true);
            button->setFocus();
        }
    }
};

unsigned Show(ui::UI_Node* owner, Box const& box) {
    ui::UI_NodeManager::Get();
    BoxWindow window(native::WindowFor(owner), box);
    ModalRun run{nullptr, box.title, {box.text}, &box, nullptr, {}, {}};
    for (auto const& button : GetButtons(box)) run.texts.push_back(button.second);
    if (box.checkbox) run.texts.push_back(box.checkboxText);

    auto const execute = [&] { return window.exec(); };
    int const answer = native::RunModal(window, run, execute, [&](int chosen) { window.done(chosen); });
    return answer == 0 ? GetCloseAnswer(box) : unsigned(answer);
}

}  // namespace

static std::vector<std::pair<unsigned, UTF16String>> NameButtons(Box const& box) {
    std::vector<std::pair<unsigned, UTF16String>> shown;
    constexpr unsigned kOwnAnswers[] = {kOK, kCancel, kThird, kFourth};
    for (size_t i = 0; i < box.ownButtons.size(); ++i) {
        if (!box.ownButtons[i].empty()) shown.emplace_back(kOwnAnswers[i], box.ownButtons[i]);
    }
    if (!shown.empty()) return shown;
    for (auto const& [answer, key] : {std::pair(kOK, "$$$/RWT/Dialogs/OK=OK"),
                                      {kYes, "$$$/RWT/Dialogs/Yes=Yes"},
                                      {kNo, "$$$/RWT/Dialogs/No=No"},
                                      {kCancel, "$$$/RWT/Dialogs/Cancel=Cancel"}}) {
        if (box.buttons & answer) shown.emplace_back(answer, qelcore::ZString(key));
    }
    if (shown.empty()) shown.emplace_back(kOK, qelcore::ZString("$$$/RWT/Dialogs/OK=OK"));
    return shown;
}

std::vector<std::pair<unsigned, UTF16String>> GetButtons(Box const& box) {
    auto buttons = NameButtons(box);
    std::ranges::reverse(buttons);
    std::ranges::stable_partition(buttons, [&](auto const& button) { return button.first != box.defaultButton; });
    return buttons;
}

unsigned GetCloseAnswer(Box const& box) {
    auto const buttons = GetButtons(box);
    return buttons.size() == 1 && buttons[0].first == kOK ? kOK : kCancel;
}

unsigned Messagebox(ui::UI_Node* owner, Box const& box) {
    return qelcore::threads::SyncCallFromMainThread([&] { return Show(owner, box); });
}

void ShowStop(ui::UI_Node* owner, UTF16String const& title, UTF16String const& text) {
    Messagebox(owner, {.title = title, .text = text, .icon = kStop});
}

}  // namespace qelui::dialogs::messagebox
