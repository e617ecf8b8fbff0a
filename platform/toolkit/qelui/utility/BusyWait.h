#pragma once

#include <functional>
#include <memory>

namespace qelui::utility {
// Runs the work on a worker and waits for it, while the window goes on drawing. What takes longer shows the busy
// cursor, and after some seconds a dialog. False: the user has pressed Escape, or Cancel there. The work then ends by
// itself and later, so it may only touch what it owns or shares. Main thread.
bool WaitForWork(std::function<void()> work);
// For whoever can do without. False also when it takes longer than that; then no dialog comes.
bool WaitForWork(std::function<void()> work, int milliseconds);

// For work that tells of its end by itself. The window goes on drawing under the busy cursor, and what the user does
// goes nowhere, except into dialogs that open meanwhile. Main thread.
class BusyWait {
public:
    BusyWait();
    ~BusyWait();
    BusyWait(BusyWait const&) = delete;
    BusyWait& operator=(BusyWait const&) = delete;

    // The user has pressed Escape, or the program ends; or it takes longer than that.
    enum Outcome { kDone, kCancelled, kTakesLonger };
    Outcome Run(int milliseconds);
    Outcome Run();  // however long it takes
    void End();

private:
    class Pause;
    std::unique_ptr<Pause> mPause;
};
}  // namespace qelui::utility
