// Connectors: drawn in a family, and joined to others where instances of it stand.
#include "interface/DB/connectors/Connector.h"
#include "engine/families/FamilyInstance.h"
#include "engine/views/takeScene.h"
#include "interface/DB/connectors/MEPModel.h"
#include "interface/DB/families/FamilyLoadOptions.h"
#include "interface/DB/networks/Equipment.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/fanFamily.h"
#include "interface/warnings.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using enum BuiltInParameter;
using Vantrel::Tarsil::DB::Structure::StructuralType;

// Runs f once. It must throw X with exactly this message, and the pictures of the model before and
// after must match, so a refused call may leave nothing half done. It takes its own picture first,
// so changes made earlier in the same transaction do not disturb it.
template<class X = InvalidOperationException>
static void refuses(const Ref<Document>& document, const char* message, const std::function<void()>& f) {
  const std::string before = pictureOf(document->native());
  EXPECT_EQ(thrownBy<X>(f).get_Message(), message);
  EXPECT_TRUE(pictureOf(document->native()) == before) << message;
}

// --- in the family

struct ConnectorElements : TestModel {
  FanFamily fan{host, BuiltInCategory::OST_MechanicalEquipment};
  Ref<Creation::FamilyItemFactory> draws;
  void SetUp() override {
    // The family itself is the document under test here, so the tests change and delete its forms
    // directly.
    document = fan.document;
    draws = document->get_FamilyCreate();
  }
};

TEST_F(ConnectorElements, GoWhereTheirFaceGoes) {
  EXPECT_TRUE(fan.out->get_Origin().IsAlmostEqualTo({1, 0, 0.5}));
  EXPECT_TRUE(fan.out->get_CoordinateSystem()->get_BasisZ().IsAlmostEqualTo({1, 0, 0}));
  EXPECT_TRUE(fan.out->get_CoordinateSystem()->get_BasisY().IsAlmostEqualTo({0, 0, 1})) << "its width is level";
  EXPECT_TRUE(fan.water->get_CoordinateSystem()->get_BasisZ().IsAlmostEqualTo({0, 0, -1}));
  // The box stands on z = 0, so the middle of a side is at half its height: 0.5 at first, 1.5 once
  // the top is at 3. The wire sits on the top itself and goes to 3.
  changed([&] { fan.box->set_EndOffset(3); });
  EXPECT_TRUE(fan.out->get_Origin().IsAlmostEqualTo({1, 0, 1.5}));
  EXPECT_TRUE(fan.wire->get_Origin().IsAlmostEqualTo({0, 0, 3}));
  changed([&] { document->Move(fan.box, {5, 0, 0}); });
  EXPECT_TRUE(fan.out->get_Origin().IsAlmostEqualTo({6, 0, 1.5}));
  const ElementId out = fan.out->get_Id();
  // Deleting the form takes the connector along, and one undo brings both back. The old handle
  // fan.out works again after that.
  changed([&] { document->Delete(fan.box); });
  EXPECT_FALSE(document->get_Element(out)) << "it goes with its form";
  document->native().undo();
  EXPECT_TRUE(fan.out->get_Origin().IsAlmostEqualTo({6, 0, 1.5}));
}

TEST_F(ConnectorElements, ShowInTheViewsOfTheFamily) {
  // Takes a new scene at each call, so the counts before and after the deletion can be compared.
  const auto strokes = [&] {
    return eng::takeScene(static_cast<const eng::DBView&>(first<View3D>()->native())).notes.ends.size();
  };
  const std::size_t before = strokes();
  changed([&] { document->Delete(fan.wire); });
  EXPECT_LT(strokes(), before);
}

TEST_F(ConnectorElements, HaveShapesAndSystems) {
  using Mechanical::DuctSystemType;
  // Fetched again by id, so this tests the class that the document gives back and not the type of
  // the handle in fan.
  EXPECT_TRUE(as<Mechanical::DuctConnector>(document->get_Element(fan.in->get_Id())));
  EXPECT_TRUE(as<Electrical::ElectricalConnector>(document->get_Element(fan.wire->get_Id())));
  EXPECT_EQ(as<IConnector>(Ref<Element>(fan.water))->get_Domain(), Domain::DomainPiping);
  EXPECT_EQ(fan.out->get_Width(), 1.5) << "as the family's parameter says";
  // A getter that does not suit the shape throws instead of giving 0, so callers have to ask for
  // the shape first.
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { fan.out->get_Radius(); }).get_Message(),
            "The shape of the connector is either rectangular or oval!");
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { fan.water->get_Width(); }).get_Message(),
            "pipe connector is round.");
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { fan.wire->get_Shape(); }).get_Message(),
            "Electrical connectors have no shape.");
  fan.out->set_SystemType(DuctSystemType::SupplyAir);  // it is that already: nothing to write
  changed([&] {
    // With the round profile the getters change sides: get_Radius now answers with 0.25 and
    // get_Height throws. The refused system type further down must leave ExhaustAir in place.
    fan.out->get_Parameter(CONNECTOR_PROFILE_TYPE)->Set(int(ConnectorProfileType::RoundProfile));
    fan.out->get_Parameter(CONNECTOR_RADIUS)->Set(0.25);
    fan.out->set_SystemType(DuctSystemType::ExhaustAir);
    refuses<ArgumentException>(document, "Invalid system type.", [&] { fan.out->set_SystemType(DuctSystemType(5)); });
  });
  EXPECT_EQ(fan.out->get_Radius(), 0.25);
  EXPECT_EQ(fan.out->get_SystemType(), DuctSystemType::ExhaustAir);
  EXPECT_THROW(fan.out->get_Height(), InvalidOperationException);
}

TEST_F(ConnectorElements, TakeTextsFromTheFamily) {
  const auto manager = document->get_FamilyManager();
  const auto description = fan.wire->get_Parameter(QYN_CONNECTOR_DESCRIPTION);
  changed([&] {
    const auto note = manager->AddParameter("Note", BuiltInParameterGroup::PG_TEXT, ParameterType::Text, false);
    // The text is set only after the two are associated, so "Motor" has to reach the connector
    // through the family's parameter. Not every parameter can be driven so: whether it is primary
    // cannot.
    manager->AssociateElementParameterToFamilyParameter(description, note);
    manager->Set(note, "Motor");
    EXPECT_FALSE(manager->CanElementParameterBeAssociated(fan.wire->get_Parameter(QYN_CONNECTOR_ISPRIMARY)));
  });
  EXPECT_EQ(description->AsString(), String("Motor"));
}

TEST_F(ConnectorElements, AreLinkedAndOneOfThemIsPrimary) {
  // Both in and water are primary at the same time, so the duct connectors and the pipe connector
  // do not compete. Between the two of ducts there is one: choosing out takes it from in.
  EXPECT_TRUE(fan.in->get_IsPrimary() && !fan.out->get_IsPrimary() && fan.water->get_IsPrimary());
  changed([&] { fan.out->AssignAsPrimary(); });
  EXPECT_TRUE(!fan.in->get_IsPrimary() && fan.out->get_IsPrimary());
  changed([&] {
    // The link is set on one side and read from the other below, so it holds both ways. A
    // connector cannot be linked to itself.
    fan.in->set_LinkedConnector(fan.out);
    refuses<ArgumentException>(document, "It is an invalid or illegal duct connector.\nParameter name: otherConnector",
                               [&] { fan.in->set_LinkedConnector(fan.in); });
  });
  EXPECT_EQ(fan.out->get_LinkedConnector()->get_Id(), fan.in->get_Id());
  // When its partner goes, the one that stays loses its link and becomes primary again, although
  // nobody assigned it. Clearing a link that is already gone is allowed.
  changed([&] { document->Delete(fan.out); });
  EXPECT_FALSE(fan.in->get_LinkedConnector());
  EXPECT_TRUE(fan.in->get_IsPrimary());
  changed([&] { fan.in->set_LinkedConnector(nullptr); });
}

TEST_F(ConnectorElements, AreMadeOnPlaneFacesOnly) {
  using Mechanical::DuctSystemType;
  // Taken while the box still stands, because the last case needs a reference whose element has
  // been deleted since.
  const auto top = FanFamily::faceOf(fan.box, {0, 0, 1});
  changed([&] {
    // Gives back the call without making it, so that it throws inside refuses. Each case has one
    // thing wrong: the type, a missing reference, a whole form instead of a face, or a form that
    // is gone.
    const auto make = [&](const Ref<Reference>& on, DuctSystemType type = DuctSystemType::SupplyAir) {
      return [=, this] { draws->NewDuctConnector(on, type); };
    };
    refuses<ArgumentException>(document, "Invalid System type.", make(top, DuctSystemType(7)));
    refuses<ArgumentNullException>(document, "Value cannot be null.\nParameter name: planarFaceReference",
                                   make(nullptr));
    refuses<ArgumentException>(document, "It should refer to a planar face.\nParameter name: planarFaceReference",
                               make(New<Reference>(fan.box)));
    document->Delete(fan.box);
    refuses<ArgumentException>(document, "Could not get referenced element.\nParameter name: planarFaceReference",
                               make(top));
  });
}

// --- in the building

struct Connectors : TestModel {
  FanFamily fan{host, BuiltInCategory::OST_MechanicalEquipment};
  // The members are initialized in the order in which they stand: the family has to be loaded
  // before it has a type, and the type is needed to place a and b.
  Ref<Family> family = changed([&] { return fan.document->LoadFamily(document); });
  Ref<FamilySymbol> type = *family->get_Symbols()->begin();
  Ref<FamilyInstance> place(const XYZ& at) {
    return document->get_Create()->NewFamilyInstance(at, type, level, StructuralType::NonStructural);
  }
  // They stand 2 apart along x, so the out side of a, at x = 1, looks towards b, and the in side
  // of b looks back at a.
  Ref<FamilyInstance> a = changed([&] { return place({0, 0, 0}); }), b = changed([&] { return place({2, 0, 0}); });

  // That of the instance which lies there in the family.
  static Ref<Connector> at(const Ref<FamilyInstance>& e, const Ref<ConnectorElement>& drawn) {
    // A connector is named by its instance and the id of the one drawn in the family. Each call
    // makes a new handle, so two handles can mean the same connector.
    return New<Connector>(e, drawn->get_Id().get_IntegerValue());
  }
  Ref<Connector> in(const Ref<FamilyInstance>& e) { return at(e, fan.in); }
  Ref<Connector> out(const Ref<FamilyInstance>& e) { return at(e, fan.out); }
  void flip(const Ref<FamilyInstance>& e, bool isFlipped) {
    // Sets the flag on the engine's element directly; the caller wraps it in changed.
    document->native().edit(static_cast<const eng::FamilyInstance&>(e->native()))->flippedY = isFlipped;
  }
  static Ref<ConnectorManager> managerOf(const Ref<FamilyInstance>& e) {
    return e->get_MEPModel()->get_ConnectorManager();
  }
};

TEST_F(Connectors, StandWhereTheInstanceHasThem) {
  EXPECT_TRUE(as<Mechanical::MechanicalEquipment>(a->get_MEPModel()));
  const Ref<ConnectorSet> all = managerOf(b)->get_Connectors();
  // The fan has four drawn connectors: in, out, water and wire. A door has a manager too, but its
  // set is empty, not null.
  EXPECT_EQ(all->get_Size(), 4);
  EXPECT_TRUE(all->get_IsReadOnly());
  EXPECT_EQ(managerOf(changed([&] {
              return newDoor(newWall({0, 50, 0}, {10, 50, 0}), {5, 50, 0});
            }))
                ->get_Connectors()
                ->get_Size(),
            0);
  EXPECT_TRUE(out(b)->get_Origin().IsAlmostEqualTo({3, 0, 0.5}));
  // A quarter turn about the upright axis through b, at x = 2: the out side goes from (3, 0) to
  // (2, 1), and its z turns from x to y.
  changed([&] {
    ElementTransformUtils::RotateElement(document, b->get_Id(), Line::get_Bound({2, 0, 0}, {2, 0, 1}),
                                         eng::geo::kPi / 2);
  });
  EXPECT_TRUE(out(b)->get_Origin().IsAlmostEqualTo({2, 1, 0.5}));
  EXPECT_TRUE(out(b)->get_CoordinateSystem()->get_BasisZ().IsAlmostEqualTo({0, 1, 0}));
  changed([&] { a->get_Parameter("Neck")->Set(1.0); });
  for (const bool isFlipped : {false, true}) {  // a mirrored shape still has its z out of the face
    changed([&] { flip(a, isFlipped); });
    const Ref<Transform> there = in(a)->get_CoordinateSystem();
    EXPECT_TRUE(there->get_BasisZ().IsAlmostEqualTo({-1, 0, 0}));
    // A determinant of 1 means that the axes are still right-handed. Mirroring all three of them
    // would give -1.
    EXPECT_NEAR(there->get_Determinant(), 1, 1e-9);
  }
}

TEST_F(Connectors, HaveTheValuesOfTheirFamily) {
  const auto neck = out(a), other = out(b);
  EXPECT_EQ(neck->get_Width(), 1.5);
  EXPECT_EQ(neck->get_Height(), 1);
  EXPECT_EQ(neck->get_AssignedFlow(), 20);
  EXPECT_EQ(neck->get_AssignedFlowDirection(), FlowDirectionType::Out);
  EXPECT_EQ(neck->get_DuctSystemType(), Mechanical::DuctSystemType::SupplyAir);
  changed([&] {
    // The width is driven by the instance's parameter "Neck", so the value is written there: a
    // gets 2 and b keeps 1.5. The height has no such parameter and is refused.
    neck->set_Width(2);
    refuses(document, "Height must be mapped to an instance parameter in the family definition.",
            [&] { neck->set_Height(2); });
    refuses<ArgumentOutOfRangeException>(document, "\nParameter name: width", [&] { neck->set_Width(0); });
    // NaN needs its own case: each ordered comparison with it is false, so a test for width <= 0
    // alone would let it pass.
    refuses<ArgumentOutOfRangeException>(document, "\nParameter name: width", [&] { neck->set_Width(NAN); });
    refuses(document, "The shape of the connector is not round.", [&] { neck->set_Radius(1); });
    refuses(document, "Fail to set assigned flow.", [&] { neck->set_AssignedFlow(9); });  // the type says it
    // Unlike that of out, the flow of in can be set for one instance: a has 9 afterwards and b
    // still has 0.
    in(a)->set_AssignedFlow(9);
    in(a)->set_Angle(0.5);
    refuses(document, "Origin is not writable for connectors in family instance.", [&] { neck->set_Origin({}); });
  });
  EXPECT_EQ(neck->get_Width(), 2);
  EXPECT_EQ(a->get_Parameter("Neck")->AsDouble(), 2);
  EXPECT_EQ(other->get_Width(), 1.5);
  EXPECT_EQ(in(a)->get_AssignedFlow(), 9);
  EXPECT_EQ(in(b)->get_AssignedFlow(), 0);
  // The flow of out comes from the type, so one change from 20 to 30 reaches b as well. That is
  // why it could not be set on the connector above.
  changed([&] { type->get_Parameter("Air")->Set(30.0); });
  EXPECT_EQ(other->get_AssignedFlow(), 30);
  const auto water = at(a, fan.water), wire = at(a, fan.wire);
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { water->get_AssignedLossCoefficient(); }).get_Message(),
            "Assigned loss coefficient is available only for connectors of DomainHavc.");
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { wire->get_Direction(); }).get_Message(),
            "Direction is available only for connectors of DomainHvac and DoaminPiping.");
  EXPECT_EQ(wire->get_ElectricalSystemType(), Electrical::ElectricalSystemType::PowerCircuit);
  EXPECT_EQ(water->get_Shape(), ConnectorProfileType::RoundProfile);
}

TEST_F(Connectors, AreJoinedUntilSomebodySeparatesThem) {
  const auto from = out(a), to = in(b);
  // Not yet joined, it has no direction of its own. Once it is joined to one that flows out, it
  // reads In.
  EXPECT_EQ(to->get_Direction(), FlowDirectionType::Bidirectional);
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { from->IsConnectedTo(nullptr); }).get_ParamName(), "connector");
  changed([&] {
    // out(a) is a second handle to the same connector, so it has to be recognized by what it
    // stands for and not by its address.
    refuses<ArgumentException>(document, "Connector can't connect to itself.\nParameter name: connector",
                               [&] { from->ConnectTo(out(a)); });
    refuses<ArgumentException>(document, "Connectors of different domains can't be connected.",
                               [&] { from->ConnectTo(at(b, fan.water)); });
    // The order matters: separating is refused while there is no join, joining again is refused
    // once there is one, also from the other side, and then a third connector is refused because
    // this one is taken.
    refuses(document, "Connection does not exist.", [&] { from->DisconnectFrom(to); });
    from->ConnectTo(to);
    refuses(document, "Connection already exists.", [&] { to->ConnectTo(from); });
    refuses(document, "Failed to make connection.", [&] { in(a)->ConnectTo(to); });
  });
  EXPECT_TRUE(from->IsConnectedTo(to) && to->IsConnectedTo(from) && to->get_IsConnected());
  EXPECT_EQ(to->get_Direction(), FlowDirectionType::In);
  EXPECT_EQ((*from->get_AllRefs()->begin())->get_Owner()->get_Id(), b->get_Id());
  // One of the four is in use now, which leaves three.
  EXPECT_EQ(managerOf(a)->get_UnusedConnectors()->get_Size(), 3);

  eng::ADocument& model = document->native();
  // The join is part of what undo and redo restore, and the handles from before still see it.
  model.undo();
  EXPECT_FALSE(from->IsConnectedTo(to) || to->get_IsConnected());
  model.redo();
  EXPECT_TRUE(to->IsConnectedTo(from));

  // The copies come in the order of the ids given, so 0 is that of a and 1 that of b. A copy of a
  // alone gets no join, as b is left behind.
  const auto copies = changed([&] {
    return ElementTransformUtils::CopyElements(document, {a->get_Id(), b->get_Id()}, {0, 9, 0});
  });
  const auto copyOf = [&](int i) { return as<FamilyInstance>(document->get_Element(copies.at(std::size_t(i)))); };
  EXPECT_TRUE(out(copyOf(0))->IsConnectedTo(in(copyOf(1)))) << "what is copied together stays together";
  const auto alone = changed([&] { return ElementTransformUtils::CopyElement(document, a->get_Id(), {0, 20, 0}); });
  EXPECT_FALSE(out(as<FamilyInstance>(document->get_Element(alone.at(0))))->get_IsConnected());

  // The process id keeps runs at the same time from writing to the same file.
  const std::string path = testing::TempDir() + "joined" + std::to_string(getpid()) + ".tarsil";
  EXPECT_TRUE(document->SaveAs(path));
  // The ids are kept because a and b belong to the document that is closed next; they are fetched
  // anew from the one opened from the file.
  const ElementId idOfA = a->get_Id(), idOfB = b->get_Id();
  document->Close(false);
  document = application->OpenDocumentFile(path);
  std::filesystem::remove(path);
  a = as<FamilyInstance>(document->get_Element(idOfA));
  b = as<FamilyInstance>(document->get_Element(idOfB));
  EXPECT_TRUE(out(a)->IsConnectedTo(in(b)));
  changed([&] { document->Delete(b); });
  EXPECT_FALSE(out(a)->get_IsConnected());
  EXPECT_EQ(out(a)->get_AllRefs()->get_Size(), 0);
  // Undo brings back b and its join; otherwise the next call would be refused, as there would be
  // nothing to separate. It is made from the side that did not make the join.
  document->native().undo();
  changed([&] { in(b)->DisconnectFrom(out(a)); });
  EXPECT_FALSE(out(a)->get_IsConnected());
}

TEST_F(Connectors, OutliveChangesOfTheFamilyAndGoWithTheirElement) {
  changed([&] { out(a)->ConnectTo(in(b)); });
  // The family is a document of its own, so its changes need a transaction there. They reach the
  // instances only when it is loaded again.
  Transaction t(fan.document, "Change");
  t.Start();
  fan.box->set_EndOffset(2);
  fan.document->Delete(fan.wire);
  t.Commit();
  const auto old = at(a, fan.water);
  changed([&] { fan.document->LoadFamily(document, New<TarsilUIFamilyLoadOptions>()); });
  EXPECT_TRUE(out(a)->IsConnectedTo(in(b)));
  // The box is 2 high now, so the middle of its side is at z = 1. Without the wire, three
  // connectors are left.
  EXPECT_TRUE(out(a)->get_Origin().IsAlmostEqualTo({1, 0, 1}));
  EXPECT_EQ(managerOf(a)->get_Connectors()->get_Size(), 3);
  changed([&] { document->Delete(a); });
  // The handle was made before the reload and the deletion. It throws once its instance is gone.
  EXPECT_THROW(old->get_Owner(), InvalidObjectException);
}

TEST_F(Connectors, WarnWhenTheirFamilyHasMadeThemWider) {
  changed([&] { out(a)->ConnectTo(in(b)); });
  Transaction t(fan.document, "Change");
  t.Start();
  // The in side of b becomes 1.8 wide while the out side of a stays at 1.5. The in side of a is
  // widened too but is joined to nothing, so there is one warning.
  fan.in->get_Parameter(BuiltInParameter::CONNECTOR_WIDTH)->Set(1.8);
  t.Commit();
  const auto heard = warningsAfter(document,
                                   [&] { fan.document->LoadFamily(document, New<TarsilUIFamilyLoadOptions>()); });
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_EQ(heard[0].first,
            FailureDefinitionId(BuiltInFailures::ConnectorFailures::TransitionDoesNotFitOrConnectorsMismatch));
}

TEST_F(Connectors, WarnWhenTheyDoNotMeetAnyMore) {
  changed([&] { out(a)->ConnectTo(in(b)); });
  const auto after = [&](const std::vector<ElementId>& moved) {
    return warningsAfter(document, [&] { ElementTransformUtils::MoveElements(document, moved, {0, 0, 3}); });
  };
  // Moved together they still meet, so there is nothing to warn of. Then b alone goes 3 higher,
  // which opens a gap.
  EXPECT_TRUE(after({a->get_Id(), b->get_Id()}).empty());
  const auto heard = after({b->get_Id()});
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_EQ(heard[0].first, FailureDefinitionId(BuiltInFailures::ConnectorFailures::NotWellConnected));
  // The warning names both ends, though only b was moved. It does not separate them: the join
  // stays until somebody undoes it.
  EXPECT_EQ(heard[0].second, (std::vector{a->get_Id(), b->get_Id()}));
  EXPECT_TRUE(out(a)->IsConnectedTo(in(b)));
}
