// A document as a SQLite file: one row for each element, its fields in the order that the table "class" tells. A digest
// over all rows tells whether the file still says what was written.
#pragma once
#include "engine/document/ADocument.h"
#include "runtime/replaceFile.h"

namespace Vantrel::Engine {

class Database;

class DocumentFile {
public:
  static bool save(const ADocument& document, const std::string& path, Existing existing = Existing::Replaced);
  static void open(ADocument& document, const std::string& path);  // into an empty document
  static void requireDocument(const std::string& path);            // throws when the file holds none

  // The document's own file: it knows the path from then on.
  static void openOwn(ADocument& document, const std::string& path);
  // The last committed state. With rename the file becomes the document's own. False: there is one that is to be kept.
  static bool saveCommitted(ADocument& document, const std::string& path, Existing existing, bool rename);
  static void openTemplate(ADocument& document, const std::string& path);  // new elements, as those of that file

  // The same file as bytes, for a document that is kept inside another one.
  static std::string image(const ADocument& document);
  static void openImage(ADocument& document, const std::string& image);

private:
  // Both give the digest, which names what the file says.
  static std::string write(const ADocument& document, Database& db);
  static std::string read(ADocument& document, const Database& db);
  static std::string fill(const ADocument& document, const std::string& fresh, const std::string& path);
  static void requireUnchanged(const ADocument& document);
  static void leaveOut(ADocument& document, std::vector<std::string> unread);
  static void acceptUnfinished(ADocument& document);
  static void warn(ADocument& document, const FailureMessage& message);
};

}  // namespace Vantrel::Engine
