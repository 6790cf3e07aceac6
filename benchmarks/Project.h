// A project from the usual template, and short ways to build houses in it as add-ins do.
#pragma once
#include "benchmarks/ratios.h"
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/files/library.h"
#include "engine/views/ViewKinds.h"
#include "interface/core/Call.h"
#include "interface/core/exports.h"
#include "interface/Creation/Document.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/transactions/Transaction.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/DB/walls/Wall.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Structure::StructuralType;
using Utils = ElementTransformUtils;

// Opens a new document from the default template and pairs the engine's model with the interface's
// handles to the same document, so that callers can use either. Whatever alters the model goes
// through change(), which wraps it in a transaction and returns its time. The short makers note
// each new element in chosen, and group() replaces the members there by their group, so chosen
// holds what is to be moved as a whole. The makers open no transaction themselves and belong
// inside change().
struct Project {
  eng::ADocument& model;
  // The members below are initialised from those above them, so their order must stay: model,
  // document, create.
  const Ref<Document> document = Document::of(model);
  const Ref<Creation::Document> create = document->get_Create();
  // The template must bring exactly one level and one floor plan for these two to be unambiguous.
  const Ref<Level> level = wrap<Level>(model.only<eng::Level>());
  const Ref<ViewPlan> plan = wrap<ViewPlan>(model.only<eng::DBViewPlan>());
  Ref<FamilySymbol> door, chair;
  std::vector<ElementId> chosen{};  // what is moved

  // A commit that fails does not stop the run: it is printed and counted in beyond, from which the
  // programs make their exit status. The time spans opening the transaction, f and the commit.
  double change(FunctionRef<void()> f) const {  // in milliseconds, with its commit
    return once([&] {
      Transaction t(document, "Change");
      t.Start();
      f();
      if (t.Commit() != TransactionStatus::Committed) std::printf("NOT DONE\n"), ++beyond;
    });
  }
  explicit Project(eng::TarsilApplication& application)
      : model(application.newDocument(DocumentType::Project, eng::findFile("Default", eng::kProjectTemplates))) {
    change([&] {
      document->LoadFamilySymbol("Chair", "18 x 20 in", chair);
      document->LoadFamilySymbol("Single door", "30 x 84 in", door);
    });
  }

  // Returns what it was given, so that a maker can note and hand on its element in one expression.
  template<class P> Ref<P> add(Ref<P> made) {
    chosen.push_back(made->get_Id());
    return made;
  }
  Ref<Wall> wall(XYZ from, XYZ to) { return add(create->NewWall(Line::get_Bound(from, to), level, false)); }
  Ref<FamilyInstance> doorIn(const Ref<Wall>& wall, XYZ at) {
    return add(create->NewFamilyInstance(at, door, wall, StructuralType::NonStructural));
  }
  Ref<FamilyInstance> chairAt(XYZ at) {
    return add(create->NewFamilyInstance(at, chair, level, StructuralType::NonStructural));
  }
};

// The first corner stands again at the end, so that four steps close the ring. The walls come back
// in the order front, right, back, left, and all four are in chosen.
inline std::vector<Ref<Wall>> room(Project& p, XYZ at) {
  const XYZ corners[]{at, at + XYZ(10, 0, 0), at + XYZ(10, 10, 0), at + XYZ(0, 10, 0), at};
  std::vector<Ref<Wall>> walls;
  for (int i = 0; i < 4; ++i) walls.push_back(p.wall(corners[i], corners[i + 1]));
  return walls;
}
// Each line starts where the one before ended, and the last returns to at. With positive sizes the
// outline runs anticlockwise seen from above.
inline Ref<CurveArray> rectangle(XYZ at, double width, double depth) {
  const XYZ corners[]{at, at + XYZ(width, 0, 0), at + XYZ(width, depth, 0), at + XYZ(0, depth, 0), at};
  const auto outline = New<CurveArray>();
  for (int i = 0; i < 4; ++i) outline->Append(Line::get_Bound(corners[i], corners[i + 1]));
  return outline;
}
inline void floorAt(Project& p, XYZ at) { p.add(p.create->NewFloor(rectangle(at, 10, 10), nullptr, p.level, false)); }
// The dimension line runs along x, so a and b should be walls that cross that direction.
inline void measure(Project& p, XYZ at, const Ref<Wall>& a, const Ref<Wall>& b) {
  const auto references = New<ReferenceArray>();
  for (const Ref<Wall>& wall : {a, b}) references->Append(New<Reference>(wall));
  p.add(p.create->NewDimension(p.plan, Line::get_Bound(at, at + XYZ(1, 0, 0)), references));
}
inline void group(Project& p, const std::vector<Ref<Element>>& elements) {
  const auto members = New<ElementSet>();
  for (const Ref<Element>& e : elements) {
    members->Insert(e);
    // Without this a member would be moved once by itself and once more with its group.
    std::erase(p.chosen, e->get_Id());
  }
  p.add(p.create->NewGroup(members));
}
