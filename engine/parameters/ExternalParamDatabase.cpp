/*
 * Reads the shared parameter file into lists of groups and parameters, and changes it by editing
 * its text. Opening reads the whole text in two passes, groups first. Each change goes through
 * save(), which reads the file anew, lets a callback edit the text, reads the edited text as a
 * check, writes it and then takes over its lists. An object in memory is therefore only as fresh
 * as its opening or its last change.
 */
#include "engine/parameters/ExternalParamDatabase.h"
#include <algorithm>
#include <charconv>
#include <filesystem>
#include <fstream>
#include <set>
#include "foundation/letters.h"
#include "foundation/utf8.h"
#include "runtime/files/readFile.h"
#include "runtime/files/replaceFile.h"

namespace Vantrel::Engine {

using namespace Tarsil::DB;

// Goes only into an empty file. It begins with '#', so reading skips it.
static constexpr std::string_view heading = "# Shared parameters\n";
static constexpr int mostGroups = 1'000'000;  // so that there is always a next number

// --- the text

static std::string escaped(const std::string& text) {  // tabs and ends of lines have a meaning of their own
  // The backslash is coded too, or a name that really holds a backslash and a t would come back
  // with a tab.
  std::string out;
  for (const char c : text) {
    const char* code = c == '\t' ? "\\t" : c == '\n' ? "\\n" : c == '\r' ? "\\r" : c == '\\' ? "\\\\" : nullptr;
    code ? out += code : out += c;
  }
  return out;
}
static std::string unescaped(std::string_view text) {
  std::string out;
  for (std::size_t i = 0; i < text.size(); ++i) {
    // A backslash at the very end stands for itself, and one before an unknown letter is dropped:
    // \x gives x.
    if (text[i] != '\\' || i + 1 == text.size()) out += text[i];
    else if (const char c = text[++i]; true) out += c == 't' ? '\t' : c == 'n' ? '\n' : c == 'r' ? '\r' : c;
  }
  return out;
}

// The name comes last because reading takes the whole rest of the line for it.
static std::string lineOf(const ExternalParamGroup& g) {
  return "group\t" + std::to_string(g.groupId) + "\t" + escaped(g.name) + "\n";
}
// The order of the fields must match the order in which readLines() takes them off.
static std::string lineOf(const ExternalParam& p) {
  return "parameter\t" + p.guid.ToString() + "\t" + escaped(p.name) + "\t" + nameOf(p.type) + "\t" +
         std::to_string(p.groupId) + "\t" + (p.userVisible ? "visible" : "hidden") + "\n";
}

static ParameterType typeNamed(std::string_view name) {
  // Tries each number from 0 to 199 and passes over those that are no member, so a type numbered
  // 200 or more would not be found by its name.
  for (int value = 0; value < 200; ++value)
    if (isMember(ParameterType(value)) && nameOf(ParameterType(value)) == name) return ParameterType(value);
  throw ArgumentException("", "");
}
static int numberIn(std::string_view text) {
  int number = 0;
  const auto end = std::from_chars(text.data(), text.data() + text.size(), number);
  // The number must fill the whole field: "12x" stops at the x and throws, as do an empty field
  // and a number too large for an int.
  if (end.ec != std::errc() || end.ptr != text.data() + text.size()) throw ArgumentException("", "");
  return number;
}

void ExternalParamDatabase::read(std::string_view text) {
  readLines(text, "group");
  readLines(text, "parameter");  // whose groups may stand below them
}

void ExternalParamDatabase::readLines(std::string_view text, std::string_view wanted) {
  // Cuts off the part before the end sign and drops both from the rest: "1\tDoors" gives "1" and
  // leaves "Doors". Without an end sign the part is all of the rest, and min() keeps the removal
  // within it.
  const auto next = [](std::string_view& rest, char end) {
    const std::string_view part = rest.substr(0, rest.find(end));
    rest.remove_prefix(std::min(part.size() + 1, rest.size()));
    return part;
  };
  // Taken before the byte order mark is removed, so that offsets count from the first byte of the
  // file: after a mark the first line is at 3. setGroup() cuts the text by these offsets.
  const char* const begin = text.data();
  std::set<Guid> guids;  // there may be 100,000
  std::set<int> ids;
  // In the pass for parameters this holds all groups of the file, in the pass for groups it starts
  // empty.
  for (const ExternalParamGroup& g : groups_) ids.insert(g.groupId);
  if (constexpr std::string_view mark = "\xEF\xBB\xBF"; text.starts_with(mark)) text.remove_prefix(mark.size());
  for (int number = 1; !text.empty(); ++number) {
    const std::size_t at = text.data() - begin;
    std::string_view line = next(text, '\n');
    if (line.ends_with('\r')) line.remove_suffix(1);
    if (line.empty() || line[0] == '#') continue;
    try {
      if (!isUtf8(line)) throw ArgumentException("", "");
      const std::string_view kind = next(line, '\t');
      if (kind != "group" && kind != "parameter") throw ArgumentException("", "");
      // Lines of the other kind are left to the other pass, but by now their letters and their
      // kind have been checked.
      if (kind != wanted) continue;
      if (kind == "group") {
        const int id = numberIn(next(line, '\t'));
        // The insertion also finds a number that is given twice.
        if (id < 0 || id > mostGroups || !ids.insert(id).second) throw ArgumentException("", "");
        groups_.push_back({id, unescaped(line)});
      } else {
        ExternalParam p;
        p.guid = Guid(std::string(next(line, '\t')));
        p.name = unescaped(next(line, '\t'));
        p.type = typeNamed(next(line, '\t'));
        p.groupId = numberIn(next(line, '\t'));
        // Anything but "hidden" counts as visible, also a missing field.
        p.userVisible = line != "hidden";
        p.at = at;
        // A parameter needs a group that exists and a GUID of its own. As save() reads its result
        // back, this also stops a change that names an unknown group.
        if (!ids.contains(p.groupId) || !guids.insert(p.guid).second) throw ArgumentException("", "");
        params_.push_back(std::move(p));
      }
    } catch (const ArgumentException&) {
      throw InvalidDataStreamException("Line " + std::to_string(number) + " of the shared parameter file " +
                                       sourceFilename_ + " is damaged.");
    }
  }
}

bool ExternalParamDatabase::exists(const std::string& path) {
  // With an error code the question does not throw: a path that cannot be examined gives false.
  std::error_code none;
  return !path.empty() && std::filesystem::is_regular_file(path, none);
}

static std::string contentOf(const std::string& path) {
  constexpr std::uintmax_t kLongest = 256 << 20;  // an office has some thousand parameters
  return readFile(path, kLongest);
}

RefPtr<ExternalParamDatabase> ExternalParamDatabase::open(const std::string& path) {
  RefPtr<ExternalParamDatabase> database(new ExternalParamDatabase);
  database->sourceFilename_ = path;
  database->read(contentOf(path));
  return database;
}

// --- what is in it

const ExternalParamGroup* ExternalParamDatabase::getGroup(std::string_view name) const {
  // Reading refuses equal numbers but not equal names, so the first in the file wins. The pointer
  // leads into the list, which the next change replaces.
  for (const auto& g : groups_)
    if (equalIgnoringCase(g.name, name)) return &g;
  return nullptr;
}
const ExternalParamGroup* ExternalParamDatabase::getGroup(int id) const {
  for (const auto& g : groups_)
    if (g.groupId == id) return &g;
  return nullptr;
}
const ExternalParam* ExternalParamDatabase::getParam(const Guid& guid) const {
  for (const auto& p : params_)
    if (p.guid == guid) return &p;
  return nullptr;
}

// --- changes

// Others write the file, too: so a change is made to what it says now, while nobody else can write it, and all other
// lines stay as they are.
void ExternalParamDatabase::save(Change change) {
  // The change works on these two, so when something throws, the lists of this object stay as they
  // were.
  ExternalParamDatabase now, after;
  now.sourceFilename_ = after.sourceFilename_ = sourceFilename_;
  replaceFile(sourceFilename_, [&](const std::string& fresh) {
    std::string text = contentOf(sourceFilename_);
    now.read(text);
    // After this the text is not empty, which back() needs. Both additions leave the offsets in
    // "now" valid, since they touch only an empty text or its end.
    if (text.empty()) text = heading;
    if (text.back() != '\n') text += '\n';
    change(now, text);
    // Reads the result before it is written: a name that is not UTF-8 throws here, while the file
    // is still untouched.
    after.read(text);
    std::ofstream file(fresh, std::ios::binary);
    file << text;
    // Closed before the check, because the last bytes may fail only when the buffer is flushed.
    file.close();
    if (!file) throw FileAccessException("The file " + sourceFilename_ + " cannot be written.");
  });
  groups_ = std::move(after.groups_);
  params_ = std::move(after.params_);
}

void ExternalParamDatabase::addGroup(const std::string& name) {
  save([&](const ExternalParamDatabase& now, std::string& text) {
    if (now.getGroup(name)) return;  // somebody else was faster
    // One above the highest number: 1 and 7 give 8, and gaps stay open. A file without groups
    // starts at 1.
    int id = 1;
    for (const auto& g : now.groups_) id = std::max(id, g.groupId + 1);
    text += lineOf(ExternalParamGroup{id, name});
  });
}
Guid ExternalParamDatabase::addParam(const std::string& name, ParameterType type, int groupId, bool userVisible) {
  const ExternalParam param{Guid::NewGuid(), name, type, groupId, userVisible};
  save([&](const ExternalParamDatabase&, std::string& text) { text += lineOf(param); });
  return param.guid;
}
void ExternalParamDatabase::setGroup(const Guid& guid, int groupId) {
  save([&](const ExternalParamDatabase& now, std::string& text) {
    const ExternalParam* known = now.getParam(guid);
    if (!known) throw InvalidDataStreamException("The shared parameter is no longer in " + sourceFilename_ + ".");
    ExternalParam moved = *known;
    moved.groupId = groupId;
    // Replaces the line from its first byte through its line end, which save() has made sure of.
    // The offset fits because it was read from this same text.
    text.replace(known->at, text.find('\n', known->at) + 1 - known->at, lineOf(moved));
  });
}

}  // namespace Vantrel::Engine
