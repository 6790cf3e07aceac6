// What the members of rooms, spaces and zones share, which are the same but for their class. Not for add-ins.
#pragma once
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/Beside.h"
#include "interface/core/checks.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/phases/Phase.h"

namespace Vantrel::Tarsil {

// Turns an empty result into an exception, so that a caller cannot mistake a missing figure for a
// real 0.
inline double computed(const std::optional<double>& value) {
  if (!value) throw Exceptions::InvalidOperationException("Not Computed!", FunctionId::ofMember());
  return *value;
}

inline void requireCoordinates(const DB::XYZ& point) {
  for (const double x : {point.get_X(), point.get_Y(), point.get_Z()})
    if (!isDoubleParameterValid(x))
      throw Exceptions::ArgumentException("The coordinate of input point is not a valid number.", "",
                                          FunctionId::ofMember());
}

// Without a phase, in the last one.
template<class P> Ref<P> findAtPoint(const DB::Document& self, const Arg<DB::XYZ>& point,
                                     const Arg<Optional<Ref<DB::Phase>>>& phase, eng::RoomKind kind) {
  return call(
      &self,
      [&](const DB::XYZ& at, const eng::ProjectPhase* given) {
        // Comes before the conversion to an engine vector, so a NaN does not get as far as the
        // search.
        requireCoordinates(at);
        eng::ADocument& document = engine(&self);
        const DB::ElementId in = given ? given->id() : eng::AllProjectPhases::getLastPhaseId(document);
        return wrap<P>(eng::findRoomAt(document, eng::geo::toVec(at), kind, in));
      },
      point, phase);
}

// Phase: null where the member takes none.
template<class P> Ref<P> findBeside(const DB::FamilyInstance* self, const Ref<DB::Phase>* phase, const char* argName,
                                    eng::RoomKind kind, eng::Beside beside,
                                    SourceLocation at = SourceLocation::current()) {
  const auto find = [&]() -> Ref<P> {
    const eng::FamilyInstance& instance = engine(self);
    eng::ADocument& document = instance.document();
    // Stands before the checks of the phase: in a family document even a null phase gives null,
    // not an exception.
    if (eng::getOwnerFamily(document)) return nullptr;
    // Two kinds of null meet here. A null pointer means that the member has no such argument; a
    // pointer to a null reference means that the caller gave none, which is an error under
    // argName.
    if (phase && !*phase)
      throw Exceptions::ArgumentNullException(argName, "Value cannot be null.", FunctionId::ofMember());
    // The id taken from the phase below is looked up in the instance's document, so the phase has
    // to belong to it.
    if (phase) requireIn(document, *phase, argName);
    const DB::ElementId in = phase ? engine(*phase).id() : eng::AllProjectPhases::getLastPhaseId(document);
    const DB::ElementOnPhaseStatus status = eng::getElementPhaseStatus(instance, in);
    // Existing and New count as standing there. With another status, such as demolished, the
    // question itself is refused instead of answered with null.
    if (status != DB::ElementOnPhaseStatus::Existing && status != DB::ElementOnPhaseStatus::New)
      throw Exceptions::InvalidOperationException("The target instance does not exist in the given phase.",
                                                  FunctionId::ofMember());
    return wrap<P>(eng::findRoomBeside(instance, kind, in, beside));
  };
  // The default for the place is evaluated where this template is called, so it names the member
  // and not this line.
  return call(find, at);
}

}  // namespace Vantrel::Tarsil
