#pragma once

#include <QAccessible>

namespace qelui::native {
// For screen readers. Null when it is no popup. Qt would call a popup by the entry that is chosen, so that nobody hears
// what is chosen there.
QAccessibleInterface* MakePopupInterface(QObject*);
}  // namespace qelui::native
