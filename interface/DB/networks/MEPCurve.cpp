/*
 * Reads and changes the size, level, connectors and system of a run, and the roughness, junction
 * and fittings of its type. Each size getter goes through one profile lookup and refuses a shape
 * that lacks the measure, so a curve answers either to width and height or to diameter. Setters
 * that test a value do so before change() is entered, so a bad argument touches nothing in the
 * document.
 */
#include "interface/DB/networks/MEPCurve.h"
#include "engine/families/FamilySymbol.h"
#include "engine/networks/QynSystem.h"
#include "engine/networks/Run.h"
#include "interface/core/checks.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/networks/MEPSystem.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// Being noreturn, it can end a function that must give a value, as profileOf does, with no return
// after it.
[[noreturn]] static void refuseIt(const char* why) { throw InvalidOperationException(why, FunctionId::ofMember()); }

Ref<DB::ConnectorManager> MEPCurve::get_ConnectorManager() const {
  return call([&] {
    if (!eng::ConnectorOwner::find(engine(this)))  // as insulation, which is joined to nothing
      throw ArgumentNullException("object", "Value cannot be null.", FunctionId::ofMember());
    return New<DB::ConnectorManager>(wrap<Element>(&engine(this)));
  });
}
Ref<DB::MEPSystem> MEPCurve::get_MEPSystem() const {
  return call([&] { return wrap<DB::MEPSystem>(eng::findSystemOf(engine(this))); });
}

// --- how large it is

static eng::Profile profileOf(const MEPCurve* curve) {
  // A curve without a profile has no size at all, so this throws instead of giving zero, and all
  // three size getters inherit that.
  if (const auto profile = engine(curve).getProfile()) return *profile;
  refuseIt("Can not get the profile info.");
}
// Only round is refused, so an oval run passes here: it has a width and a height, and no diameter.
static eng::Profile angularOf(const MEPCurve* curve) {
  const eng::Profile profile = profileOf(curve);
  if (profile.isRound()) refuseIt("The shape of the connector is not rectangular or oval.");
  return profile;
}
double MEPCurve::get_Width() const {
  return call([&] { return angularOf(this).width; });
}
double MEPCurve::get_Height() const {
  return call([&] { return angularOf(this).height; });
}
double MEPCurve::get_Diameter() const {
  return call([&] {
    const eng::Profile profile = profileOf(this);
    if (!profile.isRound()) refuseIt("The shape of the connector is not Round.");
    // A round profile keeps its diameter in width, so the height is not looked at.
    return profile.width;
  });
}

// --- its level

double MEPCurve::get_LevelOffset() const {
  return call([&] {
    if (const std::optional<double> offset = engine(this).getOffset()) return *offset;
    refuseIt("can not get the offset of the flex curve.");
  });
}
void MEPCurve::set_LevelOffset(double offset) {
  call([&] {
    if (!isDoubleParameterValid(offset))
      throw ArgumentOutOfRangeException("offset", "set the offset to an invalid value.", FunctionId::ofMember());
    const auto* run = eng::cast<eng::Run>(&engine(this));  // insulation goes with its own, and not once more
    // The null test must stand first, since the second cast works on the run just found. Writing
    // is narrower than reading: get_LevelOffset answers for whatever has an offset, this only for
    // runs that are not flexible.
    if (!run || eng::cast<eng::QynFlexCurve>(run)) refuseIt("can not set the offset of the flex curve.");
    change(this, "regen failed", [&] { run->document().edit(*run)->setOffset(offset); });
  });
}
Ref<DB::Level> MEPCurve::get_ReferenceLevel() const { return ref<DB::Level, &eng::Element::levelId>(this); }
void MEPCurve::set_ReferenceLevel(const Ref<DB::Level>& level) {
  change<&eng::Element::levelId>(this, "regen failed", ARG(level));
}

// --- its type

double MEPCurveType::get_Roughness() const { return get<&eng::AbsCurveType::getRoughness>(this); }
void MEPCurveType::set_Roughness(double roughness) {
  call([&] {
    // The number itself is tested first, and only a valid one is asked whether it is possible as a
    // roughness. Both failures end in the same exception.
    if (!isDoubleParameterValid(roughness) || !eng::Roughness{roughness}.isPossible())
      throw ArgumentOutOfRangeException("roughness", "set the roughness to an invalid value.", FunctionId::ofMember());
    change(this, "regeneration failed.", [&] { edit(this)->roughness.height = roughness; });
  });
}
JunctionType MEPCurveType::get_PreferredJunctionType() const {
  return get<&eng::AbsCurveType::preferredJunction>(this);
}
void MEPCurveType::set_PreferredJunctionType(JunctionType junctionType) {
  call([&] {
    // An enumeration can carry a number that none of its members has, so the value is checked
    // before it is stored.
    requireMember(junctionType, "junctionType");
    change(this, [&] { edit(this)->preferredJunction = junctionType; });
  });
}

static Ref<FamilySymbol> fittingOf(const MEPCurveType* type, eng::FittingKind kind) {
  // The type keeps only the id of a fitting, which is looked up in the type's own document at each
  // read.
  return wrap<FamilySymbol>(documentOf(type).find(engine(type).getFitting(kind)));
}
// Null skips both checks and is stored as an empty ElementId, which takes the fitting away. A
// symbol must belong to the type's document, because only its id is kept and that id is later
// looked up there.
static void chooseFitting(const MEPCurveType* type, eng::FittingKind kind, const Ref<FamilySymbol>& familySymbol) {
  if (familySymbol) {
    requireIn(documentOf(type), familySymbol, "familySymbol");
    // The answer is verdict and message in one: null lets the symbol pass, a text becomes the
    // exception's message.
    if (const char* why = engine(type).whyNotFitting(kind, engine(familySymbol)))
      throw ArgumentException(why, "familySymbol", FunctionId::ofMember());
  }
  change(type, [&] { edit(type)->setFitting(kind, familySymbol ? familySymbol->get_Id() : ElementId()); });
}
// Makes a getter and a setter out of one name, which must also be a member of FittingKind.
// FITTING(Elbow) gives get_Elbow and set_Elbow, both working on FittingKind::Elbow.
#define FITTING(Kind)                                                     \
  Ref<FamilySymbol> MEPCurveType::get_##Kind() const {                    \
    return call([&] { return fittingOf(this, eng::FittingKind::Kind); }); \
  }                                                                       \
  void MEPCurveType::set_##Kind(const Ref<FamilySymbol>& symbol) {        \
    call([&] { chooseFitting(this, eng::FittingKind::Kind, symbol); });   \
  }
FITTING(Elbow)
FITTING(Tee)
FITTING(Tap)
FITTING(Transition)
FITTING(Union)
FITTING(Cross)
FITTING(MultiShapeTransition)
#undef FITTING

}  // namespace Vantrel::Tarsil::DB
