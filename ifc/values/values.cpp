#include "ifc/values/values.h"
#include <algorithm>
#include "ifc/step/unicode.h"
#include "ifc/values/selection.h"

IfcString::IfcString(std::u32string characters) : text_("") {
  bool wide = false;
  for (const char32_t c : characters) {
    *text_ += char(c);
    wide |= c > 0xFF;
  }
  if (wide) wide_ = std::move(characters);
}

std::string IfcString::GetUtf8() const {
  std::string text;
  for (const char32_t c : wide_) ifc::appendUtf8(text, c);
  if (wide_.empty())
    for (const char c : view()) ifc::appendUtf8(text, static_cast<unsigned char>(c));
  return text;
}

void IfcString::SetUtf8(std::string_view text) { *this = IfcString(ifc::readUtf8(text)); }

void IfcBinary::SetBit(std::uint32_t bit, bool value) {
  if (bit >= GetLength()) SetLength(bit + 1);
  std::string bits(view());
  bits[bits.size() - 1 - bit] = value ? '1' : '0';
  *this = bits;
}

void IfcBinary::SetLength(std::uint32_t bits) {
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
  --count_;
  return removed;
}

template<class Held> void Values<Held>::insert(std::uint32_t at, const Values& other) {
  if (&other == this || other.IsEmpty()) return;
  elements_.insert(elements_.begin() + at, other.elements_.begin(), other.elements_.end());
  count_ = elements_.size();
}
template<class Held> void Values<Held>::AddListHead(const Values& other) { insert(0, other); }
template<class Held> void Values<Held>::AddListTail(const Values& other) { insert(GetCount(), other); }

template<class Held> IfcLogVal Values<Held>::IsEqual(const Values& other) const {
  if (!HasValue() || !other.HasValue()) return IfcUnknown;
  if (GetCount() != other.GetCount()) return IfcFalse;
  for (std::uint32_t i = 0; i < GetCount(); ++i)
    if (const IfcLogVal equal = elements_[i].IsEqual(other.elements_[i]); equal != IfcTrue) return equal;
  return IfcTrue;
}

template class Values<IfcReal>;
template class Values<IfcInt>;
template class Values<IfcString>;
template class Values<IfcAnyHandle>;
template class Values<Selection>;

IfcLogVal Selection::IsEqual(const Selection& other) const {
  if (!HasValue() || !other.HasValue()) return IfcUnknown;
  if (value.index() != other.value.index() || type != other.type) return IfcFalse;
  return std::visit(
      [&]<class T>(const T& mine) {
        if constexpr (std::same_as<T, std::monostate>) return IfcUnknown;
        else return mine.IsEqual(std::get<T>(other.value));
      },
      value);
}

}  // namespace ifc
