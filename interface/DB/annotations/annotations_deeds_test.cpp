// What can be done to symbols on drawings.
#include "engine/families/Family.h"
#include "interface/DB/annotations/AnnotationSymbol.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Makes a family with one symbol in the engine's model, places it once and gives it a leader, so
// that there is one to remove.
static void addAnnotations(Doer& d) {
  eng::ADocument& model = d.document->native();
  const auto family = model.add<eng::Family>();
  family->category = BuiltInCategory::OST_GenericAnnotation;
  family->name = d.newName();
  const auto symbol = model.add<eng::FamilySymbol>();
  symbol->familyId = family->id();
  symbol->name = family->name;
  // Fetched through the document to get its interface class, which follows from the category set
  // above.
  const auto arrow = as<AnnotationSymbolType>(d.document->get_Element(symbol->id()));
  d.create()->NewAnnotationSymbol(d.plot(), arrow, d.one<ViewPlan>())->addLeader();
  // A second type, so that a symbol has another one to change to.
  arrow->Duplicate(d.newName());
}

static const Deed toAnnotations[] = {
    {"NewAnnotationSymbol",
     [](Doer& d) {
       const auto type = d.one<AnnotationSymbolType>();
       // A plan, because annotation symbols need a flat view and a 3D view is refused.
       const auto view = d.one<ViewPlan>();
       d.create()->NewAnnotationSymbol(d.point(), type, view);
     }},
    {"AnnotationSymbol.AnnotationSymbolType",
     [](Doer& d) {
       const auto symbol = d.one<AnnotationSymbol>();
       symbol->set_AnnotationSymbolType(d.one<AnnotationSymbolType>());
     }},
    {"AnnotationSymbol.addLeader", [](Doer& d) { d.one<AnnotationSymbol>()->addLeader(); }},
    {"AnnotationSymbol.removeLeader", [](Doer& d) { d.one<AnnotationSymbol>()->removeLeader(); }},
};
static const Subject annotations("Annotations", addAnnotations, toAnnotations);
