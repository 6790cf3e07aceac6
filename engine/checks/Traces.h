// Finds elements that meet: in the same mark, in the same place, along the same line. Each leaves a trace there.
#pragma once
#include <cmath>
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

struct Trace {
  std::uint64_t place;       // only in the same place can they meet,
  double from = 0, to = 1;   // and they do where these stretches
  double foot = 0, top = 1;  // and these overlap
  bool meets(const Trace& other) const {
    return from < other.to && other.from < to && foot < other.top && other.foot < top;
  }
  bool covers(const Trace& other) const {
    return from <= other.from && to >= other.to && foot <= other.foot && top >= other.top;
  }
};
std::uint64_t placeOf(std::initializer_list<std::int64_t> numbers);  // another one for other numbers
inline std::int64_t numberOf(ElementId id) { return id.get_IntegerValue(); }
inline std::int64_t coarse(double feet) { return std::llround(feet * 1e4); }  // far finer than anybody builds

// Changes are only noted until somebody asks. Old entries stay: whoever asks looks again.
class Traces : public Overview {
public:
  using Ids = std::vector<ElementId>;
  using Groups = std::vector<Ids>;  // of elements that meet, ascending
  explicit Traces(const ADocument& document) : document_(document) {}
  void changed(const Element& e) final;
  void gone(const Element&) final {}
  Groups meeting(Ids ids);  // all groups that one of these belongs to
  Groups meeting();         // all groups
protected:
  virtual std::optional<Trace> traceOf(const Element& e) const = 0;  // none: it meets nobody
private:
  using Entries = std::vector<std::uint64_t>;  // ascending; half of the place, then the id
  struct Standing;
  void list(const Element& e, Entries& entries) const;
  void readAll();
  void update();
  std::vector<Standing> standingAt(std::uint64_t place) const;
  void group(std::vector<Standing>& standing, Groups& groups) const;

  const ADocument& document_;
  // The latest are few, so that a change need not go through the entries of a whole model.
  Entries entries_, latest_;
  Ids changed_;
  std::size_t limit_ = 0;  // with more of them, reading all anew is as good; 0: nothing is read yet
};

}  // namespace Vantrel::Engine
