// As in the family, so in the building: what its place gives to an instance, as a length, points or a cell, its values
// and its parts follow, too. Parts that are counted in the building are there what they are in their family.
#include <random>
#include "engine/adaptive/AdaptivePoints.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/elements/shapes.h"
#include "engine/views/ViewKinds.h"
#include "interface/DB/adaptive/AdaptiveComponents.h"
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/curtains/Panel.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/dividedSurfaces/DividedSurface.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/points/CurveByPoints.h"
#include "interface/DB/points/PointElementReference.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/walls/Wall.h"
#include "interface/testing/familyModel.h"
#include "interface/testing/paneFamily.h"
#include "interface/testing/railFamily.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using eng::geo::Vec;
using Adaptive = AdaptiveComponentInstanceUtils;

// Builds small families in two forms, one whose nested parts are counted as instances of their own
// in the project and one whose nested geometry belongs to the whole, and checks that both give the
// same solids in the same places. The helpers draw the inner families first, load them into an
// outer one, and load that into the project. The tests then move, turn, mirror, group, resize or
// undo, and compare again after each step. Tests that call openProject replace the shared document
// and level, so instances from an earlier project must not be used after it.
struct SharedParts : FamilyModel {
  // The seed is fixed, so each run draws the same numbers and a failing round can be repeated.
  std::mt19937 random{1};
  double any(double from, double to) { return std::uniform_real_distribution(from, to)(random); }

  void openProject() {
    document = newProject();
    level = first<Level>();
  }

  // Writes the document to an image, reads that into a second document and compares the pictures
  // of both. Parts that were right only in memory would show up here.
  void expectSameInFile() {
    eng::ADocument again(host);
    eng::DocumentFile::openImage(again, eng::DocumentFile::image(document->native()));
    EXPECT_TRUE(pictureOf(again) == pictureOf(document->native()));
  }

  // --- what things consist of, with their parts: volume and middle of each solid
  using Solids = std::vector<std::pair<double, Vec>>;
  // Takes the solids of the instance itself and then goes down into its parts, however deep they
  // are nested. That makes both forms comparable: solids the whole holds itself and solids held by
  // its parts end up in one flat list.
  static void add(const eng::FamilyInstance& e, Solids& all) {
    for (const eng::geo::SolidPtr& solid : eng::solidsOf(e))
      all.emplace_back(solid->mass().volume, solid->mass().centroid);
    for (const ElementId part : e.getPartIds()) add(e.document().at<eng::FamilyInstance>(part), all);
  }
  static Solids solidsOf(const Ref<FamilyInstance>& e) {
    Solids all;
    add(native(e), all);
    return all;
  }
  static double allOf(const Ref<FamilyInstance>& e) {
    double sum = 0;
    for (const auto& [volume, middle] : solidsOf(e)) sum += volume;
    return sum;
  }
  // Each solid of the one is found in the other one, so far beside it.
  static void expectAlike(const Ref<FamilyInstance>& one, const Ref<FamilyInstance>& other, const Vec& beside) {
    // The list is a copy that shrinks with each match, so two equal solids in the one need two in
    // the other. What is left at the end is surplus and fails too. Only volume and centroid are
    // compared, both to 1e-6, and the order of the solids does not matter.
    Solids left = solidsOf(other);
    for (const auto& [volume, middle] : solidsOf(one)) {
      const auto same = std::ranges::find_if(left, [&, v = volume, m = middle](const auto& s) {
        return std::abs(s.first - v) < 1e-6 && near(s.second, m + beside, 1e-6);
      });
      EXPECT_NE(same, left.end()) << volume << " at " << middle.x << " " << middle.y << " " << middle.z;
      // The expectation above does not stop the loop, so that each missing solid is reported.
      // Erasing the end iterator would be undefined, hence the check.
      if (same != left.end()) left.erase(same);
    }
    EXPECT_TRUE(left.empty()) << left.size() << " more";
  }
  static std::vector<Ref<FamilyInstance>> partsOf(const Ref<FamilyInstance>& e) {
    std::vector<Ref<FamilyInstance>> all;
    // Null stands for no parts and gives an empty list. Only direct parts are listed; for the
    // parts of parts, call it again on a part. The tests also tell the two forms apart by whether
    // this list is empty.
    if (const auto parts = e->get_SubComponents())
      for (const Ref<Element>& part : parts) all.push_back(as<FamilyInstance>(part));
    return all;
  }

  // --- what stands in families
  static void call(const Ref<Document>& family, const std::string& name, bool isShared) {
    // The counted form gets a name of its own, as in "Post, counted", so that both forms can be
    // loaded into one project as different families. It has to run before the family is loaded
    // elsewhere, since typeOf loads the family as it is at that moment.
    in(family, [&] {
      eng::ADocument& drawn = family->native();
      drawn.edit(*eng::getOwnerFamily(drawn))->name = name + (isShared ? ", counted" : "");
      family->get_OwnerFamily()->get_Parameter(BuiltInParameter::FAMILY_SHARED)->Set(int(isShared));
    });
  }
  // Loads the family and takes its first type without looking whether there is one, so a family
  // must have a type before it comes here.
  static Ref<FamilySymbol> typeOf(const Ref<Document>& family, const Ref<Document>& into) {
    return as<FamilySymbol>(*family->LoadFamily(into)->get_Symbols()->begin());
  }
  // A box of 1 by 0.5 that is as high as H says, which each has for itself.
  Ref<Document> newPost(bool isShared) {
    const Ref<Document> post = newFamily("Post");
    in(post, [&] {
      const auto manager = post->get_FamilyManager();
      manager->NewType("Post");
      // The last argument makes H a parameter of the instance, so posts of one type can differ in
      // height. With the default of 3 a post has a volume of 1 * 0.5 * 3 = 1.5, which later checks
      // count on.
      const auto h = manager->AddParameter("H", PG_GEOMETRY, ParameterType::Length, true);
      manager->Set(h, 3.0);
      const auto end = box(post, true, {0, 0, 0}, {1, 0.5, 0})->get_Parameter(BuiltInParameter::EXTRUSION_END_PARAM);
      manager->AssociateElementParameterToFamilyParameter(end, h);
    });
    call(post, "Post", isShared);
    return post;
  }
  // A bar of 0.25 by 0.5 along a line.
  Ref<Document> newBar(bool isShared) {
    const Ref<Document> bar = newFamily("Bar");
    in(bar, [&] {
      eng::ADocument& drawn = bar->native();
      // The family is made curve based before its length parameter is looked up below. The end of
      // the extrusion is tied to that parameter, so the volume of a bar is its length * 0.25 *
      // 0.5, or length / 8.
      drawn.edit(*eng::getOwnerFamily(drawn))->isCurveBased = true;
      const auto manager = bar->get_FamilyManager();
      manager->NewType("Bar");
      const auto end =
          box(bar, true, {0, 0, 0}, {0, 0.25, 0.5}, {1, 0, 0})->get_Parameter(BuiltInParameter::EXTRUSION_END_PARAM);
      manager->AssociateElementParameterToFamilyParameter(
          end, manager->get_Parameter(BuiltInParameter::INSTANCE_LENGTH_PARAM));
    });
    call(bar, "Bar", isShared);
    return bar;
  }
  Ref<Document> newPane(bool isShared) {
    const Ref<Document> pane = newPaneFamily(host, {{0, 0, 0}, {4, 0, 0}, {0, 4, 0}}, 0.25);
    call(pane, "Pane", isShared);
    return pane;
  }
  static Ref<FamilyInstance> layBar(const Ref<Document>& family, const Ref<FamilySymbol>& bar, const XYZ& from,
                                    const XYZ& to) {
    // The work plane is level and passes through the first end, so both ends need the same z for
    // the line to lie in it. That is why newFrame draws one z for each bar and uses it twice.
    const auto ground = family->get_FamilyCreate()->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), from));
    eng::ADocument& drawn = family->native();
    const ElementId made = eng::FamilyInstance::createOn(
        drawn, *drawn.find(ground->get_Id()), eng::geo::Curve::line(eng::geo::toVec(from), eng::geo::toVec(to)),
        drawn.at<eng::FamilySymbol>(bar->get_Id()));
    return as<FamilyInstance>(family->get_Element(made));
  }
  static Ref<ReferencePoint> pointOf(const Ref<FamilyInstance>& e, std::size_t i) {
    return as<ReferencePoint>(e->get_Document()->get_Element(Adaptive::GetInstancePointElementRefIds(e).at(i)));
  }

  // A post, two bars and a pane, each somewhere; the post is as high as the whole says.
  Ref<Document> newFrame(bool isShared) {
    const Ref<Document> frame = newFamily(isShared ? "Frame of parts" : "Frame");
    in(frame, [&] {
      const auto manager = frame->get_FamilyManager();
      manager->NewType("Frame");
      const auto h = manager->AddParameter("Height of the post", PG_GEOMETRY, ParameterType::Length, true);
      // This default replaces the post's own 3 once H is associated below, so the post starts with
      // a volume of 1 * 0.5 * 5 = 2.5 and follows the parameter of the frame from then on.
      manager->Set(h, 5.0);
      const auto post = frame->get_FamilyCreate()->NewFamilyInstance(
          XYZ(any(-9, 9), any(-9, 9), any(0, 9)), typeOf(newPost(isShared), frame), StructuralType::NonStructural);
      ElementTransformUtils::RotateElement(frame, post->get_Id(), Line::get_Unbound({}, {0, 0, 1}), any(0, 6));
      manager->AssociateElementParameterToFamilyParameter(post->get_Parameter("H"), h);
      const auto bar = typeOf(newBar(isShared), frame);
      for (int i = 0; i < 2; ++i) {
        const double z = any(0, 9);
        // One end has x below 0 and the other x of at least 1, so a bar is at least 2 long and
        // never shrinks to nothing, whatever is drawn.
        layBar(frame, bar, {any(-9, -1), any(-9, 9), z}, {any(1, 25), any(-9, 9), z});
      }
      const auto pane = Adaptive::CreateAdaptiveComponentInstance(frame, typeOf(newPane(isShared), frame));
      for (std::size_t i = 0; i < 3; ++i) pointOf(pane, i)->set_Position({any(-9, 9), any(-9, 9), any(0, 9)});
    });
    return frame;
  }
  // A pane of three points. At each stands a post, which measures how far the second is from the first, and another
  // pane lies on them.
  Ref<Document> newFacet(bool isShared) {
    const Ref<Document> facet = newPaneFamily(host, {{0, 0, 0}, {4, 0, 0}, {0, 4, 0}}, 0.5);
    call(facet, isShared ? "Facet of parts" : "Facet", false);
    in(facet, [&] {
      const auto create = facet->get_FamilyCreate();
      const Ref<FamilySymbol> post = typeOf(newPost(isShared), facet), pane = typeOf(newPane(isShared), facet);
      const auto inner = Adaptive::CreateAdaptiveComponentInstance(facet, pane);
      // Counts along with the points of the facet, so that point i of the inner pane hangs on the
      // plane of point i of the facet. Both panes have three points, which keeps the index in
      // range.
      std::size_t i = 0;
      for (const eng::ReferencePoint* p : eng::AdaptivePoints::of(facet->native())) {
        const auto plane = wrap<ReferencePoint>(p)->GetCoordinatePlaneReferenceXY();
        create->NewFamilyInstance(plane, wrap<ReferencePoint>(p)->get_Position(), {1, 0, 0}, post);
        // The point is tied to the plane instead of being given a position: it stays at the origin
        // of the plane, 2 off it, and so follows when the point of the facet moves.
        pointOf(inner, i++)->SetPointElementReference(New<PointOnPlane>(plane, UV(0, 0), UV(1, 0), 2.0));
      }
    });
    return facet;
  }
};

TEST_F(SharedParts, StandWhereTheirFamilyHasThem) {
  for (int round = 0; round < Vantrel::rounds(4) && !HasFailure(); ++round) {
    SCOPED_TRACE(round);
    openProject();
    Ref<FamilyInstance> frames[2];
    // The counted frame stands 100 further along y. The steps below are chosen so that this offset
    // survives them, which lets one vector serve for each comparison.
    const Vec beside{0, 100, 0};
    const auto expectSame = [&](const char* when) {
      SCOPED_TRACE(when);
      expectAlike(frames[0], frames[1], beside);
    };
    const XYZ at(any(-50, 50), any(-50, 50), 0);
    for (const bool isShared : {false, true}) {
      // Seeding again before each form makes newFrame draw the same numbers twice. Without it the
      // two frames would have their posts, bars and panes in different places and could not be
      // compared.
      random.seed(unsigned(round));
      const Ref<Document> drawn = newFrame(isShared);
      frames[isShared] = changed([&] { return place(typeOf(drawn, document), at + XYZ(0, isShared * 100, 0)); });
    }
    ASSERT_EQ(partsOf(frames[1]).size(), 4u);
    // One post, two bars and a pane make four. The number is checked because expectAlike would
    // also be content with two empty lists.
    EXPECT_EQ(solidsOf(frames[0]).size(), 4u);
    expectSame("placed");
    const double angle = any(0, 6), height = any(1, 9);
    changed([&] {
      for (const auto& f : frames) {
        // Each frame turns about its own location. About one common axis the offset between the
        // two would turn as well, and the comparison would fail.
        const XYZ here = native(f).getLocation();
        ElementTransformUtils::RotateElement(document, f->get_Id(), Line::get_Unbound(here, {0, 0, 1}), angle);
      }
    });
    expectSame("turned");
    changed([&] {
      for (const auto& f : frames) f->get_Parameter("Height of the post")->Set(height);
    });
    expectSame("changed");
    changed([&] {
      // The normal of the plane is x, so mirroring leaves y alone and the frames stay 100 apart.
      // Mirroring across y would turn the offset round.
      const Ref<Plane> plane = New<Plane>(XYZ(1, 0, 0), at + XYZ(30, 0, 0));
      for (const auto& f : frames) ElementTransformUtils::MirrorElement(document, f->get_Id(), plane);
    });
    expectSame("mirrored");

    // In a group that stands twice.
    const auto members = New<ElementSet>();
    for (const auto& f : frames) members->Insert(f);
    const Ref<Group> group = changed([&] { return document->get_Create()->NewGroup(members); });
    const XYZ here = as<LocationPoint>(group->get_Location())->get_Point();
    const Ref<Group> other = changed(
        [&] { return document->get_Create()->PlaceGroup(here + XYZ(500, 0, 0), group->get_GroupType()); });
    // Only the first place moves, by 7 along y, while the other stays 500 along x from where the
    // first was. Seen from the first, the other is now at {500, -7, 0}, the offset used below.
    changed([&] { document->Move(group, {0, 7, 0}); });
    expectSame("grouped");
    // Members with a superId are parts of another instance and are passed over, so just the two
    // whole frames count. Having parts or not gives the index 1 or 0 of the frame to compare with.
    int count = 0;
    for (const Ref<Element>& e : other->get_Members())
      if (const auto f = as<FamilyInstance>(e); f && native(f).superId == ElementId())
        ++count, expectAlike(frames[!partsOf(f).empty()], f, {500, -7, 0});
    EXPECT_EQ(count, 2);
    const Ref<Plane> plane = New<Plane>(XYZ(1, 0, 0), at + XYZ(300, 0, 0));
    changed([&] { ElementTransformUtils::MirrorElement(document, other->get_Id(), plane); });
    // The members are looked up again after mirroring, so nothing here relies on the group keeping
    // the same instances.
    Ref<FamilyInstance> there[2];
    for (const Ref<Element>& e : other->get_Members())
      if (const auto f = as<FamilyInstance>(e); f && native(f).superId == ElementId()) there[!partsOf(f).empty()] = f;
    expectAlike(there[0], there[1], beside);
    expectSame("the other place is mirrored");
    expectSameInFile();
  }
}

// The chairs of a table have legs, which are counted, too.
TEST_F(SharedParts, HavePartsOfTheirOwn) {
  const Ref<Document> chair = newFamily("Chair"), table = newFamily("Table");
  const auto put = [&](const Ref<Document>& inner, const Ref<Document>& outer) {
    in(outer, [&] {
      outer->get_FamilyManager()->NewType("Usual");
      outer->get_FamilyCreate()->NewFamilyInstance({1, 0, 0}, typeOf(inner, outer), StructuralType::NonStructural);
    });
  };
  // The order matters, from the inside out: the chair needs its post and its mark as counted
  // before it is loaded into the table, and the table needs the chair before it is loaded into the
  // project.
  put(newPost(true), chair);
  call(chair, "Chair", true);
  put(chair, table);
  const auto placed = changed([&] { return place(typeOf(table, document)); });
  const auto expectLeg = [&] {
    ASSERT_EQ(partsOf(placed).size(), 1u);
    ASSERT_EQ(partsOf(partsOf(placed)[0]).size(), 1u);
    EXPECT_NEAR(volume(partsOf(partsOf(placed)[0])[0]), 1.5, 1e-9);
  };
  expectLeg();
  // Loads the family back over the one already in the project. The leg must come out of this
  // neither lost nor doubled, still two levels down and 1.5 in volume.
  const Ref<Document> edited = document->EditFamily(placed->get_Symbol()->get_Family());
  changed([&] { edited->LoadFamily(document, New<Answers>()); });
  expectLeg();
}

TEST_F(SharedParts, GoWithThePointsOfTheirWhole) {
  for (int round = 0; round < Vantrel::rounds(4) && !HasFailure(); ++round) {
    SCOPED_TRACE(round);
    openProject();
    Ref<FamilyInstance> facets[2];
    for (const bool isShared : {false, true}) {
      const Ref<Document> drawn = newFacet(isShared);
      facets[isShared] = changed(
          [&] { return Adaptive::CreateAdaptiveComponentInstance(document, typeOf(drawn, document)); });
    }
    // The parts are three posts and the inner pane. The facet's own pane is no part, which is why
    // the solids below come to five.
    ASSERT_EQ(partsOf(facets[1]).size(), 4u);
    EXPECT_EQ(solidsOf(facets[0]).size(), 5u);
    expectAlike(facets[0], facets[1], {});
    for (const bool isFlipped : {false, true}) {
      changed([&] {
        for (std::size_t i = 0; i < 3; ++i) {
          // One target is drawn for both facets, so they go on lying on top of each other and are
          // compared with no offset.
          const XYZ to(any(-20, 20), any(-20, 20), any(0, 20));
          for (const auto& f : facets) pointOf(f, i)->set_Position(to);
        }
        for (const auto& f : facets) Adaptive::SetInstanceFlipped(f, isFlipped);
      });
      SCOPED_TRACE(isFlipped ? "flipped" : "moved");
      expectAlike(facets[0], facets[1], {});
    }
    // Takes back the last change, the second move together with the flip. The parts have to return
    // along with the points of their whole.
    ASSERT_TRUE(document->native().undo());
    expectAlike(facets[0], facets[1], {});
    expectSameInFile();
  }
}

// A rail is as long as its family has it, and tells so.
TEST_F(SharedParts, TellHowLongTheyAre) {
  for (const double length : {3.0, 25.0}) {
    const Ref<Document> fence = newFamily("Fence");
    in(fence, [&] { layBar(fence, typeOf(newBar(true), fence), {1, 1, 0}, {1, 1 + length, 0}); });
    // Each length gets a new project, so the fence of the pass before is not there when this one
    // is loaded.
    openProject();
    const auto placed = changed([&] { return place(typeOf(fence, document), {50, 0, 0}); });
    ASSERT_EQ(partsOf(placed).size(), 1u);
    const Ref<FamilyInstance> bar = partsOf(placed)[0];
    EXPECT_NEAR(volume(bar), length / 8, 1e-9);
    EXPECT_NEAR(bar->get_Parameter(BuiltInParameter::INSTANCE_LENGTH_PARAM)->AsDouble(), length, 1e-9);
    // Regenerating with nothing edited must not change the document; a length that is worked out
    // differently the second time would show here.
    const std::string before = pictureOf(document->native());
    changed([&] { document->Regenerate(); });
    EXPECT_TRUE(pictureOf(document->native()) == before);
  }
}

// As panes list their widths for who cuts the glass.
TEST_F(SharedParts, MeasureBetweenTheirOwnPoints) {
  const Ref<Document> pane = newPaneFamily(host, {{0, 0, 0}, {10, 0, 0}, {0, 10, 0}}, 0.25);
  in(pane, [&] {
    const auto manager = pane->get_FamilyManager();
    manager->NewType("Pane");
    const auto width = manager->AddParameter("Across", PG_GEOMETRY, ParameterType::Length, true),
               half = manager->AddParameter("Half", PG_GEOMETRY, ParameterType::Length, true);
    const auto ends = New<ReferenceArray>();
    for (const eng::ReferencePoint* p : eng::AdaptivePoints::of(pane->native()))
      if (ends->get_Size() < 2) ends->Append(New<Reference>(wrap<ReferencePoint>(p)));
    Ref<View> plan;
    pane->native().each<eng::DBViewPlan>([&](const eng::DBViewPlan& v) { plan = wrap<View>(&v); });
    const auto distance = pane->get_FamilyCreate()->NewLinearDimension(plan, Line::get_Unbound({}, {1, 0, 0}), ends);
    // A reporting parameter takes its value from the dimension it labels instead of driving it.
    // "Half" is then worked out from what was measured, as 20 / 2 = 10 for the third pane.
    manager->MakeReporting(width);
    distance->set_Label(width);
    manager->SetFormula(half, "Across / 2");
  });
  const auto type = changed([&] { return typeOf(pane, document); });
  std::vector<Ref<FamilyInstance>> panes;
  changed([&] {
    // The width 20 comes twice so that the last two panes are equal and can be checked for sharing
    // one shape. Each pane stands 30 further along y, the first at y = 30.
    for (const double width : {4.0, 8.0, 20.0, 20.0}) {
      panes.push_back(Adaptive::CreateAdaptiveComponentInstance(document, type));
      document->Regenerate();
      const double y = 30.0 * double(panes.size());
      const XYZ to[]{{0, y, 0}, {width, y, 0}, {0, y + 10, 0}};
      for (std::size_t i = 0; i < 3; ++i) pointOf(panes.back(), i)->set_Position(to[i]);
    }
  });
  const auto told = [&](std::size_t i, const char* name) { return panes[i]->get_Parameter(name)->AsDouble(); };
  EXPECT_NEAR(told(0, "Across"), 4, 1e-6);
  EXPECT_NEAR(told(1, "Across"), 8, 1e-6);
  EXPECT_NEAR(told(2, "Half"), 10, 1e-6);
  EXPECT_EQ(native(panes[2]).getRep(), native(panes[3]).getRep()) << "equal panes share one shape";
  changed([&] { pointOf(panes[0], 1)->set_Position({6, 30, 0}); });
  EXPECT_NEAR(told(0, "Across"), 6, 1e-6);
  EXPECT_NEAR(told(0, "Half"), 3, 1e-6);
}

// A window that works out its clear width, and has a bar as long as it is wide.
TEST_F(SharedParts, FitTheCellsOfCurtainWalls) {
  const Ref<Document> window = newFamily("Window", BuiltInCategory::OST_Windows);
  in(window, [&] {
    const auto manager = window->get_FamilyManager();
    manager->NewType("Window");
    const auto clear = manager->AddParameter("Clear width", PG_GEOMETRY, ParameterType::Length, true);
    // Lengths are held in feet, so 6 in is the 0.5 that expectWidth takes off.
    manager->SetFormula(clear, "Width - 6 in");
    const auto post = window->get_FamilyCreate()->NewFamilyInstance({}, typeOf(newPost(true), window),
                                                                    StructuralType::NonStructural);
    manager->AssociateElementParameterToFamilyParameter(post->get_Parameter("H"),
                                                        manager->get_Parameter(BuiltInParameter::FAMILY_WIDTH_PARAM));
  });
  const auto type = changed([&] { return typeOf(window, document); });
  Ref<WallType> curtain;
  for (const auto& t : document->get_WallTypes())
    if (t->get_Kind() == WallKind::Curtain) curtain = t;
  const auto wall = changed([&] {
    return document->get_Create()->NewWall(Line::get_Bound({0, 0, 0}, {20, 0, 0}), curtain, level, 10, 0, false, false);
  });
  const Ref<CurtainGrid> grid = wall->get_CurtainGrid();
  const Ref<CurtainGridLine> line = changed([&] { return grid->AddGridLine(false, {3, 0, 5}, false); });
  const auto panel = as<FamilyInstance>(changed([&] { return grid->ChangePanelType(grid->GetPanel({}, {}), type); }));
  const auto expectWidth = [&] {
    const double width = panel->get_Parameter(BuiltInParameter::CURTAIN_WALL_PANELS_WIDTH)->AsDouble();
    EXPECT_NEAR(panel->get_Parameter("Clear width")->AsDouble(), width - 0.5, 1e-6);
    // An ASSERT returns without a value and cannot stand in a lambda that returns the width, so
    // the failure is added by hand and the else keeps the index from running past an empty list.
    // The post is as high as the panel is wide, so its volume is 1 * 0.5 * width.
    if (partsOf(panel).size() != 1) ADD_FAILURE();
    else EXPECT_NEAR(volume(partsOf(panel)[0]), width / 2, 1e-6);
    return width;
  };
  const double before = expectWidth();
  changed([&] { document->Move(line, {1, 0, 0}); });
  // The absolute value is used because the panel may lie on either side of the line and so grow or
  // shrink by 1.
  EXPECT_NEAR(std::abs(expectWidth() - before), 1, 1e-6);
}

// A wall in a group that stands twice, once mirrored: each panel has its post, however many there are.
TEST_F(SharedParts, ComeAndGoWithThePanelsOfEachPlace) {
  const Ref<Document> leaf = newFamily("Leaf", BuiltInCategory::OST_CurtainWallPanels);
  in(leaf, [&] {
    leaf->get_FamilyManager()->NewType("Leaf");
    leaf->get_FamilyCreate()->NewFamilyInstance({1, 0, 0}, typeOf(newPost(true), leaf), StructuralType::NonStructural);
  });
  const auto [wall, other] = changed([&] {
    Ref<WallType> type;
    for (const auto& t : document->get_WallTypes())
      if (t->get_Kind() == WallKind::Curtain) type = t;
    type->get_Parameter(BuiltInParameter::SPACING_LAYOUT_VERT)->Set(int(SpacingRuleLayout::FixedDistance));
    // A spacing of 5 on a wall of 15 gives three panels. With the wall standing in two groups that
    // makes six posts.
    type->get_Parameter(BuiltInParameter::SPACING_LENGTH_VERT)->Set(5.0);
    type->get_Parameter(BuiltInParameter::AUTO_PANEL_WALL)->Set(typeOf(leaf, document)->get_Id());
    const auto create = document->get_Create();
    const auto made = create->NewWall(Line::get_Bound({0, 0, 0}, {15, 0, 0}), type, level, 8, 0, false, false);
    document->Regenerate();
    const auto members = New<ElementSet>();
    members->Insert(made);
    return std::pair(made, create->PlaceGroup({0, 50, 0}, create->NewGroup(members)->get_GroupType()));
  });
  const auto expectPosts = [&](int count) {
    int posts = 0;
    document->native().each<eng::FamilyInstance>([&](const eng::FamilyInstance& e) {
      // This is the name of the type, given by newPost, not that of the family, which is "Post,
      // counted" here.
      if (e.getMasterFamilySymbol()->name != "Post") return;
      ++posts;
      EXPECT_TRUE(document->native().find(e.superId)) << "it stands somewhere by itself";
    });
    EXPECT_EQ(posts, count);
  };
  expectPosts(6);
  changed([&] { ElementTransformUtils::MirrorElement(document, other->get_Id(), New<Plane>(XYZ(1, 0, 0), XYZ())); });
  expectPosts(6);
  // Only the wall of the first place is changed, and the other has to follow. At 25 there are 5
  // panels in each place, so 10 posts; at 10 there are 2 in each, so 4. Posts thus have to be
  // added and then removed again.
  for (const int length : {25, 10}) {
    changed([&] { as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound({0, 0, 0}, XYZ(length, 0, 0))); });
    expectPosts(2 * length / 5);
  }
}

// The panes of a tower, counted in the building, cover it there.
TEST_F(SharedParts, CoverTheFacesOfMasses) {
  const Ref<Document> pane = newPaneFamily(host, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, 0.25);
  call(pane, "Pane", true);
  const Ref<Document> mass = newFamily("Tower", BuiltInCategory::OST_Mass);
  in(mass, [&] {
    const auto create = mass->get_FamilyCreate();
    const ElementId type = typeOf(pane, mass)->get_Id();
    const auto picks = New<ReferenceArray>();
    const auto ground = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    const XYZ corners[]{{0, 0, 0}, {24, 0, 0}, {24, 24, 0}, {0, 24, 0}};
    for (int i = 0; i < 4; ++i)
      picks->Append(create->NewModelCurve(Line::get_Bound(corners[i], corners[(i + 1) % 4]), ground)
                        ->get_GeometryCurve()
                        ->get_Reference());
    const auto tower = create->NewExtrusionForm(true, picks, {0, 0, 24});
    // The form needs its geometry worked out before its faces are read, and the references asked
    // for below are what the divided surfaces are built on.
    mass->Regenerate();
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    for (const Ref<GeometryObject>& o : tower->get_Geometry(options)->get_Objects())
      for (const Ref<Face>& face : as<Solid>(o)->get_Faces()) {
        // Top and bottom are left out, so four faces remain. Each is divided into 4 * 6 = 24
        // cells, which gives the 96 parts expected below.
        if (!tower->IsSideFace(face->get_Reference())) continue;
        const auto surface = create->NewDividedSurface(face->get_Reference());
        surface->get_USpacingRule()->SetLayoutFixedNumber(4, SpacingRuleJustification::Center, 0, 0);
        surface->get_VSpacingRule()->SetLayoutFixedNumber(6, SpacingRuleJustification::Center, 0, 0);
        surface->ChangeTypeId(type);
      }
  });
  const auto tower = changed([&] { return place(typeOf(mass, document), {100, 0, 0}); });
  EXPECT_EQ(partsOf(tower).size(), 96u);
  double panes = 0;
  std::set<const eng::geo::Rep*> shapes;
  for (const auto& part : partsOf(tower)) panes += volume(part), shapes.insert(native(part).getRep().get());
  // Each pane is 6 by 4 by 0.25, a volume of 6, and 96 of them make 576, the same as four faces of
  // 24 * 24 * 0.25. A gap or an overlap in the cover would change the sum.
  EXPECT_NEAR(panes, 4 * 24 * 24 * 0.25, 1e-3);
  // The set holds addresses, so it counts the shapes that really exist: at most one for each side
  // of the tower, however many panes use it.
  EXPECT_LE(shapes.size(), 4u) << "equal panes share one shape";
}
