// Worksets: the parts into which users sort a model that several people work on. Each is an element, and its id is the
// workset's. Users sort what stands in the model; all else belongs to the one workset of its kind.
#pragma once
#include "engine/document/ADocument.h"
#include "runtime/enumerations/Documents.h"
#include "runtime/WorksetId.h"

namespace Vantrel::Engine {

using Tarsil::DB::WorksetId, Tarsil::DB::WorksetKind;

class PartitionInterface : public ElementClass<PartitionInterface, InternalElement> {
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(Tarsil::Guid, guid);
  FIELD(WorksetKind, kind);
  FIELD(bool, isVisibleByDefault, true);
  std::string getName() const override { return name; }
  Needed getNeeded() const override { return Needed::Always; }

  WorksetId getId() const { return WorksetId(id().get_IntegerValue()); }
  bool isDefault() const;  // what nobody has sorted is here

  static const PartitionInterface* find(const ADocument& document, WorksetId id);  // null: there is none
};

// A model that nobody has divided has this one, of which nothing is known.
inline constexpr WorksetId kOnlyWorkset{0};

void addWorksets(ADocument& document);  // those of each kind, in the open transaction
ElementId addWorkset(ADocument& document, const std::string& name);
std::vector<const PartitionInterface*> getWorksets(const ADocument& document);  // in the order of their making

WorksetId getWorksetId(const Element& e);
void setWorksetId(Element& e, WorksetId id);  // which users can sort, into a workset that they have made

}  // namespace Vantrel::Engine
