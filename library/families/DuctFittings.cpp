// What joins ducts: round, rectangular and oval ones, and those of two shapes.
#include "library/fittings.h"

using namespace library;

template<ConnectorProfileType shape, void (Fitting::*part)()> static void draw(Draft& d) {
  (Fitting(d, {Carries::Air, shape}).*part)();
}
template<ConnectorProfileType from> static void drawToRound(Draft& d) {
  Fitting(d, {Carries::Air, from}).transition(Round);
}

extern const Programs DuctFittings{
    {"Round duct elbow", "Duct fitting", draw<Round, &Fitting::elbow>},
    {"Round duct tee", "Duct fitting", draw<Round, &Fitting::tee>},
    {"Round duct cross", "Duct fitting", draw<Round, &Fitting::cross>},
    {"Round duct tap", "Duct fitting", draw<Round, &Fitting::tap>},
    {"Round duct transition", "Duct fitting", draw<Round, &Fitting::transition>},
    {"Round duct union", "Duct fitting", draw<Round, &Fitting::unite>},
    {"Round duct cap", "Duct fitting", draw<Round, &Fitting::cap>},
    {"Rectangular duct elbow", "Duct fitting", draw<Angular, &Fitting::elbow>},
    {"Rectangular duct tee", "Duct fitting", draw<Angular, &Fitting::tee>},
    {"Rectangular duct cross", "Duct fitting", draw<Angular, &Fitting::cross>},
    {"Rectangular duct tap", "Duct fitting", draw<Angular, &Fitting::tap>},
    {"Rectangular duct transition", "Duct fitting", draw<Angular, &Fitting::transition>},
    {"Rectangular duct union", "Duct fitting", draw<Angular, &Fitting::unite>},
    {"Rectangular duct cap", "Duct fitting", draw<Angular, &Fitting::cap>},
    {"Rectangular to round duct", "Duct fitting", drawToRound<Angular>},
    {"Oval duct elbow", "Duct fitting", draw<Oval, &Fitting::elbow>},
    {"Oval duct tee", "Duct fitting", draw<Oval, &Fitting::tee>},
    {"Oval duct cross", "Duct fitting", draw<Oval, &Fitting::cross>},
    {"Oval duct tap", "Duct fitting", draw<Oval, &Fitting::tap>},
    {"Oval duct transition", "Duct fitting", draw<Oval, &Fitting::transition>},
    {"Oval duct union", "Duct fitting", draw<Oval, &Fitting::unite>},
    {"Oval duct cap", "Duct fitting", draw<Oval, &Fitting::cap>},
    {"Oval to round duct", "Duct fitting", drawToRound<Oval>},
};
