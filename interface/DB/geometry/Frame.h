/*
 * Declares a frame that add-ins can read and change, held as an engine transform that is just
 * forward declared here.
 */
#pragma once
#include "interface/core/Held.h"

namespace Vantrel::Engine::geo {
struct Trf;
}
namespace Vantrel::Tarsil::DB {

class Transform;

class Frame : public Owning<Vantrel::Engine::geo::Trf> {  // an origin with three vectors, whatever their lengths
public:
  using Owning::Owning;
  Frame();
  Frame(const XYZ& origin, const XYZ& vec1, const XYZ& vec2, const XYZ& vec3);
  XYZ get_Origin() const;
  void set_Origin(const XYZ& basePoint);
  XYZ get_BasisX() const;
  void set_BasisX(const XYZ& firstBaseVector);
  XYZ get_BasisY() const;
  void set_BasisY(const XYZ& secondBaseVector);
  XYZ get_BasisZ() const;
  void set_BasisZ(const XYZ& thirdBaseVector);
  // Inside this class the method hides the class of the same name, so the parameter's type needs
  // DB:: in front.
  void Transform(const Ref<DB::Transform>& trf);
  bool IsOrthogonal() const;
  bool IsOrthonormal() const;
  bool IsRightHanded() const;
};

}  // namespace Vantrel::Tarsil::DB
