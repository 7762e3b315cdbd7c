#pragma once

#include <QButtonGroup>
#include <QLineEdit>
#include <QRadioButton>

#include "memory_tools/converter/substituteswindow.h"
#include "memory_tools/image/image.h"
#include "platform/boxes.h"

namespace memory_tools {

// The conversion program's three steps: the image, the release to reach, the conversion.
class Main : public platform::Window {
  Q_OBJECT

 public:
  explicit Main(const QString& machine);  // ends the program unless that names a family

  QPushButton* Command2 = new QPushButton;  // select the image
  QPushButton* Command1 = new QPushButton;  // select the release
  QPushButton* Command6 = new QPushButton;  // convert
  QPushButton* Command3 = new QPushButton;  // exit
  QLabel* Picture1 = new QLabel;            // points at the step that is due
  QLabel* Picture2 = new QLabel;

  QGroupBox* Frame1 = new QGroupBox;  // the image
  QLabel* Label5 = new QLabel;
  QLineEdit* Text1 = new QLineEdit;  // its path
  QLabel* Label6 = new QLabel;
  QLineEdit* Text2 = new QLineEdit;  // its release
  QLabel* Label10 = new QLabel;      // its family

  QGroupBox* Frame2 = new QGroupBox;  // the map's releases
  QLabel* Label4 = new QLabel;
  std::array<QRadioButton*, 6> Option1{};

  QLabel* Label2 = new QLabel;  // the result
  QLineEdit* Text3 = new QLineEdit;

  QPushButton* Command4 = new QPushButton;  // English
  QLabel* Label7 = new QLabel("Select");
  QLabel* Label9 = new QLabel("ENGLISH");
  QPushButton* Command5 = new QPushButton;  // Italian
  QLabel* Label3 = new QLabel("Seleziona");
  QLabel* Label8 = new QLabel("ITALIANO");

  QAction* mnuAbout = nullptr;
  QAction* mnuHelp = nullptr;
  QAction* mnuExit = nullptr;
  ConvReparti* substitutes = new ConvReparti(*this);

 protected:
  void exitCommand() override;

 private:
  void buildMenus();
  void arrange();
  void arrangeImage();
  void arrangeReleases();
  QWidget* languageBar();
  void CAMBIALINGUA(common::Language language);
  QString say(const Words& words) const { return words.in(language_); }
  void showAbout() const;

  void reset();
  bool mayDropConversion() const;
  void selectImage();
  bool readImage(const QString& path);
  void readMap();
  Machines machinesIn(const std::optional<QByteArray>& file);
  bool isIntact(const QByteArray& file);
  void withdrawImage();

  void chooseRelease(int index);
  bool isReachable(const QString& release) const;
  bool confirmRelease();
  bool chooseDestination();
  void showPrepared(bool prepared);  // else a release can be chosen
  void unselectReleases();

  void convert();
  bool save(const Machine& converted);
  void captionFamily(const QString& family);
  void captionResult();

  QString NomeMacchina;
  common::Language language_ = common::Language::Italian;
  QButtonGroup releaseGroup_;
  Machine image_;
  Machines releases_;
  Machine target_;
  QString FileDestinazione;
  platform::boxes::FileRequest destination_;
};

}  // namespace memory_tools
