/*
 * Keeps in a wall's unjoined mask, one bit per end, which ends must not join others; changing and
 * asking both check the end's number first.
 */
#include "interface/DB/walls/WallUtils.h"
#include "engine/walls/VWall.h"
#include "interface/core/Geometry.h"
#include "interface/DB/walls/Wall.h"

namespace Vantrel::Tarsil::DB {

static void allow(const eng::VWall& wall, int end, bool allowed) {
  requireEnd(end, "end");
  // With unjoined 1, allowing end 0 gives 0, and disallowing end 1 gives 3.
  const int bit = 1 << end, now = allowed ? wall.unjoined & ~bit : wall.unjoined | bit;
  // Asking for what already holds makes no edit in the document.
  if (now != wall.unjoined) wall.document().edit(wall)->unjoined = now;
}

void WallUtils::DisallowWallJoinAtEnd(const Ref<Wall>& wall, int end) {
  callChecked([&](const eng::VWall& w) { allow(w, end, false); }, ARG(wall));
}
void WallUtils::AllowWallJoinAtEnd(const Ref<Wall>& wall, int end) {
  callChecked([&](const eng::VWall& w) { allow(w, end, true); }, ARG(wall));
}
bool WallUtils::IsWallJoinAllowedAtEnd(const Ref<Wall>& wall, int end) {
  return callChecked(
      [&](const eng::VWall& w) {
        requireEnd(end, "end");
        return w.joinsAt(end);
      },
      ARG(wall));
}

}  // namespace Vantrel::Tarsil::DB
