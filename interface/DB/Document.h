#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/Delegate.h"
#include "runtime/String.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {
class ADocument;
}
namespace Vantrel::Tarsil::Creation {
class Document;
}
namespace Vantrel::Tarsil::DB::Events {
class DocumentSavingEventArgs;
}
namespace Vantrel::Tarsil::DB {

class Element;
class ElementSet;
class Line;
class LinearArray;
class PhaseArray;
class RadialArray;
class Reference;
class WallTypeSet;

class Document : public Object {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::ADocument;
  explicit Document(Engine& document);
  static Ref<Document> of(Engine& document);  // the one object for this open document
  Engine& native() const { return m_wpRefObject.getValidPtr(); }

  String get_PathName() const;
  bool get_IsModifiable() const;
  Ref<Creation::Document> get_Create() const;
  Ref<PhaseArray> get_Phases() const;  // the earliest first
  Ref<DB::WallTypeSet> get_WallTypes() const;
  Ref<DB::Element> get_Element(ElementId id) const;
  Ref<DB::Element> GetElement(const Ref<Reference>& reference) const;
  std::vector<ElementId> Delete(const std::vector<ElementId>& elementIds);
  void Regenerate();

  // Elements in any of four forms. Move, Rotate and Mirror give false for what cannot be done.
  bool Move(const Ref<ElementSet>& elements, const XYZ& translationVec);
  bool Move(const std::vector<ElementId>& ids, const XYZ& xyz);
  bool Move(const Ref<DB::Element>& element, const XYZ& translationVec);
  bool Move(ElementId elementId, const XYZ& translationVec);
  bool Rotate(const Ref<ElementSet>& elements, const Ref<Line>& axis, double angle);
  bool Rotate(const std::vector<ElementId>& ids, const Ref<Line>& axis, double angle);
  bool Rotate(const Ref<DB::Element>& element, const Ref<Line>& axis, double angle);
  bool Rotate(ElementId elementId, const Ref<Line>& axis, double angle);
  bool Mirror(const Ref<ElementSet>& elements, const Ref<Reference>& reference);
  bool Mirror(const std::vector<ElementId>& ids, const Ref<Reference>& reference);
  bool Mirror(const Ref<DB::Element>& element, const Ref<Reference>& reference);
  bool Mirror(ElementId elementId, const Ref<Reference>& reference);
  bool Mirror(const Ref<ElementSet>& elements, const Ref<Line>& line);  // in plan
  // In a row, or around the middle of the elements. The last or the second member goes where it is said.
  Ref<LinearArray> Array(const Ref<ElementSet>& elements, int number, bool moveToLast, const XYZ& moveVec);
  Ref<LinearArray> Array(const std::vector<ElementId>& elementIds, int number, bool moveToLast, const XYZ& moveVec);
  Ref<LinearArray> Array(const Ref<DB::Element>& element, int number, bool moveToLast, const XYZ& moveVec);
  Ref<LinearArray> Array(ElementId elementId, int number, bool moveToLast, const XYZ& moveVec);
  Ref<RadialArray> Array(const Ref<ElementSet>& elements, int number, bool moveToLast, double angle);
  Ref<RadialArray> Array(const std::vector<ElementId>& elementIds, int number, bool moveToLast, double angle);
  Ref<RadialArray> Array(const Ref<DB::Element>& element, int number, bool moveToLast, double angle);
  Ref<RadialArray> Array(ElementId elementId, int number, bool moveToLast, double angle);
  // The same, but the copies stand on their own.
  Ref<ElementSet> ArrayWithoutAssociate(const Ref<ElementSet>& elements, int number, bool moveToLast,
                                        const XYZ& moveVec);
  Ref<ElementSet> ArrayWithoutAssociate(const std::vector<ElementId>& elementIds, int number, bool moveToLast,
                                        const XYZ& moveVec);
  Ref<ElementSet> ArrayWithoutAssociate(const Ref<DB::Element>& element, int number, bool moveToLast,
                                        const XYZ& moveVec);
  Ref<ElementSet> ArrayWithoutAssociate(ElementId elementId, int number, bool moveToLast, const XYZ& moveVec);
  Ref<ElementSet> ArrayWithoutAssociate(const Ref<ElementSet>& elements, int number, bool moveToLast, double angle);
  Ref<ElementSet> ArrayWithoutAssociate(const std::vector<ElementId>& elementIds, int number, bool moveToLast,
                                        double angle);
  Ref<ElementSet> ArrayWithoutAssociate(const Ref<DB::Element>& element, int number, bool moveToLast, double angle);
  Ref<ElementSet> ArrayWithoutAssociate(ElementId elementId, int number, bool moveToLast, double angle);

  bool SaveAs(const String& fileName);  // false when a handler cancelled it
  void Close();
  void add_DocumentSaving(const EventHandler<Events::DocumentSavingEventArgs>& handler);
  void remove_DocumentSaving(const EventHandler<Events::DocumentSavingEventArgs>& handler);
};

}  // namespace Vantrel::Tarsil::DB
