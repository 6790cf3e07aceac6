/*
 * Checks the public filters against a small model of three walls and a door: what each one passes,
 * upright and inverted, what its getters return, and which arguments it refuses under which name.
 * Each filter in the tables of the first test is run through a collector and also element by
 * element, and both ways must agree. The last tests cover which elements can be tested for
 * intersection, and the record that quick filters work on.
 */
#include "interface/DB/filters/ElementFilters.h"
#include <functional>
#include "engine/families/Family.h"
#include "engine/filters/ElementRecord.h"
#include "engine/options/DesignOption.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/walls/VWall.h"
#include "interface/DB/filters/ElementRecord.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/filters/SpatialFilters.h"
#include "interface/DB/filters/StructuralWallUsageFilter.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/solids/GeometryCreationUtilities.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/views/View.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

namespace Vantrel::Tarsil::DB {
// Declared only so that typeOf can name it. It stands for a public type without a native class.
class CombinableElement;
}

// Each test starts from this model. The elements are made in the order a, b, c, door, and the
// expected lists keep to that order.
struct ElementFilters : TestModel {
  // A and B cross, C stands apart, with a door, in a design option.
  Ref<Wall> a, b, c;
  Ref<FamilyInstance> door;
  // Also serves below as the id of an element that is no view, level, phase or family.
  ElementId option;

  void SetUp() override {
    changed([&] {
      a = newWall({0, 0, 0}, {10, 0, 0});
      b = newWall({5, -5, 0}, {5, 5, 0});
      c = newWall({0, 100, 0}, {10, 100, 0});
      door = newDoor(c, {4, 100, 0});
      // The remaining properties are set on the native elements directly. Each is given to one
      // wall only, so that a filter for it has exactly one wall to find: C the option, B the
      // phase, A the usage.
      eng::ADocument& d = document->native();
      // An option is created within a set, so the set has to come first.
      const auto set = d.add<eng::DesignOptionSet>();
      option = eng::DesignOption::create(d, set->id(), "Option 1");
      d.edit(c->native())->designOptionId = option;
      d.edit(b->native())->phaseCreated = first<Phase>()->get_Id();
      d.edit(static_cast<const eng::VWall&>(a->native()))->usage = StructuralWallUsage::Shear;
    });
  }
  std::vector<ElementId> ids(std::initializer_list<Ref<DB::Element>> elements) {
    std::vector<ElementId> all;
    for (const auto& e : elements) all.push_back(e->get_Id());
    return all;
  }
  // Confines the collector to the given elements. Otherwise the levels, types and other contents
  // of the project would turn up too, above all with inverted filters.
  std::vector<ElementId> among(const std::vector<ElementId>& some, const Ref<ElementFilter>& filter) {
    return New<FilteredElementCollector>(document, some)->WherePasses(filter)->ToElementIds();
  }
  // The index must name whatever the test would find.
  void expectSameFromWalk(const Ref<ElementFilter>& filter) {
    // Asks the filter about each element of the document in turn and expects the collector to
    // return the same ids in the same order.
    std::vector<ElementId> walked;
    for (const Ref<DB::Element>& e : New<FilteredElementCollector>(document))
      if (filter->PassesFilter(e)) walked.push_back(e->get_Id());
    EXPECT_EQ(New<FilteredElementCollector>(document)->WherePasses(filter)->ToElementIds(), walked);
  }
  // A cube with its lowest corner at the given point: a square loop drawn up by its own side. Size
  // 2 gives a volume of 8.
  Ref<Solid> box(const XYZ& at, double size) {
    const auto loop = loopOf<CurveLoop>({at, at + XYZ(size, 0, 0), at + XYZ(size, size, 0), at + XYZ(0, size, 0)});
    return GeometryCreationUtilities::CreateExtrusionGeometry({loop}, XYZ(0, 0, 1), size);
  }
};

TEST_F(ElementFilters, PassWhatTheyNameAndInvertedAllElse) {
  // The first outline holds only the start of C; the door at x = 4 is out of reach. With a
  // tolerance of 99 its y range of 99 to 101 becomes 0 to 200, which also meets A and B. The
  // second outline holds all of C. A tolerance of -3 shrinks its x range from -2 to 12 down to 1
  // to 9, too short for C but enough for the door.
  const auto around = New<Outline>(XYZ(-1, 99, 0), XYZ(1, 101, 1)),
             whole = New<Outline>(XYZ(-2, 90, -9), XYZ(12, 110, 40));
  using Invertible = std::function<Ref<ElementFilter>(bool)>;
  // Each case holds a maker instead of a filter, so that the upright and the inverted form come
  // from the same arguments. In the far point case, x = 12 lies 2 ft past the end of A, and a
  // tolerance of 3 bridges that; B, near x = 5, stays out of reach.
  const struct {
    const char* what;
    Invertible make;
    std::vector<ElementId> found;
  } cases[] = {
      {"class", [](bool i) { return New<ElementClassFilter>(typeOf<Wall>(), i); }, ids({a, b, c})},
      {"classes",
       [](bool i) {
         // A wall fits both classes, yet must be found once.
         return New<ElementMulticlassFilter>(std::vector{typeOf<HostObject>(), typeOf<Wall>()}, i);
       },
       ids({a, b, c})},
      {"type", [](bool i) { return New<ElementIsElementTypeFilter>(i); }, {}},
      {"category", [](bool i) { return New<ElementCategoryFilter>(BuiltInCategory::OST_Doors, i); }, ids({door})},
      {"categories",
       [](bool i) {
         // Doors are named twice, and still the door must be found once.
         return New<ElementMulticategoryFilter>(
             std::vector{BuiltInCategory::OST_Doors, BuiltInCategory::OST_Doors, BuiltInCategory::OST_Floors}, i);
       },
       ids({door})},
      {"curve driven", [](bool i) { return New<ElementIsCurveDrivenFilter>(i); }, ids({a, b, c})},
      {"owner view", [](bool i) { return New<ElementOwnerViewFilter>(ElementId(), i); }, ids({a, b, c, door})},
      {"workset", [](bool i) { return New<ElementWorksetFilter>(WorksetId(7), i); }, {}},
      {"the only workset", [](bool i) { return New<ElementWorksetFilter>(WorksetId(0), i); }, ids({a, b, c, door})},
      {"design option", [&](bool i) { return New<ElementDesignOptionFilter>(option, i); }, ids({c})},
      {"primary option", [](bool i) { return New<PrimaryDesignOptionMemberFilter>(i); }, ids({c})},
      {"level", [&](bool i) { return New<ElementLevelFilter>(level->get_Id(), i); }, ids({a, b, c, door})},
      {"phase",
       [&](bool i) {
         // SetUp gave a creation phase to B alone, so only B counts as new in it.
         return New<ElementPhaseStatusFilter>(first<Phase>()->get_Id(),
                                              std::vector{ElementOnPhaseStatus::New, ElementOnPhaseStatus::Past}, i);
       },
       ids({b})},
      {"structural type",
       [](bool i) { return New<ElementStructuralTypeFilter>(Structure::StructuralType::NonStructural, i); },
       ids({door})},
      {"wall usage", [](bool i) { return New<Structure::StructuralWallUsageFilter>(StructuralWallUsage::Shear, i); },
       ids({a})},
      {"model curves", [](bool i) { return New<CurveElementFilter>(CurveElementType::ModelCurve, i); }, {}},
      {"box meets", [&](bool i) { return New<BoundingBoxIntersectsFilter>(around, i); }, ids({c})},
      {"larger box meets", [&](bool i) { return New<BoundingBoxIntersectsFilter>(around, 99.0, i); },
       ids({a, b, c, door})},
      {"box holds", [&](bool i) { return New<BoundingBoxIsInsideFilter>(whole, i); }, ids({c, door})},
      {"smaller box holds", [&](bool i) { return New<BoundingBoxIsInsideFilter>(whole, -3.0, i); }, ids({door})},
      {"point", [&](bool i) { return New<BoundingBoxContainsPointFilter>(XYZ(5, 0, 1), i); }, ids({a, b})},
      {"far point", [&](bool i) { return New<BoundingBoxContainsPointFilter>(XYZ(12, 0, 1), 3.0, i); }, ids({a})},
      {"element", [&](bool i) { return New<ElementIntersectsElementFilter>(a, i); }, ids({a})},  // b is cut there
      {"solid",
       [&](bool i) {
         // The cube spans 4 to 6 in x and 3 to 5 in y. B runs through it along x = 5, while A at y
         // = 0 passes well clear.
         return New<ElementIntersectsSolidFilter>(box({4, 3, 1}, 2), i);
       },
       ids({b})},
  };
  const std::vector<ElementId> all = ids({a, b, c, door});
  for (const auto& [what, make, found] : cases) {
    SCOPED_TRACE(what);
    std::vector<ElementId> others;
    // What the inverted filter must find: all but the found ones, so {c} leaves {a, b, door}.
    // set_difference needs both lists sorted, which is why the ids in the table must stay in order
    // of creation.
    std::set_difference(all.begin(), all.end(), found.begin(), found.end(), std::back_inserter(others));
    EXPECT_FALSE(make(false)->get_Inverted());
    EXPECT_TRUE(make(true)->get_Inverted());
    EXPECT_EQ(among(all, make(false)), found);
    EXPECT_EQ(among(all, make(true)), others);
    // Runs over the whole document, not just the four elements, so types, levels and views are
    // compared as well.
    expectSameFromWalk(make(false));
    expectSameFromWalk(make(true));
  }
  // Filters whose constructors take no inverted flag, so there is only the upright form to test.
  // The exclusion list names A twice, which must make no difference.
  const struct {
    Ref<ElementFilter> filter;
    std::vector<ElementId> found;
  } upright[] = {
      {New<ExclusionFilter>(ids({a, a, door})), ids({b, c})},
      {New<FamilyInstanceFilter>(document, doorType->get_Id()), ids({door})},
      {New<FamilySymbolFilter>(first<Family>()->get_Id()), {}},
      {New<AreaFilter>(), {}},
      {New<AreaTagFilter>(), {}},
  };
  for (const auto& [filter, found] : upright) {
    EXPECT_FALSE(filter->get_Inverted());
    EXPECT_EQ(among(all, filter), found);
    expectSameFromWalk(filter);
  }
  // This filter finds types, and none of the four elements is one, so the table above expects
  // nothing from it. In the whole document it must find the two types of the first family.
  EXPECT_EQ(New<FilteredElementCollector>(document)
                ->WherePasses(New<FamilySymbolFilter>(first<Family>()->get_Id()))
                ->ToElementIds()
                .size(),
            2u);
}

TEST_F(ElementFilters, ReadBackAsTheyWereMade) {
  EXPECT_EQ(New<ElementCategoryFilter>(BuiltInCategory::OST_Walls)->get_CategoryId().get_IntegerValue(), -2000011);
  // Duplicates are dropped when the filter is made, so one id comes back for two.
  EXPECT_EQ(New<ElementMulticategoryFilter>(std::vector{BuiltInCategory::OST_Walls, BuiltInCategory::OST_Walls})
                ->GetCategoryIds(),
            std::vector<ElementId>{BuiltInCategory::OST_Walls});
  // Returned sorted and without the duplicate.
  EXPECT_EQ(New<ExclusionFilter>(ids({b, a, b}))->GetIdsToExclude(), ids({a, b}));
  EXPECT_EQ(New<ElementClassFilter>(typeOf<Wall>())->GetElementClass(), typeOf<Wall>());
  EXPECT_EQ(New<ElementWorksetFilter>(WorksetId(7))->get_WorksetId(), WorksetId(7));
  // The option is neither a view nor, in the lines below, a level, a phase or a family. These
  // filters accept the id unchecked and return it unchanged.
  EXPECT_EQ(New<ElementOwnerViewFilter>(option)->get_ViewId(), option);
  EXPECT_EQ(New<ElementDesignOptionFilter>(option)->get_DesignOptionId(), option);
  EXPECT_EQ(New<ElementLevelFilter>(option)->get_LevelId(), option);
  EXPECT_EQ(New<ElementPhaseStatusFilter>(option, ElementOnPhaseStatus::New)->get_PhaseId(), option);
  EXPECT_EQ(New<ElementPhaseStatusFilter>(option, ElementOnPhaseStatus::New)->GetPhaseStatuses(),
            std::vector{ElementOnPhaseStatus::New});
  EXPECT_EQ(New<FamilySymbolFilter>(option)->get_FamilyId(), option);
  EXPECT_EQ(New<ElementStructuralTypeFilter>(Structure::StructuralType::Beam)->get_StructuralType(),
            Structure::StructuralType::Beam);
  EXPECT_EQ(New<Structure::StructuralWallUsageFilter>(StructuralWallUsage::Bearing)->get_StructuralWallUsage(),
            StructuralWallUsage::Bearing);
  // Here a real type is needed, because this filter looks the id up in the document when it is
  // made.
  EXPECT_EQ(New<FamilyInstanceFilter>(document, doorType->get_Id())->get_FamilySymbolId(), doorType->get_Id());
  EXPECT_EQ(New<CurveElementFilter>(CurveElementType::Cloud)->get_CurveElementType(), CurveElementType::Cloud);

  const auto given = New<Outline>(XYZ(0, 0, 0), XYZ(1, 2, 3));
  // The filter must hold a copy of the outline: moving the corner of the given one to 9, 9, 9
  // leaves 1, 2, 3 in the filter.
  const auto box = New<BoundingBoxIntersectsFilter>(given, 0.5);
  given->set_MaximumPoint(XYZ(9, 9, 9));
  EXPECT_TRUE(box->GetBoundingBox()->get_MaximumPoint().IsAlmostEqualTo(XYZ(1, 2, 3)));
  EXPECT_EQ(box->get_Tolerance(), 0.5);
  // At y = 50 the point lies in no wall. The collector receives the filter in this state, and
  // moving the point into C afterwards changes the filter but not the collector, which still finds
  // nothing.
  const auto point = New<BoundingBoxContainsPointFilter>(XYZ(5, 50, 1));
  const auto collector = New<FilteredElementCollector>(document)->WherePasses(point);
  point->set_Point(XYZ(5, 100, 1));
  EXPECT_TRUE(point->get_Point().IsAlmostEqualTo(XYZ(5, 100, 1)));
  EXPECT_TRUE(point->PassesFilter(c));
  EXPECT_TRUE(collector->ToElementIds().empty()) << "keeps what it was given";

  // The local variable box hides the fixture's method of that name, hence this->.
  EXPECT_NEAR(New<ElementIntersectsSolidFilter>(this->box({0, 0, 0}, 2))->GetSolid()->get_Volume(), 8, 1e-9);
  const auto crossing = New<ElementIntersectsElementFilter>(a);
  EXPECT_EQ(crossing->GetElement()->get_Id(), a->get_Id());
  // The id is read before the wall is deleted, since it is needed afterwards to ask for an element
  // that no longer exists.
  const ElementId old = a->get_Id();
  changed([&] { document->Delete({old}); });
  // The filter outlives its element: GetElement then gives null, and nothing passes. Asking by the
  // old id gives false as well instead of throwing.
  EXPECT_FALSE(crossing->GetElement());
  EXPECT_FALSE(crossing->PassesFilter(b)) << "nothing meets what is gone";
  EXPECT_FALSE(crossing->PassesFilter(document, old));
}

TEST_F(ElementFilters, RefuseByName) {
  const Ref<ElementFilter> walls = New<ElementClassFilter>(typeOf<Wall>()),
                           gone = New<ElementClassFilter>(typeOf<Wall>());
  // A disposed filter, for the two checks at the end: it can neither become part of another filter
  // nor be asked itself.
  gone->Dispose();
  // Each entry makes one call with a null in it and names the argument that the exception must
  // blame.
  const struct {
    std::function<void()> make;
    const char* argument;
  } cases[] = {
      {[&] { New<LogicalAndFilter>(nullptr, walls); }, "filter1"},
      {[&] { New<LogicalOrFilter>(walls, nullptr); }, "filter2"},
      {[&] {
         // A null inside a list is blamed on the list, as there is no name for a single entry.
         New<LogicalAndFilter>(std::vector<Ref<ElementFilter>>{walls, nullptr});
       },
       "filters"},
      {[&] { New<ElementClassFilter>(nullptr); }, "type"},
      {[&] {
         New<ElementMulticlassFilter>(std::vector<Type>{typeOf<Wall>(), nullptr});
       },
       "typeList"},
      {[&] { New<ExclusionFilter>(std::vector<ElementId>{nullptr}); }, "idsToExclude"},
      {[&] { New<ElementWorksetFilter>(nullptr); }, "worksetId"},
      {[&] { New<BoundingBoxIsInsideFilter>(nullptr); }, "outline"},
      {[&] { New<BoundingBoxContainsPointFilter>(nullptr, 1.0); }, "point"},
      {[&] { New<ElementIntersectsSolidFilter>(nullptr); }, "solid"},
      {[&] { New<ElementIntersectsElementFilter>(nullptr); }, "element"},
      {[&] { ElementIntersectsFilter::IsElementSupported(nullptr); }, "element"},
  };
  for (const auto& [make, argument] : cases) EXPECT_EQ(thrownBy<ArgumentNullException>(make).get_ParamName(), argument);
  // The id of a wall exists in the document but names no family symbol, so it is refused as a
  // wrong argument, not as a missing one.
  EXPECT_EQ(thrownBy<ArgumentException>([&] { New<FamilyInstanceFilter>(document, a->get_Id()); }).get_ParamName(),
            "familySymbolId");
  // The name at the end of the message is type, although the constructor's argument is typeList:
  // the refusal comes from translating the single type.
  EXPECT_EQ(
      thrownBy<ArgumentException>([] {
        New<ElementMulticlassFilter>(std::vector{typeOf<Wall>(), typeOf<CombinableElement>()});
      }).get_Message(),
      "Input type is of an element type that exists in the API, but not in Tarsil's native object model. Try using "
      "a combination of GenericForm and GeomCombination elements instead.\nParameter name: type");
  thrownBy<InvalidObjectException>([&] { New<LogicalAndFilter>(walls, gone); });
  thrownBy<InvalidObjectException>([&] { gone->PassesFilter(a); });
}

TEST_F(ElementFilters, TellWhichElementsHaveSolids) {
  // Walls and doors have solids that can be intersected; a level has none, so both questions must
  // be answered with no.
  EXPECT_TRUE(ElementIntersectsFilter::IsCategorySupported(a));
  EXPECT_TRUE(ElementIntersectsFilter::IsElementSupported(door));
  EXPECT_FALSE(ElementIntersectsFilter::IsCategorySupported(level));
  EXPECT_FALSE(ElementIntersectsFilter::IsElementSupported(level));
}

TEST_F(ElementFilters, ARecordSaysWhatQuickFiltersAsk) {
  // The record is built straight from the native wall, with the public object taking ownership of
  // the engine's record.
  const auto record = New<ElementRecord>(Vantrel::Owner(new eng::ElementRecord(c->native())));
  EXPECT_EQ(record->GetId(), c->get_Id());
  EXPECT_EQ(record->GetCategoryId(), BuiltInCategory::OST_Walls);
  EXPECT_EQ(record->get_WorksetId(), WorksetId(0));
  EXPECT_EQ(record->GetDesignOptionId(), option);
  EXPECT_TRUE(record->IsCurveDriven() && !record->IsAnElementType() && record->HasBoundingBox());
  // The box is fetched before the record is disposed of and read after it, so it must not depend
  // on the record. Its largest x is 10, where C ends.
  const auto box = record->GetBoundingBox();
  record->Dispose();
  EXPECT_NEAR(box->get_MaximumPoint().get_X(), 10, 1e-9);
  thrownBy<InvalidObjectException>([&] { record->GetId(); });
  // A level has no box around it, and its record must say so.
  EXPECT_FALSE(New<ElementRecord>(Vantrel::Owner(new eng::ElementRecord(level->native())))->HasBoundingBox());
}
