#include "interface/DB/Options.h"
#include "engine/geometry/graphics.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

using Wanted = eng::geo::Wanted;

Options::Options() : Owning(Owner(new Wanted)) {}
Options::Options(const Ref<Options>& pOptions) : Owning(make<Wanted>(ARG(pOptions))) {}

DetailLevels Options::get_DetailLevel() const { return get<&Wanted::level>(this); }
void Options::set_DetailLevel(DetailLevels detailLevel) {
  if (!isMember(detailLevel)) throw Exceptions::ArgumentOutOfRangeException("detailLevel", "");
  call([&] { engine(this).level = detailLevel; });
}
bool Options::get_ComputeReferences() const { return get<&Wanted::references>(this); }
void Options::set_ComputeReferences(bool computeReferences) {
  call([&] { engine(this).references = computeReferences; });
}
bool Options::get_IncludeNonVisibleObjects() const { return get<&Wanted::invisible>(this); }
void Options::set_IncludeNonVisibleObjects(bool includeNonVisibleObjects) {
  call([&] { engine(this).invisible = includeNonVisibleObjects; });
}

}  // namespace Vantrel::Tarsil::DB
