#include "engine/checks/checks.h"
#include "engine/checks/warnings.h"
#include "engine/document/names.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

// --- marks: whatever has one

static std::string markOf(const Element& e) {  // empty when it has none
  const ParameterValue mark = getParameterValue(e, BuiltInParameter::ALL_MODEL_MARK);
  return mark.index() == 0 ? std::string() : std::get<std::string>(mark);
}

namespace {
class SameMarks final : public Traces {  // of one category
public:
  using Traces::Traces;
  static FieldSet fieldsOf(const ARuntimeClass& c) {
    const Field* mark = c.field(BuiltInParameter::ALL_MODEL_MARK);
    return mark ? mark->bit : c.bitOf(&Element::keptParameters);
  }
protected:
  std::optional<Trace> traceOf(const Element& e) const override {
    const std::string mark = markOf(e);
    if (mark.empty()) return {};
    return Trace{placeOf({numberOf(e.getCategoryId()), std::int64_t(std::hash<std::string>()(mark))})};
  }
};
}  // namespace

// Those that got the mark last get others.
static void giveNewMarks(ADocument& document, const Ids& ids) {
  kvx::set<std::string> taken;
  document.elements().each([&](const Element& e) { taken.insert(markOf(e)); });
  for (const ElementId id : ids)
    if (const Element* e = document.find(id))
      setParameterValue(*e, BuiltInParameter::ALL_MODEL_MARK,
                        nextName(markOf(*e), [&](const std::string& next) { return taken.insert(next).second; }));
}

static void checkMarks(ADocument& document) {
  warnOfMeetings<SameMarks>(document, BuiltInFailures::GeneralFailures::DuplicateValue,
                            [&](FailureMessage& message, const Ids& group, const Ids& own) {
                              const auto renew = [changed = butTheFirst(group, own)](ADocument& d) {
                                giveNewMarks(d, changed);
                              };
                              message.setDetail("Mark: " + markOf(*document.find(group[0])))
                                  .addResolution(FailureResolutionType::SetValue, remedy(document, renew));
                            });
}

// --- what the elements check about themselves

namespace {
// Which checks concern the classes that a transaction has changed. Most change the same ones as others before: so each
// answer is kept.
class ChecksOfClasses final : public Overview {
public:
  using Classes = std::vector<const ARuntimeClass*>;
  explicit ChecksOfClasses(const ADocument&) : Overview(classOf<InternalElement>()) {}
  void changed(const Element&) override {}
  void gone(const Element&) override {}
  const std::vector<Check>& of(const Classes& classes) {
    constexpr std::size_t most = 200;
    const auto known = known_.find(classes);
    if (known != known_.end()) return known->second;
    if (known_.size() == most) known_.clear();
    return known_[classes] = find(classes);
  }
private:
  // Of these and their bases, each once, in the order in which the classes are listed.
  static std::vector<Check> find(Classes changed) {
    if (changed.empty()) return {};
    for (const auto& c : ARuntimeClass::all())  // what has changed may have reshaped others, as walls do with rooms
      if (c->prototype && c->prototype->getOverview()) changed.push_back(&*c);
    Classes classes;
    for (const ARuntimeClass* c : changed)
      for (; c->prototype; c = c->parent) classes.push_back(c);
    std::sort(classes.begin(), classes.end(), [](auto* a, auto* b) { return a->number < b->number; });
    std::vector<Check> checks;
    for (const ARuntimeClass* c : classes)
      for (const Check check : c->prototype->getChecks())
        if (std::find(checks.begin(), checks.end(), check) == checks.end()) checks.push_back(check);
    return checks;
  }
  std::map<Classes, std::vector<Check>> known_;
};
}  // namespace

// Of all classes that have changed or were renewed.
static const std::vector<Check>& checksOf(ADocument& document) {
  ChecksOfClasses::Classes classes;
  classes.reserve(16);
  for (const ClassChange& change : document.changedClasses()) classes.push_back(change.elementClass);
  for (const ElementKind& kind : document.changedKinds()) classes.push_back(kind.elementClass);
  std::sort(classes.begin(), classes.end());
  classes.erase(std::unique(classes.begin(), classes.end()), classes.end());
  return document.overview<ChecksOfClasses>().of(classes);
}

void checkChanges(ADocument& document) {
  checkMarks(document);
  for (const Check check : checksOf(document)) check(document);
}

}  // namespace Vantrel::Engine
