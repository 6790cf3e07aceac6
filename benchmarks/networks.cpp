// Networks: what runs cost, what a move asks of its neighbours, and what it takes until flows are right again. The
// program fails when one of these grows faster than it may.
#include "benchmarks/Project.h"
#include "engine/connectors/joints.h"
#include "engine/families/FamilySymbol.h"
#include "engine/networks/Flows.h"
#include "engine/networks/refit.h"
#include "engine/networks/runs.h"
#include "engine/networks/systems.h"

using eng::geo::Vec;

// A straight row of pieces, joined end to end by unions.
struct Row {
  Project project;
  std::vector<ElementId> runs{};
  // Piece i reaches from 10 i to 10 i + 10 feet, so that neighbours share a point. That makes
  // count - 1 unions, each between end 1 of one piece and end 0 of the next.
  Row(eng::TarsilApplication& application, int count) : project(application) {
    project.change([&] {
      eng::ADocument& d = project.model;
      const ElementId type = eng::findDefaultType(d, eng::classOf<eng::QynPipeType>(), nullptr);
      for (int i = 0; i < count; ++i) {
        const auto line = eng::geo::Curve::line({i * 10.0, 0, 3}, {i * 10.0 + 10, 0, 3});
        runs.push_back(eng::Run::create(d, eng::classOf<eng::QynPipeCurve>(), line, type));
        if (i > 0)
          eng::insertFitting(d, eng::FittingKind::Union,
                             {{d.find(runs[std::size_t(i) - 1]), 1}, {d.find(runs.back()), 0}});
      }
    });
  }
  // Takes the piece in the middle, which has neighbours on both sides. Regenerating within the
  // transaction puts their adjustment into the time as well. Nothing is undone: each call moves
  // the piece a foot further.
  double moveAside() {
    return project.change([&] {
      Utils::MoveElement(project.document, runs[runs.size() / 2], {0, 1, 0});
      project.document->Regenerate();
    });
  }
};

// Looks at all family symbols and keeps the last one that fits; the result stays empty if the
// family isn't in the project.
static Ref<FamilySymbol> symbol(const Project& project, const char* family) {
  Ref<FamilySymbol> found;
  project.model.elements().each(eng::classOf<eng::FamilySymbol>(), [&](const eng::Element& e) {
    if (static_cast<const eng::FamilySymbol&>(e).getFamilyName() == family) found = as<FamilySymbol>(wrap<Element>(&e));
  });
  return found;
}
static int firstConnectorOf(const eng::Element& e) { return eng::ConnectorOwner::find(e)->getConnectors()[0].number; }

// Terminals of one system that nothing feeds yet.
struct Terminals {
  Project project;
  std::vector<ElementId> all{};
  Terminals(eng::TarsilApplication& application, int count) : project(application) {
    project.change([&] {
      eng::ADocument& d = project.model;
      const ElementId system = eng::createSystem(
          d, d.at<eng::QynSystemType>(eng::findSystemType(d, eng::MEPSystemClassification::SupplyAir)));
      const Ref<FamilySymbol> diffuser = symbol(project, "Supply diffuser");
      for (int i = 0; i < count; ++i) {
        const XYZ at(i % 50 * 10, i / 50 * 10, 9);
        all.push_back(
            project.create->NewFamilyInstance(at, diffuser, project.level, StructuralType::NonStructural)->get_Id());
      }
      // The new instances are regenerated before the loop below asks for their connectors.
      d.regenerate();
      for (const ElementId id : all) eng::setSystemId(*d.find(id), firstConnectorOf(*d.find(id)), system);
    });
  }
  // The same hundred moves whatever the size of the system, so that only the other terminals can
  // make a difference. There must be at least 100 of them.
  double moveSome() {
    return project.change([&] {
      for (int i = 0; i < 100; ++i) Utils::MoveElement(project.document, all[std::size_t(i)], {0.1, 0, 0});
    });
  }
};

// A fan, a main along x, and every 10 feet a branch to a terminal: all ducts, joined without fittings but at the sides.
struct Comb {
  Project project;
  std::vector<ElementId> terminals{};
  ElementId systemId{}, mainId{};
  double made = 0, asked = 0;
  // Each main is 100 feet long and carries the given number of branches, the first of which ends
  // in a terminal. 100 mains with 100 branches make 10,100 runs and 100 terminals.
  Comb(eng::TarsilApplication& application, int mains, int branches) : project(application) {
    eng::ADocument& d = project.model;
    made = project.change([&] {
      const ElementId type = eng::findDefaultType(d, eng::classOf<eng::AbsDuctType>(), nullptr);
      const auto draw = [&](Vec from, Vec to) -> const eng::Run& {
        return d.at<eng::Run>(
            eng::Run::create(d, eng::classOf<eng::QynDuctCurve>(), eng::geo::Curve::line(from, to), type));
      };
      const Ref<FamilySymbol> diffuser = symbol(project, "Supply diffuser"), unit = symbol(project, "Air handler");
      const auto place = [&](const Ref<FamilySymbol>& type, const XYZ& at) -> const eng::Element& {
        return engine(project.create->NewFamilyInstance(at, type, project.level, StructuralType::NonStructural));
      };
      const eng::Element& fan = place(unit, {-20, 0, 0});
      d.regenerate();
      // The open end that the next main is joined to: the fan's connector at first, then end 1 of
      // the main drawn last. This makes one chain of all mains.
      eng::ConnectorAt from{&fan, firstConnectorOf(fan)};
      const auto system = d.edit(d.at<eng::QynSystem>(eng::createSystem(
          d, d.at<eng::QynSystemType>(eng::findSystemType(d, eng::MEPSystemClassification::SupplyAir)))));
      system->base = {fan.id(), from.number};
      systemId = system->id();
      for (int m = 0; m < mains; ++m) {
        const eng::Run& main = draw({m * 100.0, 0, 10}, {m * 100.0 + 100, 0, 10});
        // flow() asks at this main, which stands between the fan and all the others.
        if (m == 0) mainId = main.id();
        eng::join(*from.owner, from.number, main, 0);
        from = {&main, 1};
        for (int b = 0; b < branches; ++b) {
          // Branches sit in the middle of equal shares of the main: with 100 of them, b = 3 on
          // main 2 is at 203.5 feet.
          const double x = m * 100 + (b + 0.5) * 100 / branches;
          const eng::Run& branch = draw({x, 1, 10}, {x, 20, 10});
          // Every branch gets a connector of its own on the side of the main, and addTap() gives
          // its number.
          eng::join(main, d.edit(main)->addTap(), branch, 0);
          if (b > 0) continue;
          const eng::Element& terminal = place(diffuser, {x, 20, 9});
          terminals.push_back(terminal.id());
          eng::join(branch, 1, terminal, firstConnectorOf(terminal));
        }
      }
    });
    // Asked after the transaction that made the network, so that the first flow is timed apart
    // from the making.
    asked = once([&] { flow(); });
  }
  double flow() const { return project.model.overview<eng::Flows>().getFlow(*project.model.find(mainId), 0); }
  // Gives count terminals from the given one on a new flow each and asks for the flow at the fan
  // before the transaction ends. from + count may not exceed the number of terminals. Callers
  // raise cubicFeet with each call, so that no terminal is set to the value it already has.
  double changeAndAsk(std::size_t from, std::size_t count, double cubicFeet) {
    return project.change([&] {
      for (std::size_t i = from; i < from + count; ++i) {
        const eng::Element& t = *project.model.find(terminals[i]);
        const eng::Connector& c = eng::ConnectorOwner::find(t)->getConnectors()[0];
        eng::setValue(t, c, BuiltInParameter::QYN_DUCT_FLOW_PARAM, cubicFeet + double(i));
      }
      project.model.regenerate();
      keep(flow());
    });
  }
};

int main() {
  eng::TarsilApplication application;
  apiInitialise();
  {
    Row small(application, 100), large(application, 1000);
    // Ten times as many pieces may cost up to twelve times as much here.
    compareTimes(
        "move a piece aside in a row of 1,000, and of 100", 12, 5, [&] { return large.moveAside(); },
        [&] { return small.moveAside(); });
  }
  {
    Terminals small(application, 100), large(application, 2000);
    // Twenty times as many terminals, but at most four times the cost for the same hundred moves.
    compareTimes(
        "move 100 terminals one by one, of 2,000 and of 100", 4, 5, [&] { return large.moveSome(); },
        [&] { return small.moveSome(); });
  }
  Comb small(application, 100, 100), large(application, 1000, 100);
  std::printf("make %9.0f ms and %9.0f ms, first flow %9.1f and %9.1f ms for 10,000 and 100,000 runs\n", small.made,
              large.made, small.asked, large.asked);
  // Both times were taken when the combs were made; a single run just compares them.
  compareTimes(
      "make 100,000 runs, and 10,000", 13, 1, [&] { return large.made; }, [&] { return small.made; });
  double flow = 1;
  // Printed without a limit: the last terminal lies behind the whole chain of mains, the first one
  // next to the fan.
  compareTimes(
      "change a terminal behind 1,000 mains, and near the source", kNone, 9,
      [&] { return large.changeAndAsk(large.terminals.size() - 1, 1, ++flow); },
      [&] { return large.changeAndAsk(0, 1, ++flow); });
  // A thousand changes before one question may cost as much as a thousand times one change with
  // its own question, and no more. This needs all 1000 terminals of the large comb.
  compareTimes(
      "change 1,000 terminals, and one", 1000, 3, [&] { return large.changeAndAsk(0, 1000, ++flow); },
      [&] { return large.changeAndAsk(large.terminals.size() / 2, 1, ++flow); });
  return beyond;
}
