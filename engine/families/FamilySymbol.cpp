/*
 * Holds what a family type knows, its measures and parameter values, and draws shapes from them on
 * demand. Values are read with getValue and written with setValue; regenerate empties the shape
 * caches and lets the family's formulas run through these two. getShape and getShapeAt both ask
 * getLook for a key and draw only when no shape is kept under it. Const methods that change stored
 * values do so through document().edit, while the caches are mutable and written directly.
 */
#include "engine/families/FamilySymbol.h"
#include "engine/categories/Category.h"
#include "engine/document/ADocument.h"
#include "engine/elements/Properties.h"
#include "engine/families/Family.h"
#include "engine/families/shape.h"
#include "engine/families/trussTypes.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/HostObjAttr.h"
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

ElementId FamilySymbol::getCategoryId() const {  // asked also while changes are taken back: a forged file has no family
  const auto* family = document().find<Family>(familyId);
  return family ? family->category : ElementId(BuiltInCategory::OST_GenericModel);
}

std::string FamilySymbol::getFamilyName() const { return document().at<Family>(familyId).name; }

bool FamilySymbol::isNamedAmong(const Element& other) const {
  const auto* symbol = cast<FamilySymbol>(&other);
  return symbol && symbol->familyId == familyId;
}

Err FamilySymbol::setTagNotes(const Arr<TagNote>& rows) {
  // All rows are tested before any is stored, so one unknown parameter leaves the old rows as they
  // were.
  for (const TagNote& row : rows)
    if (!getParamDef(document(), row.parameterId)) return Err::Failed;
  tagNotes = rows;
  return Err::None;
}

void FamilySymbol::regenerate(ADocument& document) const {
  constexpr double kLargest = 10'000;  // feet: no wall has room for more
  if (std::max({width, height, thickness}) > kLargest)
    throw InvalidOperationException("Nothing that stands in a wall is as large as that.");
  // The keys of these maps hold what an instance adds, not the type's own measures: when width
  // goes from 3 to 4, the key stays the same, and only this clearing keeps the old shape from
  // being found again.
  shapes_.clear(), placed_.clear();
  profile_.reset();
  document.at<Family>(familyId).recalcFormulas([&](ElementId id) { return getValue(id); },
                                               [&](ElementId id, const ParameterValue& value) { setValue(id, value); });
}

// --- its values

ParameterValue FamilySymbol::getValue(ElementId parameterId) const {
  // Length is a field of its own that addMeasure does not register, so it is answered before the
  // general way for negative ids.
  if (parameterId == kLengthParam) return length;
  if (parameterId.get_IntegerValue() < 0) return getParameterValue(*this, parameterId);
  // An id lies in one table or the other, depending on whether the family lets each instance have
  // its own value; sortValues keeps them apart.
  for (const ParameterValues* values : {&boundParameters, &instanceValues})
    if (const auto own = (*values)->find(parameterId); own != (*values)->end()) return own->second;
  return {};
}

struct MeasureField {
  BuiltInParameter id;
  double FamilySymbol::*field;
};
static constexpr MeasureField kWidth{BuiltInParameter::FAMILY_WIDTH_PARAM, &FamilySymbol::width},
    kHeight{BuiltInParameter::FAMILY_HEIGHT_PARAM, &FamilySymbol::height},
    kThickness{BuiltInParameter::FAMILY_THICKNESS_PARAM, &FamilySymbol::thickness};

// Width and height read as absent where the type is fitted, since the place decides them there;
// thickness still counts. Without measures in the family, all three are absent.
template<MeasureField m> static void addMeasure(Properties<FamilySymbol>& p) {
  constexpr auto get = [](const FamilySymbol& type) {
    const bool isMeant = m.field == &FamilySymbol::thickness || !type.isFitted();
    const bool has = isMeant && type.document().at<Family>(type.familyId).hasMeasures();
    return has ? std::optional(type.*m.field) : std::nullopt;
  };
  constexpr auto set = [](FamilySymbol& type, double feet) { type.*m.field = feet; };
  p.add<get, set>(m.id, m.field);
}
void FamilySymbol::properties(Properties<FamilySymbol>& p) {
  addMeasure<kWidth>(p);
  addMeasure<kHeight>(p);
  addMeasure<kThickness>(p);
  constexpr auto madeOf = [](const FamilySymbol& type) {
    return type.document().at<Family>(type.familyId).structMaterialType;
  };
  p.add<madeOf>(BuiltInParameter::STRUCTURAL_MATERIAL_TYPE);
  addTrussProperties(p);
}

// Formulas write what users cannot.
static bool writeMeasure(const FamilySymbol& type, BuiltInParameter id, const ParameterValue& value) {
  static constexpr MeasureField all[]{kWidth, kHeight, kThickness, {kLengthParam, &FamilySymbol::length}};
  const auto m = std::find_if(std::begin(all), std::end(all), [&](const MeasureField& each) { return each.id == id; });
  const double* feet = std::get_if<double>(&value);
  // False covers an id that is no measure, a value that is no double and a size out of limits;
  // setValue turns each of them into an exception.
  if (m == std::end(all) || !feet || !isWithin(Limit::Size, *feet)) return false;
  (*type.document().edit(type)).*m->field = *feet;
  return true;
}
void FamilySymbol::setValue(ElementId parameterId, const ParameterValue& value) const {
  // Formulas run at each regeneration and mostly give what is there already; leaving here spares
  // the document an edit that changes nothing.
  if (almostEqual(getValue(parameterId), value)) return;
  const double* number = std::get_if<double>(&value);
  const bool isBuiltIn = parameterId.get_IntegerValue() < 0;
  // The finite test holds for the family's own parameters too, which have no size limit here.
  // Nothing has been written yet when this throws.
  if ((number && !std::isfinite(*number)) ||
      (isBuiltIn && !writeMeasure(*this, BuiltInParameter(parameterId.get_IntegerValue()), value)))
    throw InvalidOperationException("A parameter of the family cannot have this value.");
  if (isBuiltIn) return;
  const Edit<FamilySymbol> own = document().edit(*this);
  const bool isInstance = document().at<Family>(familyId).isInstanceParam(parameterId);
  (isInstance ? own->instanceValues : own->boundParameters).change([&](auto& values) { values[parameterId] = value; });
}
void FamilySymbol::takeValues(const FamilySymbol& like) const {
  const Edit<FamilySymbol> own = document().edit(*this);
  own->boundParameters = like.boundParameters;
  own->instanceValues = like.instanceValues;
  // Measures are fields and not in the two tables copied above, so they go one by one through
  // setValue, with its limits.
  for (const ElementId id : document().at<Family>(familyId).getBuiltInParamIds()) setValue(id, like.getValue(id));
}
void FamilySymbol::dropValue(ElementId parameterId) const {
  const Edit<FamilySymbol> own = document().edit(*this);
  // Both tables are searched because the caller need not know which one holds it; erasing an id
  // that is absent does nothing.
  for (ParameterValues* values : {&own->boundParameters, &own->instanceValues})
    values->change([&](auto& v) { v.erase(parameterId); });
}
void FamilySymbol::sortValues() const {
  const Family& family = document().at<Family>(familyId);
  // Both new tables are complete before either old one is replaced, as the loop still reads those.
  // Should an id be in both, the value from instanceValues wins, being read last.
  ParameterValues::Value ofType, ofInstances;
  for (const ParameterValues* values : {&boundParameters, &instanceValues})
    for (const auto& [id, value] : **values) (family.isInstanceParam(id) ? ofInstances : ofType)[id] = value;
  const Edit<FamilySymbol> own = document().edit(*this);
  own->boundParameters = ofType;
  own->instanceValues = ofInstances;
}

bool FamilySymbol::isParameterModifiable(ElementId id) const {
  return Parent::isParameterModifiable(id) && !document().at<Family>(familyId).isDeterminedByFormula(id);
}
bool FamilySymbol::hasOwnParameter(ElementId id) const {
  const auto* family = document().find<Family>(familyId);
  return family && family->hasParam(id);
}

// --- what it looks like

// In plans a door stands open into the building, as walls face outwards, and an arc shows the way of its leaf.
static void addDoorSymbol(geo::Rep& rep, const FamilySymbol& door, double face) {
  const auto styled = [&](BuiltInCategory subcategory) {
    const auto category = Category::find(door.document(), subcategory);
    const GStyleElem* style = category ? category->getGStyle(GraphicsStyleType::Projection) : nullptr;
    return style ? style->id() : ElementId();
  };
  // With width 3, thickness 1/6 and a wall 0.5 thick, face is 0.25: the hinge is at x 1.5, the
  // leaf reaches inwards to 1.333, and runs from y -0.25 to -3.25.
  const double hinge = door.width / 2, inner = hinge - door.thickness, front = -face, far = front - door.width;
  const ElementId panel = styled(BuiltInCategory::OST_DoorsPanelProjection),
                  opening = styled(BuiltInCategory::OST_DoorsOpeningProjection);
  const auto add = [&](const geo::Curve& curve, ElementId style) {
    rep.symbols.push_back({.shape = curve, .style = style, .sides = geo::kInPlans});
  };
  const geo::Vec corners[]{{hinge, front, 0}, {inner, front, 0}, {inner, far, 0}, {hinge, far, 0}};
  for (const auto& [from, to] : sidesOf(corners)) add(geo::Curve::line(from, to), panel);
  // Centred on the hinge, a quarter circle from the closed leaf's tip to the open one's: in that
  // example from (-1.5, -0.25) to (1.5, -3.25).
  add(geo::Curve::arc({{hinge, front, 0}}, door.width, geo::kPi, 1.5 * geo::kPi), opening);
  // The solid panel disappears from plans, where the lines above stand for it. It must already be
  // node 0 when this is called.
  rep.nodes[0].sides = geo::kFromAll & ~geo::kInPlans;
}

static geo::RepPtr frameOf(const FamilySymbol& titleBlock) {  // the edges of the paper
  const double u = titleBlock.width, v = titleBlock.height;
  const geo::Vec corners[]{{0, 0, 0}, {u, 0, 0}, {u, v, 0}, {0, v, 0}};
  auto rep = std::make_shared<geo::Rep>();
  for (const auto& [from, to] : sidesOf(corners)) rep->nodes.push_back({.shape = geo::Curve::line(from, to)});
  return rep;
}

// The piece of a host in which the family is drawn becomes as thick as the one in which an instance stands.
static void fitHost(ADocument& definition, double width) {
  definition.each<HostObj>([&](const HostObj& piece) {
    // Only a type with a single layer is fitted: with several, the width alone would not say which
    // of them should give way.
    const auto* type = definition.find<HostObjAttr>(piece.typeId);
    if (type && type->layers.size() == 1) definition.edit(*type)->layers[0].width = width;
  });
}

FamilySymbol::Look FamilySymbol::getLook(double hostWidth, const ParameterValues& own) const {
  const Family& family = document().at<Family>(familyId);
  const bool measuresHost = !family.reportingParams.empty();  // all others are drawn once for all hosts
  // Zero means that the host does not matter, so walls 0.5 and 1 thick share one drawing. A family
  // without a definition keeps the width, because the door symbol starts at half of it.
  Look look{family.definition && !measuresHost ? 0 : hostWidth};
  if (!family.definition || own.isSameAs(instanceValues)) return look;
  const auto compare = [&](ElementId id, const ParameterValue& first) {
    // Leaving them out keeps instances that differ only in derived values on one shape.
    if (family.isReporting(id) || family.isDeterminedByFormula(id)) return;  // they follow from the rest
    if (const auto value = own->find(id); value != own->end() && !almostEqual(value->second, first))
      look.own.emplace_back(id, value->second);
  };
  // Walking the type's table rather than the instance's gives equal values the same order in the
  // key, and passes over ids that the type does not have.
  for (const auto& [id, first] : *instanceValues) compare(id, first);
  compare(kLengthParam, length);
  return look;
}

const SymbolShapePtr& FamilySymbol::getShape(double hostWidth, const ParameterValues& own) const {
  const Look look = getLook(hostWidth, own);
  // A reference into the map, which stays valid while other entries are added but not beyond the
  // clearing in regenerate. If drawing throws, the entry stays null and the next call tries again.
  SymbolShapePtr& known = shapes_[look];
  if (known) return known;
  SymbolShape shape;
  if (document().at<Family>(familyId).definition) {
    shape = drawShape(*this, own, [&](ADocument& definition) {
      if (look.hostWidth > 0) fitHost(definition, look.hostWidth);
    });
  } else if (getCategoryId() == ElementId(BuiltInCategory::OST_TitleBlocks)) shape.rep = frameOf(*this);
  else if (!document().at<Family>(familyId).is2d()) {
    // The panel is centred on the origin in plan and rises from z 0: with the default measures x
    // runs from -1.5 to 1.5, y from -1/12 to 1/12, and z up to 7.
    const double x = width / 2, y = thickness / 2;
    const geo::Vec foot[]{{-x, -y, 0}, {x, -y, 0}, {x, y, 0}, {-x, y, 0}};
    const geo::SolidPtr panel = geo::extrude(std::array{geo::CurveLoop::polygon(foot, id())}, {0, 0, 1}, height);
    auto rep = std::make_shared<geo::Rep>(geo::Rep{{geo::Node{panel}}});
    if (getCategoryId() == ElementId(BuiltInCategory::OST_Doors)) addDoorSymbol(*rep, *this, hostWidth / 2);
    shape.rep = rep;
  }
  return known = std::make_shared<const SymbolShape>(std::move(shape));
}

SymbolShapePtr FamilySymbol::getShapeAt(std::vector<std::int64_t> place, const ParameterValues& own,
                                        FunctionRef<SymbolShape()> make) const {
  // The limit grows with what is still in use, so that sweeps stay rare: if 300 of 1001 entries
  // survive, the next sweep waits until there are more than 1600.
  if (placed_.size() > mostPlaced_) {
    std::erase_if(placed_, [](const auto& known) { return known.second.expired(); });
    mostPlaced_ = 2 * placed_.size() + 1000;
  }
  // No host width goes into this key; what the place contributes must all be in its numbers, or
  // two different shapes would be taken for one.
  Look look = getLook(0, own);
  look.place = std::move(place);
  std::weak_ptr<const SymbolShape>& known = placed_[std::move(look)];
  // The map holds weak pointers only, so a shape lives as long as its users; an expired entry is
  // made anew and reuses its key.
  SymbolShapePtr shape = known.lock();
  if (shape) return shape;
  try {
    known = shape = std::make_shared<const SymbolShape>(make());
  } catch (const geo::GeometryError&) {}  // a sliver of which nothing can be made
  return shape;
}

}  // namespace Vantrel::Engine
