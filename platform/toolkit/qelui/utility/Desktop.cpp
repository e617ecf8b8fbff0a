/*
 * Shows files and folders in the desktop's file manager, reads the modifier keys and brings the
 * keyboard focus back. Revealing goes from callback to callback: a worker asks the disk, the main
 * thread hears the answer, and only then is a file selected over D-Bus or a folder opened.
 * SelectInFolder falls back to OpenFolder when it cannot select, and OpenFolder to a message when
 * opening fails.
 */
#include "platform/toolkit/qelui/utility/Desktop.h"

#include <QApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QPointer>
#include <QWidget>
#include <functional>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"

namespace qelui::utility {

namespace {
// Nobody waits for this answer, so it may come whenever it does. Who needs one at once has qelcore/AskDisk.h.
void HearFromDisk(bool (*question)(UTF16String const&), UTF16String const& path, std::function<void(bool)> answered) {
    // Copies of the path and the callback go along, since the caller's references may end before
    // the answer comes.
    qelcore::threads::AsyncExecutor().AsyncCall([=] {
        bool const answer = question(path);
        qelcore::threads::AsyncCallFromMainThread([=] { answered(answer); });
    });
}

void SayNoFileManager(UTF16String const& folder) {
    dialogs::messagebox::Box box;
    box.title = qelcore::ZString("$$$/qelui/NoFileManagerTitle=No File Manager");
    box.text = qelcore::ZString(
        "$$$/qelui/NoFileManager=This computer has no program that shows folders. Install a file manager, or look "
        "elsewhere for:^n@0",
        {folder});
    box.icon = dialogs::messagebox::kCaution;
    dialogs::messagebox::Messagebox(nullptr, box);
}

// Asks the disk itself, so callers may pass a folder that is missing; then nothing opens.
void OpenFolder(UTF16String const& folder) {
    HearFromDisk(ZKL::PathUtils::IsDirectory, folder, [folder](bool isThere) {
        if (isThere) qelcore::utility::OpenFileInDefaultApplication(folder, [folder] { SayNoFileManager(folder); });
    });
}

void SelectInFolder(UTF16String const& path) {
    UTF16String const folder = ZKL::PathUtils::GetFullDirectoryPart(path);
    QDBusConnection const bus = QDBusConnection::sessionBus();
    if (!bus.isConnected()) return OpenFolder(folder);
    QDBusMessage call = QDBusMessage::createMethodCall(
        QStringLiteral("org.freedesktop.FileManager1"), QStringLiteral("/org/freedesktop/FileManager1"),
        QStringLiteral("org.freedesktop.FileManager1"), QStringLiteral("ShowItems"));
    // From the bytes, since not every name on disk is a text.
    QByteArray const bytes = QByteArray::fromStdString(qelcore::utility::UTF16to8(path));
    call << QStringList(QStringLiteral("file://") + QString::fromLatin1(bytes.toPercentEncoding("/"))) << QString();
    // No answer within 3000 ms is an error too, so a file manager that hangs also leads to
    // OpenFolder. The watcher has no parent and must delete itself, but only later, because the
    // handler runs inside its own signal.
    auto* const answer = new QDBusPendingCallWatcher(bus.asyncCall(call, 3000));
    QObject::connect(answer, &QDBusPendingCallWatcher::finished, [answer, folder] {
        // No file manager that can select, or none at all.
        if (answer->isError()) OpenFolder(folder);
        answer->deleteLater();
    });
}
}  // namespace

void FileUtils::RevealAndSelectFile(UTF16String const& path) {
    HearFromDisk(ZKL::PathUtils::ExistsOnDisk, path, [path](bool isThere) {
        isThere ? SelectInFolder(path) : OpenFolder(ZKL::PathUtils::GetFullDirectoryPart(path));
    });
}

void FileUtils::RevealFolder(UTF16String const& path) {
    HearFromDisk(ZKL::PathUtils::IsDirectory, path,
                 [path](bool isThere) { OpenFolder(isThere ? path : ZKL::PathUtils::GetFullDirectoryPart(path)); });
}

// Asks for the keys held right now, not those of the last event.
unsigned char GetCurrentModKeys() { return native::ModKeys(QApplication::queryKeyboardModifiers()); }

struct KeyFocusLock::Place {
    // Null once the widget is deleted, so the lock may outlive it.
    QPointer<QWidget> widget;
};

KeyFocusLock::KeyFocusLock() : mPlace(new Place{QApplication::focusWidget()}) {}

KeyFocusLock::~KeyFocusLock() {
    if (mPlace->widget) mPlace->widget->setFocus(Qt::OtherFocusReason);
}

}  // namespace qelui::utility
