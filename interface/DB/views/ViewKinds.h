// The kinds of views that can do more than others.
#pragma once
#include "interface/DB/views/View.h"

namespace Vantrel::Engine {
class DBView3d;
class DBViewAnonDrafting;
class DBViewPlan;
class DBViewSection;
}
namespace Vantrel::Tarsil::DB {

class AreaScheme;

class View3D : public View {  // the model in space
public:
  using Engine = Vantrel::Engine::DBView3d;
  using View::View;
  bool get_IsPerspective() const;
  XYZ get_EyePosition() const;
  Ref<BoundingBoxXYZ> get_SectionBox() const;                  // also while it is switched off
  void set_SectionBox(const Ref<BoundingBoxXYZ>& sectionBox);  // null, or one that is not enabled: switches it off
};

class ViewPlan : public View {  // a level from above, or its ceiling
public:
  using Engine = Vantrel::Engine::DBViewPlan;
  using View::View;
  Ref<DB::AreaScheme> get_AreaScheme() const;  // whose areas it shows; null: it is no area plan
};

class ViewSection : public View {
public:
  using Engine = Vantrel::Engine::DBViewSection;
  using View::View;
};

class ViewDrafting : public View {  // shows only what is drawn in it
public:
  using Engine = Vantrel::Engine::DBViewAnonDrafting;
  using View::View;
};

}  // namespace Vantrel::Tarsil::DB
