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
#include "host/Session.h"
#include "interface/core/exports.h"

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
    if (i + 1 == argc) throw std::runtime_error("what file is " + word + "?");
    const std::string file = argv[++i];
    if (word == "--add-in") options.addIns.push_back(file);
    else if (word == "--journal") options.journal = file;
    else if (word == "--family-templates") options.familyTemplates = file;
    else if (word == "--script") {
      const std::vector<std::string> read = Host::Session::read(file);
      options.words.insert(options.words.end(), read.begin(), read.end());
    } else throw std::runtime_error("there is no option " + word);
  }
  return options;
}

// False: an add-in has failed. What else goes wrong is reported.
static bool run(const Options& options, const Host::AddIns::Report& report) {
  Engine::TarsilApplication application;
  apiInitialise();
  application.showToUser = [](const std::string& text) { std::fprintf(stderr, "tarsil: %s\n", text.c_str()); };
  if (!options.journal.empty()) application.journal.record(options.journal);
  auto& settings = application.service<Engine::ApplicationOptions>();
  if (const passwd* user = ::getpwuid(::getuid())) settings.userName = user->pw_name;
  settings.familyTemplates = options.familyTemplates;
  {
    Host::AddIns running(application, report);
    for (const std::string& file : options.addIns) running.start(file);
    Host::Session session(application);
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
  const auto report = [&](const std::string& problem) {
    std::fprintf(stderr, "tarsil: %s\n", problem.c_str());
    good = false;
  };
  try {
    const Options options = optionsIn(argc, argv);
    if (options.wantsHelp) return printUsage(stdout), 0;
    if (options.addIns.empty() && options.words.empty()) return printUsage(stderr), 2;
    good = run(options, report) && good;
  } catch (const std::exception& e) { report(e.what()); }
  return good ? 0 : 1;
}
