// Anna and Ben each do something to one thing, and neither knows of the other: what both have in the end, and who has
// read what he has lost.
#include "engine/families/FamilyInstance.h"
#include "engine/solids/extent.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/energy/EnergyDataSettings.h"
#include "interface/DB/events/EventArgs.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/SpatialElementTag.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/tags/IndependentTag.h"
#include "interface/DB/texts/TextElement.h"
#include "interface/testing/colleagues.h"

namespace {

using namespace Vantrel::Tarsil;

// Plays through a table of clashes between two copies of one model and checks that both copies end
// up alike. Each Deed brings its setup, one change for Anna, one for Ben and a text that sums up
// the result, and is run twice: once Anna gives first, once Ben. Elements are kept by id under
// short names, so that a case set up in one copy can be looked up in the other. The helpers draw
// and count around x, which has to move on before a case draws anything. The last test has one
// person do both.
struct AtOnce : Colleagues<TestModel> {
  double x = 0;  // each case has a site of its own
  std::map<std::string, ElementId> known;
  std::map<ElementId, String> told;  // unique ids of what came

  void SetUp() override {
    document = application->NewProjectDocument("Default");
    level = typeCalled<Level>("Level 1");
    application->add_DocumentChanged([&](auto&, const Ref<Events::DocumentChangedEventArgs>& args) {
      const Ref<Document> in = args->GetDocument();
      for (const ElementId id : args->GetAddedElementIds())
        if (const Ref<Element> e = in->get_Element(id)) told[id] = e->get_UniqueId();
    });
    share();
  }

  // Takes an element by its own name or, for a family symbol, by that of its family, so "Table" is
  // found whatever its type is called. The first match stays, and a name that nothing has throws
  // here instead of handing on a null.
  template<class P> Ref<P> typeCalled(const std::string& name) const {
    Ref<P> found;
    document->native().elements().each(eng::classOf<typename P::Engine>(), [&](const eng::Element& e) {
      const auto* symbol = eng::cast<eng::FamilySymbol>(&e);
      const eng::Element* family = symbol ? document->native().find(symbol->familyId) : nullptr;
      if (!found && (e.getName() == name || (family && family->getName() == name))) found = wrap<P>(&e);
    });
    if (!found) throw std::logic_error(name);
    return found;
  }
  XYZ at(double dx, double y, double z = 0) const { return {x + dx, y, z}; }
  // Looks in the copy that document points to now, so one name can give an element in one copy and
  // null in the other. isThere rests on that null.
  Ref<Element> operator[](const char* name) { return document->get_Element(known[name]); }
  template<class E> E call(const char* name, E e) {
    known[name] = e->get_Id();
    return e;
  }
  Ref<Wall> wall(const char* name, const XYZ& from, const XYZ& to) {
    return call(
        name, document->get_Create()->NewWall(Line::get_Bound(from, to), typeCalled<WallType>("Plain wall 8 in"), level,
                                              10, 0, false, false));
  }
  Ref<FamilyInstance> put(const char* name, const char* type, const XYZ& where, const Ref<Element>& on = nullptr) {
    return call(name, document->get_Create()->NewFamilyInstance(where, typeCalled<FamilySymbol>(type), on, level,
                                                                Structure::StructuralType::NonStructural));
  }
  static Ref<ElementSet> only(const Ref<Element>& e) {
    const auto set = New<ElementSet>();
    set->Insert(e);
    return set;
  }
  // Asks the wall for a side face, so the wall must have its geometry by then. The cases therefore
  // call Regenerate when they have made walls in the same change.
  void plug(const Ref<Wall>& into, const XYZ& where) {  // an outlet into its face
    const auto face = HostObjectUtils::GetSideFaces(into, ShellLayerType::Interior)[0];
    document->get_Create()->NewFamilyInstance(face, where, XYZ(0, 0, 1), typeCalled<FamilySymbol>("Socket"));
  }
  Ref<View> view() { return wrap<View>(document->native().only<eng::DBView>()); }
  // Who keeps a database by unique ids finds all that he heard of.
  void exchange(int who) {
    told.clear();
    give(who);
    // What came and went again within this exchange has no element any more and is passed over.
    // For the rest, the unique id heard in the event has to lead to the same element as the id, so
    // it may not change after the event.
    for (const auto& [id, name] : told)
      if (const Ref<Element> e = document->get_Element(id)) {
        EXPECT_EQ(document->get_Element(name), e) << id.ToString();
      }
  }
  Ref<View> plan() { return as<View>((*this)["plan"]); }
  void drawPlan() {
    call("plan", document->get_Create()->NewViewPlan("Plan " + std::to_string(int(x)), level, ViewPlanType::FloorPlan));
  }
  void write(const char* text) {
    call("note", document->get_Create()->NewTextNote(plan(), at(5, 5), {1, 0, 0}, {0, 1, 0}, 0,
                                                     TextAlignFlags::TEF_ALIGN_LEFT, text));
  }
  // Counts what lies wholly between x - 50 and x + 150. Passes are 300 apart, so at x = 600 the
  // window begins at 550 and misses the one before, which ended at 450. Elements without an extent
  // do not count.
  int countHere(const eng::ARuntimeClass& c) const {
    int n = 0;
    document->native().elements().each(c, [&](const eng::Element& e) {
      const eng::geo::Extent box = e.getExtent();
      n += !box.isEmpty() && box.min.x > x - 50 && box.max.x < x + 150;
    });
    return n;
  }
  std::string lengthOf(const char* name) {
    return std::to_string(
        std::lround(as<LocationCurve>((*this)[name]->get_Location())->get_Curve()->get_Length() * 100));
  }
};

// before runs in Anna's copy, then annas and bens each in their own, and seen in both after the
// exchange. Without lost, ought holds whoever gives first. With lost it is asked for just when
// Anna gives first, since the order then decides whose work stays.
struct Deed {
  const char* what;
  std::function<void()> before, annas, bens;
  std::function<std::string()> seen;  // by both, in the end
  const char* ought;
  const char* lost = nullptr;  // by Ben, who has read its name
};

TEST_F(AtOnce, NobodysWorkGoesWithoutAWord) {
  const auto sockets = [&] {
    return std::to_string(countHere(eng::classOf<eng::VWall>())) + " walls, " +
           std::to_string(countHere(eng::classOf<eng::FamilyInstance>())) + " outlets";
  };
  const auto isThere = [&](const char* name) { return (*this)[name] ? std::string(name) + " " : ""; };
  // One y for each family instance in the window. The text follows the order in which they are
  // visited, so it suits results in which the values are all equal.
  const auto tables = [&] {
    std::string all;
    document->native().each<eng::FamilyInstance>([&](const eng::FamilyInstance& e) {
      if (e.getExtent().min.x > x - 50 && e.getExtent().max.x < x + 150)
        all += std::to_string(std::lround(e.position.get_Y())) + " ";
    });
    return all;
  };
  const auto heights = [&] {  // of tables above the level
    std::string all;
    const double level = as<Level>((*this)["level"])->get_Elevation();
    document->native().each<eng::FamilyInstance>([&](const eng::FamilyInstance& e) {
      // Chosen by level and not by place, so the case needs a level of its own. The height is
      // taken from the level as it stands now: a table that rises with it still gives 0.
      if (e.levelId == known["level"]) all += std::to_string(std::lround(e.position.get_Z() - level)) + " ";
    });
    return all;
  };
  const auto drawCorner = [&] {  // a partition that ends at a facade
    wall("facade", at(-20, 0), at(20, 0));
    // Goes from the facade at y = 0 to y = 20 and is then pinned, so its length is to stay 20,
    // "2000" in lengthOf. Had it followed the facade by 5, that would be "2500".
    wall("partition", at(0, 0), at(0, 20));
    (*this)["partition"]->set_Pinned(true);
  };
  const auto comment = [&] {
    (*this)["partition"]->get_Parameter(BuiltInParameter::ALL_MODEL_INSTANCE_COMMENTS)->Set("rough");
  };
  // The unit was made from one wall, so the first member is that wall. Handing it back lets Anna
  // put an outlet into it; Ben's side drops the result.
  const auto placeUnit = [&] {
    return as<Wall>(document->get_Element(*document->get_Create()
                                               ->PlaceGroup(at(60, 0), as<GroupType>((*this)["unit"]))
                                               ->native()
                                               .getMemberIds()
                                               .begin()));
  };
  const auto repeatWall = [&] {
    LinearArray::Create(document, view(), {known["wall"]}, 3, {0, 20, 0}, ArrayAnchorMember::Second);
  };
  const Deed deeds[]{
      {"place the same unit, and one puts an outlet into it",
       [&] {
         const auto group = document->get_Create()->NewGroup(only(wall("wall", at(0, 0), at(20, 0))));
         call("unit", group->get_GroupType());
       },
       [&] {
         // One unit is drawn and each person places another, which makes three walls. The outlet
         // goes into Anna's wall alone, yet all instances of the group are to have it, hence three
         // outlets.
         const auto made = placeUnit();
         document->Regenerate();
         plug(made, at(60, 0.33, 2));
       },
       placeUnit, sockets, "3 walls, 3 outlets"},
      {"repeat a wall, and one puts an outlet into it", [&] { wall("wall", at(0, 0), at(20, 0)); },
       [&] {
         // The row has the drawn wall and two copies. Both people start from the same drawn wall,
         // so 1 + 2 + 2 makes five, and an outlet in that one has to reach the copies of both.
         repeatWall();
         document->Regenerate();
         plug(as<Wall>((*this)["wall"]), at(5, 0.33, 2));
       },
       repeatWall, sockets, "5 walls, 5 outlets"},
      {"one deletes a wall that the other tags",
       [&] {
         wall("wall", at(0, 0), at(20, 0));
         drawPlan();
       },
       [&] { document->Delete(known["wall"]); },
       [&] {
         // With the wall gone the tag has nothing to name and goes too, so the text is empty and
         // Ben is told of his tag.
         call("tag", document->get_Create()->NewTag(plan(), (*this)["wall"], false, TagMode::TM_ADDBY_CATEGORY,
                                                    TagOrientation::Horizontal, at(10, 3)));
       },
       [&] { return isThere("wall") + isThere("tag"); }, "", "tag"},
      {"one deletes a wall that the other measures",
       [&] {
         wall("wall", at(0, 0), at(0, 20));
         wall("other", at(10, 0), at(10, 20));
         drawPlan();
       },
       [&] { document->Delete(known["wall"]); },
       [&] {
         const auto both = New<ReferenceArray>();
         for (const char* name : {"wall", "other"}) both->Append(New<Reference>((*this)[name]));
         call("dimension", document->get_Create()->NewDimension(plan(), Line::get_Bound(at(0, 5), at(10, 5)), both));
       },
       [&] { return isThere("wall") + isThere("other") + isThere("dimension"); }, "other ", "dimension"},
      {"one deletes one of three walls that the other measures",
       [&] {
         // The walls stand at 0, 10 and 20. When the first goes, the dimension still has two to
         // measure between and stays, unlike the one in the case before. Ben is told of it all the
         // same.
         int i = 0;
         for (const char* name : {"wall", "other", "third"}) wall(name, at(10 * i, 0), at(10 * i, 20)), ++i;
         drawPlan();
       },
       [&] { document->Delete(known["wall"]); },
       [&] {
         const auto all = New<ReferenceArray>();
         for (const char* name : {"wall", "other", "third"}) all->Append(New<Reference>((*this)[name]));
         call("dimension", document->get_Create()->NewDimension(plan(), Line::get_Bound(at(0, 5), at(20, 5)), all));
       },
       [&] { return isThere("wall") + isThere("other") + isThere("dimension"); }, "other dimension ", "dimension"},
      {"one deletes a room that the other tags",
       [&] {
         drawPlan();
         call("room", document->get_Create()->NewRoom(level, UV(x + 5, 5)));
       },
       [&] { document->Delete(known["room"]); },
       [&] {
         // Unlike the tag of a wall, this one stays when its room is gone, and Ben still gets word
         // of it.
         const auto room = as<Architecture::Room>((*this)["room"]);
         call("tag", document->get_Create()->NewRoomTag(room, UV(x + 5, 5), plan()));
       },
       [&] { return isThere("room") + isThere("tag"); }, "tag ", "tag"},
      {"one deletes the plot on which the other puts the project",
       [&] {
         const auto plot = document->get_ActiveProjectLocation()->Duplicate("Plot " + std::to_string(int(x)));
         // The north value carries x, so seen can tell this plot from that of an earlier pass. It
         // also shows that the plot has kept its position and not just its id.
         call("plot", plot)->set_ProjectPosition({}, New<ProjectPosition>(5000, 7000 + x, 0, 0));
       },
       [&] { document->Delete(known["plot"]); },
       [&] { document->set_ActiveProjectLocation(as<ProjectLocation>((*this)["plot"])); },
       [&] {
         const double north = document->get_ActiveProjectLocation()->get_ProjectPosition({})->get_NorthSouth();
         return isThere("plot") + (std::abs(north - 7000 - x) < 1e-6 ? "is the place" : "");
       },
       "plot is the place", "plot"},
      {"one deletes the level that the other takes for the ground",
       [&] { call("level", document->get_Create()->NewLevel(40 + x / 100)); },
       [&] { document->Delete(known["level"]); },
       [&] { Analysis::EnergyDataSettings::GetFromDocument(document)->set_GroundPlane(known["level"]); },
       [&] {
         const ElementId ground = Analysis::EnergyDataSettings::GetFromDocument(document)->get_GroundPlane();
         return isThere("level") + (ground == known["level"] ? "is the ground" : "");
       },
       "level is the ground", "level"},
      {"one deletes a wall into which the other puts a door", [&] { wall("wall", at(0, 0), at(20, 0)); },
       [&] { document->Delete(known["wall"]); }, [&] { put("door", "Single door", at(10, 0), (*this)["wall"]); },
       [&] { return isThere("wall") + isThere("door"); }, "wall door ", "wall"},
      {"one deletes a plan in which the other writes", [&] { drawPlan(); }, [&] { document->Delete(known["plan"]); },
       [&] { write("Plaster"); }, [&] { return isThere("plan") + isThere("note"); }, "plan note ", "plan"},
      {"one repeats a table that the other moves", [&] { put("table", "Table", at(0, 0)); },
       [&] {
         // Three tables 10 apart come from the one that Ben moves by 5. The copies have to follow
         // it, so all three end at y = 5.
         LinearArray::Create(document, view(), {known["table"]}, 3, {10, 0, 0}, ArrayAnchorMember::Second);
       },
       [&] {
         document->Move(known["table"], {0, 5, 0});
       },
       tables, "5 5 5 "},
      {"one repeats a table whose level the other raises",
       [&] {
         const double height = 30 + x / 100;
         // put draws on the member level, so the new level is swapped in for a while and the old
         // one put back at the end; otherwise the next cases would draw up here. Its height
         // carries x / 100, so the levels of the two passes lie 3 apart and do not meet when Ben
         // raises one by 1.
         const Ref<Level> ground = std::exchange(level, call("level", document->get_Create()->NewLevel(height)));
         const auto floor = document->get_Create()->NewFloor(
             loopOf({at(-5, -5, height), at(40, -5, height), at(40, 9, height), at(-5, 9, height)}), nullptr, level,
             false);
         put("table", "Table", at(0, 0, height), floor);
         level = ground;
       },
       [&] {
         LinearArray::Create(document, view(), {known["table"]}, 3, {10, 0, 0}, ArrayAnchorMember::Second);
       },
       [&] {
         const auto raised = as<Level>((*this)["level"]);
         raised->set_Elevation(raised->get_Elevation() + 1);
       },
       heights, "0 0 0 "},
      {"one moves a front and a table, and the other raises their storey",
       [&] {
         const double height = 60 + x / 100;
         const Ref<Level> ground = std::exchange(level, call("level", document->get_Create()->NewLevel(height)));
         const XYZ corners[]{at(0, 0, height), at(20, 0, height), at(20, 10, height), at(0, 10, height)};
         const char* const names[]{"front", "right", "back", "left"};
         for (int i = 0; i < 4; ++i) wall(names[i], corners[i], corners[(i + 1) % 4]);
         const auto floor = document->get_Create()->NewFloor(loopOf({corners[0], corners[1], corners[2], corners[3]}),
                                                             nullptr, level, false);
         put("table", "Table", at(9, 5, height), floor);
         level = ground;
       },
       [&] {
         document->Move(known["front"], {0, -2, 0});
         document->Move(known["table"], {1, 0, 0});
       },
       [&] {
         const auto raised = as<Level>((*this)["level"]);
         raised->set_Elevation(raised->get_Elevation() + 1);
       },
       [&] {
         // Checked here as well, because ought is skipped when Ben gives first. The table has to
         // stand on its level in both orders, whether or not the raising has survived.
         const std::string all = heights();
         EXPECT_EQ(all, "0 ") << "on the floor, wherever that is";
         return all;
       },
       "0 ", "level"},
      {"both change the number of one row",
       [&] {
         wall("wall", at(0, 0), at(20, 0));
         // Both change the count of this one array, and just one count can stay. When Anna gives
         // first it is her 4, and Ben is told of the row.
         call("row", LinearArray::Create(document, view(), {known["wall"]}, 3, {0, 20, 0}, ArrayAnchorMember::Second));
       },
       [&] { as<LinearArray>((*this)["row"])->set_NumMembers(4); },
       [&] { as<LinearArray>((*this)["row"])->set_NumMembers(5); },
       [&] { return std::to_string(as<LinearArray>((*this)["row"])->get_NumMembers()); }, "4", "row"},
      {"one moves a facade and the other comments on what ends at it", drawCorner,
       [&] {
         document->Move(known["facade"], {0, -5, 0});
       },
       comment, [&] { return lengthOf("partition"); }, "2000"},
      {"one draws a facade anew and the other comments on what ends at it",
       [&] {
         // Here the pin comes off again, and still the partition has to keep its length of 20 when
         // the facade gets a new curve.
         drawCorner();
         (*this)["partition"]->set_Pinned(false);
       },
       [&] {
         as<LocationCurve>((*this)["facade"]->get_Location())->set_Curve(Line::get_Bound(at(-20, -5), at(20, -5)));
       },
       comment, [&] { return lengthOf("partition"); }, "2000"},
      {"one mirrors a facade and the other comments on what ends at it", drawCorner,
       [&] { ElementTransformUtils::MirrorElement(document, known["facade"], New<Plane>(XYZ(0, 1, 0), at(0, -100))); },
       comment, [&] { return lengthOf("partition"); }, "2000"},
  };
  for (const Deed& deed : deeds)
    for (const int first : {0, 1}) {
      SCOPED_TRACE(std::string(deed.what) + (first ? ", and Ben synchronises first" : ""));
      x += 300;
      let(0);
      changed(deed.before);
      synchronise();
      // The journal keeps the lines of earlier passes, so the number before and after is compared
      // instead of asking whether there is such a line.
      const auto countTold = [&] {
        return std::ranges::count_if(host.journal,
                                     [](const std::string& line) { return line.find("Others") != std::string::npos; });
      };
      const auto before = countTold();
      eachChanges([&](int who) { (who ? deed.bens : deed.annas)(); });
      // What a copy changes of its own on taking in the other's work has to be given back too.
      // Three rounds in the same order leave time for that to settle.
      for (int round = 0; round < 3; ++round)
        for (const int who : {first, 1 - first}) exchange(who);
      std::string seen[2];
      for (const int who : {0, 1}) {
        let(who);
        seen[who] = deed.seen();
      }
      EXPECT_EQ(seen[0], seen[1]);
      if (!(deed.lost && first)) { EXPECT_EQ(seen[0], deed.ought); }
      // The message names the element by its id in brackets. It is asked for when Anna gives
      // first, as Ben is then the one who comes too late.
      if (deed.lost && !first) { EXPECT_TRUE(wasTold(("(" + known[deed.lost].ToString() + ")").c_str())) << deed.lost; }
      if (!deed.lost) { EXPECT_EQ(countTold(), before) << "nobody has lost anything"; }
    }
}

// One of two walls in one place has no volume: what hangs on it stays there. Else the groups would pass outlets to each
// other without end.
TEST_F(AtOnce, OnePersonDoesBothAlone) {
  // x is still 0 here, as each test gets a new fixture. Both units land on one spot, just as when
  // Anna and Ben place one each.
  changed([&] {
    const auto type = document->get_Create()->NewGroup(only(wall("wall", at(0, 0), at(20, 0))))->get_GroupType();
    for (int i = 0; i < 2; ++i) document->get_Create()->PlaceGroup(at(60, 0), type);
  });
  // A transaction of its own instead of changed, so that the test can see whether the commit went
  // through.
  Transaction t(document, "Outlet");
  t.Start();
  plug(as<Wall>((*this)["wall"]), at(5, 0.33, 2));
  EXPECT_EQ(t.Commit(), TransactionStatus::Committed);
  EXPECT_EQ(countHere(eng::classOf<eng::VWall>()), 3);
  EXPECT_EQ(countHere(eng::classOf<eng::FamilyInstance>()), 3);
}

}  // namespace
