/*
 * Times the tree widget and prints one line for each comparison, with the ratio of the two times
 * and the limit for it. For scrolling, main fills both trees with equal rows and MeasureScrolling
 * turns pages in them by turns. For the other work, MeasureRows runs once with 2,000 and once with
 * 20,000 rows, and the ratio shows how the cost grows. Each figure is a median of elapsed times,
 * with the events handled inside the clock so that painting counts. A limit that is passed is only
 * marked in the output; the exit code does not change.
 */
#include <QApplication>
#include <QElapsedTimer>
#include <QScrollBar>
#include <QStandardItemModel>
#include <QStyledItemDelegate>
#include <QTreeView>
#include <algorithm>
#include <cstdio>
#include <functional>

#include "platform/core/qelcore/Text.h"
#include "platform/toolkit/native/Native.h"
#include "tests/toolkit/ProductRows.h"

// The tree beside Qt's own with the same texts, and beside itself with ten times the rows.

using namespace productrows;
using qelcore::utility::CaseInsensitive::NaturalStringLessThan;

namespace {

constexpr int kTurns = 15;

double Milliseconds(std::function<void()> const& work) {
    QElapsedTimer timer;
    timer.start();
    work();
    return double(timer.nsecsElapsed()) / 1e6;
}

// Takes its own copy, because nth_element reorders it. There must be at least one time. Of five it
// gives the third smallest; of an even number, the upper of the two in the middle.
double Median(std::vector<double> times) {
    std::nth_element(times.begin(), times.begin() + times.size() / 2, times.end());
    return times[times.size() / 2];
}

// The ratio decides, not the times: 6 ms beside 4 ms is 1.50, which gets the mark at a limit of
// 1.2 and none at 4.
void Report(char const* what, double ours, char const* besideWhat, double other, double limit) {
    std::printf("%-44s %9.3f ms   %-16s %9.3f ms   %6.2f   at most %.1f%s\n", what, ours, besideWhat, other,
                ours / other, limit, ours / other > limit ? "   !" : "");
}

void Show(QWidget& widget) {
    // As high as 36 rows of the 21 pixels that RowHeight sets.
    widget.resize(1000, 21 * 36);
    widget.show();
    QApplication::processEvents();
}

void ScrollByPage(QAbstractScrollArea& area) {
    QScrollBar& bar = *area.verticalScrollBar();
    // At the end a page step would move nothing, so the next page is counted from the top again.
    if (bar.value() == bar.maximum()) bar.setValue(0);
    bar.triggerAction(QAbstractSlider::SliderPageStepAdd);
    QApplication::processEvents();
}

struct RowHeight : QStyledItemDelegate {
    QSize sizeHint(QStyleOptionViewItem const& option, QModelIndex const& index) const override {
        return QSize(QStyledItemDelegate::sizeHint(option, index).width(), 21);
    }
};

// Qt's side of the comparison, complete and on the screen when the constructor returns.
struct QtTree {
    QtTree(int rows, std::function<std::vector<UTF16String>(int)> const& texts) {
        for (int i = 0; i < rows; ++i) {
            QList<QStandardItem*> items;
            for (auto const& text : texts(i)) items.append(new QStandardItem(qelui::native::ToQt(text)));
            model.appendRow(items);
        }
        view.setModel(&model);
        view.setItemDelegate(&delegate);
        view.setUniformRowHeights(true);
        // The columns exist only once the model is set. The first gets 285 pixels and each of the
        // others 120.
        for (int column = 0; column < model.columnCount(); ++column) view.setColumnWidth(column, column ? 120 : 285);
        Show(view);
    }

    // The view only points to the model and the delegate, so they are declared first and outlive
    // it.
    QStandardItemModel model;
    RowHeight delegate;
    QTreeView view;
};

// The area belongs to the tree, so the reference is good only as long as the tree is.
QAbstractScrollArea& Shown(ProductTree& tree) {
    auto& area = static_cast<QAbstractScrollArea&>(*qelui::native::GetWidget(*tree.tree));
    Show(area);
    return area;
}

Rows MakeRows(int count, std::function<Row(int)> const& make) {
    Rows rows;
    for (int i = 0; i < count; ++i) rows.push_back(make(i));
    return rows;
}

void MeasureScrolling(char const* what, ProductTree& ours, QtTree& qt, double limit) {
    QAbstractScrollArea& area = Shown(ours);
    std::vector<double> oursTimes, qtTimes;
    // Sixty pages for each tree, one here and one there, so that a slow spell of the machine falls
    // on both and not on one.
    for (int turn = 0; turn < 4 * kTurns; ++turn) {
        oursTimes.push_back(Milliseconds([&] { ScrollByPage(area); }));
        qtTimes.push_back(Milliseconds([&] { ScrollByPage(qt.view); }));
    }
    Report(what, Median(oursTimes), "QTreeView", Median(qtTimes), limit);
}

// What the user waits for with so many rows: until it is on the screen.
struct Times {
    double insert, insertFirst, selectAll, sort, remove;
};

// Each of the five turns has a new tree, and its steps build on each other: the rows inserted
// second are the ones then selected, sorted and removed. Changing the order of the steps changes
// what they measure.
Times MeasureRows(int count) {
    std::vector<double> insert, insertFirst, selectAll, sort, remove;
    for (int turn = 0; turn < 5; ++turn) {
        ProductTree shown = MakePresetTree();
        UI_MultiColumnTree& tree = *shown.tree;
        Shown(shown);
        unsigned random = 1;
        Rows const rows = MakeRows(count, [&](int) {
            // Starts from 1 in every turn, so each turn gets the same texts. The unsigned product
            // may wrap. The division drops the low bits, which vary least, and leaves 0 to 65535:
            // the first step gives 1103527590 and so the text 16838.
            random = random * 1103515245 + 12345;
            return Row(new PresetRow(PresetTexts(int(random / 65536)), false));
        });
        tree.SetRowSortingFunction([](Row const& a, Row const& b) {
            auto const text = [](Row const& row) { return static_cast<PresetRow&>(*row).texts[0]->GetValue(); };
            return text(a) < text(b);
        });
        // The events are handled before the clock stops, so that layout and painting put off by
        // the work are charged to it and not to the next step.
        auto const measure = [&](std::vector<double>& times, std::function<void()> const& work) {
            times.push_back(Milliseconds([&] {
                work();
                QApplication::processEvents();
            }));
        };
        measure(insertFirst, [&] {
            for (Row const& row : rows) tree.InsertRow(row, nullptr, nullptr);
        });
        // Outside the clock. It empties the tree so that the same rows can be inserted once more.
        tree.SetTopLevelRows({});
        measure(insert, [&] {
            for (size_t i = 0; i < rows.size(); ++i) tree.InsertRow(rows[i], nullptr, i ? rows[i - 1] : nullptr);
        });
        measure(selectAll, [&] { tree.SelectAllRows(); });
        measure(sort, [&] { tree.SortTree(); });
        // The tree is sorted by now and the list is not, so the rows go from scattered places.
        measure(remove, [&] {
            for (Row const& row : rows) tree.RemoveRow(row);
        });
    }
    // In the order of the fields of Times, which is not the order of measuring.
    return {Median(insert), Median(insertFirst), Median(selectAll), Median(sort), Median(remove)};
}

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    qelui::ui::Theme::Get()->NotifyThemeChanged();

    {
        // The block destroys both trees before the next comparison begins, so that they take no
        // part in its events.
        ProductTree presets = MakePresetTree();
        presets.tree->SetTopLevelRows(MakeRows(5000, [](int i) { return Row(new PresetRow(PresetTexts(i), false)); }));
        QtTree qt(5000, PresetTexts);
        MeasureScrolling("a page of 5,000 presets", presets, qt, 1.2);
    }
    {
        auto const texts = [](int) {
            // OutputRow is given only texts 1 to 3; the Qt tree shows all five.
            return std::vector<UTF16String>{u"", u"H.264", u"Match Source", u"/home/anna/Videos/clip.mp4", u"Ready"};
        };
        ProductTree queue = MakeQueueTree();
        queue.tree->SetTopLevelRows(MakeRows(2000, [&](int i) {
            auto const t = texts(i);
            return Row(new OutputRow(t[1], t[2], t[3]));
        }));
        QtTree qt(2000, texts);
        MeasureScrolling("a page of 2,000 outputs, 7 controls each", queue, qt, 4);
    }

    // Ten times the rows should take about ten times as long. The limit of 12 allows for some
    // noise, while work that grows with the square would come near 100.
    Times const few = MeasureRows(2000), many = MeasureRows(20000);
    Report("inserting 20,000 rows one by one", many.insert, "2,000 rows", few.insert, 12);
    Report("inserting 20,000 rows at the top", many.insertFirst, "2,000 rows", few.insertFirst, 12);
    Report("selecting 20,000 rows", many.selectAll, "2,000 rows", few.selectAll, 12);
    Report("sorting 20,000 rows", many.sort, "2,000 rows", few.sort, 12);
    Report("removing 20,000 rows one by one", many.remove, "2,000 rows", few.remove, 12);
}
