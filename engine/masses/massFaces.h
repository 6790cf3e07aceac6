// The faces of masses, of their energy models and of the zones in these, as add-ins name them. Those that lie on each
// other are found by their planes, never by their names.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class MassEnergyAnalyticalModel;

struct FaceThere {  // in the model
  geo::Reference reference;
  geo::Origin origin;
  geo::Vec middle, normal;      // a point on it, and out of its solid there
  double area = 0, height = 0;  // the latter: where it lies on the whole
  geo::SolidPtr solid;          // in its place
  int face = 0;
};
std::vector<FaceThere> facesOf(const Element& e);
std::optional<FaceThere> faceAt(const ADocument& document, const geo::Reference& reference);  // none: it leads to none
// Whether one lies on the other, at least in part; looking the same way, or at each other.
enum class Looks : std::uint8_t { Alike, Opposite, Either };
bool liesOn(const FaceThere& one, const FaceThere& other, Looks looks);
// The first that lies there; none: there is none such.
std::optional<FaceThere> findOn(const std::vector<FaceThere>& all, const FaceThere& face, Looks looks);

}  // namespace Vantrel::Engine
