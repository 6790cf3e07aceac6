// What joins cable trays and conduits.
#include "library/fittings.h"

using namespace library;

template<bool isRound, void (Fitting::*part)()> static void draw(Draft& d) {
  (Fitting(d, {Carries::Cables, isRound}).*part)();
}

extern const Programs TrayFittings{{"Cable tray elbow", "Cable tray fitting", draw<false, &Fitting::elbow>},
                                   {"Cable tray tee", "Cable tray fitting", draw<false, &Fitting::tee>},
                                   {"Cable tray cross", "Cable tray fitting", draw<false, &Fitting::cross>},
                                   {"Cable tray transition", "Cable tray fitting", draw<false, &Fitting::transition>},
                                   {"Cable tray union", "Cable tray fitting", draw<false, &Fitting::unite>},
                                   {"Conduit elbow", "Conduit fitting", draw<true, &Fitting::elbow>},
                                   {"Conduit tee", "Conduit fitting", draw<true, &Fitting::tee>},
                                   {"Conduit cross", "Conduit fitting", draw<true, &Fitting::cross>},
                                   {"Conduit transition", "Conduit fitting", draw<true, &Fitting::transition>},
                                   {"Conduit union", "Conduit fitting", draw<true, &Fitting::unite>}};
