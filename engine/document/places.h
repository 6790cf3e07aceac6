// Who knows where elements stand, so that nobody need look at each.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/geometry/BoxTree.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

// Of a kind of knowledge: which overviews have it.
template<class K> struct Places {
  std::vector<const K*> known;
  ElementTable::Lists others;  // of the elements that these do not know
  explicit Places(const ADocument& document);
};
extern template struct Places<geo::KnowsPlaces>;
extern template struct Places<geo::KnowsBoxes>;

}  // namespace Vantrel::Engine
