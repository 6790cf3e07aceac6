// A project with many walls side by side, each with room around it, for what is done to all of them.
#pragma once
#include <cstdlib>
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/templates/project.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

// Fills a new document with a grid of separate walls, a hundred to a row, and keeps their ids in
// the order of making. The project content is committed first, because each wall takes its type
// and level from it.
struct WallSite {
  Vantrel::Engine::ADocument& document;
  std::vector<Vantrel::Engine::ElementId> walls{};

  void change(Vantrel::FunctionRef<void()> f) {
    Vantrel::Engine::Transaction t(document);
    t.start();
    f();
    // A site that was not fully built would make any measurement on it meaningless, so the program
    // ends here.
    if (t.commit() != Vantrel::Engine::TransactionStatus::Committed) std::abort();
  }
  WallSite(Vantrel::Engine::TarsilApplication& application, int count) : document(application.newDocument()) {
    using namespace Vantrel::Engine;
    change([&] { addProjectContent(document); });
    change([&] {
      for (int i = 0; i < count; ++i) {
        const auto w = document.add<VWall>();
        // Whole division gives the row: wall 250 starts at x = 600, y = 24. Walls are 8 long at a
        // pitch of 12, so 4 remain between neighbours.
        const geo::Vec from{i % 100 * 12.0, i / 100 * 12.0, 0};
        w->axis = geo::Curve::line(from, from + geo::Vec{8, 0, 0});
        w->typeId = document.only<WallType>()->id();
        w->levelId = document.only<Level>()->id();
        walls.push_back(w->id());
      }
    });
  }
};
