// Profiles along single walls, and walls on the faces of other elements.
#pragma once
#include "interface/DB/hosts/HostObject.h"

namespace Vantrel::Engine {
class FaceWall;
class WallSweep;
}
namespace Vantrel::Tarsil::DB {

class Wall;
class WallSweepInfo;

class WallSweep : public HostObject {  // a moulding on a wall, or a groove in it
public:
  using Engine = Vantrel::Engine::WallSweep;
  using HostObject::HostObject;
  // The type says whether it is a moulding or a groove, and has a profile where the description names none.
  static Ref<WallSweep> Create(const Ref<Wall>& wall, ElementId wallSweepType, const Ref<WallSweepInfo>& wallSweepInfo);
  static bool WallAllowsWallSweep(const Ref<Wall>& wall);
  Ref<WallSweepInfo> GetWallSweepInfo() const;  // a copy
  std::vector<ElementId> GetHostIds() const;
};

class FaceWall : public HostObject {  // lies on a plane face that is not level, and follows it
public:
  using Engine = Vantrel::Engine::FaceWall;
  using HostObject::HostObject;
  static Ref<FaceWall> Create(const Ref<Document>& document, ElementId wallType, WallLocationLine locationLine,
                              const Ref<Reference>& faceReference);
  static bool IsWallTypeValidForFaceWall(const Ref<Document>& document, ElementId wallType);
  static bool IsValidFaceReferenceForFaceWall(const Ref<Document>& document, const Ref<Reference>& faceReference);
};

}  // namespace Vantrel::Tarsil::DB
