/*
 * Puts an engine filter behind each public filter and reads its settings back. The constructors
 * translate their arguments, build the engine object through call or make, and hand it to the
 * quick, slow or logical base class. The getters ask that same engine object, so no setting is
 * kept a second time on the public side. Combined filters own clones of their parts, which makes
 * them independent of the filters they were made from.
 */
#include "interface/DB/filters/ElementFilters.h"
#include "engine/families/FamilySymbol.h"
#include "engine/filters/filters.h"
#include "engine/filters/shapeFilters.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/filters/FilterRules.h"

namespace Vantrel::Tarsil::DB {

bool ElementFilter::get_Inverted() const { return get<&Engine::getInverted>(this); }
bool ElementFilter::PassesFilter(const Ref<Element>& element) const {
  return call(
      this, [&](const eng::Element& e) { return engine(this).passes(e); }, ARG(element));
}
// An id that names no element of the document gives false, even for an inverted filter, because
// the engine filter is then not asked at all.
bool ElementFilter::PassesFilter(const Ref<Document>& document, ElementId id) const {
  return call(
      [&](eng::ADocument& d, ElementId id) {
        const eng::Element* e = d.find(id);
        return e && engine(this).passes(*e);
      },
      ARG(document), ARG(id));
}

// Copies the engine filters in the order given. The new combination owns the copies, so changing
// or disposing of a filter afterwards does not reach into it.
static std::vector<eng::FilterPtr> clones(const std::vector<Ref<ElementFilter>>& filters) {
  std::vector<eng::FilterPtr> all;
  for (const Ref<ElementFilter>& f : filters) all.push_back(engine(f).clone());
  return all;
}
// Shared by And and Or, which differ only in the engine class E. The arguments arrive already
// wrapped in ARG, because only the constructor knows their names: a null first filter is reported
// as filter1.
template<class E> static Owner<E> logical(const Arg<Ref<ElementFilter>>& a, const Arg<Ref<ElementFilter>>& b) {
  return call([](auto& x, auto& y) { return Owner(new E({x.clone(), y.clone()})); }, a, b);
}
// The same for a list. A null entry is reported under the name of the whole list, filters.
template<class E> static Owner<E> logical(const Arg<std::vector<Ref<ElementFilter>>>& filters) {
  return call([](auto& all) { return Owner(new E(clones(all))); }, filters);
}
LogicalAndFilter::LogicalAndFilter(const Ref<ElementFilter>& filter1, const Ref<ElementFilter>& filter2)
    : ElementLogicalFilter(logical<eng::LogicalAndFilter>(ARG(filter1), ARG(filter2))) {}
LogicalAndFilter::LogicalAndFilter(const std::vector<Ref<ElementFilter>>& filters)
    : ElementLogicalFilter(logical<eng::LogicalAndFilter>(ARG(filters))) {}
LogicalOrFilter::LogicalOrFilter(const Ref<ElementFilter>& filter1, const Ref<ElementFilter>& filter2)
    : ElementLogicalFilter(logical<eng::LogicalOrFilter>(ARG(filter1), ARG(filter2))) {}
LogicalOrFilter::LogicalOrFilter(const std::vector<Ref<ElementFilter>>& filters)
    : ElementLogicalFilter(logical<eng::LogicalOrFilter>(ARG(filters))) {}

// --- what it is

ElementClassFilter::ElementClassFilter(Type type, bool inverted)
    : ElementQuickFilter(
          call([&](Type t) { return Owner(new Engine(APITypeMap::getElementType(t), inverted)); }, ARG(type))) {}
// The engine filter keeps its native class, not the type it was given, so the answer has to be
// mapped back to a public type.
Type ElementClassFilter::GetElementClass() const {
  return call([&] { return APITypeMap::getManagedType(engine(this).wanted); });
}

ElementMulticlassFilter::ElementMulticlassFilter(const std::vector<Type>& typeList, bool inverted)
    : ElementQuickFilter(call(
          [&](auto& types) {
            std::vector<const ARuntimeClass*> classes;
            // The types are translated one at a time, and one without a native class is refused
            // here. That error therefore names the argument type, not typeList.
            for (const Type t : types) classes.push_back(&APITypeMap::getElementType(t));
            return Owner(new Engine(classes, inverted));
          },
          ARG(typeList))) {}

ElementIsElementTypeFilter::ElementIsElementTypeFilter(bool inverted)
    : ElementQuickFilter(make<Engine>(ARG(inverted))) {}

ElementCategoryFilter::ElementCategoryFilter(ElementId categoryId, bool inverted)
    : ElementQuickFilter(make<Engine>(ARG(categoryId), ARG(inverted))) {}
ElementId ElementCategoryFilter::get_CategoryId() const { return get<&Engine::wanted>(this); }

ElementMulticategoryFilter::ElementMulticategoryFilter(const std::vector<ElementId>& categoryIds, bool inverted)
    : ElementQuickFilter(make<Engine>(ARG(categoryIds), ARG(inverted))) {}
// Duplicates are gone by now: a filter made with Walls twice gives back Walls once.
std::vector<ElementId> ElementMulticategoryFilter::GetCategoryIds() const { return get<&Engine::wanted>(this); }

// There is no inverted form: what this filter passes is already everything but the named ids.
ExclusionFilter::ExclusionFilter(const std::vector<ElementId>& idsToExclude)
    : ElementQuickFilter(make<Engine>(ARG(idsToExclude))) {}
// The ids come back in order and without duplicates, not as they were given: b, a, b becomes a, b.
std::vector<ElementId> ExclusionFilter::GetIdsToExclude() const { return get<&Engine::getIdsToExclude>(this); }

ElementIsCurveDrivenFilter::ElementIsCurveDrivenFilter(bool inverted)
    : ElementQuickFilter(make<Engine>(ARG(inverted))) {}

CurveElementFilter::CurveElementFilter(DB::CurveElementType curveElementType, bool inverted)
    : ElementSlowFilter(make<Engine>(ARG(curveElementType), ARG(inverted))) {}
DB::CurveElementType CurveElementFilter::get_CurveElementType() const { return get<&Engine::wanted>(this); }

// These two take no argument and so cannot be inverted through their constructors.
AreaFilter::AreaFilter() : ElementSlowFilter(make<Engine>()) {}
AreaTagFilter::AreaTagFilter() : ElementSlowFilter(make<Engine>()) {}

// --- where it belongs

ElementOwnerViewFilter::ElementOwnerViewFilter(ElementId viewId, bool inverted)
    : ElementQuickFilter(make<Engine>(ARG(viewId), ARG(inverted))) {}
// The id may be the invalid one, in which case the filter finds the elements that belong to no
// view.
ElementId ElementOwnerViewFilter::get_ViewId() const { return get<&Engine::wanted>(this); }

ElementWorksetFilter::ElementWorksetFilter(DB::WorksetId worksetId, bool inverted)
    : ElementQuickFilter(make<Engine>(ARG(worksetId), ARG(inverted))) {}
DB::WorksetId ElementWorksetFilter::get_WorksetId() const { return get<&Engine::wanted>(this); }

ElementDesignOptionFilter::ElementDesignOptionFilter(ElementId designOptionId, bool inverted)
    : ElementQuickFilter(make<Engine>(ARG(designOptionId), ARG(inverted))) {}
ElementId ElementDesignOptionFilter::get_DesignOptionId() const { return get<&Engine::wanted>(this); }

PrimaryDesignOptionMemberFilter::PrimaryDesignOptionMemberFilter(bool inverted)
    : ElementSlowFilter(make<Engine>(ARG(inverted))) {}

ElementLevelFilter::ElementLevelFilter(ElementId levelId, bool inverted)
    : ElementSlowFilter(make<Engine>(ARG(levelId), ARG(inverted))) {}
ElementId ElementLevelFilter::get_LevelId() const { return get<&Engine::wanted>(this); }

// A single status is passed on as a list of one, so that both forms share one way of building the
// engine filter. GetPhaseStatuses gives a list in either case.
ElementPhaseStatusFilter::ElementPhaseStatusFilter(ElementId phaseId, ElementOnPhaseStatus phaseStatus, bool inverted)
    : ElementPhaseStatusFilter(phaseId, std::vector{phaseStatus}, inverted) {}
ElementPhaseStatusFilter::ElementPhaseStatusFilter(ElementId phaseId,
                                                   const std::vector<ElementOnPhaseStatus>& phaseStatuses,
                                                   bool inverted)
    : ElementSlowFilter(make<Engine>(ARG(phaseId), ARG(phaseStatuses), ARG(inverted))) {}
ElementId ElementPhaseStatusFilter::get_PhaseId() const { return get<&Engine::phaseId>(this); }
std::vector<ElementOnPhaseStatus> ElementPhaseStatusFilter::GetPhaseStatuses() const {
  return get<&Engine::phaseStatuses>(this);
}

// --- families

FamilySymbolFilter::FamilySymbolFilter(ElementId familyId) : ElementQuickFilter(make<Engine>(ARG(familyId))) {}
// The id is handed back as it was given. Unlike FamilyInstanceFilter, this filter has no document
// to check it against.
ElementId FamilySymbolFilter::get_FamilyId() const { return get<&Engine::wanted>(this); }

FamilyInstanceFilter::FamilyInstanceFilter(const Ref<Document>& document, ElementId familySymbolId)
    : ElementSlowFilter(call(
          [](const eng::ADocument& d, ElementId id) {
            // The lookup asks for a family symbol, so the id of a wall is refused just like an id
            // that names nothing. This happens only at construction: the engine filter receives
            // the id alone, not the document.
            if (!d.find<eng::FamilySymbol>(id))
              throw Exceptions::ArgumentException("The id names no family symbol of the document.", "familySymbolId");
            return Owner(new Engine(id));
          },
          ARG(document), ARG(familySymbolId))) {}
ElementId FamilyInstanceFilter::get_FamilySymbolId() const { return get<&Engine::wanted>(this); }

ElementStructuralTypeFilter::ElementStructuralTypeFilter(Structure::StructuralType structuralType, bool inverted)
    : ElementQuickFilter(make<Engine>(ARG(structuralType), ARG(inverted))) {}
Structure::StructuralType ElementStructuralTypeFilter::get_StructuralType() const { return get<&Engine::wanted>(this); }

// --- values

ElementParameterFilter::ElementParameterFilter(const Ref<FilterRule>& filterRule, bool inverted)
    : ElementSlowFilter(call([&](auto& rule) { return Owner(new Engine({rule}, inverted)); }, ARG(filterRule))) {}
// The engine has rules of its own, so the list is translated first. The form for a single rule
// wraps it in a list of one and ends in the same engine constructor.
ElementParameterFilter::ElementParameterFilter(const std::vector<Ref<FilterRule>>& filterRules, bool inverted)
    : ElementSlowFilter(
          call([&](auto& rules) { return Owner(new Engine(engineRules(rules), inverted)); }, ARG(filterRules))) {}
// The way back from the engine's rules to public ones, the reverse of what the constructor does
// with a list.
std::vector<Ref<FilterRule>> ElementParameterFilter::GetRules() const {
  return call([&] { return publicRules(engine(this).wanted); });
}

}  // namespace Vantrel::Tarsil::DB
