// Brings a family into a document that uses it, for the first time or again.
#pragma once
#include "engine/families/Family.h"
#include "engine/families/TypeCatalogue.h"

namespace Vantrel::Engine {

// Asked when the document has a family of that name already. False: it stays as it is. Overwrite: its types take over
// the values that the new one gives to types of these names.
using OnFamilyFound = FunctionRef<bool(const Family& found, bool isInUse, bool& overwrite)>;
// And when it has one that is shared and part of the new one. FromProject: the one that is there stays.
using OnSharedFound = FunctionRef<bool(const Family& found, bool isInUse, bool& fromProject, bool& overwrite)>;

struct WantedTypes {
  TypeCatalogue catalogue{};  // whose types come in place of those that the family brings; empty: those
  std::string name{};         // of the only one, in whatever case; empty: all
  bool onlyMissing = false;   // a family that is there gets that one, and stays as it is else
};

// In a sub-transaction: whatever fails leaves the document as it was. Types, parameters and materials that are there
// under the same names keep their ids. Null: it was cancelled, or cannot be.
const Family* loadFamily(ADocument& document, const FamilyDefinitionPtr& definition, const std::string& name,
                         OnFamilyFound ask, OnSharedFound askShared, const WantedTypes& types = {});
// Whether families of the one kind can be part of others: what is drawn in one plane holds nothing that stands in
// space.
bool canHold(const Family& whole, const Family& part);
bool isInUse(const Family& family);
// The name that the family of such a document has elsewhere: that of its file.
std::string getFamilyName(const ADocument& familyDocument);
// The same in a document that is to hold it. New ones are all called alike until somebody saves them: there, each gets
// a name of its own.
std::string findNameIn(const ADocument& document, const ADocument& familyDocument);

}  // namespace Vantrel::Engine
