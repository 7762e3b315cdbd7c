#pragma once

#include <QStringList>
#include <map>
#include <optional>

#include "simulator/factory/records.h"
#include "simulator/memory/additionalplus.h"
#include "simulator/memory/database.h"
#include "simulator/memory/firmware.h"
#include "simulator/memory/keys.h"
#include "simulator/memory/parameters.h"
#include "simulator/memory/pictures.h"

// What a register remembers. Nothing here knows by which commands it is asked.
namespace simulator {

struct Memory {
  explicit Memory(const QString& modelName);

  Database* database(int number);            // null when the register lacks it
  Database* databaseOfItem(int formatItem);  // the same
  void reformat();           // empties all databases but the bar-code PLUs; what was chosen for them counts from now on
  void restoreFormat();      // the same with the factory's format
  QStringList dump() const;  // line by line, what a configuration can hold

  const Profile& profile;
  common::RegisterModel model;
  QString reportedName = QString::fromLatin1(model.board.name);
  QString identity = QString::fromLatin1(profile.identity);
  QString release = QString::fromLatin1(profile.release);
  QString managementRelease = QStringLiteral("1.30");
  QString state = QStringLiteral("1111111111111");
  bool externalLink = false;
  std::map<int, Database> databases;
  AddressSpace addresses;
  Parameters parameters;
  Keys keys{profile.keys, profile.departments};
  Pictures pictures;
  std::optional<AdditionalPlus> additionalPlus = AdditionalPlus::fromFactory(QString::fromLatin1(profile.model));

 private:
  void createDatabases();
  void fill(const FactoryRecord& record);
};

}  // namespace simulator
