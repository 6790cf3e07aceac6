/*
 * Gives callers typed views of the engine's rendering assets and of the properties in them. A
 * property holds one of several kinds of value, and AssetProperty::of picks the wrapper that fits
 * it, so the getters can read that kind straight away. Lists lead back to the same function for
 * their parts. Materials keep only an asset's name, and the asset is looked up by it whenever the
 * appearance is asked for.
 */
#include "interface/Utility/Asset.h"
#include "engine/application/TarsilApplication.h"
#include "engine/materials/MaterialElem.h"
#include "engine/materials/RenderingAsset.h"
#include "interface/ApplicationServices/Application.h"
#include "interface/core/Call.h"
#include "interface/DB/materials/Material.h"

namespace Vantrel::Tarsil::Utility {

using namespace Exceptions;
using eng::AProperty;

// Gives all wrappers one signature, so that they can stand in one table.
template<class P> static Ref<AssetProperty> makeAs(const AProperty& property) { return New<P>(property); }

// The index of the value's alternative is the index into the table: a property holding the fourth
// kind, index 3, becomes an AssetPropertyInteger. No property gives no wrapper.
Ref<AssetProperty> AssetProperty::of(const Engine* property) {
  static constexpr Ref<AssetProperty> (*makers[])(const AProperty&) = {
      // in the order of the value's alternatives
      makeAs<AssetProperties>,
      makeAs<AssetPropertyBoolean>,
      makeAs<AssetPropertyEnum>,
      makeAs<AssetPropertyInteger>,
      makeAs<AssetPropertyFloat>,
      makeAs<AssetPropertyDouble>,
      makeAs<AssetPropertyDoubleArray2d>,
      makeAs<AssetPropertyDoubleArray3d>,
      makeAs<AssetPropertyDoubleArray4d>,
      makeAs<AssetPropertyDoubleMatrix44>,
      makeAs<AssetPropertyString>,
      makeAs<AssetPropertyTime>,
      makeAs<AssetPropertyDistance>,
      makeAs<AssetPropertyReference>,
  };
  // Catches an alternative without a maker, but not two that are swapped. A wrapper made for the
  // wrong kind would fail in std::get when its value is read.
  static_assert(std::size(makers) == std::variant_size_v<decltype(AProperty::value)>);
  return property ? makers[property->value.index()](*property) : nullptr;
}
AssetPropertyType AssetProperty::get_Type() const { return get<&AProperty::getType>(this); }
String AssetProperty::get_Name() const { return get<&AProperty::name>(this); }
String AssetProperty::GetTypeName(AssetPropertyType type) {
  return call([&] { return String(AProperty::getTypeName(type)); });
}

// A reference into the engine's property, not a copy of the list.
static const AProperty::Properties& partsOf(const AssetProperties* all) {
  return std::get<AProperty::Properties>(engine(all).value);
}
int AssetProperties::get_Size() const {
  return call([&] { return int(partsOf(this).size()); });
}
Ref<AssetProperty> AssetProperties::get_Item(int index) const {
  return call([&] {
    // Of three parts, 0 to 2 are allowed; -1 and 3 throw.
    if (index < 0 || index >= get_Size()) throw ArgumentException("", "");
    return of(&partsOf(this)[index]);
  });
}
Ref<AssetProperty> AssetProperties::get_Item(const String& name) const {
  return call([&] {
    if (name.IsNull()) throw ArgumentNullException("");
    // Where find gives no property, the caller gets null, not an exception as with a wrong index.
    return of(engine(this).find(name));
  });
}

// --- Asset

Asset::Asset(const Engine& asset) : AssetProperties(asset), asset_(asset) {}
// The place in the engine's table, so the third asset gives 2. The difference is only defined
// while asset_ refers to an element of that very table, not to a copy.
std::int64_t Asset::orderByAge() const { return &asset_ - eng::renderingAssets().data(); }
String Asset::get_LibraryName() const { return get<&Engine::libraryName>(this); }
String Asset::get_Title() const { return get<&Engine::title>(this); }
Utility::AssetType Asset::get_AssetType() const { return get<&Engine::assetType>(this); }

// --- values

template<class T, class P> static const T& valueOf(const P* property) { return std::get<T>(engine(property).value); }
// Count chooses the alternative: 2, 3 or 4 numbers, or 16 for a matrix. A new array is filled on
// each call, so changing it leaves the asset as it was.
template<int count, class P> static Ref<DB::DoubleArray> numbersOf(const P* property) {
  auto all = New<DB::DoubleArray>();
  for (double number : valueOf<AProperty::Numbers<count>>(property)) all->Append(number);
  return all;
}

bool AssetPropertyBoolean::get_Value() const {
  return call([&] { return valueOf<bool>(this); });
}
// As stored, without conversion; it means something only together with the unit below.
double AssetPropertyDistance::get_Value() const {
  return call([&] { return valueOf<AProperty::Distance>(this).value; });
}
DB::DisplayUnitType AssetPropertyDistance::get_DisplayUnitType() const {
  return call([&] { return valueOf<AProperty::Distance>(this).unit; });
}
double AssetPropertyDouble::get_Value() const {
  return call([&] { return valueOf<double>(this); });
}
Ref<DB::DoubleArray> AssetPropertyDoubleArray2d::get_Value() const {
  return call([&] { return numbersOf<2>(this); });
}
Ref<DB::DoubleArray> AssetPropertyDoubleArray3d::get_Value() const {
  return call([&] { return numbersOf<3>(this); });
}
Ref<DB::DoubleArray> AssetPropertyDoubleArray4d::get_Value() const {
  return call([&] { return numbersOf<4>(this); });
}
// The 16 numbers come as one flat array, in the order they are stored in.
Ref<DB::DoubleArray> AssetPropertyDoubleMatrix44::get_Value() const {
  return call([&] { return numbersOf<16>(this); });
}
int AssetPropertyEnum::get_Value() const {
  return call([&] { return valueOf<AProperty::Choice>(this).value; });
}
float AssetPropertyFloat::get_Value() const {
  return call([&] { return valueOf<float>(this); });
}
int AssetPropertyInteger::get_Value() const {
  return call([&] { return valueOf<int>(this); });
}
String AssetPropertyString::get_Value() const {
  return call([&] { return String(valueOf<std::string>(this)); });
}
DateTime AssetPropertyTime::get_Value() const {
  return call([&] { return valueOf<DateTime>(this); });
}

}  // namespace Vantrel::Tarsil::Utility

// --- who has them

namespace Vantrel::Tarsil {

Ref<Utility::AssetSet> ApplicationServices::Application::get_Assets(Utility::AssetType assetType) const {
  return call([&] {
    engine(this);
    // A number outside the enumeration is refused, while a valid type without assets gives an
    // empty set.
    if (!isMember(assetType)) throw Exceptions::ArgumentException("", "assetType");
    auto all = New<Utility::AssetSet>();
    for (const eng::RenderingAsset& asset : eng::renderingAssets())
      if (asset.assetType == assetType) all->Insert(New<Utility::Asset>(asset));
    // Made read-only only after it has been filled.
    all->set_IsReadOnlyInternal(true);
    return all;
  });
}

Ref<Utility::Asset> DB::Material::get_RenderAppearance() const {
  return call([&]() -> Ref<Utility::Asset> {
    // Looked up by name each time; a name without an asset gives null.
    const eng::RenderingAsset* asset = eng::findRenderingAsset(engine(this).renderingAsset);
    return asset ? New<Utility::Asset>(*asset) : nullptr;
  });
}
void DB::Material::set_RenderAppearance(const Ref<Utility::Asset>& renderAppearance) {
  call([&] {
    if (!renderAppearance) throw Exceptions::ArgumentNullException("");
    // Only the name is kept, and the getter finds the asset by it. As null is refused above, an
    // appearance can't be taken away here.
    edit(this)->renderingAsset = renderAppearance->native().name;
  });
}

}  // namespace Vantrel::Tarsil
