// Which faces of a piece of concrete cover its bars, and how much; and the bars that lie in it.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/Object.h"

namespace Vantrel::Tarsil::DB {
class Element;
class Reference;
}
namespace Vantrel::Tarsil::DB::Structure {

class AreaReinforcement;
class PathReinforcement;
class Rebar;
class RebarCoverType;

class RebarHostData : public Object {
  TarsilAPIManagedWeakPointer<const Vantrel::Engine::Element> host_;
public:
  explicit RebarHostData(const Vantrel::Engine::Element& host) : host_(&host) {}
  static Ref<RebarHostData> GetRebarHostData(const Ref<Element>& host);  // null: such elements never hold bars
  void Dispose() { host_.Dispose(); }
  bool get_Valid() const;    // its host is there
  bool IsValidHost() const;  // and can hold bars

  std::vector<Ref<Reference>> GetExposedFaces() const;
  bool IsFaceExposed(const Ref<Reference>& face) const;
  bool HasCoverTypeForReference(const Ref<Reference>& face) const;
  Ref<RebarCoverType> GetCoverType(const Ref<Reference>& face) const;  // null: another element is joined there
  void SetCoverType(const Ref<Reference>& face, const Ref<RebarCoverType>& coverType);
  Ref<RebarCoverType> GetCommonCoverType() const;  // of all faces that have none of their own
  void SetCommonCoverType(const Ref<RebarCoverType>& coverType);

  std::vector<Ref<Rebar>> GetRebarsInHost() const;
  std::vector<Ref<AreaReinforcement>> GetAreaReinforcementsInHost() const;
  std::vector<Ref<PathReinforcement>> GetPathReinforcementsInHost() const;
};

}  // namespace Vantrel::Tarsil::DB::Structure
