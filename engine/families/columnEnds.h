// Columns that end at a floor, a roof, a beam or a reference plane in place of a level, and follow it.
#pragma once
#include "engine/cuts/SolidCut.h"
#include "engine/memberEnds/MemberEnds.h"

namespace Vantrel::Engine {

class FamilyInstance;

bool canBeAttached(const FamilyInstance& column);
bool canAttachTo(const Element& target);
const MemberEnd* attachmentOf(const FamilyInstance& column, int end);  // null: it ends at its level
void attach(const FamilyInstance& column, int end, const MemberEnd& how);
void detach(const FamilyInstance& column, int end);

// How high an upright column begins (0) or ends (1) at its target. None: it has none there, or does not meet it.
std::optional<double> heightAtTarget(const FamilyInstance& column, int end);
// The line of a slanted one, or one beside it, from and up to what it is attached to.
geo::Curve reaching(const FamilyInstance& column, const geo::Curve& line);
geo::RepPtr cutAtTargets(const FamilyInstance& column, const geo::RepPtr& whole);

// Out of what a column is attached to, where its attachment says so.
class TargetCut : public ElementClass<TargetCut, SolidCut> {};
void renewTargetCuts(const FamilyInstance& column);
void checkTargets(ADocument& document);  // warns of columns that do not meet theirs

}  // namespace Vantrel::Engine
