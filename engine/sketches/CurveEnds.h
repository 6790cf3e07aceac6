// Where drawn curves end. Those that meet stay together when one of them is moved.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/elements/Joint.h"
#include "engine/geometry/PointIndex.h"
#include "engine/sketches/CurveElem.h"

namespace Vantrel::Engine {

// Changes are only noted until somebody asks. Old entries stay for a while: whoever asks looks again.
class CurveEnds final : public Overview {
public:
  explicit CurveEnds(const ADocument& document) : Overview(classOf<CurveElem>()), document_(document) {}
  void changed(const Element& e) override { changed_.push_back(e.id()); }
  void gone(const Element&) override {}
  std::vector<CurveEnd> meeting(const CurveElem& c, int end);  // others that it is joined to there, ascending
private:
  void update();
  void enter(const CurveElem& c);

  const ADocument& document_;
  geo::PointIndex points_;
  std::vector<std::vector<ElementId>> at_;  // in each point
  std::vector<ElementId> changed_;
  std::size_t entries_ = 0, limit_ = 0;  // with more of them, all are read anew; 0: nothing is read yet
};

}  // namespace Vantrel::Engine
