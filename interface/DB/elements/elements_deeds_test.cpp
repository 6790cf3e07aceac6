// What can be done to any element.
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/storage/Entity.h"
#include "interface/DB/storage/Schema.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// The schema is built on each call, always under the same GUID and with the same field, so an
// entity stored by one deed can be found and deleted by another.
static Ref<ExtensibleStorage::Schema> remarks() {
  const auto b = New<ExtensibleStorage::SchemaBuilder>(Guid("0d6f5be3-94a7-4e0c-8c35-6f3a2f5d1c78"));
  b->SetSchemaName("Remarks")->AddSimpleField("Remark", typeOf<String>());
  return b->Finish();
}
static Ref<ExtensibleStorage::Entity> remark(const String& text) {
  const auto made = New<ExtensibleStorage::Entity>(remarks());
  made->Set("Remark", text);
  return made;
}

// A type that another one can take the place of.
static Ref<ElementType> typeOfAny(Doer& d, const Ref<Element>& e) {
  // The types come from the element itself, so that the change is one it should accept. An empty
  // list is turned into an exception before a choice among none is asked for.
  const auto types = e->GetValidTypes();
  if (types.empty()) throw Exceptions::InvalidOperationException("It has no type.");
  return as<ElementType>(d.document->get_Element(types[std::size_t(d.pick(int(types.size())))]));
}
// Filters the deeds that move or copy several elements, where one that cannot move would spoil the
// whole group. The deeds for a single element do without it and so meet refusals too.
static const auto canBeMoved = [](const Ref<Element>& e) { return e->native().canBeMoved(); };
static Ref<Line> uprightAt(const XYZ& at) { return Line::get_Unbound(at, XYZ(0, 0, 1)); }

// Gives a random writable parameter a value that fits its storage type. An element with none is
// left alone without an error.
static void setParameter(Doer& d, const Ref<Element>& e) {
  std::vector<Ref<Parameter>> all;
  for (const Ref<Parameter>& p : e->get_Parameters())
    if (!p->get_IsReadOnly()) all.push_back(p);
  if (all.empty()) return;
  const auto p = all[std::size_t(d.pick(int(all.size())))];
  switch (p->get_StorageType()) {
    case StorageType::Integer:
      // pick(4) gives 0 to 3, so the values run from -1 to 2 and include a negative one.
      p->Set(d.pick(4) - 1);
      break;
    case StorageType::Double:
      // Runs from -3 to 199 / 7 - 3, about 25.4, mostly in fractions that are not round.
      p->Set(d.pick(200) / 7.0 - 3);
      break;
    case StorageType::String:
      p->Set(d.name());
      break;
    case StorageType::ElementId: {
      // If the parameter points to an element now, the new one must be of the same runtime class
      // or derived from it. If it points to nothing, there is no class to go by and any element
      // will do.
      const eng::Element* now = d.document->native().find(p->AsElementId());
      p->Set(d.one<Element>([&](const Ref<Element>& other) {
                return !now || other->native().getRuntimeClass().isKindOf(now->getRuntimeClass());
              })->get_Id());
      break;
    }
    default:
      break;
  }
}

static void addElements(Doer& d) {
  const XYZ at = d.plot();
  const auto level = d.one<Level>();
  // Runs 20 units along x, from 5 to 25, so the door at 10 stands well inside the wall.
  const auto wall = d.create()->NewWall(Line::get_Bound(at + XYZ(5, 10, 0), at + XYZ(25, 10, 0)), level, false);
  d.create()->NewFamilyInstance(at + XYZ(10, 10, 0), d.oneOf(BuiltInCategory::OST_Doors), wall,
                                Structure::StructuralType::NonStructural);
  // Gives the deed Element.DeleteEntity at least one element to find from the start.
  wall->SetEntity(remark("Old"));
}

static const Deed toElements[] = {
    {"Element.Name", [](Doer& d) { d.any()->set_Name(d.name()); }},
    {"Element.ObjectType",
     [](Doer& d) {
       const auto e = d.any();
       e->set_ObjectType(typeOfAny(d, e));
     }},
    {"Element.ChangeTypeId",
     [](Doer& d) {
       const auto e = d.any();
       e->ChangeTypeId(typeOfAny(d, e)->get_Id());
     }},
    {"Element.ChangeTypeId of several",
     [](Doer& d) {
       // The type is valid for the first wall, and the second is a wall too. Both are drawn
       // separately and may be the same one.
       const auto a = d.one<Wall>(), b = d.one<Wall>();
       Element::ChangeTypeId(d.document, {a->get_Id(), b->get_Id()}, typeOfAny(d, a)->get_Id());
     }},
    {"Element.Pinned",
     [](Doer& d) {
       const auto e = d.any();
       e->set_Pinned(!e->get_Pinned());
     }},
    {"Element.SetEntity", [](Doer& d) { d.any()->SetEntity(remark(d.name())); }},
    {"Element.DeleteEntity",
     [](Doer& d) {
       // An element without a remark returns an entity that is not valid, so this picks only those
       // that have something to delete.
       d.one<Element>([](const Ref<Element>& e) {
          return e->GetEntity(remarks())->IsValid();
        })->DeleteEntity(remarks());
     }},
    {"ElementType.Name", [](Doer& d) { d.one<ElementType>()->set_Name(d.name()); }},
    {"ElementType.Duplicate", [](Doer& d) { d.one<ElementType>()->Duplicate(d.name()); }},
    {"Parameter.Set", [](Doer& d) { setParameter(d, d.any()); }},
    {"Delete", [](Doer& d) { d.document->Delete(d.any()); }},
    {"Delete a type", [](Doer& d) { d.document->Delete(d.one<ElementType>()); }},
    {"MoveElement",
     [](Doer& d) {
       const auto e = d.any();
       // Declared one after the other, so the two points are drawn in a fixed order. Within a
       // single subtraction C++ would leave that order open.
       const XYZ from = d.point(), to = d.point();
       ElementTransformUtils::MoveElement(d.document, e->get_Id(), to - from);
     }},
    {"CopyElement",
     [](Doer& d) {
       const auto e = d.any();
       const XYZ from = d.point(), to = d.point();
       ElementTransformUtils::CopyElement(d.document, e->get_Id(), to - from);
     }},
    {"RotateElement",
     [](Doer& d) {
       const auto e = d.any();
       const XYZ at = d.point();
       // Turns about an upright axis in steps of 30 degrees, from 0 to 330; the turn by 0 is
       // included.
       ElementTransformUtils::RotateElement(d.document, e->get_Id(), uprightAt(at), d.pick(12) * std::numbers::pi / 6);
     }},
    {"MirrorElement",
     [](Doer& d) {
       const auto e = d.any();
       // The normal is (0, 1, 0), (1, 1, 0) or (2, 1, 0). It is never zero and always level, so
       // the mirror plane stands upright.
       const XYZ at = d.point(), across(d.pick(3), 1, 0);
       ElementTransformUtils::MirrorElement(d.document, e->get_Id(), New<Plane>(across, at));
     }},
    {"MoveElements",
     [](Doer& d) {
       const auto all = d.several<Element>(canBeMoved);
       // The shift in x is 0 to 40 in steps of 5. The one in y is always 5, so the elements never
       // stay where they are.
       ElementTransformUtils::MoveElements(d.document, all, XYZ(5.0 * d.pick(9), 5, 0));
     }},
    {"CopyElements",
     [](Doer& d) {
       const auto all = d.several<Element>(canBeMoved);
       ElementTransformUtils::CopyElements(d.document, all, XYZ(5.0 * d.pick(9), 5, 0));
     }},
};
static const Subject elements("Elements", addElements, toElements);
