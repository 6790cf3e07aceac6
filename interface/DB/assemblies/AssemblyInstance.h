// Elements that are built as one, as a precast wall with its anchors.
#pragma once
#include <vector>
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/Assemblies.h"

namespace Vantrel::Engine {
class AssemblyInstance;
class AssemblyType;
}
namespace Vantrel::Tarsil::DB {

class AssemblyDifference;
class View;
class View3D;
class ViewSection;
class ViewSheet;

// Its type follows from what it consists of: assemblies that are alike share one. That is looked at when the document
// is regenerated.
class AssemblyInstance : public Element {
public:
  using Engine = Vantrel::Engine::AssemblyInstance;
  using Element::Element;
  static Ref<AssemblyInstance> Create(const Ref<DB::Document>& document,
                                      const std::vector<ElementId>& assemblyMemberIds, ElementId namingCategoryId);
  // The middle of its foot comes to lie at the location.
  static Ref<AssemblyInstance> PlaceInstance(const Ref<DB::Document>& document, ElementId assemblyTypeId,
                                             const XYZ& location);
  // For a new assembly, the last id is invalid.
  static bool AreElementsValidForAssembly(const Ref<DB::Document>& document,
                                          const std::vector<ElementId>& assemblyMemberIds, ElementId assemblyId);
  static bool CanRemoveElementsFromAssembly(const Ref<AssemblyInstance>& assemblyInstance,
                                            const std::vector<ElementId>& memberIds);
  static bool IsValidNamingCategory(const Ref<DB::Document>& document, ElementId namingCategoryId,
                                    const std::vector<ElementId>& assemblyMemberIds);
  static Ref<AssemblyDifference> CompareAssemblyInstances(const Ref<AssemblyInstance>& instance1,
                                                          const Ref<AssemblyInstance>& instance2);

  ElementId get_NamingCategoryId() const;  // that of one of its members
  void set_NamingCategoryId(ElementId namingCategoryId);
  String get_AssemblyTypeName() const;
  void set_AssemblyTypeName(const String& nameStr);

  std::vector<ElementId> GetMemberIds() const;
  void SetMemberIds(const std::vector<ElementId>& memberIds);
  void AddMemberIds(const std::vector<ElementId>& memberIds);
  void RemoveMemberIds(const std::vector<ElementId>& memberIds);
  XYZ GetCenter() const;                    // of the box around its members
  bool AllowsAssemblyViewCreation() const;  // no other assembly of the type has views
  std::vector<ElementId> Disassemble();     // gives its former members, which stay
};

class AssemblyType : public ElementType {
public:
  using Engine = Vantrel::Engine::AssemblyType;
  using ElementType::ElementType;
};

class AssemblyViewUtils : public Object {  // views of one assembly, which show nothing else
  AssemblyViewUtils() = delete;
public:
  static Ref<View3D> Create3DOrthographic(const Ref<Document>& document, ElementId assemblyInstanceId);
  static Ref<ViewSection> CreateDetailSection(const Ref<Document>& document, ElementId assemblyInstanceId,
                                              AssemblyDetailViewOrientation direction);
  static Ref<View> CreatePartList(const Ref<Document>& document, ElementId assemblyInstanceId);
  static Ref<View> CreateMaterialTakeoff(const Ref<Document>& document, ElementId assemblyInstanceId);
  // Without a title block when its id is invalid.
  static Ref<ViewSheet> CreateSheet(const Ref<Document>& document, ElementId assemblyInstanceId,
                                    ElementId titleBlockId);
};

}  // namespace Vantrel::Tarsil::DB
