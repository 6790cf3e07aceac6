// Texts of DXF files. Signs in them say how letters look; what is said survives, as plain text.
#include "engine/imports/dxfThing.h"
#include "foundation/utf8.h"

namespace Vantrel::Engine {

using geo::Trf, geo::Vec;

static void appendLetter(std::string& text, const std::string& hex) {  // four digits
  unsigned letter = '?';
  std::from_chars(hex.data(), hex.data() + hex.size(), letter, 16);
  if (letter < 0x80) text += char(letter);
  else if (letter < 0x800) text.append(1, char(0xC0 | letter >> 6)).append(1, char(0x80 | (letter & 63)));
  else if (letter < 0xD800 || letter > 0xDFFF)
    text.append(1, char(0xE0 | letter >> 12))
        .append(1, char(0x80 | (letter >> 6 & 63)))
        .append(1, char(0x80 | (letter & 63)));
}

// Signs that both kinds of texts know: %%d is a degree, \U+00D8 a letter by its number.
static std::string withLetters(const std::string& from) {
  std::string text;
  for (std::size_t i = 0; i < from.size(); ++i) {
    const std::string_view rest = std::string_view(from).substr(i);
    if (rest.starts_with("%%") && rest.size() > 2) {
      const char sign = char(std::tolower(rest[2]));
      if (sign == 'd') text += "\u00B0";
      else if (sign == 'p') text += "\u00B1";
      else if (sign == 'c') text += "\u2300";
      else if (sign == '%') text += '%';  // others begin and end lines above or below
      i += 2;
    } else if (rest.starts_with("\\U+") && rest.size() >= 7) {
      appendLetter(text, from.substr(i + 3, 4));
      i += 6;
    } else text += from[i];
  }
  return text;
}

// "{\fArial|b1;Wide} \H2x;high\Pnext": letters in braces look alike, signs begin with a backslash, and those with
// values end with a semicolon.
static std::vector<std::string> linesOf(const std::string& from) {
  std::vector<std::string> lines{""};
  for (std::size_t i = 0; i < from.size(); ++i) {
    const char c = from[i];
    if (c == '{' || c == '}') continue;
    if (c != '\\' || i + 1 == from.size()) {
      lines.back() += c;
      continue;
    }
    const char sign = from[++i];
    if (sign == 'P' || sign == 'X') lines.emplace_back();
    else if (sign == '~') lines.back() += ' ';
    else if (sign == '\\' || sign == '{' || sign == '}') lines.back() += sign;
    else if (std::string_view("AaCcFfHhQqTtWwp").find(sign) != std::string_view::npos) i = from.find(';', i);
    else if (sign == 'S') {  // one above the other
      const std::size_t end = std::min(from.find(';', i), from.size());
      for (++i; i < end; ++i) lines.back() += from[i] == '^' || from[i] == '#' ? '/' : from[i];
    }
    if (i == std::string::npos) break;
  }
  return lines;
}

static std::vector<DxfDrawing::Text> paragraph(const DxfThing& t) {
  std::string all;
  for (const DxfThing::Value& v : t.values)
    if (v.code == 3 || v.code == 1) all += v.text;
  const double angle = t.number(50), height = t.number(40);  // the angle is no number of degrees here
  const Vec way = t.find(11) ? t.point(11) : planeOf(t).vector({std::cos(angle), std::sin(angle), 0});
  if (geo::length(way) < 1e-9) return {};
  const Vec right = geo::unit(way) * height, up = geo::cross(t.normal(), right);
  const int anchor = std::clamp(toInteger(t.number(71, 1)), 1, 9) - 1;  // from the upper left corner, row by row
  const double step = 5.0 / 3 * t.number(44, 1);
  const std::vector<std::string> lines = linesOf(withLetters(toUtf8(all)));
  double base = (1 + step * double(lines.size() - 1)) * (anchor / 3) / 2 - 1;  // of the first line, above the point
  std::vector<DxfDrawing::Text> texts;
  for (const std::string& line : lines) {
    texts.push_back({line, t.point(10) + up * base, right, up, anchor % 3 / 2.0});
    base -= step;
  }
  return texts;
}

static DxfDrawing::Text singleLine(const DxfThing& t) {
  enum { Start, Middle, End, Aligned, Center, Fitted };  // Center: of its height, too
  const Trf plane = planeOf(t);
  const double angle = t.number(50) * geo::kPi / 180, height = t.number(40);
  const int across = toInteger(t.number(72)), upwards = toInteger(t.number(73));
  const Vec right = plane.vector({std::cos(angle), std::sin(angle), 0}) * height;
  const Vec up = plane.vector({-std::sin(angle), std::cos(angle), 0}) * height;
  const bool isAligned = t.find(11) && (across == Middle || across == End || across == Center || upwards != 0);
  const double below = across == Center || upwards == 2 ? 0.5 : upwards == 3 ? 1 : 0;  // the point, as it is given
  return {withLetters(toUtf8(t.text(1))), plane.point(t.point(isAligned ? 11 : 10)) - up * below, right, up,
          across == Middle || across == Center ? 0.5
          : across == End                      ? 1.0
                                               : 0.0};
}

std::vector<DxfDrawing::Text> readDxfTexts(const DxfThing& t) {
  constexpr int kInvisible = 1;
  if (t.type == "ATTRIB" && toInteger(t.number(70)) & kInvisible) return {};
  std::vector<DxfDrawing::Text> texts = t.type == "MTEXT" ? paragraph(t) : std::vector{singleLine(t)};
  std::erase_if(texts, [](const DxfDrawing::Text& text) { return text.text.empty() || geo::length(text.up) < 1e-9; });
  return texts;
}

}  // namespace Vantrel::Engine
