/*
 * Finds the part of an analytical model that a support can hold, stores it together with the
 * freedoms, and draws the support there. The kind decides how many freedoms count: six at a point,
 * four along a line, three over a surface. Presets such as pinned are not stored; they are read
 * off the freedoms and written back into them. The properties at the end offer the same data under
 * separate parameters for each kind, with spring moduli shared between the kinds.
 */
#include "engine/loads/BoundaryConditions.h"
#include "engine/elements/Properties.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;
using enum TranslationRotationValue;

// The first step of the path must be an analytical model that knows the referenced part; otherwise
// there is no host.
std::optional<LoadHost> BoundaryConditions::findHost(const ADocument& document, const geo::Reference& reference,
                                                     BoundaryConditionsType kind) {
  const auto* model = reference.path.empty() ? nullptr : document.find<AnalyticalModel>(reference.path[0]);
  const std::optional<AnalyticalModel::Part> part = model ? model->findPart(reference) : std::nullopt;
  if (!part) return {};
  // An end of a curve counts as a point, so a line support is refused there although the model has
  // a curve. An area looks only at the model, which must be neither a point nor a line.
  const bool isPoint = part->end >= 0 || model->isPoint(), isSurface = !model->isPoint() && !model->isLine();
  const bool fits = kind == BoundaryConditionsType::Point  ? isPoint
                    : kind == BoundaryConditionsType::Line ? !isPoint
                                                           : isSurface;
  return fits ? std::optional(LoadHost{model->id(), *part}) : std::nullopt;
}

// Takes an analytical model itself or an element that has one, and then applies the same rules as
// above to its whole curve.
std::optional<LoadHost> BoundaryConditions::findHost(const Element& host, BoundaryConditionsType kind) {
  const auto* own = cast<AnalyticalModel>(&host);
  const AnalyticalModel* model = own ? own : AnalyticalModel::of(host);
  const std::optional<geo::Reference> all = model ? model->getReference(AnalyticalCurveSelector::WholeCurve)
                                                  : std::nullopt;
  return all ? findHost(host.document(), *all, kind) : std::nullopt;
}

// Checks nothing itself, so host should come from findHost for the same kind. Needs an open
// transaction.
ElementId BoundaryConditions::create(ADocument& document, const LoadHost& host, BoundaryConditionsType kind,
                                     const Freedoms& freedoms) {
  const auto made = document.add<BoundaryConditions>();
  made->hostId = host.modelId;
  made->hostCurve = host.part.curve;
  made->hostEnd = host.part.end;
  made->kind = kind;
  made->freedoms = freedoms;
  return made->id();
}

bool BoundaryConditions::isEnabled() const {
  const AnalyticalModel* host = getHost();
  return host && host->isEnabled();
}

// On failure the load associated before stays.
Err BoundaryConditions::associate(ElementId load) {
  if (!document().find<LoadBase>(load)) return Err::Failed;
  loadId = load;
  return Err::None;
}

geo::RepPtr BoundaryConditions::getGeometry() const {
  const AnalyticalModel* host = getHost();
  if (!host) return nullptr;
  geo::Rep rep;
  // A host that is a point settles it, whatever the kind or the stored curve.
  if (const std::optional<Vec> point = host->getPoint()) rep.nodes.push_back({.shape = *point});
  else if (kind == BoundaryConditionsType::Area)
    for (const geo::CurveLoop& loop : host->getOutline())
      for (const Curve& c : loop.curves) rep.nodes.push_back({.shape = c});
  else if (const std::vector<Curve> all = host->getCurves(AnalyticalCurveType::ActiveCurves);
           hostCurve >= 0 && std::size_t(hostCurve) < all.size()) {
    const Curve& on = all[std::size_t(hostCurve)];
    if (kind == BoundaryConditionsType::Line) rep.nodes.push_back({.shape = on});
    else rep.nodes.push_back({.shape = hostEnd == 1 ? on.to() : on.from()});
  }
  int number = 0;
  // Numbered from 1 in the order drawn, so that a reference can tell the curves apart.
  for (geo::Node& n : rep.nodes) n.origin = {{}, ++number, 0, geo::Role::curve};
  return rep.nodes.empty() ? nullptr : std::make_shared<const geo::Rep>(std::move(rep));
}

// --- the usual ones

// A bit for each freedom that is released: the rotations of what is pinned, and for a roller the way along the ground.
static int releasedBy(SupportState state) {
  return state == SupportState::Fixed ? 0 : state == SupportState::Pinned ? 0b111000 : 0b111011;
}

// Compares the released freedoms, as bits, with each preset cut down to the freedoms this kind
// has. For a line the mask is 0b1111, so a roller is 0b111011 & 0b1111 = 0b1011. Over an area the
// mask 0b111 leaves 0 of pinned, the same as fixed, and fixed is found first. One spring is enough
// to make it User.
SupportState BoundaryConditions::getState() const {
  int released = 0;
  for (int i = 0; i < getFreedomCount(); ++i) {
    if (freedoms.at(i).value == Spring) return SupportState::User;
    released |= int(freedoms.at(i).value == Release) << i;
  }
  for (const SupportState s : {SupportState::Fixed, SupportState::Pinned, SupportState::Roller})
    if (released == (releasedBy(s) & ((1 << getFreedomCount()) - 1))) return s;
  return SupportState::User;
}
void BoundaryConditions::setState(SupportState state) {
  if (state == SupportState::User) return;  // it says nothing of how it is held
  // Bit i of the mask decides freedom i: for pinned, 0 to 2 become fixed and 3 to 5 released. The
  // whole Freedom is replaced, so its modulus goes back to 0. Freedoms beyond the count of this
  // kind are left as they are.
  for (int i = 0; i < getFreedomCount(); ++i) freedoms.at(i) = {releasedBy(state) >> i & 1 ? Release : Fixed};
}

// Gives nothing for the other kinds, so of the three preset parameters only the one for the
// element's own kind has a value.
template<BoundaryConditionsType kind> static std::optional<SupportState> stateOf(const BoundaryConditions& e) {
  return e.kind == kind ? std::optional(e.getState()) : std::nullopt;
}
template<BoundaryConditionsType kind, int number>
static std::optional<TranslationRotationValue> valueOf(const BoundaryConditions& e) {
  return e.kind == kind ? std::optional(e.freedoms.at(number).value) : std::nullopt;
}
template<int number> static void setValue(BoundaryConditions& e, TranslationRotationValue to) {
  e.freedoms.at(number).value = to;
}
// Asks for the count and not the kind, because one spring parameter serves all three: number 3 has
// a value at a point or along a line, but not over an area.
template<int number> static std::optional<double> modulusOf(const BoundaryConditions& e) {
  return number < e.getFreedomCount() ? std::optional(e.freedoms.at(number).modulus) : std::nullopt;
}
template<int number> static void setModulus(BoundaryConditions& e, double to) {
  // Written as a negation so that NaN, which fails every comparison, is refused too.
  if (!(to >= 0)) throw ArgumentOutOfRangeException("value", "A spring has a modulus of zero or more.");
  e.freedoms.at(number).modulus = to;
}

void BoundaryConditions::properties(Properties<BoundaryConditions>& p) {
  using enum BuiltInParameter;
  constexpr auto Point = BoundaryConditionsType::Point, Line = BoundaryConditionsType::Line,
                 Area = BoundaryConditionsType::Area;
  p.add<&BoundaryConditions::kind>(BOUNDARY_CONDITIONS_TYPE);
  p.add<&stateOf<Point>, &BoundaryConditions::setState>(BOUNDARY_PARAM_PRESET);
  p.add<&stateOf<Line>, &BoundaryConditions::setState>(BOUNDARY_PARAM_PRESET_LINEAR);
  p.add<&stateOf<Area>, &BoundaryConditions::setState>(BOUNDARY_PARAM_PRESET_AREA);
  // The number arrives as a type, since it has to be a constant to serve as a template argument.
  const auto add = [&]<int n>(std::integral_constant<int, n>, BuiltInParameter point, BuiltInParameter spring) {
    p.add<&valueOf<Point, n>, &setValue<n>>(point);
    p.add<&modulusOf<n>, &setModulus<n>>(spring);
  };
  add(std::integral_constant<int, 0>(), BOUNDARY_RESTRAINT_X, BOUNDARY_X_TRANSLATION_SPRING);
  add(std::integral_constant<int, 1>(), BOUNDARY_RESTRAINT_Y, BOUNDARY_Y_TRANSLATION_SPRING);
  add(std::integral_constant<int, 2>(), BOUNDARY_RESTRAINT_Z, BOUNDARY_Z_TRANSLATION_SPRING);
  add(std::integral_constant<int, 3>(), BOUNDARY_RESTRAINT_ROT_X, BOUNDARY_X_ROTATION_SPRING);
  add(std::integral_constant<int, 4>(), BOUNDARY_RESTRAINT_ROT_Y, BOUNDARY_Y_ROTATION_SPRING);
  add(std::integral_constant<int, 5>(), BOUNDARY_RESTRAINT_ROT_Z, BOUNDARY_Z_ROTATION_SPRING);
  // Four for a line and three for an area, in step with getFreedomCount; a change there needs one
  // here. Their springs are already covered by the calls above.
  p.add<&valueOf<Line, 0>, &setValue<0>>(BOUNDARY_LINEAR_RESTRAINT_X);
  p.add<&valueOf<Line, 1>, &setValue<1>>(BOUNDARY_LINEAR_RESTRAINT_Y);
  p.add<&valueOf<Line, 2>, &setValue<2>>(BOUNDARY_LINEAR_RESTRAINT_Z);
  p.add<&valueOf<Line, 3>, &setValue<3>>(BOUNDARY_LINEAR_RESTRAINT_ROT_X);
  p.add<&valueOf<Area, 0>, &setValue<0>>(BOUNDARY_AREA_RESTRAINT_X);
  p.add<&valueOf<Area, 1>, &setValue<1>>(BOUNDARY_AREA_RESTRAINT_Y);
  p.add<&valueOf<Area, 2>, &setValue<2>>(BOUNDARY_AREA_RESTRAINT_Z);
}

}  // namespace Vantrel::Engine
