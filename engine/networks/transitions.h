// Transitions, which lie between two sizes or two shapes: they come where they are needed, and go when they serve
// nothing any more.
#pragma once
#include "engine/networks/fittingWays.h"

namespace Vantrel::Engine {

// The type of a transition between two shapes, or two sizes of one, that the type of one of these names: the first is
// asked first. Invalid: none does.
ElementId findTransition(const std::vector<const Run*>& runs, ConnectorProfileType one, ConnectorProfileType other);

// Where the run begins behind this connector of a fitting, with a transition between if it needs one. None: there is no
// place.
std::optional<geo::Vec> startBehind(const FamilyInstance& fitting, FittingWay& way);
void removeTransition(const FamilyInstance& fitting, FittingWay& way);  // then both are joined

// --- where a run leads on into another one, or ends at a fan, a basin or a diffuser, without any other fitting

// Whether it has another shape there than what it leads to, or another size than the neck at which it ends. Two runs of
// one shape may stay as somebody has joined them.
bool isUnlike(const Run& run, int end);
void leadOver(const Run& run, int end);          // between two sizes or shapes a transition comes
void removeIdle(const Run& run, int end);        // and between equal ones it goes
void removeIdleAtNeck(const Run& run, int end);  // if it leads to what ends a network

// --- at a neck, where nobody needs to know that a transition has come

bool hasTransitionAtNeck(const Run& run, int end);
bool endAtNeck(const Run& run, int end);  // without it. False: there is none, or the run does not lead to the neck
// One that people have insulated, or of which they have said something, stays when things are moved: they may come
// back.
bool mayGiveWay(const Run& run, int end);
// Those at the far ends of these runs go, and make room for what is to stand at the near ones. False: there are none.
bool makeRoom(const std::vector<ConnectorAt>& near);
// The transition that joins both. Null: there is none.
const FamilyInstance* transitionBetween(const ConnectorAt& one, const ConnectorAt& other);
bool isLedOver(const ConnectorAt& one, const ConnectorAt& other);  // one is a neck, and a transition joins both
void takeApart(const ConnectorAt& one, const ConnectorAt& other);  // without that transition, too
// Takes away a transition there that joins nobody else: it would be in the way of the next joint.
void removeLoose(const ConnectorAt& at);
void makeFree(const ConnectorAt& at);  // of whatever is joined there

}  // namespace Vantrel::Engine
