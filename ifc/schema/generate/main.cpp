// Turns ifc2x3.schema into the toolkit's constant tables and typed classes.
//   ifc_generate ifc2x3.schema folder
#include <fstream>
#include <iostream>
#include <stdexcept>
#include "ifc/schema/generate/write.h"

// Turns one text into eleven generated files, each stage building on what the one before left in
// the same Schema: parse() fills it, number() links and orders the entities, and measure() needs
// that order to compute sizes. The writers after that take it as const. An exception thrown on the
// way ends in the handler, which prints its message and returns 1.
int main(int argc, char** argv) try {
  if (argc != 3) throw std::runtime_error("usage: generate schema folder");
  std::ifstream in(argv[1]);
  if (!in) throw std::runtime_error(string(argv[1]) + " cannot be read");
  Schema schema = parse(in);
  number(schema);
  measure(schema);
  const auto file = [&](const char* name) {
    std::ofstream out(string(argv[2]) + '/' + name);
    // A file that failed to open throws here at once, since its failbit is set already; later
    // write errors throw where they happen.
    out.exceptions(std::ios::failbit | std::ios::badbit);
    out << "// Generated from ifc2x3.schema.\n" << std::boolalpha;
    return out;
  };
  auto tablesSource = file("schema.cpp"), rangesHeader = file("schema/ranges.h"),
       descriptorsSource = file("descriptors.cpp"), typesHeader = file("types.h");
  auto handlesHeader = file("entities.h"), handlesSource = file("entities.cpp");
  auto selectsHeader = file("selects.h"), selectsSource = file("selects.cpp");
  auto creationHeader = file("create.h"), creationSource = file("create.cpp"), copiesSource = file("copies.cpp");
  tables(schema, tablesSource);
  ranges(schema, rangesHeader);
  descriptors(schema, descriptorsSource);
  types(schema, typesHeader);
  handles(schema, handlesHeader, handlesSource);
  selects(schema, selectsHeader, selectsSource);
  creation(schema, creationHeader, creationSource);
  copies(schema, copiesSource);
} catch (const std::exception& e) {
  std::cerr << "generate: " << e.what() << '\n';
  return 1;
}
