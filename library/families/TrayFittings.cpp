// What joins cable trays and conduits.
#include "library/fittings.h"

using namespace library;

// Makes a plain function of a Draft out of a shape, a method and a bottom, which is what the table
// below asks for. The Fitting lives for the one call. The brackets around .*part are needed, since
// a call binds more tightly than .* does.
template<ConnectorProfileType shape, void (Fitting::*part)(), Bottom bottom = Bottom::None> static void draw(Draft& d) {
  (Fitting(d, {Carries::Cables, shape, bottom}).*part)();
}
// Ladders and channels have the same shape and the same methods. Only the bottom differs: Fitting
// draws rungs or a sheet by it, and finish chooses the part type.
template<void (Fitting::*part)()> constexpr auto drawLadder = draw<Angular, part, Bottom::Rungs>;
template<void (Fitting::*part)()> constexpr auto drawChannel = draw<Angular, part, Bottom::Sheet>;

// Conduits name no bottom and are round, so they take the default of None. The template wants
// methods without arguments, so &Fitting::transition picks the overload that has none; a default
// argument alone would not do, as it is no part of the type.
extern const Programs TrayFittings{{"Cable tray elbow", "Cable tray fitting", drawLadder<&Fitting::elbow>},
                                   {"Cable tray tee", "Cable tray fitting", drawLadder<&Fitting::tee>},
                                   {"Cable tray cross", "Cable tray fitting", drawLadder<&Fitting::cross>},
                                   {"Cable tray transition", "Cable tray fitting", drawLadder<&Fitting::transition>},
                                   {"Cable tray union", "Cable tray fitting", drawLadder<&Fitting::unite>},
                                   {"Cable tray cap", "Cable tray fitting", drawLadder<&Fitting::cap>},
                                   {"Channel tray elbow", "Cable tray fitting", drawChannel<&Fitting::elbow>},
                                   {"Channel tray tee", "Cable tray fitting", drawChannel<&Fitting::tee>},
                                   {"Channel tray cross", "Cable tray fitting", drawChannel<&Fitting::cross>},
                                   {"Channel tray transition", "Cable tray fitting", drawChannel<&Fitting::transition>},
                                   {"Channel tray union", "Cable tray fitting", drawChannel<&Fitting::unite>},
                                   {"Channel tray cap", "Cable tray fitting", drawChannel<&Fitting::cap>},
                                   {"Conduit elbow", "Conduit fitting", draw<Round, &Fitting::elbow>},
                                   {"Conduit tee", "Conduit fitting", draw<Round, &Fitting::tee>},
                                   {"Conduit cross", "Conduit fitting", draw<Round, &Fitting::cross>},
                                   {"Conduit transition", "Conduit fitting", draw<Round, &Fitting::transition>},
                                   {"Conduit union", "Conduit fitting", draw<Round, &Fitting::unite>},
                                   {"Conduit cap", "Conduit fitting", draw<Round, &Fitting::cap>}};
