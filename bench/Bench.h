#pragma once

#include <functional>
#include <string>

// Work of ours beside a peer that does the same, in one table. A row costs a few lines in a .cpp of a room's folder:
//     bool const row = bench::Add({"clips probed", 1.3, [] { return bench::ProcessorTime(Ours); }, ...});
namespace bench {
struct Row {
    std::string work;
    double goal;                         // the ratio of ours to the peer's that is not to be exceeded
    std::function<double()> ours, peer;  // does the work once; gives what it cost
    int turns = 5;                       // in turns with the peer; the median counts
    std::string unit = "s";
};
// Always true. Rows are run in the order in which they were added.
bool Add(Row row);

// Seconds of processor time: of this program, and of the children that it has waited for.
struct Cost {
    double own, children;
};
Cost Measure(std::function<void()> const& work);
inline double ProcessorTime(std::function<void()> const& work) {
    Cost const cost = Measure(work);
    return cost.own + cost.children;
}
}  // namespace bench
