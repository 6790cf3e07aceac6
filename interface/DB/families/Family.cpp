/*
 * Reads families, their types and their instances from the engine and hands them out as interface
 * objects. The links between them are ids: a type holds the id of its family and an instance that
 * of its type, so going from family to types means searching the document for users of that id.
 * The document's lists for single purposes share one helper that filters types by category. Almost
 * all of it only reads; setting an instance's symbol changes the model, and ExtractPartAtom writes
 * a file.
 */
#include "interface/DB/families/Family.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/partAtom.h"
#include "interface/core/elements.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/placement/Location.h"

namespace Vantrel::Tarsil::DB {

// Builds a new set at each call, so a set obtained earlier does not follow types that are added or
// deleted later.
Ref<FamilySymbolSet> Family::get_Symbols() const {
  return call([&] {
    const auto set = New<FamilySymbolSet>();
    const eng::Family& family = engine(this);
    for (const auto* s : family.document().users<&eng::FamilySymbol::familyId>(family.id()))
      set->Insert(wrap<FamilySymbol>(s));
    // Locked only once it is filled, since the inserts above need it open.
    set->set_IsReadOnlyInternal(true);
    return set;
  });
}

Ref<DB::Category> FamilyBase::get_FamilyCategory() const {
  return call([&] { return DB::Category::of(documentOf(this), engine(this).category); });
}
Structure::StructuralMaterialType FamilyBase::get_StructuralMaterialType() const {
  return get<&eng::FamilyBase::structMaterialType>(this);
}
// Matches what Document::EditFamily accepts: a stored definition, and not in-place.
bool Family::get_IsEditable() const {
  return call([&] { return engine(this).definition && !engine(this).isInPlace; });
}
bool Family::get_IsInPlace() const { return get<&eng::Family::isInPlace>(this); }

void Family::ExtractPartAtom(const String& xmlFilePath) const {
  call([&] {
    const std::string& path = xmlFilePath;
    if (path.empty())
      throw Exceptions::ArgumentException("The xmlFilePath should not be null or empty.", "xmlFilePath");
    try {
      eng::extractPartAtomFromFamily(engine(this), path);
    } catch (const Exceptions::IOException&) {
      // Callers see a failure to read or write as InternalException, with the IOException kept as
      // its cause.
      throw Exceptions::InternalException("Failed to extract PartAtom from the family object.",
                                          std::current_exception());
    }
  });
}

// The types of all families for one purpose.
static Ref<FamilySymbolSet> typesOf(
    const eng::ADocument& document, BuiltInCategory category,
    bool (*fits)(const eng::FamilySymbol&) = [](auto&) { return true; }) {
  // Collects ids first and builds the set from them afterwards. The category is compared before
  // fits is called, so a test such as the one for deck profiles runs only on types of its own
  // category. As fits is a plain function pointer, a lambda passed here cannot capture.
  std::vector<ElementId> ids;
  document.elements().each(eng::classOf<eng::FamilySymbol>(), [&](const eng::Element& e) {
    if (e.getCategoryId() == category && fits(static_cast<const eng::FamilySymbol&>(e))) ids.push_back(e.id());
  });
  return list<FamilySymbolSet, FamilySymbol>(document, ids);
}
using enum BuiltInCategory;
Ref<FamilySymbolSet> Document::get_TitleBlocks() const {
  return call([&] { return typesOf(engine(this), OST_TitleBlocks); });
}
Ref<FamilySymbolSet> Document::get_DeckProfiles() const {
  return call([&] {
    // Exactly one loop is wanted: a profile with none, or an outline with a hole and thus two, is
    // left out.
    return typesOf(engine(this), OST_ProfileFamilies,
                   [](const eng::FamilySymbol& s) { return s.getProfileLoops().size() == 1; });
  });
}
Ref<FamilySymbolSet> Document::get_ElectricalEquipmentTypes() const {
  return call([&] { return typesOf(engine(this), OST_ElectricalEquipment); });
}
Ref<FamilySymbolSet> Document::get_LightingDeviceTypes() const {
  return call([&] { return typesOf(engine(this), OST_LightingDevices); });
}
Ref<FamilySymbolSet> Document::get_LightingFixtureTypes() const {
  return call([&] { return typesOf(engine(this), OST_LightingFixtures); });
}
Ref<FamilySymbolSet> Document::get_MechanicalEquipmentTypes() const {
  return call([&] { return typesOf(engine(this), OST_MechanicalEquipment); });
}

Ref<DB::Family> FamilySymbol::get_Family() const { return ref<DB::Family, &eng::FamilySymbol::familyId>(this); }

Structure::StructuralMaterialType FamilySymbol::get_StructuralMaterialType() const {
  // The type has no value of its own here; it answers with that of its family.
  return call([&] { return documentOf(this).at<eng::Family>(engine(this).familyId).structMaterialType; });
}

// --- FamilyInstance

class InstancePoint final : public LocationPoint {
  using LocationPoint::LocationPoint;
  // The cast is unchecked and relies on get_Location below, which makes this object from a
  // FamilyInstance.
  const eng::FamilyInstance& instance() const {
    return static_cast<const eng::FamilyInstance&>(engine(getAPIElement()));
  }
  XYZ get_Point() const override {
    return call([&] { return instance().getLocation(); });
  }
  // Angle of the instance's x axis seen in the XY plane, in radians from -pi to pi: an axis of (0,
  // 1) gives pi/2, one of (-1, 0) gives pi. An axis that is exactly vertical has x and y of 0 and
  // gives 0.
  double get_Rotation() const override {
    return call([&] {
      const eng::geo::Vec x = instance().getTrf().x;
      return std::atan2(x.y, x.x);
    });
  }
};

// An instance with a driver leaves its location to the base class; others get a point, which reads
// the instance anew each time it is asked.
Ref<DB::Location> FamilyInstance::get_Location() const {
  return call([&] { return engine(this).driver ? Instance::get_Location() : New<InstancePoint>(Ref(this)); });
}

Ref<FamilySymbol> FamilyInstance::get_Symbol() const { return ref<FamilySymbol, &eng::FamilyInstance::typeId>(this); }
void FamilyInstance::set_Symbol(const Ref<FamilySymbol>& value) {
  call([&] {
    if (!value) throw Exceptions::ArgumentNullException("value");
    setType(this, ARG(value), "Family symbol is not valid for this instance.");
  });
}
XYZ FamilyInstance::get_HandOrientation() const {
  return call([&] { return eng::geo::toXYZ(engine(this).getTrf().x); });
}
XYZ FamilyInstance::get_FacingOrientation() const {
  // The y axis, turned round when the instance is mirrored: (0, 1, 0) is then reported as (0, -1,
  // 0).
  return call([&] { return eng::geo::toXYZ(engine(this).getTrf().y * (engine(this).isMirrored() ? -1 : 1)); });
}
bool FamilyInstance::get_Mirrored() const { return get<&eng::FamilyInstance::isMirrored>(this); }

}  // namespace Vantrel::Tarsil::DB
