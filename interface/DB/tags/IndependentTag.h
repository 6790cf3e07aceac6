// Labels in views that say what the parameters of an element hold.
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/enumerations/Texts.h"

namespace Vantrel::Engine {
class IndependentTag;
}
namespace Vantrel::Tarsil::DB {

class IndependentTag : public Element {
public:
  using Engine = Vantrel::Engine::IndependentTag;
  using Element::Element;
  String get_TagText() const;  // as the element is now

  // What it speaks of
  LinkElementId get_TaggedElementId() const;
  ElementId get_TaggedLocalElementId() const;  // invalid: it stands in a linked model
  Ref<Element> GetTaggedLocalElement() const;  // null: the same
  bool get_IsMaterialTag() const;
  bool get_IsMulticategoryTag() const;
  bool get_IsOrphaned() const;  // the element is gone

  // Where it stands
  DB::TagOrientation get_TagOrientation() const;
  void set_TagOrientation(DB::TagOrientation orientation);
  XYZ get_TagHeadPosition() const;
  void set_TagHeadPosition(const XYZ& value);  // a free end of its leader stays where it is, with the elbow
  bool get_HasLeader() const;
  void set_HasLeader(bool leader);
  XYZ get_LeaderElbow() const;
  void set_LeaderElbow(const XYZ& value);
  XYZ get_LeaderEnd() const;  // these two of a free end
  void set_LeaderEnd(const XYZ& value);
  DB::LeaderEndCondition get_LeaderEndCondition() const;
  void set_LeaderEndCondition(DB::LeaderEndCondition leaderendcondition);
  bool CanLeaderEndConditionBeAssigned(DB::LeaderEndCondition leaderEndCondition) const;
};

}  // namespace Vantrel::Tarsil::DB
