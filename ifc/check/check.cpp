// One routine that goes over the rows of the schema's tables.
#include "ifc/check/check.h"
#include <algorithm>
#include <array>
#include <vector>
#include "ifc/messages/messages.h"
#include "ifc/store/store.h"
#include "ifc/text/unicode.h"

namespace ifc {
namespace {

// An inverse attribute that only so many may answer. It has its turn behind the attributes of whoever declares it.
struct Bounded {
  // How many attributes, inherited ones included, are checked before it.
  std::size_t behind;
  std::uint32_t relation;
};

// The table is filled at the first call. A root is its own super and starts empty; any other
// entity begins with a copy of its super's list, which is complete because the super has the lower
// number. So inherited bounds come before the entity's own.
const std::vector<Bounded>& boundedOf(EntityId entity) {
  static const auto all = [] {
    std::array<std::vector<Bounded>, entityCount> byEntity;
    for (EntityId e = 0; e < entityCount; ++e) {
      if (entities[e].super != e) byEntity[e] = byEntity[entities[e].super];  // which stands before it
      for (std::uint32_t r = 0; r < std::size(relations); ++r)
        if (relations[r].owner.first == e && (relations[r].size.least || relations[r].size.most))
          byEntity[e].push_back({entities[e].attributes.size(), r});
    }
    return byEntity;
  }();
  return all[entity];
}

// References to deleted instances are unset. A select that holds one is not: it holds the wrong thing.
bool hasValue(Slot s, Kind kind) { return isSet(s, kind) && (kind != Kind::Reference || !isDeleted(s)); }

// One pass over one instance. where_.attribute is both the cursor and the place that messages
// name; it only rises, so no attribute is checked twice, however often attributes() is called.
class Check {
  void attributes(std::size_t end) {
    if (!values_) return;
    while (where_.attribute < end) {
      // Raised before the check, so messages count from 1 while the tables count from 0.
      const std::size_t a = where_.attribute++;
      attribute(instance_.schema().attributes[a], values_[a]);
    }
  }

  void attribute(const Attribute& a, Slot s) {
    if (a.derived) return;
    if (!hasValue(s, a.kind)) {
      if (!a.optional) wrong(20046);
    } else if (a.kind == Kind::Aggregate) list(a.size, a.element, a.type, *s.list);
    else if (a.kind == Kind::String && a.size.most) size(20051, a.size, countCharacters(s.text->view()), "The string ");
    else value(a.kind, a.type, s);
  }

  void value(Kind kind, std::uint16_t type, Slot s) {
    static constexpr Size bits{0, 32, false};  // of the pixels of a texture, which are all that is binary
    if (kind == Kind::Reference) {
      // An entity and its subtypes have consecutive numbers, so one range covers them.
      const Entities wanted{type, entities[type].last};
      refersTo(s, {&wanted, 1}, entities[type].keyword);
    } else if (kind == Kind::Binary) {
      size(20051, bits, s.text->length, "The binary ");
    } else if (kind == Kind::Select) {
      // A select holds either a typed value or a reference; only the first brings a type of its
      // own to check against.
      const Typed* const t = asTyped(s);
      if (!t) return refersTo(s, selects[type].entities, "not valid leaf type");
      const DefinedType& held = definedTypes[t->type];
      if (!isSet(t->value, held.kind)) wrong(20048);
      else if (held.kind == Kind::Aggregate) list(held.size, held.element, 0, *t->value.list);
    }
  }

  void list(const Size& bounds, Kind element, std::uint16_t type, List& l) {
    size(20050, bounds, l.count);
    // Gaps are reported one by one, behind the message about the size: (1.,2.,$) where exactly 2
    // are wanted gives first the count of 3, then the gap.
    for (const Slot s : l.span())
      if (hasValue(s, element)) value(element, type, s);
      else wrong(20049);
  }

  void refersTo(Slot s, std::span<const Entities> wanted, std::string_view name) {
    const Instance* const i = target(s);
    if (i && std::ranges::any_of(wanted, [&](Entities e) { return i->is(e); })) return;
    // A deleted target is shown as $, one that is present by its number, and one that no record
    // defines by the number that was referred to.
    wrong(20047, name, isDeleted(s) ? "$" : std::string("#").append(show(i ? i->number : forwardNumber(s))));
  }

  template<class... Subject> void size(int code, const Size& s, std::uint64_t count, const Subject&... subject) {
    if (s.allows(count)) return;
    const bool few = count < s.least;
    const unsigned bound = few ? s.least : s.most;
    wrong(code, subject..., s.exact ? "exactly " : few ? "at least " : "at most ", bound, plural(bound), count);
  }

  // Clears good_ even when quiet, as that answer is all that hasValidValues gets.
  template<class... Values> void wrong(int code, const Values&... values) {
    good_ = false;
    if (!quiet_) report(code, where_, values...);
  }

  // How many refer to the instance is only worth a warning.
  void references(std::uint32_t number) const {
    const Relation& r = relations[number];
    std::uint64_t count = 0;
    // Counts references rather than referring instances: a table whose rows are (#3,#3) counts as
    // 2 for #3.
    Store::of(instance_).eachReferrer(instance_, number, [&](const Instance&) { ++count; });
    if (r.size.allows(count)) return;
    const bool few = count < r.size.least;
    const std::string_view owner = entities[r.owner.first].name, referring = entities[r.referring].name;
    const char* const attribute = entities[r.referring].attributes[r.attribute].name;
    const std::uint32_t n = instance_.number;
    const unsigned bound = few ? r.size.least : r.size.most;
    if (r.size.exact && few) report(10033, Nowhere(), owner, referring, attribute, r.name, owner, n, referring);
    else if (r.size.exact) report(10032, Nowhere(), owner, referring, attribute, r.name, owner, n, count);
    else if (few)
      report(10034, Nowhere(), owner, bound, plural(bound), referring, attribute, r.name, owner, n,
             count ? "only " : "", count, plural(count), referring);
    else
      report(10035, Nowhere(), owner, bound, plural(bound), referring, attribute, r.name, owner, n, count,
             plural(count), referring);
  }

  Instance& instance_;
  Slot* const values_;  // null when nothing is asked of them
  const bool quiet_;
  Checking where_;
  bool good_ = true;
public:
  Check(Instance& i, Slot* values, bool quiet) : instance_(i), values_(values), quiet_(quiet), where_{i.number} {}

  bool values() {
    attributes(instance_.schema().attributes.size());
    return good_;
  }
  bool all() {
    // Each bound waits for the attributes up to its declaring entity, so messages run from the
    // root down; attributes behind the last bound are left to values().
    for (const Bounded& inverse : boundedOf(instance_.entity)) {
      attributes(inverse.behind);
      references(inverse.relation);
    }
    return values();
  }
};

}  // namespace

// noEntity is tested first, for such an instance has no row in the tables.
bool hasValidValues(Instance& i) { return i.entity != noEntity && Check(i, i.look(), true).values(); }

bool check(Instance& i, bool hasValidValues) {
  // With null values attributes() returns at once, so only the warnings about references remain
  // and the answer is true.
  if (i.entity != noEntity) return Check(i, hasValidValues ? nullptr : i.look(), false).all();
  report(20055, Checking{i.number});
  return false;
}

}  // namespace ifc

bool IfcInstance::Check() { return ifc::check(static_cast<ifc::Instance&>(*this)); }
