// The part of a shared model that an element belongs to.
#pragma once
#include "engine/elements/Element.h"
#include "runtime/WorksetId.h"

namespace Vantrel::Engine {

using Tarsil::DB::WorksetId;

inline WorksetId getWorksetId(const Element&) { return WorksetId(0); }  // a model that nobody divided has this one

}  // namespace Vantrel::Engine
