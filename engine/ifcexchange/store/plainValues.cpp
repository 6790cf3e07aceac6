// Nearly all records of nearly all files hold nothing unusual. These go by here, a sign at a time; all others, and what
// is damaged, through IFCPiece.cpp, which would leave the same values as they are.
#include "engine/ifcexchange/store/IFCPiece.h"

namespace Vantrel::Engine {

namespace {

// The text ends with a zero, at which everything here stops.
class PlainValues {
  static constexpr int kDeepest = 20;
  const char* at_;
  IFCPiece& piece_;
  bool leads_ = false;  // only instances can stand there

  bool takeDigits() {
    const char* const first = at_;
    while (IFCScanner::isDigit(*at_)) ++at_;
    return at_ > first;
  }
  bool takeWord() {
    const char* const first = at_;
    while (IFCScanner::isDigit(*at_) || (*at_ >= 'A' && *at_ <= 'Z') || *at_ == '_') ++at_;
    return at_ > first;
  }
  bool takeText() {
    for (++at_;; ++at_) {
      while (*at_ != '\'' && *at_ != '\n' && *at_ != ';' && *at_ != '\0') ++at_;
      if (*at_ != '\'' || (at_[-1] == '\\' && at_[-2] == 'S')) return false;
      if (*++at_ != '\'') return true;
    }
  }
  bool takeNumber() {
    if (*at_ == '-') ++at_;
    if (!takeDigits()) return false;
    if (*at_ == '.') ++at_, takeDigits();
    if (*at_ != 'E' && *at_ != 'e') return true;
    ++at_;
    if (*at_ == '-' || *at_ == '+') ++at_;
    return takeDigits();
  }
  bool takeList(int depth) {
    if (*at_++ != '(' || depth > kDeepest) return false;
    if (*at_ == ')') return ++at_;
    do
      if (!takeValue(depth)) return false;
    while (*at_++ == ',');
    return at_[-1] == ')';
  }
  bool takeValue(int depth) {
    const char* const first = at_;
    switch (*at_) {
      case '$':
      case '*':
        return ++at_;
      case '\'':
        return takeText();
      case '(':
        return takeList(depth + 1);
      case '#':
        ++at_;
        if (!takeDigits() || (*at_ != ',' && *at_ != ')')) return false;
        piece_.mention({first + 1, at_});
        return true;
      case '.':
        ++at_;
        return !IFCScanner::isDigit(*at_) && takeWord() && *at_++ == '.';
      default:
        if (IFCScanner::isDigit(*at_)) return !leads_ && takeNumber();
        return *at_ == '-' ? takeNumber() : takeWord() && takeList(depth + 1);
    }
  }
public:
  PlainValues(const char* text, IFCPiece& piece) : at_(text), piece_(piece) {}
  const char* findEnd(const IFCEntity& entity) {
    if (*at_ != '(' || entity.attributes.empty()) return nullptr;
    for (const IFCAttribute& a : entity.attributes) {
      if (*at_++ != (&a == entity.attributes.data() ? '(' : ',')) return nullptr;
      leads_ = holdsInstances(a.type);
      if (!takeValue(0)) return nullptr;
    }
    return *at_ == ')' ? at_ + 1 : nullptr;
  }
};

}  // namespace

const char* endOfPlainValues(const char* text, const IFCEntity& entity, IFCPiece& piece) {
  return PlainValues(text, piece).findEnd(entity);
}

}  // namespace Vantrel::Engine
