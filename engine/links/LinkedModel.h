// Other models that a document shows. Each is read once, when somebody first looks, however many links lead to it.
#pragma once
#include "engine/application/TarsilApplication.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

class TxlLinkSymbol;

// A model as its file had it. It never changes: when the file does, another one takes its place.
class LinkedModel : public ReferenceableClass, public ThreadSafeReferenceCount {
  ADocument document_;
  const ADocument::APILimitationSetter still_;
public:
  LinkedModel(IApplication& application, const std::string& path);
  ADocument& document() { return document_; }  // refuses every change
  const std::string& state() const;            // of the file that it was read from
};

class LinkedModels : public Service {                       // all that documents show now
  kvx::map<std::string, WeakPointer<LinkedModel>> models_;  // by their files
public:
  RefPtr<LinkedModel> get(IApplication& application, const std::string& path);  // as its file is now
  std::vector<RefPtr<LinkedModel>> models() const;
  std::vector<ADocument*> documents() const;
};

// What one document shows. Links of linked models belong to it, too: so a file has one state in all of its places. Only
// who looks at a linked model alone asks that one's own.
class Links : public Overview {
  struct Shown {
    RefPtr<LinkedModel> model;  // null: it could not be read
    geo::RepPtr rep;            // in the coordinates of the model, as the next
    geo::Outline extent;
    double places = 0;    // of all elements in it, also through links
    bool isOpen = false;  // its shape is being put together: a link that leads back to it shows nothing
  };
  ADocument& document_;
  const bool isOfLinked_;
  kvx::map<std::string, Shown> shown_;
  Shown& show(const std::string& path);
  const Shown* shapeOf(const TxlLinkSymbol& link);
public:
  explicit Links(ADocument& document);
  ~Links();
  void changed(const Element&) override {}
  void gone(const Element&) override {}
  ADocument* modelOf(const TxlLinkSymbol& link);  // null: there is none, or nobody wants it
  geo::RepPtr getRep(const TxlLinkSymbol& link);  // in the coordinates of the linked model; shared by all its places
  geo::Outline getExtent(const TxlLinkSymbol& link);
  void refresh();                                   // looks at the files again. What cannot be read stays as it was
  void prune(const kvx::set<std::string>& needed);  // forgets all others
};

// Where a reference leads: through links, as far as there are any, to an element of the innermost model.
struct Target {
  const Element* element = nullptr;  // null: it is gone, or its model is not there
  geo::Reference within{};           // the rest of the way
  geo::Trf trf{};                    // from that model to the one where the way begins
};
Target follow(const ADocument& document, const geo::Reference& way);
geo::StableIds stableIds(const ADocument& document);  // for texts of references: lasting names, in each model its own

}  // namespace Vantrel::Engine
