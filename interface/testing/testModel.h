// What the tests of the interface begin with: a running application and a new project with its level and types.
#pragma once
#include <gtest/gtest.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/families/FamilySymbol.h"
#include "engine/templates/family.h"
#include "engine/templates/project.h"
#include "engine/views/ViewKinds.h"
#include "engine/walls/WallType.h"
#include "interface/ApplicationServices/Application.h"
#include "interface/core/Call.h"
#include "interface/core/exports.h"
#include "interface/Creation/Document.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/parameters/Definition.h"
#include "interface/DB/transactions/Transaction.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/DB/walls/Wall.h"
#include "runtime/storage/Archive.h"

namespace Vantrel::Tarsil {

struct TestModel : testing::Test {
  eng::TarsilApplication host;
  const bool ready = apiInitialise();
  Ref<ApplicationServices::Application> application = ApplicationServices::Application::of(host);
  Ref<DB::Document> document = newProject();
  Ref<DB::Level> level = first<DB::Level>();           // at 0
  Ref<DB::WallType> wallType = first<DB::WallType>();  // 14 inches in three layers
  Ref<DB::FamilySymbol> doorType = first<DB::FamilySymbol>();

  Ref<DB::Document> newProject() {
    return newDocument([](eng::ADocument& made) { eng::addProjectContent(made); });
  }
  Ref<DB::Document> newFamilyOf(eng::BuiltInCategory category) {
    return newDocument([&](eng::ADocument& made) { eng::addFamilyContent(made, category); });
  }
  Ref<DB::Document> newDocument(FunctionRef<void(eng::ADocument&)> fill) {
    eng::ADocument& made = host.newDocument();
    eng::Transaction t(made, "New document");
    t.start();
    fill(made);
    t.commit();
    return DB::Document::of(made);
  }
  template<class P> Ref<P> first() { return wrap<P>(document->native().template only<typename P::Engine>()); }
  Ref<DB::Wall> newWall(double length = 10) { return newWall({}, {length, 0, 0}); }
  Ref<DB::Wall> newWall(const DB::XYZ& from, const DB::XYZ& to) {
    return document->get_Create()->NewWall(DB::Line::get_Bound(from, to), level, false);
  }
  Ref<DB::FamilyInstance> newDoor(const Ref<DB::Wall>& wall, const DB::XYZ& location) {
    return document->get_Create()->NewFamilyInstance(location, doorType, wall,
                                                     DB::Structure::StructuralType::NonStructural);
  }
  // A text, of a file that nobody keeps.
  Ref<DB::Definition> newSharedParameter(const char* name) {
    const std::string path = testing::TempDir() + name + std::to_string(getpid()) + ".txt";
    std::ofstream(path) << "";
    application->set_SharedParametersFilename(path);
    const auto group = application->OpenSharedParameterFile()->get_Groups()->Create("All");
    const auto made = group->get_Definitions()->Create(name, DB::ParameterType::Text);
    std::filesystem::remove(path);
    return made;
  }
  // Runs f inside a transaction and commits it.
  template<class F> auto changed(F f) {
    DB::Transaction t(document, "Change");
    t.Start();
    if constexpr (std::is_void_v<decltype(f())>) {
      f();
      t.Commit();
    } else {
      auto result = f();
      t.Commit();
      return result;
    }
  }
};

// Lines from corner to corner and back to the first: the outline of a floor, an opening, a sketch.
template<class Loop = DB::CurveArray> Ref<Loop> loopOf(const std::vector<DB::XYZ>& corners) {
  const auto loop = New<Loop>();
  for (std::size_t i = 0; i < corners.size(); ++i)
    loop->Append(DB::Line::get_Bound(corners[i], corners[(i + 1) % corners.size()]));
  return loop;
}
// The same as the one loop of a profile.
template<class Profile = DB::CurveArrArray> Ref<Profile> profileOf(const std::vector<DB::XYZ>& corners) {
  const auto profile = New<Profile>();
  profile->Append(loopOf(corners));
  return profile;
}

// Everything stored of a model.
inline std::string pictureOf(const eng::ADocument& model) {
  Vantrel::Writer w;
  model.elements().each([&](const eng::Element& e) {
    w.put(e.id());
    for (const eng::Field& f : e.getRuntimeClass().fields) f.type->write(f.of(e), w);
  });
  return w.bytes();
}

// What f throws, as an X; any other outcome fails the test.
template<class X> X thrownBy(auto f) {
  try {
    f();
  } catch (const X& x) { return x; }
  throw std::runtime_error("nothing was thrown");
}

}  // namespace Vantrel::Tarsil
