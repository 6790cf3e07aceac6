/*
 * Wraps the values that exporters put into attributes: instance handles, labels and measures. Each
 * can be empty, and Create without arguments gives that form. The readers of text and measure put
 * a plain default in place of nothing.
 */
#include "interface/DB/ifcexchange/IFCValues.h"
#include "engine/ifcexchange/guid.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/ifcexchange/handles.h"

namespace Vantrel::Tarsil::DB::IFC {

Ref<IFCAnyHandle> IFCAnyHandle::Create() { return handleOf({}); }
int IFCAnyHandle::get_Id() const { return get<&Engine::getHandleAsInteger>(this); }
bool IFCAnyHandle::get_HasValue() const { return get<&Engine::hasValue>(this); }
void IFCAnyHandle::Delete() {
  call([&] { engine(this).Delete(); });
}

Ref<IFCLabel> IFCLabel::Create() { return copyOut<IFCLabel>(Engine()); }
Ref<IFCLabel> IFCLabel::Create(const String& labelString) {
  return call([](const std::string& text) { return copyOut<IFCLabel>({text}); }, ARG(labelString));
}
Ref<IFCLabel> IFCLabel::CreateGUID() { return copyOut<IFCLabel>({eng::toIfcGuid(Guid::NewGuid())}); }
// The text is derived from the document and the id of the element, not drawn at random, which is
// why it repeats from export to export.
Ref<IFCLabel> IFCLabel::CreateGUID(const Ref<Element>& pElement) {
  return call(
      pElement.ptr(), [](const eng::Element& e) { return copyOut<IFCLabel>({eng::ifcGuidOf(e.document(), e.id())}); },
      ARG(pElement));
}
String IFCLabel::get_String() const {
  // An unset label and one made from empty text read alike here.
  return call([&] { return String(engine(this).text.value_or("")); });
}

Ref<IFCMeasureValue> IFCMeasureValue::Create() { return copyOut<IFCMeasureValue>(Engine()); }
Ref<IFCMeasureValue> IFCMeasureValue::Create(double value) { return copyOut<IFCMeasureValue>({value}); }
bool IFCMeasureValue::get_HasValue() const {
  return call([&] { return engine(this).value.has_value(); });
}
double IFCMeasureValue::GetValue() const {
  // A stored 0 and no value give the same result; ask get_HasValue to tell them apart.
  return call([&] { return engine(this).value.value_or(0); });
}

}  // namespace Vantrel::Tarsil::DB::IFC
