// Layers that change over the height of walls, and profiles that run along these.
#include "interface/DB/hosts/CompoundStructure.h"
#include "engine/solids/extent.h"
#include "engine/views/DBView.h"
#include "engine/views/takeScene.h"
#include "engine/walls/WallSweep.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/hosts/WallSweepInfo.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/DB/walls/WallSweep.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// Every test builds its walls from wallType, so a structure set on that type reaches walls made
// before as well as after it.
struct Structures : TestModel {
  const Ref<Creation::Document> make = document->get_Create();
  using Function = MaterialFunctionAssignment;
  // Finish, core, finish from the outside in: a core of 0.3 gives a width of 0.1 + 0.3 + 0.1 =
  // 0.5. The core is layer 1, as layers count from 0.
  static Ref<CompoundStructure> threeLayers(double core) {
    return CompoundStructure::CreateSimpleCompoundStructure(
        {New<CompoundStructureLayer>(0.1, Function::Finish1, ElementId()),
         New<CompoundStructureLayer>(core, Function::Structure, ElementId()),
         New<CompoundStructureLayer>(0.1, Function::Finish2, ElementId())});
  }
  // Reads the computed parameter, not the solid, so a check with it also covers the updating of
  // that parameter.
  double volume(const Ref<Element>& e) { return e->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(); }
  // The wall runs along x, so its thickness lies along y and its sides can be read from the y of
  // its extent. A second wall gets another y to stand clear of the first.
  Ref<Wall> wall(double length, double height, double y = 0) {
    return make->NewWall(Line::get_Bound({0, y, 0}, {length, y, 0}), wallType, level, height, 0, false, false);
  }
};

TEST_F(Structures, AreSetWhole) {
  changed([&] { wallType->SetCompoundStructure(threeLayers(0.3)); });
  const auto w = changed([&] { return wall(20, 10); });
  EXPECT_NEAR(w->get_Width(), 0.5, 1e-12);
  // 20 long x 10 high x 0.5 thick.
  EXPECT_NEAR(volume(w), 100, 1e-9);
  // What the type hands out is a copy: widening its core leaves the wall at 0.5 until the copy is
  // set on the type again.
  const auto thicker = wallType->GetCompoundStructure();
  thicker->SetLayerWidth(1, 0.4);
  EXPECT_NEAR(w->get_Width(), 0.5, 1e-12);
  // Opened by hand, as this change is to be rolled back. Inside it the wall already measures 20 x
  // 10 x 0.6 = 120, and the rollback must bring back the 100 that follows from the old layers.
  Transaction t(document, "Thicker");
  t.Start();
  wallType->SetCompoundStructure(thicker);
  EXPECT_NEAR(w->get_Width(), 0.6, 1e-12);
  EXPECT_NEAR(volume(w), 120, 1e-9);
  t.RollBack();
  EXPECT_NEAR(volume(w), 100, 1e-9);
}

// Each case lists layers from the outside in and the errors expected for them, keyed by layer
// index, with -1 for the structure as a whole. IsValid must return true just when no error is
// expected.
TEST_F(Structures, SayWhatIsWrongWithThem) {
  using enum MaterialFunctionAssignment;
  using enum CompoundStructureError;
  using Errors = std::map<int, CompoundStructureError>;
  using Pairs = std::map<int, int>;
  struct OneLayer {
    double width;
    Function function = Structure;
    CompoundStructureDeckUsage usage = CompoundStructureDeckUsage::Invalid;
  };
  using enum CompoundStructureDeckUsage;
  // Decks that merge with a neighbour have a width of 0, as has the membrane; the one standing
  // alone has its own thickness. Above means the layer with the lower index, below the one with
  // the higher.
  const OneLayer deckAbove{0, StructuralDeck, MergeWithLayerAbove}, deckBelow{0, StructuralDeck, MergeWithLayerBelow},
      deckAlone{0.2, StructuralDeck, Standalone}, concrete{0.4}, membrane{0, Membrane};
  // Outer shells count from the first layer and inner ones from the last; what is left between
  // them is the core. In the cavity wall, 4 and 1 of 6 layers leave the concrete at index 4. Two
  // layers with one shell on each side leave none, which is an error of the whole.
  const struct {
    const char* what;
    std::vector<OneLayer> layers;
    int outerShells, innerShells;
    Errors errors;
    // Leads from a layer in bad order to the one it conflicts with. With air before brick, the
    // insulation at 0 is paired with the finish at 2, past the membrane between them.
    Pairs pairs{};
  } cases[]{
      {"a cavity wall",
       {{0.3, Finish1}, {0.2, Insulation}, membrane, {0.1, Substrate}, concrete, {0.1, Finish2}},
       4,
       1,
       {}},
      {"air before brick",
       {{0.2, Insulation}, membrane, {0.3, Finish1}, concrete},
       3,
       0,
       {{0, BadShellOrder}},
       {{0, 2}}},
      {"boards on plaster", {concrete, {0.1, Finish2}, {0.1, Substrate}}, 0, 2, {{2, BadShellOrder}}, {{2, 1}}},
      {"any order in the core", {{0.1, Finish2}, concrete, {0.1, Finish1}, concrete}, 0, 0, {}},
      {"no core", {concrete, concrete}, 1, 1, {{-1, BadShellsStructure}}},
      {"too thin",
       {{0.001}, {0.001}, {0}, concrete, {0.001}},
       0,
       0,
       {{0, ThinOuterLayer}, {1, LayerTooThin}, {2, NonmembraneTooThin}, {4, ThinOuterLayer}}},
      {"not even a number", {concrete, {std::nan("")}, concrete}, 0, 0, {{1, LayerTooThin}}},
      {"a core of membranes", {concrete, membrane, concrete}, 1, 1, {{-1, CoreTooThin}}},
      {"decks in concrete", {concrete, deckAbove, concrete, deckAbove}, 0, 0, {}},
      {"a deck under it", {concrete, deckAlone}, 0, 0, {}},
      {"decks in nothing", {deckAbove, concrete, deckBelow}, 0, 0, {{0, DeckCantBoundAbove}, {2, DeckCantBoundBelow}}},
      {"decks in membranes",
       {concrete, deckBelow, membrane, deckAbove},
       0,
       0,
       {{1, DeckCantBoundBelow}, {3, DeckCantBoundAbove}}},
  };
  for (const auto& c : cases) {
    CompoundStructure::Layers layers;
    for (const OneLayer& l : c.layers) {
      layers.push_back(New<CompoundStructureLayer>(l.width, l.function, ElementId()));
      // The two enumerations are converted through int, so their values have to agree.
      layers.back()->set_DeckEmbeddingType(StructDeckEmbeddingType(int(l.usage)));
    }
    const auto structure = CompoundStructure::CreateSimpleCompoundStructure(layers);
    // The setters accept counts that leave no core; it is IsValid that reports them.
    structure->SetNumberOfShellLayers(ShellLayerType::Exterior, c.outerShells);
    structure->SetNumberOfShellLayers(ShellLayerType::Interior, c.innerShells);
    Errors errors;
    Pairs pairs;
    // Both maps are new for each case and compared whole, so an error too many fails as well as
    // one too few.
    EXPECT_EQ(structure->IsValid(document, errors, pairs), c.errors.empty()) << c.what;
    EXPECT_EQ(errors, c.errors) << c.what;
    EXPECT_EQ(pairs, c.pairs) << c.what;
  }
}

// A plinth 3 high takes the place of the outer layer at the foot of the wall.
TEST_F(Structures, ChangeOverTheHeight) {
  // In the points below, u runs through the thickness from the outer face and v up the height.
  // Regions count from 1 and layers from 0, so at first region 1 belongs to layer 0.
  const auto structure = threeLayers(0.3);
  EXPECT_FALSE(structure->get_IsVerticallyCompound());
  EXPECT_EQ(structure->GetRegionIds(), (std::vector{1, 2, 3}));
  int segment = -1;
  // u = 0.05 is the middle of the outer finish, which reaches from 0 to 0.1, and v = 3 is the
  // height of the cut. The part below keeps the id 1, the part above gets a new one, and segment
  // receives the id of the line between them.
  const int above = structure->SplitRegion(UV(0.05, 3), RectangularGridSegmentOrientation::Horizontal, segment);
  EXPECT_TRUE(structure->get_IsVerticallyCompound());
  EXPECT_TRUE(structure->IsVerticallyHomogeneous()) << "both parts still belong to one layer";
  EXPECT_EQ(structure->GetSegmentCoordinate(segment), 3);
  EXPECT_EQ(structure->GetAdjacentRegions(segment), (std::vector{1, above}));
  EXPECT_EQ(structure->GetSegmentOrientation(segment), RectangularGridSegmentOrientation::Horizontal);
  UV from, to;
  // The ends are ordered for the region asked about: going towards greater u, left is up, where
  // the upper part lies.
  structure->GetSegmentEndPoints(segment, above, from, to);
  EXPECT_LT(from.get_U(), to.get_U()) << "the region lies on its left";
  EXPECT_NEAR(structure->GetRegionEnvelope(above)->get_Max().get_V(), 10, 1e-12);
  int below, over;
  // The point at height 8 is in the upper part, so the segment under it is the cut at 3.
  EXPECT_EQ(
      structure->FindEnclosingRegionAndSegments(UV(0.05, 8), RectangularGridSegmentOrientation::Vertical, below, over),
      above);
  EXPECT_EQ(below, segment);
  structure->AssociateRegionWithLayer(1, 1);  // the core reaches out to the plinth's face
  // At u = 0.05 one now meets the core below 3 and the outer finish over it.
  EXPECT_FALSE(structure->IsVerticallyHomogeneous());
  EXPECT_EQ(structure->GetRegionsAssociatedToLayer(1), (std::vector{1, 2}));
  // The refusal comes as false, not as an exception, and the width stays as it was.
  EXPECT_FALSE(structure->DeleteLayer(1));
  EXPECT_NEAR(structure->GetWidth(), 0.5, 1e-12);
  // At height 1 the cut meets only core and inner finish, as regions 1 and 2 are of one layer; at
  // height 5 it meets all three layers.
  EXPECT_EQ(structure->GetSimpleCompoundStructure(10, 1)->get_LayerCount(), 2);
  EXPECT_EQ(structure->GetSimpleCompoundStructure(10, 5)->get_LayerCount(), 3);
  // Heights of nothing, near nothing and beyond reason may give an ArgumentException or a usable
  // result, but nothing else. The try is the body of the loop, so one refusal does not keep the
  // other heights from being tried.
  for (const double height : {0.0, 1e-9, 1e-7, 1e-6, 1e200}) try {  // it may be refused, too
      EXPECT_LE(structure->GetSimpleCompoundStructure(height, 0)->get_LayerCount(), 3);
    } catch (const ArgumentException&) {}

  const auto materials = document->get_Settings()->get_Materials();
  const Ref<Material> stone = changed([&] { return materials->AddGeneric("Stone"); });
  // Materials go to layers, not to regions: stone on layer 1 covers both the core and the plinth.
  structure->SetMaterialId(1, stone->get_Id());
  changed([&] { wallType->SetCompoundStructure(structure); });
  const auto w = changed([&] { return wall(20, 10); });
  // The plinth replaces finish of the same thickness, so the whole stays 20 x 10 x 0.5.
  EXPECT_NEAR(volume(w), 100, 1e-9);
  // The core over the full height and the plinth up to 3: 20 x (3 + 0.3) = 66.
  EXPECT_NEAR(w->GetMaterialVolume(stone), 20 * (0.3 * 10 + 0.1 * 3), 1e-6);
  const auto view = changed([&] { return document->get_Create()->NewView3D({0, 1, 0}); });
  const eng::Scene seen = eng::takeScene(document->native().at<eng::DBView>(view->get_Id()));
  EXPECT_EQ(std::count_if(seen.bodies.begin(), seen.bodies.end(), [&](auto& b) { return b.element == w->get_Id(); }), 3)
      << "its plinth looks otherwise than what stands on it";
  const auto higher = changed([&] { return wall(20, 20, 30); });
  // Only what is over the cut grows with the wall: 20 x (6 + 0.3) = 126.
  EXPECT_NEAR(higher->GetMaterialVolume(stone), 20 * (0.3 * 20 + 0.1 * 3), 1e-6) << "the plinth is as high as before";

  // From here on only the local copy changes; it is not set on the type again, so it may become
  // invalid.
  structure->AssociateRegionWithLayer(above, 2);  // the inner finish outside of the core
  std::map<int, CompoundStructureError> errors;
  std::map<int, int> pairs;
  EXPECT_FALSE(structure->IsValid(document, errors, pairs));
  // Over the cut the order is now layer 2, layer 1, layer 2, so layer 2 is reported together with
  // the layer 1 it wraps.
  EXPECT_EQ(pairs, (std::map<int, int>{{2, 1}}));
  EXPECT_EQ(errors[2], CompoundStructureError::VerticalWrongOrderLayer);
  // The same wrong order has another error when the layer it conflicts with is a membrane. The
  // maps still hold the earlier results, which IsValid has to replace.
  structure->SetLayerFunction(1, Function::Membrane);
  structure->IsValid(document, errors, pairs);
  EXPECT_EQ(errors[2], CompoundStructureError::VerticalWrongOrderMembrane);
  structure->SetLayerFunction(1, Function::Structure);
  // Merging across the cut undoes the split, and the region that remains has the id 1.
  EXPECT_EQ(structure->MergeRegionsAdjacentToSegment(segment, 0), 1);
  EXPECT_THROW(structure->MergeRegionsAdjacentToSegment(999, 0), Exceptions::ArgumentOutOfRangeException);
  // u = 9 is far outside a structure 0.5 wide, so there is no region to split.
  EXPECT_THROW(structure->SplitRegion(UV(9, 9), RectangularGridSegmentOrientation::Vertical),
               Exceptions::ArgumentException);
  EXPECT_THROW(structure->set_SampleHeight(std::nan("")), Exceptions::ArgumentOutOfRangeException);
}

// A moulding 2 x 4 inches on the outer side, 3 feet up, and a groove in the inner one.
TEST_F(Structures, ProfilesRunAlongWalls) {
  // Lengths are in feet.
  const double inch = 1.0 / 12;
  const auto w = changed([&] { return wall(20, 10); });
  // Taken before there is any profile; the checks below measure against it.
  const double whole = volume(w);
  std::vector<ElementId> types;  // of mouldings, then of grooves
  document->native().elements().each(eng::classOf<eng::WallSweepAttr>(),
                                     [&](const eng::Element& e) { types.push_back(e.id()); });
  // An assertion that ends the test, since types[0] and types[1] are read below.
  ASSERT_EQ(types.size(), 2u);
  EXPECT_TRUE(WallSweep::WallAllowsWallSweep(w));
  const auto info = New<WallSweepInfo>(WallSweepType::Sweep, false);
  info->set_Distance(3);
  const auto moulding = changed([&] { return WallSweep::Create(w, types[0], info); });
  // Fetches the geometry anew at each call, so it shows what later changes did to the moulding.
  const auto solids = [&] { return eng::geo::volumeOf(*moulding->native().getGeometry()); };
  // 2 x 4 inches are 8 / 144 square feet, along 20 feet of wall.
  EXPECT_NEAR(solids(), 20 * 8 * inch * inch, 1e-9);
  EXPECT_EQ(moulding->GetHostIds(), std::vector{w->get_Id()});
  // Has to come before info is altered for the groove below.
  EXPECT_TRUE(moulding->GetWallSweepInfo()->IsEqual(info));
  const auto door = changed([&] { return newDoor(w, XYZ(5, 0, 0)); });
  // 30 inches are 2.5 feet, which leaves 17.5 of 20.
  EXPECT_NEAR(solids(), 17.5 * 8 * inch * inch, 1e-9) << "a door 30 inches wide cuts it";
  changed([&] { document->Delete(door); });

  info->set_WallSide(WallSide::Interior);
  info->set_DistanceMeasuredFrom(DistanceMeasuredFrom::Top);
  const auto groove = changed([&] { return WallSweep::Create(w, types[1], info); });
  // The groove takes one square inch along 20 feet, about 0.139. The moulding is still there, so
  // this also shows that it does not count towards the volume of the wall.
  EXPECT_NEAR(volume(w), whole - 20 * inch * inch, 1e-9);
  changed([&] { document->Delete(groove); });
  EXPECT_NEAR(volume(w), whole, 1e-9);

  // Of the type: then all its walls have it, and mouldings meet in their corner.
  changed([&] {
    const auto structure = wallType->GetCompoundStructure();
    const auto all = New<WallSweepInfo>(true, WallSweepType::Reveal);
    all->set_Distance(1);
    // A profile of the wall type is no element with a type of its own, so it names its shape
    // itself, here that of the groove type.
    all->set_ProfileId(document->native().find<eng::WallSweepAttr>(types[1])->profileId);
    structure->AddWallSweep(all);
    EXPECT_EQ(structure->GetWallSweepsInfo(WallSweepType::Reveal).size(), 1u);
    EXPECT_TRUE(structure->GetWallSweepsInfo(WallSweepType::Sweep).empty());
    // Without this the sweep would stay in the copy and no wall would change.
    wallType->SetCompoundStructure(structure);
  });
  EXPECT_NEAR(volume(w), whole - 20 * inch * inch, 1e-9);
  changed([&] {
    const auto structure = wallType->GetCompoundStructure();
    structure->ClearWallSweeps(WallSweepType::Reveal);
    wallType->SetCompoundStructure(structure);
  });
  EXPECT_NEAR(volume(w), whole, 1e-9);
  // Kept beforehand, because the moulding goes together with the wall that carries it.
  const ElementId id = moulding->get_Id();
  changed([&] { document->Delete(w); });
  EXPECT_FALSE(document->get_Element(id));
}

// A moulding ends where its wall does: at a gable, and over the top.
TEST_F(Structures, ProfilesEndWithTheirWall) {
  // Picks the type by its kind, as the order of the elements should not matter here.
  const auto& type = [&]() -> const eng::WallSweepAttr& {
    const eng::WallSweepAttr* found = nullptr;
    document->native().elements().each(eng::classOf<eng::WallSweepAttr>(), [&](const eng::Element& e) {
      const auto& attr = static_cast<const eng::WallSweepAttr&>(e);
      if (attr.kind == WallSweepType::Sweep) found = &attr;
    });
    return *found;
  }();
  // Makes a moulding at the given height and divides its volume by its section of 8 / 144 square
  // feet, which gives its length. One without geometry counts as 0.
  const auto lengthOn = [&](const Ref<Wall>& on, double height) {
    const auto info = New<WallSweepInfo>(WallSweepType::Sweep, false);
    info->set_Distance(height);
    const auto made = changed([&] { return WallSweep::Create(on, type.id(), info); });
    const eng::geo::RepPtr shape = made->native().getGeometry();
    return shape ? eng::geo::volumeOf(*shape) / (8.0 / 144) : 0;
  };
  const auto [low, gable] = changed([&] {
    // A gable 20 wide with eaves at 5 and its peak at 15 over the middle.
    const auto outline = loopOf({{0, 30, 0}, {20, 30, 0}, {20, 30, 5}, {10, 30, 15}, {0, 30, 5}});
    return std::pair(wall(20, 5), make->NewWall(outline, wallType, level, false, XYZ(0, 1, 0)));
  });
  EXPECT_NEAR(lengthOn(low, 3), 20, 1e-9);
  EXPECT_EQ(lengthOn(low, 8), 0);
  EXPECT_NEAR(lengthOn(gable, 3), 20, 1e-5);
  // The slopes rise 10 over 10, so at height 10 the wall reaches from x = 5 to 15. The tolerance
  // is wide because the profile has a height too: 4 inches on such slopes change the length by 2 x
  // 0.33 = 0.67.
  EXPECT_NEAR(lengthOn(gable, 10), 10, 0.7);
  EXPECT_EQ(lengthOn(gable, 16), 0);
  const double whole = volume(low);
  changed([&] {  // of the type
    const auto structure = wallType->GetCompoundStructure();
    const auto info = New<WallSweepInfo>(true, WallSweepType::Sweep);
    info->set_Distance(8);
    info->set_ProfileId(type.profileId);
    structure->AddWallSweep(info);
    wallType->SetCompoundStructure(structure);
  });
  // The sweep at 8 lies over the top of the wall, which is 5 high, so it must neither change its
  // volume nor stretch its extent.
  EXPECT_NEAR(volume(low), whole, 1e-9);
  EXPECT_NEAR(eng::geo::Extent(low->native().getExtent()).max.z, 5, 1e-9);
}

// Location lines and wrapping ask for it.
TEST_F(Structures, TheWallsOfANewProjectHaveACore) {
  int shells = 0;
  for (const Ref<WallType>& type : document->get_WallTypes())
    if (const auto structure = type->GetCompoundStructure()) {
      const int around = structure->GetNumberOfShellLayers(ShellLayerType::Exterior) +
                         structure->GetNumberOfShellLayers(ShellLayerType::Interior);
      // All layers but one are shells, so the core is exactly one layer.
      EXPECT_EQ(around, structure->get_LayerCount() - 1) << std::string(type->get_Name());
      shells += around;
    }
  // Types of a single layer pass above with 0 shells; at least one type must have some.
  EXPECT_GT(shells, 0);
}

TEST_F(Structures, WallsLieOnFaces) {
  const auto w = changed([&] { return wall(20, 10); });
  const auto face = HostObjectUtils::GetSideFaces(w, ShellLayerType::Exterior).at(0);
  const auto top = HostObjectUtils::GetTopFaces(w).at(0);
  EXPECT_TRUE(FaceWall::IsValidFaceReferenceForFaceWall(document, face));
  EXPECT_FALSE(FaceWall::IsValidFaceReferenceForFaceWall(document, top));
  EXPECT_TRUE(FaceWall::IsWallTypeValidForFaceWall(document, wallType->get_Id()));
  EXPECT_FALSE(FaceWall::IsWallTypeValidForFaceWall(document, level->get_Id()));
  // The host is centred on y = 0, so its outer face is at half its width, and the cladding begins
  // there.
  const auto cladding = changed(
      [&] { return FaceWall::Create(document, wallType->get_Id(), WallLocationLine::FinishFaceInterior, face); });
  const auto shape = [&] { return cladding->native().getGeometry(); };
  EXPECT_NEAR(eng::geo::volumeOf(*shape()), 200 * wallType->get_Width(), 1e-9);
  EXPECT_NEAR(eng::geo::Extent(cladding->native().getExtent()).min.y, wallType->get_Width() / 2, 1e-9);
  // Only the host is changed; the cladding has to follow its face, now 20 x 5 = 100, in solid and
  // parameters.
  changed([&] { w->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(5.0); });
  EXPECT_NEAR(eng::geo::volumeOf(*shape()), 100 * wallType->get_Width(), 1e-9);
  EXPECT_NEAR(cladding->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(), 100 * wallType->get_Width(),
              1e-9);
  EXPECT_NEAR(cladding->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble(), 100, 1e-9);
  changed([&] {  // of two materials
    const auto materials = document->get_Settings()->get_Materials();
    const Ref<Material> brick = materials->AddGeneric("Brick"), wool = materials->AddGeneric("Wool");
    const auto layer = [](double width, const Ref<Material>& of) {
      return New<CompoundStructureLayer>(width, MaterialFunctionAssignment::Structure, of->get_Id());
    };
    wallType->SetCompoundStructure(
        CompoundStructure::CreateSimpleCompoundStructure({layer(0.3, brick), layer(0.2, wool)}));
    // Read while the change is still under way: 100 x 0.3 of brick and 100 x 0.2 of wool, while
    // the area is 100 whatever the thickness.
    EXPECT_NEAR(cladding->GetMaterialVolume(brick), 30, 1e-9);
    EXPECT_NEAR(cladding->GetMaterialVolume(wool), 20, 1e-9);
    EXPECT_NEAR(cladding->GetMaterialArea(wool), 100, 1e-9);
  });
  const ElementId id = cladding->get_Id();
  changed([&] { document->Delete(w); });
  EXPECT_FALSE(document->get_Element(id));
}

TEST_F(Structures, WallsLieBesideTheirLine) {
  const auto w = changed([&] { return wall(10, 10); });
  const auto reach = [&] { return w->native().getExtent(); };
  changed([&] { w->get_Parameter(BuiltInParameter::WALL_KEY_REF_PARAM)->Set(2); });  // the outer face
  EXPECT_NEAR(reach().max.y, 0, 1e-9);
  EXPECT_NEAR(reach().min.y, -w->get_Width(), 1e-9);
  // The outer face stays on the line and the body moves to its other side, from y = -width..0 to
  // 0..width.
  changed([&] { w->flip(); });
  EXPECT_NEAR(reach().min.y, 0, 1e-9);
}

TEST_F(Structures, WallsReachUpToLevels) {
  const auto upper = changed([&] { return make->NewLevel(12); });
  const auto w = changed([&] { return wall(10, 10); });
  const auto height = w->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM);
  changed([&] { w->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(upper->get_Id()); });
  EXPECT_NEAR(height->AsDouble(), 12, 1e-12);
  // While a level sets the top, the height follows from it and cannot be set; it is 12, then 15 as
  // the level moves.
  EXPECT_TRUE(height->get_IsReadOnly());
  changed([&] { upper->set_Elevation(15); });
  EXPECT_NEAR(height->AsDouble(), 15, 1e-12);
  // An empty id releases the top from the level. This has to come first, as only then can the
  // height be set again.
  changed([&] { w->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(ElementId()); });
  changed([&] { height->Set(7.0); });
  EXPECT_NEAR(height->AsDouble(), 7, 1e-12);
}

}  // namespace
