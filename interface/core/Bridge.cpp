/*
 * Turns failures around an add-in's object into public exceptions: a null, an invalid instance, or
 * whatever its code threw. The last works only while an exception is being handled, because its
 * bare throw picks that one up.
 */
#include "interface/core/Bridge.h"

namespace Vantrel::Tarsil {

using namespace Exceptions;

// "A.B.IThing" gives "IThing". Without a dot, rfind gives npos, and npos + 1 wraps to 0, so the
// whole name stays.
static std::string titleOf(Type interface) {
  const std::string name = interface.get_FullName();
  return name.substr(name.rfind('.') + 1);
}

void BridgeBase::throwNull(Type interface) { throw ArgumentNullException("managed" + titleOf(interface)); }

void BridgeBase::throwInvalid(Type interface) {
  throw InvalidObjectException("The managed instance of the " + titleOf(interface) + " interface is not valid.");
}

void BridgeBase::rethrowExternal() {
  try {
    throw;
  } catch (const ApplicationException& e) {
    // Here alone a function id is at hand to pass on; the handlers below have none.
    throw ExternalApplicationException(e.get_Message(), std::current_exception(), e.get_FunctionId());
  } catch (const std::exception& e) {
    throw ExternalApplicationException(e.what(), std::current_exception());
  } catch (...) {
    throw ExternalApplicationException("An exception was thrown in the managed object.", std::current_exception());
  }
}

}  // namespace Vantrel::Tarsil
