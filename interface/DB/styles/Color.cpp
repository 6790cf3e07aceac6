#include "interface/DB/styles/Color.h"
#include "runtime/Exceptions.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::FunctionId, Exceptions::InvalidOperationException;

Color::Color(std::uint8_t red, std::uint8_t green, std::uint8_t blue) : m_aColor(red | green << 8 | blue << 16) {}

static std::uint8_t component(const Color& color, int number, const FunctionId& at = {}) {
  if (!color.get_IsValid())
    throw InvalidOperationException("The color represents an invalid or uninitialized color.", at);
  return std::uint8_t(color.getAColor() >> 8 * number);
}
static std::uint32_t with(const Color& color, int number, std::uint8_t value, const FunctionId& at = {}) {
  if (color.get_IsReadOnly()) throw InvalidOperationException("The color is read-only", at);
  const std::uint32_t others = color.getAColor() & 0xFFFFFF & ~(0xFFu << 8 * number);
  return others | std::uint32_t(value) << 8 * number;
}

std::uint8_t Color::get_Red() const { return component(*this, 0); }
std::uint8_t Color::get_Green() const { return component(*this, 1); }
std::uint8_t Color::get_Blue() const { return component(*this, 2); }
void Color::set_Red(std::uint8_t red) { m_aColor = with(*this, 0, red); }
void Color::set_Green(std::uint8_t green) { m_aColor = with(*this, 1, green); }
void Color::set_Blue(std::uint8_t blue) { m_aColor = with(*this, 2, blue); }

}  // namespace Vantrel::Tarsil::DB
