// What the scratch file of a paged model holds of an instance: its size in memory, then one value behind the other,
// without gaps. Another instance is its place in memory.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include "ifc/store/memory.h"

namespace ifc {

class Paging;
struct Instance;
union Slot;

using Records = std::basic_string<char, std::char_traits<char>, Pages<char>>;

void writeRecord(Records&, Instance&, const Paging&);  // behind those that are there
std::uint32_t sizeInRecord(std::span<const char> record);
void setSizeInRecord(std::span<char> record, std::uint32_t size);

// False when those are not the values that were written. Whole: nothing may stand behind them. What the values consist
// of comes from the memory.
bool readRecord(std::string_view record, bool whole, const Instance&, Slot* values, Memory&, const Paging&);

}  // namespace ifc
