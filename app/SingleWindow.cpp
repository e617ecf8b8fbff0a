#include "app/SingleWindow.h"

#include <QCryptographicHash>
#include <QDataStream>
#include <QLocalSocket>
#include <QWidget>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"

namespace app {
namespace {
constexpr int kPatience = 2000;
constexpr qsizetype kLongestMessage = 16 << 20;

QString ServerName() {
    auto const folder = qelcore::utility::UTF16to8(RWT::foundation::CPreferences::GetSystemPrefsDir().FullPath());
    auto const hash = QCryptographicHash::hash(QByteArray::fromStdString(folder), QCryptographicHash::Sha256);
    return "reelwright-" + hash.toHex().left(24);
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

bool SingleWindow::HandOver(std::vector<UTF16String> const& paths) {
    QLocalSocket socket;
    socket.connectToServer(ServerName());
    if (!socket.waitForConnected(kPatience)) return false;
    QList<QByteArray> files;
    for (auto const& path : paths)
        files.push_back(QByteArray::fromStdString(qelcore::utility::UTF16to8(ZKL::PathUtils::ToNormalizedPath(path))));
    QDataStream stream(&socket);
    stream << files;
    socket.waitForBytesWritten(kPatience);
    // The first window answers by closing the line when it has read all.
    return socket.state() == QLocalSocket::UnconnectedState || socket.waitForDisconnected(kPatience);
}

SingleWindow::SingleWindow(AddFiles addFiles) : mAddFiles(std::move(addFiles)) {
    mServer.setSocketOptions(QLocalServer::UserAccessOption);
    // One that a crashed window has left: nobody answered there.
    QLocalServer::removeServer(ServerName());
    mServer.listen(ServerName());
    QObject::connect(&mServer, &QLocalServer::newConnection, &mServer, [this] {
        QLocalSocket* const socket = mServer.nextPendingConnection();
        QObject::connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
        QObject::connect(socket, &QLocalSocket::readyRead, socket, [this, socket] {
            if (socket->bytesAvailable() > kLongestMessage) return socket->abort();
            QDataStream stream(socket);
            QList<QByteArray> files;
            stream.startTransaction();
            stream >> files;
            if (!stream.commitTransaction()) return;
            socket->disconnectFromServer();
            std::vector<UTF16String> paths;
            for (QByteArray const& file : files) paths.push_back(qelcore::utility::UTF8to16(file.toStdString()));
            ComeToFront();
            if (!paths.empty()) AddWhenPossible(mAddFiles, paths);
        });
    });
}

}  // namespace app
