/*
 * Names whoever was at work when the program ends unexpectedly, by a fatal signal or by a call to
 * exit. The constructor fills static variables and registers both handlers, which can reach
 * nothing else; the destructor clears them, so a regular end stays silent. Both handlers go
 * through tell, which writes with plain system calls to the terminal and, if there is one, the
 * journal.
 */
#include "host/LastWords.h"
#include <fcntl.h>
#include <unistd.h>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace Vantrel::Host {

// Known beforehand: whoever has crashed may have no memory, and no stack.
static const Engine::TarsilApplication* running = nullptr;
static int journal = -1;

// "2026-12-24 08:02:11 "
static const char* now() {
  static char text[] = "0000-00-00 00:00:00 ";
  // Fills a field from its last digit backwards, with leading zeros: put(5, 2, 7) writes the 7 at
  // 6 and a 0 at 5.
  const auto put = [](int at, int digits, int number) {
    for (; digits > 0; --digits, number /= 10) text[at + digits - 1] = char('0' + number % 10);
  };
  using namespace std::chrono;
  // The system clock counts in UTC and nothing converts it, so the journal is in UTC.
  const auto time = floor<seconds>(system_clock::now());
  const auto day = floor<days>(time);
  const year_month_day date(day);
  const hh_mm_ss clock(time - day);
  put(0, 4, int(date.year())), put(5, 2, int(unsigned(date.month()))), put(8, 2, int(unsigned(date.day())));
  put(11, 2, int(clock.hours().count())), put(14, 2, int(clock.minutes().count()));
  put(17, 2, int(clock.seconds().count()));
  return text;
}

// Needs running to be set; both handlers check that first.
static void tell(const char* what, const char* why) {
  const auto write = [](int file, std::initializer_list<const char*> texts) {
    for (const char* text : texts)
      if (file >= 0) (void)!::write(file, text, std::strlen(text));
  };
  const Engine::AddIn* addIn = running->activeAddIn();
  const char* who = addIn ? addIn->name.c_str() : "The program";
  write(STDERR_FILENO, {"tarsil: ", who, what, why, "\n"});
  write(journal, {now(), who, what, why, "\n"});
}

static void onSignal(int signal) {  // which is the system's again, and comes a second time
  if (running) tell(" has crashed: ", ::sigdescr_np(signal));
  ::raise(signal);
}

static void onExit() {
  if (!running) return;
  tell(" has ended the program", "");
  // _Exit does not flush the streams, so what was printed before would be lost.
  std::fflush(nullptr);
  std::_Exit(1);
}

LastWords::LastWords(const Engine::TarsilApplication& application, const std::string& path) {
  running = &application;
  if (!path.empty()) journal = ::open(path.c_str(), O_WRONLY | O_APPEND | O_CLOEXEC);
  static char stack[1 << 16];  // a program that recurses without end has used up its own
  stack_t other{};
  other.ss_sp = stack;
  other.ss_size = sizeof stack;
  ::sigaltstack(&other, nullptr);
  struct sigaction action {};
  action.sa_handler = onSignal;
  action.sa_flags = int(SA_ONSTACK | SA_RESETHAND);
  for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) ::sigaction(signal, &action, nullptr);
  // Static, so that a second LastWords does not register the handler again.
  static const bool registered = std::atexit(onExit) == 0;
  (void)registered;
}

LastWords::~LastWords() {
  running = nullptr;
  if (journal >= 0) ::close(journal);
  journal = -1;
}

}  // namespace Vantrel::Host
