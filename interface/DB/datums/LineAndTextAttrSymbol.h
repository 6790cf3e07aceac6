/*
 * Gives datum types their wrapper classes, each naming its engine class through the Engine alias
 * and inheriting its constructors; level and grid types share a base, so code written for that
 * base accepts both.
 */
#pragma once
#include "interface/DB/types/ElementType.h"

namespace Vantrel::Engine {
class GridAttributes;
class LevelAttributes;
class LineAndTextAttrSymbol;
}
namespace Vantrel::Tarsil::DB {

class LineAndTextAttrSymbol : public ElementType {  // a type of datums
public:
  using Engine = Vantrel::Engine::LineAndTextAttrSymbol;
  using ElementType::ElementType;
};

class LevelType : public LineAndTextAttrSymbol {
public:
  using Engine = Vantrel::Engine::LevelAttributes;
  using LineAndTextAttrSymbol::LineAndTextAttrSymbol;
};

class GridType : public LineAndTextAttrSymbol {
public:
  using Engine = Vantrel::Engine::GridAttributes;
  using LineAndTextAttrSymbol::LineAndTextAttrSymbol;
};

}  // namespace Vantrel::Tarsil::DB
