// What the tests of families begin with: a project, and short ways to make family documents, load and place them.
#pragma once
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/templates/family.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyLoadOptions.h"
#include "interface/DB/families/FamilyManager.h"
#include "interface/DB/families/FamilyParameter.h"
#include "interface/DB/forms/GenericForm.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil {

using namespace DB;
using enum BuiltInParameterGroup;
using Structure::StructuralType;

// Counts the questions.
struct Answers final : IFamilyLoadOptions {
  // The first two are the answers to give; throws makes the question end in an exception instead.
  bool goesOn = true, overwrites = false, throws = false;
  int questions = 0;
  bool wasInUse = false;
  // Runs in the middle of a question, so a test can act while a load is under way. It may stay
  // empty.
  std::function<void()> meanwhile;
  // The count, wasInUse and overwrite are written before meanwhile runs and before the throw, so a
  // test can read them even when the question failed.
  bool OnFamilyFound(bool familyInUse, bool& overwrite) override {
    ++questions;
    wasInUse = familyInUse;
    overwrite = overwrites;
    if (meanwhile) meanwhile();
    if (throws) throw std::runtime_error("no answer");
    return goesOn;
  }
  // Shared families are accepted without being counted, and the source and overwrite flag stay as
  // the caller set them.
  bool OnSharedFamilyFound(const Ref<Family>&, bool, FamilySource&, bool&) override { return true; }
};

struct FamilyModel : TestModel {
  // The process id keeps test programs that run at the same time out of each other's folder.
  // Models within one process share the path, so two must not live at once.
  const std::string folder = testing::TempDir() + "families" + std::to_string(getpid()) + "/";
  FamilyModel() { std::filesystem::create_directories(folder); }
  ~FamilyModel() { std::filesystem::remove_all(folder); }

  // Runs f in the other document's transaction.
  static void in(const Ref<Document>& other, const std::function<void()>& f) {
    Transaction t(other, "Change");
    t.Start();
    f();
    EXPECT_EQ(t.Commit(), TransactionStatus::Committed);
  }
  // Commits its own transaction before returning, so the caller can go on with in. The content for
  // the category is added before the owner family is asked for and named.
  Ref<Document> newFamily(const char* name, BuiltInCategory category = BuiltInCategory::OST_Furniture) {
    eng::ADocument& made = host.newDocument();
    eng::Transaction t(made, "New family");
    t.start();
    eng::addFamilyContent(made, category);
    made.edit(*eng::getOwnerFamily(made))->name = name;
    t.commit();
    return Document::of(made);
  }
  // Extrudes a rectangle by end along normal, where from and to are opposite corners of it. The
  // normal must be exactly the X, Y or Z axis; whatever is neither X nor Z is treated as Y. Both
  // corners must have 0 along the normal, as the third corner is given 0 there.
  static Ref<Extrusion> box(const Ref<Document>& family, bool isSolid, const XYZ& from, const XYZ& to,
                            const XYZ& normal = {0, 0, 1}, double end = 1) {
    const auto create = family->get_FamilyCreate();
    // The third corner, from which the fourth follows as from + to - across. For (0, 0, 0) to (2,
    // 3, 0) with normal Z it is (2, 0, 0), and the fourth is (0, 3, 0).
    const XYZ across = normal.get_X() == 1   ? XYZ(0, to.get_Y(), from.get_Z())
                       : normal.get_Z() == 1 ? XYZ(to.get_X(), from.get_Y(), 0)
                                             : XYZ(to.get_X(), 0, from.get_Z());
    return create->NewExtrusion(isSolid, profileOf({from, across, to, from + to - across}),
                                create->NewSketchPlane(New<Plane>(normal, from)), end);
  }
  // A box of 2 by 3 that is as high as H = W * 2; W is 3 in type A, and 5 in B.
  Ref<Document> newTable(const char* name = "Table") {
    const Ref<Document> family = newFamily(name);
    const Ref<FamilyManager> manager = family->get_FamilyManager();
    in(family, [&] {
      // A new type becomes the current one, so the first Set writes to A and the one after
      // NewType("B") writes to B. The formula is given once and holds for both: H is 6 in A and 10
      // in B, which makes volumes of 36 and 60.
      manager->NewType("A");
      const auto w = manager->AddParameter("W", PG_GEOMETRY, ParameterType::Length, false);
      const auto h = manager->AddParameter("H", PG_GEOMETRY, ParameterType::Length, false);
      manager->Set(w, 3.0);
      manager->SetFormula(h, "W * 2");
      manager->NewType("B");
      manager->Set(w, 5.0);
      const auto end = box(family, true, {0, 0, 0}, {2, 3, 0})->get_Parameter(BuiltInParameter::EXTRUSION_END_PARAM);
      manager->AssociateElementParameterToFamilyParameter(end, h);
    });
    return family;
  }
  // Gives null when no type has that name.
  static Ref<FamilySymbol> type(const Ref<Family>& family, const char* name) {
    for (const Ref<FamilySymbol>& t : family->get_Symbols())
      if (t->get_Name() == name) return t;
    return nullptr;
  }
  Ref<FamilyInstance> place(const Ref<FamilySymbol>& type, const XYZ& at = {}) {
    return document->get_Create()->NewFamilyInstance(at, type, level, StructuralType::NonStructural);
  }
  // The cast checks nothing and relies on the engine's object behind e being a family instance.
  static const eng::FamilyInstance& native(const Ref<FamilyInstance>& e) {
    return static_cast<const eng::FamilyInstance&>(e->native());
  }
  static double volume(const Ref<FamilyInstance>& e) { return native(e).getVolume(); }
};

}  // namespace Vantrel::Tarsil
