// The preset browser with thousands of presets.
#include <time.h>
#include <unistd.h>
#include <QSortFilterProxyModel>
#include <QStandardItemModel>
#include <QTreeView>
#include <algorithm>

#include "bench/Bench.h"
#include "bench/frontend/Program.h"
#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/toolkit/native/Native.h"

namespace {
using namespace RWT::Frontend;
using bench::Program;

// In twenty groups, with names and settings that differ.
void WritePresets(int count) {
    // The callers create a Program first, so that its profile is open when the path is asked for.
    std::string const folder = qelcore::utility::UTF16to8(RWTBatch::GetUserPresetsPath());
    for (int number = 0; number < count; ++number) {
        std::string const text = std::to_string(number);
        // Number 7 becomes "Film 7" in Group 7 with a height of 114; number 6 becomes "Clip 6", as
        // each third one does. Heights run from 100 to 1098 and repeat after 500 presets, while
        // each id is new. The ampersand in the folder is escaped for XML.
        support::WriteFile(folder + "/" + text + ".epr",
                           "<preset version=\"1\" id=\"" + qelcore::utility::UTF16to8(Guid::CreateUnique().AsString()) +
                               "\" name=\"" + (number % 3 ? "Film " : "Clip ") + text +
                               "\" format=\"h264\" folder=\"User Presets &amp; Groups/Group " +
                               std::to_string(number % 20) + "\"><video width=\"1280\" height=\"" +
                               std::to_string(2 * number % 1000 + 100) +
                               "\" bitrate=\"3\"/><audio bitrate=\"128\"/></preset>");
    }
}

// Of this thread: what other programs do meanwhile does not count.
double Seconds() {
    // Time in which the thread sleeps or waits is not counted either.
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

// One turn of the event loop after the other, until all presets have rows. The longest in which some came, in seconds.
double Fill() {
    PresetsUIManager& manager = *GetPresetsUIManager();
    manager.StartPresetsUpdate();
    double longest = 0;
    for (bool ready = false; !ready;) {
        // Asked before the events run, so the loop makes one more turn after the update is
        // complete. That turn can still bring the last rows, and it is measured like the others.
        ready = manager.GetCurrentUpdateProgress() == 1 && qelcore::threads::WaitForExecutors(0);
        // Counted before the clock is read, to keep this count out of the time.
        unsigned const rows = manager.GetPresetsUITree()->CountRows(false);
        double const start = Seconds();
        QCoreApplication::processEvents();
        // Turns that bring no new rows are left out, however long they take.
        if (manager.GetPresetsUITree()->CountRows(false) > rows) longest = std::max(longest, Seconds() - start);
    }
    qelui::testhelp::RunEvents();
    constexpr double kUnnoticed = 0.005;  // shorter ones differ by chance only
    // A longest turn of 1 ms counts as 5 ms. Otherwise the quotient of two tiny times would be
    // mostly noise.
    return std::max(longest, kUnnoticed);
}

double FillPanel(int count) {
    Program const program;
    RWT::UIUtils::ShowPresetBrowserTabPanelFront();
    // Brings in the presets that exist already, so that the second Fill measures the turns in
    // which the written ones come.
    Fill();
    WritePresets(count);
    return Fill();
}

// Letter by letter, and the field is emptied again.
template <class Search> double Type(Search const& search) {
    // Five turns of seven texts are 35 searches. Events run after each one, so that work the
    // search has put off is counted with it.
    return bench::ProcessorTime([&] {
        for (int turn = 0; turn < 5; ++turn)
            for (char16_t const* text : {u"f", u"fi", u"fil", u"film", u"film 1", u"film 12", u""}) {
                search(text);
                qelui::testhelp::RunEvents();
            }
    });
}

class Browser {
public:
    // The program runs already when this body begins, because mProgram is built before it. All of
    // this preparation lies outside the time that Type takes.
    Browser() {
        RWT::UIUtils::ShowPresetBrowserTabPanelFront();
        WritePresets(5000);
        Fill();
        // The Qt view is expanded too, so both sides search a tree with its groups open.
        GetPresetsUIManager()->DoExpandCollapseAll(true);
        qelui::testhelp::RunEvents();
    }
    double Search() const {
        return Type([](char16_t const* text) { GetPresetsUIManager()->GetPresetsUITree()->DoLimitBySearchText(text); });
    }
    // The same rows in Qt's own tree.
    double SearchInQt() const {
        QStandardItemModel model;
        // Copies what the program's tree holds now, so both searches work on the same texts.
        for (auto const& row : GetPresetsUIManager()->GetPresetsUITree()->GetTopLevelRows())
            Copy(static_cast<PresetsUIItem&>(*row), *model.invisibleRootItem());
        QSortFilterProxyModel found;
        found.setSourceModel(&model);
        // Without this, a group whose own text does not match would be hidden together with its
        // matching presets.
        found.setRecursiveFilteringEnabled(true);
        // Minus one searches all columns instead of only the first.
        found.setFilterKeyColumn(-1);
        found.setFilterCaseSensitivity(Qt::CaseInsensitive);
        QTreeView view;
        // Spares Qt from measuring each row, which would make its side slower than it has to be.
        view.setUniformRowHeights(true);
        view.setModel(&found);
        view.resize(1000, 400);
        view.show();
        view.expandAll();
        return Type([&](char16_t const* text) {
            // Rows that the filter lets back in come back collapsed, so the tree is expanded again
            // after each text.
            found.setFilterFixedString(QString::fromUtf16(text));
            view.expandAll();
        });
    }

private:
    // Goes down the tree recursively. The children hang on the item of the first column, as Qt's
    // tree view shows only those; the model owns the items once they are appended.
    static void Copy(PresetsUIItem const& row, QStandardItem& parent) {
        QList<QStandardItem*> items;
        for (unsigned column = 0; column < kPresetColumnCount; ++column)
            items.append(new QStandardItem(qelui::native::ToQt(row.GetText(PresetColumn(column)))));
        parent.appendRow(items);
        for (auto const& child : row.GetCompleteChildRowList())
            Copy(static_cast<PresetsUIItem&>(*child), *items.front());
    }

    Program mProgram;
};

double Start(int presets) {
    Program program;
    RWT::UIUtils::ShowPresetBrowserTabPanelFront();
    // Written while this program runs, then read by Fill, so that the files are in the profile
    // before StartAgain ends the session.
    WritePresets(presets);
    Fill();
    ::sync();  // else the program waits until the disk has all these files
    // The new process gets the same configuration folder and so finds these presets. The session
    // is gone afterwards, so nothing may use the program after this call.
    return program.StartAgain();
}

// Each side builds a Browser of its own, so neither search finds a tree that the other has
// filtered.
bool const searching = bench::Add({.work = "a search typed over 5,000 presets: in Qt's tree",
                                   .goal = 2,
                                   .ours = [] { return Browser().Search(); },
                                   .peer = [] { return Browser().SearchInQt(); },
                                   .turns = 3});
bool const filling = bench::Add({.work = "longest turn while 5,000 presets come: 50",
                                 .goal = 3,
                                 .ours = [] { return FillPanel(5000); },
                                 .peer = [] { return FillPanel(50); }});
bool const starting = bench::Add({.work = "start with 5,000 presets: without any",
                                  .goal = 1.2,
                                  .ours = [] { return Start(5000); },
                                  .peer = [] { return Start(0); }});
}  // namespace
