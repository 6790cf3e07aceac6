// Houses whose storeys differ: floors that slope, have steps or consist of several slabs, ceilings at any height, rooms
// that were left lower than their storey. What their energy models hold follows from the drawn lines.
#include <cmath>
#include <map>
#include <random>
#include "engine/rooms/RoomElem.h"
#include "engine/rooms/RoomSettings.h"
#include "engine/slabs/Floor.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/energy/EnergyAnalysisDetailModel.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/rooms/VolumeCalculation.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/testing/familyModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Analysis;

namespace {

// All lengths are in feet. The width runs along x and the depth along y, so a cut through the
// house at one y shows all that differs, and areas follow by multiplying by the depth.
constexpr double kHouseWidth = 40, kHouseDepth = 20;
constexpr double kSliver = 0.02;  // steps that are lower have no surface

struct Deck {  // a slab from one wall to the other, between two places along the house
  double from, to, top, thickness = 1, slope = 0;
  // The height of the plane halfway through the slab. The thickness is measured square to the
  // slope, so upright it is longer by hypot(1, slope): with top 10, thickness 1 and slope 0.75 the
  // middle lies 0.625 under the top, where a level slab has it at 9.5, 0.5 under.
  double middleAt(double x) const { return top + slope * (x - from) - thickness / 2 * std::hypot(1, slope); }
};
struct DrawnStorey {
  double foot;
  // Made from the foot, which must therefore stay declared before it. DrawnStorey{12} gets one
  // level deck over the whole house with its top at 12.
  std::vector<Deck> decks{{0, kHouseWidth, foot}};
  std::vector<double> walls{};     // inner ones
  std::vector<double> ceilings{};  // of each room, above the foot; 0: it has none
  double limit = 10;
  double middleAt(double x) const {
    // Decks must be in order from left to right. Where two meet, the left one answers; sums() asks
    // the right one itself when it needs the step between them.
    for (const Deck& d : decks)
      if (x <= d.to) return d.middleAt(x);
    return decks.back().middleAt(x);
  }
};

using AreasByType = std::map<gbXMLSurfaceType, double>;
struct DrawnSums {
  AreasByType areas{};
  std::vector<double> volumes{};  // of the rooms from below, and from left to right
};

constexpr double kWell = 10;  // its width
struct DrawnHouse {
  std::vector<DrawnStorey> storeys;  // the last one is the roof
  bool hasWell = false;              // for the stairs, to the left of it: one room from the ground to the roof
  std::string text() const {
    std::string all = hasWell ? ", with a well" : "";
    for (const DrawnStorey& s : storeys) {
      all += "\n" + std::to_string(s.foot) + ":";
      for (const Deck& d : s.decks)
        all += " [" + std::to_string(d.from) + " to " + std::to_string(d.to) + ", top " + std::to_string(d.top) +
               ", thick " + std::to_string(d.thickness) + ", slope " + std::to_string(d.slope) + "]";
      for (const double x : s.walls) all += " wall " + std::to_string(x);
      for (const double c : s.ceilings) all += " ceiling " + std::to_string(c);
      all += " limit " + std::to_string(s.limit);
    }
    return all;
  }
  // Works out by hand what the model should hold. Surfaces are taken to lie in the middle planes
  // of slabs and on the drawn lines of walls, so neither thickness of walls nor hung ceilings nor
  // the limits of rooms are part of the result.
  DrawnSums sums() const {
    using enum gbXMLSurfaceType;
    DrawnSums sums;
    for (std::size_t s = 0; s < storeys.size(); ++s) {
      const DrawnStorey& own = storeys[s];
      // The lowest decks lie on the ground, the last ones are the roof, and those between are
      // counted once although two rooms share them. A slope makes the area larger than its plan by
      // hypot(1, slope).
      for (const Deck& d : own.decks)
        sums.areas[s == 0                    ? SlabOnGrade
                   : s + 1 == storeys.size() ? Roof
                                             : InteriorFloor] += (d.to - d.from) * kHouseDepth * std::hypot(1, d.slope);
      for (std::size_t i = 1; i < own.decks.size(); ++i) {
        // Middle planes are compared, not tops. Decks with equal tops and thicknesses of 1 and 0.5
        // still differ by 0.25, which makes 5 square feet of upright surface over a depth of 20.
        const double step = own.decks[i].middleAt(own.decks[i].from) - own.decks[i - 1].middleAt(own.decks[i].from);
        if (std::abs(step) > kSliver) sums.areas[InteriorWall] += std::abs(step) * kHouseDepth;
      }
      if (s + 1 == storeys.size()) break;
      const auto heightAt = [&](double x) { return storeys[s + 1].middleAt(x) - own.middleAt(x); };
      std::vector<double> places{0, kHouseWidth};  // between which heights are linear
      places.insert(places.end(), own.walls.begin(), own.walls.end());
      for (const DrawnStorey* at : {&own, &storeys[s + 1]})
        for (const Deck& d : at->decks) places.push_back(d.to);
      // Sorting brings equal places together, such as the end of the house, which is in the list
      // three times. They give strips of no width, which are skipped below.
      std::ranges::sort(places);
      sums.volumes.push_back(0);
      for (std::size_t i = 1; i < places.size(); ++i) {
        const double width = places[i] - places[i - 1];
        if (width > 0) {
          // Heights are linear within a strip, so the height in its middle times its width is the
          // exact area of the cut, even if both slabs slope.
          const double face = width * heightAt((places[i] + places[i - 1]) / 2);
          sums.volumes.back() += face * kHouseDepth;
          // The cut is seen twice, as the front wall and as the back wall.
          sums.areas[ExteriorWall] += 2 * face;
        }
        // An inner wall ends one room and begins the next, which keeps the volumes in the order
        // from left to right. The width is asked for so that a place listed twice does not begin
        // two rooms.
        if (std::ranges::count(own.walls, places[i]) && width > 0) {
          sums.volumes.push_back(0);
          sums.areas[InteriorWall] += kHouseDepth * heightAt(places[i]);
        }
      }
      sums.areas[ExteriorWall] += kHouseDepth * heightAt(kHouseWidth);
      // With a well, the left end wall stands between two spaces, and the outer wall is that of
      // the well, added below.
      sums.areas[hasWell ? InteriorWall : ExteriorWall] += kHouseDepth * heightAt(0);
    }
    // The well reaches from the middle of the ground slab to the middle of the roof. Three of its
    // sides are outside: 10 + 10 + 20 feet, times the height. Its volume comes last, as its room
    // does in draw().
    if (hasWell) {
      const double height = storeys.back().middleAt(0) - storeys[0].middleAt(0);
      sums.volumes.push_back(kWell * kHouseDepth * height);
      sums.areas[ExteriorWall] += (2 * kWell + kHouseDepth) * height;
      sums.areas[SlabOnGrade] += kWell * kHouseDepth;
      sums.areas[Roof] += kWell * kHouseDepth;
    }
    return sums;
  }
};

struct DifferentStoreys : FamilyModel {
  const Ref<Creation::Document> create = document->get_Create();
  std::map<double, Ref<FloorType>> types;  // by their thickness

  DifferentStoreys() {
    changed([&] {
      setThickness(wallType, 0.5);
      // The thicknesses are keys that are looked up as exact doubles. That works since the random
      // ones are whole eighths from 0.5 to 1.5, and 0.1 is written the same way for ceilings. Any
      // other thickness makes types.at() throw.
      std::vector<double> all{0.1};
      for (int eighths = 4; eighths <= 12; ++eighths) all.push_back(eighths / 8.0);
      for (const double feet : all) {
        const auto type = as<FloorType>(first<FloorType>()->Duplicate("Floor " + std::to_string(feet)));
        setThickness(type, feet);
        types[feet] = type;
      }
    });
  }
  static void setThickness(const Ref<HostObjAttributes>& type, double feet) {
    type->SetCompoundStructure(CompoundStructure::CreateSingleLayerCompoundStructure(
        MaterialFunctionAssignment::Structure, feet, ElementId()));
  }
  static Ref<CurveArray> rectangle(double x, double y, double width, double depth, double z = 0) {
    return loopOf({{x, y, z}, {x + width, y, z}, {x + width, y + depth, z}, {x, y + depth, z}});
  }
  // Draws the outline in the plane of the level and then lifts the slab by the parameter, so d.top
  // is an absolute height and may lie above or below the level.
  Ref<Floor> newDeck(const Deck& d, const Ref<Level>& on, bool isMirrored) {
    const double z = on->get_Elevation(), x = isMirrored ? kHouseWidth - d.to : d.from;
    const auto outline = rectangle(x, 0, d.to - d.from, kHouseDepth, z);
    // Both ends of the slope line are mirrored along with the outline, so the slab still rises
    // from d.from towards d.to.
    const auto at = [&](double along) { return XYZ(isMirrored ? kHouseWidth - along : along, kHouseDepth / 2, z); };
    const Ref<Floor> deck = d.slope == 0 ? create->NewFloor(outline, types.at(d.thickness), on, false)
                                         : create->NewSlab(outline, on, Line::get_Bound(at(d.from), at(d.to)),
                                                           std::atan(d.slope), false);
    // NewSlab was given no type, unlike NewFloor, so its thickness has to be set afterwards.
    if (d.slope != 0) deck->set_FloorType(types.at(d.thickness));
    deck->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(d.top - z);
    return deck;
  }
  // Told otherwise, it is mirrored, of two equal floors in place of one, and its rooms are placed from above.
  std::vector<Ref<Architecture::Room>> draw(const DrawnHouse& house, bool isToldOtherwise) {
    const bool isMirrored = isToldOtherwise;
    // Rooms are only noted here and placed after everything else is drawn, so that their order can
    // be turned round without changing that of walls and slabs.
    std::vector<std::function<Ref<Architecture::Room>()>> places;
    for (std::size_t s = 0; s < house.storeys.size(); ++s) {
      const DrawnStorey& storey = house.storeys[s];
      const double z = storey.foot;
      const Ref<Level> on = z == 0 ? level : create->NewLevel(z);
      for (const Deck& d : storey.decks) {
        // Where the deck is cut in two when told otherwise: one from 0 to 40 is cut at 16. The
        // second part begins as high as the first ends, for a slope of 0.05 that is 0.8 higher, so
        // both lie in one plane and the expected sums stay the same.
        const double middle = d.from + (d.to - d.from) * 0.4;
        newDeck({d.from, isToldOtherwise ? middle : d.to, d.top, d.thickness, d.slope}, on, isMirrored);
        if (isToldOtherwise)
          newDeck({middle, d.to, d.top + d.slope * (middle - d.from), d.thickness, d.slope}, on, isMirrored);
      }
      const double left = isMirrored ? kHouseWidth : -kWell;
      if (house.hasWell) {
        // The slab of the well is as thick as the first deck beside it. For the ground and the
        // roof this puts its middle where sums() expects it.
        const double thickness = storey.decks[0].thickness;
        const Ref<Floor> floor = create->NewFloor(rectangle(left, 0, kWell, kHouseDepth, z), types.at(thickness), on,
                                                  false);
        document->Regenerate();
        // Only the floors between are pierced; the ground and the roof stay closed. The hole is
        // 0.25 smaller on each side, half the thickness of a wall, so it ends at the inner faces
        // of the walls.
        if (s > 0 && s + 1 < house.storeys.size())
          create->NewOpening(floor, rectangle(left + 0.25, 0.25, kWell - 0.5, kHouseDepth - 0.5, z), true);
      }
      if (s + 1 == house.storeys.size()) break;
      // Walls end at the next level, whatever the slabs there do: those may slope, lie lower or be
      // of another thickness.
      const double height = house.storeys[s + 1].foot - z;
      const auto wall = [&](const XYZ& from, const XYZ& to) {
        create->NewWall(Line::get_Bound(from, to), wallType, on, height, 0, false, false);
      };
      const XYZ corners[]{{0, 0, z}, {kHouseWidth, 0, z}, {kHouseWidth, kHouseDepth, z}, {0, kHouseDepth, z}};
      for (int i = 0; i < 4; ++i) wall(corners[i], corners[(i + 1) % 4]);
      if (house.hasWell) {
        // The fourth side of the well is the end wall of the house, so only the far one is drawn:
        // at -10, or at 50 if mirrored.
        const double far = isMirrored ? left + kWell : left;
        wall({left, 0, z}, {left + kWell, 0, z});
        wall({left, kHouseDepth, z}, {left + kWell, kHouseDepth, z});
        wall({far, 0, z}, {far, kHouseDepth, z});
      }
      double from = 0;
      // One round more than there are walls, since n walls part n + 1 rooms. The last room ends at
      // the end wall, which stands already. The walls must be in ascending order.
      for (std::size_t i = 0; i <= storey.walls.size(); ++i) {
        const double to = i < storey.walls.size() ? storey.walls[i] : kHouseWidth;
        const auto at = [&](double x) { return isMirrored ? kHouseWidth - x : x; };
        if (to < kHouseWidth) wall({at(to), 0, z}, {at(to), kHouseDepth, z});
        // The height of a ceiling is that of its underside, so its top is 0.1 higher. It is drawn
        // as a thin floor on the level of the room.
        if (i < storey.ceilings.size() && storey.ceilings[i] > 0)
          newDeck({from, to, z + storey.ceilings[i] + 0.1, 0.1}, on, isMirrored);
        // What belongs to this round of the loop is captured by value, because the room is placed
        // long after the loop has gone on.
        places.push_back([this, on, x = at((from + to) / 2), limit = storey.limit] {
          const auto room = create->NewRoom(on, UV(x, 3));
          room->set_LimitOffset(limit);
          return room;
        });
        from = to;
      }
    }
    if (house.hasWell)
      places.push_back([&] {
        const auto room = create->NewRoom(level, UV(isMirrored ? kHouseWidth + kWell / 2 : -kWell / 2, 3));
        room->set_LimitOffset(house.storeys.back().foot);
        return room;
      });
    // The rooms are placed from the last to the first, beginning with the well if there is one.
    // The result is turned back afterwards, so that its order again fits that of the volumes.
    if (isToldOtherwise) std::ranges::reverse(places);
    std::vector<Ref<Architecture::Room>> rooms;
    for (const auto& place : places) rooms.push_back(place());
    if (isToldOtherwise) std::ranges::reverse(rooms);
    return rooms;
  }
  void expectSums(const DrawnSums& sums, const std::vector<Ref<Architecture::Room>>& rooms) {
    const auto model = EnergyAnalysisDetailModel::Create(document, New<EnergyAnalysisDetailModelOptions>());
    AreasByType areas;
    // Only the sum for each type is compared, so it does not matter into how many pieces a floor
    // or wall is divided. Drawing two floors in place of one relies on this.
    for (const auto& s : model->GetAnalyticalSurfaces()) areas[s->get_Type()] += s->GetPolyloop()->ComputeArea();
    // A missing type counts as 0 here. The margin is 0.4 square feet, as much as one neglected
    // step along the house, and a thousandth of the area: 1.2 for 800.
    for (const auto& [type, area] : sums.areas)
      EXPECT_NEAR(areas[type], area, kSliver * kHouseDepth + 1e-3 * area) << "type " << int(type);
    // The other way round: no type may turn up that the drawing does not call for, however small
    // its area is.
    for (const auto& [type, area] : areas)
      EXPECT_TRUE(sums.areas.contains(type)) << "type " << int(type) << ": " << area;
    EXPECT_EQ(model->GetAnalyticalShadingSurfaces().size(), 0u);
    EXPECT_EQ(model->GetAnalyticalSpaces().size(), rooms.size());
    for (const auto& space : model->GetAnalyticalSpaces()) {
      const auto number = std::ranges::find(rooms, space->get_SpatialElementId(), &Element::get_Id) - rooms.begin();
      EXPECT_NEAR(space->get_AnalyticalVolume(), sums.volumes[std::size_t(number)], 1) << "room " << number;
      // The areas of a closed body, taken as vectors pointing outwards, add up to nothing, so a
      // gap or a surface turned the wrong way shows here. A surface between two spaces has its
      // normal pointing out of the first, so it is reversed for the second.
      XYZ sum;
      for (const auto& s : space->GetAnalyticalSurfaces()) {
        const bool isOwn = s->GetAnalyticalSpace()->get_SpatialElementId() == space->get_SpatialElementId();
        sum = sum + s->get_Normal() * (s->GetPolyloop()->ComputeArea() * (isOwn ? 1 : -1));
      }
      EXPECT_NEAR(sum.GetLength(), 0, kSliver * kHouseDepth) << "room " << number;
    }
  }
};

// The same seed gives the same house, for the generator's numbers are laid down by the standard.
// Each choice takes the next number, so a call added or moved changes the houses of all seeds.
DrawnHouse randomStoreys(int seed) {
  std::mt19937 random{unsigned(seed)};
  // Rounded to eighths of a foot, which keeps thicknesses equal to the keys of the types and
  // lengths exact in a double.
  const auto between = [&](double low, double high) {
    return std::round((low + (high - low) * double(random()) / double(std::mt19937::max())) * 8) / 8;
  };
  const auto isTrue = [&](double share) { return double(random()) < share * double(std::mt19937::max()); };
  DrawnHouse house;
  double foot = 0;
  for (int s = 0; s < 4; ++s) {
    DrawnStorey storey{foot};
    storey.decks[0].thickness = between(0.5, 1.5);
    // The ground and the roof remain single level decks; sums() relies on it for the well, whose
    // slabs are level there.
    if (s > 0 && s < 3) {
      // Written as the rise over the whole house: mostly up to 1 foot up or down, in one of five
      // cases 2 to 4 feet up. A rise of 3 is a slope of 0.075.
      if (isTrue(0.4)) storey.decks[0].slope = (isTrue(0.2) ? between(2, 4) : between(-1, 1)) / kHouseWidth;
      // The first deck then ends at least 6 feet from either end of the house. The second is
      // level, at the foot or up to 1.5 lower, even if the first one slopes.
      if (isTrue(0.4)) {
        const double at = between(6, kHouseWidth - 6);
        storey.decks[0].to = at;
        storey.decks.push_back({at, kHouseWidth, foot + (isTrue(0.5) ? between(-1.5, 0) : 0), between(0.5, 1.5)});
      }
    }
    const double height = between(10.5, 16);
    const double rise = std::max(0.0, storey.decks[0].slope * kHouseWidth);  // people stand there, too
    // Places are whole eighths, so the added 0.3 keeps the wall from standing exactly on a joint
    // between decks, where the height would depend on which of them is asked.
    if (isTrue(0.5)) storey.walls.push_back(between(8, kHouseWidth - 8) + 0.3);
    // One entry for each room, 0 for none, so that the numbers match. The 3.2 leave space for the
    // slab above: at worst its top is 1.5 below its foot and it is 1.5 thick, thus 3 in all, while
    // the ceiling takes 0.1. The lower bound is capped because 6 + rise can exceed it: with height
    // 10.5 and rise 4 it is 7.3, not 10.
    for (std::size_t i = 0; i <= storey.walls.size(); ++i)
      storey.ceilings.push_back(isTrue(0.4) ? between(std::min(height - 3.2, 6 + rise), height - 3.2) : 0);
    // Storeys are at least 10.5 high, so 10 leaves the room short of the next level. The expected
    // volume reaches the next slab all the same.
    storey.limit = isTrue(0.5) ? 10 : height;
    house.storeys.push_back(storey);
    foot += height;
  }
  house.hasWell = isTrue(0.4);
  return house;
}

TEST_F(DifferentStoreys, MeetInTheFloorBetweenThem) {
  for (int seed = 0; seed < Vantrel::rounds(15); ++seed) {
    const DrawnHouse house = randomStoreys(seed);
    for (const bool isToldOtherwise : {false, true}) {
      SCOPED_TRACE("seed " + std::to_string(seed) + (isToldOtherwise ? ", told otherwise" : "") + house.text());
      const auto rooms = changed([&] { return draw(house, isToldOtherwise); });
      expectSums(house.sums(), rooms);
      // Takes the house back, so that the next one is drawn in the same document without it.
      document->native().undo();
    }
    // Stops after the first seed that fails, once both ways of drawing it were tried. With ALL set
    // in the environment, every seed is run.
    if (HasFailure() && !getenv("ALL")) return;
  }
}

// --- rooms through several storeys, and floors that rise in them

struct HallsAndWells : DifferentStoreys {
  // The tests below read volumes of rooms and spaces, so the document has to compute them.
  HallsAndWells() {
    changed([&] {
      const auto options = New<VolumeCalculationOptions>();
      options->set_VolumeComputationEnable(true);
      document->get_Settings()->get_VolumeCalculationSetting()->set_VolumeCalculationOptions(options);
    });
  }
  // The drawn lines are the middles of walls 0.5 thick, so within the box 39.5 by 19.5 feet are
  // left. Models count the full 40 by 20.
  void newBox(const Ref<Level>& on, double height) {
    const double z = on->get_Elevation();
    const XYZ corners[]{{0, 0, z}, {kHouseWidth, 0, z}, {kHouseWidth, kHouseDepth, z}, {0, kHouseDepth, z}};
    for (int i = 0; i < 4; ++i) newWall(corners[i], corners[(i + 1) % 4], on, height);
  }
  void newWall(const XYZ& from, const XYZ& to, const Ref<Level>& on, double height) {
    create->NewWall(Line::get_Bound(from, to), wallType, on, height, 0, false, false);
  }
  Ref<EnergyAnalysisDetailModel> modelOf() {
    return EnergyAnalysisDetailModel::Create(document, New<EnergyAnalysisDetailModelOptions>());
  }
  static AreasByType areasOf(const Ref<EnergyAnalysisDetailModel>& model) {
    AreasByType areas;
    for (const auto& s : model->GetAnalyticalSurfaces()) areas[s->get_Type()] += s->GetPolyloop()->ComputeArea();
    return areas;
  }
  // Null if the model has no space for this room.
  static Ref<EnergyAnalysisSpace> spaceOf(const Ref<EnergyAnalysisDetailModel>& model, const Ref<Element>& room) {
    for (const auto& space : model->GetAnalyticalSpaces())
      if (space->get_SpatialElementId() == room->get_Id()) return space;
    return nullptr;
  }
};

// Through both floors, from the ground to the roof. The holes end at either face of the walls around them, or within.
TEST_F(HallsAndWells, StairwellsAreOneSpace) {
  using enum gbXMLSurfaceType;
  // At 0 the well stands in the corner and shares the end wall of the house; at 15 it has a room
  // on either side.
  for (const double left : {0.0, 15.0})
    for (const double inset : {-0.25, 0.0, 0.25}) {
      SCOPED_TRACE("from " + std::to_string(left) + ", holes " + std::to_string(inset) + " within");
      const Ref<Architecture::Room> well = changed([&] {
        Ref<Architecture::Room> made;
        for (const double z : {0.0, 10.0, 20.0, 30.0}) {
          const Ref<Level> on = z == 0 ? level : create->NewLevel(z);
          const Ref<Floor> floor = newDeck({0, kHouseWidth, z}, on, false);
          // The slab at 30 is the roof: it gets no hole, no walls and no rooms.
          if (z == 30) break;
          document->Regenerate();
          if (z > 0)
            create->NewOpening(floor, rectangle(left + inset, inset, 10 - 2 * inset, kHouseDepth - 2 * inset, z), true);
          newBox(on, 10);
          for (const double x : {left, left + 10})
            if (x > 0) newWall({x, 0, z}, {x, kHouseDepth, z}, on, 10);
          // The well gets a single room, on the ground, whose limit takes it through both holes to
          // the roof. The rooms beside it are made anew on each storey.
          if (z == 0) made = create->NewRoom(on, UV(left + 5, 5)), made->set_LimitOffset(30);
          create->NewRoom(on, UV(left + 15, 5));
          if (left > 0) create->NewRoom(on, UV(5, 5));
        }
        return made;
      });
      const auto model = modelOf();
      const auto space = spaceOf(model, well);
      // Wherever the holes end, the space counts from wall line to wall line and through the
      // thickness of the floors: 10 by 20 by 30, or 6000.
      EXPECT_NEAR(space->get_AnalyticalVolume(), 10 * kHouseDepth * 30, 1);
      AreasByType areas = areasOf(model);
      EXPECT_FALSE(areas.contains(SurfaceAir)) << areas[SurfaceAir];
      EXPECT_NEAR(areas[ExteriorWall], 120 * 30, 1);
      EXPECT_NEAR(areas[InteriorWall], kHouseDepth * 30 * (left > 0 ? 2 : 1), 1);
      EXPECT_NEAR(areas[InteriorFloor], (kHouseWidth - 10) * kHouseDepth * 2, 1);
      document->native().undo();
    }
}

// Of 39.5 by 19.5 feet, 15 feet high.
TEST_F(HallsAndWells, StandOnFloorsThatRise) {
  // The slab above has its top at 15 and is 1 thick, so the hall is 14 high within. Its limit of
  // 20 lies beyond that, and the slab ends it.
  const Ref<Architecture::Room> hall = changed([&] {
    newBox(level, 15);
    newDeck({0, kHouseWidth, 15}, create->NewLevel(15), false);
    const auto room = create->NewRoom(level, UV(20, 10));
    room->set_LimitOffset(20);
    return room;
  });
  const double area = 39.5 * 19.5;
  const struct {
    const char* what;
    std::function<void()> build;
    double taken;
    std::vector<XYZ> within, outside;
  } rows[]{
      {"a level one",
       [&] {
         newDeck({0, kHouseWidth, 0}, level, false);
       },
       0,
       {{20, 10, 1}},
       {}},
      {"the floor of a lecture hall",
       [&] {
         // Rises from 0 to 4 over the house, on average 2, which is what it takes from the height.
         // At x = 38 its top is at 3.8, so a point at 4 is in the hall and one at 2 is not.
         newDeck({0, kHouseWidth, 0, 1, 0.1}, level, false);
       },
       area * 2,
       {{38, 10, 4}, {2, 10, 1}},
       {{38, 10, 2}}},
      {"a steep one",
       [&] {
         newDeck({0, kHouseWidth, 0, 0.5, 0.2}, level, false);
       },
       area * 4,
       {{38, 10, 8}, {2, 10, 1}},
       {{38, 10, 4}}},
      {"a stage",
       [&] {
         // Reaches the walls on three sides. What lies beneath it is lost to the hall along with
         // the slab, so the full 3 feet count, over 9.75 by 19.5 within the walls.
         newDeck({30, kHouseWidth, 3, 0.5}, level, false);
       },
       9.75 * 19.5 * 3,
       {{35, 10, 4}},
       {{35, 10, 1}}},
      {"a ramp",
       [&] {
         // Stands free, so only its body is taken and the hall goes on beneath it. At x = 28 its
         // top is at 7.2 and its underside at about 6.7; the points at 2 and 8 are both in the
         // hall.
         create->NewSlab(rectangle(10, 5, 20, 4), level, Line::get_Bound({10, 7, 0}, {30, 7, 0}), std::atan(0.4), false)
             ->set_FloorType(types.at(0.5));
       },
       20 * 4 * 0.5 * std::hypot(1, 0.4) - 0.5 * 0.29 * 4 * 1.35,
       {{28, 7, 2}, {28, 7, 8}},
       {}},
  };
  for (const auto& row : rows) {
    SCOPED_TRACE(row.what);
    changed(row.build);
    EXPECT_NEAR(hall->get_Volume(), area * 14 - row.taken, 1);
    for (const XYZ& p : row.within) EXPECT_TRUE(document->GetRoomAtPoint(p) == hall) << p.get_X() << ", " << p.get_Z();
    for (const XYZ& p : row.outside) EXPECT_FALSE(document->GetRoomAtPoint(p)) << p.get_X() << ", " << p.get_Z();
    const auto model = modelOf();
    EXPECT_NEAR(spaceOf(model, hall)->get_InnerVolume(), hall->get_Volume(), 1e-3);
    const AreasByType areas = areasOf(model);
    EXPECT_FALSE(areas.contains(gbXMLSurfaceType::SurfaceAir));
    // What is under a raised slab must not pass for the open air.
    EXPECT_FALSE(areas.contains(gbXMLSurfaceType::RaisedFloor));

    // The hall has to survive being written to IFC and read again, with its area and volume kept
    // to one part in a hundred.
    ASSERT_TRUE(document->Export(folder, "hall", New<IFCExportOptions>()));
    const Ref<Document> opened = application->OpenIFCDocument(folder + "hall.ifc");
    in(opened, [&] { eng::RoomSettings::set(opened->native(), Architecture::BoundaryLocationType::WallFinish, true); });
    const auto* back = opened->native().only<eng::RoomElem>();
    ASSERT_TRUE(back);
    EXPECT_NEAR(back->getArea(), hall->get_Area(), 0.01 * area);
    EXPECT_NEAR(back->getVolume(), hall->get_Volume(), 0.01 * hall->get_Volume());
    opened->Close(false);
    // Takes away the floor of this row and leaves the hall, which is shared by all rows.
    document->native().undo();
  }
}

// Upstairs, the front and the back stand out by 0.6 feet; less than half of that lies over the walls below.
TEST_F(HallsAndWells, StandOutOverTheirWalls) {
  constexpr double kOut = 0.6;
  changed([&] {
    const Ref<Level> upper = create->NewLevel(10);
    newBox(level, 10);
    create->NewFloor(rectangle(0, -kOut, kHouseWidth, kHouseDepth + 2 * kOut, 10), types.at(1), upper, false);
    const double front = -kOut, back = kHouseDepth + kOut;
    const XYZ corners[]{{0, front, 10}, {kHouseWidth, front, 10}, {kHouseWidth, back, 10}, {0, back, 10}};
    for (int i = 0; i < 4; ++i) newWall(corners[i], corners[(i + 1) % 4], upper, 10);
    for (const Ref<Level>& on : {level, upper}) create->NewRoom(on, UV(10, 10));
  });
  AreasByType areas = areasOf(modelOf());
  // The whole overhang counts, from the lower wall line to the upper one, including the 0.25 over
  // the wall below: twice 0.6 by 40, or 48. The floor between the rooms stays 40 by 20.
  EXPECT_NEAR(areas[gbXMLSurfaceType::RaisedFloor], 2 * kOut * kHouseWidth, 0.01);
  EXPECT_NEAR(areas[gbXMLSurfaceType::InteriorFloor], kHouseWidth * kHouseDepth, 0.01);
}

// It is closed by a mere line on one side, and by the edge of its floor on the other.
TEST_F(HallsAndWells, GalleriesAreOpen) {
  // The order in which the two rooms are placed must not matter to how they share the space.
  for (const bool isHallFirst : {true, false}) {
    changed([&] {
      const Ref<Level> upper = create->NewLevel(10);
      newBox(level, 20);
      newDeck({0, kHouseWidth, 0}, level, false);
      newDeck({30, kHouseWidth, 10}, upper, false);
      newDeck({0, kHouseWidth, 20}, create->NewLevel(20), false);
      const auto plan = create->NewViewPlan("Gallery", upper, ViewPlanType::FloorPlan);
      const auto lines = New<CurveArray>();
      // Bounds the gallery on its own level, exactly over the edge of its floor at x = 30. No wall
      // stands there.
      lines->Append(Line::get_Bound({30, 0, 10}, {30, kHouseDepth, 10}));
      create->NewRoomBoundaryLines(create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, 10))), lines, plan);
      const auto hall = [&] { create->NewRoom(level, UV(10, 10))->set_LimitOffset(20); };
      if (isHallFirst) hall();
      create->NewRoom(upper, UV(35, 10));
      if (!isHallFirst) hall();
    });
    AreasByType areas = areasOf(modelOf());
    // The open side is 20 wide and 10 high. Asked for first level boundaries, the model holds it
    // once for each of the two spaces, hence 400 below.
    EXPECT_NEAR(areas[gbXMLSurfaceType::SurfaceAir], 200, 1);
    EXPECT_NEAR(areas[gbXMLSurfaceType::InteriorWall], 0, 1);
    const auto options = New<EnergyAnalysisDetailModelOptions>();
    options->set_Tier(EnergyAnalysisDetailModelTier::FirstLevelBoundaries);
    EXPECT_NEAR(areasOf(EnergyAnalysisDetailModel::Create(document, options))[gbXMLSurfaceType::SurfaceAir], 400, 2)
        << "each space has its own";
    EXPECT_NEAR(areas[gbXMLSurfaceType::InteriorFloor], 200, 1);
    document->native().undo();
  }
}

TEST_F(HallsAndWells, EndAtTheGlassOverTheHoleInTheirRoof) {
  Ref<RoofType> glazing;
  for (const Ref<Element>& type : New<FilteredElementCollector>(document)->OfClass<RoofType>())
    if (type->get_Name() == String("Sloped glazing")) glazing = as<RoofType>(type);
  const Ref<FootPrintRoof> glass = changed([&] {
    newBox(level, 10);
    const Ref<Level> top = create->NewLevel(10), above = create->NewLevel(11);
    const auto roof = create->NewFootPrintRoof(rectangle(0, 0, kHouseWidth, kHouseDepth, 10), top, first<RoofType>(),
                                               New<ModelCurveArray>());
    document->Regenerate();
    // The hole is 10 by 8. The glass lies a foot higher and reaches 0.5 beyond it on each side, so
    // it measures 11 by 9.
    create->NewOpening(roof, rectangle(10, 5, 10, 8, 10), true);
    // The limit is far above everything, so it is the roof and the glass that end the room.
    create->NewRoom(level, UV(30, 10))->set_LimitOffset(30);
    return create->NewFootPrintRoof(rectangle(9.5, 4.5, 11, 9, 11), above, glazing, New<ModelCurveArray>());
  });
  const auto model = modelOf();
  EXPECT_FALSE(areasOf(model).contains(gbXMLSurfaceType::SurfaceAir));
  double open = 0;
  for (const auto& o : model->GetAnalyticalOpenings()) {
    open += o->GetPolyloop()->ComputeArea();
    EXPECT_EQ(o->get_OriginatingElementId().get_HostElementId(), glass->get_Id());
  }
  // The opening has the size of the hole, 80, not the 99 of the glass, although it is the glass
  // that it originates from.
  EXPECT_NEAR(open, 80, 0.1);
}

// Over hung ceilings, on a level of their own.
TEST_F(HallsAndWells, PlenumsEndUnderTheNextFloor) {
  for (const double height : {1.5, 2.5})
    for (const double limit : {height, 10.0}) {
      SCOPED_TRACE(std::to_string(height) + ", limit " + std::to_string(limit));
      const Ref<Phase> phase = document->get_Phases()->get_Item(1);
      const auto plenums = changed([&] {
        std::vector<Ref<Mechanical::Space>> made;
        // A room of 9, the plenum, and 1 for the slab above: 11.5 for a plenum of 1.5.
        const double storey = 9 + height + 1;
        for (int s = 0; s < 2; ++s) {
          const double z = s * storey;
          const Ref<Level> on = s == 0 ? level : create->NewLevel(z), upper = create->NewLevel(z + 9);
          newDeck({0, kHouseWidth, z}, on, false);
          newBox(on, storey);
          newDeck({0, kHouseWidth, z + 9, 0.1}, upper, false);
          create->NewSpace(on, phase, UV(10, 10))->set_LimitOffset(9);
          made.push_back(create->NewSpace(upper, phase, UV(10, 10)));
          made.back()->set_LimitOffset(limit);
        }
        newDeck({0, kHouseWidth, 2 * storey}, create->NewLevel(2 * storey), false);
        return made;
      });
      const auto model = modelOf();
      EXPECT_EQ(model->GetAnalyticalSpaces().size(), 4u);
      for (const auto& plenum : plenums) {
        EXPECT_NEAR(plenum->get_Volume(), 39.5 * 19.5 * height, 1);
        const auto space = spaceOf(model, plenum);
        ASSERT_TRUE(space);
        // Measured between the middles of the slabs: half of the 0.1 ceiling and half of the 1
        // foot slab are added, 0.05 + 0.5. For a height of 1.5 that is 800 times 2.05, or 1640.
        EXPECT_NEAR(space->get_AnalyticalVolume(), kHouseWidth * kHouseDepth * (height + 0.55), 1);
      }
      document->native().undo();
    }
}

}  // namespace
