/*
 * Works out the solid of a room or space and tells what lies behind its faces. A calculator is
 * built for a document, with or without options, and calculates one spatial element at a time. Its
 * results carry the solid, and a face of that solid leads to the subfaces recorded for it. Each
 * subface in turn gives its own face, the room's and the bounding element's.
 */
#include "interface/DB/rooms/SpatialElementGeometry.h"
#include "engine/rooms/SpatialElementGeometry.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/rooms/SpatialElement.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/Solid.h"

namespace Vantrel::Tarsil::DB {

// --- SpatialElementBoundarySubface

using Subface = eng::SpatialElementBoundarySubface;
// An extract without a node stands for no face and becomes null, which the three getters below
// pass on. Otherwise the general geometry object is narrowed to a Face.
static Ref<Face> faceOf(const eng::geo::Extract& face) {
  return face.node ? as<Face>(GeometryObject::of(face)) : nullptr;
}
LinkElementId SpatialElementBoundarySubface::get_SpatialBoundaryElement() const { return get<&Subface::element>(this); }
bool SpatialElementBoundarySubface::get_SubfaceArisesFromElementFace() const {
  return get<&Subface::arisesFromFace>(this);
}
DB::SubfaceType SpatialElementBoundarySubface::get_SubfaceType() const { return get<&Subface::type>(this); }
Ref<Face> SpatialElementBoundarySubface::GetSpatialElementFace() const {
  return call([&] { return faceOf(engine(this).roomFace); });
}
Ref<Face> SpatialElementBoundarySubface::GetSubface() const {
  return call([&] { return faceOf(engine(this).subface); });
}
Ref<Face> SpatialElementBoundarySubface::GetBoundingElementFace() const {
  return call([&] { return faceOf(engine(this).elementFace); });
}

// --- SpatialElementGeometryResults

Ref<Solid> SpatialElementGeometryResults::GetGeometry() const {
  return call([&] { return copyOut<Solid>(engine(this).solid); });
}
// One face can lead to several subfaces, as when more than one element lies behind it. Where the
// engine finds none, the vector is empty, not null.
std::vector<Ref<SpatialElementBoundarySubface>> SpatialElementGeometryResults::GetBoundaryFaceInfo(
    const Ref<Face>& face) const {
  return call(
      [&](const eng::geo::Extract& asked) {
        std::vector<Ref<SpatialElementBoundarySubface>> all;
        for (const Subface& s : engine(this).at(asked)) all.push_back(copyOut<SpatialElementBoundarySubface>(s));
        return all;
      },
      ARG(face));
}

// --- SpatialElementGeometryCalculator

using Calculator = eng::SpatialElementGeometryCalculator;
// No options are passed on here, so the engine's constructor settles them; GetOptions tells which
// they are.
SpatialElementGeometryCalculator::SpatialElementGeometryCalculator(const Ref<Document>& aDoc)
    : Owning(make<Calculator>(ARG(aDoc))) {}
SpatialElementGeometryCalculator::SpatialElementGeometryCalculator(const Ref<Document>& aDoc,
                                                                   const Ref<SpatialElementBoundaryOptions>& options)
    : Owning(make<Calculator>(ARG(aDoc), ARG(options))) {}

// Takes the question as a pointer to a member of the engine's calculator, so that both yes-or-no
// methods share one way of unwrapping the element and differ only in the template argument.
template<auto ask> static bool answer(const SpatialElementGeometryCalculator* self, const Arg<Ref<SpatialElement>>& e) {
  return call(
      self, [&](const eng::RoomElem& room) { return (engine(self).*ask)(room); }, e);
}
bool SpatialElementGeometryCalculator::IsRoomOrSpace(const Ref<SpatialElement>& spatialElement) const {
  return answer<&Calculator::isRoomOrSpace>(this, ARG(spatialElement));
}
bool SpatialElementGeometryCalculator::CanCalculateGeometry(const Ref<SpatialElement>& spatialElement) const {
  return answer<&Calculator::canCalculate>(this, ARG(spatialElement));
}
Ref<SpatialElementGeometryResults> SpatialElementGeometryCalculator::CalculateSpatialElementGeometry(
    const Ref<SpatialElement>& spatialElement) const {
  return call(
      this,
      [&](const eng::RoomElem& room) {
        // The results are moved into the wrapper, which owns them from then on. Having none is an
        // ordinary answer and no exception, so a caller must test for null before asking for the
        // geometry or the faces.
        auto results = engine(this).calculate(room);
        return results ? New<SpatialElementGeometryResults>(std::move(results)) : nullptr;
      },
      ARG(spatialElement));
}
Ref<SpatialElementBoundaryOptions> SpatialElementGeometryCalculator::GetOptions() const {
  return ref<SpatialElementBoundaryOptions, &Calculator::options>(this);
}

}  // namespace Vantrel::Tarsil::DB
