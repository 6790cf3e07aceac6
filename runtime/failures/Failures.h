// The vocabulary of failures: how bad they are, what may settle them, and what names them.
#pragma once
#include "runtime/Enum.h"
#include "runtime/GuidEnum.h"

namespace Vantrel::Tarsil::DB {

// Warnings may stay. What is worse must be settled, or the transaction is rolled back.
ENUM(FailureSeverity, None, Warning, Error, DocumentCorruption)
// Default: the one that the definition of the failure names.
ENUM(FailureResolutionType, Invalid, Default, CreateElements, DeleteElements, SkipElements, MoveElements, FixElements,
     DetachElements, QuitEditMode, UnlockConstraints, SetValue, SaveDocument, ShowElements, Others = 100000)
// What those answer who deal with failures: see FailuresAccessor.
ENUM(FailureProcessingResult, Continue, ProceedWithCommit, ProceedWithRollBack, WaitForUserInput)

class FailureDefinitionId : public GuidEnum {
public:
  using GuidEnum::GuidEnum;
  friend bool operator==(const FailureDefinitionId& a, const FailureDefinitionId& b) {
    return a.get_Guid() == b.get_Guid();
  }
};

// Names a posted failure, to take it back.
class FailureMessageKey {
  std::int32_t number_ = 0;
public:
  FailureMessageKey() = default;  // of none
  FailureMessageKey(std::nullptr_t) : number_(-1) {}
  explicit FailureMessageKey(std::int32_t number) : number_(number) {}
  bool IsNull() const { return number_ < 0; }
  bool IsValid() const { return number_ > 0; }
  bool IsEqual(const FailureMessageKey& other) const;  // refuses null, unlike the others
  bool Equals(const FailureMessageKey& obj) const { return !obj.IsNull() && obj == *this; }
  int GetHashCode() const { return number_; }
  friend bool operator==(const FailureMessageKey&, const FailureMessageKey&) = default;
};

}  // namespace Vantrel::Tarsil::DB
