#pragma once

#include <QDBusPendingCall>
#include <vector>

namespace app {
// While it lives, the desktop does not put the computer to sleep. The screen may go dark.
class StayAwake {
public:
    StayAwake();
    ~StayAwake();
    StayAwake(StayAwake const&) = delete;
    StayAwake& operator=(StayAwake const&) = delete;

private:
    std::vector<QDBusPendingCall> mRequests;  // one for each service that is asked
};
}  // namespace app
