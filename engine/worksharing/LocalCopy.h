// A document that follows a central model: what it knows of that, and how both are brought together.
#pragma once
#include "engine/application/TarsilApplication.h"
#include "runtime/enumerations/Documents.h"
#include "runtime/WorksetId.h"

namespace Vantrel::Engine {

using Tarsil::DB::CheckoutStatus, Tarsil::DB::ModelUpdatesStatus;

struct KnownElement {  // what the central model said when both were last brought together
  int id = 0;          // also of one that is gone here
  std::uint64_t content = 0;
  static constexpr auto members() { return std::tuple(&KnownElement::id, &KnownElement::content); }
};

struct CentralState;

class LocalCopy : public ElementClass<LocalCopy, InternalElement> {  // one in each local copy, none in other documents
  mutable std::string latest_;  // the state, also after the undo of what has changed other fields
public:
  FIELD(std::string, central, {}, Concerns::Nobody);
  FIELD(int, version, 0, Concerns::Nobody);
  FIELD(Shared<Arr<KnownElement>>, known, {}, Concerns::Nobody);  // ascending
  // The same without what is brought together place by place, as the members of a group. Of those alone that have any.
  FIELD(Shared<Arr<KnownElement>>, knownApart, {}, Concerns::Nobody);
  FIELD(std::string, classes, {}, Concerns::Nobody);  // as they were then: other fields, other contents
  FIELD(int, activeWorkset, 0, Concerns::Nobody);     // for what is made here
  FIELD(kvx::set<ElementId>, closedWorksets, {}, {Link::Remarks, Concerns::Nobody});  // which nobody wants to see here

  FIELD(std::string, origin, {}, Concerns::Nobody);  // the name of that central model, which no other has
  FIELD(std::string, state, {}, Concerns::Nobody);   // in which it was known last: see engine/documentFile/History.h

  static const LocalCopy* of(const ADocument& document) { return document.only<LocalCopy>(); }  // null: it follows none
  bool staysBehind() const override { return true; }
  Needed getNeeded() const override { return Needed::Always; }
  void regenerate(ADocument& document) const override;  // from now on, new elements get ids that nobody else can have
  void know(const std::string& state) const;            // whatever becomes of the open transaction
};

// What each user has for himself: the others neither get it nor change it. It is what stays behind in new documents.
bool isPersonal(const Element& e);
bool isThereOnce(const ARuntimeClass& c);  // settings of which a document has one

// Makes the document a local copy of a new central model at that path. It may have one already, but not one with which
// it could go on.
Err share(ADocument& document, const std::string& central);
// Central models are never open themselves. The document has just read one, which was in that state, and follows it.
// Until it is detached from that file, it finds what lies beside that.
void beginLocalCopy(ADocument& document, const CentralState& central);

// Takes over what others have done, gives them what was done here, and forgets what could be undone: all of it, or
// nothing where it fails. What others have changed, too, or own, stays as it is there: gives the elements whose changes
// here are lost by that, and tells the user. What fails afterwards, as saving his own file, he is told, too.
struct Synchronised {
  Err err;
  std::vector<ElementId> lost;
};
Synchronised synchronize(ADocument& document, const PartitionsSTCOptions& options, const std::string& comments = {});

CheckoutStatus getCheckoutStatus(const ADocument& document, ElementId id, std::string* owner = nullptr);
ModelUpdatesStatus getModelUpdatesStatus(const ADocument& document, ElementId id);
struct WorksharingTooltipInfo {
  std::string owner, creator, lastChangedBy;
  std::vector<std::string> requesters;
};
WorksharingTooltipInfo getWorksharingTooltipInfo(const ADocument& document, ElementId id);

// Takes from a colleague who has left what he owned. Gives the number of elements. What he has changed and the others
// do not know yet is his still, and counts when he synchronises as long as nobody else has changed the same.
int releaseElementsOf(const ADocument& document, const std::string& user);

// Borrows what the open transaction has changed, and warns where others own it or have changed it meanwhile.
void checkOwnership(ADocument& document);

// New elements belong to the active workset.
Tarsil::DB::WorksetId getActiveWorksetId(const ADocument& document);
void sortIntoWorkset(const ADocument& document, Element& made);
// Makes that workset the active one, and makes it before if there is none.
void workIn(ADocument& document, const std::string& worksetName);
// Views show nothing of a closed workset, to this user alone.
bool isWorksetOpen(const ADocument& document, Tarsil::DB::WorksetId id);
void openWorkset(ADocument& document, const std::string& worksetName, bool open);

}  // namespace Vantrel::Engine
