// Events of a document that is printed, as a whole and view by view.
#pragma once
#include <vector>
#include "interface/DB/Events/TarsilAPIEventArgs.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {
class IPrintSetting;
class View;
}
namespace Vantrel::Tarsil::DB::Events {

class DocumentPrintingEventArgs : public TarsilAPIPreDocEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentPrintingEventArgs;
  using TarsilAPIPreDocEventArgs::TarsilAPIPreDocEventArgs;
  Ref<IPrintSetting> get_Settings() const;
  std::vector<ElementId> GetViewElementIds() const;
};
class DocumentPrintedEventArgs : public TarsilAPIPostDocEventArgs {
public:
  using Engine = Vantrel::Engine::DocumentPrintedEventArgs;
  using TarsilAPIPostDocEventArgs::TarsilAPIPostDocEventArgs;
  std::vector<ElementId> GetPrintedViewElementIds() const;
  std::vector<ElementId> GetFailedViewElementIds() const;
};

class ViewPrintingEventArgs : public TarsilAPIPreDocEventArgs {
public:
  using Engine = Vantrel::Engine::ViewPrintingEventArgs;
  using TarsilAPIPreDocEventArgs::TarsilAPIPreDocEventArgs;
  int get_Index() const;  // of this view; the first is 0
  int get_TotalViews() const;
  Ref<IPrintSetting> get_Settings() const;
  Ref<DB::View> get_View() const;
};
class ViewPrintedEventArgs : public TarsilAPIPostDocEventArgs {
public:
  using Engine = Vantrel::Engine::ViewPrintedEventArgs;
  using TarsilAPIPostDocEventArgs::TarsilAPIPostDocEventArgs;
  int get_Index() const;
  int get_TotalViews() const;
  Ref<DB::View> get_View() const;
};

}  // namespace Vantrel::Tarsil::DB::Events
