/*
 * Sends numbered messages over a station and compares the exact sequence in which the listeners
 * hear them. The listener used here adds its own number to the value of the message, so one entry
 * in the shared list tells both who heard and what. Its optional action then changes the station
 * in the middle of a broadcast, by adding, removing, deleting, disposing or throwing. Later tests
 * send from another thread and delete thousands of listeners.
 */
#include "platform/core/ZKL/Station.h"

#include <gmock/gmock.h>

#include <functional>
#include <memory>
#include <stdexcept>
#include <thread>
#include <vector>

#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/Error.h"

using namespace ZKL;
using namespace ZKL::StationUtils;
using qelcore::utility::ImmutableString;
using testing::ElementsAre;

namespace {
struct Number {
    int value;
};

// Notes what it hears, and then does something.
struct Ear : Listener {
    Ear(ImmutableString station, std::vector<int>& heard, int name = 0, std::function<void()> act = {})
        : heard(heard), name(name), act(std::move(act)) {
        AddListener(station, this);
    }
    void ListenToMessage(Message const& message) override {
        heard.push_back(name + message.As<Number>()->value);
        // Must stay the last statement: the action may delete this very object, so no member may
        // be touched after it.
        if (act) act();
    }
    std::vector<int>& heard;
    int name;
    std::function<void()> act;
};

struct StationTest : testing::Test {
    ImmutableString station = StationRegistry::RegisterUniqueStation();
    std::vector<int> heard;
};

TEST_F(StationTest, MessagesAreKnownByTheirType) {
    struct Other {};
    Number const number{3};
    Message const message(number);
    // The same address, not just an equal value: the message refers to the number it was made
    // from, which must therefore outlive it.
    EXPECT_EQ(message.As<Number>(), &number);
    EXPECT_EQ(message.As<Other>(), nullptr);
}

TEST_F(StationTest, ListenersComeGoAndDieDuringABroadcast) {
    qelcore::debug::SetErrorReport([](auto const&) {});
    std::unique_ptr<Ear> suicide;
    std::unique_ptr<Ear> newcomer;
    Ear first(station, heard, 10, [&] {
        if (newcomer) return;
        newcomer = std::make_unique<Ear>(station, heard, 50);
        // hears the nested broadcast, but not the one that is on its way
        BroadcastMessage(station, Number{1});
        RemoveListener(station, &first);
        throw std::runtime_error("reported, and the next one hears the message");
    });
    Ear leaver(station, heard, 20, [&] { RemoveListener(station, &leaver); });
    suicide = std::make_unique<Ear>(station, heard, 30, [&] { suicide.reset(); });
    Ear last(station, heard, 40);
    // A second registration of the same listener. It still hears each message once, as 40, 41 and
    // 42 show.
    AddListener(station, &last);

    BroadcastMessage(station, Number{0});
    // 10 starts the nested broadcast, which runs to its end first: 11, 21, 31, 41, 51. By then 20
    // and 30 are gone, so the outer one has only 40 left to reach.
    EXPECT_THAT(heard, ElementsAre(10, 11, 21, 31, 41, 51, 40));
    heard.clear();
    BroadcastMessage(station, Number{2});
    EXPECT_THAT(heard, ElementsAre(42, 52));
}

TEST_F(StationTest, ADisposedStationFallsSilentAtOnceAndCanBeUsedAgain) {
    Ear first(station, heard, 10, [&] { StationRegistry::DisposeStation(station); });
    Ear second(station, heard, 20);
    BroadcastMessage(station, Number{0});
    BroadcastMessage(station, Number{1});
    AddListener(station, &second);
    BroadcastMessage(station, Number{2});
    // The first listener disposes of the station before the second has its turn, and message 1
    // finds nobody. Only the second is added again, hence 22 and no 12.
    EXPECT_THAT(heard, ElementsAre(10, 22));
}

TEST_F(StationTest, MessagesOfOtherThreadsArriveOnTheMainThreadInOrder) {
    bool onMainThread = true;
    Ear ear(station, heard, 0, [&] { onMainThread &= qelcore::threads::CurrentThreadIsMainThread(); });
    std::thread([&] {
        PostMessageToUIThread(station, Number{1});
        BroadcastMessage(station, Number{2});
        PostMessageToUIThread(station, Number{3});
    }).join();
    // All three messages have been sent by now, but even the broadcast has waited for the main
    // thread.
    EXPECT_TRUE(heard.empty());
    EXPECT_TRUE(qelcore::testhelp::RunMainThreadUntil([&] { return heard.size() == 3; }));
    EXPECT_THAT(heard, ElementsAre(1, 2, 3));
    EXPECT_TRUE(onMainThread);
}

// The rows of a long queue: all listen on one station and are deleted first to last.
TEST_F(StationTest, ManyListenersLeaveInAnyOrder) {
    std::vector<std::unique_ptr<Ear>> rows;
    for (int i = 0; i < 20000; ++i) rows.push_back(std::make_unique<Ear>(station, heard, i));
    for (int i = 0; i < 20000; ++i)
        if (i % 1000 != 0) rows[i].reset();
    BroadcastMessage(station, Number{0});
    EXPECT_EQ(heard.size(), 20u);
    EXPECT_EQ(heard.back(), 19000);
}
}  // namespace
