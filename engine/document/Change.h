// What the log keeps of each change, so that it can be undone and done again.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

struct Change {
  ElementId id;
  std::uint32_t bytes;   // that the other state takes up
  Owner<Element> other;  // the element on the other side of the change; null: none, or its numbers tell it
  std::uint64_t stamp;   // that it has there
  std::uint32_t change;  // and its change before this one
  // Where a number alone was written, the word in which it lies stands for the other side.
  std::uint32_t word = 0;  // its place in the element; 0: the other side is whole
  Word number = 0;
  FieldSet noted = 0;  // the fields in which the two have been seen to differ

  bool isWhole() const { return word == 0; }
  bool hasOther() const { return other || !isWhole(); }  // else the element is new, or has gone
  FieldSet differences(const Element& now, FieldSet among = kAllFields) const {
    const ARuntimeClass& c = now.getRuntimeClass();
    return isWhole() ? c.differences(now, *other, among) : c.differences(now, word, number, among);
  }
  FieldSet swapFields(Element& now) {  // and gives the differences
    const ARuntimeClass& c = now.getRuntimeClass();
    return isWhole() ? c.swapFields(now, *other) : c.swapWord(now, word, number);
  }
  void makeWhole(const Element& now) {  // for those who want to see what it was, and before anything else happens to it
    if (isWhole()) return;
    other = ARuntimeClass::copyOf(now);
    swapFields(*other);
    bytes = now.getRuntimeClass().bytes;
    word = 0;
  }
};

}  // namespace Vantrel::Engine
