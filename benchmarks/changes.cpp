// What every single change costs among ten walls, and among a million: each setter of the interface, which the tests
// list, and what makes elements. Each is a transaction of its own and undone again. The program fails when one grows
// with the model.
//   bench_changes [part of a name]
#include <cstring>
#include "benchmarks/ratios.h"
#include "engine/walls/VWall.h"
#include "interface/core/Call.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/FailingSetters_test.cpp"

struct Changes : FailingSetters {
  void TestBody() override {}

  // On a storey of their own, of a type of their own, each with room around it: no change concerns them.
  void surround(int walls) {
    constexpr double kStorey = 500;
    eng::ADocument& model = document->native();
    model.setUndoLimit(3);
    eng::Transaction t(model);
    t.start();
    const auto type = model.add<eng::WallType>();
    type->layers = {{0.5, {}}};
    const auto storey = model.add<eng::Level>();
    storey->elevation = kStorey;
    for (int i = 0; i < walls; ++i) {
      const eng::geo::Vec from{10'000 + i % 1000 * 12.0, i / 1000 * 12.0, kStorey};
      const auto w = model.add<eng::VWall>();
      w->axis = eng::geo::Curve::line(from, from + eng::geo::Vec{8, 0, 0});
      w->typeId = type->id();
      w->levelId = storey->id();
    }
    t.commit();
  }

  Ref<Line> line() const { return Line::get_Bound({0, 600, 0}, {9, 600, 0}); }
  const std::vector<Setter> makers = {
      {"NewWall", [&] { create->NewWall(line(), level, false); }},
      {"NewFamilyInstance",
       [&] {
         newDoor(loose, {4, 120, 0});
       }},
      {"NewFloor", [&] { create->NewFloor(square(100), true); }},
      {"NewFootPrintRoof",
       [&] { create->NewFootPrintRoof(square(100), level, first<RoofType>(), New<ModelCurveArray>()); }},
      {"NewOpening", [&] { create->NewOpening(loose, XYZ(2, 120, 2), XYZ(4, 120, 5)); }},
      {"NewGrid", [&] { create->NewGrid(line()); }},
      {"NewLevel", [&] { create->NewLevel(120); }},
      {"NewReferencePlane",
       [&] {
         create->NewReferencePlane({9, 0, 0}, {}, {0, 0, 1}, nullptr);
       }},
      {"NewSketchPlane", [&] { create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, 7))); }},
      {"NewModelCurve", [&] { create->NewModelCurve(line(), drawn->get_SketchPlane()); }},
      {"NewDetailCurve", [&] { create->NewDetailCurve(view, line()); }},
      {"NewDimension",
       [&] {
         newChain({70, 80});
       }},
      {"NewSpotElevation", [&] { create->NewSpotElevation(view, New<Reference>(level), {}, {}, {}, {}, false); }},
      {"NewTag", [&] { create->NewTag(view, wall, true, TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal, {}); }},
      {"NewTextNote",
       [&] {
         create->NewTextNote(view, {}, {1, 0, 0}, {0, 1, 0}, 0, TextAlignFlags::TEF_ALIGN_LEFT, "Note");
       }},
      {"NewRoom", [&] { create->NewRoom(level, UV(900, 0)); }},
      {"NewRoomTag", [&] { create->NewRoomTag(room, UV(500, 0), nullptr); }},
      {"NewSpace", [&] { create->NewSpace(level, UV(900, 0)); }},
      {"NewZone", [&] { create->NewZone(level, office->get_Zone()->get_Phase()); }},
      {"NewViewPlan", [&] { create->NewViewPlan("Another", level, ViewPlanType::FloorPlan); }},
      {"NewViewDrafting", [&] { create->NewViewDrafting(); }},
      {"NewViewSheet", [&] { create->NewViewSheet(nullptr); }},
      {"NewGroup", [&] { create->NewGroup(onlyWall()); }},
      {"Array", [&] { document->Array(loose, 3, false, XYZ(0, 50, 0)); }},
      {"AssemblyInstance.Create",
       [&] { AssemblyInstance::Create(document, {wall->get_Id()}, BuiltInCategory::OST_Walls); }},
      {"PartUtils.CreateParts", [&] { PartUtils::CreateParts(document, {wall->get_Id()}); }},
      {"Materials.AddGeneric", [&] { materials->AddGeneric("Lime"); }},
      {"ElementType.Duplicate", [&] { wallType->Duplicate("Yet another"); }},
      {"Delete", [&] { document->Delete(std::vector{corner->get_Id()}); }},
      {"Delete a type", [&] { document->Delete(std::vector{thin->get_Id()}); }},
      {"MoveElement",
       [&] {
         ElementTransformUtils::MoveElement(document, corner->get_Id(), {0, 1, 0});
       }},
      {"CopyElement",
       [&] {
         ElementTransformUtils::CopyElement(document, corner->get_Id(), {0, 600, 0});
       }},
      {"RotateElement",
       [&] {
         ElementTransformUtils::RotateElement(document, loose->get_Id(), Line::get_Bound({}, {0, 0, 1}), 0.1);
       }},
  };
};

int main(int argc, char** argv) {
  constexpr int kSizes[] = {10, 1000, 100'000, 1'000'000}, kRounds = 15;
  constexpr double kLimit = 3, kNoise = 2;  // us: what is that fast need not be compared
  std::vector<std::string> names;
  std::vector<std::vector<double>> best;  // by size, then by change
  for (const int size : kSizes) {
    Changes all;
    all.surround(size);
    names.clear();
    best.emplace_back();
    for (const auto* table : {&all.makers, &all.setters})
      for (const auto& [name, make] : *table) {
        if (argc > 1 && !std::strstr(name, argv[1])) continue;
        double least = 1e9;
        for (int round = 0; round < kRounds; ++round) {
          Transaction t(all.document, name);
          least = std::min(least, once([&] {
                             t.Start();
                             make();
                             t.Commit();
                           }));
          all.document->native().undo();
        }
        names.push_back(name);
        best.back().push_back(least * 1000);
      }
  }
  std::printf("%-60s", "among so many walls");
  for (const int size : kSizes) std::printf(" %10d", size);
  std::printf("   (us, the best of %d)\n", kRounds);
  for (std::size_t i = 0; i < names.size(); ++i) {
    std::printf("%-60s", names[i].c_str());
    for (const auto& times : best) std::printf(" %10.1f", times[i]);
    const double growth = (best.back()[i] + kNoise) / (best.front()[i] + kNoise);
    std::printf("   ratio %5.2f%s\n", growth, growth > kLimit ? "   BEYOND" : "");
    beyond += growth > kLimit;
  }
  return beyond > 0;
}
