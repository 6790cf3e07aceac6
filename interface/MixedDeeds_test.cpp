// Anything that can be done to a model, one after the other, by one person and by three. What must hold after each step
// is told below. Each history runs in a process of its own; one in which something goes wrong is cut down to the steps
// that it takes, and these are printed.
//   SEED=7 interface_tests --gtest_filter='Mixed*'       that history alone
//   ROUNDS=20 interface_tests --gtest_filter='Mixed*'    so many times as many
//   SUBJECT=Rooms                                         with that subject in each of them
//   SEED=7 interface_tests --gtest_filter='*OfEverything*'    that round of the building of everything there is
//   HISTORY='...' interface_tests --gtest_filter='*OnceCameApart*'   one that was printed, as a whole
#include <sys/resource.h>
#include <sys/wait.h>
#include <csignal>
#include <cstring>
#include "engine/application/ApplicationOptions.h"
#include "engine/dimensions/Dimension.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/documentFile/rows.h"
#include "engine/options/DesignOption.h"
#include "engine/placement/Companions.h"
#include "engine/worksharing/CentralFile.h"
#include "engine/worksharing/LocalCopy.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/testing/deeds.h"
#include "interface/testing/inspection.h"
#include "interface/testing/wholes.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// The seed is handed to the deed and also decides what the step is put through: playAlone looks at
// seed % 4, playTogether at seed % 3 and seed / 3 % 16. The deed belongs to a Subject from
// Subject::all(), not to the history, so a step stays usable when shrink drops that subject.
struct Step {
  const Deed* deed;
  unsigned seed;  // its own: the others can be left out
};
struct History {
  std::vector<const Subject*> subjects;
  std::vector<Step> steps;
};
// Thrown by the checks, caught in the child process of tryOut and printed as "WRONG what", then
// how on the next line. shrink goes on only while what stays the same, so ids and measures belong
// in how, and what must be one line.
struct Wrong {
  std::string what;  // the same for all faults of a kind
  std::string how;
};
void require(const std::string& what, const std::string& how) {
  if (!how.empty()) throw Wrong{what, how};
}

// --- what must hold

struct State {
  std::string fields;
  Shapes shapes;
};
// Taking the state is itself a check: every caller also learns whether searches or the lists of
// users have lost an element.
State stateOf(const Ref<Document>& document) {
  require("lost to searches", lostInSearches(document->native()));
  require("lost users", lostUsers(document->native()));
  return {pictureOf(document->native()), shapes(document)};
}
// Shapes come first because their difference can be told; the fields are one long text, of which
// only equal or not is known here.
void requireSame(const char* what, const Ref<Document>& document, const State& expected) {
  const State now = stateOf(document);
  require(what, difference(document->native(), now.shapes, expected.shapes));
  if (now.fields != expected.fields) throw Wrong{what, "other fields"};
}

// An element with several solids is handed to f once for each of them, so whoever wants a sum per
// element must add up. Internal classes and elements without geometry are passed over.
template<class F> void eachSolid(const Ref<Document>& document, F f) {
  document->native().elements().each([&](const eng::Element& e) {
    const eng::geo::RepPtr rep = e.getRuntimeClass().internal ? nullptr : e.getGeometry();
    if (!rep) return;
    for (const eng::geo::Node& node : rep->nodes)
      if (const auto* solid = std::get_if<eng::geo::SolidPtr>(&node.shape)) f(e, **solid);
  });
}
// The faces of a closed solid, as arrows, add up to nothing.
void requireWholeSolids(const Ref<Document>& document) {
  eachSolid(document, [&](const eng::Element& e, const eng::geo::Solid& solid) {
    const std::string name = e.getRuntimeClass().name + ' ' + std::to_string(e.id().get_IntegerValue());
    if (solid.mass().volume < -1e-6) throw Wrong{"a volume below zero", name};
    eng::geo::Vec sum;
    // Half the cross product of two sides is a triangle's area along its normal. In a cube of side
    // 1 the top gives (0, 0, 1) and the bottom (0, 0, -1), and all six cancel. Without the top, a
    // length of 1 is left against a limit of 0.01 * (1 + 5) = 0.06. A face turned inside out shows
    // in the same way.
    for (int face = 0; face < solid.faces(); ++face) {
      const eng::geo::Mesh mesh = solid.mesh(face, 0.01);
      for (const auto& [a, b, c] : mesh.triangles)
        sum = sum + cross(mesh.points[std::size_t(b)] - mesh.points[std::size_t(a)],
                          mesh.points[std::size_t(c)] - mesh.points[std::size_t(a)]) /
                        2;
    }
    if (length(sum) > 0.01 * (1 + solid.totalArea())) throw Wrong{"an open solid", name};
  });
}
// All that stands in the model is as large elsewhere.
void requireSameFarAway(Doer& d) {
  const auto volumes = [&] {
    std::map<ElementId, double> all;
    eachSolid(d.document, [&](const eng::Element& e, const eng::geo::Solid& s) { all[e.id()] += s.mass().volume; });
    return all;
  };
  const auto before = volumes();
  // This transaction is started but not committed, as the move serves only to measure. playAlone
  // compares its next step with the state from before the move, so nothing of it may remain.
  Transaction t(d.document, "Move everything");
  t.Start();
  std::vector<ElementId> ids;
  d.document->native().elements().each([&](const eng::Element& e) {
    const Ref<Element> shown = d.document->get_Element(e.id());
    if (!shown || shown->get_ViewSpecific()) return;
    // Unpinned before canBeMoved is asked, so that a pin alone keeps nothing from going along.
    if (shown->get_Pinned()) shown->set_Pinned(false);
    if (e.canBeMoved()) ids.push_back(e.id());
  });
  if (ids.empty()) return;
  ElementTransformUtils::MoveElements(d.document, ids, {3000, 0, 0});
  d.document->Regenerate();
  const auto after = volumes();
  for (const auto& [id, volume] : before) {
    const auto there = after.find(id);
    // An element that is gone or has lost its solids counts as 0 and so fails, unless it had next
    // to no volume. The limit grows with the size: a volume of 99 may differ by 1e-5 * 100 =
    // 0.001. Solids that appear only after the move aren't looked at.
    const double now = there == after.end() ? 0 : there->second;
    if (std::abs(now - volume) > 1e-5 * (1 + volume))
      throw Wrong{"another shape far away", d.document->native().find(id)->getRuntimeClass().name + ' ' +
                                                std::to_string(volume) + " and " + std::to_string(now)};
  }
}

// What people see of each element, by its class and texts.
using Seen = std::multimap<std::string, Shape>;
// Ids may differ between two models that were built separately, so the key is made of the class
// name, the strings and the integers, which must agree to the letter. Real numbers are put behind
// the shape's own, where they are compared by the == of Shape.
Seen whatIsSeen(const Ref<Document>& document) {
  Seen all;
  for (auto& [id, shape] : shapes(document)) {
    std::string texts = document->native().find(id)->getRuntimeClass().name;
    Shape numbers = shape;
    numbers.slack = std::max(1e-5, shape.slack);
    if (const auto shown = document->get_Element(id))
      for (const Ref<Parameter>& p : shown->get_Parameters()) {
        if (p->get_Definition()->get_ParameterGroup() == BuiltInParameterGroup::PG_IFC)
          continue;  // another id each time
        if (p->get_StorageType() == StorageType::Double) numbers.push_back(p->AsDouble());
        else if (p->get_StorageType() == StorageType::String)
          texts += ' ' + std::string(p->get_Definition()->get_Name()) + '=' + std::string(p->AsString());
        else if (p->get_StorageType() == StorageType::Integer) texts += ' ' + std::to_string(p->AsInteger());
      }
    all.emplace(std::move(texts), std::move(numbers));
  }
  return all;
}
void requireAlike(const char* what, const Ref<Document>& a, const Ref<Document>& b) {
  Seen theirs = whatIsSeen(b);
  for (const auto& [texts, numbers] : whatIsSeen(a)) {
    const auto [begin, end] = theirs.equal_range(texts);
    const auto same = std::find_if(begin, end, [&](const auto& other) { return other.second == numbers; });
    if (same != end) {
      // Each match is used up, so that numbers count: three equal walls against two leave the
      // third without a partner, and two against three leave one over for the check at the end.
      theirs.erase(same);
      continue;
    }
    std::ostringstream how;
    how << texts << ':';
    for (const double x : numbers) how << ' ' << x;
    // Those with the same texts but other numbers are printed too, as one of them is likely the
    // partner that was meant.
    for (auto other = begin; other != end; ++other) {
      how << "\nand";
      for (const double x : other->second) how << ' ' << x;
    }
    throw Wrong{what, how.str()};
  }
  if (!theirs.empty()) throw Wrong{what, "more: " + theirs.begin()->first};
}

// --- one person

void take(Doer& d, const Step& step) {
  // A deed that refuses with an ApplicationException is still committed: whatever it did before it
  // gave up is part of the step and must stand the same checks. Other exceptions leave this
  // function and end the history as a failure.
  Transaction t(d.document, step.deed->name);
  t.Start();
  d.begin(step.seed);
  try {
    step.deed->run(d);
  } catch (const Exceptions::ApplicationException&) {}  // it said why not
  t.Commit();
}
// Each subject is added twice, and a refusal ends only that one attempt. So a history may start
// with fewer things than its subjects suggest.
void prepare(Doer& d, const History& history) {
  for (const Subject* subject : history.subjects) {
    d.returnToFirstPlot();  // so that things meet
    for (int i = 0; i < 2; ++i) try {
        d.changed([&] { subject->add(d); });
      } catch (const Exceptions::ApplicationException&) {}  // others stand in its way
  }
}

// The number of the process keeps histories that run side by side apart. It is removed when play
// returns or throws, since the child leaves with _exit only after that; a child that is killed by
// a signal leaves its file behind.
struct File {  // gone afterwards
  const std::string path = testing::TempDir() + "mixed-deeds-" + std::to_string(getpid()) + ".tarsil";
  ~File() { std::filesystem::remove(path); }
};

// Each step is taken, undone and redone, and the state is compared after each of these. The seed
// adds more: 8 (8 % 4 == 0) repeats the step in a reopened copy, 9 moves everything far away, 10
// and 11 add nothing.
void playAlone(const History& history) {
  const File file;
  Doer d;
  prepare(d, history);
  State before = stateOf(d.document);
  for (const Step& step : history.steps) {
    eng::ADocument& model = d.document->native();
    const bool inACopy = step.seed % 4 == 0;
    // Saved before the step is taken, since the copy must start from the same model for the same
    // seed to lead to the same outcome.
    if (inACopy) eng::DocumentFile::saveCommitted(model, file.path, Vantrel::Existing::Replaced, false);
    const std::size_t steps = model.undoNames().size();
    // Written before the step, and flushed, so that the log ends with the name of the step that
    // killed the process.
    std::cerr << step.deed->name << std::endl;
    take(d, step);
    // No new name in the undo list means that the step changed nothing that can be undone; then
    // the model must be as before. Here before stays valid for the next step.
    if (model.undoNames().size() == steps) {
      requireSame("a step that left nothing to undo", d.document, before);
      continue;
    }
    State now = stateOf(d.document);
    requireWholeSolids(d.document);
    if (!model.undo()) throw Wrong{"no undo", d.host.journal.back()};
    requireSame("undo", d.document, before);
    if (!model.redo()) throw Wrong{"no redo", d.host.journal.back()};
    requireSame("redo", d.document, now);
    if (inACopy) {
      // The deed works on d.document, so the opened copy takes its place for one step. The own
      // model is kept here and put back afterwards; if the two differ, the throw ends the whole
      // history and nothing need be put back.
      const Ref<Document> own = d.document;
      d.document = d.application->OpenDocumentFile(file.path);
      take(d, step);
      requireAlike("another outcome in a model that was just opened", own, d.document);
      d.host.closeDocument(d.document->native());
      d.document = own;
    }
    if (step.seed % 4 == 1) requireSameFarAway(d);
    before = std::move(now);
  }
}

// --- three people, who have one model when all have synchronised; so has whoever opens it anew. Meanwhile programs are
// killed, the disk is full, and add-ins refuse what others have done

using Fields = std::map<ElementId, std::string>;
Fields sharedFields(const eng::ADocument& model) {
  Fields all;
  model.elements().each([&](const eng::Element& e) {
    if (eng::cast<eng::LocalCopy>(&e) || eng::cast<eng::DesignOptionManager>(&e)) return;  // what each has for himself
    Vantrel::Writer w;
    eng::writeFields(e, w);
    // The class name and a blank come first because difference cuts the name off there to say
    // which kind of element differs.
    all[e.id()] = e.getRuntimeClass().name + ' ' + w.bytes();
  });
  return all;
}
// Empty when both are equal, else the first element of a that is missing or different in b. Once
// all of a is found in b, equal sizes prove that b has nothing more.
std::string difference(const Fields& a, const Fields& b) {
  for (const auto& [id, fields] : a)
    if (const auto other = b.find(id); other == b.end() || other->second != fields)
      return fields.substr(0, fields.find(' ')) + ' ' + std::to_string(id.get_IntegerValue());
  return a.size() == b.size() ? "" : "there are more";
}

// What three people have made alike is there once.
std::string findTwins(const eng::ADocument& model) {
  std::map<const eng::ARuntimeClass*, std::vector<const eng::Element*>> known;
  std::string found;
  model.elements().each([&](const eng::Element& e) {
    // An element that doesn't count even as the same thing as itself has no notion of twins and is
    // left out. The others are compared only within their exact class.
    if (!e.isSameThingAs(e)) return;
    std::vector<const eng::Element*>& others = known[&e.getRuntimeClass()];
    for (const eng::Element* other : others)
      if (e.isSameThingAs(*other)) found = e.getRuntimeClass().name + ' ' + e.id().ToString().c_str();
    others.push_back(&e);
  });
  return found;
}

// Whatever fails leaves both sides as they were.
void requireNothing(Doer& d, const std::string& central, bool (*fails)(Doer& d, const std::string& central)) {
  // Both sides are read before the attempt. fails returns false when the exchange went through
  // after all; then there is nothing to compare. The own model is compared by its fields, the
  // central one only by its version.
  const Fields before = sharedFields(d.document->native());
  const int version = eng::CentralFile::stateOf(central).version;
  if (!fails(d, central)) return;
  require("half an exchange", difference(before, sharedFields(d.document->native())));
  if (eng::CentralFile::stateOf(central).version != version) throw Wrong{"half an exchange", "in the central model"};
}
bool failsOnAFullDisk(Doer& d, const std::string& central) {
  // By default a write beyond the limit kills the process by this signal; ignored, it makes the
  // write fail with an error, as a full disk would.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit usual;
  ::getrlimit(RLIMIT_FSIZE, &usual);
  // Only the soft limit is lowered, to half the size of the central file: with 1000 bytes there,
  // no file may grow past 500. The hard limit stays, or a process without privileges could not
  // raise the soft one again.
  const rlimit full{std::filesystem::file_size(central) / 2, usual.rlim_max};
  ::setrlimit(RLIMIT_FSIZE, &full);
  bool failed = false;  // there may be little to write
  try {
    eng::synchronize(d.document->native(), {});
  } catch (const Exceptions::ApplicationException&) { failed = true; }
  ::setrlimit(RLIMIT_FSIZE, &usual);
  return failed;
}
bool failsByARefusal(Doer& d, const std::string&) {
  struct Refuses : eng::DynamicUpdate {
    eng::Err run(eng::ADocument&, std::size_t) override { return eng::Err::Failed; }
  } refuses;
  eng::DynamicUpdate* const usual = std::exchange(d.host.dynamicUpdate, &refuses);
  try {
    // An error code and an ApplicationException both count as a refusal that was heeded. Wrong is
    // not an ApplicationException, so it gets past the catch below and ends the history.
    if (eng::synchronize(d.document->native(), {}).err == eng::Err::None) throw Wrong{"a refusal was passed over", ""};
  } catch (const Exceptions::ApplicationException&) {}
  // Must be put back before the return: refuses lives on this stack, and the host would keep a
  // pointer to something that is gone.
  d.host.dynamicUpdate = usual;
  return true;
}

void playTogether(const History& history) {
  static constexpr const char* kUsers[]{"anna", "ben", "cleo"};
  Doer d;
  prepare(d, history);
  const std::string folder = testing::TempDir() + "mixed-deeds-" + std::to_string(getpid());
  const std::string central = folder + "/central.tarsil";
  std::filesystem::remove_all(folder);  // a process of this number may have been killed here
  std::filesystem::create_directories(folder);
  if (eng::share(d.document->native(), central) != eng::Err::None) throw Wrong{"not shared", d.host.journal.back()};
  Ref<Document> models[] = {d.document, d.application->OpenDocumentFile(central),
                            d.application->OpenDocumentFile(central)};
  // All three models live in one host with one user name. So whoever acts must be let in first, or
  // his changes would be made under another's name.
  const auto let = [&](std::size_t who) {
    d.document = models[who];
    d.host.service<eng::ApplicationOptions>().userName = kUsers[who];
  };
  const auto synchronise = [&](std::size_t who) {
    let(who);
    if (eng::synchronize(d.document->native(), {}).err != eng::Err::None)
      throw Wrong{"not synchronised", d.host.journal.back()};
  };
  const auto save = [&](std::size_t who) {
    d.host.saveDocument(models[who]->native(), folder + '/' + kUsers[who] + ".tarsil", Vantrel::Existing::Replaced);
  };
  // Each has a file from the start, since a program may be killed before its user has ever saved.
  for (const std::size_t who : {0, 1, 2}) save(who);
  for (const Step& step : history.steps) {
    // Seed 22 gives who = 1 and then = 22 / 3 % 16 = 7: ben takes the step and his program is
    // killed. With seed 25, then is 8 and all three take the step with the same seed, which is how
    // twins can arise. From 10 to 15 nothing follows the step.
    const std::size_t who = step.seed % 3, then = step.seed / 3 % 16;
    const bool doAllTheSame = then == 8 || then == 9;
    for (const std::size_t one : {0, 1, 2})
      if (one == who || doAllTheSame) {
        let(one);
        std::cerr << kUsers[one] << ": " << step.deed->name << ", " << then << std::endl;
        take(d, step);
      }
    let(who);
    if (then < 4) synchronise(who);
    if (then == 4) requireNothing(d, central, failsOnAFullDisk);
    if (then == 5) requireNothing(d, central, failsByARefusal);
    if (then == 6) save(who);
    if (then == 7) {  // his program is killed, and he goes on with his file
      d.host.closeDocument(models[who]->native());
      models[who] = d.application->OpenDocumentFile(folder + '/' + kUsers[who] + ".tarsil");
    }
  }
  Fields all[3];
  const auto isOne = [&] { return all[0] == all[1] && all[1] == all[2]; };
  // One round is not enough: anna synchronises before ben and cleo have handed in their work and
  // gets it only in the second. After that it goes on until all three are equal, six rounds at
  // most; what still differs then is a failure.
  for (int round = 0; round < 6 && (round < 2 || !isOne()); ++round) {  // groups and arrays pass on what is new
    for (const std::size_t who : {0, 1, 2}) synchronise(who);
    for (const std::size_t who : {0, 1, 2}) all[who] = sharedFields(models[who]->native());
  }
  for (const std::size_t who : {1, 2}) require("two models", difference(all[0], all[who]));
  require("the same thing twice", findTwins(models[0]->native()));
  // Stands for someone who took no part and has only the central file. What sharedFields leaves
  // out is different for each person and would not agree here.
  eng::ADocument fresh(d.host);
  eng::DocumentFile::open(fresh, central);
  require("another central model", difference(sharedFields(fresh), all[0]));
  std::filesystem::remove_all(folder);
}

// --- all of it at once, as people move and copy what they have built

std::string wentWrong;  // where a history is cut down, only that is done again: it is one of dozens

// What nobody has renewed shows when the model is opened again.
void requireSameWhenOpened(Doer& d) {
  const File file;
  eng::ADocument& model = d.document->native();
  eng::DocumentFile::saveCommitted(model, file.path, Vantrel::Existing::Replaced, false);
  const Ref<Document> opened = d.application->OpenDocumentFile(file.path);
  // Of the text only the part before the colon goes into what, so that shrink knows the same fault
  // again when the measures have changed.
  const std::string wrong = difference(measure(model), measure(opened->native()), {});
  d.host.closeDocument(opened->native());
  if (!wrong.empty()) throw Wrong{"opened again: " + wrong.substr(0, wrong.find(':')), wrong};
}

void playAsAWhole(const History& history) {
  Doer d("Default");
  prepare(d, history);
  for (const Step& step : history.steps) take(d, step);
  eng::ADocument& model = d.document->native();
  // Else all copies would lie in the option that is edited, and join there.
  d.changed([&] { eng::DesignOption::activate(model, {}); });
  // goes searches this list by halves, so it must be in ascending order.
  const Ids ids = seenIn(model);
  const auto goes = [&](ElementId id) { return std::binary_search(ids.begin(), ids.end(), id); };
  bool hasEndlessShaft = false;  // it goes through whatever comes above it
  d.changed([&] {
    model.elements().each([&](const eng::Element& e) {
      if (const auto* shaft = eng::cast<eng::ShaftOpening>(&e)) hasEndlessShaft |= !model.find(shaft->topLevelId);
      const bool matters = goes(e.id()) || eng::cast<eng::Level>(&e);
      // What is carried by something that goes along keeps its pin; the rest, levels included, is
      // unpinned, as a pin would hold single parts back while the building goes.
      if (matters && e.pinned && !eng::isCarried(e, goes)) d.document->get_Element(e.id())->set_Pinned(false);
      // A dimension that holds its distance to something outside the building would tie what goes
      // to what stays, so it lets go. The first id in a reference's path tells which element is
      // meant; an empty path doesn't count as staying.
      const auto* dimension = eng::cast<eng::Dimension>(&e);
      const auto stays = [&](const eng::geo::Reference& r) { return !r.path.empty() && !goes(r.path[0]); };
      if (dimension && dimension->holds() && std::ranges::any_of(dimension->getReferences(), stays))
        model.edit(*dimension)->letGo();
    });
  });
  requireSameWhenOpened(d);
  int number = int(history.steps.size());  // so that in a short run each building goes in other ways
  for (const WholeDeed& deed : wholeDeeds)
    for (const Way& way : ways) {
      // This text starts the what of a failure, and wentWrong begins with "WRONG " and the same
      // text. So a history that is being cut down repeats just the deed and way that failed.
      // Otherwise isTried chooses by the running number, which also counts pairs that are then
      // skipped.
      const std::string what = std::string(deed.name) + ' ' + way.name + ": ";
      const bool isTried = wentWrong.empty() ? Vantrel::isTried(number++) : wentWrong.starts_with("WRONG " + what);
      if (!isTried || !deed.goes(way) || (deed.isCopy && way.trf.origin.z != 0 && hasEndlessShaft)) continue;
      // This is the tryOut for a document, not the one below that starts a process. It returns the
      // fault as a text, or an empty one.
      if (const std::string wrong = tryOut(d.document, ids, deed, way); !wrong.empty())
        throw Wrong{what + wrong.substr(0, wrong.find(':')), wrong + lastWords(d.host)};
    }
}

// Whoever makes a class of elements gives its subject a deed that does so: then it is here. All but these.
constexpr struct {
  const char* name;
  const char* why;
} kInNoBuilding[]{
    {"ElementType", "is what others consist of"},        {"GenSweep", "is drawn in families"},
    {"FamilyGeomCombination", "is drawn in families"},   {"Path3d", "is drawn in families"},
    {"FollowingCurve", "is drawn in families"},          {"ConnectorElem", "is drawn in families"},
    {"ControlIconElem", "is drawn in families"},         {"NestedType", "is loaded into families"},
    {"SurfaceTile", "lies on the surfaces of families"}, {"FilledRegion", "is made by nobody"},
    {"SpanDirectionSymbol", "is made by nobody"},        {"WorksharingViewModeSettings", "stands in shared models"},
};
void requireOneOfEverything(const History& history) {
  std::set<const eng::ARuntimeClass*> made;
  const auto isMissing = [&](const eng::ARuntimeClass& c) {
    // A row also excuses every class derived from the one it names. The result of find is used
    // unchecked, so each name in the table must be that of a known class.
    const auto isBelow = [&](const auto& row) { return c.isKindOf(*eng::ARuntimeClass::find(row.name)); };
    return !c.internal && c.family.size() == 1 && !made.contains(&c) && std::ranges::none_of(kInNoBuilding, isBelow);
  };
  std::string missing;
  // What was made adds up over the rounds, and the first round after which nothing is missing ends
  // the test. Each round takes the same steps with other seeds: step 5 has 5, then 1005, then
  // 2005. Only elements still there at the end of a round count.
  for (unsigned seed = 0; seed < 20; ++seed) {  // few cells of curtain walls hold walls
    Doer d("Default");
    prepare(d, history);
    for (const Step& step : history.steps) take(d, {step.deed, step.seed + 1000 * seed});
    d.document->native().elements().each([&](const eng::Element& e) { made.insert(&e.getRuntimeClass()); });
    missing.clear();
    for (const auto& c : eng::ARuntimeClass::all())
      if (isMissing(*c)) missing += ' ' + c->name;
    if (missing.empty()) return;
  }
  throw Wrong{"missing in the building of everything", missing};
}

// --- a process for each history

// What has gone wrong, and the whole log. Nothing: all is well.
struct Outcome {
  std::string what, log;
};
// The child never returns to the test framework: it leaves with _exit, 0 if play came to its end
// and 1 if it threw. Both its outputs go into the pipe, so the parent has the log even after a
// crash.
Outcome tryOut(const History& history, void (*play)(const History&)) {
  int ends[2];
  if (::pipe(ends)) throw std::runtime_error("no pipe");
  const pid_t child = ::fork();
  if (child == 0) {
    ::dup2(ends[1], 1);
    ::dup2(ends[1], 2);
    try {
      play(history);
      ::_exit(0);
    } catch (const Wrong& wrong) {
      std::cerr << "WRONG " << wrong.what << '\n' << wrong.how << std::endl;
    } catch (const std::exception& x) { std::cerr << "WRONG exception\n" << x.what() << std::endl; }
    ::_exit(1);
  }
  ::close(ends[1]);
  Outcome outcome;
  char part[4096];
  // Reading ends when no writing end is open, which is why the parent has closed its own. It must
  // come before waitpid: a child with a long log would fill the pipe and wait for a reader, while
  // the parent waited for the child.
  for (ssize_t n; (n = ::read(ends[0], part, sizeof part)) > 0;) outcome.log.append(part, std::size_t(n));
  ::close(ends[0]);
  int status = 0;
  ::waitpid(child, &status, 0);
  if (status == 0) return outcome;
  // A child that was killed has printed no "WRONG"; then the raw status stands for the fault. An
  // abort (signal 6) gives 6, or 134 with a core dump.
  const std::size_t at = outcome.log.find("WRONG ");
  outcome.what = at == std::string::npos ? "end with status " + std::to_string(status)
                                         : outcome.log.substr(at, outcome.log.find('\n', at) - at);
  return outcome;
}

// Leaves out half of the steps, then quarters, down to one, and whole subjects, as long as the same thing goes wrong.
Outcome shrink(History& history, Outcome outcome, void (*play)(const History&)) {
  wentWrong = play == playAsAWhole ? outcome.what : "";
  // From the last to the first, so that removing one doesn't shift those still to be tried.
  for (std::size_t i = history.subjects.size(); i-- > 0;) {
    History less = history;
    less.subjects.erase(less.subjects.begin() + std::ptrdiff_t(i));
    // Any other failure is not accepted, or cutting down would wander off to a different fault.
    if (Outcome now = tryOut(less, play); now.what == outcome.what) history = std::move(less), outcome = std::move(now);
  }
  // With 25 steps the parts are 12, 6, 3 and 1 long. Single steps are tried again for as long as a
  // pass has removed one, since a step may become needless only after another has gone. A history
  // of one step is left as it is.
  for (std::size_t part = history.steps.size() / 2; part > 0;) {
    bool isShorter = false;
    for (std::size_t from = 0; from < history.steps.size();) {
      History less = history;
      const auto begin = less.steps.begin() + std::ptrdiff_t(from);
      less.steps.erase(begin, begin + std::ptrdiff_t(std::min(part, less.steps.size() - from)));
      Outcome now = tryOut(less, play);
      if (now.what != outcome.what) {
        // This part is needed, so the next one is tried. After a successful cut from stays, as the
        // following steps have moved up to it.
        from += part;
        continue;
      }
      history = std::move(less);
      outcome = std::move(now);
      isShorter = true;
    }
    if (!isShorter || part > 1) part /= 2;
  }
  // Later histories run from this same process and must choose their deeds and ways freely again.
  wentWrong.clear();
  return outcome;
}

// "Elements" and three subjects by chance.
History historyOf(unsigned seed) {
  constexpr int kSteps = 25;
  // This generator gives the same numbers on every platform, and taking remainders keeps it so.
  // One draw more or less, or another order of the subjects, gives every seed another history.
  std::mt19937 random(seed);
  History history;
  std::vector<const Subject*> others;
  for (const Subject* s : Subject::all())
    (std::string_view(s->name) == "Elements" ? history.subjects : others).push_back(s);
  const char* const wanted = std::getenv("SUBJECT");
  for (int i = 0; i < 3 && !others.empty(); ++i) {
    // Drawn even when SUBJECT replaces the first choice, so that the draws after it keep their
    // numbers.
    auto one = others.begin() + std::ptrdiff_t(random() % others.size());
    if (wanted && i == 0)
      one = std::find_if(others.begin(), others.end(), [&](auto* s) { return std::string_view(s->name) == wanted; });
    if (one == others.end()) throw std::runtime_error("There is no such subject.");
    history.subjects.push_back(*one);
    others.erase(one);
  }
  // SUBJECTS replaces the whole choice, "Elements" included. At least one name must be found in
  // it, since the steps below are drawn by a remainder of the number of subjects.
  if (const char* only = std::getenv("SUBJECTS")) {
    history.subjects.clear();
    for (const Subject* s : Subject::all())
      if (std::string(only).find(s->name) != std::string::npos) history.subjects.push_back(s);
  }
  for (int i = 0; i < kSteps; ++i) {
    const std::span<const Deed> deeds = history.subjects[random() % history.subjects.size()]->deeds;
    const Deed& deed = deeds[random() % deeds.size()];
    history.steps.push_back({&deed, unsigned(random())});
  }
  return history;
}

// The history is a copy, because shrink cuts it down in place. What is printed after the name,
// subjects on one line and then a name and seed per line, is the form that historyFrom reads.
void expectWell(const std::string& name, History history, void (*play)(const History&)) {
  Outcome outcome = tryOut(history, play);
  if (outcome.what.empty()) return;
  outcome = shrink(history, std::move(outcome), play);
  std::string steps;
  for (const Subject* s : history.subjects) steps += std::string(s->name) + ' ';
  for (const Step& s : history.steps) steps += "\n  " + std::string(s.deed->name) + ", " + std::to_string(s.seed);
  ADD_FAILURE() << name << ": " << steps << "\n" << outcome.log;
}
void expectAllWell(unsigned firstSeed, int usualCount, void (*play)(const History&)) {
  const char* const only = std::getenv("SEED");
  // With SEED set there is one history, the same in every part. Otherwise part 3 with 4 rounds
  // takes the seeds 3000 to 3003.
  const int count = only ? 1 : Vantrel::rounds(usualCount);
  for (int i = 0; i < count; ++i) {
    const unsigned seed = only ? unsigned(std::atoi(only)) : firstSeed + unsigned(i);
    expectWell("SEED=" + std::to_string(seed), historyOf(seed), play);
  }
}

}  // namespace

struct MixedDeeds : testing::TestWithParam<int> {};  // in parts that run side by side

TEST_P(MixedDeeds, KeepTheModelWhole) { expectAllWell(unsigned(GetParam()) * 1000, 4, playAlone); }
TEST_P(MixedDeeds, LeaveBuildingsThatGoAsAWhole) { expectAllWell(unsigned(GetParam()) * 1000, 1, playAsAWhole); }
TEST_P(MixedDeeds, LeadThreePeopleToOneModel) { expectAllWell(unsigned(GetParam()) * 1000, 2, playTogether); }

INSTANTIATE_TEST_SUITE_P(Part, MixedDeeds, testing::Range(0, 8));

// Ducts and desks, bars and beams, loads and lamps, and whatever else can be made.
static History buildingOf(std::initializer_list<const char*> words) {  // made by members that are called so
  // All subjects are prepared, and every deed whose name contains one of the words becomes a step,
  // once even if several words fit. Its seed is its place in the list.
  History history{Subject::all(), {}};
  for (const Subject* s : history.subjects)
    for (const Deed& deed : s->deeds)
      if (std::ranges::any_of(words, [&](const char* word) { return std::strstr(deed.name, word) != nullptr; }))
        history.steps.push_back({&deed, unsigned(history.steps.size())});
  return history;
}
TEST(Building, HasOneOfEverythingThereIs) { EXPECT_EQ(tryOut(buildingOf({""}), requireOneOfEverything).log, ""); }
// No words, so no steps: the building is just what prepare puts there.
TEST(Building, GoesAsAWholeAsItIsPrepared) { expectWell("as it is prepared", buildingOf({}), playAsAWhole); }
TEST(Building, OfEverythingThereIsGoesAsAWhole) {
  History history = buildingOf({"New", "Create", "Place"});
  const char* const only = std::getenv("SEED");
  const int first = only ? std::atoi(only) : 1, count = only ? 1 : Vantrel::rounds(1);
  for (int round = first; round < first + count; ++round) {
    // Round 7 gives step 5 the seed 7005, so SEED=7 brings back exactly that round.
    for (std::size_t i = 0; i < history.steps.size(); ++i) history.steps[i].seed = unsigned(1000 * round) + unsigned(i);
    expectWell("with all that can be made, " + std::to_string(round), history, playAsAWhole);
  }
}

// As a failure prints it: the subjects, and in each line a step and its seed.
static History historyFrom(const std::string& text) {
  History history;
  std::istringstream lines(text);
  std::string line;
  std::getline(lines, line);
  std::istringstream subjects(line);
  for (std::string name; subjects >> name;)
    for (const Subject* s : Subject::all())
      if (name == s->name) history.subjects.push_back(s);
  while (std::getline(lines, line)) {
    // The last comma parts the name from the seed, as names may have commas too: "NewOpening,
    // roof, 715223514" is the deed "NewOpening, roof" with 715223514. Lines without one are
    // skipped.
    const std::size_t begin = line.find_first_not_of(' '), end = line.rfind(", ");
    if (end == std::string::npos) continue;
    const Deed* known = nullptr;
    // Searched in all subjects, not only those of the history: shrink may have dropped the subject
    // whose deed remains. One history below has an empty first line and still has two steps.
    for (const Subject* s : Subject::all())
      for (const Deed& deed : s->deeds)
        if (line.substr(begin, end - begin) == deed.name) known = &deed;
    if (!known) throw std::runtime_error("There is no such deed: " + line);
    history.steps.push_back({known, unsigned(std::stoul(line.substr(end + 2)))});
  }
  return history;
}

// Seeds mean something else when there are new deeds; these don't. HISTORY=… tries another one.
TEST(Building, OfWhatOnceCameApartGoesAsAWhole) {
  std::vector<std::string> all{
      R"(Elements Groups Openings
  Array, 1)",
      R"(Elements Groups Openings
  Array, 11)",
      R"(Elements Walls Floors Roofs
  FootPrintRoof.Overhang, 359092358
  LocationCurve.Curve, 1871695295)",
      R"(
  NewExtrusionRoof, 2630663576
  NewOpening, roof, 715223514)",
      R"(Framing
  NewTruss, 808704087)",
      R"(Reinforcement Groups
  Rebar.SetLayoutAsFixedNumber, 3820076722
  Parameter.Set a hook, 1276904956)",
      R"(Elements Reinforcement Spaces Walls
  Rebar.ScaleToBoxFor3D, 1869364763
  NewOpening, wall, 3385652127
  NewWall, 2379685013
  RotateElement, 3524013623)",
      R"(Edges Floors
  SlabShapeEditor.ModifySubElement, 990443890
  NewSlabEdge, 1237258990)",
  };
  if (const char* const only = std::getenv("HISTORY")) all = {only};
  for (const std::string& text : all) expectWell(text, historyFrom(text), playAsAWhole);
}
