// Memory that is there before anybody measures.
#pragma once
#include <cstddef>

void touchMemory(std::size_t bytes);  // which this program's mmap() then hands out
