// A construction of the catalogue, as a wall with an insulated cavity.
#pragma once
#include "runtime/Object.h"
#include "runtime/String.h"

namespace Vantrel::Tarsil::DB {

class Construction : public Object {
  String id_, name_;
public:
  Construction(const String& id, const String& name) : id_(id), name_(name) {}
  String get_Id() const { return id_; }
  String get_Name() const { return name_; }
};

}  // namespace Vantrel::Tarsil::DB
