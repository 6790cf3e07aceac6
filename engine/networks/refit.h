// Fittings: which size they have, how they are bent, and where they stand. That follows from the runs that they join.
// A fitting knows nothing of networks: its family says which of its parameters drive its connectors.
#pragma once
#include "engine/families/FamilyInstance.h"
#include "engine/networks/joining.h"

namespace Vantrel::Engine {

bool isFitting(const Element& e);
std::optional<FittingKind> findFittingKind(const Element& e);  // none: it is another thing, as a valve
bool isTransition(const Element& e);                           // between two sizes, or two shapes

// Where the axes of its connectors meet; in the middle between them, where they are parallel.
geo::Vec cornerOf(const FamilyInstance& fitting);

// Whether a fitting keeps its place: no, then it comes into the middle of runs that lead on into each other; along such
// runs; or altogether, and nothing is done if it would have to go elsewhere.
enum class Stays { No, Along, There };
// Bends, turns, sizes and moves a fitting so that it joins its runs, and lets these end at it. Runs keep their lines.
// Where one keeps another size, a transition comes between. False: it cannot be, and all is as it was.
bool refit(const FamilyInstance& fitting, Stays stays = Stays::Along);

// A run has got another type. Fittings at its ends that the old one named become those that the new one names, unless
// another run that leads on there still names them. Branches do not decide, and what people have chosen stays.
void renewFittings(const Run& run, const AbsCurveType& before);

// Places a fitting of the kind that the first run's type names. They are joined to it. Invalid: there is no such
// fitting, or it cannot stand there; then the caller takes back what was begun.
ElementId insertFitting(ADocument& document, FittingKind kind, const std::vector<ConnectorAt>& ends);
ElementId insertTap(ADocument& document, const ConnectorAt& branch, const Run& main);

}  // namespace Vantrel::Engine
