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
      if (id > r.begin + 60 || text[id + 24] != '\'') continue;
      if (r.entity.starts_with("IFCWALL") || r.entity == "IFCOPENINGELEMENT") gather(number, walls);
      if (r.entity == "IFCRELVOIDSELEMENT") walls.insert(number);
      std::set<long>& all = needs[text.substr(id + 2, 22)] = units;
      gather(number, all);
      for (const long relation : relations[number]) {
        all.insert(relation);
        for (const long to : records[relation].single) gather(to, all);
        if (records[relation].entity == "IFCRELAGGREGATES")
          for (const long to : records[relation].listed) gather(to, all);
      }
    }
    for (const auto& [number, r] : records)  // they stand in one of them
      if (r.entity == "IFCDOOR" || r.entity == "IFCWINDOW")
        needs[text.substr(text.find("('", r.begin) + 2, 22)].insert(walls.begin(), walls.end());
  }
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

Opened open(const std::string& path, const std::string& text) {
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
    if (what.size() > 2 && what[what.size() - 2] == ' ') what.resize(what.size() - 2);  // the second of that name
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
       do to = next(text, ".", to + 1);
       while (!isDigit(text[to - 1]));
       for (end = to; isDigit(text[to - 1]) || text[to - 1] == '-';) --to;
       for (++end; isDigit(text[end]) || text[end] == 'E' || text[end] == '-';) ++end;
       text.replace(to, end - to, numbers[random() % 5]);
     }},
};

}  // namespace

int main(int argc, char** argv) {
  const int copies = argc > 1 ? std::atoi(argv[1]) : 20;
  const unsigned seed = argc > 2 ? unsigned(std::atoi(argv[2])) : 1;
  const char* const only = std::getenv("COPY");
  const std::string path = (std::filesystem::temp_directory_path() /
                            ("damaged-" + std::to_string(::getpid()) + ".ifc"));
  std::setvbuf(stdout, nullptr, _IOLBF, 0);
  int faults = 0;
  for (int f = 3; f < argc; ++f) {
    std::ifstream in(argv[f], std::ios::binary);
    const SoundFile sound{std::string(std::istreambuf_iterator<char>(in), {})};
    Opened whole = open(path, sound.text);
    std::erase_if(whole.things, [&](const auto& thing) { return !sound.needs.contains(thing.first); });
    if (only)
      for (const std::string& line : whole.told) std::printf("  usual: %s\n", line.c_str());
    const std::set<std::string> usual(whole.told.begin(), whole.told.end());
    std::printf("%s: %zu things\n", argv[f], whole.things.size());
    for (int copy = only ? std::atoi(only) : 0; copy < (only ? std::atoi(only) + 1 : copies); ++copy) {
      std::mt19937 random(seed * 1'000'003 + unsigned(copy));
      const Damage& damage = kinds[std::size_t(copy) % std::size(kinds)];
      const std::size_t data = sound.records.begin()->second.begin;
      std::string text = sound.text;
      damage.apply(text, sound, random, data + random() % (text.size() - data - 100));
      const auto [from, to] = std::ranges::mismatch(sound.text, text);
      const auto first = std::size_t(from - sound.text.begin());
      std::size_t tail = 0;
      while (tail < std::min(text.size(), sound.text.size()) - first &&
             text[text.size() - 1 - tail] == sound.text[sound.text.size() - 1 - tail])
        ++tail;
      std::set<long> damaged;
      for (const auto& [number, r] : sound.records)
        if (r.begin <= std::max(first, sound.text.size() - tail) && first <= r.end) damaged.insert(number);

      const Opened opened = open(path, text);
      const bool isTold = std::ranges::any_of(opened.told,
                                              [&](const std::string& line) { return !usual.contains(line); });
      std::vector<std::string> wrong;
      std::vector<std::string> moved;
      int depending = 0;
      if (!opened.isOpen) wrong.push_back("does not open");
      for (const std::string& line : opened.told)
        if (line.find("The handle refers") != std::string::npos) wrong.push_back(line);
      for (const auto& [id, thing] : whole.things) {
        auto now = opened.things.find(id);
        if (now == opened.things.end())  // by another id
          now = std::ranges::find_if(opened.things, [&](const auto& other) {
            return !whole.things.contains(other.first) && other.second == thing;
          });
        if (now != opened.things.end() && now->second == thing) continue;
        const std::set<long>& needs = sound.needs.at(id);
        const bool depends = std::ranges::any_of(damaged, [&](long n) { return needs.contains(n); });
        depending += depends;
        const std::string how = now == opened.things.end() ? "lost " : "other ";
        if (!depends) (now == opened.things.end() ? wrong : moved).push_back(how + id + " " + thing.what);
        else if (!isTold && now == opened.things.end()) wrong.push_back("silently " + how + id + " " + thing.what);
      }
      if (depending == 0) wrong.insert(wrong.end(), moved.begin(), moved.end());  // else they may have met what has
      if (only) {
        std::ofstream("damaged.ifc", std::ios::binary) << text;
        for (const std::string& line : opened.told) std::printf("  told: %s\n", line.c_str());
      }
      if (wrong.empty()) continue;
      ++faults;
      std::printf("%d (%s, %s): %zu of %zu wrong, %d depending, %s\n", copy, damage.name,
                  damaged.empty() ? "" : sound.records.at(*damaged.begin()).entity.c_str(), wrong.size(),
                  whole.things.size(), depending, isTold ? "told" : "SILENT");
      for (std::size_t i = 0; i < std::min<std::size_t>(wrong.size(), only ? 1000 : 3); ++i)
        std::printf("    %s\n", wrong[i].c_str());
    }
  }
  std::filesystem::remove(path);
  std::printf("%d faults\n", faults);
  return faults > 0;
}
