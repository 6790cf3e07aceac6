// What flows in random trees of ducts equals a plain sum of what their terminals need.
#include <random>
#include "engine/networks/Run.h"
#include "engine/networks/systems.h"
#include "interface/testing/networkModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Mechanical::Duct;

// Builds a tree of ducts in the model and keeps a plain copy of it in pieces, from which the
// expected flows are summed without the engine. A parent stands before its children in pieces, and
// sums relies on that.
struct AnyFlows : NetworkModel {
  struct Piece {  // a duct, joined to the one before it at its end or at its side
    ElementId id;
    // Index in pieces, or -1 for the first duct, which hangs on the air handler.
    int parent;
    ElementId terminalId;  // at its own end; invalid: it is open
    double needs;
  };
  // The seed is fixed, so each run builds the same tree and a failure can be repeated.
  std::mt19937 random{11};
  std::vector<Piece> pieces;
  Ref<FamilyInstance> unit;
  int below(int n) { return int(random() % unsigned(n)); }

  const eng::Element& at(ElementId id) const { return *document->native().find(id); }
  // ASSERT_EQ leaves only this function, so a join that fails is reported but the test goes on.
  void join(const eng::Element& one, int number, const eng::Element& other, int otherNumber) const {
    ASSERT_EQ(eng::join(one, number, other, otherNumber), eng::Err::None);
  }
  static int neckOf(const Ref<FamilyInstance>& e) { return of(e, Domain::DomainHvac)->key(); }
  double flowAtNeckOf(ElementId terminal) const {
    return of(as<FamilyInstance>(document->get_Element(terminal)), Domain::DomainHvac)->get_Flow();
  }

  void grow(int count) {
    unit = put("Air handler", {0, -20, 0});
    for (int i = 0; i < count; ++i) {
      // The ducts lie 5 apart and do not touch. They are connected by the joins alone.
      const XYZ from(0, i * 5.0, 0);
      // below(i) gives 0 to i - 1, so the parent is a piece that is there already.
      Piece piece{duct(from, from + XYZ(10, 0, 0), "Round duct")->get_Id(), i == 0 ? -1 : below(i), {}, 0};
      if (i == 0) join(unit->native(), neckOf(unit), at(piece.id), 0);
      else {
        // Refers into the vector, so it must not be used after push_back, which may move the
        // pieces.
        const Piece& parent = pieces[std::size_t(piece.parent)];
        const auto& before = static_cast<const eng::Run&>(at(parent.id));
        // End 1 takes one duct at most. If it is taken, or on one toss in two, the new duct goes
        // to a fresh tap on the side.
        const bool goesOn = !eng::isJoined(before, 1) && below(2);
        join(before, goesOn ? 1 : before.document().edit(before)->addTap(), at(piece.id), 0);
      }
      pieces.push_back(piece);
    }
    // Runs after all ducts are joined, as only then is it known which ends stayed free. About
    // three in four get a terminal, and the rest stay open and need 0.
    for (Piece& p : pieces)
      if (!eng::isJoined(at(p.id), 1) && below(4) > 0) {
        const auto terminal = put("Supply diffuser", {20, below(1000) * 1.0, 0});
        p.terminalId = terminal->get_Id();
        // From 1 to 9, never 0: AnswerWhateverIsJoined expects each terminal to need something.
        p.needs = 1 + below(9);
        of(terminal, Domain::DomainHvac)->set_AssignedFlow(p.needs);
        join(terminal->native(), neckOf(terminal), at(p.id), 1);
      }
  }
  std::vector<double> sums() const {
    std::vector<double> all;
    for (const Piece& p : pieces) all.push_back(p.needs);
    // Goes from the last piece to the second, so a piece has all of its children's flow before it
    // passes it on. With parents -1, 0, 1 and needs 0, 3, 2, piece 1 becomes 5 and then piece 0
    // becomes 5. It stops at 1, as the first piece has no parent.
    for (std::size_t i = pieces.size(); i-- > 1;) all[std::size_t(pieces[i].parent)] += all[i];
    return all;
  }
  void expectSums(const char* when) {
    const std::vector<double> wanted = sums();
    for (std::size_t i = 0; i < pieces.size(); ++i) {
      const auto& [id, parent, terminalId, needs] = pieces[i];
      // Connector 0 is the end towards the air handler, where the flow for the whole branch comes
      // in.
      EXPECT_NEAR(New<Connector>(document->get_Element(id), 0)->get_Flow(), wanted[i], 1e-9) << when << i;
      if (terminalId == ElementId()) continue;
      EXPECT_NEAR(flowAtNeckOf(terminalId), needs, 1e-9) << when << i;
    }
  }
};

TEST_F(AnyFlows, EqualAPlainSum) {
  const auto system = changed([&] {
    grow(40);
    const auto made = create->NewMechanicalSystem(
        of(unit, Domain::DomainHvac),
        [&] {
          const auto necks = New<ConnectorSet>();
          // Only the terminals are named here. The ducts between them and the unit belong to the
          // system through their joins.
          for (const Piece& p : pieces)
            if (!(p.terminalId == ElementId()))
              necks->Insert(of(as<FamilyInstance>(document->get_Element(p.terminalId)), Domain::DomainHvac));
          return necks;
        }(),
        Mechanical::DuctSystemType::SupplyAir);
    return made;
  });
  expectSums("at first, duct ");
  EXPECT_NEAR(system->get_Flow(), sums()[0], 1e-9);
  EXPECT_FALSE(system->get_IsWellConnected()) << "they are joined, but lie apart";
  for (int step = 0; step < 30; ++step) {
    // A reference, so the new need also reaches pieces and with it the next sums.
    Piece& p = pieces[std::size_t(below(int(pieces.size())))];
    if (p.terminalId == ElementId()) continue;
    // From 0 to 9.5 in steps of 0.5, so a terminal may also come to need nothing.
    p.needs = below(20) * 0.5;
    changed([&] {
      of(as<FamilyInstance>(document->get_Element(p.terminalId)), Domain::DomainHvac)->set_AssignedFlow(p.needs);
    });
    expectSums("after a change, duct ");
  }

  const std::string path = testing::TempDir() + "flows" + std::to_string(getpid()) + ".tarsil";
  // Read before Close, as system belongs to the document that is about to go. The ids still hold
  // in the one opened again.
  const double lost = system->get_StaticPressure();
  const ElementId systemId = system->get_Id();
  document->SaveAs(path);
  document->Close(false);
  // Put into the same member, so that at and expectSums now ask the opened document.
  document = application->OpenDocumentFile(path);
  std::filesystem::remove(path);
  expectSums("opened again, duct ");
  EXPECT_NEAR(as<Mechanical::MechanicalSystem>(document->get_Element(systemId))->get_StaticPressure(), lost, 1e-9);
}

// Loops, several sources, none: each question has an answer, and the same in a model that was just opened.
TEST_F(AnyFlows, AnswerWhateverIsJoined) {
  const auto flowsOf = [&] {
    std::vector<double> all;
    for (const Piece& p : pieces)
      for (const int end : {0, 1}) all.push_back(New<Connector>(document->get_Element(p.id), end)->get_Flow());
    return all;
  };
  changed([&] { grow(25); });
  for (const double flow : flowsOf()) EXPECT_EQ(flow, 0) << "nothing feeds it";
  const auto flowsAtEnds = [&] {
    std::vector<double> all;
    for (const Piece& p : pieces)
      if (!(p.terminalId == ElementId())) all.push_back(flowAtNeckOf(p.terminalId));
    return all;
  };
  // What a terminal needs is assigned to it, so it shows even while the ducts carry 0.
  const std::vector<double> needed = flowsAtEnds();
  EXPECT_GT(*std::min_element(needed.begin(), needed.end()), 0) << "whatever feeds it";
  std::vector<ElementId> open;
  for (const Piece& p : pieces)
    if (!eng::isJoined(at(p.id), 1)) open.push_back(p.id);
  // Three open ends are used below: one for the second source and two to close a loop.
  ASSERT_GT(open.size(), 2u);
  changed([&] {
    const auto feed = [&](const Ref<FamilyInstance>& source) {
      // The source's id is part of the name, so the two systems are not called the same.
      Mechanical::MechanicalSystem::Create(document, document->native().only<eng::QynHvacSystemType>()->id(),
                                           "S" + std::to_string(source->get_Id().get_IntegerValue()))
          ->set_BaseEquipmentConnector(of(source, Domain::DomainHvac));
    };
    feed(unit);
    const auto other = put("Air handler", {0, -40, 0});
    join(other->native(), neckOf(other), at(open[0]), 1);
    feed(other);
    // Both ducts already hang together through the tree, so joining their free ends closes a loop.
    join(at(open[1]), 1, at(open[2]), 1);
  });
  const std::vector<double> before = flowsOf();
  // Makes sure that something flows, or the comparison after opening could pass on zeros alone.
  EXPECT_GT(*std::max_element(before.begin(), before.end()), 0);
  const std::string path = testing::TempDir() + "loops" + std::to_string(getpid()) + ".tarsil";
  document->SaveAs(path);
  document->Close(false);
  document = application->OpenDocumentFile(path);
  std::filesystem::remove(path);
  // Compared without tolerance: the flows have to come out the same to the last bit, also where
  // loops and two sources leave more than one way to share them.
  EXPECT_EQ(flowsOf(), before);
  EXPECT_EQ(flowsAtEnds(), needed);
}
