#include "interface/DB/elements/Element.h"
#include "engine/document/names.h"
#include "engine/filters/ElementRecord.h"
#include "engine/materials/MaterialElem.h"
#include "engine/monitoring/Monitoring.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/solids/extent.h"
#include "engine/storage/entities.h"
#include "engine/types/ElementType.h"
#include "engine/views/DBView.h"
#include "interface/core/elements.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/datums/Level.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/ExtensibleStorage/Entity.h"
#include "interface/DB/geometry/BoundingBoxXYZ.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/options/DesignOption.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/placement/LocationCurve.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Options.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

ElementId Element::get_Id() const { return get<&eng::Element::id>(this); }
Ref<DB::Document> Element::get_Document() const {
  return call([&] { return Document::of(engine(this).document()); });
}

String Element::get_UniqueId() const {
  return call([&] { return String(documentOf(this).getTimeInvariantId(engine(this).id()).toString()); });
}

String Element::get_Name() const {
  return call([&] { return String(eng::getElementName(engine(this))); });
}
void Element::set_Name(const String& name) {
  call(
      [&](const std::string& given) {
        const eng::Element& e = engine(this);
        if (eng::hasProhibitedChars(given))
          throw ArgumentException("Name cannot include prohibited characters.", "name");
        if (!eng::canBeNamed(e))
          throw InvalidOperationException("This element does not support assignment of a user-specified name.");
        const std::string trimmed = eng::trimmed(given);
        if (!eng::isNameFree(e, trimmed)) throw ArgumentException("Name must be unique.", "name");
        eng::assignName(e, trimmed);
      },
      ARG(name));
}

// --- its type

ElementId Element::GetTypeId() const { return get<&eng::Element::typeId>(this); }
Ref<ElementType> Element::get_ObjectType() const { return ref<ElementType, &eng::Element::typeId>(this); }

static const eng::ElementType* kindOf(const eng::Element& e) {  // a type is of its own kind
  const auto* type = eng::cast<eng::ElementType>(&e);
  return type ? type : e.document().find<eng::ElementType>(e.typeId);
}

Ref<ElementSet> Element::get_SimilarObjectTypes() const {
  return call([&]() -> Ref<ElementSet> {
    const eng::ElementType* kind = kindOf(engine(this));
    return kind ? list<ElementSet, Element>(kind->document(), kind->getSimilarTypes(), false) : nullptr;
  });
}
void Element::set_ObjectType(const Ref<ElementType>& newSymbol) {
  call(
      this,
      [&](const eng::ElementType& type) {
        if (!eng::isValidType(engine(this), type.id())) throw ArgumentException("", "");
        change(this, [&] { eng::changeTypeId(engine(this), type.id()); });
      },
      ARG(newSymbol));
}
bool Element::CanHaveTypeAssigned() const {
  return call([&] { return !eng::getValidTypes(engine(this)).empty(); });
}
bool Element::CanHaveTypeAssigned(const Ref<DB::Document>& document, const std::vector<ElementId>& elementIds) {
  return call([](eng::ADocument& d, auto& ids) { return !eng::getValidTypes(d, ids).empty(); }, ARG(document),
              ARG(elementIds));
}
bool Element::IsValidType(ElementId typeId) const {
  return call([&](ElementId id) { return eng::isValidType(engine(this), id); }, ARG(typeId));
}
bool Element::IsValidType(const Ref<DB::Document>& document, const std::vector<ElementId>& elementIds,
                          ElementId typeId) {
  return call(
      [](eng::ADocument& d, auto& ids, ElementId id) {
        const auto valid = eng::getValidTypes(d, ids);
        return std::find(valid.begin(), valid.end(), id) != valid.end();
      },
      ARG(document), ARG(elementIds), ARG(typeId));
}
std::vector<ElementId> Element::GetValidTypes() const {
  return call([&] { return eng::getValidTypes(engine(this)); });
}
std::vector<ElementId> Element::GetValidTypes(const Ref<DB::Document>& document,
                                              const std::vector<ElementId>& elementIds) {
  return call([](eng::ADocument& d, auto& ids) { return eng::getValidTypes(d, ids); }, ARG(document), ARG(elementIds));
}

ElementId Element::ChangeTypeId(ElementId typeId) {
  return call(
      [&](ElementId id) {
        change(this, [&] { eng::changeTypeId(engine(this), id); });
        return ElementId();
      },
      ARG(typeId));
}
std::map<ElementId, ElementId> Element::ChangeTypeId(const Ref<DB::Document>& document,
                                                     const std::vector<ElementId>& elementIds, ElementId typeId) {
  return call(
      [](eng::ADocument& d, auto& ids, ElementId id) {
        eng::getValidTypes(d, ids);  // refuses ids that name nothing
        change(d, [&] {
          for (ElementId e : ids) eng::changeTypeId(*d.find(e), id);
        });
        return std::map<ElementId, ElementId>();
      },
      ARG(document), ARG(elementIds), ARG(typeId));
}

// --- what it is made of

static std::vector<eng::MaterialQuantity> quantitiesOf(const Element* element) {
  const Ref<DB::Category> category = element->get_Category();
  const bool measured = category && category->get_HasMaterialQuantities();
  return measured ? engine(element).getMaterialQuantities() : std::vector<eng::MaterialQuantity>();
}

Ref<MaterialSet> Element::get_Materials() const {
  return call([&] {
    std::vector<ElementId> ids;
    for (const eng::MaterialQuantity& q : quantitiesOf(this)) ids.push_back(q.materialId);
    return list<MaterialSet, Material>(documentOf(this), ids);
  });
}

static double quantityOf(const Element* element, const Arg<Ref<Material>>& material,
                         double eng::MaterialQuantity::*measure) {
  return callChecked(
      [&](const eng::MaterialElem& m) {
        const auto all = quantitiesOf(element);
        if (all.empty()) return 0.0;
        if (&m.document() != &documentOf(element))
          throw ArgumentException("Material belongs to different Document from this Element.", "pMaterialADoc");
        for (const eng::MaterialQuantity& q : all)
          if (q.materialId == m.id()) return q.*measure;
        return 0.0;
      },
      material);
}
double Element::GetMaterialArea(const Ref<Material>& material) const {
  return quantityOf(this, ARG(material), &eng::MaterialQuantity::area);
}
double Element::GetMaterialVolume(const Ref<Material>& material) const {
  return quantityOf(this, ARG(material), &eng::MaterialQuantity::volume);
}

// --- where, when and among whom it stands

Ref<DB::Location> Element::get_Location() const {
  return call([&]() -> Ref<DB::Location> {
    if (!engine(this).canBeMoved()) return nullptr;
    if (engine(this).getCurve()) return New<LocationCurve>(Ref(this));
    return New<DB::Location>(Ref(this));
  });
}
Ref<DB::Level> Element::get_Level() const { return ref<DB::Level, &eng::Element::levelId>(this); }
Ref<Phase> Element::get_PhaseCreated() const { return ref<Phase, &eng::Element::phaseCreated>(this); }
Ref<Phase> Element::get_PhaseDemolished() const { return ref<Phase, &eng::Element::phaseDemolished>(this); }
ElementOnPhaseStatus Element::GetPhaseStatus(ElementId phaseId) const {
  return call([&](ElementId phase) { return eng::getElementPhaseStatus(engine(this), phase); }, ARG(phaseId));
}
Ref<DB::DesignOption> Element::get_DesignOption() const {
  return ref<DB::DesignOption, &eng::Element::designOptionId>(this);
}
Ref<DB::Group> Element::get_Group() const { return ref<DB::Group, &eng::Element::groupId>(this); }
ElementId Element::get_AssemblyInstanceId() const { return get<&eng::Element::assemblyInstanceId>(this); }
bool Element::get_Pinned() const { return get<&eng::Element::pinned>(this); }
void Element::set_Pinned(bool lock) { set<&eng::Element::pinned>(this, ARG(lock)); }
DB::WorksetId Element::get_WorksetId() const {
  return call([&] { return eng::getWorksetId(engine(this)); });
}

bool Element::IsMonitoringLinkElement() const { return !GetMonitoredLinkElementIds().empty(); }
bool Element::IsMonitoringLocalElement() const { return !GetMonitoredLocalElementIds().empty(); }
std::vector<ElementId> Element::GetMonitoredLinkElementIds() const {
  return call([&] { return eng::getMonitoredLinkElementIds(engine(this)); });
}
std::vector<ElementId> Element::GetMonitoredLocalElementIds() const {
  return call([&] { return eng::getMonitoredLocalElementIds(engine(this)); });
}

// --- in views

bool Element::get_ViewSpecific() const {
  return call([&] { return !(engine(this).ownerViewId == ElementId()); });
}
ElementId Element::get_OwnerViewId() const { return get<&eng::Element::ownerViewId>(this); }
bool Element::IsHidden(const Ref<View>& pView) const {
  return call(
      this, [&](const eng::DBView& view) { return view.isElementHidden(engine(this).id()); }, ARG(pView));
}
bool Element::CanBeHidden(const Ref<View>& pView) const {
  return call(
      this, [&](const eng::DBView& view) { return view.canElementBeHidden(engine(this).id()); }, ARG(pView));
}
Ref<BoundingBoxXYZ> Element::get_BoundingBox(const Ref<View>&) const {
  return call([&]() -> Ref<BoundingBoxXYZ> {
    const eng::geo::Extent around = engine(this).getExtent();
    return around.isEmpty() ? nullptr : BoundingBoxXYZ::of({{}, around.min, around.max});
  });
}

std::vector<ElementId> Element::GetGeneratingElementIds(const Ref<GeometryObject>& geometryObject) const {
  return call(
      [&](const eng::geo::Extract& shape) {
        const ElementId own = engine(this).id();
        if (shape.face < 0 && shape.edge < 0) return std::vector{own};
        const eng::geo::Solid& solid = shape.solid();
        kvx::set<ElementId> sources;
        const auto add = [&](int face) {
          const ElementId source = solid.origin(face).source;
          sources.insert(source == ElementId() ? own : source);
        };
        if (shape.face >= 0) add(shape.face);
        else
          for (const int half : {0, 1}) add(solid.halves[std::size_t(2 * shape.edge + half)].face);
        return published(sources);
      },
      ARG(geometryObject));
}

Ref<GeometryElement> Element::get_Geometry(const Ref<Options>& options) const {
  return call(
      [&](const eng::geo::Wanted& wanted) {
        options->set_IsReadOnlyInternal(true);
        const Ref<View> view = options->get_View();
        const auto shown = [&](const eng::DBView& v) { return v.shows(engine(this)); };
        if (view && !wanted.invisible && !call(this, shown, ARG(view))) return Ref<GeometryElement>();
        eng::geo::Extract shape{engine(this).getGeometry(), {}};
        if (wanted.references) shape.path = {get_Id()};
        shape.wanted = wanted;
        shape.wanted.level = options->get_DetailLevel();
        shape.document = WeakPointer(&engine(this).document());
        return shape.rep ? New<GeometryElement>(Owner(new eng::geo::Extract(shape))) : nullptr;
      },
      ARG(options));
}

Ref<GeometryObject> Element::GetGeometryObjectFromReference(const Ref<Reference>& reference) const {
  return call(
      [&](auto&) {
        return reference->get_ElementId() == get_Id() ? reference->presentIn(engine(this).document()) : nullptr;
      },
      ARG(reference));
}

// --- what it says of itself

Ref<ExtensibleStorage::Entity> Element::GetEntity(const Ref<ExtensibleStorage::Schema>& schema) const {
  return call(
      [&](auto& s) {
        return New<ExtensibleStorage::Entity>(Owner(new eng::ESEntity(eng::getEntity(engine(this), s))));
      },
      ARG(schema));
}
void Element::SetEntity(const Ref<ExtensibleStorage::Entity>& entity) {
  call([&](auto& e) { eng::setEntity(engine(this), e); }, ARG(entity));
}
bool Element::DeleteEntity(const Ref<ExtensibleStorage::Schema>& schema) {
  return call([&](auto& s) { return eng::deleteEntity(engine(this), s); }, ARG(schema));
}

}  // namespace Vantrel::Tarsil::DB
