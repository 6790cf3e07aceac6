// Large files to measure with: the records of small ones over and over, as STEP and value for value as JSON.
#pragma once
#include <cstddef>
#include <string>
#include <vector>

void repeat(const std::vector<std::string>& samples, std::size_t bytes, const std::string& target);
void renderAsJson(const std::string& file, const std::string& target);
