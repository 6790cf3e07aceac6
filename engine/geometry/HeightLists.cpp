/*
 * Enters a number in the list of each height piece it reaches, or in one common set when these are
 * many.
 */
#include "engine/geometry/HeightLists.h"

namespace Vantrel::Engine::geo {

void HeightLists::insert(int number, const Heights& heights) {
  const HeightPieces in(heights);
  if (in.areMany()) tall_.insert(number);
  else
    for (int i = in.low; i <= in.high; ++i) pieces_[i].emplace(number, in.low);
}

void HeightLists::erase(int number, const Heights& heights) {
  const HeightPieces in(heights);
  if (in.areMany()) tall_.erase(number);
  else
    for (int i = in.low; i <= in.high; ++i)
      if (const auto piece = pieces_.find(i); piece != pieces_.end()) {
        piece->second.erase(number);
        // A list that is empty must go, or isEmpty would still see its piece.
        if (piece->second.empty()) pieces_.erase(piece);
      }
}

}  // namespace Vantrel::Engine::geo
