#pragma once

#include <QHash>
#include <QStringList>
#include <array>
#include <map>
#include <vector>

#include "simulator/additionalplus.h"
#include "simulator/firmware.h"
#include "simulator/pictures.h"
#include "simulator/profiles.h"

// What a register remembers. Nothing here knows by which commands it is asked.
namespace simulator {

// Any result but Done is a refusal.
enum Result : int { Done = 0, Missing = 3, Refused = 5, CodeExists = 54, CodeMissing = 55, MemoryFull = 56 };

// A database: records by type and number, or by type and code.
class Database {
 public:
  explicit Database(Layout layout);

  const Layout& layout() const { return layout_; }
  const QString& description() const { return description_; }
  int format(int number) const;
  void setFormat(int number, int value);
  const std::vector<int>& totals(std::size_t set) const { return totals_.at(set); }
  std::vector<int> counts() const;
  std::vector<int> information() const;  // every word of its information record
  int capacity() const;                  // in bytes
  int occupied() const;

  int records(int type) const;
  QStringList codes(int type) const;
  QStringList* find(int type, const QString& key);  // null when there is no such record
  bool next(int& type, QString& code);              // the record after the one last found; false after the last

  // An empty text leaves what is stored, a blank one clears it. Nothing is stored unless all of it can be.
  int write(int type, const QString& key, const QStringList& texts);
  int insert(int type, const QString& code, const QStringList& texts);
  int remove(int type, const QString& key);
  void clear();
  void resize(int type, int count);

  // What can be chosen anew for all databases at once. A choice counts from the next reformat() on.
  std::vector<FormatNumber> dimensions() const;
  int choose(int dimension, int value);  // counted from 1
  void reformat();

  // The same for bar-code PLUs alone, in the order in which a configuration sends it: one part after the other.
  int formatPart(int part, const QStringList& texts);

  QStringList dump() const;

 private:
  using Code = std::pair<int, QString>;

  std::size_t place(int type) const;
  bool has(const Field& field) const;
  bool accepts(const Field& field, const QString& text) const;
  int store(QStringList& record, QStringList texts) const;
  QStringList blankRecord() const;

  Layout layout_;
  QString description_;
  std::vector<std::vector<int>> totals_;
  std::vector<std::vector<QStringList>> numbered_;
  std::map<Code, QStringList> coded_;
  Code last_;  // found or told
  std::map<int, int> chosen_;
};

// Settings by kind and identifier: "flag", "number", "text", "register", "date", and "machine" for what the register
// says of itself.
class Parameters {
 public:
  struct Parameter {
    QString value;
    int minimum = 0;
    int maximum = 0;
    bool locked = false;
  };

  Parameter* find(const QString& kind, int identifier);  // null when the register lacks it
  std::map<int, Parameter> all(const QString& kind) const;
  int write(const QString& kind, int identifier, const QString& value);
  void set(const QString& kind, int identifier, const Parameter& parameter) { kinds_[kind][identifier] = parameter; }
  void remove(const QString& kind, int identifier) { kinds_[kind].remove(identifier); }
  QStringList dump() const;

 private:
  QHash<QString, QHash<int, Parameter>> kinds_;
};

// Both layers of the keys: what each does, who may use it, whether it is there.
class Keys {
 public:
  enum Aspect { State, Function, Level };  // one character a key, but four for its function

  Keys(std::vector<KeyGroup> groups, int departments);

  bool hasGroup(int number) const;
  void removeGroup(int number);
  int read(Aspect aspect, int layer, int first, int count, QString& data) const;
  int write(Aspect aspect, int layer, int first, int count, const QString& data);
  QStringList dump() const;

 private:
  bool has(int layer, int first, int count) const;

  std::vector<KeyGroup> groups_;
  std::array<std::array<QString, 2>, 3> layers_;
};

struct Memory {
  explicit Memory(const QString& modelName);

  Database* database(int number);            // null when the register lacks it
  Database* databaseOfItem(int formatItem);  // the same
  void reformat();           // empties all databases but the bar-code PLUs; what was chosen for them counts from now on
  void restoreFormat();      // the same with the factory's format
  QStringList dump() const;  // line by line, what a configuration can hold

  const Profile& profile;
  common::RegisterModel model;
  QString reportedName = QString::fromLatin1(model.reportedName);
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
