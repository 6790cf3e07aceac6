// What tests ask of members that refuse: that they say what is stated for them, and why.
#pragma once
#include <functional>
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil {

// Where the model could not be renewed, the reason stands behind what is stated.
template<class X = Exceptions::InvalidOperationException>
testing::AssertionResult says(std::string_view stated, std::string_view reason, const std::function<void()>& f) {
  const std::string said = thrownBy<X>(f).get_Message();
  const bool isMeant = said.starts_with(stated) &&
                       (stated.empty() && reason.empty() ? said.empty()
                                                         : said.find(reason, stated.size()) != said.npos);
  return (isMeant ? testing::AssertionSuccess() : testing::AssertionFailure()) << '"' << said << '"';
}
template<class X = Exceptions::InvalidOperationException>
testing::AssertionResult says(std::string_view stated, const std::function<void()>& f) {
  return says<X>(stated, "", f);
}

}  // namespace Vantrel::Tarsil
