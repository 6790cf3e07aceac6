// Elements as rows of a file: the fields of each class once, the values of each element in their order.
#pragma once
#include "engine/documentFile/Database.h"
#include "engine/documentFile/Digest.h"
#include "engine/elements/Element.h"
#include "runtime/storage/Archive.h"

namespace Vantrel::Engine {

// Of files as they are written, and the first one that is read. A later version raises kFormat where this one would
// misread its files; what it has learned since, ARuntimeClass::readEarlier tells.
inline constexpr int kFormat = 3, kFirstFormat = 3;

[[noreturn]] void refuseFile(const std::string& why);

std::string describe(const ARuntimeClass& c);
void writeFields(const Element& e, Writer& data);

class StoredClasses {  // of a file
  struct StoredField {
    std::string name;
    const Field* field;  // null when this version does not know it, or means something else by it
    std::uint32_t size;
  };
  struct StoredClass {
    const ARuntimeClass* known = nullptr;
    std::vector<StoredField> fields;
  };
  std::vector<StoredClass> classes_;
public:
  StoredClasses(const Database& db, Digest& digest);
  const ARuntimeClass* find(int number) const {  // null: no row can have it
    return number >= 0 && number < int(classes_.size()) ? classes_[number].known : nullptr;
  }
  Owner<Element> read(int number, std::string_view data) const;
};

}  // namespace Vantrel::Engine
