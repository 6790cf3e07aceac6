/*
 * Fits an extrusion to a solid once, in Create, and answers later questions from the stored
 * result. The analysis keeps the solid next to what was found, because the alignments are listed
 * by the solid's face numbers. The getters read this result without computing it again, and faces
 * are built when they are asked for.
 */
#include "interface/DB/solids/ExtrusionAnalyzer.h"
#include "engine/solids/extrusion.h"
#include "engine/solids/graphics.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Plane.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/Solid.h"

namespace Vantrel::Engine::geo {
// The two members belong together: found.faces has its entries in the order of the faces of solid,
// so neither may be replaced alone.
struct Analysis {
  Extract solid;
  Extrusion found;
};
}
namespace Vantrel::Tarsil::DB {

Ref<ExtrusionAnalyzer> ExtrusionAnalyzer::Create(const Ref<Solid>& solidGeometry, const Ref<Plane>& plane,
                                                 const XYZ& direction) {
  return call(
      [&](const geo::Extract& solid, const geo::Frame& base, const XYZ& way) {
        return copyOut<ExtrusionAnalyzer>({solid, analyse(solid.solid(), base, geo::toVec(way))});
      },
      ARG(solidGeometry), ARG(plane), ARG(direction));
}

XYZ ExtrusionAnalyzer::get_ExtrusionDirection() const {
  return call([&] { return geo::toXYZ(engine(this).found.direction); });
}
double ExtrusionAnalyzer::get_StartParameter() const {
  return call([&] { return engine(this).found.start; });
}
double ExtrusionAnalyzer::get_EndParameter() const {
  return call([&] { return engine(this).found.end; });
}
Ref<Face> ExtrusionAnalyzer::GetExtrusionBase() const {
  return call([&] {
    const geo::Extrusion& found = engine(this).found;
    // The base is a face number in the fitted extrusion, not in the solid that was analysed, so
    // found.solid is wrapped in an extract before the face is taken.
    return as<Face>(GeometryObject::of(geo::Extract::own({found.solid}).ofFace(found.base)));
  });
}
std::vector<std::pair<Ref<Face>, ExtrusionAnalyzerFaceAlignment>> ExtrusionAnalyzer::CalculateFaceAlignment() const {
  return call([&] {
    std::vector<std::pair<Ref<Face>, ExtrusionAnalyzerFaceAlignment>> all;
    const geo::Analysis& own = engine(this);
    // The same f picks the face and its alignment, which gives one pair for each face in the
    // solid's own order. The cast needs both enumerations to use the same numbers.
    for (int f = 0; f < own.solid.solid().faces(); ++f)
      all.push_back({as<Face>(GeometryObject::of(own.solid.ofFace(f))),
                     ExtrusionAnalyzerFaceAlignment(own.found.faces[std::size_t(f)])});
    return all;
  });
}

}  // namespace Vantrel::Tarsil::DB
