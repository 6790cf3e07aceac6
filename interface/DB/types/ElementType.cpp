#include "interface/DB/types/ElementType.h"
#include "engine/document/names.h"
#include "engine/solids/preview.h"
#include "engine/types/ElementType.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

void ElementType::set_Name(const String& name) {
  call([&] {
    if (name.IsNull() || eng::hasProhibitedChars(name)) throw ArgumentException("", "");
    engine(this).reName(eng::trimmed(name));
  });
}

Ref<ElementType> ElementType::Duplicate(const String& name) const {
  return call(
      [&](const std::string& given) {
        const eng::ElementType& type = engine(this);
        eng::ADocument& document = type.document();
        const std::string trimmed = eng::trimmed(given);
        if (eng::hasProhibitedChars(trimmed) || trimmed == type.getName() || !eng::isNameFree(type, trimmed))
          throw ArgumentException("", "");
        ElementId made;
        const Outcome outcome = attempt(document, [&] { made = type.createIdenticalAndAddNamed(document, trimmed); });
        if (outcome == Outcome::Refused) throw ApplicationException("");
        if (outcome == Outcome::NotRenewed) throw ArgumentException("", "");
        return wrap<ElementType>(document.find(made));
      },
      ARG(name));
}

Ref<Bitmap> ElementType::GetPreviewImage(DB::Size size) const {
  return call([&]() -> Ref<Bitmap> {
    if (size.Width <= 0 || size.Height <= 0)
      throw ArgumentException("The width and height of the size must be greater than zero.", "size");
    const eng::geo::RepPtr sample = engine(this).getSample();
    return sample ? New<Bitmap>(size, draw(*sample, size.Width, size.Height).pixels) : nullptr;
  });
}

bool ElementType::IsSimilarType(ElementId typeId) const {
  return call([&](ElementId id) { return engine(this).isSimilarType(id); }, ARG(typeId));
}
std::vector<ElementId> ElementType::GetSimilarTypes() const { return get<&eng::ElementType::getSimilarTypes>(this); }

}  // namespace Vantrel::Tarsil::DB
