// How elements are drawn in one view, where that differs from their categories.
#include "engine/patterns/PatternElements.h"
#include "engine/views/DBView.h"
#include "interface/core/Call.h"
#include "interface/DB/patterns/Patterns.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/views/View.h"
#include "runtime/inSentences.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using Overrides = eng::OverrideGraphicSettings;

// Both common and give run this before they read or write an override. any_of over an empty list
// is false, so emptiness needs its own test; without it common would read ids[0] of nothing. A
// single id that cannot be overridden refuses the whole list.
static void requireOverridable(const View* view, const View::Ids& ids) {
  const auto refuses = [&](ElementId id) { return !engine(view).canElementBeOverridden(id); };
  if (ids.empty() || std::any_of(ids.begin(), ids.end(), refuses))
    throw ArgumentException("", "", FunctionId::ofMember());
}

// What all of them have; nothing where they differ.
template<auto setting> static auto common(const View* view, const View::Ids& ids) {
  requireOverridable(view, ids);
  // The first element sets the value the others are measured by. With weights 3, 3 and 5 the loop
  // stops at the 5 and an empty optional goes back; a single id is compared with itself and yields
  // its own value.
  std::optional first(engine(view).getElementOverrides(ids[0]).*setting);
  for (const ElementId id : ids)
    if (!(engine(view).getElementOverrides(id).*setting == *first)) return decltype(first)();
  return first;
}

// The template argument is a pointer to a member of Overrides, the same one the matching getter
// hands to common, so both sides speak of one field. The ids are checked outside attempt: a
// refused id leaves as an exception, not as an Outcome, and before the first element is written.
template<auto setting, class T> static Outcome give(const View* view, const View::Ids& ids, const T& value) {
  requireOverridable(view, ids);
  return attempt(documentOf(view), [&] {
    const auto writable = edit(view);
    for (const ElementId id : ids) {
      // The settings are read whole, one field is replaced and all are written back, so the
      // element keeps its other overrides. Starting from a fresh Overrides would wipe them.
      Overrides own = writable->getElementOverrides(id);
      own.*setting = value;
      writable->setElementOverrides(id, own);
    }
  });
}

// --- colours

static Ref<Color> colorOf(const std::optional<std::uint32_t>& common) {
  // Used only when common comes back empty. Where the elements agree, their own word goes through
  // unchanged, even if it is kNoColor.
  constexpr std::uint32_t differs = 0xFFFFFFFE;
  return New<Color>(common.value_or(differs));
}
static std::uint32_t wordOf(const Ref<Color>& color) { return color ? color->getAColor() : Overrides::kNoColor; }

Ref<Color> View::get_ProjColorOverrideByElement(const Ids& ids) const {
  return call([&] { return colorOf(common<&Overrides::projectionLineColor>(this, ids)); });
}
void View::set_ProjColorOverrideByElement(const Ids& ids, const Ref<Color>& color) {
  call([&] { requireDone(give<&Overrides::projectionLineColor>(this, ids, wordOf(color)), ""); });
}
Ref<Color> View::get_CutColorOverrideByElement(const Ids& ids) const {
  return call([&] { return colorOf(common<&Overrides::cutLineColor>(this, ids)); });
}
void View::set_CutColorOverrideByElement(const Ids& ids, const Ref<Color>& color) {
  call([&] { requireDone(give<&Overrides::cutLineColor>(this, ids, wordOf(color)), ""); });
}

// --- line patterns

static Ref<LinePatternElement> patternOf(const View* view, const std::optional<ElementId>& common) {
  // Elements that differ and elements that agree on the default ElementId end in the same lookup,
  // so the caller cannot tell these two cases apart.
  return wrap<LinePatternElement>(documentOf(view).find(common.value_or(ElementId())));
}
static ElementId idOf(const View* view, const Ref<LinePatternElement>& pattern) {
  requireIn(documentOf(view), pattern, "pattern");
  return pattern ? pattern->get_Id() : ElementId();
}

Ref<LinePatternElement> View::get_ProjLinePatternOverrideByElement(const Ids& ids) const {
  return call([&] { return patternOf(this, common<&Overrides::projectionLinePattern>(this, ids)); });
}
void View::set_ProjLinePatternOverrideByElement(const Ids& ids, const Ref<LinePatternElement>& pattern) {
  // idOf is an argument of give and so runs first: a pattern it refuses is reported even if the
  // ids are wrong too.
  call([&] { requireDone(give<&Overrides::projectionLinePattern>(this, ids, idOf(this, pattern)), ""); });
}
Ref<LinePatternElement> View::get_CutLinePatternOverrideByElement(const Ids& ids) const {
  return call([&] { return patternOf(this, common<&Overrides::cutLinePattern>(this, ids)); });
}
void View::set_CutLinePatternOverrideByElement(const Ids& ids, const Ref<LinePatternElement>& pattern) {
  call([&] { requireDone(give<&Overrides::cutLinePattern>(this, ids, idOf(this, pattern)), ""); });
}

// --- line weights

static void requireWeight(int weight) {
  // -1 passes as the one exception to the range. 0 and 17 are refused, and so is the -2 that the
  // getters return for differing elements, so a mixed reading cannot be written back.
  if (weight != -1 && (weight < 1 || weight > 16))
    throw ArgumentException("Error the 'weight' should >= 1 and <= 16 or = -1.", "weight", FunctionId::ofMember());
}

int View::get_ProjLineWeightOverrideByElement(const Ids& ids) const {
  return call([&] { return common<&Overrides::projectionLineWeight>(this, ids).value_or(-2); });
}
void View::set_ProjLineWeightOverrideByElement(const Ids& ids, int weight) {
  call([&] {
    requireWeight(weight);
    // The outcome is tested here instead of going to requireDone as for colours and patterns, so
    // that a failed edit becomes a RegenerationFailedException that carries its reason.
    if (const Outcome outcome = give<&Overrides::projectionLineWeight>(this, ids, weight); outcome != Outcome::Done)
      throw RegenerationFailedException(inSentences("Regeneration failed.", outcome.why));
  });
}
int View::get_CutLineWeightOverrideByElement(const Ids& ids) const {
  return call([&] { return common<&Overrides::cutLineWeight>(this, ids).value_or(-2); });
}
void View::set_CutLineWeightOverrideByElement(const Ids& ids, int weight) {
  call([&] {
    requireWeight(weight);
    if (const Outcome outcome = give<&Overrides::cutLineWeight>(this, ids, weight); outcome != Outcome::Done)
      throw RegenerationFailedException(inSentences("Regeneration failed", outcome.why));
  });
}

}  // namespace Vantrel::Tarsil::DB
