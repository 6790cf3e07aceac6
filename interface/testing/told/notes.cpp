// Plans, a section and an elevation, with marks, dimensions and tags that have to tell the truth after each change.
#include "engine/views/Page.h"
#include "interface/DB/curtains/Panel.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/SpatialElementTag.h"
#include "interface/DB/tags/IndependentTag.h"
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

// Draws plans and sections, puts marks, tags and dimensions on them, and reads back what the drawn
// page shows. Views are found again by name, such as "Storey 1", "Section", "Front" or "Back 1",
// so a name must be the same where a view is made and where it is sought. The views have to exist
// before the notes: a view that is not found gives null, and notes meant for it are left out
// without an error. After that, lookAtView turns the texts and lines of each view into facts.
static Ref<DB::View> viewCalled(const DrawnHouse& h, const std::string& name) {
  const eng::DBView* found = nullptr;
  h.document->native().each<eng::DBView>([&](const eng::DBView& view) {
    if (view.name == name) found = &view;
  });
  return found ? wrap<DB::View>(found) : nullptr;
}
// The name has to match the one that drawPlan gives.
static Ref<DB::View> planOf(const DrawnHouse& h, int s) { return viewCalled(h, "Storey " + std::to_string(s)); }

static void drawPlan(DrawnHouse& h, int s) {
  if (!h.says("views")) return;
  const auto plan = h.add(
      h.make->NewViewPlan("Storey " + std::to_string(s), h.levelOf(s), DB::ViewPlanType::FloorPlan));
  // The crop box counts in the plan's own plane, so the middle of the house, at 20 and 15, is
  // first placed on the site and then taken into that plane.
  const geo::Vec2 middle = plan->native().getPlane().value().in(geo::toVec(h.at({20, 15, 0}, s)));
  const auto box = New<DB::BoundingBoxXYZ>();
  // With 35 each way the crop leaves room around the house for dimensions beyond the walls, such
  // as those at y 34 and x -4.
  box->set_Min({middle.u - 35, middle.v - 35, -12});
  box->set_Max({middle.u + 35, middle.v + 35, 0});
  plan->set_CropBox(box);
  plan->set_CropBoxActive(true);
}
// Looks to the front.
static void drawSection(DrawnHouse& h, const char* name, double y, double depth) {
  const auto box = New<DB::BoundingBoxXYZ>();
  const auto upright = New<DB::Transform>();
  // The sign of depth chooses the direction. The box reaches from y to y minus depth: 11 and 20
  // cover 11 down to -9 towards the front, while -10 and -15 cover -10 up to 5 towards the back.
  const bool back = depth < 0;
  // Subtracting the placed corner leaves pure directions, turned with the house but free of its
  // position.
  const DB::XYZ corner = h.at({}, 1);
  // X turns round together with Z below; if just one of them did, the three axes would no longer
  // be right-handed.
  upright->set_BasisX(h.at({back ? 1. : -1., 0, 0}, 1) - corner);
  upright->set_BasisY({0, 0, 1});
  upright->set_BasisZ(h.at({0, back ? -1. : 1., 0}, 1) - corner);
  upright->set_Origin(h.at({20, y, 0}, 1));
  box->set_Transform(upright);
  // The cut lies at 0 and the box extends behind it along negative Z, whichever way the section
  // looks.
  box->set_Min({-30, -8, -std::abs(depth)});
  box->set_Max({30, 70, 0});
  h.add(h.make->NewViewSection(box))->set_ViewName(name);
}

// The storey is part of the mark, so the door of storey 2 becomes "D2" and differs from that of
// storey 1.
static void mark(const Ref<DB::Element>& e, const char* with, int s) {
  e->get_Parameter(DB::BuiltInParameter::ALL_MODEL_MARK)->Set(with + std::to_string(s));
}
// References are appended in the order of the arguments.
template<class... E> static Ref<DB::ReferenceArray> between(const E&... elements) {
  const auto all = New<DB::ReferenceArray>();
  (all->Append(New<DB::Reference>(elements)), ...);
  return all;
}
// Both points are given in the coordinates of storey s. Without a view nothing is drawn, so
// callers can pass on what planOf or viewCalled returns.
static void measure(DrawnHouse& h, const Ref<DB::View>& view, int s, const DB::XYZ& from, const DB::XYZ& to,
                    const Ref<DB::ReferenceArray>& between) {
  if (view) h.add(h.make->NewDimension(view, h.line(s, from, to), between));
}
// Like measure, it does nothing without a view; at is the place in storey s, not yet on the site.
static void tag(DrawnHouse& h, const Ref<DB::View>& view, const Ref<DB::Element>& e, const DB::XYZ& at, int s,
                bool leader = false) {
  if (view)
    h.add(h.make->NewTag(view, e, leader, DB::TagMode::TM_ADDBY_CATEGORY, DB::TagOrientation::Horizontal, h.at(at, s)));
}

static void lookAtView(const DrawnHouse& h, const eng::Element& e, HouseFacts& facts) {
  const auto* view = eng::cast<eng::DBView>(&e);
  // look hands over each element it keeps, so anything but a view ends here.
  if (!view) return;
  const bool isPlan = view->getViewType() == DB::ViewType::FloorPlan;
  const eng::Drawing paper = draw(eng::takePage(*view), 0);
  for (const eng::Text& t : paper.texts) {
    // Texts of levels and spot elevations get the word "elevation" in their facts, which sets them
    // apart from other notes.
    const bool isHigh = t.category == DB::BuiltInCategory::OST_Levels ||
                        t.category == DB::BuiltInCategory::OST_SpotElevations;
    const std::string what = view->name + (isHigh ? " elevation " : " says ") + t.text;
    facts.insert(what);
    // The place is a second fact beside the bare text, so a note that merely moved changes one and
    // keeps the other. For heights in a plan the place is left out. Multiplying by 100 before
    // rounding keeps four decimals of the paper's units.
    if (!isHigh || !isPlan)
      facts.insert((isPlan ? "On plan " : "") + what + " at" + rounded(t.at.u * 100) + rounded(t.at.v * 100));
  }
  // Lengths are summed for each name, so it makes no difference whether a line is drawn in one
  // piece or in several.
  std::map<std::string, double> lengths;
  for (const eng::Drawing::Item& item : paper.items) {
    if (item.kind != eng::Drawing::Kind::Lines) continue;
    const eng::Pen& pen = paper.pens[std::size_t(item.look)];
    // If the pen's category is not an element of the document, its number serves as the name.
    const eng::Element* of = h.document->native().find(pen.category);
    for (int i = item.first; i < item.last; ++i) {
      const auto path = paper.path(i);
      for (std::size_t k = 1; k < path.size(); ++k)
        lengths[of ? of->getName() : std::to_string(pen.category.get_IntegerValue())] += std::hypot(
            path[k].u - path[k - 1].u, path[k].v - path[k - 1].v);
    }
  }
  // The scale brings paper length back to the size of the house, and the division by 10 makes the
  // rounding coarser: 0.5 on paper at a scale of 96 is 48, told as 4.8, so differences well below
  // a tenth vanish.
  for (const auto& [what, length] : lengths)
    facts.insert((isPlan ? "On plan " : "") + view->name + " draws " + what + rounded(length * paper.scale / 10));
}

// The first of the values holds where a house says nothing else. "views" draws nothing itself:
// drawPlan, the section and the pane mark ask for it. A word with needs falls back to its first
// value while the needed word is 0.
static std::vector<HouseWord> noteWords() {
  using enum HouseWord::Of;
  return {
      {"views", {0, 1}, Whole},
      {.name = "plan", .values = {1}, .of = Level, .draw = drawPlan},
      {.name = "section",
       .values = {1},
       .of = Whole,
       .draw =
           [](DrawnHouse& h, int) {
             if (!h.says("views")) return;
             // The plane at y 11 is fixed here, and the notes below that go into "Section" use the
             // same 11 to lie in it.
             drawSection(h, "Section", 11, 20);
             drawSection(h, "Front", -10, -15);
           }},
      {.name = "door tag",
       .values = {0, 1},
       .of = Level,
       .draw =
           [](DrawnHouse& h, int s) {
             const double x = h.says("partition", s);
             // The door follows the partition, so it is sought at the partition's x, at a height
             // of 3 within the door.
             const auto door = h.find<DB::FamilyInstance>({x, 10, 3}, s);
             mark(door, "D", s);
             tag(h, planOf(h, s), door, {x - 2, 10, 0}, s);
           },
       .needs = "door"},
      {.name = "window tag",
       .values = {0, 1},
       .of = Level,
       .draw =
           [](DrawnHouse& h, int s) {
             const double x = h.says("window at", s), y = h.says("front", s), z = h.says("sill", s);
             // Two above the sill is a point within the window; with a sill of 3 it is sought at
             // 5.
             const auto window = h.find<DB::FamilyInstance>({x, y, z + 2}, s);
             mark(window, "W", s);
             tag(h, planOf(h, s), window, {x, y - 3, 0}, s, true);
             tag(h, viewCalled(h, "Front"), window, {x + 1, y, z - 1}, s);
           },
       .needs = "window"},
      {.name = "widths",
       .values = {0, 1},
       .of = Level,
       .draw =
           [](DrawnHouse& h, int s) {
             // Three walls in a row give two lengths: with the partition at 18, these are 18 and
             // 22 of the 40.
             const auto all = between(h.wallAt(0, 15, s), h.wallAt(h.says("partition", s), 15, s),
                                      h.wallAt(DrawnHouse::width, 15, s));
             measure(h, planOf(h, s), s, {0, 34, 0}, {40, 34, 0}, all);
             measure(h, viewCalled(h, "Section"), s, {0, 11, 2}, {40, 11, 2}, all);
           }},
      {.name = "clear width",  // between the faces of walls
       .values = {0, 1},
       .of = Level,
       .draw =
           [](DrawnHouse& h, int s) {
             const auto all = New<DB::ReferenceArray>();
             using enum DB::ShellLayerType;
             // The first face of each side is taken, so both walls must have one. The measure runs
             // from the inner side of the left wall to the outer side of the partition.
             all->Append(DB::HostObjectUtils::GetSideFaces(h.wallAt(0, 15, s), Interior)[0]);
             all->Append(DB::HostObjectUtils::GetSideFaces(h.wallAt(h.says("partition", s), 15, s), Exterior)[0]);
             measure(h, planOf(h, s), s, {0, 28, 0}, {40, 28, 0}, all);
             measure(h, viewCalled(h, "Section"), s, {0, 11, 6}, {40, 11, 6}, all);
           }},
      {.name = "window distance",
       .values = {0, 1},
       .of = Level,
       .draw =
           [](DrawnHouse& h, int s) {
             const double x = h.says("window at", s), y = h.says("front", s), z = h.says("sill", s);
             const auto window = h.find<DB::FamilyInstance>({x, y, z + 2}, s);
             const auto all = between(h.wallAt(0, 15, s), window, h.wallAt(h.says("partition", s), 15, s));
             // The line stays 8 before the front wall and moves with it, further out than the
             // window's tag, which is 3 before it.
             measure(h, planOf(h, s), s, {0, y - 8, 0}, {40, y - 8, 0}, all);
           },
       .needs = "window"},
      {.name = "materials",
       .values = {0, 1},
       .of = Level,
       .draw =
           [](DrawnHouse& h, int s) {
             const double x = h.says("partition", s);
             // Tagged directly because the tag helper works by category and this one shows the
             // material. The view is therefore tested here.
             if (const auto section = viewCalled(h, "Section"))
               h.add(h.make->NewTag(section, h.wallAt(x, 15, s), true, DB::TagMode::TM_ADDBY_MATERIAL,
                                    DB::TagOrientation::Horizontal, h.at({x, 11, 8}, s)));
           }},
      {.name = "depths",
       .values = {0, 1},
       .of = Level,
       .draw =
           [](DrawnHouse& h, int s) {
             // The back wall stays at 30, so the length follows the front: with the front at 2 it
             // runs from 2 to 30.
             measure(h, planOf(h, s), s, {-4, 0, 0}, {-4, 30, 0},
                     between(h.wallAt(20, h.says("front", s), s), h.wallAt(20, 30, s)));
           }},
      {.name = "heights",
       .values = {0, 1},
       .of = Level,
       .draw =
           [](DrawnHouse& h, int s) {
             // The level above has to exist for the topmost storey as well.
             measure(h, viewCalled(h, "Section"), s, {45, 11, 0}, {45, 11, 9}, between(h.levelOf(s), h.levelOf(s + 1)));
           }},
      {.name = "height mark",
       .values = {0, 1},
       .of = Level,
       .draw =
           [](DrawnHouse& h, int s) {
             const double z = h.says("floor height", s);
             // The point lies 0.1 below the top, within the slab rather than on its surface.
             const auto top = DB::HostObjectUtils::GetTopFaces(h.find<DB::Floor>({20, 15, z - 0.1}, s))[0];
             for (const auto& view : {viewCalled(h, "Section"), planOf(h, s)})
               if (view)
                 h.add(h.make->NewSpotElevation(view, top, h.at({25, 8, z}, s), h.at({26, 8, z + 1}, s),
                                                h.at({28, 8, z + 1}, s), h.at({25, 8, z}, s), true));
           }},
      {.name = "room tags",
       .values = {0, 1},
       .of = Level,
       .draw =
           [](DrawnHouse& h, int s) {
             for (const double x : {4.0, 36.0}) {
               const DB::XYZ at = h.at({x, 26, 0}, s);
               // The room is sought 3 above the floor and used without a test, so both points must
               // lie in rooms. The word needs "rooms" for this reason.
               const auto room = h.document->GetRoomAtPoint(h.at({x, 26, 3}, s));
               // The number is set even without a plan, since it belongs to the room and not to
               // the tag. Storey 1 gets "1L" and "1R".
               room->set_Number(std::to_string(s) + (x > 20 ? "R" : "L"));
               if (const auto plan = planOf(h, s))
                 h.add(h.make->NewRoomTag(room, DB::UV(at.get_X(), at.get_Y()), plan));
             }
           },
       .needs = "rooms"},
      {.name = "pane mark",  // on the middle one of the glass in the back wall
       .values = {0, 1},
       .of = Level,
       .draw =
           [](DrawnHouse& h, int s) {
             // This word draws its own section, so it has to ask for "views" itself. Without views
             // the pane gets no mark either.
             if (!h.says("views")) return;
             const std::string name = "Back " + std::to_string(s);
             // From y 35 it looks 15 towards the front, down to 20, which takes in the back wall
             // at 30.
             drawSection(h, name.c_str(), 35, 15);
             const DB::XYZ middle(h.says("glass at", s) + 6, DrawnHouse::depth, 3);
             const auto pane = h.find<DB::Panel>(middle, s);
             mark(pane, "P", s);
             tag(h, viewCalled(h, name), pane, middle, s);
           },
       .needs = "glass"},
  };
}
// Views are told even if they have no shape, as look would otherwise drop those with an empty box.
const HouseTrade toldNotes{noteWords(), [](const eng::Element& e) { return eng::cast<eng::DBView>(&e) != nullptr; },
                           lookAtView};

}  // namespace Vantrel::Tarsil
