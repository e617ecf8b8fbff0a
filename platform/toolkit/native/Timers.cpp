#include "platform/toolkit/native/Timers.h"

#include <QTimer>
#include <algorithm>
#include <cstdint>
#include <vector>

#include "platform/core/qelcore/Desktop.h"
#include "platform/toolkit/native/Modal.h"
#include "platform/toolkit/native/NodeWidget.h"

namespace qelui::native {
namespace {

struct Entry {
    std::int64_t due;
    std::int64_t interval;
    ui::UI_Node* node;  // null for a call
    int id;
    std::function<void()> call;
};

class TimerList {
public:
    TimerList() {
        mNext.setSingleShot(true);
        mNext.setTimerType(Qt::PreciseTimer);
        QObject::connect(&mNext, &QTimer::timeout, [this] { Run(); });
    }

    void Add(Entry entry) {
        auto const later = [](std::int64_t due, Entry const& other) { return due < other.due; };
        mEntries.insert(std::upper_bound(mEntries.begin(), mEntries.end(), entry.due, later), std::move(entry));
        Arm();
    }

    template <class Condition> void Remove(Condition condition) { std::erase_if(mEntries, condition); }

    void Run() {
        // What becomes due while these run has its turn after the event loop's other work.
        std::int64_t const now = qelcore::utility::UpTime();
        while (true) {
            auto const next = std::find_if(mEntries.begin(), mEntries.end(), [&](Entry const& e) { return MayRun(e); });
            if (next == mEntries.end() || next->due > now) break;
            Entry entry = std::move(*next);
            mEntries.erase(next);
            if (entry.node) {
                Notify(entry, now);
            } else {
                qelcore::debug::RunGuarded("delayed call", entry.call);
            }
        }
        Arm();
    }

private:
    // A timer never interrupts the notice of another one. Only a modal run that began in there has timers of its own.
    bool MayRun(Entry const& entry) const {
        if (!entry.node || mRunning.empty()) return true;
        return ModalRunCount() > mRunning.back().modalRuns &&
               std::none_of(mRunning.begin(), mRunning.end(), [&](Notice const& n) { return n.node == entry.node; });
    }

    void Notify(Entry const& entry, std::int64_t now) {
        // Behind by more than one interval: the missed ones are left out.
        std::int64_t const due = std::max(entry.due + entry.interval, now + 1);
        Add({due, entry.interval, entry.node, entry.id, {}});
        mRunning.push_back({entry.node, ModalRunCount()});
        Dispatch("timer", *entry.node, [&] { entry.node->UI_DoTimerNotify(entry.id); });
        mRunning.pop_back();
    }

    void Arm() {
        auto const next = std::find_if(mEntries.begin(), mEntries.end(), [&](Entry const& e) { return MayRun(e); });
        if (next == mEntries.end()) return mNext.stop();
        std::int64_t const nanoseconds = std::max<std::int64_t>(next->due - qelcore::utility::UpTime(), 0);
        mNext.start(int(std::min<std::int64_t>((nanoseconds + 999'999) / 1'000'000, 1 << 30)));
    }

    struct Notice {
        ui::UI_Node* node;
        int modalRuns;
    };
    std::vector<Entry> mEntries;  // by due time, equal ones in the order in which they came
    std::vector<Notice> mRunning;
    QTimer mNext;
};

TimerList* sTimers = nullptr;  // never deleted: nodes may die after everything else

TimerList& Timers() {
    if (!sTimers) sTimers = new TimerList;
    return *sTimers;
}

std::int64_t After(double seconds) { return std::int64_t(std::max(seconds, 0.0) * 1e9); }

}  // namespace

void StartTimer(ui::UI_Node& node, double seconds, int id) {
    StopTimer(node, id);
    Timers().Add({qelcore::utility::UpTime() + After(seconds), After(seconds), &node, id, {}});
}

void StopTimer(ui::UI_Node& node, int id) {
    if (sTimers) sTimers->Remove([&](Entry const& entry) { return entry.node == &node && entry.id == id; });
}

void StopTimers(ui::UI_Node& node) {
    if (sTimers) sTimers->Remove([&](Entry const& entry) { return entry.node == &node; });
}

void CallLater(std::function<void()> call, int milliseconds) {
    Timers().Add({qelcore::utility::UpTime() + After(milliseconds / 1000.0), 0, nullptr, 0, std::move(call)});
}

void RunDueTimers() { Timers().Run(); }

}  // namespace qelui::native
