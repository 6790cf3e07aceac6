// Views and sheets, and what is drawn and hidden in them.
#include "benchmarks/series/Site.h"
#include "engine/tables/TableView.h"
#include "engine/worksets/worksets.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/tables/TableView.h"
#include "interface/DB/tags/IndependentTag.h"
#include "interface/DB/texts/TextElement.h"
#include "interface/DB/views/ViewSheet.h"

// Pairs a name with a maker that draws one more view, sheet or annotation, or changes how
// something shows in the shared plan, each time it is called. The bench calls a maker with i
// running from 0 inside one open transaction, and names and places are mostly derived from i to
// keep them apart. A returned element is then renamed, moved, copied and deleted in turn; nullptr
// means that only the making is timed. What a row needs once is set up at i == 0, within the
// measured time, and must bear repeating, since a series may be undone and run again on the same
// site.
const std::vector<Kind> Kinds::drawings{
    {"plan",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewViewPlan(Site::named("Plan ", i), s.level, ViewPlanType::FloorPlan);
     }},
    {"plan without a name",  // it gets that of its level
     [](Site& s, int i) -> Ref<Element> {
       // A new level for each call, at 100, 110, 120 and so on, so that no two plans take their
       // name from the same one.
       return s.create->NewViewPlan(nullptr, s.create->NewLevel(100 + i * 10), ViewPlanType::FloorPlan);
     }},
    {"plan of its own level",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewViewPlan(Site::named("Storey ", i), s.create->NewLevel(100 + i * 10),
                                    ViewPlanType::FloorPlan);
     }},
    {"plan after a template",
     [](Site& s, int i) -> Ref<Element> {
       const auto made = s.create->NewViewPlan(Site::named("Plan ", i), s.level, ViewPlanType::FloorPlan);
       // The shared plan serves as the template of each new one, so its settings are read again on
       // each call while the plans that follow it grow in number.
       made->ApplyTemplate(s.plan);
       return made;
     }},
    {"drafting view", [](Site& s, int) -> Ref<Element> { return s.create->NewViewDrafting(); }},
    {"view in space",
     [](Site& s, int) -> Ref<Element> {
       return s.create->NewView3D({1, 1, -1});
     }},
    {"section",
     [](Site& s, int i) -> Ref<Element> {
       const auto box = New<BoundingBoxXYZ>();
       // Only the upper corner is set, and its height grows with i: 9 for the first section, 12
       // for the fourth. So no two sections get the same box.
       box->set_Max({9, 9, 9.0 + i});
       return s.create->NewViewSection(box);
     }},
    {"sheet", [](Site& s, int) -> Ref<Element> { return s.create->NewViewSheet(nullptr); }},
    {"sheet with a plan",
     [](Site& s, int i) -> Ref<Element> {
       const auto sheet = s.create->NewViewSheet(nullptr);
       // The plan is new as well, and it is the sheet that is returned: what is done to the
       // element afterwards meets a sheet with a view on it.
       sheet->AddView(s.create->NewViewPlan(Site::named("Plan ", i), s.level, ViewPlanType::FloorPlan), UV(1, 1));
       return sheet;
     }},
    {"plan on one sheet",
     [](Site& s, int i) -> Ref<Element> {
       const auto made = s.create->NewViewPlan(Site::named("Plan ", i), s.level, ViewPlanType::FloorPlan);
       // One sheet gathers the plans of the whole series, one unit apart: call 7 puts its plan at
       // (7, 1). The plan is returned, so a later deletion takes it away while the sheet still
       // holds the others.
       s.sheet->AddView(made, UV(i, 1));
       return made;
     }},
    {"detail line", [](Site& s, int i) -> Ref<Element> { return s.create->NewDetailCurve(s.plan, Site::lineAt(i)); }},
    {"dimension",
     [](Site& s, int i) -> Ref<Element> {
       const auto references = New<ReferenceArray>();
       // Two new grids per call, 5 apart and running along y. The dimension line runs 9 along x
       // from the same place, so it crosses both at a right angle and measures 5.
       for (const double x : {0, 5})
         references->Append(New<Reference>(
             s.create->NewGrid(Line::get_Bound(Site::placeOf(i) + XYZ(x, 0, 0), Site::placeOf(i) + XYZ(x, 9, 0)))));
       return s.create->NewDimension(s.plan, Line::get_Bound(Site::placeOf(i), Site::placeOf(i) + XYZ(9, 0, 0)),
                                     references);
     }},
    {"spot elevation",
     [](Site& s, int i) -> Ref<Element> {
       // All spots refer to the same level and differ only in place, so that one level collects as
       // many dependents as there are calls.
       return s.create->NewSpotElevation(s.plan, New<Reference>(s.level), Site::placeOf(i), {}, {}, {}, false);
     }},
    {"tag of one wall",
     [](Site& s, int i) -> Ref<Element> {
       // The tags hang on one wall in one view, so this shows what a tag costs when its wall has
       // many already.
       return s.create->NewTag(s.plan, s.longWall, false, TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal,
                               Site::placeOf(i));
     }},
    {"text note",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewTextNote(s.plan, Site::placeOf(i), {1, 0, 0}, {0, 1, 0}, 0, TextAlignFlags::TEF_ALIGN_LEFT,
                                    "Note");
     }},
    {"wall hidden in a view",
     [](Site& s, int i) -> Ref<Element> {
       // The wall was there before, so there is nothing new to return; what grows is the number of
       // walls hidden in the one plan.
       s.plan->Hide(Site::only(s.walls[i]));
       return nullptr;
     },
     Where::AmongWalls},
    {"wall shown again in a view",
     [](Site& s, int i) -> Ref<Element> {
       // The first call hides the walls together, and each call then takes one out. Among 100
       // walls, 99 are still hidden after call 0 and none after call 99.
       if (i == 0) s.plan->Hide(s.allWalls());
       s.plan->Unhide(Site::only(s.walls[i]));
       return nullptr;
     },
     Where::AmongWalls},
    {"hidden wall deleted",
     [](Site& s, int i) -> Ref<Element> {
       // The walls must be hidden before the first one goes, so that each deletion meets a wall
       // that the plan hides.
       if (i == 0) s.plan->Hide(s.allWalls());
       s.document->Delete(s.walls[i]->get_Id());
       return nullptr;
     },
     Where::AmongWalls},
    {"wall coloured in a view",
     [](Site& s, int i) -> Ref<Element> {
       // One wall per call, so the overrides of the plan grow one by one; the next row sets them
       // in a single call instead.
       s.plan->set_ProjColorOverrideByElement({s.walls[i]->get_Id()}, s.red);
       return nullptr;
     },
     Where::AmongWalls},
    {"coloured wall deleted",
     [](Site& s, int i) -> Ref<Element> {
       // The colours are set once for the whole list, before any wall is deleted. Doing it on each
       // call would also pass the ids of walls that are gone.
       if (i == 0) {
         std::vector<ElementId> all;
         for (const auto& w : s.walls) all.push_back(w->get_Id());
         s.plan->set_ProjColorOverrideByElement(all, s.red);
       }
       s.document->Delete(s.walls[i]->get_Id());
       return nullptr;
     },
     Where::AmongWalls},
    {"subcategory hidden in a view",
     [](Site& s, int i) -> Ref<Element> {
       const auto categories = s.document->get_Settings()->get_Categories();
       // The subcategory is made under that of the walls and hidden at once. Its name carries i
       // because its siblings from earlier calls stay there.
       s.plan->setVisibility(categories->NewSubcategory(categories->get_Item("Walls"), Site::named("Kind ", i)), false);
       return nullptr;
     }},
    {"leader of a text",
     [](Site& s, int i) -> Ref<Element> {
       const auto made = s.create->NewTextNote(s.plan, Site::placeOf(i), {1, 0, 0}, {0, 1, 0}, 0,
                                               TextAlignFlags::TEF_ALIGN_LEFT, "Note");
       // The note is otherwise the same as in the row of text notes, so the difference between the
       // two is the cost of the leader.
       made->AddLeader(TextNoteLeaderTypes::TNLT_STRAIGHT_L);
       return made;
     }},
    {"cell of one table",
     [](Site& s, int i) -> Ref<Element> {
       // The table is made directly in the engine, sized before any cell is written, and kept in
       // s.one for the calls that follow. A repeated series makes a new one here, as the former
       // was undone.
       if (i == 0) {
         const auto made = s.document->native().add<eng::TableView>();
         made->table.body.setNumberOfRows(100);
         made->table.body.setNumberOfColumns(100);
         s.one = wrap<TableView>(&*made);
       }
       // Runs through the cells row by row: i = 250 is row 2, column 50. With 100 rows of 100
       // columns, ten thousand calls end at row 99, column 99, so a longer series would need a
       // larger table.
       New<TableSectionData>(as<TableView>(s.one), SectionType::Body)
           ->SetCellText(i / 100, i % 100, Site::named("", i));
       return nullptr;
     }},
    {"grids held at their distance",
     [](Site& s, int i) -> Ref<Element> {
       const auto references = New<ReferenceArray>();
       for (const double x : {0, 5})
         references->Append(New<Reference>(
             s.create->NewGrid(Line::get_Bound(Site::placeOf(i) + XYZ(x, 0, 0), Site::placeOf(i) + XYZ(x, 9, 0)))));
       const auto made = s.create->NewDimension(
           s.plan, Line::get_Bound(Site::placeOf(i), Site::placeOf(i) + XYZ(9, 0, 0)), references);
       // Locking comes last, as it holds the distance between the two grids that the dimension
       // already refers to. Later moves and copies thus meet a dimension that constrains.
       made->set_IsLocked(true);
       return made;
     }},
    {"workset hidden in a view",
     [](Site& s, int i) -> Ref<Element> {
       // The workset is added through the engine, which gives an element id; the view asks for a
       // workset id, made from the same integer.
       const ElementId made = eng::addWorkset(s.document->native(), Site::named("Set ", i));
       s.plan->SetWorksetVisibility(WorksetId(made.get_IntegerValue()), WorksetVisibility::Hidden);
       return nullptr;
     }},
    {"sheet with a number",
     [](Site& s, int i) -> Ref<Element> {
       const auto made = s.create->NewViewSheet(nullptr);
       // The number is set on a sheet that exists already, so this row measures making and
       // renumbering together: P0, P1, P2 and so on.
       made->set_SheetNumber(Site::named("P", i));
       return made;
     }},
};
