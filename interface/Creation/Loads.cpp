// Loads, what orders them, and supports.
#include "engine/document/names.h"
#include "engine/geometry/chains.h"
#include "engine/loads/BoundaryConditions.h"
#include "engine/loads/orders.h"
#include "engine/sketches/SketchPlane.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/Document.h"
#include "interface/DB/analytical/AnalyticalModel.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/loads/BoundaryConditions.h"
#include "interface/DB/loads/Load.h"
#include "interface/DB/loads/LoadCase.h"
#include "interface/DB/sketches/Sketch.h"
#include "runtime/inSentences.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
using namespace DB::Structure;
using DB::XYZ;
using Kind = BoundaryConditionsType;

// --- loads

template<class P, class Type, class Fill> static Ref<P> newLoad(eng::ADocument& here, bool isReaction,
                                                                const Ref<Type>& symbol,
                                                                const Ref<DB::SketchPlane>& plane, Fill fill) {
  // Null must get through both checks: area loads hand in nullptr for the plane, and a null symbol
  // is replaced by a type further down. They stand before the attempt, so nothing has been added
  // yet if one of them throws.
  requireIn(here, symbol, "symbol");
  requireIn(here, plane, "plane");
  // Only the id is carried out of the attempt. The element is looked up again by it at the end, so
  // no pointer into the document is kept across the attempt.
  DB::ElementId id;
  const Outcome outcome = attempt(here, [&] {
    // A given symbol lends its id; without one, firstOrNew supplies the type under the name
    // "Standard". That happens inside the attempt, together with the load that refers to it.
    const DB::ElementId type = symbol ? symbol->get_Id() : eng::firstOrNew<typename Type::Engine>(here, "Standard");
    // A new load goes to the first load case of the document. If there is none, caseId stays as
    // add left it, and the load is made all the same.
    const eng::LoadCaseElem* first = eng::LoadCaseElem::getFirst(here);
    const auto made = here.add<typename P::Engine>();
    made->typeId = type;
    made->isReaction = isReaction;
    if (first) made->caseId = first->id();
    if (plane) made->planeId = plane->get_Id();
    // What differs between point, line and area loads comes from the caller here: place, forces
    // and moments. It runs last, when type, case and plane are already set, so whatever fill
    // writes stands.
    fill(*made);
    id = made->id();
  });
  // A refusal and a failure are told apart. Refused names only the class that could not be made;
  // any other outcome except Done carries its reason, outcome.why, into the message. So the lookup
  // by id below is reached only after Done, when id has been set.
  if (outcome == Outcome::Refused)
    throw InternalException(eng::classOf<typename P::Engine>().name + " could not be created", FunctionId::ofMember());
  if (outcome != Outcome::Done)
    throw RegenerationFailedException(inSentences("Regeneration failed", outcome.why), FunctionId::ofMember());
  return wrap<P>(here.find(id));
}

// Finds what a load of this kind can rest on at the reference. The caller brings its own refusal,
// since point and line loads throw different exceptions. That refusal has to throw: the empty
// optional would be dereferenced right after it. The reference is used without a test, so it must
// not be null.
static eng::LoadHost hostAt(const eng::ADocument& here, const Ref<DB::Reference>& reference, Kind kind,
                            FunctionRef<void()> refuse) {
  const auto host = eng::BoundaryConditions::findHost(here, reference->usedIn(here, "reference"), kind);
  if (!host) refuse();
  return *host;
}

// A point load that rests on something. The two nested calls set the order: the host is sought
// first, and force and moment are taken up only once it is found. With an unsuitable reference and
// a bad force, it is therefore the reference that is reported.
Ref<PointLoad> Document::NewPointLoad(const Ref<DB::Reference>& reference, const XYZ& force, const XYZ& moment,
                                      bool isReaction, const Ref<PointLoadType>& symbol,
                                      const Ref<DB::SketchPlane>& plane) {
  // A second name for the same parameter, so that ARG is given hostReference, the name that the
  // exception below uses too.
  const Ref<DB::Reference>& hostReference = reference;
  return call(
      [&](const geo::Reference&) {
        eng::ADocument& here = engine(getDocument());
        const eng::LoadHost host = hostAt(here, reference, Kind::Point, [] {
          throw ArgumentException("Host reference not valid for point load", "hostReference");
        });
        return call(
            [&](const XYZ& f, const XYZ& m) {
              return newLoad<PointLoad>(here, isReaction, symbol, plane, [&](eng::PointLoad& made) {
                made.put(host);
                made.force = eng::Components::of(f);
                made.moment = eng::Components::of(m);
              });
            },
            ARG(force), ARG(moment));
      },
      ARG(hostReference));
}

// A point load that rests on nothing: it keeps the point itself, and put is not called. Without a
// host to look for, one call is enough for all three arguments.
Ref<PointLoad> Document::NewPointLoad(const XYZ& point, const XYZ& force, const XYZ& moment, bool isReaction,
                                      const Ref<PointLoadType>& symbol, const Ref<DB::SketchPlane>& plane) {
  return call(
      [&](const XYZ& at, const XYZ& f, const XYZ& m) {
        return newLoad<PointLoad>(engine(getDocument()), isReaction, symbol, plane, [&](eng::PointLoad& made) {
          made.point = at;
          made.force = eng::Components::of(f);
          made.moment = eng::Components::of(m);
        });
      },
      ARG(point), ARG(force), ARG(moment));
}

// Exactly two, neither fewer nor more: the callers go on to read entries 0 and 1 without another
// test. The message and the name come from the caller, so that each list is refused under its own
// name.
static void requireTwo(const std::vector<XYZ>& list, const char* refusal, const char* name) {
  if (list.size() != 2) throw ArgumentException(refusal, name);
}
// What the line loads share, whatever they rest on. It holds references to the caller's lists, not
// copies, so it must not outlive the method that makes it. Call require before putOn, which reads
// both entries of each list unchecked.
struct LineForces {
  const std::vector<XYZ>&forces, &moments;
  bool uniform, projected;
  // Forces are looked at before moments: if both lists have the wrong length, the exception names
  // the forces.
  void require() const {
    requireTwo(forces, "Forces array must contain exactly 2 points", "forces");
    requireTwo(moments, "Moments array must contain exactly 2 points", "moments");
  }
  // Entry 0 of both lists goes to the first end and entry 1 to the second. A uniform load is no
  // exception: with forces {a, b}, both a and b are stored, and isUniform is merely set beside
  // them.
  void putOn(eng::LineLoad& made) const {
    made.force1 = eng::Components::of(forces[0]), made.force2 = eng::Components::of(forces[1]);
    made.moment1 = eng::Components::of(moments[0]), made.moment2 = eng::Components::of(moments[1]);
    made.isUniform = uniform, made.isProjected = projected;
  }
};

// A line load on a reference. The lengths of the lists are checked before the host is sought, so
// three forces are refused even where the reference would not do either. The lambda leaves its
// parameters unnamed and reads those of the method.
Ref<LineLoad> Document::NewLineLoad(const Ref<DB::Reference>& reference, const std::vector<XYZ>& forces,
                                    const std::vector<XYZ>& moments, bool uniform, bool projected, bool isReaction,
                                    const Ref<LineLoadType>& symbol, const Ref<DB::SketchPlane>& plane) {
  return call(
      [&](auto&, auto&, auto&) {
        eng::ADocument& here = engine(getDocument());
        const LineForces all{forces, moments, uniform, projected};
        all.require();
        const eng::LoadHost host = hostAt(here, reference, Kind::Line,
                                          [] { throw InternalException("Could not obtain pick from Reference"); });
        return newLoad<LineLoad>(here, isReaction, symbol, plane, [&](eng::LineLoad& made) {
          made.put(host);
          all.putOn(made);
        });
      },
      ARG(reference), ARG(forces), ARG(moments));
}

// A line load on an analytical model that is handed over as an element. Here the host is judged
// first and the lists after it, the other way round from the overload that takes a reference.
Ref<LineLoad> Document::NewLineLoad(const Ref<DB::Element>& host, const std::vector<XYZ>& forces,
                                    const std::vector<XYZ>& moments, bool uniform, bool projected, bool isReaction,
                                    const Ref<LineLoadType>& symbol, const Ref<DB::SketchPlane>& plane) {
  return call(
      getDocument().ptr(),
      [&](const eng::Element& given, auto&, auto&) {
        eng::ADocument& here = engine(getDocument());
        // The element has to be the analytical model itself, not the member it belongs to. A beam
        // passed directly is refused here, with a message of its own.
        const auto* model = eng::cast<eng::AnalyticalModel>(&given);
        if (!model) throw ArgumentException("Host is not a valid AnalyticalModel for LineLoad hosting", "host");
        // isLine is asked first, so findHost is called only for a model that is a line. Any other
        // model leaves the optional empty and is refused by the next test.
        const auto at = model->isLine() ? eng::BoundaryConditions::findHost(*model, Kind::Line) : std::nullopt;
        // Three cases share this refusal: the model is no line, no host was found on it, or its
        // element is not a family instance. After it, at holds a value and may be dereferenced
        // below.
        if (!at || !eng::cast<eng::FamilyInstance>(&model->getElement()))
          throw ArgumentException("Host is not a valid family instance for LineLoad hosting", "host");
        const LineForces all{forces, moments, uniform, projected};
        all.require();
        return newLoad<LineLoad>(here, isReaction, symbol, plane, [&](eng::LineLoad& made) {
          made.put(*at);
          all.putOn(made);
        });
      },
      ARG(host), ARG(forces), ARG(moments));
}

// A line load between two free points, which rests on nothing. Points, forces and moments are
// checked in that order, and the first list of a wrong length is the one reported.
Ref<LineLoad> Document::NewLineLoad(const std::vector<XYZ>& points, const std::vector<XYZ>& forces,
                                    const std::vector<XYZ>& moments, bool uniform, bool projected, bool isReaction,
                                    const Ref<LineLoadType>& symbol, const Ref<DB::SketchPlane>& plane) {
  return call(
      [&](auto&, auto&, auto&) {
        requireTwo(points, "Points array must contain exactly 2 points", "points");
        const LineForces all{forces, moments, uniform, projected};
        all.require();
        // The line is built before newLoad, so nothing has been added to the document if its
        // construction throws. It runs from points[0] to points[1], and so the first force belongs
        // to points[0].
        const geo::Curve line = shapeOf([&] { return geo::Curve::line(geo::toVec(points[0]), geo::toVec(points[1])); },
                                        "points");
        return newLoad<LineLoad>(engine(getDocument()), isReaction, symbol, plane, [&](eng::LineLoad& made) {
          made.line = line;
          all.putOn(made);
        });
      },
      ARG(points), ARG(forces), ARG(moments));
}

// The same load with its two ends written out. They are paired into lists of two, which meet the
// length checks of the overload above: point goes with force and moment, point1 with force1 and
// moment1. The arguments pass through ARG here first, under their own names, before they become
// parts of lists.
Ref<LineLoad> Document::NewLineLoad(const XYZ& point, const XYZ& force, const XYZ& moment, const XYZ& point1,
                                    const XYZ& force1, const XYZ& moment1, bool uniform, bool projected,
                                    bool isReaction, const Ref<LineLoadType>& symbol,
                                    const Ref<DB::SketchPlane>& plane) {
  return call(
      [&](auto&...) {
        return NewLineLoad({point, point1}, {force, force1}, {moment, moment1}, uniform, projected, isReaction, symbol,
                           plane);
      },
      ARG(point), ARG(force), ARG(moment), ARG(point1), ARG(force1), ARG(moment1));
}

// An area load on an element, whose outline is left to the host. Only force1 is written; the other
// two forces stay as the engine made them. There is no plane to choose, hence the nullptr.
Ref<AreaLoad> Document::NewAreaLoad(const Ref<DB::Element>& host, const XYZ& force, bool isReaction,
                                    const Ref<AreaLoadType>& symbol) {
  return call(
      getDocument().ptr(),
      [&](const eng::Element& given, const XYZ& f) {
        eng::ADocument& here = engine(getDocument());
        const auto at = eng::BoundaryConditions::findHost(given, Kind::Area);
        if (!at) throw ArgumentException("Host is not valid for AreaLoad", "host");
        return newLoad<AreaLoad>(here, isReaction, symbol, nullptr, [&](eng::AreaLoad& made) {
          made.put(*at);
          made.force1 = eng::Components::of(f);
        });
      },
      ARG(host), ARG(force));
}

// Whether the curves form nothing but closed loops. Several separate loops pass, as long as
// nothing forks; one open chain among them spoils the whole.
static bool areClosed(const std::vector<geo::Curve>& curves) {
  const geo::Chains rows = geo::chainsOf(curves);
  // The test for emptiness is needed because all_of is true of an empty range: without it, no
  // curves at all would count as closed.
  return !rows.all.empty() && !rows.forked &&
         std::all_of(rows.all.begin(), rows.all.end(), [](const geo::Chain& c) { return c.closed; });
}
// The last step of the area loads that have an outline of their own. It checks nothing, so the
// callers must have done so. The curves are appended in the order given, because each reference
// point names its curve by the index in that list.
static Ref<AreaLoad> newAreaLoad(eng::ADocument& here, const std::vector<geo::Curve>& curves,
                                 const Arr<eng::AreaLoad::RefPoint>& refPoints, const std::vector<XYZ>& forces,
                                 bool isReaction, const Ref<AreaLoadType>& symbol) {
  return newLoad<AreaLoad>(here, isReaction, symbol, nullptr, [&](eng::AreaLoad& made) {
    for (const geo::Curve& c : curves) made.outline.appendOne(c);
    made.refPoints = refPoints;
    // Lets the loop reach the three forces by number. A single force fills force1 alone; of five,
    // the first three are stored and the rest are left out, since there is no fourth place.
    eng::Components* const places[]{&made.force1, &made.force2, &made.force3};
    for (std::size_t i = 0; i < std::min<std::size_t>(forces.size(), 3); ++i)
      *places[i] = eng::Components::of(forces[i]);
  });
}

// An area load within curves, with up to three reference points, each the end of a curve and each
// with a force. Entry i of refPntIdxs, ends and forces belongs together.
Ref<AreaLoad> Document::NewAreaLoad(const Ref<DB::CurveArray>& curvesArr, const std::vector<int>& refPntIdxs,
                                    const std::vector<int>& ends, const std::vector<XYZ>& forces, bool isReaction,
                                    const Ref<AreaLoadType>& symbol) {
  return call(
      [&](auto&, auto&) {
        std::vector<geo::Curve> curves;
        // Null curves are left out, and the indices in refPntIdxs count what remains: of {A, null,
        // B}, index 1 means B and index 2 is out of range.
        for (const Ref<DB::Curve>& c : *curvesArr)
          if (c) curves.push_back(engine(c));
        if (!areClosed(curves)) throw ArgumentException("Open loops in curves are not permitted.", "curvesArr");
        // Must come before the loop, which goes by the length of ends and reads refPntIdxs at the
        // same places. Three empty lists pass, and the load then has neither reference points nor
        // forces set here.
        if (refPntIdxs.size() != ends.size() || ends.size() != forces.size())
          throw ArgumentsInconsistentException("Ref point, end point, and force array sizes must match.");
        Arr<eng::AreaLoad::RefPoint> refPoints;
        // Three at most, as with the forces. Entries beyond the third are neither checked nor
        // used.
        for (std::size_t i = 0; i < std::min<std::size_t>(ends.size(), 3); ++i) {
          // With four curves, 0 to 3 are accepted, while -1 and 4 are refused.
          if (refPntIdxs[i] < 0 || std::size_t(refPntIdxs[i]) >= curves.size())
            throw ArgumentOutOfRangeException("refPntIdxs", "There is no such curve.");
          requireEnd(ends[i], "ends");
          refPoints.appendOne({refPntIdxs[i], ends[i]});
        }
        return newAreaLoad(engine(getDocument()), curves, refPoints, forces, isReaction, symbol);
      },
      ARG(curvesArr), ARG(forces));
}
// The same with three forces written out. As they become a list of three, refPntIdxs and ends must
// have exactly three entries each, or the overload above refuses them.
Ref<AreaLoad> Document::NewAreaLoad(const Ref<DB::CurveArray>& curvesArr, const std::vector<int>& refPntIdxs,
                                    const std::vector<int>& ends, const XYZ& force0, const XYZ& force1,
                                    const XYZ& force2, bool isReaction, const Ref<AreaLoadType>& symbol) {
  return call(
      [&](auto&...) {
        return NewAreaLoad(curvesArr, refPntIdxs, ends, std::vector{force0, force1, force2}, isReaction, symbol);
      },
      ARG(force0), ARG(force1));
}
// An area load on a polygon of at least three corners. Its curves come from polygon, so areClosed
// is not asked. It has no reference points, and its one force becomes force1.
Ref<AreaLoad> Document::NewAreaLoad(const std::vector<XYZ>& points, const XYZ& force, bool isReaction,
                                    const Ref<AreaLoadType>& symbol) {
  return call(
      [&](auto&, auto&) {
        if (points.size() < 3) throw ArgumentException("An area has at least three corners.", "points");
        const geo::CurveLoop loop = shapeOf([&] { return geo::CurveLoop::polygon(pointsOf(points)); }, "points");
        return newAreaLoad(engine(getDocument()), loop.curves, {}, {force}, isReaction, symbol);
      },
      ARG(points), ARG(force));
}

// --- what orders them: whatever is refused gives null

static bool isBlank(const String& name) { return name.IsNull() || eng::trimmed(std::string(name)).empty(); }

// A name that is null, empty or nothing but blanks gives null before the document is touched.
// isBlank asks for null first, and only then turns the name into a std::string.
Ref<LoadNature> Document::NewLoadNature(const String& name) {
  return call([&]() -> Ref<LoadNature> {
    if (isBlank(name)) return nullptr;
    return create<LoadNature>(engine(getDocument()), "",
                              [&](eng::ADocument& d) { return eng::LoadNatureElem::create(d, name); });
  });
}
Ref<LoadUsage> Document::NewLoadUsage(const String& name) {
  return call([&]() -> Ref<LoadUsage> {
    if (isBlank(name)) return nullptr;
    return create<LoadUsage>(engine(getDocument()), "",
                             [&](eng::ADocument& d) { return eng::LoadUsageElem::create(d, name); });
  });
}
Ref<LoadCase> Document::NewLoadCase(const String& name, const Ref<LoadNature>& nature,
                                    const Ref<DB::Category>& category) {
  return call([&]() -> Ref<LoadCase> {
    // Whatever is missing gives null here, before get_Id is called on nature and category below. A
    // nature that is there must also pass requireIn before create begins.
    if (isBlank(name) || !nature || !category) return nullptr;
    requireIn(engine(getDocument()), nature, "nature");
    return create<LoadCase>(engine(getDocument()), "", [&](eng::ADocument& d) {
      return eng::LoadCaseElem::create(d, name, nature->get_Id(), category->get_Id());
    });
  });
}

// Puts cases and other combinations together, each with a factor. There is one list of factors for
// both, the cases first: with two cases, one combination and factors {1.2, 1.6, 0.5}, the
// combination gets 0.5. Everything is gathered in a plan before create is called, so each return
// of null leaves the document as it was.
Ref<LoadCombination> Document::NewLoadCombination(const String& name, int typeInd, int stateInd,
                                                  const std::vector<double>& factors, const Ref<LoadCaseArray>& cases,
                                                  const Ref<LoadCombinationArray>& combinations,
                                                  const Ref<LoadUsageArray>& usages) {
  return call([&]() -> Ref<LoadCombination> {
    eng::ADocument& here = engine(getDocument());
    // Both numbers are a choice between 0 and 1; -1 or 2 gives null.
    const auto isChoice = [](int i) { return i == 0 || i == 1; };
    if (isBlank(name) || !isChoice(typeInd) || !isChoice(stateInd)) return nullptr;
    // Within this lambda, name is that of the argument and hides the name of the combination. An
    // array that is null is passed over.
    const auto requireAll = [&](const auto& given, const char* name) {
      if (given) requireIn(here, given, name);
    };
    requireAll(cases, "cases");
    requireAll(combinations, "combinations");
    requireAll(usages, "usages");
    eng::LoadCombinationElem::Plan plan{typeInd, stateInd, {}, {}};
    const auto addAll = [&](const auto& all) {  // false: one is missing, or its factor is
      // A null array counts as an empty one, so a combination may consist of cases alone or of
      // combinations alone.
      if (!all) return true;
      for (const auto& one : *all) {
        // The number of components so far is the place of the next factor, which is how the second
        // call goes on where the first stopped. Too few factors, or one that is infinite or not a
        // number, refuse the whole; surplus ones are not looked at.
        const auto number = std::size_t(plan.components.size());
        if (!one || number >= factors.size() || !std::isfinite(factors[number])) return false;
        plan.components.appendOne({factors[number], one->get_Id()});
      }
      return true;
    };
    // The cases must go first, as the order of these two calls decides which factor belongs to
    // what.
    if (!addAll(cases) || !addAll(combinations)) return nullptr;
    if (usages)
      for (const Ref<LoadUsage>& usage : *usages) {
        // One null usage refuses the whole combination, just as a null case does.
        if (!usage) return nullptr;
        plan.usages.appendOne(usage->get_Id());
      }
    return create<LoadCombination>(here, "",
                                   [&](eng::ADocument& d) { return eng::LoadCombinationElem::create(d, name, plan); });
  });
}

// --- supports

static Ref<DB::BoundaryConditions> newSupport(eng::ADocument& here, const std::optional<eng::LoadHost>& host, Kind kind,
                                              const std::vector<eng::Freedom>& given) {
  // A point support gives six freedoms, a line four, an area three. They fill the places from 0
  // up, and those not given stay as Freedoms starts them.
  eng::Freedoms freedoms;
  bool isGood = host.has_value();
  for (std::size_t i = 0; i < given.size(); ++i) {
    isGood &= given[i].isPossible();
    freedoms.at(int(i)) = given[i];
  }
  // A missing host and an impossible freedom end alike here. The test has to precede create, whose
  // lambda dereferences host.
  if (!isGood) throw ArgumentException("", "");
  return create<DB::BoundaryConditions>(
      here, "", [&](eng::ADocument& d) { return eng::BoundaryConditions::create(d, *host, kind, freedoms); });
}
static Ref<DB::BoundaryConditions> newSupport(eng::ADocument& here, const Ref<DB::Reference>& reference, Kind kind,
                                              const std::vector<eng::Freedom>& freedoms) {
  // A null reference is not followed but becomes an empty host, which the function above refuses
  // like one that was not found.
  const auto host = reference ? eng::BoundaryConditions::findHost(here, reference->usedIn(here, "reference"), kind)
                              : std::nullopt;
  return newSupport(here, host, kind, freedoms);
}
static Ref<DB::BoundaryConditions> newSupport(eng::ADocument& here, const Ref<DB::Element>& host, Kind kind,
                                              const std::vector<eng::Freedom>& freedoms) {
  requireIn(here, host, "hostElement");
  // As with references, null turns into an empty host; engine(host) is reached only when there is
  // an element.
  return newSupport(here, host ? eng::BoundaryConditions::findHost(engine(host), kind) : std::nullopt, kind, freedoms);
}

using Value = TranslationRotationValue;

// The order of this list carries the meaning: places 0 to 2 are the translations along x, y and z,
// and 3 to 5 the rotations about them. Each value stands with its own spring modulus. Two rows
// exchanged would still compile and would support the wrong axis.
Ref<DB::BoundaryConditions> Document::NewPointBoundaryConditions(const Ref<DB::Reference>& reference,
                                                                 Value X_Translation, double X_TranslationSpringModulus,
                                                                 Value Y_Translation, double Y_TranslationSpringModulus,
                                                                 Value Z_Translation, double Z_TranslationSpringModulus,
                                                                 Value X_Rotation, double X_RotationSpringModulus,
                                                                 Value Y_Rotation, double Y_RotationSpringModulus,
                                                                 Value Z_Rotation, double Z_RotationSpringModulus) {
  return call([&] {
    return newSupport(engine(getDocument()), reference, Kind::Point,
                      {{X_Translation, X_TranslationSpringModulus},
                       {Y_Translation, Y_TranslationSpringModulus},
                       {Z_Translation, Z_TranslationSpringModulus},
                       {X_Rotation, X_RotationSpringModulus},
                       {Y_Rotation, Y_RotationSpringModulus},
                       {Z_Rotation, Z_RotationSpringModulus}});
  });
}
// Along a line, the only rotation to be given is the one about x. It stands at place 3, as it does
// for a point.
Ref<DB::BoundaryConditions> Document::NewLineBoundaryConditions(const Ref<DB::Reference>& reference,
                                                                Value X_Translation, double X_TranslationSpringModulus,
                                                                Value Y_Translation, double Y_TranslationSpringModulus,
                                                                Value Z_Translation, double Z_TranslationSpringModulus,
                                                                Value X_Rotation, double X_RotationSpringModulus) {
  return call([&] {
    return newSupport(engine(getDocument()), reference, Kind::Line,
                      {{X_Translation, X_TranslationSpringModulus},
                       {Y_Translation, Y_TranslationSpringModulus},
                       {Z_Translation, Z_TranslationSpringModulus},
                       {X_Rotation, X_RotationSpringModulus}});
  });
}
// Differs from the one above only in the host: an element instead of a reference, which picks the
// other newSupport and its check with requireIn.
Ref<DB::BoundaryConditions> Document::NewLineBoundaryConditions(const Ref<DB::Element>& hostElement,
                                                                Value X_Translation, double X_TranslationSpringModulus,
                                                                Value Y_Translation, double Y_TranslationSpringModulus,
                                                                Value Z_Translation, double Z_TranslationSpringModulus,
                                                                Value X_Rotation, double X_RotationSpringModulus) {
  return call([&] {
    return newSupport(engine(getDocument()), hostElement, Kind::Line,
                      {{X_Translation, X_TranslationSpringModulus},
                       {Y_Translation, Y_TranslationSpringModulus},
                       {Z_Translation, Z_TranslationSpringModulus},
                       {X_Rotation, X_RotationSpringModulus}});
  });
}
// An area takes translations only, at places 0 to 2; no rotation can be given.
Ref<DB::BoundaryConditions> Document::NewAreaBoundaryConditions(const Ref<DB::Reference>& reference,
                                                                Value X_Translation, double X_TranslationSpringModulus,
                                                                Value Y_Translation, double Y_TranslationSpringModulus,
                                                                Value Z_Translation,
                                                                double Z_TranslationSpringModulus) {
  return call([&] {
    return newSupport(engine(getDocument()), reference, Kind::Area,
                      {{X_Translation, X_TranslationSpringModulus},
                       {Y_Translation, Y_TranslationSpringModulus},
                       {Z_Translation, Z_TranslationSpringModulus}});
  });
}
// The same three freedoms for an area found on an element. A change to their order must be made in
// both overloads.
Ref<DB::BoundaryConditions> Document::NewAreaBoundaryConditions(const Ref<DB::Element>& hostElement,
                                                                Value X_Translation, double X_TranslationSpringModulus,
                                                                Value Y_Translation, double Y_TranslationSpringModulus,
                                                                Value Z_Translation,
                                                                double Z_TranslationSpringModulus) {
  return call([&] {
    return newSupport(engine(getDocument()), hostElement, Kind::Area,
                      {{X_Translation, X_TranslationSpringModulus},
                       {Y_Translation, Y_TranslationSpringModulus},
                       {Z_Translation, Z_TranslationSpringModulus}});
  });
}

}  // namespace Vantrel::Tarsil::Creation
