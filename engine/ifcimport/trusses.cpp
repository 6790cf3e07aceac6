// Trusses: in a file, beams that belong together; here, a family that says where its chords and webs lie.
#include <algorithm>
#include <cmath>
#include "engine/datums/Level.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/framing/TrussElement.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcimport/IFCMembers.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"
#include "engine/sketches/CurveElem.h"
#include "engine/sketches/SketchPlane.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Frame, geo::Vec, geo::Vec2;

// In one upright plane: x leads along the truss, from where its bottom chord begins, and y up.
struct IFCMembers::Chords {
  struct Line {
    Vec2 from, to;  // from left to right
    TrussCurveType role = TrussCurveType::Web;
    bool isPost() const { return std::abs(to.u - from.u) < 1e-3 * std::abs(to.v - from.v); }
    // The height of the line at u, along the straight through both ends. From (0, 0) to (10, 5),
    // it is 2 at u = 4. The ends must differ in u.
    double at(double u) const { return from.v + (to.v - from.v) * (u - from.u) / (to.u - from.u); }
  };
  Frame plane{};
  double length = 0;
  std::vector<Line> lines{};  // one for each part

  // Back in the model's space, by the plane that lay() has set. Without a role, all lines are
  // given.
  std::vector<Curve> curves(std::optional<TrussCurveType> role = {}) const {
    std::vector<Curve> all;
    for (const Line& l : lines)
      if (!role || l.role == *role) all.push_back(Curve::line(plane.at(l.from), plane.at(l.to)));
    return all;
  }
  // What has nothing above it is top chord.
  void findRoles() {
    // Each line is judged at its own middle against the others that pass there. With chords at
    // heights 0 and 2, a diagonal from (0, 0) to (5, 2) is at 1 in its middle, has one above and
    // one below, and stays web. Posts keep the role Web they began with.
    for (Line& line : lines) {
      if (line.isPost()) continue;
      const double middle = (line.from.u + line.to.u) / 2, height = line.at(middle);
      bool isAbove = false, isBelow = false;  // another one
      for (const Line& other : lines) {
        if (&other == &line || other.isPost() || other.from.u > middle || other.to.u < middle) continue;
        const double over = other.at(middle) - height;
        // A diagonal that meets the top chord right at the chord's middle has the same height
        // there, so it counts neither as above nor as below it.
        if (std::abs(over) > kRounded) (over > 0 ? isAbove : isBelow) = true;  // else it ends there
      }
      // Above is asked first, so a line that passes alone is top chord, not bottom chord.
      line.role = !isAbove ? TrussCurveType::TopChord : !isBelow ? TrussCurveType::BottomChord : TrussCurveType::Web;
    }
  }
  // False: they do not lie in one plane, or nothing lies below.
  bool lay(const std::vector<Standing>& parts) {
    const auto lengthOf = [](const Standing& s) { return s.member.whole().length(); };
    // The longest part gives the direction. There must be at least one part, or the end iterator
    // would be dereferenced; addTruss tests the number before it calls this.
    const Curve& longest = std::ranges::max_element(parts, {}, lengthOf)->member.whole();
    const Vec way = longest.to() - longest.from();
    // An upright longest part has no direction in plan, and no plane can be built on it.
    if (std::hypot(way.x, way.y) < geo::kShortCurve) return false;
    // Only the plan direction is used, so x stays level even where the longest part slopes.
    plane = {longest.from(), unit(Vec{way.x, way.y, 0}), {0, 0, 1}};
    for (const Standing& s : parts) {
      const Vec a = s.member.whole().from(), b = s.member.whole().to();
      // Both ends of each part have to lie in the plane, as a part that merely crosses it has one
      // end elsewhere.
      if (std::max(std::abs(plane.height(a)), std::abs(plane.height(b))) > kRounded) return false;
      const Vec2 from = plane.in(a), to = plane.in(b);
      // With the lower u first, the loops below can take from.u as the left end and to.u as the
      // right end without comparing.
      lines.push_back(from.u > to.u ? Line{to, from} : Line{from, to});
    }
    findRoles();
    // Looks for the start of the leftmost bottom chord, whose height becomes 0.
    Vec2 foot{INFINITY, 0};
    double left = INFINITY, right = -INFINITY;
    for (const Line& l : lines) {
      left = std::min(left, l.from.u), right = std::max(right, l.to.u);
      if (l.role == TrussCurveType::BottomChord && l.from.u < foot.u) foot = l.from;
    }
    // The origin takes its height from the bottom chord but its place from the leftmost line. If
    // the top chord begins at u = -1 and the bottom one at (0, 3), the foot is (-1, 3), and the
    // bottom chord then begins at (1, 0).
    foot.u = left;
    for (Line& l : lines) l.from = l.from - foot, l.to = l.to - foot;
    // The lines were moved back by the foot, so the origin moves forward by it and they stay where
    // they were in the model.
    plane.origin = plane.at(foot);
    length = right - left;
    return std::ranges::any_of(lines, [](const Line& l) { return l.role == TrussCurveType::BottomChord; });
  }
};

static const FamilySymbol* drawTruss(ADocument& document, const std::string& family, const std::string& type,
                                     const auto& chords) {
  FamilyDrawing truss(document, BuiltInCategory::OST_Truss, type);
  ADocument& drawing = truss.document();
  // In the family's own document the truss starts at the origin and runs along x, with up as z. As
  // lay() has measured the lines from the foot, they can be drawn as they are.
  const Frame upright{{}, {1, 0, 0}, {0, 0, 1}};
  const auto& plane = drawing.at<SketchPlane>(SketchPlane::create(drawing, upright));
  for (const auto& line : chords.lines) {
    const ElementId id = CurveElem::create(plane, Curve::line(upright.at(line.from), upright.at(line.to)),
                                           CurveElementType::ModelCurve);
    // The role goes onto the drawn curve, as the geometry alone does not tell a chord from a web.
    drawing.edit(drawing.at<CurveElem>(id))->trussRole = line.role;
  }
  return loadDrawn(document, family, truss.finish());
}

// The same four that tellTypes chooses from. addTruss empties them all in a copied type, so that
// it does not keep the members of the type it came from.
constexpr BuiltInParameter kMemberTypes[]{BuiltInParameter::TRUSS_FAMILY_TOP_CHORD_STRUCTURAL_TYPES_PARAM,
                                          BuiltInParameter::TRUSS_FAMILY_BOTTOM_CHORD_STRUCTURAL_TYPES_PARAM,
                                          BuiltInParameter::TRUSS_FAMILY_VERT_WEB_STRUCTURAL_TYPES_PARAM,
                                          BuiltInParameter::TRUSS_FAMILY_DIAG_WEB_STRUCTURAL_TYPES_PARAM};

// "Top chord type": 4 in. What it does not say of all members of a kind, each of them says for itself.
void IFCMembers::tellTypes(const FamilySymbol& truss, const IFCAnyHandle& product, const Chords& chords,
                           const std::vector<Standing>& parts) {
  using enum BuiltInParameter;
  // Upright and slanting webs share one role in Chords, but have parameters of their own here.
  const auto parameterOf = [](const Chords::Line& line) {
    return line.role == TrussCurveType::TopChord      ? TRUSS_FAMILY_TOP_CHORD_STRUCTURAL_TYPES_PARAM
           : line.role == TrussCurveType::BottomChord ? TRUSS_FAMILY_BOTTOM_CHORD_STRUCTURAL_TYPES_PARAM
           : line.isPost()                            ? TRUSS_FAMILY_VERT_WEB_STRUCTURAL_TYPES_PARAM
                                                      : TRUSS_FAMILY_DIAG_WEB_STRUCTURAL_TYPES_PARAM;
  };
  // Until then it has what the template says of a type of that name.
  const bool isFirst = document_.users<&Element::typeId>(truss.id()).size() == 1;
  for (const IFCProperty& told : from_.getProperties(product))
    for (std::size_t i = 0; i < parts.size(); ++i) {
      // Line and part share the index: lay() adds one line for each part, in the order of the
      // parts, and nothing sorts either of them afterwards.
      const BuiltInParameter id = parameterOf(chords.lines[i]);
      const auto def = getParamDef(document_, id);
      const Element* type = document_.find(parts[i].member.typeId);
      // The file tells a type by its name, so a property counts if its name is the caption for
      // this part's role and its value is the name of this part's type.
      if (!def || def->caption != told.name || !type || told.value != ParameterValue(type->getName())) continue;
      if (isFirst || getParameterValue(truss, id) == ParameterValue(ElementId()))
        setParameterValue(truss, id, type->id());
      // One part that bears the property out is enough, and the next property begins.
      break;
    }
}

// Compares the ends alone, in either direction, since a file may write a beam from right to left
// where the truss lays it from left to right.
bool isSameLine(const Curve& a, const Curve& b) {
  const auto isNear = [](Vec p, Vec q) { return near(p, q, kRounded); };
  return (isNear(a.from(), b.from()) && isNear(a.to(), b.to())) ||
         (isNear(a.from(), b.to()) && isNear(a.to(), b.from()));
}

// All or nothing: one part that stands already, cannot be read, is a column, is bent or has no
// type makes the whole unfit, as does a part beyond the 500th. A whole without parts gives an
// empty list instead, which addTruss turns down by its number.
std::optional<std::vector<IFCMembers::Standing>> IFCMembers::readParts(const IFCAnyHandle& whole) {
  constexpr std::size_t kMost = 500;
  std::vector<Standing> parts;
  for (const IFCAnyHandle& part : from_.getParts(whole)) {
    std::optional<IFCMember> member = in_.ledger.isMade(part) ? std::nullopt : readMember(from_, part);
    if (!member || member->isColumn || member->isBent() || parts.size() == kMost || !typeOf(part, *member)) return {};
    parts.push_back({part, std::move(*member), {}, whole});
  }
  return parts;
}

// Half a turn about the vertical: the ends change places, and x and y change sign while z stays.
// takeParts does the same to the axes, and the two must go together or the notches would sit at
// the wrong end.
static Arr<Notch> turnedRound(Arr<Notch> notches) {
  for (Notch& notch : notches) {
    notch.isAtEnd = !notch.isAtEnd;
    for (Notch::Plane& p : notch.planes) p.out = XYZ(-p.out.get_X(), -p.out.get_Y(), p.out.get_Z());
  }
  return notches;
}

// What a rule has laid becomes what the file shows there.
bool IFCMembers::takeParts(std::vector<const HeldBeam*> beams, std::vector<Standing> parts) {
  // Beams are found by where they lie, not by order, so neither side needs to list them alike.
  for (Standing& s : parts) {
    const auto found = std::ranges::find_if(
        beams, [&](const HeldBeam* b) { return b && isSameLine(*b->driver, s.member.whole()); });
    if (found == beams.end()) return false;
    // A beam once taken is struck from the list, so two parts on the same line cannot both claim
    // it.
    const HeldBeam& beam = **found;
    *found = nullptr;
    s.id = beam.id();
    geo::Trf axes = s.member.axes;
    // The part may run against the beam's driver. The beam keeps its direction, and the part is
    // turned round to match.
    if (dot(beam.driver->to() - beam.driver->from(), axes.x) < 0) {
      axes.x = -axes.x, axes.y = -axes.y;
      s.member.notches = turnedRound(s.member.notches);
    }
    // Read before placeAt, which sets the angle anew.
    const double angle = beam.angle;
    const auto own = document_.edit(beam);
    own->flippedY = s.member.isMirrored;
    own->placeAt(axes);
    // Angles that differ by whole turns are the same: 0 against 2π leaves a remainder of about 0.
    // In that case the laid angle is put back, so no tiny difference stays behind.
    const bool isTurned = std::abs(std::remainder(own->angle - angle, 2 * geo::kPi)) > 1e-6;
    if (!isTurned) own->angle = angle;
    // A beam that differs from what the truss laid, in angle or in type, is no longer locked to
    // it.
    if (isTurned || !(own->typeId == s.member.typeId)) own->isLocked = false;
    if (own->typeId == s.member.typeId) continue;
    own->typeId = s.member.typeId;
    // The values bound to the instance belong to the symbol, so they change along with the type.
    own->boundParameters = document_.at<FamilySymbol>(s.member.typeId).instanceValues;
  }
  // Added only when all parts have found their beams, so standing_ gets the whole truss or nothing
  // of it.
  standing_.insert(standing_.end(), parts.begin(), parts.end());
  return true;
}

// Its type may be drawn straight, and this one follow a roof. False: its lines lie elsewhere all the same.
bool IFCMembers::follow(TrussElement& truss, const Chords& chords) {
  const std::vector<Curve> shown = chords.curves();
  // Equal in number, and each laid line near one of those shown. The number is needed too, for a
  // truss that lacks a web would pass the second test alone.
  const auto isAsShown = [&] {
    const std::vector<Curve> laid = truss.getLines();
    return laid.size() == shown.size() && std::ranges::all_of(laid, [&](const Curve& line) {
             return std::ranges::any_of(shown, [&](const Curve& c) { return isSameLine(c, line); });
           });
  };
  if (isAsShown()) return true;
  const std::vector<Curve> top = chords.curves(TrussCurveType::TopChord),
                           bottom = chords.curves(TrussCurveType::BottomChord);
  // In the last one, the bottom chord follows something that lies above the other.
  for (const auto& [above, below] :
       {std::pair(top, std::vector<Curve>()), {{}, bottom}, {top, bottom}, {bottom, top}}) {
    // Each try starts again without a profile, so canHaveProfile and the laid lines do not depend
    // on the try before.
    truss.removeProfile();
    if (!truss.canHaveProfile(above, below)) continue;
    truss.setProfile(above, below);
    if (isAsShown()) return true;
  }
  return false;
}

// Invalid: its lines lie elsewhere.
ElementId IFCMembers::layTruss(const FamilySymbol& type, const IFCAnyHandle& product, const Chords& chords,
                               std::vector<Standing> parts) {
  // The steps hang on each other: the lines must fit before types are told, the types are told
  // before regeneration makes use of them, and only then are there beams to compare with the
  // parts.
  const Vec from = chords.plane.origin, to = from + chords.plane.x * chords.length;
  const auto& ground = document_.at<SketchPlane>(SketchPlane::create(document_, {from}));
  const auto truss = document_.edit(
      document_.at<TrussElement>(TrussElement::create(document_, type, ground, Curve::line(from, to))));
  truss->levelId = in_.levelOf(product, from.z).id();
  if (!follow(*truss, chords)) return {};
  tellTypes(type, product, chords, parts);
  if (document_.regenerate() != Err::None) return {};
  // The number is compared first, so the parts are moved away only when every beam can have one.
  const bool isAsShown = truss->getBeams().size() == parts.size() && takeParts(truss->getBeams(), std::move(parts));
  return isAsShown ? truss->id() : ElementId();
}

// Ids whose symbols have gone from the document are passed over. Null means that no truss drawn so
// far has a family of that name.
const FamilySymbol* IFCMembers::drawnTrussOf(const std::string& family) const {
  for (const ElementId id : drawnTrusses_)
    if (const auto* type = document_.find<FamilySymbol>(id); type && type->getFamilyName() == family) return type;
  return nullptr;
}

// Tries the cheapest way first: a type that the document has, then another type of a family drawn
// earlier, then a family drawn anew. An invalid id says that the product is no truss that can be
// laid.
ElementId IFCMembers::addTruss(const IFCAnyHandle& product) {
  constexpr std::size_t kFewest = 3;
  const std::optional<std::vector<Standing>> parts = readParts(product);
  Chords chords;
  if (!parts || parts->size() < kFewest || !chords.lay(*parts)) return {};
  const std::string family = familyNameOf(from_, product), name = nameOfType(from_, product);
  // Gathered first and tried afterwards, because layTruss adds elements, and the document should
  // not change while each() goes through it.
  std::vector<ElementId> known;
  document_.each<FamilySymbol>([&](const FamilySymbol& type) {
    // Types drawn during this import count whatever their family is called now.
    if (type.getCategoryId() == ElementId(BuiltInCategory::OST_Truss) && type.getName() == name &&
        (type.getFamilyName() == family || drawnTrusses_.contains(type.id())))
      known.push_back(type.id());
  });
  for (const ElementId id : known) {
    // layTruss takes the parts by value, so a failed try leaves the next one with the parts as
    // they were read.
    const ElementId made = in_.ledger.attempt(
        [&] { return layTruss(document_.at<FamilySymbol>(id), product, chords, *parts); });
    if (made != ElementId()) return made;
  }
  // Only where no type of that name was found and the file gives one; otherwise a new family is
  // drawn.
  if (const FamilySymbol* like = known.empty() && !name.empty() ? drawnTrussOf(family) : nullptr) {
    const ElementId made = in_.ledger.attempt([&] {  // another type of that family, with members of its own
      const auto& type = document_.at<FamilySymbol>(copyAs(*like, name, NewName::OfMeasures));
      for (const BuiltInParameter id : kMemberTypes) setParameterValue(type, id, ElementId());
      return layTruss(type, product, chords, *parts);
    });
    if (made != ElementId()) return made;
  }
  const FamilySymbol* drawn = drawTruss(document_, family, name.empty() ? family : name, chords);
  if (!drawn) return {};
  in_.pieces.keepFamilyName(*drawn, family);
  // Remembered for the trusses that follow, which can then share this type or have a copy of it.
  drawnTrusses_.insert(drawn->id());
  return layTruss(*drawn, product, chords, *parts);
}

}  // namespace Vantrel::Engine
