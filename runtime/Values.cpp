#include "runtime/Values.h"
#include "runtime/Exceptions.h"

namespace Vantrel::Tarsil::DB {

int ElementId::Compare(ElementId id) const {
  if (id.IsNull()) throw Exceptions::ArgumentNullException("id");
  return (*this > id) - (*this < id);
}
String ElementId::ToString() const { return std::to_string(id_); }

}  // namespace Vantrel::Tarsil::DB
