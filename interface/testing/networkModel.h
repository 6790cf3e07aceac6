// A new project of the library with runs to try things on.
#pragma once
#include <set>
#include "engine/connectors/joints.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/connectors/MEPModel.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/networks/Duct.h"
#include "interface/DB/networks/MechanicalSystem.h"
#include "interface/DB/networks/Pipe.h"
#include "interface/DB/networks/PipingSystem.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil {

// Opens a new project and gives tests short calls to lay pipes and ducts in it, to place families
// and to see how they are joined. The constructor sets the document, a level and the creation
// object, and the calls that build rest on them. Types and families are looked up by name, and a
// name that is not found throws, so a test stops there instead of going on with null. Open joints
// are looked for in the engine's own model, not through the interface.
struct NetworkModel : TestModel {
  Ref<Creation::Document> create;
  NetworkModel() {
    // Must come first: the level and the creation object are both taken from this document.
    document = application->NewProjectDocument("Default");
    level = first<DB::Level>();
    create = document->get_Create();
  }
  template<class P> Ref<P> named(const char* name) const {
    for (const Ref<DB::Element>& e : New<DB::FilteredElementCollector>(document)->OfClass<P>())
      if (e->get_Name() == String(name)) return as<P>(e);
    throw std::runtime_error(std::string("there is no ") + name);
  }
  template<class E> static Ref<DB::Connector> end(const Ref<E>& run, int number) {
    return New<DB::Connector>(Ref<DB::Element>(run), number);
  }
  static DB::XYZ at(const Ref<DB::MEPCurve>& run, int number) {
    return as<DB::LocationCurve>(run->get_Location())->get_Curve()->get_EndPoint(number);
  }
  Ref<DB::Plumbing::Pipe> pipe(const DB::XYZ& from, const DB::XYZ& to, double diameter = 0.5) const {
    const auto made = create->NewPipe(from, to, named<DB::Plumbing::PipeType>("Steel 40"));
    // The connector takes a radius, so a pipe 0.5 wide is set to 0.25.
    end(made, 0)->set_Radius(diameter / 2);
    return made;
  }
  Ref<DB::Mechanical::Duct> duct(const DB::XYZ& from, const DB::XYZ& to, const char* type = "Rectangular duct") const {
    return create->NewDuct(from, to, named<DB::Mechanical::DuctType>(type));
  }
  // Takes the first type it meets in the family of that name, and regenerates before handing the
  // instance over.
  Ref<DB::FamilyInstance> put(const char* family, const DB::XYZ& at) const {
    for (const Ref<DB::Element>& e : New<DB::FilteredElementCollector>(document)->OfClass<DB::FamilySymbol>()) {
      const auto type = as<DB::FamilySymbol>(e);
      if (type->get_Family()->get_Name() != String(family)) continue;
      const auto made = create->NewFamilyInstance(at, type, level, DB::Structure::StructuralType::NonStructural);
      document->Regenerate();
      return made;
    }
    throw std::runtime_error(std::string("there is no ") + family);
  }
  static Ref<DB::Connector> of(const Ref<DB::FamilyInstance>& e, DB::Domain domain) {  // its first one
    for (const Ref<DB::Connector>& c : e->get_MEPModel()->get_ConnectorManager()->get_Connectors())
      if (c->get_Domain() == domain) return c;
    // Callers must expect null where no connector belongs to the domain.
    return nullptr;
  }
  // Takes in each family instance of the document, so what a test has put there itself is counted
  // too.
  std::vector<Ref<DB::FamilyInstance>> fittings() const {
    std::vector<Ref<DB::FamilyInstance>> all;
    for (const Ref<DB::Element>& e : New<DB::FilteredElementCollector>(document)->OfClass<DB::FamilyInstance>())
      all.push_back(as<DB::FamilyInstance>(e));
    return all;
  }
  // Of joints whose connectors do not meet: the two things, each pair once.
  using Joints = std::set<std::pair<DB::ElementId, DB::ElementId>>;
  Joints findOpenJoints(double widest = eng::geo::kShortCurve) const {
    Joints open;
    const eng::ADocument& model = document->native();
    model.elements().each([&](const eng::Element& e) {
      const auto* owner = eng::ConnectorOwner::find(e);
      if (!owner) return;
      for (const eng::Connector& c : owner->getConnectors())
        for (const eng::ConnectorId& other : eng::getJoined(e, c.number)) {
          const eng::Element& there = *model.find(other.ownerId);
          const auto to = eng::ConnectorOwner::find(there)->placeOf(*eng::Connector::find(there, other.number)).origin;
          // A joint that both sides know is met twice; with the smaller id first, 7 with 3 and 3
          // with 7 both become (3, 7). Insert in this same expression, as minmax only hands back
          // references.
          if (!near(owner->placeOf(c).origin, to, widest)) open.insert(std::minmax(e.id(), other.ownerId));
        }
    });
    return open;
  }
  // Counts pairs of elements: two things that gape at two connectors are one.
  int openJoints() const { return int(findOpenJoints(1e-4).size()); }
};

}  // namespace Vantrel::Tarsil
