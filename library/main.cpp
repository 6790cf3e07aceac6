// Makes the templates and families that are installed with the library, in imperial and in metric sizes:
//   make_library FOLDER
// A family is one file in library/families. It needs nothing but the public interface.
#include <tarsil/DB/Structure.h>
#include <filesystem>
#include <iostream>
#include "engine/application/TarsilApplication.h"
#include "engine/document/UndoScope.h"
#include "engine/edges/SweepHost.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/printing/PrintSettings.h"
#include "engine/templates/family.h"
#include "engine/templates/project.h"
#include "interface/core/exports.h"
#include "library/runTypes.h"
#include "library/tags.h"
#include "library/templates.h"

using namespace library;
namespace eng = Vantrel::Engine;

// The list is included twice with FAMILY defined differently: here it declares each name, below it
// takes the addresses. So a family is added in one place, and the order there is the order of
// loading.
#define FAMILY(name) extern const Programs name;
#include "families.inc"
#undef FAMILY
static const Programs* const families[] = {
#define FAMILY(name) &name,
#include "families.inc"
#undef FAMILY
};

// Runs draw inside one transaction of the public interface. A commit that ends in another status
// than Committed throws, so the save that follows in each caller is not reached and main reports
// it.
template<class F> static void changed(const Ref<Document>& document, F draw) {
  Transaction transaction(document, "Draw");
  transaction.Start();
  draw();
  if (transaction.Commit() != TransactionStatus::Committed) throw std::runtime_error("it cannot be drawn so");
}
// Close gets false because SaveAs has just written all there is.
static void save(const Ref<Document>& document, const std::string& path) {
  document->SaveAs(path);
  document->Close(false);
}

// Nothing public begins a document without a template: here they come from.
static Ref<Document> begin(eng::TarsilApplication& host, DocumentType type,
                           Vantrel::FunctionRef<void(eng::ADocument&)> fill) {
  // The engine's transaction is finished before the document is handed out, so that callers can
  // start one of the public interface afterwards.
  return Document::of(host.newDocument(type, [&](eng::ADocument& d) {
    eng::Transaction first(d, "New document");
    first.start();
    fill(d);
    first.commit();
  }));
}

// Builds a template in two steps: its content, and its host if that category is not INVALID, come
// from the engine; then t.draw, which may be null, adds to it through a Draft.
static void makeTemplate(eng::TarsilApplication& host, const Template& t, const std::string& folder,
                         DisplayUnit system) {
  const auto document = begin(host, DocumentType::Family, [&](eng::ADocument& d) {
    eng::addFamilyContent(d, t.category, system);
    if (t.host != BuiltInCategory::INVALID) eng::addFamilyHost(d, t.host);
    d.edit(*eng::getOwnerFamily(d))->isCurveBased = t.isAlongLine;
  });
  changed(document, [&] {
    document->get_FamilyManager()->NewType(t.name);  // it will be called like the family
    const eng::FamilySymbol& type = *eng::getCurrentType(document->native());
    document->native().edit(type)->name.clear();
    Draft draft(document);
    // Pinned before t.draw runs, which thus begins with both centre planes fixed.
    for (const char* middle : {"Center (Left/Right)", "Center (Front/Back)"}) draft.plane(middle)->set_Pinned(true);
    if (t.draw) t.draw(draft);
  });
  save(document, folder + t.name + ".tarsilft");
}

// Tags are filled completely while the document begins, with the engine's own classes: they need
// neither a template nor a Draft, so there is no second transaction.
static void makeTag(eng::TarsilApplication& host, const Tag& tag, const std::string& folder, DisplayUnit system) {
  const auto document = begin(host, DocumentType::Family, [&](eng::ADocument& d) {
    eng::addFamilyContent(d, tag.category, system);
    const auto type = d.add<eng::FamilySymbol>();
    type->familyId = eng::getOwnerFamily(d)->id();
    type->name = tag.name;
    type->setTagNotes(tag.says);
  });
  save(document, folder + tag.name + ".tarsilf");
}

// Starts from a template that makeTemplate saved in the same folder: p.from must be the name of
// one, without its ending, and its file must exist already.
static void makeFamily(const Ref<ApplicationServices::Application>& application, const Program& p,
                       const std::string& folder) {
  const auto document = application->NewFamilyDocument(folder + p.from + ".tarsilft");
  changed(document, [&] {
    Draft draft(document);
    p.draw(draft);
  });
  save(document, folder + p.name + ".tarsilf");
}

// Finds a type by its family; number counts from 0 in the collector's order. As && stops early,
// number falls only at types of that family: with 1, the first match compares 1 and leaves 0, the
// second compares 0 and is returned.
static Ref<FamilySymbol> typeNamed(const Ref<Document>& document, const char* family, int number = 0) {
  for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<FamilySymbol>())
    if (const auto type = as<FamilySymbol>(e); type->get_Family()->get_Name() == String(family) && number-- == 0)
      return type;
  throw std::runtime_error(std::string("there is no ") + family);
}
// Which symbols stand for members and supports, and of what trusses are made.
static void chooseForStructure(const Ref<Document>& document) {
  const auto settings = Structure::StructuralSettings::GetStructuralSettings(document);
  const auto symbol = [&](const char* name) { return typeNamed(document, name)->get_Id(); };
  settings->set_BraceAboveSymbol(symbol("Brace above"));
  settings->set_BraceBelowSymbol(symbol("Brace below"));
  settings->set_KickerBraceSymbol(symbol("Kicker brace"));
  settings->set_BoundaryConditionFamilySymbolFixed(symbol("Fixed support"));
  settings->set_BoundaryConditionFamilySymbolPinned(symbol("Pinned support"));
  settings->set_BoundaryConditionFamilySymbolRoller(symbol("Roller support"));
  settings->set_BoundaryConditionFamilySymbolUserDefined(symbol("Other support"));
  // Chords take the second type of the tube family, webs the first, so the order of types in that
  // family matters here.
  const auto truss = typeNamed(document, "Flat truss"), chord = typeNamed(document, "Steel tube", 1),
             web = typeNamed(document, "Steel tube");
  using enum BuiltInParameter;
  for (const BuiltInParameter p :
       {TRUSS_FAMILY_TOP_CHORD_STRUCTURAL_TYPES_PARAM, TRUSS_FAMILY_BOTTOM_CHORD_STRUCTURAL_TYPES_PARAM})
    truss->get_Parameter(p)->Set(chord->get_Id());
  for (const BuiltInParameter p :
       {TRUSS_FAMILY_VERT_WEB_STRUCTURAL_TYPES_PARAM, TRUSS_FAMILY_DIAG_WEB_STRUCTURAL_TYPES_PARAM})
    truss->get_Parameter(p)->Set(web->get_Id());
}

// Until families are loaded, all that runs along edges has a plain bar for a profile.
static void chooseProfiles(const Ref<Document>& document) {
  eng::ADocument& d = document->native();
  const eng::ElementId channel = typeNamed(document, "Gutter profile")->get_Id();
  d.each<eng::GutterAttr>([&](const eng::GutterAttr& type) { d.edit(type)->profileId = channel; });
}

// Every project begins with plain doors and title blocks; those of the library take their place, with their own sizes.
struct AsDrawn : TarsilUIFamilyLoadOptions {
  // The assignment gives both answers at once: true as the result lets the loading go on, and true
  // in the reference replaces the values of types that exist.
  bool OnFamilyFound(bool, bool& overwriteParameterValues) override { return overwriteParameterValues = true; }
};

// What a new project begins with: two storeys with their views, and all families. They come in the order in which they
// are listed, as the first one of a kind is taken where nobody names one.
static void makeProject(eng::TarsilApplication& host, const std::string& folder, DisplayUnit system) {
  const auto document = begin(host, DocumentType::Project, [&](eng::ADocument& d) {
    eng::addProjectContent(d, system);
    d.add<eng::PrintSettings>()->name = "Whole sheet on A4";  // as all prints are at first
  });
  changed(document, [&] {
    const auto create = document->get_Create();
    // Heights are in feet: 3000 / 304.8 is about 9.84, that is 3 metres.
    create->NewLevel(system == DisplayUnit::METRIC ? 3000 / 304.8 : 10);
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<DB::Level>()) {
      const String name = e->get_Name();
      // Level 1 gets only a ceiling plan here, other levels get both.
      if (name != "Level 1") create->NewViewPlan(name, as<DB::Level>(e), ViewPlanType::FloorPlan);
      create->NewViewPlan(name, as<DB::Level>(e), ViewPlanType::CeilingPlan);
    }
    Ref<Family> loaded;
    const auto load = [&](const std::string& name) {
      document->LoadFamily(folder + name + ".tarsilf", New<AsDrawn>(), loaded);
    };
    for (const Programs* programs : families)
      for (const Program& p : *programs) load(p.name);
    for (const Tag& tag : allTags()) load(tag.name);
    // These look up families by name and throw if one they require is missing, so they come after
    // all loading.
    chooseFittings(document);
    chooseForStructure(document);
    chooseProfiles(document);
  });
  save(document, folder + "Default.tarsilt");
}

int main(int, char** arguments) {
  // Outside the try, so that the handler can still read it.
  std::string at;
  try {
    eng::TarsilApplication host;
    apiInitialise();
    const auto application = ApplicationServices::Application::of(host);
    for (const DisplayUnit system : {DisplayUnit::IMPERIAL, DisplayUnit::METRIC}) {
      const std::string folder = std::string(arguments[1]) +
                                 (system == DisplayUnit::IMPERIAL ? "/imperial/" : "/metric/");
      // Each run erases what the folder held, so nothing made by hand may be kept there.
      std::filesystem::remove_all(folder);
      std::filesystem::create_directories(folder);
      // The order matters: families open templates, and the project loads families and tags. The
      // name goes into at before the work, so an exception is reported with what was being made.
      for (const Template& t : templates) at = t.name, makeTemplate(host, t, folder, system);
      for (const Programs* programs : families)
        for (const Program& p : *programs) at = p.name, makeFamily(application, p, folder);
      for (const Tag& tag : allTags()) at = tag.name, makeTag(host, tag, folder, system);
      at = "Default";
      makeProject(host, folder, system);
    }
    return 0;
  } catch (const std::exception& e) {
    std::cerr << at << ": " << e.what() << '\n';
    return 1;
  }
}
