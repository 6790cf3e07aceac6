/*
 * Prepares what is needed to draw results in a view, and the texts that go with them.
 * getResultLooks() goes through the manager's results, leaves out those with nothing to show, and
 * joins each of the others with its style, range, colour scale and greatest length. lengthOf()
 * later measures values against that range and length. textOfResult() and scriptOfResult() supply
 * the wording of numbers and the script to write them in.
 */
#include "engine/results/ResultLook.h"
#include <charconv>
#include "engine/drawing/Notes.h"
#include "engine/texts/TextElement.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

static constexpr double kLongest = 15 * kMillimetre;

double ResultLook::lengthOf(double value) const {
  // The value farthest from zero gets the full length: in a range from -20 to 10, the value 10
  // gets half of it, and -20 all of it with a minus sign.
  const double most = std::max(std::abs(range.least), std::abs(range.most));
  return most > 0 ? longest * value / most : 0;
}

std::vector<ResultLook> getResultLooks(const SpatialFieldManager& manager, ElementId settingsId) {
  const ADocument& document = manager.document();
  const auto* settings = document.find<DBView>(settingsId);
  const auto* common = settings ? document.find<AnalysisDisplayStyle>(settings->analysisDisplayStyleId) : nullptr;
  std::vector<ResultLook> looks;
  if (!manager.getResultsVisibleInView()) return looks;
  for (const auto& [number, schema] : manager.results) {
    const std::optional<ResultRange> range = schema.isVisible ? manager.getRange(number) : std::nullopt;
    // A result also needs at least one primitive that holds points for it.
    const bool hasValues = std::any_of(manager.primitives.begin(), manager.primitives.end(), [&, n = number](auto& p) {
      const auto own = p.second.results.find(n);
      return own != p.second.results.end() && own->second->size() > 0;
    });
    if (!range || !hasValues) continue;
    const auto* own = document.find<AnalysisDisplayStyle>(schema.analysisDisplayStyleId);
    // The result's own style goes first, then that of the view, then the plain one.
    const AnalysisDisplayStyle& style = own ? *own : common ? *common : AnalysisDisplayStyle::plain();
    looks.push_back({number, schema, style, manager.unitsOf(schema), *range,
                     style.colorSettings.scaleOver(range->least, range->most), kLongest * schema.scale});
  }
  return looks;
}

std::string textOfResult(double value, double rounding) {
  char digits[400];
  const auto write = [&](double number, auto... how) {
    return std::string(digits, std::to_chars(digits, std::end(digits), number, how...).ptr);
  };
  // Zero means no rounding, and six significant digits are written; the negated test catches NaN
  // too.
  if (!(rounding > 0)) return write(value, std::chars_format::general, 6);
  const double rounded = std::round(value / rounding) * rounding;
  if (std::abs(rounded) > 1e15) return write(value, std::chars_format::general, 6);
  // One digit more than the power of ten asks for: a rounding of 0.25 gives two, so that 1.3
  // becomes 1.25 and not 1.2. The loop below takes away zeros that are too many.
  std::string text = write(rounded, std::chars_format::fixed,
                           std::clamp(int(std::ceil(-std::log10(rounding))) + 1, 0, 12));
  // Without a point the zeros belong to the number: 300 must not become 3.
  if (text.find('.') != text.npos) {
    while (text.back() == '0') text.pop_back();
    if (text.back() == '.') text.pop_back();
  }
  // A rounding of 0.01 turns -0.001 into a negative zero, which would otherwise show its sign.
  return text == "-0" ? "0" : text;
}

// Starts from the script that text notes have with this type, and clears the dashes of the pen in
// its own copy.
Script scriptOfResult(const Notes& notes, const ADocument& document, ElementId textTypeId) {
  Script script = notes.scriptOf(BuiltInCategory::OST_TextNotes, document.find<TextNoteAttributes>(textTypeId));
  script.pen.dashes.clear();
  return script;
}

}  // namespace Vantrel::Engine
