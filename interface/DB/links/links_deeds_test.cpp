// What can be done to other models, drawings and pictures that a project shows.
#include "engine/links/TxlLink.h"
#include "interface/DB/exchange/ImportOptions.h"
#include "interface/DB/links/ImportInstance.h"
#include "interface/DB/links/TarsilLinkType.h"
#include "interface/testing/deeds.h"
#include "sources.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Goes to the engine directly. The transform only moves, so the link is neither turned nor scaled.
static void placeLink(Doer& d, ElementId type, const XYZ& at) {
  eng::TxlLinkInstance::create(d.document->native(), type, eng::geo::Trf::move(eng::geo::toVec(at)));
}
// One helper for both ways, so that import and link get the same file, options and kind of view
// and differ in that one call.
static void bringDrawing(Doer& d, const XYZ& at, bool isLinked) {
  const auto options = New<DWGImportOptions>();
  options->SetRefPoint(at);
  const auto view = d.one<ViewPlan>();
  ElementId made;
  if (isLinked) d.document->Link(SOURCES "/fuzz/outside/plan.dxf", options, view, made);
  else d.document->Import(SOURCES "/fuzz/outside/plan.dxf", options, view, made);
}
static void bringPicture(Doer& d, const XYZ& at) {
  const auto options = New<ImageImportOptions>();
  options->set_RefPoint(at);
  Ref<Element> made;
  d.document->Import(SOURCES "/fuzz/outside/spot.png", options, d.one<ViewPlan>(), made);
}

// Sets out one of each kind on a square with sides of 20: the link at the plot's point, the
// imported drawing above it in y, the linked drawing diagonally across and the picture beside it
// in x.
static void addOutsideFiles(Doer& d) {
  const XYZ at = d.plot();
  eng::ADocument& model = d.document->native();
  // A link type already in the model is used again, so a second call adds an instance and not
  // another type.
  const auto known = model.only<eng::TxlLinkSymbol>();
  const ElementId type = known ? known->id()
                               : eng::TxlLinkSymbol::create(model, SOURCES "/interface/releases/0.1.tarsil");
  placeLink(d, type, at);
  bringDrawing(d, at + XYZ(0, 20, 0), false);
  bringDrawing(d, at + XYZ(20, 20, 0), true);
  bringPicture(d, at + XYZ(20, 0, 0));
}

// The first deed takes the model's link type, which addOutsideFiles has made sure of; the others
// bring their own file.
static const Deed toOutsideFiles[] = {
    {"a link is placed", [](Doer& d) { placeLink(d, d.one<TarsilLinkType>()->get_Id(), d.point()); }},
    {"Document.Import, a drawing", [](Doer& d) { bringDrawing(d, d.point(), false); }},
    {"Document.Link, a drawing", [](Doer& d) { bringDrawing(d, d.point(), true); }},
    {"Document.Import, a picture", [](Doer& d) { bringPicture(d, d.point()); }},
};
static const Subject outsideFiles("OutsideFiles", addOutsideFiles, toOutsideFiles);
