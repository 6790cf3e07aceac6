// A division: what it divides, and by what. It makes the parts, and goes with the first that is deleted: then the
// original shows again.
#pragma once
#include <map>
#include "engine/parts/Divider.h"
#include "engine/parts/DPart.h"

namespace Vantrel::Engine {

class PartMaker : public ElementClass<PartMaker, Element> {
public:
  static constexpr int kMaxDepth = 10;  // parts of parts of parts …

  // It hears of their changes from its parts: to look for each of thousands among them all would take too long.
  FIELD(kvx::set<ElementId>, dividedIds, {}, Link::GoesWith);
  using Offsets = kvx::map<ElementId, double>;
  FIELD(Offsets, references, {}, Link::Uses);  // levels, grids and reference planes; curves are in its sketch
  FIELD(kvx::set<ElementId>, partIds, {}, {Link::Needs, Concerns::Nobody});

  const std::vector<Divider>& getDividers() const;
  void setDividedElementIds(const kvx::set<ElementId>& ids);
  void setOffset(ElementId reference, double offset);
  double getOffset(ElementId reference) const;

  bool replaces(ElementId id) const override;
  bool outlives(FunctionRef<bool(ElementId)> goes) const override;
  void regenerate(ADocument& document) const override;
  // What its dividers leave of the whole there. Null: nothing.
  geo::SolidPtr cutOut(const Piece& piece, const geo::SolidPtr& whole) const;
  void review(ADocument& document) const;  // once all is up to date: pieces may have come or gone
private:
  friend class Divisions;
  std::vector<Divider> findDividers() const;
  std::vector<Piece> findPieces() const;
  void placeParts(ADocument& document) const;
  mutable std::optional<std::vector<Divider>> dividers_;  // thousands of parts ask for them
  struct Cut {
    geo::SolidPtr whole, piece;
  };
  mutable std::map<Piece, Cut> cuts_;  // each was made to see which pieces there are
};

// What there is to ask, and to do, before there is a division.
struct PartUtils {
  using Ids = kvx::set<ElementId>;
  static bool areElementsValidForCreateParts(const ADocument& document, const Ids& ids);
  static bool areElementsValidForDivide(const ADocument& document, const Ids& ids);
  static bool areElementsValidIntersectingReferences(const ADocument& document, const Ids& ids);
  static bool isValidSketchPlane(const ADocument& document, ElementId id);
  static bool isMaxDivisionDepthReached(const ADocument& document, ElementId id);

  static void createParts(ADocument& document, const Ids& ids);  // a division for each
  static ElementId divideParts(ADocument& document, const Ids& ids, const Ids& references,
                               const std::vector<geo::Curve>& curves, ElementId sketchPlaneId);

  static const PartMaker* getAssociatedPartMaker(const ADocument& document, ElementId id);  // null: it is whole
  // Those of the element, and when asked for those of its parts, too; with or without such as are divided themselves.
  static std::vector<ElementId> getAssociatedParts(const ADocument& document, ElementId id, bool withDivided,
                                                   bool withParts);
};

}  // namespace Vantrel::Engine
