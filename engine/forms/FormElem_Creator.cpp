/*
 * Turns picks into forms and forms back into lines. Picks become curves, curves are chained into
 * loops, and loops are nested into groups of an outline with its holes; each group makes one form,
 * or one profile of it. Drawing a group into a sketch either adopts a picked line or adds a curve
 * that follows the pick. Groups are found before the first form is drawn, and profiles are drawn
 * in ascending order, because numbering compares each with the one before. Dissolving releases
 * adopted lines before it removes the form.
 */
#include "engine/forms/FormElem_Creator.h"
#include "engine/geometry/chains.h"
#include "engine/geometry/planes.h"
#include "engine/geometry/region.h"
#include "engine/sketches/FollowingCurve.h"
#include "engine/sketches/Sketch.h"

namespace Vantrel::Engine {

using geo::GeometryError, geo::Vec;
using Groups = std::vector<Picks>;

// Gives one curve for each pick, in the same order, so that an index into the curves is also one
// into the picks. It throws rather than leave a gap.
static std::vector<geo::Curve> picked(const ADocument& document, const Picks& picks) {
  std::vector<geo::Curve> curves;
  for (const geo::Reference& r : picks) {
    const std::optional<geo::Curve> c = curveAt(document, r);
    if (!c) throw GeometryError("A reference leads to no curve.");
    curves.push_back(*c);
  }
  return curves;
}

struct PickedLoop {
  const geo::Chain* chain;
  geo::Region area{};  // seen on the plane of all; empty: it is open, or there is no such plane
  int outer = -1;      // the smallest loop around it
  int depth = 0;       // how many are around it
};
// The results point into chains, which has to outlive them. An open chain, or curves without a
// common plane, leave the area empty, and such loops take no part in nesting.
static std::vector<PickedLoop> loopsOf(const geo::Chains& chains, const std::vector<geo::Curve>& curves) {
  const std::optional<geo::Frame> plane = geo::planeOf(curves, {});
  std::vector<PickedLoop> loops;
  for (const geo::Chain& chain : chains.all) {
    geo::Ring ring;
    for (const geo::Step& s : chain.steps) {
      if (!chain.closed || !plane) break;
      std::vector<Vec> points = curves[std::size_t(s.curve)].tessellate();
      if (s.back) std::reverse(points.begin(), points.end());
      // The last point of each curve is left out, since the next one begins there and the ring
      // would hold it twice.
      for (std::size_t i = 0; i + 1 < points.size(); ++i) ring.push_back({plane->in(points[i])});
    }
    // Areas are compared by size in nest, so each ring is turned to have a positive one.
    if (geo::area(ring) < 0) std::reverse(ring.begin(), ring.end());
    loops.push_back({&chain, {std::move(ring), {}}});
  }
  return loops;
}
// One point of the inner loop stands for all of it, which holds as long as loops do not cross.
// Squares with sides 30, 20 and 10 inside each other get depths 0, 1 and 2, and the innermost
// names the one of side 20 as its outer.
static void nest(std::vector<PickedLoop>& loops) {
  for (PickedLoop& inner : loops)
    for (std::size_t i = 0; i < loops.size(); ++i) {
      const PickedLoop& outer = loops[i];
      // Only a larger loop can lie around another, so two equal ones do not contain each other.
      if (&outer == &inner || inner.area.outer.empty() || outer.area.outer.empty() ||
          geo::area(outer.area) <= geo::area(inner.area) || !contains(outer.area, inner.area.outer[0].at))
        continue;
      ++inner.depth;
      if (inner.outer < 0 || geo::area(outer.area) < geo::area(loops[std::size_t(inner.outer)].area))
        inner.outer = int(i);
    }
}

// The picks of each form: an outline with its holes, or an open row.
static Groups groupsOf(const ADocument& document, const Picks& picks) {
  const std::vector<geo::Curve> curves = picked(document, picks);
  const geo::Chains chains = geo::chainsOf(curves);
  if (chains.forked) throw GeometryError("More than two curves meet in a point.");
  std::vector<PickedLoop> loops = loopsOf(chains, curves);
  nest(loops);
  Groups groups;
  std::vector<int> groupOf(loops.size(), -1);
  // Outlines go first, because a hole joins the group of the loop around it, which must exist by
  // then. Even depths are outlines and odd ones holes: of three nested squares, the outer two make
  // one group and the innermost is a form of its own. Open rows have depth 0 and get a group each.
  for (const bool holes : {false, true})
    for (std::size_t i = 0; i < loops.size(); ++i) {
      if ((loops[i].depth % 2 != 0) != holes) continue;
      if (!holes) groupOf[i] = int(groups.size()), groups.emplace_back();
      Picks& group = groups[std::size_t(groupOf[holes ? std::size_t(loops[i].outer) : i])];
      for (const geo::Step& s : loops[i].chain->steps) group.push_back(picks[std::size_t(s.curve)]);
    }
  return groups;
}

// A line that was only drawn for the form becomes a part of it.
static const CurveElem* lineToTake(const ADocument& document, const geo::Reference& pick) {
  // The line itself must have been picked, not something reached through another element, and it
  // must be a plain model line that belongs to no sketch or group. The path needs at least one id.
  const auto* line = document.find<CurveElem>(pick.path[0]);
  const bool isFree = line && pick.path.size() == 1 && &line->getRuntimeClass() == &classOf<CurveElem>() &&
                      line->kind == CurveElementType::ModelCurve && line->sketchId == ElementId() &&
                      line->groupId == ElementId();
  return isFree ? line : nullptr;
}
// Curves are looked up for all picks first, so a bad reference throws before the sketch is
// created. Path and axis have negative numbers and are not numbered, as their curves correspond to
// no other profile.
static void draw(const FormElem& form, int number, const Picks& picks) {
  ADocument& document = form.document();
  const std::vector<geo::Curve> curves = picked(document, picks);
  const Path3d& sketch = document.at<Path3d>(Path3d::create(form, number));
  for (std::size_t i = 0; i < picks.size(); ++i)
    if (const CurveElem* line = lineToTake(document, picks[i])) sketch.adopt(*line);
    else sketch.draw<FollowingCurve>(curves[i])->source = picks[i];
  if (number >= 0) form.numberCurves(number);
}

// Returns the open edit, so that the caller can go on setting fields of the new form.
template<class F = FormElem> static Edit<F> newElement(ADocument& document, bool isVoid) {
  const Edit<F> form = document.add<F>();
  form->isCutting = isVoid;
  return form;
}

// A form for each group; finish(form) gives it the rest.
template<class F = FormElem, class Finish>
static FormElem_Creator::Ids formOfEach(ADocument& document, const Picks& profile, bool isVoid, Finish finish) {
  FormElem_Creator::Ids made;
  for (const Picks& group : groupsOf(document, profile)) {
    // The form is in the document before its sketch is drawn, since the sketch is created for it.
    // Its profile is complete when finish is called.
    const Edit<F> form = newElement<F>(document, isVoid);
    draw(*form, 0, group);
    finish(form);
    made.push_back(form->id());
  }
  return made;
}
// Outlines are paired by their order: the first of each profile make one form, the second ones the
// next. Two profiles of three outlines each give three forms, and differing counts throw.
static FormElem_Creator::Ids formsThrough(ADocument& document, const std::vector<Picks>& profiles, bool isVoid,
                                          FunctionRef<void(const FormElem&)> finish) {
  std::vector<Groups> all;
  for (const Picks& p : profiles) all.push_back(groupsOf(document, p));
  FormElem_Creator::Ids made;
  for (std::size_t i = 0; i < all[0].size(); ++i) {
    const Edit<FormElem> form = newElement(document, isVoid);
    for (std::size_t number = 0; number < all.size(); ++number) {
      if (all[number].size() != all[0].size()) throw GeometryError("The profiles have as many outlines each.");
      draw(*form, int(number), all[number][i]);
    }
    finish(*form);
    made.push_back(form->id());
  }
  return made;
}

using Ids = FormElem_Creator::Ids;

Ids FormElem_Creator::createFormByLoft(ADocument& document, const std::vector<Picks>& profiles, bool isVoid) {
  if (profiles.size() < 2) throw GeometryError("A loft needs two profiles at least.");
  return formsThrough(document, profiles, isVoid, [](const FormElem&) {});
}
Ids FormElem_Creator::createFormByExtrude(ADocument& document, const Picks& profile, Vec direction, bool isVoid) {
  if (length(direction) < geo::kShortCurve) throw GeometryError("An extrusion of no height.");
  // Each outline becomes profile 0, and drawOut adds the second one at the given distance.
  return formOfEach(document, profile, isVoid, [&](const Edit<FormElem>& form) { form->drawOut(direction); });
}
Ids FormElem_Creator::createFormBySweptBlend(ADocument& document, const std::vector<Picks>& profiles, const Picks& path,
                                             bool isVoid) {
  // The path is drawn into each form after its profiles. One profile is enough here, unlike in a
  // loft.
  return formsThrough(document, profiles, isVoid, [&](const FormElem& form) { draw(form, FormElem::kPath, path); });
}
Ids FormElem_Creator::createFormByRevolve(ADocument& document, const Picks& profile, const geo::Reference& axis,
                                          double startAngle, double endAngle, bool isVoid) {
  // The axis is a sketch of its own with a single pick. That it is straight is checked only when
  // the solids are made.
  return formOfEach<RevolveForm>(document, profile, isVoid, [&](const Edit<RevolveForm>& form) {
    form->startAngle = startAngle;
    form->endAngle = endAngle;
    draw(*form, FormElem::kAxis, {axis});
  });
}
Ids FormElem_Creator::createFormByCapping(ADocument& document, const Picks& profile, bool isVoid) {
  // Nothing is left to finish: the form keeps its one profile.
  return formOfEach(document, profile, isVoid, [](const Edit<FormElem>&) {});
}

// --- and back again

bool FormUtils::canBeDissolved(const ADocument& document, const Ids& elements) {
  // An empty set is refused, and one id that is no form refuses them all.
  return !elements.empty() && std::all_of(elements.begin(), elements.end(),
                                          [&](ElementId id) { return document.find<FormElem>(id) != nullptr; });
}
FormUtils::Ids FormUtils::dissolveForms(ADocument& document, const Ids& elements) {
  if (!canBeDissolved(document, elements))
    throw ArgumentException("Only conceptual forms can be dissolved.", "elements");
  Ids lines;
  for (const ElementId id : elements) {
    // Goes through all sketches of the form, so lines of a path or axis come back as well as those
    // of profiles.
    for (const SketchBase* sketch : document.users<&SketchBase::userId>(id))
      for (const CurveElem* c : sketch->getCurves()) {
        const auto* follower = cast<FollowingCurve>(c);
        const ElementId source = follower && !follower->source.path.empty() ? follower->source.path[0] : ElementId();
        // A follower is not returned itself, only the line that it followed, if that is still in
        // the document; a source that is not a curve element, such as a solid with a picked edge,
        // gives nothing. Adopted lines are released here, before the form is removed below. As the
        // result is a set, a line followed by several curves is in it once.
        if (document.find<CurveElem>(source)) lines.insert(source);  // it has been there all the time
        else if (!follower) sketch->release(*c), lines.insert(c->id());
      }
    document.remove({id});
  }
  return lines;
}

}  // namespace Vantrel::Engine
