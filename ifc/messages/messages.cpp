/*
 * Puts together the text of a message and hands it to the sink that is current for the calling
 * thread. The report template of the header asks for that sink, joins what describe and
 * messageText give, and calls Report, which counts the line, keeps it within the limit, passes it
 * to the callback and throws from 30000 up. Which sink is current follows from an atomic pointer
 * shared by all threads and a thread-local one that goes before it. One mutex guards lines and
 * counters while Report and Clear change them.
 */
#include "ifc/messages/messages.h"
#include <unistd.h>
#include <algorithm>
#include <atomic>
#include <cassert>
#include <charconv>
#include <cstdio>
#include <mutex>
#include <optional>
#include "ifc/text/unicode.h"

namespace ifc {
namespace {

// A row of the catalogue. The text is a view of a string literal, so a row owns nothing and the
// table can be constexpr.
struct Message {
  int code;
  std::string_view text;  // each {} is the next value
};

// Codes have to ascend, because messageText searches by halves. The range of a code is more than a
// habit: Report divides it by 10000 to get the severity, so moving a row to another range changes
// how it is counted. The number and order of the {} are a contract with the callers. 20050, for
// instance, takes four values, the third being the "s" or nothing behind "element".
constexpr Message catalogue[] = {
    {2, "Missing decimal point in real number without fractional part!"},
    {3,
     "Missing decimal point; number values shall be exchanged as real values always (even if they have no "
     "fractional part)!"},
    {4, "{} user defined instance{} read successfully and ignored."},
    {5, "Reorganizing instance numbers"},

    {10002, "Found a real value instead of an integer constant; the fractional part will be ignored!"},
    {10003,
     "Instance #{}: An instance consisting of more than one entity has to be exchanged using external mapping "
     "in a file of conformance class 2!"},
    {10004,
     "Instance #{}: An instance with just one leaf has to be exchanged using internal mapping in a file of "
     "conformance class 1!"},
    {10005,
     "Instance #{}: An instance with just a single entity has to be exchanged using internal mapping "
     "independent of the conformance class!"},
    {10006, "Expecting a <*> parameter for the attribute which is redeclared as DERIVEd, but found <{}>!"},
    {10007, "Expecting the end of the partial instance, but found <{}>!"},
    {10008, "Expecting the end of the instance, but found <{}>!"},
    {10009,
     "Skipping all characters until this position due to previous errors - trying to continue parsing the "
     "file with the instance found here!"},
    {10010, "Missing full stop in real number!"},
    {10011, "Missing or invalid exponent in real value!"},
    {10012, "Invalid character <{}> - \\S\\ sequence is ignored!"},
    {10013, "Invalid hexadecimal number <{}> - binary character is ignored!"},
    {10014, "Invalid alphabet reference <\\P{}\\> - only values from <A> to <I> are valid!"},
    {10015, "Invalid two-octet hexadecimal number <{}> - ISO 10646 character is ignored!"},
    {10016, "Missing hexadecimal numbers after \\X2\\!"},
    {10017, "Invalid four-octet hexadecimal number <{}> - ISO 10646 character is ignored!"},
    {10018, "Missing hexadecimal numbers after \\X4\\!"},
    {10019, "Invalid control sequence <\\{}> - single backslash <\\> is inserted into the string!"},
    {10020, "Invalid control sequence <\\{}> - backslash <\\> is ignored!"},
    {10021, "The character <{}> shall be exchanged by its code; it is kept as it is!"},
    {10022, "ISO 8859 coded character <{}> is replaced with a blank!"},
    {10023, "ISO 10646 coded character <{}> is replaced with a blank!"},
    {10024, "ISO 10646 coded character <{}> is replaced with a blank!"},
    {10025, "Header instances have to be written using internal mapping!"},
    {10026, "Header instance of unknown type <{}> is ignored!"},
    {10027, "User defined Entity <{}> in the header section is ignored!"},
    {10028,
     "Instance #{}: Mixing schema defined and user defined entities in one instance is not allowed; user "
     "defined partial entities are ignored!"},
    {10029, "A header instance of type <{}> has already been defined; the new instance is ignored!"},
    {10030, "Unknown implementation level <{}>!"},
    {10031,
     "The string <{}> contains {} special character{} - this may lead to problems on systems with a different "
     "character set."},
    {10032,
     "Each instance of {} shall be referenced by exactly one instance of {} through the attribute <{}> "
     "(according to the inverse attribute <{}> in {}). #{} is referenced by {} other instances."},
    {10033,
     "Each instance of {} shall be referenced by exactly one instance of {} through the attribute {} (according "
     "to the inverse attribute {} in {}). #{} is not referenced by any {} instance at all."},
    {10034,
     "Each instance of {} shall be referenced by at least {} instance{} of {} through the attribute {} "
     "(according to the inverse attribute {} in {}). #{} is referenced by {}{} instance{} of {}."},
    {10035,
     "Each instance of {} shall be referenced by at most {} instance{} of {} through the attribute {} "
     "(according to the inverse attribute {} in {}). #{} is referenced by {} instance{} of {}."},

    {20001, "Expecting a binary value, but found <{}>!"},
    {20002, "Expecting a boolean value (.T. or .F.), but found <{}>!"},
    {20003, "Expecting an enumeration value, but found <{}>!"},
    {20004, "Expecting an instance reference, but found <{}>!"},
    {20005, "Expecting an instance reference or a typed parameter, but found <{}>!"},
    {20006, "Expecting an integer value, but found <{}>!"},
    {20007, "Expecting a list, but found <{}>!"},
    {20008, "Expecting a logical value (.T., .F. or .U.), but found <{}>!"},
    {20009, "Expecting a number, but found <{}>!"},
    {20010, "Expecting a real value, but found <{}>!"},
    {20011, "Expecting a string value, but found <{}>!"},
    {20012, "Expecting a typed parameter, but found <{}>!"},
    {20013, "Instance #{} is referenced but does not exist in the file or is invalid!"},
    {20014, "Instance #{} exists more than once - all following references will point to the last instance found!"},
    {20015,
     "Instance #{}: Entity <{}> is part of the instance more than once; all but the first occurrence will be "
     "ignored!"},
    {20016, "Instance #{}: There is no Express declaration for entities of type <{}>!"},
    {20017, "Entity <{}> is part of the instance, but it's supertype <{}> is missing!"},
    {20018,
     "The entities <{}> and <{}> may not be part of the same instance according to the ONEOF clause in entity "
     "<{}>!"},
    {20019, "Entity <{}> is an abstract supertype that may not be instantiated without any of its subtypes!"},
    {20020, "Entity <{}> and <{}> may not be part of the same instance since they're not related with each other!"},
    {20023, "Expecting one of the values <{}>, but found <{}>!"},
    {20024, "Expecting a boolean value (.T. or .F.), but found <{}>!"},
    {20025, "Expecting a logical value (.T., .F. or .U.), but found <{}>!"},
    {20026, "Expecting {}one of the following typed parameters: <{}>, but found <{}>!"},
    {20027, "Expecting {}one of the following typed parameters: <{}>, but found <{}>!"},
    {20028, "Missing attribute!"},
    {20029, "Couldn't open the file!"},
    {20030, "Expecting (') at the end of the text string; found <{}>!"},
    {20031, "Expecting '.' at the end of the enumeration; found <{}>!"},
    {20032, "Expecting '\"' at the end of the binary value; found <{}>!"},
    {20033, "Missing or invalid integer or real value!"},
    {20034, "Comment is not closed until the end of the file!"},
    {20035, "<END-ISO-10303-21;> shall not be followed by any data!"},
    {20036, "Unexpected end of file!"},
    {20037, "Expecting a single simple record or a list of Simple Records; found the token <{}>!"},
    {20038, "Expecting {}; found the token <{}>!"},
    {20039, "The instance number shall be a positive value!"},
    {20040, "An enumeration value shall not be empty!"},
    {20041, "Expecting '0', '1', '2' or '3' at the start of the binary value; found <{}>!"},
    {20042, "Missing binary value after the start value <{}>!"},
    {20043, "Unknown or invalid token <{}>!"},
    {20044, "Missing {} instance in the header section!"},
    {20045, "Process was aborted!"},
    {20046, "The attribute shall have a value ($ is not allowed)!"},
    {20047, "Expecting a reference to an instance of type <{}>; {} is not of the required type!"},
    {20048, "A typed parameter inside a select type shall not have the value <$>!"},
    {20049, "The aggregation shall not contain optional elements!"},
    {20050, "The aggregation shall contain {}{} element{} but it contains {}!"},
    {20051, "{}shall contain {}{} character{} but it contains {}!"},
    {20052, "Optional values ($) are not allowed in the header section!"},
    {20053, "The string shall contain at most 256 characters but it contains {}!"},
    {20054, "The list shall contain at least one element!"},
    {20055, "The instance is empty (it shall contain at least one partial entity instance)!"},
    {20056, "Error {} the temporary swapfile{}{}!"},
    {20058, "The model comes from a file of the schema <{}> and cannot be written as IFC2X3!"},
    {20059, "Instance #{} belongs to another file; the attribute is left without it!"},
    {20060, "Instance #{} holds a number that is infinite or undefined, and files have no text for it!"},
    {20061, "The file follows the schema <{}>: what IFC2X3 does not know is missing in the model!"},
    {20062, "The file <{}> could not be written{}!"},
    {20063, "The file <{}> could not be read to its end{}!"},
    {20064, "Some values were lost with the temporary swapfile: the model is not complete!"},
    {20065, "Instance #{} holds a value that its enumeration does not have!"},
};
// A row in the wrong place stops the build here instead of being missed by the search. Two rows
// with the same code would pass, and the search would find the first.
static_assert(std::ranges::is_sorted(catalogue, {}, &Message::code));

}  // namespace

// Sixteen significant digits, so 0.1 + 0.2 shows as 0.3. The longest result has a sign, 16 digits,
// a point and an exponent such as e-308, 23 characters in all, which fit in the 32. to_chars
// writes no terminating zero, so the string is made from the two ends of the text.
std::string show(double value) {
  char text[32];
  return {text, std::to_chars(text, text + sizeof text, value, std::chars_format::general, 16).ptr};
}

// Fills the gaps from left to right. For code 4 the values "3" and "s" give "3 user defined
// instances read successfully and ignored." The caller must give a code of the catalogue and
// exactly as many values as its text has gaps; the asserts check this, and not where NDEBUG is
// defined.
std::string messageText(int code, std::initializer_list<std::string> values) {
  const auto* message = std::ranges::lower_bound(catalogue, code, {}, &Message::code);
  assert(message != std::end(catalogue) && message->code == code);
  std::string text;
  std::string_view rest = message->text;
  // The search goes on in what is left of the catalogue text and not in the result, so a value
  // that itself contains {} is copied as it is and not filled.
  for (const std::string& value : values) {
    const std::size_t gap = rest.find("{}");
    assert(gap != rest.npos);
    text.append(rest.substr(0, gap)).append(value);
    rest.remove_prefix(gap + 2);
  }
  // A gap that is left means that the caller gave too few values.
  assert(rest.find("{}") == rest.npos);
  return text.append(rest);
}

namespace {

// The pieces are views, some of them of temporary strings made by show. Those live until the full
// expression with the call ends, so the views hold while the text is copied here; they must not be
// stored.
std::string join(std::initializer_list<std::string_view> pieces) {
  std::string all;
  for (const std::string_view p : pieces) all += p;
  return all;
}

}  // namespace

// The contexts below end in a colon and a blank, so that the message text can be appended
// directly. This one adds nothing, and the text then stands alone.
std::string describe(Nowhere) { return {}; }
// An empty part leaves out its words and the comma behind it: instance 12, attribute 2 gives
// "Instance #12, attribute 2: ", and with the part IFCWALL, "partial entity IFCWALL, " stands
// before the attribute.
std::string describe(const Reading& r) {
  return join({"Instance #", show(r.instance), ", ", r.part.empty() ? "" : "partial entity ", r.part,
               r.part.empty() ? "" : ", ", "attribute ", show(r.attribute), ": "});
}
// Attribute 0 drops out altogether, so instance 12 alone gives "Instance #12: ".
std::string describe(const Checking& c) {
  return join({"Instance #", show(c.instance), c.attribute ? ", attribute " : "",
               c.attribute ? show(c.attribute) : std::string(), ": "});
}
std::string describe(const InHeader& h) {
  return join({"Header entity <", h.record, ">, attribute <", h.attribute, ">: "});
}
std::string describe(const AtLine& a) {
  return join({"<", a.path, ">, line ", show(a.line), ", column ", show(a.column), ": "});
}
std::string describe(const InLayout& l) { return join({"Reading instance #", show(l.instance), ": "}); }

}  // namespace ifc

namespace {

// Current from the start, so messages are kept even when the program has set no sink.
IfcMsgSink defaultSink;
// Atomic because other threads read it without the mutex. Null means that threads without a sink
// of their own lose their messages.
std::atomic<IfcMsgSink*> currentSink = &defaultSink;
// Has three states: empty follows currentSink, a pointer is the sink of this thread, and a null
// inside means that this thread wants none, even if the others have one.
thread_local std::optional<IfcMsgSink*> ownSink;  // of another thread than the first; none: it has that of all
// Serves for comparison only, so it does no harm when that sink is gone by then.
thread_local IfcMsgSink* replacedSink = nullptr;  // that of all, when it got its own
std::mutex reporting;                             // files on several threads may share a sink
// Atomic, too, since it can be exchanged while other threads report.
std::atomic<IfcMsgCallback> callback = IfcPrintMsg;

}  // namespace

// Takes the sink out of use, so that no later report reaches it through currentSink or this
// thread. The exchange does nothing if another sink is current; it needs the local copy of the
// pointer because it writes there what it found instead. ownSink becomes null and not empty, so
// this thread does not fall back to the shared sink. The ownSink of another thread cannot be
// reached from here: a sink must outlive its use there.
IfcMsgSink::~IfcMsgSink() {
  IfcMsgSink* self = this;
  currentSink.compare_exchange_strong(self, nullptr);
  if (ownSink == this) ownSink = nullptr;
}

void IfcMsgSink::Report(int code, std::string_view text) {
  static constexpr std::string_view severities[] = {"          ", "Warning   ", "Error     ", "Failure   "};
  // 19999 gives 1, a warning, and 30000 gives 3, a failure. A negative code turns into a huge
  // unsigned number and so counts as a failure, too.
  const unsigned severity = unsigned(code) / 10000;
  // From 40000 up there is no word for the severity, and the line begins with the code.
  std::string line(severity <= IfcMsgFailure ? severities[severity] : std::string_view());
  line.append(std::to_string(code)).append(": ").append(ifc::toUtf8(text));
  bool kept;
  {
    // The line is complete by now, so the lock covers no more than the counters and the list.
    const std::lock_guard lock(reporting);
    // There are three counters, and a failure would index behind them.
    if (severity < IfcMsgFailure) ++counts_[severity];
    // A linear search, over one entry for each different code reported since the last Clear.
    auto of = std::ranges::find(ofCode_, code, &std::pair<int, std::uint32_t>::first);
    if (of == ofCode_.end()) of = ofCode_.insert(of, {code, 0});
    // The count goes up first, whatever the limit is. With a limit of 2 the first and second line
    // of a code are kept and the third is not; with 0 the second condition keeps them all.
    kept = ++of->second <= limit_ || !limit_;
    if (kept) lines_.push_back(line);
  }
  // Runs after the lock is released, so a callback may itself report without waiting for a mutex
  // that its own thread holds. The pointer is read once, or another thread could set it to null
  // between the test and the call. Lines of several threads may arrive in another order than they
  // are kept.
  if (const IfcMsgCallback call = callback; call && kept) call(line.c_str());
  // Comes last, so that the line is kept and printed before the operation ends. It also happens
  // when the limit has kept the line out.
  if (severity >= IfcMsgFailure) throw ifc::FatalMessage();
}

// Forgetting the counts of the codes lets the limit start anew; the limit itself stays.
void IfcMsgSink::Clear() {
  const std::lock_guard lock(reporting);
  lines_.clear();
  std::ranges::fill(counts_, 0);
  ofCode_.clear();
}

IfcMsgSink* IfcSetCurrentSink(IfcMsgSink* sink) {
  // On Linux the thread in which a process began has the process id as its thread id.
  const bool isFirstThread = ::gettid() == ::getpid();
  if (isFirstThread) return currentSink.exchange(sink);
  IfcMsgSink* const before = IfcGetCurrentSink();
  // Noted only on the step from the shared sink to an own one. A second own sink must not
  // overwrite it, or the shared one would no longer be recognised when it is given back.
  if (!ownSink) replacedSink = before;
  // Covers the usual set and restore. A thread gets A as the answer, sets its own sink and later
  // sets A again; if the first thread has meanwhile changed the shared sink to B, A still means
  // "that of all", and the thread follows B from then on.
  const bool isOfAll = sink == currentSink || sink == replacedSink;  // which may be another one by now
  // Emptied instead of storing the pointer, so that later changes of the shared sink reach this
  // thread.
  if (isOfAll) ownSink.reset();
  else ownSink = sink;
  return before;
}
// A null held in ownSink is an answer as well, and does not lead on to currentSink.
IfcMsgSink* IfcGetCurrentSink() { return ownSink ? *ownSink : currentSink.load(std::memory_order_relaxed); }
int IfcPrintMsg(const char* line) { return std::printf("%s\n", line); }
IfcMsgCallback IfcSetMsgCallback(IfcMsgCallback call) { return callback.exchange(call); }
IfcMsgCallback IfcResetMsgCallback() { return callback.exchange(IfcPrintMsg); }
// Takes the text as it is, without context or catalogue, so the code need not be listed there.
void IfcReportToCurrentFile(unsigned code, std::string_view text) {
  if (IfcMsgSink* sink = IfcGetCurrentSink()) sink->Report(int(code), text);
}
