// The list of an assembly's parts, or of the materials that it takes. It follows the assembly.
#pragma once
#include "engine/tables/TableView.h"

namespace Vantrel::Engine {

class AssemblyTable : public ElementClass<AssemblyTable, TableView> {
public:
  FIELD(bool, ofMaterials);
  ViewType getViewType() const override { return ViewType::Schedule; }
  void write() const;  // what has changed
private:
  using Row = std::vector<std::string>;
  std::vector<Row> getRows() const;  // with the titles of the columns
};

}  // namespace Vantrel::Engine
