#pragma once

#include <QAbstractScrollArea>
#include <QBasicTimer>
#include <QElapsedTimer>
#include <QMimeData>
#include <QPointer>

#include "platform/toolkit/native/TreeAccess.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"

class QHeaderView;
class QStandardItemModel;

namespace qelui::native {

// The tree's side towards Qt: scroll bars, header, mouse, keyboard, drops. The tree says what they mean.
class TreeWidget : public QAbstractScrollArea {
public:
    explicit TreeWidget(controls::UI_MultiColumnTree&);
    ~TreeWidget() override;

    void Detach() { mTree = nullptr; }  // the tree has gone first
    bool IsReady() const { return mTree && testAttribute(Qt::WA_WState_Created); }

    void ReadTree();  // columns, row height, switches
    void SetContentSize(QSize);
    QPoint ScrollPosition() const;
    void ScrollTo(int y);
    QRect RowsArea() const;  // the viewport, also while Qt has yet to give it this place
    void SettleLater();
    bool ShowsFocus() const;                        // the keyboard has brought the focus here
    QRect PaintedArea() const { return mPainted; }  // the part of the viewport that is being drawn
    bool IsTyping() const;                          // the beginning of a row's name
    bool FindTyped(QString const& letter);

    // For screen readers; rows and columns by their places now.
    controls::UI_MultiColumnTree* GetTree() const { return mTree; }  // null when it has gone first
    bool HasHeader() const { return mTree && mTree->mHeader; }
    QString ColumnName(int column) const;
    QRect CellOnScreen(int row, int column) const;  // row -1: in the header
    int FirstOnScreen() const { return mTree ? int(mTree->GetFirstVisibleOpenedRowIndex()) : 0; }
    int CurrentPlace() const { return mTree ? mTree->GetCurrentPlace() : -1; }
    bool CanOpen(controls::Row const& row) const { return mTree->HasTriangle(*row); }
    void TellScreenReader() { TreeAccess::TellChanges(*this, mTold); }

protected:
    bool event(QEvent*) override;
    bool viewportEvent(QEvent*) override;
    bool eventFilter(QObject* object, QEvent*) override;
    void showEvent(QShowEvent*) override;
    void resizeEvent(QResizeEvent*) override;
    void scrollContentsBy(int dx, int dy) override;
    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent*) override;
    void mouseMoveEvent(QMouseEvent*) override;
    void mouseReleaseEvent(QMouseEvent*) override;
    void mouseDoubleClickEvent(QMouseEvent*) override;
    void contextMenuEvent(QContextMenuEvent*) override;
    void keyPressEvent(QKeyEvent*) override;
    bool focusNextPrevChild(bool next) override;
    void timerEvent(QTimerEvent*) override;

private:
    // A press on a row, until the button is released or a drag begins.
    struct Press {
        controls::Row row;
        QPoint point;
        bool isPlain = false;
        enum { kNothing, kSelectAlone, kDeselect } onRelease = kNothing;
    };

    void MakeHeader();
    PointF ToContent(QPointF viewportPoint) const;
    bool PressTriangle(QPointF viewportPoint);
    void PressRow(controls::Row, QMouseEvent const&);
    void HandleDrag(QEvent&);
    void ScrollAtEdge(QPoint point);  // of a drag
    bool HandleKey(QKeyEvent const&);
    void MoveTo(int place, Qt::KeyboardModifiers);
    void LayoutAgain();

    // Of a drag.
    struct Move {
        QPoint point;
        Qt::DropActions actions;
        QPointer<QMimeData const> data;
        Qt::MouseButtons buttons;
        Qt::KeyboardModifiers keys;
    };

    controls::UI_MultiColumnTree* mTree;
    QHeaderView* mHeader = nullptr;
    QWidget* mHeaderEnd = nullptr;
    QStandardItemModel* mColumns = nullptr;  // only names; the header asks for a model
    QSize mContentSize;
    QRect mPainted;
    Press mPress;
    Move mLastMove;
    QBasicTimer mDragScroll;
    int mDragScrollStep = 0;  // up or down
    int mDragScrolls = 0;     // so far
    bool mReading = false;    // what changes now, the tree knows
    QString mTyped;           // the beginning of a row's name
    QElapsedTimer mSinceTyped;
    TreeAccess::Told mTold;
};

}  // namespace qelui::native
