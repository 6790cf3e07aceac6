/*
 * Turns the values of an instance into bytes and back. writeRecord() puts the size in memory first
 * and then lets Out write each attribute in the order of the schema; readRecord() goes through the
 * same schema with In. Out::put() and In::get() mirror each other kind by kind, so a change to one
 * needs the same change in the other: nothing in a record tells which attribute comes next.
 */
#include "ifc/store/records.h"
#include <algorithm>
#include <cstring>
#include <string_view>
#include "ifc/store/paging.h"
#include "ifc/store/store.h"

namespace ifc {
namespace {

// Stands in for a length or count where there is no text or list; an empty one has 0.
constexpr std::uint32_t none = UINT32_MAX;

class Out {
  Records& record_;
  const Paging& paging_;
public:
  Out(Records& record, const Paging& paging) : record_(record), paging_(paging) {}

  template<class T> void put(T v) { record_.append(reinterpret_cast<const char*>(&v), sizeof v); }
  void put(const Attribute& a, Kind kind, Slot s) {
    switch (kind) {
      case Kind::Boolean:
      case Kind::Logical:
      case Kind::Enumeration:
        return put(std::uint32_t(s.choice));
      case Kind::Integer:
      case Kind::Real:
        return put(s.bits);
      case Kind::Reference:
        // 0 is read back as null, so it cannot be the position of an instance.
        return put(s.instance ? paging_.positionOf(s.instance) : 0);
      case Kind::Number:
        put(isInteger(s) ? std::uint64_t(std::uint32_t(s.bits)) : s.bits);
        // 2 is unset, 1 an integer, 0 a real; In::get() takes other forms as a real too.
        return put(std::uint64_t(!isSet(s, kind) ? 2u : isInteger(s)));
      case Kind::String:
      case Kind::Binary:
        if (!s.text) return put(none);
        put(std::uint32_t(s.text->length));
        record_.append(s.text->view());
        return;
      case Kind::Aggregate:
        put(s.list ? std::uint32_t(s.list->count) : none);
        if (s.list)
          for (const Slot e : s.list->span()) put(a, a.element, e);
        return;
      case Kind::Select: {
        const Typed* t = asTyped(s);
        if (!s.bits) return put(std::uint8_t(0xFF));
        if (!t) {
          put(std::uint8_t(0));
          return put(a, Kind::Reference, s);
        }
        const auto types = selects[a.type].types;
        // Counts from 1, since 0 marks an instance: the 28th type gives 0x1C.
        put(std::uint8_t(std::ranges::find(types, t->type) - types.begin() + 1));
        return put(definedTypes[t->type].asAttribute(), definedTypes[t->type].kind, t->value);
      }
    }
  }
};

// Trusts nothing: what does not fit ends the reading.
class In {
  std::string_view take(std::size_t bytes) {
    // Once false, good stays false, and each later read gives zeros instead of bytes.
    good = good && bytes <= rest_.size();
    if (!good) return {};
    const std::string_view taken = rest_.substr(0, bytes);
    rest_.remove_prefix(bytes);
    return taken;
  }

  std::string_view rest_;
  Memory& memory_;
  const Paging& paging_;
public:
  In(std::string_view record, Memory& memory, const Paging& paging) : rest_(record), memory_(memory), paging_(paging) {}

  template<class T> T get() {
    T v{};
    take(sizeof v).copy(reinterpret_cast<char*>(&v), sizeof v);
    return v;
  }
  Slot get(const Attribute& a, Kind kind) {
    switch (kind) {
      case Kind::Boolean:
      case Kind::Logical:
        return {.choice = get<std::uint32_t>()};
      case Kind::Enumeration: {
        const Slot s{.choice = get<std::uint32_t>()};
        // A choice runs from 0 to the number of literals, that number included.
        good = good && s.choice <= enumerations[a.type].literals.size();
        return s;
      }
      case Kind::Integer:
      case Kind::Real:
        return {.bits = get<std::uint64_t>()};
      case Kind::Reference: {
        const auto position = get<std::uint64_t>();
        const Slot s{.instance = position ? paging_.at(position) : nullptr};
        // Zero must give null and another position an instance; else the record is refused.
        good = good && !position == !s.instance;
        return s;
      }
      case Kind::Number: {
        const Slot s{.bits = get<std::uint64_t>()};
        const auto form = get<std::uint64_t>();
        return form == 2 ? unset(kind) : form == 1 ? number(integer(s)) : s;
      }
      case Kind::String:
      case Kind::Binary: {
        const auto length = get<std::uint32_t>();
        if (length == none) return unset(kind);
        const std::string_view characters = take(length);
        return good ? makeText(memory_, characters) : unset(kind);
      }
      case Kind::Aggregate: {
        const auto count = get<std::uint32_t>();
        if (count == none) return unset(kind);
        // Checked before memory is taken: a damaged count of 4000000000 with 20 bytes left ends
        // here.
        good = good && count <= rest_.size();  // each takes a byte at least
        if (!good) return unset(kind);
        const Slot list = makeList(memory_, count);
        for (Slot& element : list.list->span()) element = get(a, a.element);
        return list;
      }
      case Kind::Select: {
        const auto tag = get<std::uint8_t>();
        const auto types = selects[a.type].types;
        if (tag == 0) return get(a, Kind::Reference);
        if (tag == 0xFF) return unset(kind);
        // A tag beyond the types of this select would index past their end.
        good = good && tag <= types.size();
        if (!good) return unset(kind);
        const DefinedType& type = definedTypes[types[tag - 1]];
        return makeTyped(memory_, types[tag - 1], get(type.asAttribute(), type.kind));
      }
    }
    return unset(kind);
  }
  bool isAtEnd() const { return rest_.empty(); }

  bool good = true;
};

}  // namespace

void writeRecord(Records& records, Instance& i, const Paging& paging) {
  Out out(records, paging);
  out.put(i.GetMemSize());
  const Slot* value = i.values();
  for (const Attribute& a : i.schema().attributes) out.put(a, a.kind, *value++);
}

std::uint32_t sizeInRecord(std::span<const char> record) {
  std::uint32_t size;
  // Copied, as records stand without gaps and may start at an odd address. The record must have at
  // least 4 bytes.
  std::memcpy(&size, record.data(), sizeof size);
  return size;
}
void setSizeInRecord(std::span<char> record, std::uint32_t size) { std::memcpy(record.data(), &size, sizeof size); }

// Fills values as far as it gets, so after false they must not be used. Without whole, the view
// may reach past the end of the record.
bool readRecord(std::string_view record, bool whole, const Instance& i, Slot* values, Memory& memory,
                const Paging& paging) {
  In in(record, memory, paging);
  in.get<std::uint32_t>();  // the size, which the values tell as well
  for (const Attribute& a : i.schema().attributes) {
    if (!in.good) return false;
    *values++ = in.get(a, a.kind);
  }
  return in.good && (!whole || in.isAtEnd());
}

}  // namespace ifc
