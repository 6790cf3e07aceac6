// The lasting identity of an element. It holds in every copy of the document's file, and is never given twice: two
// copies that are developed further apart name their new elements differently.
#pragma once
#include <optional>
#include "runtime/Guid.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

class ElementBasis {
  Tarsil::Guid episode_;
  Tarsil::DB::ElementId id_;
public:
  ElementBasis(const Tarsil::Guid& episode, Tarsil::DB::ElementId id) : episode_(episode), id_(id) {}
  std::string toString() const;  // "b8b7c1f0-1c5d-4a52-9d55-5d0d7e1f2a3b-0000002a"
  static std::optional<ElementBasis> fromString(std::string_view text);
  Tarsil::DB::ElementId id() const { return id_; }  // that it had when it was made, and has in copies of the file
  friend bool operator==(const ElementBasis&, const ElementBasis&) = default;
};

}  // namespace Vantrel::Engine
