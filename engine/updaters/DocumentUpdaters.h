// The updaters that have changed a document and are not optional: where they do not run, what they look after may go
// wrong. The document names them, also to those who do not have them.
#pragma once
#include "engine/document/ADocument.h"
#include "runtime/Guid.h"

namespace Vantrel::Engine {

class UpdaterId;

class DocumentUpdaters : public ElementClass<DocumentUpdaters, InternalElement> {
public:
  struct Record {
    Tarsil::Guid addIn, updater;
    std::string addInName, updaterName;
    static constexpr auto members() {
      return std::tuple(&Record::addIn, &Record::updater, &Record::addInName, &Record::updaterName);
    }
  };
  FIELD(Arr<Record>, records);

  bool isSameThingAs(const Element& other) const override;          // of the same updaters
  static void remember(ADocument& document, const Record& record);  // once for each updater
  void regenerate(ADocument& document) const override;              // also when a file is opened
private:
  mutable bool compared_ = false;
};

}  // namespace Vantrel::Engine
