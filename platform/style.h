#pragma once

class QApplication;

namespace platform {

// Gives every program of the suite the same colours, the same font and the same look of its controls.
void applyStyle(QApplication& application);

}  // namespace platform
