/*
 * Gives masses with floors an energy model, divides them into zones and says what part of a
 * building each of their faces is. MassModels collects changes and settles them late: it makes a
 * model or lets it follow the settings, then looks again at faces whose neighbours or ground may
 * differ. A model works out its shapes on demand, keeps them until it regenerates, and from them
 * has its MassZone and MassSurfaceData elements made. These hold no geometry: a zone finds its
 * shape by its place, a surface its faces by their name. Values, constructions and materials come
 * from the element itself or from EnergyDataSettings.
 */
#include "engine/masses/MassEnergyModel.h"
#include <set>
#include "engine/cuts/SolidCut.h"
#include "engine/datums/Level.h"
#include "engine/document/Holder.h"
#include "engine/document/IApplication.h"
#include "engine/document/occupy.h"
#include "engine/elements/Properties.h"
#include "engine/energy/ConceptualConstructionType.h"
#include "engine/energy/EnergyDataSettings.h"
#include "engine/families/FamilyInstance.h"
#include "engine/masses/massFaces.h"
#include "engine/masses/MassLevelData.h"
#include "engine/materials/MaterialElem.h"
#include "engine/solids/loft.h"

namespace Vantrel::Engine {

using geo::Vec, geo::ZoneShape;
using Model = MassEnergyAnalyticalModel;

// --- which masses have one

static double groundOf(const ADocument& document) {
  const EnergyDataSettings* settings = EnergyDataSettings::of(document);
  // Without settings or a ground plane the ground is infinitely deep, so that no face compares as
  // lower than it.
  const auto* level = settings ? document.find<Level>(settings->getGroundPlane()) : nullptr;
  return level ? level->elevation : -INFINITY;
}

// Masses whose floors have changed, and all of them when the settings have: looked at when all else is up to date. Then
// faces are, too, that may have another neighbour or lie in the ground now.
class MassModels final : public Holder {
  ADocument& document_;
  // The first holds masses to settle, the second masses that cut others, whose faces may have
  // other neighbours now.
  std::set<ElementId> open_, beside_;
  bool settingsChanged_ = false, groundMayDiffer_ = true;
  // NAN equals nothing, not even itself, so the first comparison in findDoubtful sees a change and
  // looks at every surface.
  double ground_ = NAN;  // as the faces know it

  // A model is made only for a mass with floors and while the settings ask for one, but one that
  // exists stays when they no longer do. One with its own zoning is left alone, and one that is
  // like the settings already is not edited for nothing.
  void settle(const FamilyInstance& mass, const EnergyDataSettings& settings) {
    const Model* model = Model::of(mass);
    if (!model && settings.createAnalyticalModel && isMass(mass) && !MassLevelData::of(mass).empty()) {
      const Edit<Model> made = document_.add<Model>();
      made->massId = mass.id();
      made->follow(settings);
    } else if (model && !model->hasOwnZoning && !model->isLike(settings)) document_.edit(*model)->follow(settings);
  }
  // Gives all surfaces if the ground has moved, else those of the masses in beside. Any level that
  // changes sets groundMayDiffer_, but only another elevation counts: if a level other than the
  // ground plane moves, the ground is still equal and the short way is taken.
  std::vector<const MassSurfaceData*> findDoubtful(const std::set<ElementId>& beside) {
    std::vector<const MassSurfaceData*> all;
    const double ground = groundMayDiffer_ ? groundOf(document_) : ground_;
    groundMayDiffer_ = false;
    // Stores the new ground and compares the one before it in a single step, so the next call
    // measures against this one.
    if (std::exchange(ground_, ground) != ground)
      document_.each<MassSurfaceData>([&](const MassSurfaceData& e) { all.push_back(&e); });
    else
      for (const ElementId id : beside)
        if (const Element* mass = document_.find(id))
          if (const Model* model = Model::of(*mass))
            for (const MassSurfaceData* surface : model->getSurfaces()) all.push_back(surface);
    return all;
  }
public:
  explicit MassModels(ADocument& document) : Holder(Turn::MassModels), document_(document) {}
  void check(ElementId mass) { open_.insert(mass); }
  void changed(const Element& e) override {
    const bool isSettings = cast<EnergyDataSettings>(&e);
    settingsChanged_ |= isSettings;
    groundMayDiffer_ |= isSettings || cast<Level>(&e);
    if (const auto* cut = cast<SolidCut>(&e)) beside_.insert(cut->cutterId);
  }
  // What is deleted counts as changed too: without a cut its cutter has other neighbours, and
  // without its level the ground is gone.
  void gone(const Element& e) override {
    changed(e);
    open_.erase(e.id());
  }
  std::vector<ElementId> hold(bool) override {
    // The zoning of each mass with floors depends on the settings, so all of them are opened. They
    // are found by their floors and not by their models, as some may have no model yet.
    if (std::exchange(settingsChanged_, false))
      document_.each<MassLevelData>([&](const MassLevelData& e) { open_.insert(e.massId); });
    // Both sets are emptied before the work starts, so what the edits below add to them is kept
    // for the next call instead of changing a set that is being walked through.
    const std::set<ElementId> open = std::exchange(open_, {}), beside = std::exchange(beside_, {});
    const EnergyDataSettings* settings = EnergyDataSettings::of(document_);
    if (!settings || !document_.isModifiable()) return {};
    for (const ElementId id : open)
      if (const auto* mass = document_.find<FamilyInstance>(id)) settle(*mass, *settings);
    // Called directly, as the surfaces themselves have not changed, only what lies around them. It
    // edits just those that become another part.
    for (const MassSurfaceData* surface : findDoubtful(beside)) surface->regenerate(document_);
    return {};
  }
};
// A floor that is worked out anew reports its mass here. This is how a mass comes to its model
// once it has floors.
void MassLevelData::regenerate(ADocument& document) const { document.overview<MassModels>().check(massId); }

// --- the model of a mass

const Model* Model::of(const Element& mass) {
  const auto all = mass.document().users<&Model::massId>(mass.id());
  return all.empty() ? nullptr : all[0];
}
const FamilyInstance& Model::getMass() const { return document().at<FamilyInstance>(massId); }
geo::RepPtr Model::getGeometry() const {
  const geo::SolidPtr body = bodyOf(getMass());
  return body ? std::make_shared<const geo::Rep>(geo::Rep{{{.shape = body, .visible = false}}}) : nullptr;
}
// Exact comparison is right here, since follow copies the very same values.
bool Model::isLike(const EnergyDataSettings& settings) const {
  return massZoneCoreOffset == settings.massZoneCoreOffset &&
         massZoneDividePerimeter == settings.massZoneDividePerimeter;
}
// Clearing hasOwnZoning lets later changes of the settings reach this model through settle.
void Model::follow(const EnergyDataSettings& settings) {
  massZoneCoreOffset = settings.massZoneCoreOffset;
  massZoneDividePerimeter = settings.massZoneDividePerimeter;
  hasOwnZoning = false;
}
void Model::setMassZoneCoreOffset(double to) {
  // Checked before anything is written, so a refused depth leaves both the value and hasOwnZoning
  // as they were.
  if (!EnergyDataSettings::isInRange(&EnergyDataSettings::massZoneCoreOffset, to))
    throw ArgumentOutOfRangeException("massZoneCoreOffset", "The depth is from 0 to 1000 feet.");
  massZoneCoreOffset = to;
  hasOwnZoning = true;
}
void Model::setDividesPerimeter(bool to) {
  massZoneDividePerimeter = to;
  hasOwnZoning = true;
}

// Turning it off keeps the present values as the model's own; turning it on takes over those of
// the settings at once.
void Model::setFollowsSettings(bool to) {
  hasOwnZoning = !to;
  if (to) follow(EnergyDataSettings::in(document()));
}

static geo::RepPtr repOf(const ZoneShape& zone) {
  const auto rep = std::make_shared<geo::Rep>();
  for (const geo::SolidPtr& solid : zone.solids) rep->nodes.push_back({.shape = solid});
  return rep;
}
// The reference, and the pointers that find takes from it, last until regenerate resets shapes_.
const std::vector<Model::Zone>& Model::getShapes() const {
  if (shapes_) return *shapes_;
  // Filled before the work, so that a mass without body or floors, or one that fails, is
  // remembered as having no zones and is not divided again at each question.
  shapes_.emplace();
  const FamilyInstance& mass = getMass();
  try {
    const geo::SolidPtr body = bodyOf(mass);
    const std::vector<const MassLevelData*> floors = MassLevelData::of(mass);
    if (!body || floors.empty()) return *shapes_;
    std::vector<double> heights;
    // Must stay in the order of floors: the storey numbers that come back are turned into floors
    // by position.
    for (const MassLevelData* f : floors) heights.push_back(document().at<Level>(f->levelId).elevation);
    for (const ZoneShape& z : geo::divideMass(body, heights, massZoneCoreOffset, massZoneDividePerimeter)) {
      // Storey 0 lies below all floors and gets an invalid id; storey n stands on floor n - 1.
      // With floors at 0, 10 and 20, storey 2 is the one above floors[1], at 10.
      const ElementId floor = z.storey > 0 ? floors[std::size_t(z.storey) - 1]->id() : ElementId();
      Zone zone{{floor, z.place, FacadeName(z.facade)}, repOf(z)};
      geo::Outline box;
      for (const geo::SolidPtr& solid : z.solids) {
        zone.volume += solid->mass().volume;
        box.add(solid->outline().min), box.add(solid->outline().max);
        for (int face = 0; face < solid->faces(); ++face) {
          const geo::Surface surface = solid->surface(face);
          const auto* plane = std::get_if<geo::Plane>(&surface);
          // Only flat faces that look straight down count as floor. An underside tilted by one
          // degree has a z of about -0.99985, which is above the limit, and adds nothing.
          if (plane && plane->frame.z().z < -1 + 1e-9) zone.floorArea += solid->area(face);
        }
      }
      zone.low = box.min.z, zone.high = box.max.z;
      shapes_->push_back(std::move(zone));
    }
    // find searches by halves and regenerate drops equal neighbours, so both need this order.
    // Zones with the same place keep the order in which they were made.
    std::stable_sort(shapes_->begin(), shapes_->end(), [](const Zone& a, const Zone& b) { return a.place < b.place; });
  } catch (const geo::GeometryError& x) {
    // Drops the zones finished before the error, so a mass is divided wholly or not at all.
    shapes_->clear();
    document().application().writeJournal("The mass " + massId.ToString() + " has no zones: " + x.what());
  }
  return *shapes_;
}
const Model::Zone* Model::find(const ZonePlace& place) const {
  const std::vector<Zone>& all = getShapes();
  // Gives the first zone that is not before the place, which may be a later one; hence the
  // comparison after it. Of several with the same place the first is found.
  const auto found = std::lower_bound(all.begin(), all.end(), place,
                                      [](const Zone& z, const ZonePlace& p) { return z.place < p; });
  return found != all.end() && found->place == place ? &*found : nullptr;
}

std::vector<const MassZone*> Model::getZones() const { return document().users<&MassZone::modelId>(id()); }
std::vector<const MassSurfaceData*> Model::getSurfaces() const {
  return document().users<&MassSurfaceData::modelId>(id());
}
std::vector<ElementId> Model::getJoinedModelIds() const {
  std::vector<ElementId> all;
  for (const ElementId id : getJoinedElementIds(getMass()))
    if (const Element* mass = document().find(id))
      if (const Model* model = of(*mass)) all.push_back(model->id());
  std::ranges::sort(all);
  return all;
}

void Model::regenerate(ADocument& document) const {
  // Comes before the check below, so that a document that cannot be modified still gets fresh
  // shapes when somebody asks.
  shapes_.reset();
  if (!document.isModifiable()) return;
  std::vector<ZonePlace> places;
  // The shapes are sorted by place, so comparing with the last one is enough to name each place
  // once.
  for (const Zone& z : getShapes())
    if (places.empty() || !(places.back() == z.place)) places.push_back(z.place);
  // Zones are matched by place and not by number, as the place is what lasts when the mass
  // changes. The function makes the zone for a place that needs one.
  occupy(document, getZones(), &MassZone::place, std::move(places), [&](const ZonePlace& place) {
    const Edit<MassZone> zone = document.add<MassZone>();
    zone->modelId = id();
    zone->place = place;
  });
  std::vector<FacadeName> faces;
  // A mass without zones gets an empty list of faces, and so wants no surfaces either.
  if (const geo::SolidPtr body = getShapes().empty() ? nullptr : bodyOf(getMass()))
    for (int face = 0; face < body->faces(); ++face) faces.push_back(FacadeName(body->origin(face)));
  std::ranges::sort(faces);
  // Faces of the same origin share a name, for instance the pieces of one that was split. They get
  // one surface together, and ownFaces gathers them again.
  faces.erase(std::unique(faces.begin(), faces.end()), faces.end());
  occupy(document, getSurfaces(), &MassSurfaceData::face, std::move(faces), [&](const FacadeName& face) {
    const Edit<MassSurfaceData> surface = document.add<MassSurfaceData>();
    surface->modelId = id();
    surface->face = face;
    // Only a start: the surface's own regenerate puts in what findSubcategory tells.
    surface->subcategoryId = BuiltInCategory::OST_MassExteriorWall;
  });
}

void Model::properties(Properties<Model>& p) {
  using enum BuiltInParameter;
  p.add<&Model::massZoneCoreOffset, &Model::setMassZoneCoreOffset>(ENERGY_ANALYSIS_MASSZONE_COREOFFSET);
  p.add<&Model::massZoneDividePerimeter, &Model::setDividesPerimeter>(ENERGY_ANALYSIS_MASSZONE_DIVIDEPERIMETER);
  p.add<&Model::followsSettings, &Model::setFollowsSettings>(ENERGY_ANALYSIS_MASSZONE_USEENERGYDATASETTINGS);
}

// --- zones

std::string MassZone::getName() const {
  const auto* floor = document().find<MassLevelData>(place.floorId);
  const auto* level = floor ? document().find<Level>(floor->levelId) : nullptr;
  // The kind is the index, so these words must keep the order of the values of ZoneShape::Place. A
  // core above Level 2 is called "Core, Level 2"; without a level the kind stands alone.
  static constexpr const char* kinds[]{"Storey", "Core", "Perimeter"};
  return std::string(kinds[std::size_t(place.kind)]) + (level ? ", " + level->name : "");
}
geo::RepPtr MassZone::getGeometry() const {
  const Model::Zone* shape = getShape();
  return shape ? shape->shape : nullptr;
}
double MassZone::getVolume() const { return getShape() ? getShape()->volume : 0; }
double MassZone::getFloorArea() const { return getShape() ? getShape()->floorArea : 0; }
static ElementId levelOf(const ADocument& document, ElementId floorId) {
  const auto* floor = document.find<MassLevelData>(floorId);
  return floor ? floor->levelId : ElementId();
}
ElementId MassZone::getLowerLevelId() const { return levelOf(document(), place.floorId); }
// Looks for a floor at the height where the zone ends, within a small tolerance. A zone from 10 to
// 20 gets the level of the floor at 20; the topmost one usually meets none and gets an invalid id.
ElementId MassZone::getUpperLevelId() const {
  const Model::Zone* own = getShape();
  if (!own) return {};
  for (const MassLevelData* floor : MassLevelData::of(getModel().getMass()))
    if (std::abs(document().at<Level>(floor->levelId).elevation - own->high) < geo::kShortCurve) return floor->levelId;
  return {};
}
// What lies below all floors has nothing to stand on, so it does not count even though it has a
// volume.
bool MassZone::isOccupiable() const { return !isEmpty() && !(place.floorId == ElementId()); }

static void requireMaterial(const ADocument& document, ElementId id) {
  // An invalid id passes, as it means that there is no material.
  if (!(id == ElementId()) && !document.find<MaterialElem>(id))
    throw ArgumentException("It must be a material.", "materialId");
}
void MassZone::setMaterialId(ElementId to) {
  requireMaterial(document(), to);
  materialId = to;
}
void MassZone::properties(Properties<MassZone>& p) {
  p.add<&MassZone::getVolume>(BuiltInParameter::MASS_ZONE_VOLUME);
  p.add<&MassZone::getFloorArea>(BuiltInParameter::MASS_ZONE_FLOOR_AREA);
}

// --- faces

static std::vector<FaceThere> ownFaces(const MassSurfaceData& surface) {
  // Asked of the mass anew at each call. The result may hold several faces, or none when the mass
  // has lost the face, so callers must deal with an empty list.
  std::vector<FaceThere> own = facesOf(surface.getModel().getMass());
  std::erase_if(own, [&](const FaceThere& f) { return !(FacadeName(f.origin) == surface.face); });
  return own;
}
geo::RepPtr MassSurfaceData::getGeometry() const {
  const auto rep = std::make_shared<geo::Rep>();
  for (const FaceThere& f : ownFaces(*this)) {
    const geo::Surface surface = f.solid->surface(f.face);
    geo::Section piece;
    // Each entry is one half edge of a loop, from which the whole loop is followed. Holes thus
    // come into the same section as the outer edge.
    for (const int first : f.solid->loops(f.face)) {
      geo::CurveLoop& loop = piece.emplace_back();
      for (const int half : f.solid->loop(first)) loop.curves.push_back(f.solid->curveAlong(half));
    }
    if (std::holds_alternative<geo::Plane>(surface)) rep->nodes.push_back({.shape = geo::loft({&piece, 1})});
    else
      for (const geo::CurveLoop& loop : piece)  // a round one shows by its edges
        for (const geo::Curve& c : loop.curves) rep->nodes.push_back({.shape = c});
  }
  return rep;
}
double MassSurfaceData::getArea() const {
  double sum = 0;
  for (const FaceThere& f : ownFaces(*this)) sum += f.area;
  return sum;
}

// Steeper than 60 degrees is a wall.
ElementId MassSurfaceData::findSubcategory() const {
  using enum BuiltInCategory;
  const std::vector<FaceThere> own = ownFaces(*this);
  // Without a face there is nothing to judge by, so the surface stays what it was.
  if (own.empty()) return subcategoryId;
  // If several faces share the name, the largest decides for all.
  const FaceThere& face = *std::ranges::max_element(own, {}, &FaceThere::area);
  // The z of the normal is the cosine of the tilt. A face tilted by 45 degrees has 0.71 and is a
  // roof, or a slab if it looks down; one tilted by 70 degrees has 0.34 and goes on as a wall.
  if (std::abs(face.normal.z) > 0.5) return face.normal.z > 0 ? OST_MassRoof : OST_MassSlab;
  // Comes before the ground, so a wall against a joined mass is an interior one even when it lies
  // underground.
  for (const ElementId id : getJoinedElementIds(getModel().getMass()))
    if (const Element* other = document().find(id); other && findOn(facesOf(*other), face, Looks::Either))
      return OST_MassInteriorWall;
  return isUnderground() ? OST_MassExteriorWallUnderground : OST_MassExteriorWall;
}
std::vector<ElementId> MassSurfaceData::getPossibleSubcategories(geo::Vec normal, bool isWithin) {
  using enum BuiltInCategory;
  // The same limit as in findSubcategory; change both together, or a face could be found to be
  // something it may not be. An opening is possible at any tilt but is never found, only chosen.
  if (std::abs(normal.z) <= 0.5)
    return {OST_MassExteriorWall, OST_MassInteriorWall, OST_MassExteriorWallUnderground, OST_MassOpening};
  return {isWithin ? OST_MassFloor : normal.z > 0 ? OST_MassRoof : OST_MassSlab, OST_MassOpening};
}
static bool canBe(const MassSurfaceData& surface, ElementId subcategory) {
  const std::vector<FaceThere> own = ownFaces(surface);
  // With no face to contradict it, any choice is let through.
  if (own.empty()) return true;
  const std::vector<ElementId> possible = MassSurfaceData::getPossibleSubcategories(own[0].normal, false);
  return std::ranges::find(possible, subcategory) != possible.end();
}
void MassSurfaceData::setSubcategoryId(ElementId to) {
  if (!canBe(*this, to)) throw ArgumentException("A face that lies so cannot be such a part of a mass.", "value");
  // Choosing what would be found anyway clears the choice, so the surface follows again. An
  // exterior wall set to an opening stays one; set back to an exterior wall, it can become an
  // underground one when the ground rises.
  chosenSubcategoryId = to == findSubcategory() ? ElementId() : to;
  subcategoryId = to;
}
bool MassSurfaceData::isUnderground() const {
  // What somebody has said goes before the ground plane.
  if (underground >= 0) return underground == 1;
  const std::vector<FaceThere> own = ownFaces(*this);
  // Each face must lie below the ground by more than the tolerance. The test for an empty list is
  // needed because all_of is true for one.
  return !own.empty() && std::ranges::all_of(own, [&](const FaceThere& f) {
    return f.height < groundOf(document()) - geo::kShortCurve;
  });
}
bool MassSurfaceData::isSlab() const { return subcategoryId == ElementId(BuiltInCategory::OST_MassSlab); }
void MassSurfaceData::regenerate(ADocument& document) const {
  if (!document.isModifiable()) return;
  // A choice that no longer suits the tilt is passed over but not erased, so it counts again if
  // the face turns back.
  const bool isChosen = !(chosenSubcategoryId == ElementId()) && canBe(*this, chosenSubcategoryId);
  const ElementId now = isChosen ? chosenSubcategoryId : findSubcategory();
  // Written only if it differs, so that looking again does not by itself change the document.
  if (!(now == subcategoryId)) document.edit(*this)->subcategoryId = now;
}

double MassSurfaceData::get(double MassSurfaceData::*own, double EnergyDataSettings::*common) const {
  // One source holds for all values of the surface together; they cannot be mixed one by one.
  return surfaceDataSource == analysis::MassSurfaceDataSource::Surface ? this->*own
                                                                       : EnergyDataSettings::in(document()).*common;
}
bool MassSurfaceData::getIsGlazingShaded() const {
  return surfaceDataSource == analysis::MassSurfaceDataSource::Surface
             ? isGlazingShaded
             : EnergyDataSettings::in(document()).isGlazingShaded;
}

// --- what faces and floors are built of

template<class E> static ElementId constructionOf(const E& e) {
  const EnergyDataSettings* settings = EnergyDataSettings::of(e.document());
  const int part = MassPart::numberOf(e.getCategoryId());
  // An own construction counts only while its type exists. If it has been deleted, that of the
  // settings for this part is used, and an invalid id if the category is no such part or there are
  // no settings.
  const bool isOwn = !e.isConstructionByEnergyData &&
                     e.document().template find<ConceptualConstructionType>(e.constructionId);
  return isOwn ? e.constructionId : settings && part >= 0 ? settings->getConstructionId(part) : ElementId();
}
template<class E> static void setConstruction(E& e, ElementId to) {
  const auto* type = e.document().template find<ConceptualConstructionType>(to);
  // Also refuses an id that names no construction type. Going back to the settings is therefore
  // done by isConstructionByEnergyData, not by an invalid id.
  if (!type || !type->fits(e.getCategoryId()))
    throw ArgumentException("Such a part of a mass cannot have this construction.", "conceptualConstructionId");
  e.constructionId = to;
  e.isConstructionByEnergyData = false;
}
template<class E> static ElementId materialOf(const E& e) {
  // An own material counts even when it is invalid: then there is none, and the construction is
  // not asked.
  if (e.materialType == analysis::MassSurfaceDataMaterialType::NormalMaterial) return e.materialId;
  const auto* type = e.document().template find<ConceptualConstructionType>(constructionOf(e));
  return type ? type->materialId : ElementId();
}
template<class E> static void setMaterial(E& e, ElementId to) {
  requireMaterial(e.document(), to);
  e.materialId = to;
  e.materialType = analysis::MassSurfaceDataMaterialType::NormalMaterial;
}
ElementId MassSurfaceData::getConstructionId() const { return constructionOf(*this); }
void MassSurfaceData::setConstructionId(ElementId to) { setConstruction(*this, to); }
ElementId MassSurfaceData::getMaterialId() const { return materialOf(*this); }
void MassSurfaceData::setMaterialId(ElementId to) { setMaterial(*this, to); }
// The floors have their accessors here because they share the templates above, which are seen in
// this file only.
ElementId MassLevelData::getConstructionId() const { return constructionOf(*this); }
void MassLevelData::setConstructionId(ElementId to) { setConstruction(*this, to); }
ElementId MassLevelData::getMaterialId() const { return materialOf(*this); }
void MassLevelData::setMaterialId(ElementId to) { setMaterial(*this, to); }

template<auto own, auto common> static double readShown(const MassSurfaceData& s) { return s.get(own, common); }
template<auto own, auto common> static void writeShown(MassSurfaceData& s, double to) {
  // The range is that of the field of the settings, so both obey the same limits.
  if (!EnergyDataSettings::isInRange(common, to)) throw ArgumentOutOfRangeException("value", "");
  s.*own = to;
  // Writing one value makes all the others count as the surface's own too. After a new sill
  // height, the glazing is read from the surface's percentageGlazing, 0.4 unless it was set, and
  // no longer from the settings.
  s.surfaceDataSource = analysis::MassSurfaceDataSource::Surface;
}
static void writeShaded(MassSurfaceData& s, bool to) {
  s.isGlazingShaded = to;
  s.surfaceDataSource = analysis::MassSurfaceDataSource::Surface;
}
// For tables with a column for each kind: none where a face is of another one.
template<BuiltInCategory... parts> static std::optional<double> areaAs(const MassSurfaceData& s) {
  // No value differs from an area of 0: the first says that the column does not apply to this
  // face.
  return ((s.subcategoryId == parts) || ...) ? std::optional(s.getArea()) : std::nullopt;
}
static std::optional<double> windowAreaOf(const MassSurfaceData& s) {
  const auto wall = areaAs<BuiltInCategory::OST_MassExteriorWall>(s);
  // A wall of 200 with a glazing of 0.4 has windows of 80. Interior and underground walls have no
  // value, as areaAs is asked for exterior walls only.
  return wall
             ? std::optional(*wall * s.get(&MassSurfaceData::percentageGlazing, &EnergyDataSettings::percentageGlazing))
             : std::nullopt;
}
static std::optional<double> skylightAreaOf(const MassSurfaceData& s) {
  const auto roof = areaAs<BuiltInCategory::OST_MassRoof>(s);
  return roof ? std::optional(*roof *
                              s.get(&MassSurfaceData::percentageSkylights, &EnergyDataSettings::percentageSkylights))
              : std::nullopt;
}
void MassSurfaceData::properties(Properties<MassSurfaceData>& p) {
  using enum BuiltInParameter;
  using D = MassSurfaceData;
  using S = EnergyDataSettings;
// The field must have the same name in the surface and in the settings. The pointers are template
// arguments, so each parameter gets a reader and a writer of its own.
#define SHOWN(field, id) p.add<&readShown<&D::field, &S::field>, &writeShown<&D::field, &S::field>>(id);
  SHOWN(percentageGlazing, MASS_DATA_PERCENTAGE_GLAZING)
  SHOWN(percentageSkylights, MASS_DATA_PERCENTAGE_SKYLIGHTS)
  SHOWN(sillHeight, MASS_DATA_SILL_HEIGHT)
  SHOWN(skylightWidth, MASS_DATA_SKYLIGHT_WIDTH)
  SHOWN(shadeDepth, MASS_DATA_SHADE_DEPTH)
#undef SHOWN
  p.add<&D::getIsGlazingShaded, &writeShaded>(MASS_DATA_GLAZING_IS_SHADED);
  p.add<&D::isUnderground, &D::setUnderground>(MASS_DATA_UNDERGROUND);
  p.add<&D::isSlab>(MASS_DATA_SLAB);
  // Read straight from the field but written through the setter, which checks the tilt and
  // remembers the choice.
  p.add<&D::subcategoryId, &D::setSubcategoryId>(MASS_DATA_SUBCATEGORY);
  p.add<&D::getConstructionId, &D::setConstructionId>(MASS_DATA_CONCEPTUAL_CONSTRUCTION);
  using C = BuiltInCategory;
  // Exterior walls above and below the ground share this column, unlike the window area, which
  // leaves out the latter.
  p.add<&areaAs<C::OST_MassExteriorWall, C::OST_MassExteriorWallUnderground>>(MASS_DATA_MASS_EXTERIOR_WALL_AREA);
  p.add<&areaAs<C::OST_MassInteriorWall>>(MASS_DATA_MASS_INTERIOR_WALL_AREA);
  p.add<&areaAs<C::OST_MassRoof>>(MASS_DATA_MASS_ROOF_AREA);
  p.add<&areaAs<C::OST_MassOpening>>(MASS_DATA_MASS_OPENING_AREA);
  p.add<&windowAreaOf>(MASS_DATA_MASS_WINDOW_AREA);
  p.add<&skylightAreaOf>(MASS_DATA_MASS_SKYLIGHT_AREA);
}

}  // namespace Vantrel::Engine
