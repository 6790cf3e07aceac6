// Damaged copies of IFC files. What does not depend on the damaged place comes in as it does from the sound file, and
// the journal says whatever is lost.
//   program [copies] [seed] [file...]      COPY=17: that one alone, with what differs, and kept as "damaged.ifc"
#include <unistd.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <random>
#include <set>
#include "engine/application/TarsilApplication.h"
#include "engine/ifcimport/importIFC.h"
#include "engine/parameters/parameters.h"
#include "engine/solids/extent.h"

using namespace Vantrel::Engine;

namespace {

// --- what a file says: its records, and who needs whom

bool isDigit(char c) { return c >= '0' && c <= '9'; }

struct Record {
  std::size_t begin, end;
  std::string entity;
  // A reference directly within the record's own brackets is single, one in brackets inside them
  // is listed: of IFCRELAGGREGATES('...',#5,$,$,#20,(#30,#31)) the numbers 5 and 20 are single, 30
  // and 31 listed. The constructor treats the two differently when it follows relations.
  std::vector<long> listed, single;  // others that it names: within lists, and alone
};

struct SoundFile {
  std::string text;
  std::map<long, Record> records;
  std::map<std::string, std::set<long>> needs;  // of each GlobalId: all that it is made of, and what is said of it

  explicit SoundFile(std::string its) : text(std::move(its)) {
    for (std::size_t at = text.find("DATA;"); at < text.size(); ++at) {
      if (text[at] != '#') continue;
      Record r{at, 0, {}, {}, {}};
      const long number = std::atol(&text[at + 1]);
      at = text.find('=', at) + 1;
      while (!std::isalpha(text[at])) ++at;
      while (std::isalnum(text[at])) r.entity += text[at++];
      bool isText = false;
      int depth = 0;
      for (; at < text.size() && (isText || text[at] != ';'); ++at) {
        if (text[at] == '\'' && text.compare(at - 3, 3, "\\S\\") != 0) isText = !isText;
        if (isText) continue;
        depth += text[at] == '(' ? 1 : text[at] == ')' ? -1 : 0;
        if (text[at] == '#') (depth > 1 ? r.listed : r.single).push_back(std::atol(&text[at + 1]));
      }
      r.end = at + 1;
      records[number] = r;
    }
    std::set<long> units, walls;
    std::map<long, std::vector<long>> relations;
    for (const auto& [number, r] : records)
      if (r.entity == "IFCPROJECT") gather(number, units);
      else if (r.entity.starts_with("IFCREL"))
        for (const auto* some : {&r.listed, &r.single})
          for (const long to : *some) relations[to].push_back(number);
    for (const auto& [number, r] : records) {
      const std::size_t id = text.find("('", r.begin);
      // A record counts as having a GlobalId if its first text begins early and a quote closes it
      // after 22 signs: the bracket is at id, the text from id + 2 to id + 23, the closing quote
      // at id + 24. npos fails the first test, before text is read.
      if (id > r.begin + 60 || text[id + 24] != '\'') continue;
      if (r.entity.starts_with("IFCWALL") || r.entity == "IFCOPENINGELEMENT") gather(number, walls);
      if (r.entity == "IFCRELVOIDSELEMENT") walls.insert(number);
      std::set<long>& all = needs[text.substr(id + 2, 22)] = units;
      gather(number, all);
      // From a relation the single references are followed but not the listed ones, so that things
      // which merely share a relation do not come to depend on each other through it: of
      // ((#10,#11),#50), 10 needs 50 but not 11. An aggregate is the exception, where the whole
      // and its parts need each other.
      for (const long relation : relations[number]) {
        all.insert(relation);
        for (const long to : records[relation].single) gather(to, all);
        if (records[relation].entity == "IFCRELAGGREGATES")
          for (const long to : records[relation].listed) gather(to, all);
      }
    }
    // A second pass, because walls is complete only after the first, which would also overwrite
    // what is inserted here.
    for (const auto& [number, r] : records)  // they stand in one of them
      if (r.entity == "IFCDOOR" || r.entity == "IFCWINDOW")
        needs[text.substr(text.find("('", r.begin) + 2, 22)].insert(walls.begin(), walls.end());
  }
  // Adds the record and whatever it refers to, directly or not. A number already in the set ends
  // the descent, which is what stops circular references; a number without a record is left out.
  void gather(long number, std::set<long>& all) {
    const auto found = records.find(number);
    if (found == records.end() || !all.insert(number).second) return;
    for (const auto* some : {&found->second.listed, &found->second.single})
      for (const long to : *some) gather(to, all);
  }
  long recordAt(std::size_t at) const {
    for (const auto& [number, r] : records)
      if (at >= r.begin && at < r.end) return number;
    return 0;
  }
};

// --- what becomes of it

struct Thing {
  std::string what;
  geo::Extent box;
  bool operator==(const Thing& o) const {
    if (box.isEmpty() || o.box.isEmpty()) return what == o.what;
    return what == o.what && geo::length(box.min - o.box.min) < 1 && geo::length(box.max - o.box.max) < 1;
  }
};
struct Opened {
  bool isOpen;
  std::map<std::string, Thing> things;  // by their GlobalIds
  std::vector<std::string> told;
};

// Writes the text, imports it into a new document of a new host, and copies out what will be
// compared, because the elements and their types are not to be used once the document is closed.
Opened open(const std::string& path, const std::string& text) {
  // The stream is a temporary, so the file is written and closed before the import reads it.
  std::ofstream(path, std::ios::binary) << text;
  TarsilApplication host;
  ADocument& document = host.newDocument();
  Opened opened;
  opened.isOpen = importIFC(document, path) == Err::None;
  for (const std::string& line : host.journal) opened.told.push_back(line);
  document.elements().each([&](const Element& e) {
    const ParameterValue id = getParameterValue(e, BuiltInParameter::IFC_GUID);
    const auto* text = std::get_if<std::string>(&id);
    if (!text || text->empty()) return;
    const Element* type = document.find(e.typeId);
    std::string what = e.getRuntimeClass().name + " " + (type ? type->getName() : "");
    while (isDigit(what.back()) || what.back() == ' ') what.pop_back();  // a damaged one may have had that name first
    opened.things[*text] = {what, e.getExtent()};
  });
  host.closeDocument(document);
  return opened;
}

// --- damage

struct Damage {
  const char* name;
  std::function<void(std::string& text, const SoundFile& sound, std::mt19937& random, std::size_t at)> apply;
};

// Finds the next of the signs at or after the given place. If none follows, it gives the first #
// after DATA; instead, so that the damage still has a place to go.
std::size_t next(const std::string& text, const char* signs, std::size_t at) {
  const std::size_t found = text.find_first_of(signs, at);
  return found == std::string::npos ? text.find("#", text.find("DATA;")) : found;
}
long anyOf(const SoundFile& sound, std::mt19937& random) {
  return std::next(sound.records.begin(), std::ptrdiff_t(random() % sound.records.size()))->first;
}

const Damage kinds[]{
    {"a stray sign",
     [](auto& text, auto&, auto& random, auto at) { text.insert(at, 1, "'#,;()$=?*./\"&"[random() % 14]); }},
    {"a sign that is gone", [](auto& text, auto&, auto&, auto at) { text.erase(at, 1); }},
    {"a missing #", [](auto& text, auto&, auto&, auto at) { text.erase(next(text, "#", at), 1); }},
    {"another byte", [](auto& text, auto&, auto& random, auto at) { text[at] = char(random()); }},
    {"some other bytes",
     [](auto& text, auto&, auto& random, auto at) {
       for (std::size_t i = at; i < std::min(text.size(), at + 20); ++i) text[i] = char(random());
     }},
    {"no end", [](auto& text, auto&, auto&, auto at) { text.resize(at); }},
    {"a record that is gone",
     [](auto& text, auto& sound, auto& random, auto) {
       const Record& r = sound.records.at(anyOf(sound, random));
       text.erase(r.begin, r.end - r.begin);
     }},
    {"a piece that is gone", [](auto& text, auto&, auto& random, auto at) { text.erase(at, random() % 2000); }},
    {"a reference to anything",
     [](auto& text, auto& sound, auto& random, auto at) {
       // Going to a bracket first skips the record's own number: in #12=IFCWALL('x',#5) a place
       // before the bracket leads to 5, not to 12. If the record has no reference after it, the
       // next record's own number is replaced.
       std::size_t to = next(text, "#", next(text, "(", at)) + 1, end = to;
       while (isDigit(text[end])) ++end;
       text.replace(to, end - to, std::to_string(anyOf(sound, random)));
     }},
    {"a reference to nothing",
     [](auto& text, auto&, auto&, auto at) {
       std::size_t to = next(text, "#", next(text, "(", at)) + 1, end = to;
       while (isDigit(text[end])) ++end;
       text.replace(to, end - to, "99999999");
     }},
    {"an impossible number",
     [](auto& text, auto&, auto& random, auto at) {
       static const char* const numbers[]{"1.E200", "-1.E17", "0.", "1.E-12", "-1."};
       std::size_t to = at, end;
       // Looks for a point with a digit before it, which passes over enumerations like .T. and
       // needs at least one such number in the file. From there both ends move out over digits,
       // minus signs and the exponent, so -12.5E-3 is replaced as a whole.
       do to = next(text, ".", to + 1);
       while (!isDigit(text[to - 1]));
       for (end = to; isDigit(text[to - 1]) || text[to - 1] == '-';) --to;
       for (++end; isDigit(text[end]) || text[end] == 'E' || text[end] == '-';) ++end;
       text.replace(to, end - to, numbers[random() % 5]);
     }},
};

struct Copy {
  const char* damage;
  std::string text;
  std::set<long> damaged;  // records
};

// A copy depends on seed and number alone, as each has a generator of its own, so COPY=17 makes
// the same one as a full run does. Its kind is 17 % 11 = 6, counted from 0: a record that is gone.
Copy copyOf(const SoundFile& sound, unsigned seed, int number) {
  std::mt19937 random(seed * 1'000'003 + unsigned(number));
  const Damage& damage = kinds[std::size_t(number) % std::size(kinds)];
  Copy copy{damage.name, sound.text, {}};
  const std::string &before = sound.text, &after = copy.text;
  const std::size_t data = sound.records.begin()->second.begin;
  // The place lies after the start of the lowest-numbered record and not in the last 100 bytes, so
  // more than 100 bytes must follow that start.
  damage.apply(copy.text, sound, random, data + random() % (before.size() - data - 100));
  const auto first = std::size_t(std::ranges::mismatch(before, after).in1 - before.begin());
  std::size_t tail = 0;
  // The common tail may not reach into the common start: if aaab becomes aab, first is 2 and tail
  // at most 3 - 2 = 1, which leaves one sign, at 2, as the damage.
  while (tail < std::min(after.size(), before.size()) - first &&
         after[after.size() - 1 - tail] == before[before.size() - 1 - tail])
    ++tail;
  // Both comparisons include equality, so a sign inserted exactly between two adjoining records
  // counts as damage to both.
  for (const auto& [record, r] : sound.records)
    if (r.begin <= std::max(first, before.size() - tail) && first <= r.end) copy.damaged.insert(record);
  return copy;
}

// --- what is right

class Trial {
  const char* const only_ = std::getenv("COPY");
  const std::string name_, path_;
  const SoundFile sound_;
  Opened whole_;

  // Damage may hit the GlobalId itself, so a thing not found by it may be matched by an equal one,
  // provided that the other's id is not one of the sound file's. The pointer leads into opened and
  // lasts no longer than it.
  const Thing* findIn(const Opened& opened, const std::string& id, const Thing& thing) const {
    auto now = opened.things.find(id);
    if (now == opened.things.end())  // by another id
      now = std::ranges::find_if(opened.things, [&](const auto& other) {
        return !whole_.things.contains(other.first) && other.second == thing;
      });
    return now == opened.things.end() ? nullptr : &now->second;
  }
  bool isTold(const Opened& opened) const {
    return std::ranges::any_of(opened.told, [&](const std::string& line) {
      return std::ranges::find(whole_.told, line) == whole_.told.end();
    });
  }
  bool isSound(int number, const Copy& copy) const {
    const Opened opened = open(path_, copy.text);
    const bool isSaid = isTold(opened);
    std::vector<std::string> wrong, moved;
    int depending = 0;
    if (!opened.isOpen) wrong.push_back("does not open");
    for (const std::string& line : opened.told)
      if (line.find("The handle refers") != std::string::npos) wrong.push_back(line);
    for (const auto& [id, thing] : whole_.things) {
      const Thing* now = findIn(opened, id, thing);
      if (now && *now == thing) continue;
      // The entry is there, because the constructor has removed the things without one.
      const std::set<long>& needs = sound_.needs.at(id);
      const bool depends = std::ranges::any_of(copy.damaged, [&](long n) { return needs.contains(n); });
      depending += depends;
      const std::string what = (now ? "other " : "lost ") + id + " " + thing.what +
                               (!now                      ? ""
                                : now->what == thing.what ? ", in another place"
                                                          : ", now " + now->what);
      // A lost thing is wrong if it does not depend on the damage, or if it does and no new line
      // in the journal tells of a loss. A changed one that depends is accepted; a changed one that
      // does not is put aside in moved.
      if (!depends) (now ? moved : wrong).push_back(what);
      else if (!isSaid && !now) wrong.push_back("silently " + what);
    }
    if (depending == 0) wrong.insert(wrong.end(), moved.begin(), moved.end());  // else they may have met what has
    if (only_)
      for (const std::string& line : opened.told) std::printf("  told: %s\n", line.c_str());
    if (wrong.empty()) return true;
    std::printf("%d (%s, %s): %zu of %zu wrong, %d depending, %s\n", number, copy.damage,
                copy.damaged.empty() ? "" : sound_.records.at(*copy.damaged.begin()).entity.c_str(), wrong.size(),
                whole_.things.size(), depending, isSaid ? "told" : "SILENT");
    for (std::size_t i = 0; i < std::min<std::size_t>(wrong.size(), only_ ? 1000 : 3); ++i)
      std::printf("    %s\n", wrong[i].c_str());
    return false;
  }
public:
  Trial(const char* name, const std::string& path)
      : name_(name),
        path_(path),
        sound_([&] {
          std::ifstream in(name, std::ios::binary);
          return std::string(std::istreambuf_iterator<char>(in), {});
        }()),
        whole_(open(path, sound_.text)) {
    std::erase_if(whole_.things, [&](const auto& thing) { return !sound_.needs.contains(thing.first); });
  }
  int countFaults(int copies, unsigned seed) const {
    std::printf("%s: %zu things\n", name_.c_str(), whole_.things.size());
    if (only_) {
      for (const std::string& line : whole_.told) std::printf("  usual: %s\n", line.c_str());
      const Copy copy = copyOf(sound_, seed, std::atoi(only_));
      // Written before the trial, so that the file is there even if opening it crashes.
      std::ofstream("damaged.ifc", std::ios::binary) << copy.text;
      return !isSound(std::atoi(only_), copy);
    }
    int faults = 0;
    for (int number = 0; number < copies; ++number) faults += !isSound(number, copyOf(sound_, seed, number));
    return faults;
  }
};

}  // namespace

int main(int argc, char** argv) {
  const int copies = argc > 1 ? std::atoi(argv[1]) : 20;
  const unsigned seed = argc > 2 ? unsigned(std::atoi(argv[2])) : 1;
  const std::string path = (std::filesystem::temp_directory_path() /
                            ("damaged-" + std::to_string(::getpid()) + ".ifc"));
  // Line by line even into a pipe or a file, so that what was printed is not lost in a crash.
  std::setvbuf(stdout, nullptr, _IOLBF, 0);
  int faults = 0;
  for (int f = 3; f < argc; ++f) faults += Trial(argv[f], path).countFaults(copies, seed);
  std::filesystem::remove(path);
  std::printf("%d faults\n", faults);
  return faults > 0;
}
