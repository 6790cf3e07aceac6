#include <algorithm>
#include <cmath>
#include "engine/datums/Level.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/Association.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/forms/ExtrusionElem.h"
#include "engine/framing/TrussElement.h"
#include "engine/ifcexchange/kinds.h"
#include "engine/ifcimport/faces.h"
#include "engine/ifcimport/IFCMembers.h"
#include "engine/ifcimport/regions.h"
#include "engine/openings/openings.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/extent.h"
#include "engine/templates/family.h"
#include "engine/units/UnitsElem.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Frame, geo::Trf, geo::Vec;

static constexpr double kUsualLength = 10;  // feet, of types that nobody has used yet

// --- what the file shows

static geo::Outline sectionBox(const IFCBody& body, const Frame& across) {
  geo::Outline box;
  for (const Vec p : body.points) box.add({across.in(p).u, across.in(p).v, across.height(p)});
  return box;
}

// Where all of it is drawn out the same way, and further than it is wide.
static std::optional<Vec> wayOfMember(const IFCBody& body) {
  if (!body.isSwept()) return {};
  const Vec by = body.sweeps[0].by, way = unit(by);
  const double start = dot(body.sweeps[0].loops[0][0].from(), way);
  for (const IFCSweep& s : body.sweeps)
    if (!near(s.by, by, kRounded) || std::abs(dot(s.loops[0][0].from(), way) - start) > kRounded) return {};
  const geo::Outline box = sectionBox(body, Frame::onNormal({}, way));
  const bool isLong = length(by) > std::max(box.max.x - box.min.x, box.max.y - box.min.y);
  return isLong ? std::optional(way) : std::nullopt;
}

// Its placement says how it is turned about its line: else one profile would be another in each direction.
static Trf axesAlong(Vec way, const Trf& own, bool isColumn) {
  const auto isAlong = [&](Vec axis) { return length(cross(unit(axis), way)) < 1e-6; };
  Vec aside = isAlong(own.x) ? own.z : isAlong(own.z) ? own.y : isAlong(own.y) ? own.z : Vec{0, 0, 1};
  if (isColumn) aside = isAlong(own.x) ? own.y : own.x;
  if (isAlong(aside)) aside = isColumn ? Vec{1, 0, 0} : Vec{0, 1, 0};
  aside = unit(aside - way * dot(aside, way));
  return isColumn ? Trf{aside, cross(way, aside), way, {}} : Trf{way, cross(aside, way), aside, {}};
}

static void drawSection(IFCMember& member, const IFCBody& body, std::span<const geo::Region> regions) {
  const Vec by = Vec{member.isColumn ? 0.0 : 1.0, 0, member.isColumn ? 1.0 : 0.0} * kUsualLength;
  const Trf toFamily = *member.axes.inverse();
  for (const IFCSweep& s : regions.empty() ? body.sweeps : std::vector<IFCSweep>()) {
    IFCSweep& drawn = member.section.emplace_back(IFCSweep{{}, by, s.item});
    const Vec first = toFamily.point(s.loops[0][0].from()), way = unit(by);
    const Trf toStart = Trf::move(-way * dot(first, way)) * toFamily;
    for (const std::vector<Curve>& loop : s.loops) {
      drawn.loops.emplace_back();
      for (const Curve& c : loop) drawn.loops.back().push_back(c.transformed(toStart));
    }
  }
  for (const geo::Region& region : regions) {
    IFCSweep& drawn = member.section.emplace_back(IFCSweep{{}, by, {}});
    geo::eachRing(region, [&](const geo::Ring& ring) {
      const auto at = [&](std::size_t i) {
        const geo::Vec2 p = ring[i % ring.size()].at;
        return member.isColumn ? Vec{p.u, p.v, 0} : Vec{0, p.u, p.v};
      };
      drawn.loops.emplace_back();
      for (std::size_t i = 0; i < ring.size(); ++i) drawn.loops.back().push_back(Curve::line(at(i), at(i + 1)));
    });
  }
}

std::optional<IFCMember> IFCMembers::read(const IFCAnyHandle& product) {
  const IFCBody body = from_.getCutBody(product);
  if (!body.isKnown || body.isCombined || body.points.empty()) return {};
  const std::vector<Curve> drawn = from_.getAxis(product);
  const std::optional<Vec> swept = wayOfMember(body);
  IFCMember m;
  m.isSquare = swept.has_value();
  if (drawn.size() == 1 && drawn[0].kind() == Curve::Kind::line &&
      (!swept || length(cross(unit(drawn[0].to() - drawn[0].from()), *swept)) < 1e-4))
    m.axis = drawn[0];
  if (!m.axis && !swept) return {};
  const Trf own = from_.getPlace(product);
  Vec way = m.axis ? unit(m.axis->to() - m.axis->from()) : *swept;
  m.isColumn = from_.file.isA(product, "IfcColumn");
  m.isBearing = !m.isColumn || importer_.bears(product);
  if (m.isColumn ? way.z < 0 : !m.axis && dot(way, own.x + own.y + own.z) < 0) way = -way;
  m.axes = axesAlong(way, own, m.isColumn);
  const Frame across = m.isColumn ? Frame{{}, m.axes.x, m.axes.y} : Frame{{}, m.axes.y, m.axes.z};
  const geo::Outline box = sectionBox(body, across);
  // On the line of its own placement, where that does not lie aside.
  const Vec start = m.axis ? m.axis->from() : own.origin;
  geo::Vec2 at = across.in(start);
  const bool isWithin = at.u > box.min.x - kRounded && at.u < box.max.x + kRounded && at.v > box.min.y - kRounded &&
                        at.v < box.max.y + kRounded;
  if (!m.axis && !isWithin) at = {(box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2};
  m.line = Curve::line(across.at(at, box.min.z), across.at(at, box.max.z));
  m.axes.origin = m.line.from();
  std::vector<geo::Region> regions;
  if (!swept) {
    regions = from_.getSection(product, {(m.line.from() + m.line.to()) / 2, across.x, across.y});
    std::erase_if(regions, [](geo::Region& r) { return !simplify(r, kExact); });
    if (regions.empty()) return {};
  }
  drawSection(m, body, regions);
  m.shown = bulkOf(body.faces, *m.axes.inverse());
  return m;
}

// --- types

static IFCBulk bulkOfSection(const IFCMember& member) {
  std::vector<IFCFace> faces;
  for (const IFCSweep& s : member.section) addSweep(faces, s);
  return bulkOf(faces, {});
}
static bool isSame(const IFCBulk& a, const IFCBulk& b) {  // thin profiles differ by little
  return isAlike(a, b) && std::abs(a.volume - b.volume) < 0.0015 * std::abs(b.volume);
}
static geo::RepPtr usualRepOf(const FamilySymbol& type) {
  ParameterValues values = type.instanceValues;
  values.change([](auto& v) { v[kLengthParam] = kUsualLength; });
  return type.getShape(0, values).rep;
}

static BuiltInCategory categoryOf(const IFCMember& member) {
  return !member.isColumn   ? BuiltInCategory::OST_StructuralFraming
         : member.isBearing ? BuiltInCategory::OST_StructuralColumns
                            : BuiltInCategory::OST_Columns;
}
// "HEB 200", where the file names no type.
static std::string familyNameIn(const IFCSource& from, const IFCAnyHandle& product) {
  const std::string profile = nameOfType(from, product).empty() ? usableName(from.getProfile(product)) : "";
  return profile.empty() ? familyNameOf(from, product) : profile;
}
static std::string typeNameIn(const IFCSource& from, const IFCAnyHandle& product) {
  const std::string own = nameOfType(from, product);
  return own.empty() ? familyNameIn(from, product) : own;
}

const FamilySymbol* loadAs(ADocument& document, const std::string& name, ADocument& drawing) {
  return loadDrawn(document, name,
                   FamilyDefinitionPtr(new FamilyDefinition(FamilyDefinition::pack(DocumentFile::image(drawing)))));
}

const FamilySymbol* IFCMembers::drawType(const IFCAnyHandle& product, const IFCMember& member) {
  ADocument drawing(document_.application());
  Transaction t(drawing, "Profile");
  t.start();
  addFamilyContent(drawing, categoryOf(member), getAUnits(document_).system);
  const auto type = drawing.add<FamilySymbol>();
  type->familyId = getOwnerFamily(drawing)->id();
  type->name = typeNameIn(from_, product);
  drawing.edit(*drawing.only<FamilyDocumentSettings>())->currentTypeId = type->id();
  for (const IFCSweep& s : member.section) {
    std::vector<Curve> outline;
    for (const std::vector<Curve>& loop : s.loops) outline.insert(outline.end(), loop.begin(), loop.end());
    const auto form = drawing.add<ExtrusionElem>();
    form->up = geo::toXYZ(unit(s.by));
    form->endOffset = kUsualLength;
    paint(*form, from_.getLookOf(product));
    form->draw(drawing.at<SketchPlane>(SketchPlane::create(drawing, Frame::onNormal(outline[0].from(), s.by))),
               outline);
    Association::create(*form, BuiltInParameter::EXTRUSION_END_PARAM, kLengthParam);
  }
  if (t.commit() != TransactionStatus::Committed) return nullptr;
  const std::string name = familyNameIn(from_, product);
  const FamilySymbol* made = loadAs(document_, name, drawing);
  if (made) importer_.keepFamilyName(*made, name);
  return made;
}

// One that the document has under the same names, or a new one.
const FamilySymbol* IFCMembers::typeOf(const IFCAnyHandle& product, IFCMember& member) {
  const std::string family = familyNameIn(from_, product), name = typeNameIn(from_, product);
  const BuiltInCategory category = categoryOf(member);
  const auto [known, isNew] = types_.try_emplace(std::to_string(int(category)) + ":" + family + ":" + name);
  if (isNew)
    document_.elements().each(classOf<FamilySymbol>(), [&](const Element& e) {
      const auto& type = static_cast<const FamilySymbol&>(e);
      if (type.getName() == name && type.getFamilyName() == family && type.getCategoryId() == ElementId(category))
        if (const geo::RepPtr rep = usualRepOf(type)) known->second.push_back({type.id(), bulkOf(*rep)});
    });
  const IFCBulk bulk = bulkOfSection(member);
  const auto take = [&](const FamilySymbol& type, bool isMirrored) {
    member.typeId = type.id(), member.isMirrored = isMirrored;
    return &type;
  };
  for (const bool mirrors : {false, true})
    for (const Type& t : known->second)
      if (const auto* type = document_.find<FamilySymbol>(t.id);
          type && isSame(t.bulk, mirrors ? inMirror(bulk, &Vec::y) : bulk))
        return take(*type, mirrors);
  const FamilySymbol* made = drawType(product, member);
  if (!made) return nullptr;
  known->second.push_back({made->id(), bulk});
  return take(*made, false);
}

// --- in the model

static Edit<FamilyInstance> newMember(IFCImporter& importer, const IFCAnyHandle& product, const IFCMember& m,
                                      const FamilySymbol& type, bool isBrace) {
  ADocument& document = importer.document;
  const Curve& line = m.whole();
  const Level& level = importer.levelOf(product, std::min(line.from().z, line.to().z));
  if (m.isColumn && m.axes.z.z > 1 - 1e-9) {
    const ElementId made = FamilyInstance::create(document, geo::toXYZ(m.line.from()), type, nullptr, level.id(),
                                                  m.isBearing ? StructuralType::Column : StructuralType::NonStructural);
    const auto column = document.edit(document.at<FamilyInstance>(made));
    column->placeAt(m.axes);
    column->top = TopLevel{level.id(), m.line.to().z - level.elevation};
    return column;
  }
  const auto made = document.edit(
      document.at<FamilyInstance>(FamilyInstance::create(document, line, type, level.id(),
                                                         m.isColumn ? StructuralType::Column
                                                         : isBrace  ? StructuralType::Brace
                                                                    : StructuralType::Beam)));
  made->placeAt(m.axes);
  return made;
}

ElementId IFCMembers::add(const IFCAnyHandle& product) {
  std::optional<IFCMember> member = read(product);
  if (!member) return {};
  const FamilySymbol* type = typeOf(product, *member);
  if (!type) return {};
  const auto made = newMember(importer_, product, *member, *type, kindOfPiece(from_, product).literal == "BRACE");
  made->flippedY = member->isMirrored;
  standing_.push_back({product, std::move(*member), made->id()});
  return made->id();
}

// Whether it bears something, and so is no part of a stair or a façade.
static bool isMemberOfFrame(const IFCSource& from, const IFCAnyHandle& product) {
  if (from.file.isA(product, "IfcBeam") || from.file.isA(product, "IfcColumn")) return true;
  static constexpr std::string_view bearing[]{"BRACE", "CHORD", "COLLAR", "POST", "PURLIN", "RAFTER", "STRUT", "STUD"};
  return from.file.isA(product, "IfcMember") &&
         std::ranges::find(bearing, std::string_view(kindOfPiece(from, product).literal)) != std::end(bearing);
}

static bool isTruss(const IFCSource& from, const IFCAnyHandle& product) {
  return from.file.isA(product, "IfcElementAssembly") && kindOfPiece(from, product).literal == "TRUSS";
}

// In the order of the file: where two meet, the elder one goes on. A truss comes with the first of its members.
void IFCMembers::addAll() {
  std::set<IFCAnyHandle> trusses;
  const auto take = [&](const IFCAnyHandle& product, FunctionRef<ElementId()> make) {
    const std::size_t before = standing_.size();
    const ElementId made = importer_.attempt(make);
    if (made == ElementId()) standing_.resize(before);
    else importer_.note(product, made);
    for (const Standing& s : std::span(standing_).subspan(before)) importer_.note(s.product, s.id);
  };
  for (const IFCAnyHandle& product : from_.all("IfcElement")) {
    const IFCAnyHandle whole = from_.getWhole(product), truss = isTruss(from_, product) ? product : whole;
    if (isTruss(from_, truss) && trusses.insert(truss).second) take(truss, [&] { return addTruss(truss); });
    if (!importer_.isMade(product) && !importer_.isMade(whole) && isMemberOfFrame(from_, product))
      take(product, [&] { return add(product); });
  }
}

bool IFCMembers::isAsShown(const Standing& s) const {
  const auto* e = document_.find<FamilyInstance>(s.id);
  const geo::RepPtr rep = e ? e->getRep() : nullptr;
  return rep && isSame(bulkOf(*rep, *s.member.axes.inverse() * e->getTrf()), s.member.shown);
}

// To the line that the file shows, then without regard to neighbours, then to a shape of its own: others make that. A
// truss says where its members lie: those that have to go elsewhere are no truss.
void IFCMembers::stepBack(Standing& s) {
  const auto& e = document_.at<FamilyInstance>(s.id);
  const bool isAlong = e.driver && s.member.isSquare, isThere = isAlong && isSameLine(*e.driver, s.member.line),
             isMet = e.structuralType != StructuralType::NonStructural;
  const auto* truss = importer_.findMade<TrussElement>(s.truss);
  if (isThere && isMet) document_.edit(e)->structuralType = StructuralType::NonStructural;
  else if (truss) {
    truss->drop();  // then they are beams like others
    importer_.forget(s.truss);
  } else if (isAlong && !isThere) document_.edit(e)->driver = s.member.line;
  else {
    document_.remove({s.id});
    importer_.forget(s.product);
    s.id = {};
  }
}

void IFCMembers::settle() {
  constexpr int kMostRounds = 20;  // each member steps back a few times
  for (int round = 0; round < kMostRounds; ++round) {
    std::vector<Standing*> others;
    for (Standing& s : standing_)
      if (s.id != ElementId() && !isAsShown(s)) others.push_back(&s);
    if (others.empty()) return;
    for (Standing* s : others) stepBack(*s);
    document_.regenerate();
  }
}

void IFCImporter::importMembers() {
  IFCMembers members(*this);
  members.addAll();
  members.settle();
  pierceMembers();
}

// Square to one of its sides, from one to the other.
static ElementId pierce(IFCImporter& importer, const FamilyInstance& member, const IFCAnyHandle& opening) {
  const IFCBody body = importer.from.getCutBody(opening);
  const Trf at = member.getTrf();
  const Vec along = member.structuralType == StructuralType::Column ? at.z : at.x;
  const Vec way = body.isSwept() && body.sweeps.size() == 1 ? unit(body.sweeps[0].by) : along;
  const auto isItsOwn = [&](Vec axis) { return length(cross(unit(axis), way)) < 1e-3; };
  const geo::RepPtr rep = member.structuralType == StructuralType::NonStructural ? nullptr : member.getRep();
  if (!rep || isItsOwn(along) || !(isItsOwn(at.x) || isItsOwn(at.y) || isItsOwn(at.z)))
    throw InvalidOperationException("What it leads through can have no such hole.");
  const Frame plane = Frame::onNormal(at.origin, way);
  const Trf toPlane = *Trf{plane.x, plane.y, plane.z(), plane.origin}.inverse();
  geo::Extent whole, cut;
  whole.add(*rep, toPlane * at);
  for (const Vec p : body.points) cut.add(toPlane.point(p));
  if (cut.min.z > whole.min.z + kRounded || cut.max.z < whole.max.z - kRounded) throw InvalidOperationException(kNiche);
  return FrameOpening::create(importer.document, member, plane, body.sweeps[0].loops.at(0));
}

void IFCImporter::pierceMembers() {
  for (const char* const entity : {"IfcBeam", "IfcColumn", "IfcMember"})
    for (const IFCAnyHandle& product : from.all(entity))
      if (const auto* member = findMade<FamilyInstance>(product))
        for (const IFCAnyHandle& opening : from.getOpenings(product))
          take(opening, [&] { return pierce(*this, *member, opening); });
}

}  // namespace Vantrel::Engine
