// Types of reinforcing bars, and bars over areas and along paths.
#include "engine/reinforcement/Region.h"
#include "interface/core/checks.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/Document.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/reinforcement/RebarTypes.h"
#include "interface/DB/reinforcement/Regions.h"

namespace Vantrel::Tarsil::Creation {

Ref<DB::Structure::RebarBarType> Document::NewRebarBarType() {
  // The engine's function is passed directly, without a lambda, because it needs nothing but the
  // document.
  return call(
      [&] { return create<DB::Structure::RebarBarType>(engine(getDocument()), "", eng::RebarBarType::create); });
}

// Turns the interface curves into engine curves, in the order of the array. Null entries are
// skipped without an error: three entries with a null in the middle give two curves, and an empty
// array gives an empty vector.
static std::vector<geo::Curve> drawn(const Ref<DB::CurveArray>& curves) {
  std::vector<geo::Curve> all;
  for (const Ref<DB::Curve>& c : curves)
    if (c) all.push_back(engine(c));
  return all;
}

Ref<DB::Structure::AreaReinforcement> Document::NewAreaReinforcement(const Ref<DB::Element>& host,
                                                                     const Ref<DB::CurveArray>& curves,
                                                                     const DB::XYZ& direction) {
  // The second parameter of the lambda has no name because drawn reads the interface array itself,
  // captured from the method.
  return callChecked(
      [&](const eng::Element& in, auto&, const DB::XYZ& along) {
        eng::ADocument& here = engine(getDocument());
        // Both checks come before create, so a call made during a dynamic update, or with a host
        // refused by requireIn, ends before the engine is asked to make anything.
        validateNotInDynamicUpdate(here, "NewAreaReinforcement");
        requireIn(here, host, "host");
        return create<DB::Structure::AreaReinforcement>(here, "", [&](eng::ADocument& document) {
          return eng::AreaReinforcement::create(document, in, drawn(curves), geo::toVec(along));
        });
      },
      ARG(host), ARG(curves), ARG(direction));
}

// Follows the same steps as NewAreaReinforcement, but takes a flag in place of a direction. The
// flag is a plain bool, so it is captured directly and does not go through ARG.
Ref<DB::Structure::PathReinforcement> Document::NewPathReinforcement(const Ref<DB::Element>& host,
                                                                     const Ref<DB::CurveArray>& curves, bool flip) {
  return callChecked(
      [&](const eng::Element& in, auto&) {
        eng::ADocument& here = engine(getDocument());
        validateNotInDynamicUpdate(here, "NewPathReinforcement");
        // The host is checked against the document of this object, since the engine element taken
        // from it is handed to a creation in that document.
        requireIn(here, host, "host");
        return create<DB::Structure::PathReinforcement>(here, "", [&](eng::ADocument& document) {
          return eng::PathReinforcement::create(document, in, drawn(curves), flip);
        });
      },
      ARG(host), ARG(curves));
}

}  // namespace Vantrel::Tarsil::Creation
