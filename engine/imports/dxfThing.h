// What a DXF file is made of: things, each a list of values after numbers that say what they are.
#pragma once
#include <algorithm>
#include <charconv>
#include <cmath>
#include <string>
#include <vector>
#include "engine/imports/dxf.h"
#include "foundation/utf8.h"

namespace Vantrel::Engine {

inline double toNumber(const std::string& text) {
  double number = 0;
  const std::size_t start = std::min(text.find_first_not_of(" +"), text.size());
  std::from_chars(text.data() + start, text.data() + text.size(), number);
  return std::isfinite(number) ? number : 0;
}

inline int toInteger(double number) { return int(std::clamp(number, -1e9, 1e9)); }

struct DxfThing {
  struct Value {
    int code;
    std::string text;
  };
  std::string type;
  std::vector<Value> values;

  const std::string* find(int code) const {
    for (const Value& v : values)
      if (v.code == code) return &v.text;
    return nullptr;
  }
  std::string text(int code) const {
    const std::string* found = find(code);
    return found ? *found : std::string();
  }
  double number(int code, double otherwise = 0) const {
    const std::string* found = find(code);
    return found ? toNumber(*found) : otherwise;
  }
  geo::Vec point(int code) const { return {number(code), number(code + 10), number(code + 20)}; }
  geo::Vec normal() const {
    const geo::Vec n{number(210), number(220), number(230, 1)};
    return geo::length(n) > 1e-9 ? geo::unit(n) : geo::Vec{0, 0, 1};
  }
  std::vector<double> all(int code) const {
    std::vector<double> numbers;
    for (const Value& v : values)
      if (v.code == code) numbers.push_back(toNumber(v.text));
    return numbers;
  }
  std::vector<geo::Vec> points(int code) const {
    const std::vector<double> x = all(code), y = all(code + 10), z = all(code + 20);
    std::vector<geo::Vec> points;
    for (std::size_t i = 0; i < x.size() && i < y.size(); ++i) points.push_back({x[i], y[i], i < z.size() ? z[i] : 0});
    return points;
  }
};

// Flat things stand on a plane that follows from its normal.
inline geo::Trf planeOf(const DxfThing& t) {
  const geo::Vec z = t.normal();
  const bool isNearlyUp = std::abs(z.x) < 1.0 / 64 && std::abs(z.y) < 1.0 / 64;
  const geo::Vec x = geo::unit(geo::cross(isNearlyUp ? geo::Vec{0, 1, 0} : geo::Vec{0, 0, 1}, z));
  return {x, geo::cross(z, x), z, {}};
}

inline std::string toUtf8(const std::string& text) {  // of an old program
  if (isUtf8(text)) return text;
  std::string made;
  for (const unsigned char c : text)
    if (c < 128) made += char(c);
    else made.append(1, char(0xC0 | c >> 6)).append(1, char(0x80 | (c & 63)));
  return made;
}

// Of any length: a drawing in miles is full of short ones.
inline geo::Curve lineBetween(geo::Vec a, geo::Vec b) {
  return geo::Curve::unboundLine(a, b - a).bound(0, geo::distance(a, b));
}

// The lines between corners. Each may be an arc: its bulge is the tangent of a quarter of its angle.
std::vector<geo::Curve> sidesOf(const std::vector<std::pair<geo::Vec, double>>& corners, bool closed,
                                const geo::Trf& plane);

std::vector<DxfDrawing::Text> readDxfTexts(const DxfThing& t);  // TEXT, ATTRIB and MTEXT
struct DxfHatch {
  bool isSolid = false;
  std::vector<geo::Curve> border;  // one ring after the other
  std::vector<geo::Curve> lines;   // of its pattern
};
DxfHatch readDxfHatch(const DxfThing& t, std::size_t mostLines);  // fewer lines where there were more

}  // namespace Vantrel::Engine
