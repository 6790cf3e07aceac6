// Dimensions, in projects and in families.
#include "engine/dimensions/DimensionStyle.h"
#include "engine/dimensions/kinds.h"
#include "engine/dimensions/SpotElevation.h"
#include "engine/solids/feature.h"
#include "engine/views/DBView.h"
#include "interface/core/checks.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/Document.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;

// Creates linear, angular, arc length, radial and spot dimensions, plus alignments, in a view.
// References are screened first, by leadsInto for their document and by measurable for something
// to measure on their element; the engine then makes the dimension inside a create step. In
// families each kind has one overload that takes a type and does the work through newOf, and one
// without a type that finds the usual type through newUsual and calls the first. The two change
// steps are then nested, so the type and the dimension belong together.
static bool leadsInto(const Ref<DB::Document>& document, const Ref<DB::Reference>& reference) {
  const eng::ADocument* own = reference->native().document.ptr();  // none: it was read from a text
  return !own || own == &engine(document);
}
// Takes the argument together with its name, so the exception can say which reference was wrong.
// The reference is dereferenced by leadsInto, so it must not be null here.
static void requireIn(const Ref<DB::Document>& document, const Arg<Ref<DB::Reference>>& reference) {
  if (!leadsInto(document, reference.value))
    throw ArgumentException("It is an invalid reference.", reference.info.argName);
}

// The line must run within the plane of the view, so its direction has to be square to the normal.
// For a normal of (0,0,1), the direction (1,0,0) gives 0 and passes, while (0,0,1) gives 1 and is
// refused. Only the direction counts, so a line parallel to the plane but away from it passes too.
static void requireInPlane(const eng::DBView& view, const geo::Line& line) {
  const auto plane = view.getPlane();  // none: it looks from anywhere
  if (plane && std::abs(dot(plane->z(), line.direction)) >= geo::kEqual)
    throw InvalidOperationException("The direction of dimension is invalid.");
}

Ref<DB::Dimension> ItemFactoryBase::NewDimension(const Ref<DB::View>& view, const Ref<DB::Line>& line,
                                                 const Ref<DB::ReferenceArray>& references) {
  return call([&] {
    require(view && line && references);
    requireIn(engine(getDocument()), view, "view");
    const geo::Line& along = std::get<geo::Line>(engine(line).shape());
    requireInPlane(engine(view), along);
    // Null references and those of another document are left out without an error, so the engine
    // may get fewer than the caller passed, or none at all. NewLinearDimension refuses such a
    // reference instead.
    std::vector<geo::Reference> all;
    for (const Ref<DB::Reference>& r : references)
      if (r && leadsInto(getDocument(), r)) all.push_back(engine(r));
    return create<DB::Dimension>(engine(getDocument()), "", [&](eng::ADocument& document) {
      return eng::LinearDimString::create(document, along, all, engine(view).id());
    });
  });
}
// Checks the type completely before anything is made, then lets the overload without a type do the
// work and changes the type of its result.
Ref<DB::Dimension> ItemFactoryBase::NewDimension(const Ref<DB::View>& view, const Ref<DB::Line>& line,
                                                 const Ref<DB::ReferenceArray>& references,
                                                 const Ref<DB::DimensionType>& dimensionType) {
  return call([&] {
    require(bool(dimensionType));
    requireIn(engine(getDocument()), dimensionType, "dimensionType");
    if (dimensionType->get_StyleType() != DB::DimensionStyleType::Linear)
      throw ArgumentException("The dimension type is a non-linear dimension type.", "dimensionType");
    // This outer change encloses the one in the inner NewDimension, so creating the dimension and
    // giving it its type form one operation.
    return change(engine(getDocument()), [&] {
      const Ref<DB::Dimension> made = NewDimension(view, line, references);
      if (made) eng::changeTypeId(engine(made), engine(dimensionType).id());
      return made;
    });
  });
}

Ref<DB::Dimension> ItemFactoryBase::NewAlignment(const Ref<DB::View>& view, const Ref<DB::Reference>& reference1,
                                                 const Ref<DB::Reference>& reference2) {
  return call(
      getDocument().ptr(),
      [&](const eng::DBView& in, const geo::Reference& first, const geo::Reference& second) {
        // Null arguments have to be dealt with before this point, as leadsInto reads the
        // reference. These lines therefore stand inside the call, which has already turned both
        // references into engine ones.
        requireIn(getDocument(), ARG(reference1));
        requireIn(getDocument(), ARG(reference2));
        validateCanModifyDocument(engine(getDocument()));
        return create<DB::Dimension>(engine(getDocument()), "", [&](eng::ADocument&) {
          const DB::ElementId made = eng::LinearDimString::align(in, first, second);
          // The engine answers with the default id when it cannot align the two, and that is
          // turned into the error for unfit input.
          if (made == DB::ElementId()) errToExceptionHandler(eng::Err::Unfit);
          return made;
        });
      },
      ARG(view), ARG(reference1), ARG(reference2));
}

// --- in families

static const geo::Reference& measurable(const Ref<DB::Document>& document, const Ref<DB::Reference>& reference,
                                        const char* refusal, const char* argName) {
  // The element is looked up only if the reference belongs to this document. A foreign reference
  // gives null and meets the same refusal as one whose element is not found or has no matching
  // feature.
  const eng::Element* e = leadsInto(document, reference) ? engine(document).find(reference->get_ElementId()) : nullptr;
  if (!e || !e->getFeature(engine(reference))) throw ArgumentException(refusal, argName);
  return engine(reference);
}

// Leaves the wording to the caller, so each kind of dimension can name the style it wanted. The
// type must not be null.
static void requireStyle(const Ref<DB::DimensionType>& type, DB::DimensionStyleType style, const char* refusal) {
  if (type->get_StyleType() != style) throw ArgumentException(refusal, "dimensionType");
}
// The shared last step for dimensions of a given type. It works in the document of the type and
// not in that of the factory.
static Ref<DB::Dimension> newOf(const Ref<DB::DimensionType>& type, FunctionRef<DB::ElementId(eng::ADocument&)> make) {
  return create<DB::Dimension>(documentOf(type.ptr()), "", [&](eng::ADocument& document) {
    const DB::ElementId made = make(document);
    // Must stand before the next line, which dereferences the element found under this id.
    if (made == DB::ElementId()) errToExceptionHandler(eng::Err::Unfit);
    // The engine's create functions are not told the type, so it is given to the finished
    // dimension within the same step.
    eng::changeTypeId(*document.find(made), engine(type).id());
    return made;
  });
}
// Makes one of the usual type, which may have to be made, too.
static Ref<DB::Dimension> newUsual(const Ref<DB::Document>& in, DB::DimensionStyleType style,
                                   FunctionRef<Ref<DB::Dimension>(const Ref<DB::DimensionType>&)> make) {
  // Finding the type may add one to the document, so it happens inside the change that also makes
  // the dimension. The make function opens its own step within this one.
  return change(engine(in), [&] {
    const DB::ElementId type = eng::DimensionStyle::getOrCreateDefault(engine(in), style);
    return make(wrap<DB::DimensionType>(engine(in).find(type)));
  });
}

Ref<DB::Dimension> FamilyItemFactory::NewLinearDimension(const Ref<DB::View>& view, const Ref<DB::Line>& line,
                                                         const Ref<DB::ReferenceArray>& references,
                                                         const Ref<DB::DimensionType>& dimensionType) {
  return call(
      getDocument().ptr(),
      [&](const eng::DBView& in, const geo::Curve& drawn, const auto&...) {
        // The type is judged before the references, so a wrong style is reported first.
        requireStyle(dimensionType, DB::DimensionStyleType::Linear, "The dimension type is not linear dimension type.");
        std::vector<geo::Reference> all;
        for (const Ref<DB::Reference>& r : references) {
          // all.size() is the index of the current reference, because each earlier one was either
          // added or ended the call. If the third is bad, two have been added and the message says
          // "Reference [2]".
          const std::string refusal = "Reference [" + std::to_string(all.size()) + "] in references input is invalid.";
          all.push_back(measurable(getDocument(), r, refusal.c_str(), "references"));
        }
        // The drawn curve arrives as a general one, while the engine and the plane check need the
        // line itself. The parameter type DB::Line is what makes this std::get fit.
        const geo::Line& along = std::get<geo::Line>(drawn.shape());
        requireInPlane(in, along);
        return newOf(dimensionType, [&](eng::ADocument& document) {
          return eng::LinearDimString::create(document, along, all, in.id());
        });
      },
      ARG(view), ARG(line), ARG(references), ARG(dimensionType));
}
Ref<DB::Dimension> FamilyItemFactory::NewLinearDimension(const Ref<DB::View>& view, const Ref<DB::Line>& line,
                                                         const Ref<DB::ReferenceArray>& references) {
  return call([&] {
    // The lambda calls the overload with four arguments, which does all the checking. The usual
    // type is therefore found, or made, before view, line and references have been looked at.
    return newUsual(getDocument(), DB::DimensionStyleType::Linear,
                    [&](const auto& type) { return NewLinearDimension(view, line, references, type); });
  });
}

Ref<DB::Dimension> FamilyItemFactory::NewAngularDimension(const Ref<DB::View>& view, const Ref<DB::Arc>& arc,
                                                          const Ref<DB::Reference>& firstRef,
                                                          const Ref<DB::Reference>& secondRef,
                                                          const Ref<DB::DimensionType>& dimensionType) {
  return call(
      getDocument().ptr(),
      [&](const eng::DBView& in, const geo::Curve& drawn, const auto&...) {
        requireStyle(dimensionType, DB::DimensionStyleType::Angular,
                     "The dimension type is not angular dimension type.");
        // The two references are checked separately, so the exception names the one that failed
        // although the message is the same.
        const geo::Reference& first = measurable(getDocument(), firstRef, "The reference is invalid.", "firstRef");
        const geo::Reference& second = measurable(getDocument(), secondRef, "The reference is invalid.", "secondRef");
        return newOf(dimensionType, [&](eng::ADocument& document) {
          return eng::AngularDim::create(document, drawn, first, second, in.id());
        });
      },
      ARG(view), ARG(arc), ARG(firstRef), ARG(secondRef), ARG(dimensionType));
}
Ref<DB::Dimension> FamilyItemFactory::NewAngularDimension(const Ref<DB::View>& view, const Ref<DB::Arc>& arc,
                                                          const Ref<DB::Reference>& firstRef,
                                                          const Ref<DB::Reference>& secondRef) {
  return call([&] {
    return newUsual(getDocument(), DB::DimensionStyleType::Angular,
                    [&](const auto& type) { return NewAngularDimension(view, arc, firstRef, secondRef, type); });
  });
}

Ref<DB::Dimension> FamilyItemFactory::NewArcLengthDimension(const Ref<DB::View>& view, const Ref<DB::Arc>& arc,
                                                            const Ref<DB::Reference>& arcRef,
                                                            const Ref<DB::Reference>& firstRef,
                                                            const Ref<DB::Reference>& secondRef,
                                                            const Ref<DB::DimensionType>& dimensionType) {
  return call(
      getDocument().ptr(),
      [&](const eng::DBView& in, const geo::Curve& drawn, const auto&...) {
        // Two styles are accepted here, ArcLength and Linear. Only when the style is not ArcLength
        // does requireStyle get to decide, so its refusal speaks of a linear type alone.
        if (dimensionType->get_StyleType() != DB::DimensionStyleType::ArcLength)
          requireStyle(dimensionType, DB::DimensionStyleType::Linear,
                       "The dimension type is not linear dimension type.");
        // This reference is the arc to be measured along, and the next two are where the measure
        // begins and ends. Unlike theirs, its refusal carries an empty argument name and names
        // arcRef in the message.
        const geo::Reference& along = measurable(getDocument(), arcRef, "arcRef is invalid.", "");
        const geo::Reference& first = measurable(getDocument(), firstRef, "The reference is invalid.", "firstRef");
        const geo::Reference& second = measurable(getDocument(), secondRef, "The reference is invalid.", "secondRef");
        return newOf(dimensionType, [&](eng::ADocument& document) {
          return eng::ArcLengthDim::create(document, drawn, along, first, second, in.id());
        });
      },
      ARG(view), ARG(arc), ARG(arcRef), ARG(firstRef), ARG(secondRef), ARG(dimensionType));
}
Ref<DB::Dimension> FamilyItemFactory::NewArcLengthDimension(const Ref<DB::View>& view, const Ref<DB::Arc>& arc,
                                                            const Ref<DB::Reference>& arcRef,
                                                            const Ref<DB::Reference>& firstRef,
                                                            const Ref<DB::Reference>& secondRef) {
  return call([&] {
    // Asks for the ArcLength style, which the overload with a type accepts directly.
    return newUsual(getDocument(), DB::DimensionStyleType::ArcLength, [&](const auto& type) {
      return NewArcLengthDimension(view, arc, arcRef, firstRef, secondRef, type);
    });
  });
}

Ref<DB::Dimension> FamilyItemFactory::NewRadialDimension(const Ref<DB::View>& view, const Ref<DB::Reference>& arcRef,
                                                         const DB::XYZ& origin,
                                                         const Ref<DB::DimensionType>& dimensionType) {
  return call(
      getDocument().ptr(),
      [&](const eng::DBView& in, const auto&...) {
        requireStyle(dimensionType, DB::DimensionStyleType::Radial, "The dimension type is not radial dimension type.");
        const geo::Reference& arc = measurable(getDocument(), arcRef, "The reference is invalid", "arcRef");
        // origin is passed on as a point, without a test of where it lies in relation to the arc
        // or the view.
        return newOf(dimensionType,
                     [&](eng::ADocument& document) { return eng::RadialDim::create(document, arc, origin, in.id()); });
      },
      ARG(view), ARG(arcRef), ARG(origin), ARG(dimensionType));
}
Ref<DB::Dimension> FamilyItemFactory::NewRadialDimension(const Ref<DB::View>& view, const Ref<DB::Reference>& arcRef,
                                                         const DB::XYZ& origin) {
  return call([&] {
    return newUsual(getDocument(), DB::DimensionStyleType::Radial,
                    [&](const auto& type) { return NewRadialDimension(view, arcRef, origin, type); });
  });
}

// --- spot dimensions

static Ref<DB::SpotDimension> newSpot(const Ref<DB::Document>& in, DB::DimensionStyleType kind,
                                      const Ref<DB::View>& view, const Ref<DB::Reference>& reference,
                                      const DB::XYZ& refPt, const Arg<DB::XYZ>& origin, const Arg<DB::XYZ>& bend,
                                      const Arg<DB::XYZ>& end, bool hasLeader) {
  // The body is kept in a lambda so that it can be run at the end with details taken from one of
  // the arguments.
  const auto make = [&] {
    requireGiven(refPt);
    requireGiven(view, reference);
    // Comes after the null tests above, since it reads the reference.
    requireIn(in, ARG(reference));
    // The loop goes over pointers because the three arguments are references to Arg values, which
    // a braced list would otherwise copy. The first null point is reported under its own name, in
    // the order origin, bend, end.
    for (const auto* point : {&origin, &bend, &end})
      if (isNull(point->value)) throwNullArgument(point->info);
    requireIn(engine(in), view, "view");
    return create<DB::SpotDimension>(engine(in), "", [&](eng::ADocument& document) {
      const DB::ElementId made = eng::SpotElevation::create(document, kind, engine(reference), origin.value,
                                                            {bend.value, end.value, hasLeader}, engine(view).id());
      // A default id means that the engine found nothing to measure. Throwing inside the create
      // step keeps that id from being returned as a dimension.
      if (made == DB::ElementId()) throw InvalidOperationException("The reference names nothing that can be measured.");
      return made;
    });
  };
  // origin carries the info that ARG recorded in the public method, and its at is given to call.
  // The public methods thus need no call of their own, but they must wrap origin with ARG
  // themselves.
  return call(make, origin.info.at);
}
Ref<DB::SpotDimension> Document::NewSpotCoordinate(const Ref<DB::View>& view, const Ref<DB::Reference>& reference,
                                                   const DB::XYZ& origin, const DB::XYZ& bend, const DB::XYZ& end,
                                                   const DB::XYZ& refPt, bool hasLeader) {
  return newSpot(getDocument(), DB::DimensionStyleType::SpotCoordinate, view, reference, refPt, ARG(origin), ARG(bend),
                 ARG(end), hasLeader);
}
// Differs from NewSpotCoordinate only in the style handed to newSpot, so a change to the checks
// there affects both.
Ref<DB::SpotDimension> Document::NewSpotElevation(const Ref<DB::View>& view, const Ref<DB::Reference>& reference,
                                                  const DB::XYZ& origin, const DB::XYZ& bend, const DB::XYZ& end,
                                                  const DB::XYZ& refPt, bool hasLeader) {
  return newSpot(getDocument(), DB::DimensionStyleType::SpotElevation, view, reference, refPt, ARG(origin), ARG(bend),
                 ARG(end), hasLeader);
}

}  // namespace Vantrel::Tarsil::Creation
