#include "app/Signals.h"

#include <sys/socket.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QSocketNotifier>
#include <csignal>

namespace app {
namespace {
int sEnds[2];

void Note(int) {
    char const byte = 1;
    [[maybe_unused]] ssize_t const written = write(sEnds[0], &byte, 1);
}
}  // namespace

void HandleEndSignals(std::function<void()> end) {
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, sEnds) != 0) return;
    auto* const notifier = new QSocketNotifier(sEnds[1], QSocketNotifier::Read, QCoreApplication::instance());
    QObject::connect(notifier, &QSocketNotifier::activated, notifier, [end = std::move(end)] {
        char byte;
        if (read(sEnds[1], &byte, 1) == 1) end();
    });
    for (int const signal : {SIGINT, SIGTERM, SIGHUP}) {
        struct sigaction action {};
        action.sa_handler = Note;
        action.sa_flags = SA_RESTART;
        sigaction(signal, &action, nullptr);
    }
}

}  // namespace app
