// What the tests of results in views begin with: a wall, sections that show it, and what they draw.
#pragma once
#include "engine/drawing/draw.h"
#include "engine/paper/paint.h"
#include "engine/views/takeScene.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/results/AnalysisDisplayStyle.h"
#include "interface/DB/results/AnalysisResultSchema.h"
#include "interface/DB/results/FieldDomainPoints.h"
#include "interface/DB/results/FieldValues.h"
#include "interface/DB/results/SpatialFieldManager.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/styles/Color.h"
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil {

using namespace DB;
using namespace DB::Analysis;

// Gives tests a wall to put analysis results on, and ways to see what a view makes of them. The
// usual path is to take the wall's south face, place points on it with cornersOf, attach values
// made by valuesOf, and look through a section from newSection. The outcome is then read as a
// scene with sceneOf, or as a single painted pixel with pixelAt.
inline Ref<FieldValues> valuesOf(const std::vector<std::vector<double>>& all) {
  std::vector<Ref<ValueAtPoint>> values;
  for (const std::vector<double>& v : all) values.push_back(New<ValueAtPoint>(v));
  return New<FieldValues>(values);
}

struct ResultsModel : TestModel {
  Ref<Wall> wall = changed([&] {  // 20 long and 10 high, its outer side to the south
    return document->get_Create()->NewWall(Line::get_Bound({0, 0, 0}, {20, 0, 0}), wallType, level, 10, 0, true, false);
  });
  // Looks through the faces of the wall's first solid for the one whose normal points to -y; null
  // if there is none.
  Ref<PlanarFace> southFaceOf(const Ref<Wall>& of) {
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    const auto solid = as<Solid>(of->get_Geometry(options)->get_Objects()->get_Item(0));
    for (const Ref<Face>& f : solid->get_Faces())
      if (const auto plane = as<PlanarFace>(f); plane && plane->get_Normal().IsAlmostEqualTo({0, -1, 0})) return plane;
    return nullptr;
  }
  // The corners of that face, from the lower left one, as the south sees it.
  static Ref<FieldDomainPointsByUV> cornersOf(const Ref<PlanarFace>& face) {
    std::vector<UV> places;
    // These are the corners of the wall above in model coordinates, so the face must belong to a
    // wall of that place and size. That they lie at y = 0 and not on the face does no harm: both
    // vectors run within the face, and the products drop what is across it.
    for (const XYZ& p : {XYZ(0, 0, 0), XYZ(20, 0, 0), XYZ(20, 0, 10), XYZ(0, 0, 10)}) {
      const XYZ way = p - face->get_Origin();
      places.push_back({way.DotProduct(face->get_Vector(0)), way.DotProduct(face->get_Vector(1))});
    }
    return New<FieldDomainPointsByUV>(places);
  }
  Ref<View> newSection(double at, double depth) {  // looks north
    // The box's third axis points south, so its depth runs north from y = at. With at = -5 and
    // depth = 10 it holds y from -5 to 5, x from -5 to 25 and heights from -5 to 15.
    const eng::geo::BoundedSpace box{{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {0, at, 0}}, {-5, -5, -depth}, {25, 15, 0}};
    return changed([&] {
      auto& model = document->native();
      return wrap<View>(model.find(eng::DBViewSection::create(model, box)));
    });
  }
  eng::Scene sceneOf(const Ref<View>& view) {
    return eng::takeScene(document->native().at<eng::DBView>(view->get_Id()));
  }
  std::uint32_t pixelAt(const Ref<View>& view, double x, double z) {
    const eng::Scene scene = sceneOf(view);
    constexpr double dots = 150;
    const eng::geo::Image image = eng::paint(eng::draw(scene, dots), dots);
    // The place on paper is in feet: 12 makes inches of it, and dots makes pixels.
    const eng::geo::Vec2 at = scene.look.onPaper(scene.look.see({x, 0, z})) * (12 * dots);
    // Rows of the image count from the top while v counts from the bottom, so v = 0 is the last
    // row. The mask keeps the lower 24 bits.
    return image.pixels[std::size_t(image.height - 1 - int(at.v)) * std::size_t(image.width) + std::size_t(at.u)] &
           0xFFFFFF;
  }
};

}  // namespace Vantrel::Tarsil
