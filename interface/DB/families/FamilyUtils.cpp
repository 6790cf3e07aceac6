/*
 * Passes two requests about a family's host on to the engine: whether it can be converted to stand
 * on faces, and the conversion itself. The question answers false for an id that is no family,
 * while the conversion throws.
 */
#include "interface/DB/families/FamilyUtils.h"
#include "engine/families/FamilyUtils.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::InvalidOperationException;

void FamilyUtils::ConvertFamilyToFaceHostBased(const Ref<Document>& aDoc, ElementId famId) {
  call(
      [](eng::ADocument& document, ElementId id) {
        static const char* const failure = "Failed to convert the family to face host based.";
        const auto* family = document.find<eng::Family>(id);
        if (!family) throw InvalidOperationException(failure);
        // Tested before the change begins, so that a family already converted gets its own message
        // and not the general failure.
        if (!eng::FamilyUtils::isHosted(*family)) throw InvalidOperationException("The family is already unhosted.");
        change(document, failure, [&] { return eng::FamilyUtils::convertFamilyToFaceHostBased(*family); });
      },
      ARG(aDoc), ARG(famId));
}
bool FamilyUtils::FamilyCanConvertToFaceHostBased(const Ref<Document>& aDoc, ElementId famId) {
  return call(
      [](const eng::ADocument& document, ElementId id) {
        const auto* family = document.find<eng::Family>(id);
        return family && eng::FamilyUtils::familyCanConvertToFaceHostBased(*family);
      },
      ARG(aDoc), ARG(famId));
}

}  // namespace Vantrel::Tarsil::DB
