// What one wall is made from, for the methods that make many at once. Nothing is checked before the wall is made.
#pragma once
#include <optional>
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {
class Curve;
class CurveArray;
class Level;
class WallType;
}
namespace Vantrel::Tarsil::Creation {

class RectangularWallCreationData : public Object {  // along a curve
  friend class Document;
  Ref<DB::Curve> curve_;
  Ref<DB::WallType> wallType_;
  Ref<DB::Level> level_;
  std::optional<double> height_;  // none: type and height are those of the document
  double offset_ = 0;
  bool flip_ = false, structural_;
public:
  RectangularWallCreationData(const Ref<DB::Curve>& curve, const Ref<DB::Level>& level, bool structural);
  RectangularWallCreationData(const Ref<DB::Curve>& curve, const Ref<DB::WallType>& wallType,
                              const Ref<DB::Level>& level, double height, double offset, bool flip, bool structural);
};

class ProfiledWallCreationData : public Object {  // in an outline
  friend class Document;
  Ref<DB::CurveArray> profile_;
  Ref<DB::WallType> wallType_;
  Ref<DB::Level> level_;
  bool structural_;
  std::optional<DB::XYZ> normal_;
public:
  ProfiledWallCreationData(const Ref<DB::CurveArray>& profile, bool structural);
  ProfiledWallCreationData(const Ref<DB::CurveArray>& profile, const Ref<DB::WallType>& wallType,
                           const Ref<DB::Level>& level, bool structural);
  ProfiledWallCreationData(const Ref<DB::CurveArray>& profile, const Ref<DB::WallType>& wallType,
                           const Ref<DB::Level>& level, bool structural, const DB::XYZ& normal);
};

}  // namespace Vantrel::Tarsil::Creation
