// How a beam ends where it meets others. Ends have numbers: 0, where its line starts, and 1.
#pragma once
#include "runtime/Object.h"

namespace Vantrel::Tarsil::DB {

class IExtension : public Object {
public:
  virtual bool get_Extended(int index) const = 0;  // it goes on to the far side of the others
  virtual void set_Extended(int index, bool value) = 0;
  virtual bool get_SymbolicExtended(int index) const = 0;  // and so do lines that stand for it
  virtual void set_SymbolicExtended(int index, bool value) = 0;
  virtual bool get_HasMiter(int index) const = 0;  // both of two go on
  virtual bool get_IsMiterLocked(int index) const = 0;
  virtual void set_IsMiterLocked(int index, bool value) = 0;
};

}  // namespace Vantrel::Tarsil::DB
