// Dimensions, in projects and in families.
#include "engine/dimensions/DimensionStyle.h"
#include "engine/dimensions/kinds.h"
#include "engine/dimensions/SpotElevation.h"
#include "engine/views/DBView.h"
#include "interface/core/checks.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/Document.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;

static std::vector<geo::Reference> referencesOf(const Ref<DB::ReferenceArray>& references) {
  std::vector<geo::Reference> all;
  for (const Ref<DB::Reference>& r : references)
    if (r) all.push_back(engine(r));
  return all;
}

Ref<DB::Dimension> ItemFactoryBase::NewDimension(const Ref<DB::View>& view, const Ref<DB::Line>& line,
                                                 const Ref<DB::ReferenceArray>& references) {
  return call([&] {
    require(view && line && references);
    requireIn(engine(document_), view, "view");
    return create<DB::Dimension>(engine(document_), "", [&](eng::ADocument& document) {
      return eng::LinearDimString::create(document, std::get<geo::Line>(engine(line).shape()), referencesOf(references),
                                          engine(view).id());
    });
  });
}
Ref<DB::Dimension> ItemFactoryBase::NewDimension(const Ref<DB::View>& view, const Ref<DB::Line>& line,
                                                 const Ref<DB::ReferenceArray>& references,
                                                 const Ref<DB::DimensionType>& dimensionType) {
  return call([&] {
    require(bool(dimensionType));
    requireIn(engine(document_), dimensionType, "dimensionType");
    if (dimensionType->get_StyleType() != DB::DimensionStyleType::Linear)
      throw ArgumentException("The dimension type is a non-linear dimension type.", "dimensionType");
    return change(engine(document_), [&] {
      const Ref<DB::Dimension> made = NewDimension(view, line, references);
      if (made) eng::changeTypeId(engine(made), engine(dimensionType).id());
      return made;
    });
  });
}

Ref<DB::Dimension> ItemFactoryBase::NewAlignment(const Ref<DB::View>& view, const Ref<DB::Reference>& reference1,
                                                 const Ref<DB::Reference>& reference2) {
  return call(
      document_.ptr(),
      [&](const eng::DBView& in, const geo::Reference& first, const geo::Reference& second) {
        validateCanModifyDocument(engine(document_));
        return create<DB::Dimension>(engine(document_), "", [&](eng::ADocument& document) {
          const DB::ElementId made = eng::LinearDimString::align(document, first, second, {0, 0, 1}, in.id());
          if (made == DB::ElementId()) errToExceptionHandler(eng::Err::Unfit);
          return made;
        });
      },
      ARG(view), ARG(reference1), ARG(reference2));
}

// --- spot dimensions

static Ref<DB::SpotDimension> newSpot(const Ref<DB::Document>& in, DB::DimensionStyleType kind,
                                      const Ref<DB::View>& view, const Ref<DB::Reference>& reference,
                                      const DB::XYZ& refPt, const Arg<DB::XYZ>& origin, const Arg<DB::XYZ>& bend,
                                      const Arg<DB::XYZ>& end, bool hasLeader) {
  return call([&] {
    requireGiven(refPt);
    requireGiven(view, reference);
    for (const auto* point : {&origin, &bend, &end})
      if (isNull(point->value)) throwNullArgument(point->info);
    requireIn(engine(in), view, "view");
    return create<DB::SpotDimension>(engine(in), "", [&](eng::ADocument& document) {
      const DB::ElementId made = eng::SpotElevation::create(document, kind, engine(reference), origin.value,
                                                            {bend.value, end.value, hasLeader}, engine(view).id());
      if (made == DB::ElementId()) throw InvalidOperationException("The reference names nothing that can be measured.");
      return made;
    });
  });
}
Ref<DB::SpotDimension> Document::NewSpotCoordinate(const Ref<DB::View>& view, const Ref<DB::Reference>& reference,
                                                   const DB::XYZ& origin, const DB::XYZ& bend, const DB::XYZ& end,
                                                   const DB::XYZ& refPt, bool hasLeader) {
  return newSpot(getDocument(), DB::DimensionStyleType::SpotCoordinate, view, reference, refPt, ARG(origin), ARG(bend),
                 ARG(end), hasLeader);
}
Ref<DB::SpotDimension> Document::NewSpotElevation(const Ref<DB::View>& view, const Ref<DB::Reference>& reference,
                                                  const DB::XYZ& origin, const DB::XYZ& bend, const DB::XYZ& end,
                                                  const DB::XYZ& refPt, bool hasLeader) {
  return newSpot(getDocument(), DB::DimensionStyleType::SpotElevation, view, reference, refPt, ARG(origin), ARG(bend),
                 ARG(end), hasLeader);
}

}  // namespace Vantrel::Tarsil::Creation
