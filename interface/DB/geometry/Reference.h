// Names an element, or a face, edge, curve or point of its shape, and finds it again after changes. As text, it also
// outlives the session: see ConvertToStableRepresentation.
#pragma once
#include "interface/core/Held.h"
#include "runtime/enumerations/Shapes.h"
#include "runtime/String.h"

namespace Vantrel::Engine::geo {
struct Pick;
struct Reference;
}
namespace Vantrel::Tarsil::DB {

class Document;
class Element;
class GeometryObject;
class Transform;

class Reference : public Owning<Vantrel::Engine::geo::Pick, APIObject> {
public:
  using Engine = Vantrel::Engine::geo::Reference;  // what elements store
  using Owning::Owning;
  explicit Reference(const Ref<DB::Element>& element);
  static Ref<Reference> of(const Engine& reference, Vantrel::Engine::ADocument& document);
  const Engine& usedIn(const Vantrel::Engine::ADocument& document, const char* argName) const;  // refuses foreign ones
  Ref<DB::GeometryObject> presentIn(Vantrel::Engine::ADocument& document) const;  // null when nothing is there

  Ref<DB::Element> get_Element() const;  // null: it is gone
  DB::ElementId get_ElementId() const;
  Ref<DB::GeometryObject> get_GeometryObject() const;  // as it is now; throws when it is gone
  Ref<DB::Transform> get_Transform() const;            // from the geometry object to the element
  DB::ElementReferenceType get_ElementReferenceType() const;
  XYZ get_GlobalPoint() const;            // null when it has none
  UV get_UVPoint() const;                 // null for what is no face
  double get_ProximityParameter() const;  // how far from where the search began that found it
  String ConvertToStableRepresentation(const Ref<Document>& document) const;
  static Ref<Reference> ParseFromStableRepresentation(const Ref<Document>& document, const String& representation);
};

class ReferenceWithContext : public Owning<Vantrel::Engine::geo::Pick> {  // what a search in the model came upon
public:
  using Owning::Owning;
  double get_Proximity() const;  // how far from where the search began
  Ref<Reference> GetReference() const;
  Ref<Transform> GetInstanceTransform() const;
};

}  // namespace Vantrel::Tarsil::DB
