// What every element is by itself. Members that lead to other objects are defined beside those: get_Level in datums/,
// get_Parameter in parameters/.
#include "interface/DB/elements/Element.h"
#include "engine/document/names.h"
#include "engine/filters/ElementRecord.h"
#include "engine/monitoring/Monitoring.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// Two wrappers are the same when they refer to one engine object, even if the wrappers themselves
// are distinct. Anything that is not an Element compares as different.
bool Element::isSameAs(const Object& other) const {
  const auto* element = dynamic_cast<const Element*>(&other);
  return element && m_wpRefObject.isSameAs(element->m_wpRefObject);
}

ElementId Element::get_Id() const { return get<&eng::Element::id>(this); }

String Element::get_UniqueId() const {
  return call([&] { return String(documentOf(this).getTimeInvariantId(engine(this).id()).toString()); });
}

String Element::get_Name() const {
  return call([&] { return String(eng::getElementName(engine(this))); });
}
// The order of the checks decides which error the caller sees: "a:b" given to an element that
// cannot be named is blamed on its characters, not on the element. The name is assigned after all
// checks have passed, so a refused one changes nothing.
void Element::set_Name(const String& name) {
  call(
      [&](const std::string& given) {
        const eng::Element& e = engine(this);
        if (eng::hasProhibitedChars(given))
          throw ArgumentException("Name cannot include prohibited characters.", "name");
        if (!eng::canBeNamed(e))
          throw InvalidOperationException("This element does not support assignment of a user-specified name.");
        // Trimming comes before the test for uniqueness, so " Roof " clashes with another
        // element's "Roof", and the text tested is the text stored.
        const std::string trimmed = eng::trimmed(given);
        if (!eng::isNameFree(e, trimmed)) throw ArgumentException("Name must be unique.", "name");
        eng::assignName(e, trimmed);
      },
      ARG(name));
}

ElementId Element::GetTypeId() const { return get<&eng::Element::typeId>(this); }

ElementId Element::get_AssemblyInstanceId() const { return get<&eng::Element::assemblyInstanceId>(this); }
bool Element::get_Pinned() const { return get<&eng::Element::pinned>(this); }
void Element::set_Pinned(bool lock) { set<&eng::Element::pinned>(this, ARG(lock)); }
DB::WorksetId Element::get_WorksetId() const {
  return call([&] { return eng::getWorksetId(engine(this)); });
}

// Both questions are answered from the full lists below, so they cannot disagree with them. Links
// and local elements are kept apart: watching one kind does not make the other true.
bool Element::IsMonitoringLinkElement() const { return !GetMonitoredLinkElementIds().empty(); }
bool Element::IsMonitoringLocalElement() const { return !GetMonitoredLocalElementIds().empty(); }
std::vector<ElementId> Element::GetMonitoredLinkElementIds() const {
  return call([&] { return eng::getMonitoredLinkElementIds(engine(this)); });
}
std::vector<ElementId> Element::GetMonitoredLocalElementIds() const {
  return call([&] { return eng::getMonitoredLocalElementIds(engine(this)); });
}

// --- in views

bool Element::get_ViewSpecific() const {
  // A default ElementId as owner means that no view owns the element.
  return call([&] { return !(engine(this).ownerViewId == ElementId()); });
}
ElementId Element::get_OwnerViewId() const { return get<&eng::Element::ownerViewId>(this); }

}  // namespace Vantrel::Tarsil::DB
