// What stands on the drawings of a building, wherever it is and whatever is cropped, hidden or of another time: notes
// speak of what is seen there, all of them are there, and whoever asks for what a view shows finds the same.
#include <cmath>
#include <random>
#include <set>
#include "engine/fonts/Font.h"
#include "engine/tags/IndependentTag.h"
#include "engine/views/takeScene.h"
#include "interface/Creation/Document.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/leaders/Leader.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/SpatialElementTag.h"
#include "interface/DB/tags/IndependentTag.h"
#include "interface/DB/texts/TextElement.h"
#include "interface/testing/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using eng::geo::Vec, eng::geo::Vec2;
using enum BuiltInParameter;

namespace {

// The order of the values counts: std::min() of several answers gives No if one of them is No, and
// Yes if they are all Yes.
enum Seen { No, Perhaps, Yes };  // close to a border, nobody here wants to know it

// Three bays by two on the third storey, each of another width, and the same walls below.
struct NotedBuilding : TestModel {
  static constexpr int kBays = 4;
  // The bays are 11, 12, 13 and 14 feet wide, so the number on a dimension tells which bay it
  // belongs to; checkChain() builds on that.
  static constexpr double kAcross[kBays + 1] = {0, 11, 23, 36, 50}, kUp[3] = {0, 13, 28}, kFloor = 24, kOutside = 7;
  std::mt19937 random;
  const Ref<Creation::Document> create = document->get_Create();
  eng::geo::Trf placed;
  Ref<Level> floor;
  Ref<ViewPlan> plan;
  Ref<ViewSection> section;
  Ref<View> lender;

  struct Note {
    Ref<View> view;
    Ref<Element> note, of;  // of what it speaks; null: of nothing
    XYZ head, subject;      // the last: where that is, or where a leader ends
    std::string line{};     // a text that no other note has
    // Zero for texts, 4 for door tags, 12 for room tags: expected() answers Perhaps when the
    // subject lies this near to the crop's border.
    double reach = 0;       // so far its subject may go from there
  };
  std::vector<Note> notes;
  std::vector<Ref<FamilyInstance>> doors;
  std::vector<Ref<Grid>> grids;
  Ref<Dimension> chain;

  int upTo(int n) { return int(random() % unsigned(n)); }
  XYZ at(double x, double y, double z = 0) const { return eng::geo::toXYZ(placed.point({x, y, z})); }
  Ref<Wall> wallOn(const Ref<Level>& on, const XYZ& from, const XYZ& to) {
    const auto wall = create->NewWall(Line::get_Bound(from, to), wallType, on, 10, 0, false, false);
    // Created in the first phase, so that walls are there in both phases change() gives a view,
    // and shows() need not ask for the phase of a wall.
    wall->get_Parameter(PHASE_CREATED)->Set(phase(0)->get_Id());
    return wall;
  }
  Ref<Phase> phase(int i) const { return document->get_Phases()->get_Item(i); }

  // The marks of doors stand over their comments.
  void addDoorTags() {
    // A door tag writes two texts, the mark and under it the comments, which lets check() find a
    // tag that has lost one of its lines.
    const auto* type = eng::findTagType(document->native(), BuiltInCategory::OST_DoorTags);
    document->native().edit(*type)->setTagNotes(
        {{.parameterId = ALL_MODEL_MARK, .endsLine = true}, {.parameterId = ALL_MODEL_INSTANCE_COMMENTS}});
  }
  // The mark must be set before this is called, as it is read here and becomes the line by which
  // check() finds the tag.
  void tag(const Ref<View>& view, const Ref<FamilyInstance>& door, const XYZ& stands, const XYZ& head) {
    notes.push_back({view,
                     create->NewTag(view, door, false, TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal, head),
                     door, head, stands, door->get_Parameter(ALL_MODEL_MARK)->AsString(), 4});
  }
  void write(const Ref<View>& view, const XYZ& head, const XYZ& right, const XYZ& up, const XYZ* to) {
    // The list grows with every note, so its size gives a number that no other text has: after 16
    // door tags and 8 room tags the first is "Text 24".
    const std::string line = "Text " + std::to_string(notes.size());
    const auto note = create->NewTextNote(view, head, right, up, 0, TextAlignFlags::TEF_ALIGN_LEFT, line);
    if (to) note->AddLeader(TextNoteLeaderTypes::TNLT_STRAIGHT_R)->set_End(*to);
    notes.push_back({view, note, nullptr, head, to ? *to : XYZ(nullptr), line, 0});
  }

  explicit NotedBuilding(unsigned seed) : random(seed) {
    // The building lands up to 1000 feet from the origin along x and y. In one case of four the
    // turn is left out; else it is up to 6.27 radians.
    placed = eng::geo::Trf::move({upTo(2000) - 1000.0, upTo(2000) - 1000.0, 0}) *
             eng::geo::Trf::turn({}, {0, 0, 1}, upTo(4) ? upTo(628) / 100.0 : 0);
    changed([&] { build(); });
    changed([&] { annotate(); });
  }
  // A gtest class stays abstract without a TestBody(), and this one is made by hand in the test
  // below, with a seed, rather than by TEST_F.
  void TestBody() override {}

  void build() {
    addDoorTags();
    floor = create->NewLevel(kFloor);
    for (const Ref<Level>& on : {level, create->NewLevel(kFloor / 2), floor}) {
      for (const double y : kUp) {
        const Ref<Wall> wall = wallOn(on, at(0, y), at(kAcross[kBays], y));
        for (int bay = 0; bay < kBays; ++bay) {
          const auto door = create->NewFamilyInstance(at(kAcross[bay] + 5, y, on->get_Elevation()), doorType, wall, on,
                                                      Structure::StructuralType::NonStructural);
          door->get_Parameter(PHASE_CREATED)->Set(phase(0)->get_Id());
          // Only the top storey's doors are kept, row by row and bay by bay, in the order in which
          // annotate() numbers them.
          if (on == floor) doors.push_back(door);
        }
      }
      for (const double x : kAcross) wallOn(on, at(x, 0), at(x, kUp[2]));
    }
    for (const double x : kAcross) grids.push_back(create->NewGrid(Line::get_Bound(at(x, -20), at(x, 48))));
    plan = create->NewViewPlan("Third floor", floor, ViewPlanType::FloorPlan);
    const auto box = New<BoundingBoxXYZ>();
    const auto upright = New<Transform>();
    // The difference of two placed points drops the move and keeps the turn, which leaves the
    // building's own east as a direction.
    upright->set_BasisX(at(1, 0) - at(0, 0));
    upright->set_BasisY({0, 0, 1});
    upright->set_BasisZ(at(0, -1) - at(0, 0));
    upright->set_Origin(at(0, 20));
    box->set_Transform(upright);
    // The plane is at y = 20 and the box goes 12 feet back, to y = 32. Of the rows at 0, 13 and 28
    // it takes in the last.
    box->set_Min({-5, -5, -12});
    box->set_Max({55, 40, 0});
    section = create->NewViewSection(box);
  }
  void annotate() {
    const XYZ east = at(1, 0) - at(0, 0), north(0, 1, 0), right(1, 0, 0), up(0, 0, 1);
    int number = 0;
    for (int row = 0; row < 3; ++row)
      for (int bay = 0; bay < kBays; ++bay, ++number) {
        const Ref<FamilyInstance>& door = doors[std::size_t(number)];
        door->get_Parameter(ALL_MODEL_MARK)->Set(String("D" + std::to_string(number)));
        door->get_Parameter(ALL_MODEL_INSTANCE_COMMENTS)->Set(String("oak"));
        const double x = kAcross[bay] + 5, y = kUp[row];
        tag(plan, door, at(x, y), at(x, y - 2));
        if (row == 2) tag(section, door, at(x, y, kFloor + 1), at(x, y, kFloor + 8));  // the only ones behind its plane
      }
    for (int row = 0; row < 2; ++row)
      for (int bay = 0; bay < kBays; ++bay, ++number) {
        const XYZ middle = at((kAcross[bay] + kAcross[bay + 1]) / 2, (kUp[row] + kUp[row + 1]) / 2);
        const auto room = create->NewRoom(floor, {middle.get_X(), middle.get_Y()});
        room->set_Name("Office");
        room->set_Number(std::to_string(300 + number));
        notes.push_back({plan, create->NewRoomTag(room, {middle.get_X(), middle.get_Y()}, plan), room, middle, middle,
                         std::to_string(300 + number), 12});
      }
    for (int i = 0; i < 8; ++i) {
      const double x = upTo(50), y = upTo(28);
      const XYZ to = at(x + upTo(9) - 4, y + upTo(9) - 4), high = at(x, 20, upTo(35));
      // Every other text in plan gets a leader, whose end lies up to 4 feet from the text along x
      // and y; the rest and those in section get none.
      write(plan, at(x, y), right, north, i % 2 ? &to : nullptr);
      write(section, high, east, up, nullptr);
    }
    const auto witnesses = New<ReferenceArray>();
    for (const Ref<Grid>& grid : grids) witnesses->Append(New<Reference>(grid));
    chain = create->NewDimension(plan, Line::get_Bound(at(0, -kOutside), at(50, -kOutside)), witnesses);
    lender = as<View>(
        document->get_Element(document->native().at<eng::DBView>(plan->get_Id()).createTemplate("Lender")));
  }

  // --- what somebody does to them

  Ref<View> anyView() { return upTo(3) ? Ref<View>(plan) : Ref<View>(section); }
  static constexpr BuiltInCategory kHidden[] = {BuiltInCategory::OST_Doors,     BuiltInCategory::OST_DoorTags,
                                                BuiltInCategory::OST_Grids,     BuiltInCategory::OST_Rooms,
                                                BuiltInCategory::OST_Walls,     BuiltInCategory::OST_TextNotes,
                                                BuiltInCategory::OST_Dimensions};
  Ref<Category> category(BuiltInCategory id) const { return document->get_Settings()->get_Categories()->get_Item(id); }
  void hideOrShow(const Ref<View>& view, const Ref<Element>& e) {
    const auto one = New<ElementSet>();
    one->Insert(e);
    // CanBeHidden() is asked first since Hide() throws for an element that cannot be hidden. In
    // that case nothing is done.
    if (e->IsHidden(view)) view->Unhide(one);
    else if (e->CanBeHidden(view)) view->Hide(one);
  }
  void crop(const Ref<View>& view) {
    const eng::geo::Frame plane = view->native().getPlane().value();
    const bool isPlan = view == plan;
    // Picks a point of the building in the view's own plane: in plan at the height of the floor,
    // in section at y = 20. plane.in() gives its two coordinates there, and the box of 6 to 45 by
    // 6 to 35 feet is laid around it.
    const Vec2 a = plane.in(placed.point({double(upTo(50)), isPlan ? upTo(28) : 20.0, isPlan ? kFloor : upTo(30)}));
    const auto box = New<BoundingBoxXYZ>();
    const Vec2 size{6.0 + upTo(40), 6.0 + upTo(30)};
    box->set_Min({a.u - size.u / 2, a.v - size.v / 2, -12});
    box->set_Max({a.u + size.u / 2, a.v + size.v / 2, 0});
    view->set_CropBox(box);
    view->set_CropBoxActive(true);
  }
  void change() {
    const Ref<View> view = anyView();
    switch (upTo(10)) {
      case 0:
      case 1:
        return crop(view);
      case 2:
        return view->set_CropBoxActive(false);
      case 3:
        return view->set_Scale(std::array{24, 48, 64, 96}[std::size_t(upTo(4))]);
      case 4:
        return hideOrShow(view, doors[std::size_t(upTo(int(doors.size())))]);
      case 5:
        return hideOrShow(plan, grids[std::size_t(upTo(int(grids.size())))]);
      case 6: {
        const Ref<Category> some = category(kHidden[upTo(int(std::size(kHidden)))]);
        return view->setVisibility(some, !view->getVisibility(some));
      }
      case 7: {
        const Ref<Parameter> shows = view->get_Parameter(VIEW_PHASE);
        shows->Set(phase(upTo(3) ? 1 : 0)->get_Id());
        return;
      }
      case 8: {
        const Ref<FamilyInstance>& door = doors[std::size_t(upTo(int(doors.size())))];
        // An empty id takes the demolition back. Since doors are demolished in the first phase
        // alone, shows() has just two cases to tell apart.
        door->get_Parameter(PHASE_DEMOLISHED)->Set(upTo(2) ? phase(0)->get_Id() : ElementId());
        return;
      }
      default:
        // The template gets its scale and categories anew and then lends them to the view, so that
        // hidden categories also come about through a template. Each has five chances in six to be
        // shown.
        lender->set_Scale(std::array{24, 48, 96}[std::size_t(upTo(3))]);
        for (const BuiltInCategory c : kHidden) lender->setVisibility(category(c), upTo(6) > 0);
        view->ApplyTemplate(lender);
    }
  }

  // --- what must follow from that

  bool shows(const Ref<View>& view, const Ref<Element>& e) const {
    const auto kind = e->get_Category();
    if (e->IsHidden(view) || (kind && !view->getVisibility(kind))) return false;
    const ElementId at = view->get_Parameter(VIEW_PHASE)->AsElementId();
    if (const auto room = as<Architecture::Room>(e)) return at == phase(1)->get_Id();
    if (const auto door = as<FamilyInstance>(e)) {
      const ElementId gone = door->get_Parameter(PHASE_DEMOLISHED)->AsElementId();
      // A door demolished in the first phase is still expected in a view of that phase, and gone
      // in the second.
      return gone == ElementId() || at == phase(0)->get_Id();
    }
    return true;
  }
  static Seen within(Vec2 p, Vec2 min, Vec2 max, double near) {  // so much away from the border, it is clear
    // The distance to the nearest border, negative outside. With near = 1, a point 3 inside is
    // Yes, 3 outside No, and 0.5 on either side Perhaps.
    const double in = std::min({p.u - min.u, p.v - min.v, max.u - p.u, max.v - p.v});
    return in > near ? Yes : in < -near ? No : Perhaps;
  }
  static Seen expected(const NotedBuilding& b, const Note& n, const eng::Look& look, Vec2 paper) {
    if (!b.shows(n.view, n.note) || (n.of && !b.shows(n.view, n.of))) return No;
    // A margin above zero stands for a view that is cropped; without a crop, what is shown at all
    // is on paper.
    if (!(look.margin > 0)) return Yes;
    constexpr double kText = 25 * eng::kMillimetre;  // wider than any of them
    const Seen isOnPaper = within(look.onPaper(look.see(eng::geo::toVec(n.head))), {}, paper, kText);
    if (n.subject.IsNull()) return isOnPaper;
    const Vec there = look.see(eng::geo::toVec(n.subject));
    // Both must be seen, the note on the paper and its subject within the crop. The least value of
    // 0.01 leaves texts with a reach of 0 some doubt at the border.
    return std::min(isOnPaper, within({there.x, there.y}, look.min, look.max, std::max(n.reach, 0.01)));
  }

  std::set<ElementId> found(const Ref<View>& view) const {
    std::set<ElementId> ids;
    for (const ElementId id : New<FilteredElementCollector>(document, view->get_Id())->ToElementIds()) ids.insert(id);
    return ids;
  }
  void check(const Ref<View>& view) const {
    const eng::Scene scene = eng::takeScene(static_cast<const eng::DBView&>(view->native()));
    const eng::Drawing& paper = scene.notes;
    const std::set<ElementId> collected = found(view);
    const Vec2 size{paper.width, paper.height};
    const bool isCropped = scene.look.margin > 0;
    const auto isOn = [&](Vec2 p) { return within(p, {}, size, 1e-7) != No; };
    std::multiset<std::string> lines;
    for (const eng::Text& t : paper.texts) {
      lines.insert(t.text);
      const double wide = eng::Font::find(t.font, t.isBold).widthOf(t.text) * t.height;
      const Vec2 along{std::cos(t.angle), std::sin(t.angle)};
      // The two ends of the text along its line, counted from its anchor: align 0 gives 0 and 1,
      // align 0.5 gives -0.5 and 0.5.
      for (const double end : {-t.align, 1 - t.align})
        EXPECT_TRUE(!isCropped || isOn(t.at + along * (end * wide))) << t.text;
    }
    for (const Vec2 p : paper.points) EXPECT_TRUE(!isCropped || isOn(p)) << p.u << ", " << p.v;
    for (const Note& n : notes) {
      if (!(n.view == view)) continue;
      // Exactly one: a text drawn twice counts as not there and fails where it is wanted.
      const bool isThere = lines.count(n.line) == 1;
      const Seen wanted = expected(*this, n, scene.look, size);
      EXPECT_TRUE(wanted == Perhaps || isThere == (wanted == Yes)) << n.line << " is there: " << isThere;
      // Holds also when wanted is Perhaps: whichever way it went, the collector and the drawing
      // must agree.
      EXPECT_EQ(collected.contains(n.note->get_Id()), isThere) << n.line;
    }
    const auto count = [&](const char* line) { return std::ranges::count(paper.texts, line, &eng::Text::text); };
    const auto marks = std::ranges::count_if(paper.texts, [](const eng::Text& t) { return t.text[0] == 'D'; });
    EXPECT_EQ(count("oak"), marks) << "tags are there with all their lines";
    if (view == plan) checkChain(scene, collected);
  }
  // Each bay has a width of its own.
  void checkChain(const eng::Scene& scene, const std::set<ElementId>& collected) const {
    const Vec2 size{scene.notes.width, scene.notes.height};
    const bool isShown = shows(plan, chain);
    int numbers = 0, last = -1;
    for (int i = 0; i <= kBays; ++i) {
      if (!shows(plan, grids[std::size_t(i)])) continue;
      // last becomes i, the grid just seen, and before gets the shown grid ahead of it, or -1 for
      // the first, which has no bay to its left yet.
      const int before = std::exchange(last, i);
      if (before < 0) continue;
      const bool isNext = before == i - 1;  // else the one between them is hidden: nothing is said of either side
      const auto onPaper = [&](double x) {
        return scene.look.onPaper(scene.look.see(placed.point({x, -kOutside, kFloor})));
      };
      const Vec2 on = onPaper((kAcross[i - 1] + kAcross[i]) / 2);
      Seen wanted = isShown && isNext ? Yes : No;
      if (scene.look.margin > 0)  // its number and both of its ends
        for (const Seen there :
             {within(on, {}, size, 15 * eng::kMillimetre), within(onPaper(kAcross[i - 1]), {}, size, 1e-4),
              within(onPaper(kAcross[i]), {}, size, 1e-4)})
          wanted = std::min(wanted, there);
      const std::string width = std::to_string(int(kAcross[i] - kAcross[i - 1])) + "'";
      // The number alone is not enough: it must stand within 6 millimetres of the middle of its
      // bay, at the line of the chain.
      const bool isThere = std::ranges::any_of(scene.notes.texts, [&](const eng::Text& t) {
        return t.text.starts_with(width) && eng::geo::length(t.at - on) < 6 * eng::kMillimetre;
      });
      numbers += isThere;
      EXPECT_TRUE(wanted == Perhaps || isThere == (wanted == Yes)) << width << " is there: " << isThere;
    }
    const bool isFound = collected.contains(chain->get_Id());
    // A number on paper means that the collector must find the chain. The reverse is not asked
    // for: the chain may be found though no number shows.
    EXPECT_TRUE(isFound || numbers == 0);
    EXPECT_TRUE(isShown || !isFound);
  }
};

TEST(NotesInViews, SpeakOfWhatIsSeenThere) {
  // SEED repeats one building and its steps, with the number that SCOPED_TRACE has printed for a
  // failure.
  const char* chosen = std::getenv("SEED");
  for (int round = 0; round < Vantrel::rounds(6); ++round) {
    const unsigned seed = chosen ? unsigned(std::atoi(chosen)) : unsigned(round);
    NotedBuilding building(seed);
    for (const Ref<View>& view : {Ref<View>(building.plan), Ref<View>(building.section)}) building.check(view);
    const eng::ADocument& model = building.document->native();
    const std::size_t built = model.undoNames().size();
    for (int step = 0; step < 40 && !testing::Test::HasFailure(); ++step) {
      SCOPED_TRACE("SEED=" + std::to_string(seed) + ", step " + std::to_string(step));
      // Undo comes up one time in eight and only while there is a step after the building's own;
      // with none, the first condition settles it and no number is drawn.
      if (model.undoNames().size() == built || building.upTo(8)) building.changed([&] { building.change(); });
      else building.document->native().undo();
      for (const Ref<View>& view : {Ref<View>(building.plan), Ref<View>(building.section)}) building.check(view);
    }
    if (testing::Test::HasFailure() || chosen) return;
  }
}

}  // namespace
