/*
 * Turns the beams, columns and other framing members of an IFC file into family instances, and
 * cuts the holes that lead through them. For each product a member is read, a type of the same
 * profile and substances is found or drawn, and an instance is placed along the member's line.
 * What was made is kept in standing_, which settle then goes through in rounds: it compares each
 * body with what the file shows and steps back where they differ, until all agree or its rounds
 * run out. Holes are cut only after that, when it is settled which members stay.
 */
#include <algorithm>
#include <cmath>
#include "engine/datums/Level.h"
#include "engine/families/Association.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/forms/ExtrusionElem.h"
#include "engine/framing/BeamHolder.h"
#include "engine/ifcexchange/kinds.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcfile/prisms.h"
#include "engine/ifcfile/regions.h"
#include "engine/ifcimport/IFCMembers.h"
#include "engine/ifcimport/subjects.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/openings/openings.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Frame, geo::Trf, geo::Vec;

// --- types

static IFCBulk bulkOfSection(const IFCMember& member) {
  std::vector<IFCFace> faces;
  for (const IFCSweep& s : member.section) addSweep(faces, s);
  return bulkOf(faces, {});
}
// Measures a type at kUsualLength, the length drawType draws with, so that types compare by
// profile whatever length they have. It works on its own set of values, and the result can be
// null, which typeOf checks.
static geo::RepPtr usualRepOf(const FamilySymbol& type) {
  ParameterValues values = type.instanceValues;
  values.change([](auto& v) { v[kLengthParam] = kUsualLength; });
  return type.getShape(0, values)->rep;
}

// Whether it bears matters only for columns; anything else is framing.
static BuiltInCategory categoryOf(const IFCMember& member) {
  return !member.isColumn   ? BuiltInCategory::OST_StructuralFraming
         : member.isBearing ? BuiltInCategory::OST_StructuralColumns
                            : BuiltInCategory::OST_Columns;
}
// "HEB 200", where the file names no type.
static std::string familyNameIn(const IFCSource& from, const IFCAnyHandle& product) {
  // The profile counts only where the type has no name. If that gives nothing usable either,
  // familyNameOf decides.
  const std::string profile = nameOfType(from, product).empty() ? usableName(from.getProfile(product)) : "";
  return profile.empty() ? familyNameOf(from, product) : profile;
}
// With a type called "B1" the type gets that name; with no type and a profile "HEB 200", family
// and type are both called "HEB 200".
static std::string typeNameIn(const IFCSource& from, const IFCAnyHandle& product) {
  const std::string own = nameOfType(from, product);
  return own.empty() ? familyNameIn(from, product) : own;
}

static IFCSubstances toldOf(IFCSource& from, const IFCAnyHandle& product, const IFCMember& member) {
  std::vector<IFCAnyHandle> items;
  for (const IFCSweep& s : member.section) items.push_back(s.item);
  return {from, product, items};
}

// Draws a new family with one extrusion for each sweep of the section, each painted with the
// substance of its own item. Gives null where the finished family can't be loaded.
const FamilySymbol* IFCMembers::drawType(const IFCAnyHandle& product, const IFCMember& member,
                                         const IFCSubstances& of) {
  FamilyDrawing profile(document_, categoryOf(member), typeNameIn(from_, product));
  ADocument& drawing = profile.document();
  for (const IFCSweep& s : member.section) {
    std::vector<Curve> outline;
    // All loops of a sweep go into one sketch, so a hollow profile keeps its inner outline. The
    // sketch plane goes through the first point of these curves, so there must be at least one.
    for (const std::vector<Curve>& loop : s.loops) outline.insert(outline.end(), loop.begin(), loop.end());
    const auto form = drawing.add<ExtrusionElem>();
    form->up = geo::toXYZ(unit(s.by));
    form->endOffset = kUsualLength;
    of.paint(*form, s.item);
    form->draw(drawing.at<SketchPlane>(SketchPlane::create(drawing, Frame::onNormal(outline[0].from(), s.by))),
               outline);
    // Ties the end of the extrusion to the length parameter; without this each instance would stay
    // as long as it was drawn.
    Association::create(*form, BuiltInParameter::EXTRUSION_END_PARAM, kLengthParam);
  }
  const std::string name = familyNameIn(from_, product);
  const FamilySymbol* made = loadDrawn(document_, name, profile.finish());
  if (made) in_.pieces.keepFamilyName(*made, name);
  return made;
}

// One that the document has under the same names, or a new one.
const FamilySymbol* IFCMembers::typeOf(const IFCAnyHandle& product, IFCMember& member) {
  const std::string family = familyNameIn(from_, product), name = typeNameIn(from_, product);
  const BuiltInCategory category = categoryOf(member);
  // The key joins category, family and type name. Only when it is new is the document searched;
  // types drawn later are added to the same list by hand, so the next member with these names
  // finds them.
  const auto [known, isNew] = types_.try_emplace(std::to_string(int(category)) + ":" + family + ":" + name);
  if (isNew)
    document_.each<FamilySymbol>([&](const FamilySymbol& type) {
      if (type.getName() == name && type.getFamilyName() == family && type.getCategoryId() == ElementId(category))
        if (const geo::RepPtr rep = usualRepOf(type))
          known->second.push_back({type.id(), bulkOf(*rep), substancesOf(document_, *rep), true});
    });
  const IFCBulk bulk = bulkOfSection(member);
  const IFCSubstances of = toldOf(from_, product, member);
  // The choice is also written into the member: add reads isMirrored from there to flip the
  // instance, so typeOf has to run first.
  const auto take = [&](const FamilySymbol& type, bool isMirrored) {
    member.typeId = type.id(), member.isMirrored = isMirrored;
    return &type;
  };
  // Substances must be the same. Only a type the document already had may also serve a member for
  // which the file tells none.
  const auto isOf = [&](const Type& t) { return t.of == of.all() || (t.isOurs && of.all().empty()); };
  // All known types are tried as they are before any is tried in the mirror, so a straight match
  // wins over a flipped one.
  for (const bool mirrors : {false, true})
    for (const Type& t : known->second)
      if (const auto* type = document_.find<FamilySymbol>(t.id);
          type && isOf(t) && isSameProfile(t.bulk, mirrors ? inMirror(bulk, &Vec::y) : bulk))
        return take(*type, mirrors);
  const FamilySymbol* made = drawType(product, member, of);
  if (!made) return nullptr;
  known->second.push_back({made->id(), bulk, of.all()});
  drawn_.insert(made->id());
  return take(*made, false);
}

// --- in the model

static Edit<FamilyInstance> newMember(IFCImport& in, const IFCAnyHandle& product, const IFCMember& m,
                                      const FamilySymbol& type, bool isBrace) {
  ADocument& document = in.document;
  const Curve& line = m.whole();
  // The level is chosen by the lower end, whichever way the line was drawn.
  const Level& level = in.levelOf(product, std::min(line.from().z, line.to().z));
  // Only a column that points straight up is placed by a point and a top. One that leans by 1 in
  // 1000 has z.z of about 0.9999995, which is below the limit, and is placed along its line like a
  // beam.
  if (m.isColumn && m.axes.z.z > 1 - 1e-9) {
    const ElementId made = FamilyInstance::create(document, geo::toXYZ(m.line.from()), type, nullptr, level.id(),
                                                  m.isBearing ? StructuralType::Column : StructuralType::NonStructural);
    const auto column = document.edit(document.at<FamilyInstance>(made));
    column->placeAt(m.axes);
    column->top = in.topOf(level, m.line.to().z);
    column->ends.change([&](MemberEnds& ends) { ends.notches = m.notches; });
    return column;
  }
  const auto made = document.edit(
      document.at<FamilyInstance>(FamilyInstance::create(document, line, type, level.id(),
                                                         m.isColumn ? StructuralType::Column
                                                         : isBrace  ? StructuralType::Brace
                                                                    : StructuralType::Beam)));
  made->placeAt(m.axes);
  // A member with an axis gets its notches later, in finish, if its body turns out to differ.
  if (!m.axis && !m.notches.empty()) made->ends.change([&](MemberEnds& ends) { ends.notches = m.notches; });
  return made;
}

// Whether it bears something, and so is no part of a stair or a façade. Many programs say nothing of that.
static bool isMemberOfFrame(const IFCSource& from, const IFCAnyHandle& product) {
  if (from.file.isA(product, "IfcBeam") || from.file.isA(product, "IfcColumn")) return true;
  static constexpr std::string_view bearing[]{"BRACE", "CHORD", "COLLAR", "POST", "PURLIN", "RAFTER", "STRUT", "STUD"};
  if (!from.file.isA(product, "IfcMember")) return false;
  const std::string literal = kindOfPiece(from, product).literal;
  const IFCAnyHandle whole = from.getWhole(product);
  const bool standsAlone = !from.file.isA(whole, "IfcElement") || from.file.isA(whole, "IfcElementAssembly");
  // A "POST" belongs to the frame, a "MULLION" does not. Where no kind is told, it must stand
  // alone or in an assembly, not in another element.
  return literal.empty() ? standsAlone : std::ranges::find(bearing, std::string_view(literal)) != std::end(bearing);
}
// One that leans is a brace, if nobody says what it is.
static bool isBrace(const IFCSource& from, const IFCAnyHandle& product, const IFCMember& member) {
  const std::string literal = kindOfPiece(from, product).literal;
  const Vec way = member.line.to() - member.line.from();
  return literal == "BRACE" || (literal.empty() && from.file.isA(product, "IfcMember") && std::abs(way.z) > kRounded);
}

// An invalid id means that nothing was made: the member can't be read, or has no type. The member
// is moved into standing_ last, since the lines before still read it.
ElementId IFCMembers::add(const IFCAnyHandle& product) {
  std::optional<IFCMember> member = readMember(from_, product);
  if (!member) return {};
  const FamilySymbol* type = typeOf(product, *member);
  if (!type) return {};
  const auto made = newMember(in_, product, *member, *type, isBrace(from_, product, *member));
  made->flippedY = member->isMirrored;
  standing_.push_back({product, std::move(*member), made->id()});
  return made->id();
}

// "TRUSS"
static std::string assemblyOf(const IFCSource& from, const IFCAnyHandle& product) {
  return from.file.isA(product, "IfcElementAssembly") ? kindOfPiece(from, product).literal : "";
}

// In the order of the file: where two meet, the elder one goes on. A truss, or a beam system, comes with the first of
// its members.
void IFCMembers::addAll() {
  // Holds each assembly that was tried, so that it is tried once, though each of its members leads
  // to it.
  std::set<IFCAnyHandle> wholes;
  const auto take = [&](const IFCAnyHandle& product, FunctionRef<ElementId()> make) {
    const std::size_t before = standing_.size();
    const ElementId made = in_.ledger.attempt(make);
    // Whatever a failed attempt added to standing_ is cut off again, or settle would look for
    // elements that are not there.
    if (made == ElementId()) standing_.resize(before);
    else in_.ledger.note(product, made);
    for (const Standing& s : std::span(standing_).subspan(before)) in_.ledger.note(s.product, s.id);
  };
  for (const IFCAnyHandle& product : from_.all("IfcElement")) {
    const IFCAnyHandle whole = from_.getWhole(product);
    for (const IFCAnyHandle& holder : {product, whole})
      if (const std::string kind = assemblyOf(from_, holder);
          (kind == "TRUSS" || kind == "BEAM_GRID") && wholes.insert(holder).second)
        take(holder, [&] { return kind == "TRUSS" ? addTruss(holder) : addBeamSystem(holder); });
    // If a truss could not be made, its members are not covered by it and are made one by one
    // here.
    if (!in_.ledger.isMade(product) && !in_.ledger.isMade(whole) && isMemberOfFrame(from_, product))
      take(product, [&] { return add(product); });
  }
}

// Columns that could not be made as members become pieces with a shape of their own. The result
// tells importMembers whether there are new ones, and so whether to settle again.
bool IFCMembers::addOtherColumns() {
  bool isAny = false;
  for (const IFCAnyHandle& product : from_.all("IfcColumn")) {
    if (in_.ledger.isMade(product) || in_.ledger.isMade(from_.getWhole(product)) || !bears(from_, product)) continue;
    in_.ledger.take(product, [&] {
      const ElementId made = in_.pieces.addPiece(BuiltInCategory::OST_StructuralColumns, product);
      if (const auto* column = document_.find<FamilyInstance>(made))
        document_.edit(*column)->structuralType = StructuralType::Column;
      return made;
    });
    isAny |= in_.ledger.isMade(product);
  }
  return isAny;
}

// Brings the body of the instance into the axes of the member before comparing. One without a body
// counts as different. Bent members are compared by isAlike, straight ones by their profile.
bool IFCMembers::isAsShown(const Standing& s) const {
  const auto* e = document_.find<FamilyInstance>(s.id);
  const geo::RepPtr rep = e ? e->getRep() : nullptr;
  if (!rep) return false;
  const IFCBulk bulk = bulkOf(*rep, *s.member.axes.inverse() * e->getTrf());
  return s.member.isBent() ? isAlike(bulk, s.member.shown) : isSameProfile(bulk, s.member.shown);
}

// Nobody else cuts its ends any more. Where others meet its line, its body may go on: to the far side of a post, say.
static void finish(const FamilyInstance& e, const IFCMember& member) {
  const auto own = e.document().edit(e);
  double before = 0, beyond = 0;
  if (member.isColumn || member.isBent()) own->driver = member.line;
  else {
    // In the axes of the instance its line runs along x from 0 to its length. If that is 10 and
    // the file shows -0.25 to 10.5, the body reaches 0.25 before the start and 0.5 beyond the end.
    // A body that ends short gets no reach.
    const Trf toShape = *e.getTrf().inverse();
    geo::Interval shown;
    for (const Vec end : {member.line.from(), member.line.to()}) shown.add(toShape.point(end).x);
    if (-shown.from > kExact) before = -shown.from;
    if (const double more = shown.to - *e.getLength(); more > kExact) beyond = more;
  }
  own->ends.change([&](MemberEnds& ends) {
    ends.notches = member.notches, ends.isFinished = true;
    ends.startReach = before, ends.endReach = beyond;
  });
}

// To what the file shows of its ends; then to a shape of its own: others make that. Parts of trusses and beam systems
// are beams like others before that.
void IFCMembers::stepBack(Standing& s) {
  const auto& e = document_.at<FamilyInstance>(s.id);
  // Finishing is done once: isFinished is set there, so a member that still differs in a later
  // round goes on to the next step.
  if (e.driver && !e.ends->isFinished) return finish(e, s.member);
  if (const auto* holder = in_.ledger.findMade<BeamHolder>(s.holder)) {
    holder->drop();
    in_.ledger.forget(s.holder);
  } else {
    document_.remove({s.id});
    in_.ledger.forget(s.product);
    // With an invalid id, settle passes over it from now on.
    s.id = {};
  }
}

// Their names are free again.
void IFCMembers::forgetUnused() {
  // Looks only at types drawn here, and removes the whole family of each that no element uses.
  // Types that the document had before stay.
  for (const ElementId id : drawn_)
    if (const auto* type = document_.find<FamilySymbol>(id); type && document_.users<&Element::typeId>(id).empty())
      document_.remove({type->familyId});
}

void IFCMembers::settle() {
  constexpr int kMostRounds = 20;  // each member steps back a few times
  for (int round = 0; round < kMostRounds; ++round) {
    // All are judged before any steps back, so that the order of the members makes no difference
    // to who is judged wrong. Changing one can change its neighbours, hence the regeneration and
    // another round.
    std::vector<Standing*> others;
    for (Standing& s : standing_)
      if (s.id != ElementId() && !isAsShown(s)) others.push_back(&s);
    if (others.empty()) break;
    for (Standing* s : others) stepBack(*s);
    document_.regenerate();
  }
  forgetUnused();
}

// Square to one of its sides, from one to the other.
static ElementId pierce(IFCImport& in, const FamilyInstance& member, const IFCAnyHandle& opening) {
  const IFCBody body = in.from.getCutBody(opening);
  const Trf at = member.getTrf();
  // A column runs along its z axis, everything else along x. Holes are sought only square to that.
  const Vec along = member.structuralType == StructuralType::Column ? at.z : at.x;
  const geo::RepPtr rep = member.structuralType == StructuralType::NonStructural ? nullptr : member.getRep();
  if (!rep || !body.isSwept() || body.sweeps.size() != 1)
    throw InvalidOperationException("What it leads through can have no such hole.");
  // The length of the cross product is the sine of the angle, so this allows about 0.06 degrees,
  // and opposite directions count as the same.
  const auto isAlong = [](Vec a, Vec b) { return length(cross(unit(a), unit(b))) < 1e-3; };
  for (const Vec axis : {at.x, at.y, at.z}) {
    if (isAlong(axis, along)) continue;
    const Frame plane = Frame::onNormal(at.origin, axis);
    const Trf toPlane = *Trf{plane.x, plane.y, plane.z(), plane.origin}.inverse();
    geo::Extent whole, cut;
    whole.add(*rep, toPlane * at);
    for (const Vec p : body.points) cut.add(toPlane.point(p));
    // The cut must span the member from side to side. For a member from -0.5 to 0.5, a cut from
    // -0.5 to 0.2 is a niche, and this axis is passed over.
    if (cut.min.z > whole.min.z + kRounded || cut.max.z < whole.max.z - kRounded) continue;
    if (isAlong(body.sweeps[0].by, axis))
      return FrameOpening::create(in.document, member, plane, body.sweeps[0].loops.at(0));
    // A box may be drawn out any way: its outline is where it is cut.
    const Frame through{plane.at({}, whole.middle().z), plane.x, plane.y};
    // The section halfway through stands for the whole cut only if area times depth gives the
    // volume. An area of 2 and a depth of 1.5 need a volume of 3; a tapered body of 2.5 is passed
    // over.
    for (geo::Region& region : in.from.getSection(opening, through))
      if (const double deep = cut.max.z - cut.min.z;
          simplify(region, kExact) && std::abs(area(region) * deep - volumeOf(body.faces)) < 1e-3 * deep)
        return FrameOpening::create(in.document, member, plane, curvesAround(region.outer, through));
  }
  throw InvalidOperationException(kNiche);
}

// What leads through them, as ducts do.
static void pierceMembers(IFCImport& in) {
  for (const char* const entity : {"IfcBeam", "IfcColumn", "IfcMember"})
    for (const IFCAnyHandle& product : in.from.all(entity))
      if (const auto* member = in.ledger.findMade<FamilyInstance>(product))
        for (const IFCAnyHandle& opening : in.from.getOpenings(product))
          in.ledger.take(opening, [&] { return pierce(in, *member, opening); });
}

void importMembers(IFCImport& in) {
  IFCMembers members(in);
  members.addAll();
  members.settle();
  // The new columns can change how beams end, so bodies that agreed before are compared again.
  if (members.addOtherColumns()) members.settle();  // at which beams may end
  pierceMembers(in);
}

}  // namespace Vantrel::Engine
