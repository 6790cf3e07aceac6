/*
 * Groups elements that are already in the document, or places a group of a given type at a point.
 * Both methods first ask whether the document allows the operation, then settle its failures, and
 * only then call create to make the group. That order keeps a refused operation or an unsettled
 * document from reaching create.
 */
#include "engine/document/FailuresAccessor.h"
#include "engine/families/Family.h"
#include "engine/groups/ElementGroup.h"
#include "interface/core/checks.h"
#include "interface/core/elements.h"
#include "interface/Creation/ItemFactoryBase.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/groups/Group.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;

Ref<DB::Group> ItemFactoryBase::NewGroup(const Ref<DB::ElementSet>& elements) {
  return call(
      getDocument().ptr(),
      [&](const Ref<DB::ElementSet>& given) {
        validateFamilyCreationMethod(engine(getDocument()), eng::FamilyOperation::Group);
        if (given->get_IsEmpty()) throw ArgumentException("At least one element is required.", "elements");
        std::vector<DB::ElementId> free;
        // Null items and elements already in a group are passed over without an error. Of five
        // items, one null and two grouped, the other two form the group; the call fails when none
        // is left.
        for (const Ref<DB::Element>& e : given)
          if (e && engine(e).groupId == DB::ElementId()) free.push_back(engine(e).id());
        if (free.empty()) throw ArgumentException("All input elements already belong to groups.", "elements");
        if (eng::FailuresAccessor::settle(engine(getDocument())) != eng::Err::None) throw ApplicationException("");
        return create<DB::Group>(engine(getDocument()), "", [&](eng::ADocument& document) {
          const DB::ElementId made = eng::ElementGroup::create(document, free);
          // An invalid id is turned into an exception here, within the callback, so that it is not
          // returned as if a group had been made.
          if (made == DB::ElementId()) throw InvalidOperationException("");
          return made;
        });
      },
      ARG(elements));
}

Ref<DB::Group> ItemFactoryBase::PlaceGroup(const DB::XYZ& location, const Ref<DB::GroupType>& groupType) {
  return call(
      getDocument().ptr(),
      [&](const eng::ElementGroupType& type, const DB::XYZ& at) {
        validateFamilyCreationMethod(engine(getDocument()), eng::FamilyOperation::PlaceGroup);
        if (eng::FailuresAccessor::settle(engine(getDocument())) != eng::Err::None) throw ApplicationException("");
        return create<DB::Group>(engine(getDocument()), "",
                                 [&](eng::ADocument&) { return type.placeGroupAtLocation(at); });
      },
      ARG(groupType), ARG(location));
}

}  // namespace Vantrel::Tarsil::Creation
