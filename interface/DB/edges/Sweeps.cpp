/*
 * Chooses the interface class for an engine sweep, and gives gutters and fascias their types. The
 * engine has one class, SweepHost, for slab edges, gutters and fascias, so the class of the
 * sweep's type decides which wrapper is made.
 */
#include "interface/DB/edges/Sweeps.h"
#include "engine/edges/SweepHost.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"

namespace Vantrel::Tarsil {

// Their type says what they are.
Creator HostedSweep_SweepHost_CustomCreator(const AObject& element) {
  // The cast is unchecked, so the element must be a SweepHost. What is returned is the function
  // that makes the wrapper, not a wrapper.
  const eng::SweepHostAttr* type = static_cast<const eng::SweepHost&>(element).getType();
  if (eng::cast<eng::EdgeSlabAttr>(type)) return makeWrapper<DB::SlabEdge>;
  if (eng::cast<eng::GutterAttr>(type)) return makeWrapper<DB::Architecture::Gutter>;
  if (eng::cast<eng::FasciaAttr>(type)) return makeWrapper<DB::Architecture::Fascia>;
  // A further kind of type needs a branch of its own above, or its sweeps end here.
  throw Exceptions::InvalidOperationException("Unrecognized HostedSweep type");
}

}  // namespace Vantrel::Tarsil
namespace Vantrel::Tarsil::DB {

Ref<Architecture::FasciaTypeSet> Document::get_FasciaTypes() const {
  return call([&] { return collect<Architecture::FasciaTypeSet, Architecture::FasciaType>(engine(this)); });
}
Ref<Architecture::GutterTypeSet> Document::get_GutterTypes() const {
  return call([&] { return collect<Architecture::GutterTypeSet, Architecture::GutterType>(engine(this)); });
}

namespace Architecture {

// Reads the same typeId as the gutter does; only the wrapper's class differs.
Ref<Architecture::FasciaType> Fascia::get_FasciaType() const {
  return ref<Architecture::FasciaType, &eng::SweepHost::typeId>(this);
}
void Fascia::set_FasciaType(const Ref<Architecture::FasciaType>& fasciaType) { setType(this, ARG(fasciaType), ""); }
Ref<Architecture::GutterType> Gutter::get_GutterType() const {
  return ref<Architecture::GutterType, &eng::SweepHost::typeId>(this);
}
void Gutter::set_GutterType(const Ref<Architecture::GutterType>& gutterType) { setType(this, ARG(gutterType), ""); }

}  // namespace Architecture
}  // namespace Vantrel::Tarsil::DB
