// Where results lie in the model, as it is now. Faces are laid out once, and values spread over them once for all
// measurements, as long as the shape is the same: that is most of the work of a picture.
#pragma once
#include <map>
#include "engine/document/Holder.h"
#include "engine/results/SpatialFieldManager.h"
#include "engine/results/Spread.h"

namespace Vantrel::Engine {

struct ResultGround {  // of one primitive; neither: its points stand free, or what it lay on has another shape now
  std::optional<geo::Curve> curve{};
  std::shared_ptr<const ResultFace> face{};
};
struct ResultPoint {
  geo::Vec at;
  geo::Vec out{0, 0, 1};  // of the face
  geo::Vec2 on{};         // in feet along the face; along the curve in u
};

class ResultPlaces : public Holder {
public:
  explicit ResultPlaces(ADocument& document)
      : Holder(Turn::ResultPlaces, classOf<SpatialFieldManager>()),
        document_(document) {}
  void changed(const Element&) override {}
  void gone(const Element& manager) override;

  // What lies on these will be mirrored with them: it finds its places anew when they have gone.
  void noteMirror(const SpatialFieldManager& manager, const ChosenIds& going, const geo::Trf& by);
  std::vector<ElementId> hold(bool again) override;

  // None: nothing is there any more.
  std::optional<ResultGround> groundOf(const SpatialFieldManager& manager, int primitive);
  static std::vector<ResultPoint> pointsOf(const Samples& samples, const ResultGround& ground);
  std::shared_ptr<const Spread> spreadOf(const SpatialFieldManager& manager, int primitive, int result,
                                         const ResultGround& ground);  // a face with at least one point

private:
  ADocument& document_;
  struct Laid {
    geo::SolidPtr solid{};  // these three: what was laid out
    int number = -1;
    geo::Trf placed{};
    Shared<FaceMesh> kept{};
    std::shared_ptr<const ResultFace> face{};
    struct Of {
      Shared<Samples> samples;
      std::shared_ptr<const Spread> spread;
    };
    std::map<int, Of> spreads{};  // by result
  };
  using Key = std::pair<ElementId, int>;  // manager and primitive
  std::map<Key, Laid> laid_;
  struct Mirrored {
    Key on;
    int result;
    std::vector<geo::Vec> points;          // in the model
    std::vector<geo::Vec> uLines, vLines;  // one on each
  };
  std::vector<Mirrored> mirrored_;
};

}  // namespace Vantrel::Engine
