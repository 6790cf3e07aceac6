// The pieces of an element: its layers, and what planes and curves make of these.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/elements/Standpoint.h"
#include "engine/solids/graphics.h"
#include "foundation/Pages.h"

namespace Vantrel::Engine {

class PartMaker;

struct Piece {
  ElementId source;  // the element, or another part
  int layer = 0;     // of a host; 0: all of it
  // The dividers that it lies in front of; it lies behind all others. Panels in a row share most of theirs.
  PagedSet<ElementId> front;
  // Its division hears of the dividers, and tells its parts: else each would be looked for by hundreds of them.
  void readIds(ReadId f) const;
  void mapIds(MapId f);
  static constexpr auto members() { return std::tuple(&Piece::source, &Piece::layer, &Piece::front); }
  friend bool operator<(const Piece& a, const Piece& b) {
    if (!(a.source == b.source)) return a.source < b.source;
    if (a.layer != b.layer) return a.layer < b.layer;
    if (a.front.size() != b.front.size()) return a.front.size() < b.front.size();  // it tells panels in a row apart
    return !(a.front == b.front) &&
           std::lexicographical_compare(a.front.begin(), a.front.end(), b.front.begin(), b.front.end());
  }
};

struct FaceOffset {
  geo::Reference face;
  double by = 0;  // outwards
  static constexpr auto members() { return std::tuple(&FaceOffset::face, &FaceOffset::by); }
};

// What there is to divide: a part, a layer of a host, or all that an element consists of. Null: nothing is there.
geo::SolidPtr wholeOf(const Element& source, int layer, const Standpoint& when = {});

// It is where its source is, with that one's level, phases and design option.
class DPart : public ElementClass<DPart, Element> {
public:
  FIELD(ElementId, makerId, {}, Link::PartOf);
  FIELD(Piece, piece, {}, Link::Uses);
  FIELD(Arr<FaceOffset>, offsets, {}, Link::Needs);

  const PartMaker& getPartMaker() const;
  std::vector<ElementId> getDividedParents() const;  // from the source up to the element that was divided first
  geo::SolidPtr getSolid(const Standpoint& when = {}) const;  // null: nothing of its source is left there
  double getVolume() const;
  std::optional<double> getLayerWidth() const;  // none: its original has no layers
  ElementId getMaterialId() const;

  // Where a face lies is counted from where it was without any offset.
  bool canOffsetFace(const geo::Extract& face) const;
  void setFaceOffset(const geo::Extract& face, double by);  // refuses what leaves no room
  void resetPartShape() { offsets = {}; }

  ElementId getCategoryId() const override { return BuiltInCategory::OST_Parts; }
  geo::RepPtr getGeometry() const override { return getShapeAt({}); }
  geo::RepPtr getShapeAt(const Standpoint& when) const;  // as it was then
  geo::RepPtr getShapeIn(const DBView& view) const override;
  std::vector<MaterialQuantity> getMaterialQuantities() const override;  // of a layer as its host measures it
  bool outlives(FunctionRef<bool(ElementId)> goes) const override { return !goes(piece.source); }
  void regenerate(ADocument& document) const override;
  static void properties(Properties<DPart>& p);
private:
  geo::SolidPtr makePiece(const Element& source,
                          const Standpoint& when = {}) const;  // before any of its faces is moved
  geo::SolidPtr makeSolid(const Element& source, const Standpoint& when = {}) const;
  std::optional<geo::Name> nameOf(const geo::Extract& face) const;  // none: it is no face of this part
  struct Made {
    geo::SolidPtr of;    // the layer or part that its shape was made of
    geo::SolidPtr rest;  // and what others had left of the whole then; null: nobody cuts it
    geo::RepPtr shape;
  };
  mutable std::vector<Made> made_;  // since it was renewed: of an old house and the new one, say
};

}  // namespace Vantrel::Engine
