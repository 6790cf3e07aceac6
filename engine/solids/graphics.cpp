/*
 * Walks and copies the tree of shapes that an element consists of, and leads from its pieces to
 * lasting references and back. eachPiece() descends through instances and multiplies their
 * placements on the way; volumeOf() and solidsOf() rest on it. For an Extract it also gathers the
 * path of tags from which referenceTo() makes a reference, and locate() follows such a path down
 * again in the shape that it is given.
 */
#include "engine/solids/graphics.h"

namespace Vantrel::Engine::geo {

ElementId Node::materialOf(const Origin& face) const {
  const auto own = std::find_if(materials.begin(), materials.end(), [&](const auto& m) { return m.first == face; });
  return own == materials.end() ? material : own->second;
}

double volumeOf(const Rep& rep) {
  // Reckoned once and kept, so the nodes must be complete before the first call. Voids are not
  // subtracted, as the walk sees only nodes.
  if (!rep.volume) {
    rep.volume = 0;
    eachPiece(rep, kAllThere, [&](const Node& n, const Trf&) {
      if (const auto* solid = std::get_if<SolidPtr>(&n.shape)) *rep.volume += (*solid)->mass().volume;
    });
  }
  return *rep.volume;
}

RepPtr mirrored(const Rep& rep) {
  if (!rep.mirrored) rep.mirrored = transformed(rep, {{1, 0, 0}, {0, -1, 0}, {0, 0, 1}, {}});
  return rep.mirrored;
}

Mesh transformed(Mesh m, const Trf& t) {
  for (Vec& p : m.points) p = t.point(p);
  // A mirror turns the winding round: (0, 0), (1, 0), (0, 1) looks up, but with y negated it looks
  // down until two corners change places.
  if (t.mirrors())
    for (auto& [a, b, c] : m.triangles) std::swap(b, c);
  return m;
}

RepPtr transformed(const Rep& rep, const Trf& t) {
  // The kept volume and mirror image are left out, since they belong to the shape before the move.
  const auto made = std::make_shared<Rep>(Rep{rep.nodes, rep.voids, rep.symbols});
  // Symbols must be curves; std::get throws on anything else.
  for (Node& n : made->symbols) n.shape = std::get<Curve>(n.shape).transformed(t);
  // Solids and meshes are replaced, not changed, as other shapes may share them. An instance
  // changes only its placement and goes on sharing its rep.
  for (Node& n : made->nodes) {
    if (auto* solid = std::get_if<SolidPtr>(&n.shape)) *solid = (*solid)->transformed(t);
    else if (auto* curve = std::get_if<Curve>(&n.shape)) *curve = curve->transformed(t);
    else if (auto* mesh = std::get_if<std::shared_ptr<const Mesh>>(&n.shape))
      *mesh = std::make_shared<const Mesh>(transformed(**mesh, t));
    else if (auto* line = std::get_if<PolyLine>(&n.shape))
      for (Vec& p : line->points) p = t.point(p);
    else if (auto* profile = std::get_if<PolyCurve>(&n.shape))
      for (Curve& c : profile->curves) c = c.transformed(t);
    else if (auto* point = std::get_if<Vec>(&n.shape)) *point = t.point(*point);
    else if (auto* instance = std::get_if<Instance>(&n.shape)) instance->trf = t * instance->trf;
  }
  for (SolidPtr& s : made->voids) s = s->transformed(t);
  return made;
}

bool Wanted::shows(const Node& n) const {
  // Level 3 shifts 0b100 down to 1, so it shows; level 2 leaves 0b10, whose lowest bit is 0. A
  // level outside 1 to 3 counts as the nearest of them.
  return (n.visible || invisible) && (n.levels >> (std::clamp(int(level), 1, 3) - 1) & 1);
}

// Neither what is missing is a piece of anything, nor a solid of which nothing is left.
static bool isThere(const Node& n) {
  const auto* solid = std::get_if<SolidPtr>(&n.shape);
  const auto* instance = std::get_if<Instance>(&n.shape);
  return !(solid && !(*solid && (*solid)->faces() > 0)) && !(instance && !instance->rep);
}
void eachPiece(const Rep& shape, const Wanted& wanted, FunctionRef<void(const Node&, const Trf&)> f,
               const Trf& placed) {
  for (const Node& n : shape.nodes) {
    // An instance that is not shown takes all that lies within it along.
    if (!wanted.shows(n) || !isThere(n)) continue;
    if (const auto* within = std::get_if<Instance>(&n.shape)) eachPiece(*within->rep, wanted, f, placed * within->trf);
    else f(n, placed);
  }
}
void eachPiece(const Extract& shape, FunctionRef<void(const Extract&, const Trf&)> f, const Trf& placed) {
  if (!shape.rep) return;
  for (const Node& n : shape.rep->nodes) {
    if (!shape.wanted.shows(n) || !isThere(n)) continue;
    // The Extract that f receives lives only for the call, so f must copy what it wants to keep.
    if (const auto* within = std::get_if<Instance>(&n.shape)) eachPiece(shape.into(*within), f, placed * within->trf);
    else f(shape.at(n), placed);
  }
}

std::vector<SolidPtr> solidsOf(const Rep& shape, const Trf& placed) {
  std::vector<SolidPtr> all;
  eachPiece(
      shape, kAllThere,
      [&](const Node& n, const Trf& at) {
        if (const auto* solid = std::get_if<SolidPtr>(&n.shape))
          all.push_back(at.isNear({}) ? *solid : (*solid)->transformed(at));
      },
      placed);
  return all;
}

Extract Extract::own(Node n) {
  const auto rep = std::make_shared<const Rep>(Rep{{std::move(n)}});
  Extract e{rep, {}, &rep->nodes[0]};
  e.owned = true, e.lasting = false;
  return e;
}
Extract Extract::at(const Node& n) const {
  Extract e = *this;
  e.node = &n, e.face = e.edge = -1, e.owned = false;
  return e;
}
Extract Extract::ofFace(int number) const {
  Extract e = at(*node);
  e.face = number;
  return e;
}
Extract Extract::ofEdge(int number) const {
  Extract e = at(*node);
  e.edge = number;
  return e;
}

Extract Extract::into(const Instance& instance) const {
  Extract e = *this;
  e.rep = instance.rep, e.node = nullptr;
  // An empty path says that references were not asked for. It has to stay empty, because
  // referenceTo() goes by that.
  if (!path.empty() && !(instance.tag == ElementId())) e.path.push_back(instance.tag);
  return e;
}

std::optional<Reference> referenceTo(const Extract& e) {
  if (e.path.empty()) return {};
  if (!e.node) return Reference{e.path, {}};
  std::optional<Name> name;
  if (e.face >= 0) name = nameOfFace(e.solid(), e.face);
  else if (e.edge >= 0) name = nameOfEdge(e.solid(), e.edge);
  else if (e.node->origin.role != Role::none) name = Name{e.node->origin, {}, {}};
  return name ? std::optional(Reference{e.path, *name}) : std::nullopt;
}

std::optional<Located> locate(const RepPtr& shape, const Reference& r) {
  if (!shape) return {};
  Located at{{shape, r.path}, {}};
  // The first step of the path is the element itself, so instances begin at 1. Should two of them
  // share a tag, the later one is taken.
  for (std::size_t step = 1; step < r.path.size(); ++step) {
    const Instance* in = nullptr;
    for (const Node& n : at.rep->nodes)
      if (const auto* i = std::get_if<Instance>(&n.shape); i && i->tag == r.path[step]) in = i;
    if (!in) return {};
    at.trf = at.trf * in->trf;
    at.rep = in->rep;
  }
  if (!r.name) return {};
  for (const Node& n : at.rep->nodes) {
    at.node = &n;
    // The node's own name is tried before the faces and edges of its solid. The first node with a
    // match ends the search, and hidden nodes count too.
    if (n.origin.role != Role::none && n.origin == r.name->face) return at;
    const auto* solid = std::get_if<SolidPtr>(&n.shape);
    const std::vector<int> found = solid ? find(**solid, *r.name) : std::vector<int>{};
    if (found.empty()) continue;
    (r.name->isEdge() ? at.edge : at.face) = found[0];
    return at;
  }
  return {};
}

}  // namespace Vantrel::Engine::geo
