// What people do on drawings: how views look, what is written beside the model, and what lies on sheets.
#pragma once
#include "interface/DB/categories/Category.h"
#include "interface/DB/filters/FilterRules.h"
#include "interface/DB/filters/ParameterFilterElement.h"
#include "interface/DB/leaders/Leader.h"
#include "interface/DB/patterns/Patterns.h"
#include "interface/DB/rooms/Area.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/tags/IndependentTag.h"
#include "interface/DB/texts/TextElement.h"
#include "interface/DB/views/SunAndShadowSettings.h"
#include "interface/DB/views/View.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/testing/randomHistory.h"

namespace Vantrel::Tarsil {

// Adds a table of named random edits on views, sheets, notes, tags, lines, patterns and filters to
// the step lists that RandomHistory keeps in known. A step takes its choices from pick, finds its
// targets through any and similar helpers, and changes them through document. The steps hand
// nothing to each other except the document, so one works on whatever earlier ones left there.
// Steps that set properties of a view, note, tag or sheet return early when their search yields
// null.
struct DrawnHistory : RandomHistory {
  // The member initializer of onDrawings has run before this body, so the table is complete when
  // its address is stored. The address points into this object, so a copy would still refer to the
  // table of the original.
  explicit DrawnHistory(unsigned usualSeed) : RandomHistory(usualSeed) { known.push_back(&onDrawings); }

  // The argument of pick must equal the length of the array: pick(4) serves as an index from 0 to
  // 3. A fifth category would never be chosen unless the 4 grows with it.
  Ref<Category> anyCategory() {
    static const BuiltInCategory some[]{BuiltInCategory::OST_Walls, BuiltInCategory::OST_Doors,
                                        BuiltInCategory::OST_Floors, BuiltInCategory::OST_Lines};
    return document->get_Settings()->get_Categories()->get_Item(some[pick(4)]);
  }
  // Results of pick(256) fit in one byte, so the casts lose nothing.
  Ref<Color> anyColor() {
    return New<Color>(std::uint8_t(pick(256)), std::uint8_t(pick(256)), std::uint8_t(pick(256)));
  }
  // Looks up each id in the document as it is now, and an empty list gives an empty set.
  Ref<ElementSet> setOf(const Ids& ids) {
    const auto set = New<ElementSet>();
    for (const ElementId id : ids) set->Insert(document->get_Element(id));
    return set;
  }

  // Each entry pairs a name with a lambda that captures this, so document and the random choices
  // are read when a step runs, not when the table is built. The captured pointer is a second
  // reason not to copy the object.
  const Steps onDrawings = {
      {"view",
       [&] {
         // There are a thousand possible names, V0 to V999, so a long history can ask for one
         // twice.
         const auto plan = document->get_Create()->NewViewPlan(String("V" + std::to_string(pick(1000))), any<Level>(),
                                                               ViewPlanType::FloorPlan);
         if (const auto view = any<View>()) view->Hide(setOf(walls(3)));
         const auto sheet = document->get_Create()->NewViewSheet(nullptr);
         // Half the time the new plan goes on the sheet, otherwise some view of the document,
         // which may already lie on another sheet. The cast gives both arms of the choice the same
         // type.
         sheet->AddView(pick(2) ? Ref<View>(plan) : any<View>(), UV(1, 1));
       }},
      {"section, view in space and drafting view",
       [&] {
         const auto box = New<BoundingBoxXYZ>();
         const auto axes = New<Transform>(Transform::get_Identity());
         // One of eight directions, 45 degrees apart, from 0 to 315 degrees.
         const double turn = pick(8) * std::numbers::pi / 4;
         axes->set_BasisX({std::cos(turn), std::sin(turn), 0});
         axes->set_BasisY({0, 0, 1});
         // This is the cross product of the other two axes, which keeps the frame right-handed
         // with axes of length one. With turn 0, X is (1, 0, 0), Y is (0, 0, 1) and Z becomes (0,
         // -1, 0). Whoever changes one axis must change this one too.
         axes->set_BasisZ({std::sin(turn), -std::cos(turn), 0});
         axes->set_Origin(spot());
         box->set_Transform(axes);
         box->set_Min({-10, -5, -15});
         // The far corner is above the near one on every axis: the box is 40 wide, 25 high and,
         // with the last number between 0 and 9, from 15 to 24 deep.
         box->set_Max({30, 20, double(pick(10))});
         document->get_Create()->NewViewSection(box);
         // The first two numbers are -1, 0 or 1 and can both be zero, but the third is -1.5, -0.5
         // or 0.5. Thus the direction never has length zero.
         document->get_Create()->NewView3D({pick(3) - 1.0, pick(3) - 1.0, pick(3) - 1.5});
         if (pick(3) == 0) document->get_Create()->NewViewDrafting();
       }},
      {"how a view looks",
       [&] {
         const auto view = any<View>();
         if (!view) return;
         // Scales run from 1 to 200; the added 1 keeps out zero.
         view->set_Scale(1 + pick(200));
         if (pick(2)) view->setVisibility(anyCategory(), pick(2));
         // The second search does not exclude the first view, so a view may be handed itself as
         // its template.
         if (const auto other = any<View>(); other && pick(4) == 0) view->ApplyTemplate(other);
         // These walls are chosen without regard to what the view hides, so the call can also meet
         // walls that were visible all along.
         if (pick(3) == 0) view->Unhide(setOf(walls(2)));
       }},
      {"what a view shows of its plane",
       [&] {
         const auto view = any<View>();
         if (!view) return;
         const auto box = view->get_CropBox();
         if (!box) return;
         // Scales only the far corner, by 0.5, 1, 1.5 or 2, and leaves the near one. A corner at
         // (30, 20, 8) becomes (15, 10, 4) with the factor 0.5. The changed box is then given back
         // to the view by set_CropBox.
         box->set_Max(box->get_Max() * (0.5 + pick(4) * 0.5));
         view->set_CropBox(box);
         view->set_CropBoxActive(pick(2));
       }},
      {"how a view draws some elements",
       [&] {
         const auto view = any<View>();
         if (!view) return;
         // One time in three the colour is null, so the setter is also called without one. Each
         // override in this step asks for its walls anew, so the three need not fall on the same
         // ones.
         view->set_ProjColorOverrideByElement(walls(3), pick(3) ? anyColor() : nullptr);
         view->set_CutLineWeightOverrideByElement(walls(3), 1 + pick(16));
         if (const auto dashes = any<LinePatternElement>()) view->set_CutLinePatternOverrideByElement(walls(3), dashes);
       }},
      {"picture of a view",
       [&] {
         // Goes past the interface to the engine's own view, which may not be found. What draw
         // returns is dropped, so this step compares nothing; it only makes the drawing run on
         // whatever state the history has reached.
         const auto* view = document->native().find<eng::DBView>(anyId<eng::DBView>());
         if (view && view->canBePrinted()) eng::draw(eng::takePage(*view), pick(2) ? 0 : 20);
       }},
      {"light and shadows",
       [&] {
         const auto view = any<View>();
         // Null stands for two cases here, no view at all and a view without such settings, and
         // one test below covers both.
         const auto sun = view ? view->get_SunAndShadowSettings() : nullptr;
         if (!sun) return;
         sun->set_SharesSettings(false);
         // The cast counts on the enumerators having the values 0 to 3.
         sun->set_SunAndShadowType(SunAndShadowType(pick(4)));
         sun->set_Azimuth(pick(6));
         sun->FitToModel();
       }},
      {"sheet that is planned",
       [&] {
         // Makes a new placeholder or takes a sheet that exists, which may be a real one already.
         // The conversion below is therefore tried on both kinds.
         const auto sheet = pick(2) ? ViewSheet::CreatePlaceholder(document) : any<ViewSheet>();
         if (!sheet) return;
         // Only thirty numbers, A0 to A29, so a sheet is often given one that another sheet may
         // have.
         sheet->set_SheetNumber(String("A" + std::to_string(pick(30))));
         if (pick(2)) sheet->ConvertToRealSheet(ElementId());
       }},
      {"tag, text and line on a drawing",
       [&] {
         const auto view = any<View>();
         document->get_Create()->NewDetailCurve(view, curve());
         document->get_Create()->NewTextNote(view, spot(), XYZ(1, 0, 0), XYZ(0, 1, 0), 1,
                                             TextAlignFlags::TEF_ALIGN_LEFT, "Text");
         if (const auto wall = any<Wall>())
           document->get_Create()->NewTag(view, wall, pick(2), TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal,
                                          spot());
       }},
      {"what a text says",
       [&] {
         const auto note = any<TextNote>();
         if (!note) return;
         note->set_Text(pick(2) ? "More text" : "A text that is longer, and\ngoes on in another line");
         // Between 1 and 9, never zero.
         note->set_Width(1 + pick(9));
         note->set_Coord(spot());
         const auto leader = note->AddLeader(pick(2) ? TextNoteLeaderTypes::TNLT_STRAIGHT_L
                                                     : TextNoteLeaderTypes::TNLT_ARC_R);
         leader->set_End(spot());
         // Comes last, because leader is used above and must still belong to the note there.
         if (pick(3) == 0) note->RemoveLeaders();
       }},
      {"tag that is moved",
       [&] {
         const auto tag = any<IndependentTag>();
         if (!tag) return;
         tag->set_TagHeadPosition(spot());
         // Any number but zero counts as true, so two tags in three get a leader. The setters
         // below run whatever was chosen here, also for a tag without a leader or with an attached
         // end.
         tag->set_HasLeader(pick(3));
         tag->set_LeaderEndCondition(pick(2) ? LeaderEndCondition::Free : LeaderEndCondition::Attached);
         tag->set_LeaderElbow(spot());
         tag->set_LeaderEnd(spot());
       }},
      {"tag of a room and of an area",
       [&] {
         // The space is a room or an area, and the cast to the other kind gives null, so one run
         // makes at most one tag.
         const auto space = any<SpatialElement>();
         // Whole feet from 0 to 39 each way, chosen without looking at the space, so the tag may
         // lie outside it.
         const UV at(pick(40), pick(40));
         if (const auto room = as<Architecture::Room>(space)) document->get_Create()->NewRoomTag(room, at, any<View>());
         if (const auto area = as<Area>(space)) document->get_Create()->NewAreaTag(any<ViewPlan>(), area, at);
       }},
      {"height or place on a face",
       [&] {
         // The cast to Element is needed because a floor and a wall have no common type that the
         // choice could find by itself.
         const auto face = faceOf(pick(2) ? Ref<Element>(any<Floor>()) : any<Wall>());
         if (!face) return;
         // From the point at (0, 0, 0) the leader would go slantwise to (1, 1, 0) and then level
         // to (2, 1, 0).
         const XYZ at = spot(), bend = at + XYZ(1, 1, 0), end = at + XYZ(2, 1, 0);
         const auto create = document->get_Create();
         if (pick(2)) create->NewSpotElevation(any<View>(), face->get_Reference(), at, bend, end, at, pick(2));
         else create->NewSpotCoordinate(any<View>(), face->get_Reference(), at, bend, end, at, pick(2));
       }},
      {"line in the model",
       [&] {
         const auto ground = document->get_Create()->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
         const auto line = document->get_Create()->NewModelCurve(curve(), ground);
         if (pick(2)) line->set_GeometryCurve(curve());
       }},
      {"lines that become details",
       [&] {
         const auto lines = New<ModelCurveArray>();
         // Counts down to and including 0, so there are one to three tries: with 2 it runs for 2,
         // 1 and 0. The same line can be added twice, and the array stays empty when the document
         // has no model lines.
         for (int i = pick(3); i >= 0; --i)
           if (const auto line = any<ModelCurve>()) lines->Append(line);
         document->ConvertModelToDetailCurves(any<View>(), lines);
       }},
      {"details that become lines",
       [&] {
         const auto lines = New<DetailCurveArray>();
         // Again one to three tries, now over detail curves, so the two steps can carry the same
         // drawing back and forth.
         for (int i = pick(3); i >= 0; --i)
           if (const auto line = any<DetailCurve>()) lines->Append(line);
         document->ConvertDetailToModelCurves(any<View>(), lines);
       }},
      {"patterns",
       [&] {
         // The line pattern and the fill pattern of one run share this name.
         const auto name = String("P" + std::to_string(pick(30)));
         const auto dashes = New<LinePattern>(name);
         // The dash is 0.1 to 0.5 long and never zero, and the gap is always 0.1.
         dashes->SetSegments({New<LinePatternSegment>(LinePatternSegmentType::Dash, 0.1 * (1 + pick(5))),
                              New<LinePatternSegment>(LinePatternSegmentType::Space, 0.1)});
         // This local known hides the member list of the same name. When there is no pattern yet,
         // the test stops before pick and a new one is created.
         if (const auto known = any<LinePatternElement>(); known && pick(2)) known->SetLinePattern(dashes);
         else LinePatternElement::Create(document, dashes);
         FillPatternElement::Create(document, New<FillPattern>(name, FillPatternTarget::Drafting,
                                                               FillPatternHostOrientation::ToView, 0.0, 0.1));
       }},
      {"filter for views",
       [&] {
         const std::vector<Ref<FilterRule>> rules{ParameterFilterRuleFactory::CreateEqualsRule(
             BuiltInParameter::ALL_MODEL_MARK, String("S" + std::to_string(pick(30))), true)};
         // An existing filter gets new rules only; its name and categories are not passed. Without
         // one, or on the other half of the choices, a new filter for a single category is made.
         if (const auto known = any<ParameterFilterElement>(); known && pick(2)) known->SetRules(rules);
         else
           ParameterFilterElement::Create(document, String("F" + std::to_string(pick(30))), {anyCategory()->get_Id()},
                                          rules);
       }},
  };
};

}  // namespace Vantrel::Tarsil
