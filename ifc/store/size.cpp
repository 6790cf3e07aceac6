// What an instance takes in memory by the schema's own reckoning, which the limits of paged models count in: a block
// for its entity, and what its texts, lists and selects hold beside it.
#include <algorithm>
#include "ifc/store/paging.h"
#include "ifc/store/store.h"

namespace ifc {
namespace {

std::uint64_t heapSize(const Attribute& a, Kind kind, Slot s) {
  if (!isSet(s, kind)) return 0;
  switch (kind) {
    case Kind::String:
    case Kind::Binary:
      return std::uint64_t(s.text->length) + 2;
    case Kind::Aggregate: {
      std::uint64_t size = 24;
      for (const Slot e : s.list->span()) size += 24 + heapSize(a, a.element, e);
      return size;
    }
    case Kind::Select: {
      const SelectType& select = selects[a.type];
      const std::uint64_t cell = select.types.size() > 20 ? 18 : 10;  // three have room for any measure
      const Typed* t = asTyped(s);
      return t ? cell + heapSize(definedTypes[t->type].asAttribute(), definedTypes[t->type].kind, t->value) : cell;
    }
    default:
      return 0;
  }
}

}  // namespace

std::uint64_t Store::memorySize(Instance& i) {
  if (i.flags & Instance::lost) return 0;
  if (paging_ && paging_->isPending(i)) return paging_->pendingSize(i);
  std::uint64_t size = i.schema().blockSize;
  for (std::size_t a = 0; a < i.schema().attributes.size(); ++a)
    if (!isLeftOut(i, a)) size += heapSize(i.schema().attributes[a], i.schema().attributes[a].kind, i.values()[a]);
  return size;
}

}  // namespace ifc

std::uint8_t IfcInstance::GetFlagByte() const {
  const auto& i = static_cast<const ifc::Instance&>(*this);
  const ifc::Paging* const paging = flags & moved ? ifc::Store::of(i).paging_ : nullptr;
  const bool hasLeft = paging && paging->isPending(i) && paging->hasLeft(i);
  return (flags & ~(lost | moved)) | (hasLeft ? away | written : 0);
}

std::uint32_t IfcInstance::GetMemSize() {
  if (entity == ifc::noEntity || flags & away) return 0;
  return std::min<std::uint64_t>(ifc::Store::of(*this).memorySize(static_cast<ifc::Instance&>(*this)), UINT32_MAX);
}
