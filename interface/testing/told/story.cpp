// A told house that is changed several times, and after each change compared with one that was drawn so.
#include <sstream>
#include "engine/application/TarsilApplication.h"
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

static bool areAlike(const HouseNumbers& numbers, const HouseWord& word) {  // all storeys
  for (int s = 2; s <= numbers.storeys(); ++s)
    if (numbers(word.name, s) != numbers(word.name, 1)) return false;
  return true;
}

// What no story tells, as it has two readings or is known to go wrong and would hide all else. UNTOLD=name tells it.
struct Untold {
  const char* name;
  bool (*isMet)(const HouseNumbers&, const HouseWord* changed);  // null: it is drawn so
};
static const Untold untold[] = {
    {"feet that are copied, or differ in groups",
     [](const HouseNumbers& n, const HouseWord* changed) {
       return n("foot") && n.isCopied(houseWord("facades")) && (!changed || n.isShared(houseWord("facades")));
     }},
    {"views of what is copied or mirrored",  // the test leaves them where the first house stood
     [](const HouseNumbers& n, const HouseWord*) { return n("views") && (n("copied") || n("mirrored")); }},
    {"zones of what is copied",  // a copied space is in the zone of the first one, which stays behind
     [](const HouseNumbers& n, const HouseWord*) { return n("zone") && n("copied"); }},
    {"marks on panes of glass that is divided anew",  // who says which of the new ones has the mark?
     [](const HouseNumbers& n, const HouseWord* changed) {
       const std::string word = changed ? changed->name : "";
       return n("views") && n("pane mark") && (word == "glass type" || word == "glass line");
     }},
    {"plans of glass that ends elsewhere than that below",  // bars of both lie in one place: either may cover the other
     [](const HouseNumbers& n, const HouseWord*) {
       const auto differs = [&](const char* glass, const char* size) {
         for (int s = 2; s <= n.storeys(); ++s)
           if (n(glass, s) && n(glass, s - 1) && n(size, s) != n(size, s - 1)) return true;
         return false;
       };
       return n("views") && (differs("bay", "bay depth") || differs("skin", "front"));
     }},
};

static bool isSound(const HouseNumbers& numbers, const HouseWord* changed) {
  const char* wanted = std::getenv("UNTOLD");
  return std::ranges::none_of(untold, [&](const Untold& story) {
    return !(wanted && wanted == std::string(story.name)) && story.isMet(numbers, changed);
  });
}

std::string HouseChange::text() const {
  return word + (storey ? " " + std::to_string(storey) : "") + " becomes" + rounded(to);
}

static std::string differences(const std::map<std::string, HouseFacts>& is,
                               const std::map<std::string, HouseFacts>& ought) {
  std::string text;
  const auto missing = [&](const auto& in, const auto& from, const char* what) {
    for (const auto& [place, facts] : in)
      if (!from.contains(place)) text += what + place + "\n";
  };
  missing(is, ought, "  there is     ");
  missing(ought, is, "  in place of  ");
  for (const auto& [place, facts] : is) {
    const auto other = ought.find(place);
    if (other == ought.end() || other->second == facts) continue;
    std::vector<std::string> here, there;
    std::ranges::set_difference(facts, other->second, std::back_inserter(here));
    std::ranges::set_difference(other->second, facts, std::back_inserter(there));
    text += "  " + place + "\n";
    for (const std::string& fact : here) text += "    has          " + fact + "\n";
    for (const std::string& fact : there) text += "    in place of  " + fact + "\n";
  }
  return text;
}

// Without what counts from the project's axes, or has another sign in a mirror.
static std::map<std::string, HouseFacts> anywhere(std::map<std::string, HouseFacts> all) {
  for (auto& [place, facts] : all)
    std::erase_if(facts, [](const std::string& fact) {
      return fact.starts_with("Analytical model rotation") || fact.starts_with("On plan") ||
             fact.starts_with("Span direction") || fact.find("elevation ") != std::string::npos;
    });
  return all;
}

// Whether two people can make them at once, each in his copy: nothing is changed by both. A level takes all along that
// stands above it, and a facade the ends of the walls behind it.
static bool areApart(const HouseNumbers& numbers, const HouseChange& a, const HouseChange& b) {
  const auto isOfOneStorey = [&](const HouseChange& change) {
    return !numbers.isShared(houseWord(change.word)) && change.word != "height" && change.storey > 0;
  };
  return numbers("shared") == 2 && !numbers("undone") && a.storey != b.storey && isOfOneStorey(a) && isOfOneStorey(b);
}

// Somebody thinks again, and changes it back by hand: not by undoing it.
std::string HouseStory::wrongWhenBack(const Ref<ApplicationServices::Application>& application) const {
  DrawnHouse house(application, first);
  const auto was = house.look();
  for (std::size_t i = 0; i < changes.size(); ++i) {
    const HouseChange& there = changes[i];
    const HouseChange back{there.word, there.storey, house.says(there.word, there.storey)};
    if (!house.change(there)) continue;
    if (i + 1 == std::size_t(first("opened"))) house.reopen(application);
    house.change(back);
    for (int s = 1; s <= first.storeys(); ++s)  // who changes all storeys at once forgets what one had for itself
      if (const double own = first(there.word, s); own != house.says(there.word, s)) house.change({there.word, s, own});
    if (const std::string text = differences(house.look(), was); !text.empty()) return text;
  }
  return "";
}

std::string HouseStory::wrong(const Ref<ApplicationServices::Application>& application) const try {
  if (comesBack) return wrongWhenBack(application);
  DrawnHouse house(application, first);
  std::map<std::string, HouseFacts> before;
  for (std::size_t i = 0; i <= changes.size(); ++i) {
    if (i > 0 && !house.change(changes[i - 1])) continue;
    if (i > 0 && i < changes.size() && areApart(house.says, changes[i - 1], changes[i])) {
      house.goToColleague();
      house.change(changes[i++]);
      house.handOver(application);
    }
    HouseNumbers drawn = house.says;
    for (const char* way : {"drawn as", "copied", "mirrored"}) drawn.set(way, 0, 0);
    const auto is = house.look();
    const auto ought = DrawnHouse(application, drawn).look();
    const std::string wrong = first("mirrored") ? differences(anywhere(is), anywhere(ought)) : differences(is, ought);
    if (!wrong.empty()) return wrong;
    const auto still = [&](const char* what, const std::map<std::string, HouseFacts>& wanted) {
      const std::string text = differences(house.look(), wanted);
      return text.empty() ? text : what + text;
    };
    if (i > 0 && first("undone")) {
      eng::ADocument& model = house.document->native();
      if (!model.undo()) return "  it cannot be undone\n";
      if (const std::string text = still("  undone:\n", before); !text.empty()) return text;
      if (!model.redo()) return "  it cannot be done again\n";
      if (const std::string text = still("  done again:\n", is); !text.empty()) return text;
    }
    if (i + 1 == std::size_t(first("opened"))) {
      house.reopen(application);
      if (const std::string text = still("  opened:\n", is); !text.empty()) return text;
    }
    if (first("shared")) {
      house.handOver(application);
      if (const std::string text = still("  with a colleague:\n", is); !text.empty()) return text;
    }
    if (i == 0 && first("site")) {
      drawn.set("site", 0, 0);
      if (const std::string text = differences(anywhere(is), anywhere(DrawnHouse(application, drawn).look()));
          !text.empty())
        return "  at the origin:\n" + text;
    }
    before = is;
  }
  return "";
} catch (const std::exception& x) { return std::string("  refused: ") + x.what() + "\n"; }

static bool isNote(const HouseWord& word) {
  return std::ranges::any_of(toldNotes.words, [&](const HouseWord& note) { return &word == &note; });
}
static std::vector<std::string> wantedWords() {  // WORD=carpet,front
  std::vector<std::string> all;
  std::istringstream wanted(std::getenv("WORD") ? std::getenv("WORD") : "");
  for (std::string word; std::getline(wanted, word, ',');) all.push_back(word);
  return all;
}
// Each story has some of the words, with those that they need: what few things do meets more often. All things have to
// do with the heights of storeys and with the walls around them.
static std::vector<const HouseWord*> someWords(std::mt19937& random) {
  std::vector<const HouseWord*> all;
  const auto add = [&](const HouseWord& word, auto&& again) -> void {
    if (std::ranges::find(all, &word) != all.end()) return;
    if (word.needs) again(houseWord(word.needs), again);
    all.push_back(&word);
  };
  for (const char* always : {"height", "front", "partition"}) add(houseWord(always), add);
  for (const std::string& wanted : wantedWords()) add(houseWord(wanted), add);
  const bool hasNotes = random() % 3 == 0;  // views take long to draw
  while (all.size() < 10)
    if (const HouseWord& word = *houseWords()[random() % houseWords().size()]; hasNotes || !isNote(word))
      add(word, add);
  return all;
}

HouseStory HouseStory::any(std::mt19937& random, DrawnAs as, int changes, bool comesBack) {
  const auto valueOf = [&](const HouseWord& word) { return word.values[random() % word.values.size()]; };
  HouseStory made;
  made.comesBack = comesBack;
  std::vector<const HouseWord*> words;
  do {
    words = someWords(random);
    made.first = {};
    for (const HouseWord* word : words)
      if (word->draw ? random() % 4 > 0 : random() % 2)
        made.first.set(word->name, 0, word->draw ? word->values.back() : valueOf(*word));
    made.first.set("views", 0, std::ranges::any_of(words, [](const HouseWord* word) { return isNote(*word); }));
    made.first.set("drawn as", 0, int(as));
    for (const std::string& wanted : wantedWords()) made.first.set(wanted, 0, houseWord(wanted).values.back());
    for (int s = 1; s <= made.first.storeys(); ++s)  // most are unlike the first
      if (random() % 2) made.first.set("height", s, valueOf(houseWord("height")));
  } while (!isSound(made.first, nullptr));
  HouseNumbers now = made.first;
  for (int tries = 0; int(made.changes.size()) < changes && tries < 300; ++tries) {
    const HouseWord& word = *words[random() % words.size()];
    // Where some storeys became higher and others lower at once, it could not be told who only grew.
    const bool isOfAll = word.of == HouseWord::Whole ||
                         (word.of == HouseWord::Level && random() % 4 == 0 && areAlike(now, word));
    const int storey = isOfAll ? 0 : 1 + int(random() % unsigned(now.storeys()));
    const double to = valueOf(word);
    HouseNumbers then = now;
    then.change(word, storey, to);
    const bool comes = word.draw && (now(word.name, storey) == 0 || then(word.name, storey) == 0);
    if (comes ? now.isCopied(word) && now.isShared(word) : !word.change) continue;
    if (then(word.name, storey) == now(word.name, storey) || !isSound(then, &word)) continue;
    if (!comesBack) now = then;
    made.changes.push_back({word.name, storey, to});
  }
  return made;
}

HouseStory HouseStory::shortened(const Ref<ApplicationServices::Application>& application) const {
  HouseStory left = *this;
  const auto isShorter = [&](const HouseStory& other) {
    const bool is = !other.wrong(application).empty();
    if (is) left = other;
    return is;
  };
  for (bool any = true; any;) {
    any = false;
    for (std::size_t i = 0; i < left.changes.size() && !any; ++i) {
      HouseStory other = left;
      other.changes.erase(other.changes.begin() + long(i));
      any = isShorter(other);
    }
    for (const HouseNumbers& simpler : left.first.simpler()) any = any || isShorter({simpler, left.changes, comesBack});
  }
  return left;
}

std::string HouseStory::text() const {
  std::string text = "A house: " + first.text();
  for (const HouseChange& c : changes) text += "; " + c.text() + (comesBack ? " and is changed back" : "");
  return text + "\n";
}

}  // namespace Vantrel::Tarsil
