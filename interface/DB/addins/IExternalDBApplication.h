// An add-in that works without a user interface. It is a shared object with one class and one line:
//   class Pinning : public IExternalDBApplication { … };
//   TARSIL_ADD_IN(Pinning, "Pinning", "b4d1cb5e-3f66-4a3b-a1b6-5d0b5d6f8a01", "Your company")
#pragma once
#include <tarsil/version.h>
#include "interface/ApplicationServices/ControlledApplication.h"
#include "interface/Attributes/Attributes.h"

namespace Vantrel::Tarsil::DB {

ENUM(ExternalDBApplicationResult, Succeeded = 0, Failed = -1)

class IExternalDBApplication : public virtual Object {
public:
  // Once, before there is any document: add your handlers here. Failed, or an exception: the add-in does not run.
  virtual ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) = 0;
  // At the end, when all documents are closed.
  virtual ExternalDBApplicationResult OnShutdown(
      const Ref<ApplicationServices::ControlledApplication>& application) = 0;
};

// What the host finds in the shared object, before any code of it runs.
struct AddInEntry {
  const char* version;  // of the library that the add-in was built with
  const char *name, *id, *vendorId;
  Ref<IExternalDBApplication> (*make)();
  // Null: its class does not say.
  const Attributes::TransactionAttribute* transaction;
  const Attributes::RegenerationAttribute* regeneration;
  const Attributes::JournalingAttribute* journaling;
};

// "b4d1cb5e-3f66-4a3b-a1b6-5d0b5d6f8a01", with or without braces and dashes.
constexpr bool isGuid(const char* text) {
  int digits = 0;
  for (; *text; ++text) {
    const char c = *text;
    const bool isDigit = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F');
    if (!isDigit && c != '-' && c != '{' && c != '}') return false;
    digits += isDigit;
  }
  return digits == 32;
}

template<class A> constexpr AddInEntry addInEntry(const char* name, const char* id, const char* vendorId) {
  if (!isGuid(id)) throw "the id of an add-in is a GUID";  // it is evaluated while the add-in is compiled
  AddInEntry entry{TARSIL_VERSION, name,    id,     vendorId, [] { return Ref<IExternalDBApplication>(New<A>()); },
                   nullptr,        nullptr, nullptr};
  if constexpr (requires { A::transaction; }) entry.transaction = &A::transaction;
  if constexpr (requires { A::regeneration; }) entry.regeneration = &A::regeneration;
  if constexpr (requires { A::journaling; }) entry.journaling = &A::journaling;
  return entry;
}

}  // namespace Vantrel::Tarsil::DB

#define TARSIL_ADD_IN(Class, name, id, vendorId)                                                                   \
  extern "C" {                                                                                                     \
  extern constinit const ::Vantrel::Tarsil::DB::AddInEntry tarsilAddIn = ::Vantrel::Tarsil::DB::addInEntry<Class>( \
      name, id, vendorId);                                                                                         \
  }
