// Every change leaves the model as it was when the model cannot be renewed after it: one that renews at once throws and
// takes back what it wrote; what the others wrote goes with their transaction. A new member that changes a model is a
// row of the tables; benchmarks/changes.cpp measures them all.

#include "engine/adaptive/AdaptiveInstance.h"
#include "engine/families/Family.h"
#include "engine/footings/ContFooting.h"
#include "engine/openings/openings.h"
#include "engine/pointclouds/PointCloudInstance.h"
#include "engine/pointclouds/PointCloudType.h"
#include "engine/points/CurveByPoints.h"
#include "engine/roofs/Roof.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/slabs/Floor.h"
#include "engine/tables/TableView.h"
#include "engine/texts/Text3dElem.h"
#include "engine/units/UnitsElem.h"
#include "engine/views/Sheet.h"
#include "engine/views/ViewKinds.h"
#include "engine/walls/VWall.h"
#include "interface/braceFamily.h"
#include "interface/DB/adaptive/AdaptiveComponents.h"
#include "interface/DB/analytical/AnalyticalModel.h"
#include "interface/DB/analytical/AnalyticalModelSelector.h"
#include "interface/DB/annotations/AnnotationSymbol.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/curtains/Panel.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyElementVisibility.h"
#include "interface/DB/filters/FilterRules.h"
#include "interface/DB/filters/ParameterFilterElement.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/floors/SlabShapeEditor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/leaders/Leader.h"
#include "interface/DB/loads/BoundaryConditions.h"
#include "interface/DB/loads/Load.h"
#include "interface/DB/loads/LoadCase.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/materials/PropertySetLibrary.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parameters/Binding.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/patterns/Patterns.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/pointclouds/PointCloudEngine.h"
#include "interface/DB/pointclouds/PointCloudInstance.h"
#include "interface/DB/points/CurveByPoints.h"
#include "interface/DB/points/PointElementReference.h"
#include "interface/DB/points/ReferencePoint.h"
#include "interface/DB/printing/PrintManager.h"
#include "interface/DB/printing/PrintSetup.h"
#include "interface/DB/printing/ViewSheetSetting.h"
#include "interface/DB/project/ProjectInfo.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Construction.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/rooms/SpaceConstruction.h"
#include "interface/DB/rooms/VolumeCalculation.h"
#include "interface/DB/rooms/Zone.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/storage/Entity.h"
#include "interface/DB/storage/Schema.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/tables/TableCells.h"
#include "interface/DB/tables/TableView.h"
#include "interface/DB/tags/IndependentTag.h"
#include "interface/DB/texts/ModelText.h"
#include "interface/DB/texts/TextElement.h"
#include "interface/DB/units/ProjectUnit.h"
#include "interface/DB/views/SunAndShadowSettings.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/DB/walls/Wall.h"
#include "interface/fanFamily.h"
#include "interface/testModel.h"
#include "interface/Utility/Asset.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using enum BuiltInParameter;

// Builds a model that has something to change for each row of two tables, then runs the rows on
// it. Members are initialised in the order in which they stand here, so one may use those above it
// and none below. The rows are lambdas that reach the members through the fixture. One test runs
// both tables and compares pictures of the whole model; the other runs the setters alone and
// compares single fields, first outside and then inside a group and an array. Each run of a row is
// taken back before the next, so a row finds the model as the fixture made it.
struct FailingSetters : TestModel {
  // One of everything that has setters.
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Materials> materials = document->get_Settings()->get_Materials();
  const Ref<Categories> categories = document->get_Settings()->get_Categories();
  const Ref<View> view = first<View>();
  const Ref<View3D> space = first<View3D>();
  // Lends its settings to view in the row View.ApplyTemplate. A row has to change something, so
  // the lender gets a scale of its own.
  const Ref<ViewPlan> lender = changed([&] {
    const auto made = create->NewViewPlan("Lender", level, ViewPlanType::FloorPlan);
    made->set_Scale(20);
    return made;
  });
  const Ref<ViewSheet> sheet = changed([&] { return create->NewViewSheet(nullptr); });
  // A sheet that is still a placeholder, for ConvertToRealSheet to have one to convert.
  const Ref<ViewSheet> laterSheet = changed([&] { return ViewSheet::CreatePlaceholder(document); });
  const Ref<BindingMap> bindings = document->get_ParameterBindings();
  // Two parameters for opposite needs: maker stays unbound, so that BindingMap.Insert has
  // something to add, and year is bound below, so that ReInsert and Remove find it.
  const Ref<Definition> maker = newSharedParameter("Maker"), year = newSharedParameter("Year");
  // A lambda called on the spot, as the set has to be filled before the binding is made of it. The
  // same binding serves year here and maker in a row.
  const Ref<Binding> ofWalls = [&] {
    const auto walls = New<CategorySet>();
    walls->Insert(categories->get_Item("Walls"));
    return New<InstanceBinding>(walls);
  }();
  // Nobody reads the value. The member is there to have the insertion done while the fixture is
  // built, after both year and ofWalls exist.
  const bool yearIsBound = changed([&] { return bindings->Insert(year, ofWalls); });
  const Ref<Wall> wall = changed([&] { return newWall(); });
  // Its end 1 is kept from joining, so that AllowWallJoinAtEnd has something to allow again. The
  // opposite row, DisallowWallJoinAtEnd, works on wall, whose ends are left alone.
  const Ref<Wall> corner = changed([&] {
    const auto made = newWall({10, 0, 0}, {10, 10, 0});
    WallUtils::DisallowWallJoinAtEnd(made, 1);
    return made;
  });
  // Stands in wall at x = 4. The row LocationPoint.Point shifts it to 5, and the rows that flip,
  // rotate or retype an instance use it too.
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, {4, 0, 0}); });
  const Ref<Grid> grid = changed([&] { return create->NewGrid(Line::get_Bound({}, {9, 0, 0})); });
  // Room.UpperLimit needs a level other than the room's own, and Grid.ExtendToAllLevels needs one
  // that the grid does not reach yet.
  const Ref<Level> roof = changed([&] { return create->NewLevel(90); });  // above the grid
  // Runs along the x axis and stands upright, so it is the plane y = 0. The rows for its ends stay
  // on that line, with 7 for the bubble end at 4 and 1 for the free end at 0. NewExtrusionRoof
  // draws its profile in it.
  const Ref<ReferencePlane> plane = changed([&] {
    return create->NewReferencePlane({4, 0, 0}, {}, {0, 0, 1}, nullptr);
  });
  // Parallel to the plane on which drawn lies and 4 above it. The rows that set a sketch plane
  // change to this one, and as it exists already they make nothing new.
  const Ref<SketchPlane> upper = changed(
      [&] { return create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, 4))); });
  const Ref<ModelCurve> drawn = changed([&] {
    return create->NewModelCurve(Line::get_Bound({}, {9, 0, 0}),
                                 create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())));
  });
  // Makes a grid for each place, from y = 200 to 220, and a dimension line that crosses them at y
  // = 210. It adds elements, so it is called within a change. Three places give two segments and
  // two places give one.
  Ref<Dimension> newChain(const std::vector<double>& places) {
    const auto references = New<ReferenceArray>();
    for (const double x : places)
      references->Append(New<Reference>(create->NewGrid(Line::get_Bound({x, 200, 0}, {x, 220, 0}))));
    return create->NewDimension(view, Line::get_Bound({0, 210, 0}, {9, 210, 0}), references);
  }
  // Its segments measure 12 and 13. They have to differ, or setting AreSegmentsEqual would have
  // nothing to even out.
  const Ref<Dimension> chain = changed([&] { return newChain({0, 12, 25}); });
  // Two grids and so a single distance, which Dimension.IsLocked locks as a whole. The chain above
  // is locked by segment instead, in the row DimensionSegment.IsLocked.
  const Ref<Dimension> distance = changed([&] { return newChain({40, 50}); });
  const Ref<SpotDimension> spot = changed(
      [&] { return create->NewSpotElevation(view, New<Reference>(level), {}, {}, {}, {}, false); });
  // Groups a single new wall, 9 long, that starts at the given point. Each call makes a group of
  // its own, so group and otherGroup have different types and the row Group.GroupType can change
  // one for the other.
  Ref<Group> newGroup(const XYZ& at) {
    const auto members = New<ElementSet>();
    members->Insert(newWall(at, at + XYZ(9, 0, 0)));
    return create->NewGroup(members);
  }
  const Ref<Group> group = changed([&] { return newGroup({0, 30, 0}); });
  // Three walls, at y = 50, 55 and 60. The row for NumMembers asks for 5, which differs from what
  // is there.
  const Ref<LinearArray> row = changed([&] {
    return document->Array(newWall({0, 50, 0}, {9, 50, 0}), 3, false, XYZ(0, 5, 0));
  });
  const Ref<MaterialGeneric> plaster = changed([&] { return materials->AddGeneric("Plaster"); });
  const Ref<MaterialSteel> steel = changed([&] { return materials->AddSteel("Steel"); });
  const Ref<MaterialConcrete> concrete = changed([&] { return materials->AddConcrete("Concrete"); });
  // The row for ShearStrengthReduction writes to this one. The plain concrete above is left
  // without the flag, so that the row MaterialConcrete.LightWeight has something to switch on.
  const Ref<MaterialConcrete> light = changed([&] {
    const auto made = materials->AddConcrete("Light concrete");
    made->set_LightWeight(true);
    return made;
  });
  // Rows for Y and Z write here and those for X to steel. Steel itself must not be made
  // orthotropic beforehand, because that is what the row MaterialUnderLoad.Behavior does to it.
  const Ref<MaterialSteel> rolled = changed([&] {  // its properties differ along x, y and z
    const auto made = materials->AddSteel("Rolled steel");
    made->set_Behavior(MaterialBehaviourType::Orthotropic);
    return made;
  });
  const Ref<MaterialWood> oak = changed([&] { return materials->AddWood("Oak"); });
  // Describes the structural aspect, the same one that the rows for material aspects name. It is
  // bound to one material below, while a row binds it to steel and another puts it into the
  // library.
  const Ref<PropertySetElement> properties = changed(
      [&] { return PropertySetElement::Create(document, MaterialAspect::Structural); });
  const Ref<PropertySetLibrary> library = changed([&] { return PropertySetLibrary::Create(document); });
  const Ref<ProjectLocation> location = document->get_ActiveProjectLocation();
  const Ref<ProjectLocation> otherLocation = changed([&] { return location->Duplicate("North wing"); });
  // Has its structural aspect from the property set already. SetMaterialAspectIndependent and
  // ClearMaterialAspect need such a bond to loosen, and steel, which has none, serves the row that
  // makes one.
  const Ref<MaterialSteel> bound = changed([&] {
    const auto made = materials->AddSteel("By its property set");
    made->SetMaterialAspectByPropertySet(MaterialAspect::Structural, properties->get_Id());
    return made;
  });
  const Ref<FillPatternElement> hatch = changed([&] {
    return FillPatternElement::Create(
        document, New<FillPattern>("Hatch", FillPatternTarget::Drafting, FillPatternHostOrientation::ToView, 0.0, 0.1));
  });
  const Ref<LinePatternElement> dashes = changed(
      [&] { return LinePatternElement::Create(document, dashed("Dashes")); });
  // Starts with walls whose mark is a. The rows replace the categories by doors and the mark by b,
  // so either of them makes a difference.
  const Ref<ParameterFilterElement> filter = changed(
      [&] { return ParameterFilterElement::Create(document, "Marked", {BuiltInCategory::OST_Walls}, rules("a")); });
  // The type and the instance below are added to the engine's model directly and then wrapped,
  // with no cloud of points loaded. That is enough for rows that write a scale, an action and a
  // filter.
  const Ref<PointCloudType> cloudType = changed(
      [&] { return wrap<PointCloudType>(&*document->native().add<eng::PointCloudType>()); });
  const Ref<PointCloudInstance> cloud = changed(
      [&] { return wrap<PointCloudInstance>(&*document->native().add<eng::PointCloudInstance>()); });
  const Ref<ProjectUnit> units = first<ProjectUnit>();
  const Ref<FormatOptions> lengths = units->get_FormatOptions(UT_Length);
  // The schema has one text field, and the entity is made with no value in it. The same entity is
  // stored in corner below and, by the row Element.SetEntity, in wall.
  const Ref<ExtensibleStorage::Entity> record = [] {
    const auto b = New<ExtensibleStorage::SchemaBuilder>(Guid("51c5f0f8-4f0e-4a4b-9ad0-0d5b1ac1e5a2"));
    b->SetSchemaName("Notes")->AddSimpleField("Note", typeOf<String>());
    return New<ExtensibleStorage::Entity>(b->Finish());
  }();
  // SetEntity is called for its effect, and the comma makes true the value that initialises the
  // member. Since corner holds the record from here on, Element.DeleteEntity has something to
  // delete.
  const bool recorded = changed([&] { return corner->SetEntity(record), true; });
  const Ref<Color> red = New<Color>(255, 0, 0);
  // The body gets two rows and two columns by way of the engine. Cell (0, 0) exists for the rows
  // that write to it, the cells up to (1, 1) can be merged, and setting either number to 7 is a
  // change.
  const Ref<TableView> tableView = changed([&] {
    const auto made = document->native().add<eng::TableView>();
    made->table.body.setNumberOfRows(2);
    made->table.body.setNumberOfColumns(2);
    return wrap<TableView>(&*made);
  });
  // Both this and body below are handles on the same tableView. What the rows write through them
  // has to show in the picture of the model, or the test would say that they change nothing.
  const Ref<TableData> table = New<TableData>(tableView);
  const Ref<TableSectionData> body = New<TableSectionData>(tableView, SectionType::Body);
  // Gets one leader at once: RemoveLeaders needs it, and so do the rows for the end and the elbow
  // of a leader.
  const Ref<TextNote> note = changed([&] {
    const auto made = create->NewTextNote(view, {}, {1, 0, 0}, {0, 1, 0}, 0, TextAlignFlags::TEF_ALIGN_LEFT, "Note");
    made->AddLeader(TextNoteLeaderTypes::TNLT_STRAIGHT_L);
    return made;
  });
  // Has to stand after note, whose leader is added as the note is made; without one there would be
  // no item 0 to take.
  const Ref<Leader> leader = note->get_Leaders()->get_Item(0);
  // The end of its leader is made free, so that the row for LeaderEnd may place it, and so that
  // the row LeaderEndCondition, which sets Attached, changes something.
  const Ref<IndependentTag> tag = changed([&] {
    const auto made = create->NewTag(view, wall, true, TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal, {});
    made->set_LeaderEndCondition(LeaderEndCondition::Free);
    return made;
  });
  // Made by the engine in three steps, since each needs the one before: a sketch plane, a type for
  // the text, and the text on that plane. It starts aligned left and 1 deep; the rows set right
  // and 2.
  const Ref<ModelText> letters = changed([&] {
    eng::ADocument& model = document->native();
    const auto& plane = model.at<eng::SketchPlane>(eng::SketchPlane::create(model, eng::geo::Frame()));
    const ElementId type = eng::Text3dAttrSymbol::getOrCreateDefault(model);
    return wrap<ModelText>(model.find(eng::Text3dElem::create(plane, "Sign", type, {}, HorizontalAlign::Left, 1)));
  });
  // A family and its type put together by hand, without a family document. The category stands on
  // the family and the type refers to it by familyId, so the family must come first.
  const Ref<AnnotationSymbolType> arrow = changed([&] {
    const auto family = document->native().add<eng::Family>();
    family->category = BuiltInCategory::OST_GenericAnnotation;
    const auto symbol = document->native().add<eng::FamilySymbol>();
    symbol->familyId = family->id();
    return wrap<AnnotationSymbolType>(&*symbol);
  });
  // One leader is there from the start. removeLeader takes it away, and addLeader adds another
  // beside it.
  const Ref<AnnotationSymbol> sign = changed([&] {
    const auto made = create->NewAnnotationSymbol({}, arrow, view);
    made->addLeader();
    return made;
  });

  // Dash and gap are both 0.1, so two patterns from here differ in nothing but their names. That
  // is enough for the row LinePatternElement.SetLinePattern, which puts Longer in place of Dashes.
  static Ref<LinePattern> dashed(const char* name) {
    const auto pattern = New<LinePattern>(name);
    pattern->SetSegments({New<LinePatternSegment>(LinePatternSegmentType::Dash, 0.1),
                          New<LinePatternSegment>(LinePatternSegmentType::Space, 0.1)});
    return pattern;
  }
  // One rule, that the mark equals the given text, with case counted. The letter is what tells the
  // rules of two calls apart.
  static std::vector<Ref<FilterRule>> rules(const char* mark) {
    return {ParameterFilterRuleFactory::CreateEqualsRule(ALL_MODEL_MARK, mark, true)};
  }
  // Sets the upper corner and leaves the lower one as a new box has it. View.CropBox,
  // View3D.SectionBox and NewViewSection each take a new box from here.
  static Ref<BoundingBoxXYZ> smallBox() {
    const auto box = New<BoundingBoxXYZ>();
    box->set_Max({1, 1, 1});
    return box;
  }
  // A new set for each call, so that no row can see what another has done to its set.
  Ref<ElementSet> onlyWall() {
    const auto set = New<ElementSet>();
    set->Insert(wall);
    return set;
  }
  // The copy is called Another for any type. The members below call it once for each type they
  // copy, so two copies of one type never ask for the same name.
  template<class P> Ref<P> another(const Ref<P>& type) { return as<P>(type->Duplicate("Another")); }
  // For elements that lie along a curve, such as walls; the door has a point, which its row casts
  // for itself.
  Ref<LocationCurve> lineOf(const Ref<Element>& e) { return as<LocationCurve>(e->get_Location()); }

  // The name is what a failing test prints, in the form of class and member. The function takes
  // nothing and returns nothing; what it needs it finds in the fixture, so it must not outlive it.
  struct Setter {
    const char* name;
    std::function<void()> set;
  };
  // What a row needs besides stands here: types that it changes to are made before the regeneration is made to fail.
  const Ref<WallType> thin = changed([&] { return another(wallType); });
  const Ref<FamilySymbol> wide = changed([&] { return another(doorType); });
  const Ref<GridType> gridType = changed([&] { return another(grid->get_GridType()); });
  const Ref<LevelType> levelType = changed([&] { return another(level->get_LevelType()); });
  const Ref<DimensionType> chainType = changed([&] { return another(chain->get_DimensionType()); });
  const Ref<SpotDimensionType> spotType = changed([&] { return another(spot->get_SpotDimensionType()); });
  const Ref<TextNoteType> noteType = changed([&] { return another(note->get_TextNoteType()); });
  const Ref<ModelTextType> lettersType = changed([&] { return another(letters->get_ModelTextType()); });
  const Ref<AnnotationSymbolType> otherArrow = changed([&] { return another(arrow); });
  // A closed loop with sides of 9 on the ground, from y = 200 to 209. For x = 20 it runs from (20,
  // 200) to (29, 209). Callers choose x at least 20 apart, or run in different rows, so the
  // squares do not overlap.
  Ref<CurveArray> square(double x) {  // far from the other things
    return loopOf({{x, 200, 0}, {x + 9, 200, 0}, {x + 9, 209, 0}, {x, 209, 0}});
  }
  const Ref<FloorType> thickFloor = changed([&] { return another(first<FloorType>()); });
  const Ref<RoofType> thickRoof = changed([&] { return another(first<RoofType>()); });
  // Its shape editor is left disabled for the row SlabShapeEditor.Enable. Rows that need an
  // enabled one use folded.
  const Ref<Floor> floor = changed([&] { return create->NewFloor(square(0), true); });
  // Enabled here, once, so that there are vertices to modify, a shape to reset and a slab to draw
  // points on. The row for ModifySubElement would otherwise find no vertex 0.
  const Ref<Floor> folded = changed([&] {
    const auto made = create->NewFloor(square(20), true);
    made->get_SlabShapeEditor()->Enable();
    return made;
  });
  // Empty until hip is made: NewFootPrintRoof fills it with the lines of the outline. It has to be
  // declared before hip, and the rows for the roof use its items to say which side they mean.
  const Ref<ModelCurveArray> eaves = New<ModelCurveArray>();
  const Ref<FootPrintRoof> hip = changed([&] {
    const auto outline = square(40);
    // A wall goes under each side before the roof is made, so that the roof has walls at its
    // eaves.
    for (const Ref<Curve>& c : *outline) create->NewWall(c, level, false);
    const auto made = create->NewFootPrintRoof(outline, level, first<RoofType>(), eaves);
    // Side 0 slopes and the others are left as they are. SlopeAngle needs a side that slopes,
    // while DefinesSlope takes side 1 in order to change something.
    made->set_DefinesSlope(eaves->get_Item(0), true);
    // Starts with two cuts, so that the row RoofBase.EaveCuts, which sets PlumbCut, makes a
    // difference.
    made->set_EaveCuts(EaveCutterType::TwoCutPlumb);
    return made;
  });
  // Goes through the engine, which gives back an id; find turns it into the element and wrap into
  // what the rows work with.
  Ref<ReferencePoint> newPoint(const XYZ& at) {
    eng::ADocument& model = document->native();
    return wrap<ReferencePoint>(model.find(eng::ReferencePoint::create(model, {eng::geo::toVec(at)})));
  }
  // The order counts, as the curve runs from the first point to the second.
  static Ref<ReferencePointArray> pair(const Ref<ReferencePoint>& from, const Ref<ReferencePoint>& to) {
    const auto points = New<ReferencePointArray>();
    points->Append(from);
    points->Append(to);
    return points;
  }
  // Three points of a right angle, 9 above the ground. The curve runs from the first to the
  // second, and CurveByPoints.SetPoints leads it to the third instead, diagonally.
  const Ref<ReferencePoint> point = changed([&] { return newPoint({0, 0, 9}); });
  const Ref<ReferencePoint> nextPoint = changed([&] { return newPoint({9, 0, 9}); });
  const Ref<ReferencePoint> lastPoint = changed([&] { return newPoint({9, 9, 9}); });
  const Ref<CurveByPoints> spline = changed([&] {
    eng::ADocument& model = document->native();
    return wrap<CurveByPoints>(model.find(eng::CurveByPoints::create(model, {point->get_Id(), nextPoint->get_Id()})));
  });
  // An instance added directly with the type of the door, which is no adaptive family. The row
  // that uses it writes nothing but whether the instance is flipped.
  const Ref<FamilyInstance> fitted = changed([&] {
    const auto made = document->native().add<eng::AdaptiveInstance>();
    made->typeId = doorType->get_Id();
    return wrap<FamilyInstance>(&*made);
  });
  // The family is drawn in a document of its own and loaded from there. The rows for the spacings
  // write to the loaded family in this project, not to the drawing.
  const Ref<Family> braces = changed([&] { return newBraceFamily(host)->LoadFamily(document); });
  const Ref<Opening> slit = changed([&] {
    eng::ADocument& model = document->native();
    // Three corners in the plane of the wall, which polygon closes to a triangle between x = 5 and
    // 6 and z = 1 and 2. The door at x = 4 is beside it.
    const eng::geo::Vec corners[]{{5, 0, 1}, {6, 0, 1}, {6, 0, 2}};
    return wrap<Opening>(model.find(eng::FamilyOpening::create(model, model.at<eng::HostObj>(wall->get_Id()),
                                                               eng::geo::CurveLoop::polygon(corners).curves)));
  });
  // Returns whichever element the set gives first. An empty set throws, so a facade without lines,
  // mullions or panels is noticed while the fixture is built and not by some row later.
  static Ref<Element> one(const Ref<ElementSet>& set) {
    for (const auto& e : set) return e;
    throw std::runtime_error("the set is empty");
  }
  // Looks through all wall types and keeps the last curtain one, as earlier ones may have no grid
  // to change. The wall is 20 long and 12 high, at y = 400, away from everything else.
  const Ref<Wall> front = changed([&] {
    const auto types = document->get_WallTypes();
    Ref<WallType> divided;  // the last one has lines and mullions
    for (const auto& type : types)
      if (type->get_Kind() == WallKind::Curtain) divided = type;
    return create->NewWall(Line::get_Bound({0, 400, 0}, {20, 400, 0}), divided, level, 12, 0, false, false);
  });
  // The grid, its first vertical line, a mullion and a panel are taken from front as soon as it
  // stands. Their order matters only in that front and its grid come first.
  const Ref<CurtainGrid> frontGrid = front->get_CurtainGrid();
  const Ref<CurtainGridLine> frontLine = as<CurtainGridLine>(one(frontGrid->get_VGridLines()));
  const Ref<Mullion> bar = as<Mullion>(one(frontGrid->get_Mullions()));
  const Ref<Panel> pane = as<Panel>(one(frontGrid->get_Panels()));
  const Ref<PanelType> otherPane = changed([&] { return another(pane->get_PanelType()); });
  const Ref<MullionType> otherBar = changed([&] { return another(bar->get_MullionType()); });
  // The last mullion, while bar is the first. This one is unlocked for the row that changes its
  // type; bar stays locked, so that the row Mullion.Lock has a lock to undo.
  const Ref<Mullion> freeBar = changed([&] {
    Ref<Mullion> last;
    for (const auto& e : frontGrid->get_Mullions()) last = as<Mullion>(e);
    last->set_Lock(false);
    return last;
  });
  const Ref<Group> otherGroup = changed([&] { return newGroup({0, 70, 0}); });
  // A wall that goes into the assembly below with its door. Taking one made for it keeps wall and
  // corner out of the assembly, so that rows can add or use them.
  const Ref<Wall> panel = changed([&] { return newWall({0, 110, 0}, {9, 110, 0}); });
  // Stands free at y = 120. The rows that insert a door, cut an opening, repeat, rotate or mirror
  // a wall use it, and its parts are divided below.
  const Ref<Wall> loose = changed([&] { return newWall({0, 120, 0}, {9, 120, 0}); });
  // Has two members, the wall and its door, because RemoveMemberIds takes the second one and
  // something must be left. The door is made first, within the same change, as Create asks for
  // ids.
  const Ref<AssemblyInstance> kit = changed([&] {
    const ElementId insert = newDoor(panel, {4, 110, 0})->get_Id();
    return AssemblyInstance::Create(document, {panel->get_Id(), insert}, BuiltInCategory::OST_Walls);
  });
  // The steps depend on one another. CreateParts only asks for parts; they are there after
  // Regenerate, and only then can GetAssociatedParts name them for the division. The level does
  // the cutting, which is why the row for the offset names the same level.
  const Ref<PartMaker> division = changed([&] {
    PartUtils::CreateParts(document, {loose->get_Id()});
    document->Regenerate();
    return PartUtils::DivideParts(document, PartUtils::GetAssociatedParts(document, loose->get_Id(), true, true),
                                  {level->get_Id()}, {}, {});
  });

  // What is analysed, and loads and supports on it
  const Ref<FamilyInstance> girder = changed([&] {
    eng::ADocument& model = document->native();
    const auto family = model.add<eng::Family>();
    family->name = "Girder";
    family->category = BuiltInCategory::OST_StructuralFraming;
    const auto type = model.add<eng::FamilySymbol>();
    type->familyId = family->id();
    return create->NewFamilyInstance(Line::get_Bound({0, 600, 9}, {20, 600, 9}), wrap<FamilySymbol>(&*type), level,
                                     Structure::StructuralType::Beam);
  });
  // Belongs to girder, and all rows for the analytical model write through it. The load and the
  // support below hang on it too.
  const Ref<Structure::AnalyticalModel> analysed = girder->GetAnalyticalModel();
  // Points to the end of the beam's analytical line. Both the load and the support refer to it, so
  // they sit on the same node.
  const Ref<Reference> tip = analysed->GetReference(
      New<Structure::AnalyticalModelSelector>(Structure::AnalyticalCurveSelector::EndPoint));
  const Ref<Structure::PointLoad> weight = changed([&] {
    return create->NewPointLoad(tip, {0, 0, -9}, {}, false, nullptr, nullptr);
  });
  // All six directions are fixed, three for shifting and three for turning, so the numbers beside
  // them, which would be the springs, are 0. It has no load with it yet; a row associates weight.
  const Ref<BoundaryConditions> support = changed([&] {
    constexpr auto fixed = Structure::TranslationRotationValue::Fixed;
    return create->NewPointBoundaryConditions(tip, fixed, 0, fixed, 0, fixed, 0, fixed, 0, fixed, 0, fixed, 0);
  });
  // Combines nothing. The row for it sets the name, for which an empty combination will do.
  const Ref<Structure::LoadCombination> factored = changed(
      [&] { return create->NewLoadCombination("Factored", 0, 0, {}, nullptr, nullptr, nullptr); });

  // Room, tag and spaces share the place (500, 0), far from the walls. Rows that make another room
  // or space go to (900, 0).
  const Ref<Architecture::Room> room = changed([&] { return create->NewRoom(level, UV(500, 0)); });
  const Ref<Architecture::RoomTag> roomTag = changed([&] { return create->NewRoomTag(room, UV(500, 0), nullptr); });
  const Ref<Architecture::RoomTagType> roomTagType = changed([&] { return another(roomTag->get_RoomTagType()); });
  // The units are set before any row runs, because a value can be entered only where the space is
  // told to use entered ones. They also give the rows that change these units back to defaults
  // something to change.
  const Ref<Mechanical::Space> office = changed([&] {
    const auto made = create->NewSpace(level, UV(500, 0));
    made->set_OccupancyUnit(Mechanical::OccupancyUnit::NumberOfPeople);
    made->set_BaseHeatLoadOn(BaseLoadOn::kUseEnteredLoad);
    made->set_LightingLoadUnit(BaseLoadOn::kUseEnteredLoad);
    made->set_PowerLoadUnit(BaseLoadOn::kUseEnteredLoad);
    return made;
  });
  // Counts people by area, which the row Space.AreaperPerson needs. Office counts them by number,
  // for NumberofPeople, and one space cannot do both.
  const Ref<Mechanical::Space> hall = changed([&] {
    const auto made = create->NewSpace(level, UV(500, 0));
    made->set_OccupancyUnit(Mechanical::OccupancyUnit::AreaPerPerson);
    return made;
  });
  // Takes the phase of the zone in which office already is, so that the row Zone.AddSpaces can
  // bring office over into this one.
  const Ref<Mechanical::Zone> zone = changed([&] { return create->NewZone(level, office->get_Zone()->get_Phase()); });
  // Made from the constructions of office, but not yet the current one. One row makes it current,
  // one deletes it, one copies it and one changes what it is built of.
  const Ref<Mechanical::MEPBuildingConstruction> timber = changed(
      [&] { return office->get_SpaceConstruction()->NewConstruction("Timber"); });
  Ref<Mechanical::SpaceSet> offices() {
    const auto set = New<Mechanical::SpaceSet>();
    set->Insert(office);
    return set;
  }
  // A family document with two connectors drawn in it, out and in. It is a member because the
  // connectors below refer to these drawn elements by their ids.
  const FanFamily fans{host, BuiltInCategory::OST_MechanicalEquipment};
  const Ref<FamilySymbol> fanType = changed(
      [&] { return *fans.document->LoadFamily(document)->get_Symbols()->begin(); });
  // Places a new fan for each connector, so that those used by different rows share no instance. A
  // connector of an instance is found by the id that the drawn connector has in the family.
  Ref<Connector> connector(const XYZ& at, const Ref<ConnectorElement>& drawn) {
    return changed([&] {
      const auto fan = create->NewFamilyInstance(at, fanType, level, Structure::StructuralType::NonStructural);
      return New<Connector>(fan, drawn->get_Id().get_IntegerValue());
    });
  }
  // Two fans, 2 apart, that are not connected. Connector.ConnectTo joins them, and the rows for
  // width, angle and flow write to one or the other.
  const Ref<Connector> neck = connector({0, 300, 0}, fans.out), mouth = connector({2, 300, 0}, fans.in);
  // The same again 10 further along y, but connected below, as DisconnectFrom needs a connection
  // to cut.
  const Ref<Connector> joined = connector({0, 310, 0}, fans.out), toThis = connector({2, 310, 0}, fans.in);
  // Like recorded, it exists to have the connection made while the fixture is built.
  const bool areJoined = changed([&] { return joined->ConnectTo(toThis), true; });

  // A row must not throw when the model can be renewed, and must leave a difference in the picture
  // of the model, so the value it sets has to differ from that of the fixture. It may count on
  // nothing that another row did. Both tests run this table, which is why it holds changes to
  // existing elements, whose fields can be compared by element and name; what makes new elements
  // stands in others.
  const std::vector<Setter> setters = {
      {"AnalyticalModel.Enable", [&] { analysed->Enable(false); }},
      {"AnalyticalModel.RigidLinksOption",
       [&] { analysed->set_RigidLinksOption(Structure::AnalyticalRigidLinksOption::Enabled); }},
      {"AnalyticalModel.SetAnalyticalProjectionType",
       [&] {
         analysed->SetAnalyticalProjectionType(Structure::AnalyticalDirection::Vertical,
                                               Structure::AnalyticalProjectionType::Bottom);
       }},
      {"AnalyticalModel.SetAnalyticalProjectionDatumPlane",
       [&] { analysed->SetAnalyticalProjectionDatumPlane(Structure::AnalyticalDirection::Vertical, level->get_Id()); }},
      {"AnalyticalModel.EnableAutoDetect",
       [&] { analysed->EnableAutoDetect(Structure::AnalyticalDirection::Horizontal, false); }},
      {"AnalyticalModel.SetAlignmentMethod",
       [&] {
         analysed->SetAlignmentMethod(Structure::AnalyticalElementSelector::Whole, Structure::AnalyticalDirection::Z,
                                      Structure::AnalyticalAlignmentMethod::Projection);
       }},
      {"AnalyticalModel.Disconnect", [&] { analysed->Disconnect(Structure::AnalyticalElementSelector::StartOrBase); }},
      {"AnalyticalModel.SetApproximationDeviation", [&] { analysed->SetApproximationDeviation(0.5); }},
      {"AnalyticalModel.SetAnalyzeAs", [&] { analysed->SetAnalyzeAs(Structure::AnalyzeAs::Lateral); }},
      {"AnalyticalModel.SetAnalyticalOffset",
       [&] {
         // Shifts the whole analytical line, while SetOffset below shifts one end of it.
         analysed->SetAnalyticalOffset({0, 0, 1});
       }},
      {"AnalyticalModel.SetOffset",
       [&] {
         analysed->SetOffset(Structure::AnalyticalElementSelector::EndOrTop, {0, 0, 1});
       }},
      {"BoundaryConditions.associateWithLoad", [&] { support->associateWithLoad(weight->get_Id()); }},
      {"LoadCombination.Name", [&] { factored->set_Name("Another"); }},
      {"Element.Name", [&] { steel->set_Name("S235"); }},
      {"Element.ObjectType", [&] { wall->set_ObjectType(thin); }},
      {"Element.ChangeTypeId", [&] { wall->ChangeTypeId(thin->get_Id()); }},
      {"Element.ChangeTypeId of several", [&] { Element::ChangeTypeId(document, {wall->get_Id()}, thin->get_Id()); }},
      {"Element.Pinned", [&] { wall->set_Pinned(true); }},
      {"Element.SetEntity", [&] { wall->SetEntity(record); }},
      {"Element.DeleteEntity", [&] { corner->DeleteEntity(record->get_Schema()); }},
      {"ElementType.Name", [&] { thin->set_Name("Thin"); }},
      {"HostObjAttributes.SetCompoundStructure",
       [&] {
         // What GetCompoundStructure gives is changed first and then handed back: the type changes
         // with the last line, not with SetLayerWidth. ReferencePoint.SetVisibility and
         // FillPatternElement.SetFillPattern work in the same three steps.
         const auto structure = wallType->GetCompoundStructure();
         structure->SetLayerWidth(0, 0.7);
         wallType->SetCompoundStructure(structure);
       }},

      {"Wall.WallType", [&] { wall->set_WallType(thin); }},
      {"Wall.flip", [&] { wall->flip(); }},
      {"Wall.StructuralUsage", [&] { wall->set_StructuralUsage(StructuralWallUsage::Bearing); }},
      {"WallUtils.DisallowWallJoinAtEnd", [&] { WallUtils::DisallowWallJoinAtEnd(wall, 1); }},
      {"WallUtils.AllowWallJoinAtEnd", [&] { WallUtils::AllowWallJoinAtEnd(corner, 1); }},
      {"Floor.FloorType", [&] { floor->set_FloorType(thickFloor); }},
      {"Floor.StructuralUsage", [&] { floor->set_StructuralUsage(Structure::SlabFoundationType::SlabTwoWay); }},
      {"Floor.SpanDirectionAngle", [&] { floor->set_SpanDirectionAngle(1); }},
      {"SlabShapeEditor.Enable", [&] { floor->get_SlabShapeEditor()->Enable(); }},
      {"SlabShapeEditor.ResetSlabShape", [&] { folded->get_SlabShapeEditor()->ResetSlabShape(); }},
      {"SlabShapeEditor.ModifySubElement",
       [&] {
         // Raises the first vertex by 1. The vertices are asked for at each run and not kept in
         // the fixture, as each run is taken back.
         const auto editor = folded->get_SlabShapeEditor();
         editor->ModifySubElement(editor->get_SlabShapeVertices()->get_Item(0), 1);
       }},
      {"RoofBase.RoofType", [&] { hip->set_RoofType(thickRoof); }},
      {"RoofBase.EaveCuts", [&] { hip->set_EaveCuts(EaveCutterType::PlumbCut); }},
      {"RoofBase.FasciaDepth", [&] { hip->set_FasciaDepth(0.3); }},
      {"FootPrintRoof.DefinesSlope", [&] { hip->set_DefinesSlope(eaves->get_Item(1), true); }},
      {"FootPrintRoof.SlopeAngle", [&] { hip->set_SlopeAngle(eaves->get_Item(0), 1); }},
      {"FootPrintRoof.Offset", [&] { hip->set_Offset(eaves->get_Item(0), 1); }},
      {"FootPrintRoof.Overhang", [&] { hip->set_Overhang(eaves->get_Item(0), 1); }},
      {"FootPrintRoof.ExtendIntoWall", [&] { hip->set_ExtendIntoWall(eaves->get_Item(0), true); }},
      {"ReferencePoint.Position",
       [&] {
         // Differs from (0, 0, 9) in all three coordinates. The curve through this point has to
         // follow, so more than the point itself is renewed.
         point->set_Position({1, 2, 3});
       }},
      {"ReferencePoint.SetCoordinateSystem",
       [&] {
         point->SetCoordinateSystem(Transform::Rotation({}, {0, 0, 1}, 1));
       }},
      {"ReferencePoint.SetPointElementReference",
       [&] { point->SetPointElementReference(New<PointOnEdge>(New<Reference>(drawn), 0.5)); }},
      {"ReferencePoint.Visible", [&] { point->set_Visible(false); }},
      {"ReferencePoint.SetVisibility",
       [&] {
         // Switches off one level of detail and leaves the rest as it was; the point changes when
         // the settings are handed back.
         const auto visibility = point->GetVisibility();
         visibility->set_IsShownInFine(false);
         point->SetVisibility(visibility);
       }},
      {"ReferencePoint.CoordinatePlaneVisibility",
       [&] { point->set_CoordinatePlaneVisibility(CoordinatePlaneVisibility::Always); }},
      {"ReferencePoint.ShowNormalReferencePlaneOnly", [&] { point->set_ShowNormalReferencePlaneOnly(true); }},
      {"CurveByPoints.SetPoints", [&] { spline->SetPoints(pair(point, lastPoint)); }},
      {"CurveByPoints.IsReferenceLine", [&] { spline->set_IsReferenceLine(true); }},
      {"CurveByPoints.ReferenceType", [&] { spline->set_ReferenceType(ReferenceType::WeakReference); }},
      {"CurveByPoints.Visible", [&] { spline->set_Visible(false); }},
      {"CurveByPointsUtils.SetProjectionType",
       [&] { CurveByPointsUtils::SetProjectionType(spline, CurveProjectionType::FollowSurfaceUV); }},
      {"CurveByPointsUtils.SetSketchOnSurface", [&] { CurveByPointsUtils::SetSketchOnSurface(spline, true); }},
      {"AdaptiveComponentInstanceUtils.SetInstanceFlipped",
       [&] { AdaptiveComponentInstanceUtils::SetInstanceFlipped(fitted, true); }},
      {"CurtainGrid.Grid1Angle", [&] { frontGrid->set_Grid1Angle(0.1); }},
      {"CurtainGrid.Grid2Angle", [&] { frontGrid->set_Grid2Angle(0.1); }},
      {"CurtainGrid.Grid1Offset", [&] { frontGrid->set_Grid1Offset(1); }},
      {"CurtainGrid.Grid2Offset", [&] { frontGrid->set_Grid2Offset(1); }},
      {"CurtainGrid.Grid1Justification", [&] { frontGrid->set_Grid1Justification(CurtainGridAlignType::End); }},
      {"CurtainGrid.Grid2Justification", [&] { frontGrid->set_Grid2Justification(CurtainGridAlignType::End); }},
      {"CurtainGrid.ChangePanelType", [&] { frontGrid->ChangePanelType(pane, doorType); }},
      {"CurtainGridLine.Lock", [&] { frontLine->set_Lock(false); }},
      {"CurtainGridLine.RemoveSegment",
       [&] { frontLine->RemoveSegment(frontLine->get_AllSegmentCurves()->get_Item(0)); }},
      {"Mullion.Lock", [&] { bar->set_Lock(false); }},
      {"Mullion.MullionType", [&] { freeBar->set_MullionType(otherBar); }},
      {"Mullion.BreakMullion", [&] { bar->BreakMullion(); }},
      {"Panel.PanelType", [&] { pane->set_PanelType(otherPane); }},
      {"FamilyInstance.Symbol", [&] { door->set_Symbol(wide); }},
      {"FamilyInstance.flipHand", [&] { door->flipHand(); }},
      {"FamilyInstance.flipFacing", [&] { door->flipFacing(); }},
      {"FamilyInstance.rotate", [&] { door->rotate(); }},
      {"FamilyInstance.StructuralUsage", [&] { door->set_StructuralUsage(Structure::StructuralInstanceUsage::Other); }},
      {"AssemblyInstance.NamingCategoryId", [&] { kit->set_NamingCategoryId(BuiltInCategory::OST_Doors); }},
      {"AssemblyInstance.AssemblyTypeName", [&] { kit->set_AssemblyTypeName("Kit"); }},
      {"AssemblyInstance.AddMemberIds", [&] { kit->AddMemberIds({corner->get_Id()}); }},
      {"AssemblyInstance.RemoveMemberIds", [&] { kit->RemoveMemberIds({kit->GetMemberIds()[1]}); }},
      {"AssemblyInstance.Disassemble", [&] { kit->Disassemble(); }},
      {"PartMaker.SetDividedElementIds",
       [&] { division->SetDividedElementIds({division->GetDividedElementIds()[0]}); }},
      {"PartUtils.SetOffsetForIntersectingReference",
       [&] { PartUtils::SetOffsetForIntersectingReference(division, level->get_Id(), 1); }},
      {"Group.GroupType", [&] { group->set_GroupType(otherGroup->get_GroupType()); }},
      {"Group.Ungroup", [&] { group->Ungroup(); }},
      {"BaseArray.NumMembers", [&] { row->set_NumMembers(5); }},

      {"SpatialElement.Name", [&] { room->set_Name("Hall"); }},
      {"SpatialElement.Number", [&] { room->set_Number("H1"); }},
      {"SpatialElementTag.HasLeader", [&] { roomTag->set_HasLeader(true); }},
      {"SpatialElementTag.SpatialElementTagType", [&] { roomTag->set_SpatialElementTagType(roomTagType); }},
      {"RoomTag.RoomTagType", [&] { roomTag->set_RoomTagType(roomTagType); }},
      {"Room.UpperLimit", [&] { room->set_UpperLimit(roof); }},
      {"Room.LimitOffset", [&] { room->set_LimitOffset(7); }},
      {"Room.BaseOffset", [&] { room->set_BaseOffset(1); }},
      {"Room.Unplace", [&] { room->Unplace(); }},
      {"Family.CurtainPanelHorizontalSpacing", [&] { braces->set_CurtainPanelHorizontalSpacing(2); }},
      {"Family.CurtainPanelVerticalSpacing", [&] { braces->set_CurtainPanelVerticalSpacing(2); }},
      {"Opening.IsTransparentIn3D", [&] { slit->set_IsTransparentIn3D(false); }},
      {"Opening.IsTransparentInElevation", [&] { slit->set_IsTransparentInElevation(false); }},
      {"FamilyInstance.FlipFromToRoom", [&] { door->FlipFromToRoom(); }},
      {"VolumeCalculationSetting.VolumeCalculationOptions",
       [&] {
         // The options are filled first and then set as a whole.
         const auto options = New<VolumeCalculationOptions>();
         options->set_VolumeComputationEnable(true);
         document->get_Settings()->get_VolumeCalculationSetting()->set_VolumeCalculationOptions(options);
       }},
      {"Space.SpaceType", [&] { office->set_SpaceType(Mechanical::SpaceType::kOfficeEnclosed); }},
      {"Space.ConditionType", [&] { office->set_ConditionType(Mechanical::ConditionType::Heated); }},
      {"Space.OccupancyUnit", [&] { office->set_OccupancyUnit(Mechanical::OccupancyUnit::AreaPerPerson); }},
      {"Space.NumberofPeople", [&] { office->set_NumberofPeople(7); }},
      {"Space.LightingCalculationWorkplane", [&] { office->set_LightingCalculationWorkplane(3); }},
      {"Space.CeilingReflectance", [&] { office->set_CeilingReflectance(0.7); }},
      {"Space.WallReflectance", [&] { office->set_WallReflectance(0.7); }},
      {"Space.FloorReflectance", [&] { office->set_FloorReflectance(0.7); }},
      {"Space.DesignSupplyAirflow", [&] { office->set_DesignSupplyAirflow(7); }},
      {"Space.ReturnAirflow", [&] { office->set_ReturnAirflow(Mechanical::ReturnAirflowType::Specified); }},
      {"Space.DesignReturnAirflow", [&] { office->set_DesignReturnAirflow(7); }},
      {"Space.DesignExhaustAirflow", [&] { office->set_DesignExhaustAirflow(7); }},
      {"Space.DesignHeatingLoad", [&] { office->set_DesignHeatingLoad(7); }},
      {"Space.DesignCoolingLoad", [&] { office->set_DesignCoolingLoad(7); }},
      {"Space.BaseHeatLoadOn", [&] { office->set_BaseHeatLoadOn(BaseLoadOn::kUseDefaultLoad); }},
      {"Space.SensibleHeatGainperPerson", [&] { office->set_SensibleHeatGainperPerson(7); }},
      {"Space.LatentHeatGainperPerson", [&] { office->set_LatentHeatGainperPerson(7); }},
      {"Space.DesignHVACLoadperArea", [&] { office->set_DesignHVACLoadperArea(7); }},
      {"Space.DesignOtherLoadperArea", [&] { office->set_DesignOtherLoadperArea(7); }},
      {"Space.LightingLoadUnit", [&] { office->set_LightingLoadUnit(BaseLoadOn::kUseDefaultLoad); }},
      {"Space.DesignLightingLoad", [&] { office->set_DesignLightingLoad(7); }},
      {"Space.PowerLoadUnit", [&] { office->set_PowerLoadUnit(BaseLoadOn::kUseDefaultLoad); }},
      {"Space.DesignPowerLoad", [&] { office->set_DesignPowerLoad(7); }},
      {"Space.AreaperPerson", [&] { hall->set_AreaperPerson(7); }},
      {"Zone.IsDefaultZone", [&] { zone->set_IsDefaultZone(true); }},
      {"Zone.AddSpaces", [&] { zone->AddSpaces(offices()); }},
      {"Zone.ServiceType", [&] { zone->set_ServiceType(ServiceType::kSplitSystemsWithNaturalVentilation); }},
      {"Zone.HeatingSetPoint", [&] { zone->set_HeatingSetPoint(7); }},
      {"Zone.CoolingSetPoint", [&] { zone->set_CoolingSetPoint(7); }},
      {"Zone.HeatingAirTemperature", [&] { zone->set_HeatingAirTemperature(7); }},
      {"Zone.CoolingAirTemperature", [&] { zone->set_CoolingAirTemperature(7); }},
      {"Zone.HumidificationSetPoint", [&] { zone->set_HumidificationSetPoint(7); }},
      {"Zone.DehumidificationSetPoint", [&] { zone->set_DehumidificationSetPoint(7); }},
      {"Zone.OutDoorAirPerPerson", [&] { zone->set_OutDoorAirPerPerson(7); }},
      {"Zone.OutDoorAirPerArea", [&] { zone->set_OutDoorAirPerArea(7); }},
      {"Zone.OutdoorAirRatePerAirChangesPerHour", [&] { zone->set_OutdoorAirRatePerAirChangesPerHour(7); }},
      {"MEPSpaceConstruction.CurrentConstruction",
       [&] { office->get_SpaceConstruction()->set_CurrentConstruction(timber); }},
      {"MEPSpaceConstruction.DeleteConstruction", [&] { office->get_SpaceConstruction()->DeleteConstruction(timber); }},
      {"MEPBuildingConstruction.SetBuildingConstruction",
       [&] {
         // Takes the last construction on offer for outer walls, so that no name from the library
         // has to stand here. It must be another than the one timber starts with.
         const auto kind = Analysis::ConstructionType::ExteriorWall;
         timber->SetBuildingConstruction(kind, timber->GetConstructions(kind).back());
       }},

      {"LocationCurve.Curve",
       [&] {
         // Ends at x = 8, which leaves the door at 4 and the opening between 5 and 6 within the
         // wall.
         lineOf(wall)->set_Curve(Line::get_Bound({}, {8, 0, 0}));
       }},
      {"LocationCurve.JoinType", [&] { lineOf(wall)->set_JoinType(1, JoinType::SquareOff); }},
      {"LocationCurve.ElementsAtJoin",
       [&] {
         // Each element is inserted at 0, ahead of those before it, so the order is turned round:
         // a, b becomes b, a. This is a change only if at least two elements meet at end 1.
         const auto order = New<ElementArray>();
         for (const Ref<Element>& e : lineOf(wall)->get_ElementsAtJoin(1)) order->Insert(e, 0);
         lineOf(wall)->set_ElementsAtJoin(1, order);
       }},
      {"LocationPoint.Point",
       [&] {
         as<LocationPoint>(door->get_Location())->set_Point({5, 0, 0});
       }},
      {"Location.Move",
       [&] {
         wall->get_Location()->Move({0, 1, 0});
       }},
      {"Location.Rotate",
       [&] {
         // The line gives the axis, z through the origin, and its length does not matter. The
         // angle is 1 radian.
         wall->get_Location()->Rotate(Line::get_Bound({}, {0, 0, 1}), 1);
       }},

      {"Level.Elevation", [&] { level->set_Elevation(3); }},
      {"Level.LevelType", [&] { level->set_LevelType(levelType); }},
      {"Grid.GridType", [&] { grid->set_GridType(gridType); }},
      {"Grid.ExtendToAllLevels", [&] { grid->ExtendToAllLevels(); }},
      {"ReferencePlane.Name", [&] { plane->set_Name("Axis"); }},
      {"ReferencePlane.BubbleEnd",
       [&] {
         plane->set_BubbleEnd({7, 0, 0});
       }},
      {"ReferencePlane.FreeEnd",
       [&] {
         // From 0 to 1 along the same line, so the plane stays where it is and only its extent
         // changes.
         plane->set_FreeEnd({1, 0, 0});
       }},
      {"ReferencePlane.Direction",
       [&] {
         // Turns the plane from the x axis to the y axis, unlike the two rows before it, which
         // keep its direction.
         plane->set_Direction({0, 1, 0});
       }},
      {"ReferencePlane.Flip", [&] { plane->Flip(); }},

      {"TextElement.Text", [&] { note->set_Text("Other"); }},
      {"TextNote.TextNoteType", [&] { note->set_TextNoteType(noteType); }},
      {"TextNote.Coord",
       [&] {
         note->set_Coord({1, 2, 0});
       }},
      {"TextNote.Width", [&] { note->set_Width(70); }},
      {"TextNote.AddLeader", [&] { note->AddLeader(TextNoteLeaderTypes::TNLT_STRAIGHT_R); }},
      {"TextNote.RemoveLeaders", [&] { note->RemoveLeaders(); }},
      {"Leader.End",
       [&] {
         leader->set_End({1, 2, 0});
       }},
      {"Leader.Elbow",
       [&] {
         leader->set_Elbow({1, 2, 0});
       }},
      {"ModelText.Text", [&] { letters->set_Text("Other"); }},
      {"ModelText.Depth", [&] { letters->set_Depth(2); }},
      {"ModelText.HorizontalAlignment", [&] { letters->set_HorizontalAlignment(HorizontalAlign::Right); }},
      {"ModelText.ModelTextType", [&] { letters->set_ModelTextType(lettersType); }},
      {"IndependentTag.TagOrientation", [&] { tag->set_TagOrientation(TagOrientation::Vertical); }},
      {"IndependentTag.TagHeadPosition",
       [&] {
         tag->set_TagHeadPosition({1, 2, 0});
       }},
      {"IndependentTag.HasLeader", [&] { tag->set_HasLeader(false); }},
      {"IndependentTag.LeaderElbow",
       [&] {
         tag->set_LeaderElbow({1, 2, 0});
       }},
      {"IndependentTag.LeaderEnd",
       [&] {
         // Possible because the fixture has made this end free; an attached one goes where the
         // element is.
         tag->set_LeaderEnd({1, 2, 0});
       }},
      {"IndependentTag.LeaderEndCondition", [&] { tag->set_LeaderEndCondition(LeaderEndCondition::Attached); }},
      {"AnnotationSymbol.AnnotationSymbolType", [&] { sign->set_AnnotationSymbolType(otherArrow); }},
      {"AnnotationSymbol.addLeader", [&] { sign->addLeader(); }},
      {"AnnotationSymbol.removeLeader", [&] { sign->removeLeader(); }},
      {"Dimension.IsLocked", [&] { distance->set_IsLocked(true); }},
      {"Dimension.AreSegmentsEqual", [&] { chain->set_AreSegmentsEqual(true); }},
      {"Dimension.DimensionType", [&] { chain->set_DimensionType(chainType); }},
      {"SpotDimension.SpotDimensionType", [&] { spot->set_SpotDimensionType(spotType); }},
      {"DimensionSegment.IsLocked", [&] { chain->get_Segments()->get_Item(1)->set_IsLocked(true); }},
      {"CurveElement.GeometryCurve",
       [&] {
         // One shorter than before and still in the sketch plane of the curve, at z = 0.
         drawn->set_GeometryCurve(Line::get_Bound({}, {8, 0, 0}));
       }},
      {"CurveElement.SketchPlane", [&] { drawn->set_SketchPlane(upper); }},
      {"CurveElement.LineStyle", [&] { drawn->set_LineStyle(drawn->get_LineStyles()->get_Item(0)); }},
      {"View.ViewName", [&] { view->set_ViewName("Ground floor"); }},
      {"View.Scale", [&] { view->set_Scale(7); }},
      {"View.ApplyTemplate", [&] { view->ApplyTemplate(lender); }},
      {"View.CropBox", [&] { view->set_CropBox(smallBox()); }},
      {"View.CropBoxActive", [&] { view->set_CropBoxActive(true); }},
      {"View.CropBoxVisible", [&] { view->set_CropBoxVisible(true); }},
      {"View.setVisibility", [&] { view->setVisibility(categories->get_Item("Walls"), false); }},
      {"View.SketchPlane", [&] { view->set_SketchPlane(upper); }},
      {"View.Hide", [&] { view->Hide(onlyWall()); }},
      {"View.ProjColorOverrideByElement", [&] { view->set_ProjColorOverrideByElement({wall->get_Id()}, red); }},
      {"View.CutColorOverrideByElement", [&] { view->set_CutColorOverrideByElement({wall->get_Id()}, red); }},
      {"View.ProjLinePatternOverrideByElement",
       [&] { view->set_ProjLinePatternOverrideByElement({wall->get_Id()}, dashes); }},
      {"View.CutLinePatternOverrideByElement",
       [&] { view->set_CutLinePatternOverrideByElement({wall->get_Id()}, dashes); }},
      {"View.ProjLineWeightOverrideByElement", [&] { view->set_ProjLineWeightOverrideByElement({wall->get_Id()}, 9); }},
      {"View.CutLineWeightOverrideByElement", [&] { view->set_CutLineWeightOverrideByElement({wall->get_Id()}, 9); }},
      {"View3D.SectionBox", [&] { space->set_SectionBox(smallBox()); }},
      {"ViewSheet.SheetNumber", [&] { sheet->set_SheetNumber("Z9"); }},
      {"ViewSheet.ConvertToRealSheet", [&] { laterSheet->ConvertToRealSheet(ElementId()); }},
      {"ViewSheet.AddView",
       [&] {
         // The place is given on the paper of the sheet, not in the model.
         sheet->AddView(view, {0.5, 0.5});
       }},

      {"Parameter.Set a number", [&] { wall->get_Parameter(WALL_USER_HEIGHT_PARAM)->Set(9.0); }},
      {"Parameter.Set an element", [&] { wall->get_Parameter(ELEM_TYPE_PARAM)->Set(thin->get_Id()); }},
      {"Parameter.Set a text", [&] { wall->get_Parameter(ALL_MODEL_MARK)->Set("M"); }},
      {"Parameter.SetValueString", [&] { wall->get_Parameter(WALL_USER_HEIGHT_PARAM)->SetValueString("9'"); }},
      {"BindingMap.Insert", [&] { bindings->Insert(maker, ofWalls); }},
      {"BindingMap.ReInsert",
       [&] {
         // Year is bound to walls already, so this replaces the walls by doors. Insert, in the row
         // above, takes maker, which is not bound yet.
         const auto ofDoors = New<CategorySet>();
         ofDoors->Insert(categories->get_Item("Doors"));
         bindings->ReInsert(year, New<InstanceBinding>(ofDoors));
       }},
      {"BindingMap.Remove", [&] { bindings->Remove(year); }},
      {"FilterElement.SetCategories", [&] { filter->SetCategories({BuiltInCategory::OST_Doors}); }},
      {"FilterElement.SetRules", [&] { filter->SetRules(rules("b")); }},
      {"FilterElement.ClearRules", [&] { filter->ClearRules(); }},

      {"Connector.Width", [&] { neck->set_Width(2); }},
      {"Connector.Angle", [&] { neck->set_Angle(1); }},
      {"Connector.AssignedFlow", [&] { mouth->set_AssignedFlow(7); }},
      {"Connector.ConnectTo", [&] { neck->ConnectTo(mouth); }},
      {"Connector.DisconnectFrom", [&] { toThis->DisconnectFrom(joined); }},

      {"Category.LineColor", [&] { categories->get_Item("Walls")->set_LineColor(red); }},
      {"Category.SetLineWeight",
       [&] { categories->get_Item("Walls")->SetLineWeight(9, GraphicsStyleType::Projection); }},
      {"Category.Material", [&] { categories->get_Item("Walls")->set_Material(oak); }},
      {"Category.Visible", [&] { categories->get_Item("Walls")->set_Visible(view, false); }},
      {"Categories.NewSubcategory", [&] { categories->NewSubcategory(categories->get_Item("Walls"), "Old"); }},
      {"Materials.Remove", [&] { materials->Remove("Steel"); }},
      {"ProjectUnit.setDigitGroupingType", [&] { units->setDigitGroupingType(DST_COMMA, DGST_SPACE, DGA_TWO); }},
      {"FormatOptions.Units", [&] { lengths->set_Units(DUT_METERS); }},
      {"FormatOptions.Rounding", [&] { lengths->set_Rounding(1 / 64.0); }},

      {"FormatOptions.Unitsymbol", [&] { units->get_FormatOptions(UT_Area)->set_Unitsymbol(UST_NONE); }},

      {"FillPatternElement.SetFillPattern",
       [&] {
         const auto pattern = hatch->GetFillPattern();
         pattern->set_Name("Wider");
         hatch->SetFillPattern(pattern);
       }},
      {"LinePatternElement.SetLinePattern", [&] { dashes->SetLinePattern(dashed("Longer")); }},
      {"PointCloudType.Scale", [&] { cloudType->set_Scale(2); }},
      {"PointCloudInstance.FilterAction", [&] { cloud->set_FilterAction(SelectionFilterAction::Isolate); }},
      {"PointCloudInstance.SetSelectionFilter",
       [&] {
         // A single horizontal plane through the origin makes the filter. It is set whether or not
         // the cloud has points on either side.
         cloud->SetSelectionFilter(
             PointClouds::PointCloudFilterFactory::CreateMultiPlaneFilter({New<Plane>(XYZ(0, 0, 1), XYZ())}));
       }},

      {"Material.Color", [&] { oak->set_Color(red); }},
      {"Material.CutPattern", [&] { oak->set_CutPattern(hatch); }},
      {"Material.CutPatternColor", [&] { oak->set_CutPatternColor(red); }},
      {"Material.SurfacePattern", [&] { oak->set_SurfacePattern(hatch); }},
      {"Material.SurfacePatternColor", [&] { oak->set_SurfacePatternColor(red); }},
      {"Material.Transparency", [&] { oak->set_Transparency(40); }},
      {"Material.Smoothness", [&] { oak->set_Smoothness(40); }},
      {"Material.SetSmoothness", [&] { oak->SetSmoothness(0.4f); }},
      {"Material.Shininess", [&] { oak->set_Shininess(40); }},
      {"Material.Glow", [&] { oak->set_Glow(true); }},
      {"Material.SetMaterialAspectByPropertySet",
       [&] { steel->SetMaterialAspectByPropertySet(MaterialAspect::Structural, properties->get_Id()); }},
      {"Material.SetMaterialAspectIndependent",
       [&] { bound->SetMaterialAspectIndependent(MaterialAspect::Structural); }},
      {"Material.ClearMaterialAspect", [&] { bound->ClearMaterialAspect(MaterialAspect::Structural); }},
      {"MaterialUnderLoad.Behavior", [&] { steel->set_Behavior(MaterialBehaviourType::Orthotropic); }},
      {"MaterialUnderLoad.YoungModulusX", [&] { steel->set_YoungModulusX(7); }},
      {"MaterialUnderLoad.YoungModulusY", [&] { rolled->set_YoungModulusY(7); }},
      {"MaterialUnderLoad.YoungModulusZ", [&] { rolled->set_YoungModulusZ(7); }},
      {"MaterialUnderLoad.PoissonModulusX", [&] { steel->set_PoissonModulusX(0.4); }},
      {"MaterialUnderLoad.PoissonModulusY", [&] { rolled->set_PoissonModulusY(0.4); }},
      {"MaterialUnderLoad.PoissonModulusZ", [&] { rolled->set_PoissonModulusZ(0.4); }},
      {"MaterialUnderLoad.ShearModulusX", [&] { steel->set_ShearModulusX(7); }},
      {"MaterialUnderLoad.ShearModulusY", [&] { rolled->set_ShearModulusY(7); }},
      {"MaterialUnderLoad.ShearModulusZ", [&] { rolled->set_ShearModulusZ(7); }},
      {"MaterialUnderLoad.ThermalExpansionCoefficientX", [&] { steel->set_ThermalExpansionCoefficientX(7); }},
      {"MaterialUnderLoad.ThermalExpansionCoefficientY", [&] { rolled->set_ThermalExpansionCoefficientY(7); }},
      {"MaterialUnderLoad.ThermalExpansionCoefficientZ", [&] { rolled->set_ThermalExpansionCoefficientZ(7); }},
      {"MaterialUnderLoad.UnitWeight", [&] { steel->set_UnitWeight(7); }},
      {"MaterialUnderLoad.DampingRatio", [&] { steel->set_DampingRatio(0.2); }},
      {"MaterialGeneric.MinimumYieldStress", [&] { plaster->set_MinimumYieldStress(7); }},
      {"MaterialGeneric.ReductionFactor", [&] { plaster->set_ReductionFactor(0.3); }},
      {"MaterialSteel.MinimumYieldStress", [&] { steel->set_MinimumYieldStress(7); }},
      {"MaterialSteel.MinimumTensileStrength", [&] { steel->set_MinimumTensileStrength(7); }},
      {"MaterialSteel.ReductionFactor", [&] { steel->set_ReductionFactor(0.3); }},
      {"MaterialConcrete.ConcreteCompression", [&] { concrete->set_ConcreteCompression(7); }},
      {"MaterialConcrete.LightWeight", [&] { concrete->set_LightWeight(true); }},
      {"MaterialConcrete.ShearStrengthReduction", [&] { light->set_ShearStrengthReduction(0.3); }},
      {"MaterialWood.YoungModulus", [&] { oak->set_YoungModulus(7); }},
      {"MaterialWood.PoissonModulus", [&] { oak->set_PoissonModulus(0.4); }},
      {"MaterialWood.ShearModulus", [&] { oak->set_ShearModulus(7); }},
      {"MaterialWood.ThermalExpansionCoefficient", [&] { oak->set_ThermalExpansionCoefficient(7); }},
      {"MaterialWood.UnitWeight", [&] { oak->set_UnitWeight(7); }},
      {"MaterialWood.Bending", [&] { oak->set_Bending(7); }},
      {"MaterialWood.CompressionParallel", [&] { oak->set_CompressionParallel(7); }},
      {"MaterialWood.CompressionPerpendicular", [&] { oak->set_CompressionPerpendicular(7); }},
      {"MaterialWood.ShearParallel", [&] { oak->set_ShearParallel(7); }},
      {"MaterialWood.ShearPerpendicular", [&] { oak->set_ShearPerpendicular(7); }},
      {"MaterialWood.Species", [&] { oak->set_Species("Quercus robur"); }},
      {"MaterialWood.Grade", [&] { oak->set_Grade("D30"); }},
      {"PrintSetup.SaveAs", [&] { document->get_PrintManager()->get_PrintSetup()->SaveAs("Grey"); }},
      {"ViewSheetSetting.SaveAs", [&] { document->get_PrintManager()->get_ViewSheetSetting()->SaveAs("Sheets"); }},
      {"Material.RenderAppearance",
       [&] { oak->set_RenderAppearance(*application->get_Assets(Utility::AssetType::Appearance)->begin()); }},
      {"PropertySetLibrary.SetName", [&] { library->SetName("Woods"); }},
      {"PropertySetLibrary.ReadOnly", [&] { library->set_ReadOnly(true); }},
      {"PropertySetLibrary.AddPropertySet", [&] { library->AddPropertySet(properties->get_Id()); }},

      {"Document.ActiveProjectLocation", [&] { document->set_ActiveProjectLocation(otherLocation); }},
      {"ProjectLocation.ProjectPosition", [&] { location->set_ProjectPosition({}, New<ProjectPosition>(1, 2, 3, 4)); }},
      {"ProjectLocation.Name", [&] { location->set_Name("South wing"); }},
      {"SiteLocation.Latitude", [&] { document->get_SiteLocation()->set_Latitude(0.1); }},
      {"SiteLocation.Longitude", [&] { document->get_SiteLocation()->set_Longitude(0.1); }},
      {"SiteLocation.TimeZone", [&] { document->get_SiteLocation()->set_TimeZone(3); }},
      {"ProjectInfo.Name", [&] { document->get_ProjectInformation()->set_Name("Tower"); }},
      {"DocumentPreviewSettings.PreviewViewId",
       [&] { document->GetDocumentPreviewSettings()->set_PreviewViewId(view->get_Id()); }},
      {"DocumentPreviewSettings.ForceViewUpdate",
       [&] { document->GetDocumentPreviewSettings()->ForceViewUpdate(true); }},
      {"StartingViewSettings.ViewId",
       [&] { StartingViewSettings::GetStartingViewSettings(document)->set_ViewId(view->get_Id()); }},
      {"TableView.TargetId", [&] { tableView->set_TargetId(wall->get_Id()); }},
      {"TableData.FreezeColumnsAndRows", [&] { table->set_FreezeColumnsAndRows(true); }},
      {"TableData.Width", [&] { table->set_Width(7); }},
      {"TableSectionData.HideSection", [&] { body->set_HideSection(true); }},
      {"TableSectionData.NeedsRefresh", [&] { body->set_NeedsRefresh(false); }},
      {"TableSectionData.NumberOfColumns", [&] { body->set_NumberOfColumns(7); }},
      {"TableSectionData.NumberOfRows", [&] { body->set_NumberOfRows(7); }},
      {"TableSectionData.SetColumnWidth", [&] { body->SetColumnWidth(0, 0.7); }},
      {"TableSectionData.SetRowHeight", [&] { body->SetRowHeight(0, 0.7); }},
      {"TableSectionData.SetCellText", [&] { body->SetCellText(0, 0, "Süd"); }},
      {"TableSectionData.MergeCells", [&] { body->MergeCells(New<TableMergedCell>(0, 0, 1, 1)); }},
      {"TableSectionData.SetCellStyle", [&] { body->SetCellStyle(New<TableCellStyle>()); }},
      {"TableSectionData.SetCellType", [&] { body->SetCellType(0, CellType::Graphic); }},
      {"TableSectionData.SetCellParamIdAndCategoryId",
       [&] { body->SetCellParamIdAndCategoryId(0, ALL_MODEL_MARK, ElementId()); }},
  };

  // On the ground and parallel to the x axis, so that NewModelCurve can draw it in the sketch
  // plane of drawn, which is z = 0. Each call gives a new line.
  Ref<Line> line() const { return Line::get_Bound({0, 600, 0}, {9, 600, 0}); }
  // The rows for it set the opposite of what they read, so they make a difference whatever the
  // settings start with.
  const Ref<SunAndShadowSettings> sun = space->get_SunAndShadowSettings();
  // Members that make, move and delete elements, and what else no set_ begins with.
  const std::vector<Setter> others = {
      {"NewWall", [&] { create->NewWall(line(), level, false); }},
      {"NewFamilyInstance",
       [&] {
         // Loose has no door yet, and the point lies on its line, y = 120.
         newDoor(loose, {4, 120, 0});
       }},
      {"NewFloor", [&] { create->NewFloor(square(100), true); }},
      {"NewFootPrintRoof",
       [&] { create->NewFootPrintRoof(square(100), level, first<RoofType>(), New<ModelCurveArray>()); }},
      {"NewOpening", [&] { create->NewOpening(loose, XYZ(2, 120, 2), XYZ(4, 120, 5)); }},
      {"NewGrid", [&] { create->NewGrid(line()); }},
      {"NewLevel", [&] { create->NewLevel(120); }},
      {"NewReferencePlane",
       [&] {
         create->NewReferencePlane({9, 0, 0}, {}, {0, 0, 1}, nullptr);
       }},
      {"NewSketchPlane", [&] { create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, 7))); }},
      {"NewModelCurve", [&] { create->NewModelCurve(line(), drawn->get_SketchPlane()); }},
      {"NewDetailCurve", [&] { create->NewDetailCurve(view, line()); }},
      {"NewDimension",
       [&] {
         // Makes two grids and the dimension between them, at places that neither chain nor
         // distance uses.
         newChain({70, 80});
       }},
      {"NewSpotElevation", [&] { create->NewSpotElevation(view, New<Reference>(level), {}, {}, {}, {}, false); }},
      {"NewTag", [&] { create->NewTag(view, wall, true, TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal, {}); }},
      {"NewTextNote",
       [&] {
         // The same words as in note, yet an element more, and that is what the picture of the
         // model shows.
         create->NewTextNote(view, {}, {1, 0, 0}, {0, 1, 0}, 0, TextAlignFlags::TEF_ALIGN_LEFT, "Note");
       }},
      {"NewRoom", [&] { create->NewRoom(level, UV(900, 0)); }},
      {"NewRoomTag", [&] { create->NewRoomTag(room, UV(500, 0), nullptr); }},
      {"NewSpace", [&] { create->NewSpace(level, UV(900, 0)); }},
      {"NewZone", [&] { create->NewZone(level, office->get_Zone()->get_Phase()); }},
      {"NewViewPlan", [&] { create->NewViewPlan("Another", level, ViewPlanType::FloorPlan); }},
      {"NewViewDrafting", [&] { create->NewViewDrafting(); }},
      {"NewViewSheet", [&] { create->NewViewSheet(nullptr); }},
      {"NewGroup", [&] { create->NewGroup(onlyWall()); }},
      {"Array", [&] { document->Array(loose, 3, false, XYZ(0, 50, 0)); }},
      {"AssemblyInstance.Create",
       [&] { AssemblyInstance::Create(document, {wall->get_Id()}, BuiltInCategory::OST_Walls); }},
      {"PartUtils.CreateParts", [&] { PartUtils::CreateParts(document, {wall->get_Id()}); }},
      {"Materials.AddGeneric", [&] { materials->AddGeneric("Lime"); }},
      {"ElementType.Duplicate", [&] { wallType->Duplicate("Yet another"); }},
      {"Delete", [&] { document->Delete(std::vector{corner->get_Id()}); }},
      {"Delete a type", [&] { document->Delete(std::vector{thin->get_Id()}); }},
      {"MoveElement",
       [&] {
         // Shifts corner along its own direction, so its start leaves the line y = 0.
         ElementTransformUtils::MoveElement(document, corner->get_Id(), {0, 1, 0});
       }},
      {"CopyElement",
       [&] {
         // The vector is the way from the original to the copy, not the place of the copy.
         ElementTransformUtils::CopyElement(document, corner->get_Id(), {0, 600, 0});
       }},
      {"RotateElement",
       [&] {
         // The axis goes through the origin and not through the wall, so the wall is carried along
         // a circle as it turns.
         ElementTransformUtils::RotateElement(document, loose->get_Id(), Line::get_Bound({}, {0, 0, 1}), 0.1);
       }},
      {"NewFoundationWall", [&] { create->NewFoundationWall(first<ContFootingType>(), corner); }},
      {"NewExtrusionRoof",
       [&] {
         // An open profile of one line at a height of 60. It must lie in the plane given with it,
         // here y = 0, from which the roof is drawn out from 0 to 9.
         const auto profile = New<CurveArray>();
         profile->Append(Line::get_Bound({0, 0, 60}, {9, 0, 60}));
         create->NewExtrusionRoof(profile, plane, level, first<RoofType>(), 0, 9);
       }},
      {"NewGrids", [&] { create->NewGrids(square(300)); }},
      {"NewTopographySurface",
       [&] {
         // Three points make one triangle, the least that a surface can have. They must not lie on
         // a line, and one is 1 higher than the others.
         create->NewTopographySurface({{0, 700, 0}, {9, 700, 0}, {0, 709, 1}});
       }},
      {"NewView3D",
       [&] {
         // The direction of looking, from above and at a slant; the negative z is what makes it
         // look down.
         create->NewView3D({1, 1, -1});
       }},
      {"NewViewSection", [&] { create->NewViewSection(smallBox()); }},
      {"PlaceGroup",
       [&] {
         // A second instance of a type that exists, at y = 800. In contrast to NewGroup, no
         // element of the model is taken into a group.
         create->PlaceGroup({0, 800, 0}, group->get_GroupType());
       }},
      {"AssemblyInstance.SetMemberIds",
       [&] {
         // Gives the whole list anew: the first member stays, and corner comes in place of the
         // second. AddMemberIds and RemoveMemberIds, in the other table, name only the difference.
         kit->SetMemberIds({kit->GetMemberIds()[0], corner->get_Id()});
       }},
      {"MEPSpaceConstruction.NewConstruction", [&] { office->get_SpaceConstruction()->NewConstruction("Brick"); }},
      {"MEPSpaceConstruction.DuplicateConstruction",
       [&] { office->get_SpaceConstruction()->DuplicateConstruction(timber, "Thick timber"); }},
      {"Materials.AddOther", [&] { materials->AddOther("Lime"); }},
      {"Materials.AddSteel", [&] { materials->AddSteel("S355"); }},
      {"Materials.AddConcrete", [&] { materials->AddConcrete("C30"); }},
      {"Materials.AddWood", [&] { materials->AddWood("Ash"); }},
      {"ProjectInfo.Number", [&] { document->get_ProjectInformation()->set_Number("7"); }},
      {"ProjectInfo.Status", [&] { document->get_ProjectInformation()->set_Status("Draft"); }},
      {"ProjectInfo.IssueDate", [&] { document->get_ProjectInformation()->set_IssueDate("Today"); }},
      {"ProjectInfo.Author", [&] { document->get_ProjectInformation()->set_Author("Ada"); }},
      {"ProjectInfo.ClientName", [&] { document->get_ProjectInformation()->set_ClientName("Bo"); }},
      {"ProjectInfo.Address", [&] { document->get_ProjectInformation()->set_Address("Here"); }},
      {"ProjectLocation.Duplicate", [&] { location->Duplicate("East wing"); }},
      {"PropertySetElement.Create", [&] { PropertySetElement::Create(document, MaterialAspect::Thermal); }},
      {"PropertySetElement.Duplicate", [&] { properties->Duplicate(document, "Another"); }},
      {"PropertySetLibrary.Create", [&] { PropertySetLibrary::Create(document); }},
      {"PropertySetLibrary.AddPropertySetWithName",
       [&] { library->AddPropertySetWithName(properties->get_Id(), "Kept"); }},
      {"SlabShapeEditor.DrawPoint",
       [&] {
         // Inside folded, which reaches from (20, 200) to (29, 209), and away from its corners, so
         // a new vertex arises.
         folded->get_SlabShapeEditor()->DrawPoint({24, 204, 0});
       }},
      {"SunAndShadowSettings.Visible", [&] { sun->set_Visible(!sun->get_Visible()); }},
      {"SunAndShadowSettings.SharesSettings", [&] { sun->set_SharesSettings(!sun->get_SharesSettings()); }},
      {"SunAndShadowSettings.UsesGroundPlane", [&] { sun->set_UsesGroundPlane(!sun->get_UsesGroundPlane()); }},
      {"TableSectionData.SetColumnWidthInPixels", [&] { body->SetColumnWidthInPixels(0, 77); }},
      {"TableSectionData.SetRowHeightInPixels", [&] { body->SetRowHeightInPixels(0, 77); }},
      {"ViewSheet.CreatePlaceholder", [&] { ViewSheet::CreatePlaceholder(document); }},
      {"ParameterFilterElement.Create",
       [&] { ParameterFilterElement::Create(document, "Others", {BuiltInCategory::OST_Walls}, rules("a")); }},
      {"FillPatternElement.Create",
       [&] {
         FillPatternElement::Create(document, New<FillPattern>("Wide", FillPatternTarget::Drafting,
                                                               FillPatternHostOrientation::ToView, 0.0, 0.2));
       }},
      {"LinePatternElement.Create", [&] { LinePatternElement::Create(document, dashed("Wide")); }},
      {"MirrorElement",
       [&] {
         // A wall at y = 120 mirrored at y = 90 lands at y = 60.
         ElementTransformUtils::MirrorElement(document, loose->get_Id(), New<Plane>(XYZ(0, 1, 0), XYZ(0, 90, 0)));
       }},
  };
};

TEST_F(FailingSetters, LeaveTheModelAsItWas) {
  // Taken once, when the fixture is complete. All later states are measured against this one
  // picture, which holds only as long as each row leaves nothing behind.
  const std::string before = pictureOf(document->native());
  const auto isAsBefore = [&] { return pictureOf(document->native()) == before; };
  std::vector<Setter> all = setters;
  all.insert(all.end(), others.begin(), others.end());
  for (const auto& [name, set] : all) {
    SCOPED_TRACE(name);
    // The first run, with nothing made to fail, shows that the row works and writes something.
    // Without it a row that does nothing would pass the second run, since its model would be as
    // before anyway. Rolling back gives the second run the same start.
    Transaction trial(document, "It works");
    trial.Start();
    EXPECT_NO_THROW(set());
    EXPECT_FALSE(isAsBefore()) << "the row changes nothing";
    trial.RollBack();

    Transaction t(document, "It fails");
    t.Start();
    // Has to come after Start and right before the change, so that the next regeneration is the
    // one of this row: either within set or, for a member that only writes, in Commit below.
    document->native().failNextRegeneration(eng::Err::Failed);
    // A member that renews at once throws here, and the model is checked while the transaction is
    // still open: the member itself must have taken back what it wrote. One that only writes comes
    // through without an exception and is not checked yet.
    try {
      set();
    } catch (const Exceptions::ApplicationException&) {
      EXPECT_TRUE(isAsBefore()) << "it threw and left something behind";
    }
    // If set did not throw, the failure that was ordered is still waiting and strikes here, and
    // the whole transaction must go. If set did throw, there is nothing left to keep.
    t.Commit();  // what was written now is renewed now
    // Ends the test at the first row that fails here, unlike the checks above. With a changed
    // model, each later comparison with the first picture would fail as well and say nothing of
    // its own row.
    ASSERT_TRUE(isAsBefore());
  }
}

// Whoever changes a member of a group or an array gets what he would get outside: the others follow him, not he them.
TEST_F(FailingSetters, DoTheSameWhereTheModelIsRepeated) {
  eng::ADocument& model = document->native();
  using Values = std::map<std::pair<ElementId, std::string>, std::string>;
  // Runs one row and takes it back again. What it returns tells, for each element and field that
  // differs afterwards, the bytes of the new value, so two runs can be compared without keeping
  // the elements.
  const auto changesOf = [&](const Setter& setter) {
    Values changes;
    Transaction t(document, setter.name);
    t.Start();
    setter.set();
    // Renews the model within the transaction, so that the fields which follow from the change are
    // seen along with the one that was set.
    document->Regenerate();
    for (const auto& [id, before, now] : model.changedSince(0)) {
      // An element that was made has no state before and one that was deleted has none now, so
      // there are no two values to compare. Families are passed over as well.
      if (!before || !now || eng::cast<eng::Family>(now)) continue;
      for (const eng::Field& f : now->getRuntimeClass().fields) {
        // Fields with a place as a point and without a storage type are left out, because the
        // comparison below is by bytes and would not forgive a last digit. Fields that hold ids
        // are left out too, as are those that stayed equal.
        const bool isRounded = f.traits.placed == eng::Placed::Point && f.storage == StorageType::None;
        if (f.type->holdsIds || isRounded || f.equal(*before, *now)) continue;
        Vantrel::Writer w;
        // Writes the field as it is now, not the difference. Two runs agree when they arrive at
        // the same value, wherever they started.
        f.type->write(f.of(*now), w);
        changes[{id, f.name}] = std::move(w.bytes());
      }
    }
    // Must come before the return, as the next row needs the model untouched. The map keeps bytes
    // of its own and does not refer to the elements.
    t.RollBack();
    return changes;
  };
  // Filled before anything is repeated, in the order of the table, so that outside[i] belongs to
  // setters[i] further down.
  std::vector<Values> outside;
  for (const Setter& setter : setters) outside.push_back(changesOf(setter));
  // What goes into the group and the array: elements that can be moved and that the document
  // shows. Types and settings, for example, cannot be moved and stay outside.
  const auto all = New<ElementSet>();
  model.elements().each([&](const eng::Element& e) {
    if (const Ref<Element> shown = document->get_Element(e.id()); shown && e.canBeMoved()) all->Insert(shown);
  });
  // Runs the table again in the model as it is at the moment of the call, so it serves the group
  // and the array alike.
  const auto expectSame = [&] {
    std::string refused;
    // The try stands within the loop: a row that is refused ends only its own turn. The names are
    // gathered, so that one message at the end lists all of them.
    for (std::size_t i = 0; i < setters.size(); ++i) try {
        const Values inside = changesOf(setters[i]);
        // Goes through what changed outside and wants the same value at the same element here. The
        // reverse is not asked, since inside a group or an array the repeated members change as
        // well.
        for (const auto& [place, value] : outside[i]) {
          const auto same = inside.find(place);
          EXPECT_TRUE(same != inside.end() && same->second == value)
              << setters[i].name << ": " << place.second << " of " << place.first.get_IntegerValue();
        }
      } catch (const Exceptions::ApplicationException&) { refused += setters[i].name + std::string(" "); }
    EXPECT_EQ(refused, "");
  };
  // The elements become members with the ids they had, which is why the maps from outside can be
  // looked up by id.
  const Ref<Group> whole = changed([&] { return create->NewGroup(all); });
  // Only with a second instance is there anyone to follow a change. It stands 10,000 away, clear
  // of all that the fixture has built.
  const Ref<Group> second = changed([&] { return create->PlaceGroup({10'000, 0, 0}, whole->get_GroupType()); });
  // Stops here if something was not repeated, as the comparison would then prove less than it
  // seems to.
  ASSERT_EQ(second->get_Members()->get_Size(), whole->get_Members()->get_Size());
  expectSame();
  // One step for each of the two changes above, the later first. The array then starts from the
  // elements as they stood before the group, and outside still holds for them.
  for (int i = 0; i < 2; ++i) ASSERT_TRUE(model.undo());
  // Two members, the originals and one copy, which is the least that can show whether the others
  // follow. The distance is the same as for the group.
  const Ref<LinearArray> inARow = changed([&] { return document->Array(all, 2, false, XYZ(10'000, 0, 0)); });
  ASSERT_EQ(inARow->get_NumMembers(), 2);
  expectSame();
}
