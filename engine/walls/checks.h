// What walls check about themselves.
#pragma once
#include "engine/checks/Traces.h"

namespace Vantrel::Engine {

// Walls that run in each other, or half in each other.
class OverlappingWalls final : public Overview {
  ADocument& document_;
public:
  using Ids = Traces::Ids;
  explicit OverlappingWalls(ADocument& document) : document_(document) {}
  void changed(const Element&) override {}
  void gone(const Element&) override {}
  Traces::Groups meeting(const Ids& ids) const;  // all groups that one of these belongs to
  Traces::Groups meeting() const;                // all groups
  static FieldSet fieldsOf(const ARuntimeClass& c);
};

}  // namespace Vantrel::Engine
