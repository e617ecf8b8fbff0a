#include "app/StayAwake.h"

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>

namespace app {
namespace {
// Each desktop knows one of them. GNOME also asks for a window (none) and for what shall not happen (4: sleep).
struct Service {
    char const *name, *path, *interface, *end;
    QVariantList request;
} const kServices[] = {
    {"org.gnome.SessionManager",
     "/org/gnome/SessionManager",
     "org.gnome.SessionManager",
     "Uninhibit",
     {"reelwright", 0u, "Encoding films", 4u}},
    {"org.freedesktop.PowerManagement",
     "/org/freedesktop/PowerManagement/Inhibit",
     "org.freedesktop.PowerManagement.Inhibit",
     "UnInhibit",
     {"Reelwright", "Encoding films"}},
};

QDBusPendingCall Call(Service const& service, char const* method, QVariantList const& arguments) {
    auto call = QDBusMessage::createMethodCall(service.name, service.path, service.interface, method);
    call.setArguments(arguments);
    return QDBusConnection::sessionBus().asyncCall(call);
}
}  // namespace

StayAwake::StayAwake() {
    for (Service const& service : kServices) mRequests.push_back(Call(service, "Inhibit", service.request));
}

// The answers may still be on their way. Of a program that has ended, the desktop forgets the requests by itself.
StayAwake::~StayAwake() {
    for (std::size_t i = 0; i < mRequests.size(); ++i) {
        auto* const answer = new QDBusPendingCallWatcher(mRequests[i], QCoreApplication::instance());
        QObject::connect(answer, &QDBusPendingCallWatcher::finished, answer, [answer, &service = kServices[i]] {
            QDBusPendingReply<unsigned> const number = *answer;
            if (number.isValid()) Call(service, service.end, {number.value()});
            answer->deleteLater();
        });
    }
}
}  // namespace app
