#pragma once

#include <map>
#include <memory>

#include "configurator/core/asking.h"
#include "configurator/settings/parameterfile.h"

namespace configurator {

// Reads and writes parameters in one of three places: on the register, in the settings files of a configuration, or in
// the working files, which hold the settings of a pen drive while they are edited. Errors throw RunTimeError.
class ParameterStore {
 public:
  virtual ~ParameterStore() = default;

  virtual Parameter read(ParameterKind kind, int id) = 0;  // with its limits
  // Reads the value without asking the register for its limits, which saves time. From a file, the limits are read
  // anyway.
  virtual Parameter readValue(ParameterKind kind, int id) = 0;
  // Returns 0, or the code with which the register refused the value.
  [[nodiscard]] virtual ResultCode write(ParameterKind kind, int id, const QString& value) = 0;
  virtual void saveChangedFiles() = 0;  // until this call, write() changes files only in memory
};

// Whether a text can be stored without any change, apart from blanks at its end. `maxLength`: the most characters that
// the parameter takes; 0: as many as a settings file has room for.
bool canStoreUnchanged(const Session& session, const QString& text, int maxLength = 0);

// Opens the parameters of the register, configuration or pen drive on which the session works. The settings of a pen
// drive are first converted to working files, in which they can be edited, unless this has been done before.
std::unique_ptr<ParameterStore> openParameterStore(Session& session);

// Thrown if the link is lost, if the register does not answer or stays busy, or if another register answers.
class ParameterLinkError : public NoAnswerError {
 public:
  explicit ParameterLinkError(ResultCode result) : code(result) {}
  int code;  // a transfer passes it to Link::endProgramIfLost()
};

// The parameters on the register. Reading and writing throw ParameterLinkError if the register does not answer, so a
// code that they return is always the register's answer.
class RegisterParameters : public ParameterStore {
 public:
  explicit RegisterParameters(Session& session);

  Parameter queryLimits(ParameterKind kind, int id);                     // does not read the value
  void readValueInto(ParameterKind kind, int id, Parameter& parameter);  // keeps the limits in `parameter`
  // Asks for the limits first. If the register reports them, or answers ReadOnly, the value is read, too. After any
  // other answer, the result has no value.
  Parameter read(ParameterKind kind, int id) override;
  Parameter readValue(ParameterKind kind, int id) override;
  ResultCode write(ParameterKind kind, int id, const QString& value) override;
  void saveChangedFiles() override {}

 private:
  Link& link_;
  devices::ParameterControl& control_;
};

// The parameters in the files of a configuration or of a pen drive. Each file is opened when it is first needed. A
// missing file is an error, except for the file of the totalizers: if this file is missing, it counts as empty.
class FileParameters : public ParameterStore {
 public:
  explicit FileParameters(const Session& session);  // of the open configuration, or of the pen drive

  Parameter read(ParameterKind kind, int id) override { return openFile(kind).read(id); }
  Parameter readValue(ParameterKind kind, int id) override { return read(kind, id); }
  // Changes the value. A configuration stores a result code with each parameter, except for flags, and an upload skips
  // the parameters whose code is not 0. So the code becomes 0, too: otherwise the register would never get a new value
  // for a parameter that it refused in the download. On a pen drive, the code stays, and a text that the drive's files
  // cannot hold, such as one with a ";", throws InvalidCall.
  ResultCode write(ParameterKind kind, int id, const QString& value) override;
  void saveChangedFiles() override;  // replaces all changed files, or none of them if that fails

  // Makes saveChangedFiles() write the file with the parameters of this kind, even if no value in the file has changed.
  // If the file of the totalizers is missing, saveChangedFiles() does not create it.
  void markFileChanged(ParameterKind kind);
  ParameterFile& openFile(ParameterKind kind);
  QString receiptHeaderLineCount();  // "15", or "7" if the files do not say 15

 private:
  struct OpenedFile {
    ParameterFile file;
    bool changed = false;
  };
  OpenedFile& findOrOpen(ParameterKind kind);
  QString fileNameOf(ParameterKind kind) const;

  bool isOnPenDrive_;
  QString folder_;
  std::map<ParameterKind, OpenedFile> files_;
};

}  // namespace configurator
