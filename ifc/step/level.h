// How instances of several entities stand in a file: by the implementation level that its header names.
#pragma once
#include <cstdint>

enum IfcConfClass : std::uint32_t {
  IfcLevel21,    // "2;1": one list of attributes. Messages call it conformance class 1
  IfcLevel22,    // "2;2": a list for each entity. Messages call it class 2
  IfcOtherLevel  // read without complaints about either, and written as "2;2"
};
