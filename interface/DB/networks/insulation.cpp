/*
 * Answers the members of duct and pipe insulation and of duct lining by way of the engine:
 * thickness and roughness, the covers around a host, and the making of new ones. The three Create
 * members end in one template, cover, which makes the element in the engine and gives it back as
 * the class asked for. GetInsulationIds and GetLiningIds share idsAround and differ by one flag.
 * Both setters that can refuse a value test it before they write, so a refused value leaves the
 * element as it was.
 */
#include "engine/networks/insulation.h"
#include "interface/core/checks.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/networks/DuctInsulation.h"
#include "interface/DB/networks/PipeInsulation.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using Insulation = eng::QynInsulationLiningBase;

double InsulationLiningBase::get_Thickness() const { return get<&Insulation::thickness>(this); }
void InsulationLiningBase::set_Thickness(double thickness) {
  call([&] {
    // The element itself is asked here. IsValidThickness is static, has no element to ask, and
    // goes by the general limit for sizes alone.
    if (!engine(this).allowsThickness(thickness))
      throw ArgumentOutOfRangeException("thickness", "", FunctionId::ofMember());
    set<&Insulation::thickness>(this, ARG(thickness));
  });
}
ElementId InsulationLiningBase::get_HostElementId() const { return get<&Insulation::hostElementId>(this); }
bool InsulationLiningBase::IsValidThickness(double thickness) {
  return call([&] { return eng::isWithin(eng::Limit::Size, thickness); });
}

// The flag within chooses the side: false lists the insulation outside the host, true the lining
// inside it. An id that names no element gives an empty list, not an exception.
static std::vector<ElementId> idsAround(const eng::ADocument& document, ElementId hostId, bool within) {
  std::vector<ElementId> ids;
  if (const eng::Element* host = document.find(hostId))
    for (const Insulation* i : eng::findAround(*host, within)) ids.push_back(i->id());
  return ids;
}
std::vector<ElementId> InsulationLiningBase::GetInsulationIds(const Ref<DB::Document>& document, ElementId elemId) {
  return call([](const eng::ADocument& d, ElementId id) { return idsAround(d, id, false); }, ARG(document),
              ARG(elemId));
}
std::vector<ElementId> InsulationLiningBase::GetLiningIds(const Ref<DB::Document>& document, ElementId elemId) {
  return call([](const eng::ADocument& d, ElementId id) { return idsAround(d, id, true); }, ARG(document), ARG(elemId));
}

// P decides twice: its Engine class tells the engine what to create, and as<P> gives the new
// element its interface type. The three ids and documents come already wrapped as arguments, so
// they keep the names that the calling Create gave them.
template<class P> static Ref<P> cover(const Arg<Ref<DB::Document>>& document, const Arg<ElementId>& hostId,
                                      const Arg<ElementId>& typeId, double thickness) {
  return call(
      [&](eng::ADocument& in, ElementId host, ElementId type) {
        return as<P>(create<InsulationLiningBase>(in, "", [&](eng::ADocument& d) {
          return Insulation::create(d, eng::classOf<typename P::Engine>(), host, type, thickness);
        }));
      },
      document, hostId, typeId);
}

}  // namespace Vantrel::Tarsil::DB
namespace Vantrel::Tarsil::DB::Mechanical {

Ref<DuctInsulation> DuctInsulation::Create(const Ref<DB::Document>& document, ElementId ductOrContentElementId,
                                           ElementId ductInsulationTypeId, double Thickness) {
  return cover<DuctInsulation>(ARG(document), ARG(ductOrContentElementId), ARG(ductInsulationTypeId), Thickness);
}
Ref<DuctLining> DuctLining::Create(const Ref<DB::Document>& document, ElementId ductOrContentElementId,
                                   ElementId ductLiningTypeId, double Thickness) {
  return cover<DuctLining>(ARG(document), ARG(ductOrContentElementId), ARG(ductLiningTypeId), Thickness);
}

double DuctLiningType::get_Roughness() const {
  return call([&] { return engine(this).roughness.height; });
}
void DuctLiningType::set_Roughness(double roughness) {
  call([&] {
    // The bare number is wrapped in a Roughness to ask the same rule as IsValidRoughness, so the
    // two agree.
    if (!eng::Roughness{roughness}.isPossible())
      throw ArgumentOutOfRangeException("roughness", "", FunctionId::ofMember());
    edit(this)->roughness.height = roughness;
  });
}
bool DuctLiningType::IsValidRoughness(double roughness) const {
  return call([&] { return eng::Roughness{roughness}.isPossible(); });
}

}  // namespace Vantrel::Tarsil::DB::Mechanical
namespace Vantrel::Tarsil::DB::Plumbing {

Ref<PipeInsulation> PipeInsulation::Create(const Ref<DB::Document>& document, ElementId pipeOrContentElementId,
                                           ElementId pipeInsulationTypeId, double Thickness) {
  return cover<PipeInsulation>(ARG(document), ARG(pipeOrContentElementId), ARG(pipeInsulationTypeId), Thickness);
}

}  // namespace Vantrel::Tarsil::DB::Plumbing
