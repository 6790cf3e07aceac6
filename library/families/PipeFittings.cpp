// What joins pipes.
#include "library/fittings.h"

using namespace library;

template<void (Fitting::*part)()> static void draw(Draft& d) { (Fitting(d, {Carries::Water, Round}).*part)(); }

extern const Programs PipeFittings{{"Pipe elbow", "Pipe fitting", draw<&Fitting::elbow>},
                                   {"Pipe tee", "Pipe fitting", draw<&Fitting::tee>},
                                   {"Pipe cross", "Pipe fitting", draw<&Fitting::cross>},
                                   {"Pipe tap", "Pipe fitting", draw<&Fitting::tap>},
                                   {"Pipe transition", "Pipe fitting", draw<&Fitting::transition>},
                                   {"Pipe union", "Pipe fitting", draw<&Fitting::unite>},
                                   {"Pipe cap", "Pipe fitting", draw<&Fitting::cap>}};
