// What is repeated: elements as they were last edited, apart from the model and from where they stand. Groups and
// arrays place it again and again, and an edit in one place goes to all others.
#pragma once
#include <memory>
#include <optional>
#include <tuple>
#include "engine/document/ADocument.h"
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

struct Slot {    // of a place, for one element of the definition
  ElementId id;  // invalid: it was deleted here
  static constexpr auto members() { return std::tuple(&Slot::id); }
  friend bool operator==(const Slot&, const Slot&) = default;
};
using Slots = Arr<Slot>;
Slots slotsFor(const std::vector<ElementId>& ids);
std::vector<ElementId> idsIn(const Slots& slots);

class Numbers;

class Definition {  // a constant value
public:
  // What a place was like when it was last compared. Derived data of the element that looks after it.
  struct Seen;
  // Of the elements in a place.
  static Definition of(ADocument& document, const Slots& slots, const geo::Trf& frame);
  Slots place(ADocument& document, const geo::Trf& frame) const;  // new elements
  // Makes a place and its definition alike. What was edited in the place itself is news, as is what has come to stand
  // in one of its elements: it gives the definition as that has become. All else there follows the definition as it is.
  static Shared<Definition> conform(ADocument& document, const Shared<Definition>& definition, Slots& slots,
                                    const geo::Trf& frame, Seen& seen);
  // The slots of those that have gone from here into something else, as a door that is moved into another wall.
  std::vector<int> findMoved(const ADocument& document, const Slots& slots) const;
  Definition carried(ADocument& document, const geo::Trf& by) const;
  // Without what has been deleted in a place since that was last compared.
  static Shared<Definition> withoutDeleted(const Shared<Definition>& definition, const Slots& slots, const Seen& seen);

  void save(Writer& w) const;
  static Definition load(Reader& r);
  void readIds(ReadId f) const;
  void mapIds(MapId f);
  friend bool operator==(const Definition& a, const Definition& b);
private:
  void complete(ADocument& document, const geo::Trf& frame, Slots& slots, int had) const;
  void recognize(ADocument& document, const std::vector<ElementId>& standing, Slots& slots) const;
  std::vector<std::shared_ptr<const Element>> elements_;  // null: something that it cannot be without has gone
};

struct Definition::Seen {
  Shared<Definition> definition;
  geo::Trf frame;
  std::uint64_t newest = 0;              // change of one of the elements there
  std::vector<ElementId> standing = {};  // in them
  std::vector<bool> there = {};          // for each slot
  Slots slots = {};
  std::shared_ptr<const Numbers> numbers = {};  // of these slots; null: not needed yet
  std::size_t moment = 0;                       // see Recent
};

}  // namespace Vantrel::Engine
