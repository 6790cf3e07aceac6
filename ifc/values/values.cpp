/*
 * Keeps the text of IfcString in UTF-8, the bits of IfcBinary as characters 0 and 1, and the count
 * of an aggregate apart from its vector, so that unset and empty stay two states. Inserting and
 * removing change the vector first and the count after it. Comparisons have three answers, and a
 * side without a value makes it IfcUnknown.
 */
#include "ifc/values/values.h"
#include <algorithm>
#include "ifc/text/unicode.h"
#include "ifc/values/selection.h"

// The converted text is a temporary that lives to the end of the whole expression, so the view of
// it holds until make has returned.
IfcString::IfcString(std::string_view text)
    : text_(ifc::SharedText::make(ifc::isUtf8(text) ? text : std::string_view(ifc::toUtf8(text)))) {}

IfcString::IfcString(std::u32string_view characters) {
  std::string text;
  for (const char32_t c : characters) ifc::appendUtf8(text, c);
  text_ = ifc::SharedText::make(text);
}

void IfcBinary::SetBit(std::uint32_t bit, bool value) {
  if (bit >= GetLength()) SetLength(bit + 1);
  std::string bits(view());
  // Bit 0 is the last character: bit 1 of "101" is at index 3 - 1 - 1 = 1, which gives "111".
  bits[bits.size() - 1 - bit] = value ? '1' : '0';
  *this = bits;
}

void IfcBinary::SetLength(std::uint32_t bits) {
  // The low bits stand at the end and are the ones kept: "101" cut to 2 is "01", widened to 5 it
  // is "00101".
  const std::string_view kept = view().substr(GetLength() - std::min(bits, GetLength()));
  *this = std::string(bits - kept.size(), '0').append(kept);
}

namespace ifc {

template<class Held> void Values<Held>::assign(std::vector<Held> elements) {
  elements_ = std::move(elements);
  count_ = elements_.size();
}

template<class Held> void Values<Held>::UnSet() {
  elements_.clear();
  count_ = none;
}

template<class Held> void Values<Held>::insert(std::uint32_t at, const Held& element) {
  const Held copy = element;  // it may be one of these
  elements_.insert(elements_.begin() + std::min(at, GetCount()), copy);
  count_ = elements_.size();
}

template<class Held> Held Values<Held>::remove(std::uint32_t at) {
  if (at >= GetCount()) return {};
  const Held removed = elements_[at];
  elements_.erase(elements_.begin() + at);
  // After the last element the count is 0 and not none: the aggregate is empty, but still set.
  --count_;
  return removed;
}

template<class Held> void Values<Held>::insert(std::uint32_t at, const Values& other) {
  // Leaves before the count is written, so an unset aggregate that is given an empty one stays
  // unset.
  if (&other == this || other.IsEmpty()) return;
  elements_.insert(elements_.begin() + at, other.elements_.begin(), other.elements_.end());
  count_ = elements_.size();
}
template<class Held> void Values<Held>::AddListHead(const Values& other) { insert(0, other); }
template<class Held> void Values<Held>::AddListTail(const Values& other) { insert(GetCount(), other); }

template<class Held> IfcLogVal Values<Held>::IsEqual(const Values& other) const {
  if (!HasValue() || !other.HasValue()) return IfcUnknown;
  if (GetCount() != other.GetCount()) return IfcFalse;
  // The first answer other than IfcTrue decides: an unset element before a differing one gives
  // IfcUnknown, after it IfcFalse.
  for (std::uint32_t i = 0; i < GetCount(); ++i)
    if (const IfcLogVal equal = elements_[i].IsEqual(other.elements_[i]); equal != IfcTrue) return equal;
  return IfcTrue;
}

// The bodies stand in this .cpp, so an element type without a line here does not link.
template class Values<IfcReal>;
template class Values<IfcInt>;
template class Values<IfcString>;
template class Values<IfcAnyHandle>;
template class Values<Selection>;

IfcLogVal Selection::IsEqual(const Selection& other) const {
  if (!HasValue() || !other.HasValue()) return IfcUnknown;
  // std::get below throws when the other holds another alternative, so the index is compared
  // first.
  if (value.index() != other.value.index() || type != other.type) return IfcFalse;
  return std::visit(
      [&]<class T>(const T& mine) {
        if constexpr (std::same_as<T, std::monostate>) return IfcUnknown;
        else return mine.IsEqual(std::get<T>(other.value));
      },
      value);
}

}  // namespace ifc
