// What an element looks like: its shapes, as a tree.
#pragma once
#include "engine/solids/solid.h"
#include "foundation/FunctionRef.h"
#include "runtime/enumerations/Shapes.h"

namespace Vantrel::Engine {
class ADocument;
}
namespace Vantrel::Engine::geo {

struct Rep;
using RepPtr = std::shared_ptr<const Rep>;
using Tarsil::DB::DetailLevels;

// Another shape, placed: a family symbol, a link. Many instances share one shape.
struct Instance {
  ElementId tag, symbol;  // tag: its step in references to what lies within; invalid: it adds none
  Trf trf;
  RepPtr rep;
};
struct PolyLine {
  std::vector<Vec> points;
};
struct PolyCurve {
  std::vector<Curve> curves;
  bool filled = false;  // the area that they enclose is part of it
};

// From which sides a piece is seen, in the axes of its family. Plans that cut count apart from other views from above.
enum Sides : std::uint8_t { kInPlans = 1, kFromAbove = 2, kFromFront = 4, kFromSide = 8, kInSpace = 16, kFromAll = 31 };

// One piece of an element's geometry. Regeneration makes the nodes; views and add-ins only read them.
struct Node {
  std::variant<SolidPtr, Curve, std::shared_ptr<const Mesh>, PolyLine, Vec, Instance, PolyCurve> shape;
  ElementId style{}, material{};
  Origin origin{};              // curves and points: their lasting name; solids name their faces
  std::uint8_t levels = 0b111;  // shown at coarse, medium, fine
  bool visible = true;
  std::uint8_t sides = kFromAll;
  std::vector<std::pair<Origin, ElementId>> materials{};  // of faces that differ from the rest
  ElementId materialOf(const Origin& face) const;
};
struct Rep {
  std::vector<Node> nodes;
  std::vector<SolidPtr> voids{};           // cut the host and fill nothing
  std::vector<Node> symbols{};             // curves that stand for it in drawings, such as the swing of a door
  mutable std::optional<double> volume{};  // see volumeOf()
  mutable RepPtr mirrored{};               // see mirrored()
};
double volumeOf(const Rep&);  // of all solids that are there
RepPtr mirrored(const Rep&);  // in y; made once, so that mirrored instances share a shape too
RepPtr transformed(const Rep&, const Trf&);
Mesh transformed(Mesh, const Trf&);

// What an add-in asks for when it takes a shape.
struct Wanted {
  DetailLevels level = DetailLevels::Medium;
  bool references = false, invisible = false;
  bool shows(const Node&) const;
};
// All that is there, seen or not: what belongs into the finest view. Coarser ones show the same again, simplified.
inline constexpr Wanted kAllThere{DetailLevels::Fine, false, true};

// The pieces of a shape, with those of all that is placed in it, each with its place.
void eachPiece(const Rep& shape, const Wanted& wanted, FunctionRef<void(const Node& piece, const Trf& placed)> f,
               const Trf& placed = {});
std::vector<SolidPtr> solidsOf(const Rep& shape, const Trf& placed = {});  // all that are there, in their places

// What an add-in holds of a shape: the shape, a node of it, perhaps a face or an edge, and the way that leads there.
struct Extract {
  RepPtr rep;
  std::vector<ElementId> path;  // none when references were not asked for
  const Node* node = nullptr;   // kept alive by the shape
  int face = -1, edge = -1;
  Wanted wanted{};
  WeakPointer<ADocument> document{};  // none: it came from no element
  bool owned = false;                 // the add-in's own, not part of an element
  bool lasting = true;                // references look for it in the element's present shape

  static Extract own(Node);  // a shape that stands alone
  Extract at(const Node&) const;
  Extract ofFace(int number) const;
  Extract ofEdge(int number) const;
  Extract into(const Instance&) const;  // the shape that is placed there
  template<class Shape> const Shape& as() const { return std::get<Shape>(node->shape); }
  const Solid& solid() const { return *as<SolidPtr>(); }
};
// For whoever refers to them: the pieces that were asked for.
void eachPiece(const Extract& shape, FunctionRef<void(const Extract& piece, const Trf& placed)> f,
               const Trf& placed = {});
std::optional<Reference> referenceTo(const Extract&);  // none: not asked for, or nothing tells it from a twin

// What a reference means in an element's present shape.
struct Located : Extract {
  Trf trf;  // from the shape that holds it to the element
};
std::optional<Located> locate(const RepPtr&, const Reference&);

// A reference in an add-in's hands, with what was known when it was taken.
struct Pick : Reference {
  WeakPointer<ADocument> document{};  // none: it was read from a text
  std::optional<Extract> shape{};
  std::optional<Trf> trf{};
  double proximity = 0;
  std::optional<Vec> point{};
  std::optional<Vec2> uv{};
};

}  // namespace Vantrel::Engine::geo
