// Panels told by numbers: two of them share a type exactly when one can be delivered for the other, those that nobody
// changed keep their name, and the drawings show all of each in its true length.
#include <map>
#include <random>
#include <set>
#include "engine/assemblies/AssemblyInstance.h"
#include "engine/document/names.h"
#include "engine/elements/shapes.h"
#include "engine/solids/extent.h"
#include "engine/views/ViewKinds.h"
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/testing/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// Places and directions are kept as seen from outside, so they can be turned round by arithmetic
// alone. The default order compares the place first, which lets a sort line holes up from left to
// right.
struct Hole {  // seen from outside, from the left end of the panel
  double at;
  int type;            // of `inserts`
  int hinges, swings;  // of doors: to the right, and out, or the other way
  double sill = 0;
  auto operator<=>(const Hole&) const = default;
};
const char* const inserts[]{"24 x 48 in", "36 x 48 in", "36 x 84 in"};
constexpr int kDoor = 2;

struct Told {
  enum Kind { Outer, Inner, OuterParts, InnerParts, Beams };
  Kind kind = Outer;
  double length = 16, height = 10;
  std::vector<Hole> holes{};
  double second = 0, shift = 0, aside = 0;  // of beams: the shorter one, beside the other
  int corner = 0, cornerSide = 0;           // where another wall meets it: to the right or left, outside or inside
  bool isInParts() const { return kind == OuterParts || kind == InnerParts; }

  using Numbers = std::vector<double>;
  // Lists the numbers in a fixed order, kind first, so that two lists can be compared item by
  // item. From behind, left and right change places and so do outside and inside: a hole at 4 in a
  // wall of 16 lies at 12, and its hinges and swings change sign.
  Numbers seen(bool turned) const {  // as they are, or from behind
    Numbers all{double(kind), length, height, second};
    // A shorter beam of 6 that starts at 0 beside one of 16 starts at 16 - 6 - 0 = 10 from behind,
    // and on the other side.
    if (kind == Beams) all.insert(all.end(), {turned ? length - second - shift : shift, turned ? -aside : aside});
    all.insert(all.end(), {double(turned ? -corner : corner), double(turned ? -cornerSide : cornerSide)});
    std::vector<Hole> there = holes;
    for (Hole& h : there) {
      if (turned) h.at = length - h.at, h.hinges *= -1, h.swings *= -1;
      // Directions count only for doors, and a wall in parts has no inserts among its members, so
      // there a door is merely an opening.
      if (h.type != kDoor || isInParts()) h.hinges = h.swings = 0;
    }
    // Turning reverses the order of the holes; sorted again, equal panels give equal lists.
    std::ranges::sort(there);
    for (const Hole& h : there)
      all.insert(all.end(), {h.at, double(h.type), double(h.hinges), double(h.swings), h.sill});
    return all;
  }
  // Unlike turning, this leaves swings and cornerSide alone, as a mirror image keeps its outside.
  // For beams only aside changes sign: reflecting them along the longer beam or across it gives
  // results half a turn apart, which product evens out.
  void mirror() {
    aside *= -1, corner *= -1;
    for (Hole& h : holes) h.at = length - h.at, h.hinges *= -1;
    std::ranges::sort(holes);
  }
  // The smaller of both views gives one list no matter which side a panel was told from: inner
  // walls of 16 with the same window at 4 or at 12 both yield the list with 4.
  Numbers product() const {  // brick is outside: then there is one way to put it up
    const bool isOneWay = kind == Outer || kind == OuterParts;
    return isOneWay ? seen(false) : std::min(seen(false), seen(true));
  }
};

struct AnyPanels : TestModel {
  std::mt19937 random;
  // A plain remainder gives the same numbers for a seed with every standard library, which a
  // standard distribution does not promise. n must be above zero.
  int below(int n) { return int(random() % unsigned(n)); }
  int side() { return below(2) ? 1 : -1; }
  template<class P> Ref<P> called(const std::string& name) {
    const eng::Element* found = nullptr;
    document->native().each<typename P::Engine>([&](const typename P::Engine& e) {
      if (!found && eng::getElementName(e) == name) found = &e;
    });
    return wrap<P>(found);
  }

  // For walls, inserts[i] is the element of told.holes[i], and change relies on that; for beams,
  // wall is the longer beam. A copy knows only its assembly: its directions and its wall stay
  // empty.
  struct Panel {
    Told told;
    XYZ left, along, out;
    ElementId wall, assembly;
    std::vector<ElementId> inserts{};
    ElementId section{}, neighbor{};
    bool isCopy = false;
  };
  std::vector<Panel> panels;

  Told tell() {
    if (!panels.empty() && below(2)) {  // one that is there already, or nearly: its mirror image, or other doors
      Told again = panels[std::size_t(below(int(panels.size())))].told;
      again.corner = again.cornerSide = 0;
      const int how = below(4);
      if (how == 0) again.mirror();
      if (how == 1)
        for (Hole& h : again.holes) h.hinges *= -1;
      return again;
    }
    Told t;
    t.kind = Told::Kind(below(5));
    t.length = below(2) ? 16 : 18;
    if (t.kind == Told::Beams) {
      t.second = 6, t.shift = below(3) * 5, t.aside = 4 * side();
      return t;
    }
    t.height = below(3) ? 10 : 11;
    // At most one hole fits near each end: 4 and 4.5 are too close, while 4.5 and 11.5 in a length
    // of 16 are 7 apart. The places are symmetric, so chance can also produce mirror images.
    for (const double at : {4., 4.5, t.length - 4.5, t.length - 4})
      if (below(3) == 0 && (t.holes.empty() || at - t.holes.back().at > 4))
        t.holes.push_back({at, below(3), side(), side()});
    return t;
  }

  // A negative product means that the door points against what is told. As it compares before it
  // flips, this can be called again after a wall was turned round, as change does.
  void turnDoor(const Panel& p, const Hole& h, ElementId id) {
    const auto door = as<FamilyInstance>(document->get_Element(id));
    if (door->get_HandOrientation().DotProduct(p.along) * h.hinges < 0) door->flipHand();
    if (door->get_FacingOrientation().DotProduct(p.out) * h.swings < 0) door->flipFacing();
  }

  void draw(Panel& p) {
    const auto create = document->get_Create();
    const Told& t = p.told;
    const XYZ right = p.left + p.along * t.length;
    if (t.kind == Told::Beams) {
      const auto beam = [&](const XYZ& from, double length) {
        XYZ to = from + p.along * length, begin = from;
        // Beams and walls are drawn in either direction by chance, as that must not influence the
        // type.
        if (below(2)) std::swap(begin, to);
        return create
            ->NewFamilyInstance(Line::get_Bound(begin, to), called<FamilySymbol>("6 x 12 in"), level,
                                Structure::StructuralType::Beam)
            ->get_Id();
      };
      p.wall = beam(p.left, t.length);
      const ElementId other = beam(p.left + p.along * t.shift + p.out * t.aside, t.second);
      document->Regenerate();
      p.assembly =
          AssemblyInstance::Create(document, {p.wall, other}, BuiltInCategory::OST_StructuralFraming)->get_Id();
      return;
    }
    const bool isOuter = t.kind == Told::Outer || t.kind == Told::OuterParts, isBackwards = below(2);
    const auto wall = create->NewWall(isBackwards ? Line::get_Bound(right, p.left) : Line::get_Bound(p.left, right),
                                      called<WallType>(isOuter ? "Outer wall 14 in" : "Inner wall 5 in"), level,
                                      t.height, 0, false, false);
    // A wall drawn backwards can face inwards. It is flipped before the inserts go in, so that
    // p.out is its outside when the doors are turned.
    if (wall->get_Orientation().DotProduct(p.out) < 0) wall->flip();
    p.wall = wall->get_Id();
    for (const Hole& h : t.holes) {
      const XYZ at = p.left + p.along * h.at + XYZ(0, 0, h.type == kDoor ? 0 : 3 + h.sill);
      p.inserts.push_back(create
                              ->NewFamilyInstance(at, called<FamilySymbol>(inserts[h.type]), wall, level,
                                                  Structure::StructuralType::NonStructural)
                              ->get_Id());
      turnDoor(p, h, p.inserts.back());
    }
    std::vector<ElementId> members{p.wall};
    if (t.isInParts()) {
      PartUtils::CreateParts(document, members);
      document->Regenerate();
      members = PartUtils::GetAssociatedParts(document, p.wall, false, false);
    } else members.insert(members.end(), p.inserts.begin(), p.inserts.end());
    p.assembly = AssemblyInstance::Create(document, members,
                                          t.isInParts() ? BuiltInCategory::OST_Parts : BuiltInCategory::OST_Walls)
                     ->get_Id();
  }

  // p may lie in panels, so it must not be used after the push_back at the end, which can move
  // them all.
  void copy(const Panel& p, double y) {
    Panel made{p.told, {}, {}, {}, {}, {}};
    made.isCopy = true;
    std::set<ElementId> before;
    const auto each = [&](auto f) {
      document->native().each<eng::AssemblyInstance>([&](const eng::AssemblyInstance& e) { f(e.id()); });
    };
    each([&](ElementId id) { before.insert(id); });
    changed([&] {
      const XYZ by(0, y, below(2) * 12);
      if (below(2)) ElementTransformUtils::CopyElement(document, p.assembly, by);
      else AssemblyInstance::PlaceInstance(document, typeOf(p), by);
    });
    each([&](ElementId id) {
      if (!before.contains(id)) made.assembly = id;
    });
    // Originals stand in rows from y = 0 to 240 and copies go to 1000 or beyond, so their middles
    // are well over 500 apart. This is looked at before the mirroring, which moves the copy.
    const auto at = [&](ElementId id) { return document->native().at<eng::Element>(id).getExtent().middle().y; };
    EXPECT_GT(at(made.assembly) - at(p.assembly), 500) << say(p.told);
    if (below(2)) {
      const double angle = below(628) / 100.;
      changed([&] {
        ElementTransformUtils::MirrorElement(document, made.assembly,
                                             New<Plane>(XYZ(std::cos(angle), std::sin(angle), 0), XYZ(0, y, 0)));
      });
      made.told.mirror();
    }
    panels.push_back(made);
  }

  ElementId typeOf(const Panel& p) { return document->get_Element(p.assembly)->GetTypeId(); }
  std::string nameOf(const Panel& p) {
    return as<AssemblyInstance>(document->get_Element(p.assembly))->get_AssemblyTypeName();
  }

  static std::string say(const Told& t) {
    std::string text;
    for (const double n : t.seen(false)) text += std::to_string(n).substr(0, 5) + " ";
    return text;
  }
  // Two maps check both directions: equal numbers must lead to one type, and one type to equal
  // numbers. Each panel is held against the first of its group, which spares comparing all pairs.
  // The maps point into panels, which must not grow meanwhile.
  void expectTypes(const std::string& when) {
    std::map<Told::Numbers, const Panel*> types;
    std::map<ElementId, const Panel*> owners;
    for (const Panel& p : panels) {
      const auto [known, isNew] = types.insert({p.told.product(), &p});
      EXPECT_EQ(typeOf(p), typeOf(*known->second))
          << when << ": one product, " << say(p.told) << "and " << say(known->second->told);
      const auto [owner, isFirst] = owners.insert({typeOf(p), &p});
      EXPECT_EQ(p.told.product(), owner->second->told.product())
          << when << ": two products, " << say(p.told) << "and " << say(owner->second->told);
    }
  }
  // Each of its corners is on the paper, and they are as far apart there as it is long.
  void expectDrawn(const Panel& p, const std::string& when) {
    if (p.section == ElementId()) return;
    const auto& view = document->native().at<eng::DBViewSection>(p.section);
    const eng::geo::Frame frame = view.getFrame();
    eng::geo::Interval wide, high;
    // Corners are measured in the frame of the view, as the crop is, so a turned panel still shows
    // its length along u.
    for (const ElementId id : as<AssemblyInstance>(document->get_Element(p.assembly))->GetMemberIds())
      for (const eng::geo::SolidPtr& solid : eng::solidsOf(document->native().at<eng::Element>(id)))
        for (const eng::geo::Vec corner : solid->corners) wide.add(frame.in(corner).u), high.add(frame.in(corner).v);
    // A neighbour may shift the end where it meets the panel: half of a 14 in wall is 0.583 ft,
    // just under 0.6.
    EXPECT_NEAR(wide.size(), p.told.length, p.told.corner ? 0.6 : 0.01) << when << say(p.told);
    EXPECT_LT(view.crop.min.get_X(), wide.from) << when << say(p.told);
    EXPECT_GT(view.crop.max.get_X(), wide.to) << when << say(p.told);
    EXPECT_LT(view.crop.min.get_Y(), high.from) << when << say(p.told);
    EXPECT_GT(view.crop.max.get_Y(), high.to) << when << say(p.told);
  }

  // One number of the panel, or none: then only its place changes.
  std::string change(Panel& p) {
    Told& t = p.told;
    const auto wall = document->get_Element(p.wall);
    if (p.isCopy) {
      ElementTransformUtils::MoveElement(document, p.assembly, XYZ(3, 2, 0));
      return "a copy moved";
    }
    // Cases that do not fit the panel fall through to the turn at the end, such as another height
    // for beams or a flip where the first hole is no door.
    const int what = below(8);
    // The neighbour is no member of the assembly, so it would stay behind when the panel turns or
    // changes its length.
    const auto standAlone = [&] {
      if (!(p.neighbor == ElementId())) document->Delete({p.neighbor});
      p.neighbor = {}, t.corner = t.cornerSide = 0;
    };
    const bool hadNeighbor = t.corner != 0;
    if (what >= 3) standAlone();
    if (what == 7 && hadNeighbor) return "no neighbour";
    if (what == 5 && t.kind != Told::Beams) {
      t.corner = side(), t.cornerSide = side();
      const XYZ at = p.left + p.along * (t.corner > 0 ? t.length : 0);
      p.neighbor = document->get_Create()
                       ->NewWall(Line::get_Bound(at, at + p.out * (12 * t.cornerSide)), as<Wall>(wall)->get_WallType(),
                                 level, 10, 0, false, false)
                       ->get_Id();
      return "a neighbour";
    }
    if (what == 6 && !t.holes.empty() && t.holes[0].type != kDoor) {
      const double by = t.holes[0].sill > 0 ? -0.5 : 0.5;
      ElementTransformUtils::MoveElement(document, p.inserts[0], XYZ(0, 0, by));
      t.holes[0].sill += by;
      return "a window lifted";
    }
    if (what == 0 && !t.holes.empty()) {
      // The move goes towards the middle: 4 becomes 4.5 in a length of 16. The first of two holes
      // thus stays left of the second, and inserts[0] still belongs to holes[0].
      const double by = t.holes[0].at < t.length / 2 ? 0.5 : -0.5;
      ElementTransformUtils::MoveElement(document, p.inserts[0], p.along * by);
      t.holes[0].at += by;
      return "an insert moved";
    }
    if (what == 1 && !t.holes.empty() && t.holes[0].type == kDoor) {
      t.holes[0].hinges *= -1;
      as<FamilyInstance>(document->get_Element(p.inserts[0]))->flipHand();
      return "a door flipped";
    }
    if (what == 2 && t.kind != Told::Beams) {
      // Swaps 10 and 11, as 34 - length below swaps 16 and 18.
      t.height = 21 - t.height;
      wall->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(t.height);
      return "another height";
    }
    if (what == 3 && t.kind != Told::Beams) {
      t.length = 34 - t.length;
      // The left end stays, so the told places of the holes hold. The line now runs from left to
      // right however the wall was drawn, which can turn it round; its side is put right first,
      // then the doors.
      as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound(p.left, p.left + p.along * t.length));
      if (as<Wall>(wall)->get_Orientation().DotProduct(p.out) < 0) as<Wall>(wall)->flip();
      for (std::size_t i = 0; i < t.holes.size(); ++i) turnDoor(p, t.holes[i], p.inserts[i]);
      return "another length";
    }
    // Cases below 3 that fell through still have their neighbour here.
    standAlone();
    const double angle = below(628) / 100.;
    ElementTransformUtils::RotateElement(document, p.assembly, Line::get_Bound(p.left, p.left + XYZ(0, 0, 1)), angle);
    // The axis goes through p.left, so only the directions change: a quarter turn takes along from
    // (1, 0) to (0, 1) and out from (0, -1) to (1, 0).
    const auto turned = [&](const XYZ& v) {
      const double c = std::cos(angle), s = std::sin(angle);
      return XYZ(v.get_X() * c - v.get_Y() * s, v.get_X() * s + v.get_Y() * c, 0);
    };
    p.along = turned(p.along), p.out = turned(p.out);
    return "turned";
  }
};

TEST_F(AnyPanels, AreOneProductWhereOneCanBeDeliveredForTheOther) {
  for (int seed = 0; seed < Vantrel::rounds(6); ++seed) {
    SCOPED_TRACE(seed);
    random.seed(unsigned(seed));
    panels.clear();
    document = application->NewProjectDocument("Default"), level = first<Level>();
    for (int i = 0; i < 40; ++i) {
      const double angle = below(4) ? below(628) / 100. : below(4) * eng::geo::kPi / 2;
      const XYZ along(std::cos(angle), std::sin(angle), 0);
      // Places are 60 apart and panels at most 18 long, so they do not touch. With along (1, 0),
      // out is (0, -1), and someone standing out there sees along run to the right.
      panels.push_back({tell(), XYZ(i % 8 * 60, i / 8 * 60, 0), along, XYZ(along.get_Y(), -along.get_X(), 0), {}, {}});
      changed([&] { draw(panels.back()); });
    }
    for (int i = 0; i < 8; ++i) copy(panels[std::size_t(below(40))], 1000 * (i + 1));
    expectTypes("drawn");
    if (HasFailure()) return;
    std::map<ElementId, int> drawn;
    // One panel of each type gets a section, as views are allowed only while no other assembly of
    // the type has any. The size of the map before the insertion numbers the names: P-0, P-1 and
    // so on.
    for (Panel& p : panels)
      if (const auto [type, isFirst] = drawn.insert({typeOf(p), int(drawn.size())}); isFirst)
        changed([&] {
          as<AssemblyInstance>(document->get_Element(p.assembly))
              ->set_AssemblyTypeName("P-" + std::to_string(type->second));
          p.section = AssemblyViewUtils::CreateDetailSection(document, p.assembly,
                                                             AssemblyDetailViewOrientation(below(2)))
                          ->get_Id();
        });
    for (int step = 0; step < 12; ++step) {
      std::map<const Panel*, std::string> names;
      for (const Panel& p : panels) names[&p] = nameOf(p), expectDrawn(p, "before");
      Panel& one = panels[std::size_t(below(int(panels.size())))];
      const Told::Numbers before = one.told.product();
      std::string what;
      changed([&] { what = change(one); });
      const std::string when = what + " " + std::to_string(step) + " ";
      expectTypes(when);
      for (const Panel& p : panels) {
        // A change need not alter the product: flipping a door in a wall of parts leaves the
        // numbers alike, and then the name has to stay.
        const bool isChanged = &p == &one && before != p.told.product();
        EXPECT_TRUE(isChanged || nameOf(p) == names[&p])
            << when << nameOf(p) << " for " << names[&p] << ", " << say(p.told);
        expectDrawn(p, when);
      }
      if (below(3)) continue;
      // told is not taken back with the model, so after the undo only names are compared. The redo
      // brings the model in line with the numbers again before the next step.
      document->native().undo();
      for (const Panel& p : panels) EXPECT_EQ(nameOf(p), names[&p]) << when << "undone, " << say(p.told);
      document->native().redo();
      expectTypes(when + "done again");
    }
    if (HasFailure()) return;
  }
}

}  // namespace
