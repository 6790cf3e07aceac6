/*
 * Places trusses of a small family in a framing model and checks what becomes of their members:
 * kinds, counts, places, types, analytical models, symbolic lines and exported parts. The fixture
 * draws and loads the family once for each test, and newTruss lays one truss along a line. Edits
 * run inside changed, and the expectations after it read the model as it stands once that edit is
 * done. Many expected numbers follow from the default truss, which is 24 feet long and 1 foot high
 * in six fields of 4 feet.
 */
#include "engine/families/FamilySymbol.h"
#include "engine/framing/TrussElement.h"
#include "engine/views/DBView.h"
#include "interface/DB/analytical/AnalyticalModel.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/filters/StructuralFilters.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/framing/StructuralSettings.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/testing/framingModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::Exceptions;
using Structure::StructuralInstanceUsage;
using Structure::StructuralInstanceUsageFilter;
using Structure::StructuralMaterialType;
using Structure::Truss;
using Structure::TrussChordLocation;
using Structure::TrussMemberType;
using Structure::TrussType;

namespace {

struct Trusses : FramingModel {
  // Six fields of 1 by 1: 2 chords, 7 verticals, 6 diagonals.
  Ref<TrussType> load(const char* name, double height = 1) {
    // The family is a document of its own, so it is edited through in, while loading it below is a
    // change of the project.
    const Ref<Document> family = newFamily(name, BuiltInCategory::OST_Truss);
    in(family, [&] {
      const auto draws = family->get_FamilyCreate();
      // The plane's normal is along Y, so the lines drawn on it have X along the truss and Z as
      // its height.
      const auto upright = draws->NewSketchPlane(New<Plane>(XYZ(0, -1, 0), XYZ()));
      const auto draw = [&](const XYZ& from, const XYZ& to, TrussCurveType role) {
        draws->NewModelCurve(Line::get_Bound(from, to), upright)->set_TrussCurveType(role);
      };
      draw({0, 0, 0}, {6, 0, 0}, TrussCurveType::BottomChord);
      draw({0, 0, height}, {6, 0, height}, TrussCurveType::TopChord);
      // Both ends count, which makes seven posts for six fields. The diagonals below stop one
      // earlier, as each needs a post to its right: the last runs from 5 to 6.
      for (int i = 0; i <= 6; ++i) draw(XYZ(i, 0, 0), XYZ(i, 0, height), TrussCurveType::Web);
      for (int i = 0; i < 6; ++i) draw(XYZ(i, 0, 0), XYZ(i + 1, 0, height), TrussCurveType::Web);
      // The type is looked up by this name after loading.
      family->get_FamilyManager()->NewType("A");
    });
    const auto loaded = changed([&] { return family->LoadFamily(document); });
    return as<TrussType>(type(loaded, "A"));
  }
  // Runs while the fixture is built, after FramingModel is complete, so load can already use the
  // project.
  const Ref<TrussType> flat = load("Flat");
  Ref<Truss> newTruss(const XYZ& from = {0, 0, 0}, const XYZ& to = {24, 0, 0}) {
    return changed([&] {
      // The plane is level and passes through the start, so the two ends must have the same height
      // for the line to lie in it.
      const auto ground = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), from));
      return create->NewTruss(flat, ground, Line::get_Bound(from, to));
    });
  }
};

// At the eaves, on a plane that stands on nothing.
TEST_F(Trusses, GoUpWithTheirLevel) {
  const auto truss = newTruss({0, 0, 12}, {24, 0, 12});
  const auto lowest = [&] { return truss->get_BoundingBox(nullptr)->get_Min().get_Z(); };
  const double before = lowest();
  // The upper level goes from 10 to 11, and the truss, though drawn at 12, rises by the same foot.
  changed([&] { upper->set_Elevation(11); });
  EXPECT_NEAR(lowest(), before + 1, 1e-6);
  // Truss and level move together by 2. Following the level must not add to the truss's own move:
  // 1 + 2 makes 3, not 5.
  changed([&] { ElementTransformUtils::MoveElements(document, {truss->get_Id(), upper->get_Id()}, {0, 0, 2}); });
  EXPECT_NEAR(lowest(), before + 3, 1e-6);
}

TEST_F(Trusses, EndAtTheirColumnsWhereverTheseGo) {
  const auto truss = newTruss({0, 0, 9}, {24, 0, 9});
  const auto [from, to] = changed([&] { return std::pair(newColumn({0, 0, 0}), newColumn({24, 0, 0})); });
  const auto spans = [&](double start, double end) {
    const auto line = as<LocationCurve>(truss->get_Location())->get_Curve();
    EXPECT_TRUE(line->get_EndPoint(0).IsAlmostEqualTo({start, 0, 9}) &&
                line->get_EndPoint(1).IsAlmostEqualTo({end, 0, 9}))
        << start << " to " << end;
    // The lower chord may consist of several pieces, so their lengths are added up and compared
    // with the whole span.
    double chords = 0;
    for (const ElementId id : truss->get_Members())
      if (truss->GetTrussMemberInfo(id)->get_memberTypeKey() == TrussMemberType::ETK_TrussBottomChord)
        chords += lengthOf(as<FamilyInstance>(document->get_Element(id)));
    EXPECT_NEAR(chords, end - start, 1e-6);
  };
  // Only the column moves, from 24 to 28, and the truss grows to reach it.
  changed([&, to = to] { ElementTransformUtils::MoveElement(document, to->get_Id(), {4, 0, 0}); });
  spans(0, 28);
  // All three move by 3 at once, and the ends must shift just once: 0 to 3 and 28 to 31.
  changed([&, from = from, to = to] {
    ElementTransformUtils::MoveElements(document, {from->get_Id(), to->get_Id(), truss->get_Id()}, {3, 0, 0});
  });
  spans(3, 31);
}

TEST_F(Trusses, LeanInAMirrorAsTheyDid) {
  const auto truss = newTruss();
  changed([&] { truss->get_Parameter(BuiltInParameter::TRUSS_ELEMENT_ANGLE_PARAM)->Set(0.3); });
  const auto leansTo = [&] {
    const auto box = truss->get_BoundingBox(nullptr);
    return std::pair(box->get_Min().get_Y(), box->get_Max().get_Y());
  };
  const auto [low, high] = leansTo();
  // Shows that the box is not even about y = 0. An upright truss would pass the mirror checks
  // below without telling anything about its lean.
  EXPECT_GT(std::abs(low + high), 0.1);
  changed([&] {
    // The mirror stands at y = 10, so y becomes 20 - y. Lowest and highest change places, which is
    // why the new minimum is compared with the old maximum.
    ElementTransformUtils::MirrorElement(document, truss->get_Id(), New<Plane>(XYZ(0, 1, 0), XYZ(0, 10, 0)));
  });
  const auto [nowLow, nowHigh] = leansTo();
  EXPECT_NEAR(nowLow, 20 - high, 1e-6);
  EXPECT_NEAR(nowHigh, 20 - low, 1e-6);
  changed([&] {  // across its own line, it goes on leaning to the same side
    // This mirror stands across X and leaves y alone, so the minimum stays at 20 - high.
    ElementTransformUtils::MirrorElement(document, truss->get_Id(), New<Plane>(XYZ(1, 0, 0), XYZ(50, 0, 0)));
  });
  EXPECT_NEAR(leansTo().first, 20 - high, 1e-6);
}

TEST_F(Trusses, HaveABeamForEachLineOfTheirFamily) {
  ASSERT_TRUE(flat);
  EXPECT_EQ(document->get_TrussTypes()->get_Size(), 1);
  const auto truss = newTruss();
  ASSERT_EQ(truss->get_Members().size(), 15U);
  std::map<TrussMemberType, int> kinds;
  for (const ElementId id : truss->get_Members()) {
    const auto info = truss->GetTrussMemberInfo(id);
    // New members start out locked, with the type that their truss gives them.
    EXPECT_TRUE(info->get_lockedToTruss());
    EXPECT_EQ(info->get_hostTrussId(), truss->get_Id());
    ++kinds[info->get_memberTypeKey()];
  }
  using enum TrussMemberType;
  EXPECT_EQ(kinds,
            (std::map<TrussMemberType, int>{
                {ETK_TrussTopChord, 1}, {ETK_TrussBottomChord, 1}, {ETK_TrussVertWeb, 7}, {ETK_TrussDiagWeb, 6}}));
  // The level is an element of the same document but no beam, so the answer is null.
  EXPECT_FALSE(truss->GetTrussMemberInfo(level->get_Id()));
  double longest = 0;
  // The chords run the full 24 feet; a diagonal over one field is only about 4.1 long.
  for (const Ref<Curve>& c : truss->get_Curves()) longest = std::max(longest, c->get_Length());
  EXPECT_NEAR(longest, 24, 1e-6);

  const auto find = [&](const Ref<ElementFilter>& filter) {
    return New<FilteredElementCollector>(document)->WherePasses(filter)->ToElements().size();
  };
  const auto webs = New<StructuralInstanceUsageFilter>(StructuralInstanceUsage::TrussWeb);
  // The webs are the 7 posts and the 6 diagonals, without the two chords.
  EXPECT_EQ(find(webs), 13U);
  // The inverted filter must find all the rest. Types and elements that are no types make up the
  // whole document, so both sides count the same elements.
  EXPECT_EQ(find(New<StructuralInstanceUsageFilter>(StructuralInstanceUsage::TrussWeb, true)) + 13,
            find(New<ElementIsElementTypeFilter>()) + find(New<ElementIsElementTypeFilter>(true)));
  EXPECT_EQ(webs->get_StructuralUsage(), StructuralInstanceUsage::TrussWeb);
}

// Also the sections of posts, which lead straight up.
TEST_F(Trusses, TurnWithAllTheirMembers) {
  const auto truss = newTruss();
  const auto sides = [&] {
    std::vector<XYZ> all;
    // The Y axis of each member's transform shows how its section is turned. For a post it is the
    // only sign, since its line keeps its direction in a turn about Z.
    for (const ElementId id : truss->get_Members())
      all.push_back(as<FamilyInstance>(document->get_Element(id))->GetTransform()->get_BasisY());
    return all;
  };
  for (const XYZ& side : sides()) EXPECT_TRUE(side.IsAlmostEqualTo({0, 1, 0}));
  changed([&] {
    // acos(0) is a quarter turn, which takes (0, 1, 0) to (-1, 0, 0).
    ElementTransformUtils::RotateElement(document, truss->get_Id(), Line::get_Unbound({}, {0, 0, 1}), std::acos(0.0));
  });
  for (const XYZ& side : sides()) EXPECT_TRUE(side.IsAlmostEqualTo({-1, 0, 0}));
  changed([&] {
    const auto member = as<FamilyInstance>(document->get_Element(truss->get_Members().front()));
    // The member is still locked, so it takes no other type until TogglePinMember frees it.
    EXPECT_THROW(member->set_Symbol(leftBeam), ArgumentException) << "its truss says what it is";
  });
}

// The type says how the analysis takes its members, until somebody says otherwise of one.
TEST_F(Trusses, TellTheAnalysisHowTheirMembersEnd) {
  using enum BuiltInParameter;
  changed([&] { flat->get_Parameter(TRUSS_HEIGHT)->Set(4.0); });
  const auto truss = newTruss();
  const auto find = [&](TrussMemberType kind) {
    for (const ElementId id : truss->get_Members())
      if (truss->GetTrussMemberInfo(id)->get_memberTypeKey() == kind)
        return document->get_Element(id)->GetAnalyticalModel();
    // Ends the test with a message when a kind is missing, so that no null model is used further
    // on.
    throw std::runtime_error("there is no such member");
  };
  const auto top = find(TrussMemberType::ETK_TrussTopChord), post = find(TrussMemberType::ETK_TrussVertWeb);
  const auto heightOf = [](const Ref<Structure::AnalyticalModel>& model) {
    return model->GetCurves(Structure::AnalyticalCurveType::ActiveCurves).at(0)->get_EndPoint(0).get_Z();
  };
  // Taken before the type changes, to compare with afterwards.
  const double drawn = heightOf(top);
  changed([&] {
    // Set on the type after the truss was placed: members that already exist must take it over.
    flat->get_Parameter(TRUSS_FAMILY_VERT_WEB_START_RELEASE_TYPE)->Set(int(StructuralReleaseType::kPinned));
    flat->get_Parameter(TRUSS_FAMILY_TOP_CHORD_VERTICAL_PROJECTION_PARAM)
        ->Set(int(Structure::AnalyticalProjectionType::Bottom));
  });
  const auto released = [&](BuiltInParameter id) { return post->get_Parameter(id)->AsInteger(); };
  EXPECT_EQ(released(STRUCTURAL_START_RELEASE_TYPE), int(StructuralReleaseType::kPinned));
  // A pinned start also frees the moment about this axis, while the end, which nobody set, stays
  // fixed.
  EXPECT_EQ(released(STRUCTURAL_START_RELEASE_MY), 1);
  EXPECT_EQ(released(STRUCTURAL_END_RELEASE_TYPE), int(StructuralReleaseType::kFixed));
  EXPECT_LT(heightOf(top), drawn - 0.1) << "along the underside of the chord";
  // With one moment held again the start is neither pinned nor fixed, so its type becomes
  // user-defined.
  changed([&] { post->get_Parameter(STRUCTURAL_START_RELEASE_MY)->Set(0); });
  EXPECT_EQ(released(STRUCTURAL_START_RELEASE_TYPE), int(StructuralReleaseType::kUserDefined));
}

// Its members can still say otherwise, each for itself.
TEST_F(Trusses, SayWhereTheirLinesLieInCoarseViews) {
  using enum BuiltInParameter;
  // At 20 feet the differences of half a foot looked for below are easy to tell apart.
  changed([&] { flat->get_Parameter(TRUSS_HEIGHT)->Set(20.0); });
  const auto truss = newTruss();
  // The lambda names a reference as its result, since the view belongs to the document and must
  // not be copied.
  const eng::DBView& section = changed([&]() -> const eng::DBView& {
    const auto box = New<BoundingBoxXYZ>();
    // The box reaches 5 feet or more beyond the truss, which fills 0 to 24 along X and 0 to 20 in
    // height.
    box->set_Min({-5, -5, -5});
    box->set_Max({30, 5, 30});
    const auto& view = static_cast<const eng::DBView&>(create->NewViewSection(box)->native());
    document->native().edit(view)->detailLevel = DetailLevels::Coarse;
    return view;
  });
  const auto find = [&](TrussMemberType kind) {
    for (const ElementId id : truss->get_Members())
      if (truss->GetTrussMemberInfo(id)->get_memberTypeKey() == kind) return document->get_Element(id);
    throw std::runtime_error("there is no such member");
  };
  const auto chord = find(TrussMemberType::ETK_TrussTopChord), post = find(TrussMemberType::ETK_TrussVertWeb);
  const auto lineOf = [&](const Ref<Element>& member) {
    // std::get throws unless the first node is a curve, so this also checks that the coarse view
    // draws the member as a line.
    return std::get<eng::geo::Curve>(member->native().getShapeIn(section)->nodes.at(0).shape);
  };
  // The chord's top lies at 20 and its underside at 19, so its middle is at 19.5. The expectations
  // below move the line to the top and then to the bottom.
  EXPECT_NEAR(lineOf(chord).from().z, 19.5, 1e-9);
  changed([&] { truss->get_Parameter(TRUSS_ELEMENT_STICK_JUST_PARAM)->Set(int(StickSymbolLocation::StickViewTop)); });
  EXPECT_NEAR(lineOf(chord).from().z, 20, 1e-9);
  // The truss still says top; the member's own value wins over it.
  changed(
      [&] { chord->get_Parameter(STRUCTURAL_STICK_SYMBOL_LOCATION)->Set(int(StickSymbolLocation::StickViewBottom)); });
  EXPECT_NEAR(lineOf(chord).from().z, 19, 1e-9);

  EXPECT_LT(lineOf(post).length(), 19.9) << "it ends before the chords";
  // Without the cutback the post's line runs over the full height of 20.
  changed([&] { flat->get_Parameter(TRUSS_FAMILY_WEBS_HAVE_SYMBOLIC_CUTBACK_PARAM)->Set(0); });
  EXPECT_NEAR(lineOf(post).length(), 20, 1e-9);
}

TEST_F(Trusses, MayHaveAChordThatBeginsFurtherIn) {
  const auto truss = newTruss();
  changed([&] {
    truss->get_Parameter(BuiltInParameter::TRUSS_NON_BEARING_OFFSET_PARAM)->Set(1.0);
    // A negative offset is refused through the result of Set, without an exception.
    EXPECT_FALSE(truss->get_Parameter(BuiltInParameter::TRUSS_NON_BEARING_OFFSET_PARAM)->Set(-1.0));
  });
  int ends = 0;  // of members that meet where the upper chord begins
  // Looks for curve ends at (1, 0, 1), one foot in from the start at the height of the upper
  // chord.
  for (const Ref<Curve>& c : truss->get_Curves())
    for (const int end : {0, 1}) ends += c->get_EndPoint(end).DistanceTo({1, 0, 1}) < 1e-5;
  EXPECT_EQ(ends, 2) << "the chord and the first post, which leans now";
}

TEST_F(Trusses, AreFoundByWhatTheyAreMadeOf) {
  using enum StructuralMaterialType;
  const auto madeOf = [&](const Ref<FamilySymbol>& member, StructuralMaterialType material) {
    changed([&] {
      // The material is set on the family and only read on its symbol, where the parameter is
      // read-only. Each call also places one beam.
      member->get_Family()->get_Parameter(BuiltInParameter::FAMILY_STRUCT_MATERIAL_TYPE)->Set(int(material));
      return newBeam({0, 0, 0}, {9, 0, 0}, member);
    });
    const auto asParameter = member->get_Parameter(BuiltInParameter::STRUCTURAL_MATERIAL_TYPE);
    EXPECT_EQ(asParameter->AsInteger(), int(material));
    EXPECT_TRUE(asParameter->get_IsReadOnly());
  };
  madeOf(beam, Steel);
  madeOf(leftBeam, Wood);
  madeOf(leftBeam, Wood);
  const auto find = [&](const Ref<ElementFilter>& filter) {
    return New<FilteredElementCollector>(document)->WherePasses(filter)->ToElements();
  };
  using Structure::FamilyStructuralMaterialTypeFilter;
  using Structure::StructuralMaterialTypeFilter;
  EXPECT_EQ(find(New<StructuralMaterialTypeFilter>(Steel)).size(), 1U);
  // leftBeam was placed twice, so there are two wooden beams, but the family filter below finds
  // their one family once.
  EXPECT_EQ(find(New<StructuralMaterialTypeFilter>(Wood)).size(), 2U);
  const auto families = find(New<FamilyStructuralMaterialTypeFilter>(Wood));
  ASSERT_EQ(families.size(), 1U);
  EXPECT_EQ(families[0]->get_Id(), leftBeam->get_Family()->get_Id());
}

TEST_F(Trusses, AndSystemsAreExportedWithTheirMembers) {
  newTruss();
  // The beam system is the second assembly beside the truss.
  changed([&] { create->NewBeamSystem(rectangle(0, 50, 12, 56), level)->set_BeamType(beam); });
  ASSERT_TRUE(document->Export(folder, "framing", New<IFCExportOptions>()));
  const WrittenIfc file = WrittenIfc::read(folder + "framing.ifc");
  EXPECT_TRUE(file.isValid);
  EXPECT_EQ(file.all("IFCELEMENTASSEMBLY").size(), 2U);
  // The level is noted on the assembly as a whole, and the parts below have none of their own.
  for (const auto& whole : file.all("IFCELEMENTASSEMBLY")) EXPECT_EQ(whole.storey, level->get_Name()) << whole.name;
  for (const char* kind : {"IFCBEAM", "IFCMEMBER"})
    for (const auto& part : file.all(kind)) {
      EXPECT_EQ(part.storey, "") << "it is part of the truss or the system";
      EXPECT_GT(part.volume, 0);
    }
  // The truss alone has 15 members, and the beams of the system come on top of them.
  EXPECT_GE(file.all("IFCBEAM").size() + file.all("IFCMEMBER").size(), 15U);
}

TEST_F(Trusses, ChordsFollowRoofsOrAreDrawn) {
  const auto truss = newTruss();
  // Kept to show later that taking the profile away brings back the same members in the same
  // order.
  const auto ids = truss->get_Members();
  const auto highest = [&] {
    double z = 0;
    for (const Ref<Curve>& c : truss->get_Curves())
      z = std::max({z, c->get_EndPoint(0).get_Z(), c->get_EndPoint(1).get_Z()});
    return z;
  };
  EXPECT_NEAR(highest(), 1, 1e-6);
  changed([&] {
    // Attaching to nothing and detaching a chord that is not attached both fail, each with its own
    // message.
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] {
                truss->AttachChord(nullptr, TrussChordLocation::Top, false);
              }).get_Message(),
              "Cannot attach specific truss chord.");
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { truss->DetachChord(TrussChordLocation::Top); }).get_Message(),
              "Cannot detach specific truss chord.");
    const auto drawn = New<CurveArray>();
    // Two lines that meet at (12, 0, 5) and reach from end to end of the truss, so its highest
    // point becomes 5.
    drawn->Append(Line::get_Bound({0, 0, 2}, {12, 0, 5}));
    drawn->Append(Line::get_Bound({12, 0, 5}, {24, 0, 2}));
    const auto none = New<CurveArray>(), wrong = New<CurveArray>();
    // Lies at y = 1, outside the plane of the truss, and is therefore refused.
    wrong->Append(Line::get_Bound({0, 1, 2}, {24, 1, 2}));
    const std::string before = pictureOf(document->native());
    EXPECT_EQ(thrownBy<ArgumentException>([&] { truss->SetProfile(wrong, none); }).get_Message(), "");
    EXPECT_THROW(truss->SetProfile(nullptr, none), ArgumentNullException);
    // Neither the refused profile nor the missing array has changed anything in the document.
    EXPECT_TRUE(pictureOf(document->native()) == before);
    truss->SetProfile(drawn, none);
    EXPECT_NEAR(highest(), 5, 1e-6);
    EXPECT_EQ(truss->get_Members().size(), 16U) << "the upper chord has two pieces";
    truss->RemoveProfile();
  });
  EXPECT_EQ(truss->get_Members(), ids);
  const auto roof = changed([&] {
    // A floor on the upper level serves as the roof. Its top is at 10 and the chord follows its
    // underside, so the thickness is taken off below.
    return create->NewFloor(rectangle(-5, -5, 30, 5), nullptr, upper, true, {0, 0, 1});
  });
  changed([&] { truss->AttachChord(roof, TrussChordLocation::Top, false); });
  EXPECT_NEAR(highest(), 10 - roof->get_Parameter(BuiltInParameter::FLOOR_ATTR_THICKNESS_PARAM)->AsDouble(), 1e-6);
  // The chord stays attached: when the level rises to 12, it goes up with the floor.
  changed([&] { upper->set_Elevation(12); });
  EXPECT_NEAR(highest(), 12 - roof->get_Parameter(BuiltInParameter::FLOOR_ATTR_THICKNESS_PARAM)->AsDouble(), 1e-6);
  changed([&] { truss->DetachChord(TrussChordLocation::Top); });
  // Once detached, the chord is back at the 1 foot that the family draws.
  EXPECT_NEAR(highest(), 1, 1e-6);
}

// In an IFC file both are beams, and nothing says which roof they follow. Whichever comes first.
TEST_F(Trusses, OnRoofsAndFreeOnesShareTheirFamilyInFiles) {
  const auto roof = changed([&] {
    // The floor reaches from y = -5 to 25, above both trusses at 0 and 20, but only one is
    // attached at a time.
    return create->NewFloor(rectangle(-5, -5, 30, 25), nullptr, upper, true, {0, 0, 1});
  });
  const auto high = load("High", 4);
  const Ref<Truss> trusses[]{newTruss(), newTruss({0, 20, 0}, {24, 20, 0})};
  changed([&] {
    for (const Ref<Truss>& truss : trusses) truss->set_TrussType(high);
  });
  // The first pass attaches the first truss and the second pass the other, so both orders of
  // attached and free are tried.
  for (const Ref<Truss>& held : trusses) {
    changed([&] { held->AttachChord(roof, TrussChordLocation::Top, false); });
    ASSERT_TRUE(document->Export(folder, "trusses", New<IFCExportOptions>()));
    const auto opened = application->OpenIFCDocument(folder + "trusses.ifc");
    std::set<ElementId> types;
    int count = 0;
    opened->native().each<eng::TrussElement>([&](const eng::TrussElement& truss) {
      ++count;
      types.insert(truss.typeId);
      EXPECT_EQ(opened->native().at<eng::FamilySymbol>(truss.typeId).getFamilyName(), "High");
    });
    EXPECT_EQ(count, 2);
    // Both trusses share a single type after opening, although one had its chord reshaped by the
    // roof.
    EXPECT_EQ(types.size(), 1U);
    // Frees this truss again, so that the next pass starts with both unattached.
    changed([&] { held->DetachChord(TrussChordLocation::Top); });
  }
}

TEST_F(Trusses, OfSeveralTypesShareTheirFamilyInFiles) {
  const auto high = load("High", 4);
  const Ref<Truss> trusses[]{newTruss(), newTruss({0, 20, 0}, {24, 20, 0})};
  changed([&] {
    trusses[0]->set_TrussType(high);
    // The copy B belongs to the same family as A, so the opened file must show one family name
    // with two types.
    trusses[1]->set_TrussType(as<TrussType>(high->Duplicate("B")));
  });
  ASSERT_TRUE(document->Export(folder, "types", New<IFCExportOptions>()));
  const auto opened = application->OpenIFCDocument(folder + "types.ifc");
  std::set<std::string> types;
  opened->native().each<eng::TrussElement>([&](const eng::TrussElement& truss) {
    const auto& type = opened->native().at<eng::FamilySymbol>(truss.typeId);
    types.insert(type.getFamilyName() + ":" + type.getName());
  });
  EXPECT_EQ(types, (std::set<std::string>{"High:A", "High:B"}));
}

TEST_F(Trusses, FreeMembersKeepWhatTheyWereGiven) {
  const auto truss = newTruss();
  const auto member = as<FamilyInstance>(document->get_Element(truss->get_Members()[3]));
  changed([&] {
    // While the member is locked its type is read-only, so the toggle has to come before
    // set_Symbol.
    EXPECT_TRUE(member->get_Parameter(BuiltInParameter::ELEM_TYPE_PARAM)->get_IsReadOnly());
    truss->TogglePinMember(member->get_Id());
    member->set_Symbol(leftBeam);
  });
  // The move makes the truss place its members anew. The free one goes along to y = 500 but keeps
  // the type it was given.
  changed([&] { document->Move(truss, {0, 500, 0}); });
  EXPECT_EQ(member->get_Symbol()->get_Id(), leftBeam->get_Id());
  EXPECT_NEAR(as<LocationCurve>(member->get_Location())->get_Curve()->get_EndPoint(0).get_Y(), 500, 1e-6);
  // Locked again, the member goes back to the type that the truss says.
  changed([&] { truss->TogglePinMember(member->get_Id()); });
  EXPECT_NE(member->get_Symbol()->get_Id(), leftBeam->get_Id());

  // Read before the drop, since the truss can no longer be asked afterwards.
  const auto ids = truss->get_Members();
  changed([&] { Truss::DropTruss(truss); });
  for (const ElementId id : ids) EXPECT_TRUE(document->get_Element(id));
}

TEST_F(Trusses, AreBorneAsAWhole) {
  const auto truss = newTruss({0, 0, 10}, {24, 0, 10});
  const auto areBorne = [&] {
    const auto members = truss->get_Members();
    return std::all_of(members.begin(), members.end(), [&](const ElementId id) {
      return document->get_Element(id)->GetAnalyticalModel()->IsElementFullySupported();
    });
  };
  // The tolerance of 0.1 is less than the foot between the chords, so the upper one is not taken
  // to rest on a column that meets the lower one.
  changed([&] {  // it is one foot high: its chords lie apart
    Structure::StructuralSettings::GetStructuralSettings(document)->set_AnalyticalModelVerticalAutofixTolerance(0.1);
    newColumn({0, 0, 0});
  });
  // A column at one end only does not bear the truss.
  EXPECT_FALSE(areBorne());
  changed([&] { newColumn({24, 0, 0}); });
  EXPECT_TRUE(areBorne()) << "nobody but its webs holds the upper chord";
}

TEST_F(Trusses, RefuseOtherBasesAndTypes) {
  const auto truss = newTruss();
  changed([&] {
    const auto ground = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    const auto refused = [&](const Ref<Curve>& base) {
      const auto e = thrownBy<ArgumentException>([&] { create->NewTruss(flat, ground, base); });
      EXPECT_EQ(e.get_ParamName(), "baseCurve");
    };
    // Slopes from 0 to 1 and so leaves the level plane; the next line has no ends.
    refused(Line::get_Bound({0, 0, 0}, {5, 0, 1}));
    refused(Line::get_Unbound({0, 0, 0}, {1, 0, 0}));
    // An arc within the plane is accepted and gets the same 15 members as a straight base.
    const auto arc = create->NewTruss(flat, ground,
                                      application->get_Create()->NewArc(XYZ(), XYZ(24, 0, 0), XYZ(12, 5, 0)));
    EXPECT_EQ(arc->get_Members().size(), 15U);
  });
  const auto other = newProject();
  const auto family = newFamily("Strange", BuiltInCategory::OST_Truss);
  in(family, [&] { family->get_FamilyManager()->NewType("A"); });
  Ref<TrussType> stranger;
  // The type comes from another project, so set_TrussType refuses it by its document.
  in(other, [&] { stranger = as<TrussType>(type(family->LoadFamily(other), "A")); });
  changed([&] {
    // The first 44 characters are the sentence without its full stop, so whatever the exception
    // adds after them does not matter.
    EXPECT_EQ(thrownBy<ArgumentException>([&] { truss->set_TrussType(stranger); }).get_Message().substr(0, 44),
              "Truss type is not compatible with this truss");
  });
}

}  // namespace
