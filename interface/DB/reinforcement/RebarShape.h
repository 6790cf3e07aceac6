// How bars are bent. Many types of bars share a shape, and each set of bars has values of its own for its parameters.
#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/Reinforcement.h"
#include "runtime/TypedCollections.h"

namespace Vantrel::Engine {
class RebarShape;
}
namespace Vantrel::Tarsil::DB {
class Curve;
class DefinitionFile;
class Document;
class ExternalDefinition;
}
namespace Vantrel::Tarsil::DB::Structure {

class RebarBarType;
class RebarShapeDefinition;
class RebarShapeMultiplanarDefinition;

class RebarShape : public ElementType {
public:
  using Engine = Vantrel::Engine::RebarShape;
  using ElementType::ElementType;
  // Angles of hooks are in degrees; 0: there is none. Higher end: 0 or 1, which gives way where the ends lap. The
  // definitions are copied.
  static Ref<RebarShape> Create(const Ref<DB::Document>& doc, const Ref<RebarShapeDefinition>& definition,
                                const Ref<RebarShapeMultiplanarDefinition>& multiplanarDefinition, RebarStyle style,
                                StirrupTieAttachmentType attachmentType, int startHookAngle,
                                RebarHookOrientation startHookOrientation, int endHookAngle,
                                RebarHookOrientation endHookOrientation, int higherEnd);
  bool get_SimpleLine() const;
  bool get_SimpleArc() const;
  DB::Structure::RebarStyle get_RebarStyle() const;
  StirrupTieAttachmentType get_StirrupTieAttachment() const;
  int get_HigherEnd() const;                                              // which gives way where the ends lap
  Ref<RebarShapeDefinition> GetRebarShapeDefinition() const;              // a copy
  Ref<RebarShapeMultiplanarDefinition> GetMultiplanarDefinition() const;  // likewise; null: it lies in one plane
  void SetAllowed(const Ref<RebarBarType>& barType, bool allowed);
  bool GetAllowed(const Ref<RebarBarType>& barType) const;
  int GetHookAngle(int index) const;  // 0: at the start; 1: at the end
  RebarHookOrientation GetHookOrientation(int index) const;
  std::vector<Ref<DB::Curve>> GetCurvesForBrowser() const;  // with its first values
  bool IsSameShapeIgnoringHooks(const Ref<RebarShape>& otherShape) const;
};

class RebarShapeSet : public TypedSet<RebarShapeSet, RebarShape, ById> {};
using RebarShapeSetIterator = RebarShapeSet::Iterator;

// The shared parameters that measure shapes. In a document they go by their ids.
class RebarShapeParameters {
public:
  static bool IsValidExternalDefinition(const Ref<ExternalDefinition>& param);
  static ElementId GetElementIdForExternalDefinition(const Ref<DB::Document>& doc,
                                                     const Ref<ExternalDefinition>& externalDefinition);
  static ElementId GetOrCreateElementIdForExternalDefinition(const Ref<DB::Document>& doc,
                                                             const Ref<ExternalDefinition>& externalDefinition);
  static Ref<ExternalDefinition> GetExternalDefinitionForElementId(const Ref<DB::Document>& doc, ElementId paramId,
                                                                   const Ref<DefinitionFile>& definitionFile);
  static std::vector<ElementId> GetAllRebarShapeParameters(const Ref<DB::Document>& doc);
};

}  // namespace Vantrel::Tarsil::DB::Structure
