// Buildings go out as IFC files, come in again and go out once more: what is built by chance, and the examples
// (Examples_test.cpp).
//   SEED=7 interface_tests --gtest_filter='IfcRounds*'      that building alone, and how it was built
//   ROUNDS=20 interface_tests --gtest_filter='IfcRounds*'   so many times as many
//   SUBJECTS="Networks Systems" ...                         of nothing else
#include "interface/testing/ifcRounds.h"
#include <iostream>
#include "engine/families/FamilyInstance.h"
#include "engine/framing/TrussElement.h"
#include "engine/openings/openings.h"
#include "engine/roofs/Roof.h"
#include "engine/rooms/RoomElem.h"
#include "engine/rooms/RoomSettings.h"
#include "engine/slabs/Floor.h"
#include "engine/slabs/SlabEditor.h"
#include "engine/walls/StackedWallType.h"
#include "engine/walls/VWall.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/framing/Truss.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/DB/rooms/Room.h"
#include "interface/testing/deeds.h"
#include "interface/testing/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

std::vector<std::string> Vantrel::Tarsil::changedInRounds(const Ref<ApplicationServices::Application>& application,
                                                          Ref<Document> document,
                                                          const Ref<IFCExportOptions>& options) {
  const std::string folder = testing::TempDir() + "rounds-" + std::to_string(getpid());
  std::filesystem::create_directories(folder);
  std::vector<std::string> changes;
  WrittenIfc before;
  for (int round = 0; round < 3; ++round) {
    const std::string file = "round " + std::to_string(round);
    document->Export(folder, file, options);
    const WrittenIfc now = WrittenIfc::read(folder + "/" + file + ".ifc");
    if (!now.isValid) changes.push_back("The file is not as the schema wants it.");
    const bool hasLooseDoors = std::ranges::any_of(
        before.all("IFCDOOR"), [](const auto& door) { return door.fills == 0; });  // they get walls, and cut them
    if (round > 1 || (round == 1 && !hasLooseDoors))
      for (const std::string& change : before.compare(now)) {
        // No project is without levels: it begins with those of its template, where the file has none
        if (round == 1 && before.all("IFCBUILDINGSTOREY").empty() && change.starts_with("another IFCBUILDINGSTOREY"))
          continue;
        changes.push_back((round > 1 ? "again: " : "") + change);
      }
    before = now;
    if (round < 2) document = application->OpenIFCDocument(folder + "/" + file + ".ifc");
  }
  if (!std::getenv("SEED")) std::filesystem::remove_all(folder);
  return changes;
}

TEST(IfcRounds, LeaveBuildingsAsTheyAre) {
  const char* const only = std::getenv("SEED");
  const std::set<std::string> wanted{"Walls",    "Roofs",    "Openings", "Curtains", "Rooms",  "Floors", "Families",
                                     "Elements", "Networks", "Systems",  "Circuits", "Spaces", "Edges",  "Framing"};
  std::vector<const Subject*> subjects = Subject::all();
  const char* const among = std::getenv("SUBJECTS");
  std::erase_if(subjects, [&](const Subject* s) {
    return among ? std::string_view(among).find(s->name) == std::string_view::npos : !wanted.contains(s->name);
  });
  for (int i = only ? std::atoi(only) : 1, end = only ? i + 1 : i + Vantrel::rounds(10); i < end; ++i) {
    SCOPED_TRACE("SEED=" + std::to_string(i));
    Doer d("metric/Default");
    d.begin(unsigned(i));
    const auto attempt = [&](const char* what, auto f) {
      if (only) std::cout << what << std::endl;
      try {
        d.changed(f);
      } catch (const Exceptions::ApplicationException&) {}  // it said why not
    };
    const auto any = [&] { return subjects[std::size_t(d.pick(int(subjects.size())))]; };
    for (int step = 0; step < 16; ++step) {
      const Subject* subject = any();
      if (step % 8 == 0) d.returnToFirstPlot();  // so that things meet
      if (step % 4 == 0) attempt(subject->name, [&] { subject->add(d); });
      const Deed& deed = subject->deeds[std::size_t(d.pick(int(subject->deeds.size())))];
      attempt(deed.name, [&] { deed.run(d); });
    }
    for (const std::string& change : changedInRounds(d.application, d.document)) ADD_FAILURE() << change;
  }
}

// Storeys that are called as others were in the template; eaves that are cut in each way, and floors whose corners
// somebody has lifted.
struct ShapesInRounds : TestModel {
  static std::vector<eng::geo::Curve> rectangle(double x, double y) {
    const eng::geo::Vec corners[]{{x, y, 0}, {x + 20, y, 0}, {x + 20, y + 16, 0}, {x, y + 16, 0}};
    return eng::geo::CurveLoop::polygon(corners).curves;
  }
};
TEST_F(ShapesInRounds, StayAsTheyAre) {
  eng::ADocument& model = document->native();
  changed([&] {
    level->set_Name("Level 2");
    eng::Level::create(model, 12);
    double x = 0;
    for (const auto cut : {EaveCutterType::PlumbCut, EaveCutterType::TwoCutPlumb, EaveCutterType::TwoCutSquare}) {
      std::vector<ElementId> sides;
      const auto& type = *model.only<eng::RoofAttributesBase>();
      const auto roof = model.edit(model.at<eng::ProfileRoof>(
          eng::ProfileRoof::create(model, rectangle(x += 30, 0), type, level->get_Id(), sides)));
      roof->eaveCut = cut;
      for (std::size_t i = 0; i<sides.size(); i += x> 60 ? 1 : 2) {  // gables and hips
        const auto side = model.edit(model.at<eng::FootprintCurve>(sides[i]));
        side->definesSlope = true, side->slope = 0.5;
      }
    }
    for (const int lifted : {1, 3}) {
      const auto& type = *model.only<eng::FloorAttributes>();
      const auto& floor = model.at<eng::Floor>(
          eng::Floor::create(model, rectangle(30 * lifted, 40), type, level->get_Id(), 0, false));
      model.edit(floor)->shape.isAwake = true;
      for (int i = 0; i < lifted; ++i)
        eng::SlabEditor::of(floor).setOffset(eng::SlabEditor::of(floor).getPoints()[std::size_t(i)].tag, 1 + i * 0.3);
    }
  });
  for (const std::string& change : changedInRounds(application, document)) ADD_FAILURE() << change;
}

// What others hide of a wall is not in the file, but follows from it.
TEST_F(ShapesInRounds, WallsAreWholeWhereOthersHideThem) {
  using eng::geo::Curve, eng::geo::Vec;
  eng::ADocument& model = document->native();
  changed([&] {
    const auto& type = *model.only<eng::WallType>();
    const auto add = [&](const eng::WallType& of, Vec from, Vec to, double foot, double height) {
      return eng::VWall::create(model, {Curve::line(from, to), height, foot}, of, level->get_Id(), false, false);
    };
    // A gable that ends at the side of a wall, at a sharp angle, and is higher than that
    add(type, {40, 45, 0}, {20, 35, 0}, 0, 10);
    const Vec corners[]{{30, 40, 0}, {15, 35, 0}, {15, 35, 10}, {22.5, 37.5, 15}, {30, 40, 10}};
    const auto gable = eng::VWall::planOf(eng::geo::CurveLoop::polygon(corners), unit(Vec{-1, 3, 0}));
    eng::VWall::create(model, *gable, type, level->get_Id(), false, false);
    // One that begins within a lower one, where both meet a third
    add(type, {130, 0, 0}, {130, 25, 0}, 0, 13);
    add(type, {130, 25, 0}, {100, 25, 0}, 0, 13);
    add(type, {130, 25, 0}, {100, 25, 0}, 10, 13);
    // A stack, flush on one side, that makes a sharp corner with a wall
    const auto thin = model.add<eng::WallType>();
    thin->name = "Thin wall", thin->layers = {{0.6, {}}};
    const auto stacked = model.add<eng::StackedWallType>();
    stacked->name = "Stack", stacked->tiers = {{type.id(), 3}, {thin->id()}};
    stacked->growing = 1, stacked->alignment = eng::WallLocationLine::FinishFaceInterior;
    add(*stacked, {235, 5, 0}, {200, 25, 0}, 0, 13);
    add(type, {205, 5, 0}, {235, 5, 0}, 0, 13);
    // One that begins higher than two others that form a corner, where it ends
    add(type, {675, 40, 0}, {655, 40, 0}, 0, 13);
    add(type, {655, 40, 0}, {655, 25, 0}, 0, 13);
    add(*stacked, {635, 30, 0}, {655, 40, 0}, 1.5, 12.5);
    // A gable of which a wall of the next storey leaves a slice
    const Vec sides[]{{705, 0, 0}, {700, 0, 0}, {700, 0, 15}, {702.5, 0, 22.5}, {705, 0, 15}};
    const auto slice = eng::VWall::planOf(eng::geo::CurveLoop::polygon(sides), {0, -1, 0});
    eng::VWall::create(model, *slice, type, level->get_Id(), false, false);
    add(type, {698.8, 0.67, 0}, {715, 0, 0}, 12, 13);
    // A door that reaches out of its wall
    const auto wall = newWall({300, 0, 0}, {320, 0, 0});
    model.edit(*eng::cast<eng::VWall>(&wall->native()))->height = 10;
    newDoor(wall, {310, 0, 3.5});
    // A hole in what its corner adds to a wall, and one that begins there
    for (const double x : {400.0, 440.0}) {
      const auto cut = newWall({x, 0, 0}, {x + 20, 0, 0});
      newWall({x + 20, 0, 0}, {x + 20, 15, 0});
      const double start = x > 400 ? 20 : 20.2;
      eng::WallRectOpening::create(model, *eng::cast<eng::VWall>(&cut->native()), eng::geo::Vec2{start, 2},
                                   eng::geo::Vec2{start + 3, 5});
    }
  });
  for (const std::string& change : changedInRounds(application, document)) ADD_FAILURE() << change;
}

// Holes stay as wide as they are, in the middle of a round wall and at its end.
TEST_F(ShapesInRounds, RoundWallsKeepTheirHoles) {
  using eng::geo::Curve, eng::geo::Vec;
  eng::ADocument& model = document->native();
  changed([&] {
    double x = 0;
    for (const double angle : {0.3, 1.5, 2.5, 3.5})
      for (const double start : {0.1, 0.5})
        for (const int way : {1, -1}) {
          x += 40;
          const auto at = [&](double turn, double z) {
            return Vec{x + 10 * std::cos(turn), way * 10 * std::sin(turn), z};
          };
          const ElementId wall = eng::VWall::create(model, {Curve::arc(at(0, 0), at(4.2, 0), at(2, 0)), 10, 0},
                                                    *model.only<eng::WallType>(), level->get_Id(), false, false);
          eng::WallRectOpening::create(model, model.at<eng::VWall>(wall), at(start, 2), at(start + angle, 6));
        }
  });
  for (const std::string& change : changedInRounds(application, document)) ADD_FAILURE() << change;
}

// Where a third wall ends in a corner of two, each keeps its part of it.
TEST_F(ShapesInRounds, ThirdWallsEndInCorners) {
  using eng::geo::Curve, eng::geo::Vec;
  eng::ADocument& model = document->native();
  changed([&] {
    const auto& type = *model.only<eng::WallType>();
    const auto thin = model.add<eng::WallType>();
    thin->name = "Partition", thin->layers = {{0.4, {}}};
    int number = 0;
    for (const Vec third : {Vec{12, -12, 0}, Vec{15, 0, 0}, Vec{0, -15, 0}, Vec{-12, 12, 0}, Vec{-12, 4, 0}})
      for (const int leader : {-1, 0, 1, 2})
        for (const int thinner : {-1, 0, 1, 2}) {
          const Vec corner{500 + 60.0 * (number % 20), 60.0 * (number / 20), 0},
              ends[]{corner + Vec{-15, 0, 0}, corner + Vec{0, 15, 0}, corner + third};
          ++number;
          for (int i = 0; i < 3; ++i) {
            const ElementId id = eng::VWall::create(model, {Curve::line(corner, ends[i]), 10, 0},
                                                    i == thinner ? *thin : type, level->get_Id(), false, false);
            if (i == leader) model.edit(model.at<eng::VWall>(id))->leading = 1;
          }
        }
  });
  for (const std::string& change : changedInRounds(application, document)) ADD_FAILURE() << change;
}

// One that begins a little beside the corner ends in it, too: maybe by way of one of the two.
TEST_F(ShapesInRounds, ThirdWallsBeginBesideCorners) {
  using eng::geo::Curve, eng::geo::Vec;
  eng::ADocument& model = document->native();
  changed([&] {
    const auto& type = *model.only<eng::WallType>();
    int number = 0;
    for (const Vec third : {Vec{12, -12, 0}, Vec{15, 0, 0}, Vec{0, -15, 0}, Vec{-12, 12, 0}})
      for (const double beside : {0.1, 0.3, 0.45, 0.6})
        for (const Vec way : {Vec{1, 0, 0}, Vec{0, 1, 0}, Vec{-1, 0, 0}, Vec{0, -1, 0}}) {
          const Vec corner{500 + 60.0 * (number % 16), 60.0 * (number / 16), 0}, start = corner + way * beside;
          ++number;
          for (const auto& [from, to] :
               {std::pair(corner, corner + Vec{-15, 0, 0}), {corner, corner + Vec{0, 15, 0}}, {start, start + third}})
            eng::VWall::create(model, {Curve::line(from, to), 10, 0}, type, level->get_Id(), false, false);
        }
  });
  for (const std::string& change : changedInRounds(application, document)) ADD_FAILURE() << change;
}

// Who goes through a corner is said of each storey alone, though all corners lie above each other.
TEST_F(ShapesInRounds, EachStoreyHasCornersOfItsOwn) {
  using eng::geo::Curve, eng::geo::Vec;
  eng::ADocument& model = document->native();
  changed([&] {
    const auto& type = *model.only<eng::WallType>();
    for (const int storey : {0, 1, 2}) {
      const double z = storey * 10;
      const ElementId levelId = storey ? eng::Level::create(model, z) : level->get_Id();
      const auto add = [&](Vec from, Vec to) {
        return eng::VWall::create(model, {Curve::line(from, to), 10, 0}, type, levelId, false, false);
      };
      const ElementId ends = add({500, 0, z}, {520, 0, z}), begins = add({520, 0, z}, {520, 15, z});
      if (storey < 2) model.edit(model.at<eng::VWall>(ends))->leading = 2;
      else model.edit(model.at<eng::VWall>(begins))->leading = 1;
    }
  });
  for (const std::string& change : changedInRounds(application, document)) ADD_FAILURE() << change;
}

// Where an opening takes a corner of it, or a part of a fold, the rest does not tell which points were lifted.
TEST_F(ShapesInRounds, FoldedFloorsHaveOpenings) {
  eng::ADocument& model = document->native();
  changed([&] {
    const auto& type = *model.only<eng::FloorAttributes>();
    double x = 500;
    const auto add = [&](double aside, double lift, bool isAcross) {
      const auto& floor = model.at<eng::Floor>(
          eng::Floor::create(model, rectangle(x, 0), type, level->get_Id(), 0, false));
      model.edit(floor)->shape.isAwake = true;
      if (lift != 0) eng::SlabEditor::of(floor).setOffset(eng::SlabEditor::of(floor).getPoints()[3].tag, lift);
      const eng::geo::Vec at{x + aside, 8 - aside, 0},
          corners[]{at, at + eng::geo::Vec{8, 0, 0}, at + eng::geo::Vec{8, 8, 0}, at + eng::geo::Vec{0, 8, 0}};
      eng::Opening::create(model, floor, eng::geo::CurveLoop::polygon(corners).curves, isAcross);
      x += 40;
    };
    for (const double lift : {0.0, -0.5})
      for (const bool isAcross : {false, true})
        for (const double aside : {0, 3, -2, -30})
          add(aside, lift, isAcross);  // in the corner, within, over it, outside
  });
  for (const std::string& change : changedInRounds(application, document)) ADD_FAILURE() << change;
}

// Of one type, whose members are others than the template has. The bottom chord of one truss follows a slab over it,
// and another one has a shorter top chord, which no profile can say.
TEST_F(ShapesInRounds, TrussesKeepTheirType) {
  using enum eng::BuiltInParameter;
  changed([&] {
    const auto load = [&](const char* family, const char* name) {
      Ref<FamilySymbol> type;
      document->LoadFamilySymbol(family, name, type);
      return type;
    };
    const Ref<FamilySymbol> chord = load("Steel tube", "6 in"), web = load("Steel tube", "4 in"),
                            type = load("Flat truss", "Flat truss");
    for (const auto& [parameter, member] : {std::pair(TRUSS_FAMILY_TOP_CHORD_STRUCTURAL_TYPES_PARAM, chord),
                                            {TRUSS_FAMILY_BOTTOM_CHORD_STRUCTURAL_TYPES_PARAM, chord},
                                            {TRUSS_FAMILY_VERT_WEB_STRUCTURAL_TYPES_PARAM, web},
                                            {TRUSS_FAMILY_DIAG_WEB_STRUCTURAL_TYPES_PARAM, web}})
      type->get_Parameter(parameter)->Set(member->get_Id());
    const auto create = document->get_Create();
    const auto add = [&](double y) {
      const XYZ from(500, y, 24), to(524, y, 24);
      const auto ground = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), from));
      return create->NewTruss(as<Structure::TrussType>(type), ground, Line::get_Bound(from, to));
    };
    add(0);
    const auto raised = New<CurveArray>();
    raised->Append(Line::get_Bound({500, 10, 40}, {524, 10, 40}));
    add(10)->SetProfile(New<CurveArray>(), raised);
    const auto& shorter = static_cast<const eng::TrussElement&>(add(20)->native());
    document->native().edit(shorter)->otherChordInset = 2;
  });
  for (const std::string& change : changedInRounds(application, document)) ADD_FAILURE() << change;
}

// Also where they are cut aslant, so that no outline tells how they stand.
TEST_F(ShapesInRounds, ColumnsKeepTheirTypeHoweverTheyAreTurned) {
  eng::ADocument& model = document->native();
  changed([&] {
    Ref<FamilySymbol> type;
    document->LoadFamilySymbol("Rectangular concrete column", "12 x 24 in", type);
    double x = 500;
    for (const double angle : {0.0, 0.5, eng::geo::kPi / 2, 3.5, -2.0})
      for (const bool isCut : {false, true}) {
        const auto& symbol = static_cast<const eng::FamilySymbol&>(type->native());
        const auto column = model.edit(model.at<eng::FamilyInstance>(eng::FamilyInstance::create(
            model, XYZ(x += 5, 0, 0), symbol, nullptr, level->get_Id(), eng::StructuralType::Column)));
        column->angle = angle;
        if (!isCut) continue;
        eng::Notch slant{.isAtEnd = true, .planes = {}};
        slant.planes.appendOne({XYZ(0.6, 0, 0.8), -1});
        column->ends.change([&](eng::MemberEnds& ends) { ends.notches.appendOne(slant); });
      }
  });
  for (const std::string& change : changedInRounds(application, document)) ADD_FAILURE() << change;
}

// Walls that go through three storeys are three in the file, and each stays as high as its own.
TEST_F(ShapesInRounds, WallsAreSplitByStoreys) {
  eng::ADocument& model = document->native();
  changed([&] {
    for (const double height : {10, 20}) eng::Level::create(model, height);
    const XYZ corners[]{{500, 0, 0}, {530, 0, 0}, {530, 20, 0}, {500, 20, 0}};
    for (std::size_t i = 0; i < 4; ++i) {
      const auto wall = newWall(corners[i], corners[(i + 1) % 4]);
      model.edit(*eng::cast<eng::VWall>(&wall->native()))->height = 32;
      if (i == 0) newDoor(wall, {510, 0, 0});
    }
    newWall({515, 0, 0}, {515, 20, 0});
  });
  const auto options = New<IFCExportOptions>();
  options->set_WallAndColumnSplitting(true);
  for (const std::string& change : changedInRounds(application, document, options)) ADD_FAILURE() << change;
  const std::string folder = testing::TempDir();
  EXPECT_TRUE(document->Export(folder, "storeys", options));
  std::multiset<long> heights;
  application->OpenIFCDocument(folder + "storeys.ifc")->native().each<eng::VWall>([&](const eng::VWall& wall) {
    heights.insert(std::lround(wall.height));
  });
  EXPECT_EQ(heights.count(10), 9u + 1);
  EXPECT_EQ(heights.count(12), 4u);
}

// What ends at a level, or under a floor or a beam that belongs to one, goes up with it. A garage beside the house that
// is as high as the rooms in it stays, and so does a partition that ends below the ceiling.
TEST_F(ShapesInRounds, StoreysCanBecomeHigher) {
  eng::ADocument& model = document->native();
  const auto load = [&](const char* family, const char* name) {
    Ref<FamilySymbol> type;
    document->LoadFamilySymbol(family, name, type);
    return type;
  };
  double under = 0, underBeam = 0;
  std::multiset<long> before, after;  // tops, in hundredths of a foot
  const auto expect = [&](double top, double rise) {
    before.insert(std::lround(top * 100)), after.insert(std::lround((top + rise) * 100));
  };
  changed([&] {
    const ElementId upper = eng::Level::create(model, 10);
    const auto& floor = model.at<eng::Floor>(
        eng::Floor::create(model, rectangle(500, 0), *model.only<eng::FloorAttributes>(), upper, 0, false));
    under = 10 - floor.getThickness();
    const auto beam = document->get_Create()->NewFamilyInstance(
        Line::get_Bound({600, 0, 10}, {620, 0, 10}), load("Timber beam", "6 x 12 in"),
        wrap<Level>(&model.at<eng::Level>(upper)), Structure::StructuralType::Beam);
    model.regenerate();
    underBeam = beam->native().getSideAt({610, 0, 0}, false)->origin.z;
    const struct {
      double x, y, top;
      bool goesUp;
    } walls[]{{500, 2, 10, true}, {500, 4, under, true}, {500, 6, 7, false}, {500, 8, under - 0.25, false},
              {540, 2, 10, true}, {540, 4, under, false}};
    for (const auto& [x, y, top, goesUp] : walls) {
      model.edit(*eng::cast<eng::VWall>(&newWall({x + 2, y, 0}, {x + 18, y, 0})->native()))->height = top;
      expect(top, goesUp);
    }
    const struct {
      XYZ at;
      double top;
      bool goesUp;
    } columns[]{{{510, 12, 0}, under, true}, {{550, 12, 0}, under, false}, {{610, 0, 0}, underBeam, true}};
    for (const auto& [at, top, goesUp] : columns) {
      const auto column = document->get_Create()->NewFamilyInstance(
          at, load("Rectangular concrete column", "12 x 24 in"), level, Structure::StructuralType::Column);
      model.edit(*eng::cast<eng::FamilyInstance>(&column->native()))->top = eng::TopLevel{level->get_Id(), top};
      expect(top, goesUp);
    }
  });
  const std::string folder = testing::TempDir(), name = "higher" + std::to_string(getpid());
  ASSERT_TRUE(document->Export(folder, name, New<IFCExportOptions>()));
  document = application->OpenIFCDocument(folder + name + ".ifc");
  std::filesystem::remove(folder + name + ".ifc");
  const auto tops = [&] {
    std::multiset<long> all;
    const auto add = [&](const eng::Element& e) { all.insert(std::lround(e.getExtent().max.z * 100)); };
    document->native().each<eng::VWall>(add);
    document->native().each<eng::FamilyInstance>([&](const eng::FamilyInstance& e) {
      if (e.top) add(e);
    });
    return all;
  };
  EXPECT_EQ(tops(), before);
  changed([&] {
    document->native().each<eng::Level>([&](const eng::Level& l) {
      if (l.elevation > 9) document->native().edit(l)->elevation = 11;
    });
  });
  EXPECT_EQ(tops(), after);
}

// Rooms that end at the ridge, with all that bounds them.
TEST_F(ShapesInRounds, AtticsHaveBoundaries) {
  eng::ADocument& model = document->native();
  changed([&] {
    eng::RoomSettings::set(model, eng::RoomSettings::getBoundaryLocation(model), true);
    int number = 0;
    for (const double width : {16.0, 17.3, 21.7}) {
      const double x = 500 + 50 * number++;
      const eng::geo::Vec low{x, 0, 0}, high{x + 20, width, 0},
          corners[]{low, {high.x, low.y, 0}, high, {low.x, high.y, 0}};
      for (std::size_t i = 0; i < 4; ++i)
        model
            .edit(*eng::cast<eng::VWall>(
                &newWall(eng::geo::toXYZ(corners[i]), eng::geo::toXYZ(corners[(i + 1) % 4]))->native()))
            ->height = 4;
      std::vector<ElementId> sides;
      const auto& roof = model.at<eng::ProfileRoof>(
          eng::ProfileRoof::create(model, eng::geo::CurveLoop::polygon(corners).curves,
                                   *model.only<eng::RoofAttributesBase>(), level->get_Id(), sides));
      model.edit(roof)->heightAboveLevel = 4;
      for (const std::size_t i : {0, 2}) {
        const auto side = model.edit(model.at<eng::FootprintCurve>(sides[i]));
        side->definesSlope = true, side->slope = 0.7;
      }
      const auto room = document->get_Create()->NewRoom(level, UV(x + 5, 5));
      model.edit(*eng::cast<eng::RoomElem>(&room->native()))->upperOffset = 30;
    }
  });
  const auto options = New<IFCExportOptions>();
  for (const int boundaries : {1, 2}) {
    options->set_SpaceBoundaryLevel(boundaries);
    for (const std::string& change : changedInRounds(application, document, options)) ADD_FAILURE() << change;
  }
  for (const std::string& line : host.journal) EXPECT_EQ(line.find("The IFC file is without"), line.npos) << line;
}
