// A network that was changed is the same as one that was drawn so: fittings, sizes, and what it loses.
#include <random>
#include "engine/families/FamilyInstance.h"
#include "engine/networks/fittingWays.h"
#include "engine/networks/refit.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/networks/CableTray.h"
#include "interface/testing/networkModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Draws one fixed layout from a State, changes it into another State and compares it with a fresh
// drawing of the latter. Kind and turn must stay the same between the two drawings, or they could
// not be compared.
struct ChangedNetwork : NetworkModel {
  std::mt19937 random{92};
  int below(int n) { return int(random() % unsigned(n)); }

  enum Kind { Ducts, Pipes, Trays, Conduits };
  // Along the main there are two sizes, and one on each branch.
  enum Part { Begin, Middle, End, Low, High, Side, PartCount };
  // The points are those of the unturned building; draw turns them. The run is empty until drawAll
  // has made it.
  struct Piece {
    Part part;
    XYZ from, to;
    Ref<MEPCurve> run{};
  };
  struct Size {
    double width, height;  // inches
  };
  // Indexed by Part and not by piece: the four pieces of End, for instance, share one type and one
  // size.
  struct State {
    std::array<std::string, PartCount> types;
    std::array<Size, PartCount> sizes;
  };

  Kind kind = Ducts;
  double turn = 0;  // of the building
  // Turns a point about the vertical axis through the origin. At a quarter turn (20, 0, 20)
  // becomes (0, 20, 20); heights stay.
  XYZ at(const XYZ& p) const {
    const double c = std::cos(turn), s = std::sin(turn);
    return {c * p.get_X() - s * p.get_Y(), s * p.get_X() + c * p.get_Y(), p.get_Z()};
  }
  using NetworkModel::at;

  // Its order has a meaning only while drawAll runs, which addresses pieces by index; change
  // shuffles them afterwards.
  std::vector<Piece> pieces;
  Ref<MEPSystem> system;

  ElementId typeCalled(const std::string& name) const { return named<MEPCurveType>(name.c_str())->get_Id(); }
  void begin() {
    document = application->NewProjectDocument("Default");
    level = first<Level>();
    create = document->get_Create();
    // Needed in every new document, since the types that anyState picks include this one. Its
    // elbow and tee are duplicates with their own name, so describe can tell whether a change of
    // type also replaced the fittings.
    changed([&] {  // an office's own, which names a bend of its own
      const auto pressed = as<MEPCurveType>(named<Plumbing::PipeType>("Steel 40")->Duplicate("Pressed steel"));
      pressed->set_Elbow(as<FamilySymbol>(pressed->get_Elbow()->Duplicate("Pressed")));
      pressed->set_Tee(as<FamilySymbol>(pressed->get_Tee()->Duplicate("Pressed")));
    });
  }
  Ref<MEPCurve> draw(const Piece& p, const std::string& type) const {
    const XYZ from = at(p.from), to = at(p.to);
    switch (kind) {
      case Ducts:
        return duct(from, to, type.c_str());
      case Pipes:
        return create->NewPipe(from, to, named<Plumbing::PipeType>(type.c_str()));
      case Trays:
        return Electrical::CableTray::Create(document, typeCalled(type), from, to, level->get_Id());
      default:
        return Electrical::Conduit::Create(document, typeCalled(type), from, to, level->get_Id());
    }
  }
  static void resize(const Ref<MEPCurve>& run, const Size& size) {
    const auto c = end(run, 0);
    // Sizes are in inches and connectors in feet. For a round run the width is the diameter, so 12
    // gives a radius of 12 / 24 = 0.5, and the height is ignored.
    if (c->get_Shape() == ConnectorProfileType::RoundProfile) c->set_Radius(size.width / 24);
    else c->set_Width(size.width / 12), c->set_Height(size.height / 12);
  }

  // A thing whose connector lies there and looks that way.
  Ref<Connector> thing(const char* family, const XYZ& to, bool isSupply) const {
    // Placed at the origin and turned there with the building. The move comes last, because the
    // turn changes where the connector lies.
    const auto made = put(family, {});
    if (turn != 0)
      ElementTransformUtils::RotateElement(document, made->get_Id(), Line::get_Unbound({}, {0, 0, 1}), turn);
    for (const Ref<Connector>& c : made->get_MEPModel()->get_ConnectorManager()->get_Connectors()) {
      if (c->get_Domain() != (kind == Ducts ? Domain::DomainHvac : Domain::DomainPiping)) continue;
      // For a supply the connector must flow out; otherwise any that does not flow out will do.
      if ((c->get_AssignedFlowDirection() == FlowDirectionType::Out) != isSupply) continue;
      document->Move(made, at(to) - c->get_Origin());
      return c;
    }
    throw std::runtime_error("It has no such connector");
  }

  void drawAll(const State& state) {
    const double down = kind == Pipes ? 1 : -1;  // radiators are joined from below
    // The code below relies on these positions: 0 to 5 form the main, 6 is the first branch, 7 and
    // 8 the second, and 9 taps piece 3 halfway. That last one must stay at the end, as trays
    // remove it by pop_back.
    pieces = {{Begin, {0, 0, 20}, {20, 0, 20}},
              {Middle, {20, 0, 20}, {40, 0, 20}},
              {End, {40, 0, 20}, {60, 0, 20}},
              {End, {60, 0, 20}, {60, 30, 20}},
              {End, {60, 30, 20}, {60, 30, 40}},
              {End, {60, 30, 40}, {60, 60, 40}},
              {Low, {20, 0, 20}, {20, 0, 20 + down * 8}},
              {High, {40, 0, 20}, {40, 20, 20}},
              {High, {40, 20, 20}, {40, 20, 20 + down * 8}},
              {Side, {60, 15, 20}, {60, 15, 20 + down * 8}}};
    const bool isTray = kind == Trays || kind == Conduits;
    if (isTray) pieces.pop_back();  // which nobody taps
    changed([&] {
      for (Piece& p : pieces) {
        p.run = draw(p, state.types[p.part]);
        // Sized before anything is joined, so that the fittings are made between runs that already
        // have their final sizes.
        resize(p.run, state.sizes[p.part]);
      }
      const auto members = New<ConnectorSet>();
      Ref<Connector> base;
      if (!isTray) {
        // The far ends of the three branches, where an outlet or a radiator hangs.
        for (const std::size_t i : {6u, 8u, 9u}) {
          const auto neck = thing(kind == Ducts ? "Supply diffuser" : "Radiator", pieces[i].to, false);
          neck->ConnectTo(end(pieces[i].run, 1));
          members->Insert(neck);
        }
        base = thing(kind == Ducts ? "Duct fan" : "Pump", pieces[0].from, true);
        base->ConnectTo(end(pieces[0].run, 0));
      }
      const auto join = [&](std::size_t a, std::size_t b) {
        create->NewElbowFitting(end(pieces[a].run, 1), end(pieces[b].run, 0));
      };
      create->NewTeeFitting(end(pieces[0].run, 1), end(pieces[1].run, 0), end(pieces[6].run, 0));
      create->NewTeeFitting(end(pieces[1].run, 1), end(pieces[2].run, 0), end(pieces[7].run, 0));
      join(2, 3), join(3, 4), join(4, 5), join(7, 8);
      // Trays and conduits have neither a takeoff nor a system, so system stays as the test has
      // reset it.
      if (isTray) return;
      create->NewTakeoffFitting(end(pieces[9].run, 0), as<MEPCurve>(pieces[3].run));
      if (kind == Ducts) system = create->NewMechanicalSystem(base, members, Mechanical::DuctSystemType::SupplyAir);
      else system = create->NewPipingSystem(base, members, Plumbing::PipeSystemType::SupplyHydronic);
    });
  }

  // One by one in any order, or all at once.
  void change(const State& to) {
    std::vector<std::function<void()>> steps;
    // Must precede the steps, which hold references to the pieces; a later shuffle would put other
    // runs in their places.
    std::shuffle(pieces.begin(), pieces.end(), random);
    for (const Piece& p : pieces) {
      steps.push_back([&] { p.run->ChangeTypeId(typeCalled(to.types[p.part])); });
      steps.push_back([&] { resize(p.run, to.sizes[p.part]); });
    }
    // In half of the cases a run may be resized before its type changes, or long after it.
    if (below(2)) std::shuffle(steps.begin(), steps.end(), random);
    // Needed because a resize depends on the shape at that time. A size of 12 by 9 set on a round
    // duct loses its 9; if the duct becomes rectangular later, only this last pass sets the
    // height.
    for (const Piece& p : pieces) steps.push_back([&] { resize(p.run, to.sizes[p.part]); });  // in its new shape
    if (below(2))
      return changed([&] {
        for (const auto& step : steps) step();
      });
    for (const auto& step : steps) changed(step);
  }

  // Of each fitting its type and the sizes of its connectors.
  std::string describe() const {
    std::vector<std::string> all;
    for (const Ref<FamilyInstance>& e : fittings()) {
      // Leaves out pumps, radiators and the like, which are family instances too.
      if (!eng::isFitting(e->native())) continue;
      std::vector<std::string> necks;
      for (const eng::Connector& c : eng::ConnectorOwner::find(e->native())->getConnectors()) {
        const eng::Profile p = eng::ConnectorAt{&e->native(), c.number}.profile();
        // Whole hundredths of an inch, so that tiny rounding errors do not make two texts differ:
        // one foot becomes 1200.
        const auto inches = [](double feet) { return std::to_string(int(std::lround(feet * 1200))); };
        // The larger measure comes first, so a neck of 12 by 9 and one of 9 by 12 read the same.
        // Sorting the necks, and later the fittings, removes the order of creation from the text.
        necks.push_back(' ' + inches(std::max(p.width, p.height)) + 'x' + inches(std::min(p.width, p.height)));
      }
      std::sort(necks.begin(), necks.end());
      all.push_back(std::string(e->get_Symbol()->get_Family()->get_Name()) + ": " +
                    std::string(e->get_Symbol()->get_Name()));
      for (const std::string& neck : necks) all.back() += neck;
    }
    std::sort(all.begin(), all.end());
    std::string text;
    for (const std::string& one : all) text += one + '\n';
    return text;
  }
  // Stands for the losses along the whole system, and is 0 where there is none, as with trays.
  double pressure() const {
    if (const auto air = as<Mechanical::MechanicalSystem>(system)) return air->get_StaticPressure();
    if (const auto water = as<Plumbing::PipingSystem>(system)) return water->get_StaticPressure();
    return 0;
  }
  // Joints whose sides do not fit, and necks that are narrower than what they join.
  int misfits() const {
    int count = 0;
    for (const Piece& p : pieces)
      for (const int i : {0, 1})
        if (const auto other = eng::joinedTo(p.run->native(), i))
          count += !eng::fitEachOther({&p.run->native(), i}, *other);
    const auto least = [](const eng::ConnectorAt& c) { return std::min(c.profile().width, c.profile().height); };
    for (const Ref<FamilyInstance>& e : fittings()) {
      // Transitions are left out because one of their sides is narrower by design.
      if (!eng::isFitting(e->native()) || eng::isTransition(e->native())) continue;
      // Looks at ways that lead to a run and are not side ways, and counts a neck whose smaller
      // measure is below that of the run by more than rounding.
      for (const eng::FittingWay& w : eng::waysOf(static_cast<const eng::FamilyInstance&>(e->native())))
        count += w.run() && !w.isSide() && least({&e->native(), w.number}) < least(w.other) - 1e-6;
    }
    return count;
  }

  State anyState() {
    static const std::vector<Size> sizes{{8, 6}, {10, 8}, {12, 9}, {14, 10}, {16, 12}, {18, 14}};
    // Indexed by Kind, so the rows must keep the order of that enumeration.
    static const std::vector<std::string> types[]{{"Round duct", "Rectangular duct", "Oval duct"},
                                                  {"Steel 40", "Copper L", "Pressed steel"},
                                                  {"Ladder tray", "Channel tray"},
                                                  {"Conduit"}};
    const auto any = [&](const auto& all) { return all[std::size_t(below(int(all.size())))]; };
    const std::string main = any(types[kind]);
    State state;
    for (std::size_t part = 0; part < PartCount; ++part) {
      // The whole main has one type, as Begin, Middle and End take the same; each branch picks its
      // own.
      std::string& own = state.types[part] = part > End ? any(types[kind]) : main;
      // If the main is oval and a branch draws a rectangular type, the branch becomes round. A
      // round main takes any type.
      if (kind == Ducts && own != main && main != "Round duct")
        own = "Round duct";  // oval and angular ones do not meet
      // Picked for each part by itself, so the main may change its size at both tees.
      state.sizes[part] = any(sizes);
    }
    return state;
  }
};

TEST_F(ChangedNetwork, IsAsIfItHadBeenDrawnSo) {
  for (int round = 0, rounds = Vantrel::rounds(12); round < rounds; ++round) {
    // With SEED set, each round repeats the same case; otherwise each draws a new seed, which the
    // trace shows.
    const unsigned seed = std::getenv("SEED") ? unsigned(std::atoll(std::getenv("SEED"))) : random();
    random.seed(seed);
    kind = Kind(below(4));
    // The arc cosine of 0 is a quarter turn, so the building stands at 0, 30 or 60 degrees.
    turn = below(3) * std::acos(0) / 3;
    SCOPED_TRACE("seed " + std::to_string(seed) + ", kind " + std::to_string(kind));
    const State before = anyState(), after = anyState();
    // Trays and conduits never set it, so a system from an earlier round would otherwise reach
    // pressure().
    system = nullptr;
    begin();
    drawAll(before);
    EXPECT_EQ(misfits(), 0);
    change(after);
    EXPECT_EQ(misfits(), 0);
    EXPECT_EQ(openJoints(), 0);
    // Kept as plain text and a number, since the document they describe is closed before the
    // second one is drawn.
    const std::string seen = describe();
    const double lost = pressure();
    document->Close(false);
    begin();
    drawAll(after);
    EXPECT_EQ(seen, describe());
    // The tolerance is relative to the loss. For trays both values and the tolerance are 0, which
    // still passes.
    EXPECT_NEAR(lost, pressure(), 1e-6 * std::abs(lost));
    document->Close(false);
  }
  document = newProject();
}
