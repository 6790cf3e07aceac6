// What the parts of a building are made of, for those who calculate its energy: a construction for each kind of part.
#pragma once
#include "engine/types/ElementType.h"
#include "runtime/Rooms.h"

namespace Vantrel::Engine {

using Tarsil::DB::Analysis::ConstructionType;

struct ConstructionRow {  // of the catalogue
  ConstructionType kind;
  const char *id, *name;
  double uValue, heat, light;  // W/(m2 K); shares of the sun's that pass
};
std::span<const ConstructionRow> constructionCatalogue();
const ConstructionRow* findConstruction(ConstructionType kind, const std::string& id);  // in whatever case

class ConstructionSetBase : public ElementClass<ConstructionSetBase, ElementType> {
public:
  FIELD(Arr<std::string>, constructionIds, {}, Concerns::Nobody);  // by kind
  FIELD(bool, isOfProject, {}, Concerns::Nobody);                  // the one that every document has
  Needed getNeeded() const override { return isOfProject ? Needed::Always : Needed::No; }
  bool isSameThingAs(const Element& other) const override {
    return isOfProject && static_cast<const ConstructionSetBase&>(other).isOfProject;
  }
  std::string getFamilyName() const override { return "Building construction"; }

  static ElementId create(ADocument& document, const std::string& name);       // with the first of each kind
  static const ConstructionSetBase* findOfProject(const ADocument& document);  // null: the document is too old
  static ElementId getOrAddOfProject(ADocument& document);
  const ConstructionRow* getConstruction(ConstructionType kind) const;
  void setConstruction(ConstructionType kind, const std::string& id);
};

}  // namespace Vantrel::Engine
