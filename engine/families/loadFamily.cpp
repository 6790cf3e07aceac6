/*
 * Brings a family out of its own document into another one, as a new family or in the place of the
 * one with the same name. loadFamily asks first, then works in a sub-transaction that it commits
 * only at the end. A Loading handles one family; the Loadings of one call share a map from ids in
 * the source to ids in the target. Things are matched with what is there or copied, and entered in
 * that map, through which later steps translate the ids in parameters, formulas and values. So
 * what is referred to has to be taken before what refers to it.
 */
#include "engine/families/loadFamily.h"
#include <algorithm>
#include <filesystem>
#include <set>
#include <unordered_map>
#include "engine/categories/Category.h"
#include "engine/demand/ElectricalLoadClassification.h"
#include "engine/document/IApplication.h"
#include "engine/document/UndoScope.h"
#include "engine/elements/fieldTypes.h"
#include "engine/families/ControlIconElem.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/NestedType.h"
#include "engine/hosts/HostObj.h"
#include "engine/materials/MaterialElem.h"
#include "engine/patterns/PatternElements.h"

namespace Vantrel::Engine {

std::string getFamilyName(const ADocument& familyDocument) {
  // A saved document is called like its file, without folder and ending; one that has not been
  // saved, like the family that it defines.
  const std::string& path = familyDocument.getPathName();
  return path.empty() ? getOwnerFamily(familyDocument)->name : std::filesystem::path(path).stem().string();
}

template<class E> static std::vector<const E*> all(const ADocument& document) {
  std::vector<const E*> list;
  document.each<E>([&](const E& e) { list.push_back(&e); });
  return list;
}
template<class E> static std::vector<const E*> of(const Family& family) {  // its types or parameters
  return family.document().users<&E::familyId>(family.id());
}
static bool isSame(const std::string& a, const std::string& b) { return strcasecmp(a.c_str(), b.c_str()) == 0; }
template<class E> class ByName {
  std::unordered_map<std::string, const E*> all_;
public:
  explicit ByName(const std::vector<const E*>& list) {
    for (const E* e : list) add(*e, e->getName());
  }
  // emplace leaves a name that is there as it is, so the first of several namesakes is the one
  // found.
  void add(const E& e, const std::string& name) { all_.emplace(name, &e); }
  const E* find(const std::string& name) const {
    const auto found = all_.find(name);
    return found == all_.end() ? nullptr : found->second;
  }
};

static const Family* findLoaded(const ADocument& document, const std::string& name) {
  const Family* own = getOwnerFamily(document);
  for (const Family* f : all<Family>(document))
    if (f != own && f->name == name) return f;
  return nullptr;
}
std::string findNameIn(const ADocument& document, const ADocument& familyDocument) {
  const std::string name = getFamilyName(familyDocument);
  // Only an unsaved family that still has the default name gets a number: if another one has taken
  // the name, 2 is tried first, then 3. A family from the same document does not count as another,
  // so loading it again finds its old place.
  if (!familyDocument.getPathName().empty() || name != kNewFamily) return name;
  const auto isFree = [&](const std::string& wanted) {
    const Family* known = findLoaded(document, wanted);
    return !known || (known->definition &&
                      known->definition->getDocument(document.application()).identity() == familyDocument.identity());
  };
  std::string own = name;
  for (int i = 2; !isFree(own); ++i) own = name + " " + std::to_string(i);
  return own;
}
// At any depth. Nobody draws families a hundred deep: such a file was made to do harm.
static bool holds(const ADocument& document, const std::string& name, int depth = 0) {
  if (depth > 100) throw InvalidDataStreamException("The families of the file contain each other without end.");
  for (const Family* f : all<Family>(document))
    if (f->definition &&
        (f->name == name || holds(f->definition->getDocument(document.application()), name, depth + 1)))
      return true;
  return false;
}

// A flat family takes only flat ones; any other takes both.
bool canHold(const Family& whole, const Family& part) { return part.is2d() || !whole.is2d(); }

bool isInUse(const Family& family) {
  for (const FamilySymbol* type : of<FamilySymbol>(family))
    if (!family.document().users<&Element::typeId>(type->id()).empty()) return true;
  return false;
}

namespace {
// Carries one family, own, over into family. here outlives it and is shared with the Loadings of
// the families within, so what those have entered counts as known. takeAll renews the whole
// family, takeMissingTypes and takeMissingType only add types.
struct Loading {
  ADocument& document;
  const Family& own;  // in its own document, or in that of another that it is part of
  const Edit<Family> family;
  IdMap& here;  // from ids there
  // What the family was made of before.
  const FamilyDefinitionPtr definition{family->definition};
  // This and the definition are copied as the Loading is made, because the family gets new ones
  // while matchParameters still has to compare with the old.
  const Arr<Counterpart> counterparts{family->counterparts};

  // A type that nobody has named is called like its family.
  template<class E> std::string nameHere(const E& e) const { return e.getName(); }
  std::string nameHere(const FamilySymbol& type) const { return type.name.empty() ? family->name : type.name; }

  // What bears the same name here is the same thing. All others are copied.
  template<class E> void take(const std::vector<const E*>& theirs, const std::vector<const E*>& ours) {
    std::vector<ElementId> missing;
    const ByName<E> names(ours);
    for (const E* e : theirs)
      if (const E* known = names.find(nameHere(*e))) here[e->id()] = known->id();
      else missing.push_back(e->id());
    document.copyFrom(own.document(), missing, here);
  }
  void takeNamed(const std::vector<const FamilySymbol*>& theirs, const std::vector<const FamilySymbol*>& ours) {
    take(theirs, ours);
    for (const FamilySymbol* type : theirs)
      if (const auto& made = document.at<FamilySymbol>(here[type->id()]); made.name.empty())
        document.edit(made)->name = family->name;
  }
  // Subcategories come with the way in which they are drawn. One that is there already keeps its own.
  void takeSubcategories() {
    const ADocument& source = own.document();
    const auto ours = all<CategoryElem>(document);
    for (const CategoryElem* theirs : all<CategoryElem>(source)) {
      const auto known = std::find_if(ours.begin(), ours.end(), [&](const CategoryElem* c) {
        return c->parentId == theirs->parentId && c->name == theirs->name;
      });
      if (known != ours.end()) {
        here[theirs->id()] = (*known)->id();
        continue;
      }
      acquireCategoryStyles(document, theirs->parentId);
      here[theirs->id()] = createSubcategory(document, theirs->parentId, theirs->name);
      for (const GraphicsStyleType kind : {GraphicsStyleType::Projection, GraphicsStyleType::Cut}) {
        const GStyleElem* from = Category::find(source, theirs->id())->getGStyle(kind);
        const GStyleElem* to = Category::find(document, here[theirs->id()])->getGStyle(kind);
        if (!from || !to) continue;
        // The pattern is taken before the style is edited, so that follow finds it. The material
        // must have been taken earlier, by loadFamily, or the style is left with none.
        if (const auto* pattern = source.find<LinePatternElement>(from->linePatternId))
          take<LinePatternElement>({pattern}, all<LinePatternElement>(document));
        const auto style = document.edit(*to);
        style->pen = from->pen;
        style->color = from->color;
        style->materialId = follow(from->materialId);
        style->linePatternId = follow(from->linePatternId);
      }
    }
  }
  ElementId follow(ElementId id) const {
    // Ids below zero are built in and mean the same in any document. One that has not been taken
    // gives an empty id, which giveValues uses to leave a value out.
    const auto found = here.find(id);
    return id.get_IntegerValue() < 0 ? id : found == here.end() ? ElementId() : found->second;
  }

  // A parameter is still the one that it was, whatever it is called now. All others go by their names.
  void matchParameters() {
    // Take a parameter Width that the new version calls Breadth. The counterparts of the last
    // loading lead from the parameter here to its id in the old definition, and the lasting name
    // of that is the same in the new one: the two are matched, and the values entered here stay.
    std::vector<std::pair<const ParamElemFamily*, std::string>> ours;  // with the lasting names that they had
    for (const ParamElemFamily* p : of<ParamElemFamily>(*family)) ours.emplace_back(p, "");
    if (definition) {
      const ADocument& before = definition->getDocument(document.application());
      for (const Counterpart& c : counterparts)
        for (auto& [p, name] : ours)
          if (p->id() == c.id) name = before.getTimeInvariantId(ElementId(c.inDefinition)).toString();
    }
    auto theirs = of<ParamElemFamily>(own);
    // A pair is taken out of both lists, so no parameter is matched twice. The lasting names go
    // first; names decide only about what is left.
    const auto match = [&](auto isSame) {
      std::erase_if(theirs, [&](const ParamElemFamily* p) {
        const auto twin = std::ranges::find_if(ours, [&](const auto& known) {
          return known.first->type == p->type && isSame(known, *p);  // of another kind, it is another parameter
        });
        if (twin == ours.end()) return false;
        here[p->id()] = twin->first->id();
        ours.erase(twin);
        return true;
      });
    };
    match([&](const auto& known, const ParamElemFamily& p) {
      return known.second == own.document().getTimeInvariantId(p.id()).toString();
    });
    match([](const auto& known, const ParamElemFamily& p) { return known.first->getName() == p.getName(); });
  }
  void takeParameters() {
    matchParameters();
    std::vector<ElementId> gone, missing;
    std::set<ElementId> stay;
    for (const ParamElemFamily* p : of<ParamElemFamily>(own)) {
      const auto known = here.find(p->id());
      if (known == here.end()) {
        missing.push_back(p->id());
        continue;
      }
      stay.insert(known->second);
      if (const auto& twin = document.at<ParamElemFamily>(known->second); twin.getName() != p->getName())
        document.edit(twin)->name = p->name;
    }
    // Collected before the copying, so that no new parameter is among them. They are not removed
    // yet: handOver still reads their names and values.
    for (const ParamElemFamily* p : of<ParamElemFamily>(*family))
      if (!stay.contains(p->id())) gone.push_back(p->id());
    document.copyFrom(own.document(), missing, here);
    takeSharedParameters();
    // The family's own list must still be the old one here, as handOver looks in it for the
    // parameter that is replaced. Only then may the old ones go and the lists of the source take
    // over.
    for (const auto& [id, isInstance] : own.params) handOver(follow(id));
    document.remove(gone);
    family->params = own.params;
    family->formulas = own.formulas;
    family->reportingParams = own.reportingParams;
    const auto toHere = [&](ElementId id) { return follow(id); };
    mapIds(family->params, toHere);
    mapIds(family->formulas, toHere);
    mapIds(family->reportingParams, toHere);
    // What the next loading needs to recognise its parameters: for each thing in the map, its id
    // in the source and the one here. The family itself is left out.
    family->counterparts.clear();
    for (const auto& [inner, outer] : here)
      if (inner != own.id()) family->counterparts.appendOne({inner.get_IntegerValue(), outer});
  }

  // What its parameters can choose among the families within it. Shared ones are in the building themselves.
  void takeNestedTypes() {
    const auto ours = of<NestedType>(*family);
    const ByName<NestedType> known(ours);
    std::set<ElementId> stay;
    const auto take = [&](const Element& type, const std::string& name) {
      const auto asksForIt = [&](const ParamElemFamily* p) {
        return p->type == ParameterType::FamilyType && p->typeCategoryId == type.getCategoryId();
      };
      // What is in the map already belongs to a shared family and is a type here itself. Types of
      // a category for which no parameter asks are left out as well.
      if (here.find(type.id()) != here.end() || std::ranges::none_of(of<ParamElemFamily>(own), asksForIt)) return;
      const NestedType* same = known.find(name);
      const Edit<NestedType> named = same ? document.edit(*same) : document.add<NestedType>();
      named->familyId = family->id();
      named->category = BuiltInCategory(type.getCategoryId().get_IntegerValue());
      named->name = name;
      stay.insert(here[type.id()] = named->id());
    };
    // A family that its document defines finds the families within it there, and their types are
    // named like Chair: Small. One that is itself loaded there has only the NestedTypes that were
    // made for it at that time.
    if (getOwnerFamily(own.document()) != &own)
      for (const NestedType* type : of<NestedType>(own)) take(*type, type->name);
    else
      for (const FamilySymbol* type : all<FamilySymbol>(own.document()))
        if (type->familyId != own.id()) take(*type, type->getFamilyName() + ": " + type->name);
    std::vector<ElementId> gone;
    for (const NestedType* type : ours)
      if (!stay.contains(type->id())) gone.push_back(type->id());
    document.remove(gone);
  }

  void takeAll(const WantedTypes& wanted, bool overwrite) {
    // The family is entered first, since parameters and types refer to it. Then the order counts:
    // values of parameters can name nested types, and the values of types are kept under the ids
    // of parameters.
    here[own.id()] = family->id();
    family->category = own.category;
    acquireCategoryStyles(document, family->category);
    family->structMaterialType = own.structMaterialType;
    family->partType = own.partType;
    family->hosting = own.hosting;
    family->canHostRebar = own.canHostRebar;
    family->isShared = own.isShared;
    family->isCurveBased = own.isCurveBased;
    takeNestedTypes();
    takeParameters();
    takeTypes(wanted, overwrite);
  }
  void takeMissingTypes() {  // all others stay as they are
    here[own.id()] = family->id();
    matchParameters();
    takeNamed(of<FamilySymbol>(own), of<FamilySymbol>(*family));
  }

  // What only the family here has is in the new type as in its first one.
  void takeMissingType(const WantedTypes& wanted) {
    here[own.id()] = family->id();
    const auto ours = of<FamilySymbol>(*family), theirs = of<FamilySymbol>(own);
    const auto isWanted = [&](const auto& type) { return isSame(nameOf(type), wanted.name); };
    // Nothing is copied among the parameters: what has no twin here stays out of the map, and
    // giveValues passes over it.
    matchParameters();
    for (const ElementId id : own.getParamIds())
      if (const auto* shared = own.document().find<ParamElemExternal>(id))
        if (const auto* twin = ParamElemExternal::find(document, shared->guid)) here[id] = twin->id();
    const auto named = std::ranges::find_if(theirs, isWanted);
    const auto row = std::ranges::find_if(wanted.catalogue.rows, isWanted);
    const bool isListed = row != wanted.catalogue.rows.end();
    // Where there is a catalogue, its rows alone say which types exist. If the wanted one is not
    // found, nothing is added, and finish in loadFamily notices that it is not there.
    if (!isListed && (named == theirs.end() || !wanted.catalogue.rows.empty())) return;
    const FamilySymbol& type = addType(isListed ? row->name : nameHere(**named));
    // Three layers, each over the last: the values of the first type here, then those of the type
    // in the source, then the row of the catalogue.
    if (!ours.empty()) type.takeValues(*ours[0]);
    if (const FamilySymbol* pattern = !isListed ? *named : theirs.empty() ? nullptr : theirs[0]) {
      takeMaterialsOf(*pattern);
      giveValues(type, *pattern, true);
    }
    if (isListed) apply(wanted.catalogue, *row, type);
  }

  void takeTypes(const WantedTypes& wanted, bool overwrite) {
    const auto isWanted = [&](const std::string& name) { return wanted.name.empty() || isSame(name, wanted.name); };
    const auto ours = of<FamilySymbol>(*family);
    auto theirs = of<FamilySymbol>(own);
    ByName<FamilySymbol> known(ours);
    // With a catalogue its rows are the types, and the first type of the file is merely the
    // pattern for them. The types of the file themselves are not taken.
    if (!wanted.catalogue.rows.empty()) {
      for (const std::string& name : wanted.catalogue.parameters)
        if (!name.empty() && family->findParam(name) == ElementId())
          document.application().tellUser("The list of types of " + family->name + " names \"" + name +
                                          "\", which is none of its parameters.");
      for (const TypeCatalogue::Row& row : wanted.catalogue.rows)
        if (isWanted(row.name)) takeRow(wanted.catalogue, row, known, theirs.empty() ? nullptr : theirs[0], overwrite);
      return;
    }
    // Kept before the filter, since types here that are not being loaded still look for their
    // namesake among all of the file's types.
    const auto patterns = theirs;
    std::erase_if(theirs, [&](const FamilySymbol* type) { return !isWanted(nameHere(*type)); });
    takeNamed(theirs, ours);
    ByName<FamilySymbol> namesakes({}), taken({});
    for (const FamilySymbol* type : patterns) namesakes.add(*type, nameHere(*type));
    for (const FamilySymbol* type : theirs) taken.add(*type, nameHere(*type));
    for (const FamilySymbol* type : ours)  // they need a value for each new parameter, too
      if (!patterns.empty() && !taken.find(type->name)) {
        const FamilySymbol* namesake = namesakes.find(type->name);
        giveValues(*type, namesake ? *namesake : *patterns[0], false);
      }
    // known was built before takeNamed and so has only the types that were here before; the ones
    // just copied are passed over.
    for (const FamilySymbol* type : theirs)
      if (const FamilySymbol* own = known.find(nameHere(*type))) renew(*own, *type, overwrite);
    if (of<FamilySymbol>(*family).empty() && wanted.name.empty()) addType(family->name);  // one must be there to place
  }

private:
  std::string nameOf(const FamilySymbol* type) const { return nameHere(*type); }
  static const std::string& nameOf(const TypeCatalogue::Row& row) { return row.name; }
  // takeMissingType needs these few, because loadFamily takes all materials only on the other way,
  // when the whole family is renewed.
  void takeMaterialsOf(const FamilySymbol& type) {
    std::vector<const MaterialElem*> named;
    for (const ElementId id : own.getParamIds())
      if (const ParameterValue value = type.getValue(id); const auto* material = std::get_if<ElementId>(&value))
        if (const auto* found = own.document().find<MaterialElem>(*material)) named.push_back(found);
    take(named, all<MaterialElem>(document));
  }
  void takeSharedParameters() {  // their GUIDs tell which are the same
    for (const auto& [id, isInstance] : own.params)
      if (const auto* shared = own.document().find<ParamElemExternal>(id)) {
        if (const auto* known = ParamElemExternal::find(document, shared->guid)) here[id] = known->id();
        else document.copyFrom(own.document(), {id}, here);
      }
  }
  // Where the office's parameter has come in the place of the family's own one, or the other way round, what people
  // have entered is the same as before.
  void handOver(ElementId to) {
    const ParamElem* now = document.find<ParamElem>(to);
    if (!now || family->hasParam(to)) return;
    for (const auto& [from, isInstance] : family->params) {
      const ParamElem* before = document.find<ParamElem>(from);
      if (!before || before->name != now->name || before->type != now->type) continue;
      for (const FamilySymbol* type : of<FamilySymbol>(*family)) {
        // The flag decides into which of the type's two maps the value goes. Index 0 means that
        // there is no value.
        if (const ParameterValue value = type->getValue(from); value.index() != 0)
          (isInstance ? document.edit(*type)->instanceValues : document.edit(*type)->boundParameters)
              .change([&](auto& values) { values[to] = value; });
        // Instances have values of their own. The value is copied into the lambda, since adding to
        // the map changes what own points into.
        for (const Element* e : document.users<&Element::typeId>(type->id()))
          if (const auto own = e->boundParameters->find(from); own != e->boundParameters->end())
            document.edit(*e)->boundParameters.change([&, value = own->second](auto& values) { values[to] = value; });
      }
      return;
    }
  }
  const FamilySymbol& addType(const std::string& name) {
    const Edit<FamilySymbol> made = document.add<FamilySymbol>();
    made->familyId = family->id();
    made->name = name;
    return *made;
  }
  void takeRow(const TypeCatalogue& catalogue, const TypeCatalogue::Row& row, ByName<FamilySymbol>& all,
               const FamilySymbol* pattern, bool overwrite) {
    const FamilySymbol* known = all.find(row.name);
    if (known && !overwrite) return;
    const FamilySymbol& type = known ? *known : addType(row.name);
    // Entered at once, so that a second row of the same name finds this type instead of adding
    // another.
    all.add(type, type.name);
    // A new type takes all values of the pattern; one that was here gets only those it lacks. The
    // row comes last, since what it says counts more.
    if (pattern) renew(type, *pattern, !known);
    apply(catalogue, row, type);
  }
  // A type that is there gets new parameters, or takes over all that its namesake has.
  void renew(const FamilySymbol& known, const FamilySymbol& type, bool overwrite) {
    const auto toHere = [&](ElementId id) { return follow(id); };
    Arr<TagNote> notes = type.tagNotes;
    mapIds(notes, toHere);
    document.edit(known)->tagNotes = notes;
    giveValues(known, type, overwrite);
  }
  void giveValues(const FamilySymbol& known, const FamilySymbol& type, bool overwrite) {
    const auto toHere = [&](ElementId id) { return follow(id); };
    known.sortValues();
    for (const ElementId id : own.getParamIds()) {
      if (follow(id) == ElementId()) continue;  // the family here has no such parameter
      ParameterValue value = type.getValue(id);
      mapIds(value, toHere);
      if (value.index() != 0 && (overwrite || known.getValue(follow(id)).index() == 0))
        known.setValue(follow(id), value);
    }
    if (!type.keptParameters) return;
    // The ids are used as they are and only the values are mapped, in a copy, as the source must
    // not change.
    for (auto [id, value] : *type.keptParameters) {  // its maker, how it opens, what it costs
      mapIds(value, toHere);
      if (overwrite || !known.keptParameters || known.keptParameters->find(id) == known.keptParameters->end())
        document.edit(known)->keptParameters.change([&](auto& values) { values[id] = value; });
    }
  }
};
}  // namespace

// Those that others hold come first: these name their types.
static std::vector<const Family*> sharedFamilies(const ADocument& source) {
  std::vector<const Family*> order;
  std::set<ElementId> seen;
  const auto take = [&](const auto& self, const Family& family) -> void {
    // Entering a family before going into it keeps the walk finite and puts it on the list once,
    // however many hold it. If a table holds a leg, the leg comes first.
    if (!family.definition || !family.isShared || !seen.insert(family.id()).second) return;
    for (const Counterpart& c : family.counterparts)
      if (const auto* held = source.find<Family>(c.id)) self(self, *held);
    order.push_back(&family);
  };
  for (const Family* family : all<Family>(source)) take(take, *family);
  return order;
}

// Families within the new one whose instances are elements of the building by themselves. False: one is not wanted.
static bool takeSharedFamilies(ADocument& document, const ADocument& source, OnSharedFound ask, IdMap& here) {
  for (const Family* inner : sharedFamilies(source)) {
    const Family* before = findLoaded(document, inner->name);
    bool fromProject = false, overwrite = false;
    // A no ends the whole loading. What was taken up to then is in the scope that loadFamily has
    // not committed.
    if (before && !ask(*before, isInUse(*before), fromProject, overwrite)) return false;
    Loading loading{document, *inner, before ? document.edit(*before) : document.add<Family>(), here};
    // The version here stays, and only types that it lacks are added. They are in the map as well,
    // so the outer family can refer to them.
    if (before && fromProject) {
      loading.takeMissingTypes();
      continue;
    }
    const Edit<Family>& family = loading.family;
    family->name = inner->name;
    family->definition = inner->definition;
    family->hasSharedParts = inner->hasSharedParts;
    family->cutsHosts = inner->cutsHosts;
    family->controls = inner->controls;
    loading.takeAll({}, overwrite);
    // takeAll has listed the ids of the source, but the next comparison needs those of the inner
    // family's own definition. Its list in the source has them, and only the other side has to be
    // mapped.
    family->counterparts = inner->counterparts;
    mapIds(family->counterparts, [&](ElementId id) { return loading.follow(id); });
  }
  return true;
}

static bool hasVoids(const ADocument& source) {
  bool found = false;
  source.elements().each([&](const Element& e) {
    // After the first void the others are passed over without computing their geometry. Hosts do
    // not count.
    if (found || cast<HostObj>(&e)) return;
    try {
      const geo::RepPtr shape = e.getGeometry();
      found = shape && !shape->voids.empty();
    } catch (const geo::GeometryError&) {}  // it is left out wherever the family stands
  });
  return found;
}
static bool hasSharedParts(const ADocument& source) {
  const std::vector<const Family*> families = all<Family>(source);
  return std::any_of(families.begin(), families.end(),
                     [](const Family* f) { return f->definition && f->isShared && isInUse(*f); });
}

const Family* loadFamily(ADocument& document, const FamilyDefinitionPtr& definition, const std::string& name,
                         OnFamilyFound ask, OnSharedFound askShared, const WantedTypes& types) {
  const ADocument& source = definition->getDocument(document.application());
  // It would stand within itself, one time more with each loading.
  const Family* whole = getOwnerFamily(document);
  const std::string into = whole ? getFamilyName(document) : "";
  // A family may not get into itself, directly or through another one, nor a solid one into a flat
  // one. This and the question below come before any change that is made here, so null leaves the
  // document as it was.
  if (into == name || holds(source, into) || (whole && !canHold(*whole, *getOwnerFamily(source)))) return nullptr;
  const Family* before = findLoaded(document, name);
  bool overwrite = false;
  if (before && !ask(*before, isInUse(*before), overwrite)) return nullptr;

  const bool isOneMissing = before && before->definition && types.onlyMissing;
  const auto isWanted = [&](const FamilySymbol* type) { return isSame(type->name, types.name); };
  // Untouched: or all that is built of it would be renewed.
  if (isOneMissing && std::ranges::any_of(of<FamilySymbol>(*before), isWanted)) return before;

  SubTransaction scope(document);
  scope.start();
  IdMap here;
  Loading loading{document, *getOwnerFamily(source), before ? document.edit(*before) : document.add<Family>(), here};
  const Edit<Family>& family = loading.family;
  const auto finish = [&]() -> const Family* {
    // The type that was asked for has to be there in the end, and everything has to regenerate.
    // Otherwise the scope ends without its commit.
    if (!types.name.empty() && std::ranges::none_of(of<FamilySymbol>(*family), isWanted)) return nullptr;
    if (document.regenerate() != Err::None) return nullptr;
    const ElementId made = family->id();
    scope.commit();
    return document.find<Family>(made);
  };
  if (isOneMissing) {
    loading.takeMissingType(types);
    return finish();
  }
  family->name = name;
  family->definition = definition;
  family->hasSharedParts = hasSharedParts(source);
  family->cutsHosts = hasVoids(source);
  family->controls.clear();
  for (const ControlIconElem* icon : all<ControlIconElem>(source)) family->controls.appendOne(icon->shape);
  // The order counts: styles of subcategories point to materials, and shared families must be in
  // the map before takeAll, which would else make NestedTypes of their types.
  loading.take(all<MaterialElem>(source), all<MaterialElem>(document));
  loading.take(all<ElectricalDemandFactorDefinition>(source), all<ElectricalDemandFactorDefinition>(document));
  loading.take(all<ElectricalLoadClassification>(source), all<ElectricalLoadClassification>(document));
  loading.takeSubcategories();
  if (!takeSharedFamilies(document, source, askShared, here)) return nullptr;
  loading.takeAll(types, overwrite);
  return finish();
}

}  // namespace Vantrel::Engine
