// Implemented by levels: what is copied upstairs belongs to the storey on which it stands then.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class Storey {
public:
  static const Storey* find(const Element* e) { return dynamic_cast<const Storey*>(e); }  // null: it is no level
  virtual double getHeight() const = 0;
  virtual const Storey* findHigher(double rise) const = 0;  // the level that lies so much higher; null: there is none
  virtual ElementId getLevelId() const = 0;
protected:
  ~Storey() = default;
};

// Implemented by groups. Before they are copied up to other levels, each has to have its own.
class StoreyByStorey {
public:
  static const StoreyByStorey* find(const Element& e) { return dynamic_cast<const StoreyByStorey*>(&e); }
  virtual void prepareToRise(double by) const = 0;
protected:
  ~StoreyByStorey() = default;
};

}  // namespace Vantrel::Engine
