// What is copied upstairs belongs to the storey on which it stands then, as if it had been drawn there.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class Storey;
// Of all levels above a storey, the one nearest to a height: what reaches up to the next storey does so there, too,
// where storeys are higher or lower. Null: there is none.
const Storey* findAbove(const ADocument& document, const Storey& storey, double height);

// Before: groups that are copied as high as another level get levels of their own.
void prepareToRise(const ADocument& document, const std::vector<ElementId>& originals, double rise);
// Afterwards. Each copy names the levels that lie so much higher than those of its original, and counts its heights
// from there. Members of rows keep theirs: a row says how far they stand apart.
void belongUpstairs(ADocument& document, const std::vector<ElementId>& originals, const std::vector<ElementId>& copies,
                    double rise);

}  // namespace Vantrel::Engine
