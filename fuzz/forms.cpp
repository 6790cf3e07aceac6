// Random profiles of every kind: each set is refused, or makes a solid in which every point lies once or not at all.
// The solid kernel alone makes many that pass through themselves, closed and of a good volume.
//   program [rounds] [seed]
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <map>
#include <random>
#include "engine/application/TarsilApplication.h"
#include "engine/solids/loft.h"

using namespace Vantrel::Engine::geo;

namespace {

class Draughtsman {
  std::mt19937 random_;
public:
  explicit Draughtsman(unsigned seed) : random_(seed) {}
  double any(double from, double to) { return std::uniform_real_distribution(from, to)(random_); }
  int upTo(int n) { return int(random_() % unsigned(n)); }

  // Around the origin. Corners lie at any distance, so most outlines have dents.
  CurveLoop outline(int corners, double radius, double turn) {
    std::vector<Vec> all;
    // Half of the outlines have no dents, with all corners at the full radius; in the others they
    // lie anywhere between 0.4 and 1 times it.
    const double dents = upTo(2) * 0.6;
    for (int k = 0; k < corners; ++k) {
      // Corners go around in order with at most 120 degrees between them, so a straight outline
      // cannot cross itself, however deep its dents.
      const double a = turn + 2 * kPi * k / corners, r = radius * any(1 - dents, 1);
      all.push_back({r * std::cos(a), r * std::sin(a), 0});
    }
    switch (upTo(6)) {
      case 0:
        return {{Curve::arc(Frame{}, radius)}, {}};
      case 1:
        return {{Curve::ellipse(Frame{}, radius, radius * any(0.3, 1))}, {}};
      case 2:
        return {{Curve::hermite(all, true)}, {}};
      case 3: {  // a line and an arc over it
        const Vec a = all[0], b = all[std::size_t(corners) / 2];
        const Vec way = b - a;
        // The arc returns from b to a over a point beside the middle, off by 0.1 to 0.5 of the
        // chord. From (2, 0) to (-2, 0), 0.5 gives (0, -2), which makes a half circle.
        return {{Curve::line(a, b), Curve::arc(b, a, (a + b) / 2 + Vec{-way.y, way.x, 0} * any(0.1, 0.5))}, {}};
      }
      default:
        return CurveLoop::polygon(all);
    }
  }
  Section section(int corners, double size, Vec at, double tilt, bool hasHole = false) {
    const double turn = any(0, 2), radius = any(size / 10, size);
    Section s{outline(corners, radius, turn)};
    // Made while the outline is still about the origin: the same shape at three tenths, then
    // tilted and moved along with it, so that both stay in one plane.
    if (hasHole) s.push_back(s[0].transformed({{0.3, 0, 0}, {0, 0.3, 0}, {0, 0, 0.3}, {}}));
    const Trf leaning = Trf::turn({}, {std::cos(turn), std::sin(turn), 0}, any(-tilt, tilt));
    for (CurveLoop& loop : s) loop = loop.transformed(leaning).transformed(Trf::move(at));
    return s;
  }

  SolidPtr loftOfSome() {
    std::vector<Section> profiles;
    const int corners = 3 + upTo(5), count = 2 + upTo(4);
    const bool isEven = upTo(4) > 0, hasHoles = upTo(6) == 0;
    double height = 0;
    // Heights grow by 2 to 20, but a section of radius 10 tilted by 0.8 radians rises by about 7
    // at its rim, so neighbours can cut into each other.
    for (int i = 0; i < count; ++i)
      profiles.push_back(
          section(isEven ? corners : 3 + upTo(5), 10, {any(-8, 8), any(-8, 8), height += any(2, 20)}, 0.8, hasHoles));
    return loft(profiles);
  }
  SolidPtr alongAPath() {
    CurveLoop path{{Curve::line({}, {0, 0, any(5, 20)})}, {}};
    const Vec corner = path.curves[0].to();
    const double radius = any(1, 15);
    if (upTo(2))
      path.curves.push_back(Curve::arc(Frame{corner + Vec{radius, 0, 0}, {-1, 0, 0}, {0, 0, 1}}, radius, 0, 1.5));
    else path.curves.push_back(Curve::line(corner, corner + Vec{any(2, 9), any(-5, 5), any(-3, 9)}));
    std::vector<Section> profiles{section(3 + upTo(4), 4, {}, 0)};
    // The first line is at least 5 long and this height at most 5, so the second profile lies on
    // the straight part, too.
    if (upTo(2)) profiles.push_back(section(3 + upTo(4), 4, {0, 0, any(1, 5)}, 0));
    return loftAlong(path, profiles);
  }
  SolidPtr aboutAnAxis() {
    // The radius is up to 5 and the centre 0 to 8 from the axis: with the centre at 2, say, the
    // profile may reach across it.
    const Section upright = section(3 + upTo(5), 5, {any(0, 8), 0, 0}, 0, upTo(4) == 0);
    std::vector<CurveLoop> profile;
    // The quarter turn about x stands the profile up: (x, y, 0) becomes (x, 0, y).
    for (const CurveLoop& loop : upright) profile.push_back(loop.transformed(Trf::turn({}, {1, 0, 0}, kPi / 2)));
    // Angles up to 7 go beyond the full turn of about 6.28; about a third of the solids get the
    // full turn exactly.
    return revolve({}, profile, 0, upTo(3) ? any(0, 7) : 2 * kPi);
  }
  SolidPtr ofAnOpenRow() {  // from the axis to the axis
    CurveLoop row;
    Vec at{0, 0, any(-5, 5)};
    const int count = 2 + upTo(4);
    for (int i = 1; i <= count; ++i) {
      const Vec next{i == count ? 0 : any(0.5, 8), 0, any(-8, 8)};
      row.curves.push_back(Curve::line(at, next));
      at = next;
    }
    return turnedRow({}, row, 0, upTo(3) ? any(0, 7) : 2 * kPi);
  }
};

// How often the skin of a solid goes around a point.
double winding(const std::vector<Mesh>& skin, Vec p) {
  double angle = 0;
  for (const Mesh& m : skin)
    for (const auto& [i, j, k] : m.triangles) {
      const Vec a = m.points[std::size_t(i)] - p, b = m.points[std::size_t(j)] - p, c = m.points[std::size_t(k)] - p;
      const double la = length(a), lb = length(b), lc = length(c);
      // The signed solid angle of one triangle seen from p. Over a closed skin these add up to 4
      // pi for each time that it goes around p: 0 outside, 1 inside, 2 where the solid overlaps
      // itself, negative where it is inside out. It takes atan2, because the second argument turns
      // negative for large angles.
      angle += 2 * std::atan2(dot(a, cross(b, c)), la * lb * lc + dot(a, b) * lc + dot(b, c) * la + dot(c, a) * lb);
    }
  return angle / (4 * kPi);
}

}  // namespace

int main(int argc, char** argv) {
  const Vantrel::Engine::TarsilApplication application;  // which keeps the memory that the kernel takes and gives back
  const int rounds = argc > 1 ? std::atoi(argv[1]) : 1000;
  const unsigned seed = argc > 2 ? unsigned(std::atoi(argv[2])) : 1;
  using Kind = SolidPtr (Draughtsman::*)();
  const std::pair<const char*, Kind> kinds[]{{"loft", &Draughtsman::loftOfSome},
                                             {"loft", &Draughtsman::loftOfSome},
                                             {"path", &Draughtsman::alongAPath},
                                             {"revolution", &Draughtsman::aboutAnAxis},
                                             {"open row", &Draughtsman::ofAnOpenRow}};
  struct Count {
    int made = 0, wrong = 0;
    std::map<std::string, int> refused{};
    double slowest = 0;  // seconds of work
    int slowestRound = 0;
  };
  std::map<std::string, Count> counts;
  int wrong = 0;
  for (int round = 0; round < rounds; ++round) {
    const auto& [name, make] = kinds[std::size_t(round) % std::size(kinds)];
    Count& count = counts[name];
    // Each round draws from a generator of its own, so its shape does not depend on the rounds
    // before.
    Draughtsman draws(seed * 1'000'003 + unsigned(round));
    const std::clock_t start = std::clock();
    SolidPtr solid;
    try {
      solid = (draws.*make)();
    } catch (const GeometryError& x) { ++count.refused[x.what()]; }
    const double took = double(std::clock() - start) / CLOCKS_PER_SEC;
    if (took > count.slowest) count.slowest = took, count.slowestRound = round;
    if (!solid) continue;
    ++count.made;
    const Outline box = solid->outline();
    std::vector<Mesh> skin;
    for (int f = 0; f < solid->faces(); ++f) skin.push_back(solid->mesh(f, distance(box.min, box.max) / 1000));
    for (int i = 0; i < 60; ++i) {
      const Vec p{draws.any(box.min.x, box.max.x), draws.any(box.min.y, box.max.y), draws.any(box.min.z, box.max.z)};
      const double times = winding(skin, p);
      // Meshes only approximate the faces, so a value within 0.05 of 0 or 1 passes. One failing
      // point is enough: the break below counts a solid as wrong only once.
      if (std::abs(times) < 0.05 || std::abs(times - 1) < 0.05) continue;
      std::printf("seed %u, round %d: %s goes %.3f times around (%g, %g, %g)\n", seed, round, name, times, p.x, p.y,
                  p.z);
      ++count.wrong, ++wrong;
      break;
    }
  }
  for (const auto& [name, count] : counts) {
    std::printf("%s: %d made, %d of them wrong; the slowest, round %d, took %.2f s\n", name.c_str(), count.made,
                count.wrong, count.slowestRound, count.slowest);
    for (const auto& [why, times] : count.refused) std::printf("  %d refused: %s\n", times, why.c_str());
  }
  // A refusal does not count against the run; a solid with a wrongly covered point does.
  return wrong > 0;
}
