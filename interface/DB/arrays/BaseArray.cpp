/*
 * Makes linear and radial arrays and gives access to their members, their count and their label.
 * The static makers pass through one template, make, which checks the view and the elements, runs
 * the engine's function inside a change and returns ids; Create then looks the new array up by its
 * id. The setters check first and change afterwards, so a refused value leaves the array as it
 * was.
 */
#include "interface/DB/arrays/BaseArray.h"
#include "engine/arrays/ArrayLabel.h"
#include "engine/arrays/BaseArray.h"
#include "engine/families/Family.h"
#include "engine/views/DBView.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyParameter.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/parameters/Definition.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using Ids = std::vector<ElementId>;

// Refuses whatever name is given, so the parameter isn't even named.
void BaseArray::set_Name(const String&) {
  throw InvalidOperationException("Name could not be set because it must be unique!");
}
int BaseArray::get_NumMembers() const { return get<&eng::BaseArray::getNumMembers>(this); }
// Null when the array has no label. Otherwise a new FamilyParameter is made on each call, so
// compare labels by id, not by reference.
Ref<FamilyParameter> BaseArray::get_Label() const {
  return call([&]() -> Ref<FamilyParameter> {
    const eng::ArrayLabel* label = eng::ArrayLabel::find(engine(this));
    return label ? New<FamilyParameter>(documentOf(this), label->parameterId) : nullptr;
  });
}
void BaseArray::set_Label(const Ref<FamilyParameter>& familyParameter) {
  call([&] {
    // Comes before the checks of the parameter, so outside a family even null is refused, and a
    // foreign parameter gets this message rather than the next one.
    if (!eng::getOwnerFamily(documentOf(this)))
      throw InvalidOperationException("BaseArray only can be labled in family document.");
    // Must hold before the parameter's id is stored: an id means something only within its own
    // document.
    if (familyParameter && !familyParameter->isOf(documentOf(this)))
      throw ArgumentException("The parameter belongs to another document.", "familyParameter");
    if (familyParameter && familyParameter->get_Definition()->get_ParameterType() != ParameterType::Integer)
      throw ArgumentException("The family parameter's ParameterType is not ParameterType.Integer.", "");
    // Null passes the checks above and becomes an empty id, which takes the label off.
    change(this,
           [&] { eng::ArrayLabel::set(engine(this), familyParameter ? familyParameter->paramId() : ElementId()); });
  });
}
Ref<ElementArray> BaseArray::get_OrigMembers() const {
  return call([&] { return list<ElementArray, Element>(documentOf(this), engine(this).getOriginalMemberIds()); });
}
Ref<ElementArray> BaseArray::get_CopyMembers() const {
  return call([&] { return list<ElementArray, Element>(documentOf(this), engine(this).getCopiedMemberIds()); });
}

void BaseArray::set_NumMembers(int value) {
  call([&] {
    // Asked before the change begins, so a count the array can't have throws and moves nothing.
    if (!engine(this).canHaveNumMembers(value)) throw ArgumentOutOfRangeException("", "");
    change(this, [&] { engine(this).changeNumMembers(documentOf(this), value); });
  });
}

// Runs one of the engine's makers: make(document, ids, count, way there, anchor).
template<class Result, class Chosen, class F, class... A>
static Result make(F make, const Arg<Ref<Document>>& document, const Arg<Ref<View>>& view, const Arg<Chosen>& chosen,
                   const Arg<A>&... how) {
  // Hands the lambda the engine's values in the order of the arguments. The Arg objects stay at
  // hand because they know the parameter names that the errors need.
  return callChecked(
      [&](eng::ADocument& d, const eng::DBView&, const Chosen& ids, auto&... values) {
        // The view is only checked for belonging to the document; it isn't passed on to the
        // engine's maker.
        requireIn(d, view.value, view.info.argName);
        // Chosen is either one id or a list. The braces make a list of one from an id and copy a
        // list, so the engine's maker gets a list in both cases.
        requireFound(d, Ids{ids}, chosen.info.argName);
        // The checks above run before this change starts. Result(...) turns what the engine
        // returns into what the caller named: one id for a new array, a list for loose copies.
        return change(d, "Regeneration failed.", [&] { return Result(make(d, Ids{ids}, values...)); });
      },
      document, view, chosen, how...);
}
// Turns the id of a new array back into its interface class, by asking the document for it.
template<class P> static Ref<P> in(const Ref<Document>& document, ElementId id) {
  return as<P>(document->get_Element(id));
}

// Result is named as ElementId, while Chosen follows from the argument: here it is one id, in the
// next overload a list. Both use the same engine function.
Ref<LinearArray> LinearArray::Create(const Ref<DB::Document>& aDoc, const Ref<View>& dBView, ElementId id, int count,
                                     const XYZ& translationToAnchorMember, ArrayAnchorMember anchorMember) {
  return in<LinearArray>(aDoc, make<ElementId>(eng::Pattern::create, ARG(aDoc), ARG(dBView), ARG(id), ARG(count),
                                               ARG(translationToAnchorMember), ARG(anchorMember)));
}
Ref<LinearArray> LinearArray::Create(const Ref<DB::Document>& aDoc, const Ref<View>& dBView, const Ids& ids, int count,
                                     const XYZ& translationToAnchorMember, ArrayAnchorMember anchorMember) {
  return in<LinearArray>(aDoc, make<ElementId>(eng::Pattern::create, ARG(aDoc), ARG(dBView), ARG(ids), ARG(count),
                                               ARG(translationToAnchorMember), ARG(anchorMember)));
}
// Gives back a list of ids and not an array object, so the caller has to fetch the elements from
// the document.
Ids LinearArray::ArrayElementsWithoutAssociation(const Ref<DB::Document>& aDoc, const Ref<View>& dBView, const Ids& ids,
                                                 int count, const XYZ& translationToAnchorMember,
                                                 ArrayAnchorMember anchorMember) {
  return make<Ids>(eng::Pattern::arrayElementsWithoutAssociation, ARG(aDoc), ARG(dBView), ARG(ids), ARG(count),
                   ARG(translationToAnchorMember), ARG(anchorMember));
}
// Uses the engine's function for several elements; make turns the one id into a list.
Ids LinearArray::ArrayElementWithoutAssociation(const Ref<DB::Document>& aDoc, const Ref<View>& dBView, ElementId id,
                                                int count, const XYZ& translationToAnchorMember,
                                                ArrayAnchorMember anchorMember) {
  return make<Ids>(eng::Pattern::arrayElementsWithoutAssociation, ARG(aDoc), ARG(dBView), ARG(id), ARG(count),
                   ARG(translationToAnchorMember), ARG(anchorMember));
}
// Depends on the count alone, so it can be asked before there is a document or an element.
bool LinearArray::IsValidArraySize(int count) { return eng::Pattern::isValidArraySize(count); }
bool LinearArray::IsElementArrayable(const Ref<DB::Document>& aDoc, ElementId id) {
  return call([](eng::ADocument& d, ElementId id) { return eng::Pattern::isElementArrayable(d, id); }, ARG(aDoc),
              ARG(id));
}

// Like the linear maker, but the place of the anchor member is given by an axis and an angle
// instead of a vector. make passes both through unchanged, so their order here must be that of the
// engine's function.
Ref<RadialArray> RadialArray::Create(const Ref<DB::Document>& aDoc, const Ref<View>& dBView, ElementId id, int count,
                                     const Ref<Line>& axis, double angle, ArrayAnchorMember anchorMember) {
  return in<RadialArray>(aDoc, make<ElementId>(eng::RadialArray::create, ARG(aDoc), ARG(dBView), ARG(id), ARG(count),
                                               ARG(axis), ARG(angle), ARG(anchorMember)));
}
Ref<RadialArray> RadialArray::Create(const Ref<DB::Document>& aDoc, const Ref<View>& dBView, const Ids& ids, int count,
                                     const Ref<Line>& axis, double angle, ArrayAnchorMember anchorMember) {
  return in<RadialArray>(aDoc, make<ElementId>(eng::RadialArray::create, ARG(aDoc), ARG(dBView), ARG(ids), ARG(count),
                                               ARG(axis), ARG(angle), ARG(anchorMember)));
}
// Returns ids as its linear counterpart does, but turns the elements about the axis.
Ids RadialArray::ArrayElementsWithoutAssociation(const Ref<DB::Document>& aDoc, const Ref<View>& dBView, const Ids& ids,
                                                 int count, const Ref<Line>& axis, double angle,
                                                 ArrayAnchorMember anchorMember) {
  return make<Ids>(eng::RadialArray::arrayElementsWithoutAssociation, ARG(aDoc), ARG(dBView), ARG(ids), ARG(count),
                   ARG(axis), ARG(angle), ARG(anchorMember));
}
Ids RadialArray::ArrayElementWithoutAssociation(const Ref<DB::Document>& aDoc, const Ref<View>& dBView, ElementId id,
                                                int count, const Ref<Line>& axis, double angle,
                                                ArrayAnchorMember anchorMember) {
  return make<Ids>(eng::RadialArray::arrayElementsWithoutAssociation, ARG(aDoc), ARG(dBView), ARG(id), ARG(count),
                   ARG(axis), ARG(angle), ARG(anchorMember));
}
// Asks the radial class and not Pattern, so check a count with the kind of array that is to be
// made.
bool RadialArray::IsValidArraySize(int count) { return eng::RadialArray::isValidArraySize(count); }

}  // namespace Vantrel::Tarsil::DB
