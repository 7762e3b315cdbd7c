#pragma once

#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QLineEdit>
#include <QTest>

#include "platform/controls.h"

// What a user does with the controls of an editor.
namespace configurator::testing {

inline void type(QLineEdit* box, const char* text) {
  ASSERT_TRUE(box->isVisible() && box->isEnabled());
  QTest::mouseClick(box, Qt::LeftButton);
  box->selectAll();
  QTest::keyClicks(box, text);
}

inline void choose(platform::ChoiceBox* box, const char* text) {
  ASSERT_TRUE(box->isVisible() && box->isEnabled());
  box->lineEdit()->selectAll();
  QTest::keyClicks(box, text);
  QTest::keyClick(box, Qt::Key_Return);
}

inline void click(QAbstractButton* button) {
  ASSERT_TRUE(button->isVisible() && button->isEnabled()) << button->text().toStdString();
  QTest::mouseClick(button, Qt::LeftButton);
}

}  // namespace configurator::testing
