// Fittings between ducts, pipes, trays and conduits.
#include "engine/networks/meeting.h"
#include "engine/networks/refit.h"
#include "engine/networks/runs.h"
#include "engine/networks/trays.h"
#include "interface/core/checks.h"
#include "interface/Creation/Document.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/networks/MEPCurve.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
using eng::FittingKind;

// For arguments of the wrong kind. The name stays empty where the fault lies between several
// connectors and no single one can be blamed.
[[noreturn]] static void refuseFitting(const char* why, const char* argName = "") {
  throw ArgumentException(why, argName, FunctionId::ofMember());
}
// For arguments of the right kind whose position allows no fitting, or for which the engine made
// none.
[[noreturn]] static void failFitting(const char* why) { throw InvalidOperationException(why, FunctionId::ofMember()); }

namespace {
// The connectors of a fitting, with their names, and the checks in the order in which they count.
class Ends {
  // In the order of the arguments, so that an index here is also the index of the name below. The
  // first entry is what the others are compared with.
  std::vector<eng::ConnectorAt> ends_;
  static constexpr const char* names[]{"connector1", "connector2", "connector3", "connector4"};
  // Comparing with the first is enough, since equality carries over: with domains A, A, B the
  // third differs from the first and the set is refused.
  template<class F> void requireAlike(F of, const char* refusal) const {
    for (const eng::ConnectorAt& c : ends_)
      if (of(c) != of(ends_[0])) refuseFitting(refusal);
  }
public:
  Ends(const eng::ADocument& document, std::initializer_list<Ref<DB::Connector>> connectors) {
    // Nulls are looked for in all connectors before anything else is asked of them. A null
    // connector3 is thus reported even if connector1 belongs to another document.
    int i = 0;
    for (const Ref<DB::Connector>& c : connectors) {
      if (!c) throw ArgumentNullException(names[i], "Value cannot be null.", FunctionId::ofMember());
      ++i;
    }
    i = 0;
    for (const Ref<DB::Connector>& c : connectors) {
      requireIn(document, c, names[i++]);
      engine(c);
      ends_.push_back({&engine(c->owner()), c->key()});
    }
    // Starts at 1, as the first connector would always share its owner with itself.
    for (std::size_t other = 1; other < ends_.size(); ++other)
      if (ends_[other].owner == ends_[0].owner) refuseFitting("The connectors can not be from the same element.");
  }
  const std::vector<eng::ConnectorAt>& all() const { return ends_; }
  // Returns the object itself, so that checks can be chained. They run from left to right and the
  // first that fails throws, which makes the order of the chain the order of the messages.
  Ends& ofOneShape() {
    return requireAlike([](auto& c) { return c.profile().shape; }, "The connectors are not the same shape."), *this;
  }
  Ends& ofOneDomain() {
    return requireAlike([](auto& c) { return c.get().domain; }, "The connectors are not the same domain."), *this;
  }
  // Checks the first count connectors, and count must not exceed the number given, as the index is
  // not tested. Unlike the comparisons above it can name the connector at fault.
  Ends& ofRuns(std::size_t count) {  // so many of them
    for (std::size_t i = 0; i < count; ++i)
      if (!eng::cast<eng::QynCurve>(ends_[i].owner))
        refuseFitting("The owner should be (flex) duct or pipe.", names[i]);
    return *this;
  }
  // Returns only if the ends meet; each other answer throws with its own reason. As failFitting
  // never returns, nothing is needed after the switch.
  Ends& thatMeet() {
    switch (eng::howTheyMeet(ends_)) {
      case eng::Meeting::Meets:
        return *this;
      case eng::Meeting::Nearly:
        failFitting(
            "Fitting cannot be created between the input connectors because of tolerancing limitations.  Values must "
            "be rounded to precision less than 10e-8.");
      case eng::Meeting::BadAngle:
        failFitting(
            "Fitting cannot be created between the input connectors because the angle between them is too small or "
            "too large.");
      // Takes every answer not named above, so a new value of Meeting would be reported as too far
      // apart until it gets a case.
      default:
        failFitting(
            "Fitting cannot be created between the input connectors because they are not close enough for "
            "intersection.");
    }
  }
};
}  // namespace

// Runs insert within create and turns its id into the new instance. The failure text serves twice:
// as the first of create's two messages and for an insert that gives no id.
template<class F> static Ref<DB::FamilyInstance> placeFitting(eng::ADocument& document, const char* failure, F insert) {
  return create<DB::FamilyInstance>(document, {failure, "regenerate failed."}, [&](eng::ADocument& d) {
    const DB::ElementId made = insert(d);
    // A default ElementId is how insert says that nothing was made. Throwing here, inside the
    // callback, keeps that id from being returned to create as an element.
    if (made == DB::ElementId()) failFitting(failure);
    return made;
  });
}
static Ref<DB::FamilyInstance> insert(const Ref<DB::Document>& in, FittingKind kind, const Ends& ends,
                                      const char* failure) {
  return placeFitting(engine(in), failure, [&](eng::ADocument& d) { return eng::insertFitting(d, kind, ends.all()); });
}

// Some types of trays bend by themselves: then there is no fitting.
static bool isBentWithoutFitting(const eng::ConnectorAt& c) {
  // The cast gives null for owners that are not of this class, so ducts and pipes count as needing
  // a fitting.
  const auto* tray = eng::cast<eng::CableTrayConduitBase>(c.owner);
  return tray && !tray->isWithFitting();
}

Ref<DB::FamilyInstance> Document::NewElbowFitting(const Ref<DB::Connector>& connector1,
                                                  const Ref<DB::Connector>& connector2) {
  return call([&] {
    Ends ends(engine(getDocument()), {connector1, connector2});
    // Owners are not held to be runs here, as they are for a tee or a cross.
    ends.ofOneDomain().thatMeet();
    const eng::ConnectorAt one = ends.all()[0], other = ends.all()[1];
    // Both sides must bend by themselves. If only one does, a normal elbow is inserted below.
    if (isBentWithoutFitting(one) && isBentWithoutFitting(other)) {
      change(engine(getDocument()), "failed to insert elbow.",
             [&] { return eng::bendInto(one, other) ? eng::Err::None : eng::Err::Failed; });
      // Null means success here: the two were bent into each other and there is no instance to
      // return. Callers must not take it for a failure, which throws.
      return Ref<DB::FamilyInstance>();
    }
    return insert(getDocument(), FittingKind::Elbow, ends, "failed to insert elbow.");
  });
}
Ref<DB::FamilyInstance> Document::NewTeeFitting(const Ref<DB::Connector>& connector1,
                                                const Ref<DB::Connector>& connector2,
                                                const Ref<DB::Connector>& connector3) {
  return call([&] {
    Ends ends(engine(getDocument()), {connector1, connector2, connector3});
    // Domain, owners and meeting are checked in this order, so connectors of mixed domains are
    // refused before their position matters.
    return insert(getDocument(), FittingKind::Tee, ends.ofOneDomain().ofRuns(3).thatMeet(), "failed to insert tee.");
  });
}
Ref<DB::FamilyInstance> Document::NewTransitionFitting(const Ref<DB::Connector>& connector1,
                                                       const Ref<DB::Connector>& connector2) {
  return call([&] {
    Ends ends(engine(getDocument()), {connector1, connector2});
    // Only connector1 has to belong to a run; connector2 may sit on something else. Whether the
    // two meet is not asked here, so that is left to the insertion.
    ends.ofOneDomain().ofRuns(1);
    // Different shapes are no error for a transition, they choose its kind: two equal ones give
    // Transition, a round and a rectangular one MultiShapeTransition.
    const bool isOfOneShape = ends.all()[0].profile().shape == ends.all()[1].profile().shape;
    return insert(getDocument(), isOfOneShape ? FittingKind::Transition : FittingKind::MultiShapeTransition, ends,
                  "failed to insert transition.");
  });
}
Ref<DB::FamilyInstance> Document::NewCrossFitting(const Ref<DB::Connector>& connector1,
                                                  const Ref<DB::Connector>& connector2,
                                                  const Ref<DB::Connector>& connector3,
                                                  const Ref<DB::Connector>& connector4) {
  return call([&] {
    Ends ends(engine(getDocument()), {connector1, connector2, connector3, connector4});
    // All four owners must be runs, so the error names the first connector whose owner is not.
    return insert(getDocument(), FittingKind::Cross, ends.ofOneDomain().ofRuns(4).thatMeet(),
                  "failed to insert cross.");
  });
}
Ref<DB::FamilyInstance> Document::NewUnionFitting(const Ref<DB::Connector>& connector1,
                                                  const Ref<DB::Connector>& connector2) {
  return call([&] {
    Ends ends(engine(getDocument()), {connector1, connector2});
    // Shape comes first: connectors that differ in both shape and domain are reported for their
    // shape. As with a transition, only the owner of connector1 must be a run.
    return insert(getDocument(), FittingKind::Union, ends.ofOneShape().ofOneDomain().ofRuns(1),
                  "failed to insert union.");
  });
}

// On the side of a run that goes on.
Ref<DB::FamilyInstance> Document::NewTakeoffFitting(const Ref<DB::Connector>& connector,
                                                    const Ref<DB::MEPCurve>& curve) {
  return call([&] {
    // Ends is not used, as there is just one connector. The same checks are made by hand, and the
    // connector is done with before the curve is looked at.
    eng::ADocument& document = engine(getDocument());
    if (!connector) throw ArgumentNullException("connector", "Value cannot be null.", FunctionId::ofMember());
    requireIn(document, connector, "connector");
    const eng::Domain domain = engine(connector).domain;
    const eng::ConnectorAt branch{&engine(connector->owner()), connector->key()};
    if (!eng::cast<eng::QynCurve>(branch.owner)) refuseFitting("The owner should be (flex) duct or pipe.", "connector");
    if (!curve) throw ArgumentNullException("curve", "Value cannot be null.", FunctionId::ofMember());
    requireIn(document, curve, "curve");
    const eng::Element& main = engine(curve);
    const bool isDuct = eng::cast<eng::QynDuctCurve>(&main), isPipe = eng::cast<eng::QynPipeCurve>(&main);
    if (!isDuct && !isPipe) refuseFitting("the curve should be a duct or pipe.");
    // One of the two flags is set by now, so not a duct means a pipe. A connector of DomainHvac on
    // a pipe is compared with DomainPiping and refused.
    if (domain != (isDuct ? eng::Domain::DomainHvac : eng::Domain::DomainPiping))
      refuseFitting("the connector and the curve's domain do not match.");
    // The static_cast checks nothing itself. It relies on the test above, which lets only duct and
    // pipe curves through, so it must stay below that test.
    const auto& run = static_cast<const eng::Run&>(main);
    // The curve is met somewhere along its side and not at a connector, so howTheyMeet, which
    // compares connectors, does not serve here.
    if (!eng::meetsSide(branch, run))
      failFitting(
          "Fitting cannot be created between the input connector and curve because they are not close enough for "
          "intersection, or because the angle between them is too acute.");
    return placeFitting(document, "failed to insert takeoff.",
                        [&](eng::ADocument& d) { return eng::insertTap(d, branch, run); });
  });
}

}  // namespace Vantrel::Tarsil::Creation
