// Tags: labels in a view that say what the parameters of an element hold.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/geometry/name.h"
#include "engine/leaders/Leader.h"
#include "engine/placement/BesideNoted.h"
#include "engine/texts/Writing.h"
#include "runtime/enumerations/Texts.h"

namespace Vantrel::Engine {

class FamilySymbol;
struct Pen;
using Tarsil::DB::LeaderEndCondition, Tarsil::DB::LinkElementId, Tarsil::DB::TagOrientation;

// The first type for tags of a category; null: the document has none.
const FamilySymbol* findTagType(const ADocument& document, BuiltInCategory tags);
// The category that tags of such elements have; INVALID: they have none.
BuiltInCategory tagCategoryOf(ElementId category);

// What a tag of this type says of an element, and how that stands in its view.
std::string composeTag(const FamilySymbol& type, const Element* tagged,
                       FunctionRef<std::string(const char* why)> missing);
Writing writeTag(const Element& tag, geo::Frame paper, const XYZ& at, const std::string& text);
Pen penOfTag(const Notes& notes, const Element& tag);

// Nothing of what it says is kept: so a mark goes on concerning its element alone. It is renewed to stay beside that.
class IndependentTag : public ElementClass<IndependentTag, Element> {
public:
  FIELD(geo::Reference, tagged, {}, Link::DiesWith);  // may lead into linked models
  FIELD(XYZ, headPos, {}, Placed::Point);
  FIELD(Leader, leader, {}, Placed::Point);  // its end counts when that is free
  FIELD(bool, hasLeader);
  FIELD(LeaderEndCondition, endCondition);
  FIELD(TagOrientation, orientation, {}, BuiltInParameter::TAG_ORIENTATION_PARAM);

  // With a leader the head stands a little above the point. Null: a material tag finds no material there.
  static ElementId create(ADocument& document, ElementId viewId, const geo::Reference& tagged, const FamilySymbol& type,
                          const XYZ& point, bool hasLeader, TagOrientation orientation);
  ElementId getCategoryId() const override;
  LinkElementId getTaggedElementId() const;
  ElementId getTaggedLocalElementId() const { return getTaggedElementId().get_HostElementId(); }
  const Element* getTagged() const;  // null: it has gone from the linked model, or that is not there
  bool isMaterialTag() const { return getCategoryId() == BuiltInCategory::OST_MaterialTags; }
  bool isMulticategoryTag() const { return getCategoryId() == BuiltInCategory::OST_MultiCategoryTags; }
  bool isKeynoteTag() const { return getCategoryId() == BuiltInCategory::OST_KeynoteTags; }
  bool isOrphaned() const { return !getTagged(); }
  const Element* getMaterial() const;             // in the model of the tagged element; null: there is none
  std::optional<std::string> getKeynote() const;  // of the tagged element or its type; only keynote tags have one
  static void properties(Properties<IndependentTag>& p);

  std::string getText() const;  // throws when its element lacks a parameter that it should show
  Writing getWriting() const;   // as it stands in the model; with ? in place of what is not there
  geo::Extent getExtent() const override;
  void annotate(Notes& notes) const override;
  void transform(const geo::Trf& by) override;
  void regenerate(ADocument& document) const override;
  std::vector<geo::Reference> getNoted() const override { return {tagged}; }
  std::vector<geo::Vec> getLeaderPath() const {  // from its text to its element; none: it has no leader
    return findLeaderPath(true);
  }

  // What cannot be leaves the tag as it is.
  bool canLeaderEndConditionBeAssigned(LeaderEndCondition condition) const;
  Err setLeaderEndCondition(LeaderEndCondition condition);
  bool hasFreeEnd() const { return hasLeader && endCondition == LeaderEndCondition::Free; }
  void setHeadPos(const XYZ& to);  // a free end stays where it is, with its elbow
  Err setLeaderElbow(const XYZ& to);
  void setLeaderEnd(const XYZ& to) { leader.setEnd(to); }
private:
  geo::Frame getPaper() const;  // of its view
  std::string compose(FunctionRef<std::string(const char* why)> missing) const;
  geo::Vec nearestOfTagged(geo::Vec from) const;
  geo::Vec meetTagged(geo::Vec from) const;
  std::vector<geo::Vec> findLeaderPath(bool exact) const;
  mutable BesideNoted beside_;
};

// Whether all that a type of tags says can be asked of this element.
bool canBeTaggedBy(const Element& e, const FamilySymbol& type);

}  // namespace Vantrel::Engine
