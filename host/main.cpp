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

int main(int argc, char** argv) {
  std::vector<std::string> addIns, words;
  std::string journal, familyTemplates;
  bool good = true;
  const auto report = [&](const std::string& problem) {
    std::fprintf(stderr, "tarsil: %s\n", problem.c_str());
    good = false;
  };
  try {
    for (int i = 1; i < argc; ++i) {
      const std::string word = argv[i];
      if (!word.starts_with("--")) {
        words.push_back(word);
        continue;
      }
      if (word == "--help") return printUsage(stdout), 0;
      if (i + 1 == argc) throw std::runtime_error("what file is " + word + "?");
      const std::string file = argv[++i];
      if (word == "--add-in") addIns.push_back(file);
      else if (word == "--journal") journal = file;
      else if (word == "--family-templates") familyTemplates = file;
      else if (word == "--script") {
        const std::vector<std::string> read = Host::Session::read(file);
        words.insert(words.end(), read.begin(), read.end());
      } else throw std::runtime_error("there is no option " + word);
    }
    if (addIns.empty() && words.empty()) {
      printUsage(stderr);
      return 2;
    }

    Engine::TarsilApplication application;
    apiInitialise();
    application.showToUser = [](const std::string& text) { std::fprintf(stderr, "tarsil: %s\n", text.c_str()); };
    if (!journal.empty()) application.journal.record(journal);
    auto& options = application.service<Engine::ApplicationOptions>();
    if (const passwd* user = ::getpwuid(::getuid())) options.userName = user->pw_name;
    options.familyTemplates = familyTemplates;
    {
      Host::AddIns running(application, report);
      for (const std::string& file : addIns) running.start(file);
      Host::Session session(application);
      const auto attempt = [&](auto step) {
        try {
          step();
        } catch (const std::exception& e) { report(e.what()); }
      };
      attempt([&] { session.run(words); });
      attempt([&] { session.end(); });
    }
    releaseApplicationSingletons();
    good = good && application.failures == 0;
  } catch (const std::exception& e) { report(e.what()); }
  return good ? 0 : 1;
}
