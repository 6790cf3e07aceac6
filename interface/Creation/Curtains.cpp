// Curtain systems.
#include "engine/curtains/CurtaSystem.h"
#include "engine/curtains/gridFaces.h"
#include "interface/core/elements.h"
#include "interface/Creation/Document.h"
#include "interface/DB/curtains/CurtainSystem.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/solids/Face.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;

// Builds curtain systems on faces, either one system from an array of faces or one per owning
// element from an array of references. Both overloads pass their input through requireFaces, which
// uses isGone to refuse a type that no longer stands for an element. They then collect engine
// references and create the systems only after the last face has been looked at.
static bool isGone(const Ref<DB::CurtainSystemType>& type) {
  try {
    return engine(type).id() == DB::ElementId();
  } catch (const InvalidObjectException&) { return true; }
}

// faces is a template parameter because the two overloads pass different arrays. Null is tested
// before get_IsEmpty, and isGone before requireIn, so a type that is gone is reported as invalid
// and not as foreign.
static void requireFaces(eng::ADocument& here, const auto& faces, const Ref<DB::CurtainSystemType>& type) {
  if (!faces || !type || faces->get_IsEmpty()) throw ArgumentNullException("");
  if (isGone(type)) throw ArgumentException("The input CurtainSystem type is invalid!", "");
  requireIn(here, type, "curtainSystemType");
}

Ref<DB::CurtainSystem> Document::NewCurtainSystem(const Ref<DB::FaceArray>& faces,
                                                  const Ref<DB::CurtainSystemType>& curtainSystemType) {
  return call([&] {
    eng::ADocument& here = engine(getDocument());
    requireFaces(here, faces, curtainSystemType);
    std::vector<eng::geo::Reference> all;
    for (const Ref<DB::Face>& face : *faces) {
      // A null face and a face without a reference end in the same exception. One such face
      // refuses the whole call, where the other overload skips null items.
      const Ref<DB::Reference> reference = face ? face->get_Reference() : nullptr;
      if (!reference) throw InvalidOperationException("");
      all.push_back(reference->usedIn(here, "faces"));
    }
    return create<DB::CurtainSystem>(
        here, "", [&](eng::ADocument& d) { return eng::CurtaSystem::create(d, engine(curtainSystemType), all); });
  });
}

// One for each element that the faces belong to. What is no face of a mass or of a generic model is passed over.
Ref<DB::ElementSet> Document::NewCurtainSystem(const Ref<DB::ReferenceArray>& faces,
                                               const Ref<DB::CurtainSystemType>& curtainSystemType) {
  return call([&] {
    eng::ADocument& here = engine(getDocument());
    requireFaces(here, faces, curtainSystemType);
    // Grouping by owner decides how many systems arise: five suitable faces, three on one mass and
    // two on another, give two systems. The map also puts them in the order of the owners' ids,
    // not in that of the input.
    std::map<DB::ElementId, std::vector<eng::geo::Reference>> owners;
    for (const Ref<DB::Reference>& r : *faces) {
      if (!r) continue;
      const eng::geo::Reference& face = r->usedIn(here, "faces");
      // With an empty path or an element that is not found, owner stays null and category becomes
      // the default id. Neither category matches that, so owner is not dereferenced further down.
      const eng::Element* owner = face.path.empty() ? nullptr : here.find(face.path[0]);
      const DB::ElementId category = owner ? owner->getCategoryId() : DB::ElementId();
      const bool suits = category == DB::BuiltInCategory::OST_GenericModel || category == DB::BuiltInCategory::OST_Mass;
      if (suits && eng::canHaveGrid(here, face)) owners[owner->id()].push_back(face);
    }
    std::vector<DB::ElementId> made;
    // All systems are made in one change. If no face was suitable, the loop does nothing and the
    // returned set is empty.
    change(here, [&] {
      for (const auto& [owner, own] : owners)
        made.push_back(eng::CurtaSystem::create(here, engine(curtainSystemType), own));
    });
    return list<DB::ElementSet, DB::Element>(here, made);
  });
}

}  // namespace Vantrel::Tarsil::Creation
