// A colour of three components, or one that was never given.
#pragma once
#include <cstdint>
#include "runtime/Object.h"

namespace Vantrel::Tarsil::DB {

class Color : public APIObject {
  std::uint32_t m_aColor = 0;  // red in the lowest byte, then green and blue; the highest is 0 in a valid colour
public:
  static constexpr std::uint32_t none = 0xFFFFFFFF;
  Color(std::uint8_t red, std::uint8_t green, std::uint8_t blue);
  explicit Color(std::uint32_t aColor) : m_aColor(aColor) {}  // the engine's word, valid or not
  std::uint32_t getAColor() const { return m_aColor; }
  using Engine = std::uint32_t;
  const Engine& native() const { return m_aColor; }

  bool get_IsValid() const { return m_aColor >> 24 == 0; }
  std::uint8_t get_Red() const;
  std::uint8_t get_Green() const;
  std::uint8_t get_Blue() const;
  void set_Red(std::uint8_t red);  // setting any component makes an invalid colour valid
  void set_Green(std::uint8_t green);
  void set_Blue(std::uint8_t blue);
};

}  // namespace Vantrel::Tarsil::DB
