#pragma once

#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <string>

namespace support {
// A desktop of its own, for tests in which several programs meet. It is there before the application object, and goes
// when the last window on it has closed.
class Screen {
public:
    Screen()
        : mServer(popen("exec Xvfb -displayfd 1 -terminate -nolisten tcp -screen 0 2600x1000x24 2>/dev/null", "r")) {
        int number = -1;
        if (!mServer || std::fscanf(mServer, "%d", &number) != 1) throw std::runtime_error("Xvfb does not start");
        setenv("DISPLAY", (":" + std::to_string(number)).c_str(), 1);
        setenv("QT_QPA_PLATFORM", "xcb", 1);
        // Else a message bus would be started, which stays on the screen.
        setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 1);
    }
    ~Screen() { pclose(mServer); }
    Screen(Screen const&) = delete;
    Screen& operator=(Screen const&) = delete;

private:
    std::FILE* const mServer;
};
}  // namespace support
