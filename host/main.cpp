// Runs add-ins without a user interface.
//
//   tarsil [--add-in FILE]... [--journal FILE] [--family-templates FOLDER] [--script FILE] [COMMAND]...
//
// Ends with 0 when all went well, 1 when a command failed or an add-in did not run, 2 when it was asked for nothing.
#include <pwd.h>
#include <unistd.h>
#include <cstdio>
#include "engine/application/ApplicationOptions.h"
#include "host/AddIns.h"
#include "host/LastWords.h"
#include "host/Session.h"
#include "interface/core/exports.h"
#include "runtime/inOneLine.h"

using namespace Vantrel;

static void printUsage(std::FILE* to) {
  std::fprintf(to,
               "usage: tarsil [--add-in FILE]... [--journal FILE] [--family-templates FOLDER] [--script FILE] "
               "[COMMAND]...\n\n"
               "Commands concern the document that was made or opened last:\n%s",
               Host::Session::help().c_str());
}

struct Options {
  std::vector<std::string> addIns{}, words{};  // words: the commands
  std::string journal{}, familyTemplates{};
  bool wantsHelp = false;
};

// Takes the words from left to right, so options and commands may be mixed and the commands keep
// their order. A repeated --add-in or --script adds to what is there, while a repeated --journal
// or --family-templates replaces it.
static Options optionsIn(int argc, char** argv) {
  Options options;
  for (int i = 1; i < argc; ++i) {
    const std::string word = argv[i];
    if (!word.starts_with("--")) {
      options.words.push_back(word);
      continue;
    }
    if (word == "--help") {
      options.wantsHelp = true;
      return options;
    }
    // Tested before i is raised, since the next word is taken as the value whatever it is, even
    // when it begins with --.
    if (i + 1 == argc) throw std::runtime_error("what file is " + word + "?");
    const std::string file = argv[++i];
    if (word == "--add-in") options.addIns.push_back(file);
    else if (word == "--journal") options.journal = file;
    else if (word == "--family-templates") options.familyTemplates = file;
    else if (word == "--script") {
      // The script is read here and its words go in where the option stands: new --script s undo
      // runs new, then the words of s, then undo.
      const std::vector<std::string> read = Host::Session::read(file);
      options.words.insert(options.words.end(), read.begin(), read.end());
    } else throw std::runtime_error("there is no option " + word);
  }
  return options;
}

static void tell(const std::string& text) { std::fprintf(stderr, "tarsil: %s\n", inOneLine(text).c_str()); }

// False: an add-in has failed. What else goes wrong is reported.
static bool run(const Options& options, const Host::AddIns::Report& reportOnTerminal) {
  Engine::TarsilApplication application;
  const auto report = [&](const std::string& problem) {
    application.journal.writeComment(problem, true);
    reportOnTerminal(problem);
  };
  apiInitialise();
  application.showToUser = tell;
  if (!options.journal.empty()) application.journal.record(options.journal);
  auto& settings = application.service<Engine::ApplicationOptions>();
  const passwd* const user = ::getpwuid(::getuid());  // none in many containers: others have to tell him apart
  settings.userName = user ? user->pw_name : "user " + std::to_string(::getuid());
  application.journal.writeComment("Begun by " + settings.userName, true);
  settings.familyTemplates = options.familyTemplates;
  {
    // The end of this block destroys the session, then the add-ins, then the last words, all while
    // the application still exists. What is added to failures on the way is therefore in the
    // result below.
    const Host::LastWords lastWords(application, options.journal);
    Host::AddIns running(application, report);
    for (const std::string& file : options.addIns) running.start(file);
    Host::Session session(application);
    // Each step has its own catch, so the documents are closed even when a command has thrown.
    const auto attempt = [&](auto step) {
      try {
        step();
      } catch (const std::exception& e) { report(e.what()); }
    };
    attempt([&] { session.run(options.words); });
    attempt([&] { session.end(); });
  }
  releaseApplicationSingletons();
  return application.failures == 0;
}

int main(int argc, char** argv) {
  bool good = true;
  // Also called from within run, so good may be cleared while run is still at work.
  const auto report = [&](const std::string& problem) {
    tell(problem);
    good = false;
  };
  try {
    const Options options = optionsIn(argc, argv);
    if (options.wantsHelp) return printUsage(stdout), 0;
    if (options.addIns.empty() && options.words.empty()) return printUsage(stderr), 2;
    // run has to stand before good: the operands are evaluated from left to right, and good is to
    // be read after the reports. So a command that throws leads to 1 even if run returns true.
    good = run(options, report) && good;
  } catch (const std::exception& e) { report(e.what()); }
  return good ? 0 : 1;
}
