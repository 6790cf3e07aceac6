/*
 * Finds which elements differ between two committed states and writes just their rows. The undo
 * history gives a list of steps, newest first; two such lists are followed back to the state they
 * share, which yields the ids. Writing takes the old rows out of the digest and adds the new ones,
 * so that it needs no pass over the whole file.
 */
#include "engine/documentFile/changedRows.h"
#include <map>
#include "engine/documentFile/rows.h"

namespace Vantrel::Engine {

std::vector<CommittedStep> latestSteps(const UndoHistory& history, std::size_t mostChanges) {
  std::vector<CommittedStep> steps;
  std::size_t changes = 0;
  for (auto done = history.done().rbegin(); done != history.done().rend(); ++done) {
    CommittedStep& step = steps.emplace_back(CommittedStep{done->state});
    // The step stays in the list without its ids: its state can still be where two ways meet, but
    // nobody gets past it. With at most 100 changes, steps of 60 and 50 leave the second one bare.
    if ((changes += done->log.size()) > mostChanges) return steps;
    for (const Change& c : done->log) step.ids.push_back(c.id);
  }
  steps.push_back({history.oldestState()});
  return steps;
}

// Later states have greater numbers.
std::optional<std::vector<ElementId>> changedBetween(const std::vector<CommittedStep>& one,
                                                     const std::vector<CommittedStep>& other) {
  std::vector<ElementId> ids;
  auto a = one.begin(), b = other.begin();
  // Whichever stands at the later state goes back one step. From 7, 5, 3 and 6, 3 this collects
  // the ids of 7, 6 and 5, and stops at 3. If one list ends first, the ids would be incomplete, so
  // there is no answer.
  while (a != one.end() && b != other.end() && a->state != b->state) {
    auto& later = a->state > b->state ? a : b;
    ids.insert(ids.end(), later->ids.begin(), later->ids.end());
    ++later;
  }
  return a != one.end() && b != other.end() ? std::optional(std::move(ids)) : std::nullopt;
}

void writeChanged(const ADocument& document, const Database& db, std::vector<ElementId> ids, Digest& digest) {
  std::ranges::sort(ids);
  ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
  Statement known(db, "SELECT class, data FROM element WHERE id = ?"), drop(db, "DELETE FROM element WHERE id = ?"),
      put(db, "INSERT OR REPLACE INTO element VALUES(?, ?, ?)"),
      knownClass(db, "SELECT name, fields FROM class WHERE id = ?"), putClass(db, "INSERT INTO class VALUES(?, ?, ?)"),
      dropClass(db, "DELETE FROM class WHERE id = ?");
  std::map<int, bool> classes;  // by number: whether an element has come
  Writer data;
  for (const ElementId id : ids) {
    const int number = id.get_IntegerValue();
    known.bind(1, number);
    if (known.step()) {
      digest.drop(Digest::Element, number, known.number(0), known.bytes(1));
      // The old class may have lost its last element. An entry that is already true stays so.
      classes.try_emplace(known.number(0));
    }
    known.reset();
    const Element* e = document.find(id);
    if (!e) {
      drop.run(number);
      continue;
    }
    const ARuntimeClass& c = e->getRuntimeClass();
    classes[c.number] = true;
    data.bytes().clear();
    writeFields(*e, data);
    digest.add(Digest::Element, number, c.number, data.bytes());
    put.run(number, c.number, data.bytes());
  }
  for (const auto& [number, isThere] : classes) {
    knownClass.bind(1, number);
    const bool isWritten = knownClass.step();
    // The number from the file serves as an index here, so the file must have been written with
    // the same numbering of classes.
    const ARuntimeClass& c = *ARuntimeClass::all()[std::size_t(number)];
    const auto hasElements = [&] {
      bool has = isThere;
      // The walk may also bring elements of derived classes, which do not keep this row alive. It
      // is spared when an element of the class has just been written.
      if (!has) document.elements().each(c, [&](const Element& e) { has |= &e.getRuntimeClass() == &c; });
      return has;
    };
    if (isWritten && !hasElements()) {
      digest.drop(Digest::Class, number, 0, knownClass.bytes(0), knownClass.bytes(1));
      knownClass.reset();
      dropClass.run(number);
      continue;
    }
    knownClass.reset();
    if (isWritten) continue;
    const std::string fields = describe(c);
    digest.add(Digest::Class, number, 0, c.name, fields);
    putClass.run(number, std::string_view(c.name), std::string_view(fields));
  }
}

}  // namespace Vantrel::Engine
