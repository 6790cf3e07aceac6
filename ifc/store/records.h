// What the scratch file of a paged model holds of an instance: its size in memory, then one value behind the other,
// without gaps. Another instance is its place in memory.
#pragma once
#include <string>
#include <string_view>

namespace ifc {

class Paging;
struct Instance;
union Slot;

void writeRecord(std::string& records, Instance&, const Paging&);  // behind those that are there

// False when those are not the values that were written. Whole: nothing may stand behind them.
bool readRecord(std::string_view record, bool whole, Instance&, Slot* values, const Paging&);

}  // namespace ifc
