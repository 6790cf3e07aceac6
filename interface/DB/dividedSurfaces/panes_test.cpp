// Panes of any pattern over faces of any form: together they are as large as the face, and none reaches beyond it.

#include <random>
#include "engine/adaptive/AdaptivePoints.h"
#include "engine/dividedSurfaces/SurfaceTile.h"
#include "engine/elements/shapes.h"
#include "engine/families/Family.h"
#include "interface/Creation/Application.h"
#include "interface/DB/dividedSurfaces/DividedSurface.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/points/PointElementReference.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/conceptModel.h"
#include "interface/testing/paneFamily.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using eng::geo::Vec;

// Draws random forms, lays divided surfaces with various panes on their faces, and compares the
// panes with the face beneath: volume over thickness must give the face's area, and on plane faces
// no corner may lie beyond the border. The fixture makes the pane types, the forms and the measure
// of overhang; the two tests build on it. All chance comes from one generator with a fixed seed,
// so a failing round can be repeated, and one more draw anywhere changes every form after it.
struct PanesOverFaces : ConceptModel {
  static constexpr double kThickness = 0.25;
  std::mt19937 random{11};
  double any(double from, double to) { return std::uniform_real_distribution(from, to)(random); }
  // The cast cuts off the fraction and the upper end is left out, so one(5) gives 0 to 4, an index
  // into five things, and one(2) is a toss between 0 and 1. The count must be above zero.
  int one(int count) { return int(any(0, count)); }

  // Those that leave nothing open.
  std::vector<Ref<FamilySymbol>> loadPanes() {
    using enum TilePatternsBuiltIn;
    std::vector<Ref<FamilySymbol>> all;
    for (const auto pattern : {Rectangle, Triangle_Bent, Rhomboid, Hexagon, Arrows, ZigZag, Triangle_Flat}) {
      std::vector<XYZ> corners;
      // The pattern's first tile gives the outline in steps of the grid, two units to a step: node
      // (1, 2) becomes the corner (2, 4, 0).
      for (const eng::GridStep node : eng::TilePattern::find(pattern)->tiles[0])
        corners.emplace_back(2.0 * node.u, 2.0 * node.v, 0.0);
      const Ref<Document> pane = newPaneFamily(host, corners, kThickness, Vantrel::nameOf(pattern).c_str());
      // Loading changes the target document, so it runs inside changed. Just the first type of
      // each family is taken.
      changed([&] { all.push_back(as<FamilySymbol>(*pane->LoadFamily(document)->get_Symbols()->begin())); });
    }
    changed([&] {  // without a drawing: it fills its place, half of it on each side of the face
      const auto family = document->native().add<eng::Family>();
      family->category = BuiltInCategory::OST_CurtainWallPanels;
      family->name = "Glass";
      const auto glass = document->native().add<eng::FamilySymbol>();
      glass->familyId = family->id();
      // Twice as thick as the drawn panes because half lies on each side: 0.5 reaches 0.25 from
      // the face, the same height that CoverThem expects of the others.
      glass->thickness = 2 * kThickness;
      // This one has to stay last in the list: CoverThem knows it by panes.back() and then divides
      // by the double thickness.
      all.push_back(as<FamilySymbol>(document->get_Element(glass->id())));
    });
    return all;
  }

  struct Drawn {
    const char* name;
    Ref<Form> form;
  };
  Drawn draw(int kind) {
    // All six are drawn for every kind, even where a form leaves some unused. Places up to 500
    // from the origin let the forms stand far out, where rounding weighs more.
    const double x = any(-500, 500), y = any(-500, 500), w = any(10, 40), d = any(10, 30), h = any(8, 30);
    const XYZ slope(any(-5, 5), any(-5, 5), h);
    const auto through = [&](std::vector<std::vector<Ref<ModelCurve>>> sections) {
      const auto profiles = New<ReferenceArrayArray>();
      for (const auto& s : sections) profiles->Append(picksOf(s));
      return create->NewLoftForm(true, profiles);
    };
    switch (kind) {
      case 0: {
        // Between a fifth and four fifths of the width, so the ridge never stands above a side
        // wall and both slopes of the roof remain.
        const double ridge = any(0.2, 0.8) * w;
        const auto wall = polygon({{x, y, 0}, {x + w, y, 0}, {x + w, y, h}, {x + ridge, y, h + any(2, 10)}, {x, y, h}},
                                  {0, 1, 0});
        return {"gables", create->NewExtrusionForm(true, picksOf(wall), {0, d, 0})};
      }
      case 1: {
        // The slanted corner ends at a third of the width and the hole begins at 0.4, so they
        // cannot meet. With w = 30 the slant ends at 10, and the hole runs from 12 to at most 24.
        auto lines = polygon({{x, y, 0}, {x + w, y, 0}, {x + w, y + d, 0}, {x + w / 3, y + d, 0}, {x, y + d / 2, 0}});
        for (const auto& hole : rectangle(x + w * 0.4, y + d * 0.3, w * any(0.05, 0.4), d * any(0.05, 0.4)))
          lines.push_back(hole);
        return {"a court", create->NewExtrusionForm(true, picksOf(lines), slope)};
      }
      case 2:
        return {"tapered",
                through({rectangle(x, y, w, d), rectangle(x + any(-9, 9), y + any(-9, 9), w / 2, d / 3, h)})};
      case 3: {
        const XYZ a(x, y, 0), b(x + w, y, 0);
        // A half disc: the arc runs from b over the middle back to a, so it closes the line
        // between them. The base's draw must be named with its class, as draw(int) here hides it.
        const std::vector<Ref<ModelCurve>> lines{
            ConceptModel::draw(Line::get_Bound(a, b), {0, 0, 1}, a),
            ConceptModel::draw(
                application->get_Create()->NewArc({x + w / 2, y, 0}, w / 2, 0, M_PI, {1, 0, 0}, {0, 1, 0}), {0, 0, 1},
                a)};
        return {"round", create->NewExtrusionForm(true, picksOf(lines), slope)};
      }
      default:
        return {"twisted", through({square(w, 0, 0), square(w, any(0.05, 0.3), h), square(w, any(0.3, 0.5), 2 * h)})};
    }
  }
  static std::vector<Ref<Reference>> facesOf(const Ref<Form>& form) {
    const auto options = New<Options>();
    // Without this the faces carry no references, and a divided surface is made from a reference.
    options->set_ComputeReferences(true);
    std::vector<Ref<Reference>> faces;
    for (const Ref<GeometryObject>& o : form->get_Geometry(options)->get_Objects())
      if (const auto solid = as<Solid>(o))
        for (const Ref<Face>& f : solid->get_Faces()) faces.push_back(f->get_Reference());
    return faces;
  }

  // How far it reaches beyond a plane face.
  static double getOverhang(const eng::geo::Solid& solid, int face, Vec p) {
    // std::get throws for any other surface, so callers first make sure that the face is plane.
    const eng::geo::Frame plane = std::get<eng::geo::Plane>(solid.surface(face)).frame;
    const eng::geo::Vec2 uv = plane.in(p);
    // A point on the border counts as within. The point is taken into the plane first, so its
    // height above the face plays no part here.
    if (solid.where(face, uv).at != eng::geo::Place::outside) return 0;
    double least = 1e9;
    // Goes along the loops around holes as well, so a point in a court is measured to the edge of
    // that court if it is the nearest.
    for (const int first : solid.loops(face))
      for (const int half : solid.loop(first))
        least = std::min(least, solid.curveAlong(half).closest(plane.at(uv)).distance);
    return least;
  }
};

// Panes of glass that are counted by themselves, in frames that reach as far.
TEST_F(PanesOverFaces, EndAtTheBorderWithTheirParts) {
  const std::vector<XYZ> corners{{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}};
  // ASSERT_EQ leaves only this lambda when it fails; the test itself goes on.
  const auto in = [](const Ref<Document>& family, auto f) {
    Transaction t(family, "Change");
    t.Start();
    f();
    ASSERT_EQ(t.Commit(), TransactionStatus::Committed);
  };
  const Ref<Document> glass = newPaneFamily(host, corners, kThickness, "Glass"),
                      frame = newPaneFamily(host, corners, kThickness, "Frame");
  // Must come before the glass is loaded into the frame, which takes the family as it is at that
  // time. Being shared, the glass becomes a part with an element of its own.
  in(glass, [&] { glass->get_OwnerFamily()->get_Parameter(BuiltInParameter::FAMILY_SHARED)->Set(1); });
  in(frame, [&] {
    using Adaptive = AdaptiveComponentInstanceUtils;
    const auto inner = Adaptive::CreateAdaptiveComponentInstance(
        frame, as<FamilySymbol>(*glass->LoadFamily(frame)->get_Symbols()->begin()));
    const std::vector<ElementId> ends = Adaptive::GetInstancePointElementRefIds(inner);
    // Pairs the points by index, which works because both families were made from the same four
    // corners.
    for (std::size_t i = 0; i < ends.size(); ++i) {
      const auto plane =
          wrap<ReferencePoint>(eng::AdaptivePoints::of(frame->native())[i])->GetCoordinatePlaneReferenceXY();
      // No offset in the plane or above it, so each end of the glass sits exactly on the frame's
      // point and follows it when the frame is fitted to a tile.
      as<ReferencePoint>(frame->get_Element(ends[i]))
          ->SetPointElementReference(New<PointOnPlane>(plane, UV(0, 0), UV(1, 0), 0.0));
    }
  });
  changed([&] {
    const auto type = as<FamilySymbol>(*frame->LoadFamily(document)->get_Symbols()->begin());
    for (const Ref<Reference>& face : facesOf(draw(0).form)) {
      const Ref<DividedSurface> s = create->NewDividedSurface(face);
      s->ChangeTypeId(type->get_Id());
      // The tiles read below follow from the face and the new type, so they have to be brought up
      // to date first.
      document->Regenerate();
      const auto& surface = static_cast<const eng::DividedSurface&>(s->native());
      const auto at = eng::geo::locate(document->native().at<eng::Element>(surface.face.path[0]).getGeometry(),
                                       surface.face);
      double frames = 0, panes = 0;
      for (const eng::SurfaceTile* t : document->native().users<&eng::SurfaceTile::surfaceId>(s->get_Id())) {
        frames += t->getVolume();
        for (const ElementId part : t->getPartIds())
          panes += document->native().at<eng::FamilyInstance>(part).getVolume();
      }
      // A face of 20 by 10 under panes 0.25 thick should hold a volume of 50, and 50 / 0.25 / 200
      // is 1.
      EXPECT_NEAR(frames / kThickness / at->solid().area(at->face), 1, 2e-3);
      // Glass and frame have one outline and one thickness, so a part that was not cut at the
      // border like its frame would show here.
      EXPECT_NEAR(panes, frames, 1e-6);
    }
  });
}

// All together, as the face is now.
TEST_F(PanesOverFaces, CoverThem) {
  const std::vector<Ref<FamilySymbol>> panes = loadPanes();
  const eng::ADocument& model = document->native();
  const auto check = [&](const Ref<Form>& form, const Ref<DividedSurface>& s, double thickness) {
    document->Regenerate();
    // Looked up anew at each call, since moving a profile gives the form new geometry.
    const auto at = eng::geo::locate(form->native().getGeometry(),
                                     static_cast<const eng::DividedSurface&>(s->native()).face);
    ASSERT_TRUE(at);
    const eng::geo::Surface surface = at->solid().surface(at->face);
    const auto* plane = std::get_if<eng::geo::Plane>(&surface);
    double volume = 0, overhang = 0, height = 0;
    for (const eng::SurfaceTile* t : model.users<&eng::SurfaceTile::surfaceId>(s->get_Id())) {
      for (const eng::geo::SolidPtr& solid : solidsOf(*t)) {
        volume += solid->mass().volume;
        // Over a curved face the list is empty: overhang and height stay 0, and the volume alone
        // is tested.
        for (const Vec p : plane ? solid->corners : std::vector<Vec>()) {
          overhang = std::max(overhang, getOverhang(at->solid(), at->face, p));
          height = std::max(height, std::abs(plane->frame.height(p)));
        }
      }
      // Curves drawn in a tile have no volume, so their ends are looked at separately, after being
      // placed in the model.
      const auto lookAtLine = [&](const eng::geo::Node& piece, const eng::geo::Trf& placed) {
        if (const auto* line = std::get_if<eng::geo::Curve>(&piece.shape); line && plane)
          for (const Vec end : {line->from(), line->to()})
            overhang = std::max(overhang, getOverhang(at->solid(), at->face, placed.point(end)));
      };
      eachPiece(*t->getGeometry(), eng::geo::kAllThere, lookAtLine);
    }
    // Curved faces get more room because a layer on them is not just area times thickness: outside
    // a radius of 10, a layer of 0.25 holds 1.25 percent more.
    EXPECT_NEAR(volume / thickness / at->solid().area(at->face), 1, plane ? 2e-3 : 0.05);
    EXPECT_LT(overhang, 0.01);  // hairs at the border are left
    EXPECT_NEAR(height, plane ? kThickness : 0, 1e-6);
  };
  for (int round = 0; round < Vantrel::rounds(40); ++round)
    changed([&] {
      // Any five rounds in a row have each kind of form once; the pane and the face are left to
      // chance.
      const Drawn drawn = draw(round % 5);
      const std::vector<Ref<Reference>> faces = facesOf(drawn.form);
      const Ref<FamilySymbol> pane = panes[std::size_t(one(int(panes.size())))];
      SCOPED_TRACE("round " + std::to_string(round) + ": " + std::string(pane->get_Family()->get_Name()) + " over " +
                   drawn.name);
      const Ref<DividedSurface> s = create->NewDividedSurface(faces[std::size_t(one(int(faces.size())))]);
      s->get_USpacingRule()->SetLayoutFixedNumber(16 + one(8), SpacingRuleJustification::Center, 0, 0);
      s->get_VSpacingRule()->SetLayoutMaximumSpacing(any(2.5, 4), SpacingRuleJustification::Center, 0, 0);
      if (one(2)) s->set_AllGridRotation(any(-1, 1));
      s->ChangeTypeId(pane->get_Id());
      const double thickness = pane == panes.back() ? 2 * kThickness : kThickness;
      check(drawn.form, s, thickness);
      // The height is never lowered. The second check shows that the panes follow a face that
      // changed after they were laid.
      drawn.form->MoveProfile(1, {any(-2, 2), any(-2, 2), any(0, 2)});
      check(drawn.form, s, thickness);
      document->Delete(drawn.form);
    });
}
