#include <QDirIterator>
#include <QLibrary>

#include "configurator/configurations/archive.h"
#include "installation/tests/installed.h"
#include "memory_tools/image/image.h"
#include "platform/files.h"
#include "platform/testing/testing.h"

namespace trial {
namespace {

using common::Language;

constexpr struct {
  const char* code;
  Program program;
} sources[] = {
    {"launcher", launcher},
    {"portsetup", portSetup},
    {"logo_loader", logoLoader},
    {"memory_tools/transfer", memoryTransfer},
    {"memory_tools/converter", memoryConverter},
    {"plu_manager", pluManager},
    {"keyboard_setup", keyboardSetup},
    {"configurator", configurator},
};

// What the programs write themselves, and what a register puts on a pen drive.
bool comesWithUse(const QString& name) {
  static const QRegularExpression names(
      R"(^((Storico|Note|Ref|Trace|ListaPLUBCR|FiltroDefault|LogoFile|\w*Struct)\.txt|)"
      R"((Config|ConfigBCR|Struct_Client|Ser_conf)\.ini)$)");
  return names.match(name).hasMatch();
}

QStringList matchesIn(const QString& file, const QRegularExpression& pattern) {
  QStringList found;
  for (const QRegularExpressionMatch& match : pattern.globalMatch(QString::fromUtf8(platform::readFile(file))))
    found += match.captured(1);
  return found;
}

QStringList filesBelow(const QString& folder, const QStringList& patterns) {
  QStringList files;
  for (QDirIterator each(folder, patterns, QDir::Files, QDirIterator::Subdirectories); each.hasNext();)
    files += each.next();
  return files;
}

// Names that are joined from parts are not found here: each has its line below, or is opened when a program starts.
QStringList namedFiles(const QString& code) {
  static const QRegularExpression literal(R"-("[/.]*(\w+\.(?:ini|txt|bmp|jpg|png|xml|msk|def|mes|html|chm))")-");
  const QString folder = platform::testing::inSource(code);
  QStringList names;
  for (const QString& file : filesBelow(folder, {"*.cpp", "*.h"}))
    if (!file.mid(folder.size()).contains("/tests/"))
      names += matchesIn(file, literal);
  names.removeIf(comesWithUse);
  names.removeDuplicates();
  return names.replaceInStrings(".chm", ".html");
}

bool isInstalled(const QString& name, const QString& folder) {
  const auto isIn = [&name](const QString& place) { return platform::fileExists(place + u'/' + name); };
  const auto isTranslated = [&](Language language) {
    return isIn(folder + "/Lingua/" + common::languageFolderName(language));
  };
  return isIn(folder) || isIn(folder + "/FiltriFileBCR") || isIn(sharedInstallation().path({})) ||
         std::ranges::all_of(common::languages, isTranslated);
}

QString folderOf(const Program& program) {
  return QFileInfo(sharedInstallation().programPath(program)).path();
}

QString namedButNotInstalled() {
  QStringList missing;
  for (const auto& [code, program] : sources)
    for (const QString& name : namedFiles(code))
      if (!isInstalled(name, folderOf(program)))
        missing += name;
  return missing.join(u' ');
}

// Each quoted text in a program's code that ends like the name of a file, such as "Scontrino.bmp", must be an installed
// file. A file that a program or a register makes later belongs into comesWithUse().
TEST(InstalledFiles, AreAllThatTheCodeNames) {
  EXPECT_EQ(namedButNotInstalled(), "");
}

// Takes one file out of each folder in turn. namedButNotInstalled(), which looks for all files that the programs' code
// names, must find that this one is missing.
TEST(InstalledFiles, AreReportedWhenMissingInAnyFolder) {
  for (const char* name : {"Versione.txt", "Tranzo/track.xml", "Dabrino/dabrinoEng.html", "Zizerivizozir/Scontrino.bmp",
                           "Zizerivizozir/Lingua/FRA/HelpTAS02.txt", "Zizerivizozir/FiltriFileBCR/M_Corvanta.def"}) {
    const WithoutFile removed(name);
    EXPECT_EQ(namedButNotInstalled(), QFileInfo(name).fileName());
  }
}

// As long as this lives, the configurator's own code works in its installed folder.
class InConfiguratorsFolder {
 public:
  InConfiguratorsFolder() { platform::setProgramFolder(folderOf(configurator)); }
  ~InConfiguratorsFolder() { platform::setProgramFolder({}); }
  InConfiguratorsFolder(const InConfiguratorsFolder&) = delete;
  InConfiguratorsFolder& operator=(const InConfiguratorsFolder&) = delete;
};

// Each language has files of its own. read() throws if one of them is missing.
TEST(InstalledFiles, GiveTheConfiguratorItsTextsInEachLanguage) {
  const InConfiguratorsFolder worksThere;
  for (const Language language : common::languages)
    EXPECT_NO_THROW(::configurator::Texts().read(language)) << common::languageCode(language).toStdString();
}

// A new configuration is copied from the default one of its model and language. A folder whose model is unknown has no
// configuration.
TEST(InstalledFiles, GiveTheConfiguratorADefaultForEachModelAndLanguage) {
  const InConfiguratorsFolder worksThere;
  for (const Language language : common::languages) {
    for (const common::RegisterModel& model : common::configurableModels()) {
      const ::configurator::Session session(model.name, language);
      if (const QString name = defaultConfigurationName(session); !name.isEmpty()) {
        const bool isThere = compareModelCodeFile(session, ::configurator::configurationFolder(name)) !=
                             ::configurator::ModelMatch::Unknown;
        EXPECT_TRUE(isThere) << name.toStdString();
      }
    }
  }
}

TEST(InstalledFiles, GiveTheConfiguratorItsFolderForPenDrives) {
  EXPECT_TRUE(platform::folderExists(folderOf(configurator) + "/ClientiUsb"));
}

// Both memory tools work with two families of registers, BREVIX and ARVO, and need a file for each, the map of its
// memory.
TEST(InstalledFiles, GiveTheMemoryToolsTheirMaps) {
  for (const Program& program : {memoryTransfer, memoryConverter})
    for (const QString& family : {memory_tools::brevix, memory_tools::arvo})
      EXPECT_TRUE(platform::fileExists(folderOf(program) + u'/' + memory_tools::mapFileName(family)))
          << program.name << " lacks the map of the family " << family.toStdString();
}

// The library must have the function with which the logo loader converts pictures.
TEST(InstalledFiles, GiveTheLogoLoaderItsLibrary) {
  EXPECT_NE(QLibrary::resolve(folderOf(logoLoader) + "/logos", "bmp_2bim"), nullptr);
}

// An installation replaces a file that is older than its own, but not the settings of the user, which are from 2001
// here. Without the lists of machines and languages, they are of no use.
TEST(InstalledFiles, LeaveTheUsersSettingsAloneWhenANewerVersionComes) {
  const QByteArray change = "[PORT SETTING]\r\nPORT=COM4\r\n";
  for (const char* name : {"TolvIta.ini", "TolvLang.ini"}) {
    const QString path = sharedInstallation().path(name);
    const QByteArray shipped = platform::readFile(path);
    platform::writeFile(path, shipped + change);
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    ASSERT_TRUE(file.setFileTime(QDate(2001, 1, 1).startOfDay(), QFileDevice::FileModificationTime));
    sharedInstallation().install();
    EXPECT_EQ(platform::readFile(path), shipped + change) << name;

    platform::writeFile(path, change);
    sharedInstallation().install();
    EXPECT_EQ(platform::readFile(path), shipped) << name;
  }
}

TEST(InstalledFiles, AreNoLinksToOtherPlaces) {
  const QDir::Filters all = QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot;
  for (QDirIterator each(sharedInstallation().path({}), all, QDirIterator::Subdirectories); each.hasNext();)
    EXPECT_FALSE(each.nextFileInfo().isSymLink()) << each.filePath().toStdString();
}

// The help of a program is an HTML page for each of its languages. A section begins with a heading.
TEST(InstalledHelp, HasAsManySectionsInEachLanguage) {
  for (const auto& [code, program] : sources) {
    if (program.section == nullptr)  // the launcher's folder holds all the others
      continue;
    QSet<qsizetype> sectionCounts;
    for (const QString& page : filesBelow(folderOf(program), {"*.html"}))
      sectionCounts += platform::readFile(page).count("<h2");
    EXPECT_EQ(sectionCounts.size(), 1) << code << ": the pages differ in their number of sections";
  }
}

}  // namespace
}  // namespace trial
