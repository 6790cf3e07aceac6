/*
 * Makes insulation around ducts and pipes and lining within ducts, and works out their size and
 * shape from the host whose id they hold. The wrap of a host is found through findAround, which
 * looks it up by that id. The profile is that of the host grown or shrunk by the thickness; the
 * full shape follows from it or, on fittings, from the family. The hollow shape is a tube along a
 * run, and a difference of solids on a fitting. Both shapes are kept until regenerate drops them,
 * so it has to run once the host or the thickness has changed.
 */
#include "engine/networks/insulation.h"
#include "engine/connectors/fittingCategories.h"
#include "engine/elements/Properties.h"
#include "engine/elements/shapes.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/networks/refit.h"
#include "engine/networks/runShape.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

std::vector<const QynInsulationLiningBase*> findAround(const Element& host, bool within) {
  auto all = host.document().users<&QynInsulationLiningBase::hostElementId>(host.id());
  std::erase_if(all, [&](const QynInsulationLiningBase* i) { return i->isWithin() != within; });
  return all;
}

double thicknessAround(const Element& host, bool within) {
  const auto all = findAround(host, within);
  // Create refuses a second one of the same kind, so the first is the one that counts.
  return all.empty() ? 0 : all[0]->thickness;
}
std::string typeAround(const Element& host, bool within) {
  const auto all = findAround(host, within);
  const ElementType* type = all.empty() ? nullptr : host.document().find<ElementType>(all[0]->typeId);
  return type ? type->getName() : "";
}

// What flows in a run has the room within its lining.
Profile Run::getInnerProfile() const {
  // The profile of a lining starts from getProfile of the run and not from this method, so the two
  // do not call each other in a circle.
  const auto linings = findAround(*this, true);
  return linings.empty() ? *getProfile() : *linings[0]->getProfile();
}
double Run::getRoughness() const {
  if (const auto linings = findAround(*this, true); !linings.empty())
    if (const auto* lining = document().find<QynDuctLiningType>(linings[0]->typeId)) return lining->roughness.height;
  const AbsCurveType* type = getType();
  return type ? type->getRoughness() : 0;
}

bool QynInsulationLiningBase::allowsHost(const Element& host) const {
  const ConnectorOwner* owner = ConnectorOwner::find(host);
  const bool carries = owner && !owner->getConnectors().empty() && owner->getConnectors()[0].domain == getDomain();
  return carries && (cast<Run>(&host) || isFitting(host));
}

const FailureDefinitionId* whyClosed(const Element& host, double lining) {
  using Failure = BuiltInFailures::MechanicalFailures;
  // The host must have connectors here, which create makes sure of by asking allowsHost first.
  // Only ends that carry air are looked at.
  for (const Connector& c : ConnectorOwner::find(host)->getConnectors()) {
    if (c.domain != Domain::DomainHvac || c.kind != ConnectorType::End) continue;
    const Profile neck = ConnectorAt{&host, c.number}.profile();
    // The lining takes its thickness on both sides: of a neck 1 wide, 0.25 leaves 0.5, while 0.5
    // leaves 0 and closes it.
    const auto isClosed = [&](double across) { return across - 2 * lining < geo::kShortCurve; };
    if (isClosed(neck.width))
      return neck.isRound() ? &Failure::LiningThicknessIsLargeForDiameter : &Failure::LiningThicknessIsLargeForWidth;
    if (isClosed(neck.height)) return &Failure::LiningThicknessIsLargeForHeight;
  }
  return nullptr;
}
static bool canBeAsThick(const QynInsulationLiningBase& kind, const Element& host, double thickness) {
  return isWithin(Limit::Size, thickness) && !(kind.isWithin() && whyClosed(host, thickness));
}
bool QynInsulationLiningBase::allowsThickness(double wanted) const {
  return wanted == thickness || canBeAsThick(*this, document().at<Element>(hostElementId), wanted);
}

ElementId QynInsulationLiningBase::create(ADocument& document, const ARuntimeClass& kind, ElementId hostId,
                                          ElementId typeId, double thickness) {
  // The prototype of the class answers for the element that does not exist yet, so that everything
  // is checked before the document is changed.
  const auto& sample = static_cast<const QynInsulationLiningBase&>(*kind.prototype);
  const auto refuse = [](const char* why, const char* argName) {
    throw ArgumentException(why, argName, FunctionId::ofMember());
  };
  const Element* host = document.find(hostId);
  if (!host || !sample.allowsHost(*host)) refuse("The element cannot have it.", "hostElementId");
  if (!findAround(*host, sample.isWithin()).empty()) refuse("The element has it already.", "hostElementId");
  const auto* type = document.find<ElementType>(typeId);
  if (!type || !(type->getCategoryId() == sample.getCategoryId())) refuse("The type is of another kind.", "typeId");
  if (!canBeAsThick(sample, *host, thickness)) refuse("It cannot be as thick.", "thickness");
  const Edit<Element> made = document.add(kind);
  auto& insulation = static_cast<QynInsulationLiningBase&>(*made);
  insulation.hostElementId = hostId;
  insulation.typeId = typeId;
  insulation.levelId = host->levelId;
  insulation.thickness = thickness;
  return insulation.id();
}

static Profile grown(Profile p, double by) {
  p.width = std::max(geo::kShortCurve, p.width + 2 * by);
  p.height = std::max(geo::kShortCurve, p.height + 2 * by);
  return p;
}
std::optional<Profile> QynInsulationLiningBase::getProfile() const {
  const Run* run = document().find<Run>(hostElementId);
  if (!run) return {};
  // Lining counts from the profile inwards, insulation from the outer profile outwards: with 1 and
  // 1.1 across and a thickness of 0.1 they come to 0.8 and 1.3.
  return isWithin() ? grown(*run->getProfile(), -thickness) : grown(run->getOuterProfile(), thickness);
}

std::optional<double> QynInsulationLiningBase::getOffset() const {
  const Element* host = document().find(hostElementId);
  if (const auto* run = cast<QynCurve>(host)) return run->getOffset();
  const auto* fitting = cast<FamilyInstance>(host);
  return fitting ? fitting->getElevation() : std::nullopt;
}

// Around a fitting it has the shape of that, which its family draws with a cover: that leaves bends and connectors.
// Null: the family has none, or cannot draw it so thick.
static geo::RepPtr aroundFitting(const FamilyInstance& fitting, double by) {
  const FamilySymbol* type = fitting.getMasterFamilySymbol();
  const Family* family = type ? fitting.document().find<Family>(type->familyId) : nullptr;
  const ElementId cover = family ? family->findParam("Cover") : ElementId();
  if (cover == ElementId()) return nullptr;
  ParameterValues::Value values = *fitting.boundParameters;
  values[cover] = by;
  // Formulas read the copied values first and the type for the rest. Results go back only to
  // instance parameters, so what a formula gives for a type parameter is passed over.
  family->recalcFormulas(
      [&](ElementId id) {
        const auto own = values.find(id);
        return own == values.end() ? type->getValue(id) : own->second;
      },
      [&](ElementId id, const ParameterValue& value) {
        if (family->isInstanceParam(id)) values[id] = value;
      });
  const geo::RepPtr rep = type->getShape(0, values)->rep;
  // A shape without volume counts as a failure, and getFull then turns to aroundLegs.
  if (!rep || volumeOf(*rep) <= 0) return nullptr;
  const geo::Instance placed{ElementId(0), type->id(), fitting.getTrf(),
                             fitting.isMirrored() ? geo::mirrored(*rep) : rep};
  return std::make_shared<const geo::Rep>(geo::Rep{{{.shape = placed}}});
}

// Where a bend is so narrow that its cover would reach beyond the axis about which it turns, each leg is covered
// straight up to the corner. What both cover on the inner side is as much as neither does on the outer one.
static geo::RepPtr aroundLegs(const FamilyInstance& fitting, double by) {
  const auto made = std::make_shared<geo::Rep>();
  const geo::Vec corner = cornerOf(fitting);
  for (const Connector& c : fitting.getConnectors()) {
    const geo::Frame out = fitting.placeOf(c);
    if (distance(out.origin, corner) < geo::kShortCurve) continue;
    // Each leg has the size of its own connector. The line runs inwards, against the way out of
    // the connector, so x is reversed to keep the frame right-handed.
    for (const geo::SolidPtr& leg :
         bodiesAlong(geo::Curve::line(out.origin, corner), grown(ConnectorAt{&fitting, c.number}.profile(), by),
                     {out.origin, -out.x, out.y}))
      made->nodes.push_back({.shape = leg});
  }
  return made;
}

// In plans and sections a line runs along each side of it, so that they show what it lies on.
void QynInsulationLiningBase::drawSides(const Run& run, geo::Rep& rep) const {
  const Profile own = *getProfile();
  const geo::Frame from = run.at(run.line->start());
  const auto add = [&](const geo::Vec& aside, std::uint8_t sides) {
    for (const int side : {-1, 1}) drawOver(rep, run.line->transformed(geo::Trf::move(aside * side)), run, sides);
  };
  // Lines at half the width are for views from above, those at half the height for front and side:
  // 1 by 0.5 puts them 0.5 and 0.25 from the axis.
  add(from.x * (own.width / 2), geo::kInPlans | geo::kFromAbove);
  add(from.y * (own.height / 2), geo::kFromFront | geo::kFromSide);
}

geo::Extent QynInsulationLiningBase::getExtent() const {
  const Run* run = document().find<Run>(hostElementId);
  if (run) return extentAlong(*run, *getProfile());
  geo::Extent around;
  if (const geo::RepPtr shape = getFull()) around.add(*shape);
  return around;
}

geo::RepPtr QynInsulationLiningBase::getFull() const {
  if (full_) return full_;
  const Element* host = document().find(hostElementId);
  if (const Run* run = cast<Run>(host)) {
    // Nothing is kept here, so the shape is made once the run is no longer a placeholder.
    if (run->isPlaceholder) return nullptr;
    const auto made = std::make_shared<geo::Rep>();
    // A straight run that is not upright shows its bodies only in space and leaves the other views
    // to the lines of drawSides; curved and upright ones show them from all sides.
    const bool isLevel = run->line->kind() == geo::Curve::Kind::line && !run->isUpright();
    for (const geo::SolidPtr& body : bodiesAlong(*run->line, *getProfile(), run->at(run->line->start())))
      made->nodes.push_back({.shape = body, .levels = kFiner, .sides = isLevel ? geo::kInSpace : geo::kFromAll});
    if (isLevel) drawSides(*run, *made);
    full_ = made;
  } else if (const auto* fitting = cast<FamilyInstance>(host)) {
    // A lining is a cover of negative thickness, which both ways below take.
    const double by = isWithin() ? -thickness : thickness;
    full_ = aroundFitting(*fitting, by);
    if (!full_) full_ = aroundLegs(*fitting, by);
  }
  return full_;
}

static geo::RepPtr lessOf(const std::vector<geo::SolidPtr>& outer, const std::vector<geo::SolidPtr>& inner) {
  const auto made = std::make_shared<geo::Rep>();
  for (const geo::SolidPtr& s : outer)
    made->nodes.push_back({.shape = geo::combine(*s, inner, geo::Combine::subtract)});
  return made;
}
geo::RepPtr QynInsulationLiningBase::getGeometry() const {
  if (hollow_) return hollow_;
  const Element* host = document().find(hostElementId);
  if (const Run* run = cast<Run>(host); run && !run->isPlaceholder)
    hollow_ = isWithin() ? tubeAlong(*run, *run->getProfile(), *getProfile())
                         : tubeAlong(*run, *getProfile(), run->getOuterProfile());
  if (hollow_ || !host) return hollow_;
  hollow_ = getFull();  // also where the solids cannot be told apart
  if (!hollow_) return nullptr;
  const std::vector<geo::SolidPtr> own = geo::solidsOf(*hollow_), others = solidsOf(*host);
  try {
    // Lining is the host less the room of the air, insulation its own body less the host. The full
    // shape is set already and replaced only when all is cut, so it stays if the cut throws.
    if (!own.empty() && !others.empty()) hollow_ = isWithin() ? lessOf(others, own) : lessOf(own, others);
  } catch (const geo::GeometryError&) {}
  return hollow_;
}
void QynInsulationLiningBase::regenerate(ADocument& document) const {
  full_ = hollow_ = nullptr;
  const Element* host = document.find(hostElementId);
  // The level is written only where it differs and the document may be changed, so that a plain
  // regeneration edits nothing.
  if (host && !(host->levelId == levelId) && document.isModifiable()) document.edit(*this)->levelId = host->levelId;
}

template<bool within> static std::optional<double> thicknessOf(const QynInsulationLiningBase& i) {
  // Both properties stand on the common base, and the one that does not fit has no value: a lining
  // 0.1 thick gives none as insulation.
  return i.isWithin() == within ? std::optional(i.thickness) : std::nullopt;
}
static void setThickness(QynInsulationLiningBase& i, double thickness) {
  if (!i.allowsThickness(thickness)) throw ArgumentException("It cannot be as thick.", "value");
  i.thickness = thickness;
}
void QynInsulationLiningBase::properties(Properties<QynInsulationLiningBase>& p) {
  p.add<thicknessOf<false>, setThickness>(BuiltInParameter::QYN_REFERENCE_INSULATION_THICKNESS);
  p.add<thicknessOf<true>, setThickness>(BuiltInParameter::QYN_REFERENCE_LINING_THICKNESS);
}

}  // namespace Vantrel::Engine
