// Whom an operator asks when the program has ended amid its work: the add-in that crashed, or called exit, is named on
// the terminal and in the journal, and the status is not 0.
#pragma once
#include <string>
#include "engine/application/TarsilApplication.h"

namespace Vantrel::Host {

class LastWords {
public:
  LastWords(const Engine::TarsilApplication& application,
            const std::string& journal);  // its file; empty: there is none
  LastWords(const LastWords&) = delete;
  ~LastWords();  // the program ends as it should
};

}  // namespace Vantrel::Host
