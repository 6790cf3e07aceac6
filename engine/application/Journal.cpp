#include "engine/application/Journal.h"
#include <fcntl.h>
#include <unistd.h>
#include <algorithm>
#include <cstring>
#include <ctime>
#include "runtime/Exceptions.h"
#include "runtime/inOneLine.h"

namespace Vantrel::Engine {

Journal::~Journal() { record({}); }

void Journal::record(const std::string& path) {
  const int file = path.empty() ? -1 : ::open(path.c_str(), O_RDWR | O_CREAT | O_APPEND | O_CLOEXEC, 0666);
  const auto refuse = [&](const char* why) {
    throw Tarsil::Exceptions::FileAccessException("The journal " + path + " cannot be written" + why);
  };
  if (!path.empty() && file < 0) refuse(".");
  char begin[16];  // of a model, say, which somebody named by mistake: no text has a zero there
  if (file >= 0 && std::memchr(begin, 0, std::max<ssize_t>(::pread(file, begin, sizeof begin, 0), 0))) {
    ::close(file);
    refuse(": there is a file of another kind.");
  }
  if (file_ >= 0) ::close(file_);
  file_ = file;
  path_ = path;
}

void Journal::push_back(std::string comment) {
  comment = inOneLine(std::move(comment));  // none can look like another one
  if (file_ >= 0) {
    const std::string line = comment + '\n';
    for (std::size_t at = 0; at < line.size();) {  // at once: after a crash the journal says how it came to it
      const ssize_t written = ::write(file_, line.data() + at, line.size() - at);
      if (written <= 0) break;  // a full disk stops the journal, not the work
      at += std::size_t(written);
    }
  }
  if (lines_.size() == kept) lines_.pop_front();
  lines_.push_back(std::move(comment));
}

void Journal::writeComment(const std::string& comment, bool timeStamp) {
  char time[32] = "";
  if (timeStamp) {
    const std::time_t now = std::time(nullptr);
    std::tm utc;
    std::strftime(time, sizeof time, "%Y-%m-%d %H:%M:%S ", ::gmtime_r(&now, &utc));
  }
  push_back(time + comment);
}

}  // namespace Vantrel::Engine
