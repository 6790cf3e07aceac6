#pragma once
#include "interface/DB/types/ElementType.h"

namespace Vantrel::Engine {
class ImportInstance;
}
namespace Vantrel::Tarsil::DB {

class FamilyElementVisibility;

class ImportInstance : public Instance {  // a drawing of another program: see Document::Import and Link
public:
  using Engine = Vantrel::Engine::ImportInstance;
  using Instance::Instance;
  Ref<FamilyElementVisibility> GetVisibility() const;  // null: the document is no family
  void SetVisibility(const Ref<FamilyElementVisibility>& visibility);
  bool get_IsLinked() const;  // it is shown as its file is; else the model has what was in the file
};

}  // namespace Vantrel::Tarsil::DB
