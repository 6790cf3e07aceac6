// What is copied upstairs belongs to the storey on which it stands then, as if it had been drawn there.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class Storey;
// What goes up together stands on one ground, the lowest level that it names. Another one lay so high above that, as
// the so many-th: this is the level that it is there, where storeys may be higher or lower. Null: none lies above.
const Storey* findLike(const ADocument& document, const Storey& ground, double height, int steps);
int countSteps(const ADocument& document, const Storey& ground, double height);
// Above the highest storey there is no level: so two may become the same one. Then the upper one is missing if a whole
// storey lies between them, and not a gallery or a ceiling. Both are heights above the ground.
constexpr bool isStoreyBetween(double lower, double upper) {
  constexpr double kLowest = 8;
  return lower >= kLowest && upper - lower >= kLowest;
}

// Its own level, or that of what it shapes, in which it lies or on whose face: a line of a floor rises with that, and
// so does a lamp below it. Invalid, null: it has none. Find: who is meant by the ids that it names.
ElementId findLevelUnder(const Element& e, FunctionRef<const Element*(ElementId)> find, int most = 8);
const Storey* findStoreyOf(const ADocument& document, const Element& e);
void riseWithLevel(Element& e, double by);  // its heights above levels stay what they are
// Whether that field remembers where something was, as the plane does on which a lamp was put: it would go along.
bool remembersPlaces(const Field& f, const Element& e);

// Before: groups that are copied as high as another level get levels of their own.
void prepareToRise(const ADocument& document, const std::vector<ElementId>& originals, double rise);
// Afterwards. Each copy names the levels that are there what those of its original are below, counts its heights from
// there, and rises with its own. Members of rows keep theirs: a row says how far they stand apart.
void belongUpstairs(ADocument& document, const std::vector<ElementId>& originals, const std::vector<ElementId>& copies,
                    double rise);

}  // namespace Vantrel::Engine
