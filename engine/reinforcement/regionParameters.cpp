// The layers of areas and the bars of paths as parameters. They have other names in floors and in walls.
#include "engine/elements/Properties.h"
#include "engine/reinforcement/Region.h"
#include "engine/sketches/Sketch.h"
#include "engine/slabs/Floor.h"
#include "engine/units/UnitsElem.h"
#include "engine/units/values.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

// Other takes in every host that is neither a Floor nor a VWall. Areas have names of their own for
// it, while paths treat it like a floor.
enum class HostKind { Floor, Wall, Other };
static HostKind kindOf(const ReinforcementRegion& region) {
  const Element* host = region.document().find(region.hostId);
  return cast<Floor>(host) ? HostKind::Floor : cast<VWall>(host) ? HostKind::Wall : HostKind::Other;
}

// What is no such type changes nothing, and is refused.
template<class T> static void nameType(const Element& by, ElementId& named, ElementId id) {
  // A negative id is taken without a lookup. Another id must be found in the document as a T, or
  // named keeps the value it had. The element in by only lends its document.
  if (id.get_IntegerValue() < 0 || by.document().find<T>(id)) named = id;
}

// --- the layers of areas

template<HostKind kind, int number, auto member> static auto getOfLayer(const AreaReinforcement& area) {
  // The host decides which name answers: layer 0 of an area in a floor has a value as TOP_DIR_1,
  // and an empty optional as FRONT_DIR_1. In a wall it is the other way round.
  return kindOf(area) == kind ? std::optional(area.getLayer(number).*member) : std::nullopt;
}
// Works on a copy: the layer is read whole, one member is changed, and the whole goes back through
// setLayer, so the other members keep their values.
template<int number, auto member> static void setOfLayer(AreaReinforcement& area, auto value) {
  RegionLayer layer = area.getLayer(number);
  // Ids have to pass the check of nameType, plain values are stored as they come. The test is made
  // at compile time because nameType would not compile for a bool or a double. It relies on value
  // being taken by value, so that its type is exactly ElementId.
  if constexpr (std::is_same_v<decltype(value), ElementId>) nameType<RebarBarType>(area, layer.*member, value);
  else layer.*member = value;
  // Also runs when the type was refused. The layer then goes back as it was read.
  area.setLayer(number, layer);
}
// As getOfLayer, but one step deeper: the hook of a layer is kept in its end.
template<HostKind kind, int number, auto member> static auto getOfHook(const AreaReinforcement& area) {
  return kindOf(area) == kind ? std::optional(area.getLayer(number).end.*member) : std::nullopt;
}
// The same reading, changing and writing back as in setOfLayer. An id has to be a RebarHookType
// here, not a RebarBarType.
template<int number, auto member> static void setOfHook(AreaReinforcement& area, auto value) {
  RegionLayer layer = area.getLayer(number);
  if constexpr (std::is_same_v<decltype(value), ElementId>) nameType<RebarHookType>(area, layer.end.*member, value);
  else layer.end.*member = value;
  area.setLayer(number, layer);
}

// Gives the name of the type alone, or the name, " @ " and the spacing in the length units of the
// document. If the type is not found the text is empty, whatever the spacing.
static std::string describe(const ADocument& document, ElementId typeId, double spacing, bool withSpacing) {
  const auto* type = document.find<RebarBarType>(typeId);
  if (!type) return {};
  return withSpacing ? type->name + " @ " + formatValue(Tarsil::DB::UnitType::UT_Length, getAUnits(document), spacing)
                     : type->name;
}
// Layers: a bit for each. Equal ones are told once.
static std::string describe(const AreaReinforcement& area, unsigned layers, bool withSpacing) {
  // Pairs in a vector rather than a map, so that the texts stay in the order in which their layers
  // first appear.
  std::vector<std::pair<std::string, int>> all;
  for (int i = 0; i < AreaReinforcement::kLayers; ++i) {
    const RegionLayer layer = area.getLayer(i);
    // The shift binds tighter than the &: for 0b0101 the layers 0 and 2 pass, 1 and 3 do not. A
    // layer that is switched off is left out even if its bit is set.
    if (!(layers >> i & 1) || !layer.isOn) continue;
    // The spacing is told only where the rule is MaximumSpacing. Under another rule two layers of
    // the same type count as equal, however their spacings differ.
    const std::string text = describe(area.document(), layer.barTypeId, layer.spacing,
                                      withSpacing && area.rule == RebarLayoutRule::MaximumSpacing);
    // Layers are compared by their finished text, so spacings that are formatted alike fall
    // together.
    const auto same = std::find_if(all.begin(), all.end(), [&](const auto& known) { return known.first == text; });
    if (same == all.end()) all.emplace_back(text, 1);
    else ++same->second;
  }
  std::string summary;
  // If layers 0 and 2 give "A" and layer 1 gives "B", all holds (A, 2) and (B, 1), and the summary
  // is "2 layers of A, B".
  for (const auto& [text, count] : all) {
    if (!summary.empty()) summary += ", ";
    summary += count > 1 ? std::to_string(count) + " layers of " + text : text;
  }
  return summary;
}
// Turns the mask and the flag into template arguments, so that what is left is a getter that takes
// the area alone, as p.add needs it.
template<unsigned layers, bool withSpacing> static std::string describe(const AreaReinforcement& area) {
  return describe(area, layers, withSpacing);
}

// Ties getters and setters to built-in parameters. Macros do it because the names of the
// parameters are pasted together from pieces, which a template cannot do.
void AreaReinforcement::properties(Properties<AreaReinforcement>& p) {
// Four parameters for one layer: whether it is on, its bar type, its spacing and its number of
// lines. The lambdas fix the type of the value, since setOfLayer takes it as auto and chooses its
// branch by it. The last line has no semicolon, as the use of the macro brings it.
#define LAYER(kind, layer, name)                                                                            \
  p.add<getOfLayer<HostKind::kind, layer, &RegionLayer::isOn>, [](AreaReinforcement& a, bool v) {           \
    setOfLayer<layer, &RegionLayer::isOn>(a, v);                                                            \
  }>(REBAR_SYSTEM_ACTIVE_##name);                                                                           \
  p.add<getOfLayer<HostKind::kind, layer, &RegionLayer::barTypeId>, [](AreaReinforcement& a, ElementId v) { \
    setOfLayer<layer, &RegionLayer::barTypeId>(a, v);                                                       \
  }>(REBAR_SYSTEM_BAR_TYPE_##name);                                                                         \
  p.add<getOfLayer<HostKind::kind, layer, &RegionLayer::spacing>, [](AreaReinforcement& a, double v) {      \
    setOfLayer<layer, &RegionLayer::spacing>(a, v);                                                         \
  }>(REBAR_SYSTEM_SPACING_##name);                                                                          \
  p.add<getOfLayer<HostKind::kind, layer, &RegionLayer::number>, [](AreaReinforcement& a, int v) {          \
    setOfLayer<layer, &RegionLayer::number>(a, v);                                                          \
  }>(REBAR_SYSTEM_NUMBER_OF_LINES_##name)
// Two parameters for the hook of a layer, its type and the side to which it turns. They are apart
// from LAYER because they are not given for the host kind Other.
#define HOOKS(kind, layer, name)                                                                       \
  p.add<getOfHook<HostKind::kind, layer, &BarEnd::hookTypeId>, [](AreaReinforcement& a, ElementId v) { \
    setOfHook<layer, &BarEnd::hookTypeId>(a, v);                                                       \
  }>(REBAR_SYSTEM_HOOK_TYPE_##name);                                                                   \
  p.add<getOfHook<HostKind::kind, layer, &BarEnd::isTurnedOut>, [](AreaReinforcement& a, bool v) {     \
    setOfHook<layer, &BarEnd::isTurnedOut>(a, v);                                                      \
  }>(REBAR_SYSTEM_HOOK_ORIENT_##name)
  // The number of a layer holds both face and direction: 0 and 1 are at the top, 2 and 3 at the
  // bottom, and the even ones run in direction 1. The masks of the summaries below rest on the
  // same order.
  LAYER(Floor, 0, TOP_DIR_1);
  LAYER(Floor, 1, TOP_DIR_2);
  LAYER(Floor, 2, BOTTOM_DIR_1);
  LAYER(Floor, 3, BOTTOM_DIR_2);
  // The same four layers under the names for walls: what is top in a floor is front here, and
  // bottom is back.
  LAYER(Wall, 0, FRONT_DIR_1);
  LAYER(Wall, 1, FRONT_DIR_2);
  LAYER(Wall, 2, BACK_DIR_1);
  LAYER(Wall, 3, BACK_DIR_2);
  // Without these rows an area whose host is neither floor nor wall would show no layers, as the
  // getters above give nothing for it.
  LAYER(Other, 0, TOP_DIR_1_GENERIC);
  LAYER(Other, 1, TOP_DIR_2_GENERIC);
  LAYER(Other, 2, BOTTOM_DIR_1_GENERIC);
  LAYER(Other, 3, BOTTOM_DIR_2_GENERIC);
  // The layer numbers must be the same as in the LAYER rows of the same name, or a hook would be
  // set on another layer than its bars.
  HOOKS(Floor, 0, TOP_DIR_1);
  HOOKS(Floor, 1, TOP_DIR_2);
  HOOKS(Floor, 2, BOTTOM_DIR_1);
  HOOKS(Floor, 3, BOTTOM_DIR_2);
  HOOKS(Wall, 0, FRONT_DIR_1);
  HOOKS(Wall, 1, FRONT_DIR_2);
  HOOKS(Wall, 2, BACK_DIR_1);
  HOOKS(Wall, 3, BACK_DIR_2);
#undef LAYER
#undef HOOKS
// Two parameters for one mask, with and without spacing. They have a getter and no setter. The
// name is pasted into the middle, so it has to end in an underscore unless it is empty.
#define SUMMARY(layers, name)                                                     \
  p.add<describe<layers, true>>(REBAR_SYSTEM_LAYER_SUMMARY_##name##WITH_SPACING); \
  p.add<describe<layers, false>>(REBAR_SYSTEM_LAYER_SUMMARY_##name##NO_SPACING)
  // The empty name gives REBAR_SYSTEM_LAYER_SUMMARY_WITH_SPACING and its partner with NO_SPACING,
  // for all four layers together.
  SUMMARY(0b1111, );
  // Bits 0 and 2: direction 1 of both faces. The next mask has bits 1 and 3, direction 2.
  SUMMARY(0b0101, DIR_1_);
  SUMMARY(0b1010, DIR_2_);
  // Single layers. Summaries do not ask for the kind of host, so in a wall the one named TOP_DIR_1
  // tells of the front layer.
  SUMMARY(0b0001, TOP_DIR_1_);
  SUMMARY(0b0010, TOP_DIR_2_);
  SUMMARY(0b0100, BOTTOM_DIR_1_);
  SUMMARY(0b1000, BOTTOM_DIR_2_);
#undef SUMMARY
}

// --- the hooks that a line gives to the bars that end there

static HostKind kindOf(const ReinforcementCurve& curve) {
  // A curve knows its host by way of its sketch: the user of the sketch is the region, and the
  // region has the host. If the sketch or the region is not found the kind is Other, and the
  // getters below then give nothing.
  const auto* sketch = curve.document().find<SketchBase>(curve.sketchId);
  const auto* region = sketch ? curve.document().find<ReinforcementRegion>(sketch->userId) : nullptr;
  return region ? kindOf(*region) : HostKind::Other;
}
template<HostKind kind, int layer, auto member> static auto getOfEnd(const ReinforcementCurve& curve) {
  // A curve that does not override has no values of its own to show, even if its host is of the
  // right kind.
  const bool has = curve.overrides && kindOf(curve) == kind;
  return has ? std::optional(curve.getEnd(layer).*member) : std::nullopt;
}
// As setOfHook, with the end that the curve keeps for this layer. A refused type leaves that end
// as it was.
template<int layer, auto member> static void setOfEnd(ReinforcementCurve& curve, auto value) {
  BarEnd end = curve.getEnd(layer);
  if constexpr (std::is_same_v<decltype(value), ElementId>) nameType<RebarHookType>(curve, end.*member, value);
  else end.*member = value;
  curve.setEnd(layer, end);
}
// A curve takes the same hook parameters as the whole area, but they read and write its own ends.
void ReinforcementCurve::properties(Properties<ReinforcementCurve>& p) {
#define END_HOOK(kind, layer, name)                                                                    \
  p.add<getOfEnd<HostKind::kind, layer, &BarEnd::hookTypeId>, [](ReinforcementCurve& c, ElementId v) { \
    setOfEnd<layer, &BarEnd::hookTypeId>(c, v);                                                        \
  }>(REBAR_SYSTEM_HOOK_TYPE_##name);                                                                   \
  p.add<getOfEnd<HostKind::kind, layer, &BarEnd::isTurnedOut>, [](ReinforcementCurve& c, bool v) {     \
    setOfEnd<layer, &BarEnd::isTurnedOut>(c, v);                                                       \
  }>(REBAR_SYSTEM_HOOK_ORIENT_##name)
  // Layer numbers and names pair up as in the area. There are no rows for Other, as there are none
  // for the hooks of areas.
  END_HOOK(Floor, 0, TOP_DIR_1);
  END_HOOK(Floor, 1, TOP_DIR_2);
  END_HOOK(Floor, 2, BOTTOM_DIR_1);
  END_HOOK(Floor, 3, BOTTOM_DIR_2);
  END_HOOK(Wall, 0, FRONT_DIR_1);
  END_HOOK(Wall, 1, FRONT_DIR_2);
  END_HOOK(Wall, 2, BACK_DIR_1);
  END_HOOK(Wall, 3, BACK_DIR_2);
#undef END_HOOK
}

// --- paths

template<auto bar, auto member> static auto getOfBar(const PathReinforcement& path) { return path.*bar.*member; }
// Goes down three members, as path.primary.start.hookTypeId, each given as a member pointer.
template<auto bar, auto end, auto member> static auto getOfBarEnd(const PathReinforcement& path) {
  return path.*bar.*end.*member;
}
// Paths know two sets of names, for walls and for all else. Both sides of the comparison ask
// whether it is a wall, so a host of kind Other agrees with Floor and shows the SLAB names. In a
// wall those are empty.
template<HostKind kind, auto bar, auto end> static std::optional<bool> isTurnedOut(const PathReinforcement& path) {
  return (kindOf(path) == HostKind::Wall) == (kind == HostKind::Wall) ? std::optional((path.*bar.*end).isTurnedOut)
                                                                      : std::nullopt;
}
// One field under two names, chosen by the same test as in isTurnedOut.
template<HostKind kind> static std::optional<bool> getFaceOf(const PathReinforcement& path) {
  return (kindOf(path) == HostKind::Wall) == (kind == HostKind::Wall) ? std::optional(path.isOpposite) : std::nullopt;
}

// Both bars are told with the spacing of the path, as "A @ s, B @ s". The second is told only if
// the path alternates.
static std::string describe(const PathReinforcement& path) {
  std::string all = describe(path.document(), path.primary.typeId, path.spacing, true);
  if (path.alternates) all += ", " + describe(path.document(), path.alternating.typeId, path.spacing, true);
  return all;
}

// Setters write straight into the fields of the path, where those of areas have to go through
// setLayer.
void PathReinforcement::properties(Properties<PathReinforcement>& p) {
  using P = PathReinforcement;
// Parameters for one of the two bars. SIDES is used here before it is defined, which works because
// a macro is expanded where BAR is used, further down. Both must still be defined there.
#define BAR(bar, number)                                                                                             \
  p.add<getOfBar<&P::bar, &PathBar::typeId>, [](P& r, ElementId v) { nameType<RebarBarType>(r, r.bar.typeId, v); }>( \
      PATH_REIN_TYPE_##number);                                                                                      \
  p.add<getOfBar<&P::bar, &PathBar::length>, [](P& r, double v) { r.bar.length = v; }>(PATH_REIN_LENGTH_##number);   \
  p.add<getOfBarEnd<&P::bar, &PathBar::start, &BarEnd::hookTypeId>, [](P& r, ElementId v) {                          \
    nameType<RebarHookType>(r, r.bar.start.hookTypeId, v);                                                           \
  }>(PATH_REIN_HOOK_TYPE_##number);                                                                                  \
  p.add<getOfBarEnd<&P::bar, &PathBar::end, &BarEnd::hookTypeId>, [](P& r, ElementId v) {                            \
    nameType<RebarHookType>(r, r.bar.end.hookTypeId, v);                                                             \
  }>(PATH_REIN_END_HOOK_TYPE_##number);                                                                              \
  SIDES(bar, number, Floor, SLAB);                                                                                   \
  SIDES(bar, number, Wall, WALL)
// The turning of both ends under the name for one kind of host. A bar gets it twice, as SLAB and
// as WALL, and isTurnedOut lets one of them have a value.
#define SIDES(bar, number, kind, name)                                                                             \
  p.add<isTurnedOut<HostKind::kind, &P::bar, &PathBar::start>, [](P& r, bool v) { r.bar.start.isTurnedOut = v; }>( \
      PATH_REIN_HOOK_ORIENT_##number##_##name);                                                                    \
  p.add<isTurnedOut<HostKind::kind, &P::bar, &PathBar::end>, [](P& r, bool v) { r.bar.end.isTurnedOut = v; }>(     \
      PATH_REIN_END_HOOK_ORIENT_##number##_##name)
  // The bar's number becomes part of the parameter names. The values of the alternating bar can be
  // read even while the path does not alternate, since its getters do not ask.
  BAR(primary, 1);
  BAR(alternating, 2);
#undef SIDES
#undef BAR
  // Both setters write the same isOpposite. Which of the two parameters has a value depends on the
  // host.
  p.add<getFaceOf<HostKind::Floor>, [](P& r, bool v) { r.isOpposite = v; }>(PATH_REIN_FACE_SLAB);
  p.add<getFaceOf<HostKind::Wall>, [](P& r, bool v) { r.isOpposite = v; }>(PATH_REIN_FACE_WALL);
  p.add<&P::getCount>(PATH_REIN_NUMBER_OF_BARS);
  // A lambda, because describe has several overloads and its bare name would not say which is
  // meant.
  p.add<[](const P& r) { return describe(r); }>(PATH_REIN_SUMMARY);
}

}  // namespace Vantrel::Engine
