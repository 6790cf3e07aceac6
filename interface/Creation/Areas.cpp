// Areas, their plans, and the lines that bound them.
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/AreaScheme.h"
#include "engine/rooms/placing.h"
#include "engine/rooms/RoomTag.h"
#include "engine/sketches/CurveElem.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/views/ViewKinds.h"
#include "engine/views/viewPhase.h"
#include "interface/core/elements.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/Document.h"
#include "interface/Creation/planPoint.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/rooms/Area.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/views/ViewKinds.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
using DB::ElementId, DB::UV;
using eng::DBViewPlan;

// --- plans

static ElementId findScheme(const eng::ADocument& document, bool isGross) {  // the eldest
  // A default id stands for "none found" and is what the caller gets when no scheme matches. Once
  // it is set, the first test below fails for later schemes, so the first match visited is kept.
  ElementId found;
  // The cast relies on the class filter given to each(): it has no check of its own.
  document.elements().each(eng::classOf<eng::AreaMeasureElem>(), [&](const eng::Element& e) {
    if (found == ElementId() && static_cast<const eng::AreaMeasureElem&>(e).isGross == isGross) found = e.id();
  });
  return found;
}

// Input is checked before create() is entered: first the level for null, then its document, then
// the enum value. The scheme lookup and the name check run inside, where the document may be
// edited.
Ref<DB::ViewPlan> Document::NewAreaViewPlan(const String& pViewName, const Ref<DB::Level>& pLevel,
                                            DB::AreaElemType areaElemType) {
  return call([&] {
    requireGiven(pLevel);
    eng::ADocument& document = engine(getDocument());
    requireIn(document, pLevel, "pLevel");
    require(isMember(areaElemType));
    const std::string& given = pViewName;
    // An empty name falls back to the level's: for a level named "L1" the plan is called "L1" too,
    // and that name must pass the same uniqueness check below.
    const std::string name = given.empty() ? engine(pLevel).name : given;
    return create<DB::ViewPlan>(document, "", [&](eng::ADocument& d) {
      // GrossArea looks for a gross scheme; the other accepted values look for one that is not
      // gross. Without a match no plan is made.
      const ElementId scheme = findScheme(d, areaElemType == DB::AreaElemType::GrossArea);
      if (scheme == ElementId()) throw InvalidOperationException("");
      const ElementId made = DBViewPlan::create(d, name, engine(pLevel).id(), false);
      // The scheme id is what makes this an area plan: addArea and NewAreaBoundaryLine refuse a
      // plan whose id is unset.
      d.edit(d.at<DBViewPlan>(made))->areaSchemeId = scheme;
      // The check takes the plan element itself, so it can only come after creation.
      if (!eng::isNameFree(*d.find(made), name)) throw InvalidOperationException("The name is not unique!");
      return made;
    });
  });
}

// --- areas

static ElementId addArea(eng::ADocument& document, const DBViewPlan& plan, const UV& point) {
  // Shared by NewArea and NewAreas, so both refuse a plan without a scheme in the same way.
  if (plan.areaSchemeId == ElementId()) throw InvalidOperationException("The view is no area plan.");
  // An area is stored as a kind of room. Its phase, scheme and level are read from the plan; the
  // caller supplies just the point.
  return addRoom(document, {eng::RoomKind::Area, eng::getViewPhaseId(plan), plan.areaSchemeId}, plan.genLevelId,
                 planPoint(point));
}
// The lambda receives the engine's plan, unwrapped from the ARG list, and leaves the scheme check
// to addArea.
Ref<DB::Area> Document::NewArea(const Ref<DB::ViewPlan>& areaView, const UV& point) {
  return call(
      getDocument().ptr(),
      [&](const DBViewPlan& plan, const UV& there) {
        return create<DB::Area>(engine(getDocument()), "",
                                [&](eng::ADocument& document) { return addArea(document, plan, there); });
      },
      ARG(areaView), ARG(point));
}
// Makes the areas of a whole batch within one change() call, with a tag for those records that
// carry a tag point.
Ref<DB::ElementSet> Document::NewAreas(const std::vector<Ref<AreaCreationData>>& dataList) {
  return call(
      getDocument().ptr(),
      [&](const auto& records) {
        eng::ADocument& document = engine(getDocument());
        // Runs over the full list before the change begins, so a view from another document in the
        // last record is refused before the first area is added.
        for (const Ref<AreaCreationData>& r : records) requireIn(document, r->areaView_, "dataList");
        const std::vector<ElementId> made = change(document, "", [&] {
          std::vector<ElementId> ids;
          for (const Ref<AreaCreationData>& r : records) {
            const DBViewPlan& plan = engine(r->areaView_);
            ids.push_back(addArea(document, plan, r->point_));
            // The tag point is optional. When present, ids.back() is the area added just above, so
            // the tag must be made before the next record pushes its id.
            if (!r->tagPoint_.IsNull())
              addTag(document, document.at<eng::RoomElem>(ids.back()), planPoint(r->tagPoint_), plan.id());
          }
          return ids;
        });
        return list<DB::ElementSet, DB::Element>(document, made);
      },
      ARG(dataList));
}
Ref<DB::AreaTag> Document::NewAreaTag(const Ref<DB::ViewPlan>& areaView, const Ref<DB::Area>& room, const UV& point) {
  return call(
      getDocument().ptr(),
      [&](const DBViewPlan& plan, const eng::RoomElem& area, const UV& there) {
        // The tag goes into the view of the given plan, through the same addTag that NewAreas
        // uses.
        return create<DB::AreaTag>(engine(getDocument()), "", [&](eng::ADocument& document) {
          return addTag(document, area, planPoint(there), plan.id());
        });
      },
      ARG(areaView), ARG(room), ARG(point));
}

// Draws a model curve of the AreaSeparation type and ties it to the plan's level, scheme and
// phase.
Ref<DB::ModelCurve> Document::NewAreaBoundaryLine(const Ref<DB::SketchPlane>& sketchPlane,
                                                  const Ref<DB::Curve>& geometryCurve,
                                                  const Ref<DB::ViewPlan>& areaView) {
  return call([&] {
    // One test covers three references, so the exception does not tell which of them was null.
    require(sketchPlane && geometryCurve && areaView);
    eng::ADocument& document = engine(getDocument());
    requireIn(document, sketchPlane, "sketchPlane");
    requireIn(document, areaView, "areaView");
    const DBViewPlan& plan = engine(areaView);
    // Here a plan without a scheme is an argument error naming areaView, whereas addArea throws
    // InvalidOperationException for the same state.
    if (plan.areaSchemeId == ElementId()) throw ArgumentException("The view is no area plan.", "areaView");
    const geo::Curve& curve = engine(geometryCurve);
    return create<DB::ModelCurve>(document, "", [&](eng::ADocument& d) {
      const ElementId made = eng::CurveElem::create(sketchPlane->chooseSketchPlaneForModelElement(false), curve,
                                                    DB::CurveElementType::AreaSeparation);
      // CurveElem::create takes just the sketch plane, curve and type, so the rest is written
      // afterwards. The values come from the same plan fields that addArea uses, so lines and
      // areas made from one plan agree in level, scheme and phase.
      const auto line = d.edit(d.at<eng::CurveElem>(made));
      line->levelId = plan.genLevelId;
      line->areaSchemeId = plan.areaSchemeId;
      line->phaseCreated = eng::getViewPhaseId(plan);
      return made;
    });
  });
}

// --- records

AreaCreationData::AreaCreationData(const Ref<DB::ViewPlan>& areaView, const UV& point)
    : areaView_(areaView),
      point_(point) {
  // The result of planPoint is dropped; it is called for its check on the point, so that an unfit
  // point fails when the record is built and not later in NewAreas.
  callChecked([](const auto&, const UV& there) { planPoint(there); }, ARG(areaView), ARG(point));
}
// Takes no document: whether the view belongs to the right one is checked in NewAreas.
Ref<AreaCreationData> Application::NewAreaCreationData(const Ref<DB::ViewPlan>& areaView, const UV& point) {
  return New<AreaCreationData>(areaView, point);
}

}  // namespace Vantrel::Tarsil::Creation
