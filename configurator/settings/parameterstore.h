#pragma once

#include <map>
#include <memory>

#include "configurator/core/asking.h"
#include "configurator/settings/parameterfile.h"

namespace configurator {

// The register's parameters in one of their three places: the register itself, the settings files of a configuration,
// or the transition files of a pen drive. What fails throws RunTimeError.
class ParameterStore {
 public:
  virtual ~ParameterStore() = default;

  virtual Parameter read(ParameterKind kind, int id) = 0;       // with its limits
  virtual Parameter readValue(ParameterKind kind, int id) = 0;  // spares a register the question for them
  // 0, or the code with which a register refuses. An empty text empties the parameter.
  [[nodiscard]] virtual int write(ParameterKind kind, int id, const QString& value) = 0;
  virtual void save() = 0;  // until then no file is touched
};

// Whether a text comes back from there as it was typed. 0: no limit but the place in a file.
bool keepsText(const Session& session, const QString& text, int longest = 0);

// The store that the session works on. A pen drive's transition files are made when there are none.
std::unique_ptr<ParameterStore> openParameters(Session& session);

// The link is lost, or the register was silent twice.
class NoAnswer : public Silence {
 public:
  explicit NoAnswer(int result) : code(result) {}
  int code;  // for Link::check(), within a transfer
};

// Every call may throw NoAnswer, so neither silence nor a lost link passes for a refusal.
class RegisterParameters : public ParameterStore {
 public:
  explicit RegisterParameters(Session& session);

  Parameter query(ParameterKind kind, int id);                      // code and limits only
  void addValue(ParameterKind kind, int id, Parameter& parameter);  // to what the query gave
  Parameter read(ParameterKind kind, int id) override;              // reads only what the query offers
  Parameter readValue(ParameterKind kind, int id) override;
  int write(ParameterKind kind, int id, const QString& value) override;
  void save() override {}

 private:
  Link& link_;
  devices::ParameterControl& control_;
};

// A file is read when it is first needed, and must be there; only the totalizers may be missing altogether.
class FileParameters : public ParameterStore {
 public:
  explicit FileParameters(const Session& session);  // of the open configuration, or of the pen drive

  Parameter read(ParameterKind kind, int id) override { return file(kind).read(id); }
  Parameter readValue(ParameterKind kind, int id) override { return read(kind, id); }
  // Changes the value alone. For a pen drive, a text that no preset file can hold is an InvalidCall.
  int write(ParameterKind kind, int id, const QString& value) override;
  void save() override;  // the files that were written to, all or none

  void markChanged(ParameterKind kind);  // has the file saved although nothing was written, if it is there
  ParameterFile& file(ParameterKind kind);
  QString headerNumbering();  // "15" or "7", as the register told it at the download

 private:
  struct Held {
    ParameterFile file;
    bool changed = false;
  };
  Held& held(ParameterKind kind);
  QString nameOf(ParameterKind kind) const;

  bool isPenDrive_;
  QString folder_;
  std::map<ParameterKind, Held> files_;
};

}  // namespace configurator
