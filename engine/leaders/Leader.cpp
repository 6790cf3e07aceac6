/*
 * Looks up one leader of an element by its number; an element without leaders gives null.
 */
#include "engine/leaders/Leader.h"

namespace Vantrel::Engine {

const Leader* Leader::find(const Element& owner, int number) {
  if (const Leaders* all = owner.getLeaders())
    for (const Leader& leader : all->list)
      if (leader.number == number) return &leader;
  return nullptr;
}

}  // namespace Vantrel::Engine
