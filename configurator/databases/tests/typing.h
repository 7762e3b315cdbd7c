#pragma once

#include <gtest/gtest.h>

#include <QLabel>
#include <map>

#include "configurator/core/rules.h"
#include "configurator/core/tests/patientuser.h"
#include "configurator/databases/editor/recordwindow.h"
#include "configurator/databases/tests/handling.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

// What is typed into all boxes of a record's editor is found there again, or was refused with a mark.
namespace configurator::testing {

using Typed = std::map<std::size_t, QString>;  // what the boxes hold, by row

// Boxes that are picked from a list are left out. The others take all that is typed, however long it is.
inline Typed typeEverywhere(RecordWindow& editor, const QString& text) {
  Typed typed;
  for (std::size_t row = 0; row < editor.fieldRows->inputs.size(); ++row) {
    const Input* const input = editor.fieldRows->inputs[row];
    if (input == nullptr || input->control != input->lineEdit || !input->lineEdit->isEnabled() ||
        input->lineEdit->isReadOnly())
      continue;
    QTest::sendKeyEvent(QTest::Click, input->lineEdit, Qt::Key_unknown, text, Qt::NoModifier);  // any letter at all
    EXPECT_EQ(input->lineEdit->text(), text);
    typed[row] = text;
  }
  return typed;
}

// Applies the changes again and again, until the editor has nothing to say against them. Texts that it marks as wrong
// are removed before the next attempt. Returns the texts that were sent, or none if the register has refused the whole
// record.
inline Typed sendUnmarked(RecordWindow& editor, Typed typed, const PatientUser& user) {
  for (;;) {
    const qsizetype before = user.shownTexts.size();
    click(editor.applyButton);
    if (user.shownTexts.size() == before)
      return typed;
    for (const auto& [row, text] : typed)
      EXPECT_EQ(editor.fieldRows->newValueEdits[row]->text(), text) << "changed by a refusal";
    const std::size_t sent = typed.size();
    for (std::size_t row = 0; row < editor.fieldRows->faultLabels.size(); ++row)
      if (const QLabel* note = editor.fieldRows->faultLabels[row]; note != nullptr && !note->text().isEmpty()) {
        typed.erase(row);
        editor.fieldRows->newValueEdits[row]->clear();
      }
    if (typed.size() < sent)
      continue;
    return {};
  }
}

// Returns a typed number as the editor shows it after it was read back: with "," as decimal sign, and without zeros at
// the end of the decimals. A text such as "1.500" stays as it is, because it may mean 1500.
inline QString asNumber(const QString& text) {
  if (mayMeanThousands(text))
    return text;
  QString typed = platform::trimBlanks(text).replace(u'.', u',');
  while (typed.contains(u',') && typed.endsWith(u'0'))
    typed.chop(1);
  return typed;
}

inline void expectRead(const RecordWindow& editor, const Typed& typed) {
  for (const auto& [row, text] : typed) {
    const QString read = editor.fieldRows->oldValueEdits[row]->text();
    const int column = static_cast<int>(row) + Field::FirstColumn;
    const bool isText = std::ranges::find(editor.context().database.fields, column, &Field::column)->content.isText;
    EXPECT_TRUE(read == text || (!isText && read == asNumber(text))) << "row " << row << ": " << read.toStdString();
  }
}

}  // namespace configurator::testing
