/*
 * Answers questions about an element as a host of bars: its exposed faces, the cover on them and
 * the reinforcement inside. The object keeps nothing but a weak pointer to the host, and its
 * methods fetch the element from it anew and wrap it in a short-lived engine RebarHost where faces
 * or covers are concerned. Faces named by a caller are first resolved in the host's document.
 * Covers are set through change, while the lists of reinforcement come from the elements that name
 * the host by its id.
 */
#include "interface/DB/reinforcement/RebarHostData.h"
#include "engine/families/FamilyInstance.h"
#include "engine/hosts/HostObj.h"
#include "engine/reinforcement/Rebar.h"
#include "engine/reinforcement/RebarHost.h"
#include "engine/reinforcement/Region.h"
#include "interface/core/Call.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/reinforcement/Rebar.h"
#include "interface/DB/reinforcement/RebarTypes.h"
#include "interface/DB/reinforcement/Regions.h"

namespace Vantrel::Tarsil::DB::Structure {

// Only the kind of element is looked at here. An object for a family instance may thus still say
// no in IsValidHost, which asks the engine about the element itself.
Ref<RebarHostData> RebarHostData::GetRebarHostData(const Ref<Element>& host) {
  return callChecked(
      [](const eng::Element& e) -> Ref<RebarHostData> {
        return eng::cast<eng::HostObj>(&e) || eng::cast<eng::FamilyInstance>(&e) ? New<RebarHostData>(e) : nullptr;
      },
      ARG(host));
}

bool RebarHostData::get_Valid() const {
  // An id of 0 counts as valid, a negative one such as -1 does not.
  return call([&] { return host_.getValidPtr().id().get_IntegerValue() >= 0; });
}
bool RebarHostData::IsValidHost() const {
  return call([&] { return eng::RebarHost::canHold(host_.getValidPtr()); });
}

std::vector<Ref<Reference>> RebarHostData::GetExposedFaces() const {
  return call([&] {
    const eng::Element& host = host_.getValidPtr();
    std::vector<Ref<Reference>> all;
    // An engine face is turned into a Reference together with the host's document, the same
    // document in which withFace later looks it up.
    for (const geo::Reference& face : eng::RebarHost(host).getExposedFaces())
      all.push_back(Reference::of(face, host.document()));
    return all;
  });
}

// Runs f(host, face) with the face that an add-in names.
template<class F> static auto withFace(const TarsilAPIManagedWeakPointer<const eng::Element>& host,
                                       const Arg<Ref<Reference>>& face, F f) {
  // The engine's form of the face is ignored, since usedIn belongs to the handle. f gets a
  // temporary RebarHost and must not return anything that refers to it.
  return callChecked(
      [&](auto&) {
        const eng::Element& e = host.getValidPtr();
        return f(eng::RebarHost(e), face.value->usedIn(e.document(), "face"));
      },
      face);
}
bool RebarHostData::IsFaceExposed(const Ref<Reference>& face) const {
  return withFace(host_, ARG(face), [](const auto& host, const auto& at) { return host.isExposed(at); });
}
bool RebarHostData::HasCoverTypeForReference(const Ref<Reference>& face) const {
  // A face that is not exposed ends the test at once, so getCover is asked for exposed faces only.
  // Its pointer then counts as yes or no.
  return withFace(host_, ARG(face),
                  [](const auto& host, const auto& at) { return host.isExposed(at) && host.getCover(at); });
}
Ref<RebarCoverType> RebarHostData::GetCoverType(const Ref<Reference>& face) const {
  return withFace(host_, ARG(face), [](const auto& host, const auto& at) {
    return wrap<RebarCoverType>(host.isExposed(at) ? host.getCover(at) : nullptr);
  });
}

// Checks and unwraps in one go, so that neither setter can use a cover type without first
// comparing its document with the host's.
static const eng::CoverType& coverIn(const eng::Element& host, const Ref<RebarCoverType>& cover) {
  requireIn(host.document(), cover, "coverType");
  return engine(cover);
}
void RebarHostData::SetCoverType(const Ref<Reference>& face, const Ref<RebarCoverType>& coverType) {
  callChecked(
      [&](auto&, const eng::CoverType&) {
        // Face, cover type and exposure are all settled before the change begins. The handles are
        // used again here, as usedIn and requireIn work on them and not on the unnamed engine
        // arguments.
        const eng::Element& host = host_.getValidPtr();
        const geo::Reference& at = face->usedIn(host.document(), "face");
        const eng::CoverType& cover = coverIn(host, coverType);
        if (!eng::RebarHost(host).isExposed(at))
          throw Exceptions::ArgumentException("The element has no such exposed face.", "face", FunctionId::ofMember());
        change(host.document(), [&] { return eng::RebarHost(host).setCover(at, cover); });
      },
      ARG(face), ARG(coverType));
}
Ref<RebarCoverType> RebarHostData::GetCommonCoverType() const {
  return call([&] { return wrap<RebarCoverType>(eng::RebarHost(host_.getValidPtr()).getCommonCover()); });
}
void RebarHostData::SetCommonCoverType(const Ref<RebarCoverType>& coverType) {
  callChecked(
      [&](const eng::CoverType&) {
        const eng::Element& host = host_.getValidPtr();
        const eng::CoverType& cover = coverIn(host, coverType);
        change(host.document(), [&] { eng::RebarHost(host).setCommonCover(cover); });
      },
      ARG(coverType));
}

// --- what lies in it

template<class P, auto hostId> static std::vector<Ref<P>> liesIn(const eng::Element& host) {
  // Finds the elements whose hostId field names this host. Area and path reinforcement share the
  // field of ReinforcementRegion, so the search meets both kinds, and wrap gives null for the one
  // not wanted. With two areas and one path in the host, three are met and two returned for areas.
  std::vector<Ref<P>> all;
  for (const auto* e : host.document().users<hostId>(host.id()))
    if (const Ref<P> found = wrap<P>(e)) all.push_back(found);
  return all;
}
std::vector<Ref<Rebar>> RebarHostData::GetRebarsInHost() const {
  return call([&] { return liesIn<Rebar, &eng::Rebar::hostId>(host_.getValidPtr()); });
}
std::vector<Ref<AreaReinforcement>> RebarHostData::GetAreaReinforcementsInHost() const {
  return call([&] { return liesIn<AreaReinforcement, &eng::ReinforcementRegion::hostId>(host_.getValidPtr()); });
}
std::vector<Ref<PathReinforcement>> RebarHostData::GetPathReinforcementsInHost() const {
  return call([&] { return liesIn<PathReinforcement, &eng::ReinforcementRegion::hostId>(host_.getValidPtr()); });
}

}  // namespace Vantrel::Tarsil::DB::Structure
