// Curves in files. A reader trusts no byte: what it lets through can be evaluated.
#include "engine/geometry/spline.h"
#include "runtime/storage/Archive.h"

namespace Vantrel::Engine::geo {
namespace {

void require(bool good) {
  if (!good) throw Tarsil::Exceptions::InvalidDataStreamException("The file is damaged: it holds an impossible curve.");
}
bool isFinite(double x) { return std::isfinite(x); }
bool isFinite(Vec p) { return isFinite(p.x) && isFinite(p.y) && isFinite(p.z); }
// Rational splines divide by a sum of weights, which positive weights keep from vanishing.
bool isFinite(const Weighted& p) { return isFinite(p.p) && isFinite(p.w) && p.w > 0; }
// A NaN or an infinity fails this comparison too, so directions need no separate question.
bool isUnit(Vec v) { return std::abs(length(v) - 1) < 1e-6; }

template<class T> void put(Writer& w, const std::vector<T>& list) {
  w.put(std::uint32_t(list.size()));
  for (const T& i : list) w.put(i);
}
template<class T> std::vector<T> take(Reader& r) {
  std::vector<T> list;
  // The list grows with what is read; the count from the file reserves no memory beforehand.
  for (auto n = r.get<std::uint32_t>(); n > 0; --n) list.push_back(r.get<T>());
  return list;
}

}  // namespace

// Of splines, only what an add-in sees: their pieces follow from it.
void Curve::save(Writer& w) const {
  // The order here is the format: load and loadShape must read the same fields in the same order.
  w.put(std::uint8_t(kind()));
  w.put(start_);
  w.put(end_);
  w.put(bound_);
  if (const auto* l = std::get_if<Line>(&shape_)) w.put(*l);
  else if (const auto* e = std::get_if<Ellipse>(&shape_)) {
    // Whether it is an arc is not written here, since loadShape takes that from the kind.
    w.put(e->frame);
    w.put(e->rx);
    w.put(e->ry);
  } else if (const auto* h = std::get_if<2>(&shape_)) {
    w.put((*h)->periodic);
    put(w, (*h)->breaks);
    put(w, (*h)->through);
    put(w, (*h)->tangents);
  } else {
    const NurbSpline& n = *std::get<3>(shape_);
    w.put(n.degree);
    w.put(n.closed);
    w.put(n.rational);
    put(w, n.knots);
    put(w, n.control);
  }
}

// --- which curves can be: what is read is asked, and what a model gets

static bool isSound(const Line& l) { return isFinite(l.origin) && isUnit(l.direction); }
// An arc needs radii that are exactly equal, without tolerance.
static bool isSound(const Ellipse& e) {
  return isFinite(e.frame.origin) && isUnit(e.frame.x) && isUnit(e.frame.y) && isUnit(e.frame.z()) && isFinite(e.rx) &&
         isFinite(e.ry) && std::min(e.rx, e.ry) > 0 && (!e.isArc || e.rx == e.ry);
}
template<class T> static bool areFinite(const std::vector<T>& list) {
  return std::all_of(list.begin(), list.end(), [](const T& i) { return isFinite(i); });
}
// Breaks must rise strictly: 0, 1, 1 is refused, as its last piece would have no length.
static bool isSound(const HermiteSpline& h) {
  return areFinite(h.breaks) && areFinite(h.through) && areFinite(h.tangents) && h.breaks.size() >= 2 &&
         h.through.size() == h.breaks.size() && h.tangents.size() == h.breaks.size() &&
         std::adjacent_find(h.breaks.begin(), h.breaks.end(), std::greater_equal()) == h.breaks.end();
}
// Degree and number of knots are not asked here; loadShape hands them to Curve::nurbs.
static bool isSound(const NurbSpline& n) { return areFinite(n.knots) && areFinite(n.control); }
template<class T> static bool isSound(const std::shared_ptr<const T>& spline) { return isSound(*spline); }

bool Curve::isPossible() const {
  const auto isNearEnough = [](Vec p) { return std::max({std::abs(p.x), std::abs(p.y), std::abs(p.z)}) <= kFarthest; };
  if (!isFinite(start_) || !isFinite(end_) || start_ > end_ ||
      !std::visit([](const auto& shape) { return isSound(shape); }, shape_))
    return false;
  // A straight piece lies no farther out than its ends. A line without bounds has no ends to ask
  // about.
  if (std::holds_alternative<Line>(shape_)) return !bound_ || (isNearEnough(from()) && isNearEnough(to()));
  // Others may lead away and come back.
  if (const Spline* s = spline())
    return std::ranges::all_of(s->points, [&](const Weighted& w) { return isNearEnough(w.p); });
  // Nine spots, both ends included: from 0 to 8 they are 0, 1, 2 and so on.
  for (int eighth = 0; eighth <= 8; ++eighth)
    if (!isNearEnough(pointAt(start_ + (end_ - start_) * eighth / 8))) return false;
  return true;
}

// --- reading

static Curve::Shape loadShape(Reader& r, Curve::Kind kind) {
  // A line is checked only by isPossible at the end of load; the other shapes are also checked
  // here, before anything is built from them.
  if (kind == Curve::Kind::line) return r.get<Line>();
  if (kind == Curve::Kind::arc || kind == Curve::Kind::ellipse) {
    // Braces evaluate from left to right, so the frame and both radii are read in the order they
    // were written. Parentheses of a call would not promise that.
    Ellipse e{r.get<Frame>(), r.get<double>(), r.get<double>(), kind == Curve::Kind::arc};
    require(isSound(e));
    return e;
  }
  if (kind == Curve::Kind::hermite) {
    HermiteSpline h;
    h.periodic = r.get<std::uint8_t>() != 0;
    h.breaks = take<double>(r);
    h.through = take<Vec>(r);
    h.tangents = take<Vec>(r);
    require(isSound(h));
    // Works out what save leaves out, and so has to come after the check.
    connect(h);
    return std::make_shared<const HermiteSpline>(std::move(h));
  }
  // The kind is a plain byte from the file and may match no kind at all; such a byte ends here.
  require(kind == Curve::Kind::nurbs);
  NurbSpline n;
  n.degree = r.get<int>();
  n.closed = r.get<std::uint8_t>() != 0;
  n.rational = r.get<std::uint8_t>() != 0;
  n.knots = take<double>(r);
  n.control = take<Weighted>(r);
  require(isSound(n));
  return Curve::nurbs(std::move(n)).shape();
}

Curve Curve::load(Reader& r) {
  const auto kind = Kind(r.get<std::uint8_t>());
  const auto start = r.get<double>(), end = r.get<double>();
  const bool bound = r.get<std::uint8_t>() != 0;
  // Asked before bound gets to work with them, and also for a curve without bounds, which then
  // ignores both.
  require(isFinite(start) && isFinite(end) && start <= end);
  // A GeometryError while building means that the file holds an impossible curve, so callers get
  // the same exception as for a failed check.
  try {
    // The zeros only fill the place until the next line sets bounds or removes them.
    const Curve whole{loadShape(r, kind), 0, 0};
    const Curve curve = bound ? whole.bound(start, end) : whole.unbound();
    require(curve.isPossible());
    return curve;
  } catch (const GeometryError&) { require(false); }
  // Not reached, because require(false) throws; it only gives every path a return value.
  return {};
}

}  // namespace Vantrel::Engine::geo
