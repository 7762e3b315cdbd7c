#pragma once

class QApplication;

namespace platform {

// Colours, font and the painting of every control, the same in all programs of the suite.
void applyStyle(QApplication& application);

}  // namespace platform
