#include "configurator/transfer/blankfiles.h"

#include "configurator/configurations/datafiles.h"
#include "configurator/configurations/seal.h"

namespace configurator {
namespace {

using platform::Record;
using platform::RecordFile;

void create(const Session& session, const DataFile& description, const Record& header, const Record& item, int items) {
  constexpr int firstItem = 3;  // where the header still ends in blanks, as the items begin
  RecordFile file = RecordFile::create(description.path(session));
  file.setAt(0, header);
  for (int number = 0; number < items; ++number)
    file.setRecord(firstItem + number, item);
  seal(file, description.stampPlace(session));
  file.save();
}

void createTexts(const Session& session, const DataFile& description, const Record& item, int items) {
  Record header(154);
  beginHeader(header, session.facts.ModelloCollegato);
  header.setText(16, 16, u"-----");
  header.setText(46, 5, QString::number(items));
  header.setReal(description.stampPlace(session), now());
  header.setText(123, 31, u"");
  create(session, description, header, item, items);
}

}  // namespace

void createLevels(Session& session) {
  constexpr int levels = 60;
  Record header(104);
  beginHeader(header, session.ModelloCorrente);
  header.setText(46, 3, u"100");
  header.setText(61, 3, u"8");  // the highest level
  header.setText(64, 40, u"");
  Record level(50, ' ');
  level.setText(42, 2, u"7");
  create(session, datafiles::levels, header, level, levels);
}

void createVariants(Session& session) {
  Record variant(75, ' ');
  variant.setText(37, 2, u"0");
  createTexts(session, datafiles::variants, variant, 50);
}

void createTables(Session& session) {
  const Record table(QByteArray(69, ' ') + '\0' + QByteArray(5, ' '));
  createTexts(session, datafiles::tables, table, 100);
}

}  // namespace configurator
