// A drawing tells the truth after every change: what is told now is what would be told anew, and each note stands
// beside what it speaks of as before.
//   SEED=n begins with another house, ROUNDS=n tries n times as many.
#include <random>
#include "engine/dimensions/SpotElevation.h"
#include "engine/slabs/Floor.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/tags/IndependentTag.h"
#include "interface/testing/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Vantrel::rounds;

namespace {

// Two storeys of four walls, with doors, windows and a floor in each.
struct NotedHouse : TestModel {
  const Ref<Creation::Document> create = document->get_Create();
  // Decides where notes stand and what changes, so it must be seeded before build for SEED to
  // repeat a run.
  std::mt19937 random;
  std::vector<Ref<Level>> levels;
  std::vector<Ref<Wall>> walls;
  std::vector<Ref<FamilyInstance>> inserts;
  std::vector<Ref<Floor>> floors;
  std::vector<Ref<View>> views;
  std::vector<Ref<WallType>> types;
  // Either tag or spot is set and the other is null; of is the element it speaks of.
  struct Note {
    Ref<IndependentTag> tag;
    Ref<SpotDimension> spot;
    Ref<Element> of;
    XYZ beside{}, way{};  // so it stands beside what it speaks of; where the line of that leads
  };
  std::vector<Note> notes;

  int pick(int count) { return int(random() % unsigned(count)); }
  // Goes in thousandths of the range and never reaches most: some(-2, 2) gives -2 to 1.996 in
  // steps of 0.004.
  double some(double least, double most) { return least + (most - least) * pick(1000) / 1000; }

  // The model comes in one change and the marks and notes in the next, so the notes are set on
  // elements that are complete. remember comes last, as it needs both.
  void build() {
    changed([&] {
      const auto typeOf = [&](const char* name, std::vector<double> widths) {
        const auto type = as<WallType>(wallType->Duplicate(name));
        // Each layer gets a material of its own, "Brick 0" to "Brick 2", so a material tag can
        // tell which layer it points at.
        std::vector<Ref<CompoundStructureLayer>> layers;
        for (const double width : widths)
          layers.push_back(New<CompoundStructureLayer>(
              width, MaterialFunctionAssignment::Structure,
              Material::Create(document, std::string(name) + " " + std::to_string(layers.size()))));
        type->SetCompoundStructure(CompoundStructure::CreateSimpleCompoundStructure(layers));
        return type;
      };
      types = {typeOf("Brick", {0.4, 0.3, 0.6}), typeOf("Wood", {0.1, 0.7}), typeOf("Concrete", {0.8})};
      for (const double height : {10., 21.}) levels.push_back(create->NewLevel(height));
      for (const Ref<Level>& on : levels) {
        const double z = on->get_Elevation();
        const std::vector<XYZ> corners{{500, 300, z}, {530, 300, z}, {530, 320, z}, {500, 320, z}};
        floors.push_back(create->NewFloor(loopOf(corners), first<FloorType>(), on, false));
        for (std::size_t i = 0; i < 4; ++i) {
          const XYZ from = corners[i], to = corners[(i + 1) % 4];
          walls.push_back(create->NewWall(Line::get_Bound(from, to), types[0], on, 9, 0, false, false));
          // Two per wall: on one 30 long they stand at 7.5 on the level and at 21, one higher.
          for (const double part : {0.25, 0.7})
            inserts.push_back(create->NewFamilyInstance(from + (to - from) * part + XYZ(0, 0, part < 0.5 ? 0 : 1),
                                                        doorType, walls.back(), on,
                                                        Structure::StructuralType::NonStructural));
        }
      }
      auto& model = document->native();
      // A section that looks from y = 310 towards the far wall at 320: it takes in x from 491 to
      // 545, y from 310 to 340 and z from -5 to 45.
      const eng::geo::BoundedSpace box{{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {500, 310, 0}}, {-9, -5, -30}, {45, 45, 0}};
      views = {first<View>(), wrap<View>(model.find(eng::DBViewSection::create(model, box)))};
    });
    changed([&] {
      int number = 0;
      const auto mark = [&](const Ref<Element>& e) {
        e->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set(std::to_string(++number));
      };
      for (const Ref<FamilyInstance>& e : inserts) mark(e);
      for (const Ref<Wall>& wall : walls) mark(wall);
      // Gives 36 notes a view: 16 inserts, two for each of 8 walls, two for each of 2 floors. So
      // notes 36 to 71 in a message belong to the section.
      for (const Ref<View>& view : views) {
        for (const Ref<FamilyInstance>& e : inserts) addTag(view, e, placeOf(e, nullptr), TagMode::TM_ADDBY_CATEGORY);
        for (const Ref<Wall>& wall : walls) {
          const XYZ middle = as<LocationCurve>(wall->get_Location())->get_Curve()->Evaluate(0.5, true);
          addTag(view, wall, middle, TagMode::TM_ADDBY_CATEGORY);
          addTag(view, wall, middle + XYZ(0.1, 0.1, 1), TagMode::TM_ADDBY_MATERIAL);
        }
        for (const Ref<Floor>& floor : floors) {
          const XYZ at(some(505, 525), some(305, 315), floor->get_Level()->get_Elevation());
          const auto top = HostObjectUtils::GetTopFaces(floor)[0];
          addSpot(create->NewSpotElevation(view, top, at, at + XYZ(1, 1, 1), at + XYZ(3, 1, 1), at, true), floor);
          addSpot(create->NewSpotCoordinate(view, top, at, at + XYZ(1, 1, 1), at + XYZ(3, 1, 1), at, true), floor);
        }
      }
    });
    remember();
  }
  // Runs after build and at the end of wrong, so a change is measured against the state right
  // before it and a shift is told once.
  void remember() {
    for (Note& note : notes) note.beside = headOf(note) - placeOf(note.of, &note), note.way = wayOf(note.of);
  }
  // Zero for what has no line, such as an insert, so it never counts as turned.
  static XYZ wayOf(const Ref<Element>& e) {
    const auto line = as<LocationCurve>(e->get_Location());
    return line ? (line->get_Curve()->get_EndPoint(1) - line->get_Curve()->get_EndPoint(0)).Normalize() : XYZ();
  }
  void addTag(const Ref<View>& view, const Ref<Element>& e, const XYZ& at, TagMode mode) {
    const XYZ aside(some(-2, 2), some(-2, 2), some(0, 2));
    const bool isMaterial = mode == TagMode::TM_ADDBY_MATERIAL;
    notes.push_back(
        {create->NewTag(view, e, isMaterial, mode, TagOrientation::Horizontal, isMaterial ? at : at + aside), nullptr,
         e});
  }
  void addSpot(const Ref<SpotDimension>& spot, const Ref<Element>& e) { notes.push_back({nullptr, spot, e}); }

  static XYZ headOf(const Note& note) {
    return note.tag ? note.tag->get_TagHeadPosition()
                    : eng::XYZ(static_cast<const eng::SpotElevation&>(note.spot->native()).end);
  }
  // The point of an element beside which a note stands: of a wall, the nearest on its line.
  static XYZ placeOf(const Ref<Element>& e, const Note* note) {
    // A height is measured from its own point, not from the floor's.
    if (const auto spot = note ? note->spot : nullptr) return as<LocationPoint>(spot->get_Location())->get_Point();
    if (const auto point = as<LocationPoint>(e->get_Location())) return point->get_Point();
    // Only a wall gets this far, and note must not be null for it. A head at (516, 301.5, 11) by
    // the wall from (500, 300) to (530, 300) with its foot at 10 has its place at (516, 300, 10),
    // so beside is (0, 1.5, 1).
    const auto wall = as<Wall>(e);
    const auto line = as<LocationCurve>(wall->get_Location())->get_Curve();
    const double foot = static_cast<const eng::VWall&>(wall->native()).getFoot();
    const XYZ on = line->Project(headOf(*note))->get_XYZPoint();
    return {on.get_X(), on.get_Y(), foot};
  }

  // One change, as people make them.
  std::string change() {
    const auto wall = walls[std::size_t(pick(int(walls.size())))];
    const auto insert = inserts[std::size_t(pick(int(inserts.size())))];
    switch (pick(9)) {
      case 0: {
        const int i = pick(2);
        // The ranges keep the storeys in order and at least 9 apart, the height of a wall.
        levels[std::size_t(i)]->set_Elevation(i ? some(20, 24) : some(8, 11));
        return "a level";
      }
      case 1:
        insert->get_Parameter(BuiltInParameter::INSTANCE_SILL_HEIGHT_PARAM)->Set(some(0, 2));
        return "a sill";
      case 2: {
        const auto line = as<LocationCurve>(wall->get_Location());
        const XYZ from = line->get_Curve()->get_EndPoint(0), to = line->get_Curve()->get_EndPoint(1);
        // At right angles to the wall: for one along x this is (0, 1) times up to 2. Both ends
        // take the same step, so the new line keeps its direction and length.
        const XYZ aside = XYZ(from.get_Y() - to.get_Y(), to.get_X() - from.get_X(), 0).Normalize() * some(-2, 2);
        line->set_Curve(Line::get_Bound(from + aside, to + aside));
        return "the line of a wall";
      }
      case 3:
        wall->set_WallType(types[std::size_t(pick(3))]);
        return "the type of a wall";
      case 4: {
        const auto type = types[std::size_t(pick(3))];
        const auto structure = type->GetCompoundStructure();
        structure->SetLayerWidth(0, some(0.1, 0.9));
        structure->SetMaterialId(0, Material::Create(document, "M" + std::to_string(random())));
        type->SetCompoundStructure(structure);
        return "the layers of a type";
      }
      case 6: {
        // Doors and notes are not in the list, so they have to come along with their walls and
        // floors.
        std::vector<ElementId> all;
        for (const Ref<Wall>& w : walls) all.push_back(w->get_Id());
        for (const Ref<Floor>& f : floors) all.push_back(f->get_Id());
        ElementTransformUtils::MoveElements(document, all, {some(-50, 50), some(-50, 50), 0});
        return "the house, by hand";
      }
      case 7:
        insert->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set(std::to_string(random()));
        return "a mark";
      case 5:
        document->Move(wall, {some(-2, 2), some(-2, 2), 0});
        return "a wall, by hand";
      default:
        wall->get_Parameter(BuiltInParameter::WALL_BASE_OFFSET)->Set(some(-1, 1));
        return "the foot of a wall";
    }
  }

  // Opens a transaction of its own, so call it outside changed. Tags made anew live until the
  // rollback and are never part of the house.
  std::string wrong() {
    std::ostringstream all;
    Transaction anew(document, "Told anew");
    anew.Start();
    for (std::size_t i = 0; i < notes.size(); ++i) {
      const Note& note = notes[i];
      const XYZ off = headOf(note) - placeOf(note.of, &note) - note.beside;
      const bool isTurned = !wayOf(note.of).IsAlmostEqualTo(note.way);  // with a corner that has gone elsewhere
      // A note beside a turned wall turns with it: 2 away and turned by 0.1 radians, it shifts by
      // about 0.2. So half a unit is allowed there, and otherwise only rounding.
      if (off.GetLength() > (isTurned ? 0.5 : 1e-6))
        all << "  note " << i << (note.spot ? ", a height," : ", a tag,") << " of " << std::string(note.of->get_Name())
            << " stands " << off.get_X() << ", " << off.get_Y() << ", " << off.get_Z() << " beside its place\n";
      if (!note.tag) continue;
      const auto view = as<View>(document->get_Element(note.tag->get_OwnerViewId()));
      const bool isMaterial = note.tag->get_IsMaterialTag();
      // Same view, kind and element as the old tag. For a material the end of the leader chooses
      // what is named, for a category the head is enough.
      const auto other = create->NewTag(
          view, note.of, isMaterial, isMaterial ? TagMode::TM_ADDBY_MATERIAL : TagMode::TM_ADDBY_CATEGORY,
          TagOrientation::Horizontal, isMaterial ? note.tag->get_LeaderEnd() : note.tag->get_TagHeadPosition());
      if (other->get_TagText() != note.tag->get_TagText())
        all << "  note " << i << " says " << std::string(note.tag->get_TagText()) << ", a new one "
            << std::string(other->get_TagText()) << "\n";
    }
    // Comes before remember, which so reads the house as the next change will find it.
    anew.RollBack();
    remember();
    return all.str();
  }
};

TEST_F(NotedHouse, TellsTheTruthAfterEveryChange) {
  const unsigned first = std::getenv("SEED") ? unsigned(std::atoi(std::getenv("SEED"))) : 1;
  random.seed(first);
  build();
  // A fault that is there from the start would else be laid to the first change.
  ASSERT_EQ(wrong(), "");
  for (int i = 0; i < rounds(30); ++i) {
    std::string what;
    changed([&] { what = change(); });
    // Stops at the first fault, since later changes would start from notes that are already wrong.
    ASSERT_EQ(wrong(), "") << "SEED=" << first << ", change " << i << ": " << what;
  }
}

}  // namespace
