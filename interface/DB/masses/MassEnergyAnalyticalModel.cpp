/*
 * Puts the public interface over the engine's energy data for masses: the model of a mass, its
 * zones, what is said of its faces and floors, and the options for a gbXML export. Plain
 * properties go through get, set, change or setChoice to one engine member. Questions about faces
 * take a longer path: a reference is resolved by faceOf, the face is matched by position and
 * direction against those of a mass, model, zone or floor, and the match goes back as a reference
 * or an element id. Models and zones share surfaceAt and floorAt for this. A search that finds
 * nothing answers with null, an invalid id or an empty list, not with an exception.
 */
#include "interface/DB/masses/MassEnergyAnalyticalModel.h"
#include "engine/datums/Level.h"
#include "engine/energy/ConceptualConstructionType.h"
#include "engine/energy/EnergyDataSettings.h"
#include "engine/exchange/exportMassGbxml.h"
#include "engine/families/FamilyInstance.h"
#include "engine/masses/MassEnergyModel.h"
#include "engine/masses/massFaces.h"
#include "engine/masses/MassLevelData.h"
#include "engine/solids/extent.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/Reference.h"

namespace Vantrel::Tarsil::DB::Analysis {

using eng::FaceThere, eng::Looks;

// --- references

static Ref<Reference> refer(eng::ADocument& document, const std::optional<FaceThere>& face) {
  // An empty optional becomes a null reference, so callers can hand on the result of a search
  // without testing it first.
  return face ? Reference::of(face->reference, document) : nullptr;
}
// Gives one reference for each face, in the same order and with any duplicates kept.
static std::vector<Ref<Reference>> referAll(eng::ADocument& document, const std::vector<FaceThere>& faces) {
  std::vector<Ref<Reference>> all;
  for (const FaceThere& f : faces) all.push_back(Reference::of(f.reference, document));
  return all;
}
// Nothing comes back if the reference leads to no face, so callers test the result before they
// read it. The name passed on has to be that of the public method's own parameter.
static std::optional<FaceThere> faceOf(const eng::ADocument& document, const Ref<Reference>& reference,
                                       const char* argName) {
  return eng::faceAt(document, reference->usedIn(document, argName));
}
// The pointers are dereferenced unchecked, so the list must hold no null. The ids keep the order
// of the elements.
template<class E> static std::vector<ElementId> idsOf(const std::vector<const E*>& elements) {
  std::vector<ElementId> ids;
  for (const E* e : elements) ids.push_back(e->id());
  return ids;
}

// --- the model

using Model = eng::MassEnergyAnalyticalModel;

ElementId MassEnergyAnalyticalModel::GetMassEnergyAnalyticalModelIdForMassInstance(const Ref<Document>& document,
                                                                                   ElementId massInstanceId) {
  return call(
      [](const eng::ADocument& d, ElementId id) {
        // The id may belong to nothing in the document; then the search for a model is skipped and
        // the answer is the same invalid id as for an element without one.
        const eng::Element* mass = d.find(id);
        const Model* model = mass ? Model::of(*mass) : nullptr;
        return model ? model->id() : ElementId();
      },
      ARG(document), ARG(massInstanceId));
}
ElementId MassEnergyAnalyticalModel::get_MassId() const { return get<&Model::massId>(this); }
double MassEnergyAnalyticalModel::get_MassZoneCoreOffset() const { return get<&Model::massZoneCoreOffset>(this); }
void MassEnergyAnalyticalModel::set_MassZoneCoreOffset(const double& massZoneCoreOffset) {
  change<&Model::setMassZoneCoreOffset>(this, ARG(massZoneCoreOffset));
}
std::vector<ElementId> MassEnergyAnalyticalModel::GetMassZoneIds() const {
  return call([&] { return idsOf(engine(this).getZones()); });
}
std::vector<ElementId> MassEnergyAnalyticalModel::GetJoinedMassEnergyAnalyticalModelElementIds() const {
  return get<&Model::getJoinedModelIds>(this);
}
std::vector<Ref<Reference>> MassEnergyAnalyticalModel::GetReferencesToAllFaces() const {
  return call([&] { return referAll(documentOf(this), eng::facesOf(engine(this))); });
}
std::vector<Ref<Reference>> MassEnergyAnalyticalModel::GetReferencesToAllShadingFaces() const {
  return call([&] {
    // The answer is all or nothing. As soon as the model has one shape, none of its faces counts
    // as shading; with no shapes at all, each face of the model does.
    const bool hasZones = !engine(this).getShapes().empty();
    return referAll(documentOf(this), hasZones ? std::vector<FaceThere>() : eng::facesOf(engine(this)));
  });
}
// Finds what is said of the place where a face lies, whichever element the face belongs to.
// Surface data are told apart by a name made from the origin of the mass's own face, and a face of
// a model or zone may have another origin. So the mass's face at that place is looked up first,
// and its origin then picks the surface. Null comes back for an empty face, for one that lies on
// no face of the mass with the same direction, such as a partition between zones, and when no
// surface bears the name.
static const eng::MassSurfaceData* surfaceAt(const Model& model, const std::optional<FaceThere>& face) {
  const auto own = face ? eng::findOn(eng::facesOf(model.getMass()), *face, Looks::Alike) : std::nullopt;
  if (own)
    for (const eng::MassSurfaceData* s : model.getSurfaces())
      if (s->face == eng::FacadeName(own->origin)) return s;
  return nullptr;
}
ElementId MassEnergyAnalyticalModel::GetMassSurfaceDataIdForReference(const Ref<Reference>& reference) const {
  return call(
      [&](auto&) {
        // An unresolved reference needs no test of its own here, because surfaceAt takes an empty
        // face and returns null for it.
        const auto* surface = surfaceAt(engine(this), faceOf(documentOf(this), reference, "reference"));
        return surface ? surface->id() : ElementId();
      },
      ARG(reference));
}
std::vector<ElementId> MassEnergyAnalyticalModel::GetValidSurfaceCategoryIdsForReference(
    const Ref<Reference>& reference, ElementId& recommendedDefaultSubcategoryId) const {
  // Reset before anything can fail, so the caller never reads an old id when the reference leads
  // to no face or the call throws.
  recommendedDefaultSubcategoryId = ElementId();
  return call(
      [&](auto&) {
        using enum BuiltInCategory;
        std::vector<ElementId> all;
        const auto face = faceOf(documentOf(this), reference, "reference");
        if (!face) return all;
        // Without shapes the whole mass is shade, so there is one choice. The assignment inside
        // the braces sets the out parameter and fills the list with the same value.
        if (engine(this).getShapes().empty()) return std::vector{recommendedDefaultSubcategoryId = OST_MassShade};
        const auto* surface = surfaceAt(engine(this), face);
        // The first id in the reference's path is the element that owns the face. It is looked up
        // as a zone, so for a face of another kind of element the pointer is null.
        const auto* zone = documentOf(this).find<eng::MassZone>(face->reference.path[0]);
        // Within means that the face belongs to a zone of this very model and that no surface of
        // the mass covers it. A zone of another model does not qualify, even where the two masses
        // touch. If the face is neither on a surface nor within, the recommendation stays invalid
        // though a list is still returned.
        const bool isWithin = !surface && zone && zone->modelId == engine(this).id();
        if (surface) recommendedDefaultSubcategoryId = surface->findSubcategory();
        // A partition has no surface data to ask, so its slope decides. With a normal of length
        // one, 0.5 is the sine of 30 degrees: a face that leans up to 30 degrees from the vertical
        // is a wall, a flatter one a floor. A normal of (1, 0, 0) gives a wall and (0, 0, -1) a
        // floor; exactly 0.5 is still a wall.
        if (isWithin)
          recommendedDefaultSubcategoryId = std::abs(face->normal.z) <= 0.5 ? OST_MassInteriorWall : OST_MassFloor;
        return eng::MassSurfaceData::getPossibleSubcategories(face->normal, isWithin);
      },
      ARG(reference));
}

// All models whose masses have a face there, and what these have.
template<class F> static void eachModelAt(const eng::ADocument& document, const FaceThere& face, F f) {
  document.elements().each(eng::classOf<Model>(), [&](const eng::Element& e) {
    const auto& model = static_cast<const Model&>(e);
    // The box only sieves out masses that are far away. It is grown a little because the middle of
    // a face on the side of the mass lies right on the boundary, where rounding could put it
    // outside. Being in the box does not prove that a face is there, so f has to compare the faces
    // themselves.
    const eng::geo::Outline box = model.getMass().getExtent();
    if (box.grown(eng::geo::kSag).contains(face.middle)) f(model);
  });
}
Ref<Reference> MassEnergyAnalyticalModel::GetCoincidentEnergyAnalyticalModelFaceReference(
    const Ref<Document>& document, const Ref<Reference>& referenceToFace) {
  return call(
      [&](eng::ADocument& d, auto&) {
        const auto face = faceOf(d, referenceToFace, "referenceToFace");
        std::optional<FaceThere> found;
        if (face)
          eachModelAt(d, *face, [&](const Model& model) {
            // The walk over the models cannot be stopped from here, so once a face is found the
            // later models are passed over. The first match in the document's order wins,
            // whichever way it looks.
            if (!found) found = eng::findOn(eng::facesOf(model), *face, Looks::Either);
          });
        return refer(d, found);
      },
      ARG(document), ARG(referenceToFace));
}
std::vector<Ref<Reference>> MassEnergyAnalyticalModel::GetCoincidentMassZoneFaceReferences(
    const Ref<Document>& document, const Ref<Reference>& referenceToFace) {
  return call(
      [&](eng::ADocument& d, auto&) {
        const auto face = faceOf(d, referenceToFace, "referenceToFace");
        std::vector<FaceThere> all;
        if (face)
          eachModelAt(d, *face, [&](const Model& model) {
            // Unlike the search for a model's face, this one collects each match from all zones.
            // The zone that owns the given face is left out, or the face would be reported as
            // coincident with itself. For a face that belongs to no zone, nothing is left out.
            for (const eng::MassZone* zone : model.getZones())
              for (const FaceThere& f : eng::facesOf(*zone))
                if (!(zone->id() == face->reference.path[0]) && eng::liesOn(f, *face, Looks::Either)) all.push_back(f);
          });
        return referAll(d, all);
      },
      ARG(document), ARG(referenceToFace));
}

// --- zones

using Zone = eng::MassZone;
double MassZone::get_Volume() const { return get<&Zone::getVolume>(this); }
double MassZone::get_FloorArea() const { return get<&Zone::getFloorArea>(this); }
ElementId MassZone::get_LowerLevelId() const { return get<&Zone::getLowerLevelId>(this); }
ElementId MassZone::get_UpperLevelId() const { return get<&Zone::getUpperLevelId>(this); }
// A level that only touches the mass cuts nothing.
static MassZoneLevelCutState cutBy(const Zone& zone, ElementId levelId) {
  // An invalid level id means that the zone begins or ends with the mass, so no level is found
  // there and nothing is cut.
  const auto* level = zone.document().find<eng::Level>(levelId);
  if (!level) return MassZoneLevelCutState::NotCut;
  // The height is compared with the extent of the whole mass, not with that of the zone, whose own
  // ends lie at its levels.
  const eng::geo::Outline box = zone.getModel().getMass().getExtent();
  const double z = level->elevation, near = eng::geo::kShortCurve;
  // The level must be further than the tolerance from both ends to cut. For a mass from 0 to 30, a
  // level at 10 gives Cut, and one at 0 or 30 gives NotCutButCoincident.
  return z > box.min.z + near && z < box.max.z - near ? MassZoneLevelCutState::Cut
                                                      : MassZoneLevelCutState::NotCutButCoincident;
}
MassZoneLevelCutState MassZone::get_CutByLowerLevel() const {
  return call([&] { return cutBy(engine(this), engine(this).getLowerLevelId()); });
}
MassZoneLevelCutState MassZone::get_CutByUpperLevel() const {
  return call([&] { return cutBy(engine(this), engine(this).getUpperLevelId()); });
}
ElementId MassZone::get_MassEnergyAnalyticalModelId() const { return get<&Zone::modelId>(this); }
bool MassZone::get_IsZoneOccupiable() const { return get<&Zone::isOccupiable>(this); }
bool MassZone::IsEmpty() const { return get<&Zone::isEmpty>(this); }

// Writes a property whose value is one of a fixed set of choices. The engine member is a template
// argument, so the setters of zones, surfaces and floors share this one body and differ only in
// the field they name.
template<auto field, class P, class T> static void setChoice(const P* self, const Arg<T>& argument) {
  call(
      [&](const T& value) {
        // The check comes before the element is opened, so a refused value leaves the document
        // unchanged. The exception names the parameter as ARG recorded it in the setter.
        if (!eng::EnergyDataSettings::isChoice(value))
          throw Exceptions::ArgumentOutOfRangeException(argument.info.argName, "", FunctionId::ofMember());
        documentOf(self).open(engine(self), field) = value;
      },
      argument);
}
gbXMLSpaceType MassZone::get_SpaceType() const { return get<&Zone::spaceType>(this); }
void MassZone::set_SpaceType(const gbXMLSpaceType& spaceType) { setChoice<&Zone::spaceType>(this, ARG(spaceType)); }
gbXMLConditionType MassZone::get_ConditionType() const { return get<&Zone::conditionType>(this); }
void MassZone::set_ConditionType(const gbXMLConditionType& conditionType) {
  setChoice<&Zone::conditionType>(this, ARG(conditionType));
}
ElementId MassZone::get_MaterialId() const { return get<&Zone::materialId>(this); }
void MassZone::set_MaterialId(const ElementId& materialId) { set<&Zone::setMaterialId>(this, ARG(materialId)); }
MassZoneMaterialType MassZone::get_MaterialType() const { return get<&Zone::materialType>(this); }
void MassZone::set_MaterialType(const MassZoneMaterialType& materialType) {
  setChoice<&Zone::materialType>(this, ARG(materialType));
}

std::vector<Ref<Reference>> MassZone::GetReferencesToEnergyAnalysisFaces() const {
  return call([&] { return referAll(documentOf(this), eng::facesOf(engine(this))); });
}
// Finds the floor of the mass at the height of a zone's face. The face must be level, facing up or
// down: a normal with z of -1 passes, one with 0.99 does not, as the limit allows less than a
// tenth of a degree. Then the first floor whose level has the elevation of the face's middle is
// taken. Outlines are not compared, so a caller that needs the floor's face itself must still look
// for it.
static const eng::MassLevelData* floorAt(const Zone& zone, const FaceThere& face) {
  if (std::abs(face.normal.z) > 1 - 1e-6)
    for (const eng::MassLevelData* floor : eng::MassLevelData::of(zone.getModel().getMass()))
      if (std::abs(zone.document().at<eng::Level>(floor->levelId).elevation - face.middle.z) < eng::geo::kShortCurve)
        return floor;
  return nullptr;
}
Ref<Reference> MassZone::GetEquivalentReferenceFromMassOrLevel(const Ref<Reference>& referenceToZoneFace) const {
  return call(
      [&](auto&) {
        eng::ADocument& d = documentOf(this);
        const auto face = faceOf(d, referenceToZoneFace, "referenceToZoneFace");
        if (!face) return refer(d, {});
        // The mass's own faces come first, and they must look the same way as the zone's face.
        // Only a face that is not on the outside of the mass goes on to the floors.
        if (const auto own = eng::findOn(eng::facesOf(engine(this).getModel().getMass()), *face, Looks::Alike))
          return refer(d, own);
        const auto* floor = floorAt(engine(this), *face);
        // The floor was chosen by height alone, so its faces are now matched with the given one.
        // Either direction will do, since the same floor bounds the zone above it and the zone
        // below. If none lies there, the result is null.
        return refer(d, floor ? eng::findOn(eng::facesOf(*floor), *face, Looks::Either) : std::nullopt);
      },
      ARG(referenceToZoneFace));
}
Ref<Reference> MassZone::GetCoincidentReferenceFromAdjacentZone(const Ref<Reference>& referenceToZoneFace) const {
  return call(
      [&](auto&) {
        eng::ADocument& d = documentOf(this);
        const auto face = faceOf(d, referenceToZoneFace, "referenceToZoneFace");
        std::optional<FaceThere> found;
        // Takes the first zone with a face against the given one. Neighbours that share a boundary
        // have normals pointing at each other, hence Looks::Opposite. This zone itself is skipped
        // by address. Once something is found, further calls change nothing. It reads the face
        // unchecked, so it may only run after the test below.
        const auto look = [&](const Model& model) {
          for (const Zone* zone : model.getZones())
            if (!found && zone != &engine(this)) found = eng::findOn(eng::facesOf(*zone), *face, Looks::Opposite);
        };
        if (face) {
          // Zones of the same model have precedence; those of joined masses are only matched if
          // none of them fits.
          look(engine(this).getModel());
          for (const ElementId id : engine(this).getModel().getJoinedModelIds()) look(d.at<Model>(id));
        }
        return refer(d, found);
      },
      ARG(referenceToZoneFace));
}
ElementId MassZone::GetMassDataElementIdForZoneFaceReference(const Ref<Reference>& referenceOfZone) const {
  return call(
      [&](auto&) {
        const auto face = faceOf(documentOf(this), referenceOfZone, "referenceOfZone");
        if (!face) return ElementId();
        // The data of the outer face go before the floor's, the same order as in
        // GetEquivalentReferenceFromMassOrLevel. A face between two zones on one storey is upright
        // and on no face of the mass, so it gets neither.
        if (const auto* surface = surfaceAt(engine(this).getModel(), face)) return surface->id();
        const auto* floor = floorAt(engine(this), *face);
        return floor ? floor->id() : ElementId();
      },
      ARG(referenceOfZone));
}

// --- faces of masses

using Surface = eng::MassSurfaceData;
using Settings = eng::EnergyDataSettings;
double MassSurfaceData::get_Area() const { return get<&Surface::getArea>(this); }
MassSurfaceDataSource MassSurfaceData::get_SurfaceDataSource() const { return get<&Surface::surfaceDataSource>(this); }
void MassSurfaceData::set_SurfaceDataSource(const MassSurfaceDataSource& surfaceDataSource) {
  setChoice<&Surface::surfaceDataSource>(this, ARG(surfaceDataSource));
}
// Who says something of a face wants that to count.
#define VALUE(Name, field)                                                                 \
  double MassSurfaceData::get_##Name() const {                                             \
    return call([&] { return engine(this).get(&Surface::field, &Settings::field); });      \
  }                                                                                        \
  void MassSurfaceData::set_##Name(const double& field) {                                  \
    call([&] {                                                                             \
      if (!Settings::isInRange(&Settings::field, field))                                   \
        throw Exceptions::ArgumentOutOfRangeException(#field, "", FunctionId::ofMember()); \
      const auto surface = edit(this);                                                     \
      surface->field = field;                                                              \
      surface->surfaceDataSource = MassSurfaceDataSource::Surface;                         \
    });                                                                                    \
  }
// Each of these lines makes a getter and a setter for a number that surfaces and energy settings
// hold under the same field name. The getter hands both members to the surface, which picks the
// one that counts. The setter checks the range before it opens the surface for editing, then also
// switches the source to Surface, or the settings' number would still be returned. The setter's
// parameter takes the field's name, so VALUE(SillHeight, sillHeight) reports "sillHeight" when the
// number is out of range.
VALUE(PercentageGlazing, percentageGlazing)
VALUE(SillHeight, sillHeight)
VALUE(ShadeDepth, shadeDepth)
VALUE(PercentageSkylights, percentageSkylights)
VALUE(SkylightWidth, skylightWidth)
#undef VALUE
bool MassSurfaceData::get_IsGlazingShaded() const { return get<&Surface::getIsGlazingShaded>(this); }
// Written out because a bool has no range to check; otherwise it follows the setters above,
// including the switch of the source.
void MassSurfaceData::set_IsGlazingShaded(const bool& isGlazingShaded) {
  call([&] {
    const auto surface = edit(this);
    surface->isGlazingShaded = isGlazingShaded;
    surface->surfaceDataSource = MassSurfaceDataSource::Surface;
  });
}
ElementId MassSurfaceData::get_ConceptualConstructionId() const { return get<&Surface::getConstructionId>(this); }
void MassSurfaceData::set_ConceptualConstructionId(const ElementId& conceptualConstructionId) {
  set<&Surface::setConstructionId>(this, ARG(conceptualConstructionId));
}
bool MassSurfaceData::get_IsConceptualConstructionByEnergyData() const {
  return get<&Surface::isConstructionByEnergyData>(this);
}
void MassSurfaceData::set_IsConceptualConstructionByEnergyData(const bool& isConceptualConstructionByEnergyData) {
  set<&Surface::isConstructionByEnergyData>(this, ARG(isConceptualConstructionByEnergyData));
}
ElementId MassSurfaceData::get_MaterialId() const { return get<&Surface::getMaterialId>(this); }
void MassSurfaceData::set_MaterialId(const ElementId& materialId) {
  set<&Surface::setMaterialId>(this, ARG(materialId));
}
MassSurfaceDataMaterialType MassSurfaceData::get_MaterialType() const { return get<&Surface::materialType>(this); }
void MassSurfaceData::set_MaterialType(const MassSurfaceDataMaterialType& materialType) {
  setChoice<&Surface::materialType>(this, ARG(materialType));
}
bool MassSurfaceData::get_IsUnderground() const { return get<&Surface::isUnderground>(this); }
void MassSurfaceData::set_IsUnderground(const bool& isUnderground) {
  change<&Surface::setUnderground>(this, ARG(isUnderground));
}
bool MassSurfaceData::get_IsSlab() const { return get<&Surface::isSlab>(this); }
ElementId MassSurfaceData::get_CategoryIdForConceptualSurfaceType() const { return get<&Surface::subcategoryId>(this); }
ElementId MassSurfaceData::get_ReferenceElementId() const {
  return call([&] { return engine(this).getModel().massId; });
}
// Goes the opposite way to surfaceAt, from the data to the faces: it starts with all faces of the
// mass and keeps those whose origin gives the name stored in the surface. Nothing is left if the
// mass no longer has such a face.
static std::vector<FaceThere> facesOf(const Surface& surface) {
  std::vector<FaceThere> own = eng::facesOf(surface.getModel().getMass());
  std::erase_if(own, [&](const FaceThere& f) { return !(eng::FacadeName(f.origin) == surface.face); });
  return own;
}
ElementId MassSurfaceData::get_MassLevelDataId() const {
  return call([&] {
    // Stops at the first floor that has a face on one of the surface's faces. The direction is
    // left open, because the underside of the mass and the floor on it may look opposite ways.
    for (const FaceThere& f : facesOf(engine(this)))
      for (const eng::MassLevelData* floor : eng::MassLevelData::of(engine(this).getModel().getMass()))
        if (eng::findOn(eng::facesOf(*floor), f, Looks::Either)) return floor->id();
    return ElementId();
  });
}
std::vector<Ref<Reference>> MassSurfaceData::GetFaceReferences() const {
  return call([&] { return referAll(documentOf(this), facesOf(engine(this))); });
}

// --- floors of masses

using Floor = eng::MassLevelData;
ElementId MassLevelData::get_OwningMassId() const { return get<&Floor::massId>(this); }
ElementId MassLevelData::get_LevelId() const { return get<&Floor::levelId>(this); }
double MassLevelData::get_NLevelFafArea() const {
  // The engine hands over the measures as one record, from which this getter and the next three
  // each take one number.
  return call([&] { return engine(this).getMeasures().area; });
}
double MassLevelData::get_NLevelPerimeter() const {
  return call([&] { return engine(this).getMeasures().perimeter; });
}
double MassLevelData::get_NVolume() const {
  return call([&] { return engine(this).getMeasures().volume; });
}
double MassLevelData::get_NExteriorSurfaceArea() const {
  return call([&] { return engine(this).getMeasures().surface; });
}
bool MassLevelData::IsEmpty() const {
  // An area no larger than the tolerance counts as none. Written as a negation, the test also
  // calls a floor empty if its area is not a number.
  return call([&] { return !(engine(this).getMeasures().area > eng::geo::kNear); });
}
String MassLevelData::get_StrUsage() const { return get<&Floor::usage>(this); }
void MassLevelData::set_StrUsage(const String& strUsage) { set<&Floor::usage>(this, ARG(strUsage)); }
ElementId MassLevelData::get_MaterialId() const { return get<&Floor::getMaterialId>(this); }
void MassLevelData::set_MaterialId(const ElementId& materialId) { set<&Floor::setMaterialId>(this, ARG(materialId)); }
MassSurfaceDataMaterialType MassLevelData::get_MaterialType() const { return get<&Floor::materialType>(this); }
void MassLevelData::set_MaterialType(const MassSurfaceDataMaterialType& materialType) {
  setChoice<&Floor::materialType>(this, ARG(materialType));
}
ElementId MassLevelData::get_ConceptualConstructionId() const { return get<&Floor::getConstructionId>(this); }
void MassLevelData::set_ConceptualConstructionId(const ElementId& conceptualConstructionId) {
  set<&Floor::setConstructionId>(this, ARG(conceptualConstructionId));
}
bool MassLevelData::get_ConceptualConstructionIsByEnergyData() const {
  return get<&Floor::isConstructionByEnergyData>(this);
}
void MassLevelData::set_ConceptualConstructionIsByEnergyData(const bool& conceptualConstructionIsByEnergyData) {
  set<&Floor::isConstructionByEnergyData>(this, ARG(conceptualConstructionIsByEnergyData));
}
bool MassLevelData::IsMassFamilyInstance(const Ref<Document>& document, ElementId id) {
  return call(
      [](const eng::ADocument& d, ElementId mass) {
        // An unknown id and an element that is no family instance both give null here, so the
        // answer is false and not an exception.
        const auto* instance = d.find<eng::FamilyInstance>(mass);
        return instance && eng::isMass(*instance);
      },
      ARG(document), ARG(id));
}
bool MassLevelData::IsValidConceptualConstructionTypeElement(ElementId id) const {
  return call(
      [&](ElementId type) {
        // The id must belong to a construction type, and that type must also fit floors of masses;
        // one meant only for walls is refused.
        const auto* construction = documentOf(this).find<eng::ConceptualConstructionType>(type);
        return construction && construction->fits(BuiltInCategory::OST_MassFloor);
      },
      ARG(id));
}

// --- files

MassGBXMLExportOptions::MassGBXMLExportOptions(const std::vector<ElementId>& massZoneIds)
    : Owning(call([](auto& zones) { return Owner(new Engine{zones}); }, ARG(massZoneIds))) {}
// Both lists have the same type, so the compiler would not notice if they were swapped: zones come
// first, here and in the engine's record.
MassGBXMLExportOptions::MassGBXMLExportOptions(const std::vector<ElementId>& massZoneIds,
                                               const std::vector<ElementId>& massIds)
    : Owning(call(
          [](auto& zones, auto& masses) {
            // The new record goes straight into an Owner, which the base class then holds for the
            // life of the options.
            return Owner(new Engine{zones, masses});
          },
          ARG(massZoneIds), ARG(massIds))) {}
std::vector<ElementId> MassGBXMLExportOptions::GetMassZoneIds() const { return get<&Engine::massZoneIds>(this); }
std::vector<ElementId> MassGBXMLExportOptions::GetMassIds() const { return get<&Engine::massIds>(this); }

}  // namespace Vantrel::Tarsil::DB::Analysis
