/*
 * Declares queries that give the faces of a host as references, by top, bottom or side.
 */
#pragma once
#include <vector>
#include "runtime/Object.h"
#include "runtime/Walls.h"

namespace Vantrel::Tarsil::DB {

class HostObject;
class Reference;

class HostObjectUtils : public Object {
  // There are only static functions, so no object can be made.
  HostObjectUtils() = delete;
public:
  static std::vector<Ref<Reference>> GetTopFaces(const Ref<HostObject>& hostObject);
  static std::vector<Ref<Reference>> GetBottomFaces(const Ref<HostObject>& hostObject);
  static std::vector<Ref<Reference>> GetSideFaces(const Ref<HostObject>& hostObject, ShellLayerType side);
};

}  // namespace Vantrel::Tarsil::DB
