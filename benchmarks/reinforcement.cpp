// What concrete costs with a hundred thousand bars in it, and with ten thousand; and what it costs to look at it. The
// program fails when bars take more than their share.
#include "benchmarks/Project.h"
#include "engine/drawing/draw.h"
#include "engine/reinforcement/Rebar.h"
#include "engine/views/takeScene.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/reinforcement/Rebar.h"
#include "interface/DB/reinforcement/RebarTypes.h"

using namespace Vantrel::Tarsil::DB::Structure;

// Builds rows of concrete walls, fills them with bars and times the work against a smaller model
// or one without bars: making the bars, changing the height of a wall, and drawing a view in space
// and a plan. The constructor makes the walls alone; addBars() has to run before lower(), which
// checks the last set, and before the looks, which draw whatever bars are there by then. Bars that
// do not follow their wall raise beyond, and main makes the exit code from it.
struct Concrete : Project {  // each wall holds a thousand bars, in ten sets
  static constexpr double kLength = 50, kPitch = 60, kHeight = 12, kCover = 1.5 / 12;
  const Ref<RebarBarType> bar = wrap<RebarBarType>(model.only<eng::RebarBarType>());
  std::vector<Ref<Wall>> walls{};
  std::vector<Ref<Rebar>> sets{};
  int changes = 0;

  Concrete(eng::TarsilApplication& application, int count) : Project(application) {
    Ref<WallType> type;
    for (const Ref<WallType>& t : *document->get_WallTypes())
      if (t->get_Name() == String("Concrete wall 8 in")) type = t;
    change([&] {
      for (int i = 0; i < count; ++i) {
        const XYZ at = placeOf(i);
        walls.push_back(
            create->NewWall(Line::get_Bound(at, at + XYZ(kLength, 0, 0)), type, level, kHeight, 0, false, true));
      }
    });
  }
  // Ten walls to a row and 5 from row to row: wall 23 starts at x 180, y 10.
  static XYZ placeOf(int wall) { return {wall % 10 * kPitch, wall / 10 * 5.0, 0}; }
  double addBars() {
    return change([&] {
      for (int i = 0; i < int(walls.size()); ++i)
        for (int k = 0; k < 10; ++k) addSet(i, k);
    });
  }
  void addSet(int wall, int number) {  // five of them at each face
    const double radius = bar->get_BarDiameter() / 2, aside = walls[0]->get_Width() / 2 - kCover - radius;
    // number / 2 picks one of five stretches of 10 along the wall, and odd numbers go to the
    // positive side: set 7 starts at 30 plus cover and radius. Its bars take up 9.5, so they end
    // before the next stretch begins.
    const XYZ from = placeOf(wall) + XYZ(number / 2 * 10 + kCover + radius, number % 2 ? aside : -aside, kCover);
    sets.push_back(Rebar::CreateFromCurves(document, RebarStyle::Standard, bar, nullptr, nullptr,
                                           walls[std::size_t(wall)], {1, 0, 0},
                                           {Line::get_Bound(from, from + XYZ(0, 0, kHeight - 2 * kCover))},
                                           RebarHookOrientation::Left, RebarHookOrientation::Left, true, true));
    sets.back()->SetLayoutAsFixedNumber(100, 9.5, true, true, true);
  }

  double lower(const Ref<Wall>& wall) {
    // The height alternates, 11 first and then 12, so that repeated calls for one wall change it
    // each time.
    const double height = changes++ % 2 ? kHeight : kHeight - 1;
    const double time = change([&] { wall->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(height); });
    const auto& last = static_cast<const eng::Rebar&>(sets.back()->native());
    // sets.back() stands in the last wall, so this holds only when that wall is passed in. At
    // height 11 its bars must measure 10.75.
    if (std::abs(last.getBarLength() - (height - 2 * kCover)) > 1e-6) std::printf("THE BARS STAYED\n"), ++beyond;
    return time;
  }
  double look(const eng::DBView& view) const {
    return once([&] {
      eng::Scene scene = eng::takeScene(view);
      scene.shading.on = false;
      keep(eng::draw(scene).points.size());
    });
  }
  double lookFromAbove() const { return look(*model.only<eng::DBViewPlan>()); }
  double lookIntoSpace() const { return look(*model.only<eng::DBView3d>()); }
};

int main() {
  eng::TarsilApplication application;
  apiInitialise();
  // bare has as many walls as many but never gets bars, so what differs between their views is the
  // bars.
  Concrete few(application, 10), many(application, 100), bare(application, 100);
  compareTimes(
      "make 100,000 bars in 1,000 sets / 10,000 in 100", 15, 1, [&] { return many.addBars(); },
      [&] { return few.addBars(); });
  compareTimes(
      "lower the wall of 1,000 bars among 100,000 / among 10,000", 1.5, 101,
      [&] { return many.lower(many.walls.back()); }, [&] { return few.lower(few.walls.back()); });
  compareTimes(
      "look into space at concrete with 100,000 bars / without", 3, 21, [&] { return many.lookIntoSpace(); },
      [&] { return bare.lookIntoSpace(); });
  compareTimes(
      "a plan that cuts 100,000 bars / without", kNone, 11, [&] { return many.lookFromAbove(); },
      [&] { return bare.lookFromAbove(); });
  return beyond > 0;
}
