// Instances of shared families within another one are elements of the building by themselves. They stand where that one
// has them.
#include "engine/document/wholes.h"
#include "engine/families/drawnSymbol.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/paper/scale.h"
#include "engine/parameters/parameters.h"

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
PartPlace PartPlace::transformed(const geo::Trf& by) const {
  PartPlace there = *this;
  there.trf = by * trf;
  if (by.mirrors()) there.trf.y = -there.trf.y, there.isMirrored = !isMirrored;
  if (line) there.line = line->transformed(by);
  for (geo::Frame& f : there.points) f = {by.point(f.origin), by.vector(f.x), by.vector(f.y)};
  return there;
}
bool PartPlace::isNear(const PartPlace& o) const {
  if (kind != o.kind || isMirrored != o.isMirrored || bool(line) != bool(o.line)) return false;
  if (!points.empty())  // they say how it is turned
    return std::ranges::equal(points, o.points, [](const geo::Frame& a, const geo::Frame& b) {
      return near(a.origin, b.origin) && near(a.x, b.x) && near(a.y, b.y);
    });
  const auto middle = [](const geo::Curve& c) { return c.at((c.start() + c.end()) / 2).point; };
  return near(trf.origin, o.trf.origin) && trf.isNear(o.trf, geo::kNear) &&
         (!line || (near(line->from(), o.line->from()) && near(line->to(), o.line->to()) &&
                    near(middle(*line), middle(*o.line))));
}

// What reaches along a line and is turned round begins at its other end.
PartPlace FamilyInstance::getPlaceAsPart() const {
  PartPlace place{&classOf<FamilyInstance>(), getTrf(), isMirrored()};
  if (driver) place.line = flippedX ? driver->reversed() : *driver;
  return place;
}
void FamilyInstance::takePlace(const PartPlace& place) {
  driver = place.line;
  if (driver && near(unit(driver->to() - driver->from()), place.trf.z, geo::kNear))
    structuralType = StructuralType::Column;  // nothing else stands up along its line
  flippedX = false;
  flippedY = place.isMirrored;
  placeAt(place.trf);
}

static bool isNear(const ParameterValues& own, const ParameterValues& wanted) {
  return std::all_of(wanted->begin(), wanted->end(), [&](const auto& entry) {
    const auto there = own->find(entry.first);
    return there != own->end() && almostEqual(there->second, entry.second);
  });
}

// What a family draws on paper has its size there: in the model, its parts stand as much further away as the view shows
// that smaller. A title block is the sheet, wherever its family has drawn it.
static PartPlace placeOfPart(const FamilyInstance& whole, const PartPlace& within) {
  const ElementId category = whole.getCategoryId();
  const geo::Trf mirror{{1, 0, 0}, {0, whole.isMirrored() ? -1.0 : 1.0, 0}, {0, 0, 1}, {}};
  if (category == BuiltInCategory::OST_TitleBlocks)
    return within.transformed(geo::Trf::move(-extentOf(*whole.getMasterFamilySymbol()).min) * mirror);
  const geo::Trf trf = whole.getTrf() * mirror;
  PartPlace there = within.transformed(trf);
  if (!(category == BuiltInCategory::OST_GenericAnnotation)) return there;
  const Element* view = whole.document().find(whole.ownerViewId);
  const geo::Frame paper = view ? view->getPlane().value_or(geo::Frame()) : geo::Frame();
  const geo::Vec aside = trf.vector(within.trf.origin) * scaleOfView(whole.document(), whole.ownerViewId);
  there.trf.origin = trf.origin + paper.x * aside.x + paper.y * aside.y;
  return there;
}

// Families may hold each other ten by ten, or come to hold themselves when one takes the place of another of its name.
static void requireEnd(const FamilyInstance& whole, ElementId familyId, std::size_t parts) {
  constexpr std::size_t kMost = 50'000, kDeepest = 100;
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
  const SymbolShapePtr shape = wantsParts ? getShape() : nullptr;
  const std::span<const SharedPart> wanted = shape ? std::span<const SharedPart>(shape->parts)
                                                   : std::span<const SharedPart>();
  if (wantsParts) requireEnd(*this, family->id(), wanted.size());
  std::vector<const FamilyInstance*> left = document().users<&FamilyInstance::superId>(id());
  for (const SharedPart& p : wanted) {
    const auto at = std::find_if(left.begin(), left.end(), [&](auto* e) {
      return e->partNumber == p.number && &e->getRuntimeClass() == p.place.kind;
    });
    const bool isNew = at == left.end();
    const auto& part = static_cast<const FamilyInstance&>(isNew ? *document().add(*p.place.kind)
                                                                : static_cast<const Element&>(**at));
    if (!isNew) left.erase(at);
    const PartPlace there = placeOfPart(*this, p.place);
    const bool isThere = there.line || near(geo::toVec(part.position), there.trf.origin);  // even before it is renewed
    if (!isNew && isThere && part.typeId == p.typeId && part.levelId == levelId && part.ownerViewId == ownerViewId &&
        part.getPlaceAsPart().isNear(there) && isNear(part.boundParameters, p.own))
      continue;
    const Edit<FamilyInstance> own = document().edit(part);
    own->superId = id();
    own->partNumber = p.number;
    own->typeId = p.typeId;
    own->levelId = levelId;
    own->ownerViewId = ownerViewId;
    followWhole(part, *this);
    own->workset = workset;
    own->boundParameters.change([&](auto& values) {
      for (const auto& [id, value] : *p.own) values[id] = value;
    });
    own->takePlace(there);
  }
  std::vector<ElementId> gone;
  for (const FamilyInstance* part : left) gone.push_back(part->id());
  if (!gone.empty()) document().remove(gone);
  if (hasParts != wantsParts) document().edit(*this)->hasParts = wantsParts;
}

}  // namespace Vantrel::Engine
