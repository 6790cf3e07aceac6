// Elements that are built as one, as a precast wall with its anchors. Assemblies that are alike share a type: nobody
// chooses it, it follows from what they consist of.
#pragma once
#include "engine/types/ElementType.h"
#include "foundation/Pages.h"

namespace Vantrel::Engine {

class AssemblyType : public ElementClass<AssemblyType, ElementType> {
public:
  // One of its assemblies, or some: when they go, the type is asked whether it stays. Likeness knows all.
  FIELD(kvx::set<ElementId>, instanceIds, {}, {Link::Remarks, Concerns::Nobody});
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Assemblies; }
  bool isSimilarTo(const ElementType& other) const override { return &other == this; }  // none can be chosen instead
  bool outlives(FunctionRef<bool(ElementId)> goes) const override;  // with its last assembly it goes
  bool isAwaited() const;  // a group that can be placed again has an assembly that was of this type
};

class AssemblyInstance : public ElementClass<AssemblyInstance, Element> {
public:
  using Ids = kvx::set<ElementId>;
  FIELD(PagedSet<ElementId>, memberIds, {}, Link::Uses);
  FIELD(ElementId, namingCategoryId, {}, Link::Uses);

  static ElementId create(ADocument& document, const Ids& memberIds, ElementId namingCategoryId);
  // Another one of the type; the middle of its foot comes to lie at the location.
  static ElementId placeInstance(ADocument& document, ElementId typeId, const XYZ& location);
  // Whether all these can be in an assembly: in that one, or in a new one.
  static bool areElementsValidForAssembly(const ADocument& document, const Ids& ids, ElementId assemblyId);
  static bool isValidNamingCategory(const ADocument& document, ElementId categoryId, const Ids& memberIds);

  void setMemberIds(const Ids& ids);
  void addMemberIds(const Ids& ids);
  void removeMemberIds(const Ids& ids);
  bool canRemoveElements(const Ids& ids) const;  // they are members, and some are left
  void setNamingCategoryId(ElementId id);
  std::string getAssemblyTypeName() const;
  void setAssemblyTypeName(const std::string& name) const;  // of all that are alike
  std::vector<ElementId> disassemble() const;               // it goes with its views; its former members stay

  ElementId getCategoryId() const override { return BuiltInCategory::OST_Assemblies; }
  std::vector<ElementId> getMemberIds() const override { return {memberIds.begin(), memberIds.end()}; }
  geo::Extent getExtent() const override;  // around its members
  bool canBeMoved() const override { return true; }
  bool isParameterModifiable(ElementId id) const override {  // nobody chooses its type
    return !(id == BuiltInParameter::ELEM_TYPE_PARAM) && Parent::isParameterModifiable(id);
  }
  void transform(const geo::Trf&) override {}  // its members go
  bool outlives(FunctionRef<bool(ElementId)> goes) const override;
  void regenerate(ADocument& document) const override;
private:
  void take(ElementId member);
  void release(ElementId member);
  void tellMembers() const;  // that they belong to it
  mutable PagedSet<ElementId> told_;
};

}  // namespace Vantrel::Engine
