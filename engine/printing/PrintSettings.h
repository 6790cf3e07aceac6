// What a document keeps for its prints under names.
#pragma once
#include "engine/elements/Element.h"
#include "engine/printing/PrintParameters.h"

namespace Vantrel::Engine {

class PrintSettings : public ElementClass<PrintSettings, Element> {
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(PrintParameters, parameters, {}, Concerns::Nobody);
  std::string getName() const override { return name; }
};

class ViewSheetSet : public ElementClass<ViewSheetSet, Element> {  // views and sheets that are printed together
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(kvx::set<ElementId>, viewIds, {}, {Link::Remarks, Concerns::Nobody});
  std::string getName() const override { return name; }
};

}  // namespace Vantrel::Engine
