// Parameters that a document adds to those that are built in, and the categories whose elements carry them.
#pragma once
#include "engine/document/ADocument.h"
#include "runtime/Guid.h"
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Engine {

using Tarsil::Guid;
using Tarsil::DB::BuiltInParameterGroup, Tarsil::DB::ParameterType, Tarsil::DB::UnitType;

class ParamElem : public ElementClass<ParamElem, InternalElement> {
public:
  FIELD(std::string, name);
  FIELD(ParameterType, type);
  FIELD(BuiltInParameterGroup, group, BuiltInParameterGroup::INVALID);
  FIELD(bool, visible, true);  // to users
  std::string getName() const override { return name; }
  virtual bool allows(const Element& /*value*/) const { return true; }  // besides what its type asks for
};

// One that many documents share: its GUID tells that it is the same.
class ParamElemExternal : public ElementClass<ParamElemExternal, ParamElem> {
public:
  FIELD(Guid, guid);
  bool isSameThingAs(const Element& other) const override {
    const auto& o = static_cast<const ParamElemExternal&>(other);
    return guid == o.guid && type == o.type;
  }
  static const ParamElemExternal* find(const ADocument& document, const Guid& guid);
  std::vector<ElementId> getBindingIds() const;
};

enum class ElemOrSymbol { Element = 1, Symbol = 2 };  // carried by elements, or by their types

class ParamBinding : public ElementClass<ParamBinding, InternalElement> {
public:
  FIELD(ElementId, parameterId, {}, Link::DiesWith);
  FIELD(ElementId, boundCategoryId, {}, Link::DiesWith);
  FIELD(ElemOrSymbol, kind, ElemOrSymbol::Element);
  bool isSameThingAs(const Element& other) const override {
    const auto& o = static_cast<const ParamBinding&>(other);
    return parameterId == o.parameterId && boundCategoryId == o.boundCategoryId && kind == o.kind;
  }
};

// Which parameters of the document the elements and types of each category carry.
class ParamBindingTracking : public Overview {
  const ADocument& document_;
  kvx::map<ElementId, Arr<ElementId>> ofElements_, ofTypes_;  // by category
  bool current_ = false;
public:
  explicit ParamBindingTracking(const ADocument& document) : Overview(classOf<ParamBinding>()), document_(document) {}
  void changed(const Element&) override { current_ = false; }
  void gone(const Element&) override { current_ = false; }
  const Arr<ElementId>& getParameters(const Element& carrier);
};

}  // namespace Vantrel::Engine
