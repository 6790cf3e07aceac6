// What the definition of a loaded family draws with the values of one of its types, and with those that an instance has
// for itself.
#pragma once
#include "engine/connectors/Connector.h"
#include "engine/geometry/curve.h"
#include "engine/solids/graphics.h"
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine {

class ADocument;
class FamilySymbol;

// What a whole gives to a part of it: a place, and what the part's shape follows there.
struct PartPlace {
  const ARuntimeClass* kind;  // as which it stands there
  geo::Trf trf;               // never mirrors
  bool isMirrored = false;
  CurvePtr line{};                   // from the one end to the other of which it reaches; null: it has none
  std::vector<geo::Frame> points{};  // to which those of its family are brought
  PartPlace transformed(const geo::Trf& by) const;
  bool isNear(const PartPlace& other) const;
};
// An instance of a shared family within another: see parts.cpp.
struct SharedPart {
  int number;  // its id in the definition
  ElementId typeId;
  ParameterValues own;
  PartPlace place;
};
geo::Trf inMirror(const geo::Trf& within);  // where something is in a mirrored shape

struct SymbolShape {
  geo::RepPtr rep{};
  std::vector<SharedPart> parts{};
  std::vector<Connector> connectors{};                           // ascending
  std::vector<std::pair<ElementId, ParameterValue>> reported{};  // of parameters that tell what dimensions measure
  bool isLost = false;                            // something solid is missing: it cannot follow all values
  std::span<const geo::SolidPtr> voids() const {  // that cut the host; what is only drawn has no shape
    return rep ? rep->voids : std::span<const geo::SolidPtr>();
  }
};
using SymbolShapePtr = std::shared_ptr<const SymbolShape>;
SymbolShape transformed(const SymbolShape& shape, const geo::Trf& by);
bool isSolid(const ADocument& definition);  // as its maker has left it

// With ids of the type's document. Arrange may move what is in the definition before it is drawn: nothing of that
// stays.
using Arrange = FunctionRef<void(ADocument& definition)>;
SymbolShape drawShape(
    const FamilySymbol& type, const ParameterValues& own, Arrange arrange = [](ADocument&) {});

}  // namespace Vantrel::Engine
