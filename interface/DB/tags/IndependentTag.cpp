/*
 * Passes the calls of the interface on to the engine's tag, which holds the state; nothing is
 * stored here. Plain properties go straight through get and set. Where the interface promises
 * certain errors, the checks run first inside call(), so a refused value never reaches the
 * engine's setter.
 */
#include "interface/DB/tags/IndependentTag.h"
#include "engine/tags/IndependentTag.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::InvalidOperationException;

String IndependentTag::get_TagText() const { return get<&eng::IndependentTag::getText>(this); }

// --- what it speaks of

LinkElementId IndependentTag::get_TaggedElementId() const {
  return get<&eng::IndependentTag::getTaggedElementId>(this);
}
ElementId IndependentTag::get_TaggedLocalElementId() const {
  return get<&eng::IndependentTag::getTaggedLocalElementId>(this);
}
// Starts from the same id as get_TaggedLocalElementId, so the two agree on what is tagged.
Ref<Element> IndependentTag::GetTaggedLocalElement() const {
  return ref<Element, &eng::IndependentTag::getTaggedLocalElementId>(this);
}
bool IndependentTag::get_IsMaterialTag() const { return get<&eng::IndependentTag::isMaterialTag>(this); }
bool IndependentTag::get_IsMulticategoryTag() const { return get<&eng::IndependentTag::isMulticategoryTag>(this); }
bool IndependentTag::get_IsOrphaned() const { return get<&eng::IndependentTag::isOrphaned>(this); }

// --- where it stands

DB::TagOrientation IndependentTag::get_TagOrientation() const { return get<&eng::IndependentTag::orientation>(this); }
void IndependentTag::set_TagOrientation(DB::TagOrientation orientation) {
  call([&] {
    // An enumeration can hold any number by a cast; this refuses those that are no member before
    // the field is written.
    requireMember(orientation, "orientation");
    set<&eng::IndependentTag::orientation>(this, ARG(orientation));
  });
}
XYZ IndependentTag::get_TagHeadPosition() const { return get<&eng::IndependentTag::headPos>(this); }
void IndependentTag::set_TagHeadPosition(const XYZ& value) {
  call([&] {
    // An XYZ can be made from nullptr; such a value is refused here.
    requireGiven(value);
    change<&eng::IndependentTag::setHeadPos>(this, ARG(value));
  });
}
bool IndependentTag::get_HasLeader() const { return get<&eng::IndependentTag::hasLeader>(this); }
void IndependentTag::set_HasLeader(bool leader) { set<&eng::IndependentTag::hasLeader>(this, ARG(leader)); }

XYZ IndependentTag::get_LeaderElbow() const {
  return call([&] {
    const eng::IndependentTag& tag = engine(this);
    // A straight leader has no elbow to report, so having a leader is not enough.
    if (!tag.hasLeader || tag.leader.isStraight)
      throw InvalidOperationException("There is no leader or the leader is straight.");
    return tag.leader.elbow;
  });
}
void IndependentTag::set_LeaderElbow(const XYZ& value) {
  call([&] {
    requireGiven(value);
    // Has no check for a leader of its own, unlike the getter: refusing is left to the engine's
    // setter.
    change<&eng::IndependentTag::setLeaderElbow>(this, ARG(value));
  });
}
XYZ IndependentTag::get_LeaderEnd() const {
  return call([&] {
    // The end can be read only while it is free; an attached one throws as well as a missing one.
    if (!engine(this).hasFreeEnd()) throw InvalidOperationException("");
    return engine(this).leader.end;
  });
}
void IndependentTag::set_LeaderEnd(const XYZ& value) {
  call([&] {
    requireGiven(value);
    // Asked before the change, so that the caller gets this message. To move an attached end, set
    // its condition to Free first.
    if (!engine(this).hasFreeEnd())
      throw InvalidOperationException("There is no leader for this tag, or the leader end is not free.");
    change<&eng::IndependentTag::setLeaderEnd>(this, ARG(value));
  });
}
DB::LeaderEndCondition IndependentTag::get_LeaderEndCondition() const {
  return get<&eng::IndependentTag::endCondition>(this);
}
void IndependentTag::set_LeaderEndCondition(DB::LeaderEndCondition leaderendcondition) {
  set<&eng::IndependentTag::setLeaderEndCondition>(this, ARG(leaderendcondition));
}
bool IndependentTag::CanLeaderEndConditionBeAssigned(DB::LeaderEndCondition leaderEndCondition) const {
  // Asks without changing anything, so callers can test a condition before they assign it.
  return call([&] { return engine(this).canLeaderEndConditionBeAssigned(leaderEndCondition); });
}

}  // namespace Vantrel::Tarsil::DB
