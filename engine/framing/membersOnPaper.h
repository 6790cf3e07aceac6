// What stands for beams, braces and columns on drawings beside their shapes.
#pragma once

namespace Vantrel::Engine {

class FamilyInstance;
struct Notes;

void annotateMember(const FamilyInstance& member, Notes& notes);

}  // namespace Vantrel::Engine
