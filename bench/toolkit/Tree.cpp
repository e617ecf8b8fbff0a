// The tree beside Qt's own with the same texts, and beside itself with a tenth of the rows.

#include <QApplication>
#include <QScrollBar>
#include <QStandardItemModel>
#include <QStyledItemDelegate>
#include <QTreeView>
#include <algorithm>
#include <random>

#include "bench/Bench.h"
#include "platform/toolkit/native/Native.h"
#include "tests/toolkit/ProductRows.h"

namespace {

using namespace productrows;
using Texts = std::vector<UTF16String>;

// Widgets need a QApplication, and the measurements may be the first to ask for one. Later calls
// find qApp set and change nothing.
void NeedApplication() {
    if (qApp) return;
    static int count = 1;
    static char name[] = "bench", *arguments[] = {name, nullptr};
    // Has to come before the constructor below, which reads the variable to choose the platform
    // plugin.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    new QApplication(count, arguments);
    qelui::ui::Theme::Get()->NotifyThemeChanged();
}

Rows MakeRows(int count, std::function<Row(int)> const& make) {
    Rows rows;
    for (int i = 0; i < count; ++i) rows.push_back(make(i));
    return rows;
}

// A turn of the event loop. Without a running one, Qt keeps what is to be deleted.
void Turn() {
    QApplication::processEvents();
    QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

// ---- scrolling

QAbstractScrollArea& Show(QAbstractScrollArea& area) {
    // Room for 36 rows of 21 pixels, less what the header takes. Both trees get the same size, so
    // that a page means about the same amount of drawing.
    area.resize(1000, 21 * 36);
    area.show();
    Turn();
    return area;
}

// Measures twenty pages at a time. The event loop turns after each page inside the measurement, so
// that the painting counts and the pages are not merged into one repaint.
double ScrollByPages(QAbstractScrollArea& area) {
    return bench::ProcessorTime([&] {
        QScrollBar& bar = *area.verticalScrollBar();
        for (int page = 0; page < 20; ++page) {
            // The area keeps its position between calls, so sooner or later a run meets the end. A
            // page step there would move nothing and cost next to nothing.
            if (bar.value() == bar.maximum()) bar.setValue(0);
            bar.triggerAction(QAbstractSlider::SliderPageStepAdd);
            Turn();
        }
    });
}

// Gives Qt's rows the height of 21 that Show reckons with. With uniform row heights the view takes
// one row's height for all of them.
struct RowHeight : QStyledItemDelegate {
    QSize sizeHint(QStyleOptionViewItem const& option, QModelIndex const& index) const override {
        return QSize(QStyledItemDelegate::sizeHint(option, index).width(), 21);
    }
};

// The two trees of one comparison, filled from the same texts and shown at the same size. The
// constructor does all of the filling, so that scrolling finds them ready.
struct Pair {
    Pair(ProductTree const& tree, int rows, std::function<Texts(int)> const& textsOf,
         std::function<Row(Texts const&)> const& make)
        : ours(tree) {
        ours.tree->SetTopLevelRows(MakeRows(rows, [&](int i) { return make(textsOf(i)); }));
        for (int i = 0; i < rows; ++i) {
            QList<QStandardItem*> items;
            for (UTF16String const& text : textsOf(i)) items.append(new QStandardItem(qelui::native::ToQt(text)));
            model.appendRow(items);
        }
        qt.setModel(&model);
        qt.setItemDelegate(&delegate);
        qt.setUniformRowHeights(true);
        // Only after setModel, because the header has no columns to resize before it. Equal widths
        // make both trees cut their texts at the same places.
        for (unsigned i = 0; i < ours.tree->GetNumberOfColumns(); ++i) {
            qt.setColumnWidth(int(i), int(ours.tree->GetColumnWidth(i)));
        }
        Show(qt);
        area = &Show(static_cast<QAbstractScrollArea&>(*qelui::native::GetWidget(*ours.tree)));
    }

    ProductTree ours;
    QAbstractScrollArea* area;
    // The view owns neither its model nor its delegate. Both are declared before it and so are
    // destroyed after it.
    QStandardItemModel model;
    RowHeight delegate;
    QTreeView qt;
};

Pair& Presets() {
    NeedApplication();
    // Built at the first call and never destroyed, so later runs scroll the same trees and no
    // widget is torn down with the statics at exit. The callers fetch the pair before
    // ScrollByPages starts to measure, so building it is not counted.
    static auto& pair = *new Pair(MakePresetTree(), 5000, PresetTexts,
                                  [](Texts const& texts) { return Row(new PresetRow(texts, false)); });
    return pair;
}

Pair& Outputs() {
    NeedApplication();
    static auto& pair = *new Pair(
        MakeQueueTree(), 2000,
        [](int) {
            // The row takes only texts 1 to 3 from here. The first and the last are for the Qt
            // side, which shows all five.
            return Texts{u"", u"H.264", u"Match Source", u"/home/anna/clip.mp4", u"Ready"};
        },
        [](Texts const& texts) { return Row(new OutputRow(texts[1], texts[2], texts[3])); });
    return pair;
}

// ---- ten times the rows

using Work = std::function<void(UI_MultiColumnTree&, Rows const&)>;

void Fill(UI_MultiColumnTree& tree, Rows const& rows) { tree.SetTopLevelRows(rows); }

// Each call starts with a tree of its own. Making the rows, shuffling them and preparing the tree
// stay outside the measurement; the work and the turn of the event loop after it are inside.
double MeasureWith(int count, Work const& prepare, Work const& work) {
    NeedApplication();
    ProductTree const shown = MakePresetTree();
    UI_MultiColumnTree& tree = *shown.tree;
    Show(static_cast<QAbstractScrollArea&>(*qelui::native::GetWidget(tree)));
    Rows rows = MakeRows(count, [](int i) { return Row(new PresetRow(PresetTexts(i), false)); });
    // The fixed seed gives the same order in every run, and the shuffle keeps the sort from
    // meeting rows that are in order already.
    std::shuffle(rows.begin(), rows.end(), std::mt19937(1));
    // The cast holds because every row made here is a PresetRow. Another kind of row in this tree
    // would need another comparison.
    tree.SetRowSortingFunction([](Row const& a, Row const& b) {
        auto const text = [](Row const& row) { return static_cast<PresetRow&>(*row).texts[0]->GetValue(); };
        return text(a) < text(b);
    });
    if (prepare) prepare(tree, rows);
    return bench::ProcessorTime([&] {
        work(tree, rows);
        Turn();
    });
}

// Work in step with the rows takes ten times as long for 20,000 as for 2,000; work that grows with
// their square takes a hundred times. A goal of 12 tells the two apart and leaves some room for
// noise.
bool TenTimesTheRows(char const* work, double goal, Work const& prepare, Work const& act) {
    return bench::Add({work, goal, [=] { return MeasureWith(20000, prepare, act); },
                       [=] { return MeasureWith(2000, prepare, act); }, 7});
}

bool const sRows[] = {
    bench::Add({"5,000 presets scrolled by pages, beside QTreeView", 1.2, [] { return ScrollByPages(*Presets().area); },
                [] { return ScrollByPages(Presets().qt); }, 25}),
    bench::Add({"2,000 outputs with live controls, beside QTreeView", 4, [] { return ScrollByPages(*Outputs().area); },
                [] { return ScrollByPages(Outputs().qt); }, 25}),
    TenTimesTheRows("20,000 rows inserted one by one, beside 2,000", 12, nullptr,
                    [](auto& tree, auto& rows) {
                        // Each row names the one before it as its neighbour, and the first has
                        // none.
                        for (size_t i = 0; i < rows.size(); ++i)
                            tree.InsertRow(rows[i], nullptr, i ? rows[i - 1] : nullptr);
                    }),
    TenTimesTheRows("20,000 rows inserted at the top, beside 2,000", 12, nullptr,
                    [](auto& tree, auto& rows) {
                        // Without a neighbour each row goes before all earlier ones, so the tree
                        // ends up in the reverse order of the list.
                        for (Row const& row : rows) tree.InsertRow(row, nullptr, nullptr);
                    }),
    TenTimesTheRows("20,000 rows selected, beside 2,000", 12, Fill, [](auto& tree, auto&) { tree.SelectAllRows(); }),
    TenTimesTheRows("20,000 rows sorted, beside 2,000", 12, Fill, [](auto& tree, auto&) { tree.SortTree(); }),
    TenTimesTheRows(
        "20,000 selected rows removed in any order, beside 2,000", 12,
        [](auto& tree, auto& rows) {
            // Sorting gives the tree another order than the shuffled list, which the removal
            // follows. So the rows leave from scattered places, and each is also selected when it
            // goes.
            Fill(tree, rows);
            tree.SortTree();
            tree.SelectAllRows();
        },
        [](auto& tree, auto& rows) {
            for (Row const& row : rows) tree.RemoveRow(row);
        }),
};

}  // namespace
