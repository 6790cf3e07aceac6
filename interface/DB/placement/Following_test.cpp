// One wall, column or beam goes elsewhere, and all else is as if the house had been drawn so.
#include <gtest/gtest.h>
#include <random>
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/views/View.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

struct Following : TestModel {
  const Ref<Creation::Document> make = document->get_Create();
  const Ref<WallType> glass = typeOf(WallKind::Curtain);

  Ref<WallType> typeOf(WallKind kind) {
    for (const Ref<WallType>& type : document->get_WallTypes())
      if (type->get_Kind() == kind) return type;
    throw std::runtime_error("there is none");
  }
  Ref<View> first3D() { return first<View3D>(); }
  Ref<Wall> draw(const XYZ& from, const XYZ& to, const Ref<Level>& on, double height, double offset = 0) {
    return make->NewWall(Line::get_Bound(from, to), wallType, on, height, offset, false, false);
  }
  void move(const Ref<Element>& e, const XYZ& by) {
    changed([&] { ElementTransformUtils::MoveElement(document, e->get_Id(), by); });
  }
  static double areaOf(const Ref<Architecture::Room>& room) { return room->get_Area(); }
};

// Outer walls go through three storeys, partitions stand on each.
TEST_F(Following, AFacadeThroughAllStoreysTakesThePartitionsOfEach) {
  const double w = wallType->get_Width();
  Ref<Wall> front;
  std::vector<Ref<Wall>> partitions;
  std::vector<Ref<Architecture::Room>> rooms;
  changed([&] {
    const XYZ corners[]{{0, 0, 0}, {40, 0, 0}, {40, 20, 0}, {0, 20, 0}};
    for (int i = 3; i >= 0; --i) front = draw(corners[i], corners[(i + 1) % 4], level, 30);
    for (const double height : {0.0, 10.0, 20.0}) {
      const Ref<Level> on = height > 0 ? make->NewLevel(height) : level;
      partitions.push_back(draw({15, 0, height}, {15, 20, height}, on, 10));
      for (const double x : {5.0, 30.0}) rooms.push_back(make->NewRoom(on, UV(x, 10)));
    }
  });
  const auto expect = [&](double y, double x) {
    for (std::size_t i = 0; i < rooms.size(); ++i)
      EXPECT_NEAR(areaOf(rooms[i]), ((i % 2 ? 40 - x : x) - w) * (20 - y - w), 1e-6)
          << y << ", " << x << ", room " << i;
  };
  expect(0, 15);
  for (const double by : {-1.0, 3.0}) {
    move(front, {0, by, 0});
    expect(by < 0 ? -1 : 2, 15);
  }
}

// Flats between party walls, each with a partition, straight or at a slant. Fronts and party walls are in one line or
// in pieces, all of brick or glass. One of all these is moved sideways: the others keep their directions, and no room
// opens.
class Flats {
public:
  Flats(Following& model, unsigned seed) : model_(model), random_(seed) {
    const double depth = 24 + upTo(9), turn = upTo(3) ? 0 : upTo(628) / 100.0;
    slant_ = upTo(2) ? 0 : (upTo(13) - 6) / 10.0, cos_ = std::cos(turn), sin_ = std::sin(turn);
    far_ = upTo(2) * 500;
    std::vector<double> party{0}, partitions;
    for (int i = 2 + upTo(3); i > 0; --i) {
      party.push_back(party.back() + 14 + upTo(10));
      partitions.push_back(upTo(2) && !partitions.empty() ? partitions.back() : 11 + upTo(int(depth) - 21));
    }
    const std::size_t n = partitions.size();
    for (const double y : {0.0, depth}) {
      if (upTo(2)) build({party[0], y}, {party[n], y});
      else
        for (std::size_t i = 0; i < n; ++i) build({party[i], y}, {party[i + 1], y});
    }
    for (std::size_t i = 0; i <= n; ++i) {
      const double split = partitions[std::min(n - 1, i - (i > 0 && upTo(2)))];
      if (upTo(2)) build({party[i], 0}, {party[i], depth});
      else build({party[i], 0}, {party[i], split}), build({party[i], split}, {party[i], depth});
    }
    for (std::size_t i = 0; i < n; ++i) {
      build({party[i], partitions[i]}, {party[i + 1], partitions[i]});
      for (const double y : {partitions[i] / 2, (partitions[i] + depth) / 2}) {
        const XYZ at = place({(party[i] + party[i + 1]) / 2, y});
        rooms_.push_back(model_.make->NewRoom(model_.level, UV(at.get_X(), at.get_Y())));
      }
    }
  }
  int upTo(int n) { return int(random_() % unsigned(n)); }
  const std::vector<Ref<Wall>>& walls() const { return walls_; }
  static XYZ wayOf(const Ref<Wall>& wall) {
    const auto line = as<LocationCurve>(wall->get_Location())->get_Curve();
    return (line->get_EndPoint(1) - line->get_EndPoint(0)).Normalize();
  }
  static XYZ middleOf(const Ref<Wall>& wall) {
    const auto line = as<LocationCurve>(wall->get_Location())->get_Curve();
    return (line->get_EndPoint(1) + line->get_EndPoint(0)) / 2;
  }
  std::vector<XYZ> ways() const {
    std::vector<XYZ> all;
    for (const Ref<Wall>& wall : walls_) all.push_back(wayOf(wall));
    return all;
  }
  bool areClosed() const {
    return std::ranges::all_of(rooms_, [](const auto& room) { return room->get_Area() > 20; });
  }
  std::string tell(const Ref<Wall>& moved, const XYZ& by) const {
    std::string text;
    for (const Ref<Wall>& wall : walls_) {
      const auto line = as<LocationCurve>(wall->get_Location())->get_Curve();
      text += std::string(line->get_EndPoint(0).ToString()) + " " + std::string(line->get_EndPoint(1).ToString()) +
              (wall->get_Width() > 0 ? " brick" : " glass") +
              (wall->get_Id() == moved->get_Id() ? " moved by " + std::string(by.ToString()) : "") + "\n";
    }
    for (const auto& room : rooms_) text += std::to_string(room->get_Area()) + " ";
    return text;
  }

private:
  XYZ place(const UV& p) const {
    const double x = p.get_U() + slant_ * p.get_V(), y = p.get_V();
    return {far_ + x * cos_ - y * sin_, x * sin_ + y * cos_, 0};
  }
  void build(UV from, UV to) {
    if (upTo(2)) std::swap(from, to);
    walls_.push_back(model_.make->NewWall(Line::get_Bound(place(from), place(to)),
                                          upTo(3) ? model_.wallType : model_.glass, model_.level, 10, 0, false, false));
  }

  Following& model_;
  std::mt19937 random_;
  double slant_ = 0, cos_ = 1, sin_ = 0, far_ = 0;
  std::vector<Ref<Wall>> walls_;
  std::vector<Ref<Architecture::Room>> rooms_;
};

TEST_F(Following, AWallMovedSidewaysLeavesOthersTheirDirections) {
  const char* const only = std::getenv("SEED");
  const char* const rounds = std::getenv("ROUNDS");
  const unsigned first = only ? unsigned(std::atoi(only)) : 0, last = only     ? first + 1
                                                                      : rounds ? 20 * unsigned(std::atoi(rounds))
                                                                               : 150;
  int wrong = 0;
  for (unsigned seed = first; seed < last; ++seed) {
    const std::size_t before = document->native().undoNames().size();
    const auto flats = changed([&] { return std::make_unique<Flats>(*this, seed); });
    ASSERT_TRUE(flats->areClosed()) << seed;
    const Ref<Wall> moved = flats->walls()[std::size_t(flats->upTo(int(flats->walls().size())))];
    const std::vector<XYZ> ways = flats->ways();
    const XYZ way = Flats::wayOf(moved), across(-way.get_Y(), way.get_X(), 0),
              by = across * ((flats->upTo(2) ? 1 : -1) * (0.2 + flats->upTo(28) / 10.0));
    const bool isLocked = flats->upTo(2);
    if (isLocked) {
      const XYZ middle = Flats::middleOf(moved), away = middle + across * 60;
      const auto grid = changed([&] {
        const auto made = make->NewGrid(Line::get_Bound(away - way * 9, away + way * 9));
        const auto both = New<ReferenceArray>();
        both->Append(New<Reference>(made)), both->Append(New<Reference>(moved));
        make->NewDimension(first3D(), Line::get_Bound(middle, away), both)->set_IsLocked(true);
        return made;
      });
      move(grid, by);
    } else move(moved, by);
    bool isRight = flats->areClosed();
    const std::vector<XYZ> now = flats->ways();
    for (std::size_t i = 0; i < ways.size(); ++i) isRight = isRight && now[i].IsAlmostEqualTo(ways[i]);
    if (!isRight)
      ADD_FAILURE() << "seed " << seed << (isLocked ? ", locked\n" : "\n") << flats->tell(moved, by), ++wrong;
    if (wrong > 5) break;
    while (document->native().undoNames().size() > before) ASSERT_TRUE(document->native().undo());
  }
}

}  // namespace
