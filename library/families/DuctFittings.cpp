// What joins ducts: round and rectangular ones.
#include "library/fittings.h"

using namespace library;

template<bool isRound, void (Fitting::*part)()> static void draw(Draft& d) {
  (Fitting(d, {Carries::Air, isRound}).*part)();
}

extern const Programs DuctFittings{
    {"Round duct elbow", "Duct fitting", draw<true, &Fitting::elbow>},
    {"Round duct tee", "Duct fitting", draw<true, &Fitting::tee>},
    {"Round duct cross", "Duct fitting", draw<true, &Fitting::cross>},
    {"Round duct tap", "Duct fitting", draw<true, &Fitting::tap>},
    {"Round duct transition", "Duct fitting", draw<true, &Fitting::transition>},
    {"Round duct union", "Duct fitting", draw<true, &Fitting::unite>},
    {"Round duct cap", "Duct fitting", draw<true, &Fitting::cap>},
    {"Rectangular duct elbow", "Duct fitting", draw<false, &Fitting::elbow>},
    {"Rectangular duct tee", "Duct fitting", draw<false, &Fitting::tee>},
    {"Rectangular duct cross", "Duct fitting", draw<false, &Fitting::cross>},
    {"Rectangular duct tap", "Duct fitting", draw<false, &Fitting::tap>},
    {"Rectangular duct transition", "Duct fitting", draw<false, &Fitting::transition>},
    {"Rectangular duct union", "Duct fitting", draw<false, &Fitting::unite>},
    {"Rectangular duct cap", "Duct fitting", draw<false, &Fitting::cap>},
};
