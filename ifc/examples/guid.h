// GlobalIds for new instances: random UUIDs (version 4) in the 22 characters that IFC has for them.
#pragma once
#include <random>
#include <string>

inline std::string newGuid() {
  static constexpr char digits[] = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_$";
  static std::random_device random;
  unsigned __int128 id = 0;
  for (int i = 0; i < 4; ++i) id = id << 32 | random();
  const auto mark = [&](int bit, int width, unsigned value) {  // the standard's own bits
    const unsigned __int128 ones = (static_cast<unsigned __int128>(1) << width) - 1;
    id = (id & ~(ones << bit)) | static_cast<unsigned __int128>(value) << bit;
  };
  mark(76, 4, 4);
  mark(62, 2, 2);
  std::string guid(22, '0');
  for (int i = 21; i >= 0; --i, id >>= 6) guid[i] = digits[unsigned(id) & 63];
  return guid;
}
