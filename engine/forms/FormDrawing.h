// The profiles of a conceptual form as they are drawn now, and what references name in it. Each corner, curve, edge and
// face stands for corners of profiles: whoever moves an edge between two profiles moves a corner in both.
// Made for one question or one change; it does not follow what happens afterwards.
#pragma once
#include <map>
#include "engine/forms/FormElem.h"
#include "engine/geometry/loop.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

struct FormCorner {  // where a curve of a profile begins, or the last one of an open row ends
  int profile = 0, loop = 0, number = 0;
  friend auto operator<=>(const FormCorner&, const FormCorner&) = default;
};
using FormCorners = std::vector<FormCorner>;  // ascending

class FormDrawing {
public:
  explicit FormDrawing(const FormElem& form);
  const std::vector<FormElem::Profile> shapes;

  const geo::CurveLoop& loopOf(const FormCorner& c) const {
    return shapes[std::size_t(c.profile)][std::size_t(c.loop)];
  }
  bool isEnd(const FormCorner& c) const { return c.number == int(loopOf(c).curves.size()); }  // of an open row
  const geo::Curve& curveFrom(const FormCorner& c) const { return loopOf(c).curves[std::size_t(c.number)]; }
  const CurveElem& lineFrom(const FormCorner& c) const;  // that draws this curve
  geo::Vec pointOf(const FormCorner& c) const { return isEnd(c) ? loopOf(c).curves.back().to() : curveFrom(c).from(); }
  FormCorners cornersOf(int profile) const;

  enum class Part { None, Vertex, Curve, Edge, Face };
  Part getPart(const geo::Reference& part) const;
  FormCorners getCorners(const geo::Reference& part) const;
  geo::Reference referTo(const FormCorner& corner) const;
  geo::Reference referToCurveFrom(const FormCorner& corner) const;
  geo::Role getFaceRole(const geo::Reference& part) const;  // start, end or side; none: it is no face
  bool isProfileEdge(const geo::Reference& part) const;     // or a curve of a profile
  bool isConnectingEdge(const geo::Reference& part) const;  // from profile to profile
  bool isAutoCreaseEdge(const geo::Reference& part) const;  // one that is there because profiles have a corner
  std::vector<geo::Reference> getCurvesAndEdges(const geo::Reference& vertex) const;
  std::optional<geo::Located> locate(const geo::Reference& part) const;
private:
  const FormElem& form_;
  std::vector<std::map<int, const CurveElem*>> lines_;  // of each profile, by their tags
  mutable geo::RepPtr geometry_;                        // taken when a reference is looked up
};

}  // namespace Vantrel::Engine
