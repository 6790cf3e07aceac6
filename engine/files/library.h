// The templates and families that come with the system. They are found by name, wherever it is installed.
#pragma once
#include <initializer_list>
#include <string>

namespace Vantrel::Engine {

std::string libraryFolder();  // empty: there is none
// The file itself, where there is one; else the one of that name in the library: "Window" or "metric/Window". Its
// extension may be left out, and is then the first of these under which there is one. Empty: there is neither.
std::string findFile(const std::string& name, std::initializer_list<const char*> extensions);

// Which files can be meant where somebody names a template or a family.
inline constexpr std::initializer_list<const char*> kProjectTemplates{".tarsilt"}, kFamilies{".tarsilf"},
    kFamilyTemplates{".tarsilft", ".tarsilf"};

}  // namespace Vantrel::Engine
