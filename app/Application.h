#pragma once

#include <QApplication>

namespace app {
// The one QApplication of the program, set up alike for both ways to run it.
class Application : public QApplication {
public:
    // It keeps both, so they outlive it.
    Application(int& argc, char** argv);
};
}  // namespace app
