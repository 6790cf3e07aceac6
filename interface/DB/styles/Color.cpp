/*
 * Packs and unpacks a colour held in one word, a byte per component. The getters go through
 * component, which refuses an invalid colour; the setters go through withComponent, which refuses
 * a read-only colour but accepts an invalid one.
 */
#include "interface/DB/styles/Color.h"
#include "interface/core/Call.h"
#include "runtime/Exceptions.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::InvalidOperationException;

Color::Color(std::uint8_t red, std::uint8_t green, std::uint8_t blue) : m_aColor(red | green << 8 | blue << 16) {}

static std::uint8_t component(const Color& color, int number) {
  if (!color.get_IsValid()) throw InvalidOperationException("The color represents an invalid or uninitialized color.");
  // The narrowing cast drops the higher components: for 0x030201 and number 1 the shift leaves
  // 0x0302 and the cast 0x02.
  return std::uint8_t(color.getAColor() >> 8 * number);
}
static std::uint32_t withComponent(const Color& color, int number, std::uint8_t value) {
  if (color.get_IsReadOnly()) throw InvalidOperationException("The color is read-only");
  // The mask 0xFFFFFF clears the top byte, which is what makes the result valid: blue 7 set on
  // 0xFFFFFFFF keeps 0x00FFFF and gives 0x07FFFF.
  const std::uint32_t others = color.getAColor() & 0xFFFFFF & ~(0xFFu << 8 * number);
  return others | std::uint32_t(value) << 8 * number;
}

std::uint8_t Color::get_Red() const {
  return call([&] { return component(*this, 0); });
}
std::uint8_t Color::get_Green() const {
  return call([&] { return component(*this, 1); });
}
std::uint8_t Color::get_Blue() const {
  return call([&] { return component(*this, 2); });
}
void Color::set_Red(std::uint8_t red) {
  call([&] { m_aColor = withComponent(*this, 0, red); });
}
void Color::set_Green(std::uint8_t green) {
  call([&] { m_aColor = withComponent(*this, 1, green); });
}
void Color::set_Blue(std::uint8_t blue) {
  call([&] { m_aColor = withComponent(*this, 2, blue); });
}

}  // namespace Vantrel::Tarsil::DB
