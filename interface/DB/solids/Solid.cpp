#include "interface/DB/solids/Solid.h"
#include "engine/solids/graphics.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/solids/Edge.h"
#include "interface/DB/solids/Face.h"

namespace Vantrel::Tarsil::DB {

Ref<FaceArray> Solid::get_Faces() const {
  return call([&] {
    const auto all = New<FaceArray>();
    for (int f = 0; f < engine(this).solid().faces(); ++f)
      all->Append(as<Face>(GeometryObject::of(engine(this).ofFace(f))));
    all->set_IsReadOnlyInternal(true);
    return all;
  });
}
Ref<EdgeArray> Solid::get_Edges() const {
  return call([&] {
    const auto all = New<EdgeArray>();
    const geo::Solid& solid = engine(this).solid();
    for (int f = 0; f < solid.faces(); ++f)
      for (const int first : solid.loops(f))
        for (const int half : solid.loop(first))
          if (half % 2 == 0) all->Append(copyOut<Edge>(engine(this).ofEdge(half / 2)));
    all->set_IsReadOnlyInternal(true);
    return all;
  });
}
double Solid::get_SurfaceArea() const {
  return call([&] { return engine(this).solid().totalArea(); });
}
double Solid::get_Volume() const {
  return call([&] { return engine(this).solid().mass().volume; });
}
XYZ Solid::ComputeCentroid() const {
  return call([&] {
    const geo::Mass mass = engine(this).solid().mass();
    if (!(mass.volume > 0))
      throw Exceptions::InternalException("Unable to complete the centroid calculation successfully.");
    return geo::toXYZ(mass.centroid);
  });
}

}  // namespace Vantrel::Tarsil::DB
