#pragma once
#include "runtime/Object.h"

namespace Vantrel::Tarsil::DB {

class Wall;

class WallUtils : public Object {  // whether the ends of walls (0 and 1) join other walls
  WallUtils() = delete;
public:
  static void DisallowWallJoinAtEnd(const Ref<Wall>& wall, int end);
  static void AllowWallJoinAtEnd(const Ref<Wall>& wall, int end);
  static bool IsWallJoinAllowedAtEnd(const Ref<Wall>& wall, int end);
};

}  // namespace Vantrel::Tarsil::DB
