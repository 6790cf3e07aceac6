// What holds for all views of a document as long as it is open.
#include "engine/views/activeView.h"
#include "engine/views/DBView.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

Ref<View> Document::get_ActiveView() const {
  return call([&] { return wrap<View>(eng::getActiveView(engine(this))); });
}

MassDisplayTemporaryOverrideType Document::get_MassDisplayTemporaryOverride() const {
  return call([&] { return eng::getMassDisplay(engine(this)); });
}
void Document::set_MassDisplayTemporaryOverride(MassDisplayTemporaryOverrideType overrideType) {
  call([&] {
    requireMember(overrideType);
    eng::setMassDisplay(engine(this), overrideType);
  });
}

}  // namespace Vantrel::Tarsil::DB
