// A view or a sheet as it goes to paper, to a picture or to a file. Take pages on the document's thread; then any
// thread may draw them, also several at once:
//   const Page page = takePage(view);
//   writePdf(path, {&drawing, 1});  // with  const Drawing drawing = draw(page);
#pragma once
#include "engine/drawing/Scene.h"

namespace Vantrel::Engine {

class DBView;

struct Page {
  struct Placed {
    Scene scene;
    geo::Vec2 at;               // its lower left corner
    std::string title, number;  // below it; none: the page is this view alone
    Tarsil::DB::ElementId viewId{};
    bool hasScale = true;
  };
  geo::Vec2 size;  // feet of paper
  std::vector<Placed> views;
  Drawing frame;  // what lies above them: the title block, and what was drawn on the sheet itself
};

// Settings: those of a template, or the view's own. The model stays as it is.
Page takePage(const DBView& view, const DBView* settings = nullptr);
Drawing draw(const Page& page, double dotsPerInch = 200);  // of surfaces in colour; 0: only their lines

}  // namespace Vantrel::Engine
