/*
 * Reads resources as bytes from subfolders chosen by type, and sets the cursor of the whole
 * program. Registered cursors and the present id are shared by all managers, so an id registered
 * through one can be set through another.
 */
#include "platform/toolkit/qelui/utility/ResourceManager.h"

#include <QApplication>
#include <QCursor>
#include <QPixmap>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <map>

#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/native/Drag.h"
#include "platform/toolkit/native/Pictures.h"

namespace qelui::utility {
namespace {

struct Cursor {
    QImage picture;
    QPoint hotSpot;
};
int sCurrent = 0;

std::map<int, Cursor>& Cursors() {
    // Never deleted, so no picture is destroyed while the program is ending.
    static auto& cursors = *new std::map<int, Cursor>;
    return cursors;
}

// A registered picture wins over the built-in cursors, even for kBusy. An id that is neither kBusy
// nor registered sets no override cursor.
void ShowCursor(int id) {
    sCurrent = id;
    auto const own = Cursors().find(id);
    native::SetDragCursor(own == Cursors().end() ? QImage() : own->second.picture);
    if (!qApp) return;
    QCursor cursor(id == ResourceManager::kBusy ? Qt::WaitCursor : Qt::ArrowCursor);
    if (own != Cursors().end()) {
        QPoint const hot = own->second.hotSpot;
        cursor = QCursor(QPixmap::fromImage(own->second.picture), hot.x(), hot.y());
    }
    // Takes the former one off first, so that repeated calls do not pile up on Qt's stack of
    // override cursors.
    if (QApplication::overrideCursor()) QApplication::restoreOverrideCursor();
    if (id == ResourceManager::kBusy || own != Cursors().end()) QApplication::setOverrideCursor(cursor);
}

}  // namespace

bool ResourceManager::LoadFile(std::string const& folder, std::string const& name, std::string const& extension,
                               std::string& bytes) const {
    UTF16String const file = qelcore::utility::UTF8to16(name + extension);
    if (!qelcore::utility::FileUtils::IsPlainFileName(file)) return false;
    Dir const place(mFolder, qelcore::utility::UTF8to16(folder));
    std::ifstream in(qelcore::utility::UTF16to8(place.FullPath() + u"/" + file), std::ios::binary);
    if (!in) return false;
    bytes.assign(std::istreambuf_iterator<char>(in), {});
    // The end of the file is no error, so an empty file succeeds with empty bytes.
    return !in.bad();
}

bool ResourceManager::Load(std::string const& name, std::string const& type, std::string& bytes) const {
    if (type == "xml" || type == "vorlan") return LoadFile("layouts", name, ".ui", bytes);
    if (type == "txt") return LoadFile("texts", name, ".txt", bytes);
    if (type == "svg") return LoadFile("icons", name, ".svg", bytes);
    return false;
}

void ResourceManager::RegisterCursor(int id, std::string const& name) {
    std::string text;
    if (!LoadFile("cursors", name, ".svg", text)) return;
    QImage const picture = native::RenderPicture(text, {});
    if (picture.isNull()) return;
    int x = 0, y = 0;
    // Finds the second underscore from the end: Hand_11_12 is read from _11_12 on and gives 11,
    // 12. A name without underscores keeps 0, 0.
    size_t const hotSpot = name.rfind('_', name.rfind('_') - 1);
    if (hotSpot != name.npos) std::sscanf(name.c_str() + hotSpot, "_%d_%d", &x, &y);
    Cursors()[id] = {picture, QPoint(x, y)};
}

void ResourceManager::SetCursor(int id) {
    qelcore::threads::SyncCallFromMainThread([id] { ShowCursor(id); });
}

int ResourceManager::GetCursor() { return sCurrent; }

}  // namespace qelui::utility
