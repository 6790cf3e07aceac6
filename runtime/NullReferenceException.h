// What a null reference throws when somebody uses it. Add-ins that pass one on see an ArgumentNullException.
#pragma once
#include <stdexcept>

namespace Vantrel::Tarsil {

struct NullReferenceException : std::runtime_error {
  using std::runtime_error::runtime_error;
};

}  // namespace Vantrel::Tarsil
