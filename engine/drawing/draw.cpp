/*
 * Turns a scene into a drawing: where wanted, a picture of its surfaces, and over it the lines,
 * cuts, wires and notes that the view shows. The constructor finds out which bodies matter; the
 * picture is made first, then findFaces fills the boxes, the cuts and the faces that hide, and all
 * later steps only read these. Bodies are worked on in parallel, each writing to a place of its
 * own or of its share, and the results are put on paper one after another. The order on paper
 * decides what lies on top, and the order in which contours and edges are drawn decides whose line
 * stays where several fall together.
 */
#include "engine/drawing/draw.h"
#include "engine/drawing/areas.h"
#include "engine/drawing/ColoredMesh.h"
#include "engine/drawing/DrawnLines.h"
#include "engine/drawing/HatchAlongHosts.h"
#include "engine/drawing/hidden.h"
#include "engine/drawing/seenBodies.h"
#include "engine/drawing/Shell.h"
#include "engine/drawing/surfaceLines.h"
#include "engine/solids/extent.h"
#include "foundation/inParallel.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

namespace {

// In the view, at the size of the model: onPaper is applied only when it is drawn.
struct Line {
  Vec2 from, to;
};
struct Lines {
  Pen pen;
  std::vector<Line> lines;
};

// The part of a line that lies within a range of one coordinate.
bool clip(Vec& a, Vec& b, double Vec::*axis, double low, double high) {
  // The two are swapped as references, so each end is still moved in the caller's own variable and
  // the line keeps its direction.
  if (a.*axis > b.*axis) return clip(b, a, axis, low, high);
  if (a.*axis > high || b.*axis < low) return false;
  // Both shares are measured from the old start, as a may have moved before b is reckoned. From -2
  // to 6 with a range of 0 to 4, the shares are 2/8 and 6/8. A line at one level never divides by
  // zero: it was either refused above or needs no cut.
  const Vec from = a, way = b - a;
  if (a.*axis < low) a = from + way * ((low - from.*axis) / way.*axis);
  if (b.*axis > high) b = from + way * ((high - from.*axis) / way.*axis);
  return true;
}

// The value travels with the point, so that a cut through a coloured triangle finds the value at
// each new corner.
struct Corner {
  Vec at;
  double value;
};
// What of a polygon lies where height(point) is not below zero.
template<class F> std::vector<Corner> keptOf(const std::vector<Corner>& polygon, F height) {
  std::vector<Corner> kept;
  for (const auto& [a, b] : geo::sidesOf(polygon)) {
    const double from = height(a.at), to = height(b.at);
    if (from >= 0) kept.push_back(a);
    // Here the signs differ, so the divisor below is not zero. Heights of 3 and -1 give a share of
    // 3/4, for the point and for its value alike.
    if ((from >= 0) == (to >= 0)) continue;
    const double share = from / (from - to);
    kept.push_back({a.at + (b.at - a.at) * share, a.value + (b.value - a.value) * share});
  }
  return kept;
}

// A view that cuts is never shaded, even where shading is on.
bool showsSurfaces(const Scene& scene) { return scene.shading.on && !scene.look.cuts; }

// The order of the members matters, as they are set up in it: the needed bodies are found from
// those that the viewer and the sun see, and the meshes are shared among the needed ones only.
class Drawer {
  const Scene& scene_;
  const Look& look_;
  // Height in the view above which nothing is drawn: the plane where the view cuts, else as good
  // as none.
  const double top_;
  const SeenBodies seen_;
  std::optional<SeenBodies> lit_;      // by the sun: what it sees throws shadows
  const std::vector<char> areNeeded_;  // bodies which somebody sees, or their shadows
  const SharedMeshes meshes_;
  // Filled by takeBodies, and only for needed bodies; isCut and isSeen rely on it.
  std::vector<geo::Outline> boxes_;             // of each body, in the picture
  std::vector<std::vector<geo::Region>> cuts_;  // likewise
  Faces faces_;

  // A body that only touches the plane is not cut. The shell has set heights within rounding of
  // the plane to zero, so the plain comparison is enough.
  bool isCut(std::size_t body) const { return look_.cuts && boxes_[body].min.z < 0 && boxes_[body].max.z > 0; }
  bool isSeen(std::size_t body) const {
    // Where the view cuts, what lies wholly above the plane or just touches it from above is left
    // out.
    return seen_.areSeen[body] && scene_.bodies[body].seen && !(look_.cuts && boxes_[body].min.z >= 0);
  }
  // False means that nothing is left, but the ends may have been moved by then.
  bool clipped(Vec& a, Vec& b, double deeper = 0) const {
    return clip(a, b, &Vec::z, -look_.depth - deeper, top_) && clip(a, b, &Vec::x, look_.min.u, look_.max.u) &&
           clip(a, b, &Vec::y, look_.min.v, look_.max.v);
  }

  static std::optional<SeenBodies> findLit(const Scene& scene, bool isShaded) {
    const Light& light = scene.shading.light;
    // Without a sun that throws shadows there is nothing to ask, and the bodies that the viewer
    // sees are enough.
    if (!isShaded || !light.shadows) return {};
    Look fromSun;
    fromSun.plane = geo::Frame::onNormal({}, light.sun);
    return SeenBodies(scene, fromSun);
  }
  std::vector<char> findNeeded(bool isShaded) const {
    std::vector<char> needed = seen_.areSeen;
    // What only the sun sees is kept as well: its shadow may fall where the viewer looks.
    for (std::size_t i = 0; lit_ && i < needed.size(); ++i) needed[i] |= lit_->areSeen[i];
    if (isShaded && scene_.shading.light.ground) addOutermost(needed);
    return needed;
  }
  // The ground lies around all bodies: so those that are known have to reach as far as the others.
  void addOutermost(std::vector<char>& known) const {
    geo::Extent all;
    const auto add = [&](const Scene::Body& b) {
      // A single face that shines through leaves the whole body out of the extent.
      for (int face = 0; face < b.faces(); ++face)
        if (!scene_.finishOf(b, face).isSolid()) return;  // glass lies nowhere
      if (b.solid) all.add(*b.solid, b.placed);
      else
        for (const Vec p : b.triangles->points) all.add(b.placed.point(p));
    };
    for (std::size_t i = 0; i < known.size(); ++i)
      if (known[i]) add(scene_.bodies[i]);
    // Each body that is added widens the extent, so later ones within it can be skipped. If the
    // known ones reach to 10 and the next two to 12 and 11, only the first of these is added.
    for (std::size_t i = 0; i < known.size(); ++i) {
      if (known[i] || all.contains(outlineOf(scene_.bodies[i]))) continue;
      known[i] = true;
      add(scene_.bodies[i]);
    }
  }

  // Takes from the cuts of bodies that end at others what those others fill. It has to run after
  // all cuts are made and before lids, areas and contours are taken from them.
  void endWhatMeets() {
    using enum Scene::Body::Meets;
    const auto cutBodies = [&](Scene::Body::Meets wanted) {
      std::vector<std::size_t> all;
      for (std::size_t i = 0; i < cuts_.size(); ++i)
        if (scene_.bodies[i].meets == wanted && !cuts_[i].empty()) all.push_back(i);
      return all;
    };
    const std::vector<std::size_t> ending = cutBodies(Ends), goingOn = cutBodies(GoesOn);
    const auto end = [&](std::size_t number) {
      const std::size_t i = ending[number];
      // These are copies, so the labels set below do not reach the cut of the other body, which
      // needs its lines.
      std::vector<geo::Region> there, left;
      for (const std::size_t other : goingOn)
        if (boxes_[i].intersects(boxes_[other])) there.insert(there.end(), cuts_[other].begin(), cuts_[other].end());
      if (there.empty()) return;
      for (geo::Region& r : there) {  // that one draws the line between them
        for (geo::Side& s : r.outer) s.label = kCrop;
        for (geo::Ring& hole : r.holes)
          for (geo::Side& s : hole) s.label = kCrop;
      }
      for (const geo::Region& r : cuts_[i])
        for (geo::Region& piece : subtract(r, there)) left.push_back(std::move(piece));
      cuts_[i] = std::move(left);
    };
    // No lock is needed: a body either ends or goes on, so each thread changes the cut of one that
    // ends and reads only cuts that nobody changes.
    inParallel(ending.size(), [&] { return end; });
  }

  // Splits a cut region into triangles in the plane, at height 0. The rings hold numbers of
  // points, and holes are left open.
  static void coverBelow(const geo::Region& r, Faces::List& faces) {
    std::vector<Vec2> points;
    std::vector<std::vector<int>> rings;
    const auto add = [&](const geo::Ring& ring) {
      rings.emplace_back();
      for (const geo::Side& s : ring) {
        rings.back().push_back(int(points.size()));
        points.push_back(s.at);
      }
    };
    eachRing(r, add);
    const auto at = [&](int i) { return Vec{points[std::size_t(i)].u, points[std::size_t(i)].v, 0}; };
    for (const auto& [a, b, c] : geo::triangulate(points, std::move(rings))) Faces::add(faces, at(a), at(b), at(c), -1);
  }
  // Faces of the same surface go on in each other. Where a window meets the piece of wall around it, the line is the
  // window's, whichever of them came first.
  int surfaceOf(std::size_t body) const {
    const Scene::Body& b = scene_.bodies[body];
    // Bodies that stand apart get a number each, and those that end at others are moved behind all
    // the rest. Of 100 bodies, number 7 becomes kPieces - 7, or kPieces - 107 if it ends. All
    // others go by their ink, so two of the same ink run into each other without a line.
    const std::size_t after = b.meets == Scene::Body::Meets::Ends ? scene_.bodies.size() : 0;
    return b.apart ? Faces::kPieces - int(body + after) : b.yields ? Faces::kYielding : b.ink;
  }
  // Where nothing is cut, floors and roofs cover what ends flush with them.
  bool isCovered(std::size_t body) const {
    // Where the view cuts, endWhatMeets settles this for the cut faces instead.
    return !look_.cuts && scene_.bodies[body].meets == Scene::Body::Meets::Ends;
  }
  bool covers(std::size_t body) const { return !look_.cuts && scene_.bodies[body].meets == Scene::Body::Meets::GoesOn; }
  void cover(std::size_t i, const Shell& shell, Faces::List& faces) const {
    for (std::size_t t = 0; t < shell.triangles.size(); ++t) {
      // Faces of a round surface carry the number of their body, plane ones a common mark.
      const int roundOf = shell.isRound(shell.faces[t]) ? int(i) : Faces::kPlane;
      const auto& [a, b, c] = shell.triangles[t];
      // In space one looks through glass; an elevation ends at its windows.
      const bool hides = look_.cuts || scene_.finishOf(scene_.bodies[i], shell.faces[t]).isSolid();
      // A triangle is left out only if all of it lies above the top: one from -3 to 2 reaches
      // through a plane at 0 and still hides what is below.
      if (hides && std::min({a.z, b.z, c.z}) <= top_)
        Faces::add(faces, a, b, c, surfaceOf(i), roundOf, seen_.foreground, covers(i));
    }
  }
  std::vector<Faces::List> takeBodies() {
    constexpr std::size_t kShare = 32;
    const std::size_t n = scene_.bodies.size();
    boxes_.resize(n);
    cuts_.resize(n);
    // One list for each run of 32 bodies, and one more for the rest: 70 bodies need three. The
    // lists have no lock, so a run must stay with one thread; therefore the same number goes to
    // inParallel.
    std::vector<Faces::List> faces(n / kShare + 1);  // of a share each
    // Each worker gets a copy of this with its own shell, whose memory serves one body after
    // another.
    const auto take = [&, shell = Shell()](std::size_t i) mutable {
      if (!areNeeded_[i]) return;
      shell.take(scene_.bodies[i], look_, meshes_);
      // The box has to be known first: both tests below read it.
      boxes_[i] = shell.box;
      // Asked of unseen bodies too: the layers of a wall are not seen, yet they fill its cut.
      if (isCut(i)) cuts_[i] = shell.cut();
      if (isSeen(i) && !scene_.bodies[i].goes) cover(i, shell, faces[i / kShare]);
    };
    inParallel(
        n, [&] { return take; }, kShare);
    return faces;
  }

  // The visible parts of a line that ends faces, or none.
  void see(Faces::Eye& eye, Vec a, Vec b, std::span<const Faces::Border> borders, int body,
           std::vector<Line>& lines) const {
    if (!clipped(a, b, body < 0 ? 0 : scene_.bodies[std::size_t(body)].deeper)) return;
    if (seen_.foreground.hides(a, b)) return;
    // Spans are shares of the line as clipped, not as given: 0.2 to 0.5 of a line from 0 to 10 is
    // drawn from 2 to 5.
    std::vector<geo::Interval> spans;
    eye.look(a, b, borders, body, spans);
    for (const geo::Interval s : spans) {
      const Vec p = a + (b - a) * s.from, q = a + (b - a) * s.to;
      lines.push_back({{p.x, p.y}, {q.x, q.y}});
    }
  }
  void see(Faces::Eye& eye, const Shell::Edge& edge, int body, std::vector<Line>& lines) const {
    const int surface = surfaceOf(std::size_t(body));
    const Vec2 way{edge.to.x - edge.from.x, edge.to.y - edge.from.y};
    const double l = length(way);
    // An edge along the line of sight is a point in the picture and has no direction to reckon
    // with.
    if (l < 1e-6) return;
    // Points away from the left face, to the right of the way: an edge along (1, 0) gives (0, -1),
    // and the right face gets the opposite.
    const Vec2 out{way.v / l, -way.u / l};  // the left face lies on the left
    std::array<Faces::Border, 2> borders;
    std::size_t count = 0;
    const bool covered = isCovered(std::size_t(body));
    // Only faces that look at the viewer count. With both turned away, the edge lies at the back
    // and is not drawn; with one, it is an outline.
    if (Shell::looksUp(edge.left)) borders[count++] = {edge.left, out, surface, edge.leftBend, covered};
    if (Shell::looksUp(edge.right)) borders[count++] = {edge.right, out * -1, surface, edge.rightBend, covered};
    if (count) see(eye, edge.from, edge.to, std::span(borders).first(count), body, lines);
  }
  void drawLines(Drawing& out, const std::vector<Line>& lines, const Pen& pen) const {
    for (const Line& l : lines) out.line(pen, {look_.onPaper(l.from), look_.onPaper(l.to)});
  }
  void drawLines(Drawing& out, const std::vector<Line>& lines, int ink) const {
    drawLines(out, lines, scene_.inks[std::size_t(ink)].line);
  }

  // What is seen of the patterns on a body's faces.
  std::vector<Lines> patternsOf(Faces::Eye& eye, std::size_t number, const Shell& shell) const {
    constexpr double finest = 0.4 * kMillimetre;  // lines closer than this would only make a grey
    const Scene::Body& body = scene_.bodies[number];
    std::vector<Lines> all;
    for (std::size_t t = 0; t < shell.triangles.size(); ++t) {
      const int face = shell.faces[t];
      // This needs the triangles of a face to follow each other, as the shell lists them.
      if (t > 0 && shell.faces[t - 1] == face) continue;  // its first triangle says where it looks
      const auto& [a, b, c] = shell.triangles[t];
      const Fill& pattern = scene_.finishOf(body, face).pattern;
      if (!pattern.hatch || cross(b - a, c - a).z <= 0) continue;
      double least = 1e300;
      for (const FillGrid& grid : pattern.hatch->getFillGrids()) least = std::min(least, std::abs(grid.offset));
      // Compared at the size of the model: at a scale of 100, lines closer than 40 mm are left
      // out.
      if (least * pattern.size < finest * look_.scale) continue;
      Lines lines{{0.08 * kMillimetre, pattern.color, {}, pattern.category}, {}};
      const Faces::Border own{geo::unit(cross(b - a, c - a)), {}, Faces::kNone, 0, isCovered(number)};
      eachSurfaceLine(body, face, pattern, [&](Vec from, Vec to) {
        see(eye, look_.see(from), look_.see(to), {&own, 1}, int(number), lines.lines);
      });
      if (!lines.lines.empty()) all.push_back(std::move(lines));
    }
    return all;
  }

  // The steps build on each other: cuts are made, then trimmed, and only then become lids, so that
  // no lid lies where another body goes on. The faces can be asked only once they are closed.
  void findFaces() {
    std::vector<Faces::List> faces = takeBodies();
    endWhatMeets();
    // A list of its own for the lids, after those of the shares. It stays empty where the view
    // cuts nothing.
    faces.emplace_back();
    for (std::size_t i = 0; i < cuts_.size(); ++i)  // what is cut is a lid on all below it
      if (scene_.bodies[i].seen && !scene_.bodies[i].goes)
        for (const geo::Region& r : cuts_[i]) coverBelow(r, faces.back());
    faces_.close(std::move(faces), top_);
  }

public:
  Drawer(const Scene& scene, bool isShaded)
      : scene_(scene),
        look_(scene.look),
        top_(look_.cuts ? 0 : 1e300),
        seen_(scene, look_),
        lit_(findLit(scene, isShaded)),
        areNeeded_(findNeeded(isShaded)),
        meshes_(scene, areNeeded_) {}

  // Meant to run once for each drawer, as it gives up what the sun sees and fills the faces.
  Drawing draw(double dotsPerInch) {
    Drawing out;
    const Vec2 low = look_.onPaper(look_.min), high = look_.onPaper(look_.max);
    out.width = look_.paper().u, out.height = look_.paper().v, out.scale = look_.scale;
    const bool isShaded = showsSurfaces(scene_);
    // Coloured meshes and dots need a picture even without shading; without a resolution there is
    // none at all.
    if ((isShaded || scene_.needsPicture()) && dotsPerInch > 0) {
      constexpr double kMostPixels = 30e6;  // something may lie far above all others: then the picture is coarser
      // Dots for each foot of paper. 150 to the inch make 1800, but a paper of 10 by 4 feet allows
      // only the root of 30e6 / 40, about 866. The small number keeps an empty view from dividing
      // by zero.
      const double dots = std::min(12 * dotsPerInch,
                                   std::sqrt(kMostPixels / std::max((high.u - low.u) * (high.v - low.v), 1e-9)));
      // A copy, since the scene stays as it is: patches writes into it how far the solid surfaces
      // reach, before shade reads it.
      Light light = scene_.shading.light;
      Filled<Patch> surfaces = patches(isShaded && light.ground ? &light.around : nullptr);
      addDots(surfaces, 1 / dots);
      const auto pixels = [&](double feet) { return std::max(1, int(std::lround(feet * dots))); };
      out.show({low, high,
                shade(std::move(surfaces), look_, isShaded ? &light : nullptr, pixels(high.u - low.u),
                      pixels(high.v - low.v))});
    }
    // Only the picture asks what the sun sees.
    lit_.reset();
    findFaces();  // not earlier: of a tower, these and the surfaces of its picture would fill the memory together
    drawAreas(out, scene_);
    const std::size_t n = cuts_.size();
    std::vector<std::vector<Line>> lines(n);
    std::vector<std::vector<Lines>> patterns(n);
    // From here on the faces are only read, so the bodies can be looked at side by side. Each
    // writes its lines to its own place, and they are drawn afterwards in the order of the scene,
    // whichever thread was first.
    inParallel(n, [&] {
      return [&, eye = Faces::Eye(faces_), shell = Shell()](std::size_t i) mutable {
        if (!isSeen(i)) return;
        shell.take(scene_.bodies[i], look_, meshes_);
        for (const Shell::Edge& e : shell.edges) see(eye, e, int(i), lines[i]);
        patterns[i] = patternsOf(eye, i, shell);
      };
    });
    // Patterns come before all edges and cuts, so that these lie on them.
    for (const std::vector<Lines>& ofBody : patterns)
      for (const Lines& l : ofBody) drawLines(out, l.lines, l.pen);
    DrawnLines drawn(look_.scale);
    // Kept aside: the cuts must claim their lines before the edges below them do, yet they are
    // placed after these, to lie on top.
    std::array<Drawing, 2> cuts;
    for (const bool going : {false, true}) {  // what goes shows where nothing else has a line
      cuts[going] = drawCuts(drawn, going);   // what lies below has the same outline, and takes what that leaves
      for (std::size_t i = 0; i < n; ++i) {
        if (scene_.bodies[i].goes != going) continue;
        const Pen& pen = scene_.inks[std::size_t(scene_.bodies[i].ink)].line;
        for (const Line& l : lines[i]) drawn.draw(out, pen, std::array{look_.onPaper(l.from), look_.onPaper(l.to)});
      }
    }
    drawGrids(out);
    for (Drawing& cut : cuts) out.place(std::move(cut), {});
    drawWires(out);
    out.place(scene_.notes, {});
    return out;
  }

private:
  // The areas of all bodies that a test wants, grown together where they meet, as far as the view reaches; on paper.
  static constexpr int kCrop = 1;  // label of sides without a line: the crop region makes them, or another body
  template<class F> std::vector<geo::Region> cutTogether(F wanted) const {
    std::vector<std::size_t> bodies;
    for (std::size_t i = 0; i < cuts_.size(); ++i)
      if (!cuts_[i].empty() && wanted(scene_.bodies[i])) bodies.push_back(i);
    return grownTogether(bodies);
  }
  // Lays all cuts and the rectangle of the view over each other and keeps what lies in at least
  // one cut and in the view. Where bodies overlap, they count several times and still give one
  // region.
  std::vector<geo::Region> grownTogether(std::span<const std::size_t> bodies) const {
    if (bodies.empty()) return {};
    geo::Arrangement all(1e-5);
    for (const std::size_t i : bodies)
      for (const geo::Region& r : cuts_[i]) all.add(r, geo::Arrangement::first);
    const Vec2 a = look_.min, b = look_.max;
    // The sides of this rectangle carry the label of those without a line, so a body that runs out
    // of the view stays open there.
    all.add(geo::Ring{{a, kCrop}, {{b.u, a.v}, kCrop}, {b, kCrop}, {{a.u, b.v}, kCrop}}, geo::Arrangement::second);
    std::vector<geo::Region> regions;
    try {
      regions = all.regions([](int inside, int inView) { return inside > 0 && inView > 0; });
    } catch (const geo::GeometryError&) {  // a tangle of thousands: each shows by itself
      for (const std::size_t i : bodies) regions.insert(regions.end(), cuts_[i].begin(), cuts_[i].end());
    }
    for (geo::Region& r : regions) {
      for (geo::Side& s : r.outer) s.at = look_.onPaper(s.at);
      for (geo::Ring& hole : r.holes)
        for (geo::Side& s : hole) s.at = look_.onPaper(s.at);
    }
    return regions;
  }

  // Either the area of one ink or the contour of all inks that share a cutting pen; for a contour,
  // the ink is the first of these.
  struct Cut {
    int ink;
    bool isArea, isEarth = false;
    std::vector<geo::Region> regions{};
  };
  // What looks alike becomes one area, and what is cut with one pen gets one contour: no line runs through the corner
  // of two walls.
  std::vector<Cut> findCuts(bool going) const {
    std::vector<Cut> cuts;
    // Usually nothing is being pulled down, and then the second round costs next to nothing.
    if (std::ranges::none_of(scene_.bodies, [&](const Scene::Body& b) { return b.goes == going; })) return cuts;
    const auto inkOf = [&](int number) -> const Ink& { return scene_.inks[std::size_t(number)]; };
    const auto isOf = [&](const Scene::Body& b, const Cut& cut) {
      if (b.goes != going) return false;
      // A wall with layers is seen but not filled, and so gives the contour; its layers are filled
      // but not seen, and give the areas.
      return cut.isArea ? b.filled && b.ink == cut.ink : b.seen && inkOf(b.ink).cut == inkOf(cut.ink).cut;
    };
    for (int ink = 0; ink < int(scene_.inks.size()); ++ink) cuts.push_back({ink, true});
    // If inks 0 and 2 cut with equal pens, only 0 gets a contour here, and it takes in the bodies
    // of both.
    for (int ink = 0; ink < int(scene_.inks.size()); ++ink)
      if (std::none_of(cuts.begin(), cuts.end(),
                       [&](const Cut& c) { return !c.isArea && inkOf(c.ink).cut == inkOf(ink).cut; }))
        cuts.push_back({ink, false});
    // One body of bare triangles, as the ground is, makes the whole cut earth.
    for (const Scene::Body& b : scene_.bodies)
      for (Cut& cut : cuts) cut.isEarth |= b.triangles && isOf(b, cut);
    const auto work = [&](std::size_t i) {
      cuts[i].regions = cutTogether([&](const Scene::Body& b) { return isOf(b, cuts[i]); });
    };
    inParallel(
        cuts.size(), [&] { return work; }, 1);
    return cuts;
  }
  // All areas lie below all lines: two of them share one, and neither may cover half of its width. Contours are drawn
  // first and lie on top, so that they stay whole. Only the earth lies below all, as what is built stands in it.
  Drawing drawCuts(DrawnLines& drawn, bool going) const {
    struct Layers {
      Drawing areas, between, contours;
    } earth, built;
    const std::vector<Cut> cuts = findCuts(going);
    const auto inkOf = [&](int number) -> const Ink& { return scene_.inks[std::size_t(number)]; };
    const auto layersOf = [&](const Cut& cut) -> Layers& { return cut.isEarth ? earth : built; };
    for (const Cut& cut : cuts)
      if (!cut.isArea) drawn.draw(layersOf(cut).contours, inkOf(cut.ink).cut, cut.regions, kCrop);
    // Bodies that stand apart also get a contour each, with the thinner line of their ink, where
    // the common contours have left room. Grown together with others, this line would be lost.
    for (std::size_t i = 0; i < cuts_.size(); ++i)
      if (const Scene::Body& b = scene_.bodies[i]; b.apart && b.seen && b.goes == going && !cuts_[i].empty())
        drawn.draw(built.contours, inkOf(b.ink).line, grownTogether(std::span(&i, 1)), kCrop);
    for (const Cut& cut : cuts) {
      if (!cut.isArea || cut.regions.empty()) continue;
      const Ink& ink = inkOf(cut.ink);
      Layers& layers = layersOf(cut);
      // What is pulled down gets no ground, so what lies behind it stays visible.
      if (!going) layers.areas.area({.color = ink.ground, .category = ink.cut.category}, cut.regions);
      if (ink.hatch.hatch) drawHatch(layers.areas, cut, ink.hatch);
      // This parts two materials within one contour; where the contour itself runs, its line was
      // drawn before.
      drawn.draw(layers.between, ink.line, cut.regions, kCrop);
    }
    Drawing all;
    for (Layers* layers : {&earth, &built})
      for (Drawing* part : {&layers->areas, &layers->between, &layers->contours}) all.place(std::move(*part), {});
    return all;
  }
  // Most hatches go on from one wall to the next; some follow each by itself.
  void drawHatch(Drawing& out, const Cut& cut, const Fill& hatch) const {
    if (hatch.hatch->hostOrientation == FillPatternHostOrientation::ToView) return out.area(hatch, cut.regions);
    HatchAlongHosts along(hatch);
    for (std::size_t i = 0; i < cuts_.size(); ++i)
      if (const Scene::Body& b = scene_.bodies[i]; b.filled && b.ink == cut.ink && !cuts_[i].empty())
        along.draw(out, grownTogether(std::span(&i, 1)));
  }
  // Values lie so far before their surface, seen from us: else the two would flicker.
  static constexpr double kBefore = 0.03;

  // As far as the view reaches.
  void addPatch(std::vector<Patch>& all, std::vector<Corner> seen, std::uint32_t color, const ColorScale* scale) const {
    if (look_.cuts) {
      // Keeps heights from 0 down to the depth of the view: with a depth of 10, those from -10 to
      // 0.
      seen = keptOf(seen, [](const Vec& p) { return -p.z; });
      seen = keptOf(seen, [&](const Vec& p) { return p.z + look_.depth; });
    }
    // A fan around the first corner, which works because a triangle cut by planes stays convex.
    // Five corners give three triangles, fewer than three give none.
    for (std::size_t i = 2; i < seen.size(); ++i)
      all.push_back({{seen[0].at, seen[i - 1].at, seen[i].at},
                     color,
                     scale,
                     {float(seen[0].value), float(seen[i - 1].value), float(seen[i].value)}});
  }
  void addPatches(std::vector<Patch>& all, const ColoredMesh& colored) const {
    std::vector<geo::Frame> sides;  // of the section box: they look inwards
    if (const auto& box = look_.within)
      for (const Vec& way : {box->trf.x, box->trf.y, box->trf.z}) {
        // One side through the lowest corner and one through the highest for each direction,
        // turned so that heights inside the box are not negative, as keptOf wants them.
        sides.push_back(geo::Frame::onNormal(box->trf.point(box->min), way));
        sides.push_back(geo::Frame::onNormal(box->trf.point(box->max), -way));
      }
    for (const std::array<int, 3>& triangle : colored.mesh->triangles) {
      std::vector<Corner> corners;
      for (const int i : triangle)
        corners.push_back({colored.mesh->points[std::size_t(i)], colored.values[std::size_t(i)]});
      // The box lies in the model, so this has to happen before the corners are turned into the
      // view.
      for (const geo::Frame& side : sides) corners = keptOf(corners, [&](const Vec& p) { return side.height(p); });
      for (Corner& c : corners) c.at = look_.see(c.at) + Vec{0, 0, kBefore};
      addPatch(all, std::move(corners), 0, colored.scale.get());
    }
  }
  bool isLit(const std::array<Vec, 3>& triangle) const {
    geo::Outline box;
    // The triangle comes as the viewer sees it, so it goes back into the model and from there into
    // the view of the sun. It may be asked only where lit_ is set.
    for (const Vec p : triangle) box.add(lit_->look.see(look_.unsee(p)));
    return !lit_->foreground.hides(box);
  }
  // Also tells how far all solid ones reach in the model.
  Filled<Patch> patches(geo::Outline* around) const {
    constexpr std::size_t kShare = 32;
    // The first list is for coloured meshes, the others for runs of 32 bodies: 70 bodies need
    // four, and the last body goes into list 3.
    std::vector<std::vector<Patch>> all(2 + scene_.bodies.size() / kShare);  // of a share of the bodies each
    for (const auto& colored : scene_.colored) addPatches(all[0], *colored);
    // One for each body, so that threads do not meet; they are joined at the end. There are none
    // where nobody asks, hence the test for around before each use.
    std::vector<geo::Outline> reaches(around ? scene_.bodies.size() : 0);
    const auto add = [&, shell = Shell()](std::size_t i) mutable {
      const Scene::Body& body = scene_.bodies[i];
      if (!areNeeded_[i] || !body.seen || body.goes) return;
      shell.take(body, look_, meshes_);
      for (std::size_t t = 0; t < shell.triangles.size(); ++t) {
        const auto& [a, b, c] = shell.triangles[t];
        geo::Outline box;
        box.add(a), box.add(b), box.add(c);
        // This comes before triangles are dropped, so hidden ones count for the reach as well.
        if (around && scene_.finishOf(body, shell.faces[t]).isSolid())
          for (const Vec p : shell.triangles[t]) reaches[i].add(look_.unsee(p));
        if (look_.cuts && !(box.min.z < 0)) continue;
        // A covered body moves back a little, so that the floor or roof flush with it wins.
        const Vec back{0, 0, isCovered(i) ? -geo::kSag : 0};
        // Hidden from the viewer, a triangle still stays if the sun reaches it, for its shadow.
        if (!seen_.foreground.hides(box) || (lit_ && isLit(shell.triangles[t])))
          addPatch(all[1 + i / kShare], {{a + back, 0}, {b + back, 0}, {c + back, 0}},
                   scene_.finishOf(body, shell.faces[t]).color, nullptr);
      }
    };
    inParallel(
        scene_.bodies.size(), [&] { return add; }, kShare);
    for (const geo::Outline& reach : reaches)
      if (!reach.isEmpty()) around->add(reach.min), around->add(reach.max);
    return joined(std::move(all));
  }
  void addDots(Filled<Patch>& all, double pixel) const {  // which is so large on paper: a dot fills at least one
    // Half the side of a dot, in the model. At 150 dots to the inch a pixel is 0.17 mm, so 0.3 mm
    // holds, and a scale of 100 makes 15 mm of it. In coarser pictures the pixel decides.
    const double half = std::max(0.3 * kMillimetre, 1.01 * pixel) * look_.scale / 2;
    for (const Scene::Dot& dot : scene_.dots) {
      const Vec at = look_.see(dot.at);
      if (at.x < look_.min.u || at.x > look_.max.u || at.y < look_.min.v || at.y > look_.max.v) continue;
      const auto corner = [&](double x, double y) { return at + Vec{x * half, y * half, kBefore}; };
      const Vec a = corner(-1, -1), b = corner(1, -1), c = corner(1, 1), d = corner(-1, 1);
      all.push_back({.corners = {a, b, c}, .color = dot.color, .isDot = true});
      all.push_back({.corners = {a, c, d}, .color = dot.color, .isDot = true});
    }
  }
  // The lines are lifted as far as their coloured surface, so that the body beneath does not hide
  // them. They belong to no body, and so have neither borders nor extra depth.
  void drawGrids(Drawing& out) const {
    Faces::Eye eye(faces_);
    for (const auto& colored : scene_.colored) {
      std::vector<Line> lines;
      const auto seen = [&](const Vec& p) { return look_.see(p) + Vec{0, 0, kBefore}; };
      for (const auto& [from, to] : colored->lines) see(eye, seen(from), seen(to), {}, -1, lines);
      drawLines(out, lines, colored->pen);
    }
  }

  void drawWires(Drawing& out) const {
    Faces::Eye eye(faces_);
    for (const Scene::Wire& w : scene_.wires) {
      std::vector<Line> lines;
      // The allowed deviation is fixed on paper and grows with the scale, so curves look equally
      // smooth at any scale.
      const std::vector<Vec> path = w.curve.tessellate(2e-5 * look_.scale);
      for (std::size_t i = 1; i < path.size(); ++i) {
        Vec a = look_.see(path[i - 1]), b = look_.see(path[i]);
        // In the plane itself, a symbol cannot fall out of the depth of the view. It is trimmed at
        // the borders, but no face is asked whether it hides it.
        if (w.symbol) a.z = b.z = 0;
        if (!w.symbol) see(eye, a, b, {}, -1, lines);
        else if (clipped(a, b)) lines.push_back({{a.x, a.y}, {b.x, b.y}});
      }
      drawLines(out, lines, w.ink);
    }
  }
};

}  // namespace

Drawing draw(const Scene& scene, double dotsPerInch) {
  // Without a resolution there will be no picture, so the search for what the sun sees is spared.
  return Drawer(scene, showsSurfaces(scene) && dotsPerInch > 0).draw(dotsPerInch);
}

}  // namespace Vantrel::Engine
