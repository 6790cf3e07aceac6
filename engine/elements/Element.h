// The base of everything that stands in a document, and how its classes declare their fields.
#pragma once
#include <memory>
#include <optional>
#include <span>
#include "engine/elements/ARuntimeClass.h"

namespace Vantrel::Tarsil::DB {
enum class JoinType : int;
enum class WorksetKind : int;
}

namespace Vantrel::Engine {

namespace geo {
struct Extent;
struct Feature;
struct Frame;
struct Reference;
struct Rep;
}
class ADocument;
class Overview;
struct CurveEnd;
struct Joint;
struct Leaders;
struct Notes;
template<class C> class Properties;

// While a class is being described, the initialiser of each field reports it; otherwise it only gives the first value.
void report(const char* name, void* field, const FieldType& type, Traits traits);
inline constinit bool describing = false;
// Runs once for each class: further elements are copies of the first.
template<class T> [[gnu::noinline, gnu::cold]] T field(T& self, const char* name, std::type_identity_t<T> initial = {},
                                                       Traits traits = {}) {
  if (describing) report(name, &self, fieldType<T>(), traits);
  return initial;
}

using Check = void (*)(ADocument& document);  // see Element::getChecks
using OverviewOf = const Overview& (*)(ADocument& document);

// Whether a document can do without an element. OneOfItsClass: some other will do. ByItsWhole: it goes with that only.
enum class Needed : std::uint8_t { No, OneOfItsClass, ByItsWhole, Always };

struct MaterialQuantity {
  ElementId materialId;
  double area = 0, volume = 0;
};

// FIELD(type, name[, first value[, role of the ids, built-in parameter]]). The name is also the name in files.
// Points, directions, angles and elevations say so with a Placed trait: then they go where the element goes, as curves
// do by themselves.
#define FIELD(T, name, ...) T name = ::Vantrel::Engine::field<T>(name, #name __VA_OPT__(, ) __VA_ARGS__)

class alignas(16) Element : public AObject {  // two are compared by pairs of words
public:
  ElementId id() const { return id_; }
  ADocument& document() const { return *document_; }
  std::uint64_t changedAt() const { return stamp_; }  // whoever was changed later has more; undo takes that back, too

  FIELD(ElementId, typeId, {}, {Link::DiesWith, BuiltInParameter::ELEM_TYPE_PARAM});
  FIELD(ElementId, levelId, {}, Link::DiesWith);
  FIELD(ElementId, ownerViewId, {}, Link::DiesWith);
  FIELD(ElementId, designOptionId, {}, Link::DiesWith);
  FIELD(ElementId, groupId, {}, Link::Belongs);
  FIELD(ElementId, assemblyInstanceId, {}, Link::Belongs);
  FIELD(ElementId, phaseCreated, {}, {Link::Holds, BuiltInParameter::PHASE_CREATED});
  FIELD(ElementId, phaseDemolished, {}, {Link::Holds, BuiltInParameter::PHASE_DEMOLISHED});
  FIELD(bool, pinned, {}, Concerns::Nobody);
  FIELD(int, workset, -1, Concerns::Nobody);  // into which a user has sorted it: see engine/worksets
  FIELD(ParameterValues, boundParameters, {}, Link::Names);
  FIELD(ParameterValues, keptParameters, {}, {Link::Names, Concerns::Nobody});  // see engine/parameters/kept.inc
  FIELD(Entities, entities, {}, {Link::Names, Concerns::Nobody});               // records of add-ins, by their schema

  // May follow from other elements that this one uses, as an instance's does from its type.
  virtual ElementId getCategoryId() const { return {}; }
  virtual std::string getName() const { return {}; }
  virtual std::shared_ptr<const geo::Rep> getGeometry() const { return nullptr; }  // null: it has no shape
  // What it shows where a view cuts it, when that is more than its shape tells: the layers of a wall.
  virtual std::shared_ptr<const geo::Rep> getLayers() const { return nullptr; }
  virtual void annotate(Notes&) const {}  // what it writes on a drawing beside its shape
  // What it is made of, by ascending materials. As a rule, its solids tell.
  virtual std::vector<MaterialQuantity> getMaterialQuantities() const;
  // Two of these may not have the same name. As a rule they are of one class and one category.
  virtual bool isNamedAmong(const Element& other) const;
  // Which worksets it can belong to. As a rule: users sort what stands in the model, and views own what is drawn there.
  virtual Tarsil::DB::WorksetKind getWorksetKind() const;
  // Takes it to another place. Its fields do that by themselves; what hangs on it follows when it is regenerated.
  virtual void transform(const geo::Trf& by);
  virtual bool canBeMoved() const;
  // Of what shapes another element: whether it says itself where it stands, as the lines of a floor's outline do. All
  // others go where that one goes, as a door with its wall.
  virtual bool hasOwnPlace() const { return false; }
  // The plane that it stands for, as a datum does, or a view: one can draw on it. As a rule there is none.
  virtual std::optional<geo::Frame> getPlane() const;
  virtual Needed getNeeded() const { return Needed::No; }  // what the document needs cannot be deleted
  // Those that go where it goes, and are copied with it: of a group, of an array.
  virtual std::vector<ElementId> getMemberIds() const { return {}; }
  virtual const Leaders* getLeaders() const { return nullptr; }  // the lines from it to what it is about; null: none
  // Of what repeats others, as a group does: those that stand for this member in its other places, and go with it.
  virtual std::vector<ElementId> getTwins(ElementId /*member*/) const { return {}; }
  virtual bool canBeInDesignOption() const { return canBeMoved(); }
  virtual geo::Extent getExtent() const;  // the box around it; as a rule around its shape
  // What a part of it is to those who measure it. A reference without a name means the whole: its plane,
  // its curve, or its place.
  virtual geo::Feature getFeature(const geo::Reference& part) const;
  virtual bool isParameterModifiable(ElementId id) const;  // asked of those that it stores
  // Whether it has a shared parameter to which nobody has bound its category, as its family says.
  virtual bool hasOwnParameter(ElementId) const { return false; }
  // Whether a parameter may name it that asks for one kind of element: a material, a type, a phase.
  virtual bool canBeValueOf(ElementId, Tarsil::DB::ParameterType) const { return false; }
  // Whether views show it in place of an element that it uses, as a division into parts in place of the original.
  virtual bool replaces(ElementId) const { return false; }
  // Whether something is left of it when those go that it uses: a gutter needs one edge to run along.
  virtual bool outlives(FunctionRef<bool(ElementId)> /*goes*/) const { return true; }
  // Whether the solid of another element may be cut out of it: see engine/cuts.
  virtual bool canBeCut() const { return false; }
  // Asked of a class's first object when a transaction has changed such elements. They warn of what nobody can have
  // meant; see engine/checks. Those of its base classes run, too.
  virtual std::span<const Check> getChecks() const { return {}; }
  // Asked of a class's first object: what works out data of such elements from many at once, as where walls meet.
  virtual OverviewOf getOverview() const { return nullptr; }

  // --- the curve that it follows, as a wall its line

  const Shared<geo::Curve>& getCurve() const;               // null: it follows none. Its first field that is a curve
  virtual bool allowsCurve(const geo::Curve& curve) const;  // as a rule any that has two ends
  virtual void setCurve(const geo::Curve& curve);           // what stands in the element stays where it is
  virtual Joint getJoint(int end) const;                    // whom it meets there; 0: where its curve starts
  virtual std::vector<CurveEnd> getEndsBetween() const;     // of others, which meet it between its own
  virtual bool setJoinType(int end, Tarsil::DB::JoinType) const;  // false: the joint allows no choice

  // Renews what is derived from the fields of this element and of those it uses. Derived members are mutable and no
  // FIELDs; a field can only be changed through document.edit(*this).
  virtual void regenerate(ADocument&) const {}

  ~Element() override;
  static void* operator new(std::size_t size);  // those of one size lie side by side: see ElementMemory.cpp
  static void operator delete(void* memory, std::size_t size);
protected:
  Element();  // compiled once, not again for each class
  Element(const Element&);
  virtual Owner<Element> clone() const = 0;

private:
  friend class ADocument;
  friend class ARuntimeClass;
  friend class ElementTable;
  ADocument* document_ = nullptr;
  std::uint64_t stamp_ = 0;  // when the write gate was last passed; 32 bits would be used up in half an hour of setters
  ElementId id_;
  mutable ElementId listedIn_;      // the category under which the table has it
  mutable std::uint32_t mark_ = 0;  // the last walk over the model that came by
  std::uint32_t change_ = 0;        // the place of its latest change in the document's log
};

// class VWall : public ElementClass<VWall, HostObj> { ... };
template<class C, class Base> class ElementClass : public Base {
public:
  using Self = C;
  using Parent = Base;
protected:
  Owner<Element> clone() const override { return Owner<Element>(new C(static_cast<const C&>(*this))); }
};

// What a document keeps for itself, such as settings and bindings. Collectors pass over it.
class InternalElement : public ElementClass<InternalElement, Element> {
public:
  virtual bool staysBehind() const { return false; }  // a document that begins with these elements does not get it
};

template<class E> const E* cast(const Element* e) {
  return e && e->getRuntimeClass().isKindOf(classOf<E>()) ? static_cast<const E*>(e) : nullptr;
}

}  // namespace Vantrel::Engine
