// What joins cable trays and conduits.
#include "library/fittings.h"

using namespace library;

template<ConnectorProfileType shape, void (Fitting::*part)()> static void draw(Draft& d) {
  (Fitting(d, {Carries::Cables, shape}).*part)();
}

extern const Programs TrayFittings{{"Cable tray elbow", "Cable tray fitting", draw<Angular, &Fitting::elbow>},
                                   {"Cable tray tee", "Cable tray fitting", draw<Angular, &Fitting::tee>},
                                   {"Cable tray cross", "Cable tray fitting", draw<Angular, &Fitting::cross>},
                                   {"Cable tray transition", "Cable tray fitting", draw<Angular, &Fitting::transition>},
                                   {"Cable tray union", "Cable tray fitting", draw<Angular, &Fitting::unite>},
                                   {"Cable tray cap", "Cable tray fitting", draw<Angular, &Fitting::cap>},
                                   {"Conduit elbow", "Conduit fitting", draw<Round, &Fitting::elbow>},
                                   {"Conduit tee", "Conduit fitting", draw<Round, &Fitting::tee>},
                                   {"Conduit cross", "Conduit fitting", draw<Round, &Fitting::cross>},
                                   {"Conduit transition", "Conduit fitting", draw<Round, &Fitting::transition>},
                                   {"Conduit union", "Conduit fitting", draw<Round, &Fitting::unite>},
                                   {"Conduit cap", "Conduit fitting", draw<Round, &Fitting::cap>}};
