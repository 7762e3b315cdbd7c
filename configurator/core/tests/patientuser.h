#pragma once

#include <QStringList>

#include "platform/boxes.h"

namespace configurator::testing {

// Texts that some box cannot hold or easily changes: too long, with foreign letters, with a pen drive's separator, as
// other countries write a thousand and a half, and centred with blanks, letters and digits.
inline const QStringList awkwardTexts{QString(100, u'A'),
                                      QStringLiteral(u"\u0141\u00F3d\u017A"),
                                      "A;B",
                                      "1.500",
                                      QString(20, u'9'),
                                      "  CENTRO",
                                      "  2000"};

// Stands for a user who reads every box and answers none with yes.
class PatientUser : public platform::boxes::Responder {
 public:
  PatientUser() : former_(platform::boxes::setResponder(this)) {}
  ~PatientUser() override { platform::boxes::setResponder(former_); }
  PatientUser(const PatientUser&) = delete;
  PatientUser& operator=(const PatientUser&) = delete;

  platform::boxes::Reply pressButton(const QString& text, platform::boxes::Buttons buttons) override {
    shownTexts += text;
    return platform::boxes::safestReply(buttons);
  }
  QString enterText(const QString&) override { return {}; }
  QString chooseFile(const QString&) override { return {}; }

  QStringList shownTexts;

 private:
  platform::boxes::Responder* former_;
};

}  // namespace configurator::testing
