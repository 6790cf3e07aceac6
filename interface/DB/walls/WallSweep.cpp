/*
 * Creates sweeps on walls and walls on faces, and tells beforehand whether they are possible. Both
 * Create functions turn their arguments into engine objects, test them one by one and throw an
 * ArgumentException that names the parameter; only then do they hand a lambda to create, which
 * calls the engine. The query functions use the same tests as the Create functions, so a change to
 * a test must keep the two in step.
 */
#include "interface/DB/walls/WallSweep.h"
#include "engine/walls/FaceWall.h"
#include "engine/walls/WallSweep.h"
#include "engine/walls/WallType.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/hosts/WallSweepInfo.h"
#include "interface/DB/walls/Wall.h"

namespace Vantrel::Tarsil::DB {

Ref<WallSweep> WallSweep::Create(const Ref<Wall>& wall, ElementId wallSweepType,
                                 const Ref<WallSweepInfo>& wallSweepInfo) {
  return callChecked(
      [](const eng::VWall& w, ElementId typeId, const eng::WallSweepInfo& info) {
        // The type is sought in the wall's own document, where the sweep is also made. An id that
        // belongs to some other sort of element finds nothing and is refused below.
        const auto* type = w.document().find<eng::WallSweepAttr>(typeId);
        if (!type) throw Exceptions::ArgumentException("It is no type of wall sweeps.", "wallSweepType");
        if (!eng::WallSweep::isAllowedOn(w)) throw Exceptions::ArgumentException("The wall allows no sweeps.", "wall");
        // Judges the description alone, without the wall or the type. A sweep that passes may
        // still fail to be built from its wall's shape, which then shows as a warning.
        if (!info.isPossible()) throw Exceptions::ArgumentException("The profile has no place.", "wallSweepInfo");
        return create<WallSweep>(w.document(), "",
                                 [&](eng::ADocument& d) { return eng::WallSweep::create(d, w, *type, info); });
      },
      ARG(wall), ARG(wallSweepType), ARG(wallSweepInfo));
}
bool WallSweep::WallAllowsWallSweep(const Ref<Wall>& wall) {
  return callChecked([](const eng::VWall& w) { return eng::WallSweep::isAllowedOn(w); }, ARG(wall));
}
Ref<WallSweepInfo> WallSweep::GetWallSweepInfo() const { return ref<WallSweepInfo, &eng::WallSweep::info>(this); }
std::vector<ElementId> WallSweep::GetHostIds() const {
  // The list has exactly one entry, the wall on which the sweep was made.
  return call([&] { return std::vector{engine(this).wallId}; });
}

// --- FaceWall

static const eng::WallType* typeOfFaceWall(const eng::ADocument& document, ElementId id) {
  // The one rule for types of face walls, shared by Create and IsWallTypeValidForFaceWall. Null
  // stands for an unknown id, a kind other than Basic and a width of zero alike, so callers cannot
  // tell these apart.
  const auto* type = document.find<eng::WallType>(id);
  return type && type->getKind() == WallKind::Basic && type->getWidth() > 0 ? type : nullptr;
}

Ref<FaceWall> FaceWall::Create(const Ref<Document>& document, ElementId wallType, WallLocationLine locationLine,
                               const Ref<Reference>& faceReference) {
  return callChecked(
      [&](eng::ADocument& here, ElementId typeId, const auto&) {
        // The face is resolved against the document that is to hold the wall, which is why the
        // lambda ignores its own third parameter.
        const eng::geo::Reference& face = faceReference->usedIn(here, "faceReference");
        // The location line does not pass through ARG like the other arguments, so it is checked
        // by hand.
        requireMember(locationLine, "locationLine");
        const eng::WallType* type = typeOfFaceWall(here, typeId);
        if (!type) throw Exceptions::ArgumentException("The type is not valid for a face wall.", "wallType");
        if (!eng::FaceWall::isPossibleOn(here, face))
          throw Exceptions::ArgumentException("No wall can stand on this face.", "faceReference");
        return create<FaceWall>(here, "",
                                [&](eng::ADocument& d) { return eng::FaceWall::create(d, *type, locationLine, face); });
      },
      ARG(document), ARG(wallType), ARG(faceReference));
}
bool FaceWall::IsWallTypeValidForFaceWall(const Ref<Document>& document, ElementId wallType) {
  // Gives false for an id that is no wall type, where Create throws.
  return callChecked([](const eng::ADocument& here, ElementId id) { return typeOfFaceWall(here, id) != nullptr; },
                     ARG(document), ARG(wallType));
}
bool FaceWall::IsValidFaceReferenceForFaceWall(const Ref<Document>& document, const Ref<Reference>& faceReference) {
  return callChecked(
      [&](const eng::ADocument& here, const auto&) {
        return eng::FaceWall::isPossibleOn(here, faceReference->usedIn(here, "faceReference"));
      },
      ARG(document), ARG(faceReference));
}

}  // namespace Vantrel::Tarsil::DB
