// Columns, beams and braces; bars in them, and loads.
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

using enum DB::Structure::StructuralType;

static const double axes[]{8, 22};  // from the front

static void drawFrame(DrawnHouse& h, int s) {
  for (const double y : axes) h.put("Rectangular concrete column: 12 x 12 in", {32, y, 0}, s, nullptr, Column);
  h.span("Concrete beam: 12 x 24 in", {32, axes[0], 0}, {32, axes[1], 0}, s + 1, Beam);
}

const HouseTrade toldStructure{{
    {.name = "frame", .values = {0, 1}, .draw = drawFrame},
    {.name = "brace",
     .values = {0, 1},
     .draw =
         [](DrawnHouse& h, int s) {
           h.span("Steel tube: 4 in", {32, axes[0], 0}, {32, axes[1], h.says("height", s)}, s, Brace);
         },
     .needs = "frame"},
}};

}  // namespace Vantrel::Tarsil
