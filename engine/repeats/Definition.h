// What is repeated: elements as they were last edited, apart from the model and from where they stand. Groups and
// arrays place it again and again, and an edit in one place goes to all others.
#pragma once
#include <array>
#include <map>
#include <memory>
#include <optional>
#include "engine/document/ADocument.h"
#include "engine/geometry/vec.h"
#include "engine/repeats/Slots.h"

namespace Vantrel::Engine {

class Level;

using State = std::shared_ptr<const Element>;  // of one that stands nowhere
// A group or an array in a place has members of its own, wherever that is. So its state only says that there are some.
bool isOwnMember(ElementId id);

struct OwnLevel {   // of one place
  int number = -1;  // by which others of its definition name it
  ElementId levelId;
  static constexpr auto members() { return std::tuple(&OwnLevel::number, &OwnLevel::levelId); }
};
const OwnLevel* findOwnLevel(const Arr<OwnLevel>& levels, int number);  // null: the place has none for it
// Where a definition stands in the model.
struct Spot {
  geo::Trf frame;
  ElementId groundId{};  // the lowest of its own levels; invalid: the definition names levels of the model itself
  Arr<OwnLevel> levels{};
  Spot(const geo::Trf& frame = {}) : frame(frame) {}
  Spot moved(const geo::Trf& to) const {
    Spot spot = *this;
    spot.frame = to;
    return spot;
  }
};

class Definition {  // a constant value
public:
  struct Place;
  // What a place was like when it was last compared. Derived data of the element that looks after it; copies of that
  // look for themselves.
  struct Seen;
  int size() const { return elements_.size(); }
  // Of the elements in a place.
  static Definition of(ADocument& document, const Slots& slots, const Spot& at);
  Slots place(ADocument& document, const Spot& at) const;  // new elements
  bool isForInner(int i) const;                            // see InnerMember: no place has anybody there
  // What a place lacks of that category that its members could carry, as walls their footings: for fill. None: it has
  // some.
  Slots findLacking(ADocument& document, const Slots& slots, ElementId categoryId) const;
  // Adds those that a place lacks, but for what the other one lacks, too.
  void fill(ADocument& document, const Spot& at, Slots& slots, const Slots& like) const;
  // The same, and removes what the other one lacks.
  void follow(ADocument& document, const Spot& at, Slots& slots, const Slots& like) const;
  // The numbers of its levels, ascending. None: it names levels of the model, or stands on none.
  const std::vector<int>& getLevels() const { return levels_; }
  double getHeightOf(int level) const;
  // Whether there is no such level in a place, as above the highest storey: another one stands for it there.
  bool lacks(int level, const Spot& at) const;
  bool lacksLevels(const Spot& at) const;  // any of them
  // With the lines of walls at the heights of their levels, or down where these are not known.
  Definition withLinesMoved(ADocument& document, double sign) const;
  // Makes a place and its definition alike. What was edited in the place itself is news, as is what has come to stand
  // in one of its elements: it gives the definition as that has become. All else there follows the definition as it is.
  // Changed: see Repeated. It gives other slots where the place needs some.
  struct Conformed;
  static Conformed conform(const Element& whole, const Shared<Definition>& definition, const Place& place,
                           const std::vector<ElementId>& changed);
  // The slots of those that have gone from here into something else, as a door that is moved into another wall; all, or
  // those among the changed ones.
  std::vector<int> findMoved(const ADocument& document, const Slots& slots, const Spot& at) const;
  std::vector<int> findMoved(const ADocument& document, const Place& place,
                             const std::vector<ElementId>& changed) const;
  // How all of a place has gone elsewhere since it was compared, when nothing else of it has changed. The way is asked
  // from one of its points to where that is now.
  using StepTo = FunctionRef<std::optional<geo::Trf>(geo::Vec from, geo::Vec to)>;
  std::optional<geo::Trf> findStep(ADocument& document, const Place& place, const std::vector<ElementId>& changed,
                                   StepTo stepTo) const;
  Definition carried(ADocument& document, const geo::Trf& by) const;
  // Without what has been deleted in a place since that was last compared. What is still elsewhere, a rule has taken
  // away here alone, as a grid a line for which its wall has become too low.
  static Shared<Definition> withoutDeleted(const Shared<Definition>& definition, const Place& place,
                                           FunctionRef<bool(int slot)> isElsewhere);

  void save(Writer& w) const;
  static Definition load(Reader& r);
  void readIds(ReadId f) const;
  // Those of the model that members name in such fields; some come again and again.
  void eachId(FunctionRef<bool(const Element& member, const Field& link)> isSuch, ReadId f) const;
  void mapIds(MapId f);
  friend bool operator==(const Definition& a, const Definition& b);
private:
  class Comparison;
  ElementId whoIs(const ADocument& document, ElementId inner, const Slots& slots, const Spot& at) const;
  ElementId nameLevel(const ADocument& document, const Level& level, const Slots& slots, const Spot& at);
  Owner<Element> placedAt(ADocument& document, int i, const Slots& slots, const Spot& at) const;
  ElementId nameInner(const ADocument& document, ElementId id, const Slots& slots, int most = 20);
  State stateIn(ADocument& document, const Element& e, const Slots& slots, const Spot& at);
  void raiseEnd(const ADocument& document, Element& e, const Element& state, const Element& here, const Spot& at,
                double sign) const;
  double getMissing(ElementId level, const Spot& at) const;
  void countFromStandIns(Element& e, const Element& like, const Spot& at, double sign) const;
  void nameMissing(Element& state, const Element& known, const Spot& at) const;
  void append(State state);
  // With a copy of each state that is changed. Where something has gone, it stays so.
  Definition withEach(ADocument& document, FunctionRef<void(Element& copy, const Element& state)> change) const;
  void complete(ADocument& document, const Spot& at, Slots& slots, int had, const Slots* like = nullptr) const;
  bool hasMoved(const ADocument& document, const Slots& slots, const Spot& at, int place) const;
  void replace(int place, State state);
  PagedList<State> elements_;                  // null: something that it cannot be without has gone
  PagedMap<std::array<int, 3>, int> innerOf_;  // the numbers of those for inner members, by what they say
  std::vector<int> levels_;                    // the numbers of those for levels
  using Names = std::map<ElementId, int>;      // how many of them name each element of the model
  void count(Names& names, const Element* state, int by) const;
  mutable std::shared_ptr<const Names> names_;  // null: they have to be counted
};

struct Definition::Seen {
  Shared<Definition> definition{};
  geo::Trf frame{};
  std::vector<std::uint64_t> stamps{};  // of those in the slots: see Element::changedAt
  std::vector<ElementId> standing{};    // in them
  Slots slots{};
  Seen() = default;
  Seen(const Seen&) {}
  Seen(Seen&&) = default;
  Seen& operator=(Seen&&) = default;
  Seen same() const;  // for who wants to come back to it
  // Who has gone leaves an empty slot. When that is all that has happened, it is noted, and nobody looks at all slots
  // again. Gives the empty ones that were not so before.
  std::vector<int> bidFarewell(const Slots& now);
};

struct Definition::Place {
  const Slots& slots;
  Spot at;
  Seen& seen;
};
struct Definition::Conformed {
  Shared<Definition> definition;
  std::optional<Slots> slots;  // none: they stay as they are
};

}  // namespace Vantrel::Engine
