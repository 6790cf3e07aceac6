// A project to build frames in: beams and columns whose sections of 1 by 1 foot lie in the middle of their lines.
#pragma once
#include "interface/DB/analytical/AnalyticalModel.h"
#include "interface/DB/analytical/AnalyticalModelSelector.h"
#include "interface/testing/familyModel.h"

namespace Vantrel::Tarsil {

// Loads a beam type and a column type as it is constructed, places members between two points, and
// reads back their analytical lines. Both types come from newMember, which draws a box in a family
// document and lets its length follow the instance. Tests place members with beam and column, then
// compare lineOf or pass on references from partOf.
struct FrameModel : FamilyModel {
  // The initializers call newMember, which works because the base FamilyModel is complete before
  // them.
  Ref<DB::FamilySymbol> beamType = newMember("Beam", eng::BuiltInCategory::OST_StructuralFraming, {1, 0, 0});
  Ref<DB::FamilySymbol> columnType = newMember("Column", eng::BuiltInCategory::OST_StructuralColumns, {0, 0, 1});

  // The direction along must be X for members that lie; everything else is drawn as standing.
  Ref<DB::FamilySymbol> newMember(const char* name, eng::BuiltInCategory category, const DB::XYZ& along) {
    const Ref<DB::Document> made = newFamily(name, category);
    in(made, [&] {
      const bool lies = along.get_X() != 0;
      // A beam's section goes from (0, -0.5, -0.5) to (0, 0.5, 0.5), a column's from (-0.5, -0.5,
      // 0) to (0.5, 0.5, 0). Both have 0 along the normal, as box requires.
      const auto end = box(made, true, {lies ? 0 : -0.5, -0.5, lies ? -0.5 : 0}, {lies ? 0 : 0.5, 0.5, lies ? 0.5 : 0},
                           along, 1)
                           ->get_Parameter(DB::BuiltInParameter::EXTRUSION_END_PARAM);
      const auto manager = made->get_FamilyManager();
      manager->NewType("A");
      // The drawn length of 1 is only a start: the end of the box follows the built-in length of
      // each instance.
      manager->AssociateElementParameterToFamilyParameter(
          end, manager->get_Parameter(DB::BuiltInParameter::INSTANCE_LENGTH_PARAM));
    });
    return type(changed([&] { return made->LoadFamily(document); }), "A");
  }
  Ref<DB::FamilyInstance> beam(const DB::XYZ& from, const DB::XYZ& to) {
    return document->get_Create()->NewFamilyInstance(DB::Line::get_Bound(from, to), beamType, level,
                                                     DB::Structure::StructuralType::Beam);
  }
  Ref<DB::FamilyInstance> column(const DB::XYZ& from, const DB::XYZ& to) {
    return document->get_Create()->NewFamilyInstance(DB::Line::get_Bound(from, to), columnType, level,
                                                     DB::Structure::StructuralType::Column);
  }
  static Ref<DB::Structure::AnalyticalModel> modelOf(const Ref<DB::Element>& e) { return e->GetAnalyticalModel(); }
  static Ref<DB::Reference> partOf(const Ref<DB::Element>& e, DB::Structure::AnalyticalCurveSelector part) {
    return modelOf(e)->GetReference(New<DB::Structure::AnalyticalModelSelector>(part));
  }
  // Gives "none" when the analytical model has no curve.
  static std::string lineOf(const Ref<DB::Element>& e) {  // "(0, 0, 10) (20, 0, 10)", in hundredths of a foot
    const Ref<DB::Curve> line = modelOf(e)->GetCurve();
    if (!line) return "none";
    std::string text;
    for (const int end : {0, 1}) {
      const DB::XYZ p = line->get_EndPoint(end);
      char buffer[99];
      // Adding 0.0 turns a negative zero into a plain one. Without it -0.001 would be rounded to
      // -0 and printed so, and comparisons of the text would fail.
      const auto rounded = [](double x) { return std::round(x * 100) / 100 + 0.0; };
      std::snprintf(buffer, sizeof buffer, "%s(%g, %g, %g)", end ? " " : "", rounded(p.get_X()), rounded(p.get_Y()),
                    rounded(p.get_Z()));
      text += buffer;
    }
    return text;
  }
};

}  // namespace Vantrel::Tarsil
