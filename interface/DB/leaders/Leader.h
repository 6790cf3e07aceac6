// The lines that lead from a text or a symbol to what it is about.
#pragma once
#include "interface/core/Held.h"

namespace Vantrel::Engine {
struct Leader;
}
namespace Vantrel::Tarsil::DB {

class Document;
class Element;

class Leader : public Tarsil::PartOf<Leader, DB::Element, int> {
public:
  using Engine = Vantrel::Engine::Leader;
  using PartOf::PartOf;
  XYZ get_End() const;
  void set_End(const XYZ& value);
  XYZ get_Elbow() const;
  void set_Elbow(const XYZ& value);  // a straight one gets an elbow
  Ref<DB::Document> get_Document() const;
  Ref<DB::Element> get_Element() const;  // the text or symbol that has it
};

}  // namespace Vantrel::Tarsil::DB
