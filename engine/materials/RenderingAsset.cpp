/*
 * Builds a fixed catalogue of appearances from the rows in assets.inc. Each row becomes an asset
 * whose value is a list of named properties, with a nested list for the pattern if it has one. The
 * catalogue is built at the first call of renderingAssets and not changed after that, so spans and
 * pointers into it stay valid. The type of a property follows from which alternative its variant
 * holds.
 */
#include "engine/materials/RenderingAsset.h"
#include <algorithm>
#include "runtime/Exceptions.h"

namespace Vantrel::Engine {

AssetPropertyType AProperty::getType() const {
  using enum AssetPropertyType;
  // Looked up by the index of the variant: an int is alternative 3 and gives APT_Integer. The
  // assertion below checks the number of entries but not their order, so a new alternative needs
  // its entry at the same place.
  static constexpr AssetPropertyType types[] = {
      // in the order of the alternatives
      APT_Properties,    APT_Boolean,       APT_Enum,     APT_Integer, APT_Float, APT_Double,   APT_DoubleArray2d,
      APT_DoubleArray3d, APT_DoubleArray4d, APT_Double44, APT_String,  APT_Time,  APT_Distance, APT_Reference};
  static_assert(std::size(types) == std::variant_size_v<decltype(value)>);
  // An asset holds Properties just like a plain list does, so the flag has to decide before the
  // index.
  return isAsset ? APT_Asset : types[value.index()];
}

std::string AProperty::getTypeName(AssetPropertyType type) {
  if (!isMember(type) || type == AssetPropertyType::APT_Unknown || type == AssetPropertyType::APT_Last)
    throw Tarsil::Exceptions::ArgumentException("Invalid property type", "");
  // Cuts the prefix of four characters: APT_Double44 gives "Double44".
  return nameOf(type).substr(std::string("APT_").size());
}

// Looks at direct children and not deeper. The value has to hold Properties, or std::get throws.
const AProperty* AProperty::find(const std::string& wanted) const {
  for (const AProperty& p : std::get<Properties>(value))
    if (p.name == wanted) return &p;
  return nullptr;
}

// --- the catalogue

enum Gloss { Matt, Satin, Polished };
// The rows are filled by position, so the order of these members has to match that of the entries
// in assets.inc.
struct AssetRow {
  const char *name, *title;
  double red, green, blue, roughness, transparency, refraction;
  Gloss gloss;
  double patternWidth, patternHeight;
};
static constexpr AssetRow rows[] = {
#define ASSET(...) {__VA_ARGS__},
#include "engine/materials/assets.inc"
#undef ASSET
};

static AProperty pattern(const AssetRow& row) {
  constexpr auto inches = Tarsil::DB::DUT_DECIMAL_INCHES;
  AProperty::Numbers<16> upright{};
  // Sets places 0, 5, 10 and 15, the diagonal of a 4 by 4 matrix: the identity.
  for (int i = 0; i < 16; i += 5) upright[i] = 1;
  return {"pattern",
          AProperty::Properties{{"width", AProperty::Distance{row.patternWidth, inches}},
                                {"height", AProperty::Distance{row.patternHeight, inches}},
                                {"offset", AProperty::Numbers<2>{row.patternWidth / 2, 0}},  // of every other row
                                {"placement", upright}}};
}

static RenderingAsset made(const AssetRow& row) {
  RenderingAsset asset{{row.name, AProperty::Properties(), true}, "Building materials", row.title};
  auto& all = std::get<AProperty::Properties>(asset.value);
  // The fourth number of the color is the opacity: a transparency of 0.25 gives 0.75. The
  // transparency itself is cast to float, which makes its type APT_Float where roughness and
  // refraction are APT_Double.
  all = {{"description", std::string(row.title)},
         {"revision", 1},
         {"published", Tarsil::DateTime(2024, 1, 1)},
         {"color", AProperty::Numbers<4>{row.red, row.green, row.blue, 1 - row.transparency}},
         {"reflection", AProperty::Numbers<3>{row.red, row.green, row.blue}},
         {"roughness", row.roughness},
         {"transparency", float(row.transparency)},
         {"refraction", row.refraction},
         {"finish", AProperty::Choice{row.gloss}},
         {"patterned", row.patternWidth > 0}};
  // A width of 0 means no pattern. Then neither "pattern" nor "relief" exists, and find gives null
  // for them.
  if (row.patternWidth > 0) {
    all.push_back(pattern(row));
    all.push_back({"relief", AProperty::Reference()});  // the joints of the pattern lie deeper
  }
  return asset;
}

std::span<const RenderingAsset> renderingAssets() {
  // Allocated once and never deleted, so no destructor takes it away at the end of the program.
  static const std::vector<RenderingAsset>& all = *[] {  // also for public objects that outlive everything else
    auto* assets = new std::vector<RenderingAsset>;
    for (const AssetRow& row : rows) assets->push_back(made(row));
    return assets;
  }();
  return all;
}

const RenderingAsset* findRenderingAsset(const std::string& name) {
  const auto all = renderingAssets();
  const auto found = std::ranges::find(all, name, &RenderingAsset::name);
  // Points into the catalogue and not into the local span, so it outlives this call.
  return found == all.end() ? nullptr : &*found;
}

}  // namespace Vantrel::Engine
