// What exporters hand to an IFC file. The empty form of each leaves an attribute unset.
#pragma once
#include "interface/core/Held.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
class IFCAnyHandle;
struct IFCLabel;
struct IFCMeasureValue;
}
namespace Vantrel::Tarsil::DB {
class Element;
}
namespace Vantrel::Tarsil::DB::IFC {

class IFCAnyHandle : public Owning<Vantrel::Engine::IFCAnyHandle> {  // an instance of the file, or none
public:
  using Owning::Owning;
  static Ref<IFCAnyHandle> Create();
  int get_Id() const;  // its number in the file; 0: there is none, or it was deleted
  bool get_HasValue() const;
  void Delete();  // what refers to it will be written without it
};

class IFCLabel : public Owning<Vantrel::Engine::IFCLabel> {
public:
  using Owning::Owning;
  static Ref<IFCLabel> Create();
  static Ref<IFCLabel> Create(const String& labelString);
  static Ref<IFCLabel> CreateGUID();                              // another one each time
  static Ref<IFCLabel> CreateGUID(const Ref<Element>& pElement);  // the same in every export
  String get_String() const;
};

class IFCMeasureValue : public Owning<Vantrel::Engine::IFCMeasureValue> {
public:
  using Owning::Owning;
  static Ref<IFCMeasureValue> Create();
  static Ref<IFCMeasureValue> Create(double value);
  bool get_HasValue() const;
  double GetValue() const;  // 0 when it has none
};

}  // namespace Vantrel::Tarsil::DB::IFC
