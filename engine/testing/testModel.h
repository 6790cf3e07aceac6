// A small document to try the engine on: a level, a wall type, and short ways to make walls and doors.
#pragma once
#include <gtest/gtest.h>
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/families/FamilyInstance.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"
#include "runtime/storage/Archive.h"

namespace Vantrel::Engine {

inline CurvePtr line(const XYZ& start, const XYZ& end) { return geo::Curve::line(geo::toVec(start), geo::toVec(end)); }

// The application owns the document and has to be declared before it, since members are made in
// this order. SetUp commits the level and the wall type, so a test starts with both and opens its
// own transaction for more.
struct Model : testing::Test {
  TarsilApplication application;
  ADocument& document = application.newDocument();
  ElementId level, type;

  void SetUp() override {
    Transaction t(document, "template");
    t.start();
    level = make<Level>([](Level& l) { l.name = "Ground"; });
    type = make<WallType>([](WallType& w) {
      w.name = "Generic";
      w.layers = {{0.5, {}}, {0.25, {}}};
    });
    t.commit();
  }
  // Needs a started transaction. The element is filled in place, and only its id is handed on.
  template<class E> ElementId make(auto fill) {
    auto e = document.add<E>();
    fill(*e);
    return e->id();
  }
  // Runs along x from 0 to the length, at the given y, so walls with different y are parallel.
  ElementId wall(double length, double y = 0) {
    return make<VWall>([&](VWall& w) {
      w.axis = line(XYZ(0, y, 0), XYZ(length, y, 0));
      w.typeId = type;
      w.levelId = level;
    });
  }
  ElementId door(ElementId host, double along) {
    return make<FamilyInstance>([&](FamilyInstance& d) {
      d.hostId = host;
      d.along = along;
    });
  }
  // The id must belong to an element of this class, as the result of find is used unchecked.
  template<class E> const E& at(ElementId id) { return *document.find<E>(id); }
};

// All stored and derived state of a document, as text.
inline std::string picture(const ADocument& document) {
  Writer w;
  document.elements().each([&](const Element& e) {
    w.put(e.id());
    for (const Field& f : e.getRuntimeClass().fields) f.type->write(f.of(e), w);
    // Derived values go in beside the fields, so two pictures also differ where only a length,
    // width or location was computed differently.
    if (const auto* wall = cast<VWall>(&e)) w.put(wall->getLength() + wall->getWidth());
    if (const auto* door = cast<FamilyInstance>(&e)) w.put(door->getLocation());
  });
  return w.bytes();
}

}  // namespace Vantrel::Engine
