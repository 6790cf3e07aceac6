/*
 * Puts connectors for air and water on faces of forms and writes their size, direction and flow as
 * parameters. Given a point, join first builds a stub there and uses its outer end; given a form,
 * it uses the face that looks along out. Two small setters store the part type and hosting of the
 * family itself.
 */
#include "library/services.h"

namespace library {

using enum BuiltInParameter;

void is(Draft& d, PartType part) {
  d.document()->get_OwnerFamily()->get_Parameter(FAMILY_CONTENT_PART_TYPE)->Set(int(part));
}

void fits(Draft& d, FamilyHostingBehavior to) {
  d.document()->get_OwnerFamily()->get_Parameter(FAMILY_HOSTING_BEHAVIOR)->Set(int(to));
}

// The direction must lie along an axis, as the stub gets its thickness only where out is exactly
// 0. With out = (0, 0, 1), across = 1 and the origin, it spans -0.5 to 0.5 in x and y and 0 to
// length in z.
static Ref<Extrusion> stub(Draft& d, const XYZ& at, const XYZ& out, double across) {
  const double half = across / 2, length = d.size(2, 50);
  const auto reach = [&](double way) { return way == 0 ? half : 0; };
  const XYZ aside(reach(out.get_X()), reach(out.get_Y()), reach(out.get_Z())), end = at + out * length;
  const XYZ a = at - aside, b = end + aside;
  // With a negative direction b lies below a, so the corners are sorted for the block.
  const auto least = [](double x, double y) { return std::min(x, y); };
  const auto most = [](double x, double y) { return std::max(x, y); };
  const auto made = d.block({least(a.get_X(), b.get_X()), least(a.get_Y(), b.get_Y()), least(a.get_Z(), b.get_Z())},
                            {most(a.get_X(), b.get_X()), most(a.get_Y(), b.get_Y()), most(a.get_Z(), b.get_Z())});
  const Draft::Parameter own = d.parameter("Material");
  d.drive(made, MATERIAL_ID_PARAM, own ? own : d.parameter("Cupboard material"));
  return made;
}

constexpr int kPreset = 1;  // of the ways in which a flow is known

Ref<Mechanical::DuctConnector> join(Draft& d, const Ref<Element>& form, const XYZ& out, const Air& air, double inches,
                                    double millimetres) {
  const auto made = d.create()->NewDuctConnector(d.face(form, out), air.carries);
  const auto set = [&](BuiltInParameter id, auto value) { made->get_Parameter(id)->Set(value); };
  set(CONNECTOR_PROFILE_TYPE, int(ConnectorProfileType::RoundProfile));
  set(CONNECTOR_RADIUS, d.size(inches, millimetres) / 2);
  set(QYN_DUCT_FLOW_DIRECTION_PARAM, int(air.flows));
  // Feet a minute become feet a second: 600 gives 10. With 0 the connector keeps the configuration
  // it was made with.
  if (air.cubicFeetAMinute > 0) {
    set(QYN_DUCT_FLOW_CONFIGURATION_PARAM, kPreset);
    set(QYN_DUCT_FLOW_PARAM, air.cubicFeetAMinute / 60);
  }
  return made;
}
Ref<Mechanical::DuctConnector> join(Draft& d, const XYZ& at, const XYZ& out, const Air& air, double inches,
                                    double millimetres) {
  return join(d, stub(d, at, out, d.size(inches, millimetres)), out, air, inches, millimetres);
}
Ref<Plumbing::PipeConnector> join(Draft& d, const XYZ& at, const XYZ& out, const Water& water, double inches,
                                  double millimetres) {
  const double across = d.size(inches, millimetres);
  const auto made = d.create()->NewPipeConnector(d.face(stub(d, at, out, across), out), water.carries);
  const auto set = [&](BuiltInParameter id, auto value) { made->get_Parameter(id)->Set(value); };
  set(CONNECTOR_RADIUS, across / 2);
  set(QYN_PIPE_FLOW_DIRECTION_PARAM, int(water.flows));
  // A gallon has 231 cubic inches and a cubic foot 1728, so 10 gallons a minute are about 0.0223
  // cubic feet a second. A given flow goes before fixture units, which are then ignored.
  if (water.gallonsAMinute > 0) {
    set(QYN_PIPE_FLOW_CONFIGURATION_PARAM, kPreset);
    set(QYN_PIPE_FLOW_PARAM, water.gallonsAMinute * 231 / 1728 / 60);
  } else if (water.fixtureUnits > 0) {
    constexpr int kByDemand = 3;
    set(QYN_PIPE_FLOW_CONFIGURATION_PARAM, kByDemand);
    set(QYN_PIPE_FIXTURE_UNITS_PARAM, water.fixtureUnits);
  }
  return made;
}

}  // namespace library
