// The connectors of families.
#include "engine/connectors/ConnectorElem.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/connectors/DuctConnector.h"
#include "interface/DB/connectors/ElectricalConnector.h"
#include "interface/DB/connectors/PipeConnector.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/solids/Face.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;

// Creates duct, pipe and electrical connectors on a planar face of a family. The three public
// methods differ only in the wrapper type, the engine type and the system type they give to
// newConnector. That template checks the system type first, then has planarFaceOf resolve the
// reference, and only then opens the create step, so a refused argument adds no element.
static const geo::Reference& planarFaceOf(eng::ADocument& document, const Ref<DB::Reference>& reference) {
  static const char* const name = "planarFaceReference";
  const auto refuse = [](const char* why) { throw ArgumentException(why, name, FunctionId::ofMember()); };
  if (!reference) throw ArgumentNullException(name, "Value cannot be null.", FunctionId::ofMember());
  const geo::Reference& face = reference->usedIn(document, name);
  // The path must have an entry before its first one is looked up, hence the order of the two
  // tests. Both failures give the same message.
  if (face.path.empty() || !document.find(face.path[0])) refuse("Could not get referenced element.");
  // The reference is resolved to what it stands for in this document, and only a planar face
  // passes the cast.
  if (!as<DB::PlanarFace>(reference->presentIn(document))) refuse("It should refer to a planar face.");
  return face;
}

// P is the wrapper to return and E the engine element to add. T is deduced from systemType, so
// each kind of connector is checked against its own enumeration.
template<class P, class E, class T>
static Ref<P> newConnector(const Ref<DB::Document>& in, const Ref<DB::Reference>& planarFaceReference, T systemType) {
  if (!isMember(systemType)) throw ArgumentException("Invalid System type.", "", FunctionId::ofMember());
  const geo::Reference& face = planarFaceOf(engine(in), planarFaceReference);
  // create is asked for the common base, ConnectorElement, and the result is then cast to P. E and
  // P must therefore belong together, or the cast will not give the wanted wrapper.
  return as<P>(create<DB::ConnectorElement>(engine(in), "Document regeneration failed.", [&](eng::ADocument& document) {
    const auto made = document.add<E>();
    // Face and system type are set before the id is returned, so create gets an element that
    // already has both.
    made->face = face;
    made->systemType = systemType;
    return made->id();
  }));
}

Ref<DB::Mechanical::DuctConnector> FamilyItemFactory::NewDuctConnector(const Ref<DB::Reference>& planarFaceReference,
                                                                       DB::Mechanical::DuctSystemType systemType) {
  return call([&] {
    return newConnector<DB::Mechanical::DuctConnector, eng::DuctConnectorElem>(getDocument(), planarFaceReference,
                                                                               systemType);
  });
}
Ref<DB::Plumbing::PipeConnector> FamilyItemFactory::NewPipeConnector(const Ref<DB::Reference>& planarFaceReference,
                                                                     DB::Plumbing::PipeSystemType systemType) {
  return call([&] {
    return newConnector<DB::Plumbing::PipeConnector, eng::PipeConnectorElem>(getDocument(), planarFaceReference,
                                                                             systemType);
  });
}
Ref<DB::Electrical::ElectricalConnector> FamilyItemFactory::NewElectricalConnector(
    const Ref<DB::Reference>& planarFaceReference, DB::Electrical::ElectricalSystemType systemType) {
  return call([&] {
    return newConnector<DB::Electrical::ElectricalConnector, eng::ElectricalConnectorElem>(
        getDocument(), planarFaceReference, systemType);
  });
}

}  // namespace Vantrel::Tarsil::Creation
