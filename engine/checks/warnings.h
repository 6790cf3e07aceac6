// What the checks of each subject are written with; their classes name them in Element::getChecks. They look only at
// what has changed, and ask first whether anything has that matters.
#pragma once
#include "engine/checks/Traces.h"
#include "engine/document/FailureMessage.h"
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

using FieldsOf = FieldSet (*)(const ARuntimeClass& c);  // those that matter; 0: such elements do not
// Some fields of E and of all classes below it, where the same bits mean the same; 0 for other classes.
template<class E, auto... fields> FieldSet fieldsIn(const ARuntimeClass& c) {
  static const FieldSet all = (classOf<E>().bitOf(fields) | ...);
  return c.isKindOf(classOf<E>()) ? all : 0;
}

// Whether any element has changed in one of these fields, or is new; perhaps none has. Costs next to nothing.
bool mayHaveChanged(const ADocument& document, FieldsOf fields);

inline ResolutionPtr remedy(ADocument& document, std::function<void(ADocument&)> operation) {
  return ResolutionPtr(new Remedy(document, std::move(operation)));
}

// --- elements that meet

using Ids = std::vector<ElementId>;
// Adds to a message what is known of the group, and of those in it that have changed.
using Complete = FunctionRef<void(FailureMessage& message, const Ids& group, const Ids& changed)>;

Ids idsOfChanged(const ADocument& document, FieldsOf fields);
void warnOfGroups(ADocument& document, const Traces::Groups& groups, const Ids& changed, const FailureDefinitionId& id,
                  Complete complete);
// Warns of each group that has come together. T: Traces that say which fields they follow from.
template<class T> void warnOfMeetings(
    ADocument& document, const FailureDefinitionId& id,
    Complete complete = [](FailureMessage&, const Ids&, const Ids&) {}) {
  if (const Ids changed = idsOfChanged(document, T::fieldsOf); !changed.empty())
    warnOfGroups(document, document.overview<T>().meeting(changed), changed, id, complete);
}
Ids butTheFirst(const Ids& group, const Ids& changed);  // those that may go: at least one keeps what all have
// Of elements that are there twice, and offers to delete all but one.
template<class T> void warnOfTwins(ADocument& document, const FailureDefinitionId& id) {
  warnOfMeetings<T>(document, id, [&](FailureMessage& message, const Ids& group, const Ids& changed) {
    message.addResolution(Tarsil::DB::FailureResolutionType::DeleteElements,
                          DeleteElements::create(document, butTheFirst(group, changed)));
  });
}

// --- lines that were meant to be straight

using Ends = std::pair<geo::Vec, geo::Vec>;
Ends endsOfLine(const Element& e);  // of the curve that it follows; the same twice: it is no line
// Warns of lines that run nearly along an axis of the plan, and offers to turn them.
void warnOfInaccurate(ADocument& document, const FailureDefinitionId& id, FieldsOf fields,
                      Ends (*ends)(const Element&) = endsOfLine);

}  // namespace Vantrel::Engine
