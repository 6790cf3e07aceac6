/*
 * Fills the two kinds of record from which walls are made. Each constructor only stores its
 * arguments, and what a shorter one isn't given keeps its default, so that a height or normal left
 * out can be told from one that was given.
 */
#include "interface/Creation/WallCreationData.h"

namespace Vantrel::Tarsil::Creation {

RectangularWallCreationData::RectangularWallCreationData(const Ref<DB::Curve>& curve, const Ref<DB::Level>& level,
                                                         bool structural)
    : curve_(curve),
      level_(level),
      structural_(structural) {}
// The height counts as given whatever its value, so 0 doesn't bring back the document's own.
RectangularWallCreationData::RectangularWallCreationData(const Ref<DB::Curve>& curve, const Ref<DB::WallType>& wallType,
                                                         const Ref<DB::Level>& level, double height, double offset,
                                                         bool flip, bool structural)
    : curve_(curve),
      wallType_(wallType),
      level_(level),
      height_(height),
      offset_(offset),
      flip_(flip),
      structural_(structural) {}

// Type and level stay null here, and the normal stays empty.
ProfiledWallCreationData::ProfiledWallCreationData(const Ref<DB::CurveArray>& profile, bool structural)
    : ProfiledWallCreationData(profile, nullptr, nullptr, structural) {}
ProfiledWallCreationData::ProfiledWallCreationData(const Ref<DB::CurveArray>& profile,
                                                   const Ref<DB::WallType>& wallType, const Ref<DB::Level>& level,
                                                   bool structural)
    : profile_(profile),
      wallType_(wallType),
      level_(level),
      structural_(structural) {}
// The only one to fill normal_. A null XYZ would fill it too and so count as given.
ProfiledWallCreationData::ProfiledWallCreationData(const Ref<DB::CurveArray>& profile,
                                                   const Ref<DB::WallType>& wallType, const Ref<DB::Level>& level,
                                                   bool structural, const DB::XYZ& normal)
    : profile_(profile),
      wallType_(wallType),
      level_(level),
      structural_(structural),
      normal_(normal) {}

}  // namespace Vantrel::Tarsil::Creation
