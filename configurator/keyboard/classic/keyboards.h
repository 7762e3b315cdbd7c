#pragma once

#include <array>
#include <span>

#include "configurator/core/session.h"

// The push-button keyboards, each described once for the editor, its level window, Descr.TAS and both transfers.
namespace configurator::classic {

enum Layer : std::size_t { Normal, Shift };
inline constexpr std::array bothLayers{Normal, Shift};
template <typename Value>
using ByLayer = std::array<Value, bothLayers.size()>;
inline constexpr ByLayer<Text> layerNames{Text{334}, Text{335}};

// A function whose number the user is asked for.
struct Prompt {
  int function;
  Text label;
  int most = 0;
  int (*mostOf)(const Limits& limits) = nullptr;  // in place of `most`, where it goes by a database
  const Text* note = nullptr;
};

// Keys that are shown, saved and sent together. A key's index counts from 0 within its group.
struct KeyGroup {
  enum class View {
    OneLayer,      // the user switches between the layers
    SideBySide,    // normal on the left
    Stacked,       // normal above
    FunctionKeys,  // a few keys of the shift layer, beside a picture of their keyboard
    PcKeyboard,    // only a picture: the functions are fixed
  };
  struct Grid {
    int columns = 0;
    bool rightToLeft = false;
    std::span<const int> gaps{};           // numbers that the keyboard has no key for
    std::span<const int> neverDisabled{};  // whatever the register says of them
  };
  struct OnRegister {
    int firstKey;
    int block = 0;          // keys in one call of the editor
    int table = 0;          // QueryKeys selects it; 0: the register has no other
    bool optional = false;  // an accessory
    bool selectedForEachLevelRead = false;
    bool selectedForEachLevelWrite = false;
  };
  struct InFile {
    int firstRecord = 0;  // 0: none, the functions being fixed
    ByLayer<int> firstLevelRecord{};
    int firstCounted = 1;  // what a transfer's counter shows for the first key
  };
  // The editor's send button.
  struct Sender {
    const char* handler;
    ByLayer<const char*> results{};  // how each block's code is listed; null: the lamp alone tells of a refusal
    const char* lastResult = nullptr;
    bool lampYieldsToEdit = false;
  };
  // A block of an upload, as the log names it.
  struct UploadBlock {
    const char* name;
    const char* shiftName = name;
    const char* normalIndent = "   ";
  };

  int keyCount;
  View view;
  Grid grid{};
  OnRegister onRegister;
  InFile inFile;
  Sender sender;
  std::span<const UploadBlock> uploadBlocks{};  // of equal size
  ByLayer<std::span<const Prompt>> prompts{};   // none: no function gets a parameter

  bool hasFunctions() const { return inFile.firstRecord != 0; }
  bool hasStates() const { return hasFunctions() && view != View::FunctionKeys; }
  std::span<const Layer> layers() const {  // those with functions to edit
    return std::span<const Layer>(bothLayers).last(hasStates() ? 2 : hasFunctions() ? 1 : 0);
  }
};

struct Keyboard {
  enum Feature : quint32 {
    Levels = 1u << 0,         // a permission level for each key
    UploadsLevels = 1u << 1,  // an upload sends them too
    TellsLayout = 1u << 2,    // a download asks for its layout code
    OldFirmware = 1u << 3,    // its first releases lack a function
    Printer = 1u << 4,        // its keyboards are plugged in: no layout code is sent, no block is sent twice
    MorePcKeys = 1u << 5,     // knows more keys of a PC keyboard than the first printers
  };

  const char* model;
  std::span<const KeyGroup* const> groups;  // in the order in which they are read
  int keyRecords;                           // that Descr.TAS has at least
  const char* functionList;
  quint32 features = 0;
  const char* picture = nullptr;
  const char* title = nullptr;  // of a printer's keyboards

  bool has(Feature feature) const { return (features & feature) != 0; }
};

std::span<const Keyboard> keyboards();
const Keyboard* findKeyboard(QStringView model);  // null for a model without push buttons

QString helpPage(const Session& session);  // about the editor of the model's keyboard; empty: there is none

}  // namespace configurator::classic
