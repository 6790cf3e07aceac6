// A new file that takes the place of another one once it is complete. Until then the old one stays as it is, and nobody
// sees the new one; when the program is killed, nothing of it is left.
#pragma once
#include <sys/stat.h>
#include <cstdio>
#include <optional>
#include <string>

namespace ifc {

class Replacement {
  int openDraft();
  bool takeRights(int file) const;
  bool putInPlace(int file);
  bool copyInto(int file) const;
  std::string nameBeside(int number) const;

  std::string target_;  // where links lead
  std::string beside_;  // the draft's own name, if it has one
  std::optional<struct stat> old_;
public:
  Replacement() = default;
  Replacement(const Replacement&) = delete;
  Replacement& operator=(const Replacement&) = delete;
  ~Replacement();

  // What is written there stands in the file once it is published. What is no ordinary file, as a device or a pipe, is
  // written as it is. Null: errno says why.
  std::FILE* open(const std::string& path);
  bool isOrdinary() const { return !target_.empty(); }

  // All has been written, and the stream is open still. Owner, group and rights stay those of the old file. Where that
  // cannot be, or nothing can take its place, as in a folder that others own, it is written over instead. False: errno
  // says why, and the old file is there.
  bool publish(int file);
};

}  // namespace ifc
