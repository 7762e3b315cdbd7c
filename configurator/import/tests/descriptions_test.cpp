#include "configurator/core/messages.h"
#include "configurator/import/columnmappingeditor.h"
#include "configurator/import/columnmappingswindow.h"
#include "configurator/import/columnswindow.h"
#include "configurator/import/readerwindow.h"
#include "configurator/import/tests/office.h"
#include "platform/inifile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::expectInput;
using Mode = ColumnsWindow::Mode;

constexpr auto layoutSaved = Text{1035};
constexpr auto notWritten = Text{1761};
constexpr auto placeAllData = Text{1034};

// Boxes of the mapping editor, each for the column of a field.
constexpr int code = 1, firstPrice = 2, department = 6, stock = 14, description = 15;

// Without these columns, the mapping editor refuses to save.
void fillRequiredColumns(const ColumnMappingEditor& editor) {
  editor.columnEdits[code]->setText("2");
  editor.columnEdits[firstPrice]->setText("5");
}

class DescriptionsTest : public ::testing::Test, public Office {
 protected:
  DescriptionsTest() {
    const QString shipped = platform::testing::inSource("installation/suite/Zizerivizozir");
    copyFolder(shipped, suite.program());
    copyFolder(shipped + "/FiltriFileBCR", mappingPath(""));
  }

  QString file(const QString& name) const { return suite.program() + '/' + name; }

  // Has the user make a new mapping, bar.msk, and works in its editor.
  void addColumnMapping(const std::function<void(ColumnMappingEditor&)>& work) {
    ColumnMappingsWindow window(session, nullptr);
    window.show();
    expectInput("maschera", "bar");
    const Visit<ColumnMappingEditor> visit(work);
    click(window.addButton);
  }

  // Puts a folder in the file's place: nobody can write the file then, not even an administrator.
  static void makeUnwritable(const QString& path) {
    QFile::remove(path);
    QDir().mkpath(path);
  }
  static void makeWritableAgain(const QString& path) { platform::removeEmptyFolder(path); }
};

// A mapping tells in which column of a list each field is. Here the mapping still has two columns of another file, HALO
// and STOCK, when it is to be read from a file that does not exist.
TEST_F(DescriptionsTest, AMissingColumnMappingHasNoColumns) {
  ColumnMapping mapping{.halo = 9, .stock = 9};
  readColumnMapping(session, mappingPath("none.msk"), mapping);
  EXPECT_EQ(mapping, ColumnMapping());
}

// Behind a number, any other text is left out. A half goes to the even number, and the usual value stands in for an
// empty one: department 1. In the section DEFAULT the bar-code type is called LR, and the department TPLU.
TEST_F(DescriptionsTest, ColumnMappingsAreReadLeniently) {
  platform::writeLines(mappingPath("a.msk"),
                       {"[default]", "LR=6", "TPLU=", "[FORMATO]", "barcode=12abc", "PZ1=3.5", "PZ2=2.5"});
  ColumnMapping mapping;
  readColumnMapping(session, mappingPath("a.msk"), mapping);
  EXPECT_EQ(mapping, (ColumnMapping{.code = 12, .price1 = 4, .price2 = 2, .defaultType = 6, .defaultDepartment = 1}));
}

// HALO has the number that is too large. PZ1, the first price, is read before, and STOCK would be read afterwards.
TEST_F(DescriptionsTest, ANumberThatIsTooLargeEndsTheReadingOfAColumnMapping) {
  platform::writeLines(mappingPath("a.msk"), {"[FORMATO]", "PZ1=3", "HALO=40000", "STOCK=1"});
  constexpr qint16 former = 9;
  ColumnMapping mapping{.stock = former};
  readColumnMapping(session, mappingPath("a.msk"), mapping);
  EXPECT_EQ(mapping, (ColumnMapping{.price1 = 3, .stock = former}));
  constexpr auto overflow = "6";
  EXPECT_TRUE(trace().endsWith(QString(" -----> Errore in routine LEGGIMASKFILE  ") + overflow));
}

// The mapping editor refuses to save, and lists these fields and no others.
void expectRefusalBecauseOf(const QStringList& fields) {
  QString list;
  for (const QString& field : fields)
    list += "   --  " + field + "     \n";
  expectBox("\n\n" + list + '\n');
}

// A mapping tells in which column of a list each field is. It needs columns for the code and the first price. In the
// last section of the mapping's file, TPLU is the department and LR the bar-code type of articles for which the list
// has none.
TEST_F(DescriptionsTest, AColumnMappingIsSavedOnceItsColumnsAreRight) {
  addColumnMapping([](ColumnMappingEditor& editor) {
    editor.columnEdits[description]->setText("3 ");  // with a blank, so that it is no number
    expectRefusalBecauseOf({"Codice BCR", "Descrizione", "Prezzo Listino 1"});
    editor.saveAction->trigger();

    editor.columnEdits[code]->setText("2");
    editor.columnEdits[description]->setText("3");
    editor.columnEdits[firstPrice]->setText("40000");  // too large
    expectRefusalBecauseOf({"Prezzo Listino 1"});
    editor.saveAction->trigger();
    EXPECT_FALSE(platform::fileExists(mappingPath("bar.msk")));

    editor.columnEdits[firstPrice]->setText("5");
    editor.saveAction->trigger();
  });
  EXPECT_EQ(platform::readLines(mappingPath("bar.msk")).join(u' '),
            "[FORMATO] Tipo=0 Barcode=2 Descrizione=3 PZ1=5 PZ2=0 PZ3=0 PZ4=0 LR=0 HALO=0 LALO=0 RAEE=0 STOCK=0 "
            "[DEFAULT] TPLU=1 LR=1");
}

// A mapping has a default for the bar-code type and the department of articles for which a list tells none. In the last
// section of the mapping's file, bar.msk, the type is called LR, and the department TPLU.
TEST_F(DescriptionsTest, AColumnMappingIsSavedOnceItsDefaultsAreRight) {
  addColumnMapping([](ColumnMappingEditor& editor) {
    constexpr auto code39 = "6";
    fillRequiredColumns(editor);
    editor.defaultTypeBox->setCurrentText(code39);
    editor.defaultDepartmentEdit->setText("abc");
    expectRefusalBecauseOf({"Link al REPARTO (numero)"});
    editor.saveAction->trigger();
    EXPECT_EQ(editor.defaultDepartmentEdit->text(), "abc") << "the user can correct it";
    EXPECT_FALSE(platform::fileExists(mappingPath("bar.msk")));

    editor.defaultDepartmentEdit->setText("3");
    editor.saveAction->trigger();
  });
  EXPECT_TRUE(platform::readLines(mappingPath("bar.msk")).join(u' ').endsWith(" [DEFAULT] TPLU=3 LR=6"));
}

// The mapping's file, bar.msk, calls the default department TPLU.
TEST_F(DescriptionsTest, AnEmptyDefaultDepartmentStandsForTheFirst) {
  addColumnMapping([](ColumnMappingEditor& editor) {
    fillRequiredColumns(editor);
    editor.defaultDepartmentEdit->clear();
    editor.saveAction->trigger();
  });
  EXPECT_TRUE(platform::readLines(mappingPath("bar.msk")).contains("TPLU=1"));
}

TEST_F(DescriptionsTest, AColumnMappingIsNotDroppedWithoutAQuestion) {
  addColumnMapping([this](ColumnMappingEditor& editor) {
    editor.columnEdits[code]->setText("2");
    expectBox(text(words::changesNotSaved), Reply::No);
    editor.exitAction->trigger();
    EXPECT_TRUE(editor.isVisible());
  });
}

// The user gives a new mapping the name of bar.msk, which exists, and then declines to replace it.
TEST_F(DescriptionsTest, AColumnMappingIsReplacedOnlyIfTheUserAgrees) {
  platform::copyFile(mappingPath(factoryMappingName), mappingPath("bar.msk"));
  ColumnMappingsWindow window(session, nullptr);
  window.show();
  expectInput("maschera", "BAR");
  expectBox("lo sovrascrivo", Reply::No);
  click(window.addButton);  // and no editor opens
}

// savePicture() fails where the controls have no room or do nothing.
TEST_F(DescriptionsTest, TheListOfColumnMappingsHasRoomForItsTexts) {
  ColumnMappingsWindow window(session, nullptr);
  window.show();
  choose(*window.mappingList, factoryMappingName);
  savePicture(window, "import-masks", "ITA");
}

// The factory's mapping has the department in column 8 of a list, and the stock in column 16. savePicture() fails where
// the controls have no room or do nothing.
TEST_F(DescriptionsTest, AColumnMappingIsShownInItsEditor) {
  ColumnMappingsWindow window(session, nullptr);
  window.show();
  choose(*window.mappingList, factoryMappingName);
  const Visit<ColumnMappingEditor> visit([](ColumnMappingEditor& editor) {
    EXPECT_EQ(editor.columnEdits[department]->text(), "8");
    EXPECT_EQ(editor.columnEdits[stock]->text(), "16");
    savePicture(editor, "import-mask", "ITA");
  });
  click(window.editButton);
}

// There are two mappings, the factory's and bar.msk.
TEST_F(DescriptionsTest, OnlyAChosenColumnMappingIsDeletedAndNeverTheFactorys) {
  platform::copyFile(mappingPath(factoryMappingName), mappingPath("bar.msk"));
  ColumnMappingsWindow window(session, nullptr);
  window.show();
  for (const char* const notInTheList : {"", "*.msk", "../struct_Corvanta.ini"}) {
    SCOPED_TRACE(notInTheList);
    window.chosenMappingEdit->setText(notInTheList);
    expectBox("Selezionare il filtro da eliminare");
    click(window.removeButton);
  }
  choose(*window.mappingList, factoryMappingName);
  expectBox("non si puo' eliminare");
  click(window.removeButton);
  choose(*window.mappingList, "bar.msk");
  click(window.removeButton);
  EXPECT_EQ(itemsOf(*window.mappingList), QStringList{factoryMappingName});
}

TEST_F(DescriptionsTest, TheFactorysColumnMappingIsRestoredOrTheUserReadsThatItIsNot) {
  const QString mapping = mappingPath(factoryMappingName);
  const QByteArray original = platform::readFile(mapping);
  platform::deleteFile(mapping);
  ColumnMappingsWindow window(session, nullptr);
  window.show();
  click(window.restoreButton);
  EXPECT_EQ(platform::readFile(mapping), original);

  makeUnwritable(mapping);
  expectBox(text(notWritten));
  click(window.restoreButton);
}

// The file with the name of the default mapping has gone.msk, which does not exist.
TEST_F(DescriptionsTest, TheFactorysColumnMappingStandsInForADefaultThatIsGone) {
  platform::writeLines(defaultMappingNamePath(), {"gone.msk"});
  ColumnMappingsWindow window(session, nullptr);
  window.show();
  EXPECT_EQ(window.defaultMappingEdit->text(), "M_Corvanta.msk");
}

// After a click on chooseDefaultBox, the list of mappings serves to choose the default mapping, and no longer a mapping
// to work on.
TEST_F(DescriptionsTest, NoColumnMappingIsAddedWhileTheUserChoosesTheDefault) {
  ColumnMappingsWindow window(session, nullptr);
  window.show();
  EXPECT_TRUE(window.addButton->isEnabled());
  window.chooseDefaultBox->click();
  EXPECT_FALSE(window.addButton->isEnabled());
}

// The name of the chosen default mapping is saved on leaving.
TEST_F(DescriptionsTest, TheWindowStaysUntilTheChosenDefaultColumnMappingIsSaved) {
  platform::copyFile(mappingPath(factoryMappingName), mappingPath("bar.msk"));
  ColumnMappingsWindow window(session, nullptr);
  window.show();
  window.chooseDefaultBox->click();  // what is chosen in the list now becomes the default
  choose(*window.mappingList, "bar.msk");

  makeUnwritable(defaultMappingNamePath());
  expectBox(text(notWritten));
  window.exitAction->trigger();
  EXPECT_TRUE(window.isVisible());

  makeWritableAgain(defaultMappingNamePath());
  window.exitAction->trigger();
  EXPECT_FALSE(window.isVisible());
  EXPECT_EQ(readDefaultMappingName(), "bar.msk");
}

// The file tells the number of the column in which a list has each kind of data. Behind a number, any other text is
// left out, and a half goes to the even number. NON USATO is a column for which the file has no data.
TEST_F(DescriptionsTest, ColumnsAreReadLeniently) {
  platform::writeLines(file("Struct_Client.ini"),
                       {"[Header]", "Presenza=1.0", "[Struttura]", "CodiceBarre=1", "Tipo=2.5", "Halo=4x"});
  ColumnsWindow window(session, nullptr, Mode::Define, ColumnLayout::Source::Customer);
  window.show();
  EXPECT_TRUE(window.headerBox->isChecked());
  EXPECT_EQ(itemsOf(*window.columnList).join(u'|'), "CODICE A BARRE|TIPO CODICE A BARRE|NON USATO|VALORE HALO");
}

// The file tells the number of the column in which a list has each kind of data. The window shows all columns in their
// order. NON USATO is a column that the program does not use.
TEST_F(DescriptionsTest, ColumnsAreSavedOnceAllDataHaveAPlace) {
  const QString path = file("Struct_Client.ini");
  platform::writeLines(path, {"[Header]", "Presenza=1", "[Struttura]", "CodiceBarre=1", "Tipo=2", "Halo=4"});
  ColumnsWindow window(session, nullptr, Mode::Define, ColumnLayout::Source::Customer);
  window.show();
  choose(*window.columnList, "CODICE A BARRE");
  click(window.removeButton);
  expectBox(text(placeAllData));
  click(window.saveButton);

  for (const char* const name : {"NON USATO", "CODICE A BARRE"}) {
    choose(*window.dataTypeList, name);
    click(window.insertButton);
  }
  EXPECT_EQ(itemsOf(*window.columnList).join(u'|'),
            "TIPO CODICE A BARRE|NON USATO|VALORE HALO|NON USATO|CODICE A BARRE");
  expectBox(text(layoutSaved));
  click(window.saveButton);
  const QString saved = platform::readLines(path).join(u' ');
  EXPECT_TRUE(saved.startsWith("[Header] Presenza=1 [Struttura] CodiceBarre=5 Tipo=1 Halo=3 [Separatore] "))
      << saved.toStdString();
}

// The separator of a list's columns is always a semicolon.
TEST_F(DescriptionsTest, SeparatorAndDefaultDepartmentAreSavedWithTheColumns) {
  const QString path = file("Struct_Client.ini");
  platform::writeLines(path, {"[Header]", "Presenza=1", "[Struttura]", "CodiceBarre=1", "Tipo=2", "Halo=4"});
  ColumnsWindow window(session, nullptr, Mode::Define, ColumnLayout::Source::Customer);
  window.show();
  window.departmentEdit->setText(" 3 ");
  expectBox(text(layoutSaved));
  click(window.saveButton);
  const QString saved = platform::readLines(path).join(u' ');
  EXPECT_TRUE(saved.endsWith(" [Separatore] Tipo=; [RepartoDef] Reparto=3")) << saved.toStdString();
}

TEST_F(DescriptionsTest, TheUserReadsThatColumnsCannotBeSaved) {
  ColumnsWindow window(session, nullptr, Mode::Define, ColumnLayout::Source::Customer);
  window.show();
  makeUnwritable(file("Struct_Client.ini"));
  expectBox("Errore nel modulo SCRIVISTRUTTURA : ");  // the name by which support knows the saving
  click(window.saveButton);
}

TEST_F(DescriptionsTest, ColumnsCannotBeEditedForAnImport) {
  ColumnsWindow window(session, nullptr, Mode::Import, ColumnLayout::Source::Maker);
  window.show();
  constexpr int columnsOfTheMaker = 15;
  EXPECT_EQ(window.columnList->count(), columnsOfTheMaker) << "they are not shown";
  EXPECT_FALSE(window.columnList->isEnabled());
  EXPECT_FALSE(window.insertButton->isEnabled());
  EXPECT_FALSE(window.removeButton->isEnabled());
  EXPECT_FALSE(window.saveButton->isEnabled());
}

// savePicture() fails where the controls have no room or do nothing.
TEST_F(DescriptionsTest, ColumnsHaveRoomForTheirTexts) {
  for (const auto& [mode, picture] :
       {std::pair(Mode::Define, "import-columns"), {Mode::Import, "import-columns-shown"}}) {
    ColumnsWindow window(session, nullptr, mode, ColumnLayout::Source::Maker);
    window.show();
    savePicture(window, picture, "ITA");
  }
}

// The window lets the user choose a list, but its import has never been built.
TEST_F(DescriptionsTest, NoListIsImportedByAColumnLayout) {
  ColumnsWindow window(session, nullptr, Mode::Import, ColumnLayout::Source::Maker);
  window.show();
  const QString noFile, anyFile = writeArticles("");
  for (const QString& chosen : {noFile, anyFile}) {
    platform::testing::answerFileBox(chosen);
    click(window.chooseFileButton);
    EXPECT_FALSE(window.importFileButton->isEnabled());
  }
}

// The file tells the number of the column in which a list has each kind of data: here the bar code's type, and HALO,
// the highest price.
TEST_F(DescriptionsTest, AColumnBeyondTheHundredthIsAnError) {
  platform::writeLines(file("Struct_Client.ini"), {"[Struttura]", "Tipo=1", "Halo=101"});
  ColumnsWindow window(session, nullptr, Mode::Import, ColumnLayout::Source::Customer);
  expectBox("Errore nel modulo LEGGISTRUTTURA :  9 -- ");  // the name of the routine, and the error "out of range"
  window.show();
  EXPECT_EQ(window.columnList->count(), 0);
}

constexpr auto nowhere = "0", onRegister = "1", onComputer = "2";  // where the bar-code reader is

constexpr auto unknownPlace = "7";

TEST_F(DescriptionsTest, OnlyAReaderOnTheComputerHasAPortToChoose) {
  for (const char* const place : {onRegister, onComputer, unknownPlace}) {
    SCOPED_TRACE(std::string("the reader's place is ") + place);
    session.barCodeReaderConnection = place;
    ReaderWindow window(session, nullptr);
    window.show();
    EXPECT_EQ(window.portGroup->isVisible(), session.barCodeReaderConnection == onComputer);
  }
}

// If the place where the reader is connected is unknown, the window shows that there is no reader, and stores that.
TEST_F(DescriptionsTest, TheReadersConnectionIsStored) {
  for (const auto& [before, stored] :
       {std::pair(onRegister, onRegister), {onComputer, onComputer}, {unknownPlace, nowhere}}) {
    SCOPED_TRACE(std::string("the reader's place was ") + before);
    session.barCodeReaderConnection = before;
    ReaderWindow window(session, nullptr);
    window.show();
    click(window.saveButton);
    EXPECT_EQ(platform::readIniValue(file("ConfigBCR.ini"), "BCR", "Connessione"), stored);
  }
}

TEST_F(DescriptionsTest, TheReadersConnectionStaysWhenItCannotBeStored) {
  session.barCodeReaderConnection = nowhere;
  makeUnwritable(file("ConfigBCR.ini"));
  ReaderWindow window(session, nullptr);
  window.show();
  QRadioButton* const onTheRegister = window.connectionButtons[0];
  onTheRegister->click();
  expectBox(text(notWritten));
  click(window.saveButton);

  expectBox(text(words::changesNotSaved), Reply::Yes);
  click(window.exitButton);
  EXPECT_EQ(session.barCodeReaderConnection, nowhere);
}

// savePicture() fails where the controls have no room or do nothing.
TEST(Reader, HasRoomForItsTextsInEveryLanguage) {
  for (const Language language : common::languages) {
    Office office("VELMORA 240", language);
    office.session.barCodeReaderConnection = onComputer;
    ReaderWindow window(office.session, nullptr);
    window.show();
    savePicture(window, "import-reader", common::languageCode(language));
  }
}

}  // namespace
