#include "configurator/receipt/checks.h"

#include "platform/testing/testing.h"

namespace configurator::receipt {
namespace {

using common::Language;

TEST(LayoutChecks, ALineIsAsLongAsModelPaperAndFontAllow) {
  const struct {
    QStringList models;
    std::vector<int> usual, otherPaper;
  } cases[] = {
      {{"VELMORA 120", "VELMORA 180"}, {19, 24}, {24, 29}},
      {{"VELMORA 360", "QLP60F", "QLP60FX"}, {25, 30, 36}, {36, 44, 52}},
      {{"QLP120FX", "VTAP", "VELMORA 4200", "VELMORA 4200I", "VELMORA 4200ITB"}, {36, 44, 52}, {25, 30, 36}},
      {{"VELMORA DART"}, {24, 24, 29, 29}, {24, 24, 29, 29}},
      {{"VELMORA 150", "VELMORA 240", "VELMORA 310", "VELMORA 420", "VELMORA 1800"}, {24, 29}, {24, 29}},
      {{"VELMORA 1800I"}, {24, 29, 0}, {24, 29, 0}},
  };
  for (const auto& each : cases) {
    for (const QString& model : each.models) {
      SCOPED_TRACE(model.toStdString());
      const Session session(model, Language::Italian);
      Layout layout;
      LineaScontrino& line = layout.LineeIntestazione[0];
      const auto isWrong = [&](qsizetype font, int length) {
        line.Font.text = QString::number(font);
        line.Descrizione.text = QString(length, u'A');
        return VERIFICADATILINEEINTESTAZIONE(session, layout, 0);
      };
      for (const int paper : {0, 1}) {
        layout.ModoCaratteri = paper;
        const std::vector<int>& widths = paper == 0 ? each.usual : each.otherPaper;
        for (qsizetype font = 0; font < std::ssize(widths); ++font) {
          EXPECT_FALSE(isWrong(font, widths[font]));
          EXPECT_TRUE(isWrong(font, widths[font] + 1) && line.Descrizione.isWrong() && !line.Font.isWrong());
        }
        EXPECT_TRUE(isWrong(std::ssize(widths), 0) && line.Font.isWrong());
      }
    }
  }
}

TEST(LayoutChecks, NumbersAreWholeAndWithinTheirRange) {
  const Session session("VELMORA 240", Language::Italian);
  using Line = LineaScontrinoEstesa;
  const struct {
    Value Line::*field;
    const char* typed;
    const char* stored;  // none: marked
  } cases[] = {
      {&Line::NumeroLogo, "", "0"},
      {&Line::NumeroLogo, " ", "0"},
      {&Line::NumeroLogo, "007", "7"},
      {&Line::NumeroLogo, "32767", "32767"},
      {&Line::NumeroLogo, "32768", nullptr},
      {&Line::NumeroLogo, "  ", nullptr},
      {&Line::NumeroLogo, "1.5", nullptr},
      {&Line::NumeroLogo, "-1", nullptr},
      {&Line::NumeroLogo, "4294967296", nullptr},
      {&Line::Centratura, "2", "2"},
      {&Line::Centratura, "3", nullptr},
      {&Line::Attributo, "2", nullptr},
      {&Line::TipoMessaggio, "", "0"},
      {&Line::TipoMessaggio, "2x", nullptr},
      {&Line::TipoMessaggio, "3", nullptr},
  };
  for (const auto& [field, typed, stored] : cases) {
    Layout layout;
    Value& value = layout.LineeCortesia[0].*field;
    value.text = typed;
    EXPECT_EQ(VERIFICADATILINEECORTESIA(session, layout, 0), stored == nullptr) << typed;
    EXPECT_EQ(value.isWrong(), stored == nullptr) << typed;
    EXPECT_EQ(value.text, stored != nullptr ? stored : typed);
  }
}

TEST(LayoutChecks, AnEmptiedChoiceLeavesTheWordsToTheRegister) {
  const Session session("VELMORA 240", Language::Italian);
  Layout layout;
  for (const int entry : {promotionEntry, 4}) {
    FrasePromozionale& phrase = phraseOf(layout, entry);
    phrase.NumeroIcona.text = phrase.NumeroFrase.text = "1";
    phrase.Abilitazione.text = phrase.TipoFrase.text = "";
  }
  layout.Festivita[0].NumeroIcona.maximum = layout.Festivita[0].NumeroFrase.maximum = 1;
  layout.Festivita[4].ValidaDa.text = layout.Festivita[4].FinoA.text = "0101";
  layout.MessVariabili[1].Abilitazione.text = "";
  EXPECT_FALSE(VERIFICADATIFESTIVITA(session, layout, promotionEntry));
  EXPECT_FALSE(VERIFICADATIFESTIVITA(session, layout, 4));
  EXPECT_FALSE(VERIFICAMESSVARIABILI(session, layout, 1));
  for (const int entry : {promotionEntry, 4})
    EXPECT_EQ(phraseOf(layout, entry).Abilitazione.text + phraseOf(layout, entry).TipoFrase.text, "01");
  EXPECT_EQ(layout.MessVariabili[1].Abilitazione.text, "1");
}

TEST(LayoutChecks, TheTaxNumberMayHaveAnyCharacterButAPenDrivesSeparator) {
  Session session("VELMORA 240", Language::Italian);
  Layout layout;
  layout.headerNumbering = "15";
  Value& seventh = layout.LineeIntestazione[6].Descrizione;
  seventh.maximum = 4;
  seventh.text = layout.LineeIntestazione[0].Descrizione.text = layout.DescrittoriRaee[4].Descrizione.text =
      layout.LineeIntestazioneAggiuntive[7].Descrizione.text = "A;#B";
  EXPECT_TRUE(VERIFICADATILINEEINTESTAZIONE(session, layout, 0));
  for (const bool onPenDrive : {true, false}) {
    session.workplace = onPenDrive ? Workplace::PenDrive : Workplace::Configuration;
    EXPECT_EQ(VERIFICADATILINEEINTESTAZIONE(session, layout, 6), onPenDrive);
    EXPECT_EQ(checkRaee(session, layout, 0), onPenDrive);
    EXPECT_EQ(VERIFICADATILINEEINTESTAZIONEAGGIUNTIVE(session, layout, 0), onPenDrive);
  }
  seventh.text += 'C';
  EXPECT_TRUE(VERIFICADATILINEEINTESTAZIONE(session, layout, 6));
  layout.headerNumbering = "7";
  EXPECT_TRUE(VERIFICADATILINEEINTESTAZIONEAGGIUNTIVE(session, layout, 0));
}

TEST(LayoutChecks, MessagesGoByTheRegistersLimitsAndOrderOfDates) {
  Session session("VELMORA 240", Language::Italian);
  Layout valid;
  valid.Festivita[0].NumeroIcona.maximum = 20;
  valid.Festivita[0].NumeroFrase.maximum = 10;
  valid.Festivita[0].lines[0].Attributo.maximum = 3;
  valid.MessaggioPromozionale.lines[0].Attributo.maximum = 1;
  for (const int entry : {promotionEntry, 4}) {
    phraseOf(valid, entry).NumeroIcona.text = "20";
    phraseOf(valid, entry).NumeroFrase.text = "10";
    phraseOf(valid, entry).lines[3].Attributo.text = "3";
  }
  valid.Festivita[4].ValidaDa.text = valid.Festivita[4].FinoA.text = "2902";
  EXPECT_FALSE(VERIFICADATIFESTIVITA(session, valid, 4));
  EXPECT_TRUE(VERIFICADATIFESTIVITA(session, valid, promotionEntry));
  valid.MessaggioPromozionale.lines[3].Attributo.text = "";
  EXPECT_FALSE(VERIFICADATIFESTIVITA(session, valid, promotionEntry));

  const std::pair<Value FraseFestivita::*, const char*> faults[] = {
      {&FraseFestivita::Abilitazione, "2"},  {&FraseFestivita::NumeroIcona, "21"}, {&FraseFestivita::NumeroIcona, ""},
      {&FraseFestivita::NumeroIcona, "1.5"}, {&FraseFestivita::NumeroFrase, "11"}, {&FraseFestivita::NumeroFrase, "0"},
      {&FraseFestivita::ValidaDa, ""},       {&FraseFestivita::FinoA, "1225"}};
  for (const auto& [field, typed] : faults) {
    Layout layout = valid;
    (layout.Festivita[4].*field).text = typed;
    EXPECT_TRUE(VERIFICADATIFESTIVITA(session, layout, 4) && (layout.Festivita[4].*field).isWrong()) << typed;
  }
  session.dateOrder = 2;
  EXPECT_TRUE(VERIFICADATIFESTIVITA(session, valid, 4));
}

}  // namespace
}  // namespace configurator::receipt
