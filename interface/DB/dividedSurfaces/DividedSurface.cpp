/*
 * Carries out the interface's calls on divided surfaces: their spacing rules, grid, tiles,
 * crossing elements and tile patterns. Reads go to the engine's object, and writes go through
 * change or edit. A spacing rule is a handle made from its surface and a direction, so setting it
 * alters the surface. From an element, control runs through GetDividedSurfaceData to an object
 * that keeps the element and searches its surfaces anew at each call. References on the grid pass
 * through one helper, which turns those that lead nowhere into null.
 */
#include "interface/DB/dividedSurfaces/DividedSurface.h"
#include "engine/dividedSurfaces/DividedSurface.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "interface/core/checks.h"
#include "interface/core/Geometry.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/geometry/Reference.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// Given to change as the message by the setters of rules and surfaces. The calls on crossing
// elements use edit alone and do not pass it.
static const char* const kGridNotRenewed = "Document regeneration failed";

// --- spacing rules

template<class F> static void changeRule(const SpacingRule* rule, F f) {
  // Whatever f sets belongs to a single change, however many fields it touches.
  change(rule, kGridNotRenewed, [&] { f(*edit(rule)); });
}
// Sets the four fields that the layouts share and leaves the fifth to measure, which sets distance
// or number as the layout needs. This happens in one changeRule, so the grid is not renewed from a
// rule that is half old and half new.
static void layOut(const SpacingRule* self, SpacingRuleLayout layout, SpacingRuleJustification just, double rotation,
                   double offset, FunctionRef<void(eng::SpacingRule&)> measure) {
  changeRule(self, [&](eng::SpacingRule& rule) {
    rule.layout = layout;
    rule.justification = just;
    rule.rotation = rotation;
    rule.offset = offset;
    measure(rule);
  });
}

SpacingRuleLayout SpacingRule::get_Layout() const { return get<&eng::SpacingRule::layout>(this); }
void SpacingRule::SetLayoutNone() {
  // Changes the layout alone. Distance, number, justification, rotation and offset keep their
  // values and can still be read or set.
  call([&] { changeRule(this, [](eng::SpacingRule& rule) { rule.layout = SpacingRuleLayout::None; }); });
}
void SpacingRule::SetLayoutFixedDistance(double distance, SpacingRuleJustification just, double gridlinesRotation,
                                         double offset) {
  call([&] {
    layOut(this, SpacingRuleLayout::FixedDistance, just, gridlinesRotation, offset,
           [&](auto& r) { r.distance = distance; });
  });
}
void SpacingRule::SetLayoutFixedNumber(int number, SpacingRuleJustification just, double gridlinesRotation,
                                       double offset) {
  call([&] {
    // Sets number and leaves the stored distance as it was; the three layouts by distance do the
    // reverse.
    layOut(this, SpacingRuleLayout::FixedNumber, just, gridlinesRotation, offset, [&](auto& r) { r.number = number; });
  });
}
// The limit goes into the same distance field that the fixed and the minimum layout use, so
// changing between these three replaces the former value.
void SpacingRule::SetLayoutMaximumSpacing(double distance, SpacingRuleJustification just, double gridlinesRotation,
                                          double offset) {
  call([&] {
    layOut(this, SpacingRuleLayout::MaximumSpacing, just, gridlinesRotation, offset,
           [&](auto& r) { r.distance = distance; });
  });
}
void SpacingRule::SetLayoutMinimumSpacing(double distance, SpacingRuleJustification just, double gridlinesRotation,
                                          double offset) {
  call([&] {
    layOut(this, SpacingRuleLayout::MinimumSpacing, just, gridlinesRotation, offset,
           [&](auto& r) { r.distance = distance; });
  });
}

double SpacingRule::get_Distance() const { return get<&eng::SpacingRule::distance>(this); }
void SpacingRule::set_Distance(double distance) {
  // Leaves the layout as it is: a rule with a fixed number stays one and merely stores the new
  // distance. The setters below work in the same way, each on a single field.
  change<&eng::SpacingRule::distance>(this, kGridNotRenewed, ARG(distance));
}
int SpacingRule::get_Number() const { return get<&eng::SpacingRule::number>(this); }
void SpacingRule::set_Number(int number) { change<&eng::SpacingRule::number>(this, kGridNotRenewed, ARG(number)); }
SpacingRuleJustification SpacingRule::get_Justification() const { return get<&eng::SpacingRule::justification>(this); }
void SpacingRule::set_Justification(SpacingRuleJustification just) {
  change<&eng::SpacingRule::justification>(this, kGridNotRenewed, ARG(just));
}
double SpacingRule::get_GridlinesRotation() const { return get<&eng::SpacingRule::rotation>(this); }
void SpacingRule::set_GridlinesRotation(double gridlinesRotation) {
  change<&eng::SpacingRule::rotation>(this, kGridNotRenewed, ARG(gridlinesRotation));
}
double SpacingRule::get_Offset() const { return get<&eng::SpacingRule::offset>(this); }
void SpacingRule::set_Offset(double offset) { change<&eng::SpacingRule::offset>(this, kGridNotRenewed, ARG(offset)); }
// Whether there is a measurement is kept apart from its value: this reads hasDistance, while
// get_BeltMeasurement returns belt without asking it.
bool SpacingRule::get_HasBeltMeasurement() const { return get<&eng::SpacingRule::hasDistance>(this); }
double SpacingRule::get_BeltMeasurement() const { return get<&eng::SpacingRule::belt>(this); }
void SpacingRule::set_BeltMeasurement(double beltMeasurement) {
  change<&eng::SpacingRule::belt>(this, kGridNotRenewed, ARG(beltMeasurement));
}

// --- the surface

Ref<Element> DividedSurface::get_Host() const {
  return call([&]() -> Ref<Element> {
    // The path of the face's reference starts with the id of the element that bears the face. If
    // the document has no such element, the caller gets null.
    const eng::Element* host = documentOf(this).find(engine(this).face.path.at(0));
    return host ? New<Element>(*host) : nullptr;
  });
}
// Gives null in two cases: the engine has no reference to give, or the one made from it has no
// shape behind it. The host, node, segment and tile getters use it, so their callers must be ready
// for null and cannot count on an exception.
static Ref<Reference> refer(const DividedSurface* self, const std::optional<geo::Reference>& reference) {
  const Ref<Reference> made = reference ? Reference::of(*reference, documentOf(self)) : nullptr;
  return made && made->native().shape ? made : nullptr;
}
Ref<Reference> DividedSurface::get_HostReference() const {
  return call([&] { return refer(this, engine(this).face); });
}
Ref<SpacingRule> DividedSurface::get_USpacingRule() const {
  // The rule needs a surface that it can change, although this getter is const, hence the
  // const_cast. The last argument is the direction: 0 for U here, 1 for V below. Each call makes a
  // new handle, so two of them for one direction are different objects.
  return call([&] { return New<SpacingRule>(Ref<DividedSurface>(const_cast<DividedSurface*>(this)), 0); });
}
Ref<SpacingRule> DividedSurface::get_VSpacingRule() const {
  return call([&] { return New<SpacingRule>(Ref<DividedSurface>(const_cast<DividedSurface*>(this)), 1); });
}

double DividedSurface::get_AllGridRotation() const { return get<&eng::DividedSurface::allGridRotation>(this); }
void DividedSurface::set_AllGridRotation(double allGridRotation) {
  change<&eng::DividedSurface::allGridRotation>(this, kGridNotRenewed, ARG(allGridRotation));
}
DB::BorderTile DividedSurface::get_BorderTile() const { return get<&eng::DividedSurface::borderTile>(this); }
void DividedSurface::set_BorderTile(DB::BorderTile borderTile) {
  change<&eng::DividedSurface::borderTile>(this, kGridNotRenewed, ARG(borderTile));
}
int DividedSurface::get_UPatternIndent() const { return get<&eng::DividedSurface::uPatternIndent>(this); }
void DividedSurface::set_UPatternIndent(int uPatternIndent) {
  change<&eng::DividedSurface::uPatternIndent>(this, kGridNotRenewed, ARG(uPatternIndent));
}
int DividedSurface::get_VPatternIndent() const { return get<&eng::DividedSurface::vPatternIndent>(this); }
void DividedSurface::set_VPatternIndent(int vPatternIndent) {
  change<&eng::DividedSurface::vPatternIndent>(this, kGridNotRenewed, ARG(vPatternIndent));
}
DB::ComponentRotation DividedSurface::get_ComponentRotation() const {
  return get<&eng::DividedSurface::componentRotation>(this);
}
void DividedSurface::set_ComponentRotation(DB::ComponentRotation componentRotation) {
  change<&eng::DividedSurface::componentRotation>(this, kGridNotRenewed, ARG(componentRotation));
}
bool DividedSurface::get_IsComponentMirrored() const { return get<&eng::DividedSurface::isComponentMirrored>(this); }
void DividedSurface::set_IsComponentMirrored(bool isComponentMirrored) {
  change<&eng::DividedSurface::isComponentMirrored>(this, kGridNotRenewed, ARG(isComponentMirrored));
}
bool DividedSurface::get_IsComponentFlipped() const { return get<&eng::DividedSurface::isComponentFlipped>(this); }
void DividedSurface::set_IsComponentFlipped(bool isComponentFlipped) {
  change<&eng::DividedSurface::isComponentFlipped>(this, kGridNotRenewed, ARG(isComponentFlipped));
}

// --- its grid

static eng::GridStep stepTo(const GridNode& node) { return {node.get_UIndex(), node.get_VIndex()}; }

int DividedSurface::get_NumberOfUGridlines() const { return get<&eng::DividedSurface::getUGridlineNumber>(this); }
int DividedSurface::get_NumberOfVGridlines() const { return get<&eng::DividedSurface::getVGridlineNumber>(this); }
UV DividedSurface::GetGridNodeUV(const GridNode& gridNode) const {
  // Of the node, stepTo passes on just the two indices. Whether such a node exists on this surface
  // is for the engine to decide, here and in the calls below.
  return call([&] { return published(engine(this).getNodeUV(stepTo(gridNode))); });
}
GridNodeLocation DividedSurface::GetGridNodeLocation(const GridNode& gridNode) const {
  return call([&] { return engine(this).getNodeLocation(stepTo(gridNode)); });
}
Ref<Reference> DividedSurface::GetGridNodeReference(const GridNode& gridNode) const {
  return call([&] { return refer(this, engine(this).referToNode(stepTo(gridNode))); });
}
Ref<Reference> DividedSurface::GetGridSegmentReference(const GridNode& gridNode,
                                                       GridSegmentDirection gridSegmentDirection) const {
  return call([&] { return refer(this, engine(this).referToSegment(stepTo(gridNode), gridSegmentDirection)); });
}
bool DividedSurface::IsSeedNode(const GridNode& gridNode) const {
  return call([&] { return engine(this).isSeedNode(stepTo(gridNode)); });
}
Ref<Reference> DividedSurface::GetTileReference(const GridNode& gridNode, int tileIndex) const {
  return call([&] { return refer(this, engine(this).referToTile(stepTo(gridNode), tileIndex)); });
}
Ref<FamilyInstance> DividedSurface::GetTileFamilyInstance(const GridNode& gridNode, int tileIndex) const {
  return call([&]() -> Ref<FamilyInstance> {
    // There are three outcomes. An empty id means that the tile has no instance, which is a normal
    // answer and gives null. An id that cannot be wrapped as a FamilyInstance means that the model
    // contradicts itself and throws. Otherwise the instance is returned.
    const ElementId id = engine(this).getTileInstanceId(stepTo(gridNode), tileIndex);
    if (id == ElementId()) return nullptr;
    const Ref<FamilyInstance> instance = wrap<FamilyInstance>(documentOf(this).find(id));
    if (!instance) throw InternalException("Not a FamilyInstance");
    return instance;
  });
}

std::vector<ElementId> DividedSurface::GetAllIntersectionElements() const {
  return get<&eng::DividedSurface::intersectionIds>(this);
}
void DividedSurface::AddIntersectionElement(ElementId newIntersectionElemId) {
  call(
      [&](ElementId id) {
        // Asked before edit, so an element that is refused leaves the surface untouched.
        if (!engine(this).canBeIntersectionElement(id))
          throw ArgumentException("The element has no plane that could cross the surface.", "newIntersectionElemId");
        edit(this)->intersectionIds.insert(id);
      },
      ARG(newIntersectionElemId));
}
void DividedSurface::RemoveIntersectionElement(ElementId referenceElemIdToRemove) {
  call(
      [&](ElementId id) {
        // The result of erase tells whether the id was there, so no search is needed beforehand.
        // An id that was not among them is an error for the caller, not a silent success.
        if (!edit(this)->intersectionIds.erase(id))
          throw ArgumentException("The element is none of those that cross the surface.", "referenceElemIdToRemove");
      },
      ARG(referenceElemIdToRemove));
}
void DividedSurface::RemoveAllIntersectionElements() {
  // Unlike removing a single element, this does not complain when there is nothing to remove.
  call([&] { edit(this)->intersectionIds = {}; });
}
bool DividedSurface::CanBeIntersectionElement(ElementId id) const {
  // The same test that AddIntersectionElement makes, so callers can ask first and avoid its
  // exception.
  return call([&](ElementId e) { return engine(this).canBeIntersectionElement(e); }, ARG(id));
}

// --- on an element

static bool isConceptual(const eng::ADocument& document) {
  // Two things are needed: the document belongs to a family, and that family allows forms. A
  // document without an owner family, such as a project, gives false.
  const eng::Family* family = eng::getOwnerFamily(document);
  return family && family->allows(eng::FamilyOperation::Form);
}
Ref<DividedSurfaceData> Element::GetDividedSurfaceData() const {
  return call([&]() -> Ref<DividedSurfaceData> {
    // Null stands for both a document that is not conceptual and an element without divided
    // surfaces. Whoever gets an object can therefore count on at least one surface at that moment,
    // though not later.
    if (!isConceptual(documentOf(this)) || getDividedSurfacesOn(engine(this)).empty()) return nullptr;
    return New<DividedSurfaceData>(Ref<const Element>(this));
  });
}
Ref<DividedSurface> DividedSurfaceData::GetDividedSurfaceForReference(const Ref<Reference>& reference) const {
  return call(
      [&](const geo::Reference& face) -> Ref<DividedSurface> {
        // A face is recognised by its path and its name together; other parts of the reference are
        // not compared. The first surface that matches is returned, and a face that is not divided
        // gives null.
        for (const eng::DividedSurface* s : getDividedSurfacesOn(engine(host_)))
          if (s->face.path == face.path && s->face.name == face.name) return wrap<DividedSurface>(s);
        return nullptr;
      },
      ARG(reference));
}
Ref<ReferenceArray> DividedSurfaceData::GetReferencesWithDividedSurfaces() const {
  return call([&] {
    // Stays empty, and is not null, if the element has lost its surfaces since this object was
    // made.
    const auto all = New<ReferenceArray>();
    for (const eng::DividedSurface* s : getDividedSurfacesOn(engine(host_)))
      all->Append(Reference::of(s->face, s->document()));
    return all;
  });
}

// --- patterns

TilePatternsBuiltIn TilePattern::get_TilePatternType() const {
  // A plain cast without a check, so the numbers of the engine's patterns and of
  // TilePatternsBuiltIn have to stay in step.
  return TilePatternsBuiltIn(get<&eng::TilePatternType::pattern>(this));
}
int TilePattern::get_TilesPerSeedNode() const {
  return call([&] {
    // A type may have no tile pattern behind it; it then counts as 0 tiles and does not throw.
    const eng::TilePattern* pattern = engine(this).getTilePattern();
    return pattern ? int(pattern->tiles.size()) : 0;
  });
}

// Keeps a pointer to the document and not the document itself, which is why each use goes through
// getValidPtr.
TilePatterns::TilePatterns(eng::ADocument& document) : m_wpDocument(&document) {}
Ref<TilePattern> TilePatterns::GetTilePattern(TilePatternsBuiltIn tilePatternBuiltIn) const {
  return call([&]() -> Ref<TilePattern> {
    const eng::ADocument& document = m_wpDocument.getValidPtr();
    // Comes before the check of the table: elsewhere than in a conceptual document, patterns are
    // simply not offered and null is the answer. Once past this line, a document without a single
    // pattern type counts as corrupted and throws.
    if (!isConceptual(document)) return nullptr;
    if (!document.only<eng::TilePatternType>())
      throw InvalidOperationException("Document corrupted: No TilePatternTable");
    return wrap<TilePattern>(eng::TilePatternType::find(document, tilePatternBuiltIn));
  });
}
Ref<TilePatterns> Settings::get_TilePatterns() const {
  // Makes a new object at each call. It costs little, as the patterns are looked up in
  // GetTilePattern and not gathered here.
  return call([&] { return New<DB::TilePatterns>(m_wpDocument.getValidPtr()); });
}

}  // namespace Vantrel::Tarsil::DB
