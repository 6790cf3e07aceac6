/*
 * Keeps records in a file and reads them back through a cache of 64 blocks of 16 KiB, and puts a
 * file behind memory that is already mapped. Scratch appends records, or reserves a stretch and
 * writes it later; size_ bounds what read gives, and a write drops the cached blocks that it
 * touches. FileBacking opens its unnamed file when it first needs one, in the folder of the
 * Scratch beside it, and reports failure through that Scratch, so the two share one message.
 */
#include "ifc/store/scratch.h"
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>
#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <new>
#include <utility>
#include "ifc/files/ownFile.h"
#include "ifc/messages/messages.h"
#include "ifc/store/memory.h"

namespace ifc {
namespace {

// Answers how many bytes there were.
std::size_t fill(int file, char* to, std::size_t bytes, std::uint64_t position) {
  std::size_t done = 0;
  while (done < bytes) {
    const ssize_t n = ::pread(file, to + done, bytes - done, position + done);
    if (n < 0 && errno == EINTR) continue;
    if (n <= 0) break;
    done += n;
  }
  return done;
}

}  // namespace

void reportScratch(std::string_view doing, const std::string& path, const std::string& detail) {
  report(20056, Nowhere(), doing, path.empty() ? path : " <" + path + ">", detail.empty() ? detail : ": " + detail);
}

Scratch::Scratch(const char* path) : path_(path ? path : "") {
  std::error_code error;
  if (path) place_ = std::filesystem::absolute(path, error).string();
  file_ = path ? openOwnFile(place_, 0600) : openUnnamedFile(folder());
}

Scratch::~Scratch() {
  if (file_ < 0) return;
  if (!path_.empty() && isFileAt(file_, place_)) ::unlink(place_.c_str());
  ::close(file_);
}

std::string Scratch::folder() const {
  return place_.empty() ? folderForUnnamedFiles() : std::filesystem::path(place_).parent_path().string();
}

bool Scratch::append(std::string_view records) {
  // size_ moves only after the whole write, so what a failed one left lies beyond it, where read
  // does not look and the next append writes.
  if (!write(records, size_)) return false;
  size_ += records.size();
  return true;
}

std::uint64_t Scratch::reserve(std::size_t length) { return std::exchange(size_, size_ + length); }

bool Scratch::write(std::string_view records, std::uint64_t position) {
  // Cached copies are given up before the file changes, even if the write then fails. 1000 bytes
  // at 16000 touch blocks 0 and 1, since 16384 lies before 17000.
  for (std::uint64_t b = position / blockSize; b * blockSize < position + records.size(); ++b)
    if (placeOf(b).number == b) placeOf(b).number = UINT64_MAX;
  while (!records.empty()) {
    const ssize_t n = ::pwrite(file_, records.data(), records.size(), position);
    if (n < 0 && errno == EINTR) continue;
    if (n <= 0) return false;
    records.remove_prefix(n);
    position += n;
  }
  return true;
}

void Scratch::reportFull() const {
  if (full_) return;
  reportScratch("writing", path_);
  full_ = true;
}

bool Scratch::clear() {
  full_ = false;
  size_ = 0;
  for (Block& b : blocks_) b.number = UINT64_MAX;
  return ::ftruncate(file_, 0) == 0;
}

std::string_view Scratch::read(std::uint64_t position, std::size_t length) {
  if (position >= size_) return {};
  length = std::min<std::uint64_t>(length, size_ - position);
  const std::uint64_t number = position / blockSize, offset = position % blockSize;
  // At 16000, 1000 bytes cross the end of block 0, so they come straight from the file into
  // record_, past the cache.
  if (offset + length > blockSize) {
    record_.resize(length);
    record_.resize(fill(file_, record_.data(), length, position));
    return record_;
  }
  Block& block = placeOf(number);
  if (block.number != number) {
    block.number = UINT64_MAX;  // until its bytes are there
    block.bytes.resize(blockSize);
    block.bytes.resize(fill(file_, block.bytes.data(), blockSize, number * blockSize));
    block.number = number;
  }
  return std::string_view(block.bytes).substr(std::min(offset, block.bytes.size()), length);  // the file may be cut
}

FileBacking::~FileBacking() {
  if (file_ >= 0) ::close(file_);
}

bool FileBacking::attach(void* begin, std::size_t bytes) {
  // Counts what was asked for, granted or not. With 100 spared, a request of 60 stays ordinary
  // memory, and a second one, at 120, gets the file.
  if ((asked_ += bytes) <= spared_) return false;
  try {
    if (tryToAttach(begin, bytes)) return true;
    beside_->reportFull();
  } catch (const std::bad_alloc&) {  // for the names of files
  }
  return false;
}

bool FileBacking::tryToAttach(void* begin, std::size_t bytes) {
  // Room for the entry comes first: if push_back failed once the mapping had moved, releasePages
  // would not know of the part.
  askForRoom(parts_);
  if (file_ < 0) file_ = openUnnamedFile(beside_->folder());
  // With its space taken now, a disk that fills up later does no harm.
  if (file_ < 0 || ::posix_fallocate(file_, size_, bytes) != 0) return false;
  // Mapped elsewhere first: where a file system cannot do that, the memory is still there.
  void* const mapped = ::mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_SHARED, file_, size_);
  if (mapped == MAP_FAILED) return false;
  // Takes the place of the pages at begin, whose contents are not carried over. The part starts at
  // size_ in the file, so bytes must be a multiple of the page size.
  if (::mremap(mapped, bytes, bytes, MREMAP_MAYMOVE | MREMAP_FIXED, begin) == MAP_FAILED) return false;
  size_ += bytes;
  parts_.push_back({begin, bytes});
  return true;
}

void FileBacking::releasePages() {
  for (const Part& p : parts_) ::madvise(p.begin, p.bytes, MADV_DONTNEED);  // the file keeps it
}

void FileBacking::clear() {
  parts_.clear();
  asked_ = size_ = 0;
  // The memory has to be unmapped by now, as touching a page past the end of its file raises
  // SIGBUS. A file that cannot be cut is given up, and the next part opens another.
  if (file_ >= 0 && ::ftruncate(file_, 0) != 0) ::close(std::exchange(file_, -1));
}

}  // namespace ifc
