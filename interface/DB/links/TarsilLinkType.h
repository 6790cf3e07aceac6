#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/Documents.h"

namespace Vantrel::Engine {
class TxlLinkSymbol;
}
namespace Vantrel::Tarsil::DB {

class TarsilLinkType : public ElementType {  // a linked model, or one that is linked into that
public:
  using Engine = Vantrel::Engine::TxlLinkSymbol;
  using ElementType::ElementType;
  bool get_IsNestedLink() const;
  DB::AttachmentType get_AttachmentType() const;  // Overlay: it does not come along where this model is linked
  ElementId GetParentId() const;                  // of a nested one: the link through which it came; else invalid
  ElementId GetRootId() const;                    // the link of this document through which it came
  std::vector<ElementId> GetChildIds() const;
};

}  // namespace Vantrel::Tarsil::DB
