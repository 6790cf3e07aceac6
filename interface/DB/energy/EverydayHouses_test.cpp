// Houses as people draw them: columns in and beside the walls, halls, low rooms, thinner walls upstairs, floors up to
// any face of the walls, flat and sloping roofs; drawn here, turned, or linked. What their energy models hold follows
// from the drawn plan.
#include <cmath>
#include <map>
#include <random>
#include <set>
#include "engine/families/Family.h"
#include "engine/links/TxlLink.h"
#include "engine/roofs/Roof.h"
#include "engine/slabs/Floor.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/energy/EnergyAnalysisDetailModel.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/familyModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Analysis;

namespace {

// Draws random houses on a grid of cells and checks their energy models against sums worked out
// from the same plan. A seed fixes a House; draw builds it and records the doors, stairs and open
// boundaries that chance gave it, and furnish places the rooms and derives the expected sums from
// these records. So draw has to run once, before furnish and on the same object. expectSums then
// compares the sums with the model, whether the house stands in the document itself or in a linked
// file. Lengths in plan go by wall axes, heights by the middle of slabs and roofs.
constexpr int kWide = 3, kDeep = 2, kStoreys = 3;
// A slab hangs 1 foot down from its level, so a storey measured from the middle of one slab to the
// middle of the next is 10 feet as well: -0.5 to 9.5 for the lowest.
constexpr double kThick = 1, kThin = 0.5, kSlab = 1, kStorey = 10, kSlope = 0.25;

// Filled by furnish, checked by expectSums. A boundary between two rooms counts once, and the
// openings cover doors and stairs alike.
struct Sums {
  std::map<gbXMLSurfaceType, double> areas;
  std::map<ElementId, double> volumes;  // by room
  int openings = 0;
  double open = 0;
  double between = 0;  // strips of inner walls where the outer ones stand elsewhere on either side
};

// Storeys of cells with a wall between each two.
class House {
  // One generator serves the constructor, draw and furnish, so one number more or less changes
  // everything after it. Members draw theirs in the order of declaration, which makes that order
  // part of what a seed means, and this one has to come before them.
  std::mt19937 random_;
  std::array<double, kWide + 1> x_{};
  std::array<double, kDeep + 1> y_{};
  // Takes one number per call. Behind && or in a branch it takes none unless it is reached, so the
  // order of such conditions matters too.
  bool isTrue(double share) { return double(random_()) < share * std::mt19937::max(); }
  const int edge_;      // of floors: at the inner faces of walls, in their middle, or at their outer faces
  const double inset_;  // of the outer walls upstairs, which are thinner
  int openings_ = 0, stairs_ = 0;
  struct Between {  // two rooms, seen from the first one to the east or the north
    int storey, i, j;
    bool isEast;
    auto operator<=>(const Between&) const = default;
  };
  std::set<Between> open_;  // where a line is all that separates them
public:
  const bool hasHall;  // through two storeys, in the first cell
  enum Roofs { Flat, Shed, Gable };
  const Roofs roof;
  const double eaves;  // above the top level; the outer walls may be mere knee walls

  // The inset is 0.25 or -0.25 when the upper walls are thin. For the western wall, 0.25 brings
  // the inner face to x + 0.5, flush with the thick wall below, and -0.25 brings the outer face to
  // x - 0.5, flush on that side. With 0 the walls stay thick all the way up.
  explicit House(int seed)
      : random_(unsigned(seed)),
        edge_(int(random_() % 3) - 1),
        inset_(isTrue(0.4) ? isTrue(0.5) ? (kThick - kThin) / 2 : (kThin - kThick) / 2 : 0),
        hasHall(isTrue(0.5)),
        roof(Roofs(random_() % 3)),
        eaves(isTrue(0.5) ? -2 : 0) {
    // Cells measure 9 to 17 feet between axes, enough for the doors, columns and stairs that are
    // placed in them at set distances.
    for (int i = 0; i < kWide; ++i) x_[i + 1] = x_[i] + 9 + random_() % 9;
    for (int j = 0; j < kDeep; ++j) y_[j + 1] = y_[j] + 9 + random_() % 9;
  }
  std::string text() const {
    return std::string(hasHall ? "a hall, " : "") +
           (roof == Shed    ? "a shed roof, "
            : roof == Gable ? "a gable roof, "
                            : "") +
           "eaves at " + std::to_string(eaves) + ", " + "floors at " + std::to_string(edge_) + ", upper walls at " +
           std::to_string(inset_);
  }

  // Only the outermost axes move, towards the middle of the house for a positive inset: with 0.25,
  // x(0, 1) is 0.25, while the inner axes are the same in each storey.
  double x(int i, int storey) const { return x_[i] + (storey && i == 0 ? inset_ : storey && i == kWide ? -inset_ : 0); }
  double y(int j, int storey) const { return y_[j] + (storey && j == 0 ? inset_ : storey && j == kDeep ? -inset_ : 0); }
  double thicknessAt(int storey) const { return storey == 0 || inset_ == 0 ? kThick : kThin; }  // of its outer walls
  bool isHall(int i, int j, int storey) const { return hasHall && i == 0 && j == 0 && storey < 2; }
  static double foot(int storey) { return storey * kStorey - kSlab / 2; }  // in the middle of the floor
  // For a shed roof this is its northern edge, 2 feet beyond the walls, so the formula in top
  // serves both shapes and never folds within the house.
  double ridge() const { return roof == Gable ? (y_[0] + y_[kDeep]) / 2 : y_[kDeep] + 2; }
  // The slope starts at the edge of the roof, 2 feet outside the wall. Half the thickness is
  // measured square to the slope and is therefore longer by sqrt(1 + kSlope * kSlope) when
  // measured upright. At y_[0] with eaves at 0 this gives 30 + 2 * 0.25 + 0.515, about 31.015.
  double top(int storey, double y) const {
    if (storey + 1 < kStoreys || roof == Flat) return foot(storey + 1);
    const double fromEaves = ridge() - std::abs(y - ridge()) - y_[0] + 2;
    return kStoreys * kStorey + eaves + fromEaves * kSlope + kSlab / 2 * std::sqrt(1 + kSlope * kSlope);
  }
  // Adds the trapezoids on both sides of the ridge, since a gable may peak in the middle of a
  // cell. The clamp moves a ridge outside the range to the nearer end, which leaves one trapezoid
  // without width. Under a flat top the result is 10. The range must not be empty, as its length
  // is the divisor.
  double meanHeight(int storey, double from, double to) const {
    const double bend = std::clamp(ridge(), from, to);
    const auto over = [&](double a, double b) { return (b - a) * (top(storey, a) + top(storey, b)) / 2; };
    return (over(from, bend) + over(bend, to)) / (to - from) - foot(storey);
  }

  // The area of the opening that floorAt cuts for stairs; the two have to change together.
  static constexpr double kStairs = 2 * 3;
  // The transform carries the plan to its place in the model. Without hasLines each inner boundary
  // is a wall and open_ stays empty.
  void draw(const Ref<Document>& model, const eng::geo::Trf& trf, bool hasLines) {
    const auto create = model->get_Create();
    const auto at = [&](double x, double y, double z) { return eng::geo::toXYZ(trf.point({x, y, z})); };
    eng::ADocument& own = model->native();
    const auto typeOf = [&](const auto& first, const char* name, double feet) {
      const auto type = as<HostObjAttributes>(first->Duplicate(name));
      type->SetCompoundStructure(CompoundStructure::CreateSingleLayerCompoundStructure(
          MaterialFunctionAssignment::Structure, feet, ElementId()));
      return type;
    };
    const auto wallType = wrap<WallType>(own.only<eng::WallType>());
    const auto thick = as<WallType>(typeOf(wallType, "Thick", kThick)),
               thin = as<WallType>(typeOf(wallType, "Thin", kThin));
    const auto floorType = as<FloorType>(typeOf(wrap<FloorType>(own.only<FloorType::Engine>()), "Slab", kSlab));
    const auto roofType = as<RoofType>(typeOf(wrap<RoofType>(own.only<RoofType::Engine>()), "Roof", kSlab));
    const auto door = wrap<FamilySymbol>(own.only<eng::FamilySymbol>());
    const Ref<FamilySymbol> column = newColumn(own);
    std::vector<Ref<Level>> levels{wrap<Level>(own.only<eng::Level>())};
    for (int s = 1; s <= kStoreys; ++s) levels.push_back(create->NewLevel(s * kStorey));

    for (int s = 0; s < kStoreys; ++s) {
      const double z = s * kStorey;
      const auto plan = create->NewViewPlan("Rooms " + std::to_string(s), levels[s], ViewPlanType::FloorPlan);
      const auto line = [&](const XYZ& from, const XYZ& to) {
        const auto lines = New<CurveArray>();
        lines->Append(Line::get_Bound(from, to));
        create->NewRoomBoundaryLines(create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, z))), lines, plan);
      };
      const auto wall = [&](double ax, double ay, double bx, double by, bool isOuter, const Between& between) {
        // The cell is counted from 1 here and from 0 in isHall. Asking for storey 0 whatever the
        // storey is keeps the two walls beside the hall's cell as walls all the way up.
        if (hasLines && !isOuter && !isHall(between.i - 1, between.j - 1, 0) && isTrue(0.15)) {
          open_.insert(between);
          return line(at(ax, ay, z), at(bx, by, z));
        }
        // Walls end at the next level even where a sloping roof lies higher. furnish still counts
        // them up to the middle of that roof, so the model has to carry them on.
        const auto made = create->NewWall(Line::get_Bound(at(ax, ay, z), at(bx, by, z)),
                                          isOuter && thicknessAt(s) == kThick ? thick : thin, levels[s], kStorey, 0,
                                          false, false);
        if (isTrue(0.4)) {
          create->NewFamilyInstance(at((ax + bx) / 2, (ay + by) / 2, z), door, made,
                                    Structure::StructuralType::NonStructural);
          ++openings_;
        }
        // A fifth of the way along keeps the column clear of the door: on a wall of 9 feet it ends
        // at 1.8 + 0.75 = 2.55, and the door of 2.5 feet starts at 3.25.
        if (isTrue(0.2)) newColumnAt(create, column, at(ax * 0.8 + bx * 0.2, ay * 0.8 + by * 0.2, z), levels[s]);
      };
      for (int i = 0; i <= kWide; ++i)
        for (int j = 0; j <= kDeep; ++j) {
          // Each wall is drawn as the eastern or northern side of cell (i, j). The loops start at
          // 0 to get the western and southern outer walls, which have no cell on that side.
          if (j > 0) wall(x(i, s), y(j - 1, s), x(i, s), y(j, s), i == 0 || i == kWide, {s, i, j, true});
          if (i > 0) wall(x(i - 1, s), y(j, s), x(i, s), y(j, s), j == 0 || j == kDeep, {s, i, j, false});
          if (isTrue(0.3)) newColumnAt(create, column, at(x(i, s), y(j, s), z), levels[s]);
          // Stands free in the room, its faces 1.25 feet from the nearest axes; no sum in furnish
          // allows for it.
          if (i > 0 && j > 0 && isTrue(0.2)) newColumnAt(create, column, at(x_[i] - 2, y_[j] - 2, z), levels[s]);
        }
    }
    const auto floorAt = [&](int s) {
      const int walls = std::min(s, kStoreys - 1);                                              // up to these
      // A positive value widens the slab: edge_ of 1 takes it to the outer faces, -1 to the inner
      // ones. Along the hall, h does the same with the faces of the thin inner walls.
      const double z = s * kStorey, o = edge_ * thicknessAt(walls) / 2, h = edge_ * kThin / 2;  // outwards
      const double west = x(0, walls) - o, east = x(kWide, walls) + o, south = y(0, walls) - o,
                   north = y(kDeep, walls) + o;
      std::vector<XYZ> outline{at(west, south, z), at(east, south, z), at(east, north, z), at(west, north, z)};
      // Cuts the cell of the hall out of the south-western corner: the first point moves east, and
      // two more lead around the cell, which makes an L of six points. The slab at level 2 stays
      // whole, being the ceiling of the hall.
      if (s == 1 && hasHall) {
        outline[0] = at(x_[1] - h, south, z);
        outline.push_back(at(west, y_[1] - h, z));
        outline.push_back(at(x_[1] - h, y_[1] - h, z));
      }
      const auto floor = create->NewFloor(loopOf(outline), floorType, levels[s], false);
      // Stairs go neither through the ground slab nor through the flat roof, and for these no
      // random number is drawn.
      if (s == 0 || s == kStoreys || isTrue(0.5)) return;
      // Lies in the last cell, which is never the hall, and 3 feet from its axes, so it keeps
      // clear of the walls and columns.
      const double a = x_[kWide - 1] + 3, b = y_[kDeep - 1] + 3;
      model->Regenerate();
      create->NewOpening(floor, loopOf({at(a, b, z), at(a + 2, b, z), at(a + 2, b + 3, z), at(a, b + 3, z)}), false);
      ++stairs_;
    };
    for (int s = 0; s < kStoreys; ++s) floorAt(s);
    // A flat roof is one more slab, drawn at the top level and aligned with the walls of the
    // highest storey.
    if (roof == Flat) return floorAt(kStoreys);
    const double z = kStoreys * kStorey;
    const auto lines = New<ModelCurveArray>();
    const auto made = create->NewFootPrintRoof(
        loopOf({at(x_[0] - 2, y_[0] - 2, z), at(x_[kWide] + 2, y_[0] - 2, z), at(x_[kWide] + 2, y_[kDeep] + 2, z),
                at(x_[0] - 2, y_[kDeep] + 2, z)}),
        levels[kStoreys], roofType, lines);
    // The lines follow the outline, so 0 is the southern edge and 2 the northern one. A shed roof
    // slopes from the south alone, as ridge assumes.
    for (const int i : roof == Gable ? std::vector{0, 2} : std::vector{0}) {
      made->set_DefinesSlope(lines->get_Item(i), true);
      made->set_SlopeAngle(lines->get_Item(i), std::atan(kSlope));
    }
    made->get_Parameter(BuiltInParameter::ROOF_LEVEL_OFFSET_PARAM)->Set(eaves);
  }
  static Ref<FamilySymbol> newColumn(eng::ADocument& model) {
    const auto family = model.add<eng::Family>();
    family->category = BuiltInCategory::OST_Columns;
    const auto type = model.add<eng::FamilySymbol>();
    type->familyId = family->id();
    // The height of 9 feet fills a storey from the top of one slab to the underside of the next.
    type->width = 1.5, type->thickness = 1.5, type->height = kStorey - kSlab;
    return wrap<FamilySymbol>(&*type);
  }
  static void newColumnAt(const Ref<Creation::Document>& create, const Ref<FamilySymbol>& type, const XYZ& at,
                          const Ref<Level>& on) {
    create->NewFamilyInstance(at, type, on, Structure::StructuralType::Column);
  }

  // Places a room in each cell, some of them lower than their storey, and says what follows.
  Sums furnish(const Ref<Document>& document, const std::vector<Ref<Level>>& levels, const eng::geo::Trf& trf) {
    using enum gbXMLSurfaceType;
    Sums sums;
    sums.openings = openings_ + stairs_;
    sums.open = openings_ * 2.5 * 7 + stairs_ * kStairs;
    // In its upper half the hall keeps to the outer axes of the ground floor, while the rooms
    // beside it follow those upstairs. Seen from its two sides, each of its two inner walls
    // differs by 0.25 * 10 = 2.5 square feet. The sum here is 10 and serves only as a tolerance.
    if (hasHall && inset_ != 0) sums.between = 4 * std::abs(inset_) * kStorey;
    for (int s = 0; s < kStoreys; ++s)
      for (int i = 1; i <= kWide; ++i)
        for (int j = 1; j <= kDeep; ++j) {
          const bool isInHall = isHall(i - 1, j - 1, s);
          const int walls = isInHall ? 0 : s;  // it stands between these
          const double west = x(i - 1, walls), east = x(i, walls), south = y(j - 1, walls), north = y(j, walls);
          const double area = (east - west) * (north - south), mean = meanHeight(s, south, north);
          const auto heightAt = [&](double y) { return top(s, y) - foot(s); };
          // Roofs slope along y, so walls that run this way take the mean height, and walls along
          // x take the height at their own y.
          if (i == 1) sums.areas[ExteriorWall] += (north - south) * mean;
          if (i == kWide) sums.areas[ExteriorWall] += (north - south) * mean;
          const auto between = [&](bool isEast) {
            return open_.contains({s, i, j, isEast}) ? SurfaceAir : InteriorWall;
          };
          // Asks for the eastern and northern sides only, so that a boundary between two cells is
          // counted once.
          if (i < kWide) sums.areas[between(true)] += (north - south) * mean;
          if (j == 1) sums.areas[ExteriorWall] += (east - west) * heightAt(south);
          if (j == kDeep) sums.areas[ExteriorWall] += (east - west) * heightAt(north);
          if (j < kDeep) sums.areas[between(false)] += (east - west) * heightAt(north);
          if (s == 0) sums.areas[SlabOnGrade] += area;
          else if (!isInHall) {  // or what the larger one of two storeys has
            // Above the hall the outer axes of the ground floor count, elsewhere those of the
            // storey below. With an inset of -0.25 the upper one of two outer cells is the larger
            // and decides.
            const int under = isHall(i - 1, j - 1, s - 1) ? 0 : s - 1;
            const double below = (x(i, under) - x(i - 1, under)) * (y(j, under) - y(j - 1, under));
            sums.areas[InteriorFloor] += std::max(area, below);
          }
          if (s == kStoreys - 1) sums.areas[Roof] += area * (roof == Flat ? 1 : std::sqrt(1 + kSlope * kSlope));
          // The upper half of the hall has added its walls by now but gets no room, since the one
          // placed in storey 0 reaches through both.
          if (isInHall && s == 1) continue;
          // Three feet from the axes lies inside every cell and clear of its columns. The point
          // goes through the same transform as the house.
          const eng::geo::Vec at = trf.point({west + 3, south + 3, 0});
          const auto room = document->get_Create()->NewRoom(levels[s], UV(at.x, at.y));
          if (isInHall) room->set_LimitOffset(2 * kStorey);
          else if (s == kStoreys - 1) room->set_LimitOffset(40);
          else if (isTrue(0.3)) room->set_LimitOffset(7);
          // The full height counts even for rooms limited to 7 feet, so the model has to fill them
          // up to the slab. The limit of 40 in the highest storey lies above the roof, which then
          // ends the room.
          sums.volumes[room->get_Id()] = area * (isInHall ? 2 * kStorey : mean);
        }
    return sums;
  }
};

struct EverydayHouses : FamilyModel {
  // The link is the instance that the openings must name as their origin; the default stands for a
  // house drawn in the document itself.
  void expectSums(const Sums& sums, ElementId link = {}) {
    const auto model = EnergyAnalysisDetailModel::Create(document, New<EnergyAnalysisDetailModelOptions>());
    std::map<gbXMLSurfaceType, double> areas;
    for (const auto& s : model->GetAnalyticalSurfaces()) areas[s->get_Type()] += s->GetPolyloop()->ComputeArea();
    for (const auto& [type, area] : sums.areas)
      EXPECT_NEAR(areas[type], area, (type == gbXMLSurfaceType::InteriorWall ? sums.between : 0) + 1e-3 * area)
          << "type " << int(type);
    // The lookups above have added any expected type that was missing, with 0, so a different size
    // means that the model holds types that nobody expected.
    EXPECT_EQ(areas.size(), sums.areas.size());
    EXPECT_EQ(int(model->GetAnalyticalOpenings().size()), sums.openings);
    double open = 0;
    for (const auto& o : model->GetAnalyticalOpenings()) {
      open += o->GetPolyloop()->ComputeArea();
      EXPECT_EQ(o->get_OriginatingElementId().get_LinkInstanceId(), link);
      EXPECT_FALSE(std::string(o->get_OriginatingElementDescription()).empty());
    }
    EXPECT_NEAR(open, sums.open, 0.1);
    EXPECT_EQ(model->GetAnalyticalSpaces().size(), sums.volumes.size());
    for (const auto& space : model->GetAnalyticalSpaces()) {
      const std::string name = space->get_ComposedName();
      EXPECT_NEAR(space->get_AnalyticalVolume(), sums.volumes.at(space->get_SpatialElementId()), 0.1) << name;
      eng::geo::Vec sum;
      double volume = 0;  // that its surfaces enclose
      for (const auto& s : space->GetAnalyticalSurfaces()) {
        // Normals point out of the space that owns the surface, so a shared one is turned around
        // for the neighbour. In a closed shell these area vectors cancel out, and by the
        // divergence theorem a third of the sum of each one times a point of its plane is the
        // volume. A cube of 10 feet with a corner at the origin gets 3 * 100 * 10 / 3 = 1000.
        const bool isOwn = s->GetAnalyticalSpace()->get_SpatialElementId() == space->get_SpatialElementId();
        const auto loop = s->GetPolyloop();
        const eng::geo::Vec spread = eng::geo::toVec(s->get_Normal()) * (loop->ComputeArea() * (isOwn ? 1 : -1));
        sum += spread;
        volume += dot(spread, eng::geo::toVec(loop->GetPoints()[0])) / 3;
      }
      EXPECT_NEAR(length(sum), 0, 1e-3) << name;
      EXPECT_NEAR(volume, space->get_AnalyticalVolume(), 1) << name;
    }
  }
  // The host of a link needs levels of its own for the rooms. They lie at 0, 10 and 20, like the
  // storeys of the linked house.
  std::vector<Ref<Level>> levels() {
    std::vector<Ref<Level>> all{level};
    for (int s = 1; s < kStoreys; ++s) all.push_back(document->get_Create()->NewLevel(s * kStorey));
    return all;
  }
  // furnish picks levels by storey, so they must come in order of height, which the map provides.
  // It keeps one level for each elevation; the one at 30 goes unused by furnish.
  std::vector<Ref<Level>> ownLevels() {  // the drawn ones, from below
    std::map<double, Ref<Level>> all;
    document->native().elements().each(eng::classOf<eng::Level>(), [&](const eng::Element& e) {
      const auto found = wrap<Level>(&e);
      all[found->get_Elevation()] = found;
    });
    std::vector<Ref<Level>> sorted;
    for (const auto& [height, found] : all) sorted.push_back(found);
    return sorted;
  }
};

// Leaves no wall parallel to the x or y axis, and the house away from the origin.
const auto kTurned = eng::geo::Trf::move({40, 25, 0}) * eng::geo::Trf::turn({}, {0, 0, 1}, 0.3);

TEST_F(EverydayHouses, HaveEnergyModelsAsTheyAreDrawn) {
  for (int seed = 0; seed < Vantrel::rounds(12); ++seed) {
    House house(seed);
    SCOPED_TRACE("seed " + std::to_string(seed) + ": " + house.text());
    const eng::geo::Trf trf = seed % 3 == 2 ? kTurned : eng::geo::Trf();
    const Sums sums = changed([&] {
      // Drawing and furnishing form one edit, so that a single undo clears the document for the
      // next seed. The rooms are placed only after the walls have been regenerated.
      house.draw(document, trf, true);
      document->Regenerate();
      return house.furnish(document, ownLevels(), trf);
    });
    expectSums(sums);
    // Stops at the first seed that fails, before its house is undone; with ALL set in the
    // environment, the other seeds run as well.
    if (HasFailure() && !getenv("ALL")) return;
    document->native().undo();
  }
}

TEST_F(EverydayHouses, HaveTheSameWhenTheyAreLinked) {
  for (int seed = 100; seed < 100 + Vantrel::rounds(4); ++seed) {
    House house(seed);
    SCOPED_TRACE("seed " + std::to_string(seed) + ": " + house.text());
    const Ref<Document> drawn = newProject();
    // Drawn straight, since the link brings the transform, and without boundary lines, so furnish
    // expects interior walls between all rooms.
    in(drawn, [&] { house.draw(drawn, {}, false); });
    const auto mirror = eng::geo::Trf::mirror({{-10, 0, 0}, {0, 1, 0}, {0, 0, 1}});
    // Odd seeds are mirrored as well as turned. furnish gets the same transform, so its points
    // fall into the cells of the linked house.
    const eng::geo::Trf trf = seed % 2 ? kTurned * mirror : kTurned;
    const std::string path = folder + "house" + std::to_string(seed) + ".txl";
    drawn->SaveAs(path);
    ElementId link;
    const Sums sums = changed([&] {
      eng::ADocument& model = document->native();
      const ElementId type = eng::TxlLinkSymbol::create(model, path);
      // The rooms stand in this document and their walls in the linked one, so the link type is
      // set to bound rooms before it is placed.
      model.edit(model.at<eng::TxlLinkSymbol>(type))->boundsRooms = true;
      link = eng::TxlLinkInstance::create(model, type, trf);
      return house.furnish(document, levels(), trf);
    });
    expectSums(sums, link);
    if (HasFailure() && !getenv("ALL")) return;
    document->native().undo();
  }
}

}  // namespace
