#pragma once
#include "interface/core/Held.h"

namespace Vantrel::Engine::geo {
struct Frame;
}
namespace Vantrel::Tarsil::DB {

class Plane : public Owning<Vantrel::Engine::geo::Frame, APIObject> {  // with directions of its own, of unit length
public:
  using Owning::Owning;
  Plane(const XYZ& norm, const XYZ& origin);
  Plane(const XYZ& xVec, const XYZ& yVec, const XYZ& origin);  // directions at right angles
  XYZ get_Origin() const;
  XYZ get_XVec() const;
  XYZ get_YVec() const;
  XYZ get_Normal() const;  // x cross y
};

}  // namespace Vantrel::Tarsil::DB
