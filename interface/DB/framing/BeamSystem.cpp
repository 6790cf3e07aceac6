/*
 * Makes the engine's joist systems available as BeamSystem: their beams, level, outline, types and
 * layout rule. Getters read the engine object and wrap or copy what they find. Setters check their
 * argument before they change the document through helpers such as change, attempt and write, and
 * report a refusal as an exception. An outline or a rule is handed to the engine in one piece, and
 * the beams are not touched here.
 */
#include "interface/DB/framing/BeamSystem.h"
#include "engine/datums/Level.h"
#include "engine/families/FamilySymbol.h"
#include "engine/framing/JoistSystem.h"
#include "engine/geometry/chains.h"
#include "engine/geometry/planes.h"
#include "engine/sketches/SketchPlane.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/framing/LayoutRule.h"
#include "interface/DB/geometry/Curve.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::BeamLayout;

Ref<BeamSystemTypeSet> Document::get_BeamSystemTypes() const {
  return call([&] { return collect<BeamSystemTypeSet, BeamSystemType>(engine(this)); });
}

// --- its beams

Ref<ElementSet> BeamSystem::GetAllBeams() const {
  return call([&] {
    std::vector<ElementId> ids;
    for (const eng::HeldBeam* b : engine(this).getBeams()) ids.push_back(b->id());
    return list<ElementSet, Element>(documentOf(this), ids);
  });
}

Ref<BeamSystem> BeamSystem::BeamBelongsTo(const Ref<FamilyInstance>& beam) {
  return call([&] {
    requireGiven(beam);
    // The beam knows its host by id, so no system has to be searched for it.
    return wrap<BeamSystem>(documentOf(beam.ptr()).find(engine(beam).getHostId()));
  });
}

void BeamSystem::DropBeamSystem(const Ref<BeamSystem>& beamSystem) {
  call(
      beamSystem.ptr(),
      [](const eng::JoistSystem& system) {
        change(system.document(), "Cannot drop the beamSystem", [&] { system.drop(); });
      },
      ARG(beamSystem));
}

// --- where it lies

Ref<DB::Level> BeamSystem::get_Level() const {
  return call([&] {
    const eng::Level* level = engine(this).getLevel();
    // A system can be without a level. It then has none to give, and set_Level refuses to assign
    // one.
    if (!level) throw InvalidOperationException("");
    return wrap<DB::Level>(level);
  });
}
void BeamSystem::set_Level(const Ref<DB::Level>& level) {
  call(
      this,
      [&](const eng::Level& to) {
        if (!engine(this).getLevel()) throw InvalidOperationException("");
        // Giving it the level it already has makes no change in the document.
        if (engine(this).getLevel() != &to) change(this, [&] { engine(this).setLevel(to); });
      },
      ARG(level));
}

double BeamSystem::get_Elevation() const { return get<&Engine::elevation>(this); }
void BeamSystem::set_Elevation(double elevation) {
  set<BuiltInParameter::INSTANCE_ELEVATION_PARAM>(this, ARG(elevation));
}

XYZ BeamSystem::get_Direction() const {
  return call([&] { return eng::geo::toXYZ(engine(this).getLayout().x); });
}

Ref<CurveArray> BeamSystem::get_Profile() const {
  return call([&] {
    const auto profile = New<CurveArray>();
    for (const geo::CurveLoop& loop : engine(this).getProfile())
      for (const geo::Curve& c : loop.curves) {
        const Ref<DB::Curve> curve = DB::Curve::of(c);
        // The caller gets curves to read; another outline has to go through set_Profile.
        curve->set_IsReadOnlyInternal(true);
        profile->Append(curve);
      }
    if (profile->get_IsEmpty()) throw InvalidOperationException("");
    return profile;
  });
}

void BeamSystem::set_Profile(const Ref<CurveArray>& profile) {
  call(
      [&](const Ref<CurveArray>& given) {
        std::vector<geo::Curve> curves;
        for (const Ref<DB::Curve>& c : given)
          if (c) curves.push_back(engine(c));
        // Null entries are skipped above and show up here as a difference in size: five entries
        // with one null leave four curves, and 4 is not 5. An empty array is refused as well.
        require(!curves.empty() && int(curves.size()) == given->get_Size());
        const geo::Chains chains = geo::chainsOf(curves);
        // Exactly one closed chain may come out. Two separate rectangles give two chains, and an L
        // of two lines gives one that is open.
        require(!chains.forked && chains.all.size() == 1 && chains.all[0].closed);
        const eng::JoistSystem& system = engine(this);
        const geo::Frame drawnOn = *eng::Sketch::of(system).getSketchPlane()->getPlane();
        const std::optional<geo::Frame> plane = geo::planeOf(curves, drawnOn);
        // The cross product of the normals vanishes for parallel planes, whichever way the normals
        // point. A loop at another height therefore passes, while a tilted one is refused.
        require(plane && length(cross(plane->z(), drawnOn.z())) < geo::kNear);
        // Brings the loop onto the sketch plane: one drawn 5 above it is moved by -5 along the
        // normal. One point is enough to measure, since the planes are parallel by now.
        const geo::Vec down = drawnOn.z() * -drawnOn.height(curves[0].at(curves[0].start()).point);
        for (geo::Curve& c : curves) c = c.transformed(geo::Trf::move(down));
        // If the engine cannot carry out the outline, this is reported like any other wrong
        // argument.
        require(attempt(documentOf(this), [&] { system.setOutline(curves); }) == Outcome::Done);
      },
      ARG(profile));
}

// --- types

Ref<FamilySymbol> BeamSystem::get_BeamType() const { return ref<FamilySymbol, &Engine::beamTypeId>(this); }
void BeamSystem::set_BeamType(const Ref<FamilySymbol>& pBeamType) {
  call(
      this,
      [&](const eng::FamilySymbol& type) {
        // Only structural framing can be laid as beams, so types of other categories are refused
        // before anything is written.
        if (!(type.getCategoryId() == BuiltInCategory::OST_StructuralFraming)) throw InvalidOperationException("");
        // The type it already has is not written again.
        if (!(engine(this).beamTypeId == type.id())) requireDone(write<&Engine::beamTypeId>(this, type.id()));
      },
      ARG(pBeamType));
}
Ref<DB::BeamSystemType> BeamSystem::get_BeamSystemType() const {
  return ref<DB::BeamSystemType, &Engine::typeId>(this);
}
void BeamSystem::set_BeamSystemType(const Ref<DB::BeamSystemType>& value) {
  setType(this, ARG(value), "Beam system type is not valid for this beam system.");
}

// --- the rule

Ref<DB::LayoutRule> BeamSystem::get_LayoutRule() const {
  return call([&]() -> Ref<DB::LayoutRule> {
    const eng::JoistSystem& s = engine(this);
    switch (s.layoutRule) {
      case BeamLayout::FixedDistance:
        // Each rule object is made anew from the stored numbers, so changing it has no effect on
        // the system until it is passed to set_LayoutRule.
        return New<LayoutRuleFixedDistance>(s.fixedSpacing, s.justification);
      case BeamLayout::FixedNumber:
        return New<LayoutRuleFixedNumber>(s.numberOfLines);
      case BeamLayout::MaximumSpacing:
        return New<LayoutRuleMaximumSpacing>(s.maximumSpacing);
      case BeamLayout::ClearSpacing:
        return New<LayoutRuleClearSpacing>(s.clearSpacing, s.justification);
    }
    // Reached when the stored rule is none of the four above.
    throw InvalidOperationException("");
  });
}

void BeamSystem::set_LayoutRule(const Ref<DB::LayoutRule>& layoutRule) {
  call([&] {
    // Writes the kind of rule and its numbers in one attempt, so that a new kind is not stored
    // without the values it needs. Numbers that belong only to other rules keep what they had.
    const auto put = [&](BeamLayout rule, auto values) {
      requireDone(attempt(
                      documentOf(this),
                      [&] {
                        const auto own = edit(this);
                        own->layoutRule = rule;
                        values(*own);
                      },
                      false),
                  "");
    };
    // The class of the object selects the rule. Null matches none of these casts, just like a rule
    // of an unknown class, and ends in the refusal at the bottom.
    if (const auto distance = as<LayoutRuleFixedDistance>(layoutRule)) {
      // An enumeration can hold a number that is none of its members, such as 0 in the tests. The
      // check comes before put, so nothing has been changed by then.
      require(isMember(distance->get_JustifyType()));
      put(BeamLayout::FixedDistance, [&](eng::JoistSystem& s) {
        s.justification = distance->get_JustifyType(), s.fixedSpacing = distance->get_Spacing();
      });
    } else if (const auto number = as<LayoutRuleFixedNumber>(layoutRule))
      put(BeamLayout::FixedNumber, [&](eng::JoistSystem& s) { s.numberOfLines = number->get_NumberOfLines(); });
    else if (const auto most = as<LayoutRuleMaximumSpacing>(layoutRule))
      put(BeamLayout::MaximumSpacing, [&](eng::JoistSystem& s) { s.maximumSpacing = most->get_Spacing(); });
    else if (const auto clear = as<LayoutRuleClearSpacing>(layoutRule)) {
      // Clear spacing shares the justification field with fixed distance, so it needs the same
      // check.
      require(isMember(clear->get_JustifyType()));
      put(BeamLayout::ClearSpacing, [&](eng::JoistSystem& s) {
        s.justification = clear->get_JustifyType(), s.clearSpacing = clear->get_Spacing();
      });
    } else require(false);
  });
}

}  // namespace Vantrel::Tarsil::DB
