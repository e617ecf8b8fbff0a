#include "app/SingleWindow.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <QCryptographicHash>
#include <QDataStream>
#include <QDeadlineTimer>
#include <QLocalSocket>
#include <QStandardPaths>
#include <QThread>
#include <QWidget>
#include <cerrno>
#include <stdexcept>
#include <utility>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"

namespace app {
namespace {
// A window that opens a long queue, or ends while a drive is slow, needs some time to answer.
constexpr int kPatience = 30000;
constexpr qsizetype kLongestMessage = 16 << 20;
constexpr char kTaken = 1;

QString ServerName(Dir const& profile) {
    auto const folder = qelcore::utility::UTF16to8(profile.FullPath());
    auto const hash = QCryptographicHash::hash(QByteArray::fromStdString(folder), QCryptographicHash::Sha256);
    QString const name = "reelwright-" + hash.toHex().left(24);
    // In the temporary folder another user could listen under this name, and would get the files. He can also keep Qt
    // from making a folder of the user's own there.
    QString const own = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
    return (own.isEmpty() ? qelui::native::ToQt(profile.FullPath()) : own) + u'/' + name;
}

void ComeToFront() {
    if (QWidget* const window = qelui::native::MainWindow()) {
        window->setWindowState(window->windowState() & ~Qt::WindowMinimized);
        window->raise();
        window->activateWindow();
    }
}

void AddWhenPossible(SingleWindow::AddFiles const& addFiles, std::vector<UTF16String> const& paths) {
    auto* const manager = qelui::ui::UI_NodeManager::Get();
    if (manager->HasModalWindow())
        manager->GetExecutor()->Post([=] { AddWhenPossible(addFiles, paths); }, 250);
    else
        addFiles(paths);
}
}  // namespace

// The preferences know the folder too, but would be read before the lock is held.
SingleWindow::SingleWindow() : mProfile(Dir::PrefDir()) {}

SingleWindow::~SingleWindow() {
    if (mLock >= 0) close(mLock);
}

bool SingleWindow::Claim(std::vector<UTF16String> const& paths) {
    QDeadlineTimer const patience(kPatience);
    while (!Lock()) {
        if (HandOver(paths, int(patience.remainingTime()))) return false;
        if (patience.hasExpired()) throw std::runtime_error("Reelwright is open already, and does not answer.");
        // It is just coming or going.
        QThread::msleep(20);
    }
    Listen();
    return true;
}

// The system takes the lock back from a window that was killed.
bool SingleWindow::Lock() {
    mProfile.Create();
    std::string const path = qelcore::utility::UTF16to8(mProfile.FullPath() + u"/Window.lock");
    if (mLock < 0) mLock = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // Where nothing can be written, two windows can overwrite nothing.
    return mLock < 0 || flock(mLock, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

bool SingleWindow::HandOver(std::vector<UTF16String> const& paths, int milliseconds) const {
    QLocalSocket socket;
    socket.connectToServer(ServerName(mProfile));
    if (!socket.waitForConnected(milliseconds)) return false;
    QList<QByteArray> files;
    for (auto const& path : paths)
        files.push_back(QByteArray::fromStdString(qelcore::utility::UTF16to8(ZKL::PathUtils::ToNormalizedPath(path))));
    QDataStream stream(&socket);
    // With the token a desktop on Wayland lets the open window come to the front. A window of an older version, still
    // open after an update, reads only the files.
    stream << files << qgetenv("XDG_ACTIVATION_TOKEN");
    // One that ends just now closes the line without an answer.
    return socket.waitForReadyRead(milliseconds);
}

void SingleWindow::Listen() {
    mServer.setSocketOptions(QLocalServer::UserAccessOption);
    // One that a crashed window has left: nobody answered there.
    QLocalServer::removeServer(ServerName(mProfile));
    mServer.listen(ServerName(mProfile));
    QObject::connect(&mServer, &QLocalServer::newConnection, &mServer, [this] {
        QLocalSocket* const socket = mServer.nextPendingConnection();
        QObject::connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
        QObject::connect(socket, &QLocalSocket::readyRead, socket, [this, socket] {
            if (socket->bytesAvailable() > kLongestMessage) return socket->abort();
            QDataStream stream(socket);
            QList<QByteArray> files;
            stream.startTransaction();
            QByteArray token;
            stream >> files >> token;
            if (!stream.commitTransaction()) return;
            socket->write(&kTaken, 1);
            socket->disconnectFromServer();
            std::vector<UTF16String> paths;
            for (QByteArray const& file : files) paths.push_back(qelcore::utility::UTF8to16(file.toStdString()));
            // Qt looks for it there when a window is to come to the front.
            qputenv("XDG_ACTIVATION_TOKEN", token);
            Take(paths);
        });
    });
}

void SingleWindow::Take(std::vector<UTF16String> const& paths) {
    ComeToFront();
    if (paths.empty()) return;
    if (mAddFiles)
        qelcore::threads::AsyncCallFromMainThread([add = mAddFiles, paths] { AddWhenPossible(add, paths); });
    else
        mWaiting.push_back(paths);
}

void SingleWindow::SetAddFunction(AddFiles addFiles) {
    mAddFiles = std::move(addFiles);
    for (auto const& paths : std::exchange(mWaiting, {})) Take(paths);
}

}  // namespace app
