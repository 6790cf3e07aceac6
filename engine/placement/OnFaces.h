// Implemented by what knows places on the faces of others by how these count, as colours on a floor do. It stays where
// it is and its places go with the faces; but in a mirror faces count the other way.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/document/ChosenIds.h"

namespace Vantrel::Engine {

class OnFaces {
public:
  // Before these go into a mirror, while all still stand.
  static void tellOfMirror(const ADocument& document, const ChosenIds& going, const geo::Trf& by) {
    ChosenIds told;
    for (const ElementId id : going)
      document.elements().eachUser(
          id, &LinkRole::renews, [&](const Element& user) { return dynamic_cast<const OnFaces*>(&user); },
          [&](const Element& user, const Field&) {
            if (told.insert(user.id())) dynamic_cast<const OnFaces&>(user).noteMirror(going, by);
          });
  }
protected:
  ~OnFaces() = default;
  virtual void noteMirror(const ChosenIds& going, const geo::Trf& by) const = 0;
};

}  // namespace Vantrel::Engine
