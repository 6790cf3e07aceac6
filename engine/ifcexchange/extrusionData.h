// What exporters know of the bodies that they write as extrusions. Measures are those of the file.
#pragma once
#include "engine/geometry/loop.h"
#include "engine/ifcexchange/records.h"

namespace Vantrel::Engine {

using Tarsil::DB::IFC::IFCExtrusionAxes, Tarsil::DB::IFC::IFCExtrusionBasis;

struct IFCExtrusionData {  // one extrusion
  std::vector<geo::CurveLoop> loops{};
  geo::Vec direction{};
  IFCExtrusionBasis basis = IFCExtrusionBasis::InvalidBasis;
  double scaledLength = 0;
  bool isValid() const;
};

struct IFCExportBodyParams {  // the body of an element
  double scaledArea = 0, scaledHeight = 0, scaledLength = 0, scaledWidth = 0, slope = 0;
  double scaledInnerPerimeter = 0, scaledOuterPerimeter = 0;
  IFCExtrusionAxes axes = IFCExtrusionAxes::TryDefault;  // to be tried
  std::optional<geo::Vec> customAxis{};
  bool innersAreOpenings = false;  // what its profiles leave out is written as holes
  IFCAnyHandle placement{};
  std::vector<IFCExtrusionData> openings{};
};

}  // namespace Vantrel::Engine
