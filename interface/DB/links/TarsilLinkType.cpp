/*
 * Tells where a linked model stands among links nested in one another, by passing each question on
 * to the engine's link symbol, so this class keeps no state of its own.
 */
#include "interface/DB/links/TarsilLinkType.h"
#include "engine/links/TxlLink.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

bool TarsilLinkType::get_IsNestedLink() const { return get<&Engine::isNestedLink>(this); }
DB::AttachmentType TarsilLinkType::get_AttachmentType() const { return get<&Engine::attachmentType>(this); }
ElementId TarsilLinkType::GetParentId() const { return get<&Engine::parentId>(this); }
ElementId TarsilLinkType::GetRootId() const { return get<&Engine::getRootId>(this); }
std::vector<ElementId> TarsilLinkType::GetChildIds() const { return get<&Engine::getChildIds>(this); }

}  // namespace Vantrel::Tarsil::DB
