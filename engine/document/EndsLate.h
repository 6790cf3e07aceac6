// Implemented by overviews that leave something to the end of a transaction: whoever works in it may still do that
// himself, or think better of it. It is done before what stands in several places is made alike.
#pragma once
#include "engine/document/Overviews.h"

namespace Vantrel::Engine {

class EndsLate {
public:
  virtual void transactionEnds() = 0;  // all is up to date. Asked again as long as something follows from that
protected:
  ~EndsLate() = default;
};

}  // namespace Vantrel::Engine
