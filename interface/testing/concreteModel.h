// A model with pieces of concrete for the tests of bars: lengths in feet; a bar of 0.5 in is bent around a pin of 3 in,
// and has a cover of 1.5 in.
#pragma once
#include "engine/reinforcement/Rebar.h"
#include "engine/reinforcement/Region.h"
#include "engine/solids/extent.h"
#include "engine/walls/WallType.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/reinforcement/Rebar.h"
#include "interface/DB/reinforcement/RebarHostData.h"
#include "interface/DB/reinforcement/RebarShape.h"
#include "interface/DB/reinforcement/RebarShapeDefinition.h"
#include "interface/DB/reinforcement/RebarTypes.h"
#include "interface/DB/reinforcement/Regions.h"
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil::DB::Structure {

struct ConcreteModel : TestModel {
  static constexpr double d = 0.5 / 12, cover = 1.5 / 12;
  Ref<RebarBarType> bar = first<RebarBarType>();
  const ElementId plain = changed([&] {
    const auto type = document->native().add<eng::WallType>();
    type->name = "0.75";
    type->layers = {{0.75, {}}};
    return type->id();
  });

  Ref<Wall> newConcreteWall(const XYZ& from, const XYZ& to, double height = 20) {  // its middle on the line
    const auto type = as<WallType>(document->get_Element(plain));
    return document->get_Create()->NewWall(Line::get_Bound(from, to), type, level, height, 0, false, true);
  }
  Ref<Floor> newSlab(double width = 30, double depth = 20) {
    return document->get_Create()->NewFloor(loopOf({{0, 0, 0}, {width, 0, 0}, {width, depth, 0}, {0, depth, 0}}),
                                            nullptr, level, true);
  }
  Ref<Rebar> newBars(const Ref<Element>& host, const XYZ& normal, const std::vector<XYZ>& corners,
                     RebarStyle style = RebarStyle::Standard) {
    std::vector<Ref<Curve>> curves;
    for (std::size_t i = 0; i + 1 < corners.size(); ++i) curves.push_back(Line::get_Bound(corners[i], corners[i + 1]));
    return Rebar::CreateFromCurves(document, style, bar, nullptr, nullptr, host, normal, curves,
                                   RebarHookOrientation::Left, RebarHookOrientation::Left, true, true);
  }
  // Open at the top, across a wall along x that is 20 high, at all its covers.
  Ref<Rebar> newUs(const Ref<Wall>& wall, double length = 20) {
    const double x = cover + d / 2, y = 0.375 - cover - d / 2;
    const Ref<Rebar> bars = newBars(wall, {1, 0, 0}, {{x, -y, 20 - cover}, {x, -y, x}, {x, y, x}, {x, y, 20 - cover}});
    bars->SetLayoutAsMaximumSpacing(1, length - 2 * x, true, true, true);
    return bars;
  }
  double lengthOf(const Ref<Rebar>& bars) {
    double sum = 0;
    for (const Ref<Curve>& c : bars->GetCenterlineCurves(false)) sum += c->get_Length();
    return sum;
  }
};

}  // namespace Vantrel::Tarsil::DB::Structure
