// Slab edges, gutters and fascias.
#include "engine/edges/SweepHost.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/Document.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/edges/Sweeps.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Reference.h"

namespace Vantrel::Tarsil::Creation {

// Checks all edges before anything is made.
template<class P, class Type> static Ref<P> newSweep(eng::ADocument& here, const Ref<Type>& given,
                                                     const std::vector<Ref<DB::Reference>>& references) {
  // The type is settled before the edges, so with both wrong it is the type that gets reported. A
  // null type is no error by itself: the document is then asked for one of Type's engine class,
  // and only when that gives nothing does the call end in InvalidOperationException.
  requireIn(here, given, "type");
  const auto* type = given ? &engine(given) : here.only<typename Type::Engine>();
  if (!type) throw Exceptions::InvalidOperationException("");
  std::vector<geo::Reference> edges;
  for (const Ref<DB::Reference>& r : references) {
    requireGiven(r);
    const geo::Reference& edge = r->usedIn(here, "reference");
    // A reference can be given and still have an empty path. It is refused with the exception for
    // null arguments, as it leads to no edge.
    if (edge.path.empty()) throw Exceptions::ArgumentNullException("");
    // The type takes part in this test, so the answer for an edge holds only for the type settled
    // above.
    if (!eng::SweepHost::isAllowed(here, *type, edge)) throw Exceptions::ArgumentOutOfRangeException("", "");
    edges.push_back(edge);
  }
  // Only the overloads that take an array can get here with nothing; the others pass a list of
  // one.
  if (edges.empty()) throw Exceptions::InvalidOperationException("");
  // All edges go into a single create call, so three references give one element and not three.
  return create<P>(here, "", [&](eng::ADocument& d) { return eng::SweepHost::create(d, *type, edges); });
}
// Refuses a null array before it is iterated. Null entries are copied as they are and left to
// requireGiven in newSweep.
static std::vector<Ref<DB::Reference>> listOf(const Ref<DB::ReferenceArray>& references) {
  requireGiven(references);
  return {references->begin(), references->end()};
}

Ref<DB::SlabEdge> Document::NewSlabEdge(const Ref<DB::SlabEdgeType>& SlabEdgeType,
                                        const Ref<DB::Reference>& reference) {
  // Type is deduced from the first argument, while the element class has to be named. The braces
  // make a list of one, so a null reference is refused in the loop, like an entry of an array.
  return call([&] { return newSweep<DB::SlabEdge>(engine(getDocument()), SlabEdgeType, {reference}); });
}
Ref<DB::SlabEdge> Document::NewSlabEdge(const Ref<DB::SlabEdgeType>& SlabEdgeType,
                                        const Ref<DB::ReferenceArray>& references) {
  // listOf runs before the body of newSweep, so a null array is reported ahead of a wrong type.
  return call([&] { return newSweep<DB::SlabEdge>(engine(getDocument()), SlabEdgeType, listOf(references)); });
}
Ref<DB::Architecture::Gutter> Document::NewGutter(const Ref<DB::Architecture::GutterType>& GutterType,
                                                  const Ref<DB::Reference>& reference) {
  return call([&] { return newSweep<DB::Architecture::Gutter>(engine(getDocument()), GutterType, {reference}); });
}
Ref<DB::Architecture::Gutter> Document::NewGutter(const Ref<DB::Architecture::GutterType>& GutterType,
                                                  const Ref<DB::ReferenceArray>& references) {
  return call(
      [&] { return newSweep<DB::Architecture::Gutter>(engine(getDocument()), GutterType, listOf(references)); });
}
Ref<DB::Architecture::Fascia> Document::NewFascia(const Ref<DB::Architecture::FasciaType>& FasciaType,
                                                  const Ref<DB::Reference>& reference) {
  return call([&] { return newSweep<DB::Architecture::Fascia>(engine(getDocument()), FasciaType, {reference}); });
}
Ref<DB::Architecture::Fascia> Document::NewFascia(const Ref<DB::Architecture::FasciaType>& FasciaType,
                                                  const Ref<DB::ReferenceArray>& references) {
  return call(
      [&] { return newSweep<DB::Architecture::Fascia>(engine(getDocument()), FasciaType, listOf(references)); });
}

}  // namespace Vantrel::Tarsil::Creation
