// How materials look in renderings: a catalogue of appearances, each a tree of typed properties.
#pragma once
#include <array>
#include <span>
#include <string>
#include <variant>
#include <vector>
#include "runtime/DateTime.h"
#include "runtime/enumerations/Assets.h"
#include "runtime/Units.h"

namespace Vantrel::Engine {

using Tarsil::Utility::AssetPropertyType, Tarsil::Utility::AssetType;

struct AProperty {
  struct Choice {
    int value;
  };
  struct Distance {
    double value;
    Tarsil::DB::DisplayUnitType unit;
  };
  struct Reference {};  // uses what another property of the asset says
  template<int count> using Numbers = std::array<double, count>;
  using Properties = std::vector<AProperty>;

  std::string name;
  std::variant<Properties, bool, Choice, int, float, double, Numbers<2>, Numbers<3>, Numbers<4>, Numbers<16>,
               std::string, Tarsil::DateTime, Distance, Reference>
      value;
  bool isAsset = false;

  AssetPropertyType getType() const;
  const AProperty* find(const std::string& wanted) const;  // of its own properties; null: there is none
  static std::string getTypeName(AssetPropertyType type);
};

struct RenderingAsset : AProperty {  // its value are its properties
  std::string libraryName, title;
  AssetType assetType = AssetType::Appearance;
};

// All that there are. They stay where they are as long as the program runs.
std::span<const RenderingAsset> renderingAssets();
const RenderingAsset* findRenderingAsset(const std::string& name);  // null: there is none

}  // namespace Vantrel::Engine
