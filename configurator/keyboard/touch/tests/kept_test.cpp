#include "configurator/core/messages.h"
#include "configurator/keyboard/touch/functions.h"
#include "configurator/keyboard/touch/tests/touchuser.h"

// One thing is done to a keyboard that is full of what nobody expects. Afterwards nothing else may be different.
namespace {

using namespace configurator;
using namespace configurator::testing;
using namespace configurator::touch;

constexpr int keysOnPage = 15;  // its last position stays free

// Slots of the first page, which begin at its first position.
constexpr int discountKey = 1;
constexpr int departmentKey = 2;
constexpr int ticketKey = 3;
constexpr int pluKey = 4;
constexpr int printersKey = 5;
constexpr const char* firstKeys[] = {"8;AF_ScontoBtn",       "10;1",      "9;PAY_6_1", "2;80000013 ",
                                     "8;AF_PrinterOnOffBtn", "9;PAY_8_1", "77;???"};
// The slots behind firstKeys have a key for each function. Then come a key that the register refuses to report to a
// download, and a free slot.
const int refusedSlot = static_cast<int>(std::size(firstKeys) + keyFunctionIdentifiers().size()) + 1;
const int freeSlot = refusedSlot + 1;

constexpr const char* additionalKeys[] = {
    "AF_ScontoBtn", "AF_DivRomanaBtn", "AF_GestIVABtn",     "AF_PrinterOnOffBtn", "AF_DeptList_Btn",
    "AF_ResoBtn",   "AF_VariaIVABtn",  "AF_BarcodeAmosBtn", "AF_NuovoBtn",        "",
    "af_scontobtn", "AF_RAEEBtn",      "AF_PLUList_Btn",    "AF_HomeBtn"};

class FullKeyboard : public TouchUser {
 public:
  using Content = std::map<QString, QString>;

  FullKeyboard(const QString& model, Language language, Storage storage) : TouchUser(model, language) {
    setRecordOnRegister(ecr, departments, 1, {"  CENTRO"});
    setRecordCount(ecr, touchKeys, freeSlot);
    QStringList codes(std::begin(firstKeys), std::end(firstKeys));
    for (const QString& line : platform::readLines(languageFolder(language) + "/ElencoFunzKoravel.ini"))
      codes += "8;" + line.section("==", 0, 0);
    codes += "8;AF_HomeBtn";
    EXPECT_EQ(codes.size(), refusedSlot);
    for (int slot = 1; slot <= codes.size(); ++slot)
      setKey(slot, QStringList{codes[slot - 1],
                               slot == departmentKey ? QString("  CENTRO") : "  Tasto n. " + QString::number(slot),
                               QString::number((slot - 1) % keysOnPage + 1),
                               QString::number((slot - 1) / keysOnPage + 1), "00FF01", slot % 2 == 0 ? "FE" : "",
                               QString::number(100'000 - slot), "3", "7", "  Sala", QString::number(slot % 3 * 4)}
                       .join(u';'));
    for (int index = 0; const char* code : additionalKeys)
      setAdditionalKey(index++, code);
    copyRegisterTo(storage);
    if (storage == Files) {
      clearFlags();
      forgetRefusedKey();
    }
    openChooser();
  }

  Content content() const {
    Content all;
    const auto put = [&all](int slot, int field, const QString& text) {
      static constexpr const char* names[] = {"type",       "code",       "description",      "position",
                                              "page",       "background", "textColour",       "shortCode",
                                              "department", "group",      "groupDescription", "size"};
      if (field < int(std::size(names)))
        all[(slot == freeSlot ? "free." : QString::number(slot) + u'.') + names[field]] = text;
    };
    if (session.isOnPenDrive()) {
      for (int slot = 0; const QString& line : lines("DBKeybDesc.csv")) {
        ++slot;
        for (int field = 0; const QString& text : line.split(u';'))
          put(slot, field++, text);
      }
      for (const QString& line : lines("UDMQDescriptorsPresetFile.csv"))
        all[line.section(u';', 0, 0)] = line;
      return all;
    }
    const QByteArray bytes = stored();
    const auto text = [&bytes](qsizetype from, Location place) {
      return QString::fromLatin1(bytes.mid(from + place.offset, place.width));
    };
    for (int slot = 1; slot <= freeSlot; ++slot)
      for (int index = 0; const Field& field : touchKeys.fields)
        put(slot, index++, text(touchKeys.recordOffset(slot), field.location));
    for (int index = 0; index < int(std::size(additionalKeys)); ++index)
      all[QString::number(touchPreamble::additionalFunction(index).identifier)] =
          text(0, touchPreamble::additionalFunction(index).location);
    all["flags"] = QString::fromLatin1(platform::readFile(file("Descr.FLG")));
    return all;
  }

  void pickCode(QListWidget* list, const char* code) const {
    for (int row = 0; row < list->count(); ++row)
      if (list->item(row)->data(Qt::UserRole).toString() == QLatin1StringView(code))
        return pick(list, list->item(row)->text());
    ADD_FAILURE() << code;
  }

 private:
  // As if the register had refused to tell the key. The record of such a key ends with a mark.
  void forgetRefusedKey() const {
    const QByteArray record = QByteArray(keyRecordLength - 1, ' ') + '?';
    platform::writeFile(keyFile(), stored().replace(touchKeys.recordOffset(refusedSlot), keyRecordLength, record));
  }
};

const struct {
  const char* name;
  void (*doAsUser)(FullKeyboard& user);
  const char* changedFields;
} operations[] = {
    {"nothing", [](FullKeyboard&) {}, ""},
    {"colours",
     [](FullKeyboard& user) {
       user.edit(ticketKey - 1);
       click(user.keyEditor->paletteFrame->samples[3]);
       click(user.keyEditor->applyButton);
     },
     "3.background"},
    {"printer's colours",
     [](FullKeyboard& user) {
       user.edit(printersKey - 1);
       click(user.keyEditor->paletteFrame->samples[3]);
       click(user.keyEditor->applyButton);
     },
     "5.background"},
    {"font",
     [](FullKeyboard& user) {
       user.edit(pluKey - 1);
       user.keyEditor->fontBox->setCurrentIndex(0);
       click(user.keyEditor->applyButton);
     },
     "4.size"},
    {"text",
     [](FullKeyboard& user) {
       user.edit(discountKey - 1);
       QTest::keyClicks(user.functionFrame->textEdit, "X");
       click(user.keyEditor->applyButton);
     },
     "1.description"},
    {"move",
     [](FullKeyboard& user) {
       user.select(departmentKey - 1);
       click(user.editor->moveKeyButton);
       click(user.editor->movePanel->targetGrid->button(keysOnPage));
       click(user.editor->movePanel->confirmButton);
     },
     "2.position"},
    {"new",
     [](FullKeyboard& user) {
       user.edit(departmentKey - 1);
       click(user.functionFrame->chooseFunctionButton);
       user.pickCode(user.functionFrame->functionList, "AF_ApriCassettoBtn");
       click(user.keyEditor->applyButton);
     },
     "free.background free.code free.department free.description free.group free.page free.position free.shortCode "
     "free.textColour free.type"},
    {"function",
     [](FullKeyboard& user) {
       user.edit(discountKey - 1);
       click(user.functionFrame->chooseFunctionButton);
       user.pickCode(user.functionFrame->functionList, "AF_ApriCassettoBtn");
       click(user.keyEditor->applyButton);
     },
     "1.code 1.department 1.description 1.group 1.groupDescription"},
    {"additional",
     [](FullKeyboard& user) {
       click(user.editor->editAdditionalKeysButton);
       click(user.editor->additionalKeysPanel->keyButtons[1]);
       user.pickCode(user.editor->additionalKeysPanel->functionList, "AF_ApriCassettoBtn");
       click(user.editor->additionalKeysPanel->exitButton);
     },
     "10106"},
};

// Each of the operations does one thing to a keyboard full of unusual keys, for example changes a colour or moves a
// key, and then saves. It comes with the fields that may change in the saved keyboard, such as "3.background", the
// background of the third key.
TEST(TouchEditor, ChangesOnlyWhatTheUserChanged) {
  for (const auto& [language, model] : {std::pair{Language::Italian, "VELMORA 4200"},
                                        {Language::English, "VELMORA 4200I"},
                                        {Language::French, "VELMORA 1800"}}) {
    for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
      FullKeyboard user(model, language, storage);
      user.openEditor();
      for (const auto& operation : operations) {
        const FullKeyboard::Content before = user.content();
        operation.doAsUser(user);
        expectBox(user.text(words::dataSaved));
        click(user.editor->saveButton);
        QStringList changed;
        for (const auto& [name, text] : user.content())
          if (!before.contains(name) || before.at(name) != text)
            changed += name;
        EXPECT_EQ(changed.join(u' '), operation.changedFields)
            << operation.name << ", " << model << ", " << storageName(storage);
      }
    }
  }
}

}  // namespace
