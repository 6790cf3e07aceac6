// Any house, rebuilt in any way, is at each time the house that was drawn so at once: what has gone, what is still to
// come and what belongs to another alternative leaves no trace in what stands.
#include <random>
#include "engine/drawing/draw.h"
#include "engine/families/FamilyInstance.h"
#include "engine/options/DesignOption.h"
#include "engine/options/isBuilt.h"
#include "engine/parts/DPart.h"
#include "engine/rooms/SpatialElementGeometry.h"
#include "engine/solids/extent.h"
#include "engine/views/takeScene.h"
#include "engine/walls/VWall.h"
#include "interface/DB/analytical/AnalyticalModel.h"
#include "interface/DB/analytical/AnalyticalModelSelector.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/rooms/Room.h"
#include "interface/testing/networkModel.h"
#include "interface/testing/warnings.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// Draws a random house, rebuilds it and compares what is measured at each time. The two times are
// either two phases or, with areAlternatives, two design options; isSecond chooses between them
// throughout.
struct RebuiltHouses : NetworkModel {
  using Elements = std::vector<Ref<Element>>;
  // The model must come with at least two phases. The first serves as the time before the
  // rebuilding and the second as the time after.
  const ElementId old = document->get_Phases()->get_Item(0)->get_Id(),
                  now = document->get_Phases()->get_Item(1)->get_Id();
  eng::ADocument& model = document->native();
  const Ref<ViewPlan> plan = first<ViewPlan>();
  const Ref<View3D> space = first<View3D>();
  std::mt19937 random;
  Ref<WallType> thick, thin, glass;
  ElementId options[2];
  bool areAlternatives = false;  // in place of phases

  RebuiltHouses() {
    changed([&] {
      // The first basic and the first curtain type are taken; the checks for null keep later ones
      // from replacing them.
      for (const auto& type : document->get_WallTypes()) {
        if (type->get_Kind() == WallKind::Basic && !thick) thick = typeOf(type, "Thick", 14 / 12.0);
        if (type->get_Kind() == WallKind::Curtain && !glass) glass = type;
      }
      thin = typeOf(thick, "Thin", 0.4);
    });
  }
  // The copy gets a single layer, so its width is exactly the given number of feet and volumes can
  // be worked out by hand.
  static Ref<WallType> typeOf(const Ref<WallType>& like, const char* name, double feet) {
    const auto type = as<WallType>(like->Duplicate(name));
    type->SetCompoundStructure(CompoundStructure::CreateSingleLayerCompoundStructure(
        MaterialFunctionAssignment::Structure, feet, ElementId()));
    return type;
  }
  // The upper bound of the distribution is included, hence count - 1: pick(3) gives 0, 1 or 2.
  int pick(int count) { return std::uniform_int_distribution(0, count - 1)(random); }
  double pick(double low, double high) { return std::uniform_real_distribution(low, high)(random); }

  // Takes the first symbol of the category, so the model must already have a door, a beam and a
  // column loaded.
  Ref<FamilySymbol> typeOf(BuiltInCategory category) const {
    return as<FamilySymbol>(
        New<FilteredElementCollector>(document)->OfClass<FamilySymbol>()->OfCategory(category)->FirstElement());
  }
  Ref<Wall> wall(const XYZ& from, const XYZ& to, const Ref<WallType>& type) const {
    return create->NewWall(Line::get_Bound(from, to), type, level, 10, 0, false, false);
  }
  Ref<Element> beam(const XYZ& from, const XYZ& to) const {
    return create->NewFamilyInstance(Line::get_Bound(from, to), typeOf(BuiltInCategory::OST_StructuralFraming), level,
                                     Structure::StructuralType::Beam);
  }
  Ref<Element> column(const XYZ& at) const {
    return create->NewFamilyInstance(at, typeOf(BuiltInCategory::OST_StructuralColumns), level,
                                     Structure::StructuralType::Column);
  }

  // --- at one time or the other

  void lookAt(bool isSecond) {
    // Phases need no switching here, since measure passes the phase on to each question it asks.
    if (!areAlternatives) return;
    const auto& set = *model.only<eng::DesignOptionSet>();
    if (const ElementId wanted = options[isSecond]; !(set.primaryOptionId == wanted))
      changed([&] { model.edit(set)->primaryOptionId = wanted; });
  }
  void addRooms(bool isSecond, const std::vector<UV>& points) {
    // Rooms belong to no option, so the second alternative must find the first one's rooms and
    // only their walls differ.
    if (areAlternatives && isSecond) return;  // the same ones, in other walls
    changed([&] {
      // The plan is put into the right phase before the rooms are made, because measure counts a
      // room only if its phaseId is the time asked for.
      plan->get_Parameter(BuiltInParameter::VIEW_PHASE)->Set(isSecond || areAlternatives ? now : old);
      for (const UV& at : points) create->NewRoom(level, at);
    });
  }
  double finishesOf(const eng::RoomElem& room) const {  // on its walls
    // Only side faces that arise from a face of an element are added up. A room for which nothing
    // can be calculated counts as 0.
    const auto found = eng::SpatialElementGeometryCalculator(model).calculate(room);
    double area = 0;
    if (found)
      for (const auto& ofFace : found->subfaces)
        for (const eng::SpatialElementBoundarySubface& s : ofFace)
          if (s.type == SubfaceType::Side && s.arisesFromFace) area += s.subface.solid().area(s.subface.face);
    return area;
  }
  // What there is at that time: areas of rooms, volumes of walls, lengths of beams and who bears them.
  std::map<std::string, double> measure(bool isSecond) {
    // Has to come first: with alternatives, all that follows depends on which option is the
    // primary one.
    lookAt(isSecond);
    std::map<std::string, double> sums;
    // Alternatives both stand in the later phase, so the option alone tells them apart.
    const ElementId phase = isSecond || areAlternatives ? now : old;
    // The id is part of each name, so two houses agree only if the same elements have the same
    // values, not just equal totals.
    const auto nameOf = [](const char* what, const eng::Element& e) {
      return what + (" " + std::to_string(e.id().get_IntegerValue()));
    };
    model.each<eng::RoomElem>([&](const eng::RoomElem& room) {
      if (!(room.phaseId == phase)) return;
      sums[nameOf("room", room)] = room.getArea();
      sums[nameOf("finishes of room", room)] = finishesOf(room);
    });
    model.each<eng::VWall>([&](const eng::VWall& e) {
      if (isBuilt(e, phase)) sums[nameOf("wall", e)] = e.getVolume({phase, {}});
    });
    if (phase == now)  // nobody asks for the cut lengths of an old house
      model.each<eng::FamilyInstance>([&](const eng::FamilyInstance& e) {
        if (e.structuralType != Structure::StructuralType::Beam || !isBuilt(e, phase)) return;
        sums[nameOf("beam", e)] = *e.getCutLength();
        // The 1 only marks that this support is there; a support that is lost or added shows up as
        // a missing or surplus name.
        for (const auto& support : wrap<Element>(&e)->GetAnalyticalModel()->GetAnalyticalModelSupports())
          sums[nameOf("beam", e) + " on " + support->GetSupportingElement().ToString()] = 1;
      });
    return sums;
  }
  void lookFrom(const Ref<View>& view, bool isSecond) {
    changed([&] { view->get_Parameter(BuiltInParameter::VIEW_PHASE)->Set(isSecond ? now : old); });
  }
  // So long are all lines together that are not broken.
  double linesIn(const Ref<View>& view, bool isSecond) {
    lookFrom(view, isSecond);
    const eng::Drawing drawing = eng::draw(eng::takeScene(model.at<eng::DBView>(view->get_Id())));
    double length = 0;
    for (const eng::Drawing::Item& item : drawing.items) {
      // Skips what is not lines, and lines drawn with a dashed pen.
      if (item.kind != eng::Drawing::Kind::Lines || !drawing.pens[std::size_t(item.look)].dashes.empty()) continue;
      for (int i = item.first; i < item.last; ++i)
        for (std::size_t k = 1; k < drawing.path(i).size(); ++k)
          length += eng::geo::length(drawing.path(i)[k] - drawing.path(i)[k - 1]) * drawing.scale;
    }
    return length;
  }
  // What a file says that is written through a view.
  WrittenIfc write(bool isSecond) {
    // The export goes through this view, so its phase decides which house is written.
    lookFrom(space, isSecond);
    const auto options = New<IFCExportOptions>();
    options->set_FilterViewId(space->get_Id());
    // The process id keeps test runs that share the folder from overwriting each other's file.
    const std::string name = "rebuilt" + std::to_string(getpid()), folder = testing::TempDir();
    EXPECT_TRUE(document->Export(folder, name, options));
    WrittenIfc file = WrittenIfc::read(folder + "/" + name + ".ifc");
    std::filesystem::remove(folder + "/" + name + ".ifc");
    EXPECT_TRUE(file.isValid);
    return file;
  }
  static void expectSame(const WrittenIfc& found, const WrittenIfc& wanted, const char* when) {
    for (const std::string& difference : found.compare(wanted)) ADD_FAILURE() << when << ": " << difference;
  }
  // The first loop finds values that are missing or differ, the second those that should not be
  // there. One alone would miss the other kind.
  static void expectSame(const std::map<std::string, double>& found, const std::map<std::string, double>& wanted,
                         const char* when) {
    for (const auto& [name, value] : wanted)
      if (const auto own = found.find(name); own == found.end()) ADD_FAILURE() << when << ": there is no " << name;
      else EXPECT_NEAR(own->second, value, 1e-6) << when << ": " << name;
    for (const auto& [name, value] : found)
      EXPECT_TRUE(wanted.contains(name)) << when << ": " << name << " is too many";
  }

  // --- a house, and what becomes of it

  struct Line2 {
    XYZ from, to;
  };
  // Builds and measures the first house, then builds the second around what stays. The first is
  // measured again and must not have changed. Then everything that went is deleted for good, and
  // the second must not change either.
  void rebuild() {
    // With w = 30, d = 18, a = 15 and out = 40 the house is 30 by 18 with a partition at x = 15,
    // and an annexe reaches on to x = 40. The three points are then (7.5, 6), (22.5, 6) and (35,
    // 9), one for each room.
    const double w = pick(20, 40), d = pick(14, 30), a = w * pick(0.3, 0.7), out = w + pick(8, 14);
    const std::vector<UV> points{UV(a / 2, d / 3), UV((a + w) / 2, d / 3), UV((w + out) / 2, d / 2)};
    // The order counts: index 1 is the wall towards the annexe and index 4 the partition, and the
    // loop below treats just these two differently.
    const std::vector<Line2> lines{{{0, 0, 0}, {w, 0, 0}},
                                   {{w, 0, 0}, {w, d, 0}},
                                   {{w, d, 0}, {0, d, 0}},
                                   {{0, d, 0}, {0, 0, 0}},
                                   {{a, 0, 0}, {a, d, 0}}};
    const std::vector<Line2> annexe{{{w, 0, 0}, {out, 0, 0}}, {{out, 0, 0}, {out, d, 0}}, {{out, d, 0}, {w, d, 0}}};
    const Ref<WallType> types[]{thick, thin, glass};
    // The order of the values counts, as random numbers are cast to them. pick(3) gives Stays,
    // Goes or Replaced, and pick(2) * 2 gives Stays or Replaced. Comes is reached only by the
    // annexe.
    enum Fate { Stays, Goes, Replaced, Comes };
    std::vector<std::pair<Line2, Fate>> walls;
    for (std::size_t i = 0; i < lines.size(); ++i)
      walls.emplace_back(lines[i], Fate(i == 1 || i == 4 ? pick(3) : pick(2) * 2));  // a house keeps its outer walls
    // 0 means no annexe at all, 1 one that is pulled down and 2 one that is added.
    if (const int change = pick(3)) {
      const Fate fate = change == 1 ? Goes : Comes;
      for (const Line2& line : annexe) walls.emplace_back(line, fate);
    }
    const XYZ posts[]{{a / 2, 3, 0}, {a / 2, d - 3, 0}};
    // Comes is not possible here, so both posts stand in the first house when the beam is laid
    // between them.
    const Fate ofPosts[]{Fate(pick(3)), Fate(pick(3))};

    // What the first house has and the second has not. These are demolished, where phases are
    // used, and deleted at the end.
    Elements going;
    const auto make = [&](bool isSecond) {
      changed([&] {
        const auto add = [&](Fate fate, auto make) {
          // The first pass makes all but Comes; the second makes Comes and Replaced. Stays is not
          // made twice, since its element from the first pass still stands.
          const bool isOld = fate != Comes, isThere = isSecond ? fate == Comes || fate == Replaced : isOld;
          if (!isThere) return;
          const bool stays = fate == Stays;
          // What stays goes into the main model and so belongs to both alternatives; the rest goes
          // into the option of this pass.
          if (areAlternatives) eng::DesignOption::activate(model, stays ? ElementId() : options[isSecond]);
          const Ref<Element> made = make();
          // Dates the elements of the first house back; those of the second keep the phase they
          // are made in.
          if (!isSecond && !areAlternatives) made->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(old);
          if (!isSecond && !stays) going.push_back(made);
        };
        for (const auto& [line, fate] : walls)
          add(fate, [&, line = line] {
            // The seed fixes the whole sequence of picks, so one more or one fewer anywhere above
            // turns every seed into another house. Glass comes only in the second pass.
            const auto type = types[isSecond ? pick(3) : pick(2)];
            const auto made = wall(line.from, line.to, type);
            // About every second wall that is not glass gets a door, at 0.4 of its length.
            if (!(type == glass) && pick(2))
              create->NewFamilyInstance(line.from + (line.to - line.from) * 0.4, typeOf(BuiltInCategory::OST_Doors),
                                        made, level, Structure::StructuralType::NonStructural);
            return made;
          });
        for (const int i : {0, 1}) add(ofPosts[i], [&] { return column(posts[i]); });
        // Made once and kept, the beam goes through the rebuilding while its posts may go or be
        // replaced. Its cut length and its supports are what measure looks at.
        if (!isSecond) add(Stays, [&] { return beam(posts[0] + XYZ(0, 0, 9), posts[1] + XYZ(0, 0, 9)); });
        // Leaves no option active, so the rooms made next belong to the main model.
        if (areAlternatives) eng::DesignOption::activate(model, {});
      });
      addRooms(isSecond, points);
    };
    make(false);
    const auto before = measure(false);
    // Files are compared for phases only; with alternatives this stays empty and is not looked at.
    const WrittenIfc fileBefore = areAlternatives ? WrittenIfc() : write(false);
    make(true);
    // The old parts are demolished only after the new ones stand. Alternatives skip this, as both
    // exist side by side and the primary option decides.
    if (!areAlternatives)
      changed([&] {
        for (const Ref<Element>& e : going) e->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(now);
      });
    // What was built or demolished later must not show in the first house.
    expectSame(measure(false), before, "first");
    const auto after = measure(true);
    WrittenIfc fileAfter;
    double linesAfter[2]{};
    if (!areAlternatives) {
      expectSame(write(false), fileBefore, "first file");
      fileAfter = write(true);
      // Taken while the demolished elements still exist, to be compared with the drawings made
      // after they are deleted.
      linesAfter[0] = linesIn(plan, true), linesAfter[1] = linesIn(space, true);
    }
    // The second house must look the same whether these elements are merely gone by then or were
    // deleted altogether.
    changed([&] {
      for (const Ref<Element>& e : going) document->Delete(e);
    });
    expectSame(measure(true), after, "second");
    if (areAlternatives) return;
    expectSame(write(true), fileAfter, "second file");
    // The limit is wider than for the measures, as this is the sum of all unbroken lines in a
    // drawing.
    EXPECT_NEAR(linesIn(plan, true), linesAfter[0], 0.01) << "on the plan";
    EXPECT_NEAR(linesIn(space, true), linesAfter[1], 0.01) << "in space";
  }
  void rebuildMany() {
    // With SEED set, only that one house is built, which repeats a failure from the number in its
    // trace.
    const char* only = std::getenv("SEED");
    // Stops at the first seed that fails, so the trace names the house to look at.
    for (int seed = 0; seed < Vantrel::rounds(5) && !HasFailure(); ++seed) {
      if (only) seed = std::atoi(only);
      SCOPED_TRACE("SEED=" + std::to_string(seed));
      random.seed(unsigned(seed));
      rebuild();
      changed([&] {
        // The ids are gathered first, since deleting would change the very elements that are being
        // walked through.
        std::vector<ElementId> all;
        for (const eng::ARuntimeClass* c :
             {&eng::classOf<eng::VWall>(), &eng::classOf<eng::FamilyInstance>(), &eng::classOf<eng::RoomElem>()})
          model.elements().each(*c, [&](const eng::Element& e) { all.push_back(e.id()); });
        // An element may have gone along with one deleted before it, so each id is looked up
        // again.
        for (const ElementId id : all)
          if (const auto e = document->get_Element(id)) document->Delete(e);
      });
      if (only) break;
    }
  }
};

TEST_F(RebuiltHouses, AreInEachPhaseTheHouseThatStandsThere) { rebuildMany(); }

TEST_F(RebuiltHouses, AreInEachAlternativeTheHouseThatStandsThere) {
  areAlternatives = true;
  changed([&] {
    const auto set = model.add<eng::DesignOptionSet>();
    // Index 0 is the first house and 1 the second, as make and lookAt expect when they use
    // isSecond as an index.
    for (const int i : {0, 1}) options[i] = eng::DesignOption::create(model, set->id(), i ? "B" : "A");
  });
  rebuildMany();
}

// A front is replaced in its line, and the new one is moved later: the old house keeps its room.
TEST_F(RebuiltHouses, StayWhatTheyWereWhenTheNewFrontMoves) {
  Ref<Wall> front;
  changed([&] {
    front = wall({0, 0, 0}, {30, 0, 0}, thick);
    // The whole first house is dated back, or its walls would not enclose a room in the old phase.
    for (const Ref<Wall>& e : {front, wall({30, 0, 0}, {30, 20, 0}, thick), wall({30, 20, 0}, {0, 20, 0}, thick),
                               wall({0, 20, 0}, {0, 0, 0}, thick)})
      e->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(old);
  });
  addRooms(false, {UV(15, 10)});
  const auto before = measure(false);
  changed([&] { front->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(now); });
  // Lies exactly where the demolished front was, but belongs to the later phase.
  const Ref<Wall> renewed = changed([&] { return wall({0, 0, 0}, {30, 0, 0}, thick); });
  addRooms(true, {UV(15, 10)});
  const auto areaNow = [&] {
    double area = 0;
    model.each<eng::RoomElem>([&](const eng::RoomElem& room) { area += room.phaseId == now ? room.getArea() : 0; });
    return area;
  };
  // Each side wall reaches into the room by half its thickness, so the clear width is 30 less one
  // thickness of 14 inches, about 28.83.
  const double area = areaNow(), width = 30 - thick->get_Width();
  for (const double by : {2.0, -2.0}) {
    // Moving the front by 2 pushes it into the room and takes 2 * 28.83, about 57.7, from its
    // area; moving it by -2 adds as much. The old room must not notice either.
    changed([&] { document->Move(renewed, {0, by, 0}); });
    const auto then = measure(false);
    for (const auto& [name, value] : before)
      if (name.starts_with("room")) { EXPECT_NEAR(then.at(name), value, 1e-6) << by; }
    EXPECT_NEAR(areaNow(), area - by * width, 1e-6) << by;
    // Takes the move back, so that the second one starts from the original line as well.
    model.undo();
  }
}

// A wall that was there before gets a door.
TEST_F(RebuiltHouses, HavePartsThatStoodOtherwise) {
  const Ref<Wall> host = changed([&] {
    const auto made = wall({0, 0, 0}, {20, 0, 0}, thick);
    made->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(old);
    return made;
  });
  changed([&] { PartUtils::CreateParts(document, {host->get_Id()}); });
  // 20 * 10 * 14 / 12, about 233.3 cubic feet for the wall without a door.
  const double whole = 20 * 10 * thick->get_Width();
  const auto volumeThen = [&](const eng::Standpoint& when) {
    double volume = 0;
    model.each<eng::DPart>([&](const eng::DPart& part) { volume += part.getSolid(when)->mass().volume; });
    return volume;
  };
  EXPECT_NEAR(volumeThen({}), whole, 1e-6);
  changed([&] {
    create->NewFamilyInstance({8, 0, 0}, typeOf(BuiltInCategory::OST_Doors), host, level,
                              Structure::StructuralType::NonStructural);
  });
  // The door cuts more than 10 cubic feet out of the part as it is now. Seen from the old phase it
  // is not there yet, and the part is whole again.
  EXPECT_LT(volumeThen({}), whole - 10);
  EXPECT_NEAR(volumeThen({old}), whole, 1e-6);
}

// The column at one end of a beam is taken away: each state shows the beam as long as it was then.
TEST_F(RebuiltHouses, HaveBeamsThatEndedAtFormerColumns) {
  const Ref<Element> member = changed([&] { return beam({0, 0, 9}, {20, 0, 9}); });
  // Measures the beam along x by the extent of its shape in the view, which works because it runs
  // along that axis.
  const auto lengthIn = [&](bool isSecond) {
    lookFrom(space, isSecond);
    eng::geo::Extent box;
    box.add(*member->native().getShapeIn(model.at<eng::DBView>(space->get_Id())));
    return box.max.x - box.min.x;
  };
  EXPECT_NEAR(lengthIn(true), 20, 1e-6);
  const Ref<Element> post = changed([&] {
    const Ref<Element> made = column({20, 0, 0});
    // The beam is dated back too, so that it can be seen in both phases.
    for (const Ref<Element>& e : {made, member}) e->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(old);
    return made;
  });
  const double cut = lengthIn(false);
  EXPECT_LT(cut, 19.9);
  // The column has not been demolished yet, so it still cuts the beam in the later phase.
  EXPECT_NEAR(lengthIn(true), cut, 1e-6);
  changed([&] { post->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(now); });
  EXPECT_NEAR(lengthIn(false), cut, 1e-6);
  // Without the column the beam reaches its full 20 again, while the old phase goes on showing it
  // cut.
  EXPECT_NEAR(lengthIn(true), 20, 1e-6);
}

// An opening of 4 by 7 feet is bricked up.
TEST_F(RebuiltHouses, HaveOpeningsThatNewWallsClose) {
  const double width = thick->get_Width();
  const Ref<Wall> host = changed([&] { return wall({0, 0, 0}, {20, 0, 0}, thick); });
  const Ref<Opening> opening = changed([&] { return create->NewOpening(host, {5, 0, 0}, {9, 0, 7}); });
  const auto volumeOf = [](const Ref<Wall>& e) { return static_cast<const eng::VWall&>(e->native()).getVolume(); };
  const double open = volumeOf(host);
  Ref<Wall> bricks;
  EXPECT_TRUE(warningsAfter(document, [&] {
                bricks = create->NewWall(Line::get_Bound({5, 0, 0}, {9, 0, 0}), thick, level, 7, 0, false, false);
              }).empty());
  // The new wall fills the opening exactly, so nothing overlaps: it keeps its full 4 * 7 and the
  // old wall gains nothing.
  EXPECT_NEAR(volumeOf(bricks), 4 * 7 * width, 1e-6);
  EXPECT_NEAR(volumeOf(host), open, 1e-6);
  const Warnings overlap{{BuiltInFailures::OverlapFailures::WallsOverlap, {host->get_Id(), bricks->get_Id()}}};
  // Without the opening the old wall fills up again to 20 * 10, and the bricks lie wholly inside
  // it and are left with no volume.
  EXPECT_EQ(warningsAfter(document, [&] { document->Delete(opening); }), overlap) << "nothing is left of the new wall";
  EXPECT_NEAR(volumeOf(bricks), 0, 1e-6);
  EXPECT_NEAR(volumeOf(host), 20 * 10 * width, 1e-6);
  // Brings the opening back, so that the next move starts from x = 5 to 9.
  model.undo();
  // The opening now reaches from 7 to 11 while the bricks still stand from 5 to 9, so only the 2
  // feet from 7 to 9 are free for them.
  EXPECT_EQ(warningsAfter(document, [&] { document->Move(opening, {2, 0, 0}); }), overlap);
  EXPECT_NEAR(volumeOf(bricks), 2 * 7 * width, 1e-6) << "the rest lies in the old wall";
  // From 12 to 16 the opening has left the bricks altogether. The two walls still overlap, but the
  // warning about this pair already stands and is not given a second time.
  EXPECT_TRUE(warningsAfter(document, [&] { document->Move(opening, {5, 0, 0}); }).empty()) << "told already";
}

}  // namespace
