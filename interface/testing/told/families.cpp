// Families of people's own, with formulas, values of each instance, and parts that are counted.
#include "engine/families/Family.h"
#include "engine/templates/family.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/families/FamilyLoadOptions.h"
#include "interface/DB/families/FamilyManager.h"
#include "interface/DB/families/FamilyParameter.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/forms/GenericForm.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

// Makes two families in documents of their own, a rack and a niche with feet nested in them, and
// loads each into the house when it is first needed. load goes through newFamily, where block and
// addLength build the content inside an open transaction. The words at the end place the
// instances, bookcases among them, and later set a length, turn them or give them another type. To
// do so they find an instance by a point worked out from the old numbers, which still hold while a
// change runs.
static const char* const shelfTypes[]{"Bookcase: 32 x 12 x 36 in", "Bookcase: 32 x 12 x 72 in",
                                      "Bookcase: 40 x 12 x 84 in"};

// f fills the family inside the transaction begun here. The document is still open when it is
// returned, and the caller has to close it, as load does.
static Ref<DB::Document> newFamily(const DrawnHouse& h, const char* name, DB::BuiltInCategory category,
                                   const std::function<void(DB::Document&)>& f) {
  eng::ADocument& made = eng::TarsilApplication::of(h.document->native()).newDocument();
  eng::Transaction t(made, "New family");
  t.start();
  eng::addFamilyContent(made, category);
  made.edit(*eng::getOwnerFamily(made))->name = name;
  const Ref<DB::Document> family = DB::Document::of(made);
  f(*family);
  t.commit();
  return family;
}
static Ref<DB::Extrusion> block(DB::Document& family, double x, double y, double z) {
  // The block begins at the origin and is not centred on it, so an instance reaches from its place
  // towards larger x and y. The points by which instances are found below count on that.
  const auto create = family.get_FamilyCreate();
  return create->NewExtrusion(true, profileOf({{0, 0, 0}, {x, 0, 0}, {x, y, 0}, {0, y, 0}}),
                              create->NewSketchPlane(New<DB::Plane>(DB::XYZ(0, 0, 1), DB::XYZ())), z);
}
static Ref<DB::FamilySymbol> onlyType(const Ref<DB::Family>& family) {
  // Takes the first of the set, so the family must have at least one type.
  return as<DB::FamilySymbol>(*family->get_Symbols()->begin());
}
static bool isLoaded(const DrawnHouse& h, const char* name) {
  for (const Ref<DB::Element>& e : New<DB::FilteredElementCollector>(h.document)->OfClass<DB::Family>())
    if (e->get_Name() == String(name)) return true;
  return false;
}
static Ref<DB::FamilyParameter> addLength(DB::Document& d, const char* name, double feet) {  // of each one's own
  const auto manager = d.get_FamilyManager();
  const auto made = manager->AddParameter(name, DB::BuiltInParameterGroup::PG_GEOMETRY, DB::ParameterType::Length,
                                          true);
  // The value goes to the current type, so the family must have one by now; load sees to that
  // before it calls f.
  manager->Set(made, feet);
  return made;
}
// Its parts are of a family that is loaded with it.
static void load(DrawnHouse& h, const char* name, DB::BuiltInCategory category,
                 const std::function<void(DB::Document&, const Ref<DB::FamilySymbol>& foot)>& f) {
  // A further storey uses the family that is already in the house.
  if (isLoaded(h, name)) return;
  const auto foot = newFamily(h, "Foot", DB::BuiltInCategory::OST_Furniture, [](DB::Document& d) {
    block(d, 0.25, 0.25, 0.5);
    // Shared, so that the feet are counted as instances in the house, and are not just a shape
    // within the rack or niche.
    d.get_OwnerFamily()->get_Parameter(DB::BuiltInParameter::FAMILY_SHARED)->Set(1);
  });
  // foot must still be open here, because it is loaded into the new family from its own document.
  const auto whole = newFamily(h, name, category, [&](DB::Document& d) {
    if (!d.get_FamilyManager()->get_CurrentType()) d.get_FamilyManager()->NewType(name);
    f(d, onlyType(foot->LoadFamily(Ref<DB::Document>(&d))));
  });
  // Rack and niche both bring a Foot, so the second of them to be loaded meets one that is already
  // in the house. The options decide what happens then.
  whole->LoadFamily(h.document, New<DB::TarsilUIFamilyLoadOptions>());
  for (const auto& drawn : {foot, whole}) drawn->Close(false);
}
static void loadRack(DrawnHouse& h) {
  load(h, "Rack", DB::BuiltInCategory::OST_Furniture, [](DB::Document& d, const Ref<DB::FamilySymbol>& foot) {
    const auto manager = d.get_FamilyManager();
    addLength(d, "Height", 4);
    const auto end = addLength(d, "End", 1);
    // With Height at 4 this gives 4 * 1.5 - 0.5 = 5.5 ft, at 5 it gives 7 and at 2.5 it gives
    // 3.25. The 1 that End was made with no longer counts.
    manager->SetFormula(end, "Height * 1.5 - 6 in");
    // The height of 4 drawn here gives way to End once the two are tied together.
    const auto body = block(d, 3, 1, 4)->get_Parameter(DB::BuiltInParameter::EXTRUSION_END_PARAM);
    manager->AssociateElementParameterToFamilyParameter(body, end);
    // A foot is 0.25 wide, so at 0 and 2.75 the feet are flush with the ends of the body, which is
    // 3 long. At y -0.5 they stand clear of it, as it begins at y 0.
    for (const double x : {0.0, 2.75})
      d.get_FamilyCreate()->NewFamilyInstance({x, -0.5, 0}, foot, DB::Structure::StructuralType::NonStructural);
  });
}
static void loadNiche(DrawnHouse& h) {  // a hole with something in it
  load(h, "Niche", DB::BuiltInCategory::OST_Windows, [](DB::Document& d, const Ref<DB::FamilySymbol>& foot) {
    const auto board = block(d, 1, 0.5, 0.1)->get_Parameter(DB::BuiltInParameter::EXTRUSION_END_PARAM);
    d.get_FamilyManager()->AssociateElementParameterToFamilyParameter(board, addLength(d, "Board", 0.5));
    d.get_FamilyCreate()->NewFamilyInstance({-0.5, 0, 0}, foot, DB::Structure::StructuralType::NonStructural);
  });
}
static Ref<DB::FamilyInstance> nicheOf(const DrawnHouse& h, int s) {
  // 0.1 aside and 0.05 up from the niche's place, the point stays within the height of the board
  // even when Board is 0.25.
  return h.find<DB::FamilyInstance>({14.1, DrawnHouse::depth + 0.1, 3.05}, s);
}
static Ref<DB::Floor> floorBelow(const DrawnHouse& h, int s) {
  return h.find<DB::Floor>({12, 12, h.says("floor height", s) - 0.1}, s);
}
static Ref<DB::FamilyInstance> rackOf(const DrawnHouse& h, int s) {
  // That is 1, 0.5 and 0.4 from the rack's corner at 6, 15: inside the body, and clear of the
  // feet, which are instances too but end at y 14.75.
  return h.find<DB::FamilyInstance>({7, 15.5, h.says("floor height", s) + 0.4}, s);
}

// Beside the partition, which is its host, at an angle to that.
static DB::XYZ placeOfRack(const DrawnHouse& h, int s) {
  // 4 ft from the face of the wall, so a rack 3 ft long can point straight at it and still leaves
  // 1 ft.
  return {h.says("partition", s) + h.wallAt(h.says("partition", s), 15, s)->get_Width() / 2 + 4, 4, 1};
}
static DB::XYZ wayOfRack(const DrawnHouse& h, int s) {
  // 0 degrees gives (0, 1, 0), along y; 90 gives (-1, 0, 0), towards the partition.
  const double turn = h.says("askew rack turn", s) / 180 * eng::geo::kPi;
  return {-std::sin(turn), std::cos(turn), 0};
}
static void drawAskewRack(DrawnHouse& h, int s) {
  loadRack(h);
  // way is the difference of two placed points, so it takes on the turn and mirroring of the site,
  // but not its shift.
  const DB::XYZ place = placeOfRack(h, s), at = h.at(place, s), way = h.at(place + wayOfRack(h, s), s) - at;
  const auto made = h.add(
      h.make->NewFamilyInstance(at, h.typeCalled<DB::FamilySymbol>("Rack"), h.isMirrored() ? -way : way,
                                h.wallAt(h.says("partition", s), 15, s), DB::Structure::StructuralType::NonStructural));
  // The rack was made along -way, and a plane square to way turns that into way again. What
  // remains is the exchange of left and right, which no rotation could give.
  if (h.isMirrored()) DB::ElementTransformUtils::MirrorElement(h.document, made->get_Id(), New<DB::Plane>(way, at));
}
static void turnAskewRack(DrawnHouse& h, int s, double by) {
  const DB::XYZ place = placeOfRack(h, s), way = wayOfRack(h, s);
  // Looks at the middle of the 3 by 1 ft body: 1.5 along its length, and 0.5 to the left, where
  // the cross product points.
  const auto rack = h.find<DB::FamilyInstance>(place + way * 1.5 + DB::XYZ(0, 0, 1).CrossProduct(way) * 0.5, s);
  const auto axis = h.line(s, place, place + DB::XYZ(0, 0, 1));
  // In a mirrored plan a left turn becomes a right one while the axis still points up, so the sign
  // changes. by is in degrees: 30 become about 0.52 radians.
  if (!rack->get_Location()->Rotate(axis, (h.isMirrored() ? -by : by) / 180 * eng::geo::kPi))
    throw std::runtime_error("The rack was not turned.");
}

static std::vector<HouseWord> familyWords() {
  using enum HouseWord::Of;
  return {
      {.name = "rack",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             loadRack(h);
             const auto rack = h.put("Rack", {6, 15, h.says("floor height", s)}, s, floorBelow(h, s));
             // Height belongs to the instance, so it can be set only after placing, and racks in
             // other storeys keep theirs.
             rack->get_Parameter("Height")->Set(h.says("rack height", s));
           }},
      {.name = "rack height",
       .values = {4, 5, 2.5},
       .change =
           [](DrawnHouse& h, int s, double by) {
             const auto height = rackOf(h, s)->get_Parameter("Height");
             height->Set(height->AsDouble() + by);
           },
       .needs = "rack"},
      {.name = "askew rack", .values = {0, 1}, .draw = drawAskewRack},
      {.name = "askew rack turn", .values = {0, 30, 90, -120}, .change = turnAskewRack, .needs = "askew rack"},
      {.name = "niche",
       .values = {0, 1},
       .of = Facade,
       .draw =
           [](DrawnHouse& h, int s) {
             loadNiche(h);
             const auto niche = h.put("Niche", {14, DrawnHouse::depth, 3}, s, h.wallAt(14, DrawnHouse::depth, s));
             niche->get_Parameter("Board")->Set(h.says("board", s));
           }},
      {.name = "board",
       .values = {0.5, 1, 0.25},
       .of = Facade,
       .change =
           [](DrawnHouse& h, int s, double by) {
             const auto board = nicheOf(h, s)->get_Parameter("Board");
             board->Set(board->AsDouble() + by);
           },
       .needs = "niche"},
      {.name = "shelf",  // 1 to 3: of which type
       .values = {0, 1, 2, 3},
       .draw =
           [](DrawnHouse& h, int s) {
             // DrawnHouse::draw skips a word whose value is 0, so 1 to 3 become 0 to 2 here.
             h.put(shelfTypes[int(h.says("shelf", s)) - 1], {12, 12, h.says("floor height", s)}, s, floorBelow(h, s));
           },
       .change =
           [](DrawnHouse& h, int s, double by) {
             // The point is just above the floor, so it does not depend on how tall the present
             // type is. A change from or to 0 does not come here, which keeps the index within the
             // list.
             h.retype(h.find<DB::FamilyInstance>({12, 12, h.says("floor height", s) + 0.03}, s),
                      shelfTypes[int(h.says("shelf", s) + by) - 1]);
           }},
  };
}
const HouseTrade toldFamilies{familyWords()};

}  // namespace Vantrel::Tarsil
