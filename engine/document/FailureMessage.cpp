/*
 * Builds failure messages and the resolutions they offer. A message is tied to its definition from
 * the start and asks it for text, default type and which class of resolution fits a type; the
 * message itself holds the elements, an optional detail and the offers. Posting wraps a copy of
 * the message in an accessor, which adds the type that is currently chosen. Lookups of offers go
 * through find, so "Default" means the same to the message and to the accessor.
 */
#include "engine/document/FailureMessage.h"
#include <algorithm>

namespace Vantrel::Engine {

// --- resolutions

ResolutionPtr DeleteElements::create(ADocument& document, const std::vector<ElementId>& ids) {
  // Checks the ids before anything is made, so one unknown id means no resolution at all.
  for (ElementId id : ids)
    if (!document.find(id))
      throw ArgumentException("The document has no element " + std::to_string(id.get_IntegerValue()) + ".", "ids");
  return ResolutionPtr(new DeleteElements(document, ids));
}

void DeleteElements::execute(ADocument& document) const { document.remove(ids_); }

// --- messages

static std::vector<ElementId> ordered(std::vector<ElementId> ids) {
  // unique only drops neighbours that are equal, so sorting comes first: {7, 3, 7} becomes {3, 7}.
  std::sort(ids.begin(), ids.end());
  ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
  return ids;
}

FailureMessage::FailureMessage(const FailureDefinitionId& id)
    : definition_(FailureDefinitionRegistry::get().findFailureDefinition(id)) {
  if (!definition_) throw ArgumentException("No failure is defined with this id.", "id");
}
FailureMessage& FailureMessage::setFailingElements(const std::vector<ElementId>& ids) {
  failing_ = ordered(ids);
  return *this;
}
FailureMessage& FailureMessage::setAdditionalElements(const std::vector<ElementId>& ids) {
  additional_ = ordered(ids);
  return *this;
}
FailureMessage& FailureMessage::setDetail(std::string detail) {
  detail_ = std::move(detail);
  return *this;
}
std::string FailureMessage::getDescriptionText() const {
  return definition_->getDescriptionText() + (detail_.empty() ? "" : " " + detail_);
}

// The default is that of the definition, when the message has it, else the first.
const FailureMessage::Offer* FailureMessage::find(FailureResolutionType type) const {
  // If the definition's default is MoveElements and the message offers only DeleteElements, asking
  // for Default gives DeleteElements, while asking for MoveElements gives null.
  const bool any = type == FailureResolutionType::Default;
  if (any) type = definition_->getDefaultResolutionType();
  for (const Offer& o : offers_)
    if (o.type == type) return &o;
  return any && !offers_.empty() ? &offers_.front() : nullptr;
}

FailureMessage& FailureMessage::addResolution(FailureResolutionType type, const ResolutionPtr& resolution) {
  if (!definition_->takes(type, resolution->getClassName()))
    throw ArgumentException("The failure takes no such resolution for that type.", "resolution");
  // The offer is stored under its real type, since find compares stored types and would never
  // match Default. An earlier offer of the same type is replaced, and the new one goes to the end.
  if (type == FailureResolutionType::Default) type = definition_->getDefaultResolutionType();
  std::erase_if(offers_, [&](const Offer& o) { return o.type == type; });
  offers_.push_back({type, resolution});
  return *this;
}

std::string FailureMessage::getDefaultResolutionCaption() const {
  const Offer* offer = find(FailureResolutionType::Default);
  return offer ? definition_->getResolutionCaption(offer->type) : "";
}

bool FailureMessage::isOf(const ADocument& document) const {
  return std::all_of(offers_.begin(), offers_.end(), [&](const Offer& o) { return o.resolution->isOf(document); });
}

// The elements are not compared: two messages of one kind about different walls are alike if their
// details and the order of their offered types agree.
bool FailureMessage::isLike(const FailureMessage& other) const {
  return definition_ == other.definition_ && detail_ == other.detail_ &&
         std::equal(offers_.begin(), offers_.end(), other.offers_.begin(), other.offers_.end(),
                    [](const Offer& a, const Offer& b) { return a.type == b.type; });
}

// An id without a definition throws ArgumentException from here instead. The member id is a
// reference, so what it names must outlive the exception.
ElementFailure::ElementFailure(const FailureDefinitionId& id)
    : InvalidOperationException(FailureMessage(id).getDescriptionText()),
      id(id) {}

// --- as it was posted

void FailureMessageAccessor::setCurrentResolutionType(FailureResolutionType type) {
  // Default passes as soon as there is one offer. It is stored as it stands, and
  // getCurrentResolutionType works out the real type when asked.
  if (!find(type)) throw ArgumentException("This failure has no resolution of that type.", "resolutionType");
  current_ = type;
}
FailureResolutionType FailureMessageAccessor::getCurrentResolutionType() const {
  const Offer* offer = find(current_);
  return offer ? offer->type : FailureResolutionType::Invalid;
}

}  // namespace Vantrel::Engine
