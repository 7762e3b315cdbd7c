#pragma once

#include <array>
#include <map>
#include <memory>
#include <set>
#include <string_view>

#include "common/models.h"
#include "configurator/core/log.h"
#include "configurator/core/texts.h"
#include "devices/controls.h"

namespace configurator {

using devices::ResultCode;

// What the linked register has reported about itself. The values stay after the link is closed.
struct RegisterFacts {
  struct ZReportStates {  // 1: the report is not pending
    int Z10 = 0, Z20 = 0, Z17 = 0, Z4 = 1, Z14 = 1, Z18 = 1, Z28 = 1;
    int openShiftOperator = 0;  // the operator whose shift is still open
    bool areAllDone() const {
      return Z10 == 1 && Z20 == 1 && Z17 == 1 && Z4 == 1 && Z14 == 1 && Z18 == 1 && Z28 == 1 && openShiftOperator == 0;
    }
  };

  QString linkedModel;  // its name in files, "Velmora 240"; for an unknown model, the name that the register reports
  QString firmwareVersion;
  QString extendedFirmwareVersion;
  QString firmwareRelease;  // "R1.5.0"; compared as text
  QString fiscalRelease;
  QString managementRelease;
  QString receiptHeaderLineCount = QStringLiteral("7");
  // The shop's tax number is the last line of the receipt's header.
  int shopTaxNumberParameterId() const;
  QString languageCode;
  ZReportStates zReports;
  bool hasRecentFirmware = false;  // whether the firmware counts as recent, see common::Board
  bool isSecondVariant = false;
  int departmentPriceCount = 0;
};

// Sizes and limits for the editors and the checks, read from the register or from files.
struct Limits {
  struct Sizes {
    int departmentCount = 0;
    int vatRateCount = 0;
    int merchandiseGroupCount = 0;
    int internalPluCount = 0;
  };
  struct PromotionLimits {
    int typeCount = 0;
    std::array<int, 22> counts{};  // the number of promotions of each type, from index 1
  };

  Sizes sizes;
  std::map<devices::Database, int> minDescriptionLengths;  // 0: no limit
  PromotionLimits promotions;
  // The number of types of discounts and mark-ups, then for each type the number of records that can be used.
  std::array<int, 5> discountCounts{};
  int ticketCompanyCount = 0;
  int currencyCount = 0;  // the home currency and the foreign ones
};

enum class TransferMode {
  Idle = 0,
  Download = 1,
  Upload = 2,
  NewConfiguration = 3,
};

enum class ArchiveAction {
  None = 0,
  Open = 1,
  Delete = 2,
  Duplicate = 3,
  Export = 4,
  UploadToRegister = 5,
  SendChosenPlu = 6,
  ImportCsv = 10,
  ImportArchive = 11,
};

// Where the user works: on files of the archive, on the linked register, or on the work folder's copy of a pen drive.
enum class Workplace { Configuration, Register, PenDrive };

class Link;

// Everything that the windows and routines of the program share. It is created once, when the program starts, and
// passed on by reference.
class Session {
 public:
  Session(const QString& model, common::Language language);
  ~Session();

  const QString modelName;
  const common::RegisterModel* const model;  // null: the suite does not know modelName
  const common::Language language;
  bool has(common::Trait trait) const { return model != nullptr && model->has(trait); }
  // Whether the model has at least one of the traits. 0 stands for all models, so the result is then true.
  bool matchesAnyTrait(quint32 traits) const {
    return traits == 0 || (model != nullptr && (model->traits & traits) != 0);
  }
  int languageIndex() const { return common::languageIndex(language); }
  QString languageCode() const { return common::languageCode(language); }

  Texts texts;
  Log log{*this};
  common::PortSettings port;
  RegisterFacts registerFacts;
  Limits limits;
  Link& link() { return *link_; }

  Workplace workplace = Workplace::Configuration;
  bool isOnRegister() const { return workplace == Workplace::Register; }
  bool isOnPenDrive() const { return workplace == Workplace::PenDrive; }
  bool isViewOnly = false;        // the linked register may be read, but most of its data not changed
  bool mayNeedEndOfWork = false;  // data may have been sent, so the register may need an end-of-work step
  bool ignoresPendingZReports = false;
  bool tracesLan = false;
  bool tracesFormats = false;  // an upload writes its format commands to the trace file

  QString configurationFolder;  // folder of the configuration that the program works on
  QString articlesFolder;       // folder of the CSV file of articles that was last chosen for an import
  QString workFolder;
  QString penDriveFolder;
  // Fingerprints of the pen drive's exchange files by name: one map for the files that were read, and one for each
  // attempt to write. If the drive's files match none of these maps, the drive has data that the program does not know.
  std::vector<std::map<QString, QByteArray>> knownFingerprints;
  bool filesChanged = false;  // files in the work folder have changes that have not been written to the pen drive

  ArchiveAction archiveAction = ArchiveAction::None;
  TransferMode transferMode = TransferMode::Idle;
  bool isTransferring = false;  // an upload or a download is running
  QString createdFolder;        // folder of a new configuration without data; removed if no data arrive
  // Databases that the running upload has cleared, named by the abbreviations of their data files: "REP" for Descr.REP.
  // A database is listed only if the register has confirmed that it was cleared.
  std::set<std::string_view> clearedDatabases;
  int dateOrder = 0;  // the order of day and month in dates: 1 and 2 put the month first
  QString barCodeReaderConnection = QStringLiteral("0");  // "1": codes from the register's reader go to the open window

 private:
  std::unique_ptr<Link> link_;
};

}  // namespace configurator
