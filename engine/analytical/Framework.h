// Where beams, braces and columns meet for the analysis. Ends look for who bears them, and move there. All of that is
// worked out when somebody asks, and kept until something near changes.
#pragma once
#include <unordered_map>
#include "engine/analytical/AnalyticalModel.h"
#include "engine/document/ADocument.h"
#include "engine/document/Holder.h"
#include "engine/geometry/SpaceGrid.h"
#include "engine/options/Stay.h"

namespace Vantrel::Engine {

// How far an end may miss what bears it.
struct AnalyticalReach {
  double across = 1, up = 1;
  static AnalyticalReach in(const ADocument& document);
  bool operator==(const AnalyticalReach&) const = default;
};

struct Stance {
  struct End {
    ElementId bearerId{};   // invalid: nobody bears it
    geo::Vec at{};          // where that lies
    bool isLinked = false;  // the member keeps its line, and a rigid link leads there
  };
  geo::Curve line;
  std::array<End, 2> ends;
  bool isVoid = false;    // both ends would lie in one point: they stay where they are
  bool isInRing = false;  // it bears one of those that bear it
};

class Framework final : public Holder {
public:
  explicit Framework(ADocument& document);
  static void beginIn(ADocument& document);  // from now on, what bears gets its model; not in families
  void changed(const Element& e) override { note(e); }
  void gone(const Element& e) override { note(e); }
  void eachReshaped(FunctionRef<void(ElementId)> f) override;
  std::vector<ElementId> hold(bool again) override;  // gives each element that bears its model

  ADocument& document() const { return document_; }
  const Stance* find(ElementId member);                  // null: it has no line now
  std::vector<ElementId> findBorneBy(ElementId bearer);  // those whose ends lie on it, ascending
  // Members, walls and foundations whose boxes reach there, each with its line by itself; some more.
  void eachNear(const geo::Outline& box, FunctionRef<void(ElementId, const Bone&)> f);

private:
  struct Lock {  // to which an end was pushed by hand
    ElementId elementId;
    int end;
  };
  struct Member {
    ElementId id;
    Bone bone;  // as hands and projections have it
    geo::Outline box;
    Stay stay;
    bool isOn = true;  // it bears others
    AnalyticalRigidLinksOption links{};
    std::array<std::array<bool, 3>, 2> free{};  // along which axes each end moves to who bears it
    std::array<std::optional<Lock>, 2> locks{};
    bool isSame(const Member& o) const;

    // Worked out when somebody asks
    bool isKnown = false, isOpen = false;
    std::array<std::optional<int>, 2> strong{};  // bears the end, and does not merely end beside it; -1: nobody
    std::array<int, 2> bearers{-1, -1};
    std::vector<int> leaning{};  // whose stances follow from this one's
    int order = 0, lowest = 0;
    Stance stance{};
  };
  struct Candidate;

  void note(const Element& e);
  void readNotes();
  std::optional<Member> read(const Element& e) const;
  void put(const Element& e);
  void takeOut(ElementId id);
  void disturb(const geo::Outline& box);
  void forget(int number);
  void noteReshaped(ElementId id);
  int numberOf(ElementId id) const;

  std::optional<Candidate> look(const Member& from, int end, int number) const;
  bool lapsOver(int number, int other) const;
  int findStrong(int number, int end);
  int findBearer(int number, int end);
  void settle(int first);
  void stand(int number, int component);
  geo::Vec placeOn(const Member& bearer, const geo::Curve& line, const Member& borne, int end) const;
  double findTop(int number, double top);

  ADocument& document_;
  AnalyticalReach reach_;
  std::vector<Member> members_;
  std::vector<int> free_;                 // numbers that nobody has
  std::unordered_map<int, int> numbers_;  // by the ids of elements
  geo::SpaceGrid grid_;
  bool isRead_ = false;
  bool wasAsked_ = false;  // since all were read: something is known
  std::vector<ElementId> notes_;
  ADocument::Heard heard_;
  std::vector<ElementId> fresh_;     // may lack a model
  std::vector<ElementId> reshaped_;  // since somebody asked
  bool tellsReshaped_ = false;
};

}  // namespace Vantrel::Engine
