// Makes conceptual forms from picked lines and edges, and gives back what forms were made from.
// Lines of the model become a part of the form; edges, reference lines and all others stay, and the form follows them.
// Loops that lie side by side make a form each. All throw geo::GeometryError for picks from which nothing can be made.
#pragma once
#include "engine/forms/FormElem.h"

namespace Vantrel::Engine {

using Picks = std::vector<geo::Reference>;

struct FormElem_Creator {
  using Ids = std::vector<ElementId>;
  static Ids createFormByLoft(ADocument& document, const std::vector<Picks>& profiles, bool isVoid);
  static Ids createFormByExtrude(ADocument& document, const Picks& profile, geo::Vec direction, bool isVoid);
  static Ids createFormBySweptBlend(ADocument& document, const std::vector<Picks>& profiles, const Picks& path,
                                    bool isVoid);
  static Ids createFormByRevolve(ADocument& document, const Picks& profile, const geo::Reference& axis,
                                 double startAngle, double endAngle, bool isVoid);
  static Ids createFormByCapping(ADocument& document, const Picks& profile, bool isVoid);
};

struct FormUtils {
  using Ids = kvx::set<ElementId>;
  static bool canBeDissolved(const ADocument& document, const Ids& elements);
  static Ids dissolveForms(ADocument& document, const Ids& elements);  // gives the lines that they were made from
};

}  // namespace Vantrel::Engine
