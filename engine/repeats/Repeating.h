// An element whose members stand where it does, as its definition says: a group, an array.
#pragma once
#include "engine/repeats/Alike.h"
#include "engine/repeats/Definition.h"
#include "engine/repeats/InnerMember.h"

namespace Vantrel::Engine {

class Repeating : public ElementClass<Repeating, Element>, public Alike {
public:
  FIELD(XYZ, origin, {}, Placed::Point);
  FIELD(double, turn, {}, Placed::Angle);
  FIELD(bool, mirrored);
  virtual geo::Trf getTrf() const;  // from the definition to here
  void transform(const geo::Trf& by) override;
  // Its members count their heights from levels. So its origin counts from the lowest of these.
  void eachHeight(FunctionRef<void(ElementId, double&)> f) override;
  virtual const Definition* getDefinition() const { return nullptr; }
  // Gives it members of its own. What it knows of its members comes from the one that it was made after.
  virtual void placeMembers() const {}
  // In all its places: members, and what has come to stand in them.
  virtual std::vector<ElementId> getPlacedIds() const { return {}; }
  virtual std::optional<Seat> findSeat(ElementId /*member*/) const { return {}; }
  virtual ElementId findAt(Seat) const { return {}; }  // invalid: nobody is there any more
  void regenerate(ADocument& document) const override;
  virtual bool knowsItsMembers() const { return true; }  // it has compared them since it was made or has grown
  virtual void conform() const {}  // makes its members alike, and its places those of its definition
  virtual std::vector<Definition::Seen> getSeen() const { return {}; }  // of each of its places, when last compared
  virtual void returnTo(std::vector<Definition::Seen>) const {}
  OverviewOf getOverview() const override;  // updaters that watch it hear of its members
};

}  // namespace Vantrel::Engine
