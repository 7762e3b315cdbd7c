#pragma once

#include <QString>
#include <array>

// The registers that can be connected by USB, with their product ids. TolvIta.ini stores the id of the chosen register
// under the key PID.
namespace common {

struct UsbProduct {
  const char* id;
  const char* model;
  const char* listText = model;       // in the port program's list
  const char* statusText = listText;  // in the launcher's status line
};

inline constexpr std::array nationalProducts{
    UsbProduct{"0019", "KRV EJ"},
    UsbProduct{"001C", "QLP60F", "QLP60 F / FX"},
    UsbProduct{"001F", "VELMORA 360"},
    UsbProduct{"0024", "VELMORA DART"},
    UsbProduct{"0025", "VELMORA 420"},
    UsbProduct{"0026", "VELMORA 180"},
    UsbProduct{"0027", "QLP120FX", "QLP120FX", "QLP120 FX"},
    UsbProduct{"0028", "VELMORA 150"},
    UsbProduct{"002A", "VTAP"},
    UsbProduct{"002E", "VELMORA 1800"},
    UsbProduct{"002F", "VELMORA 4200", "VELMORA 4200 PLUS"},
};
inline constexpr std::array internationalProducts{
    UsbProduct{"002E", "VELMORA 1800I", "Velmora 1800 Int'l", "VELMORA 1800 Int'l"},
    UsbProduct{"002F", "VELMORA 4200I", "Velmora 4200 Int'l", "VELMORA 4200 Int'l"},
};

inline constexpr const char* defaultProductId = "0019";

}  // namespace common
