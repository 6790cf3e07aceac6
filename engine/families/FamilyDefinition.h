// A family's document as a loaded family holds it: bytes that never change, so undo and copies share them.
#pragma once
#include <string>
#include "foundation/Ownership.h"

namespace Vantrel {
class Reader;
class Writer;
}
namespace Vantrel::Engine {

class ADocument;
class IApplication;

class FamilyDefinition : public ThreadSafeReferenceCount {
  const std::string packed_;           // the document's file
  mutable Owner<ADocument> document_;  // at work; opened when somebody first asks for a shape
public:
  static std::string pack(const std::string& image);
  explicit FamilyDefinition(std::string packed);
  ~FamilyDefinition();
  const std::string& getPacked() const { return packed_; }
  std::string getImage() const;  // this and the next throw when it is damaged
  ADocument& getDocument(IApplication& application) const;
};

struct FamilyDefinitionPtr : RefPtr<const FamilyDefinition> {
  using RefPtr::RefPtr;
  void save(Writer& w) const;
  static FamilyDefinitionPtr load(Reader& r);
};

}  // namespace Vantrel::Engine
