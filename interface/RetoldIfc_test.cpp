// A house is the same house, however its file tells it: turned or moved, in any order, with shapes that are shared,
// given by faces or by triangles, without axes, joints, types or materials. What our exporter has written is told again
// so, and must come in as the same walls, slabs, doors and rooms.
//   IFC="a.ifc b.ifc" interface_tests --gtest_filter='RetoldIfc*'   the same of these files
#include "interface/testing/retoldIfc.h"
#include <iostream>
#include <numeric>
#include <random>
#include <sstream>
#include "engine/document/names.h"
#include "engine/families/FamilyInstance.h"
#include "engine/geometry/region.h"
#include "engine/ifcexchange/store/stepText.h"
#include "engine/ifcfile/faces.h"
#include "engine/roofs/Roof.h"
#include "engine/rooms/RoomElem.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"
#include "interface/DB/categories/Category.h"
#include "interface/testing/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using eng::geo::Vec;

namespace {

// The records of a file, which can be changed.
class Told {
  // The highest number in use. add() counts on from it, so a new record never takes the number of
  // an old one.
  int last_ = 0;
public:
  // The values are kept as they are written, with their quotes, number signs and parentheses. So a
  // text compares as "'Body'", a value that is not given as "$", and a reference as "#12".
  struct Record {
    std::string entity;
    std::vector<std::string> values;
  };
  std::map<int, Record> records;
  std::string header;

  explicit Told(const std::string& path) {
    std::ifstream in(path);
    const std::string text(std::istreambuf_iterator<char>(in), {});
    std::size_t at = text.find("DATA;") + 5;
    header = text.substr(0, at);
    std::string record;
    for (bool isText = false; at < text.size(); ++at) {
      if (!isText && text.compare(at, 2, "/*") == 0) at = text.find("*/", at) + 2;
      const bool isAnyLetter = isText && text.compare(at, 3, "\\S\\") == 0;
      if (isAnyLetter) record += text.substr(at, 3), at += 3;
      const char c = text[at];
      // An apostrophe within a text is written twice and switches this off and on again, so the
      // semicolon in 'it''s; so' is still part of the text.
      if (c == '\'' && !isAnyLetter) isText = !isText;
      if (isText || !std::isspace(static_cast<unsigned char>(c))) record += c;
      if (isText || c != ';') continue;
      if (record[0] != '#') break;
      // In #12=IFCWALL('a',$); the = is at 3 and the ( at 11, which gives the number 12, the 7
      // letters of IFCWALL and the list ('a',$) without its semicolon.
      const std::size_t is = record.find('='), open = record.find('(');
      const int number = std::stoi(record.substr(1));
      Record& own = records[number];
      last_ = std::max(last_, number);
      own.entity = record.substr(is + 1, open - is - 1);
      const std::string list = record.substr(open, record.size() - 1 - open);
      for (eng::StepValues values(list); !values.atEnd();) own.values.emplace_back(values.next());
      record.clear();
    }
  }
  // Gives back the reference to the new record, ready to be a value of another one. The new number
  // is the highest, so a loop over the records that adds some would come to these too.
  std::string add(const std::string& entity, std::vector<std::string> values) {
    records[++last_] = {entity, std::move(values)};
    return "#" + std::to_string(last_);
  }
  void remove(const std::string& entity) {
    std::erase_if(records, [&](const auto& r) { return r.second.entity == entity; });
  }
  // With other numbers, where these are shuffled.
  void write(const std::string& path, bool isShuffled = false) const {
    // Records are numbered from 1 in the order in which they are written, so 0 stays free for
    // references to what is gone. The seed is fixed, so that a file is shuffled alike each time.
    std::vector<int> order;
    for (const auto& [number, record] : records) order.push_back(number);
    if (isShuffled) std::ranges::shuffle(order, std::mt19937(7));
    std::map<int, std::string> numbers;
    for (std::size_t i = 0; i < order.size(); ++i) numbers[order[i]] = std::to_string(i + 1);
    // Works on the raw value, so that references within nested lists are found as well. With 12
    // now being 3, (#12,'#12') becomes (#3,'#12'): texts are left alone.
    const auto renumbered = [&](const std::string& value) {
      std::string out;
      bool isText = false;
      for (std::size_t i = 0; i < value.size(); ++i) {
        out += value[i];
        if (value[i] == '\'') isText = !isText;
        if (isText || value[i] != '#') continue;
        std::size_t end = i + 1;
        while (end < value.size() && std::isdigit(static_cast<unsigned char>(value[end]))) ++end;
        const auto known = numbers.find(std::stoi(value.substr(i + 1, end - i - 1)));
        out += known == numbers.end() ? "0" : known->second;  // it is gone
        i = end - 1;
      }
      return out;
    };
    std::ofstream out(path);
    out << header << "\n";
    for (const int number : order) {
      const Record& r = records.at(number);
      out << "#" << numbers.at(number) << "=" << r.entity << "(";
      for (std::size_t i = 0; i < r.values.size(); ++i) out << (i ? "," : "") << renumbered(r.values[i]);
      out << ");\n";
    }
    out << "ENDSEC;\nEND-ISO-10303-21;\n";
  }

  // An empty list comes out as a lone ")". forgetAxes() avoids it, and moveAxes() finds by it the
  // relations that have nothing left.
  static std::string listOf(const std::vector<std::string>& all) {
    std::string list;
    for (const std::string& one : all) list += (list.empty() ? "(" : ",") + one;
    return list + ")";
  }
  static std::string number(double x) {
    std::string text;
    eng::addStepReal(text, x);
    return text;
  }
  std::string point(Vec p) { return add("IFCCARTESIANPOINT", {listOf({number(p.x), number(p.y), number(p.z)})}); }
};

// --- ways of telling the same

void turn(Told& file) {
  const std::string up = file.add("IFCDIRECTION", {"(0.,0.,1.)"}),
                    along = file.add("IFCDIRECTION",
                                     {Told::listOf({Told::number(std::cos(0.3)), Told::number(std::sin(0.3)), "0."})}),
                    turned = file.add("IFCAXIS2PLACEMENT3D", {file.point({150, -80, 0}), up, along}),
                    whole = file.add("IFCLOCALPLACEMENT", {"$", turned});
  // Only placements that stand on nothing are put on the new one; the others follow through these.
  // The new one is left out, as it would stand on itself.
  for (auto& [number, record] : file.records)
    if (record.entity == "IFCLOCALPLACEMENT" && record.values[0] == "$" && "#" + std::to_string(number) != whole)
      record.values[0] = whole;
}

bool isBody(const Told::Record& r) { return r.entity == "IFCSHAPEREPRESENTATION" && r.values[1] == "'Body'"; }

void share(Told& file) {
  // Both the axes of the map and the operator lie at the origin, with a scale of 1, so the shape
  // stays where it was.
  const std::string origin = file.point({}), axes = file.add("IFCAXIS2PLACEMENT3D", {origin, "$", "$"}),
                    there = file.add("IFCCARTESIANTRANSFORMATIONOPERATOR3D", {"$", "$", origin, "1.", "$"});
  // The numbers are gathered first. The copies added below are bodies too, with higher numbers,
  // and a loop over the records would copy these again without end.
  std::vector<int> bodies;
  for (const auto& [number, record] : file.records)
    if (isBody(record)) bodies.push_back(number);
  for (const int number : bodies) {
    const Told::Record was = file.records.at(number);
    // The body itself moves to a new number, and the old one now shows it through the map. What
    // refers to the old number needs no change.
    const std::string shown = file.add(was.entity, was.values), map = file.add("IFCREPRESENTATIONMAP", {axes, shown});
    file.records.at(number).values = {was.values[0], was.values[1], "'MappedRepresentation'",
                                      "(" + file.add("IFCMAPPEDITEM", {map, there}) + ")"};
  }
}

void forgetAxes(Told& file) {
  std::set<std::string> axes;
  for (const auto& [number, record] : file.records)
    if (record.entity == "IFCSHAPEREPRESENTATION" && record.values[1] == "'Axis'")
      axes.insert("#" + std::to_string(number));
  for (auto& [number, record] : file.records)
    if (record.entity == "IFCPRODUCTDEFINITIONSHAPE") {
      std::vector<std::string> left;
      for (eng::StepValues all(record.values[2]); !all.atEnd();)
        if (const std::string one(all.next()); !axes.contains(one)) left.push_back(one);
      if (!left.empty()) record.values[2] = Told::listOf(left);
    }
}

// By their faces, each in its own axes. What is round stays as it is: faces are flat.
void showFaces(Told& file, const std::string& path, bool areTriangles) {
  eng::IFCFileOwner loaded;
  if (!loaded.load(path)) throw std::runtime_error("It cannot be read.");
  eng::IFCSource from(loaded);
  // The same depth, once as the file has it and once in feet, gives the units of the file: 3048
  // against 10 makes 304.8 for millimetres. Without an extruded solid it stays 1.
  double scale = 1;  // of a foot
  for (const eng::IFCAnyHandle& solid : from.all("IfcExtrudedAreaSolid"))
    scale = loaded.getNumbers(solid, "Depth").at(0) / *from.lengthOf(solid, "Depth");
  std::map<std::string, eng::IFCAnyHandle> products;
  for (const eng::IFCAnyHandle& p : from.all("IfcProduct")) products[from.textOf(p, "GlobalId")] = p;
  // Writes one closed solid and gives back its reference. Corners with exactly the same
  // coordinates share one point within it, so that neighbouring faces meet in the same records.
  const auto addFaces = [&](std::span<const eng::IFCFace> faces, const eng::geo::Trf& toFile) {
    std::map<std::array<double, 3>, std::string> points;
    std::vector<std::string> written;
    const auto add = [&](const eng::IFCFace& face) {
      std::vector<std::string> bounds;
      for (const std::vector<Vec>& loop : face) {
        std::vector<std::string> corners;
        for (const Vec corner : loop) {
          const Vec p = toFile.point(corner) * scale;
          std::string& known = points[{p.x, p.y, p.z}];
          if (known.empty()) known = file.point(p);
          corners.push_back(known);
        }
        bounds.push_back(file.add(bounds.empty() ? "IFCFACEOUTERBOUND" : "IFCFACEBOUND",
                                  {file.add("IFCPOLYLOOP", {Told::listOf(corners)}), ".T."}));
      }
      written.push_back(file.add("IFCFACE", {Told::listOf(bounds)}));
    };
    for (const eng::IFCFace& face : faces) {
      if (!areTriangles) {
        add(face);
        continue;
      }
      // The face is laid flat in its own plane to be cut up. The indices run on through all of its
      // loops and are the same in corners and drawn, so a triangle gets its points in space as
      // they were, not computed back from the plane.
      const eng::geo::Frame plane = eng::geo::Frame::onNormal(face[0][0], eng::areaVector(face));
      std::vector<Vec> corners;
      std::vector<eng::geo::Vec2> drawn;
      std::vector<std::vector<int>> rings;
      for (const std::vector<Vec>& loop : face) {
        rings.emplace_back();
        for (const Vec p : loop)
          rings.back().push_back(int(corners.size())), corners.push_back(p), drawn.push_back(plane.in(p));
      }
      for (const auto& [a, b, c] : eng::geo::triangulate(drawn, rings))
        add({{corners[std::size_t(a)], corners[std::size_t(b)], corners[std::size_t(c)]}});
    }
    return file.add("IFCFACETEDBREP", {file.add("IFCCLOSEDSHELL", {Told::listOf(written)})});
  };
  std::vector<int> shapes;
  for (const auto& [number, record] : file.records)
    if (products.contains(eng::fromStepText(record.values.empty() ? "" : record.values[0])) && record.values.size() > 6)
      shapes.push_back(number);
  for (const int number : shapes) {
    const Told::Record product = file.records.at(number);
    const eng::IFCAnyHandle own = products.at(eng::fromStepText(product.values[0]));
    const eng::IFCBody body = from.getCutBody(own);
    const auto isRound = [](const eng::IFCSweep& s) {
      return std::ranges::any_of(s.loops, [](const auto& loop) {
        return std::ranges::any_of(loop, [](const auto& c) { return c.kind() != eng::geo::Curve::Kind::line; });
      });
    };
    // A product is told anew as a whole or not at all: one round sweep or one turned shell among
    // its parts is enough to leave it as it was.
    if (body.faces.empty() || !body.isKnown || body.isCombined || std::ranges::any_of(body.sweeps, isRound) ||
        std::ranges::any_of(body.shells, [](const auto& s) { return s.turn.has_value(); }))
      continue;
    // The faces are in the model, but the placement of the product stays in the file and will be
    // applied again, so it is taken off here.
    const eng::geo::Trf toFile = *from.getPlace(own).inverse();
    std::vector<std::string> items;
    for (const eng::IFCSweep& sweep : body.sweeps) {
      std::vector<eng::IFCFace> faces;
      addSweep(faces, sweep);
      items.push_back(addFaces(faces, toFile));
    }
    for (const eng::IFCBody::Shell& shell : body.shells)
      items.push_back(addFaces(std::span(body.faces).subspan(shell.first, shell.last - shell.first), toFile));
    const int shape = std::stoi(product.values[6].substr(1));
    for (eng::StepValues all(file.records.at(shape).values[2]); !all.atEnd();)
      if (Told::Record& shown = file.records.at(std::stoi(std::string(all.next()).substr(1))); isBody(shown))
        shown.values[2] = "'Brep'", shown.values[3] = Told::listOf(items);
  }
}

// The lines of walls along their faces on one side, so that they meet elsewhere; or in their middles, and longer or
// shorter than they are by some millimetres or centimetres.
void moveAxes(Told& file, const std::string& path, int side, std::initializer_list<double> slips) {
  // Reads the lines as they are, works out the new ones, and writes these with new offsets of the
  // layers, so that the walls themselves stay in place. With side 1 the new line is on the left
  // face, with -1 on the right one and with 0 in the middle.
  eng::IFCFileOwner loaded;
  if (!loaded.load(path)) throw std::runtime_error("It cannot be read.");
  eng::IFCSource from(loaded);
  struct Axis {
    Vec from, to, aside;  // in the model
    Vec endAt(int end) const { return end ? to : from; }
  };
  std::map<std::string, Axis> axes;  // by global ids
  for (const eng::IFCAnyHandle& wall : from.all("IfcWall")) {
    const std::vector<eng::geo::Curve> drawn = from.getAxis(wall);
    const eng::IFCAnyHandle use = from.getMaterial(wall);
    if (drawn.size() != 1 || drawn[0].kind() != eng::geo::Curve::Kind::line) continue;
    if (!loaded.isA(use, "IfcMaterialLayerSetUsage")) continue;
    const Vec way = unit(drawn[0].to() - drawn[0].from()), left{-way.y, way.x, 0};
    // The layers begin at the offset and go to the left or to the right. With an offset of -0.375
    // and a width of 0.75 to the left, the middle is at 0 and the left face at 0.375.
    const double width = from.getThickness(loaded.getHandle(use, "ForLayerSet")),
                 start = *from.lengthOf(use, "OffsetFromReferenceLine"),
                 middle = start + (from.literalOf(use, "DirectionSense") == "POSITIVE" ? width : -width) / 2;
    axes[from.textOf(wall, "GlobalId")] = {drawn[0].from(), drawn[0].to(), left * (middle + side * width / 2)};
  }
  const auto isNear = [](Vec a, Vec b) { return std::hypot(a.x - b.x, a.y - b.y) < 0.05; };
  std::map<std::string, Axis> moved;
  auto slip = slips.begin();
  for (const auto& [id, own] : axes) {
    Axis& now = moved[id] = {own.from + own.aside, own.to + own.aside, own.aside};
    const Vec way = unit(own.to - own.from);
    for (const int end : {0, 1}) {
      Vec& at = end ? now.to : now.from;
      for (const auto& [other, its] : axes) {  // at which it ends, or with which it makes a corner
        const Vec along = unit(its.to - its.from), to = own.endAt(end) - its.from;
        const double turn = cross(way, along).z, beside = cross(along, to).z;
        // turn is the sine of the angle between the two. Below 0.1, under 6 degrees, they are
        // taken as parallel, since the division below would carry the end far away. Walls that
        // begin at another height do not count.
        if (other == id || std::abs(turn) < 0.1 || std::abs(to.z) > 0.01) continue;
        const bool isOn = std::abs(beside) < 0.05 && dot(along, to) > -0.05 &&
                          dot(along, to) < distance(its.from, its.to) + 0.05;
        // Slides the end along its own wall to the new line of the other. A wall along x whose end
        // is now at (10, 0.375) meets one along y whose line went from x 10 to 9.625: turn is 1,
        // the cross product -0.375, and the end comes to 9.625.
        if (isOn || isNear(own.endAt(end), its.from) || isNear(own.endAt(end), its.to))
          at = at + way * (cross(its.from + its.aside - at, along).z / turn);
      }
      // The slips are in millimetres along the wall, so a positive one makes it shorter at its
      // beginning and longer at its end. They are handed out end by end and start over after the
      // last.
      if (slips.size() > 0 && axes.size() > 1) {  // who stands alone misses nobody
        at = at + way * *slip / 304.8;
        if (++slip == slips.end()) slip = slips.begin();
      }
    }
  }
  double scale = 1;  // of a foot
  for (const eng::IFCAnyHandle& solid : from.all("IfcExtrudedAreaSolid"))
    scale = loaded.getNumbers(solid, "Depth").at(0) / *from.lengthOf(solid, "Depth");
  std::map<std::string, std::string> uses;
  for (const auto& [number, record] : file.records)
    if (record.entity == "IFCRELASSOCIATESMATERIAL")
      for (eng::StepValues all(record.values[4]); !all.atEnd();) uses[std::string(all.next())] = record.values[5];
  std::vector<std::pair<int, Told::Record>> walls;
  for (const auto& [number, record] : file.records)
    if (record.entity.starts_with("IFCWALL") && record.values.size() == 8) walls.emplace_back(number, record);
  for (const auto& [number, record] : walls) {
    const std::string id = eng::fromStepText(record.values[0]);
    const auto axis = moved.find(id);
    if (axis == moved.end() || record.values[6] == "$") continue;
    eng::IFCAnyHandle own;
    for (const eng::IFCAnyHandle& wall : from.all("IfcWall"))
      if (from.textOf(wall, "GlobalId") == id) own = wall;
    const eng::geo::Trf toFile = *from.getPlace(own).inverse();
    std::vector<std::string> points;
    for (const Vec p : {axis->second.from, axis->second.to}) {
      const Vec at = toFile.point(p) * scale;
      points.push_back(file.add("IFCCARTESIANPOINT", {Told::listOf({Told::number(at.x), Told::number(at.y)})}));
    }
    const std::string line = file.add("IFCPOLYLINE", {Told::listOf(points)});
    for (eng::StepValues all(file.records.at(std::stoi(record.values[6].substr(1))).values[2]); !all.atEnd();)
      if (Told::Record& shown = file.records.at(std::stoi(std::string(all.next()).substr(1)));
          shown.values[1] == "'Axis'")
        shown.values[3] = "(" + line + ")";
    // Each has a use of its layers of its own, since it begins elsewhere.
    Told::Record use = file.records.at(std::stoi(uses.at("#" + std::to_string(number)).substr(1)));
    const Vec way = unit(axis->second.to - axis->second.from), left{-way.y, way.x, 0};
    // The layers must stay while the line moves, so the offset loses what the line has gained. An
    // offset of -0.375 and a move of 0.375 to the left make -0.75: layers 0.75 wide now end at the
    // line.
    use.values[3] = Told::number(
        (*from.lengthOf(from.getMaterial(own), "OffsetFromReferenceLine") - dot(axis->second.aside, left)) * scale);
    const std::string told = file.add(use.entity, use.values);
    // The wall leaves the relations it was in before it gets its own, or it would have two
    // materials. A relation may be left with an empty list by this; those are taken out at the
    // end.
    for (auto& [relation, r] : file.records)
      if (r.entity == "IFCRELASSOCIATESMATERIAL") {
        std::vector<std::string> others;
        for (eng::StepValues all(r.values[4]); !all.atEnd();)
          if (const std::string one(all.next()); one != "#" + std::to_string(number)) others.push_back(one);
        r.values[4] = Told::listOf(others);
      }
    file.add("IFCRELASSOCIATESMATERIAL",
             {"'" + id.substr(0, 21) + "$'", "$", "$", "$", "(#" + std::to_string(number) + ")", told});
  }
  std::erase_if(file.records, [](const auto& r) {
    return r.second.entity == "IFCRELASSOCIATESMATERIAL" && r.second.values[4] == ")";
  });
}

struct Telling {
  const char* name;
  void (*tell)(Told& file, const std::string& path);
  bool isShuffled = false;
  bool showsLengths = true;  // of beams that others cut
};
const Telling kTellings[] = {
    // every third of them is tried together
    {"by faces", [](Told& file, const std::string& path) { showFaces(file, path, false); }},
    {"by triangles", [](Told& file, const std::string& path) { showFaces(file, path, true); }},
    {"with shared shapes", [](Told& file, const std::string&) { share(file); }},
    {"without joints", [](Told& file, const std::string&) { file.remove("IFCRELCONNECTSPATHELEMENTS"); }},
    {"turned and moved", [](Told& file, const std::string&) { turn(file); }},
    {"without axes", [](Told& file, const std::string&) { forgetAxes(file); }, false, false},
    {"without types", [](Told& file, const std::string&) { file.remove("IFCRELDEFINESBYTYPE"); }},
    {"in another order", [](Told&, const std::string&) {}, true},
    {"without materials", [](Told& file, const std::string&) { file.remove("IFCRELASSOCIATESMATERIAL"); }},
    {"with axes along their left faces", [](Told& file, const std::string& path) { moveAxes(file, path, 1, {}); }},
    {"with axes along their right faces", [](Told& file, const std::string& path) { moveAxes(file, path, -1, {}); }},
    {"with axes that miss each other",
     [](Told& file, const std::string& path) {
       moveAxes(file, path, 0, {15, -20, 0, 18, -16, 20, 7});
     }},
};

// --- what becomes of it

// Of each kind of thing, how large they are, in ascending order.
std::map<std::string, std::vector<double>> look(const eng::ADocument& model) {
  std::map<std::string, std::vector<double>> all;
  model.elements().each([&](const eng::Element& e) {
    if (const auto* wall = eng::cast<eng::VWall>(&e))
      all["walls"].push_back(wall->getVolume()), all["heights of walls"].push_back(wall->height);
    if (const auto* slab = eng::cast<eng::Slab>(&e))
      all[eng::cast<eng::Roof>(&e) ? "roofs" : "floors and ceilings"].push_back(slab->getVolume());
    if (const auto* room = eng::cast<eng::RoomElem>(&e)) all["rooms"].push_back(room->getArea());
    if (const auto* piece = eng::cast<eng::FamilyInstance>(&e)) {
      const std::string kind(wrap<Element>(&e)->get_Category()->get_Name());
      all["pieces: " + kind].push_back(piece->getVolume());
      if (const std::optional<double> length = piece->getLength()) all["lengths of " + kind].push_back(*length);
    }
  });
  // Elements may come in another order from another file, so only sorted sizes can be compared one
  // by one.
  for (auto& [kind, sizes] : all) std::ranges::sort(sizes);
  // Which of two walls goes through their corner is seen in their axes alone.
  if (std::vector<double>& walls = all["walls"]; !walls.empty())
    std::ranges::fill(walls, std::accumulate(walls.begin(), walls.end(), 0.0) / double(walls.size()));
  // The mean keeps the number and the sum of the walls: 30 and 10 become 20 and 20, as do 29 and
  // 11.
  return all;
}

}  // namespace

// Measures the file once, then tells it in each way chosen, opens that and compares. An empty
// result means the house stayed the same. The file itself is only read, but its folder must be
// writable, as the retold one is put beside it.
std::vector<std::string> Vantrel::Tarsil::changedWhenRetold(const Ref<ApplicationServices::Application>& application,
                                                            const std::string& path, std::optional<int> number) {
  // Used both as a fixed allowance and as a share of the size: 0.002 for a size of 0, and 0.202
  // for one of 100.
  constexpr double kSome = 0.002;
  const auto open = [&](const std::string& file) {
    const Ref<Document> document = application->OpenIFCDocument(file);
    auto seen = look(document->native());
    document->Close(false);
    return seen;
  };
  const auto before = open(path);
  const std::string retold = path.substr(0, path.rfind('.')) + " retold.ifc";
  std::vector<std::string> changes;
  // A part of a name picks the ways: WAY=faces takes those by faces and along the left and the
  // right faces. The retold file is then kept.
  const char* const only = std::getenv("WAY");
  for (const Telling& way : kTellings) {
    // With a number, and rounds(1) being 1, a third of the table is tried: 0 takes the ways at 0,
    // 3, 6 and 9, and 1 those at 2, 5, 8 and 11. A way put in between moves those after it to
    // other groups.
    if (number && Vantrel::rounds(1) == 1 && (&way - kTellings + *number) % 3 != 0) continue;
    if (only && std::string_view(way.name).find(only) == std::string_view::npos) continue;
    // Read anew each time, so that the changes of several ways do not add up.
    Told file(path);
    way.tell(file, path);
    file.write(retold, way.isShuffled);
    auto now = open(retold);
    const auto tell = [&](const std::string& kind, const std::string& what) {
      changes.push_back(std::string(way.name) + ", " + kind + ": " + what);
    };
    for (const auto& [kind, sizes] : before) {
      // Takes the sizes out of now, so that what is left there afterwards are kinds that were not
      // there before. It has to come before the lengths are passed over, or these could be told as
      // new.
      const std::vector<double> own = std::exchange(now[kind], {});
      if (!way.showsLengths && kind.starts_with("lengths")) continue;
      if (own.size() != sizes.size()) {
        tell(kind, std::to_string(own.size()) + " in place of " + std::to_string(sizes.size()));
        continue;
      }
      for (std::size_t i = 0; i < sizes.size(); ++i)
        if (std::abs(own[i] - sizes[i]) > kSome * (1 + sizes[i])) {
          // One difference for each kind is enough: in sorted lists a single changed size can
          // shift many others.
          tell(kind, std::to_string(own[i]) + " in place of " + std::to_string(sizes[i]));
          break;
        }
    }
    for (const auto& [kind, sizes] : now)
      if (!sizes.empty()) tell(kind, std::to_string(sizes.size()) + " in place of none");
  }
  if (!only) std::filesystem::remove(retold);
  return changes;
}

struct RetoldIfc : TestModel {};
TEST_F(RetoldIfc, FilesAtHand) {
  const char* const files = std::getenv("IFC");
  if (!files) GTEST_SKIP() << "none is named";
  std::istringstream all(files);
  // The number of the process keeps runs at the same time out of each other's folder.
  const std::string folder = testing::TempDir() + "retold" + std::to_string(getpid()) + "/";
  std::filesystem::create_directories(folder);
  for (std::string file; all >> file;) {
    // The retold file is written beside the one it comes from, so a copy keeps the folder of the
    // original as it is.
    std::filesystem::copy_file(file, folder + "file.ifc", std::filesystem::copy_options::overwrite_existing);
    for (const std::string& change : changedWhenRetold(application, folder + "file.ifc"))
      ADD_FAILURE() << file << " " << change;
  }
}
