// What an add-in answers when a family that is being loaded is there already.
#pragma once
#include "runtime/Object.h"

namespace Vantrel::Tarsil::DB {

class Family;

enum class FamilySource { Project = 0, Family = 1 };

// False cancels the load, and so does an exception.
class IFamilyLoadOptions : public virtual Object {
public:
  // Overwrite: the types that are there take over the values that the new family gives them.
  virtual bool OnFamilyFound(bool familyInUse, bool& overwriteParameterValues) = 0;
  // Of a family within the one that is loaded. The source says whose version is to be used.
  virtual bool OnSharedFamilyFound(const Ref<Family>& sharedFamily, bool familyInUse, FamilySource& source,
                                   bool& overwriteParameterValues) = 0;
};

class TarsilUIFamilyLoadOptions : public IFamilyLoadOptions {  // lets the application decide, which accepts
public:
  bool OnFamilyFound(bool familyInUse, bool& overwriteParameterValues) override;
  bool OnSharedFamilyFound(const Ref<Family>& sharedFamily, bool familyInUse, FamilySource& source,
                           bool& overwriteParameterValues) override;
};

class CancelFamilyLoadOptions : public IFamilyLoadOptions {
public:
  bool OnFamilyFound(bool familyInUse, bool& overwriteParameterValues) override;
  bool OnSharedFamilyFound(const Ref<Family>& sharedFamily, bool familyInUse, FamilySource& source,
                           bool& overwriteParameterValues) override;
};

}  // namespace Vantrel::Tarsil::DB
