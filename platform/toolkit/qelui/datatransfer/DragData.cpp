#include "platform/toolkit/qelui/datatransfer/DragData.h"

#include <QByteArray>
#include <QClipboard>
#include <QGuiApplication>
#include <QSysInfo>

#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"
#include "platform/toolkit/native/Drag.h"
#include "platform/toolkit/native/Native.h"

namespace qelui::datatransfer {

using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

namespace {

// By bytes and not through QUrl: a name on disk need not be UTF-8.
std::string ToAddress(UTF16String const& path) {
    QByteArray const bytes = QByteArray::fromStdString(UTF16to8(path));
    return "file://" + bytes.toPercentEncoding("/").toStdString();
}

// Empty for what does not lie on this computer.
UTF16String FromAddress(QByteArray address) {
    if (!address.startsWith("file:")) return {};
    address.remove(0, 5);
    if (address.startsWith("//")) {
        qsizetype const slash = address.indexOf('/', 2);
        if (slash < 0) return {};
        QByteArray const host = address.mid(2, slash - 2);
        // Some file managers name the computer itself.
        if (!host.isEmpty() && host != "localhost" && host != QSysInfo::machineHostName().toUtf8()) return {};
        address.remove(0, slash);
    }
    return UTF8to16(QByteArray::fromPercentEncoding(address).toStdString());
}

}  // namespace

UTF16String const kFilesType = u"text/uri-list";

void OS_SendData::PutFiles(std::vector<File> const& files, std::vector<Dir> const& folders) {
    std::string& list = mContent[kFilesType];
    for (auto const& file : files) list += ToAddress(file.FullPath()) + "\r\n";
    for (auto const& folder : folders) list += ToAddress(folder.FullPath()) + "\r\n";
}

void OS_SendData::PutAsString(UTF16String const& type, UTF16String const& text) { PutBytes(type, UTF16to8(text)); }

void OS_SendData::PutBytes(UTF16String const& type, std::string const& bytes) { mContent[type] = bytes; }

bool OS_ReceiveData::GetAsString(UTF16String const& type, UTF16String& text) const {
    if (!HasType(type)) return false;
    text = UTF8to16(GetBytes(type));
    return true;
}

void OS_ReceiveData::GetFiles(std::vector<File>& files, std::vector<Dir>& folders) const {
    for (QByteArray const& line : QByteArray::fromStdString(GetBytes(kFilesType)).split('\n')) {
        UTF16String const path = FromAddress(line.trimmed());
        if (path.empty()) continue;
        if (Dir folder(path); folder.Exists())
            folders.push_back(std::move(folder));
        else
            files.emplace_back(path);
    }
}

void PutTextOnClipboard(UTF16String const& text) { QGuiApplication::clipboard()->setText(native::ToQt(text)); }

}  // namespace qelui::datatransfer
