// What an add-in says of its class, once and for all classes derived from it:
//   class Pinning : public IExternalDBApplication {
//   public:
//     static constexpr TransactionAttribute transaction{TransactionMode::Manual};
//     static constexpr RegenerationAttribute regeneration{RegenerationOption::Manual};
//     static constexpr JournalingAttribute journaling{JournalingMode::NoCommandData};
// The host reads them when it loads the add-in.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::Attributes {

ENUM(TransactionMode, Automatic, Manual, ReadOnly)  // who opens transactions for its commands
ENUM(RegenerationOption, Manual)                    // it asks for a regeneration itself
ENUM(JournalingMode, UsingCommandData, NoCommandData)

class TransactionAttribute {
  TransactionMode m_mode;
public:
  explicit constexpr TransactionAttribute(TransactionMode mode) : m_mode(mode) {}
  constexpr TransactionMode get_Mode() const { return m_mode; }
};
class RegenerationAttribute {
  RegenerationOption m_option;
public:
  explicit constexpr RegenerationAttribute(RegenerationOption option) : m_option(option) {}
  constexpr RegenerationOption get_Option() const { return m_option; }
};
class JournalingAttribute {
  JournalingMode m_mode;
public:
  explicit constexpr JournalingAttribute(JournalingMode mode) : m_mode(mode) {}
  constexpr JournalingMode get_Mode() const { return m_mode; }
};

}  // namespace Vantrel::Tarsil::Attributes
