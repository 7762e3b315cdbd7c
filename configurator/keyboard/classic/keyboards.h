#pragma once

#include <array>
#include <span>

#include "configurator/core/session.h"

// Describes the push-button keyboards of all models: how the editor shows their keys, and where the keys are on the
// register and in Descr.TAS.
namespace configurator::classic {

enum Layer : std::size_t { Normal, Shift };
inline constexpr std::array bothLayers{Normal, Shift};
template <typename Value>
using ByLayer = std::array<Value, bothLayers.size()>;
inline constexpr ByLayer<Text> layerNames{Text{334}, Text{335}};

// A function that needs a number, such as that of a department, and the question that asks the user for the number.
struct Prompt {
  int function;
  Text label;
  int maxNumber = 0;                                    // the highest number allowed; 0: any that a key can store
  int (*maxNumberFor)(const Limits& limits) = nullptr;  // not null: gives the highest number instead
  const Text* note = nullptr;
};

// Keys that are shown, saved and sent together. A key's index counts from 0 within its group.
struct KeyGroup {
  enum class View {
    OneLayer,    // the user switches between the layers
    SideBySide,  // the normal layer on the left
    Vertical,    // the normal layer above the shift layer
    FKeys,       // a few keys of the shift layer, beside a picture of their keyboard
    PcKeyboard,  // only a picture: the functions are fixed
  };
  struct Grid {
    int columnCount = 0;
    bool isRightToLeft = false;
    std::span<const int> gaps{};  // indices at which the keyboard has no key
    // Indices of keys that stay enabled though the register reports them as disabled.
    std::span<const int> alwaysEnabledKeys{};
  };
  struct RegisterAccess {
    int firstKey;
    int keysPerCall = 0;
    int blockNumber = 0;      // number by which the register is asked whether it has these keys; 0: it is not asked
    bool isOptional = false;  // the keys belong to an accessory, which may be missing
    // Before the editor reads or sends the permission levels of this group, it asks the register whether the register
    // has the group's keys. false: the editor asks once for both layers. true: it asks once for each layer.
    bool probesEachLayerOnRead = false;
    bool probesEachLayerOnWrite = false;
  };
  struct FileLayout {
    int firstRecord = 0;  // 0: no records, as the functions are fixed
    ByLayer<int> firstLevelRecord{};
    int progressStart = 1;  // the first key's number in the counter of an upload
  };
  // How the editor tells the user whether the register has accepted the keys.
  struct SendingFeedback {
    const char* routineName;
    // Texts for a message box that appears if the register refuses keys. For each command that sent keys, it shows the
    // text of the layer, with the result code in place of "%1". null: there is no message box, only the lamp beside the
    // button.
    ByLayer<const char*> resultTexts{};
    const char* lastResultText = nullptr;  // not null: replaces the text for the last keys of the shift layer
    bool lampHidesOnEdit = false;
  };
  // Keys that an upload sends in one command, and how the log names them.
  struct UploadBlock {
    const char* name;
    const char* shiftName = name;
    const char* normalIndent = "   ";
  };

  int keyCount;
  View view;
  Grid grid{};
  RegisterAccess registerAccess;
  FileLayout fileLayout;
  SendingFeedback sendingFeedback;
  std::span<const UploadBlock> uploadBlocks{};  // each with the same number of keys
  ByLayer<std::span<const Prompt>> prompts{};   // empty: no function gets a parameter

  bool hasProgrammableKeys() const { return fileLayout.firstRecord != 0; }
  bool canHaveDisabledKeys() const { return hasProgrammableKeys() && view != View::FKeys; }
  std::span<const Layer> editableLayers() const {
    return std::span<const Layer>(bothLayers).last(canHaveDisabledKeys() ? 2 : hasProgrammableKeys() ? 1 : 0);
  }
};

struct Keyboard {
  enum Feature : quint32 {
    Levels = 1u << 0,         // a permission level for each key
    UploadsLevels = 1u << 1,  // an upload sends the levels, too
    ReportsLayout = 1u << 2,  // a download reads the layout code from the register
    OldFirmware = 1u << 3,    // the first firmware releases lack a function
    // A fiscal printer with plugged-in keyboards. An upload of the keys does not send the layout code to a printer, and
    // does not send refused keys a second time.
    Printer = 1u << 4,
    ExtraPcKeys = 1u << 5,  // more keys of a PC keyboard have a function than on the first printers
  };

  const char* model;
  std::span<const KeyGroup* const> groups;  // in the order in which they are read
  int keyRecordCount;                       // in Descr.TAS, without those of an optional keyboard
  const char* functionListFile;
  quint32 features = 0;
  const char* pictureFile = nullptr;
  const char* title = nullptr;  // printers only: their name in the editor's heading

  bool has(Feature feature) const { return (features & feature) != 0; }
};

std::span<const Keyboard> keyboards();
const Keyboard* findKeyboard(QStringView model);  // null for a model without push buttons

QString nameOf(const Texts& texts, const KeyGroup& group);  // "60 keys"

// Returns the file name of the help for the push-button editor. Empty for touch registers and unknown models.
QString helpPage(const Session& session);

}  // namespace configurator::classic
