/*
 * Reads linked models and puts together what a document shows of them. LinkedModels finds a model
 * by its path but holds it weakly, so it lives as long as somebody else, such as the Links of a
 * document, keeps it. Links builds one shape per file on first demand and goes through the links
 * inside in the same way. When a file has changed, refresh must run before the new model and its
 * shapes are seen. follow and stableIds walk the same links for references.
 */
#include "engine/links/LinkedModel.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/elements/shapes.h"
#include "engine/links/TxlLink.h"

namespace Vantrel::Engine {

// --- models

LinkedModel::LinkedModel(IApplication& application, const std::string& path)
    : document_(application),
      still_(document_, ADocument::Changing | ADocument::Saving | ADocument::Closing) {
  // The limits in still_ are set by now: members are made before the body runs, document_ first.
  DocumentFile::openOwn(document_, path);
}
const std::string& LinkedModel::state() const { return DocumentFile::stateOf(document_); }

RefPtr<LinkedModel> LinkedModels::get(IApplication& application, const std::string& path) {
  WeakPointer<LinkedModel>& place = models_[path];
  // A model whose file has changed since is not given out again. Documents that hold it keep it
  // until their own refresh.
  if (LinkedModel* known = place.ptr(); known && known->state() == DocumentFile::stateOf(path)) return RefPtr(known);
  RefPtr<LinkedModel> model(new LinkedModel(application, path));
  place = WeakPointer(model.ptr());
  return model;
}

std::vector<RefPtr<LinkedModel>> LinkedModels::models() const {
  std::vector<RefPtr<LinkedModel>> all;
  for (const auto& [path, model] : models_)
    if (LinkedModel* m = model.ptr()) all.emplace_back(m);
  return all;
}
std::vector<ADocument*> LinkedModels::documents() const {
  std::vector<ADocument*> all;
  // The pointers own nothing; they hold as long as some document keeps the model.
  for (const RefPtr<LinkedModel>& model : models()) all.push_back(&model->document());
  return all;
}

// --- what one document shows

static RefPtr<LinkedModel> readLinked(IApplication& application, const std::string& path) {
  try {
    return application.service<LinkedModels>().get(application, path);
  } catch (const std::exception& x) {  // whatever it is that lies there: it keeps nobody from the rest
    application.tellUser("The link to " + path + " shows nothing. " + x.what());
    return nullptr;
  }
}

Links::Links(ADocument& document) : document_(document), isOfLinked_(document.isReadOnly() && document.number() == 0) {}

// Two models that link each other, and were looked at alone, would keep each other for good.
Links::~Links() {
  if (isOfLinked_) return;
  // models() holds the models while the loop runs, so pruning one cannot take the next away. A
  // linked model that ends through this has Links of its own, which return at the check above
  // instead of starting another round.
  for (const RefPtr<LinkedModel>& model : document_.application().service<LinkedModels>().models())
    model->document().overview<Links>().prune({});
}

Links::Shown& Links::show(const std::string& path) {
  const auto [place, isNew] = shown_.insert({path, {}});
  // A file that cannot be read leaves null here, so the user is not told again at every look.
  // refresh tries once more.
  if (isNew) place->second.model = readLinked(document_.application(), path);
  return place->second;
}

ADocument* Links::modelOf(const TxlLinkSymbol& link) {
  if (!link.file.wanted) return nullptr;
  LinkedModel* model = show(link.getAbsolutePath()).model.ptr();
  return model ? &model->document() : nullptr;
}

void Links::refresh() {
  bool differ = false;
  for (auto& [path, shown] : shown_) {
    const RefPtr<LinkedModel> now = readLinked(document_.application(), path);
    // get gives back the same object for an unchanged file, so comparing pointers is enough.
    if (!now || now == shown.model) continue;
    shown.model = now;
    differ = true;
  }
  if (differ)  // shapes hold those of links within them
    for (auto& [path, shown] : shown_) shown.rep = nullptr;
}

void Links::prune(const kvx::set<std::string>& needed) {
  for (auto i = shown_.begin(); i != shown_.end();) {
    if (needed.find(i->first) == needed.end()) i = shown_.erase(i);
    else ++i;
  }
}

// Each element is an instance of its own, so that a reference names it. Links that show others several times each
// multiply: whoever walks over all places must come to an end.
const Links::Shown* Links::shapeOf(const TxlLinkSymbol& link) {
  constexpr double kMostPlaces = 50e6;
  const ADocument* model = modelOf(link);
  if (!model) return nullptr;
  // This reference stays in use while links within add entries of their own to shown_, so the map
  // must not move them.
  Shown& shown = show(link.getAbsolutePath());
  if (shown.isOpen) return nullptr;
  if (shown.rep) return &shown;
  // Takes the flag back on every way out, also when something throws.
  const struct Open {
    bool& flag;
    ~Open() { flag = false; }
  } open{shown.isOpen = true};
  const auto rep = std::make_shared<geo::Rep>();
  shown.places = 0;
  shown.extent = {};
  const auto add = [&](const Element& e, const geo::Trf& trf, const geo::RepPtr& shape, const geo::Outline& extent,
                       double places) {
    rep->nodes.push_back({geo::Instance{e.id(), e.typeId, trf, shape}});
    shown.places += places;
    if (extent.isEmpty()) return;
    const geo::Outline placed = geo::BoundedSpace{trf, extent.min, extent.max}.outline();
    shown.extent.add(placed.min);
    shown.extent.add(placed.max);
  };
  model->elements().each([&](const Element& e) {
    const auto* inner = cast<TxlLinkInstance>(&e);
    if (!inner) {
      if (const geo::RepPtr shape = shapeNow(e)) add(e, {}, shape, e.getExtent(), 1);
      return;
    }
    const TxlLinkSymbol* symbol = inner->getSymbol();
    // An overlay shows in the model that links it directly and no further.
    const Shown* within = symbol && symbol->attachmentType != AttachmentType::Overlay ? shapeOf(*symbol) : nullptr;
    // A link that would pass the limit is left out whole, and smaller ones after it may still fit.
    // If a file with 20 million places is linked three times, two are shown: the third would make
    // 60 million.
    if (within && shown.places + within->places <= kMostPlaces)
      add(e, inner->getTrf(), within->rep, within->extent, within->places);
  });
  // Kept once it is complete: if something throws before, the next call begins anew.
  shown.rep = rep;
  return &shown;
}

geo::RepPtr Links::getRep(const TxlLinkSymbol& link) {
  const Shown* shown = shapeOf(link);
  return shown ? shown->rep : nullptr;
}
geo::Outline Links::getExtent(const TxlLinkSymbol& link) {
  const Shown* shown = shapeOf(link);
  return shown ? shown->extent : geo::Outline();
}

// --- references

static Links& linksOf(const ADocument& document) { return const_cast<ADocument&>(document).overview<Links>(); }

Target follow(const ADocument& document, const geo::Reference& way) {
  Target at{way.path.empty() ? nullptr : document.find(way.path[0]), way};
  while (const auto* link = cast<TxlLinkInstance>(at.element)) {
    if (at.within.path.size() == 1) break;  // the link itself is meant
    const TxlLinkSymbol* symbol = link->getSymbol();
    const ADocument* model = symbol ? linksOf(document).modelOf(*symbol) : nullptr;
    // Outer links stand on the left. For the way {A, B, wall}, trf ends as that of A times that of
    // B, and within holds just the wall.
    at.trf = at.trf * link->getTrf();
    at.within.path.erase(at.within.path.begin());
    at.element = model ? model->find(at.within.path[0]) : nullptr;
  }
  return at;
}

static geo::StableIds stableIds(Links& links, const ADocument& model) {
  // The functions keep references to links and model, so both must outlive them. An inner model is
  // opened when its link is asked for, so links in a circle do not recurse for good.
  return {[&model = model](ElementId id) { return model.getTimeInvariantId(id).toString(); },
          [&model = model](std::string_view text) -> std::optional<ElementId> {
            const auto name = ElementBasis::fromString(text);
            const ElementId id = name ? model.currentId(*name) : ElementId();
            return id == ElementId() ? std::nullopt : std::optional(id);
          },
          [&links = links, &model = model](ElementId id) {
            const auto* link = model.find<TxlLinkInstance>(id);
            const TxlLinkSymbol* symbol = link ? link->getSymbol() : nullptr;
            const ADocument* inner = symbol ? links.modelOf(*symbol) : nullptr;
            return inner ? stableIds(links, *inner) : geo::StableIds();
          }};
}
geo::StableIds stableIds(const ADocument& document) { return stableIds(linksOf(document), document); }

}  // namespace Vantrel::Engine
