#pragma once
#include "interface/core/Held.h"

namespace Vantrel::Engine::geo {
struct Outline;
}
namespace Vantrel::Tarsil::DB {

class Outline : public Owning<Vantrel::Engine::geo::Outline> {  // a box along the axes of the model
public:
  using Owning::Owning;
  Outline(const XYZ& minimumPoint, const XYZ& maximumPoint);
  explicit Outline(const Ref<Outline>& OtherOutline);
  XYZ get_MinimumPoint() const;
  void set_MinimumPoint(const XYZ& minimumPoint);
  XYZ get_MaximumPoint() const;
  void set_MaximumPoint(const XYZ& maximumPoint);
  bool get_IsEmpty() const;  // its minimum lies above its maximum

  void AddPoint(const XYZ& point);  // grows until the point lies in it
  void Scale(double scale);         // about its middle
  bool IsScaleValid(double scale) const;
  bool Intersects(const Ref<Outline>& outline, double tolerance) const;
  bool Contains(const XYZ& point, double tolerance) const;
  bool ContainsOtherOutline(const Ref<Outline>& otherOutline, double tolerance) const;
};

}  // namespace Vantrel::Tarsil::DB
