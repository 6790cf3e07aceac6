// What is drawn and worked out in families.
#include "benchmarks/series/Site.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/dividedSurfaces/DividedSurface.h"
#include "interface/DB/forms/Form.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/points/CurveByPoints.h"
#include "interface/DB/points/ReferencePoint.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/texts/ModelText.h"

// Makes geometry, parameters and types in a family document, and ties the one to the other by
// values, links and labels. Rows marked Family work on s.family through its creator or s.manager,
// those marked Concept on s.conceptual; the mark decides in which document the bench opens its
// transaction, so it must agree with the document that the maker changes. Names are a prefix and a
// number set together without a separator: the prefix "Width " gives "Width 0", but "Height" gives
// "Height0", and lookups must spell them the same way.
static Ref<FamilyParameter> addLength(Site& s, const char* name, int i) {
  return s.manager->AddParameter(Site::named(name, i), PG_GEOMETRY, ParameterType::Length, false);
}

const std::vector<Kind> Kinds::families{
    {"line in a family",
     [](Site& s, int i) -> Ref<Element> {
       const auto create = s.family->get_FamilyCreate();
       // The line gets a sketch plane of its own, through the origin and facing up, so a call adds
       // two elements and no plane is shared between lines.
       return create->NewModelCurve(Site::lineAt(i), create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())));
     },
     Where::Family},
    {"reference plane in a family",
     [](Site& s, int i) -> Ref<Element> {
       return s.family->get_FamilyCreate()->NewReferencePlane(Site::placeOf(i), Site::placeOf(i) + XYZ(9, 0, 0),
                                                              {0, 0, 1}, nullptr);
     },
     Where::Family},
    {"box in a family",
     [](Site& s, int i) -> Ref<Element> {
       // The two corners span a footprint of 2 by 3 and have the same z, so they say nothing of
       // the height of the box.
       return FamilyModel::box(s.family, true, Site::placeOf(i), Site::placeOf(i) + XYZ(2, 3, 0));
     },
     Where::Family},
    {"parameter of a family",
     [](Site& s, int i) -> Ref<Element> {
       s.manager->AddParameter(Site::named("Width ", i), PG_GEOMETRY, ParameterType::Length, false);
       return nullptr;
     },
     Where::Family},
    {"type of a family",
     [](Site& s, int i) -> Ref<Element> {
       s.manager->NewType(Site::named("Type ", i));
       return nullptr;
     },
     Where::Family},
    {"parameter of many types",
     [](Site& s, int i) -> Ref<Element> {
       // Fifty types stand ready before the first parameter, so each parameter is added to a
       // family that has many. Their number is fixed, so their cost is shared out over the calls.
       if (i == 0)
         for (int k = 0; k < 50; ++k) s.manager->NewType(Site::named("Type ", k));
       addLength(s, "Width ", i);
       return nullptr;
     },
     Where::Family},
    {"type with many parameters",
     [](Site& s, int i) -> Ref<Element> {
       // The reverse of the row before: here the parameters are there first, and each new type has
       // fifty of them to carry.
       if (i == 0)
         for (int k = 0; k < 50; ++k) addLength(s, "Width ", k);
       s.manager->NewType(Site::named("Type ", i));
       return nullptr;
     },
     Where::Family},
    {"value of a parameter",
     [](Site& s, int i) -> Ref<Element> {
       // A type has to exist before the first value is set, since a value belongs to the current
       // type. The values start at 1, so no length is zero.
       if (i == 0) s.manager->NewType("One");
       s.manager->Set(addLength(s, "Width ", i), i + 1.0);
       return nullptr;
     },
     Where::Family},
    {"value in each type",
     [](Site& s, int i) -> Ref<Element> {
       if (i == 0) addLength(s, "Width ", 0);
       s.manager->NewType(Site::named("Type ", i));
       // The type is made just before, so the value goes to the new one: call 3 makes "Type 3" and
       // sets "Width 0" to 4. The single parameter thus gets a value in type after type.
       s.manager->Set(s.manager->get_Parameter("Width 0"), i + 1.0);
       return nullptr;
     },
     Where::Family},
    {"parameter with a new name",
     [](Site& s, int i) -> Ref<Element> {
       // Added and renamed in the same call, so the old name is free again before the next one.
       // After call 2 the family has "Depth 0", "Depth 1" and "Depth 2" from this row.
       s.manager->RenameParameter(addLength(s, "Width ", i), Site::named("Depth ", i));
       return nullptr;
     },
     Where::Family},
    {"parameter that goes again",
     [](Site& s, int i) -> Ref<Element> {
       // The parameters are made up front, as many as there will be calls, so the family shrinks
       // from full to empty. The time per call therefore holds one adding as well as one removal.
       if (i == 0)
         for (int k = 0; k < s.count; ++k) addLength(s, "Width ", k);
       s.manager->RemoveParameter(s.manager->get_Parameter(Site::named("Width ", i)));
       return nullptr;
     },
     Where::Family},
    {"box as high as a parameter",
     [](Site& s, int i) -> Ref<Element> {
       // The commas keep both steps under the one condition. The type comes first, then the
       // parameter, then its value of 2.
       if (i == 0) s.manager->NewType("One"), s.manager->Set(addLength(s, "Height", 0), 2.0);
       const auto box = FamilyModel::box(s.family, true, Site::placeOf(i), Site::placeOf(i) + XYZ(2, 3, 0));
       // The end of each extrusion is linked to the same parameter, so one value drives as many
       // boxes as have been made.
       s.manager->AssociateElementParameterToFamilyParameter(box->get_Parameter(EXTRUSION_END_PARAM),
                                                             s.manager->get_Parameter("Height0"));
       return box;
     },
     Where::Family},
    {"distance with a label",
     [](Site& s, int i) -> Ref<Element> {
       // The value of 5 equals the distance at which the planes below are drawn, so the label
       // agrees with them from the start.
       if (i == 0) s.manager->NewType("One"), s.manager->Set(addLength(s, "Gap", 0), 5.0);
       const auto create = s.family->get_FamilyCreate();
       const auto references = New<ReferenceArray>();
       for (const double x : {0, 5})
         references->Append(New<Reference>(create->NewReferencePlane(
             Site::placeOf(i) + XYZ(x, 0, 0), Site::placeOf(i) + XYZ(x, 9, 0), {0, 0, 1}, nullptr)));
       // The view for the dimension is looked up in the engine's document and wrapped, as the
       // site's own plan belongs to the project and not to this family.
       const auto made = create->NewLinearDimension(wrap<View>(s.family->native().only<eng::DBViewPlan>()),
                                                    Line::get_Bound(Site::placeOf(i), Site::placeOf(i) + XYZ(9, 0, 0)),
                                                    references);
       // One parameter labels the dimensions of the whole series, so its dependents grow by one on
       // each call.
       made->set_Label(s.manager->get_Parameter("Gap0"));
       return made;
     },
     Where::Family},
    {"symbolic line",
     [](Site& s, int i) -> Ref<Element> {
       const auto create = s.family->get_FamilyCreate();
       return create->NewSymbolicCurve(Site::lineAt(i), create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())));
     },
     Where::Family},
    {"letters",
     [](Site& s, int i) -> Ref<Element> {
       const auto create = s.family->get_FamilyCreate();
       return create->NewModelText("Sign", nullptr, create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())),
                                   Site::placeOf(i), HorizontalAlign::Left, 1);
     },
     Where::Family},
    {"point",
     [](Site& s, int i) -> Ref<Element> {
       return s.conceptual->get_FamilyCreate()->NewReferencePoint(Site::placeOf(i));
     },
     Where::Concept},
    {"curve through points",
     [](Site& s, int i) -> Ref<Element> {
       const auto create = s.conceptual->get_FamilyCreate();
       const auto points = New<ReferencePointArray>();
       // The list holds whole numbers, but x is a double, so x / 3 keeps its fraction: the points
       // lie at (0, 0), (5, 1.67) and (9, 3) from their place.
       for (const double x : {0, 5, 9}) points->Append(create->NewReferencePoint(Site::placeOf(i) + XYZ(x, x / 3, 0)));
       return create->NewCurveByPoints(points);
     },
     Where::Concept},
    {"curve from one point",
     [](Site& s, int i) -> Ref<Element> {
       const auto create = s.conceptual->get_FamilyCreate();
       // One point high above the others is kept in s.one, and each call ties another curve to it;
       // only the second point is new.
       if (i == 0) s.one = create->NewReferencePoint({0, 0, 50});
       const auto points = New<ReferencePointArray>();
       points->Append(as<ReferencePoint>(s.one));
       points->Append(create->NewReferencePoint(Site::placeOf(i)));
       create->NewCurveByPoints(points);
       return nullptr;  // with one of them, all would move
     },
     Where::Concept},
    {"form", [](Site& s, int i) -> Ref<Element> { return s.newForm(Site::placeOf(i)); }, Where::Concept},
    {"divided surface",
     [](Site& s, int i) -> Ref<Element> {
       const auto options = New<Options>();
       // References must be asked for before the geometry is fetched, as the face below has to
       // give one for the surface to be divided.
       options->set_ComputeReferences(true);
       // Takes the first object of the form to be its solid, and any face will do, so the first is
       // used.
       const auto solid = as<Solid>(s.newForm(Site::placeOf(i))->get_Geometry(options)->get_Objects()->get_Item(0));
       return s.conceptual->get_FamilyCreate()->NewDividedSurface(solid->get_Faces()->get_Item(0)->get_Reference());
     },
     Where::Concept},
};
