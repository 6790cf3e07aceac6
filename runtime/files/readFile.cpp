/*
 * Reads a whole file into memory after checking its kind and size, and turns each refusal into a
 * FileAccessException that names the path.
 */
#include "runtime/files/readFile.h"
#include <filesystem>
#include <fstream>
#include "runtime/Exceptions.h"

namespace Vantrel {

std::string readFile(const std::string& path, std::uintmax_t longest) {
  using Tarsil::Exceptions::FileAccessException;
  const auto refuse = [&](const std::string& why) {
    throw FileAccessException("The file " + path + " cannot be read" + why + '.');
  };
  std::error_code none;
  // This comes before opening, since opening a pipe would wait for a writer.
  if (!std::filesystem::is_regular_file(path, none)) refuse("");
  const std::uintmax_t size = std::filesystem::file_size(path, none);
  if (none) refuse("");
  // Checked before the memory is taken, so a huge file costs none.
  if (size > longest) refuse(": it is too large");
  std::string bytes(std::size_t(size), '\0');
  std::ifstream in(path, std::ios::binary);
  in.read(bytes.data(), std::streamsize(size));
  if (!in && !in.eof()) refuse("");
  bytes.resize(std::size_t(in.gcount()));  // somebody may have cut it off meanwhile
  return bytes;
}

}  // namespace Vantrel
