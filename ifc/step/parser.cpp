#include "ifc/step/parser.h"

namespace ifc {

std::string Record::show(std::uint32_t place) const {
  const Parameter& p = parameters_[place];
  const auto quoted = [&](std::string_view open, std::string_view close) {
    return std::string(open).append(text(p)).append(close);
  };
  switch (p.form) {
    case Parameter::Typed:
      return quoted(p.userDefined ? "! " : "", " (").append(show(place + 1)) += ')';
    case Parameter::Unset:
      return "$";
    case Parameter::Omitted:
      return "*";
    case Parameter::Integer:
      return p.beyond ? quoted("", "") : ifc::show(p.integer);
    case Parameter::Real:
      return p.beyond ? quoted("", "") : ifc::show(p.real);
    case Parameter::Text:
      return quoted("'", "'");
    case Parameter::Reference:
      return std::string("#").append(ifc::show(p.reference));
    case Parameter::Enumeration:
      return quoted(".", ".");
    case Parameter::Binary:
      return quoted("\"", "\"");
    case Parameter::List:
      break;
  }
  std::string all = "(";
  for (std::uint32_t i = p.first; i; i = parameters_[i].next) {
    if (i != p.first) all += ", ";
    all += show(i);
  }
  return all += ')';
}

bool Parser::begin() {
  next();
  for (const TokenKind kind : {TokenKind::ExchangeStart, TokenKind::Header}) {
    if (!expect(kind)) return false;
    next();
  }
  section_ = Section::Header;
  return true;
}

const Record* Parser::record() {
  const bool inHeader = section_ == Section::Header;
  bool searched = false;
  while (queue_.empty()) {
    if (is(TokenKind::EndOfSection)) {
      endSection();
      return nullptr;
    }
    const bool atEnd = is(TokenKind::EndOfFile);
    if (atEnd && (searched || section_ == Section::None)) {
      if (section_ != Section::None) report(20036, here());
      return nullptr;
    }
    if (!atEnd && instance()) break;
    recover();  // at the end, too: a stray apostrophe may have made a text of all that follows
    searched = atEnd;
  }
  if (inHeader && section_ != Section::Header) return nullptr;  // damage ended the header; the record waits
  current_ = std::move(queue_.front());
  queue_.pop_front();
  return &current_;
}

void Parser::endSection() {
  resume_ = cursor_;
  next();
  if (section_ == Section::Header) {
    section_ = Section::None;
    if (!expect(TokenKind::Data)) return;
    section_ = Section::Data;
    resume_ = cursor_;
    next();
    return;
  }
  ended_ = true;
  if (!expect(TokenKind::ExchangeEnd)) {
    dropped_ |= is(TokenKind::Data) || is(TokenKind::InstanceName);  // there is more that nobody reads
    return;
  }
  section_ = Section::None;
  next();
  if (!is(TokenKind::EndOfFile)) report(20035, here());
}

bool Parser::instance() {
  Record record;
  if (section_ == Section::Header) {
    if (!part(record)) return false;
  } else {
    if (!expect(TokenKind::InstanceName)) return false;
    record.number = token_.instance;
    next();
    if (!expect(TokenKind::EqualSign)) return false;
    resume_ = cursor_;
    next();
    if (is(TokenKind::Scope) && !scope()) return false;
    if (is(TokenKind::Keyword)) {
      if (!part(record)) return false;
    } else if (is(TokenKind::StartOfList)) {
      record.externalMapping = true;
      next();
      if (!part(record)) return false;
      while (is(TokenKind::Keyword)) part(record);
      if (!expect(TokenKind::EndOfList)) return false;
      next();
    } else {
      report(20037, here(), tokenText());
      return false;
    }
  }
  if (!expect(TokenKind::Semicolon)) return false;
  resume_ = cursor_;
  next();
  queue_.push_back(std::move(record));
  return true;
}

// &SCOPE, its instances, ENDSCOPE and what they export. The instances come before the one that owns the scope.
bool Parser::scope() {
  if (scopes_ == mostNested) {
    expect(TokenKind::EndOfScope);
    return false;
  }
  ++scopes_;
  next();
  bool good = instance();
  while (good && is(TokenKind::InstanceName) && !(input_.cancelled && input_.cancelled())) good = instance();
  --scopes_;
  if (!good) return true;  // the owner complains about what it finds
  if (!expect(TokenKind::EndOfScope)) return true;
  next();
  if (!is(TokenKind::Slash)) return true;
  do {
    next();
    if (expect(TokenKind::InstanceName)) next();
  } while (is(TokenKind::Comma));
  if (expect(TokenKind::Slash)) next();
  return true;
}

bool Parser::part(Record& record) {
  if (!expect(TokenKind::Keyword)) return false;
  Record::Part part{token_.text, token_.userDefined};
  next();
  if (!expect(TokenKind::StartOfList)) return false;
  nextValue();
  part.parameters = parameters(record, 1);
  if (!expect(TokenKind::EndOfList)) return false;
  next();
  record.parts.push_back(std::move(part));
  return true;
}

std::uint32_t Parser::parameters(Record& record, int depth) {
  const std::uint32_t first = parameter(record, depth);
  for (std::uint32_t last = first; last && is(TokenKind::Comma);) {
    nextValue();
    std::uint32_t another = parameter(record, depth);
    if (!another) {
      if (!is(TokenKind::Comma)) continue;
      another = record.parameters_.size();  // left out: unset, and in its place
      record.parameters_.emplace_back();
    }
    record.parameters_[last].next = another;
    last = another;
  }
  return first;
}

std::uint32_t Parser::add(Record& record, Parameter::Form form) {
  Parameter p;
  p.form = form;
  p.userDefined = token_.userDefined;
  p.beyond = token_.beyond;
  if (token_.beyond || form == Parameter::Typed || form == Parameter::Text || form == Parameter::Enumeration ||
      form == Parameter::Binary) {
    p.text = {std::uint32_t(record.texts_.size()), std::uint32_t(token_.text.size())};
    record.texts_ += token_.text;
  } else if (form == Parameter::Integer) {
    p.integer = token_.integer;
  } else if (form == Parameter::Real) {
    p.real = token_.real;
  } else if (form == Parameter::Reference) {
    p.reference = token_.instance;
  } else {
    p.first = 0;
  }
  record.parameters_.push_back(p);
  nextValue();
  if (is(TokenKind::Unreadable) && form != Parameter::List && form != Parameter::Typed) {  // 1.5.3
    dropped_ = true;
    record.parameters_.back() = {};
    nextValue();
  }
  return record.parameters_.size() - 1;
}

// Answers 0, and takes nothing, when there is none.
std::uint32_t Parser::parameter(Record& record, int depth) {
  if (record.texts_.size() + token_.text.size() > INT32_MAX) return 0;
  switch (token_.kind) {
    case TokenKind::Unset:
      return add(record, Parameter::Unset);
    case TokenKind::Unreadable:
      dropped_ = true;
      return add(record, Parameter::Unset);
    case TokenKind::Omitted:
      return add(record, Parameter::Omitted);
    case TokenKind::Text:
      return add(record, Parameter::Text);
    case TokenKind::Binary:
      return add(record, Parameter::Binary);
    case TokenKind::InstanceName:
      return add(record, Parameter::Reference);
    case TokenKind::Enumeration:
      return add(record, Parameter::Enumeration);
    case TokenKind::Integer:
      return add(record, Parameter::Integer);
    case TokenKind::Real:
      return add(record, Parameter::Real);
    case TokenKind::StartOfList: {
      if (depth == mostNested) return 0;
      const std::uint32_t list = add(record, Parameter::List);
      const std::uint32_t first = parameters(record, depth + 1);
      record.parameters_[list].first = first;
      if (!expect(TokenKind::EndOfList)) return 0;
      nextValue();
      return list;
    }
    case TokenKind::Keyword: {
      if (depth == mostNested) return 0;
      const std::uint32_t typed = add(record, Parameter::Typed);
      if (!expect(TokenKind::StartOfList)) return 0;
      nextValue();
      if (!parameter(record, depth + 1) || !expect(TokenKind::EndOfList)) return 0;
      nextValue();
      return typed;
    }
    default:
      return 0;
  }
}

// Goes on behind damage: at the next "#n=" as it is written, but not at one inside a text. Since a text may be
// what is damaged, it ends at the latest where a line begins with "#n=". A file may have no lines: when all that is
// left ends within a text, then what was taken for texts lies between them.
void Parser::recover() {
  dropped_ = true;
  const auto mayReadAgain = [&](std::size_t from) {  // else it could take for ever
    reread_ += cursor_.furthest - std::min(cursor_.furthest, from);
    return reread_ <= 4 * position(cursor_.furthest) + (1 << 20);
  };
  if (mayReadAgain(resume_.at)) cursor_ = resume_;
  const std::size_t first = cursor_.at;
  if (!goOn(false) && mayReadAgain(first)) {
    cursor_.at = first;
    goOn(true);
  }
  section_ = Section::Data;
  next();
}

// To the next instance, or the end of the section. False when the file ends within a text.
bool Parser::goOn(bool inText) {
  int sections = section_ == Section::Header ? 2 : 1;  // the header's own end does not count
  const auto beginsLine = [](int before) { return before == '\n' || before == '\r'; };
  for (int before = 0, c = raw(); c >= 0; before = std::exchange(c, raw())) {
    const std::size_t behind = cursor_.at;
    if (c == '\'') {
      inText = !inText;
    } else if (c == '#' && (!inText || beginsLine(before))) {
      if (beginsInstance(!inText)) {
        report(10009, here());
        resume_ = cursor_;
        resume_.at = behind;
        cursor_.at = behind - 1;
        return true;
      }
      cursor_.at = behind;
    } else if (c == '\\') {  // an apostrophe behind \S\ is none, also when this takes a text for what is between texts
      const int escape = raw();
      if (escape == '\\') continue;
      if ((escape == 'S' || escape == 's') && raw() == '\\' && !beginsLine(raw())) continue;
      cursor_.at = behind;
    } else if (!inText && c == '/' && !isLetter(before)) {  // behind a word it was a bracket, as in IFCSIUNIT(*
      if (raw() != '*' || !skipComment()) cursor_.at = behind;
    } else if ((c == 'E' || c == 'e') && (!inText || beginsLine(before))) {
      std::string_view rest = "NDSEC;";
      while (!rest.empty() && getUpper() == rest[0]) rest.remove_prefix(1);
      cursor_.at = behind;
      if (rest.empty() && --sections == 0) {
        --cursor_.at;
        return true;
      }
    }
  }
  return !inText;
}

// Behind a "#": whether a number and an equal sign follow, with nothing but blanks and comments between them.
bool Parser::beginsInstance(bool comments) {
  std::uint64_t n = 0;
  std::size_t last = cursor_.at;
  int c = get();
  for (; c >= '0' && c <= '9'; c = get()) {
    n = std::min<std::uint64_t>(n * 10 + std::uint64_t(c - '0'), std::uint64_t(1) << 32);
    last = cursor_.at;
  }
  if (!n || n > UINT32_MAX) return false;
  cursor_.at = last;
  for (;;) {
    const std::size_t before = cursor_.at;
    c = get();
    if (comments && c == '/' && get() == '*' && skipComment()) continue;
    cursor_.at = before;
    if (c != ' ' && c != '\t') break;
    get();
  }
  return get() == '=';
}

}  // namespace ifc
