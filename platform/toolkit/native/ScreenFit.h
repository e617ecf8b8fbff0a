#pragma once

#include <QSize>

class QWidget;

namespace qelui::native {

// How large a window can be on its screen, without its frame.
QSize RoomOnScreen(QWidget const& window);

// Shrinks a window that is larger than its screen. When its controls need more room than there is, `part` of it
// scrolls; without one, all that stands above the last row, which has the buttons.
void FitScreen(QWidget& window, QWidget* part = nullptr);

// It scrolls, since its window would be larger than the screen.
bool Scrolls(QWidget const& part);

// Where such a part scrolls, it begins at its top again.
void ShowFromTop(QWidget const& part);

}  // namespace qelui::native
