#include "engine/families/shape.h"
#include <set>
#include "engine/categories/Category.h"
#include "engine/connectors/ConnectorElem.h"
#include "engine/demand/ElectricalLoadClassification.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/document/IApplication.h"
#include "engine/document/UndoScope.h"
#include "engine/elements/fieldTypes.h"
#include "engine/elements/shapes.h"
#include "engine/families/Association.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/hosts/HostObj.h"
#include "engine/materials/MaterialElem.h"
#include "engine/parameters/ParamDef.h"

namespace Vantrel::Engine {

constexpr std::size_t kMostPieces = 320'000;  // of a family: nobody draws as many
constexpr std::size_t kPiecesPerSolid = 16;   // a body weighs as much as so many lines or points

namespace {
struct Evaluation {
  const FamilySymbol& type;
  const ParameterValues& own;
  const Family& family;
  ADocument& definition;
  IdMap here{}, inner{};  // from ids in the definition, and back
  std::map<geo::RepPtr, geo::RepPtr> nested{};

  // What the type has is tried in the definition's current type.
  ElementId there(ElementId id) {
    if (id.get_IntegerValue() < 0) return id;
    if (const auto known = inner.find(id); known != inner.end()) return known->second;
    const Element* named = type.document().find(id);
    if (!cast<MaterialElem>(named) && !cast<ElectricalLoadClassification>(named)) return {};
    const ElementId standIn = definition.add(named->getRuntimeClass())->id();  // it is no matter of the family's
    here[standIn] = id;
    return inner[id] = standIn;
  }
  // What is known only there, as a type of a family within this one: the type of the same name says it.
  ParameterValue valueThere(ElementId parameterId) const {
    for (const FamilySymbol* t : definition.users<&FamilySymbol::familyId>(getOwnerFamily(definition)->id()))
      if (t->name == type.name) return t->getValue(parameterId);
    return {};
  }
  void setValues() {
    const auto& settings = *definition.only<FamilyDocumentSettings>();
    const auto* current = definition.find<FamilySymbol>(settings.currentTypeId);
    if (!current) {
      const Edit<FamilySymbol> made = definition.add<FamilySymbol>();
      made->familyId = settings.ownerFamilyId;
      definition.edit(settings)->currentTypeId = made->id();
      current = &*made;
    }
    for (const ElementId id : family.getParamIds()) {
      // What follows from the rest is not tried: it may come of another host, and what is drawn depends on the way
      // there.
      const bool follows = family.isReporting(id) || family.isDeterminedByFormula(id);
      const auto instances = follows ? own->end() : own->find(id);
      ParameterValue value = instances == own->end() ? type.getValue(id) : instances->second;
      if (auto* element = std::get_if<ElementId>(&value)) {
        *element = there(*element);
        if (*element == ElementId() && getParamDef(type.document(), id)->type == ParameterType::FamilyType)
          value = valueThere(there(id));
      }
      if (const ElementId inner = there(id); !(inner == ElementId()) && value.index() != 0)
        current->setValue(inner, value);
    }
  }

  // Whether a dimension would have to be shorter than nothing, or cannot hold what it should. Then nobody knows where
  // anything belongs. What is open in a wall stays so.
  bool hasImpossibleMeasure() {
    for (const ElementId id : definition.unfinished())
      if (const Element* e = definition.find(id); isDimension(*e) && e->getNoted().size() > 1) return true;
    for (const ElementId id : family.getParamIds()) {
      const ElementId inner = there(id);
      const ParameterValue value = getCurrentType(definition)->getValue(inner);
      const double* length = std::get_if<double>(&value);
      bool isMeasure = false;
      if (length && *length < 0)
        definition.elements().eachUser(inner,
                                       [&](const Element& user, const Field&) { isMeasure |= isDimension(user); });
      if (isMeasure) return true;
    }
    return false;
  }

  static bool isDimension(const Element& e) { return e.getCategoryId() == BuiltInCategory::OST_Dimensions; }
  void addAllMadeOf(ElementId id, std::set<ElementId>& all) const {
    const Element* e = definition.find(id);
    if (!e || !all.insert(id).second) return;
    for (const Field& link : e->getRuntimeClass().shapes)
      link.eachId(*e, [&](ElementId made) { addAllMadeOf(made, all); });
  }
  // What follows a value that it cannot have, as the end of an extrusion, the radius of an outline or the number of an
  // array.
  std::set<ElementId> findUnfit() const {
    std::set<ElementId> unfit;
    for (const ElementId id : definition.unfinished()) {
      const Element* follower = definition.find(id);
      if (isDimension(*follower))
        for (const geo::Reference& arc : follower->getNoted()) addAllMadeOf(arc.path[0], unfit);
      if (!follower->getRuntimeClass().internal) continue;
      for (const Field& f : follower->getRuntimeClass().links)
        if (f.role().dies)
          f.eachId(*follower, [&](ElementId driven) {
            unfit.insert(driven);
            for (const ElementId member : definition.at<Element>(driven).getMemberIds()) unfit.insert(member);
          });
    }
    return unfit;
  }

  ElementId styleHere(ElementId id) const {
    const auto* style = definition.find<GStyleElem>(id);
    if (!style) return {};
    const bool isBuiltIn = style->styledCategoryId.get_IntegerValue() < 0;
    const auto category = Category::find(type.document(),
                                         isBuiltIn ? style->styledCategoryId : idHere(style->styledCategoryId));
    const GStyleElem* found = category ? category->getGStyle(style->kind) : nullptr;
    return found ? found->id() : ElementId();
  }
  ElementId idHere(ElementId id) const {
    const auto found = here.find(id);
    return found == here.end() ? ElementId() : found->second;
  }

  // What belongs to a subcategory looks like that, too.
  ElementId styleOf(const Element& maker) const {
    const auto own = Category::find(definition, maker.getCategoryId());
    const bool isPart = own && own->getParentCategoryId() == getOwnerFamily(definition)->category;
    const GStyleElem* style = isPart ? own->getGStyle(GraphicsStyleType::Projection) : nullptr;
    return style ? styleHere(style->id()) : ElementId();
  }

  // Each face and curve is named after the element of the definition that makes it.
  geo::Node translated(geo::Node n, ElementId maker) {
    const auto named = [&](geo::Origin& o) {
      if (o.source == ElementId()) o.source = maker;
    };
    n.style = styleHere(n.style);
    n.material = idHere(n.material);
    named(n.origin);
    for (auto& [face, material] : n.materials) {
      named(face);
      material = idHere(material);
    }
    if (auto* solid = std::get_if<geo::SolidPtr>(&n.shape)) *solid = geo::toolOf(maker, **solid, false);
    if (auto* instance = std::get_if<geo::Instance>(&n.shape)) {
      geo::RepPtr& rep = nested[instance->rep];
      if (!rep) {
        const auto made = std::make_shared<geo::Rep>();
        add(*made, *instance->rep, {});
        rep = made;
      }
      *instance = {maker, {}, instance->trf, rep};
    }
    return n;
  }
  // What follows from the rest of its values, or is measured, the part knows by itself.
  SharedPart translated(const FamilyInstance& part) const {
    const auto& inner = definition.at<Family>(part.getMasterFamilySymbol()->familyId);
    ParameterValues::Value values;
    for (const auto& [id, value] : *part.boundParameters)
      if (!inner.isDeterminedByFormula(id) && !inner.isReporting(id)) values[id] = value;
    ParameterValues own = values;
    mapIds(own, [&](ElementId id) { return idHere(id); });
    return {part.id().get_IntegerValue(), idHere(part.typeId), own, part.getPlaceAsPart()};
  }
  // With the parameters of the family that its values follow.
  Connector translated(const ConnectorElem& e) const {
    Connector made = e.getConnector();
    for (Connector::Value& v : made.values) {
      if (auto* named = std::get_if<ElementId>(&v.value); named && named->get_IntegerValue() >= 0)
        *named = idHere(*named);
      if (const auto* a = Association::find(e, v.parameterId))
        v.driverId = a->parameterId.get_IntegerValue() < 0 ? a->parameterId : idHere(a->parameterId);
    }
    return made;
  }
  void add(geo::Rep& rep, const geo::Rep& own, ElementId maker) {
    for (const geo::Node& n : own.nodes) {
      if (!n.visible) continue;
      const bool isSymbol = std::holds_alternative<geo::Curve>(n.shape) && !(n.sides & geo::kInSpace);
      (isSymbol ? rep.symbols : rep.nodes).push_back(translated(n, maker));
    }
    for (const geo::Node& n : own.symbols) rep.symbols.push_back(translated(n, maker));
    for (const geo::SolidPtr& s : own.voids) rep.voids.push_back(geo::toolOf(maker, *s, false));
  }
};
}  // namespace

static const Family* familyOf(const FamilyInstance& e) {
  const FamilySymbol* type = e.getMasterFamilySymbol();
  return type ? e.document().find<Family>(type->familyId) : nullptr;
}
static bool isShared(const FamilyInstance* e) {
  const Family* family = e ? familyOf(*e) : nullptr;
  return family && family->isShared && family->definition;
}

static bool isLostWithin(const Element& e) {
  const auto* part = cast<FamilyInstance>(&e);
  const SymbolShapePtr shape = part ? part->getShape() : nullptr;
  return shape && shape->isLost;
}

// Lines and points that help to draw the family, and the host in which it is drawn, are no part of it.
static bool isOnlyToDraw(const Element& e) {
  using enum BuiltInCategory;
  const ElementId category = e.getCategoryId();
  return category == OST_ReferenceLines || category == OST_ReferencePoints || category == OST_AdaptivePoints ||
         cast<HostObj>(&e);
}

// With those of all families within it, which may hold each other ten by ten.
static std::size_t countPieces(const geo::Rep& rep, std::map<const geo::Rep*, std::size_t>& known) {
  const auto [place, isNew] = known.try_emplace(&rep);
  if (isNew)
    for (const geo::Node& n : rep.nodes) {
      const auto* instance = std::get_if<geo::Instance>(&n.shape);
      const std::size_t own = std::holds_alternative<geo::SolidPtr>(n.shape) ? kPiecesPerSolid : 1;
      place->second = std::min(kMostPieces + 1, place->second + (instance ? countPieces(*instance->rep, known) : own));
    }
  return place->second;
}

bool isSolid(const ADocument& definition) {
  bool found = false;
  definition.elements().each([&](const Element& e) { found = found || (!isOnlyToDraw(e) && !solidsOf(e).empty()); });
  return found;
}

SymbolShape transformed(const SymbolShape& shape, const geo::Trf& by) {
  SymbolShape there = shape;
  if (shape.rep) there.rep = geo::transformed(*shape.rep, by);
  for (SharedPart& part : there.parts) part.place = part.place.transformed(by);
  for (Connector& c : there.connectors) {
    const geo::Vec x = by.vector(c.place.x), out = by.vector(c.place.z());
    c.place = {by.point(c.place.origin), x, cross(out, x)};
  }
  return there;
}

// What cannot be made under these values is left out, and the journal says so: the building around it still shows.
SymbolShape drawShape(const FamilySymbol& type, const ParameterValues& own, Arrange arrange) {
  const ADocument& document = type.document();
  const auto rep = std::make_shared<geo::Rep>();
  SymbolShape shape{rep};
  try {
    const Family& family = document.at<Family>(type.familyId);
    Evaluation e{type, own, family, family.definition->getDocument(document.application())};
    for (const Counterpart& c : family.counterparts) {
      e.here[ElementId(c.inDefinition)] = c.id;
      e.inner.insert({c.id, ElementId(c.inDefinition)});
    }
    Transaction trial(e.definition);  // never committed: the definition stays as it is
    trial.start();
    e.setValues();
    arrange(e.definition);
    const bool fails = FailuresAccessor::settle(e.definition) != Err::None, isOff = fails && e.hasImpossibleMeasure();
    const std::set<ElementId> unfit = fails ? e.findUnfit() : std::set<ElementId>();
    std::vector<ElementId> missing(unfit.begin(), unfit.end());
    if (fails)
      document.application().writeJournal(type.getFamilyName() + ": its shape cannot follow all values of " +
                                          type.name);
    e.definition.elements().each([&](const Element& maker) {
      if (unfit.contains(maker.id())) return;
      if (const auto* part = cast<FamilyInstance>(&maker); isShared(part) && document.find(e.idHere(part->typeId))) {
        if (part->isVisible && !isShared(e.definition.find<FamilyInstance>(part->superId)))
          shape.parts.push_back(e.translated(*part));
      } else if (const auto* connector = cast<ConnectorElem>(&maker)) {
        shape.connectors.push_back(e.translated(*connector));
      } else if (!isOnlyToDraw(maker)) {
        geo::RepPtr own;
        const bool isDrawn = tryToDraw(maker, [&] { own = maker.getGeometry(); });
        const bool isBare = fails && (!own || geo::solidsOf(*own).empty());
        if (!isDrawn || isBare || isLostWithin(maker)) missing.push_back(maker.id());
        if (!own) return;
        const std::size_t before = rep->nodes.size();
        e.add(*rep, *own, maker.id());
        for (std::size_t i = before; i < rep->nodes.size(); ++i)
          if (rep->nodes[i].style == ElementId()) rep->nodes[i].style = e.styleOf(maker);
      }
    });
    std::map<const geo::Rep*, std::size_t> counted;
    const bool isTooMuch = countPieces(*rep, counted) > kMostPieces;
    if (isTooMuch) document.application().tellUser(type.getFamilyName() + ": it has too many pieces to be shown.");
    if (isOff || isTooMuch) rep->nodes.clear(), rep->symbols.clear();
    for (const ElementId id : family.reportingParams)
      shape.reported.emplace_back(id, getCurrentType(e.definition)->getValue(e.there(id)));
    trial.rollBack();
    shape.isLost = isTooMuch || (isOff && isSolid(e.definition)) || std::ranges::any_of(missing, [&](ElementId id) {
                     const Element* left = e.definition.find(id);
                     return left && !isOnlyToDraw(*left) && !solidsOf(*left).empty();
                   });
  } catch (const std::exception& x) {
    document.application().writeJournal(type.getFamilyName() + ": " + x.what());
    shape.isLost = true;
  }
  return shape;
}

}  // namespace Vantrel::Engine
