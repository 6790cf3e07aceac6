// Houses whose storeys differ: floors that slope, have steps or consist of several slabs, ceilings at any height, rooms
// that were left lower than their storey. What their energy models hold follows from the drawn lines.
#include <cmath>
#include <map>
#include <random>
#include "engine/slabs/Floor.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/energy/EnergyAnalysisDetailModel.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/rooms/Room.h"
#include "interface/testing/familyModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Analysis;

namespace {

constexpr double kHouseWidth = 40, kHouseDepth = 20;

struct Deck {  // a slab from one wall to the other, between two places along the house
  double from, to, top, thickness = 1, slope = 0;
  double middleAt(double x) const { return top + slope * (x - from) - thickness / 2 * std::hypot(1, slope); }
};
struct DrawnStorey {
  double foot;
  std::vector<Deck> decks{{0, kHouseWidth, foot}};
  std::vector<double> walls{};    // inner ones
  std::vector<double> ceilings{};  // of each room, above the foot; 0: it has none
  double limit = 10;
  double middleAt(double x) const {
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

struct DrawnHouse {
  std::vector<DrawnStorey> storeys;  // the last one is the roof
  std::string text() const {
    std::string all;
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
  DrawnSums sums() const {
    using enum gbXMLSurfaceType;
    DrawnSums sums;
    for (std::size_t s = 0; s < storeys.size(); ++s) {
      const DrawnStorey& own = storeys[s];
      for (const Deck& d : own.decks)
        sums.areas[s == 0 ? SlabOnGrade : s + 1 == storeys.size() ? Roof : InteriorFloor] +=
            (d.to - d.from) * kHouseDepth * std::hypot(1, d.slope);
      for (std::size_t i = 1; i < own.decks.size(); ++i) {
        const double step = own.decks[i].middleAt(own.decks[i].from) - own.decks[i - 1].middleAt(own.decks[i].from);
        if (std::abs(step) > 0.01) sums.areas[InteriorWall] += std::abs(step) * kHouseDepth;
      }
      if (s + 1 == storeys.size()) break;
      const auto heightAt = [&](double x) { return storeys[s + 1].middleAt(x) - own.middleAt(x); };
      std::vector<double> places{0, kHouseWidth};  // between which heights are linear
      places.insert(places.end(), own.walls.begin(), own.walls.end());
      for (const DrawnStorey* at : {&own, &storeys[s + 1]})
        for (const Deck& d : at->decks) places.push_back(d.to);
      std::ranges::sort(places);
      sums.volumes.push_back(0);
      for (std::size_t i = 1; i < places.size(); ++i) {
        const double width = places[i] - places[i - 1];
        if (width > 0) {
          const double face = width * heightAt((places[i] + places[i - 1]) / 2);
          sums.volumes.back() += face * kHouseDepth;
          sums.areas[ExteriorWall] += 2 * face;
        }
        if (std::ranges::count(own.walls, places[i]) && width > 0) {
          sums.volumes.push_back(0);
          sums.areas[InteriorWall] += kHouseDepth * heightAt(places[i]);
        }
      }
      sums.areas[ExteriorWall] += kHouseDepth * (heightAt(0) + heightAt(kHouseWidth));
    }
    return sums;
  }
};

struct DifferentStoreys : FamilyModel {
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<FloorType> floorType = first<FloorType>();
  std::map<long, Ref<FloorType>> types;  // by hundredths of their thickness

  DifferentStoreys() {
    changed([&] { setThickness(wallType, 0.5); });
  }
  static void setThickness(const Ref<HostObjAttributes>& type, double feet) {
    type->SetCompoundStructure(CompoundStructure::CreateSingleLayerCompoundStructure(
        MaterialFunctionAssignment::Structure, feet, ElementId()));
  }
  Ref<FloorType> floorOf(double feet) {
    Ref<FloorType>& type = types[std::lround(feet * 100)];
    if (!type) {
      type = as<FloorType>(floorType->Duplicate("Floor " + std::to_string(feet)));
      setThickness(type, feet);
    }
    return type;
  }
  static Ref<CurveArray> rectangle(double x, double y, double width, double depth, double z = 0) {
    return loopOf({{x, y, z}, {x + width, y, z}, {x + width, y + depth, z}, {x, y + depth, z}});
  }
  Ref<Floor> newDeck(const Deck& d, const Ref<Level>& on, bool isMirrored) {
    const double z = on->get_Elevation(), x = isMirrored ? kHouseWidth - d.to : d.from;
    const auto outline = rectangle(x, 0, d.to - d.from, kHouseDepth, z);
    const auto at = [&](double along) { return XYZ(isMirrored ? kHouseWidth - along : along, kHouseDepth / 2, z); };
    const Ref<Floor> deck = d.slope == 0 ? create->NewFloor(outline, floorOf(d.thickness), on, false)
                                         : create->NewSlab(outline, on, Line::get_Bound(at(d.from), at(d.to)),
                                                           std::atan(d.slope), false);
    if (d.slope != 0) deck->set_FloorType(floorOf(d.thickness));
    deck->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(d.top - z);
    return deck;
  }
  std::vector<Ref<Architecture::Room>> draw(const DrawnHouse& house, bool isMirrored) {
    std::vector<Ref<Architecture::Room>> rooms;
    for (std::size_t s = 0; s < house.storeys.size(); ++s) {
      const DrawnStorey& storey = house.storeys[s];
      const double z = storey.foot;
      const Ref<Level> on = z == 0 ? level : create->NewLevel(z);
      for (const Deck& d : storey.decks) newDeck(d, on, isMirrored);
      if (s + 1 == house.storeys.size()) break;
      const double height = house.storeys[s + 1].foot - z;
      const auto wall = [&](const XYZ& from, const XYZ& to) {
        create->NewWall(Line::get_Bound(from, to), wallType, on, height, 0, false, false);
      };
      const XYZ corners[]{{0, 0, z}, {kHouseWidth, 0, z}, {kHouseWidth, kHouseDepth, z}, {0, kHouseDepth, z}};
      for (int i = 0; i < 4; ++i) wall(corners[i], corners[(i + 1) % 4]);
      double from = 0;
      for (std::size_t i = 0; i <= storey.walls.size(); ++i) {
        const double to = i < storey.walls.size() ? storey.walls[i] : kHouseWidth;
        const auto at = [&](double x) { return isMirrored ? kHouseWidth - x : x; };
        if (to < kHouseWidth) wall({at(to), 0, z}, {at(to), kHouseDepth, z});
        if (i < storey.ceilings.size() && storey.ceilings[i] > 0)
          newDeck({from, to, z + storey.ceilings[i] + 0.1, 0.1}, on, isMirrored);
        rooms.push_back(create->NewRoom(on, UV(at((from + to) / 2), 3)));
        rooms.back()->set_LimitOffset(storey.limit);
        from = to;
      }
    }
    return rooms;
  }
  void expectSums(const DrawnSums& sums, const std::vector<Ref<Architecture::Room>>& rooms) {
    const auto model = EnergyAnalysisDetailModel::Create(document, New<EnergyAnalysisDetailModelOptions>());
    AreasByType areas;
    for (const auto& s : model->GetAnalyticalSurfaces()) areas[s->get_Type()] += s->GetPolyloop()->ComputeArea();
    for (const auto& [type, area] : sums.areas) EXPECT_NEAR(areas[type], area, 0.1 + 1e-3 * area) << "type " << int(type);
    for (const auto& [type, area] : areas) EXPECT_TRUE(sums.areas.contains(type)) << "type " << int(type) << ": " << area;
    EXPECT_EQ(model->GetAnalyticalShadingSurfaces().size(), 0u);
    EXPECT_EQ(model->GetAnalyticalSpaces().size(), rooms.size());
    for (const auto& space : model->GetAnalyticalSpaces()) {
      const auto number = std::ranges::find(rooms, space->get_SpatialElementId(), &Element::get_Id) - rooms.begin();
      EXPECT_NEAR(space->get_AnalyticalVolume(), sums.volumes[std::size_t(number)], 1) << "room " << number;
      XYZ sum;
      for (const auto& s : space->GetAnalyticalSurfaces()) {
        const bool isOwn = s->GetAnalyticalSpace()->get_SpatialElementId() == space->get_SpatialElementId();
        sum = sum + s->get_Normal() * (s->GetPolyloop()->ComputeArea() * (isOwn ? 1 : -1));
      }
      EXPECT_NEAR(sum.GetLength(), 0, 0.05) << "room " << number;
    }
  }
};

DrawnHouse randomStoreys(int seed) {
  std::mt19937 random{unsigned(seed)};
  const auto between = [&](double low, double high) {
    return std::round((low + (high - low) * double(random()) / double(std::mt19937::max())) * 8) / 8;
  };
  const auto isTrue = [&](double share) { return double(random()) < share * double(std::mt19937::max()); };
  DrawnHouse house;
  double foot = 0;
  for (int s = 0; s < 4; ++s) {
    DrawnStorey storey{foot};
    storey.decks[0].thickness = between(0.5, 1.5);
    if (s > 0 && s < 3) {
      if (isTrue(0.4)) storey.decks[0].slope = between(-1, 1) / kHouseWidth;
      if (isTrue(0.4)) {
        const double at = between(6, kHouseWidth - 6);
        storey.decks[0].to = at;
        storey.decks.push_back({at, kHouseWidth, foot + (isTrue(0.5) ? between(-1.5, 0) : 0), between(0.5, 1.5)});
      }
    }
    const double height = between(10.5, 16);
    if (isTrue(0.5)) storey.walls.push_back(between(8, kHouseWidth - 8) + 0.3);
    for (std::size_t i = 0; i <= storey.walls.size(); ++i)
      storey.ceilings.push_back(isTrue(0.4) ? between(6, height - 3.2) : 0);
    storey.limit = isTrue(0.5) ? 10 : height;
    house.storeys.push_back(storey);
    foot += height;
  }
  return house;
}

TEST_F(DifferentStoreys, MeetInTheFloorBetweenThem) {
  for (int seed = 0; seed < Vantrel::rounds(15); ++seed) {
    const DrawnHouse house = randomStoreys(seed);
    for (const bool isMirrored : {false, true}) {
      SCOPED_TRACE("seed " + std::to_string(seed) + (isMirrored ? ", mirrored" : "") + house.text());
      const auto rooms = changed([&] { return draw(house, isMirrored); });
      expectSums(house.sums(), rooms);
      document->native().undo();
      types.clear();
    }
    if (HasFailure() && !getenv("ALL")) return;
  }
}

}  // namespace
