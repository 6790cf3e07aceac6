// What hands have said of the ends of a beam, a brace or a column.
#pragma once
#include "engine/elements/Element.h"
#include "runtime/enumerations/Framing.h"

namespace Vantrel::Engine {

using Tarsil::DB::ColumnAttachmentCutStyle, Tarsil::DB::ColumnAttachmentJustification, Tarsil::DB::StickSymbolLocation;
using Tarsil::DB::Structure::BracePlanRepresentation;

struct MemberEnd {
  enum Extending : std::int8_t { Never = -1, AsUsual, Always };
  // Of a beam that meets others in a corner: whether it goes on to the far side of these.
  int extending = AsUsual;
  bool isShownShort = false;   // lines that stand for it end at the joint all the same, where the mitre is locked
  bool isMitreLocked = false;  // with that of the other beam
  // Of a column: the floor, roof, beam or plane at which it ends, in place of a level.
  ElementId targetId;
  ColumnAttachmentCutStyle cutStyle = ColumnAttachmentCutStyle::CutColumn;
  ColumnAttachmentJustification justification = ColumnAttachmentJustification::Minimum;
  double offset = 0;       // upwards from there
  ElementId connectionId;  // its type
  static constexpr auto members() {
    return std::tuple(&MemberEnd::extending, &MemberEnd::isShownShort, &MemberEnd::isMitreLocked, &MemberEnd::targetId,
                      &MemberEnd::cutStyle, &MemberEnd::justification, &MemberEnd::offset, &MemberEnd::connectionId);
  }
  bool isPossible() const {
    return isWithin(Limit::Offset, offset) && isMember(cutStyle) && isMember(justification) && extending >= Never &&
           extending <= Always;
  }
};
// What is sawn off a member, whoever stands there: all that lies above each of these planes. In the axes of its shape,
// from where that begins or ends; so it goes with it, and in a mirror.
struct Notch {
  struct Plane {
    XYZ out;
    double height = 0;
    static constexpr auto members() { return std::tuple(&Plane::out, &Plane::height); }
  };
  bool isAtEnd = false;
  Arr<Plane> planes;
  static constexpr auto members() { return std::tuple(&Notch::isAtEnd, &Notch::planes); }
  bool isPossible() const;
};

struct MemberEnds {  // the foot and the head of a column; the start and the end of a beam
  MemberEnd start, end;
  // How lines stand for it: at which height of its section, and in plans of levels that it passes.
  StickSymbolLocation stickSymbol = StickSymbolLocation::StickViewCenter;
  BracePlanRepresentation inPlans = BracePlanRepresentation::ParallelLine;
  Arr<Notch> notches{};
  bool isFinished = false;  // it was made to measure: neighbours cut nothing off any more
  // Then it goes on so far beyond its line, before it is sawn: where its shape begins, and where that ends.
  double startReach = 0, endReach = 0;
  static constexpr auto members() {
    return std::tuple(&MemberEnds::start, &MemberEnds::end, &MemberEnds::stickSymbol, &MemberEnds::inPlans,
                      &MemberEnds::notches, &MemberEnds::isFinished, &MemberEnds::startReach, &MemberEnds::endReach);
  }
  bool isPossible() const;
  const MemberEnd& operator[](int i) const { return i ? end : start; }
  MemberEnd& operator[](int i) { return i ? end : start; }
};

}  // namespace Vantrel::Engine
