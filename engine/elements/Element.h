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
using RepPtr = std::shared_ptr<const Rep>;  // a shape: many elements may share it
}
class ADocument;
class DBView;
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
  // Whoever was changed later has more; undo takes that back, too.
  std::uint64_t changedAt() const { return stamp_ & ~std::uint64_t(1); }  // see ADocument::stamp_

  FIELD(ElementId, typeId, {}, {Link::DiesWith, BuiltInParameter::ELEM_TYPE_PARAM});
  FIELD(ElementId, levelId, {}, Link::DiesWith);
  FIELD(ElementId, ownerViewId, {}, Link::DiesWith);
  FIELD(ElementId, designOptionId, {}, {Link::DiesWith, Own::InEachPlace});
  FIELD(ElementId, groupId, {}, Link::Belongs);
  FIELD(ElementId, assemblyInstanceId, {}, Link::Belongs);
  FIELD(ElementId, phaseCreated, {}, {Link::Holds, BuiltInParameter::PHASE_CREATED});
  FIELD(ElementId, phaseDemolished, {}, {Link::Holds, BuiltInParameter::PHASE_DEMOLISHED});
  FIELD(bool, pinned, {}, Concerns::Nobody);
  // Into which a user has sorted it: see engine/worksets.
  FIELD(int, workset, -1, {Concerns::Nobody, Own::InEachPlace});
  FIELD(ParameterValues, boundParameters, {}, Link::Needs);
  FIELD(ParameterValues, keptParameters, {}, {Link::Needs, Concerns::Nobody});  // see engine/parameters/kept.inc
  FIELD(Entities, entities, {}, {Link::Needs, Concerns::Nobody});               // records of add-ins, by their schema

  // For an instance of a family, it follows from the type.
  virtual ElementId getCategoryId() const { return {}; }
  virtual std::string getName() const { return {}; }
  virtual geo::RepPtr getGeometry() const { return nullptr; }  // null: it has no shape
  // What this view shows of its shape; null: nothing. The default: all of it.
  virtual geo::RepPtr getShapeIn(const DBView& view) const;
  // What a view shows where it cuts the element, if that is more than the cut shape: the layers of a wall.
  // As it stood at the end of that phase; none given: of the last one.
  virtual geo::RepPtr getLayers(ElementId /*phase*/ = {}) const { return nullptr; }
  virtual void annotate(Notes&) const {}  // what it writes on a drawing beside its shape
  // Whether annotate may write anything. Most elements of its class have nothing to say: then nobody asks them.
  virtual bool hasNotes() const { return true; }
  virtual std::vector<geo::Reference> getNoted() const;  // of what it speaks, when it is a note; by default of nothing
  // Sorted by the ids of the materials. The default measures its solids.
  virtual std::vector<MaterialQuantity> getMaterialQuantities() const;
  // Whether the two must have different names. The default: they are of one class and one category.
  virtual bool isNamedAmong(const Element& other) const;
  // Whether two people, each in a copy of one model, have made one and the same thing, as a parameter of the office's
  // file. Asked of elements of one class. When the copies come together, it stays there once: see engine/worksharing
  virtual bool isSameThingAs(const Element& /*other*/) const { return false; }
  // The default: users sort what stands in the model into worksets, and a view owns what is drawn in it.
  virtual Tarsil::DB::WorksetKind getWorksetKind() const;
  // Moves it. The default moves its curves and all fields with a Placed trait; what depends on it follows when it is
  // regenerated.
  virtual void transform(const geo::Trf& by);
  virtual bool canBeMoved() const;
  // It was copied without any of what it measures: so it speaks of the same things as its original, and holds none.
  virtual void letGo() {}
  // For elements that shape another one. True: they say themselves where they stand, as the lines of a floor's outline.
  // False: they go where that one goes, as a door goes with its wall.
  virtual bool hasOwnPlace() const { return false; }
  // The plane that a datum or a view stands for, and on which users can draw. By default there is none.
  virtual std::optional<geo::Frame> getPlane() const;
  // The plane of its upper or its lower side, above or below a point; none: it is not there. Columns end at it.
  virtual std::optional<geo::Frame> getSideAt(const Tarsil::DB::XYZ& point, bool isUpper) const;
  virtual Needed getNeeded() const { return Needed::No; }  // what the document needs cannot be deleted
  // The members of a group or an array: they are moved and copied with it.
  virtual std::vector<ElementId> getMemberIds() const { return {}; }
  virtual const Leaders* getLeaders() const { return nullptr; }  // the lines from it to what it describes; null: none
  // For groups and arrays: the elements that stand for this member in the other places where it is repeated. They are
  // deleted with it.
  virtual std::vector<ElementId> getTwins(ElementId /*member*/) const { return {}; }
  virtual bool canBeInDesignOption() const { return canBeMoved(); }
  // Whether it is built in a phase, as a wall is and a note is not. A new one begins with the last.
  virtual bool knowsPhases() const { return false; }
  virtual geo::Extent getExtent() const;  // the box around it; by default around its shape
  // What dimensions measure at a part of it. A reference without a name means the whole element: its plane, its curve,
  // or its place.
  virtual geo::Feature getFeature(const geo::Reference& part) const;
  virtual bool isParameterModifiable(ElementId id) const;  // asked only about parameters that it stores
  // Whether its family gives it this shared parameter, though nobody has bound the parameter to its category.
  virtual bool hasOwnParameter(ElementId) const { return false; }
  // Whether it may be the value of parameters of this type, which name elements of one kind, such as materials.
  virtual bool canBeValueOf(ElementId, Tarsil::DB::ParameterType) const { return false; }
  // Whether views show it instead of that element, as they show parts instead of the wall that was divided.
  virtual bool replaces(ElementId) const { return false; }
  // Whether it stays when elements that it uses are deleted. A gutter stays while it has an edge to run along.
  virtual bool outlives(FunctionRef<bool(ElementId)> /*goes*/) const { return true; }
  // Whether the solid of another element may be cut out of it: see engine/cuts.
  virtual bool canBeCut() const { return false; }
  // Run when a transaction has changed elements of this class, and warn of likely mistakes: see engine/checks. Those of
  // the base classes run, too. Asked only of the class's first object.
  virtual std::span<const Check> getChecks() const { return {}; }
  // What works out data of such elements from many at once, such as where walls meet. Asked only of the class's first
  // object.
  virtual OverviewOf getOverview() const { return nullptr; }

  // --- what belongs together: see engine/placement

  // To what it belongs in the end, as a panel to its curtain wall and insulation to its duct; itself when it is part of
  // nothing. Defined in engine/document, where others can be looked up.
  const Element& getWhole() const;
  // Its heights that count from levels: a wall's foot and head. Levels stay where they are; these may be changed. Not
  // those that are points of its own.
  virtual void eachHeight(FunctionRef<void(ElementId /*level*/, double& /*above*/)>) {}
  // Who may go along with it though no link to it says so, as a shop front with the wall in which it stands. These are
  // then asked whether they do.
  virtual void eachCompanion(FunctionRef<void(ElementId)>) const {}
  // Whether it goes along with these, though it names them in no carrying link: a shop front with its wall, a system
  // with its base and a member.
  virtual bool comesAlong(FunctionRef<bool(ElementId)> /*goes*/) const { return false; }

  // --- the curve that it follows, as a wall its line

  const Shared<geo::Curve>& getCurve() const;                     // its first field that is a curve; null: it has none
  virtual bool allowsCurve(const geo::Curve& curve) const;        // by default any that has two ends
  virtual void setCurve(const geo::Curve& curve);                 // what stands in the element stays where it is
  virtual Joint getJoint(int end) const;                          // whom it meets there; 0: where its curve starts
  virtual std::vector<CurveEnd> getEndsBetween() const;           // of others, which meet it between its own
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
  friend class Renewal;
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
