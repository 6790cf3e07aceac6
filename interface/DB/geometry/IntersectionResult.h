#pragma once
#include <optional>
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {

class Edge;

// Where two shapes meet, or where a point falls on one. Which of its values there are depends on who made it; reading
// one that is missing throws.
class IntersectionResult : public APIObject {
  XYZ point_ = nullptr;
  UV uv_ = nullptr;
  std::optional<double> parameter_, distance_, edgeParameter_;
  std::optional<Ref<Edge>> edge_;
public:
  XYZ get_XYZPoint() const;
  void set_XYZPoint(const XYZ& point);
  UV get_UVPoint() const;  // on a face; of two curves, the parameters on the first and on the second
  void set_UVPoint(const UV& point);
  double get_Parameter() const;
  void set_Parameter(double parameter);
  double get_Distance() const;
  void set_Distance(double distance);
  Ref<Edge> get_EdgeObject() const;
  void set_EdgeObject(const Ref<Edge>& edge);
  double get_EdgeParameter() const;
  void set_EdgeParameter(double parameter);
};

}  // namespace Vantrel::Tarsil::DB
