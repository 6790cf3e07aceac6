// Who gives elements their lasting names: see ElementBasis.
#pragma once
#include <vector>
#include "engine/elements/ElementBasis.h"

namespace Vantrel::Engine {

// The time from one opening of a document to the next. Its elements are those from its first id on.
struct Episode {
  Tarsil::Guid guid;
  int firstId;
};

class LastingNames {
  std::vector<Episode> episodes_{};  // by their first ids
  bool isWithinOne_ = false;
public:
  // Names the document for good, also in its file and in copies of that.
  Tarsil::Guid document = Tarsil::Guid::NewGuid();
  ElementBasis of(Tarsil::DB::ElementId id) const;  // also of an element that is gone
  void made(Tarsil::DB::ElementId id);              // a new element; the first one begins an episode
  void endEpisode() { isWithinOne_ = false; }       // what comes next has ids elsewhere, or is of another time
  const std::vector<Episode>& episodes() const { return episodes_; }
  void setEpisodes(std::vector<Episode> all) { episodes_ = std::move(all); }
};

}  // namespace Vantrel::Engine
