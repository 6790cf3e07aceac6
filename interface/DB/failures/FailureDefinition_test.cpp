#include "interface/DB/failures/FailureDefinition.h"
#include "interface/DB/failures/FailureMessage.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using Types = std::vector<FailureResolutionType>;

struct FailureDefinitions : TestModel {
  const FailureDefinitionId id{Guid::NewGuid()};
  Ref<FailureDefinitionRegistry> registry = ApplicationServices::Application::GetFailureDefinitionRegistry();
};

TEST_F(FailureDefinitions, AreDescribedOnceAndFoundByTheirIds) {
  using enum FailureResolutionType;
  EXPECT_FALSE(registry->FindFailureDefinition(id));
  const auto made = FailureDefinition::CreateFailureDefinition(id, FailureSeverity::Error, "The duct leaks.");
  EXPECT_FALSE(made->HasResolutions());
  EXPECT_EQ(made->GetDefaultResolutionType(), Invalid);
  EXPECT_EQ(made->AddResolutionType(DeleteElements, "Delete it", typeOf<DB::DeleteElements>())
                ->AddResolutionType(FixElements, "Mend it", typeOf<FailureResolution>()),
            made);
  EXPECT_EQ(made->GetDefaultResolutionType(), DeleteElements) << "the first";
  EXPECT_EQ(made->SetDefaultResolutionType(FixElements), made);

  const auto found = registry->FindFailureDefinition(id);
  EXPECT_TRUE(found->GetId() == id);
  EXPECT_EQ(found->GetSeverity(), FailureSeverity::Error);
  EXPECT_EQ(found->GetDescriptionText(), String("The duct leaks."));
  EXPECT_EQ(found->GetApplicableResolutionTypes(), (Types{DeleteElements, FixElements}));
  EXPECT_EQ(found->GetResolutionCaption(Default), String("Mend it"));
  found->SetDefaultResolutionType(DeleteElements);
  EXPECT_EQ(made->GetDefaultResolutionType(), DeleteElements);
  EXPECT_TRUE(made->IsResolutionApplicable(FixElements) && !found->IsResolutionApplicable(SetValue));
}

TEST_F(FailureDefinitions, GoWithTheirAddIn) {
  const eng::AddIn acme{"Acme", "5a7fc8a1-0d3c-4a3b-9f0e-5b6f1c8d2e90", "ACME"};
  const auto define = [&] {
    const eng::AddInScope scope(host, &acme);
    return FailureDefinition::CreateFailureDefinition(id, FailureSeverity::Warning, "The duct leaks.");
  };
  define();
  const auto posted = New<FailureMessage>(id);
  host.dismiss(acme);
  EXPECT_FALSE(registry->FindFailureDefinition(id));
  EXPECT_EQ(posted->GetDescriptionText(), String("The duct leaks."));
  EXPECT_TRUE(define()) << "it comes again";
}

// An add-in may be the first who asks for them.
TEST(BuiltInFailureDefinitions, StayWhoeverEnds) {
  eng::TarsilApplication host;
  apiInitialise();
  const eng::AddIn acme{"Acme", "5a7fc8a1-0d3c-4a3b-9f0e-5b6f1c8d2e90", "ACME"};
  {
    const eng::AddInScope scope(host, &acme);
    FailureDefinition::CreateFailureDefinition(FailureDefinitionId(Guid::NewGuid()), FailureSeverity::Warning, "x");
  }
  host.dismiss(acme);
  EXPECT_TRUE(ApplicationServices::Application::GetFailureDefinitionRegistry()->FindFailureDefinition(
      BuiltInFailures::GeneralFailures::GenericWarning));
}

TEST_F(FailureDefinitions, RefuseWhatMakesNoSense) {
  using enum FailureResolutionType;
  const auto make = [](FailureDefinitionId id, FailureSeverity severity, String text) {
    return FailureDefinition::CreateFailureDefinition(id, severity, text);
  };
  const auto made = make(id, FailureSeverity::Warning, "Mind the gap.");
  made->AddResolutionType(DeleteElements, "Delete it", typeOf<DB::DeleteElements>());
  const std::pair<const char*, std::function<void()>> refusals[] = {
      {"id", [&] { make(nullptr, FailureSeverity::Error, "x"); }},
      {"id", [&] { make(id, FailureSeverity::Error, "x"); }},
      {"id", [&] { FailureMessage(FailureDefinitionId(Guid::NewGuid())); }},
      {"severity", [&] { make(FailureDefinitionId(Guid::NewGuid()), FailureSeverity::None, "x"); }},
      {"messageString", [&] { make(id, FailureSeverity::Error, nullptr); }},
      {"caption", [&] { made->AddResolutionType(SetValue, nullptr, typeOf<FailureResolution>()); }},
      {"classOfResolution", [&] { made->AddResolutionType(SetValue, "Set it", nullptr); }},
      {"classOfResolution", [&] { made->AddResolutionType(SetValue, "Set it", typeOf<Wall>()); }},
      {"type", [&] { made->AddResolutionType(SetValue, "Set it", typeOf<FailureDefinitions>()); }},
      {"type", [&] { made->AddResolutionType(Default, "Set it", typeOf<FailureResolution>()); }},
      {"type", [&] { made->AddResolutionType(DeleteElements, "Again", typeOf<FailureResolution>()); }},
      {"type", [&] { made->SetDefaultResolutionType(SetValue); }},
      {"type", [&] { made->GetResolutionCaption(SetValue); }},
  };
  for (const auto& [argument, call] : refusals) EXPECT_EQ(thrownBy<ArgumentException>(call).get_ParamName(), argument);
  EXPECT_EQ(made->GetApplicableResolutionTypes(), Types{DeleteElements});
  EXPECT_EQ(registry->FindFailureDefinition(id)->GetDescriptionText(), String("Mind the gap."));
}

TEST_F(FailureDefinitions, AreThereForAllBuiltInFailures) {
  std::set<Guid> ids;
#define FAILURES(group)
#define END
#define ROW(severity, group, name, ...) ids.insert(BuiltInFailures::group::name.get_Guid());
#include "runtime/vocabulary/failures.inc"
  for (const auto& d : registry->ListAllFailureDefinitions()) {
    EXPECT_NE(d->GetDescriptionText(), String(""));
    ids.erase(d->GetId().get_Guid());
  }
  EXPECT_TRUE(ids.empty());
  const auto overlap = registry->FindFailureDefinition(BuiltInFailures::OverlapFailures::WallsOverlap);
  EXPECT_EQ(overlap->GetSeverity(), FailureSeverity::Warning);
  EXPECT_EQ(overlap->GetDescriptionText(), String("Walls overlap."));
  EXPECT_EQ(BuiltInFailures::ArrayFailures::IdenticalGeometryCopiesInArray.get_Guid().ToString(),
            "b11aa9ab-aad2-4dcc-b7d4-f00249154052");
}
