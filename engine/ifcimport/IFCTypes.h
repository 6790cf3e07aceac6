// The types and materials of what a file shows: those that the document has, where they fit.
#pragma once
#include <map>
#include <set>
#include "engine/ifcfile/IFCSource.h"
#include "engine/ifcimport/substances.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

class CurtainWallType;
class FamilySymbol;
class HostObjAttr;
struct CurtainMeasures;
struct Layer;
struct IFCInsert;

class IFCTypes {
  ADocument& document_;
  IFCSource& from_;
  std::map<std::string, ElementId> materials_{};  // by their names in the file
  std::set<ElementId> unpainted_{};               // materials that are new, and have no colour yet
  std::map<std::string, ElementId> layers_{};     // types by their classes, names and layers
  // The same for whoever has the same set of layers: that may be long.
  std::map<std::pair<IFCAnyHandle, std::string>, ElementId> bySets_{};
  // By their names in the file. A document may call them otherwise, since others have these.
  std::map<std::pair<const ARuntimeClass*, std::string>, std::vector<ElementId>> copies_{};
  std::set<ElementId> knownFillings_{};  // families and types of panels and bars that are those of the file already
  std::map<std::string, ElementId> symbols_{};  // new ones: by their families, names and measures
  std::map<std::string, ElementId> inserts_{};  // with which doors and windows begin, by the names of their own
  ElementId* tried_ = nullptr;                  // of these, the last one that was made for that
  const ElementType* called(const ARuntimeClass& kind, const std::string& name,
                            FunctionRef<int(const ElementType&)> suits, FunctionRef<void(const ElementType&)> shape);
  Arr<Layer> layersShown(const IFCHandles& parts);
  const FamilySymbol* likeNamed(const IFCAnyHandle& product, const FamilySymbol* like, bool fits,
                                const std::string& measures, const std::string& others,
                                FunctionRef<void(const FamilySymbol&)> shape);
public:
  IFCTypes(ADocument& document, IFCSource& from) : document_(document), from_(from) {}

  // The type of that name among those that suit, else a copy of the one that suits best, which gets its shape. Below 0,
  // one does not suit at all. Without a name, it is the best one itself. Null: none suits.
  template<class T> const T* called(
      const std::string& name, FunctionRef<int(const T&)> suits, FunctionRef<void(const T&)> shape = [](const T&) {},
      const ARuntimeClass& kind = classOf<T>()) {
    return static_cast<const T*>(called(
        kind, name, [&](const ElementType& type) { return suits(static_cast<const T&>(type)); },
        [&](const ElementType& made) { shape(static_cast<const T&>(made)); }));
  }

  ElementId materialCalled(const std::string& name);
  ElementId materialOf(const IFCAnyHandle& material);
  // Of what a thing mostly consists, and its type here says so. Invalid: nothing that was made for that.
  ElementId findMaterialOf(const IFCAnyHandle& product, const Element& made) const;
  bool isUnpainted(ElementId material) const { return unpainted_.contains(material); }  // it is new
  void paint(ElementId material, std::uint32_t color);
  // As thick as it is there, with the layers of the product where they are.
  const HostObjAttr& layered(const ARuntimeClass& kind, const IFCAnyHandle& product, double thickness,
                             const char* otherwise, bool isFooting = false);
  const CurtainWallType* curtain(const IFCAnyHandle& product, bool hasBars);  // null: there is none like it

  // --- symbols.cpp
  // Like one that the document has, in these measures; 0: its place gives it others. Null: it has none of that kind.
  const FamilySymbol* symbol(Tarsil::DB::BuiltInCategory category, const IFCAnyHandle& product,
                             const std::string& operation, double width, double height);
  // A door or a window called like its type, one more of the same family, or any. Null: there is none.
  const FamilySymbol* insert(Tarsil::DB::BuiltInCategory category, const IFCAnyHandle& product, const IFCInsert& like);
  // The one that it had is gone, where it was only made to be tried: the next insert of that name begins with the
  // other.
  void replaceInsert(ElementId tried, ElementId by);
  const FamilySymbol* filling(const IFCAnyHandle& part, bool isBar, const CurtainMeasures& size);  // of a curtain wall
  // Null: it has none of such a section and of what the file says.
  const FamilySymbol* column(const IFCAnyHandle& product, const Substances& told, bool isBearing, bool isRound,
                             double width, double depth);
};

}  // namespace Vantrel::Engine
