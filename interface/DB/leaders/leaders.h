// What texts and symbols share to show their leaders. Not for add-ins.
#pragma once
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {
class Leader;
class LeaderArray;
}
namespace Vantrel::Tarsil {

Ref<DB::LeaderArray> leadersOf(const eng::Element& owner);  // in the order in which they were made
Ref<DB::Leader> leaderOf(const eng::Element& owner, int number);

}  // namespace Vantrel::Tarsil
