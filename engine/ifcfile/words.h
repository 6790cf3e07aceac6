// Many programs tell by names alone what their things are for: "Supply air, 2nd floor".
#pragma once
#include <cctype>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace Vantrel::Engine {

inline std::string inSmallLetters(std::string text) {
  for (char& c : text) c = char(std::tolower(static_cast<unsigned char>(c)));
  return text;
}

template<class T> using IFCWord = std::pair<std::string_view, T>;  // in small letters

// Of the first of these words that stands in the text, and can have its meaning there.
template<class T, std::size_t kCount>
std::optional<T> meaningIn(const std::string& text, const IFCWord<T> (&words)[kCount], auto canBe) {
  const std::string letters = inSmallLetters(text);
  for (const auto& [word, meaning] : words)
    if (letters.find(word) != std::string::npos && canBe(meaning)) return meaning;
  return {};
}

}  // namespace Vantrel::Engine
