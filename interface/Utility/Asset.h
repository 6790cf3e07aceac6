// Rendering assets: how materials look in renderings. They can be read and given to materials, not changed.
#pragma once
#include "interface/DB/elements/Collections.h"
#include "runtime/DateTime.h"
#include "runtime/enumerations/Assets.h"
#include "runtime/Units.h"

namespace Vantrel::Engine {
struct AProperty;
struct RenderingAsset;
}
namespace Vantrel::Tarsil::Utility {

class AssetProperty : public DB::APIObject {    // a property; its class says what its value is
  const Vantrel::Engine::AProperty& property_;  // in a catalogue that is always there
public:
  using Engine = Vantrel::Engine::AProperty;
  explicit AssetProperty(const Engine& property) : property_(property) {}
  static Ref<AssetProperty> of(const Engine* property);  // null for null
  const Engine& native() const { return property_; }
  AssetPropertyType get_Type() const;
  String get_Name() const;
  static String GetTypeName(AssetPropertyType type);
};

class AssetProperties : public AssetProperty {  // several in one
public:
  using AssetProperty::AssetProperty;
  int get_Size() const;
  Ref<AssetProperty> get_Item(int index) const;
  Ref<AssetProperty> get_Item(const String& name) const;  // null: there is none
};

class Asset : public AssetProperties {
  const Vantrel::Engine::RenderingAsset& asset_;
public:
  using Engine = Vantrel::Engine::RenderingAsset;
  explicit Asset(const Engine& asset);
  const Engine& native() const { return asset_; }
  std::int64_t orderByAge() const override;  // in the catalogue: two objects of one asset are the same member of a set
  String get_LibraryName() const;
  String get_Title() const;
  Utility::AssetType get_AssetType() const;
};

class AssetPropertyBoolean : public AssetProperty {
public:
  using AssetProperty::AssetProperty;
  bool get_Value() const;
};
class AssetPropertyDistance : public AssetProperty {
public:
  using AssetProperty::AssetProperty;
  double get_Value() const;
  DB::DisplayUnitType get_DisplayUnitType() const;  // in which the value is given
};
class AssetPropertyDouble : public AssetProperty {
public:
  using AssetProperty::AssetProperty;
  double get_Value() const;
};
class AssetPropertyDoubleArray2d : public AssetProperty {
public:
  using AssetProperty::AssetProperty;
  Ref<DB::DoubleArray> get_Value() const;
};
class AssetPropertyDoubleArray3d : public AssetProperty {
public:
  using AssetProperty::AssetProperty;
  Ref<DB::DoubleArray> get_Value() const;
};
class AssetPropertyDoubleArray4d : public AssetProperty {
public:
  using AssetProperty::AssetProperty;
  Ref<DB::DoubleArray> get_Value() const;
};
class AssetPropertyDoubleMatrix44 : public AssetProperty {
public:
  using AssetProperty::AssetProperty;
  Ref<DB::DoubleArray> get_Value() const;  // row by row
};
class AssetPropertyEnum : public AssetProperty {
public:
  using AssetProperty::AssetProperty;
  int get_Value() const;
};
class AssetPropertyFloat : public AssetProperty {
public:
  using AssetProperty::AssetProperty;
  float get_Value() const;
};
class AssetPropertyInteger : public AssetProperty {
public:
  using AssetProperty::AssetProperty;
  int get_Value() const;
};
class AssetPropertyReference : public AssetProperty {  // uses what another property says
public:
  using AssetProperty::AssetProperty;
};
class AssetPropertyString : public AssetProperty {
public:
  using AssetProperty::AssetProperty;
  String get_Value() const;
};
class AssetPropertyTime : public AssetProperty {
public:
  using AssetProperty::AssetProperty;
  DateTime get_Value() const;
};

}  // namespace Vantrel::Tarsil::Utility
