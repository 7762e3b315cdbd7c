#pragma once

#include <QStringList>
#include <map>
#include <optional>

#include "simulator/factory/records.h"
#include "simulator/memory/additionalplu.h"
#include "simulator/memory/database.h"
#include "simulator/memory/firmware.h"
#include "simulator/memory/keys.h"
#include "simulator/memory/parameters.h"
#include "simulator/memory/pictures.h"

// What a register remembers. The commands that read and change it are in the folder answers.
namespace simulator {

struct Memory {
  explicit Memory(const QString& modelName);

  Database* database(int number);                  // null: the register lacks it
  Database* databaseByFormatItem(int formatItem);  // null: the register lacks it
  // Clears all databases except the bar-code PLUs. Sizes that chooseSize() has stored take effect.
  void reformatDatabases();
  // Clears all databases except the bar-code PLUs. Each cleared database gets its factory format back.
  void resetDatabases();
  QStringList dump() const;  // everything that a configuration can hold, one line each

  const Profile& profile;
  common::RegisterModel model;
  QString reportedName = QString::fromLatin1(model.board.name);
  QString firmwareVersion = QString::fromLatin1(profile.firmwareVersion);
  QString firmwareRelease = QString::fromLatin1(profile.firmwareRelease);
  QString managementRelease = QStringLiteral("1.30");
  QString machineState = QStringLiteral("1111111111111");
  bool isExternalLinkOn = false;
  std::map<int, Database> databases;
  AddressSpace addressSpace;
  Parameters parameters;
  Keys keys{profile.keyGroups, profile.departmentCount};
  Pictures pictures;
  std::optional<AdditionalPlu> additionalPlu = AdditionalPlu::withFactoryContent(QString::fromLatin1(profile.model));

 private:
  void createDatabases();
  void fillMatchingRecords(const FactoryRecord& row);
};

}  // namespace simulator
