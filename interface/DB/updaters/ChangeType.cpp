/*
 * Makes and compares the change types that updaters' triggers watch for. The static methods of
 * Element build the basic ones, and ConcatenateChangeTypes joins two into a new one; all of them
 * leave through published(), while IsIdentical and Contains only ask the engine's object.
 */
#include "interface/DB/updaters/ChangeType.h"
#include "engine/updaters/ChangeType.h"
#include "interface/core/Call.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/parameters/Parameter.h"

namespace Vantrel::Tarsil::DB {

using Changes = eng::ChangeType;
// Moves the engine value to the heap and gives it to an Owner, so the new interface object holds
// it alone and shares nothing with its sources.
static Ref<ChangeType> published(Changes type) { return New<ChangeType>(Owner(new Changes(std::move(type)))); }

Ref<ChangeType> ChangeType::ConcatenateChangeTypes(const Ref<ChangeType>& changeType1,
                                                   const Ref<ChangeType>& changeType2) {
  return call([](auto& first, auto& second) { return published(Changes::concatenateChangeTypes(first, second)); },
              ARG(changeType1), ARG(changeType2));
}
bool ChangeType::IsIdentical(const Ref<ChangeType>& changeType) const {
  return call([&](auto& other) { return engine(this).isIdentical(other); }, ARG(changeType));
}
bool ChangeType::Contains(const Ref<ChangeType>& changeType) const {
  return call([&](const Engine& other) { return engine(this).contains(other); }, ARG(changeType));
}

// --- where they come from

Ref<ChangeType> Element::GetChangeTypeElementAddition() {
  return call([] { return published(Changes(Changes::Addition)); });
}
Ref<ChangeType> Element::GetChangeTypeElementDeletion() {
  return call([] { return published(Changes(Changes::Deletion)); });
}
Ref<ChangeType> Element::GetChangeTypeGeometry() {
  return call([] { return published(Changes(Changes::Geometry)); });
}
Ref<ChangeType> Element::GetChangeTypeAny() {
  return call([] { return published(Changes(Changes::Any)); });
}
Ref<ChangeType> Element::GetChangeTypeParameter(ElementId parameterId) {
  return call([](ElementId id) { return published(Changes(id)); }, ARG(parameterId));
}
// Comes to the same change type as the overload above, through the parameter's id. Null is tested
// by hand because param is read inside the lambda instead of being passed through ARG.
Ref<ChangeType> Element::GetChangeTypeParameter(const Ref<DB::Parameter>& param) {
  return call([&] {
    if (!param) throwNullArgument(ManagedToNativeParameter("param"));
    return published(Changes(param->get_Id()));
  });
}

}  // namespace Vantrel::Tarsil::DB
