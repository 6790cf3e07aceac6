/*
 * Regenerates the document in rounds until nothing waits any more. A round regenerates, gives the
 * overviews that act when a transaction ends their turn and regenerates again, then asks those
 * that hold elements back what still waits and hands the renewal what has failed. An error from a
 * regeneration ends it at once; running out of rounds gives DoesNotSettle.
 */
#include <algorithm>
#include "engine/document/ADocument.h"
#include "engine/document/EndsLate.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/document/HoldsLast.h"

namespace Vantrel::Engine {

// What is made alike may move others, which others hold.
Err FailuresAccessor::settle(ADocument& document) {
  constexpr int kMostRounds = 16;
  std::vector<std::uint64_t> open;
  for (const ADocument::Scope& s : document.scopes_) open.push_back(s.stamp);
  const bool isEnding = std::ranges::any_of(document.scopes_, &ADocument::Scope::ending) && !document.inDynamicUpdate_;
  std::vector<ElementId> waiting;
  for (int round = 0; round < kMostRounds; ++round) {
    if (const Err err = document.regenerate(); err != Err::None) return err;
    // At most rounds 0 to 7 of the 16 do this.
    if (isEnding && round < kMostRounds / 2) {  // else it would begin anew with each round
      document.overviews_.each([](Overview& overview) {
        if (auto* late = dynamic_cast<EndsLate*>(&overview)) late->transactionEnds();
      });
      if (const Err err = document.regenerate(); err != Err::None) return err;
    }
    // After the loop this must hold only what the last round left.
    waiting.clear();
    document.overviews_.each([&](Overview& overview) {
      auto* last = dynamic_cast<HoldsLast*>(&overview);
      if (!last) return;
      for (const ElementId id : last->findWaiting()) waiting.push_back(id);
      for (const ElementId failed : last->holdLast(open)) document.renewal_.take(failed);
    });
    if (waiting.empty()) return Err::None;
  }
  for (const ElementId id : waiting) document.renewal_.take(id);  // they are left unfinished
  return Err::DoesNotSettle;
}

}  // namespace Vantrel::Engine
