#include "engine/documentFile/DocumentFile.h"
#include <algorithm>
#include <fstream>
#include <map>
#include "engine/document/FailuresAccessor.h"
#include "engine/documentFile/changedRows.h"
#include "engine/documentFile/endless.h"
#include "engine/documentFile/History.h"
#include "engine/documentFile/rows.h"
#include "runtime/files/copyBytes.h"

namespace Vantrel::Engine {

// A later version may add tables, and changes none of these: so this one knows its files.
static constexpr const char* kTables[] = {
    "CREATE TABLE document(format INTEGER, next INTEGER, identity BLOB, episodes BLOB, digest BLOB)",
    "CREATE TABLE class(id INTEGER PRIMARY KEY, name BLOB, fields BLOB)",
    "CREATE TABLE element(id INTEGER PRIMARY KEY, class INTEGER, data BLOB)",
    "CREATE TABLE reference(data BLOB, digest BLOB)",  // which others may change: see OutsideFiles
    "CREATE TABLE preview(picture BLOB)"};             // a PNG
static constexpr const char* kShared[] = {             // of central models
    "CREATE TABLE share(id INTEGER PRIMARY KEY, version INTEGER, creator BLOB, changer BLOB)",
    "CREATE TABLE given(next INTEGER)",  // the ids that others have got
    History::kTable};

// Runs f, whose exceptions name the file.
template<class F> static auto about(const std::string& path, F f) {
  const auto named = [&](const std::exception& x) { return path + ": " + x.what(); };
  try {
    return f();
  } catch (const InvalidDataStreamException& x) {
    throw InvalidDataStreamException(named(x));
  } catch (const FileAccessException& x) { throw FileAccessException(named(x)); }
}

std::string DocumentFile::write(const ADocument& document, Database& db, const std::string& path) {
  // Each page is a call to the system, but each table has at least one: a family would be mostly empty pages.
  const bool isSmall = document.elements().nextId() < 1000;
  db.run(isSmall ? "PRAGMA page_size=1024" : "PRAGMA page_size=16384");
  db.run("PRAGMA journal_mode=OFF; PRAGMA synchronous=OFF; BEGIN");  // nobody sees this file before it is complete
  for (const char* table : kTables) db.run(table);
  Digest digest;
  std::vector<bool> described(ARuntimeClass::all().size());
  Statement classRow(db, "INSERT INTO class VALUES(?, ?, ?)"), row(db, "INSERT INTO element VALUES(?, ?, ?)");
  const auto add = [&](const ARuntimeClass& c) {
    described[c.number] = true;
    const std::string fields = describe(c);
    digest.add(Digest::Class, c.number, 0, c.name, fields);
    classRow.run(c.number, std::string_view(c.name), std::string_view(fields));
  };
  Writer data;
  document.elements().each([&](const Element& e) {
    const ARuntimeClass& c = e.getRuntimeClass();
    if (!described[c.number]) add(c);
    data.bytes().clear();
    writeFields(e, data);
    digest.add(Digest::Element, e.id().get_IntegerValue(), c.number, data.bytes());
    row.run(e.id().get_IntegerValue(), c.number, data.bytes());
  });
  writeHead(document, db, path, digest);
  db.run("COMMIT");
  return stateOf(db);
}

// What is no row of an element or a class. The digest is that of all these rows.
void DocumentFile::writeHead(const ADocument& document, const Database& db, const std::string& path, Digest digest) {
  const int next = document.elements().nextId();
  const std::string_view identity(reinterpret_cast<const char*>(document.names_.document.bytes()), 16);
  Writer episodes;
  for (const Episode& e : document.names_.episodes()) episodes.put(e);
  digest.add(Digest::Document, kFormat, next, identity, episodes.bytes());
  Statement(db, "INSERT INTO document VALUES(?, ?, ?, ?, ?)")
      .run(kFormat, next, identity, episodes.bytes(), digest.bytes());
  // Those who share a model name outside files alike, wherever their copies lie.
  setOutsideFiles(db, OutsideFiles::of(document, document.table_.moreIds ? "" : path));
  if (!document.file.preview.empty())
    Statement(db, "INSERT INTO preview VALUES(?)").run(std::string_view(document.file.preview));
}

// With more changes, all can as well be written.
std::vector<CommittedStep> DocumentFile::stepsOf(const ADocument& document) {
  return latestSteps(document.history_, std::size_t(document.elements().nextId()) / 20);
}

// What a document keeps for itself may change outside of transactions, as what a local copy knows of its central model.
static std::vector<ElementId> withOwnNotes(const ADocument& document, std::vector<ElementId> ids) {
  for (const auto& c : ARuntimeClass::all())
    if (const auto* own = cast<InternalElement>(c->prototype.ptr()); own && own->staysBehind())
      document.elements().each(*c, [&](const Element& e) { ids.push_back(e.id()); });
  return ids;
}

// After a few changes: a copy of the document's own file, in which their rows are written anew. All rows are read
// again, so no damage of the old file gets into the new one. Empty: it must be written as a whole.
std::string DocumentFile::rewrite(ADocument& document, const std::string& fresh) {
  const LastSave& own = document.overview<LastSave>();
  if (own.state.empty() || own.state != document.file.state) return {};
  const auto ids = changedBetween(own.steps, stepsOf(document));
  if (!ids) return {};
  try {
    if (!copyBytes(document.file.path, fresh)) refuseFile("it cannot be copied");
    const Database db = Database::fresh(fresh);
    db.run("PRAGMA journal_mode=OFF; PRAGMA synchronous=OFF; BEGIN");  // nobody sees this file before it is complete
    if (stateOf(db) != own.state) refuseFile("it is another one");
    Digest digest;
    {
      Statement head(db, "SELECT format, next, identity, episodes, digest FROM document");
      head.step();
      digest = Digest(head.bytes(4));
      digest.drop(Digest::Document, head.number(0), head.number(1), head.bytes(2), head.bytes(3));
    }
    writeChanged(document, db, withOwnNotes(document, *ids), digest);
    db.run("DELETE FROM document; DELETE FROM preview");
    writeHead(document, db, document.file.path, digest);
    requireWhole(db);
    db.run("COMMIT");
    return stateOf(db);
  } catch (const std::exception&) {
    std::filesystem::resize_file(fresh, 0);
    return {};
  }
}

void DocumentFile::writeShared(const ADocument& document, Database& db) {
  write(document, db, {});
  for (const char* table : kShared) db.run(table);
  Statement(db, "INSERT INTO given VALUES(?)").run(document.elements().nextId());
}

// --- the list of outside files

static std::string digestOf(std::string_view references) {
  Digest digest;
  digest.add(Digest::References, 0, 0, references);
  return std::string(digest.bytes());
}

void DocumentFile::setOutsideFiles(const Database& db, const OutsideFiles& files) {
  const std::string data = files.toBytes();
  Statement(db, "DELETE FROM reference").run();
  Statement(db, "INSERT INTO reference VALUES(?, ?)").run(std::string_view(data), std::string_view(digestOf(data)));
}

OutsideFiles DocumentFile::outsideFiles(const Database& db) {
  Statement row(db, "SELECT data, digest FROM reference");
  if (!row.step() || row.bytes(1) != digestOf(row.bytes(0)))
    refuseFile("its list of outside files does not say what was written");
  return OutsideFiles::fromBytes(row.bytes(0));
}

OutsideFiles DocumentFile::outsideFiles(const std::string& path) {
  return about(path, [&] {
    const Database db = Database::ofFile(path);
    requireReadable(db);
    return outsideFiles(db);
  });
}

void DocumentFile::setOutsideFiles(const std::string& path, const OutsideFiles& files) {
  if (isCentral(path)) {  // others have it open
    const Database db = Database::shared(path);
    Atomic change(db);
    about(path, [&] { requireReadable(db); });
    setOutsideFiles(db, files);
    return change.commit();
  }
  requireReadable(path);
  replaceFile(path, [&](const std::string& fresh) {
    about(path, [&] {
      if (!copyBytes(path, fresh)) refuseFile("it cannot be copied");
      const Database db = Database::fresh(fresh);
      db.run("PRAGMA journal_mode=OFF; PRAGMA synchronous=OFF");  // nobody sees this file before it is complete
      setOutsideFiles(db, files);
    });
  });
}

// --- what a file says, in short

std::string DocumentFile::stateOf(const Database& db) {
  std::string state;  // a text: others keep it as a value
  const auto add = [&](const char* digest) {
    if (Statement row(db, digest); row.step()) state += std::to_string(Digest(row.bytes(0)).sum()) + ' ';
  };
  requireTables(db);
  add("SELECT digest FROM document");
  add("SELECT digest FROM reference");
  return state;
}

std::string DocumentFile::stateOf(const std::string& path) {
  try {
    return stateOf(Database::ofFile(path));
  } catch (const IOException&) { return {}; }
}

bool DocumentFile::isCentral(const std::string& path) {
  try {
    return Database::isShared(path);
  } catch (const IOException&) { return false; }
}

std::string DocumentFile::fill(const ADocument& document, const std::string& fresh, const std::string& path) {
  return about(path, [&] {
    Database db = Database::fresh(fresh);
    return write(document, db, path);
  });
}

bool DocumentFile::save(const ADocument& document, const std::string& path, Existing existing) {
  return replaceFile(
      path, [&](const std::string& fresh) { fill(document, fresh, path); }, existing);
}

void DocumentFile::open(ADocument& document, const std::string& path) {
  about(path, [&] { read(document, Database::ofFile(path)); });
}

// --- the document's own file

void DocumentFile::openOwn(ADocument& document, const std::string& path) {
  document.file.state = about(path, [&] { return read(document, Database::ofFile(path)); });
  document.file.path = path;
  document.file.place = followLinks(path);
  document.file.wasReadOnly = isReadOnly(path);
}

// A damaged document is none that anybody could lose, and saving mends it. Whatever else lies there is somebody's.
static bool holdsSomethingElse(const std::string& path) {
  static constexpr std::string_view begin = "SQLite format 3";
  char found[begin.size()];
  std::ifstream file(path, std::ios::binary);
  return file.read(found, sizeof found) && std::string_view(found, sizeof found) != begin;
}

static bool isOfLaterVersion(const std::string& path) {
  try {
    DocumentFile::requireTables(Database::ofFile(path));
    return false;
  } catch (const NewerFile&) { return true; } catch (const IOException&) {
    return false;
  }
}

// Another program may have the same document open, and others may write in its folder. Asked while nobody else can
// write the file.
void DocumentFile::requireUnchanged(const ADocument& document) {
  const auto refuse = [&](const std::string& what) {
    throw FileAccessException(what + " since it was opened here. Save the document under another name.");
  };
  if (followLinks(document.file.path) != document.file.place)
    refuse("The path " + document.file.path + " has been led to another file");
  const std::string found = stateOf(document.file.path);  // empty: it is gone, or holds no document that we can read
  if (found.empty() && isOfLaterVersion(document.file.path))
    refuse("A later version has saved the file " + document.file.path);
  if (found.empty() && holdsSomethingElse(document.file.path))
    refuse("Somebody has put another file in the place of " + document.file.path);
  if (!found.empty() && found != document.file.state) refuse("Somebody else has saved the file " + document.file.path);
}

bool DocumentFile::saveCommitted(ADocument& document, const std::string& path, Existing existing, bool rename) {
  about(path, [&] { Database::placeOfNew(followLinks(path) + ".saving"); });   // before all the work
  if (!document.hasOpenScope()) document.application().drawPreview(document);  // else it is not as it was committed
  bool saved = false;
  std::string state;
  const auto make = [&](const std::string& fresh) {
    if (isCentral(path)) throw InvalidOperationException("The file " + path + " is a central model: others use it.");
    const bool isOwn = existing == Existing::Known && path == document.file.path;
    if (isOwn) requireUnchanged(document);
    state = isOwn ? rewrite(document, fresh) : std::string();
    if (state.empty()) state = fill(document, fresh, path);
  };
  document.interrupted([&] { saved = replaceFile(path, make, existing); });
  if (!saved) return false;
  if (rename) document.file.path = path;
  if (path == document.file.path) {
    document.file.place = followLinks(path);
    document.file.state = state;
    document.history_.save();
    document.file.wasReadOnly = false;
    LastSave& own = document.overview<LastSave>();
    own.state = state, own.steps = stepsOf(document);
  }
  return true;
}

void DocumentFile::openTemplate(ADocument& document, const std::string& path) {
  const Tarsil::Guid identity = document.identity();
  open(document, path);
  document.names_.document = identity;
  document.names_.setEpisodes({{Tarsil::Guid::NewGuid(), 0}});  // its elements are no longer those of the template
  document.each<InternalElement>([&](const InternalElement& e) {
    if (e.staysBehind()) leaveOut(document, e.id());
  });
  document.table_.moreIds = nullptr;
  document.table_.setIds({document.table_.nextId()});
}

std::string DocumentFile::image(const ADocument& document) {
  Database db(":memory:", SQLITE_OPEN_READWRITE);
  write(document, db, {});
  return db.image();
}

void DocumentFile::openImage(ADocument& document, const std::string& image) {
  Database db(":memory:", SQLITE_OPEN_READWRITE);
  db.show(image);
  read(document, db);
}

// All of ours are there, and others beside them.
static bool isOfLaterVersion(const std::vector<std::string>& tables) {
  return std::ranges::all_of(kTables, [&](const char* own) { return std::ranges::count(tables, own) == 1; });
}
void DocumentFile::requireTables(const Database& db) {
  std::vector<std::string> tables;
  for (Statement table(db, "SELECT sql FROM main.sqlite_schema"); table.step();) tables.emplace_back(table.bytes(0));
  const auto own = tables.begin() + std::ptrdiff_t(std::min(tables.size(), std::size(kTables)));
  if (!std::equal(tables.begin(), own, std::begin(kTables), std::end(kTables)) ||
      (own != tables.end() && !std::equal(own, tables.end(), std::begin(kShared), std::end(kShared)))) {
    if (isOfLaterVersion(tables)) throw NewerFile();
    throw InvalidDataStreamException("The file holds no document, or one of another version.");
  }
}

void DocumentFile::requireReadable(const Database& db) {
  requireTables(db);
  Statement head(db, "SELECT format FROM document");
  if (!head.step()) refuseFile("it has no beginning");
  if (head.number(0) > kFormat) throw NewerFile();
  if (head.number(0) < kFirstFormat)
    throw InvalidDataStreamException(
        "The file was written by an earlier version, whose files cannot be read any more.");
}

void DocumentFile::requireDocument(const std::string& path, const std::string& name) {
  about(name.empty() ? path : name, [&] { requireTables(Database::ofFile(path)); });
}
void DocumentFile::requireReadable(const std::string& path) {
  about(path, [&] { requireReadable(Database::ofFile(path)); });
}

void DocumentFile::requireWhole(const Database& db) {
  Statement head(db, "SELECT format, next, identity, episodes, digest FROM document");
  if (!head.step()) refuseFile("it has no beginning");
  Digest digest;
  digest.add(Digest::Document, head.number(0), head.number(1), head.bytes(2), head.bytes(3));
  for (Statement row(db, "SELECT id, name, fields FROM class"); row.step();)
    digest.add(Digest::Class, row.number(0), 0, row.bytes(1), row.bytes(2));
  for (Statement row(db, "SELECT id, class, data FROM element"); row.step();)
    digest.add(Digest::Element, row.number(0), row.number(1), row.bytes(2));
  if (head.bytes(4) != digest.bytes()) refuseFile("it does not say what was written");
}

// What nobody can understand is damaged as a rule, and no work of a newer version.
std::string DocumentFile::read(ADocument& document, const Database& db) {
  db.run("BEGIN");  // a central model stays as it is until all is read
  requireTables(db);
  try {
    return readRows(document, db);
  } catch (const InvalidDataStreamException&) {
    requireWhole(db);
    throw;
  }
}

std::string DocumentFile::readRows(ADocument& document, const Database& db) {
  requireReadable(db);
  const OutsideFiles outside = outsideFiles(db);
  Statement head(db, "SELECT format, next, identity, episodes, digest FROM document");
  head.step();
  const int next = head.number(1);
  Digest digest;
  digest.add(Digest::Document, head.number(0), next, head.bytes(2), head.bytes(3));
  document.names_.document = Reader(head.bytes(2)).get<Tarsil::Guid>();
  std::vector<Episode> episodes;
  for (Reader r(head.bytes(3)); !r.done();) episodes.push_back(r.get<Episode>());
  document.names_.setEpisodes(std::move(episodes));

  const StoredClasses classes(db, digest);
  std::vector<std::string> unread;
  int last = -1;
  for (Statement row(db, "SELECT id, class, data FROM element ORDER BY id"); row.step();) {
    const int id = row.number(0), number = row.number(1);
    digest.add(Digest::Element, id, number, row.bytes(2));
    const ARuntimeClass* c = classes.find(number);
    if (id <= last || id >= next || !c) refuseFile("an element has no valid id or class");
    last = id;
    try {
      document.load(classes.read(number, row.bytes(2)), ElementId(id));
    } catch (const NewerFile&) { throw; } catch (const ApplicationException& x) {
      unread.push_back(c->name + " " + std::to_string(id) + ": " + x.what());
    }
  }
  if (head.bytes(4) != digest.bytes()) refuseFile("it does not say what was written");
  document.table_.setIds({next});
  lead(document, outside);
  if (Statement row(db, "SELECT picture FROM preview"); row.step()) document.file.preview = row.bytes(0);
  leaveOut(document, std::move(unread));
  if (FailuresAccessor::settle(document) != Err::None) acceptUnfinished(document);
  return stateOf(db);
}

// Outside files where the list desires them.
void DocumentFile::lead(ADocument& document, const OutsideFiles& outside) {
  for (const auto& [id, entry] : outside.entries)
    if (const Element* e = document.find(id))
      if (const OutsideFile* file = outsideFileOf(*e)) const_cast<OutsideFile&>(*file) = entry.desired;
}

// --- what is wrong in a file that says what was written. It is told as warnings, and keeps nobody from the rest

void DocumentFile::leaveOut(ADocument& document, ElementId id) {
  document.table_.place(id) = nullptr;
  document.table_.strikeOff();
}

// A measure out of its limits costs nobody the element: it goes to the nearest.
static void limitMeasures(Element& e) {
  for (const Field& f : e.getRuntimeClass().fields)
    if (f.traits.limit != Limit::None && !f.isPossible(f.of(e))) {
      const Limits& limits = limitsOf[std::size_t(f.traits.limit)];
      double& measure = *static_cast<double*>(f.of(e));
      measure = std::clamp(measure, limits.least, limits.most);
    }
}

// Elements that cannot be read, or hold what may not be in a model.
void DocumentFile::leaveOut(ADocument& document, std::vector<std::string> unread) {
  document.renewal_.note();
  for (ElementId id : document.renewal_.takeImpossible()) {
    const Owner<Element>& place = document.table_.place(id);
    const ARuntimeClass& c = place->getRuntimeClass();
    const auto wrong = std::find_if(c.fields.begin(), c.fields.end(), [&](const Field& f) {
      return f.type->isPossible && !f.type->isPossible(f.of(*place));
    });
    if (wrong == c.fields.end()) {
      limitMeasures(*place);
      continue;
    }
    unread.push_back(c.name + " " + std::to_string(id.get_IntegerValue()) + ": " + wrong->name);
    leaveOut(document, id);
  }
  for (const ElementId id : findEndless(document)) {
    unread.push_back(document.find(id)->getRuntimeClass().name + " " + id.ToString() + ": it hangs on itself");
    leaveOut(document, id);
  }
  if (unread.empty()) return;
  constexpr std::size_t kMost = 20;
  std::string list;
  for (std::size_t i = 0; i < unread.size() && i < kMost; ++i) list += (i ? "; " : "") + unread[i];
  if (unread.size() > kMost) list += "; and " + std::to_string(unread.size() - kMost) + " more";
  FailureMessage message(BuiltInFailures::GeneralFailures::GenericWarning);
  message.setDetail("Elements of the file cannot be read and were left out: " + list);
  warn(document, message);
}

void DocumentFile::acceptUnfinished(ADocument& document) {
  std::map<std::string, std::vector<ElementId>> byReason;
  for (ElementId id : document.unfinished()) {
    std::string why = "They depend on each other in a circle.";
    try {
      document.renewal_.renewOrThrow(*document.find(id));
    } catch (const std::exception& x) { why = x.what(); } catch (...) {
    }
    byReason[why].push_back(id);
  }
  document.renewal_.accept(document.unfinished());
  for (const auto& [why, ids] : byReason) {
    FailureMessage message(BuiltInFailures::RegenFailures::RegenElements);
    message.setFailingElements(ids).setDetail(why);
    warn(document, message);
  }
}

void DocumentFile::warn(ADocument& document, const FailureMessage& message) {
  document.failures_->put(RefPtr(new FailureMessageAccessor(++document.lastFailure_, message)),
                          ADocument::Failures::Posted);
}

}  // namespace Vantrel::Engine
