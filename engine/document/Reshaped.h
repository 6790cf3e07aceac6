// The elements whose shapes may have changed since an operation began, though nothing that they use has: walls beside
// one that has moved, the rooms between them. For those who listen to changes, as events and updaters do.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

// Whether an element looks otherwise now, or others do that follow from it: by its fields, or by the values with which
// its family draws it. Both are of one class, and the later one stands in its document.
bool differsInShape(const Element& before, const Element& now);
// The fields of which one has changed then.
FieldSet fieldsOfShape(const ARuntimeClass& elementClass);

class Reshaped final : public Overview {
  ADocument& document_;
  kvx::set<ElementId> all_, news_;
  bool isListening_ = false, hasAll_ = false;
  void requireAll();
public:
  explicit Reshaped(ADocument& document) : document_(document) {}
  // With a transaction, an undo or a redo. Costs a test where nobody listens.
  static void begin(ADocument& document);
  // Null: nobody listened when it began.
  static const kvx::set<ElementId>* sinceBegin(ADocument& document);
  static kvx::set<ElementId> takeNews(ADocument& document);  // since they were last taken
  void changed(const Element&) override {}
  void gone(const Element&) override {}
  void reshaped(ElementId id) override {
    if (isListening_) all_.insert(id), news_.insert(id);
  }
};

}  // namespace Vantrel::Engine
