// A document as a SQLite file: one row for each element, its fields in the order that the table "class" tells. A digest
// over all rows tells whether the file still says what was written.
#pragma once
#include <optional>
#include "engine/documentFile/OutsideFile.h"
#include "runtime/files/replaceFile.h"

namespace Vantrel::Engine {

class Database;
class Digest;
struct CommittedStep;

class DocumentFile {
public:
  static bool save(const ADocument& document, const std::string& path, Existing existing = Existing::Replaced);
  static void open(ADocument& document, const std::string& path);  // into an empty document
  // Throws when the file holds none. The name is that of the file from which it was copied.
  static void requireDocument(const std::string& path, const std::string& name = {});

  // The document's own file: it knows the path from then on.
  static void openOwn(ADocument& document, const std::string& path);
  // The last committed state. With rename the file becomes the document's own. False: there is one that is to be kept.
  static bool saveCommitted(ADocument& document, const std::string& path, Existing existing, bool rename);
  static void openTemplate(ADocument& document, const std::string& path);  // new elements, as those of that file

  // What tells whether a file still says the same. Empty: it holds no document.
  static std::string stateOf(const std::string& path);
  static const std::string& stateOf(const ADocument& document) { return document.file.state; }  // as it knows its file

  // See OutsideFiles. Nothing else changes in that file.
  static OutsideFiles outsideFiles(const std::string& path);
  static void setOutsideFiles(const std::string& path, const OutsideFiles& files);
  static OutsideFiles outsideFiles(const Database& db);
  static void setOutsideFiles(const Database& db, const OutsideFiles& files);

  static bool isCentral(const std::string& path);  // see engine/worksharing
  // Only our own tables may stand in a file: SQLite would calculate whatever a view or a computed column says.
  static void requireTables(const Database& db);
  // Throws as well where another version has written what this one cannot read.
  static void requireReadable(const Database& db);
  static void requireReadable(const std::string& path);
  static void requireWhole(const Database& db);  // throws unless it still says what was written
  static void writeShared(const ADocument& document, Database& db);

  // The same file as bytes, for a document that is kept inside another one.
  static std::string image(const ADocument& document);
  static void openImage(ADocument& document, const std::string& image);

  // Elements that others have made and that cannot be brought up to date keep nobody from work: it is told as a
  // warning.
  static void acceptUnfinished(ADocument& document);

private:
  // Both give the state of the file.
  static std::string write(const ADocument& document, Database& db, const std::string& path);
  static std::vector<CommittedStep> stepsOf(const ADocument& document);
  static std::string rewrite(ADocument& document, const std::string& fresh);
  static void writeHead(const ADocument& document, const Database& db, const std::string& path, Digest digest);
  static std::string read(ADocument& document, const Database& db);
  static std::string readRows(ADocument& document, const Database& db);
  static std::string fill(const ADocument& document, const std::string& fresh, const std::string& path);
  static std::string stateOf(const Database& db);
  static void lead(ADocument& document, const OutsideFiles& outside);
  static void requireUnchanged(const ADocument& document);
  static void leaveOut(ADocument& document, std::vector<std::string> unread);
  static void leaveOut(ADocument& document, ElementId id);
  static void warn(ADocument& document, const FailureMessage& message);
};

}  // namespace Vantrel::Engine
