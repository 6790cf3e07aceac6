/*
 * Joins two texts with a space, adding a full stop where the first lacks an end: "Saved" and
 * "Done." give "Saved. Done."
 */
#include "runtime/inSentences.h"

namespace Vantrel {

std::string inSentences(std::string first, std::string_view second) {
  if (first.empty() || second.empty()) return first.append(second);
  if (std::string_view(".!?:").find(first.back()) == std::string_view::npos) first += '.';
  return first.append(" ").append(second);
}

}  // namespace Vantrel
