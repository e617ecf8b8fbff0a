/*
 * Runs the rows that were handed to Add and prints one line for each. The rows come from
 * initialisers of constants in other files, so the list is complete when main walks through it.
 * Run measures a row against its peer, and one missed goal is enough for main to return 1.
 */
#include "bench/Bench.h"

#include <sys/resource.h>

#include <algorithm>
#include <cstdio>
#include <vector>

#include "platform/core/qelcore/Desktop.h"
#include "tests/support/TestFolders.h"

namespace bench {
namespace {
// A static inside the function is made at its first use. Rows are added while other files
// initialise their constants, in an order that is not fixed, and a global list might not exist by
// then.
std::vector<Row>& Rows() {
    static std::vector<Row> rows;
    return rows;
}

double Seconds(int who) {
    rusage usage;
    getrusage(who, &usage);
    auto const seconds = [](timeval time) { return double(time.tv_sec) + double(time.tv_usec) / 1e6; };
    return seconds(usage.ru_utime) + seconds(usage.ru_stime);
}

// Takes a copy, because sorting would break the order of the turns. Five values give the third,
// four give the third as well, and there has to be at least one.
double Median(std::vector<double> values) {
    std::ranges::sort(values);
    return values[values.size() / 2];
}

// False: the goal was missed.
bool Run(Row const& row) {
    std::vector<double> ours, peer, ratios;
    for (int turn = 0; turn < row.turns; ++turn) {
        // Other programs slow both down. Each is compared with its neighbour, and they take turns at being first.
        bool const peerIsFirst = turn % 2 == 1;
        if (peerIsFirst) peer.push_back(row.peer());
        ours.push_back(row.ours());
        if (!peerIsFirst) peer.push_back(row.peer());
        // The median of these decides, not the quotient of the two medians. Ours 1, 2, 6 beside 1,
        // 4, 3 gives ratios 1, 0.5, 2 and so 1, though the medians 2 and 3 would give 0.67.
        ratios.push_back(ours.back() / peer.back());
    }
    double const ratio = Median(ratios);
    bool const reached = ratio <= row.goal;
    std::printf("%-58s %9.3f %-2s %9.3f %-2s %7.3f %7.3f%s\n", row.work.c_str(), Median(ours), row.unit.c_str(),
                Median(peer), row.unit.c_str(), ratio, row.goal, reached ? "" : "  missed");
    std::fflush(stdout);
    return reached;
}
}  // namespace

bool Add(Row row) {
    Rows().push_back(std::move(row));
    return true;
}

Cost Measure(std::function<void()> const& work) {
    double const own = Seconds(RUSAGE_SELF), children = Seconds(RUSAGE_CHILDREN);
    work();
    return {Seconds(RUSAGE_SELF) - own, Seconds(RUSAGE_CHILDREN) - children};
}
}  // namespace bench

// Arguments: only rows that hold one of these texts.
int main(int argc, char** argv) {
    qelcore::utility::KeepFreedMemory();  // as the program does
    support::PrivateHome const home;
    int missed = 0;
    for (bench::Row const& row : bench::Rows()) {
        auto const asked = [&](char const* text) { return row.work.find(text) != std::string::npos; };
        if (argc == 1 || std::any_of(argv + 1, argv + argc, asked)) missed += !bench::Run(row);
    }
    return missed ? 1 : 0;
}
