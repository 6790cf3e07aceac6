/*
 * Writes values given as C++ variants into STEP text as soon as an instance is created or changed,
 * and keeps that text instead of the values. Packer checks a value against its attribute and
 * appends it to text_, a shared buffer; the finished text goes to texts_, and the instance only
 * points to it. Reading walks the text again with StepValues. Deleting marks an instance but
 * leaves its number taken, and references to it are cleared when the file is written. An open
 * transaction relies on change() being called before an instance gets new values.
 */
#include "engine/ifcexchange/store/IFCFileOwner.h"
#include <algorithm>
#include <charconv>
#include <ctime>
#include <fstream>
#include <mutex>
#include <set>
#include "engine/ifcexchange/store/stepText.h"
#include "foundation/inParallel.h"
#include "runtime/Exceptions.h"

namespace Vantrel::Engine {

using namespace Tarsil::Exceptions;

// --- handles

bool IFCAnyHandle::hasValue() const { return file_ && file_.ptr()->exists(number_); }
IFCFileOwner& IFCAnyHandle::file() const {
  if (!hasValue()) throw InvalidOperationException("The handle refers to no instance.");
  return *file_.ptr();
}
void IFCAnyHandle::Delete() const {
  if (file_) file_.ptr()->remove(number_);
}

// --- one value as text

namespace {

// A visitor for std::visit: the kind of the value picks the overload, which appends to out or
// throws through refuse. For a list the same Packer is called again with each item, so type then
// describes the item.
struct Packer {
  std::string& out;
  const IFCFileOwner& file;
  const IFCEntity& entity;
  const IFCAttribute& attribute;
  const IFCType& type;  // of the attribute, or of what stands in its list

  [[noreturn]] void refuse(const char* why) const {
    throw ArgumentException(std::string(entity.name) + "." + std::string(attribute.name) + " " + why,
                            std::string(attribute.name));
  }
  // Where there is a choice, the first type that holds such values says what it is.
  void put(std::initializer_list<IFCType::Kind> kinds, auto write) const {
    // A type that holds the value itself gets it bare, while a select has it wrapped: true is .T.
    // for a Boolean attribute, but IFCBOOLEAN(.T.) where IfcBoolean is the first fitting type of a
    // select.
    const auto holds = [&](const IFCType& t) { return std::ranges::count(kinds, t.kind) > 0; };
    if (holds(type)) return write(type);
    if (!type.select) refuse("takes another kind of value.");
    const auto found = std::ranges::find_if(type.select->types, holds);
    if (found == type.select->types.end()) refuse("takes no such value.");
    putTyped(*found, write);
  }
  void putTyped(const IFCType& as, auto write) const {
    for (const char c : as.name) out += char(c >= 'a' && c <= 'z' ? c - 32 : c);
    out += '(';
    write(as);
    out += ')';
  }
  void putLiteral(std::size_t place) const {  // from 0
    const auto& literals = *type.literals;
    // A place past the end stands for no known literal. With four literals and NOTDEFINED as the
    // last, place 6 becomes 3. Without NOTDEFINED it becomes 4, the end, and the next line refuses
    // it.
    if (place >= literals.size()) place = std::size_t(std::ranges::find(literals, "NOTDEFINED") - literals.begin());
    if (place == literals.size()) refuse("has no such literal.");
    ((out += '.') += literals[place]) += '.';
  }

  void operator()(std::monostate) const { out += '$'; }
  void operator()(bool v) const {
    put({IFCType::Boolean, IFCType::Logical}, [&](auto&) { out += v ? ".T." : ".F."; });
  }
  void operator()(int v) const {
    // Callers count literals from 1. Zero and negative numbers become npos, which is past the end
    // of a list and so turns into NOTDEFINED or a refusal.
    if (type.literals) return putLiteral(v > 0 ? std::size_t(v - 1) : std::string::npos);
    // A real needs a point in STEP, so 3 is written as "3." there. In a select the first type that
    // is either integer or real decides.
    put({IFCType::Integer, IFCType::Real},
        [&](const IFCType& t) { (out += std::to_string(v)) += t.kind == IFCType::Real ? "." : ""; });
  }
  void operator()(double v) const {
    // Infinity minus itself and NaN minus itself are both NaN, which is unequal to 0.
    if (v - v != 0) refuse("must be a finite number.");
    put({IFCType::Real}, [&](auto&) { addStepReal(out, v); });
  }
  void operator()(const std::string& v) const {
    if (type.literals) {
      // Only the given text is raised to upper case, so a literal of the schema matches only if it
      // is in upper case already.
      const auto isSame = [&](std::string_view literal) {
        return std::ranges::equal(literal, v, [](char a, char b) { return a == (b >= 'a' && b <= 'z' ? b - 32 : b); });
      };
      // Without a match this is the number of literals, which putLiteral takes as past the end.
      return putLiteral(std::size_t(std::ranges::find_if(*type.literals, isSame) - type.literals->begin()));
    }
    put({IFCType::Text}, [&](auto&) { addStepText(out, v); });
  }
  void operator()(const IFCTyped& v) const {
    // The empty iterator merely gives both branches one type. The test below looks at type.select
    // first, so it is not compared.
    const auto found = type.select ? std::ranges::find(type.select->types, v.type, &IFCType::name)
                                   : std::vector<IFCType>::const_iterator();
    if (!type.select || found == type.select->types.end()) refuse("takes no value of that type.");
    putTyped(*found, [&](const IFCType& as) { std::visit(Packer{out, file, entity, attribute, as}, v.value); });
  }
  void operator()(const IFCAnyHandle& v) const {
    if (!v.hasValue()) return void(out += '$');
    // A number has a meaning only within its own file, so the file is compared by address before
    // the schema is asked about the entity.
    if (&v.file() != &file || !admits(type, file.entityOf(v))) refuse("cannot refer to such an instance.");
    (out += '#') += std::to_string(v.getHandleAsInteger());
  }
  void operator()(const IFCHandles& list) const {
    if (!type.isSet) return putList(list);
    // Handles compare by number, so the set both sorts them and drops duplicates: #7, #3, #7 is
    // written as (#3,#7).
    const std::set<IFCAnyHandle> each(list.begin(), list.end());
    putList(IFCHandles(std::vector(each.begin(), each.end())));
  }
  template<class T> void operator()(const Arr<T>& list) const { putList(list); }
  template<class T> void putList(const Arr<T>& list) const {
    if (!type.isList) refuse("takes no list.");
    const std::size_t start = out.size();
    out += '(';
    for (const T& i : list) {
      // An empty or deleted handle is left out of a list, whereas a single one is written as $.
      if constexpr (std::is_same_v<T, IFCAnyHandle>)
        if (!i.hasValue()) continue;
      // Asks whether anything stands behind the bracket instead of counting items, since handles
      // may have been skipped.
      if (out.size() > start + 1) out += ',';
      (*this)(i);
    }
    out += ')';
    // Two characters mean "()". An optional attribute is unset instead, while a required one keeps
    // the empty list.
    if (out.size() == start + 2 && attribute.isOptional) out.replace(start, 2, "$");
  }
};

// An empty list is missing only where the schema wants at least one item. Derived attributes carry
// * and are exempt.
bool isMissing(const IFCAttribute& a, std::string_view value) {
  return !a.isOptional && !a.isDerived && (value == "$" || (a.type.least > 0 && value == "()"));
}

}  // namespace

void IFCFileOwner::add(const IFCEntity& entity, const IFCAttribute& attribute, const IFCValue& value) {
  if (attribute.isDerived) return void(text_ += '*');
  const Packer packer{text_, *this, entity, attribute, attribute.type};
  // Alternatives 1 to 6 of IFCValue are the single values, 0 is unset, and lists begin at 7.
  // Packer's overloads cannot tell a single value from an item of a list, so it is checked here.
  // Whoever reorders the variant must adapt these bounds.
  if (attribute.type.isList && value.index() > 0 && value.index() < 7) packer.refuse("takes a list.");
  std::visit(packer, value);
}

// --- instances

const IFCFileOwner::Instance* IFCFileOwner::find(int number) const {
  // Numbers start at 1, places in instances_ at 0. Zero, a number beyond the newest and a deleted
  // instance all give nullptr.
  return number > 0 && number <= count() && !instances_[number - 1].isGone ? &instances_[number - 1] : nullptr;
}
std::vector<int> IFCFileOwner::numbersOf(const IFCEntity& entity) const {
  std::vector<int> found;
  if (!lists_.empty()) {
    // The places from first to last cover the entity and those below it. Their lists are joined
    // one after another, hence the sorting afterwards.
    for (int i = entity.first; i <= entity.last && i < int(lists_.size()); ++i)
      found.insert(found.end(), lists_[std::size_t(i)].begin(), lists_[std::size_t(i)].end());
    std::ranges::sort(found);
    return found;
  }
  const IFCEntity* last = nullptr;  // neighbours are often alike
  bool isOne = false;
  for (const Instance& i : instances_) {
    // isKindOf is asked again only when the entity differs from that of the instance before.
    if (i.entity != last) last = i.entity, isOne = last && last->isKindOf(entity);
    if (isOne && !i.isGone) found.push_back(int(&i - instances_.data()) + 1);
  }
  return found;
}
IFCFileOwner::Instance& IFCFileOwner::change(int number) {
  // The copy must be taken before the caller alters the instance. It holds only the pointer to the
  // old values, which stays good because replace stores new text beside the old.
  if (transactions_ > 0) changes_.emplace_back(number, instances_[number - 1]);
  return instances_[number - 1];
}

// What it says names others as their file does.
void IFCFileOwner::requireOwn() const {
  if (!lists_.empty()) throw EngineFault("a file that was loaded is not written to");
}

IFCAnyHandle IFCFileOwner::create(std::string_view name, const Arr<IFCValue>& values, std::string_view names) {
  requireOwn();
  const IFCEntity& entity = ifcEntity(name);
  std::vector<const IFCValue*> given(entity.attributes.size());
  std::size_t next = 0;
  for (const IFCValue& value : values) {
    // Each value uses up one name, if any is left. After the last name own is empty, and values go
    // on behind the attribute filled last: two values with the names "Name" fill Name and the next
    // attribute that is not derived.
    const std::string_view own = names.substr(0, names.find(' '));
    // The last name has no blank behind it, so the cut is limited to what is left.
    names.remove_prefix(std::min(names.size(), own.size() + 1));
    if (own == "-") continue;
    if (!own.empty()) next = std::size_t(&entity.at(own) - entity.attributes.data());
    while (next < given.size() && entity.attributes[next].isDerived) ++next;
    if (next == given.size()) throw EngineFault("too many values for " + std::string(name));
    given[next++] = &value;
  }
  // Starting afresh also discards what a refused value left in the buffer. The instance is added
  // only once all values have been accepted.
  text_ = '(';
  for (std::size_t i = 0; i < given.size(); ++i) {
    if (i > 0) text_ += ',';
    add(entity, entity.attributes[i], given[i] ? *given[i] : IFCValue());
  }
  text_ += ')';
  return create({&entity, texts_.keep(text_), std::uint32_t(text_.size())});
}
const IFCFileOwner::Record& IFCFileOwner::recordOf(const IFCAnyHandle& instance) const {
  // Called for its check alone: it throws for a handle that leads nowhere.
  instance.file();
  return instances_[std::size_t(instance.number_ - 1)];
}
// Both instances share one text. That works because stored text is not edited: set points one
// instance to new text and leaves the other as it was.
IFCAnyHandle IFCFileOwner::create(const Record& same) {
  instances_.push_back({same});
  return {*this, count()};
}

void IFCFileOwner::remove(int number) {
  // The slot stays, so later instances keep their numbers. An unknown number, or one already
  // deleted, is ignored.
  if (find(number)) change(number).isGone = true;
}

// Its values anew: the old ones stay, for transactions may want them back.
void IFCFileOwner::replace(int number, FunctionRef<void(const IFCAttribute&, std::string_view now)> add) {
  requireOwn();
  // This is the same instance as now below. It is altered only after the loop, so it keeps its
  // values if add throws.
  const Instance& old = instances_[std::size_t(number - 1)];
  text_.clear();
  StepValues values(valuesOf(old));
  for (const IFCAttribute& a : old.entity->attributes) {
    text_ += text_.empty() ? '(' : ',';
    // Values and attributes advance together, so add must append one value for each attribute,
    // even an unchanged one.
    add(a, values.next());
  }
  text_ += ')';
  Instance& now = change(number);
  now.values = texts_.keep(text_), now.size = std::uint32_t(text_.size());
}

void IFCFileOwner::set(const IFCAnyHandle& instance, std::string_view attribute, const IFCValue& value) {
  const IFCEntity& entity = entityOf(instance);
  const IFCAttribute& wanted = entity.at(attribute);
  // at() refers to an element of the entity's own attributes, so comparing addresses finds the
  // wanted one. The other values are copied as text, unchecked.
  replace(instance.number_, [&](const IFCAttribute& a, std::string_view now) {
    if (&a == &wanted) add(entity, a, value);
    else text_ += now;
  });
}

// --- reading

const IFCEntity& IFCFileOwner::entityOf(const IFCAnyHandle& instance) const {
  instance.file();
  return *instances_[instance.number_ - 1].entity;
}
bool IFCFileOwner::isA(const IFCAnyHandle& instance, std::string_view entity) const {
  return instance.hasValue() && instances_[std::size_t(instance.number_ - 1)].entity->isKindOf(ifcEntity(entity));
}
std::string_view IFCFileOwner::read(const IFCAnyHandle& instance, const IFCAttribute& attribute) const {
  const Instance& from = instances_[std::size_t(instance.number_ - 1)];
  StepValues values(valuesOf(from));
  // Values have no index, so those in front are stepped over. The attribute must come from this
  // instance's own entity, or the difference of the addresses means nothing.
  for (auto i = &attribute - from.entity->attributes.data(); i > 0; --i) values.next();
  return values.next();
}
std::string_view IFCFileOwner::read(const IFCAnyHandle& instance, std::string_view attribute) const {
  return read(instance, entityOf(instance).at(attribute));
}
// A damaged file may lead to anything: what can never stand there is none.
IFCAnyHandle IFCFileOwner::lead(const IFCAttribute& attribute, std::string_view to) {
  // Translates the number in the text to the one used here. It is 0 for anything but a known
  // reference, and find then gives nullptr.
  const int number = numberOf(to);
  const Instance* found = find(number);
  return found && admits(attribute.type, *found->entity) ? IFCAnyHandle(*this, number) : IFCAnyHandle();
}
IFCAnyHandle IFCFileOwner::getHandle(const IFCAnyHandle& instance, std::string_view name) {
  const IFCAttribute& attribute = entityOf(instance).at(name);
  return lead(attribute, read(instance, attribute));
}
IFCHandles IFCFileOwner::getHandles(const IFCAnyHandle& instance, std::string_view name) {
  IFCHandles all;
  const IFCAttribute& attribute = entityOf(instance).at(name);
  const std::string_view list = read(instance, attribute);
  // An unset attribute, written as $, gives no handles.
  if (list[0] != '(') return all;
  for (StepValues values(list); !values.atEnd();)
    if (const IFCAnyHandle found = lead(attribute, values.next()); found.hasValue()) all.appendOne(found);
  return all;
}
std::vector<double> IFCFileOwner::getNumbers(const IFCAnyHandle& instance, std::string_view attribute) const {
  std::vector<double> all;
  const auto add = [&](std::string_view text) {
    double number = 0;
    // Items that are no numbers or do not fit a double are left out: (1.,$,3.) gives two numbers,
    // so places in the result may differ from those in the list.
    if (std::from_chars(text.data(), text.data() + text.size(), number).ec == std::errc()) all.push_back(number);
  };
  const std::string_view value = read(instance, attribute);
  if (value[0] != '(') add(value);
  else
    for (StepValues values(value); !values.atEnd();) add(values.next());
  return all;
}

// --- writing

bool IFCFileOwner::leadsNowhere(std::string_view value) const { return value[0] == '#' && !find(numberOf(value)); }
bool IFCFileOwner::refersToGone(const Instance& instance) const {
  for (StepValues values(valuesOf(instance)); !values.atEnd();) {
    const std::string_view value = values.next();
    if (value[0] != '(') {
      if (leadsNowhere(value)) return true;
      continue;
    }
    for (StepValues list(value); !list.atEnd();)
      if (leadsNowhere(list.next())) return true;
  }
  return false;
}
// What is left of an attribute's value.
std::string IFCFileOwner::withoutGone(const IFCAttribute& attribute, std::string_view value) const {
  // A single reference to a deleted instance becomes $. From (#3,#9,#4) without #9 the loop below
  // leaves (#3,#4).
  if (value[0] != '(') return std::string(leadsNowhere(value) ? "$" : value);
  std::string left;
  for (StepValues list(value); !list.atEnd();)
    if (const std::string_view item = list.next(); !leadsNowhere(item)) (left += left.empty() ? '(' : ',') += item;
  if (!left.empty()) return left + ")";
  return attribute.isOptional ? "$" : "()";
}

// A pass may delete what an instance it has already visited needs, so write repeats it until it
// returns false. If #9 needs the deleted #5, and #7 needs #9, the first pass deletes #9, the
// second #7, and the third nothing.
bool IFCFileOwner::dropUsersOfGone() {
  bool anyGone = false;
  for (int number = 1; number <= count(); ++number) {
    const Instance* instance = find(number);
    if (!instance || !refersToGone(*instance)) continue;
    bool isPossible = true;
    replace(number, [&](const IFCAttribute& a, std::string_view now) {
      const std::string left = withoutGone(a, now);
      // A value that was missing before and has not changed is no reason to delete the instance.
      isPossible = isPossible && (left == now || !isMissing(a, left));
      text_ += left;
    });
    // replace has already called change(), so an open transaction has the state before both steps.
    if (!isPossible) instances_[number - 1].isGone = anyGone = true;
  }
  return anyGone;
}

std::vector<std::string> IFCFileOwner::findGaps() const {
  std::set<std::string> gaps;
  std::mutex adding;
  const auto makeWorker = [&] {
    // Each worker has its own told, so it takes the lock at most once for an attribute. The shared
    // set joins and sorts what the workers find.
    return [&, told = std::set<const IFCAttribute*>()](std::size_t number) mutable {
      const Instance& i = instances_[number];
      if (i.isGone) return;
      StepValues values(valuesOf(i));
      for (const IFCAttribute& a : i.entity->attributes) {
        // isMissing comes first because next() must run for every attribute. If told were asked
        // first, later values would be read against the wrong attributes.
        if (!isMissing(a, values.next()) || !told.insert(&a).second) continue;
        const std::lock_guard alone(adding);
        gaps.insert(std::string(i.entity->name) + "." + std::string(a.name));
      }
    };
  };
  inParallel(instances_.size(), makeWorker, 1 << 14);
  return {gaps.begin(), gaps.end()};
}

void IFCFileOwner::write(const std::string& path, const Header& header) {
  requireOwn();
  // This changes the instances themselves, not just the output. A pass that returns true has
  // deleted at least one, so the loop comes to an end.
  if (std::ranges::any_of(instances_, &Instance::isGone))
    while (dropUsersOfGone()) {}
  std::ofstream out(path, std::ios::binary);
  const auto texts = [](std::initializer_list<std::string_view> all) {
    std::string list;
    for (const std::string_view text : all) {
      if (!list.empty()) list += ',';
      addStepText(list, text);
    }
    return list;
  };
  char time[32];
  const std::time_t now = std::time(nullptr);
  std::strftime(time, sizeof time, "%Y-%m-%dT%H:%M:%S", std::localtime(&now));
  out << "ISO-10303-21;\nHEADER;\nFILE_DESCRIPTION(('ViewDefinition [CoordinationView]'),'2;1');\nFILE_NAME("
      << texts({header.name, time}) << ",(" << texts({header.author}) << "),(" << texts({header.organization}) << "),"
      << texts({header.program, header.program, ""}) << ");\nFILE_SCHEMA(('IFC2X3'));\nENDSEC;\nDATA;\n";
  std::string some;
  for (int number = 1; number <= count(); ++number) {
    const Instance* i = find(number);
    // Deleted instances leave gaps in the numbers. Closing them would mean rewriting the
    // references in the stored texts.
    if (!i) continue;
    ((some += '#') += std::to_string(number)) += '=';
    ((some += i->entity->keyword) += valuesOf(*i)) += ";\n";
    constexpr std::size_t kAtOnce = 1 << 18;
    if (some.size() < kAtOnce) continue;
    out << some;
    some.clear();
  }
  out << some << "ENDSEC;\nEND-ISO-10303-21;\n";
  // A stream keeps its failed state, so this one test also covers a file that could not be opened
  // and the writes before.
  if (!out.flush()) throw FileAccessException("The file " + path + " could not be written.");
}

// --- transactions

IFCTransaction::IFCTransaction(IFCFileOwner& file)
    : file_(&file),
      before_(file.count()),
      changes_(file.changes_.size()) {
  ++file.transactions_;
}
void IFCTransaction::end() {
  IFCFileOwner* file = file_.ptr();
  // The exchange makes a second call do nothing, as when the destructor runs after commit. Notes
  // are cleared only with the last open transaction, for an outer one may still have to undo what
  // an inner one committed.
  if (file && std::exchange(isOpen_, false) && --file->transactions_ == 0) file->changes_.clear();
}
void IFCTransaction::rollBack() {
  IFCFileOwner* file = file_.ptr();
  if (!file || !isOpen_) return;
  // Goes from the newest note to the oldest, so an instance changed twice ends in its earliest
  // state. Notes older than this transaction stay for an outer one.
  for (; file->changes_.size() > changes_; file->changes_.pop_back()) {
    const auto& [number, old] = file->changes_.back();
    file->instances_[std::size_t(number - 1)] = old;
  }
  // Instances made since the start are marked, not erased: their numbers are not given out again,
  // and handles to them have no value any more.
  for (int number = before_ + 1; number <= file->count(); ++number)
    file->instances_[std::size_t(number - 1)].isGone = true;
  end();
}

}  // namespace Vantrel::Engine
