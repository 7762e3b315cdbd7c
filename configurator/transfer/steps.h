#pragma once

#include <set>
#include <span>
#include <vector>

#include "configurator/core/datafiles.h"
#include "configurator/core/mover.h"
#include "configurator/databases/engine/database.h"

namespace configurator {

// The groups of data that the user can choose, in the order of their check boxes.
enum class Group { Databases, BarCodePlu, Settings, Keyboard, Operators, Accounts };
using Groups = std::set<Group>;
Groups allGroups();

// The counters of the transfer window.
// clang-format off
enum class Counter {
  Departments, InternalPlu, BarCodePlu, Payments, HourBands, MerchandiseGroups, VatRates, Discounts, Flags,
  TextParameters, Dates, Numbers, Totalizers, Keyboard, Accounts, Promotions, Operators, Tickets, IndirectAccess,
  Modifiers, Tables, Levels, None,
};
// clang-format on

// A step of a transfer. Each step belongs to one data file.
struct Step {
  // The texts for the step in the transfer window, in the log and in the history.
  struct Words {
    // How the step appears in the log of the transfer and in the configuration's history.
    enum class Form {
      Database,  // "    DB name" in the log; the history also has the direction of the transfer
      // "    name" in the log, with an explanation if the step fails. The history has only the name. When a new
      // configuration is made, the log looks as for Database.
      Short,
      // For a step at the end of an upload that sends some data again or makes them take effect. The log has neither a
      // heading nor a result for this step.
      FollowUp,
    };
    enum class FailureForm {  // how the log shows that a download has failed; uploads use Plain
      Plain,                  // "    KO."
      SpacedCode,             // "    KO. (5)"
      TightCode,              // "    KO.(5)"
      CodeBelowReason,        // "    KO.(5)" below a line with the reason
    };
    Text caption{};  // of the step's counter in the transfer window
    FailureForm failureForm = FailureForm::Plain;
    Form form = Form::Database;
    Text name{};         // for uploads and downloads; none: the name of the data file
    Text uploadName{};   // none: the same name as in a download
    Text uploadTitle{};  // the step's first line in the log of an upload; none: it is made from the name
    Text refusal{};      // logged if the model does not accept the file in an upload; none: nothing is logged
    const char* shortCaption = nullptr;  // shown instead of the caption, which becomes the tool tip
  };

  const DataFile& file;
  Group group;
  Counter counter;
  int uploadOrder;            // its place in an upload; a download follows the table of steps
  quint32 requiredTrait = 0;  // models with this trait; 0: all
  quint32 excludedTrait = 0;
  // Returns true if the model does not support this transfer of the data. For example, some models report their
  // customer accounts in a download, but do not accept them in an upload. null: the model supports every transfer.
  bool (*refuses)(const Session& session, TransferMode mode) = nullptr;
  Words words{};
  // The database in the file; null: only `mover` knows what the file contains.
  const Database* database = nullptr;
  int mismatchCode = 0;          // the result of an upload that ends because the data do not fit, or cannot be checked
  const Mover* mover = nullptr;  // null: downloadDatabase() and uploadDatabase() transfer the file
  // Writes a blank file into a new configuration. Called if the default configuration, from which the new one is
  // copied, lacks the file.
  void (*writeBlankFile)(Session& session) = nullptr;
  // Whether a new configuration may lack the file. Called if the default configuration lacks the file and
  // `writeBlankFile` is null. If the function returns false or is null, the step fails.
  bool (*isOptional)(const Session& session) = nullptr;

  bool isFollowUp() const { return words.form == Words::Form::FollowUp; }
  bool isForThisModel(const Session& session) const {
    return session.matchesAnyTrait(requiredTrait) && (excludedTrait == 0 || !session.matchesAnyTrait(excludedTrait));
  }
  bool isRefusedByModel(const Session& session, TransferMode mode) const {
    return refuses != nullptr && refuses(session, mode);
  }

  // These functions do the step's work with `mover` or, if it is null, with the code that all databases share.
  Outcome downloadFileFromRegister(Session& session, Progress& progress) const;
  Outcome uploadFileToRegister(Session& session, Progress& progress) const;
  bool isFileComplete(Session& session) const;
  bool registerHasDatabase(Session& session) const;
  // Returns how many records the step's file has in this folder. 0: the folder lacks the file, or the file has no
  // records of equal length.
  int recordCountIn(const QString& folder) const;
};
using Steps = std::vector<const Step*>;

std::span<const Step> transferSteps();
const Step* findStep(const Steps& steps, const DataFile& file);  // null: no step moves the file

// Returns the group whose check box in the transfer window includes the step. This is usually the step's own group. On
// some models, the check box of the databases also includes the operators, the customer accounts or the keyboard.
Group checkBoxGroup(const Session& session, const Step& step);

// The steps of a transfer of these groups, in the order in which they are done.
Steps chosenSteps(const Session& session, TransferMode mode, const Groups& groups, std::span<const Step> steps);

}  // namespace configurator
