// Sizes as people write them: "12x8", "6ø".
#pragma once
#include "engine/runs/QynCurve.h"

namespace Vantrel::Engine {

std::string sizeText(const ADocument& document, Domain domain, const Profile& profile);

}  // namespace Vantrel::Engine
