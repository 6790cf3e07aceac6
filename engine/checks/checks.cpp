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

// Those whose shapes follow from what stands beside them.
static const std::vector<const ARuntimeClass*>& reshapedClasses() {
  static const std::vector<const ARuntimeClass*> all = [] {
    std::vector<const ARuntimeClass*> found;
    for (const auto& c : ARuntimeClass::all())
      if (c->prototype && c->prototype->getOverview()) found.push_back(&*c);
    return found;
  }();
  return all;
}

// Of all classes that have changed or were renewed, and of their bases, each once, in the order in which the classes
// are listed.
static std::vector<Check> checksOf(const ADocument& document) {
  std::vector<const ARuntimeClass*> classes;
  classes.reserve(16);
  const auto add = [&](const ARuntimeClass* c) {
    for (; c->prototype; c = c->parent) classes.push_back(c);
  };
  for (const ClassChange& change : document.changedClasses()) add(change.elementClass);
  for (const ElementKind& kind : document.changedKinds()) add(kind.elementClass);
  if (!classes.empty())  // what has changed may have reshaped others, as walls do with rooms
    for (const ARuntimeClass* c : reshapedClasses()) add(c);
  std::sort(classes.begin(), classes.end(), [](auto* a, auto* b) { return a->number < b->number; });
  classes.erase(std::unique(classes.begin(), classes.end()), classes.end());
  std::vector<Check> checks;
  checks.reserve(16);
  for (const ARuntimeClass* c : classes)
    for (const Check check : c->prototype->getChecks())
      if (std::find(checks.begin(), checks.end(), check) == checks.end()) checks.push_back(check);
  return checks;
}

void checkChanges(ADocument& document) {
  checkMarks(document);
  for (const Check check : checksOf(document)) check(document);
}

}  // namespace Vantrel::Engine
