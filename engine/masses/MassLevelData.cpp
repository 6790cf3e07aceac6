/*
 * Ties levels to the masses they cut, measures those cuts, and offers the results as parameters.
 * Measuring starts from one body: the mass's solids, with those of masses nested in its family,
 * united and less the cuts. A cache per document keeps that body with its quantities, its floors'
 * measures and the floor shapes drawn so far. Readers come in through measuresIn, which first
 * drops what has gone stale, so work is done when somebody asks and kept until something changes.
 * Geometry that fails throws: parameters turn that into no value, a floor's shape into null and a
 * journal line.
 */
#include "engine/masses/MassLevelData.h"
#include "engine/cuts/SolidCut.h"
#include "engine/datums/Level.h"
#include "engine/document/findBetween.h"
#include "engine/document/IApplication.h"
#include "engine/elements/Properties.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/parameters/parameters.h"
#include "engine/solids/extrusion.h"
#include "engine/solids/loft.h"

namespace Vantrel::Engine {

using geo::Slice;

ElementId MassLevelData::create(const FamilyInstance& mass, const Level& level) {
  // Asking again for the same mass and level gives back the id of the floor that is there.
  if (const MassLevelData* known = find(mass, level.id())) return known->id();
  const auto made = mass.document().add<MassLevelData>();
  made->massId = mass.id();
  made->levelId = level.id();
  return made->id();
}

static double heightOf(const MassLevelData* floor) { return floor->document().at<Level>(floor->levelId).elevation; }
std::vector<const MassLevelData*> MassLevelData::of(const Element& mass) {
  std::vector<const MassLevelData*> floors = mass.document().users<&MassLevelData::massId>(mass.id());
  // Floors at the same elevation stay in the order they came in, hence the stable sort. measure
  // relies on the heights ascending.
  std::stable_sort(floors.begin(), floors.end(),
                   [](const MassLevelData* a, const MassLevelData* b) { return heightOf(a) < heightOf(b); });
  return floors;
}
const MassLevelData* MassLevelData::find(const Element& mass, ElementId levelId) {
  return findBetween(mass.document(), &MassLevelData::massId, mass.id(), &Element::levelId, levelId);
}

bool isMass(const FamilyInstance& e) { return e.getCategoryId() == BuiltInCategory::OST_Mass; }

static const ADocument* definitionOf(const FamilyInstance& mass) {
  // Null at the first missing link: no type, no family, or a family without a definition.
  // gatherBody then cannot look up what an instance is, and takes it in.
  const FamilySymbol* type = mass.getMasterFamilySymbol();
  const auto* family = type ? mass.document().find<Family>(type->familyId) : nullptr;
  return family && family->definition ? &family->definition->getDocument(mass.document().application()) : nullptr;
}
// Of what stands within its family only other masses belong to its body: the panels on its faces do not.
static void gatherBody(const geo::Rep& rep, const geo::Trf& placed, const ADocument* definition,
                       std::vector<geo::SolidPtr>& solids) {
  // Instances nest, so placed gathers the transforms on the way down, and the solids come out
  // where the mass itself stands.
  for (const geo::Node& n : rep.nodes) {
    if (!geo::kAllThere.shows(n)) continue;
    if (const auto* solid = std::get_if<geo::SolidPtr>(&n.shape)) solids.push_back((*solid)->transformed(placed));
    const auto* in = std::get_if<geo::Instance>(&n.shape);
    if (!in) continue;
    // An instance whose tag leads to no element, or to one that is not a family instance, counts
    // as part of the body. A family instance of another category is left out with all it holds.
    const Element* part = definition ? definition->find(in->tag) : nullptr;
    if (!cast<FamilyInstance>(part) || part->getCategoryId() == ElementId(BuiltInCategory::OST_Mass))
      gatherBody(*in->rep, placed * in->trf, definition, solids);
  }
}

namespace {
// What has been measured since it last changed.
class MassMeasures final : public Overview {
  ADocument& document_;
  ADocument::Heard heard_;
  struct Measured {
    geo::SolidPtr body;  // null: there is none
    MassQuantities whole{};
    kvx::map<ElementId, Slice> floors{};
    kvx::map<ElementId, geo::RepPtr> shapes{};  // of floors that somebody has looked at
  };
  // By the id of the mass. An entry is dropped as a whole, since measures and shapes both follow
  // from the body and the floors' heights.
  kvx::map<ElementId, Measured> masses_;

  // The cuts are taken out of the body, not of the mass's shape: that would no longer tell panels from the rest.
  static geo::SolidPtr bodyOf(const FamilyInstance& mass) {
    // Works the body out anew, while the free function of the same name hands out the cached one.
    // Within this class the plain name means this one.
    std::vector<geo::SolidPtr> solids;
    if (const geo::RepPtr shape = mass.getRep()) gatherBody(*shape, mass.getTrf(), definitionOf(mass), solids);
    return solids.empty() ? nullptr : solidLessCuts(mass, geo::unite(solids));
  }
  static Measured measure(const FamilyInstance& mass) {
    Measured m{bodyOf(mass)};
    const geo::SolidPtr& body = m.body;
    // With no body the quantities stay 0 and floors stays empty, which getMeasures turns into an
    // empty Slice.
    if (!body) return m;
    m.whole.surfaceArea = body->totalArea();
    m.whole.volume = body->mass().volume;
    const std::vector<const MassLevelData*> floors = MassLevelData::of(mass);
    std::vector<double> heights;
    for (const MassLevelData* floor : floors) heights.push_back(heightOf(floor));
    // The slices answer to the heights by index, so measured[i] belongs to floors[i].
    const std::vector<Slice> measured = geo::slices(*body, heights);
    for (std::size_t i = 0; i < floors.size(); ++i) {
      m.floors[floors[i]->id()] = measured[i];
      // Floors of 100, 100 and 80 add up to 280.
      m.whole.floorArea += measured[i].area;
    }
    return m;
  }
public:
  explicit MassMeasures(ADocument& document) : document_(document) {}
  void changed(const Element& e) override {
    // A floor spoils the entry of its mass, not one of its own. For an element that has no entry,
    // erase does nothing.
    const auto* floor = cast<MassLevelData>(&e);
    masses_.erase(floor ? floor->massId : e.id());
  }
  void gone(const Element& e) override { changed(e); }
  MassMeasures& withLatest() {  // also with floors that have come, and levels that have risen, since all was renewed
    document_.eachNotRenewed(heard_, [&](const Element& e) {
      // A level does not say which masses it cuts, and moving it changes heights and perhaps the
      // order of floors, so all entries go.
      if (cast<Level>(&e)) masses_.clear();
      else changed(e);
    });
    return *this;
  }
  // The reference points into the cache, and the next withLatest may erase what it refers to. Use
  // it before asking again.
  Measured& of(const FamilyInstance& mass) {
    const auto known = masses_.find(mass.id());
    // The right side of the assignment runs first: if measure throws, no empty entry stays behind,
    // and the next caller tries again.
    return known != masses_.end() ? known->second : masses_[mass.id()] = measure(mass);
  }
};
}  // namespace

static MassMeasures& measuresIn(const Element& e) { return e.document().overview<MassMeasures>().withLatest(); }
geo::SolidPtr bodyOf(const FamilyInstance& mass) { return measuresIn(mass).of(mass).body; }
MassQuantities quantitiesOf(const FamilyInstance& mass) { return measuresIn(mass).of(mass).whole; }

Slice MassLevelData::getMeasures() const {
  // A GeometryError from measuring goes through to the caller; getMeasure is where it becomes no
  // value.
  const auto& floors = measuresIn(*this).of(document().at<FamilyInstance>(massId)).floors;
  const auto measured = floors.find(id());
  return measured == floors.end() ? Slice() : measured->second;
}

// Faces of no thickness. The cut lies a hair above the level, as its measures have it. Where a round body stands on the
// level, that is too near to its foot.
static geo::RepPtr drawFloor(const geo::SolidPtr& body, double height) {
  // Without a body the result is an empty Rep, not null, because getGeometry takes null for not
  // drawn yet.
  const auto rep = std::make_shared<geo::Rep>();
  std::vector<geo::Section> pieces;
  for (const double above : {10 * geo::kNear, geo::kShortCurve}) {
    if (!body || !pieces.empty()) break;
    for (geo::CurveLoop& loop : geo::section(*body, {{0, 0, height + above}})) {
      // A loop whose area vector points up is an outline and opens a new piece; another one is a
      // hole in the piece before it. This counts on outlines coming ahead of their holes: outline,
      // hole, outline gives two pieces, the first with two loops.
      if (pieces.empty() || areaVector(loop).z > 0) pieces.emplace_back();
      loop.origins.clear();
      // Moved down by as much as the cut was raised, so the face lies at the level itself.
      pieces.back().push_back(loop.transformed(geo::Trf::move({0, 0, -above})));
    }
  }
  for (const geo::Section& piece : pieces) rep->nodes.push_back({.shape = geo::loft({&piece, 1})});
  return rep;
}
geo::RepPtr MassLevelData::getGeometry() const {
  try {
    auto& mass = measuresIn(*this).of(document().at<FamilyInstance>(massId));
    // The slot is made first, as null. If drawFloor throws, it stays null and the next call draws
    // again.
    geo::RepPtr& shape = mass.shapes[id()];
    if (!shape) shape = drawFloor(mass.body, heightOf(this));
    return shape;
  } catch (const geo::GeometryError& x) {
    document().application().writeJournal("The floor " + id().ToString() +
                                          " of a mass could not be drawn: " + x.what());
    return nullptr;
  }
}

std::vector<ElementId> getJoinedElementIds(const Element& mass) {
  std::vector<ElementId> ids = cuttersOf(mass);
  for (const ElementId id : cutBy(mass)) ids.push_back(id);
  // unique drops equal ids only where they are neighbours, so sorting has to come first. An
  // element found in both lists is then named once.
  std::sort(ids.begin(), ids.end());
  ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
  return ids;
}

// Where the solids of a mass cannot be put together, it has no measures: that must not end a search through all.
template<class F> static std::optional<double> measured(F f) {
  try {
    return f();
  } catch (const geo::GeometryError&) { return {}; }
}
// Built from a pointer to a member, so that properties can name one function for each measure as a
// template argument.
template<double Slice::*measure> static std::optional<double> getMeasure(const MassLevelData& floor) {
  return measured([&] { return floor.getMeasures().*measure; });
}
// What a table of floors says of the mass that each belongs to.
static const FamilyInstance& massOf(const MassLevelData& floor) {
  return floor.document().at<FamilyInstance>(floor.massId);
}
template<BuiltInParameter id> static std::string textOf(const Element* e) {
  // A missing element and a value that is not text both come out as an empty string.
  const ParameterValue value = e ? getParameterValue(*e, id) : ParameterValue();
  const auto* text = std::get_if<std::string>(&value);
  return text ? *text : std::string();
}
template<BuiltInParameter id> static std::string massTextOf(const MassLevelData& f) { return textOf<id>(&massOf(f)); }
template<BuiltInParameter id> static std::string typeTextOf(const MassLevelData& f) {
  return textOf<id>(massOf(f).getMasterFamilySymbol());
}
static ElementId massTypeOf(const MassLevelData& floor) { return massOf(floor).typeId; }
static ElementId massFamilyOf(const MassLevelData& floor) {
  const FamilySymbol* type = massOf(floor).getMasterFamilySymbol();
  return type ? type->familyId : ElementId();
}

void MassLevelData::properties(Properties<MassLevelData>& p) {
  using enum BuiltInParameter;
  p.add<massTextOf<ALL_MODEL_INSTANCE_COMMENTS>>(LEVEL_DATA_MASS_INSTANCE_COMMENTS);
  p.add<typeTextOf<ALL_MODEL_TYPE_COMMENTS>>(LEVEL_DATA_MASS_TYPE_COMMENTS);
  p.add<typeTextOf<ALL_MODEL_DESCRIPTION>>(LEVEL_DATA_MASS_TYPE_DESCRIPTION);
  p.add<massFamilyOf>(LEVEL_DATA_MASS_FAMILY_PARAM);
  p.add<massTypeOf>(LEVEL_DATA_MASS_TYPE_PARAM);
  p.add<massTypeOf>(LEVEL_DATA_MASS_FAMILY_AND_TYPE_PARAM);
  p.add<&getMeasure<&Slice::area>>(LEVEL_DATA_FLOOR_AREA);
  p.add<&getMeasure<&Slice::perimeter>>(LEVEL_DATA_FLOOR_PERIMETER);
  p.add<&getMeasure<&Slice::surface>>(LEVEL_DATA_SURFACE_AREA);
  p.add<&getMeasure<&Slice::volume>>(LEVEL_DATA_VOLUME);
  p.add<&MassLevelData::levelId>(LEVEL_DATA_OWNING_LEVEL);
}

template<double MassQuantities::*quantity> static std::optional<double> getQuantity(const FamilyInstance& e) {
  // The parameters belong to the class of all family instances, so those that are no masses answer
  // with no value here, before anything is measured.
  return isMass(e) ? measured([&] { return quantitiesOf(e).*quantity; }) : std::nullopt;
}
void addMassParameters() {
  using enum BuiltInParameter;
  std::vector<Property>& all = classOf<FamilyInstance>().properties;
  // Keeps a second call from adding them twice. The volume can stand for all three because it is
  // added last.
  if (std::any_of(all.begin(), all.end(), [](const Property& p) { return p.id == MASS_GROSS_VOLUME; })) return;
  Properties<FamilyInstance> p(all);
  p.add<getQuantity<&MassQuantities::floorArea>>(MASS_GROSS_AREA);
  p.add<getQuantity<&MassQuantities::surfaceArea>>(MASS_GROSS_SURFACE_AREA);
  p.add<getQuantity<&MassQuantities::volume>>(MASS_GROSS_VOLUME);
}

}  // namespace Vantrel::Engine
