// What is warned of in networks, and how they go out as IFC.
#include "interface/testing/warnings.h"
#include "engine/application/ApplicationOptions.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/DB/networks/DuctInsulation.h"
#include "interface/DB/networks/PipeInsulation.h"
#include "interface/testing/networkModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Checks which warnings a change to pipes, ducts and linings brings, and what a small pipe network
// becomes in an exported IFC file. The constructor gives each test a pump, its pipe connector and
// a supply system that leads to a radiator. Tests then make an edit inside warningsAfter and
// compare the pairs of failure and elements it returns, or make it with changed and export the
// document. Later steps in a test build on the pipes and ducts of earlier ones, so their order
// matters.
struct NetworkWarnings : NetworkModel {
  Ref<FamilyInstance> pump;
  Ref<Connector> out;
  Ref<Plumbing::PipingSystem> system;
  NetworkWarnings() {
    changed([&] {
      pump = put("Pump", {});
      out = of(pump, Domain::DomainPiping);
      system = create->NewPipingSystem(out, radiators(), Plumbing::PipeSystemType::SupplyHydronic);
    });
  }
  // Places a new radiator whenever it is called, although it is const, so it belongs inside a
  // change. Connectors that are not for supply are left out, as the system takes supply ones.
  Ref<ConnectorSet> radiators() const {
    const auto all = New<ConnectorSet>();
    for (const Ref<Connector>& c :
         put("Radiator", {20, 0, 0})->get_MEPModel()->get_ConnectorManager()->get_Connectors())
      if (c->get_PipeSystemType() == Plumbing::PipeSystemType::SupplyHydronic) all->Insert(c);
    return all;
  }
  XYZ away(double feet) const { return out->get_Origin() + out->get_CoordinateSystem()->get_BasisZ() * feet; }
};

TEST_F(NetworkWarnings, TellWhatNobodyCanHaveMeant) {
  // Counts by failure alone, so other warnings from the same edit don't disturb the expectation.
  const auto about = [](const Warnings& all, const FailureDefinitionId& id) {
    return std::count_if(all.begin(), all.end(), [&](const auto& w) { return w.first == id; });
  };
  using Failures = BuiltInFailures;
  Ref<Plumbing::Pipe> first, next;
  const Warnings open = warningsAfter(document, [&] { first = create->NewPipe(away(5), out, nullptr); });
  EXPECT_EQ(about(open, Failures::ConnectorFailures::OpenConnector), 1) << "it leads nowhere";
  // With this option off an open pipe end is no longer warned of: the free end moves from 5 to 6
  // ft, is still open, and nothing may be said.
  host.service<eng::ApplicationOptions>().showPipeDisconnects = false;
  EXPECT_TRUE(warningsAfter(document, [&] { end(first, 0)->set_Origin(away(6)); }).empty());

  const Warnings narrow = warningsAfter(document, [&] {
    next = pipe(away(6), away(12), 1);
    // The two ends meet at 6 ft, but the pipes differ in diameter and are joined without a fitting
    // between them.
    end(first, 0)->ConnectTo(end(next, 0));
  });
  EXPECT_EQ(about(narrow, Failures::ConnectorFailures::TransitionDoesNotFitOrConnectorsMismatch), 1);
  const Warnings against = warningsAfter(document, [&] {  // another pump that blows into the same pipe
    const auto other = put("Pump", {60, 0, 0});
    // Twice acos(0) is half a turn, so the second pump faces the first one.
    ElementTransformUtils::RotateElement(document, other->get_Id(), Line::get_Unbound({60, 0, 0}, {0, 0, 1}),
                                         2 * std::acos(0.0));
    const auto line = create->NewPipe(away(20), of(other, Domain::DomainPiping), nullptr);
    end(line, 0)->ConnectTo(end(next, 1));
  });
  EXPECT_EQ(about(against, Failures::GenericMEPFailures::FlowDirectionMismatch), 1);
}

// They are refused, however somebody asks for them. A duct may become narrower than its lining: then there is a
// warning.
TEST_F(NetworkWarnings, TellOfLiningsThatLeaveNothingFree) {
  using Failures = BuiltInFailures::MechanicalFailures;
  using Mechanical::DuctLining;
  const ElementId type = first<Mechanical::DuctLiningType>()->get_Id();
  const auto run = changed([&] { return duct({0, 40, 9}, {20, 40, 9}); });
  const auto lining = changed([&] {
    // Lining takes its thickness from both sides: 0.4 takes 0.8 ft of the height and is accepted,
    // while 0.5 would take 1 ft and is not. Negative and absurdly large values are refused as
    // well.
    for (const double wrong : {0.5, 0.7, -0.1, 1e200})
      EXPECT_THROW(DuctLining::Create(document, run->get_Id(), type, wrong), Exceptions::ArgumentException) << wrong;
    return DuctLining::Create(document, run->get_Id(), type, 0.4);
  });
  const auto parameter = lining->get_Parameter(BuiltInParameter::QYN_REFERENCE_LINING_THICKNESS);
  // The property throws where the parameter returns false, and both must leave the thickness as it
  // was.
  const auto refuses = [&](double wrong) {
    const double before = lining->get_Thickness();
    EXPECT_THROW(lining->set_Thickness(wrong), Exceptions::ArgumentOutOfRangeException) << wrong;
    EXPECT_FALSE(parameter->Set(wrong)) << wrong;
    EXPECT_EQ(lining->get_Thickness(), before);
  };
  changed([&] {
    for (const double wrong : {0.5, 0.7, -0.1, 1e200}) refuses(wrong);
  });
  const std::vector<ElementId> both{run->get_Id(), lining->get_Id()};
  // The duct itself may shrink: 0.75 ft is less than the 0.8 its lining takes. There must be
  // exactly this one warning, which names the duct first and then the lining.
  EXPECT_EQ(warningsAfter(document, [&] { end(run, 0)->set_Height(0.75); }),
            (Warnings{{Failures::LiningThicknessIsLargeForHeight, both}}));
  changed([&] {
    // At 0.75 ft even 0.39 is too much, as it takes 0.78. The present 0.4 is still accepted, since
    // setting it changes nothing, and 0.1 takes only 0.2.
    for (const double wrong : {0.5, 0.39, -0.1}) refuses(wrong);
    lining->set_Thickness(0.4);
    EXPECT_TRUE(parameter->Set(0.4)) << "as it is";
    EXPECT_TRUE(parameter->Set(0.1));
  });
  // 0.2 of 0.5 ft is lined, so the warning doesn't come back although the duct is lower than
  // before.
  EXPECT_TRUE(warningsAfter(document, [&] { end(run, 0)->set_Height(0.5); }).empty());
}

// A riser of 2 by 1 ft turns to fit the first duct. The second one leads on by 45 degrees: there it lies across.
TEST_F(NetworkWarnings, TellOfRisersThatLieAcross) {
  const double half = std::sqrt(0.5);
  const XYZ foot(500, 300, 3), head(500, 300, 20);
  const auto resized = [](const Ref<Mechanical::Duct>& e) {
    end(e, 0)->set_Width(2);
    end(e, 0)->set_Height(1);
    return e;
  };
  const auto askew = [](const Warnings& all) {
    return std::count_if(all.begin(), all.end(), [](const auto& w) {
      return w.first == BuiltInFailures::ConnectorFailures::TransitionDoesNotFitOrConnectorsMismatch;
    });
  };
  Ref<Mechanical::Duct> riser;
  EXPECT_EQ(askew(warningsAfter(document,
                                [&] {
                                  // The first duct arrives at 45 degrees in plan. The riser's
                                  // upper end is still free, so it can turn to match and no
                                  // warning comes.
                                  const auto low = resized(duct(foot - XYZ(half, half, 0) * 12, foot));
                                  riser = resized(duct(foot, head));
                                  create->NewElbowFitting(end(low, 1), end(riser, 0));
                                })),
            0);
  EXPECT_EQ(askew(warningsAfter(document,
                                [&] {
                                  // This duct leads off along X while the riser is held by the
                                  // lower elbow, so their sides are 45 degrees apart and one
                                  // warning is due.
                                  const auto high = resized(duct(head, head + XYZ(12, 0, 0)));
                                  create->NewElbowFitting(end(riser, 1), end(high, 0));
                                })),
            1);
}

TEST_F(NetworkWarnings, AreNotAllThatGoesOut) {
  changed([&] {
    const auto first = create->NewPipe(away(5), out, nullptr);
    // Given the diameter of the pump's outlet, so that the elbow needs no transition and stays the
    // only fitting in the file.
    const auto upright = pipe(away(5), away(5) + XYZ(0, 0, 9), 2 * out->get_Radius());
    create->NewElbowFitting(end(first, 0), end(upright, 0));
    // The local pipe hides the fixture's first, hence this->.
    Plumbing::PipeInsulation::Create(document, first->get_Id(), this->first<Plumbing::PipeInsulationType>()->get_Id(),
                                     0.1);
  });
  // The process number keeps test runs at the same time out of each other's folder.
  const std::string folder = testing::TempDir() + "pipes" + std::to_string(getpid());
  std::filesystem::create_directory(folder);
  EXPECT_TRUE(document->Export(folder, "pipes", New<IFCExportOptions>()));
  const WrittenIfc file = WrittenIfc::read(folder + "/pipes.ifc");
  std::filesystem::remove_all(folder);
  EXPECT_TRUE(file.isValid);
  for (const auto& segment : file.all("IFCFLOWSEGMENT")) EXPECT_EQ(segment.group.substr(0, 9), "IFCSYSTEM");
  EXPECT_EQ(file.count.at("IFCFLOWSEGMENT"), 2);
  EXPECT_EQ(file.count.at("IFCFLOWFITTING"), 1);
  // Pump to pipe, pipe to elbow, elbow to upright pipe. The upright's far end and the radiator are
  // joined to nothing.
  EXPECT_EQ(file.count.at("IFCRELCONNECTSPORTS"), 3);
  EXPECT_EQ(file.count.at("IFCDISTRIBUTIONPORT"), 2 + 2 + 2 + 3 + 2)
      << "of pipes, elbow, pump with its wire, and radiator";
  // One covering, for the insulation on the first pipe.
  EXPECT_EQ(file.count.at("IFCRELCOVERSBLDGELEMENTS"), 1);
}
