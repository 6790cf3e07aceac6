// Names for new instances: 128 random bits in the 22 characters that IFC has for them.
#pragma once
#include <random>
#include <string>

inline std::string newGuid() {
  static constexpr char digits[] = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_$";
  static std::random_device random;
  std::string guid;
  for (int i = 0; i < 22; ++i) guid += digits[random() % (i ? 64 : 4)];  // the first one has but two bits
  return guid;
}
