/*
 * Stores a document in three SQLite tables and brings it back. One writer fills either a file or a
 * database in memory, and one reader serves own files, templates and images, so both must agree on
 * the columns, the layout of the bytes and what the digest takes in. Reading checks the tables,
 * goes through head row, classes and elements, compares the digest, and only then leaves out
 * impossible elements and regenerates. Saving fills a fresh file that replaceFile puts in place.
 * For its own file a document remembers the digest, to notice when another program has saved in
 * between.
 */
#include "engine/document/DocumentFile.h"
#include <algorithm>
#include <map>
#include "engine/document/Database.h"
#include "engine/document/Digest.h"
#include "engine/document/FailuresAccessor.h"
#include "runtime/Archive.h"

namespace Vantrel::Engine {

static constexpr int kFormat = 2;  // 1: fields had no form
// A file is also recognised by these texts: requireTables compares them, in this order, with what
// SQLite has kept. A changed blank or column name makes existing files unreadable here.
static constexpr const char* kTables[] = {
    "CREATE TABLE document(format INTEGER, next INTEGER, identity BLOB, episodes BLOB, digest BLOB)",
    "CREATE TABLE class(id INTEGER PRIMARY KEY, name BLOB, fields BLOB)",
    "CREATE TABLE element(id INTEGER PRIMARY KEY, class INTEGER, data BLOB)"};

[[noreturn]] static void refuse(const std::string& why) {
  throw InvalidDataStreamException("The file is damaged: " + why + ".");
}

// Runs f, whose exceptions name the file.
template<class F> static auto about(const std::string& path, F f) {
  const auto named = [&](const std::exception& x) { return path + ": " + x.what(); };
  try {
    return f();
  } catch (const InvalidDataStreamException& x) {
    // Thrown anew as the same type, so that handlers further out still tell damage from lack of
    // access. Other exceptions pass without the path.
    throw InvalidDataStreamException(named(x));
  } catch (const FileAccessException& x) { throw FileAccessException(named(x)); }
}

// Digests a class when it is first met and the document last, while read begins with the document.
// The digest therefore must not depend on the order in which rows are added.
std::string DocumentFile::write(const ADocument& document, Database& db) {
  // Comes before the tables, because SQLite settles the page size once the database has content.
  db.run("PRAGMA page_size=16384");                                  // each page is a call to the system
  db.run("PRAGMA journal_mode=OFF; PRAGMA synchronous=OFF; BEGIN");  // nobody sees this file before it is complete
  for (const char* table : kTables) db.run(table);
  Digest digest;
  std::vector<bool> described(ARuntimeClass::all().size());
  // Prepared once for all rows, and only now: SQLite looks up the tables while it prepares.
  Statement classRow(db, "INSERT INTO class VALUES(?, ?, ?)"), row(db, "INSERT INTO element VALUES(?, ?, ?)");
  // Runs when the first element of a class turns up, so the file describes just the classes that
  // it uses. The order of fields here is also the order of the values in the data of each element.
  const auto describe = [&](const ARuntimeClass& c) {
    described[c.number] = true;
    Writer fields;
    for (const Field& f : c.fields) {
      fields.put(std::string_view(f.name));
      fields.put(f.type->size);
      fields.put(f.type->form);
    }
    digest.add(Digest::Class, c.number, 0, c.name, fields.bytes());
    classRow.run(c.number, std::string_view(c.name), fields.bytes());
  };
  Writer data;
  document.elements().each([&](const Element& e) {
    const ARuntimeClass& c = e.getRuntimeClass();
    if (!described[c.number]) describe(c);
    data.bytes().clear();
    for (const Field& f : c.fields) {
      const std::size_t at = data.bytes().size();
      // A type of fixed size needs no length: readers know it from the class row.
      if (f.type->size) {
        f.type->write(f.of(e), data);
        continue;
      }
      data.put(std::uint32_t(0));  // the length, so that a reader can skip the value
      f.type->write(f.of(e), data);
      // With at = 10 and a value of 5 bytes the data now ends at 19, and 19 - 10 - 4 = 5 goes into
      // the four bytes at 10. An offset is kept instead of a pointer, as the buffer may move while
      // it grows.
      const auto length = std::uint32_t(data.bytes().size() - at - sizeof(std::uint32_t));
      std::memcpy(data.bytes().data() + at, &length, sizeof length);
    }
    digest.add(Digest::Element, e.id().get_IntegerValue(), c.number, data.bytes());
    row.run(e.id().get_IntegerValue(), c.number, data.bytes());
  });
  // Lies above the ids of deleted elements, too. read refuses elements whose id is not below it.
  const int next = document.elements().nextId();
  const std::string_view identity(reinterpret_cast<const char*>(document.identity_.bytes()), 16);
  Writer episodes;
  for (const Episode& e : document.episodes_) episodes.put(e);
  digest.add(Digest::Document, kFormat, next, identity, episodes.bytes());
  Statement(db, "INSERT INTO document VALUES(?, ?, ?, ?, ?)")
      .run(kFormat, next, identity, episodes.bytes(), digest.bytes());
  db.run("COMMIT");
  return std::string(digest.bytes());
}

// Writes to fresh but lets errors name path, the file that was asked for.
std::string DocumentFile::fill(const ADocument& document, const std::string& fresh, const std::string& path) {
  return about(path, [&] {
    Database db(fresh, SQLITE_OPEN_READWRITE);
    return write(document, db);
  });
}

// Leaves the document's path, digest and saved state alone, and does not look for changes by
// others: saveCommitted does both.
bool DocumentFile::save(const ADocument& document, const std::string& path, Existing existing) {
  return replaceFile(
      path, [&](const std::string& fresh) { fill(document, fresh, path); }, existing);
}

void DocumentFile::open(ADocument& document, const std::string& path) {
  about(path, [&] { read(document, Database::ofFile(path)); });
}

// --- the document's own file

void DocumentFile::openOwn(ADocument& document, const std::string& path) {
  // Path and digest are set only after reading has succeeded, since read throws for a file that it
  // refuses.
  document.ownDigest_ = about(path, [&] { return read(document, Database::ofFile(path)); });
  document.path_ = path;
  document.readOnlyFile_ = isReadOnly(path);
}

// Another program may have the same document open. Asked while nobody else can write the file.
void DocumentFile::requireUnchanged(const ADocument& document) {
  // Stays empty when there is no file or no row, and then nothing is in the way. Otherwise digests
  // are compared, not times: a save elsewhere that wrote the same content is no conflict.
  std::string found;
  try {
    const Database db = Database::ofFile(document.path_);
    if (Statement row(db, "SELECT digest FROM document"); row.step()) found = row.bytes(0);
  } catch (const FileAccessException&) {}  // it is gone, or holds nothing that anybody could lose
  if (!found.empty() && found != document.ownDigest_)
    throw FileAccessException("Somebody else has saved the file " + document.path_ +
                              " since it was opened here. Save the document under another name.");
}

bool DocumentFile::saveCommitted(ADocument& document, const std::string& path, Existing existing, bool rename) {
  bool saved = false;
  std::string digest;
  // The check belongs in here and not ahead of replaceFile: another program could save between an
  // early check and the replacing.
  const auto make = [&](const std::string& fresh) {
    if (path == document.path_) requireUnchanged(document);
    digest = fill(document, fresh, path);
  };
  document.interrupted([&] { saved = replaceFile(path, make, existing); });
  if (!saved) return false;
  // Must precede the comparison below, so that a renamed document counts as saved. A copy to
  // another path without rename leaves savedState_ and the digest as they were.
  if (rename) document.path_ = path;
  if (path == document.path_) {
    document.ownDigest_ = digest;
    document.savedState_ = document.committedState();
    document.readOnlyFile_ = false;
  }
  return true;
}

void DocumentFile::openTemplate(ADocument& document, const std::string& path) {
  // read puts the identity of the file in its place, but the new document has to keep its own.
  const Tarsil::Guid identity = document.identity();
  open(document, path);
  document.identity_ = identity;
  document.episodes_ = {{Tarsil::Guid::NewGuid(), 0}};  // its elements are no longer those of the template
}

std::string DocumentFile::image(const ADocument& document) {
  Database db(":memory:", SQLITE_OPEN_READWRITE);
  write(document, db);
  return db.image();
}

void DocumentFile::openImage(ADocument& document, const std::string& image) {
  Database db(":memory:", SQLITE_OPEN_READWRITE);
  db.show(image);
  read(document, db);
}

// Only our own tables may stand there: SQLite would calculate whatever a view or a computed column says.
static void requireTables(const Database& db) {
  // Has to run before other queries on the file. The number of entries is compared as well, so an
  // additional view, index or trigger is refused, and so is a database without tables.
  std::vector<std::string> tables;
  for (Statement table(db, "SELECT sql FROM sqlite_schema"); table.step();) tables.emplace_back(table.bytes(0));
  if (!std::equal(tables.begin(), tables.end(), std::begin(kTables), std::end(kTables)))
    throw InvalidDataStreamException("The file holds no document, or one of a newer version.");
}

void DocumentFile::requireDocument(const std::string& path) { requireTables(Database::ofFile(path)); }

namespace {
struct StoredField {
  const Field* field;  // null when this version does not know it, or means something else by it
  std::uint32_t size;
};
// Its index in the list is the class number of the file, which may differ from the number here. A
// number without a row leaves known null.
struct StoredClass {
  const ARuntimeClass* known = nullptr;
  std::vector<StoredField> fields;
};
}  // namespace

static std::vector<StoredClass> readClasses(const Database& db, int format, Digest& digest) {
  std::vector<StoredClass> classes;
  for (Statement row(db, "SELECT id, name, fields FROM class ORDER BY id"); row.step();) {
    const int id = row.number(0);
    const std::string_view name = row.bytes(1), fields = row.bytes(2);
    digest.add(Digest::Class, id, 0, name, fields);
    // Ids ascend, so each must lie beyond the last: after 3 the list has 4 places, and 7 makes it
    // 8, with 4 to 6 left unknown. The upper limit bounds what a damaged number can allocate.
    if (id < int(classes.size()) || id > 65535) refuse("a class has no valid number");
    classes.resize(id + 1);
    StoredClass& c = classes.back();
    c.known = ARuntimeClass::find(name);
    // Ends the whole reading, unlike a single element that cannot be read.
    if (!c.known || !c.known->prototype)
      throw InvalidDataStreamException("The file holds elements of the class " + std::string(name) +
                                       ", which this version does not know.");
    for (Reader r(fields); !r.done();) {
      const std::string_view name = r.text();
      const auto size = r.get<std::uint32_t>();
      // The widths must match what write puts. Files of format 1 give form 0, and then name and
      // size decide alone.
      const int form = format > 1 ? r.get<std::uint8_t>() : 0;
      const Field* field = nullptr;
      // Without a match the field stays null but keeps its stored size. A value of 8 bytes whose
      // name now stands for 4 is thus stepped over, and the element keeps what create gave it.
      for (const Field& f : c.known->fields)
        if (name == f.name && size == f.type->size && (form == 0 || form == f.type->form)) field = &f;
      c.fields.push_back({field, size});
    }
  }
  return classes;
}

static Owner<Element> readElement(const StoredClass& c, std::string_view bytes) {
  Owner<Element> e = c.known->create();
  Reader data(bytes);
  for (const StoredField& f : c.fields) {
    // Each value gets a reader over its own bytes, so a type that reads less than was stored does
    // not shift the fields behind it.
    Reader value(data.take(f.size ? f.size : data.get<std::uint32_t>()));
    if (f.field) f.field->type->read(f.field->of(*e), value);
  }
  return e;
}

// Fills the document before the digest is known to agree, so an exception leaves it partly filled.
std::string DocumentFile::read(ADocument& document, const Database& db) {
  requireTables(db);
  Statement head(db, "SELECT format, next, identity, episodes, digest FROM document");
  if (!head.step()) refuse("it has no beginning");
  const int format = head.number(0), next = head.number(1);
  // Asked before the classes and elements are interpreted, as a later format may lay out its bytes
  // differently.
  if (format > kFormat) throw NewerFile();
  Digest digest;
  digest.add(Digest::Document, format, next, head.bytes(2), head.bytes(3));
  document.identity_ = Reader(head.bytes(2)).get<Tarsil::Guid>();
  document.episodes_.clear();
  for (Reader r(head.bytes(3)); !r.done();) document.episodes_.push_back(r.get<Episode>());

  const std::vector<StoredClass> classes = readClasses(db, format, digest);
  std::vector<std::string> unread;
  int last = -1;
  for (Statement row(db, "SELECT id, class, data FROM element ORDER BY id"); row.step();) {
    const int id = row.number(0), number = row.number(1);
    digest.add(Digest::Element, id, number, row.bytes(2));
    // With next = 100 the ids 0 to 99 are valid, each once. The class number is checked before it
    // serves as an index.
    if (id <= last || id >= next || number < 0 || number >= int(classes.size()) || !classes[number].known)
      refuse("an element has no valid id or class");
    last = id;
    // An element that fails is noted and the rest goes on. Its row is in the digest already, so
    // the comparison below still holds. NewerFile is passed on and ends the reading.
    try {
      document.load(readElement(classes[number], row.bytes(2)), ElementId(id));
    } catch (const NewerFile&) { throw; } catch (const ApplicationException& x) {
      unread.push_back(classes[number].known->name + " " + std::to_string(id) + ": " + x.what());
    }
  }
  // Possible only now that every row has been added.
  if (head.bytes(4) != digest.bytes()) refuse("it does not say what was written");
  document.table_.reserveIds(next);
  // Comes before regenerating, so that impossible values are gone by then.
  leaveOut(document, std::move(unread));
  if (document.regenerate() != Err::None) acceptUnfinished(document);
  return std::string(digest.bytes());
}

// --- what is wrong in a file that says what was written. It is told as warnings, and keeps nobody from the rest

// Elements that cannot be read, or hold what may not be in a model.
void DocumentFile::leaveOut(ADocument& document, std::vector<std::string> unread) {
  document.noteChanges();
  // Taken and emptied in one step, so that the same ids are not met again later.
  for (ElementId id : std::exchange(document.impossible_, {})) {
    Owner<Element>& place = document.table_.place(id);
    const ARuntimeClass& c = place->getRuntimeClass();
    const auto wrong = std::find_if(c.doubtful.begin(), c.doubtful.end(), [&](const Field& f) {
      return f.type->isPossible && !f.type->isPossible(f.of(*place));
    });
    if (wrong == c.doubtful.end()) continue;  // a measure out of its limits costs nobody the element
    unread.push_back(c.name + " " + std::to_string(id.get_IntegerValue()) + ": " + wrong->name);
    // Deletes the element, as place is its owner. strikeOff only counts: the id stays in the lists
    // of the table, where find gives null for it.
    place = nullptr;
    document.table_.strikeOff();
  }
  if (unread.empty()) return;
  constexpr std::size_t kMost = 20;
  std::string list;
  for (std::size_t i = 0; i < unread.size() && i < kMost; ++i) list += (i ? "; " : "") + unread[i];
  // Of 23 elements 20 are named and "and 3 more" follows; exactly 20 need no such ending.
  if (unread.size() > kMost) list += "; and " + std::to_string(unread.size() - kMost) + " more";
  FailureMessage message(BuiltInFailures::GeneralFailures::GenericWarning);
  message.setDetail("Elements of the file cannot be read and were left out: " + list);
  warn(document, message);
}

// Elements that cannot be brought up to date.
void DocumentFile::acceptUnfinished(ADocument& document) {
  // Gives one warning for each reason, with all elements that share it, instead of one for each
  // element.
  std::map<std::string, std::vector<ElementId>> byReason;
  for (ElementId id : document.unfinished()) {
    // Remains when renewing the element by itself throws nothing, or something that carries no
    // text.
    std::string why = "They depend on each other in a circle.";
    try {
      document.renewOrThrow(*document.find(id));
    } catch (const std::exception& x) { why = x.what(); } catch (...) {
    }
    byReason[why].push_back(id);
    document.ailing_.insert(id);
  }
  for (const auto& [why, ids] : byReason) {
    FailureMessage message(BuiltInFailures::RegenFailures::RegenElements);
    message.setFailingElements(ids).setDetail(why);
    warn(document, message);
  }
  // Emptied last, when each unfinished element has its reason and stands in ailing_.
  document.touched_.clear();
  document.dirty_.clear();
  document.dirtyAlone_.clear();
}

void DocumentFile::warn(ADocument& document, const FailureMessage& message) {
  document.failures_->put(RefPtr(new FailureMessageAccessor(++document.lastFailure_, message)),
                          ADocument::Failures::Posted);
}

}  // namespace Vantrel::Engine
