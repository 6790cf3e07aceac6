// Names an add-in for good, also where it does not run.
#pragma once
#include "runtime/Guid.h"

namespace Vantrel::Engine {

class ADocument;
struct AddIn;

class AddInId {
  Tarsil::Guid guid_;
public:
  explicit AddInId(const Tarsil::Guid& guid) : guid_(guid) {}
  explicit AddInId(const AddIn* addIn);  // not valid for none, or for one that did not say its id
  bool isValid() const { return !guid_.isEmpty(); }
  const Tarsil::Guid& getGUID() const { return guid_; }
  std::string getAddInName() const;  // empty when it has not run in this application
  // Also when it has not, but the document was changed by its updaters.
  std::string getAddInNameFromDocument(const ADocument& document) const;
  friend bool operator==(const AddInId&, const AddInId&) = default;
};

}  // namespace Vantrel::Engine
