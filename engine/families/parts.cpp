// Instances of shared families within another one are elements of the building by themselves. They stand where that one
// has them.
#include "engine/document/wholes.h"
#include "engine/families/drawnSymbol.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/paper/scale.h"

namespace Vantrel::Engine {

std::vector<ElementId> FamilyInstance::getPartIds() const {
  std::vector<ElementId> ids;
  for (const FamilyInstance* part : document().users<&FamilyInstance::superId>(id())) ids.push_back(part->id());
  return ids;
}

// Mirrored twice, a placement is none that mirrors.
geo::Trf inMirror(const geo::Trf& t) {
  const auto across = [](geo::Vec v) { return geo::Vec{v.x, -v.y, v.z}; };
  return {across(t.x), -across(t.y), across(t.z), across(t.origin)};
}
static bool isNear(const ParameterValues& own, const ParameterValues& wanted) {
  return std::all_of(wanted->begin(), wanted->end(), [&](const auto& entry) {
    const auto there = own->find(entry.first);
    return there != own->end() && there->second == entry.second;
  });
}

// What a family draws on paper has its size there: in the model, its parts stand as much further away as the view shows
// that smaller. A title block is the sheet, wherever its family has drawn it.
static geo::Trf placeOfPart(const FamilyInstance& whole, const geo::Trf& within) {
  const ElementId category = whole.getCategoryId();
  if (category == BuiltInCategory::OST_TitleBlocks)
    return geo::Trf::move(-extentOf(*whole.getMasterFamilySymbol()).min) * within;
  const geo::Trf trf = whole.getTrf();
  geo::Trf there = trf * within;
  if (!(category == BuiltInCategory::OST_GenericAnnotation)) return there;
  const Element* view = whole.document().find(whole.ownerViewId);
  const geo::Frame paper = view ? view->getPlane().value_or(geo::Frame()) : geo::Frame();
  const geo::Vec aside = trf.vector(within.origin) * scaleOfView(whole.document(), whole.ownerViewId);
  there.origin = trf.origin + paper.x * aside.x + paper.y * aside.y;
  return there;
}

// Families may hold each other ten by ten, or come to hold themselves when one takes the place of another of its name.
static void requireEnd(const FamilyInstance& whole, ElementId familyId, std::size_t parts) {
  constexpr std::size_t kMost = 100'000, kDeepest = 100;
  const ADocument& document = whole.document();
  std::size_t depth = 0;
  for (const auto* above = document.find<FamilyInstance>(whole.superId); above;
       above = document.find<FamilyInstance>(above->superId)) {
    const FamilySymbol* type = above->getMasterFamilySymbol();
    if (type && type->familyId == familyId) throw InvalidOperationException("The family is a part of itself.");
    parts *= above->getPartIds().size();
    if (parts > kMost || ++depth > kDeepest) throw InvalidOperationException("The family has too many parts.");
  }
}

void FamilyInstance::renewParts() const {
  const FamilySymbol* type = getMasterFamilySymbol();
  const Family* family = type ? document().find<Family>(type->familyId) : nullptr;
  const bool wantsParts = family && family->hasSharedParts;
  if (!document().isModifiable() || (!wantsParts && !hasParts)) return;
  if (wantsParts) requireEnd(*this, family->id(), getShape()->parts.size());
  std::vector<const FamilyInstance*> left = document().users<&FamilyInstance::superId>(id());
  for (const SharedPart& p : wantsParts ? getShape()->parts : std::vector<SharedPart>()) {
    const auto at = std::find_if(left.begin(), left.end(), [&](auto* e) { return e->partNumber == p.number; });
    const FamilyInstance& part = at == left.end() ? *document().add<FamilyInstance>() : **at;
    const bool isNew = at == left.end(), mirrors = isMirrored() != p.isMirrored;
    if (!isNew) left.erase(at);
    const geo::Trf there = placeOfPart(*this, isMirrored() ? inMirror(p.trf) : p.trf);
    if (!isNew && part.typeId == p.typeId && part.levelId == levelId && part.ownerViewId == ownerViewId &&
        part.flippedY == mirrors && !part.flippedX && near(geo::toVec(part.position), there.origin) &&
        part.getTrf().isNear(there, geo::kNear) && isNear(part.boundParameters, p.own))
      continue;
    const Edit<FamilyInstance> own = document().edit(part);
    own->superId = id();
    own->partNumber = p.number;
    own->typeId = p.typeId;
    own->levelId = levelId;
    own->ownerViewId = ownerViewId;
    followWhole(part, *this);
    own->workset = workset;
    own->flippedX = false;
    own->flippedY = mirrors;
    own->boundParameters.change([&](auto& values) {
      for (const auto& [id, value] : *p.own) values[id] = value;
    });
    own->placeAt(there);
  }
  std::vector<ElementId> gone;
  for (const FamilyInstance* part : left) gone.push_back(part->id());
  if (!gone.empty()) document().remove(gone);
  if (hasParts != wantsParts) document().edit(*this)->hasParts = wantsParts;
}

}  // namespace Vantrel::Engine
