// What analyses cost: the energy model of a building, the zones of masses, and results on a floor. Each is measured in
// a small model and in a large one, and the program fails when one grows faster than the model.
#include "benchmarks/Project.h"
#include "engine/drawing/draw.h"
#include "engine/energy/EnergyModel.h"
#include "engine/families/Family.h"
#include "engine/masses/MassEnergyModel.h"
#include "engine/templates/family.h"
#include "engine/views/takeScene.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/energy/EnergyDataSettings.h"
#include "interface/DB/masses/MassEnergyAnalyticalModel.h"
#include "interface/DB/masses/MassInstanceUtils.h"
#include "interface/DB/results/FieldDomainPoints.h"
#include "interface/DB/results/FieldValues.h"
#include "interface/DB/results/SpatialFieldManager.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"

using namespace Analysis;

// Storeys of rooms, as wide and as deep as said, with floors between them and a roof: each room costs the same.
struct Offices : Project {
  static constexpr double kRoom = 12;
  // Makes storeys times wide times deep rooms: 7, 11 and 5 give 385. Walls run through the whole
  // building, so neighbouring rooms share them.
  Offices(eng::TarsilApplication& application, int storeys, int wide, int deep) : Project(application) {
    change([&] {
      for (int storey = 0; storey < storeys; ++storey) {
        const double z = storey * 10;
        // The lowest storey uses the level that the template brought; the others get a new one, 10
        // above the last.
        const Ref<Level> on = storey ? create->NewLevel(z) : level;
        const auto wall = [&](int x, int y, int toX, int toY) {
          create->NewWall(Line::get_Bound({x * kRoom, y * kRoom, z}, {toX * kRoom, toY * kRoom, z}), on, false);
        };
        for (int x = 0; x <= wide; ++x) wall(x, 0, x, deep);
        for (int y = 0; y <= deep; ++y) wall(0, y, wide, y);
        create->NewFloor(rectangle({0, 0, z}, wide * kRoom, deep * kRoom), nullptr, on, false);
        for (int x = 0; x < wide; ++x)
          for (int y = 0; y < deep; ++y) create->NewRoom(on, UV((x + 0.5) * kRoom, (y + 0.5) * kRoom));
      }
      // The roof is one more floor on a level of its own: at 70 for seven storeys.
      const double top = storeys * 10;
      create->NewFloor(rectangle({0, 0, top}, wide * kRoom, deep * kRoom), nullptr, create->NewLevel(top), false);
    });
    // Outside the transaction above, so that the building is committed before the energy model is
    // asked for. It can be measured only once for each building, as later calls find the rooms
    // already there.
    first = once([&] { ask(); });
  }
  double first = 0;  // which also finds the rooms
  void ask() const { keep(eng::EnergyModel::of(model, {}).surfaces.size()); }
};

struct Quarter : Project {  // masses of ten storeys
  std::vector<Ref<MassEnergyAnalyticalModel>> models;
  int turn = 0;
  Quarter(eng::TarsilApplication& application, int count) : Project(application) {
    // The mass is drawn in a family document of its own, which must be committed before it is
    // loaded into the project.
    eng::ADocument& drawn = application.newDocument();
    eng::Transaction t(drawn);
    t.start();
    eng::addFamilyContent(drawn, BuiltInCategory::OST_Mass);
    const Ref<Creation::FamilyItemFactory> factory = Document::of(drawn)->get_FamilyCreate();
    const auto profile = New<CurveArrArray>();
    profile->Append(rectangle({}, 60, 40));
    // A block of 60 by 40, 100 high, so that ten levels at a pitch of 10 cut it into ten storeys.
    factory->NewExtrusion(true, profile, factory->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), 100);
    t.commit();
    change([&] {
      const auto symbol = as<FamilySymbol>(*Document::of(drawn)->LoadFamily(document)->get_Symbols()->begin());
      const auto settings = EnergyDataSettings::GetFromDocument(document);
      // Comes before the masses are placed, since it is their analytical models that the
      // constructor collects at the end.
      settings->SetCreateAnalyticalModel(true);
      // The template's level counts as the first of the ten; the new ones stand at 10 to 90.
      std::vector<Ref<Level>> levels{level};
      for (int i = 1; i < 10; ++i) levels.push_back(create->NewLevel(i * 10));
      for (int i = 0; i < count; ++i) {
        // Forty masses to a row, with 20 free between them both ways: mass 85 stands at x = 400, y
        // = 120.
        const auto mass = create->NewFamilyInstance({i % 40 * 80.0, i / 40 * 60.0, 0}, symbol, level,
                                                    StructuralType::NonStructural);
        for (const Ref<Level>& on : levels)
          MassInstanceUtils::AddMassLevelDataToMassInstance(document, mass->get_Id(), on->get_Id());
      }
    });
    // Runs after the commit, when the analytical models are among the elements. changeOne() needs
    // at least one of them, as it divides by their number.
    model.elements().each(eng::classOf<eng::MassEnergyAnalyticalModel>(),
                          [&](const eng::Element& e) { models.push_back(wrap<MassEnergyAnalyticalModel>(&e)); });
  }
  void changeOne() {
    // Steps of seven spread the changes over the town: with ten models the turns take 7, 4, 1, 8
    // and so on.
    const Ref<MassEnergyAnalyticalModel>& some = models[std::size_t(++turn * 7) % models.size()];
    change([&] { some->set_MassZoneCoreOffset(5 + turn % 10); });
    // Asks for the zones after the change, so that the time includes having them ready again.
    keep(some->GetMassZoneIds().size());
  }
};

struct Heat : Project {  // that many values on a floor
  Ref<SpatialFieldManager> manager{};
  int primitive = 0;
  const int across;
  // The values form a square grid, so the number is rounded down to a square: 10,000 gives 100
  // each way, and 100,000 gives 316, which is 99,856 values.
  Heat(eng::TarsilApplication& application, int values) : Project(application), across(int(std::sqrt(values))) {
    change([&] {
      const auto floor = create->NewFloor(rectangle({}, 100, 100), nullptr, level, false);
      manager = SpatialFieldManager::CreateSpatialFieldManager(plan, 1);
      const auto options = New<Options>();
      // The face is handed on by its reference, which the geometry carries only when it is asked
      // for.
      options->set_ComputeReferences(true);
      // Looks for the face of the floor that points upwards; its primitive is the one that fill()
      // writes to.
      for (const Ref<GeometryObject>& shape : *floor->get_Geometry(options)->get_Objects())
        if (const auto solid = as<Solid>(shape))
          for (const Ref<Face>& face : solid->get_Faces())
            if (face->ComputeNormal({}).get_Z() > 0.9)
              primitive = manager->AddSpatialFieldPrimitive(face->get_Reference());
    });
  }
  // Only the transaction is timed; the places and values are prepared before it.
  double fill() {
    std::vector<UV> places;
    std::vector<Ref<ValueAtPoint>> values;
    for (int u = 0; u < across; ++u)
      for (int v = 0; v < across; ++v) {
        // The middle of each cell on the floor of 100 by 100: with 100 cells each way they run
        // from 0.5 to 99.5, never on the edge.
        places.push_back({(u + 0.5) * 100 / across, (v + 0.5) * 100 / across});
        // Stands at the same index as its place. The wave depends on u and v as parts of the
        // whole, so few and many values show the same picture.
        values.push_back(New<ValueAtPoint>(std::vector{std::sin(u * 9.0 / across) * std::cos(v * 7.0 / across)}));
      }
    return change([&] {
      manager->UpdateSpatialFieldPrimitive(primitive, New<FieldDomainPointsByUV>(places), New<FieldValues>(values));
    });
  }
  // Fills first but leaves that out of the time, which covers taking the scene and drawing it.
  double draw() {
    fill();
    return once([&] { keep(eng::draw(eng::takeScene(*model.only<eng::DBViewPlan>()), 150).width); });
  }
};

int main() {
  eng::TarsilApplication application;
  apiInitialise();
  {
    // The tower has eight times the storeys of the small building, the hall about eight times its
    // rooms on one storey. A limit of ten therefore allows for growth in proportion and little
    // more.
    Offices small(application, 7, 11, 5), tower(application, 56, 11, 5), wide(application, 1, 62, 50);
    // The first times were taken in the constructors and cannot be repeated, so the two functions
    // just hand over the stored numbers, in a single run.
    const auto isOnce = [](const char* what, double many, double few) {
      compareTimes(
          what, 10, 1, [&] { return many; }, [&] { return few; });
    };
    isOnce("first energy model of a tower with 3,080 rooms, against 385", tower.first, small.first);
    isOnce("first energy model of a hall with 3,100 rooms, against 385", wide.first, small.first);
    compare(
        "energy model of a tower with 3,080 rooms, against 385", 10, 9, [&] { tower.ask(); }, [&] { small.ask(); });
    compare(
        "energy model of a hall with 3,100 rooms, against 385", 10, 9, [&] { wide.ask(); }, [&] { small.ask(); });
  }
  {
    Heat few(application, 10'000), many(application, 100'000);
    compareTimes(
        "give 100,000 values to a floor, against 10,000", 12, 5, [&] { return many.fill(); },
        [&] { return few.fill(); });
    compareTimes(
        "draw 100,000 values, against 10,000", 12, 5, [&] { return many.draw(); }, [&] { return few.draw(); });
  }
  Quarter one(application, 10), town(application, 1000);
  // The limit is 2 although there are a hundred times as many masses: a change to one must not
  // depend on the others.
  compare(
      "another core for one of 1,000 masses, against 10", 2, 21, [&] { town.changeOne(); }, [&] { one.changeOne(); });
  // Also fails when a transaction could not be committed, since change() counts into beyond too.
  return beyond > 0;
}
