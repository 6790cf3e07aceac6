// Floors, roofs and what hangs on them follow the walls that they are drawn along. In every new project this add-in
// builds a house of two storeys; when that is opened again, it moves a wall by a metre and tells what became of the
// rest.
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <tarsil/DB/Architecture.h>
#include <tarsil/DB/Events.h>
#include <cmath>
#include <cstdio>
#include "models.h"

using namespace Vantrel::Tarsil;
using namespace models;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Events;

// Clockwise: the outer side of a wall lies on the left of its line.
static Ref<CurveArray> rectangle(double x, double y, double width, double depth) {
  const XYZ corners[] = {{x, y, 0}, {x, y + depth, 0}, {x + width, y + depth, 0}, {x + width, y, 0}};
  const auto curves = New<CurveArray>();
  for (int i = 0; i < 4; ++i) curves->Append(Line::get_Bound(corners[i], corners[(i + 1) % 4]));
  return curves;
}

// The edges at which the upper side of a roof ends: all level ones that lie as deep as the lowest of them.
static Ref<ReferenceArray> eavesOf(const Ref<RoofBase>& roof) {
  const auto options = New<Options>();
  options->set_ComputeReferences(true);
  const auto solid = as<Solid>(roof->get_Geometry(options)->get_Objects()->get_Item(0));
  const auto eaves = New<ReferenceArray>();
  const auto faces = solid->get_Faces();
  for (const Ref<Face>& face : *faces) {
    const auto plane = as<PlanarFace>(face);
    if (plane->get_Normal().get_Z() < 0.1) continue;  // it looks down, or aside
    const auto loops = face->get_EdgeLoops();
    Ref<Edge> lowest;
    for (const Ref<Edge>& edge : *loops->get_Item(0)) {
      const bool isLevel = std::abs(edge->Evaluate(0).get_Z() - edge->Evaluate(1).get_Z()) < 1e-6;
      if (isLevel && (!lowest || edge->Evaluate(0).get_Z() < lowest->Evaluate(0).get_Z())) lowest = edge;
    }
    if (lowest) eaves->Append(lowest->get_Reference());
  }
  return eaves;
}

static void build(const Ref<Document>& document) {
  Transaction transaction(document, "Build the cottage");
  transaction.Start();
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Level> ground = all<Level>(document).front(), upper = create->NewLevel(9), eaves = create->NewLevel(18);
  const auto outline = rectangle(0, 0, 32, 20);
  for (const Ref<Curve>& line : *outline)
    create->NewWall(line, ground, false)->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(eaves->get_Id());
  for (const Ref<Level>& level : {ground, upper}) create->NewFloor(outline, nullptr, level, true);
  const auto stairs = all<Floor>(document).back();
  create->NewOpening(stairs, rectangle(4, 4, 3, 10), true);
  create->NewOpening(ground, eaves, rectangle(20, 8, 3, 3));  // a chimney, through both floors and the roof

  const auto lines = New<ModelCurveArray>();
  const auto roof = create->NewFootPrintRoof(outline, eaves, all<RoofType>(document).front(), lines);
  for (const Ref<ModelCurve>& line : *lines) {
    roof->set_DefinesSlope(line, true);
    roof->set_SlopeAngle(line, std::atan(0.75));
  }
  create->NewGutter(nullptr, eavesOf(roof));
  create->NewTopographySurface({{-50, -50, -2}, {80, -50, -1}, {80, 70, 1}, {-50, 70, 0}, {16, 60, 3}});
  transaction.Commit();
}

static double measure(const Ref<Element>& e, BuiltInParameter what) { return e->get_Parameter(what)->AsDouble(); }
static void describe(const Ref<Document>& document) {
  for (const Ref<Floor>& floor : all<Floor>(document))
    std::printf("  floor   %9.3f cubic feet\n", measure(floor, BuiltInParameter::HOST_VOLUME_COMPUTED));
  for (const Ref<RoofBase>& roof : all<RoofBase>(document))
    std::printf("  roof    %9.3f cubic feet\n", measure(roof, BuiltInParameter::HOST_VOLUME_COMPUTED));
  for (const Ref<HostedSweep>& gutter : all<HostedSweep>(document))
    std::printf("  gutter  %9.3f feet\n", gutter->get_Length());
}

static void moveAWall(const Ref<Document>& document) {
  Transaction transaction(document, "Move a wall");
  transaction.Start();
  ElementTransformUtils::MoveElement(document, all<Wall>(document)[1]->get_Id(), XYZ(0, 1 / 0.3048, 0));
  transaction.Commit();
}

class Cottage : public IExternalDBApplication {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    application->add_DocumentCreated([](auto&, const Ref<DocumentCreatedEventArgs>& args) {
      if (args->get_Document()->get_IsFamilyDocument()) return;
      std::puts("A new cottage");
      build(args->get_Document());
      describe(args->get_Document());
    });
    application->add_DocumentOpened([](auto&, const Ref<DocumentOpenedEventArgs>& args) {
      const Ref<Document> document = args->get_Document();       // null: it could not be opened
      if (!document || all<Wall>(document).size() != 4) return;  // it is no cottage
      moveAWall(document);
      std::puts("One wall stands a metre further out");
      describe(document);
    });
    application->add_DocumentChanged([](auto&, const Ref<DocumentChangedEventArgs>& args) {
      if (args->get_Operation() != UndoOperation::TransactionUndone) return;
      std::puts("Undone");
      describe(args->GetDocument());
    });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(Cottage, "Cottage", "7b0a1f52-3c4e-4d8b-9a57-2e64c1d80f33", "Tarsil examples")
