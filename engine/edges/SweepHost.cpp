#include "engine/edges/SweepHost.h"
#include <set>
#include "engine/document/FailureMessage.h"
#include "engine/document/Renewed.h"
#include "engine/elements/Properties.h"
#include "engine/families/FamilySymbol.h"
#include "engine/roofs/Roof.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::Vec;

// --- types

bool FasciaAttr::suits(const HostObj& host) const { return cast<RoofBase>(&host); }
bool GutterAttr::suits(const HostObj& host) const { return cast<RoofBase>(&host); }
bool EdgeSlabAttr::suits(const HostObj& host) const { return cast<CeilingAndFloor>(&host); }

static ElementId profileOfType(const SweepHostAttr& t) { return t.profileId; }
static void setProfileOfType(SweepHostAttr& t, ElementId id) { t.profileId = id; }
static ElementId materialOfType(const SweepHostAttr& t) { return t.materialId; }
static void setMaterialOfType(SweepHostAttr& t, ElementId id) { t.materialId = id; }
template<class C>
static void addSweepParameters(Properties<C>& p, BuiltInParameter profile, BuiltInParameter material) {
  p.template add<&profileOfType, &setProfileOfType>(profile);
  p.template add<&materialOfType, &setMaterialOfType>(material);
}
void FasciaAttr::properties(Properties<FasciaAttr>& p) {
  addSweepParameters(p, BuiltInParameter::FASCIA_PROFILE_PARAM, BuiltInParameter::FASCIA_MATERIAL_PARAM);
}
void GutterAttr::properties(Properties<GutterAttr>& p) {
  addSweepParameters(p, BuiltInParameter::GUTTER_PROFILE_PARAM, BuiltInParameter::GUTTER_MATERIAL_PARAM);
}
void EdgeSlabAttr::properties(Properties<EdgeSlabAttr>& p) {
  addSweepParameters(p, BuiltInParameter::SLAB_EDGE_PROFILE_PARAM, BuiltInParameter::SLAB_EDGE_MATERIAL_PARAM);
}

// --- edges

// Several, where two eaves have come to lie in one plane: then both have the names of both. The likeliest comes first.
static std::vector<geo::Located> locateAll(const ADocument& document, const geo::Reference& edge) {
  const Element* host = edge.path.empty() ? nullptr : document.find(edge.path[0]);
  if (!host || !edge.name || !edge.name->isEdge()) return {};
  const geo::RepPtr shape = host->getGeometry();
  const auto found = locate(shape, edge);
  std::vector<geo::Located> all;
  if (found)
    for (const int number : geo::find(found->solid(), *edge.name)) all.push_back(*found), all.back().edge = number;
  return all;
}

// The edge as it is now, and the upper of its two faces' sides: then the host lies on the left.
static geo::Curve curveAlong(const geo::Located& edge) {
  const geo::Solid& solid = edge.solid();
  const geo::Curve edgeOfIt = solid.curve(edge.edge);
  const Vec middle = edgeOfIt.at((edgeOfIt.start() + edgeOfIt.end()) / 2).point;
  const auto rise = [&](int half) {  // which way its face looks there
    const int face = solid.halves[std::size_t(half)].face;
    const std::optional<geo::Vec2> there = solid.project(face, middle);
    return there ? solid.at(face, *there).normal.z : 0;
  };
  const int half = 2 * edge.edge;
  // Of the face that lies, not of the one that stands.
  const int flat = std::abs(rise(half)) > std::abs(rise(half + 1)) ? half : half + 1;
  const geo::Curve along = solid.curveAlong(flat);
  return (rise(flat) < 0 ? along.reversed() : along).transformed(edge.trf);
}

bool SweepHost::isAllowed(const ADocument& document, const SweepHostAttr& type, const geo::Reference& edge) {
  const auto* host = edge.path.empty() ? nullptr : document.find<HostObj>(edge.path[0]);
  if (!host || !type.suits(*host) || !edge.name || !edge.name->isEdge()) return false;
  const bool isBorder = edge.name->face.role == geo::Role::side || edge.name->other.role == geo::Role::side;
  const std::vector<geo::Located> now = locateAll(document, edge);
  if (!isBorder || now.empty()) return false;
  const geo::Curve along = curveAlong(now[0]);
  const Vec way = unit(along.at(along.start()).d1);
  return std::hypot(way.x, way.y) > geo::kNear;  // an upright one has no inner side
}

int SweepHost::findSegment(const geo::Reference& edge) const {
  for (int i = 0; i < segments.size(); ++i) {
    const geo::Reference& own = segments[i].edge;
    if (own.path == edge.path && own.name && edge.name && own.name->face == edge.name->face &&
        own.name->other == edge.name->other)
      return i;
  }
  return -1;
}
void SweepHost::addSegment(const geo::Reference& edge) { segments.appendOne({edge, ++lastTag}); }
void SweepHost::removeSegment(const geo::Reference& edge) {
  const int gone = segments[findSegment(edge)].tag;
  segments.removeIf([&](const Segment& s) { return s.tag == gone; });
}

// --- the sweep

ElementId SweepHost::create(ADocument& document, const SweepHostAttr& type, const std::vector<geo::Reference>& edges) {
  const auto made = document.add<SweepHost>();
  made->typeId = type.id();
  for (const geo::Reference& edge : edges) made->addSegment(edge);
  return made->id();
}

const SweepHostAttr* SweepHost::getType() const { return document().find<SweepHostAttr>(typeId); }
ElementId SweepHost::getCategoryId() const {
  const SweepHostAttr* type = getType();
  return type ? type->getCategoryId() : ElementId();
}
std::optional<geo::Curve> SweepHost::getCurveAlong(const geo::Reference& edge) const {
  const int segment = findSegment(edge);
  const Pieces pieces = segment < 0 ? Pieces() : getPieces()[std::size_t(segment)];
  if (pieces.empty()) return {};
  return *std::ranges::max_element(pieces, {}, [](const geo::Curve& c) { return c.length(); });
}

// Whether its two faces were drawn as one each: else it also bears the names of what lies beside it in one plane.
static bool hasOneName(const geo::Located& edge) {
  const geo::Solid& solid = edge.solid();
  return std::ranges::none_of(solid.merged, [&](const auto& m) {
    return m.first == solid.halves[std::size_t(2 * edge.edge)].face ||
           m.first == solid.halves[std::size_t(2 * edge.edge + 1)].face;
  });
}
// Those of one edge lie in a row.
static void sortAlong(std::vector<geo::Curve>& pieces) {
  const auto middleOf = [](const geo::Curve& c) { return c.at((c.start() + c.end()) / 2); };
  if (pieces.size() < 2) return;
  const Vec way = middleOf(pieces[0]).d1;
  std::ranges::stable_sort(pieces, {}, [&](const geo::Curve& c) { return dot(middleOf(c).point, way); });
}

// Of each segment what it runs along: an edge that no other one has. A notch divides that; who was put on the whole
// edge runs along all that is left of it.
std::vector<SweepHost::Pieces> SweepHost::getPieces() const {
  std::set<std::tuple<ElementId, std::ptrdiff_t, int>> taken;
  const auto take = [&](const Segment& s, const geo::Located& edge) {
    return taken.emplace(s.hostId(), edge.node - edge.rep->nodes.data(), edge.edge).second;
  };
  std::vector<Pieces> all;
  std::vector<std::vector<geo::Located>> found;
  for (const Segment& s : segments) {
    all.emplace_back();
    found.push_back(locateAll(document(), s.edge));
    const auto own = std::ranges::find_if(found.back(), [&](const geo::Located& edge) { return take(s, edge); });
    if (own != found.back().end()) all.back().push_back(curveAlong(*own));
  }
  for (std::size_t i = 0; i < all.size(); ++i) {
    const Segment& s = segments[int(i)];
    if (all[i].empty() || !s.edge.name->near.empty()) continue;
    for (const geo::Located& edge : found[i])
      if (hasOneName(edge) && take(s, edge)) all[i].push_back(curveAlong(edge));
    sortAlong(all[i]);
  }
  return all;
}

constexpr int kMostSegments = 1 << 20;

// Segments in rows, where one ends and another one goes on.
std::vector<geo::CurveLoop> SweepHost::getPaths() const {
  std::vector<geo::CurveLoop> paths;
  const std::vector<Pieces> pieces = getPieces();
  const auto add = [&](geo::CurveLoop path) {
    const auto join = [](geo::CurveLoop& to, const geo::CurveLoop& next) {
      to.curves.insert(to.curves.end(), next.curves.begin(), next.curves.end());
      to.origins.insert(to.origins.end(), next.origins.begin(), next.origins.end());
    };
    for (std::size_t i = 0; i < paths.size();) {
      const bool before = near(paths[i].curves.back().to(), path.curves.front().from());
      const bool after = near(path.curves.back().to(), paths[i].curves.front().from());
      if (!before && !after) {
        ++i;
        continue;
      }
      geo::CurveLoop other = std::move(paths[i]);
      paths.erase(paths.begin() + std::ptrdiff_t(i));
      if (before) join(other, path), path = std::move(other);
      else join(path, other);
    }
    paths.push_back(std::move(path));
  };
  for (int number = 0; number < segments.size(); ++number)
    for (int part = 0; part < int(pieces[std::size_t(number)].size()); ++part)
      add({{pieces[std::size_t(number)][std::size_t(part)]}, {{{}, segments[number].tag, part, geo::Role::side}}});
  for (geo::CurveLoop& path : paths)
    if (path.isOpen()) moveFreeEnds(path, pieces);
  std::erase_if(paths, [](const geo::CurveLoop& path) { return path.curves.empty(); });
  for (geo::CurveLoop& path : paths)
    for (geo::Origin& o : path.origins)
      o.curve += o.part * kMostSegments, o.part = 0;  // faces are named by that number
  return paths;
}

// They may reach further than their edges, or less far. What ends before it starts draws nothing.
void SweepHost::moveFreeEnds(geo::CurveLoop& path, const std::vector<Pieces>& pieces) const {
  for (const bool atEnd : {false, true}) {
    if (path.curves.empty()) return;
    const std::size_t at = atEnd ? path.curves.size() - 1 : 0;
    const auto [tag, part] = std::pair(path.origins[at].curve, path.origins[at].part);
    const auto s = std::find_if(segments.begin(), segments.end(), [&](const Segment& i) { return i.tag == tag; });
    const int last = int(pieces[std::size_t(s - segments.begin())].size()) - 1;
    geo::Curve& c = path.curves[at];
    const double beyond = part != (atEnd ? last : 0) ? 0 : atEnd ? s->beyondEnd : s->beyondStart;
    if (beyond == 0 || (c.kind() != geo::Curve::Kind::line && c.kind() != geo::Curve::Kind::arc)) continue;
    if (c.length() + beyond < geo::kShortCurve) {
      path.curves.erase(path.curves.begin() + std::ptrdiff_t(at));
      path.origins.erase(path.origins.begin() + std::ptrdiff_t(at));
      continue;
    }
    const double turn = beyond / length(c.at(c.start()).d1);
    c = atEnd ? c.bound(c.start(), c.end() + turn) : c.bound(c.start() - turn, c.end());
  }
}

double SweepHost::getLength() const {
  double sum = 0;
  for (const geo::CurveLoop& path : getPaths()) sum += path.length();
  return sum;
}

// Whatever its profile is drawn around, it hangs from the edge: nothing of it keeps the rain on a roof.
static double topOf(const std::vector<geo::CurveLoop>& profile) {
  double top = -1e300;
  for (const geo::CurveLoop& loop : profile)
    for (const geo::Curve& c : loop.curves)
      for (const Vec p : c.tessellate()) top = std::max(top, p.y);
  return top;
}

// The same closed path from the middle of its longest piece on.
static geo::CurveLoop startingWithin(geo::CurveLoop path) {
  const auto longest = std::ranges::max_element(path.curves, {}, [](const geo::Curve& c) { return c.length(); });
  const auto first = longest - path.curves.begin();
  std::ranges::rotate(path.curves, path.curves.begin() + first);
  std::ranges::rotate(path.origins, path.origins.begin() + first);
  const geo::Curve whole = path.curves[0];
  const double middle = (whole.start() + whole.end()) / 2;
  path.curves[0] = whole.bound(middle, whole.end());
  path.curves.push_back(whole.bound(whole.start(), middle));
  path.origins.push_back(path.origins[0]);
  return path;
}

namespace {
struct Hook {  // where the profile stands upright
  geo::Attachment at{};
  bool isBackwards = false;  // the path runs the other way
};
}  // namespace
// On a path that rises, a profile leans behind each bend. So it hangs where it does in a mirror, too: on the longest
// piece, and from there around towards the longer neighbour.
static Hook hookOn(const geo::CurveLoop& path) {
  const int count = int(path.curves.size());
  const auto piece = [&](int i) -> const geo::Curve& { return path.curves[std::size_t((i + count) % count)]; };
  const auto rises = [](const geo::Curve& c) { return std::abs(c.to().z - c.from().z) > geo::kNear; };
  if (count == 1 || std::ranges::none_of(path.curves, rises)) return {};
  int longest = 0;
  for (int i = 1; i < count; ++i)
    if (piece(i).length() > piece(longest).length() + geo::kNear) longest = i;
  if (path.isOpen()) return {{longest, (piece(longest).start() + piece(longest).end()) / 2}};
  const bool isBackwards = piece(longest - 1).length() > piece(longest + 1).length() + geo::kNear;
  return {{isBackwards ? count - 1 - longest : longest, {}}, isBackwards};
}

// A shaft may have changed an edge since it was renewed: then it shows nothing.
geo::RepPtr SweepHost::getGeometry() const {
  try {
    return makeShape();
  } catch (const geo::GeometryError&) { return nullptr; }
}

geo::RepPtr SweepHost::makeShape() const {
  const SweepHostAttr* type = getType();
  const FamilySymbol* profile = type ? document().find<FamilySymbol>(type->profileId) : nullptr;
  if (!profile) return nullptr;
  geo::Rep rep;
  const auto hang = [&](const geo::CurveLoop& path, const Hook& hook = {}) {
    const geo::Curve& piece = path.curves[std::size_t(hook.at.curve)];
    const geo::Curve::Jet there = piece.at(hook.at.parameter.value_or(piece.start()));
    const Vec way = unit(there.d1) * (hook.isBackwards ? -1 : 1), out = unit(cross(way, {0, 0, 1})),
              up = cross(out, way);
    const Vec x = out * std::cos(angle) + up * std::sin(angle), y = cross(x, way);
    const geo::Trf placed{x * (mirrored ? -1 : 1), y * (flipped ? -1 : 1), way,
                          there.point + out * horizontalOffset + up * verticalOffset};
    const geo::Trf hung = placed * geo::Trf::move({0, -topOf(profile->getProfileLoops()), 0});
    std::vector<geo::CurveLoop> outline;
    for (const geo::CurveLoop& loop : profile->getProfileLoops()) outline.push_back({loop.transformed(hung).curves});
    if (outline.empty()) throw geo::GeometryError("The profile encloses nothing.");
    return geo::sweep(path, outline, hook.at);
  };
  for (geo::CurveLoop& path : getPaths()) {
    geo::SolidPtr made;
    try {
      const Hook hook = hookOn(path);
      made = hang(hook.isBackwards ? path.reversed() : path, hook);
    } catch (const geo::GeometryError&) {  // some round ones cannot be closed at a corner
      if (path.isOpen() || path.isStraight()) throw;
      made = hang(startingWithin(path));
    }
    rep.nodes.push_back({made});
    rep.nodes.back().material = type->materialId;
  }
  return std::make_shared<const geo::Rep>(std::move(rep));
}

void SweepHost::regenerate(ADocument& document) const {
  makeShape();
  Renewed<SweepHost>::note(document, *this);
}

// An opening has taken all of its edges, or somebody its profile.
static void checkSweptEdges(ADocument& document) {
  Renewed<SweepHost>::each(document, [&](const SweepHost& sweep) {
    const geo::RepPtr shape = sweep.getGeometry();
    if (!shape || shape->nodes.empty())
      document.postFailure(FailureMessage(BuiltInFailures::SweepFailures::SweepFailed).setFailingElement(sweep.id()));
  });
}
std::span<const Check> SweepHost::getChecks() const {
  static constexpr Check all[]{checkSweptEdges};
  return all;
}

bool SweepHost::outlives(FunctionRef<bool(ElementId)> goes) const {
  return std::any_of(segments.begin(), segments.end(), [&](const Segment& s) { return !goes(s.hostId()); });
}

void SweepHost::properties(Properties<SweepHost>& p) {
  p.add<&SweepHost::getLength>(BuiltInParameter::CURVE_ELEM_LENGTH);
}

}  // namespace Vantrel::Engine
