// What a fitting joins, and how large that is.
#pragma once
#include "engine/families/FamilyInstance.h"
#include "engine/networks/joining.h"

namespace Vantrel::Engine {

struct FittingWay {
  int number = 0;            // the fitting's connector
  ConnectorAt other{};       // that it leads to, behind a transition if one is between
  ElementId transitionId{};  // invalid: none is
  const Run* run() const { return cast<Run>(other.owner); }
  bool isSide() const { return run() && other.number > 1; }  // of a run that goes on
  geo::Vec out{};                                            // where it leaves the fitting
  geo::Vec through{};                                        // a point of its axis
};
std::vector<FittingWay> waysOf(const FamilyInstance& fitting);
std::optional<ConnectorAt> joinedTo(const Element& owner, int number);
std::optional<ConnectorAt> beyond(const Element& fitting, int entrance);  // that leads on to one other

bool areAlike(const Profile& a, const Profile& b);
// The other one's profile as a connector sees it there, whose height may run where the width of that one does.
Profile seenBy(const geo::Frame& own, const ConnectorAt& other);
// Whether they are alike and lie alike: none is turned about the line that leads through both.
bool fitEachOther(const ConnectorAt& one, const ConnectorAt& other);
bool setProfileOf(const FamilyInstance& fitting, int number, const Profile& p);  // false: its type says how large it is
inline ConnectorProfileType shapeOf(const ConnectorAt& c) { return c.profile().shape; }

void putAt(const FamilyInstance& fitting, const geo::Trf& to);
geo::Trf axesAlong(geo::Vec z, geo::Vec near);  // z, and as much of the other as is across it

}  // namespace Vantrel::Engine
