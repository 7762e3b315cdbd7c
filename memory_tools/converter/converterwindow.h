#pragma once

#include <QButtonGroup>
#include <QLineEdit>
#include <QRadioButton>

#include "memory_tools/converter/substituteswindow.h"
#include "memory_tools/image/image.h"
#include "platform/boxes.h"

namespace memory_tools {

// The main window, with three steps: choosing an image, choosing its new release, and converting it.
class ConverterWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit ConverterWindow(const QString& machine);  // ends the program if the machine is no known family

  QPushButton* chooseImage = new QPushButton;
  QPushButton* chooseRelease = new QPushButton;
  QPushButton* convert = new QPushButton;
  QPushButton* cornerExit = new QPushButton;
  QLabel* releaseArrow = new QLabel;  // the arrows point at the step that is due
  QLabel* convertArrow = new QLabel;

  QGroupBox* imageFacts = new QGroupBox;
  QLabel* imageNameCaption = new QLabel;
  QLineEdit* imageName = new QLineEdit;
  QLabel* imageReleaseCaption = new QLabel;
  QLineEdit* imageRelease = new QLineEdit;
  QLabel* imageFamily = new QLabel;

  QGroupBox* releases = new QGroupBox;
  QLabel* releasesCaption = new QLabel;
  std::array<QRadioButton*, 6> releaseOptions{};

  QLabel* result = new QLabel;
  QLineEdit* resultName = new QLineEdit;

  QPushButton* speakEnglish = new QPushButton;
  QLabel* englishVerb = new QLabel("Select");
  QLabel* englishName = new QLabel("ENGLISH");
  QPushButton* speakItalian = new QPushButton;
  QLabel* italianVerb = new QLabel("Seleziona");
  QLabel* italianName = new QLabel("ITALIANO");

  QAction* about = nullptr;
  QAction* exit = nullptr;
  SubstitutesWindow* substitutes = new SubstitutesWindow(*this);

 protected:
  void handleCloseRequest() override;

 private:
  void buildMenus();
  void arrangeControls();
  void arrangeImageFacts();
  void buildReleaseOptions();
  QWidget* buildLanguageBar();
  void translateTo(common::Language language);
  QString translated(const Words& words) const { return words.in(language_); }
  void showAbout() const;

  void reset();
  bool confirmDiscardingConversion() const;
  // loadImage(), checkChecksum() and checkRelease() tell the user what is wrong before they return false.
  void openImage();
  bool loadImage(const QString& path);
  void loadMap();
  Machines parseMachinesOrWarn(const std::optional<QByteArray>& file);
  bool checkChecksum(const QByteArray& file);
  void clearImageFacts();

  void prepareConversion(int releaseIndex);
  bool checkRelease(const QString& release) const;
  bool confirmTargetRelease();
  bool chooseDestination();
  void setPrepared(bool prepared);
  void unselectReleases();

  void convertImage();
  // Asks for another file as long as the image cannot be saved. Returns false if the user cancels.
  bool save(const Machine& converted);
  void showFamilyName(const QString& family);
  void setResultText();

  QString chosenFamily_;
  common::Language language_ = common::Language::Italian;
  QButtonGroup releaseGroup_;
  Machine image_;
  Machines map_;
  Machine target_;
  QString destinationPath_;
  platform::boxes::FileRequest destination_;
};

}  // namespace memory_tools
