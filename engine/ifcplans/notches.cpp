// How the ends of beams and columns were cut that an IFC file shows.
#include <algorithm>
#include "engine/ifcfile/faces.h"
#include "engine/ifcplans/IFCMember.h"

namespace Vantrel::Engine {

using geo::Outline, geo::Trf, geo::Vec;

namespace {

// Finds the cuts at one end of a member. Distances are measured inwards from that end, so start
// and end are handled by the same code. It refers to the faces and does not copy them, so they
// must outlive it.
class EndOfBody {
  const std::vector<IFCFace>& faces_;  // in the axes of the member
  double Vec::*along_;
  Vec out_;
  bool isAtEnd_;
  double length_;
  // Initialised from the two members above, which must therefore stay declared before it.
  double end_ = isAtEnd_ ? length_ : 0;  // how far out the member reaches there

  // With a length of 10, a point at 9 is 1 deep seen from the end and 9 deep seen from the start.
  double depth(Vec p) const { return end_ - dot(p, out_); }
  Outline boxWithin(double deep) const {  // of all that lies no deeper
    Outline box;
    for (const IFCFace& face : faces_)
      for (const std::vector<Vec>& loop : face)
        for (const auto& [a, b] : sidesOf(loop)) {
          const double before = depth(a) - deep, after = depth(b) - deep;
          if (before <= 0) box.add(a);
          // Adds the point where an edge passes the limit, since a long side may have no corner
          // near the end. From -1 to 3, that is a quarter of the way.
          if ((before <= 0) != (after <= 0)) box.add(a + (b - a) * (before / (before - after)));
        }
    return box;
  }
  // Heights are given relative to the end, not to the start of the member: a square cut 1 deep
  // gives -1 at either end, whatever the length.
  Notch::Plane plane(Vec out, double height) const { return {geo::toXYZ(out), height - dot(out_ * end_, out)}; }
  // Nothing of the body lies beyond the face.
  bool isSlant(Vec out, double height) const {
    return std::ranges::all_of(faces_, [&](const IFCFace& face) {
      return std::ranges::all_of(face[0], [&](Vec p) { return dot(p, out) < height + kRounded; });
    });
  }
  void add(Arr<Notch>& notches, std::initializer_list<Notch::Plane> planes) const {
    Notch notch{.isAtEnd = isAtEnd_, .planes = {}};
    for (const Notch::Plane& p : planes) notch.planes.appendOne(p);
    notches.appendOne(notch);
  }
  // Behind a step the body is narrower, on each side that it does not fill any more; or it has ended.
  void addSteps(Arr<Notch>& notches, double deep, const Outline& section) const {
    // Looks just short of the step, so that the shoulder itself does not count as part of what
    // goes on.
    const Outline rest = boxWithin(deep - kRounded / 2);
    if (rest.min.x > rest.max.x) return add(notches, {plane(out_, end_ - deep)});
    for (double Vec::*aside : {&Vec::x, &Vec::y, &Vec::z}) {
      if (aside == along_) continue;
      for (const double side : {-1.0, 1.0}) {
        // Both are distances outwards on this side. If the section reaches to -0.5 and the rest to
        // -0.2, they are 0.5 and 0.2, and the notch starts at 0.2.
        const double most = side > 0 ? section.max.*aside : -section.min.*aside,
                     here = side > 0 ? rest.max.*aside : -rest.min.*aside;
        if (most - here < kRounded) continue;
        Vec way;
        way.*aside = side;
        add(notches, {plane(out_, end_ - deep), plane(way, here)});
      }
    }
  }
public:
  EndOfBody(const std::vector<IFCFace>& faces, double Vec::*along, bool isAtEnd, double length)
      : faces_(faces),
        along_(along),
        isAtEnd_(isAtEnd),
        length_(length) {
    out_.*along = isAtEnd ? 1 : -1;
  }
  void addTo(Arr<Notch>& notches, const Outline& section) const {
    constexpr int kMost = 10;
    std::vector<std::pair<Vec, double>> slants;
    std::vector<double> steps;
    for (const IFCFace& face : faces_) {
      const Vec spread = areaVector(face);
      if (geo::length(spread) < 1e-9) continue;
      const Vec normal = unit(spread);
      const double facing = dot(normal, out_), height = dot(face[0][0], normal), deep = depth(face[0][0]);
      // Passes over faces that run along the member or look inwards, and those that belong to the
      // other half. This needs normals that point out of the body, which notchesOf sees to.
      if (facing < 1e-3 || deep > length_ / 2) continue;
      if (facing > 1 - 1e-7) {
        const auto isSame = [&](double other) { return std::abs(other - deep) < kRounded; };
        // A square face at the very end is the plain end and no step. Several faces at one depth,
        // such as both shoulders of a tenon, count once.
        if (deep > kRounded && std::ranges::none_of(steps, isSame)) steps.push_back(deep);
      } else if (std::ranges::none_of(slants, [&](const auto& s) {
                   return near(s.first, normal, 1e-4) && std::abs(s.second - height) < kRounded;
                 }))
        slants.emplace_back(normal, height);
    }
    // An end with too many different cuts gets no notches at all, rather than some of them.
    if (slants.size() + steps.size() > kMost) return;
    for (const auto& [normal, height] : slants)
      if (isSlant(normal, height)) add(notches, {plane(normal, height)});
    for (const double deep : steps) addSteps(notches, deep, section);
  }
};

}  // namespace

// Needs the member's axes, line and section to be set, as the notches are measured against the
// full section.
Arr<Notch> notchesOf(const IFCMember& member, const IFCBody& body) {
  const Trf toFamily = *member.axes.inverse();
  std::vector<IFCFace> faces = outward(body.faces);
  for (IFCFace& face : faces)
    for (std::vector<Vec>& loop : face)
      for (Vec& p : loop) p = toFamily.point(p);
  Outline section;
  for (const IFCSweep& s : member.section)
    for (const std::vector<geo::Curve>& loop : s.loops)
      for (const Vec p : cornersOf(loop)) section.add(p);
  Arr<Notch> notches;
  for (const bool isAtEnd : {false, true})
    EndOfBody(faces, member.isColumn ? &Vec::z : &Vec::x, isAtEnd, member.line.length()).addTo(notches, section);
  return notches;
}

}  // namespace Vantrel::Engine
