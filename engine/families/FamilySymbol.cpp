#include "engine/families/FamilySymbol.h"
#include "engine/categories/Category.h"
#include "engine/document/ADocument.h"
#include "engine/families/Family.h"
#include "engine/families/shape.h"
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

ElementId FamilySymbol::getCategoryId() const { return document().at<Family>(familyId).category; }

std::string FamilySymbol::getFamilyName() const { return document().at<Family>(familyId).name; }

bool FamilySymbol::isNamedAmong(const Element& other) const {
  const auto* symbol = cast<FamilySymbol>(&other);
  return symbol && symbol->familyId == familyId;
}

Err FamilySymbol::setTagNotes(const Arr<TagNote>& rows) {
  for (const TagNote& row : rows)
    if (!getParamDef(document(), row.parameterId)) return Err::Failed;
  tagNotes = rows;
  return Err::None;
}

void FamilySymbol::regenerate(ADocument& document) const {
  reps_.clear();
  if (const auto* family = document.find<Family>(familyId)) family->recalcFormulas(*this);
}

ParameterValue FamilySymbol::getValue(ElementId parameterId) const {
  if (parameterId.get_IntegerValue() < 0) return getParameterValue(*this, parameterId);
  const auto own = boundParameters->find(parameterId);
  return own == boundParameters->end() ? ParameterValue() : own->second;
}
void FamilySymbol::setValue(ElementId parameterId, const ParameterValue& value) const {
  if (almostEqual(getValue(parameterId), value)) return;
  const double* number = std::get_if<double>(&value);
  const bool good = parameterId.get_IntegerValue() < 0 ? setParameterValue(*this, parameterId, value) == Err::None
                                                       : !number || std::isfinite(*number);
  if (!good) throw InvalidOperationException("A parameter of the family cannot have this value.");
  if (parameterId.get_IntegerValue() >= 0)
    document().edit(*this)->boundParameters.change([&](auto& values) { values[parameterId] = value; });
}

// In plans a door stands open, and an arc shows the way of its leaf.
static void addDoorSymbol(geo::Rep& rep, const FamilySymbol& door, double face) {
  const auto styled = [&](BuiltInCategory subcategory) {
    const auto category = Category::find(door.document(), subcategory);
    const GStyleElem* style = category ? category->getGStyle(GraphicsStyleType::Projection) : nullptr;
    return style ? style->id() : ElementId();
  };
  const double hinge = -door.width / 2, leaf = door.thickness;
  const ElementId panel = styled(BuiltInCategory::OST_DoorsPanelProjection),
                  opening = styled(BuiltInCategory::OST_DoorsOpeningProjection);
  const auto add = [&](const geo::Curve& curve, ElementId style) {
    rep.symbols.push_back({.shape = curve, .style = style, .sides = geo::kInPlans});
  };
  const geo::Vec corners[]{
      {hinge, face, 0}, {hinge + leaf, face, 0}, {hinge + leaf, face + door.width, 0}, {hinge, face + door.width, 0}};
  for (std::size_t i = 0; i < 4; ++i) add(geo::Curve::line(corners[i], corners[(i + 1) % 4]), panel);
  add(geo::Curve::arc({{hinge, face, 0}}, door.width, 0, geo::kPi / 2), opening);
  rep.nodes[0].sides = geo::kFromAll & ~geo::kInPlans;
}

static geo::RepPtr frameOf(const FamilySymbol& titleBlock) {  // the edges of the paper
  const double u = titleBlock.width, v = titleBlock.height;
  const geo::Vec corners[]{{0, 0, 0}, {u, 0, 0}, {u, v, 0}, {0, v, 0}};
  auto rep = std::make_shared<geo::Rep>();
  for (std::size_t i = 0; i < 4; ++i)
    rep->nodes.push_back({.shape = geo::Curve::line(corners[i], corners[(i + 1) % 4])});
  return rep;
}

geo::RepPtr FamilySymbol::getRep(double hostWidth) const {
  geo::RepPtr& known = reps_[hostWidth];
  if (!known && document().at<Family>(familyId).definition) known = hostWidth == 0 ? shapeOf(*this) : getRep();
  if (!known && getCategoryId() == ElementId(BuiltInCategory::OST_TitleBlocks)) known = frameOf(*this);
  if (!known && !document().at<Family>(familyId).is2d()) {
    const double x = width / 2, y = thickness / 2;
    const geo::Vec foot[]{{-x, -y, 0}, {x, -y, 0}, {x, y, 0}, {-x, y, 0}};
    const geo::SolidPtr panel = geo::extrude(std::array{geo::CurveLoop::polygon(foot, id())}, {0, 0, 1}, height);
    auto rep = std::make_shared<geo::Rep>(geo::Rep{{geo::Node{panel}}});
    if (getCategoryId() == ElementId(BuiltInCategory::OST_Doors)) addDoorSymbol(*rep, *this, hostWidth / 2);
    known = rep;
  }
  return known;
}

}  // namespace Vantrel::Engine
