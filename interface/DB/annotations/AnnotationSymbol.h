// Symbols that are drawn in one view: north arrows, marks, signs.
#pragma once
#include "interface/DB/families/Family.h"

namespace Vantrel::Tarsil::DB {

class LeaderArray;

class AnnotationSymbolType : public FamilySymbol {
public:
  using FamilySymbol::FamilySymbol;
};

class AnnotationSymbol : public FamilyInstance {
public:
  using FamilyInstance::FamilyInstance;
  Ref<FamilyInstance> get_AsFamilyInstance() const;
  Ref<DB::AnnotationSymbolType> get_AnnotationSymbolType() const;
  void set_AnnotationSymbolType(const Ref<DB::AnnotationSymbolType>& value);
  Ref<LeaderArray> get_Leaders() const;
  void addLeader();
  void removeLeader();                      // the latest
  Ref<AnnotationSymbol> duplicate() const;  // in the same place
};

}  // namespace Vantrel::Tarsil::DB
