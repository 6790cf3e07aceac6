// The bytes of a field in a file: little-endian, as on every machine we run on.
#pragma once
#include <cstring>
#include <string>
#include <string_view>
#include <type_traits>
#include "runtime/Exceptions.h"

namespace Vantrel {

template<class T> concept Flat = std::is_trivially_copyable_v<T>;

// The file holds what only a later version understands. Nobody may take that for damage and leave it out.
struct NewerFile : Tarsil::Exceptions::InvalidDataStreamException {
  NewerFile() : InvalidDataStreamException("The file was written by a newer version.") {}
};

class Writer {
  std::string bytes_;
public:
  template<Flat T> void put(const T& value) { bytes_.append(reinterpret_cast<const char*>(&value), sizeof value); }
  void put(std::string_view text) {
    put(std::uint32_t(text.size()));
    bytes_.append(text);
  }
  std::string& bytes() { return bytes_; }
};

class Reader {  // trusts nothing: a damaged file is an exception
  std::string_view bytes_;
  int depth_ = 0;
public:
  struct Level {  // around a structure, which may hold its own kind: no file leads us down without end
    Reader& reader;
    explicit Level(Reader& r) : reader(r) {
      if (++r.depth_ > 1000)
        throw Tarsil::Exceptions::InvalidDataStreamException("The file is damaged: a value is nested too deeply.");
    }
    ~Level() { --reader.depth_; }
  };
  explicit Reader(std::string_view bytes) : bytes_(bytes) {}
  std::string_view take(std::size_t count) {
    if (count > bytes_.size())
      throw Tarsil::Exceptions::InvalidDataStreamException("The file is damaged: a value ends too early.");
    const std::string_view part = bytes_.substr(0, count);
    bytes_.remove_prefix(count);
    return part;
  }
  template<Flat T> T get() {
    T value;
    std::memcpy(&value, take(sizeof value).data(), sizeof value);
    return value;
  }
  std::string_view text() { return take(get<std::uint32_t>()); }
  bool done() const { return bytes_.empty(); }
};

}  // namespace Vantrel
