/*
 * Tells whether a design option is the primary one, which option is active in a document and which
 * one an element belongs to, asking the engine at the time of the call.
 */
#include "interface/DB/options/DesignOption.h"
#include "engine/options/DesignOption.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

bool DesignOption::get_IsPrimary() const { return get<&eng::DesignOption::getIsPrimary>(this); }
ElementId DesignOption::GetActiveDesignOptionId(const Ref<DB::Document>& document) {
  return call([](eng::ADocument& d) { return eng::DesignOption::getActiveDesignOptionId(d); }, ARG(document));
}

Ref<DB::DesignOption> Element::get_DesignOption() const {
  return ref<DB::DesignOption, &eng::Element::designOptionId>(this);
}

}  // namespace Vantrel::Tarsil::DB
