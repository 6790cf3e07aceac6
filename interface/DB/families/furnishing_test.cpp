// Each family of the library stands on each of three storeys, whichever member places it there, and is as large as its
// type says.
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/extent.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Creation::FamilyInstanceCreationData;
using Structure::StructuralType;

namespace furnishing {

// What one level offers to stand on, made together by newStorey and handed to each Way, which
// picks the host it needs.
struct Storey {
  Ref<Level> level;
  Ref<Element> wall, floor;
  Ref<Reference> ground;  // the floor's upper face
};
// Matches families to ways of placing: the test derives one from the family's category and runs
// the ways that carry the same one.
enum class Stand { Free, InWall, AlongLine };
static constexpr auto kFree = StructuralType::NonStructural;

using Factory = Ref<Creation::Document>;
// Sends a batch of one through the bulk call and takes the single instance out of the set that
// comes back.
static Ref<FamilyInstance> amongMany(const Factory& f, const Ref<FamilyInstanceCreationData>& data) {
  return as<FamilyInstance>(*f->NewFamilyInstances({data})->begin());
}
// Runs along x, which the test relies on when it reorders the extents of a beam.
static Ref<Line> lineFrom(const XYZ& at) { return Line::get_Bound(at, at + XYZ(10, 0, 0)); }

using Type = Ref<FamilySymbol>;
// One overload of the creation interface, with the name that a failure prints.
struct Way {
  const char* name;
  Stand stand;
  Ref<FamilyInstance> (*place)(const Factory& f, const XYZ& at, const Type& type, const Storey& on);
};
// The row's expression may use f, at, t and on, the parameters of the lambda. The lambda captures
// nothing, and so converts to the plain function pointer that Way::place is.
#define WAY(name, stand, ...)                                                                                        \
  {                                                                                                                  \
    name, Stand::stand, [](const Factory& f, const XYZ& at, const Type& t, const Storey& on) { return __VA_ARGS__; } \
  }
// The first two rows pass the same level; the cast to Ref<Element> in the second selects the
// overload that takes a host. A new row is run for each family type of its Stand without further
// changes.
static const Way ways[] = {
    WAY("on a level", Free, f->NewFamilyInstance(at, t, on.level, kFree)),
    WAY("on a level as its host", Free, f->NewFamilyInstance(at, t, Ref<Element>(on.level), kFree)),
    WAY("on a floor", Free, f->NewFamilyInstance(at, t, on.floor, kFree)),
    WAY("on a floor of a level", Free, f->NewFamilyInstance(at, t, on.floor, on.level, kFree)),
    WAY("turned on a floor", Free, f->NewFamilyInstance(at, t, XYZ(1, 0, 0), on.floor, kFree)),
    WAY("on a face", Free, f->NewFamilyInstance(on.ground, at, XYZ(1, 0, 0), t)),
    WAY("among many", Free, amongMany(f, New<FamilyInstanceCreationData>(at, t, on.level, kFree))),
    WAY("in a wall", InWall, f->NewFamilyInstance(at, t, on.wall, kFree)),
    WAY("in a wall on a level", InWall, f->NewFamilyInstance(at, t, on.wall, on.level, kFree)),
    WAY("turned in a wall", InWall, f->NewFamilyInstance(at, t, XYZ(1, 0, 0), on.wall, kFree)),
    WAY("among many in walls", InWall, amongMany(f, New<FamilyInstanceCreationData>(at, t, on.wall, on.level, kFree))),
    WAY("along a line", AlongLine, f->NewFamilyInstance(lineFrom(at), t, on.level, StructuralType::Beam)),
};
#undef WAY

// How far those reach above their level whose types tell a width and a depth alone.
struct Height {
  // Both numbers are nominal sizes of two separate libraries, not conversions of each other: 22
  // inches are 558.8 mm, but the metric bath is 560 high.
  const char* family;
  double inches, millimetres;
};
// The footing has 0 because its top lies level with the storey and its body below.
static constexpr Height heights[] = {{"Bath", 22, 560},         {"Bed", 24, 600},          {"Boiler", 62, 1550},
                                     {"Chair", 33, 830},        {"Desk", 29.5, 740},       {"Kitchen unit", 36, 910},
                                     {"Radiator", 24, 600},     {"Sink unit", 36, 910},    {"Table", 29.5, 740},
                                     {"Toilet", 32, 800},       {"Wash basin", 34, 850},   {"Water heater", 56, 1400},
                                     {"Air handler", 50, 1250}, {"Switchboard", 90, 2250}, {"Isolated footing", 0, 0}};

struct Furnishing : TestModel {
  // Has to run inside changed, as it edits the document. The wall runs along y = 500 from x = 500
  // to 540 and the floor fills the square from 500 to 540, so the test's points (520, 500) and
  // (520, 520) fall in the middle of each.
  Storey newStorey(double height) {
    const auto create = document->get_Create();
    Storey s{create->NewLevel(height), {}, {}, {}};
    s.wall = create->NewWall(Line::get_Bound({500, 500, height}, {540, 500, height}), s.level, false);
    const XYZ corners[]{{500, 500, height}, {540, 500, height}, {540, 540, height}, {500, 540, height}};
    const auto type = wrap<FloorType>(document->native().only<eng::FloorAttributes>());
    s.floor = create->NewFloor(loopOf({std::begin(corners), std::end(corners)}), type, s.level, false);
    // The face is read from a floor made in this same change, so the document is regenerated
    // before its top is asked for.
    document->Regenerate();
    s.ground = HostObjectUtils::GetTopFaces(as<HostObject>(s.floor)).front();
    return s;
  }
};

// Goes through both default templates, and in each places every type that has a body in each
// suitable way on each storey. It then compares position, volume and size with what the type's
// name and the table of heights say.
TEST_F(Furnishing, StandsOnItsStoreyWhoeverPlacesIt) {
  int count = 0;
  for (const bool isMetric : {false, true}) {
    document = application->NewProjectDocument(isMetric ? "metric/Default" : "Default");
    // Turns the numbers of type names into the feet of the model: 36 inches become 3, and 910 mm
    // become about 2.986.
    const double unit = isMetric ? 1 / 304.8 : 1.0 / 12;
    std::vector<Storey> storeys;
    changed([&] {
      // No storey lies at 0, so a point given with z = 0 differs from each foot, and the check of
      // the location proves that the instance was raised to its level.
      for (const double height : {500.0, 512.0, 524.0}) storeys.push_back(newStorey(height));
    });
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<FamilySymbol>()) {
      const auto type = as<FamilySymbol>(e);
      const std::string name = type->get_Family()->get_Name();
      const auto& family = static_cast<const eng::Family&>(type->get_Family()->native());
      using enum BuiltInCategory;
      if (!family.definition || family.is2d() || family.category == OST_Truss) continue;
      const bool isInWall = family.category == OST_Doors || family.category == OST_Windows;
      const Stand stand = isInWall                                   ? Stand::InWall
                          : family.category == OST_StructuralFraming ? Stand::AlongLine
                                                                     : Stand::Free;
      double width = 0, depth = 0, height = 0;
      // Numbers that the name does not give stay 0, and a size of 0 is not checked below. A name
      // that begins with no number therefore leaves all three unchecked.
      std::sscanf(type->get_Name().c_str(), "%lf x %lf x %lf", &width, &depth, &height);
      // Doors and windows name width and height. For "36 x 84" the scan puts 84 into depth; after
      // the swap height is 84 and depth is 0, so the thickness is not checked.
      if (isInWall) std::swap(depth, height);
      for (const Way& way : ways)
        for (const Storey& storey : storeys)
          for (const bool isInPlan : {false, true}) {  // z = 0: a point of the plan
            if (way.stand != stand || (isInPlan && stand == Stand::AlongLine)) continue;
            SCOPED_TRACE(name + ": " + std::string(type->get_Name()) + " " + way.name + (isInPlan ? " in plan" : ""));
            const double foot = storey.level->get_Elevation();
            // Each placement is a change of its own that also deletes the instance, so the next
            // one finds the same spot empty. The checks are EXPECT and not ASSERT, so that a
            // failure still reaches the deletion.
            changed([&] {
              const XYZ at(520, isInWall ? 500 : 520, isInPlan ? 0 : foot);
              const Ref<FamilyInstance> placed = way.place(document->get_Create(), at, type, storey);
              const auto& native = static_cast<const eng::FamilyInstance&>(placed->native());
              EXPECT_NEAR(native.getLocation().get_Z(), foot, 1e-6);
              EXPECT_GT(native.getVolume(), 1e-5);
              eng::geo::Extent around;
              around.add(*native.getGeometry());
              eng::geo::Vec size = around.max - around.min;
              // The beam lies along x, so its section shows in y and z. Extents of (10, 0.5, 1)
              // become (0.5, 1, 10), which puts width and depth where the checks below look for
              // them.
              if (stand == Stand::AlongLine) size = {size.y, size.z, size.x};
              if (width > 0) { EXPECT_NEAR(size.x, width * unit, 1e-6); }
              if (depth > 0) { EXPECT_NEAR(size.y, depth * unit, 1e-6); }
              if (height > 0) { EXPECT_NEAR(size.z, height * unit, 1e-6); }
              for (const Height& h : heights)
                if (name == h.family) {
                  // Compares the top with the foot of the storey instead of using size.z, so a
                  // body that starts above or below its level is still measured by how far it
                  // reaches.
                  EXPECT_NEAR(around.max.z, foot + (isMetric ? h.millimetres : h.inches) * unit, 1e-6);
                }
              document->Delete(placed);
            });
            ++count;
          }
    }
  }
  // Keeps the test from passing on an empty library. Per template a free-standing type adds 7 ways
  // * 3 storeys * 2 points = 42, one in a wall 4 * 3 * 2 = 24, and a beam 3.
  EXPECT_GT(count, 5000);
}

}  // namespace furnishing
