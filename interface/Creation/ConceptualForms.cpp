// Forms of conceptual design, from picked lines and edges.
#include "engine/dividedSurfaces/DividedSurface.h"
#include "engine/families/Family.h"
#include "engine/forms/FormElem_Creator.h"
#include "interface/core/checks.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/dividedSurfaces/DividedSurface.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/forms/Form.h"
#include "interface/DB/geometry/Reference.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
using eng::FormElem_Creator, eng::Picks;

// Turns picked references into conceptual forms and divided surfaces of a family document. The
// form methods share one path: conceptual() checks the family, the pick helpers turn wrapped
// references into engine picks, and newForms or newOneForm makes, regenerates and wraps the result
// inside one change. The picks are gathered before that change begins, so a bad argument is
// refused while the document is still untouched. NewDividedSurface goes its own way through create
// and does without the family check.
static const char* const kNotRenewed = "Document regeneration failed.";

// The caller works out the condition, so null and empty end in the same exception. The argument is
// named "profile" even when a whole array of profiles was tested.
static void requireProfiles(bool given) {
  if (!given) throw ArgumentException("The profile cannot be null or empty.", "profile", FunctionId::ofMember());
}
// Keeps the order of the references and stops at the first null one. An empty array gives empty
// picks without complaint, so a caller that needs at least one item must test that first, as
// profileFrom does. argName goes into usedIn as well as into the exception thrown here.
static Picks picksOf(const eng::ADocument& document, const Ref<DB::ReferenceArray>& references, const char* argName,
                     const char* nullItem) {
  Picks picks;
  for (const Ref<DB::Reference>& r : references) {
    if (!r) throw ArgumentException(nullItem, argName, FunctionId::ofMember());
    picks.push_back(r->usedIn(document, argName));
  }
  return picks;
}
// The null test has to come first in the condition, since get_IsEmpty is called through the same
// reference.
static Picks profileFrom(const eng::ADocument& document, const Ref<DB::ReferenceArray>& profile) {
  requireProfiles(profile && !profile->get_IsEmpty());
  return picksOf(document, profile, "profile", "Items in profile cannot be null.");
}
// The outer array is tested here and each inner one again by profileFrom. Three profiles of which
// the second is empty are therefore refused as a whole, with the same message as an empty outer
// array.
static std::vector<Picks> profilesFrom(const eng::ADocument& document, const Ref<DB::ReferenceArrayArray>& profiles) {
  requireProfiles(profiles && !profiles->get_IsEmpty());
  std::vector<Picks> all;
  for (const Ref<DB::ReferenceArray>& p : profiles) all.push_back(profileFrom(document, p));
  return all;
}

// Asked before anything else: only some families take such forms.
static eng::ADocument& conceptual(const Ref<DB::Document>& document) {
  validateFamilyCreationMethod(engine(document), eng::FamilyOperation::Form);
  return engine(document);
}

// make(document) gives the ids of new forms; select(ids) what is returned of them. Or nothing is left behind.
template<class Make, class Select> static auto newForms(eng::ADocument& document, Make make, Select select) {
  // Making, regenerating and selecting all happen inside this one change, so a throw from any of
  // the three leaves it before it is finished.
  return change(document, kNotRenewed, [&] {
    std::vector<DB::ElementId> made;
    try {
      made = make(document);
    } catch (const geo::GeometryError&) { errToExceptionHandler(eng::Err::Unfit); }
    // Regeneration comes before select, which therefore looks up the forms in a document that has
    // already been renewed.
    if (document.regenerate() != eng::Err::None) throw InvalidOperationException(kNotRenewed);
    return select(made);
  });
}
// For operations that must yield exactly one form. The count is judged in the select step, still
// inside the change, so an unwelcome number of forms fails the whole operation: no ids and two ids
// both throw, and only a single id is wrapped.
template<class Make> static Ref<DB::Form> newOneForm(eng::ADocument& document, Make make) {
  return newForms(document, make, [&](const std::vector<DB::ElementId>& made) {
    if (made.empty()) throw InvalidOperationException("No form is created.");
    if (made.size() > 1) throw InvalidOperationException("More than one form are created.");
    return wrap<DB::Form>(document.find(made[0]));
  });
}

Ref<DB::Form> FamilyItemFactory::NewLoftForm(bool isSolid, const Ref<DB::ReferenceArrayArray>& profiles) {
  return call([&] {
    eng::ADocument& document = conceptual(getDocument());
    const std::vector<Picks> picks = profilesFrom(document, profiles);
    // The creator takes the flag the other way round: isSolid true is passed as false. The other
    // forms made by the creator do the same.
    return newOneForm(document, [&](auto& d) { return FormElem_Creator::createFormByLoft(d, picks, !isSolid); });
  });
}
Ref<DB::Form> FamilyItemFactory::NewExtrusionForm(bool isSolid, const Ref<DB::ReferenceArray>& profile,
                                                  const DB::XYZ& direction) {
  return call([&] {
    eng::ADocument& document = conceptual(getDocument());
    const Picks picks = profileFrom(document, profile);
    // direction goes through a nested call, entered only once the family and the profile have been
    // accepted. With both a bad profile and a bad direction, the profile is what gets reported.
    return call(
        [&](const DB::XYZ& way) {
          return newOneForm(document, [&](auto& d) {
            return FormElem_Creator::createFormByExtrude(d, picks, geo::toVec(way), !isSolid);
          });
        },
        ARG(direction));
  });
}
Ref<DB::Form> FamilyItemFactory::NewSweptBlendForm(bool isSolid, const Ref<DB::ReferenceArray>& path,
                                                   const Ref<DB::ReferenceArrayArray>& profiles) {
  return call([&] {
    eng::ADocument& document = conceptual(getDocument());
    const std::vector<Picks> picks = profilesFrom(document, profiles);
    // Profiles are judged before the path. The path is refused here only when it is null; its
    // items are checked by picksOf, which lets an empty path through to the creator.
    if (!path) throw ArgumentNullException("path");
    const Picks way = picksOf(document, path, "path", "Items in path cannot be null.");
    return newOneForm(document,
                      [&](auto& d) { return FormElem_Creator::createFormBySweptBlend(d, picks, way, !isSolid); });
  });
}
// Returns an array because a revolve may give several forms, so it uses newForms directly and does
// without the count check of newOneForm. If the creator returns no ids, the caller gets an empty
// array and no exception. The angles are handed on as they come.
Ref<DB::FormArray> FamilyItemFactory::NewRevolveForms(bool isSolid, const Ref<DB::ReferenceArray>& profile,
                                                      const Ref<DB::Reference>& axis, double startAngle,
                                                      double endAngle) {
  return call([&] {
    eng::ADocument& document = conceptual(getDocument());
    const Picks picks = profileFrom(document, profile);
    if (!axis) throw ArgumentException("", "axis");
    const geo::Reference& about = axis->usedIn(document, "axis");
    return newForms(
        document,
        [&](auto& d) { return FormElem_Creator::createFormByRevolve(d, picks, about, startAngle, endAngle, !isSolid); },
        [&](const std::vector<DB::ElementId>& made) {
          const auto forms = New<DB::FormArray>();
          for (const DB::ElementId id : made) forms->Append(wrap<DB::Form>(document.find(id)));
          return forms;
        });
  });
}
Ref<DB::Form> FamilyItemFactory::NewFormByCap(bool isSolid, const Ref<DB::ReferenceArray>& profile) {
  return call([&] {
    eng::ADocument& document = conceptual(getDocument());
    const Picks picks = profileFrom(document, profile);
    return newOneForm(document, [&](auto& d) { return FormElem_Creator::createFormByCapping(d, picks, !isSolid); });
  });
}
// Changes a form that exists already instead of making one. It returns the id of that same form,
// which satisfies the count of one in newOneForm, so the result wraps the element that was passed
// in.
Ref<DB::Form> FamilyItemFactory::NewFormByThickenSingleSurface(bool isSolid, const Ref<DB::Form>& singleSurfaceForm,
                                                               const DB::XYZ& thickenDir) {
  return call([&] {
    eng::ADocument& document = conceptual(getDocument());
    if (!singleSurfaceForm)
      throw ArgumentException("The input form cannot be null.", "singleSurfaceForm", FunctionId::ofMember());
    // The form is edited through the document of this factory, so it has to belong to it.
    requireIn(document, singleSurfaceForm, "singleSurfaceForm");
    return call(
        [&](const DB::XYZ& way) {
          return newOneForm(document, [&](eng::ADocument& d) {
            const eng::FormElem& form = engine(singleSurfaceForm);
            form.thicken(geo::toVec(way));
            // Solid or cutting is set after the thickening, in the same change: isSolid false
            // gives isCutting true.
            d.edit(form)->isCutting = !isSolid;
            return std::vector{form.id()};
          });
        },
        ARG(thickenDir));
  });
}

Ref<DB::DividedSurface> FamilyItemFactory::NewDividedSurface(const Ref<DB::Reference>& hostReference) {
  return call(
      [&](auto&) {
        eng::ADocument& document = engine(getDocument());
        const geo::Reference& face = hostReference->usedIn(document, "hostReference");
        return create<DB::DividedSurface>(document, kNotRenewed, [&](eng::ADocument& d) {
          // A geometry error is reported here with the words for a failed regeneration, whereas
          // newForms hands it to errToExceptionHandler as Unfit.
          try {
            return eng::DividedSurface::create(d, face);
          } catch (const geo::GeometryError&) { throw InvalidOperationException(kNotRenewed); }
        });
      },
      ARG(hostReference));
}

}  // namespace Vantrel::Tarsil::Creation
