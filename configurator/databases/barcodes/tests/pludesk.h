#pragma once

#include <QAbstractButton>
#include <QTest>
#include <QTimer>

#include "common/fields.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/pluwindow.h"
#include "configurator/databases/tests/handling.h"
#include "configurator/transfer/tests/desk.h"
#include "platform/grid.h"
#include "platform/window.h"

namespace configurator::testing {

inline constexpr int pluDatabase = 31;

// The four PLUs of a new register in Italy. The fourth one has a short code, EAN 8.
inline constexpr auto codeOfFirstPlu = "8000000000019", codeOfSecondPlu = "8000000000026",
                      codeOfThirdPlu = "8000000000033", codeOfFourthPlu = "80000013";
inline constexpr auto nameOfFirstPlu = "SPAGHETTI 500 G", nameOfSecondPlu = "PASSATA 700 G",
                      nameOfThirdPlu = "ARANCIATA 1,5 L", nameOfFourthPlu = "CARAMELLE";
inline constexpr auto englishNameOfSecondPlu = "TOMATO SAUCE 700G";  // on a new register abroad
inline constexpr auto newCode = "8000000000040";                     // of no PLU yet

// What the commands about bar-code PLUs begin with.
namespace pluCommand {
inline constexpr auto read = "$3113";  // the next PLU, or that with a code
inline constexpr auto readByCode = "$3113!0";
inline constexpr auto load = "$3119";
inline constexpr auto insert = "$3112";
inline constexpr auto modify = "$3120";
inline constexpr auto lookUp = "#NDB'Request\"31$3113";  // whether there is a PLU with this code
inline constexpr auto remove = "#NDB'Request\"31$3116";
}  // namespace pluCommand

// The beginning of a command that loads, inserts or modifies a PLU, up to the last of the given texts.
inline QByteArray commandWith(const char* command, const BarCode& code, const QStringList& texts = {}) {
  const PluKey key = PluKey::of(code);
  QByteArray bytes = command;
  for (const QString& field : QStringList{"0", key.type, key.code} + texts)
    bytes += common::encodeField(field);
  return bytes;
}

inline const Groups barCodes{Group::BarCodePlu};

// What a register holds of bar-code PLUs, and their format.
inline QStringList pluOf(const Register& ecr) {
  return ecr.dump().filter(QRegularExpression("^PEX "));
}

// A linked register and an open configuration, ROSSI. download() reads the bar-code PLUs into the configuration: the
// four that a new register has, and those that a test has added on the register.
class PluDesk : public LinkedDesk {
 public:
  explicit PluDesk(const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : LinkedDesk(model, language) {
    openNewConfiguration("ROSSI");
  }

  void download() {
    Report report;
    EXPECT_EQ(downloadFromRegister(session, barCodes, report), 0) << report.lines.join(u'\n').toStdString();
    ecr.forgetCommands();
  }

  // Copies of the first PLU with the codes 9000000000005 and on, until there are so many.
  void fillUpTo(int count) {
    PluFiles files(session.configurationFolder);
    Plu plu = files.plu(1);
    while (files.recordCount() < count) {
      plu.key.code = QString::number(9'000'000'000'001 + files.recordCount());
      files.addDownloaded(plu);
    }
    files.saveWithNewStamp(session);
  }

  void change(int number, const std::function<void(Plu&)>& edit) {
    PluFiles files(session.configurationFolder);
    Plu plu = files.plu(number);
    edit(plu);
    files.save(session, {{number, plu}});
  }

  // Adds a PLU to the configuration that the register does not have: a copy of the last one with this code.
  void addPlu(const BarCode& code) {
    PluFiles files(session.configurationFolder);
    Plu plu = files.plu(files.recordCount());
    plu.key = PluKey::of(code);
    files.save(session, {{files.recordCount() + 1, plu}});
  }

  void giveRegisterRoomFor(int pluList) { ecr.setRecordCount(pluDatabase, 1, pluList); }

  QByteArrayList sent(const QByteArray& beginning) const {
    QByteArrayList commands;
    for (const QByteArray& command : ecr.commands())
      if (command.startsWith(beginning))
        commands += command;
    return commands;
  }

  QString text(Text entry) const { return session.texts[entry]; }
};

inline void clickRow(platform::Grid& grid, int row) {
  const QModelIndex cell = grid.model()->index(row - 1, 4);
  grid.scrollTo(cell);
  QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, grid.visualRect(cell).center());
}

inline QString cell(const platform::Grid& grid, int row, int column) {
  return grid.model()->index(row - 1, column).data().toString();
}

// The reason that stands below a refused code, or an empty text.
inline QString refusalIn(const QWidget& window) {
  for (const QLabel* const label : window.findChildren<QLabel*>())
    if (label->inherits("configurator::FaultNote"))
      return label->text();
  return {};
}

// Works in the next modal window of this kind once it is open, and closes it if the work has not.
template <typename Modal>
class Visit : public QTimer {
 public:
  explicit Visit(const std::function<void(Modal&)>& work) {
    connect(this, &QTimer::timeout, this, [this, work] {
      auto* const window = qobject_cast<Modal*>(platform::ModalScope::window());
      if (window == nullptr)
        return;
      stop();
      work(*window);
      window->closeWithoutAsking();
      done = true;
    });
    start(1);
  }
  ~Visit() override { EXPECT_TRUE(done) << "no " << Modal::staticMetaObject.className(); }

  bool done = false;
};

using Typing = std::pair<int, const char*>;  // a row of the editor and its new text
inline void type(RecordWindow& editor, std::initializer_list<Typing> typings) {
  for (const auto& [row, text] : typings) {
    QLineEdit* const box = editor.fieldRows->newValueEdits.at(static_cast<std::size_t>(row));
    box->clear();
    QTest::keyClicks(box, text);
  }
}

}  // namespace configurator::testing
