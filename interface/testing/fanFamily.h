// A fan in a box of 2 by 2 by 1 feet. Air comes in from the west and goes out to the east, through a neck whose width
// is up to each instance; water comes from below, and a wire from above.
#pragma once
#include "engine/families/Family.h"
#include "engine/templates/family.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/connectors/DuctConnector.h"
#include "interface/DB/connectors/ElectricalConnector.h"
#include "interface/DB/connectors/PipeConnector.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyManager.h"
#include "interface/DB/families/FamilyParameter.h"
#include "interface/DB/forms/GenericForm.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil {

// Draws a complete fan family when constructed and keeps its document, box and connectors for
// tests to use. The constructor works in one transaction: first the box, then a connector on each
// of four faces found by faceOf, then a type with parameters that drive the outlet. The order
// matters, since connectors need the faces and parameters need the connectors. faceOf is static
// and keeps no state, so other families are drawn with it too.
struct FanFamily {
  Ref<DB::Document> document;
  Ref<DB::Extrusion> box;
  Ref<DB::Mechanical::DuctConnector> in, out;
  Ref<DB::Plumbing::PipeConnector> water;
  Ref<DB::Electrical::ElectricalConnector> wire;

  // Looks through the planar faces of the first geometry object, which must be a solid, and
  // returns the first whose normal matches. Gives null when no face looks that way, so callers
  // must pass a direction the box really has.
  static Ref<DB::Reference> faceOf(const Ref<DB::Element>& e, const DB::XYZ& normal) {
    const auto options = New<DB::Options>();
    // Must be set before the geometry is read, since faces carry references only when they are
    // asked for.
    options->set_ComputeReferences(true);
    for (const Ref<DB::Face>& f : as<DB::Solid>(e->get_Geometry(options)->get_Objects()->get_Item(0))->get_Faces())
      if (const auto plane = as<DB::PlanarFace>(f); plane && plane->get_Normal().IsAlmostEqualTo(normal))
        return f->get_Reference();
    return nullptr;
  }

  explicit FanFamily(eng::TarsilApplication& host, DB::BuiltInCategory category) {
    using namespace DB;
    eng::ADocument& made = host.newDocument();
    eng::Transaction t(made, "New family");
    t.start();
    eng::addFamilyContent(made, category);
    made.edit(*eng::getOwnerFamily(made))->name = "Fan";
    document = Document::of(made);
    const auto draws = document->get_FamilyCreate();
    const auto square = profileOf({{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}});
    // The sketch lies at height 0 and the box rises to 1, with the origin in the middle of its
    // foot.
    box = draws->NewExtrusion(true, square, draws->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), 1);
    in = draws->NewDuctConnector(faceOf(box, {-1, 0, 0}), Mechanical::DuctSystemType::ReturnAir);
    out = draws->NewDuctConnector(faceOf(box, {1, 0, 0}), Mechanical::DuctSystemType::SupplyAir);
    water = draws->NewPipeConnector(faceOf(box, {0, 0, -1}), Plumbing::PipeSystemType::SupplyHydronic);
    wire = draws->NewElectricalConnector(faceOf(box, {0, 0, 1}), Electrical::ElectricalSystemType::PowerCircuit);

    using enum BuiltInParameter;
    const auto manager = document->get_FamilyManager();
    // Gives the manager a current type, which the values set in follow belong to.
    manager->NewType("Small");
    // Adds a family parameter, gives it a value and ties the connector's parameter to it, so that
    // the connector takes its value from the family from then on.
    const auto follow = [&](const Ref<Element>& e, BuiltInParameter id, const char* name, ParameterType type,
                            bool isInstance, double value) {
      const auto parameter = manager->AddParameter(name, BuiltInParameterGroup::PG_MECHANICAL, type, isInstance);
      manager->Set(parameter, value);
      manager->AssociateElementParameterToFamilyParameter(e->get_Parameter(id), parameter);
    };
    follow(out, CONNECTOR_WIDTH, "Neck", ParameterType::Length, true, 1.5);
    // Not an instance parameter, unlike Neck: all fans of a type share this flow.
    follow(out, QYN_DUCT_FLOW_PARAM, "Air", ParameterType::HVACAirflow, false, 20);
    // Set directly on the connector with no family parameter behind it, so the direction is the
    // same in every type and instance.
    out->get_Parameter(QYN_DUCT_FLOW_DIRECTION_PARAM)->Set(int(FlowDirectionType::Out));
    EXPECT_EQ(t.commit(), TransactionStatus::Committed);
  }
};

}  // namespace Vantrel::Tarsil
