#include "engine/cuts/SolidCut.h"
#include <set>
#include "engine/cuts/voids.h"
#include "engine/document/FailureMessage.h"
#include "engine/document/findBetween.h"
#include "engine/document/IApplication.h"
#include "engine/elements/shapes.h"
#include "engine/geometry/region.h"
#include "engine/options/isBuilt.h"
#include "engine/solids/make.h"
#include "engine/solids/sew.h"

namespace Vantrel::Engine {

static void gatherVoids(const geo::Rep& rep, const geo::Trf& placed, std::vector<geo::SolidPtr>& all) {
  for (const geo::SolidPtr& solid : rep.voids) all.push_back(solid->transformed(placed));
  for (const geo::Node& n : rep.nodes)
    if (const auto* in = std::get_if<geo::Instance>(&n.shape)) gatherVoids(*in->rep, placed * in->trf, all);
}
bool cutsWithVoids(const Element& e) {
  std::vector<geo::SolidPtr> voids;
  if (const geo::RepPtr shape = e.getGeometry()) gatherVoids(*shape, {}, voids);
  return !voids.empty();
}

// The solids of an element with their places, as nodes of their own.
static void place(const geo::Rep& rep, const geo::Trf& placed, std::vector<geo::Node>& all) {
  for (const geo::Node& n : rep.nodes) {
    const auto* in = std::get_if<geo::Instance>(&n.shape);
    if (in) place(*in->rep, placed * in->trf, all);
    else if (const auto* solid = std::get_if<geo::SolidPtr>(&n.shape)) {
      all.push_back(n);
      all.back().shape = (*solid)->transformed(placed);
    }
  }
}

using Solids = std::vector<geo::SolidPtr>;

// What cuts have left, and of what. It holds as long as these are the very same shapes.
class CutSolids final : public Overview {
public:
  explicit CutSolids(const ADocument& document) : document_(document) {}
  void changed(const Element&) override {}
  void gone(const Element& e) override { all_.erase(e.id()); }
  struct Shape {  // a solid, or what stands in an instance, which it shares with others
    std::shared_ptr<const void> shape;
    std::array<geo::Vec, 4> place{};  // its axes and its origin
    bool operator==(const Shape&) const = default;
  };
  using Shapes = std::vector<Shape>;
  struct Entry {
    Shapes tools;
    std::vector<std::pair<Shapes, Solids>> rests;  // of all of it, of its layers
    bool isUncut = false;                          // it cannot be cut as it stands now; the journal has said so
  };
  static constexpr std::size_t kKept = 16;  // rests of one element
  Entry& of(ElementId id) { return all_[id]; }

  // While this lives, shapes are asked for to cut with them. Then their faces need not be split; and each is asked for
  // once, however many others it cuts that cut others in turn.
  class Cutting {
    CutSolids& all_;
  public:
    explicit Cutting(const Element& cut) : all_(cut.document().overview<CutSolids>()) { ++all_.cutting_; }
    Cutting(const Cutting&) = delete;
    ~Cutting() {
      if (--all_.cutting_ == 0) all_.shapes_.clear();
    }
    geo::RepPtr shapeOf(ElementId cutter) {
      const Element* e = all_.document_.find(cutter);
      const auto [known, isNew] = all_.shapes_.try_emplace(cutter);
      if (isNew && e) known->second = shapeNow(*e);
      return known->second;
    }
  };
  bool isCutting() const { return cutting_ > 0; }
  std::set<ElementId> open;  // are being cut. Who is asked for again stands in a ring, and cuts with all that it is
private:
  const ADocument& document_;
  std::map<ElementId, Entry> all_;
  int cutting_ = 0;
  std::map<ElementId, geo::RepPtr> shapes_;
};
using Cutting = CutSolids::Cutting;

struct BeingCut {
  std::set<ElementId>& open;
  const ElementId id;
  const bool isFirst;
  explicit BeingCut(const Element& e)
      : open(e.document().overview<CutSolids>().open),
        id(e.id()),
        isFirst(open.insert(id).second) {}
  BeingCut(const BeingCut&) = delete;
  ~BeingCut() {
    if (isFirst) open.erase(id);
  }
};

void whileUncut(const Element& e, FunctionRef<void()> ask) {
  const BeingCut now(e);
  ask();
}

static std::vector<const SolidCut*> cutsOf(const Element& e, const Standpoint& when) {
  std::vector<const SolidCut*> all = e.document().users<&SolidCut::cutId>(e.id());
  std::erase_if(all, [&](const SolidCut* cut) {
    const Element* cutter = e.document().find(cut->cutterId);
    return !cutter || !cutsThen(*cutter, e, when);
  });
  return all;
}

// What is made to cut has voids, all others cut with what they are.
static std::vector<geo::SolidPtr> cuttingSolids(const Element& e, const Standpoint& when = {}) {
  Cutting now(e);
  std::vector<geo::SolidPtr> tools;
  for (const SolidCut* cut : cutsOf(e, when)) {
    const geo::RepPtr shape = now.shapeOf(cut->cutterId);
    if (!shape) continue;
    std::vector<geo::SolidPtr> solids;
    gatherVoids(*shape, {}, solids);
    if (solids.empty() && !cast<HostCut>(cut)) solids = geo::solidsOf(*shape);
    const bool isPlaced = std::ranges::any_of(
        shape->nodes, [](const geo::Node& n) { return std::holds_alternative<geo::Instance>(n.shape); });
    for (const geo::SolidPtr& solid : solids) {
      tools.push_back(toolOf(cut->cutterId, *solid, isPlaced));
      const double thickness = 2 * std::abs(solid->mass().volume) / std::max(solid->totalArea(), geo::kNear);
      constexpr int kMost = 20;
      for (int i = 1; i <= kMost && (i - 1) * thickness < cut->beyond; ++i)  // each lies on the one below it
        tools.push_back(tools.back()->transformed(geo::Trf::move({0, 0, 0.9 * thickness})));
    }
  }
  return tools;
}

std::vector<geo::SolidPtr> voidsIn(const Element& cut) {
  Cutting now(cut);
  std::vector<geo::SolidPtr> voids;
  for (const SolidCut* by : cutsOf(cut, {}))
    if (const geo::RepPtr shape = now.shapeOf(by->cutterId)) gatherVoids(*shape, {}, voids);
  return voids;
}

// --- faces that are split where they touch what they cut

static bool isPlane(const geo::Solid& solid) {
  for (int face = 0; face < solid.faces(); ++face)
    if (!std::holds_alternative<geo::Plane>(solid.surface(face))) return false;
  return true;
}

static geo::Region regionOf(const geo::Solid& solid, int face, const geo::Frame& plane) {
  geo::Region region;
  for (const int first : solid.loops(face)) {
    geo::Ring ring;
    for (const int half : solid.loop(first))
      ring.push_back({plane.in(solid.corners[std::size_t(solid.halves[std::size_t(half)].from)])});
    if (region.outer.empty()) region.outer = std::move(ring);
    else region.holes.push_back(std::move(ring));
  }
  return region;
}

static bool splitsFaces(const Element& cutter) {
  const std::vector<const SolidCut*> cuts = cutter.document().users<&SolidCut::cutterId>(cutter.id());
  return std::any_of(cuts.begin(), cuts.end(), [](const SolidCut* c) { return c->splitsFaces; });
}

// Plane ones of those elements in which the cutter leaves its marks.
static std::vector<geo::SolidPtr> solidsSplitting(const Element& cutter) {
  std::vector<geo::SolidPtr> touching;
  if (cutter.document().overview<CutSolids>().isCutting()) return touching;
  for (const SolidCut* cut : cutter.document().users<&SolidCut::cutterId>(cutter.id()))
    if (const Element* e = cut->splitsFaces ? cutter.document().find(cut->cutId) : nullptr)
      for (const geo::SolidPtr& s : solidsOf(*e))
        if (isPlane(*s)) touching.push_back(s);
  return touching;
}
// The faces that it got from the cutter lie on the cutter's own, and look the other way.
static void drawTouching(geo::Arrangement& drawing, const geo::Solid& other, ElementId cutter,
                         const geo::Frame& plane) {
  for (int f = 0; f < other.faces(); ++f) {
    const geo::Frame there = std::get<geo::Plane>(other.surface(f)).frame;
    if (!(other.origin(f).source == cutter) || dot(there.z(), plane.z()) > geo::kParallel - 1 ||
        std::abs(plane.height(there.origin)) > geo::kNear)
      continue;
    geo::Region region = regionOf(other, f, plane);
    eachRing(region, [](geo::Ring& ring) { std::reverse(ring.begin(), ring.end()); });
    drawing.add(region, geo::Arrangement::second);
  }
}
static geo::SolidPtr withSplitFaces(const Element& cutter, const geo::SolidPtr& solid) {
  const std::vector<geo::SolidPtr> touching = solid ? solidsSplitting(cutter) : std::vector<geo::SolidPtr>();
  if (touching.empty() || !isPlane(*solid)) return solid;
  std::vector<geo::Patch> patches;
  for (int face = 0; face < solid->faces(); ++face) {
    const geo::Frame plane = std::get<geo::Plane>(solid->surface(face)).frame;
    geo::Arrangement drawing;
    drawing.add(regionOf(*solid, face, plane), geo::Arrangement::first);
    for (const geo::SolidPtr& other : touching) drawTouching(drawing, *other, cutter.id(), plane);
    for (const bool touched : {false, true})
      for (geo::Region& region :
           drawing.regions([&](int own, int shared) { return own > 0 && (shared > 0) == touched; }))
        patches.push_back({solid->origin(face), plane, std::move(region)});
  }
  try {
    return geo::sew(patches);
  } catch (const geo::GeometryError&) { return solid; }  // faces that stay whole must not end a search through all
}

// False: it has other pieces, which do not tell whether anything has changed.
static bool addShapes(const geo::Rep& rep, CutSolids::Shapes& all) {
  bool isPlain = true;
  for (const geo::SolidPtr& empty : rep.voids) all.push_back({empty});
  for (const geo::Node& n : rep.nodes)
    if (const auto* solid = std::get_if<geo::SolidPtr>(&n.shape)) all.push_back({*solid});
    else if (const auto* in = std::get_if<geo::Instance>(&n.shape))
      all.push_back({in->rep, {in->trf.x, in->trf.y, in->trf.z, in->trf.origin}});
    else isPlain = false;
  return isPlain;
}

// What others leave of solids of an element, one for each; none: nothing cuts them. What cannot be cut stays whole: one
// of them must not end a search through all.
static Solids restsOf(const Element& e, const geo::Rep& whole, const Standpoint& when,
                      FunctionRef<Solids()> solidsOfWhole) {
  const std::vector<const SolidCut*> cuts = cutsOf(e, when);
  if (cuts.empty()) return {};
  const BeingCut once(e);
  if (!once.isFirst) return {};
  Cutting now(e);
  CutSolids::Shapes of, tools;
  bool isPlain = addShapes(whole, of);
  for (const SolidCut* cut : cuts)
    if (const geo::RepPtr shape = now.shapeOf(cut->cutterId)) isPlain &= addShapes(*shape, tools);
  CutSolids::Entry& known = e.document().overview<CutSolids>().of(e.id());
  if (!isPlain || known.tools != tools) known.tools = std::move(tools), known.rests.clear();
  const auto same = std::ranges::find(known.rests, of, &std::pair<CutSolids::Shapes, Solids>::first);
  if (same != known.rests.end()) return same->second;

  Solids rests;
  bool isUncut = false;
  if (const Solids cutters = cuttingSolids(e, when); !cutters.empty()) {
    rests = solidsOfWhole();
    for (geo::SolidPtr& solid : rests) try {
        solid = combine(*solid, cutters, geo::Combine::subtract);
      } catch (const geo::GeometryError& x) {
        if (!known.isUncut && !isUncut)
          e.document().application().writeJournal("Element " + e.id().ToString() + " could not be cut: " + x.what());
        isUncut = true;
      }
  }
  known.isUncut = isUncut;
  if (known.rests.size() == CutSolids::kKept) known.rests.erase(known.rests.begin());
  known.rests.emplace_back(std::move(of), rests);
  return rests;
}

geo::SolidPtr solidLessCuts(const Element& e, const geo::SolidPtr& whole, const Standpoint& when) {
  if (!whole) return whole;
  const Solids rests = restsOf(e, {{{whole}}}, when, [&] { return Solids{whole}; });
  return withSplitFaces(e, rests.empty() ? whole : rests[0]);
}

geo::RepPtr shapeLessCuts(const Element& e, const geo::RepPtr& whole) {
  if (!whole || e.document().overview<CutSolids>().open.contains(e.id())) return whole;
  geo::Rep rest;
  const Solids rests = restsOf(e, *whole, {}, [&] {
    Solids solids;
    place(*whole, {}, rest.nodes);
    for (const geo::Node& n : rest.nodes) solids.push_back(std::get<geo::SolidPtr>(n.shape));
    return solids;
  });
  if (rests.empty() && !splitsFaces(e)) return whole;
  if (rest.nodes.empty()) place(*whole, {}, rest.nodes);
  for (std::size_t i = 0; i < rest.nodes.size(); ++i)
    rest.nodes[i].shape = withSplitFaces(e, rests.empty() ? std::get<geo::SolidPtr>(rest.nodes[i].shape) : rests[i]);
  return std::make_shared<const geo::Rep>(std::move(rest));
}

bool canBeDrawnCut(const Element& e) {
  const bool hasShape = tryToDraw(e, [&] { e.getGeometry(); });
  return hasShape && !e.document().overview<CutSolids>().of(e.id()).isUncut;
}

// Not those of voids in what stands there: whoever places a thousand of them, one by one, shall not wait for a thousand
// shapes.
static void checkCuts(ADocument& document) {
  const auto fields = [](const ARuntimeClass& c) {
    return c.isKindOf(classOf<SolidCut>()) && !c.isKindOf(classOf<HostCut>()) ? kAllFields : FieldSet();
  };
  std::set<ElementId> cut;
  document.eachChanged(fields, [&](const Element& e, bool) { cut.insert(static_cast<const SolidCut&>(e).cutId); });
  for (const ElementId id : cut)
    if (const Element* e = document.find(id); e && !canBeDrawnCut(*e))
      document.postFailure(FailureMessage(BuiltInFailures::CutFailures::CannotCutGeometryWarn).setFailingElement(id));
}
std::span<const Check> SolidCut::getChecks() const {
  static constexpr Check all[]{checkCuts};
  return all;
}

// --- who cuts whom

const SolidCut* findCut(const Element& cutter, const Element& cut) {
  return findBetween(cut.document(), &SolidCut::cutterId, cutter.id(), &SolidCut::cutId, cut.id());
}

// Whether what one leaves depends on the other. Thousands may cut one element, or be cut by one: it begins at the
// other.
static bool isCutBy(const ADocument& document, ElementId cut, ElementId cutter) {
  const bool forwards = hasFewerUsers(document, cutter, cut);
  std::vector<ElementId> all{forwards ? cutter : cut};
  std::set<ElementId> met(all.begin(), all.end());
  for (std::size_t i = 0; i < all.size(); ++i) {
    const auto cuts = forwards ? document.users<&SolidCut::cutterId>(all[i]) : document.users<&SolidCut::cutId>(all[i]);
    for (const SolidCut* c : cuts)
      if (const ElementId next = forwards ? c->cutId : c->cutterId; met.insert(next).second) all.push_back(next);
  }
  return met.contains(forwards ? cut : cutter);
}

void SolidCut::regenerate(ADocument& document) const {
  if (isCutBy(document, cutterId, cutId)) throw InvalidOperationException("The elements cut each other in a ring.");
}

CutFailureReason whyNotCut(const Element& cutter, const Element& cut) {
  if (findCut(cutter, cut)) return CutFailureReason::CutAlreadyExists;
  if (findCut(cut, cutter)) return CutFailureReason::OppositeCutExists;
  if (&cutter == &cut || !cutter.canBeCut() || !cut.canBeCut()) return CutFailureReason::CutNotAppropriateForElements;
  if (isCutBy(cut.document(), cutter.id(), cut.id()))
    return CutFailureReason::CutNotAppropriateForElements;  // in a ring
  return CutFailureReason::CutAllowed;
}

ElementId addCut(ADocument& document, const Element& cutter, const Element& cut) {
  const auto made = document.add<SolidCut>();
  made->cutterId = cutter.id();
  made->cutId = cut.id();
  return made->id();
}

void addCoping(const Element& cutter, const Element& cut) {
  const auto made = cut.document().add<Coping>();
  made->cutterId = cutter.id();
  made->cutId = cut.id();
}
bool removeCoping(const Element& cutter, const Element& cut) {
  const auto* coping = cast<Coping>(findCut(cutter, cut));
  if (coping) cut.document().remove({coping->id()});
  return coping;
}
std::vector<ElementId> copingsOf(const Element& cut) {
  std::vector<ElementId> all;
  for (const SolidCut* c : cut.document().users<&SolidCut::cutId>(cut.id()))
    if (cast<Coping>(c)) all.push_back(c->cutterId);
  std::sort(all.begin(), all.end());
  return all;
}

Err splitFaces(const Element& one, const Element& other, bool split) {
  const SolidCut* cut = findCut(one, other);
  if (!cut) cut = findCut(other, one);
  if (!cut) return Err::Failed;
  const std::vector<geo::SolidPtr> solids = solidsOf(*one.document().find(cut->cutterId));
  if (split && !std::all_of(solids.begin(), solids.end(), [](const geo::SolidPtr& s) { return isPlane(*s); }))
    return Err::Failed;
  one.document().edit(*cut)->splitsFaces = split;
  return Err::None;
}

void removeCut(const Element& one, const Element& other) {
  for (const SolidCut* c : {findCut(one, other), findCut(other, one)})
    if (c) one.document().remove({c->id()});
}

std::vector<ElementId> cuttersOf(const Element& e) {
  std::vector<ElementId> all;
  for (const SolidCut* c : e.document().users<&SolidCut::cutId>(e.id())) all.push_back(c->cutterId);
  std::sort(all.begin(), all.end());
  return all;
}
std::vector<ElementId> cutBy(const Element& e) {
  std::vector<ElementId> all;
  for (const SolidCut* c : e.document().users<&SolidCut::cutterId>(e.id())) all.push_back(c->cutId);
  std::sort(all.begin(), all.end());
  return all;
}

}  // namespace Vantrel::Engine
