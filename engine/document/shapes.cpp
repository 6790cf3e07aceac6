/*
 * Draws elements so that a standard exception ends here: the caller gets false, a null shape or an
 * empty list instead. The first failure of an element is written to the journal and its id kept in
 * an overview of the document, so that later ones stay silent. Once the element changes or is gone
 * the id is dropped, and a new failure is told again.
 */
#include "engine/elements/shapes.h"
#include <unordered_set>
#include "engine/document/ADocument.h"
#include "engine/document/IApplication.h"
#include "engine/document/names.h"

namespace Vantrel::Engine {

namespace {
// Those that could not be drawn, until they change: they are asked time and again, and named once.
class Undrawn final : public Overview {
  std::unordered_set<int> named_;
public:
  explicit Undrawn(const ADocument&) {}
  void changed(const Element& e) override { named_.erase(e.id().get_IntegerValue()); }
  void gone(const Element& e) override { named_.erase(e.id().get_IntegerValue()); }
  // True only if the id was not there yet.
  bool add(const Element& e) { return named_.insert(e.id().get_IntegerValue()).second; }
};
}  // namespace

bool tryToDraw(const Element& e, FunctionRef<void()> draw) {
  try {
    draw();
    return true;
  } catch (const std::exception& x) {
    ADocument& document = e.document();
    if (document.overview<Undrawn>().add(e))
      document.application().writeJournal(describeElement(document, e.id()) + " cannot be drawn: " + x.what());
    return false;
  }
}

geo::RepPtr shapeNow(const Element& e) {
  geo::RepPtr shape;
  tryToDraw(e, [&] { shape = e.getGeometry(); });
  return shape;
}

std::vector<geo::SolidPtr> solidsOf(const Element& e) {
  const geo::RepPtr shape = shapeNow(e);
  return shape ? geo::solidsOf(*shape) : std::vector<geo::SolidPtr>();
}

}  // namespace Vantrel::Engine
