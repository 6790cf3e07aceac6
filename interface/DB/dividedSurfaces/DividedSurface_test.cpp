// Grids on the faces of conceptual masses, and the tiles that stand in them.
#include "interface/DB/dividedSurfaces/DividedSurface.h"
#include "engine/dividedSurfaces/SurfaceTile.h"
#include "engine/families/Family.h"
#include "engine/placement/ElementTransformUtils.h"
#include "interface/Creation/Application.h"
#include "interface/DB/adaptive/AdaptiveComponents.h"
#include "interface/DB/adaptive/FamilyPoints.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/points/CurveByPoints.h"
#include "interface/DB/points/ReferencePoint.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/braceFamily.h"
#include "interface/testing/conceptModel.h"
#include "interface/testing/paneFamily.h"
#include "interface/testing/railFamily.h"
#include "runtime/enumerations/Forms.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using eng::geo::Vec;

// The points of a panel's family stand on a grid, whose spacing is theirs.
struct PanelGrids : TestModel {};
// The same checks run twice, on the family's own document and on the copy that a project has
// loaded, because a change to one must not reach the other.
TEST_F(PanelGrids, AreAsWideAsTheirPointsStandApart) {
  const Ref<Document> brace = newBraceFamily(host);
  const Ref<Family> own = brace->get_OwnerFamily();
  const auto sizes = [](const Ref<Family>& f) {
    return std::pair(f->get_CurtainPanelHorizontalSpacing(), f->get_CurtainPanelVerticalSpacing());
  };
  EXPECT_EQ(own->get_CurtainPanelTilePattern(), TilePatternsBuiltIn::Rectangle);
  EXPECT_EQ(sizes(own), std::pair(1.0, 1.0));
  // Needs an open change in the document that holds the family, since it sets values. Both callers
  // therefore make that document the current one and call this inside changed().
  const auto test = [&](const Ref<Family>& family) {
    family->set_CurtainPanelHorizontalSpacing(3);
    family->set_CurtainPanelVerticalSpacing(4);
    EXPECT_NEAR(sizes(family).first, 3, 1e-9);
    EXPECT_NEAR(sizes(family).second, 4, 1e-9);
    // Zero, a negative length, a huge one and NaN are refused when the document is renewed. The 4
    // set before has to survive the four failures.
    for (const double wrong : {0.0, -1.0, 1e200, double(NAN)})
      EXPECT_EQ(
          thrownBy<InvalidOperationException>([&] { family->set_CurtainPanelVerticalSpacing(wrong); }).get_Message(),
          "Document regeneration failed");
    EXPECT_NEAR(sizes(family).second, 4, 1e-9);
  };
  const Ref<Document> project = document;
  Ref<Family> loaded;
  // Loaded while the spacings are still 1 by 1, so the later change in the family's document can
  // be told from one in the project.
  changed([&] { loaded = brace->LoadFamily(project); });
  document = brace;
  changed([&] { test(own); });
  document = project;
  EXPECT_EQ(sizes(loaded), std::pair(1.0, 1.0)) << "it was loaded before";
  changed([&] { test(loaded); });
  EXPECT_EQ(loaded->get_Symbols()->get_Size(), 1);
  // The width of 3 was set in the project, and a document opened from the loaded family has to
  // carry it.
  EXPECT_NEAR(sizes(project->EditFamily(loaded)->get_OwnerFamily()).first, 3, 1e-9);
  // One step back undoes the whole changed() block, so both spacings return to 1 together.
  ASSERT_TRUE(project->native().undo());
  EXPECT_EQ(sizes(loaded), std::pair(1.0, 1.0));
  const auto doors = doorType->get_Family();
  for (const auto& asks : {std::function<void()>([&] { doors->get_CurtainPanelTilePattern(); }),
                           std::function<void()>([&] { sizes(doors); }),
                           std::function<void()>([&] { doors->set_CurtainPanelVerticalSpacing(1); })})
    EXPECT_EQ(thrownBy<InvalidOperationException>(asks).get_Message(), "Not a Curtain Panel family");
}

struct DividedSurfaces : ConceptModel {
  static constexpr double kPi = eng::geo::kPi;
  const char* const notRenewed = "Document regeneration failed";

  // The faces are picked by their references, so the geometry is asked for with references
  // computed. The result keeps the order of the solid's faces, and the tests rely on it when they
  // take side 0 or 1.
  static std::vector<Ref<Reference>> sidesOf(const Ref<Form>& form) {
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    std::vector<Ref<Reference>> sides;
    for (const Ref<GeometryObject>& o : form->get_Geometry(options)->get_Objects())
      if (const auto solid = as<Solid>(o))
        for (const Ref<Face>& f : solid->get_Faces())
          if (const Ref<Reference> face = f->get_Reference(); form->IsSideFace(face)) sides.push_back(face);
    return sides;
  }
  // The cast is unchecked: it holds because the wrapper's Engine type is this class.
  static const eng::DividedSurface& native(const Ref<DividedSurface>& s) {
    return static_cast<const eng::DividedSurface&>(s->native());
  }
  // What the tiles cover, wherever their outlines are known.
  static double areaOfTiles(const Ref<DividedSurface>& s) {
    // Adds up cross products from the first corner of an outline; half the length of the sum is
    // its area. For a tile of 10 by 5 they are 0, 50, 50 and 0, which gives 50. The vectors are
    // added before the length is taken, so an inward corner subtracts as it should. Curves count
    // as straight lines between their ends, and a surface without outlines gives 0.
    double area = 0;
    const eng::geo::RepPtr rep = native(s).getGeometry();
    for (const eng::geo::Node& node : rep->nodes) {
      const auto* tile = std::get_if<eng::geo::PolyCurve>(&node.shape);
      if (!tile) continue;
      Vec spread;
      const Vec foot = tile->curves[0].from();
      for (const eng::geo::Curve& c : tile->curves) spread += cross(c.from() - foot, c.to() - foot);
      area += length(spread) / 2;
    }
    return area;
  }
  // Family and type are made directly in the engine, without drawing anything. The category is
  // what makes this a panel, and the caller must have a change open.
  ElementId panelType() {
    const auto family = document->native().add<eng::Family>();
    family->category = BuiltInCategory::OST_CurtainWallPanels;
    const auto glass = document->native().add<eng::FamilySymbol>();
    glass->familyId = family->id();
    return glass->id();
  }
  Ref<DividedSurface> onBlock() {  // 10 wide, 5 high
    return create->NewDividedSurface(sidesOf(block()).at(0));
  }
  // Works in conceptual design documents only: elsewhere GetTilePattern returns null, which is
  // used here unchecked. As the pattern becomes the surface's type, it also replaces a panel type
  // set before.
  void setPattern(const Ref<DividedSurface>& s, TilePatternsBuiltIn pattern) {
    s->ChangeTypeId(document->get_Settings()->get_TilePatterns()->GetTilePattern(pattern)->get_Id());
  }
};

TEST_F(DividedSurfaces, AreLaidOutByRules) {
  changed([&] {
    const Ref<DividedSurface> s = onBlock();
    const Ref<SpacingRule> u = s->get_USpacingRule(), v = s->get_VSpacingRule();
    EXPECT_EQ(std::pair(s->get_NumberOfUGridlines(), s->get_NumberOfVGridlines()), std::pair(11, 11));
    const bool uRunsUp = std::abs(s->GetGridNodeUV({10, 0}).get_U() - s->GetGridNodeUV({0, 0}).get_U()) < 6;
    const Ref<SpacingRule> across = uRunsUp ? v : u, up = uRunsUp ? u : v;
    const auto lines = [&] { return uRunsUp ? s->get_NumberOfVGridlines() : s->get_NumberOfUGridlines(); };
    using enum SpacingRuleJustification;
    // Lines at 0, 3, 6 and 9 leave a rest of 1, so a fifth at 12 closes the last part.
    across->SetLayoutFixedDistance(3, Beginning, 0, 0);
    EXPECT_EQ(lines(), 5) << "the last one lies behind the surface";
    // 10 / 2.5 leaves no rest: 0, 2.5, 5, 7.5 and 10 are five lines, with none beyond the border.
    across->SetLayoutFixedDistance(2.5, End, 0, 0);
    EXPECT_EQ(lines(), 5);
    // At most 3 apart takes four parts of 2.5, hence five lines; at least 3 apart, as below,
    // allows three parts of 3.33, hence four lines.
    across->SetLayoutMaximumSpacing(3, Center, 0, 0);
    EXPECT_EQ(lines(), 5);
    across->SetLayoutMinimumSpacing(3, Center, 0, 0);
    EXPECT_EQ(lines(), 4);
    EXPECT_EQ(across->get_Layout(), SpacingRuleLayout::MinimumSpacing);
    // The rule is fetched anew from the surface, to show that both wrappers read the same stored
    // values.
    EXPECT_EQ((uRunsUp ? s->get_VSpacingRule() : s->get_USpacingRule())->get_Distance(), 3) << "the same rule";
    across->SetLayoutFixedNumber(4, Center, 0, 0);
    // Leaves just the two borders in this direction. The four tiles are then 2.5 by 5, and 4 x
    // 12.5 gives the 50 expected below.
    up->SetLayoutNone();
    EXPECT_EQ(lines(), 5);
    setPattern(s, TilePatternsBuiltIn::Rectangle);
    EXPECT_NEAR(areaOfTiles(s), 50, 1e-6);
    // A refused value must leave the rule as it was: the count of 15 further down holds only if
    // this direction still has no lines of its own.
    for (const double wrong : {0.0, -1.0, double(NAN), 1e200}) refuses(notRenewed, [&] { up->set_Distance(wrong); });
    refuses(notRenewed, [&] { up->SetLayoutFixedDistance(0.0027, Center, 0, 1e8); });
    refuses(notRenewed, [&] { up->set_Number(0); });
    refuses(notRenewed, [&] { up->set_GridlinesRotation(kPi / 2); });

    // A level adds a line where it crosses
    const Ref<Level> middle = create->NewLevel(2);
    EXPECT_TRUE(s->CanBeIntersectionElement(middle->get_Id()));
    EXPECT_FALSE(s->CanBeIntersectionElement(s->get_Id()));
    s->AddIntersectionElement(middle->get_Id());
    document->Regenerate();
    // Five lines across, times the two borders and the level's line at height 2. The product is
    // the same whichever of u and v runs up.
    EXPECT_EQ(s->get_NumberOfUGridlines() * s->get_NumberOfVGridlines(), 15);
    EXPECT_EQ(s->GetAllIntersectionElements(), std::vector{middle->get_Id()});
    s->RemoveAllIntersectionElements();
    // The list was just emptied, and removing an element that is not in it is an error, not a
    // silent no-op.
    EXPECT_THROW(s->RemoveIntersectionElement(middle->get_Id()), ArgumentException);
  });
}

// Turned and offset, from another side, and with a pattern that is not its own image.
TEST_F(DividedSurfaces, AreMirroredWithTheirForm) {
  changed([&] {
    for (const bool isRound : {false, true}) {
      const Ref<Form> form = isRound ? tower() : block();
      std::vector<Ref<DividedSurface>> sides;
      for (const Ref<Reference>& side : sidesOf(form)) {
        const Ref<DividedSurface> s = sides.emplace_back(create->NewDividedSurface(side));
        // The tower is larger than the block, so its distances are ten times as long. That keeps
        // the number of tiles moderate while more than ten remain on each side, as is asserted
        // below.
        s->get_USpacingRule()->SetLayoutFixedDistance(isRound ? 13 : 1.3, SpacingRuleJustification::Beginning, 0.2,
                                                      0.4);
        s->get_VSpacingRule()->SetLayoutFixedDistance(isRound ? 17 : 1.7, SpacingRuleJustification::End, 0, 0.3);
        s->set_AllGridRotation(0.3);
        setPattern(s, TilePatternsBuiltIn::Arrows);
      }
      document->Regenerate();
      std::vector<std::vector<Vec>> before;
      // The mean of the corners does not depend on where an outline starts or which way round it
      // runs, and a mirror may change both. The order of the tiles, however, has to stay the same,
      // since they are compared by index.
      const auto middlesOf = [&](const Ref<DividedSurface>& s) {
        std::vector<Vec> all;
        const eng::geo::RepPtr rep = native(s).getGeometry();
        for (const eng::geo::Node& node : rep->nodes)
          if (const auto* tile = std::get_if<eng::geo::PolyCurve>(&node.shape)) {
            Vec sum;
            for (const eng::geo::Curve& c : tile->curves) sum += c.from();
            all.push_back(sum / double(tile->curves.size()));
          }
        return all;
      };
      for (const auto& s : sides) before.push_back(middlesOf(s));
      const eng::geo::Trf way = eng::geo::Trf::mirror({{100, 7, 0}, {0.8, 0.6, 0}, {0, 0, 1}});
      // Only the form is handed over; its divided surfaces, with their turned and offset grids,
      // have to follow by themselves.
      eng::ElementTransformUtils::transformElements(document->native(), {form->get_Id()}, way);
      document->Regenerate();
      for (std::size_t i = 0; i < sides.size(); ++i) {
        const std::vector<Vec> after = middlesOf(sides[i]);
        // The sizes are asserted before the loop because it reads both lists by one index. The
        // minimum keeps an empty result from passing.
        ASSERT_EQ(after.size(), before[i].size());
        ASSERT_GT(after.size(), 10u);
        for (std::size_t k = 0; k < after.size(); ++k)
          ASSERT_TRUE(near(after[k], way.point(before[i][k]), 1e-4)) << "side " << i << ", tile " << k;
      }
    }
  });
}

// On a large surface each pattern covers its share, and what is cut off at the border is the rest of it.
TEST_F(DividedSurfaces, AreCoveredByPatterns) {
  changed([&] {
    const Ref<DividedSurface> s = onBlock();
    // 72 parts each way make the border thin: the outer ring holds 72 x 72 - 70 x 70 = 284 of 5184
    // cells, about 5.5 percent. Leaving out the cut tiles therefore costs little of the area.
    s->get_USpacingRule()->SetLayoutFixedNumber(72, SpacingRuleJustification::Center, 0, 0);
    s->get_VSpacingRule()->SetLayoutFixedNumber(72, SpacingRuleJustification::Center, 0, 0);
    // A new divided surface has lines but no pattern yet, so there are no outlines to measure.
    EXPECT_EQ(areaOfTiles(s), 0);
    for (int p = 1; p <= 16; ++p) {
      // isTried counts from 0, the patterns from 1. Patterns it declines are skipped.
      if (!Vantrel::isTried(p - 1)) continue;
      const auto pattern = TilePatternsBuiltIn(p);
      SCOPED_TRACE(Vantrel::nameOf(pattern));
      setPattern(s, pattern);
      const std::string name = Vantrel::nameOf(pattern);
      // A checkerboard leaves every other place open, so it covers 25 of the 50. How its border
      // falls decides a little more or less, hence the wider tolerance of 1 below.
      const double share = name.find("Checkerboard") == std::string::npos ? 1 : 0.5;
      s->set_BorderTile(BorderTile::Partial);
      EXPECT_NEAR(areaOfTiles(s), 50 * share, share == 1 ? 0.01 : 1);
      s->set_BorderTile(BorderTile::Empty);
      // Without the cut tiles the area must stay within 10 percent of the pattern's share: between
      // 45 and 51 for a full pattern, between 22.5 and 26 for a checkerboard.
      const double whole = areaOfTiles(s);
      EXPECT_LE(whole, 50 * share + 1);
      EXPECT_GT(whole, 45 * share);
      s->set_BorderTile(BorderTile::Overhanging);
      // Overhanging tiles are kept uncut, so they can add to the whole ones but never take away.
      // The small margin is for rounding.
      EXPECT_GE(areaOfTiles(s), whole - 1e-9);
    }
    // Turned, the grid still covers it all
    setPattern(s, TilePatternsBuiltIn::Rectangle);
    s->set_BorderTile(BorderTile::Partial);
    // Turned against the borders, the lines no longer meet them, so tiles are cut on all sides.
    // The cut pieces still have to add up to 50.
    s->set_AllGridRotation(0.4);
    EXPECT_NEAR(areaOfTiles(s), 50, 0.01);
    const auto type = as<TilePattern>(document->get_Element(s->GetTypeId()));
    EXPECT_EQ(std::pair(type->get_TilePatternType(), type->get_TilesPerSeedNode()),
              std::pair(TilePatternsBuiltIn::Rectangle, 1));
  });
  const Ref<Document> project = newProject();
  EXPECT_FALSE(project->get_Settings()->get_TilePatterns()->GetTilePattern(TilePatternsBuiltIn::Hexagon));
}

TEST_F(DividedSurfaces, NameTheirNodesAndTiles) {
  changed([&] {
    const Ref<Form> cube = block();
    // An element without divided faces gives null here, not an empty list.
    EXPECT_FALSE(cube->GetDividedSurfaceData());
    const Ref<Reference> side = sidesOf(cube).at(1);
    const Ref<DividedSurface> s = create->NewDividedSurface(side);
    setPattern(s, TilePatternsBuiltIn::HalfStep);
    EXPECT_EQ(s->get_Host()->get_Id(), cube->get_Id());
    // The host comes back as an element that is not a Form, although it has the form's id. Compare
    // it by id and do not cast it.
    EXPECT_FALSE(as<Form>(s->get_Host()));
    EXPECT_TRUE(as<PlanarFace>(s->get_HostReference()->get_GeometryObject()));
    const Ref<DividedSurfaceData> data = cube->GetDividedSurfaceData();
    EXPECT_EQ(data->GetDividedSurfaceForReference(side)->get_Id(), s->get_Id());
    EXPECT_FALSE(data->GetDividedSurfaceForReference(sidesOf(cube).at(0)));
    EXPECT_EQ(data->GetReferencesWithDividedSurfaces()->get_Size(), 1);

    EXPECT_EQ(s->GetGridNodeLocation({0, 3}), GridNodeLocation::Boundary);
    EXPECT_EQ(s->GetGridNodeLocation({4, 3}), GridNodeLocation::Interior);
    // The indent moves the seeds by one line along u, so {4, 3} takes over from {4, 4}: in this
    // pattern the seeds of neighbouring rows are staggered. It stays set, and the tile checks
    // below count on it.
    EXPECT_TRUE(s->IsSeedNode({4, 4}) && !s->IsSeedNode({4, 3}));
    s->set_UPatternIndent(1);
    EXPECT_TRUE(!s->IsSeedNode({4, 4}) && s->IsSeedNode({4, 3}));
    const auto node = [&](int u, int v) {
      return as<Point>(s->GetGridNodeReference({u, v})->get_GeometryObject())->get_Coord();
    };
    using enum GridSegmentDirection;
    const auto segment = as<Curve>(s->GetGridSegmentReference({4, 3}, NegativeV)->get_GeometryObject());
    // Asked for towards smaller v, the segment still runs towards greater v: it starts at {4, 2}
    // and ends at {4, 3}.
    EXPECT_TRUE(segment->get_EndPoint(0).IsAlmostEqualTo(node(4, 2)));
    EXPECT_TRUE(segment->get_EndPoint(1).IsAlmostEqualTo(node(4, 3)));
    // Nothing lies before the first line, so the answer is null and not an exception.
    EXPECT_FALSE(s->GetGridSegmentReference({0, 0}, NegativeU));
    EXPECT_TRUE(s->GetTileReference({4, 3}, 0)->get_GeometryObject());
    // Null for two reasons: {4, 4} is no seed after the indent, and the seed {4, 3} has one tile,
    // numbered 0.
    EXPECT_FALSE(s->GetTileReference({4, 4}, 0) || s->GetTileReference({4, 3}, 1));
    // A pattern draws outlines without placing instances; those need a panel type.
    EXPECT_FALSE(s->GetTileFamilyInstance({4, 3}, 0));
    // Eleven lines are numbered 0 to 10. A node off the grid throws, unlike a missing tile or
    // segment, which is null.
    EXPECT_THROW(s->GetGridNodeUV({11, 0}), ArgumentOutOfRangeException);
    const ElementId copy = ElementTransformUtils::CopyElement(document, cube->get_Id(), {30, 0, 0}).at(0);
    document->Regenerate();
    EXPECT_TRUE(document->get_Element(copy)->GetDividedSurfaceData()) << "it is copied with the form";
    // The id is read first, because deleting the form deletes the surface with it.
    const ElementId id = s->get_Id();
    document->Delete(cube);
    EXPECT_FALSE(document->get_Element(id));
  });
}

// Five profiles, each turned a little further, and a tile in each of 4 x 20 x 40 cells.
TEST_F(DividedSurfaces, HavePanelsThatFollowTheForm) {
  std::vector<Ref<DividedSurface>> sides;
  const Ref<Form> form = changed([&] {
    const ElementId glass = panelType();
    const Ref<Form> made = tower();
    for (const Ref<Reference>& side : sidesOf(made)) {
      const Ref<DividedSurface> s = create->NewDividedSurface(side);
      s->get_USpacingRule()->SetLayoutFixedNumber(20, SpacingRuleJustification::Center, 0, 0);
      s->get_VSpacingRule()->SetLayoutFixedNumber(40, SpacingRuleJustification::Center, 0, 0);
      s->ChangeTypeId(glass);
      sides.push_back(s);
    }
    return made;
  });
  ASSERT_EQ(sides.size(), 4u);
  eng::ADocument& model = document->native();
  // Looked up anew on each call, since changes to the grid or the type add and remove tiles, and a
  // kept list of pointers would go stale.
  const auto tiles = [&] { return model.users<&eng::SurfaceTile::surfaceId>(sides[0]->get_Id()); };
  ASSERT_EQ(tiles().size(), 800u);
  const auto areaOfPanels = [&] {
    double area = 0;
    // A panel is a plate as thick as its type says, so volume divided by thickness is the area it
    // covers.
    for (const eng::SurfaceTile* t : tiles()) area += t->getVolume() / model.at<eng::FamilySymbol>(t->typeId).thickness;
    return area;
  };
  const double before = areaOfPanels();
  EXPECT_NEAR(before / as<Face>(sides[0]->get_HostReference()->get_GeometryObject())->get_Area(), 1, 1e-3);

  const std::string picture = pictureOf(model);
  // The last and the first cell: 20 by 40 parts are numbered to 19 and 39.
  const Ref<FamilyInstance> top = sides[0]->GetTileFamilyInstance({19, 39}, 0),
                            corner = sides[0]->GetTileFamilyInstance({0, 0}, 0);
  ASSERT_TRUE(top && corner);
  // Returns a copy of the origin, so the places noted before the turn do not move with the tiles.
  const auto placeOf = [](const Ref<FamilyInstance>& tile) {
    return static_cast<const eng::SurfaceTile&>(tile->native()).getTrf().origin;
  };
  const Vec topBefore = placeOf(top), cornerBefore = placeOf(corner);
  // Profiles count from 0, so 4 is the last of the five. Turning it bends the sides, and the
  // panels must be moved, not made anew, or whatever refers to them would lose them.
  changed([&] { form->RotateProfile(4, Line::get_Bound({}, {0, 0, 1}), 0.5); });
  EXPECT_EQ(sides[0]->GetTileFamilyInstance({19, 39}, 0)->get_Id(), top->get_Id()) << "it has kept its place";
  // The two distances are added because either corner may be the one next to the turned profile,
  // while the other hardly moves.
  EXPECT_GT(distance(placeOf(top), topBefore) + distance(placeOf(corner), cornerBefore), 5);
  eng::ADocument again(host);
  // A document read back from its image must show the same picture, so what the panels need is
  // stored with them.
  eng::DocumentFile::openImage(again, eng::DocumentFile::image(model));
  EXPECT_TRUE(pictureOf(again) == pictureOf(model));
  ASSERT_TRUE(model.undo());
  EXPECT_TRUE(pictureOf(model) == picture);
  EXPECT_NEAR(areaOfPanels(), before, 1e-6);

  // Half the parts in one direction leave 10 x 40 = 400 tiles. The cell {0, 0} exists in both
  // grids, so its panel keeps its id.
  changed([&] { sides[0]->get_USpacingRule()->set_Number(10); });
  EXPECT_EQ(tiles().size(), 400u);
  EXPECT_EQ(sides[0]->GetTileFamilyInstance({0, 0}, 0)->get_Id(), corner->get_Id());
  changed([&] { setPattern(sides[0], TilePatternsBuiltIn::Hexagon); });
  EXPECT_TRUE(tiles().empty());
}

TEST_F(DividedSurfaces, FitAdaptivePanels) {
  const Ref<Document> family = newBraceFamily(host);
  changed([&] {
    const auto brace = as<FamilySymbol>(*family->LoadFamily(document)->get_Symbols()->begin());
    const Ref<Form> cube = block();
    const Ref<DividedSurface> s = create->NewDividedSurface(sidesOf(cube).at(0));
    // At most 5 apart divides the width of 10 into two and the height of 5 into one: two cells of
    // 5 by 5, whose diagonal is the root of 50.
    s->get_USpacingRule()->SetLayoutMaximumSpacing(5, SpacingRuleJustification::Center, 0, 0);
    s->get_VSpacingRule()->SetLayoutMaximumSpacing(5, SpacingRuleJustification::Center, 0, 0);
    s->ChangeTypeId(brace->get_Id());
    const auto lengthOf = [&](int u, int v) {
      const auto tile = s->GetTileFamilyInstance({u, v}, 0);
      // The brace has a cross-section of 0.04, so its volume gives its length.
      return static_cast<const eng::FamilyInstance&>(tile->native()).getVolume() / 0.04;
    };
    const bool isWideInU = s->get_NumberOfUGridlines() == 3;
    EXPECT_NEAR(lengthOf(0, 0), std::sqrt(50), 1e-6);
    // The flags serve as numbers: the second cell is {1, 0} if u runs along the width, otherwise
    // {0, 1}.
    EXPECT_NEAR(lengthOf(isWideInU, !isWideInU), std::sqrt(50), 1e-6);
    // The side grows from 5 to 7 high, more than one part of 5 allows. Two rows of 3.5 result, and
    // the brace spans 5 by 3.5.
    cube->MoveProfile(1, {0, 0, 2});
    EXPECT_NEAR(lengthOf(0, 0), std::hypot(5, 3.5), 1e-6) << "there are two rows now";
  });
}

// A bar from the panel's first point to its third: across each tile.
TEST_F(DividedSurfaces, HavePanelsWhosePointsLieInTheCorners) {
  const RailFamily panel(host, {{0, 0, 0}, {4, 0, 0}, {4, 4, 0}});
  panel.change([&] {
    eng::ADocument& drawn = panel.drawn->native();
    // The category turns the rail into a curtain panel family, so it has to be set before the
    // family is loaded.
    drawn.edit(*eng::getOwnerFamily(drawn))->category = BuiltInCategory::OST_CurtainWallPanels;
    const auto diagonal = New<ReferencePointArray>();
    diagonal->Append(panel.points[0]);
    diagonal->Append(panel.points[2]);
    // The existing curve is led through the first and third points. The second carries no curve
    // any more but still counts as a placement point, so three references are expected later.
    as<CurveByPoints>(*panel.points[0]->GetInterpolatingCurves()->begin())->SetPoints(diagonal);
  });
  Ref<Form> cube;
  const Ref<DividedSurface> s = changed([&] {
    cube = block();
    const Ref<DividedSurface> made = create->NewDividedSurface(sidesOf(cube).at(0));  // 5 by 10
    // One part along the 5 and two along the 10 make two square tiles. The bar's cross-section is
    // 1, so its volume equals the diagonal, the root of 50.
    made->get_USpacingRule()->SetLayoutFixedNumber(1, SpacingRuleJustification::Center, 0, 0);
    made->get_VSpacingRule()->SetLayoutFixedNumber(2, SpacingRuleJustification::Center, 0, 0);
    const Ref<FamilySymbol> type = panel.load(document);
    EXPECT_TRUE(type->get_Family()->get_IsCurtainPanelFamily());
    made->ChangeTypeId(type->get_Id());
    return made;
  });
  const auto tiles = document->native().users<&eng::SurfaceTile::surfaceId>(s->get_Id());
  ASSERT_EQ(tiles.size(), 2u);
  for (const eng::SurfaceTile* t : tiles) EXPECT_NEAR(t->getVolume(), std::sqrt(50), 1e-6);
  const auto points = as<FamilyInstance>(document->get_Element(tiles[0]->id()))->GetFamilyPointPlacementReferences();
  ASSERT_EQ(points.size(), 3u);
  EXPECT_NEAR(points[0]->get_Location()->get_Origin().DistanceTo(points[2]->get_Location()->get_Origin()),
              std::sqrt(50), 1e-6);
  // The panel's points refer to the divided surface, not to the form beneath it.
  EXPECT_EQ(points[0]->get_PointReference()->get_ElementId(), s->get_Id());

  const std::string before = pictureOf(document->native());
  eng::ADocument again(host);
  eng::DocumentFile::openImage(again, eng::DocumentFile::image(document->native()));
  EXPECT_TRUE(pictureOf(again) == before);
  // A single tile of 5 by 10 remains, with a diagonal of the root of 125. The tiles are fetched
  // again because the earlier list held two.
  changed([&] { s->get_VSpacingRule()->set_Number(1); });
  const auto wide = document->native().users<&eng::SurfaceTile::surfaceId>(s->get_Id());
  ASSERT_EQ(wide.size(), 1u);
  EXPECT_NEAR(wide[0]->getVolume(), std::sqrt(125), 1e-6) << "it follows its corners";
  document->native().undo();
  EXPECT_TRUE(pictureOf(document->native()) == before);
}

// Each pane lies in the pattern for which it was drawn: together they cover the side, and no place twice.
TEST_F(DividedSurfaces, AreCoveredByPanesOfAnyPattern) {
  struct Case {
    const char* name;
    std::vector<XYZ> corners;
    BorderTile border;
    double area;
  };
  // The side is 24 by 24, or 576, in 12 x 12 cells of area 4. A rhomb fills two cells, or 8; its
  // middle can lie on every other of the 11 x 11 inner nodes, which makes 61 whole ones. An
  // octagon takes 3 x 3 cells less four half corners, so 7 cells, and 4 x 4 of them fit.
  const Case cases[]{
      {"squares", {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, BorderTile::Partial, 576},
      {"triangles", {{0, 0, 0}, {2, 0, 0}, {1, 1, 0}}, BorderTile::Partial, 576},
      {"rhombs", {{1, 0, 0}, {2, 1, 0}, {1, 2, 0}, {0, 1, 0}}, BorderTile::Empty, 61 * 8},
      {"rhombs that are cut", {{1, 0, 0}, {2, 1, 0}, {1, 2, 0}, {0, 1, 0}}, BorderTile::Partial, 576},
      {"octagons, and nothing between them",
       {{1, 0, 0}, {2, 0, 0}, {3, 1, 0}, {3, 2, 0}, {2, 3, 0}, {1, 3, 0}, {0, 2, 0}, {0, 1, 0}},
       BorderTile::Empty,
       16 * 7 * 4},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    const Ref<Document> pane = newPaneFamily(host, c.corners, 0.25);
    // Each case starts in a fresh mass family, so no tiles of the case before can enter the sum.
    openFamily(BuiltInCategory::OST_Mass);
    changed([&] {
      const auto type = as<FamilySymbol>(*pane->LoadFamily(document)->get_Symbols()->begin());
      const Ref<Form> box = create->NewExtrusionForm(true, picksOf(rectangle(0, 0, 24, 24)), {0, 0, 24});
      const Ref<DividedSurface> s = create->NewDividedSurface(sidesOf(box).at(0));
      s->get_USpacingRule()->SetLayoutFixedNumber(12, SpacingRuleJustification::Center, 0, 0);
      s->get_VSpacingRule()->SetLayoutFixedNumber(12, SpacingRuleJustification::Center, 0, 0);
      s->set_BorderTile(c.border);
      s->ChangeTypeId(type->get_Id());
      document->Regenerate();
      double sum = 0;
      for (const eng::SurfaceTile* t : document->native().users<&eng::SurfaceTile::surfaceId>(s->get_Id()))
        sum += t->getVolume();
      EXPECT_NEAR(sum / 0.25, c.area, 1e-3);
    });
  }
}

// The family of a mass may have thousands of them, each with the points and lines from which it is drawn. Beyond what
// anybody can look at, it is said why there is nothing.
TEST_F(DividedSurfaces, ShowThousandsOfPanesInProjects) {
  const Ref<Document> pane = newPaneFamily(host, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, 0.25);
  std::vector<std::string> told;
  // The callback refers to a local list, so it is taken off the host again at the end, before that
  // list is gone.
  host.showToUser = [&](const std::string& text) { told.push_back(text); };
  // 64 x 64 makes 4096 panes, which are still shown; 150 x 150 makes 22500, which are too many.
  for (const int wide : {64, 150}) {
    openFamily(BuiltInCategory::OST_Mass);
    changed([&] {
      const auto type = as<FamilySymbol>(*pane->LoadFamily(document)->get_Symbols()->begin());
      // The factor 1.0 turns the integer into a double, which the braces would otherwise reject as
      // a narrowing conversion.
      const Ref<Form> box = create->NewExtrusionForm(true, picksOf(rectangle(0, 0, wide, wide)), {0, 0, 1.0 * wide});
      const Ref<DividedSurface> s = create->NewDividedSurface(sidesOf(box).at(0));
      s->get_USpacingRule()->SetLayoutFixedNumber(wide, SpacingRuleJustification::Center, 0, 0);
      s->get_VSpacingRule()->SetLayoutFixedNumber(wide, SpacingRuleJustification::Center, 0, 0);
      s->ChangeTypeId(type->get_Id());
    });
    // Kept under its own name, because the current document is replaced by the project on the next
    // line.
    const Ref<Document> mass = document;
    document = newProject();
    const auto tower = changed([&] {
      const auto type = as<FamilySymbol>(*mass->LoadFamily(document)->get_Symbols()->begin());
      return document->get_Create()->NewFamilyInstance(XYZ(), type, first<Level>(),
                                                       Structure::StructuralType::NonStructural);
    });
    const double volume = static_cast<const eng::FamilyInstance&>(tower->native()).getVolume();
    // The box of 64 x 64 x 64 plus panes 0.25 thick on one side is 64 x 64 x 64.25. Beyond the
    // limit nothing is shown, so the volume is 0 and one message is told.
    EXPECT_NEAR(volume, wide == 64 ? 64 * 64 * 64.25 : 0, 1);
    EXPECT_EQ(told.size(), wide == 64 ? 0u : 1u);
  }
  host.showToUser = nullptr;
}

// Also where the sides of a tower run together, and the parameters of its faces lean; beside round sides, too.
TEST_F(DividedSurfaces, HaveLevelLines) {
  changed([&] {
    // Lofts between an outline 30 wide at the bottom and one 12 wide at height 40, so the sides
    // lean together.
    const auto towerOf = [&](const std::function<std::vector<Ref<ModelCurve>>(double, double)>& at) {
      const auto profiles = New<ReferenceArrayArray>();
      profiles->Append(picksOf(at(30, 0)));
      profiles->Append(picksOf(at(12, 40)));
      return create->NewLoftForm(true, profiles);
    };
    const Ref<Form> tapered = towerOf([&](double wide, double height) { return square(wide, 0.3, height); });
    const Ref<Form> round = towerOf([&](double wide, double height) {
      // Raising b by a fifteenth of the width makes the first edge slant, so the outline is no
      // rectangle.
      const XYZ a(0, 0, height), b(wide, wide / 15, height), c(wide, wide, height), d(0, wide, height);
      std::vector<Ref<ModelCurve>> lines;
      for (const auto& [from, to] : {std::pair(a, b), std::pair(b, c), std::pair(d, a)})
        lines.push_back(draw(Line::get_Bound(from, to), {0, 0, 1}, a));
      // The arc passes 0.3 of the width beyond the straight line from c to d: 9 at the bottom, 3.6
      // at the top.
      lines.push_back(draw(application->get_Create()->NewArc(c, d, {wide / 2, wide * 1.3, height}), {0, 0, 1}, a));
      return lines;
    });
    for (const Ref<Form>& form : {tapered, round}) {
      const std::vector<Ref<Reference>> sides = sidesOf(form);
      EXPECT_EQ(sides.size(), 4u);
      for (const Ref<Reference>& side : sides) {
        const Ref<DividedSurface> s = create->NewDividedSurface(side);
        const auto face = as<Face>(form->GetGeometryObjectFromReference(side));
        // Goes from the node to its face parameters and from there to the point in space, so it
        // checks the grid and the face together.
        const auto heightAt = [&](int u, int v) { return face->Evaluate(s->GetGridNodeUV({u, v})).get_Z(); };
        const int lastU = s->get_NumberOfUGridlines() - 1, lastV = s->get_NumberOfVGridlines() - 1;
        // On the round form either direction may lead up. Along a level line the height stays,
        // along the other it changes by 40, so a difference above 1 decides.
        const bool goesUpAlongU = form == tapered || std::abs(heightAt(lastU, 0) - heightAt(0, 0)) > 1;
        for (int u = 0; u <= lastU; ++u)
          for (int v = 0; v <= lastV; ++v)
            EXPECT_NEAR(heightAt(u, v), goesUpAlongU ? heightAt(u, 0) : heightAt(0, v), 1e-6);
        EXPECT_NEAR(std::abs(heightAt(lastU, lastV) - heightAt(0, 0)), 40, 1e-6);
        setPattern(s, TilePatternsBuiltIn::Rectangle);
        // The outlines are measured as straight between their corners, which would fall short on a
        // round side, so the area is compared on the tapered form alone.
        if (form == tapered) { EXPECT_NEAR(areaOfTiles(s), face->get_Area(), 1e-3); }
      }
    }
  });
}
