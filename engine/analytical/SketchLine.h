// The lines of a slab's outline for the analysis: each looks for a wall or a beam that runs along under it, and lies
// there, unless somebody has said otherwise.
#pragma once
#include "engine/analytical/AnalyticalModel.h"

namespace Vantrel::Engine {

// One of them, in an add-in's hands.
class AnalyticalSketchLine {
  WeakPointer<ADocument> document_;
  ElementId modelId_;
  int tag_;
  const AnalyticalModel& model() const;
  template<class F> void change(F f);
public:
  AnalyticalSketchLine(const AnalyticalModel& model, int tag);
  static std::vector<AnalyticalSketchLine> listOf(const AnalyticalModel& model);  // none: it has no sketch

  ElementId getElementId() const;  // of the drawn line
  bool looks() const;
  void look();
  std::vector<ElementId> getFound() const;
  AnalyticalAlignmentMethod getAlignment() const;
  AnalyticalProjectionType getProjection() const;
  ElementId getDatum() const;
  bool isAlignmentValid(AnalyticalAlignmentMethod method) const;
  bool isProjectionValid(AnalyticalProjectionType type) const;
  bool isDatumValid(ElementId id) const;
  void setAlignment(AnalyticalAlignmentMethod method);
  void setProjection(AnalyticalProjectionType type);
  void setDatum(ElementId id);
};

void layOnBearers(const AnalyticalModel& model, std::vector<geo::CurveLoop>& outline);

}  // namespace Vantrel::Engine
