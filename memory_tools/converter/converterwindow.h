#pragma once

#include <QButtonGroup>
#include <QLineEdit>
#include <QRadioButton>

#include "memory_tools/converter/topupwindow.h"
#include "memory_tools/image/image.h"
#include "platform/boxes.h"

namespace memory_tools {

// The main window, with three steps: choosing an image, choosing its new release, and converting it.
class ConverterWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit ConverterWindow(const QString& modelName);  // ends the program if the machine is no known family

  QPushButton* chooseImageButton = new QPushButton;
  QPushButton* chooseReleaseButton = new QPushButton;
  QPushButton* convertButton = new QPushButton;
  QPushButton* exitButton = new QPushButton;
  QLabel* releaseArrow = new QLabel;  // the arrows point at the step that is due
  QLabel* convertArrow = new QLabel;

  QGroupBox* imageGroup = new QGroupBox;
  QLabel* imagePathCaption = new QLabel;
  QLineEdit* imagePathEdit = new QLineEdit;
  QLabel* imageReleaseCaption = new QLabel;
  QLineEdit* imageReleaseEdit = new QLineEdit;
  QLabel* imageFamilyLabel = new QLabel;

  QGroupBox* releaseGroup = new QGroupBox;
  QLabel* releasesCaption = new QLabel;
  std::array<QRadioButton*, 6> releaseButtons{};

  QLabel* resultLabel = new QLabel;
  QLineEdit* resultPathEdit = new QLineEdit;

  QPushButton* englishButton = new QPushButton;
  QLabel* englishPrompt = new QLabel("Select");
  QLabel* englishNameLabel = new QLabel("ENGLISH");
  QPushButton* italianButton = new QPushButton;
  QLabel* italianPrompt = new QLabel("Seleziona");
  QLabel* italianNameLabel = new QLabel("ITALIANO");

  QAction* aboutAction = nullptr;
  QAction* exitAction = nullptr;
  TopUpWindow* topUpWindow = new TopUpWindow(*this);

 protected:
  void handleCloseRequest() override;

 private:
  void buildMenus();
  void arrangeControls();
  void arrangeImageGroup();
  void buildReleaseGroup();
  QWidget* buildLanguageBar();
  void translateTo(common::Language language);
  QString translated(const Words& words) const { return words.in(language_); }
  void showAbout() const;

  void reset();
  bool confirmDiscardingConversion() const;
  // loadImage(), checkChecksum() and checkRelease() tell the user what is wrong before they return false.
  void openImage();
  bool loadImage(const QString& path);
  void loadMemoryMap();
  MemoryFile parseKnownFamilies(const std::optional<QByteArray>& file);
  bool checkChecksum(const QByteArray& file);
  void clearImageGroup();

  void prepareConversion(int releaseIndex);
  bool checkRelease(const QString& targetRelease) const;
  bool confirmTargetRelease();
  bool chooseDestination();
  void setConversionPrepared(bool prepared);
  void unselectReleases();

  void convertImage();
  // Saves the converted image. If that fails, asks for another file until the image is saved. Returns false if the user
  // cancels.
  bool save(const RegisterMemory& memory);
  void showFamilyName(const QString& family);
  void updateResultLabel();

  QString chosenFamily_;
  common::Language language_ = common::Language::Italian;
  QButtonGroup releaseButtonGroup_;
  RegisterMemory memory_;
  MemoryFile availableReleases_;
  RegisterMemory target_;
  QString destinationPath_;
  platform::boxes::FileRequest fileRequest_;
};

}  // namespace memory_tools
