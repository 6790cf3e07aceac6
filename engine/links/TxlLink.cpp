/*
 * Keeps the links of a document in line with the files they lead to. Types hold the file and what
 * was last known of its model; instances place the shape that Links supplies. reloadLinks does the
 * main work: it looks at the files again, adds or removes types for links within links, notes new
 * states, and cuts references that led into a replaced model. bringLinksUpToDate wraps it in a
 * transaction when something differs.
 */
#include "engine/links/TxlLink.h"
#include <filesystem>
#include "engine/document/FailureMessage.h"
#include "engine/document/names.h"
#include "engine/document/UndoScope.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/elements/fieldTypes.h"
#include "engine/files/ImportFileData.h"
#include "engine/links/LinkedModel.h"

namespace Vantrel::Engine {

namespace fs = std::filesystem;

ElementId TxlLinkSymbol::create(ADocument& document, const std::string& path, AttachmentType type) {
  // Brings a path to one spelling, /a/../b/x to /b/x, since it is compared with the document's own
  // path as text.
  const std::string file = fs::absolute(path).lexically_normal();
  DocumentFile::requireReadable(file);
  if (file == document.getPathName()) throw ArgumentException("A model cannot be linked into itself.", "path");
  const auto link = document.add<TxlLinkSymbol>();
  link->file = referTo(file, ExternalFileReferenceType::TarsilLink, document.getPathName());
  link->attachmentType = type;
  link->name = fs::path(file).filename();
  makeNameUnique(*link);
  // Comes last, as it reads the file through the link just set up, fills in state and modelId, and
  // adds the links within.
  reloadLinks(document);
  return link->id();
}

FieldSet TxlLinkSymbol::getShown() const {
  return isNestedLink() ? kAllFields : getRuntimeClass().bitOf(&Self::modelId) | getRuntimeClass().bitOf(&Self::state);
}

ElementId TxlLinkSymbol::getRootId() const {
  const TxlLinkSymbol* root = this;
  kvx::set<ElementId> met;  // a file may lead in a circle
  while (const auto* parent = document().find<TxlLinkSymbol>(root->parentId)) {
    // A circle ends at the first type met twice; which one that is depends on where the walk
    // began.
    if (!met.insert(root->id()).second) break;
    root = parent;
  }
  return root->id();
}
kvx::set<ElementId> TxlLinkSymbol::getChildIds() const {
  kvx::set<ElementId> ids;
  for (const TxlLinkSymbol* child : document().users<&TxlLinkSymbol::parentId>(id())) ids.insert(child->id());
  return ids;
}

std::string TxlLinkSymbol::getAbsolutePath() const { return findOutsideFile(file, document().getPathName()); }
ADocument* TxlLinkSymbol::getModel() const { return document().overview<Links>().modelOf(*this); }

// --- instances

ElementId TxlLinkInstance::create(ADocument& document, ElementId typeId, const geo::Trf& trf) {
  const TxlLinkSymbol& type = document.at<TxlLinkSymbol>(typeId);
  if (type.isNestedLink()) throw ArgumentException("This link belongs to a linked model.", "typeId");
  const auto made = document.add<TxlLinkInstance>();
  made->typeId = typeId;
  made->trf = trf;
  return made->id();
}

geo::RepPtr TxlLinkInstance::getGeometry() const {
  const TxlLinkSymbol* symbol = getSymbol();
  const geo::RepPtr rep = symbol ? document().overview<Links>().getRep(*symbol) : nullptr;
  if (!rep) return nullptr;
  // The shape is shared by all instances; what is made here is a single node that places it.
  return std::make_shared<const geo::Rep>(geo::Rep{{{geo::Instance{{}, typeId, trf, rep}}}});
}
geo::Extent TxlLinkInstance::getExtent() const {
  const TxlLinkSymbol* symbol = getSymbol();
  const geo::Outline within = symbol ? document().overview<Links>().getExtent(*symbol) : geo::Outline();
  return {geo::BoundedSpace{trf, within.min, within.max}.outline(), false};
}

// --- links in line with their files

// Links of linked models stand in this one as types, under the link through which they came. Each file is opened out
// where it is met first: so links that lead back end, and so do those that double from one model to the next.
static void showNested(ADocument& document, kvx::set<std::string>& needed) {
  std::vector<ElementId> open;
  document.each<TxlLinkSymbol>([&](const TxlLinkSymbol& e) {
    if (!e.isNestedLink()) open.push_back(e.id());
  });
  // The document's own file counts as met, so a link that leads back to it is not opened out.
  needed.insert(document.getPathName());
  std::vector<ElementId> gone;
  // open grows during the walk, so it goes by index. The document's own links come first, then
  // those found in their models.
  for (std::size_t i = 0; i < open.size(); ++i) {
    const TxlLinkSymbol& link = document.at<TxlLinkSymbol>(open[i]);
    kvx::map<std::string, ElementId> known;
    kvx::set<std::string> shown;
    for (const ElementId child : link.getChildIds()) known[document.at<TxlLinkSymbol>(child).getAbsolutePath()] = child;
    // wanted is asked first, so that an unwanted link does not use up the path. If B and C both
    // link D, each gets a type for D, but D's own links stand under the one met first.
    const bool isFirst = link.file.wanted && needed.insert(link.getAbsolutePath()).second;
    if (const ADocument* model = isFirst ? link.getModel() : nullptr)
      model->each<TxlLinkSymbol>([&](const TxlLinkSymbol& inner) {
        // Nested types of the other model are passed over, as the walk reaches their files by
        // itself.
        if (inner.isNestedLink() || inner.attachmentType == AttachmentType::Overlay) return;
        const std::string path = inner.getAbsolutePath();
        if (!shown.insert(path).second) return;
        ElementId& child = known[path];
        if (child == ElementId()) {
          const auto made = document.add<TxlLinkSymbol>();
          made->name = inner.name;
          made->parentId = link.id();
          made->file.pathType = PathType::Absolute;
          made->file.path = path;
          child = made->id();
        }
        if (const auto& now = document.at<TxlLinkSymbol>(child); now.file.wanted != inner.file.wanted)
          document.edit(now)->file.wanted = inner.file.wanted;
        // Emptying the entry marks the child as still there. What is left in known has no
        // counterpart any more and goes.
        open.push_back(std::exchange(child, ElementId()));
      });
    for (const auto& [path, child] : known)
      if (!(child == ElementId())) gone.push_back(child);
  }
  document.remove(gone);
}

// Whoever refers to an element of a linked model does so by its number there. In another model that is another element:
// so the way leads nowhere from now on. The files hold other models than before.
static void forgetWaysInto(ADocument& document, const kvx::set<std::string>& files) {
  if (files.empty()) return;
  struct Lost {
    const Element* user;
    const Field* field;
    std::size_t step;
  };
  // Collected first and changed afterwards, so no element is edited while the walk over them runs.
  std::vector<Lost> lost;
  const auto wayOf = [](const Element& e, const Field& f) -> const geo::Reference* {
    return f.type == &fieldType<geo::Reference>() ? static_cast<const geo::Reference*>(f.of(e)) : nullptr;
  };
  document.each<TxlLinkInstance>([&](const TxlLinkInstance& link) {
    document.elements().eachUser(link.id(), [&](const Element& user, const Field& f) {
      const geo::Reference* way = wayOf(user, f);
      const auto* through = &link;
      // path[0] is the link in this document, path[step] an element of the model to which through
      // leads. For {L, M, wall}, with M leading to a replaced file, the walk stops at step 2.
      for (std::size_t step = 1; way && through && step < way->path.size(); ++step) {
        const TxlLinkSymbol* symbol = through->getSymbol();
        if (!symbol) return;
        if (files.find(symbol->getAbsolutePath()) != files.end()) return lost.push_back({&user, &f, step});
        const ADocument* model = document.overview<Links>().modelOf(*symbol);
        through = model ? model->find<TxlLinkInstance>(way->path[step]) : nullptr;
      }
    });
  });
  std::vector<ElementId> links;
  for (const Lost& l : lost) {
    // The way is looked up again in the element that edit returns, as that is the one to change.
    auto& way = const_cast<geo::Reference&>(*wayOf(*document.edit(*l.user), *l.field));
    links.push_back(way.path[0]);
    // With step 2, {L, M, wall} becomes {L, M, none}: the links stay, and an empty id takes the
    // place of the element.
    way.path.resize(l.step);
    way.path.emplace_back();
    way.name.reset();
  }
  if (!links.empty())
    document.postFailure(
        FailureMessage(BuiltInFailures::LinkFailures::LinkInstanceNeedsReconcile).setFailingElements(links));
}

bool reloadLinks(ADocument& document) {
  Links& links = document.overview<Links>();
  const std::size_t before = document.position();
  // The order counts: showNested needs the new models, and prune needs the paths that showNested
  // gathers.
  links.refresh();
  kvx::set<std::string> needed;
  showNested(document, needed);
  links.prune(needed);
  kvx::set<std::string> others;
  document.each<TxlLinkSymbol>([&](const TxlLinkSymbol& link) {
    const ADocument* model = link.getModel();
    const std::string now = model ? DocumentFile::stateOf(*model) : std::string();
    const std::string path = link.getAbsolutePath();
    if (now != link.state) document.edit(link)->state = now;
    // A model that cannot be read leaves modelId alone. So when a file is away for a while and
    // comes back as the same model, references into it stay.
    if (model && !(model->identity() == link.modelId)) {
      // Without an earlier identity the model is seen for the first time and replaces none, so no
      // way has to be cut.
      if (!link.modelId.isEmpty()) others.insert(path);
      document.edit(link)->modelId = model->identity();
    }
    if (model && path != link.file.found) document.edit(link)->file.found = path;
  });
  forgetWaysInto(document, others);
  return document.position() != before;
}

void bringLinksUpToDate(ADocument& document) {
  bool differ = false;
  document.each<TxlLinkSymbol>([&](const TxlLinkSymbol& link) {
    const std::string path = link.getAbsolutePath();
    // Links that nobody wants do not count, so they alone cause no transaction.
    differ |= link.file.wanted && (path != link.file.found || link.state != DocumentFile::stateOf(path));
  });
  if (!differ) return;
  Transaction t(document, "Reload links");
  t.start();
  reloadLinks(document);
  t.commit();
}

}  // namespace Vantrel::Engine
