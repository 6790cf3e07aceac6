/*
 * Reads and sets how the two ends of a beam go on past the beams they meet. FamilyInstance hands
 * out the utility for beams and null for other members. Setters store wishes in the beam's own end
 * records through set(), while the getters for extension and mitre ask the plan of BeamJoints what
 * came of them at that meeting. Each access goes through beam(), which checks the beam and the end
 * number anew.
 */
#include "interface/DB/framing/IExtension.h"
#include "engine/families/BeamJoints.h"
#include "engine/families/FamilyInstance.h"
#include "interface/core/Call.h"
#include "interface/DB/families/Family.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::MemberEnd;

namespace {

class BeamExtensionUtility final : public IExtension {
  const Ref<FamilyInstance> beam_;

  // Looked up at each call: it may be gone.
  const eng::FamilyInstance& beam(int index) const {
    // Stays null if the beam is gone, so a deleted beam and a member that is no beam end in the
    // same InvalidOperationException.
    const eng::FamilyInstance* found = nullptr;
    try {
      found = &engine(beam_);
    } catch (const InvalidObjectException&) {}
    if (!found || found->structuralType != eng::StructuralType::Beam) throw InvalidOperationException("");
    // The callers index ends and meetings with this number and make no check of their own.
    if (index != 0 && index != 1) throw ArgumentOutOfRangeException("", "bad argument", FunctionId::ofMember());
    return *found;
  }
  void set(int index, FunctionRef<void(MemberEnd&)> how) {
    // Comes before change(), so a bad index or a lost beam throws before an edit begins.
    const eng::FamilyInstance& own = beam(index);
    change(own.document(),
           [&] { own.document().edit(own)->ends.change([&](eng::MemberEnds& ends) { how(ends[index]); }); });
  }
  const MemberEnd& toldOf(int index) const { return (*beam(index).ends)[index]; }
  // Both ends of a corner in which these two alone go on.
  std::vector<eng::BeamPlan::Meeting::End> corner(int index) const {
    const eng::FamilyInstance& own = beam(index);
    const eng::BeamPlan& plan = own.document().overview<eng::BeamJoints>().plan();
    const eng::MemberPlace* place = plan.find(own.id());
    if (!place) return {};
    // A copy, since ends are erased from it and the plan must stay whole.
    auto ends = plan.meetingAt(*place, index).ends;
    // Ends that stop short do not count. Where three beams meet and two go on, those two form a
    // corner; for the third, isOwn is false and the result is empty.
    std::erase_if(ends, [](const auto& e) { return !e.isExtended; });
    const bool isOwn = std::any_of(ends.begin(), ends.end(), [&](const auto& e) { return e.member == place; });
    if (ends.size() != 2 || !isOwn) ends.clear();
    return ends;
  }

public:
  explicit BeamExtensionUtility(Ref<FamilyInstance> beam) : beam_(std::move(beam)) {}

  bool get_Extended(int index) const override {
    return call([&] {
      const eng::FamilyInstance& own = beam(index);
      const eng::BeamPlan& plan = own.document().overview<eng::BeamJoints>().plan();
      const eng::MemberPlace* place = plan.find(own.id());
      // A beam without a place in the plan has only its stored wish, and anything but Always reads
      // as false.
      if (!place) return toldOf(index).extending == MemberEnd::Always;
      for (const auto& e : plan.meetingAt(*place, index).ends)
        if (e.member == place) return e.isExtended;
      return false;
    });
  }
  void set_Extended(int index, bool value) override {
    call([&] { set(index, [&](MemberEnd& e) { e.extending = value ? MemberEnd::Always : MemberEnd::Never; }); });
  }
  bool get_SymbolicExtended(int index) const override {
    return call([&] {
      if (!get_Extended(index)) return false;
      // False only at a locked mitre whose end is marked as shown short; elsewhere the lines go as
      // far as the beam does.
      return !(get_HasMiter(index) && get_IsMiterLocked(index)) || !toldOf(index).isShownShort;
    });
  }
  void set_SymbolicExtended(int index, bool value) override {
    call([&] { set(index, [&](MemberEnd& e) { e.isShownShort = !value; }); });
  }
  bool get_HasMiter(int index) const override {
    return call([&] { return !corner(index).empty(); });
  }
  bool get_IsMiterLocked(int index) const override {
    return call([&] {
      const auto ends = corner(index);
      // Both beams have to agree: with one end locked and the other not, this is false. A partner
      // that is no longer found counts as not locked.
      return !ends.empty() && std::all_of(ends.begin(), ends.end(), [&](const auto& e) {
        const auto* member = beam(index).document().template find<eng::FamilyInstance>(e.member->id);
        return member && (*member->ends)[e.number].isMitreLocked;
      });
    });
  }
  // Writes this beam's end alone, so the getter may stay false until the other beam is locked too.
  void set_IsMiterLocked(int index, bool value) override {
    call([&] { set(index, [&](MemberEnd& e) { e.isMitreLocked = value; }); });
  }
};

}  // namespace

Ref<IExtension> FamilyInstance::get_ExtensionUtility() const {
  return call([&]() -> Ref<IExtension> {
    const bool isBeam = engine(this).structuralType == eng::StructuralType::Beam;
    // The utility needs a Ref it can edit through, hence the const_cast in a const getter.
    return isBeam ? Ref<IExtension>(New<BeamExtensionUtility>(Ref<FamilyInstance>(const_cast<FamilyInstance*>(this))))
                  : nullptr;
  });
}

}  // namespace Vantrel::Tarsil::DB
